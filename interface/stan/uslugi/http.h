// One question to a service on the network and its answer. Only https, redirects too; plain http
// reaches no further than this computer. What is sent goes to its address and nowhere else.
//
//   const OdpowiedzHttp odpowiedz = co_await zapytaj(zycie_, {.adres = adresy().stan});
#pragma once
#include <QByteArray>
#include <QCoroTask>
#include <QUrl>
#include <chrono>
#include <functional>
#include <stdexcept>

#include "interface/podstawy/zycie.h"

namespace muravel::interfejs {

struct LimityHttp {  // of each step, not of all together
  std::chrono::milliseconds polaczenie = std::chrono::seconds(20);
  std::chrono::milliseconds odpowiedz = std::chrono::seconds(20);  // until it begins
  std::chrono::milliseconds tresc = std::chrono::seconds(20);      // until it is whole
  qint64 bajtow = 4'000'000;                                       // of content
};

struct PytanieHttp {
  QUrl adres;
  std::optional<QByteArray> json = {};  // sent by POST; none: GET
  QList<std::pair<QByteArray, QByteArray>> naglowki = {};
  LimityHttp limity = {};

  // Takes the content of a 200 answer piece by piece, and hears how long the whole is (0: unknown).
  // The limit `tresc` then holds from one piece to the next. What it throws ends the transfer.
  std::function<void(const QByteArray& kawalek, qint64 calosc)> kawalki = {};
};

struct OdpowiedzHttp {
  int status = 0;    // any, also 404
  QByteArray tresc;  // empty where `kawalki` took it
};

// No whole answer came: no network, a limit, a certificate, an address that isn't allowed.
class BladHttp : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

QCoro::Task<OdpowiedzHttp> zapytaj(Zycie& wolajacy, PytanieHttp pytanie);

}  // namespace muravel::interfejs
