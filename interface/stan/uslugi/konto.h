// What the program says to its maker's service. Each message names this installation by the secret
// that the system's keyring keeps; where that can't be read nothing is sent, and no new one is
// made.
//
// Messages go on to their end when the caller has gone.
#pragma once
#include <QCoroTask>
#include <functional>

#include "interface/podstawy/bledy.h"
#include "interface/podstawy/zycie.h"
#include "interface/stan/ustawienia.h"

namespace muravel::interfejs {

// The service couldn't be asked, or refused.
class BladKonta : public BladDoPokazania {
 public:
  using BladDoPokazania::BladDoPokazania;
  static BladKonta bezSieci();
  static BladKonta serwer(int status);
  static BladKonta niezrozumialy();
};

class Konto {
 public:
  static Konto& wspolne();

  // A problem report. Gives why it hasn't arrived, for the user; empty: it has.
  QCoro::Task<QString> zglos(Zycie& wolajacy, std::string kontekst, std::string tresc);

  struct UsunieteDane {
    bool mielismyDane = false;  // there was something to delete
    std::int64_t paczek = 0;
  };
  // Deletes whatever this installation has sent. Fails with a BladKonta, or with a BladRdzenia when
  // the keyring can't be read.
  QCoro::Task<UsunieteDane> usunMojeDane(Zycie& wolajacy);

  // A usage event. Only with the user's consent is `dane` asked at all, and only once the keyring
  // is open. False: it hasn't arrived.
  QCoro::Task<bool> zglosZdarzenie(std::string rodzaj, std::function<Json()> dane);
};

}  // namespace muravel::interfejs
