// The messages of the Model Context Protocol: JSON-RPC 2.0, one message a line. Tools run side by
// side, and their replies leave as they finish.
#pragma once
#include <QCoroTask>
#include <map>
#include <memory>

#include "interface/podstawy/zycie.h"
#include "interface/stan/ustawienia.h"
#include "wspolne/dziennik.h"

namespace muravel::interfejs {

template <class... A>
void logMcp(fmt::format_string<A...> tekst, A&&... wartosci) noexcept {
  dziennik("[muravel-mcp] {}", fmt::format(tekst, std::forward<A>(wartosci)...));
}

struct WynikNarzedzia {
  std::string tekst;
  bool blad = false;
};

using WyslijLinie = std::function<void(const std::string& linia)>;

// One call of a tool, as the tool sees it.
class Wywolanie {
 public:
  Wywolanie(Json token, WyslijLinie wyslij)
      : token_(std::move(token)), wyslij_(std::move(wyslij)) {}

  // The client isn't interested any more: what only waits should stop.
  bool anulowane() const { return anulowane_; }
  void anuluj() { anulowane_ = true; }

  // Tells the client, if it asked for that; from 0 to 1.
  void zglos(std::string_view tekst, double ulamek);

 private:
  Json token_;  // null: it didn't ask
  WyslijLinie wyslij_;
  bool anulowane_ = false;
  double ostatnio_ = -1;
};

class ZestawNarzedzi {
 public:
  virtual ~ZestawNarzedzi() = default;
  virtual QCoro::Task<WynikNarzedzia> wywolaj(std::string nazwa, Json argumenty,
                                              std::shared_ptr<Wywolanie> wywolanie) = 0;
};

class Protokol {
 public:
  Protokol(WyslijLinie wyslij, ZestawNarzedzi& narzedzia)
      : wyslij_(std::move(wyslij)), narzedzia_(narzedzia) {}

  void przyjmij(std::string_view linia);

 private:
  void obsluz(const Json& wiadomosc);
  void wywolaj(const Json& id, const Json& parametry);
  QCoro::Task<> wykonaj(Json id, std::string nazwa, Json argumenty,
                        std::shared_ptr<Wywolanie> wywolanie);
  void anuluj(const Json& parametry);
  void odpowiedz(const Json& id, Json wynik);
  void blad(const Json& id, int kod, std::string tekst);
  void wyslij(const Json& wiadomosc);

  WyslijLinie wyslij_;
  ZestawNarzedzi& narzedzia_;
  std::map<std::string, std::shared_ptr<Wywolanie>> wToku_;  // by the text of their ids
};

}  // namespace muravel::interfejs
