// What the program says to its maker's service. Each message names this installation by the secret
// that the system's keyring keeps; where that can't be read nothing is sent, and no new one is
// made.
//
// Messages go on to their end when the caller has gone.
#pragma once
#include <QCoroTask>
#include <functional>

#include "interface/podstawy/zycie.h"
#include "interface/stan/ustawienia.h"

namespace muravel::interfejs {

struct Konto {
  // A problem report. Gives why it hasn't arrived, for the user; empty: it has.
  static QCoro::Task<QString> zglos(Zycie& wolajacy, std::string kontekst, std::string tresc);

  struct UsunieteDane {
    bool mielismyDane = false;  // there was something to delete
    std::int64_t paczek = 0;
  };
  // Deletes whatever this installation has sent. Fails when the service can't be asked or refuses,
  // and when the keyring can't be read.
  static QCoro::Task<UsunieteDane> usunMojeDane(Zycie& wolajacy);

  // A usage event. Only with the user's consent is `dane` asked at all, and only once the keyring
  // is open. False: it hasn't arrived.
  static QCoro::Task<bool> zglosZdarzenie(std::string rodzaj, std::function<Json()> dane);
};

}  // namespace muravel::interfejs
