/*
 * Posts reports, events and deletion requests to the account service. Each goes through `wyslij`,
 * which adds the computer's fingerprint and the device secret to the content. `powiedz` turns
 * failures into a text for the user, while `usun` throws them as BladDoPokazania. The secret comes
 * from the keyring, which may keep everything waiting, so content is made only once the secret is
 * there.
 */
#include "interface/stan/uslugi/konto.h"

#include "interface/bridge/wywolania.h"
#include "interface/podstawy/obok.h"
#include "interface/stan/l10n.h"
#include "interface/stan/uslugi/adresy.h"
#include "interface/stan/uslugi/http.h"
#include "interface/stan/uslugi/identyfikatory.h"
#include "interface/stan/uslugi/wysylka.h"
#include "wspolne/cudzy_json.h"
#include "wspolne/dziennik.h"
#include "wspolne/liczby.h"
#include "wspolne/tekst.h"
#include "wspolne/wersja.h"

namespace muravel::interfejs {
namespace {

// A locked keyring asks its owner first, which can take as long as he likes.
QCoro::Task<std::optional<std::string>> sekret(bool utworz) {
  return naBoku(Zycie::procesu(), [utworz] { return rdzen::sekretUrzadzenia(utworz); });
}

QCoro::Task<OdpowiedzHttp> wyslij(const char* sciezka, std::string sekret, Json tresc) {
  Json calosc = {{"odcisk", odciskKomputera()}, {"sekret", std::move(sekret)}};
  // Keys in `tresc` would replace the two above if they had the same names.
  calosc.update(tresc);
  QUrl adres = adresy().konto;
  adres.setPath(sciezka);
  // Bytes that aren't valid UTF-8 become replacement characters; by default `dump` would throw.
  const std::string tekst = calosc.dump(-1, ' ', false, Json::error_handler_t::replace);
  OdpowiedzHttp odpowiedz = co_await zapytaj(
      Zycie::procesu(), {.adres = adres, .json = QByteArray::fromStdString(tekst)});
  // Checked for every status, before a caller parses or shows anything.
  if (!jest_utf8(odpowiedz.tresc.toStdString())) throw BladHttp("the answer is no text");
  co_return odpowiedz;
}

// Why the service hasn't got it; empty: it took it.
QCoro::Task<QString> powiedz(const char* sciezka, std::function<Json()> tresc) {
  std::string kto;
  try {
    // If there is no secret, `value` throws, and that ends in the same message as a keyring that
    // fails.
    kto = (co_await sekret(/*utworz=*/true)).value();
  } catch (const std::exception& blad) {
    dziennik("{}: {}", sciezka, blad.what());
    co_return T("Could not send, because the system's keyring can't be used: {0}",
                {tekstBleduRdzenia(blad)});
  }
  try {
    const OdpowiedzHttp odpowiedz = co_await wyslij(sciezka, kto, tresc());
    if (odpowiedz.status == 200) co_return QString();
    dziennik("{}: the service answered {}", sciezka, odpowiedz.status);
  } catch (const std::exception& blad) {
    dziennik("{}: {}", sciezka, blad.what());
  }
  co_return T("Could not send. Check your connection and try again.");
}

QCoro::Task<Konto::UsunieteDane> usun() {
  co_await Wysylka::porzucCzekajace();  // else it would arrive after the deletion
  // Asks without creating one: a new secret would only name a device that the service doesn't
  // know.
  const std::optional<std::string> kto = co_await sekret(/*utworz=*/false);
  if (!kto) co_return {};  // who has none has never sent anything
  OdpowiedzHttp odpowiedz;
  try {
    // Only the connection's failures are translated here; others pass through to the caller.
    odpowiedz = co_await wyslij("/v1/usun-dane", *kto, Json::object());
  } catch (const BladHttp& blad) {
    dziennik("/v1/usun-dane: {}", blad.what());
    throw BladDoPokazania(T("No internet connection."));
  }
  if (odpowiedz.status != 200)
    throw BladDoPokazania(T("The server returned an error ({0}). Try again later.",
                            {QString::number(odpowiedz.status)}));
  const Json wynik = cudzy_json<Json>(odpowiedz.tresc.toStdString());
  if (!wynik.is_object())
    throw BladDoPokazania(T("The server's answer makes no sense. Try again later."));
  // Read as Json first, so a value of the wrong type doesn't throw. A `paczek` that is no number
  // gives 0, and `mielismy_dane` counts only as a true boolean, not as 1 or "true".
  const Json paczek = wynik.value("paczek", Json());
  co_return {.mielismyDane = wynik.value("mielismy_dane", Json()) == true,
             .paczek = paczek.is_number() ? nasycona<std::int64_t>(paczek.get<double>()) : 0};
}

}  // namespace

QCoro::Task<QString> Konto::zglos(Zycie& wolajacy, std::string kontekst, std::string tresc) {
  // Captures copies, because the content is put together later, after the wait for the keyring.
  return doKonca(wolajacy, powiedz("/v1/log", [=] {
                   return Json{{"rodzaj", "sugestia"},
                               {"tresc", tresc},
                               {"wersja", pelna_wersja()},
                               {"system", rdzen::opisKomputera().system},
                               {"kontekst", kontekst}};
                 }));
}

QCoro::Task<Konto::UsunieteDane> Konto::usunMojeDane(Zycie& wolajacy) {
  return doKonca(wolajacy, usun());
}

QCoro::Task<bool> Konto::zglosZdarzenie(std::string rodzaj, std::function<Json()> dane) {
  // False means that the event wasn't delivered, whether it was switched off or failed. The
  // setting is asked again when the content is made, since minutes may pass in the loop below.
  if (!Wysylka::wlaczona()) co_return false;
  // The user hasn't asked for this message: no window may ask for a password because of it.
  while (!co_await naBoku(Zycie::procesu(), [] { return rdzen::pekOtwarty(); }))
    co_await uplyw(Zycie::procesu(), std::chrono::minutes(1));
  // If sending was switched off meanwhile, the exception stays within `powiedz`, which returns a
  // reason, and the result is false.
  const QString powod = co_await powiedz("/v1/zdarzenie", [=] {
    if (!Wysylka::wlaczona())
      throw std::runtime_error("not wanted any more");  // the keyring takes its time
    return Json{{"rodzaj", rodzaj}, {"dane", dane()}, {"wersja", pelna_wersja()}};
  });
  co_return powod.isEmpty();
}

}  // namespace muravel::interfejs
