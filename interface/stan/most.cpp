/*
 * Exchanges small JSON files with the editing programs. start prepares the folders and then lets a
 * timer call odswiez every 800 ms, which reads who is present, takes in at most one task and tells
 * zmiany only if something differs. The presence found there, polaczone_, decides whether wyslij
 * may send at all. wyslij puts a request into the program's folder through Prosba and looks for
 * the answer of the same id until it comes, the caller interrupts or the time is up. Files that
 * can't be read yet are left for the next look instead of being treated as failures.
 */
#include "interface/stan/most.h"

#include <QCoreApplication>
#include <QUuid>
#include <algorithm>

#include "interface/stan/l10n.h"
#include "interface/stan/ustawienia.h"
#include "platforma/foldery.h"
#include "platforma/pliki.h"
#include "wspolne/bledy.h"
#include "wspolne/cudzy_json.h"
#include "wspolne/dziennik.h"
#include "wspolne/tekst.h"
#include "wspolne/wersja.h"

namespace muravel::interfejs {
namespace {

namespace fs = std::filesystem;
using namespace std::chrono_literals;

// Compared with the time in obecny.json: a program that wrote 1000 still counts at 1006, but no
// longer at 1007.
constexpr double swiezosc = 6;          // seconds that a program counts as present
// Measured by the file's last change, in najstarszeZadanie.
constexpr double czasPisania = 5;       // seconds after which a broken file stays broken
constexpr double dzien = 24 * 60 * 60;  // for how long sent timelines are kept

// Wall clock time, because it is compared with times that other processes and the file system
// wrote.
double sekundyEpoki() {
  return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}

// Since the last change of a file or folder; nothing when it has gone.
std::optional<double> wiek(const fs::path& sciezka) {
  try {
    // The file's time is in nanoseconds, hence the division. The result is in seconds, and below
    // zero if the file's time lies ahead of the clock.
    return sekundyEpoki() - static_cast<double>(stan_pliku(sciezka).zmieniony) / 1e9;
  } catch (const BladSystemu&) {
    return {};
  }
}

// The object in a file. Nothing: there is none, or not a whole one.
std::optional<Json> obiekt(const fs::path& plik) {
  try {
    // Text that is broken, or whole but an array or a number, fails the object check and ends as
    // nothing, just as an unreadable file does.
    Json json = cudzy_json<Json>(caly_plik(plik));
    if (json.is_object()) return json;
  } catch (const BladSystemu&) {
  }
  return {};
}

void zapisz(const fs::path& plik, const Json& json) {
  // Bytes that aren't valid UTF-8, as a path on Linux may hold, are replaced. By default dump
  // would throw on them.
  zapisz_calosc(plik, json.dump(-1, ' ', false, Json::error_handler_t::replace));
}

std::string nowyUuid() {
  return QUuid::createUuid().toString(QUuid::WithoutBraces).toUpper().toStdString();
}

void usun(const fs::path& plik) {
  // The error code keeps this from throwing when the file is already gone, which matters because
  // the destructor of Prosba calls it.
  std::error_code pominiety;
  fs::remove(plik, pominiety);
}

// What the other program is asked to do. Unless it has answered, the request ends with this object.
class Prosba {
 public:
  Prosba(const fs::path& program, Json tresc) {
    // One id names both files and also stands in the request, so an answer can't be taken for that
    // of another request.
    const std::string id = nowyUuid();
    plik_ = program / "do_hosta" / (id + ".json");
    odpowiedz_ = program / "odpowiedzi" / (id + ".json");
    tresc["id"] = id;
    // Comes last, as the other side may act as soon as the file is there.
    zapisz(plik_, tresc);
  }
  // A copy would withdraw the request when it is destroyed, while the original still waits.
  Prosba(const Prosba&) = delete;
  ~Prosba() {
    // Covers the time running out, an interruption and the end of the waiting coroutine: a program
    // that looks later won't carry out what nobody waits for.
    if (!odpowiedziano_) usun(plik_);
  }

  std::optional<Json> odpowiedz() {
    auto odpowiedz = obiekt(odpowiedz_);
    // A half-written answer counts as none, so the caller may simply ask again. Only one that was
    // read whole is removed and keeps the destructor from withdrawing the request.
    odpowiedziano_ = odpowiedz.has_value();
    if (odpowiedziano_) usun(odpowiedz_);
    return odpowiedz;
  }

 private:
  fs::path plik_, odpowiedz_;
  bool odpowiedziano_ = false;
};

std::optional<ZadanieMostu> zadanieZ(const Json& json) {
  if (!json.is_object()) return {};
  ZadanieMostu zadanie;
  // A host that isn't text is kept as its JSON form, so 5 becomes "5". Missing or null leaves the
  // name empty.
  if (const auto host = json.find("host"); host != json.end() && !host->is_null())
    zadanie.host = tekstPola(json, "host").value_or(host->dump());
  // Entries that aren't text or are empty are skipped: of ["/a.mov", "", 3] only "/a.mov" remains.
  if (const auto pliki = json.find("pliki"); pliki != json.end() && pliki->is_array())
    for (const Json& plik : *pliki)
      if (plik.is_string() && !plik.get_ref<const std::string&>().empty())
        zadanie.pliki.push_back(plik);
  // A task without a single usable path is no task.
  return zadanie.pliki.empty() ? std::nullopt : std::optional(std::move(zadanie));
}

}  // namespace

const char* folderProgramu(ProgramMostu program) {
  // These names are both folders on the disk and the values that nadawca compares with host, so
  // the scripts on the other side depend on them.
  return program == ProgramMostu::resolve ? "resolve" : "premiere";
}

QString nazwaProgramu(ProgramMostu program) {
  return program == ProgramMostu::resolve ? "Resolve" : "Premiere";
}

QString ZadanieMostu::nadawca() const {
  // "resolve" gives "Resolve". A host that matches no known folder is shown as it was sent.
  for (const ProgramMostu program : programyMostu)
    if (host == folderProgramu(program)) return nazwaProgramu(program);
  return QString::fromStdString(host);
}

Most& Most::wspolny() {
  // Allocated and never deleted, so no destructor runs at the program's end, when other static
  // objects may be gone already. Answers are waited for up to 90 seconds.
  static Most& wspolny =
      *new Most(folder_danych() / "Muravel" / "Most", InstalatorMostu::tegoKomputera(), 90s);
  return wspolny;
}

Most::Most(fs::path folder, InstalatorMostu instalator, std::chrono::milliseconds najdluzej)
    : folder_(std::move(folder)), instalator_(std::move(instalator)), najdluzej_(najdluzej) {}

fs::path Most::folder(ProgramMostu program) const { return folder_ / folderProgramu(program); }

// --- Start

void Most::start() {
  // A second call does nothing while the timer runs.
  if (zegar_.chodzi()) return;
  try {
    // A failure here is only logged: what is already in place can still be read, so the looking
    // begins anyway.
    przygotuj();
  } catch (const std::exception& blad) {
    dziennik("most: start {}", blad.what());
  }
  // Looks at once, or the first state would come only after 800 ms.
  odswiez();
  zegar_.co(800ms);
}

void Most::przygotuj() {
  // The folders come before everything below, which writes into them or lists them.
  for (const ProgramMostu program : programyMostu)
    for (const char* podfolder : {"do_hosta", "odpowiedzi", "osie"})
      utworz_katalogi(folder(program) / podfolder);
  utworz_katalogi(folder_ / "do_muravela");
  zapisz(folder_ / "muravel.json",
         {{"aplikacja", QCoreApplication::applicationFilePath().toStdString()},
          {"jezyk", jezyk() == Jezyk::polski ? "pl" : "en"},
          {"wersja", std::string(wersja_programu)}});

  // When the installer reports that it put something in place, a request of kind "koniec" is left
  // for a running script. Its time is cut to whole seconds, so 1000.9 is written as 1000.
  if (instalator_.zainstaluj()) {
    // The old script may still run. One that starts later than this doesn't end by it.
    const std::string id = nowyUuid();
    try {
      zapisz(
          folder(ProgramMostu::resolve) / "do_hosta" / (id + ".json"),
          {{"id", id}, {"rodzaj", "koniec"}, {"czas", static_cast<std::int64_t>(sekundyEpoki())}});
    } catch (const BladSystemu&) {  // then it goes on as it is
    }
  }
  posprzataj();
}

// Timelines that were sent long ago, and answers that came when nobody waited any more.
void Most::posprzataj() const {
  for (const ProgramMostu program : programyMostu)
    for (const char* podfolder : {"osie", "odpowiedzi"})
      for (const fs::directory_entry& wpis : wpisy_katalogu(folder(program) / podfolder)) {
        std::error_code pominiety;
        // An entry that vanished meanwhile has no age, counts as 0 and is passed over. remove_all
        // is needed because each timeline has a folder of its own.
        if (wiek(wpis).value_or(0) > dzien) fs::remove_all(wpis, pominiety);
      }
}

// --- What the other side wrote

void Most::odswiez() {
  // The time is left out on purpose. It moves on with each sign of life, and comparing it would
  // report a change again and again while nothing visible is different.
  const auto taSama = [](const auto& a, const auto& b) {
    return a.first == b.first && a.second.projekt == b.second.projekt;
  };
  // Worked out before polaczone_ is replaced, since obecne falls back on the previous values.
  Obecne nowe = obecne();
  bool zmiana = !std::ranges::equal(nowe, polaczone_, taSama);
  polaczone_ = std::move(nowe);
  // najstarszeZadanie deletes the file it takes, so it is asked only when the place is free. Until
  // then further tasks wait on the disk.
  if (!zadanie_) {
    zadanie_ = najstarszeZadanie();
    zmiana |= zadanie_.has_value();
  }
  // Last, so that listeners find the new state already in place.
  if (zmiana) zmiany.powiadom();
}

Most::Obecne Most::obecne() const {
  Obecne wynik;
  for (const ProgramMostu program : programyMostu) {
    std::optional<ObecnoscProgramu> obecnosc;
    // A missing or half-written file becomes an empty object without a time, which leads to the
    // fallback below.
    const Json json = obiekt(folder(program) / "obecny.json").value_or(Json::object());
    if (const auto czas = liczbaPola(json, "czas"))
      obecnosc = ObecnoscProgramu{*czas, tekstPola(json, "projekt")};
    else if (const auto ostatnia = polaczone_.find(program); ostatnia != polaczone_.end())
      obecnosc = ostatnia->second;
    if (obecnosc && sekundyEpoki() - obecnosc->czas <= swiezosc) wynik[program] = *obecnosc;
  }
  return wynik;
}

std::optional<ZadanieMostu> Most::najstarszeZadanie() const {
  // The age is stored with a minus sign, so plain ascending order puts the oldest first: ages 3
  // and 10 become -3 and -10, and -10 leads. Equal ages are ordered by path.
  std::vector<std::pair<double, fs::path>> pliki;  // by age
  try {
    for (const fs::directory_entry& wpis : wpisy_katalogu(folder_ / "do_muravela")) {
      std::error_code pominiety;
      if (male_ascii(tekst_sciezki(wpis.path().extension())) == ".json" &&
          !wpis.is_directory(pominiety))
        pliki.emplace_back(-wiek(wpis).value_or(sekundyEpoki()), wpis.path());
    }
  } catch (const BladSystemu&) {
    return {};
  }
  std::ranges::sort(pliki);
  for (const auto& [minusWiek, plik] : pliki) {
    Json json;
    try {
      json = cudzy_json<Json>(caly_plik(plik));
    } catch (const BladSystemu&) {
      continue;
    }
    // A broken file 2 seconds old stays for the next look. At 7 seconds it goes on to be removed,
    // and zadanieZ makes nothing of it.
    if (json.is_discarded() && -minusWiek < czasPisania) continue;  // it may still be written
    std::error_code kod;
    // Removed before it is handed out, so a task is given once. If it can't be removed, it isn't
    // given at all.
    if (!fs::remove(plik, kod)) continue;  // it would come again and again
    // Valid JSON that holds no usable task is gone by now, and the next oldest file gets its turn.
    if (auto zadanie = zadanieZ(json)) return zadanie;
  }
  return {};
}

// --- Sending

std::optional<QString> Most::nazwaProjektu(ProgramMostu program) const {
  const auto obecnosc = polaczone_.find(program);
  // The same empty result stands for a program that isn't present and for one without a named
  // project.
  if (obecnosc == polaczone_.end()) return {};
  QString nazwa = QString::fromStdString(obecnosc->second.projekt.value_or(""));
  // Premiere's file ending is cut in any case of letters: "Film.PRPROJ" becomes "Film", and a bare
  // ".prproj" ends as no name.
  if (const QString koncowka = ".prproj"; nazwa.endsWith(koncowka, Qt::CaseInsensitive))
    nazwa.chop(koncowka.size());
  return nazwa.isEmpty() ? std::nullopt : std::optional(nazwa);
}

QString Most::powodNiedostepnosci(ProgramMostu program) {
  const bool jest = instalator_.zainstalowany(program);
  if (program == ProgramMostu::premiere)
    return jest ? T("Open Premiere Pro with a project.")
                : T("Premiere Pro is not installed on this computer.");
  return jest ? T("Open Resolve and choose Workspace > Scripts > Muravel.")
              : T("DaVinci Resolve is not installed on this computer.");
}

fs::path Most::katalogWysylki(ProgramMostu program) const {
  // A fresh id for each sending keeps exports of the same name apart. The folder stays after the
  // answer, as the other program may still read it, until posprzataj finds it more than a day old.
  const fs::path katalog = folder(program) / "osie" / nowyUuid();
  utworz_katalogi(katalog);
  return katalog;
}

QCoro::Task<OdpowiedzMostu> Most::wyslij(Zycie& wolajacy, fs::path os, ProgramMostu program,
                                         std::string nazwa, std::function<bool()> przerwane) {
  // Judged by the last odswiez and not by a new look at the disk.
  if (!polaczony(program)) throw BladDoPokazania(powodNiedostepnosci(program));
  // Prepared once for two cases: no answer in time, and an answer that neither agrees nor gives a
  // reason.
  const BladDoPokazania cisza(T("{0} did not respond.", {nazwaProgramu(program)}));
  // Constructing it writes the request. Only the path of the timeline is sent, so the file must be
  // finished before this call.
  Prosba prosba(folder(program),
                {{"rodzaj", "os"}, {"xml", tekst_sciezki(os)}, {"nazwa", std::move(nazwa)}});
  const double termin = teraz() + std::chrono::duration<double>(najdluzej_).count();
  while (teraz() <= termin) {
    co_await uplyw(wolajacy, 300ms);
    // Asked before the answer is looked for, so an interruption wins even if an answer came during
    // the same 300 ms.
    if (przerwane()) throw Blad(bledy::przerwano);
    const auto odpowiedz = prosba.odpowiedz();
    if (!odpowiedz) continue;
    // A missing "ok" is read as null, and null or a text is simply not equal to true, so an odd
    // answer doesn't raise a type error here.
    if (odpowiedz->value("ok", Json()) == true)
      co_return OdpowiedzMostu{tekstPola(*odpowiedz, "nazwa")};
    // The other side's own words are shown to the user as they came.
    if (const auto blad = tekstPola(*odpowiedz, "blad")) throw BladDoPokazania(*blad);
    throw cisza;
  }
  throw cisza;
}

}  // namespace muravel::interfejs
