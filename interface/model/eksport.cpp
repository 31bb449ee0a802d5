/*
 * Runs an export as one coroutine: it saves the edit, has the core write the files, then tells of
 * the saved file or hands the timeline to an editing program. eksportuj is the frame around
 * wykonaj and oddaj: it keeps trwa_ and przerwany_ and turns their exceptions into a message.
 * Meanwhile a 150 ms timer copies the core's progress into postep_. powiedz shows a message and
 * zgas takes it away in two steps of the same timer.
 */
#include "interface/model/eksport.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QDesktopServices>
#include <QUrl>

#include "interface/bridge/wywolania.h"
#include "interface/stan/l10n.h"
#include "interface/stan/uslugi/wysylka.h"
#include "wspolne/bledy.h"
#include "wspolne/dziennik.h"
#include "wspolne/formaty.h"
#include "wspolne/slyszalne.h"
#include "wspolne/tekst.h"

namespace muravel::interfejs {
namespace {

using namespace std::chrono_literals;

// Holds a number up while it lives, also when its coroutine is broken off.
class Liczony {
 public:
  explicit Liczony(int& ile) : ile_(ile) { ++ile_; }
  // A copy would count down at its end without ever having counted up.
  Liczony(const Liczony&) = delete;
  ~Liczony() { --ile_; }

 private:
  int& ile_;
};

// The result of format_eksportu is dereferenced at once, so both names have to be formats that it
// knows.
const FormatEksportu& osDla(ProgramMostu program) {
  return *format_eksportu(program == ProgramMostu::resolve ? "fcpxml" : "fcp7");
}

// A name without some characters; never empty.
std::string nazwaBez(std::string_view znaki, std::string nazwa) {
  // Each unwanted character becomes a space, so the words around it stay apart: "A/B" gives "A B".
  // A name made only of such characters is empty after trimming and falls back to "Muravel".
  std::ranges::replace_if(
      nazwa, [&](char z) { return znaki.find(z) != znaki.npos; }, ' ');
  const std::string_view zostalo = przyciety(nazwa);
  return zostalo.empty() ? "Muravel" : std::string(zostalo);
}

}  // namespace

QCoro::Task<std::vector<std::string>> Eksport::eksportuj(std::string rodzaj,
                                                         std::filesystem::path plik,
                                                         std::optional<ProgramMostu> dokad) {
  // Nothing suspends between this check and setting trwa_, so two calls can't both get through.
  // The refused one leaves the progress and message of the running one alone.
  if (trwa_) co_return {};
  trwa_ = true;
  przerwany_ = false;
  const Liczony wToku(wToku_);
  postep_ = 0;
  komunikat_.reset();
  // zgas dereferences komunikat_, so its timer mustn't fire once the message has been reset.
  gasniecie_.stop();
  odczyt_.co(150ms);
  otoczenie_.zmiany.powiadom();

  std::vector<std::string> pliki;
  Komunikat komunikat;
  try {
    // Separate files are only for saving a recording of two or more clips; a program gets a single
    // timeline.
    const bool osobno = !dokad && osobnePliki && nagranie_.projekt().info.klipy.size() > 1;
    const WynikEksportu wynik = co_await wykonaj(rodzaj, std::move(plik), osobno);
    if (dokad) {
      komunikat = co_await oddaj(wynik.plik, *dokad);
    } else {
      const QString uwaga = T(wynik.podsumowanie, tekstyQt(wynik.argumenty));
      komunikat = {Komunikat::zapisany,
                   T("saved {0} · {1}{2}",
                     {QString::fromStdString(nazwa_pliku(wynik.plik)), uwaga, QString()}),
                   wynik.plik};
    }
    // Filled last, so a failed handover to a program returns no files either, though the core has
    // already written one.
    pliki = wynik.pliki;
  } catch (const std::exception& blad) {
    otoczenie_.log("eksport {}: {}", rodzaj, blad.what());
    // A cancel arrives as an exception too. It is told apart by its code, so that the user reads
    // that the export was cancelled and not that it failed.
    const auto* const znany = dynamic_cast<const Blad*>(&blad);
    if (znany && znany->jest(bledy::przerwano))
      komunikat = {Komunikat::przerwany, T("export cancelled")};
    else
      komunikat = {Komunikat::blad, T("error: {0}", {tekstBleduRdzenia(blad)})};
  }
  // The timer is stopped and trwa_ cleared before powiedz notifies, so whoever looks then sees an
  // export that has ended.
  odczyt_.stop();
  trwa_ = false;
  powiedz(std::move(komunikat));
  co_return pliki;
}

// Any failure up to the core's answer is thrown and left to eksportuj. The strings are taken by
// value because the coroutine uses them after it has been suspended.
QCoro::Task<WynikEksportu> Eksport::wykonaj(std::string rodzaj, std::filesystem::path plik,
                                            bool osobno) {
  // The core reads cameras, colours and volumes from the saved edit.
  if (zapis_.niezapisane() && !co_await zapis_.zapiszTeraz())
    throw BladDoPokazania(zapis_.stan().tekst.toStdString());
  // Copied after the save: the user may go on editing while the core works, and the export and the
  // verdict on corrections must both see the same pieces.
  const IdProjektu projekt = nagranie_.id();
  const std::vector<Seg> segmenty = montaz_.segments().lista();
  std::vector<ZrodloMiksu> zrodla = sciezki_.miks();
  // Formats in the group `os` keep the mix of sciezki_; for the others the core is asked which
  // tracks are heard.
  if (const auto* format = format_eksportu(rodzaj); format && format->grupa != format->os) {
    // The task already runs while this loop looks at it every 20 ms. Awaiting it directly would
    // hold a cancel up until the core had read in all tracks.
    const auto miks = slychac();
    while (!miks.isReady() && !przerwany_) co_await uplyw(zycie_, 20ms);
    if (!przerwany_) zrodla = co_await miks;
  }
  // A cancel during the save or the wait above has left only the flag. Here it becomes the
  // exception that eksportuj recognises.
  if (przerwany_) throw Blad(bledy::przerwano);  // the core knows of none yet
  const double poczatek = teraz();
  const OpcjeEksportu opcje{.plik_docelowy = std::move(plik),
                            .rodzaj = rodzaj,
                            .zrodla = std::move(zrodla),
                            .osobno = osobno,
                            .odsluch = dziennik_.odsluchTeraz()};
  WynikEksportu wynik = co_await rdzen::eksport(zycie_, projekt, segmenty, opcje);
  otoczenie_.log("eksport {} → {} w {:.0f} ms, korekty {}", rodzaj, fmt::join(wynik.pliki, ", "),
                 1000 * (teraz() - poczatek), wynik.plikKorekt);
  przekazKorekty(wynik, projekt, segmenty, opcje);
  co_return wynik;
}

// As the edit has just been saved. The core is asked each time: it reads in the tracks that the
// editor doesn't have yet, and those whose working files were cleared away meanwhile.
QCoro::Task<std::vector<ZrodloMiksu>> Eksport::slychac() {
  const std::vector<SciezkaInfo> sciezki = co_await rdzen::sciezkiProjektu(zycie_, nagranie_.id());
  const Slyszalne slyszalne(sciezki);
  std::vector<ZrodloMiksu> miks;
  // A track that isn't heard stays in the list with a gain of 0 instead of being left out.
  for (const SciezkaInfo& s : sciezki) miks.push_back({s.sciezka, slyszalne(s) ? s.gain : 0});
  co_return miks;
}

// The export is done: whatever fails here doesn't change that.
void Eksport::przekazKorekty(const WynikEksportu& wynik, const IdProjektu& projekt,
                             const std::vector<Seg>& segmenty, const OpcjeEksportu& opcje) {
  // Called without co_await from wykonaj, so an exception that got out would make eksportuj report
  // a finished export as failed. That is why the catch below only logs.
  if (!wysylka || !Wysylka::wlaczona()) return;
  try {
    // Without a record of listening an empty one is judged.
    const WerdyktWysylki werdykt =
        rdzen::werdyktWysylki(projekt, segmenty, opcje.odsluch.value_or(Odsluch()));
    otoczenie_.log("bramka: wysyłamy={} styków {}, słyszanych {}", werdykt.kwalifikuje,
                   werdykt.styki, werdykt.slyszane);
    // The export doesn't wait for this. The sources are copied, as opcje ends with wykonaj.
    uruchom(wysylka->zakolejkuj({.projekt = projekt,
                                 .korekty = wynik.plikKorekt,
                                 .usunKorekty = !wynik.wFolderzeKorekt,
                                 .zrodla = opcje.zrodla},
                                werdykt));
  } catch (const std::exception& blad) {
    otoczenie_.log("bramka: {}", blad.what());
  }
}

// The flag serves the steps outside the core: the wait in wykonaj and the callback given to the
// bridge in oddaj. eksportuj clears it at its start, so a cancel while nothing runs has no later
// effect.
void Eksport::anuluj() {
  przerwany_ = true;
  if (trwa_) strzez([] { rdzen::anulujEksport(); });
}

// --- To another program

QCoro::Task<> Eksport::wyslijDo(ProgramMostu program) {
  // Checked before anything can call powiedzBlad, which would put its message up in the middle of
  // a running export.
  if (trwa_) co_return;
  const auto powiedzBlad = [this](const QString& powod) {
    powiedz({Komunikat::blad, T("error: {0}", {powod})});
  };
  // It may have gone since it was chosen.
  if (const auto powod = mostZablokowany(program)) co_return powiedzBlad(*powod);
  const FormatEksportu& format = osDla(program);
  std::filesystem::path os;
  try {
    // The file name loses more characters than the timeline's name, which oddaj takes from
    // nazwaDlaMostu unchanged. A project "A/B?" is "A B?" as a timeline and "A B" here.
    const std::string nazwa = nazwaBez("*?\"<>|", nazwaDlaMostu());
    os = Most::wspolny().katalogWysylki(program) /
         fmt::format("{}.{}", poczatek_nazwy(nazwa), format.rozszerzenie);
  } catch (const std::exception& blad) {
    co_return powiedzBlad(tekstBleduRdzenia(blad));
  }
  co_await eksportuj(std::string(format.rodzaj), std::move(os), program);
}

// The core has finished by now. Its timer is stopped first, or the next reading could replace the
// full progress set here.
QCoro::Task<Eksport::Komunikat> Eksport::oddaj(std::filesystem::path os, ProgramMostu program) {
  odczyt_.stop();
  postep_ = 1;
  otoczenie_.zmiany.powiadom();
  const std::string nazwa = nazwaDlaMostu();
  const OdpowiedzMostu odpowiedz = co_await Most::wspolny().wyslij(
      zycie_, std::move(os), program, nazwa, [this] { return przerwany_; });
  // The program may answer with another name than it was given; the message then tells the one it
  // really has.
  const std::string nadana = odpowiedz.nazwa.value_or(nazwa);
  otoczenie_.log("most {}: {}", folderProgramu(program), nadana);
  co_return {Komunikat::wyslany,
             T("sent to {0}: {1}", {nazwaProgramu(program), QString::fromStdString(nadana)})};
}

// An empty result means that sending is possible. What the project itself rules out comes first,
// since a connected program wouldn't help there; that is as of the last wczytajNiedostepne.
std::optional<QString> Eksport::mostZablokowany(ProgramMostu program) const {
  if (const auto powod = niedostepne_.find(std::string(osDla(program).rodzaj));
      powod != niedostepne_.end())
    return powod->second;
  if (Most::wspolny().polaczony(program)) return {};
  return Most::wspolny().powodNiedostepnosci(program);
}

std::string Eksport::nazwaDlaMostu() const {
  const std::string& nazwa = nagranie_.projekt().info.nazwa;
  // A name of nothing but blanks counts as none and gives way to the default.
  return nazwaBez("/:\\", przyciety(nazwa).empty() ? domyslnaNazwa() : nazwa);
}

// --- What there is to tell

void Eksport::odczytajPostep() {
  const double postep = rdzen::postepEksportu();
  // Compared with the last value shown, not the last one read, so small steps add up: after 0.500
  // a reading of 0.503 is passed over and 0.506 is shown.
  if (std::abs(postep - postep_) < 0.005) return;
  postep_ = postep;
  otoczenie_.zmiany.powiadom();
}

void Eksport::powiedz(Komunikat komunikat) {
  komunikat_ = std::move(komunikat);
  gasniecie_.za(8s);
  otoczenie_.zmiany.powiadom();
}

// Runs twice for each message: first it marks it as fading and sets the timer again for 300 ms,
// then it removes it. There must be a message when it is called.
void Eksport::zgas() {
  if (komunikat_->gasnie) {
    komunikat_.reset();
  } else {
    komunikat_->gasnie = true;
    gasniecie_.za(300ms);
  }
  otoczenie_.zmiany.powiadom();
}

void Eksport::wczytajNiedostepne() {
  try {
    // Filled aside and moved in when complete, so after a failure the earlier reasons stay.
    std::map<std::string, QString> powody;
    for (const NiedostepnyEksport& eksport : rdzen::niedostepneEksporty(nagranie_.id()))
      powody[eksport.rodzaj] = T(eksport.szablon, tekstyQt(eksport.argumenty));
    niedostepne_ = std::move(powody);
  } catch (const std::exception& blad) {
    otoczenie_.log("niedostępne eksporty: {}", blad.what());
  }
}

std::string Eksport::domyslnaNazwa() const {
  const std::filesystem::path zrodlo = nagranie_.projekt().info.zrodloNazwa;
  // "wywiad.mp4" gives "wywiad_muravel".
  return tekst_sciezki(zrodlo.stem()) + "_muravel";
}

// With maSynchro() only an unheard track marked doAnalizy counts; without it any unheard track
// does.
bool Eksport::odsluchOdcinaSciezki() const {
  return std::ranges::any_of(sciezki_.wszystkie(), [&](const SciezkaPodgladu& sciezka) {
    return !sciezki_.slyszalna(sciezka) && (sciezka.doAnalizy || !sciezki_.maSynchro());
  });
}

void Eksport::pokazWFolderze() const {
  if (!komunikat_ || komunikat_->plik.empty()) return;
  const QUrl plik = QUrl::fromLocalFile(QString::fromStdString(komunikat_->plik));
  QDBusMessage prosba = QDBusMessage::createMethodCall("org.freedesktop.FileManager1",
                                                       "/org/freedesktop/FileManager1",
                                                       "org.freedesktop.FileManager1", "ShowItems");
  // The file manager expects URIs and not paths, hence the full encoding.
  prosba << QStringList(plik.toString(QUrl::FullyEncoded)) << QString();
  // Asked asynchronously, so the interface doesn't stand still for up to 3 s. The handler has its
  // own copy of the URL, as the message may have faded by the time the answer comes; a timeout
  // counts as an error too.
  auto* odpowiedz =
      new QDBusPendingCallWatcher(QDBusConnection::sessionBus().asyncCall(prosba, 3000));
  QObject::connect(odpowiedz, &QDBusPendingCallWatcher::finished, odpowiedz, [=] {
    odpowiedz->deleteLater();
    if (odpowiedz->isError())  // no file manager that can: its folder will do
      QDesktopServices::openUrl(plik.adjusted(QUrl::RemoveFilename));
  });
}

}  // namespace muravel::interfejs
