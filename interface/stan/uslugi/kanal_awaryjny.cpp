/*
 * Fetches the status document and keeps the one message it yields. `sprawdz` asks with short
 * limits, `tresc` picks the text, and listeners of `zmiany` are told whatever came of it. A failed
 * request counts as no message.
 */
#include "interface/stan/uslugi/kanal_awaryjny.h"


#include "interface/podstawy/bledy.h"
#include "interface/stan/l10n.h"
#include "interface/stan/uslugi/adresy.h"
#include "interface/stan/uslugi/http.h"
#include "wspolne/cudzy_json.h"
#include "wspolne/wersja.h"

namespace muravel::interfejs {

using namespace std::chrono_literals;

KanalAwaryjny& KanalAwaryjny::wspolny() {
  static KanalAwaryjny& wspolny = *new KanalAwaryjny;
  return wspolny;
}

void KanalAwaryjny::sprawdzRaz() {
  // Marked before the check begins, so later calls do nothing, even if it fails.
  if (!std::exchange(sprawdzony_, true)) uruchom(sprawdz());
}

QCoro::Task<> KanalAwaryjny::sprawdz() {
  QString nowy;
  try {
    const OdpowiedzHttp odpowiedz = co_await zapytaj(
        zycie_, {.adres = adresy().stan,
                 .naglowki = {{"cache-control", "no-cache"}, {"pragma", "no-cache"}},
                 .limity = {.polaczenie = 5s, .odpowiedz = 5s, .tresc = 5s, .bajtow = 64'000}});
    if (odpowiedz.status == 200) nowy = tresc(odpowiedz.tresc.toStdString());
  } catch (const std::exception&) {  // then nobody has anything to say
  }
  // A failure or a silent document also clears an earlier message.
  komunikat_ = nowy;
  zmiany.powiadom();
}

QString KanalAwaryjny::tresc(const std::string& dokument) {
  const auto stan = cudzy_json<nlohmann::json>(dokument);
  if (!stan.is_object()) return {};
  // The text for Windows goes first; if it is missing, empty or no string, the general one is
  // tried.
  for (const char* klucz : {"komunikat_windows", "komunikat"})
    if (const auto tekst = stan.find(klucz);
        tekst != stan.end() && tekst->is_string() && !tekst->get_ref<const std::string&>().empty())
      return QString::fromStdString(tekst->get<std::string>());
  const auto najnizszy = stan.find("minimalny_build_windows");
  const bool wycofana = najnizszy != stan.end() && najnizszy->is_number_integer() &&
                        najnizszy->get<std::int64_t>() > numer_wydania;
  return wycofana ? T("THIS VERSION HAS BEEN WITHDRAWN. UPDATE THE APP") : QString();
}

}  // namespace muravel::interfejs
