/*
 * Takes an update from the feed to a running installer as a chain of coroutines. `sprawdz` keeps a
 * newer release in `wydanie_`; `zainstaluj` hands it to `instaluj`, which downloads it, has the
 * signature checked, lets everything be saved and starts the installer. Stages change through
 * `ustaw`, which tells the listeners of `zmiany`. `wToku_` lets either a check or an installation
 * run, not both at once. Failures travel as exceptions and end in the stage `blad` with a short
 * code, except in background checks, which keep them quiet.
 */
#include "interface/stan/uslugi/aktualizator.h"

#include <fmt/format.h>

#include <QProcess>
#include <QProcessEnvironment>
#include <QScopedValueRollback>
#include <QStringDecoder>

#include "interface/bridge/wywolania.h"
#include "interface/podstawy/srodowisko.h"
#include "interface/stan/uslugi/adresy.h"
#include "interface/stan/uslugi/http.h"
#include "interface/stan/uslugi/wysylka.h"
#include "interface/stan/ustawienia.h"
#include "interface/stan/zamykanie.h"
#include "platforma/foldery.h"
#include "platforma/pliki.h"

namespace muravel::interfejs {
namespace {

namespace fs = std::filesystem;
using namespace std::chrono_literals;

// Bounds the download only where the feed names no length.
constexpr qint64 najdluzszyInstalator = 4'000'000'000;

// Indexed by the value of `EtapAktualizacji`, so the order must be that of the enum.
// `pokazPrzyklad` also compares its argument with these names.
constexpr const char* nazwyEtapow[] = {"nic",      "sprawdzam",  "najnowsza", "dostepna",
                                       "pobieram", "weryfikuje", "instaluje", "blad"};
const char* nazwa(EtapAktualizacji etap) { return nazwyEtapow[static_cast<int>(etap)]; }

// Ends an installation; `what` is the code that `blad` shows.
struct Nieudana : std::runtime_error {
  using std::runtime_error::runtime_error;
};

fs::path folder() { return folder_podreczny() / "Muravel" / "aktualizacja"; }

// What earlier updates left behind.
void posprzataj(const fs::path& bez) {
  // Errors are ignored: what can't be removed now is tried again before the next download.
  for (const auto& wpis : wpisy_katalogu(folder())) {
    std::error_code bez_znaczenia;
    QString koncowka = QString::fromStdString(wpis.path().extension().string()).toLower();
    // Only `bez` itself is spared, not its unfinished twin: with `bez` = "9.exe", both "8.exe" and
    // "9.exe.part" go. So this has to run before a new ".part" is opened.
    if ((koncowka == ".exe" || koncowka == ".part") && wpis.path() != bez)
      fs::remove(wpis.path(), bez_znaczenia);
    else if (wpis.path().filename() == "tmp")
      fs::remove_all(wpis.path(), bez_znaczenia);
  }
}

// `zapytaj` returns whatever status the service gave, so anything but 200 is made a failure here.
// Otherwise an error page would be read as a feed.
QCoro::Task<QString> pobierzKanal(Zycie& wolajacy) {
  const OdpowiedzHttp odpowiedz =
      co_await zapytaj(wolajacy, {.adres = adresy().aktualizacje, .limity = {.polaczenie = 15s}});
  if (odpowiedz.status != 200) throw BladHttp(fmt::format("HTTP {}", odpowiedz.status));
  QStringDecoder dekoder(QStringDecoder::Utf8);
  // The decoder works when its result becomes a QString, so `hasError` has an answer only after
  // this line.
  const QString tekst = dekoder(odpowiedz.tresc);
  if (dekoder.hasError()) throw BladHttp("the feed isn't UTF-8");
  co_return tekst;
}

void uruchomInstalator(const fs::path& plik, const QStringList& argumenty) {
  // `add` leaves the other permissions as they are.
  fs::permissions(plik, fs::perms::owner_exec, fs::perm_options::add);
  const fs::path tmp = folder() / "tmp";
  utworz_katalogi(tmp);
  // The installer inherits the whole environment with only TMP and TEMP changed. What it leaves in
  // that folder goes with the next `posprzataj`.
  QProcessEnvironment srodowisko = QProcessEnvironment::systemEnvironment();
  for (const char* nazwa : {"TMP", "TEMP"})
    srodowisko.insert(nazwa, QString::fromStdString(tmp.string()));
  QProcess instalator;
  instalator.setProgram(QString::fromStdString(plik.string()));
  instalator.setArguments(argumenty);
  instalator.setProcessEnvironment(srodowisko);
  // Detached, because the installer has to outlive this program, which ends right afterwards.
  if (!instalator.startDetached()) throw Nieudana("start");
}

}  // namespace

// Never deleted, so no destructor runs for it while the process ends. The trial build comes from
// the environment and counts only if the whole text is a number: "41" makes a trial, while "" and
// "41a" don't.
Aktualizator& Aktualizator::wspolny() {
  static Aktualizator& wspolny = *new Aktualizator([]() -> std::optional<int> {
    bool liczba = false;
    const int build =
        QString::fromStdString(srodowisko::aktualizacjaTest.tekst().value_or("")).toInt(&liczba);
    return liczba ? std::optional(build) : std::nullopt;
  }());
  return wspolny;
}

// --- When it checks

void Aktualizator::start() {
  // Any value but "" and "0" shows a made-up release and returns, so no check is started or
  // planned.
  const std::string przyklad = srodowisko::pokazAktualizacje.tekst().value_or("");
  if (!przyklad.empty() && przyklad != "0") return pokazPrzyklad(przyklad);
  powiedz(
      fmt::format("kanał={} build={}", adresy().aktualizacje.toString().toStdString(), mojBuild()));
  // A trial checks at once, whatever the settings say. Otherwise the timer starts the first check,
  // and from then on sets itself again for four hours later.
  if (udawanyBuild_)
    uruchom(proba());
  else if (automatyczne() && Wysylka::zapytano())
    nastepne_.za(5s);
}

bool Aktualizator::automatyczne() {
  return Ustawienia::wspolne().wez(zapamietane::aktualizacjeAutomatyczne);
}

void Aktualizator::ustawAutomatyczne(bool tak) {
  Ustawienia::wspolne().ustaw(zapamietane::aktualizacjeAutomatyczne, tak);
  // Switching off stops only the timer; a check already under way runs to its end.
  tak ? nastepne_.za(5s) : nastepne_.stop();
}

// For looking at the interface: a release that doesn't exist, in the stage that is named.
void Aktualizator::pokazPrzyklad(std::string_view jaki) {
  using enum EtapAktualizacji;
  wydanie_ = {.build = 99, .wersja = "9.9.9w-beta", .url = QUrl("https://muravel.example/9.exe")};
  for (const EtapAktualizacji etap : {pobieram, weryfikuje, instaluje})
    if (jaki == nazwa(etap)) {
      postep_ = 1;
      return ustaw(etap);
    }
  // The error samples need a code as well as a stage, so they aren't in the loop above. Any text
  // that matches nothing, such as "1", shows an available release.
  if (jaki == "blad") return ustaw(blad, "pobranie");
  if (jaki == "busy") return ustaw(blad, "busy");
  ustaw(dostepna);
}

QCoro::Task<> Aktualizator::proba() {
  const double poczatek = teraz();
  // Checks as if the user had asked, so that a failure ends in `blad` and gets printed instead of
  // staying hidden.
  co_await sprawdz();
  powiedz(fmt::format("sprawdzenie: {}, nowa={} po {:.0f} ms", nazwa(etap_),
                      wydanie_
                          ? fmt::format("{} {} ({} B)", wydanie_->build,
                                        wydanie_->url.toString().toStdString(), wydanie_->dlugosc)
                          : "brak",
                      1000 * (teraz() - poczatek)));
  if (etap_ == EtapAktualizacji::dostepna) co_await zainstaluj();
  powiedz(fmt::format("KONIEC: {}{} po {:.0f} s", nazwa(etap_),
                      blad_.empty() ? "" : " (" + blad_ + ")", std::floor(teraz() - poczatek)));
}

QCoro::Task<> Aktualizator::sprawdz(Sprawdzenie jakie) {
  using enum EtapAktualizacji;
  const bool naZyczenie = jakie == Sprawdzenie::naZyczenie;
  // A user's request during a background check starts no second one. Clearing `wTle_` makes the
  // running check report its outcome as if it had been asked for. This must come before the test
  // of `wToku_`, which would turn the request away.
  if (naZyczenie && std::exchange(wTle_, false)) co_return ustaw(sprawdzam);  // it is under way
  // The stage is tested too, because `wToku_` is already false again once the installer has been
  // started.
  if (wToku_ || etap_ == instaluje) co_return;
  // Resets the flag however the coroutine ends, also by an exception.
  const QScopedValueRollback praca(wToku_, true);
  wTle_ = !naZyczenie;
  if (naZyczenie) ustaw(sprawdzam);
  try {
    const QString kanal = co_await pobierzKanal(zycie_);
    const auto najnowsze = najnowszeWydanie(czytajKanal(kanal));
    // Only a higher build counts: for build 41, a feed with 41 gives `najnowsza` and one with 42
    // gives `dostepna`. In the background, finding nothing newer leaves the stage and `wydanie_`
    // untouched.
    if (najnowsze && najnowsze->build > mojBuild()) {
      wydanie_ = najnowsze;
      ustaw(dostepna);
    } else if (!wTle_) {
      ustaw(najnowsza);
    }
  } catch (const std::exception& powod) {
    powiedz(fmt::format("błąd sprawdzania: {}", powod.what()));
    if (!wTle_) ustaw(blad, "check");
  }
  // Left set, it would make the next request believe that a check is under way, and `sprawdzam`
  // would show with nothing running.
  wTle_ = false;
}

// --- The road to the installer

QCoro::Task<> Aktualizator::zainstaluj() {
  // Does nothing without a known release, or while a check or another installation runs.
  if (!wydanie_ || wToku_) co_return;
  const QScopedValueRollback praca(wToku_, true);
  std::string powod;
  try {
    co_return co_await instaluj(*wydanie_);
  } catch (const Nieudana& nieudana) {
    // Caught ahead of std::exception, its base class, because its text is itself the code to show.
    // All else, such as a BladHttp or a file that can't be written, becomes "download", with the
    // details going only to `powiedz`.
    powod = nieudana.what();
    powiedz("błąd: " + powod);
  } catch (const std::exception& inny) {
    powod = "download";
    powiedz(fmt::format("błąd pobierania: {}", inny.what()));
  }
  ustaw(EtapAktualizacji::blad, powod);
}

QCoro::Task<> Aktualizator::instaluj(WydanieWKanale wydanie) {
  // `zajety` is asked here, after the signature and after saving, because other work may begin
  // during each wait.
  if (zajety()) throw Nieudana("busy");
  postep_ = 0;
  ustaw(EtapAktualizacji::pobieram);
  const fs::path plik = co_await pobierz(wydanie);

  ustaw(EtapAktualizacji::weryfikuje);
  const PodpisPliku podpis{wydanie.podpis, adresy().kluczAktualizacji};
  // Checks the finished file on disk, before anything can start it. A file that fails is deleted.
  if (!co_await rdzen::podpisAktualizacjiOk(zycie_, plik, podpis)) {
    std::error_code bez_znaczenia;
    fs::remove(plik, bez_znaczenia);
    throw Nieudana("signature");
  }
  if (zajety()) throw Nieudana("busy");

  ustaw(EtapAktualizacji::instaluje);
  // A trial ends here, before anything is saved, started or closed.
  if (udawanyBuild_)
    co_return powiedz(
        fmt::format("podpis zgodny, instalator gotowy ({} B): {}; bench NIE uruchamia instalatora",
                    fs::file_size(plik), plik.string()));
  if (!co_await PrzedZamknieciem::wspolne().wykonaj()) throw Nieudana("save");
  if (zajety()) throw Nieudana("busy");  // saving can take its time
  // Starting comes before ending: if it fails, the exception leaves the program running with the
  // code "start".
  uruchomInstalator(plik, wydanie.argumenty);
  zakonczProgram();
}

QCoro::Task<fs::path> Aktualizator::pobierz(WydanieWKanale wydanie) {
  const QUrl& kanal = adresy().aktualizacje;
  if (wydanie.url.scheme() != "https" || wydanie.url.host() != kanal.host() ||
      wydanie.url.port(443) != kanal.port(443))
    throw BladHttp("the installer isn't on the host of the feed");

  utworz_katalogi(folder());
  const fs::path cel = folder() / wydanie.nazwaPliku();
  posprzataj(cel);

  // The content grows in "name.exe.part" and takes its final name only in `podmien`, after status
  // and length have been checked.
  NowaTresc tresc(cel, fs::path(cel) += ".part");
  Plik plik = Plik::nowy(tresc.sciezka());
  qint64 pobrano = 0;
  double pokazano = 0;
  const OdpowiedzHttp odpowiedz = co_await zapytaj(
      zycie_, {.adres = wydanie.url,
               .limity = {.polaczenie = 15s,
                          .tresc = 60s,
                          .bajtow = wydanie.dlugosc > 0 ? wydanie.dlugosc : najdluzszyInstalator},
               .kawalki = [&](const QByteArray& kawalek, qint64 dlugosc) {
                 plik.dopisz(std::as_bytes(std::span(kawalek.data(), std::size_t(kawalek.size()))));
                 pobrano += kawalek.size();
                 // The length from the feed goes before the one the server gives. With neither
                 // there is no progress to show, but the bytes are still written and counted.
                 const qint64 calosc = wydanie.dlugosc > 0 ? wydanie.dlugosc : dlugosc;
                 // Listeners hear of progress at most five times a second.
                 if (calosc <= 0 || teraz() - pokazano < 0.2) return;
                 pokazano = teraz();
                 postep_ = std::min(1.0, double(pobrano) / double(calosc));
                 zmiany.powiadom();
               }});
  if (odpowiedz.status != 200) throw BladHttp(fmt::format("HTTP {}", odpowiedz.status));
  // Catches a download that is too short; one that is too long has already hit the limit `bajtow`.
  if (wydanie.dlugosc > 0 && pobrano != wydanie.dlugosc) throw Nieudana("download");
  plik.zamknij();
  tresc.podmien();
  // The last pieces may have fallen within the 0.2 seconds and not been shown.
  postep_ = 1;
  co_return cel;
}

void Aktualizator::ustaw(EtapAktualizacji etap, std::string blad) {
  etap_ = etap;
  // The default is empty, so a code doesn't outlast the stage it belongs to.
  blad_ = std::move(blad);
  zmiany.powiadom();
}

void Aktualizator::powiedz(const std::string& co) const {
  if (udawanyBuild_ || srodowisko::debug.wlaczona()) {
    fmt::print("[aktualizacje] {}\n", co);
    // Without this, a reader at the other end of a pipe would get the lines late.
    std::fflush(stdout);
  }
}

}  // namespace muravel::interfejs
