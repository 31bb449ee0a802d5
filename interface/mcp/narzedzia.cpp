/*
 * Answers the tool calls of an AI assistant. wywolaj finds the method by the tool's name and turns
 * a BladDoPokazania into a result marked as an error. Long work stands as jobs in zadania_, which
 * status lists and czekaj takes up again by id, while projects come from projekty_. To show a
 * project in the window, it is saved first and the program is then started as a process of its
 * own. zakoncz belongs at the end: it gives saves and exports a short time to finish or stop.
 */
#include "interface/mcp/narzedzia.h"

#include <unistd.h>
#include <QCoreApplication>
#include <QDateTime>
#include <QProcess>

#include "interface/bridge/wywolania.h"
#include "interface/mcp/argumenty.h"
#include "interface/mcp/opisy.h"
#include "interface/podstawy/obok.h"
#include "interface/stan/stan_aplikacji.h"
#include "platforma/instancja.h"
#include "platforma/srodowisko.h"
#include "wspolne/wersja.h"

namespace muravel::interfejs {

using namespace std::chrono_literals;

QCoro::Task<WynikNarzedzia> Narzedzia::wywolaj(std::string nazwa, Json argumenty,
                                               std::shared_ptr<Wywolanie> wywolanie) {
  using Narzedzie = Wynik (Narzedzia::*)(Argumenty, Klient);
  // Built once, at the first call. A tool that has no entry here is answered as unknown, even if
  // its method exists.
  static const std::map<std::string, Narzedzie> narzedzia = {
      {"muravel_status", &Narzedzia::status},
      {"muravel_cut", &Narzedzia::tnij},
      {"muravel_wait", &Narzedzia::czekaj},
      {"muravel_list_projects", &Narzedzia::listaProjektow},
      {"muravel_transcript", &Narzedzia::transkrypt},
      {"muravel_edit", &Narzedzia::edytuj},
      {"muravel_export", &Narzedzia::eksportuj},
      {"muravel_open_in_app", &Narzedzia::otworzWApce},
  };
  const auto narzedzie = narzedzia.find(nazwa);
  if (narzedzie == narzedzia.end()) co_return {"Unknown tool: " + nazwa, true};
  try {
    // Awaited inside the try on purpose: the methods are coroutines, and what they throw arrives
    // only at co_await. Exceptions of other types pass on to the caller.
    co_return co_await (this->*narzedzie->second)(Argumenty(std::move(argumenty)), wywolanie);
  } catch (const BladDoPokazania& blad) {
    co_return {blad.tekst(), true};
  }
}

QCoro::Task<> Narzedzia::zakoncz() {
  // QCoro tasks start when they are created, so all saves run side by side and share the time
  // limit below.
  std::vector<QCoro::Task<bool>> zapisy;
  for (const Otwarty& projekt : projekty_.otwarte())
    if (projekt->model.zapis.niezapisane()) zapisy.push_back(projekt->model.zapis.zapiszTeraz());
  const auto trwa = [&] {
    return Eksport::wToku() || !std::ranges::all_of(zapisy, [](auto& z) { return z.isReady(); });
  };
  // With nothing to save or stop the loop ends before its first turn. The limit of 1.5 seconds
  // leaves a rest of the client's two. Cancelling is repeated in each turn, so an export that
  // begins after the first one is stopped too.
  for (const double koniec = teraz() + 1.5; trwa() && teraz() < koniec;) {
    if (Eksport::wToku()) rdzen::anulujEksport();
    co_await uplyw(zycie_, 10ms);
  }
}

QCoro::Task<WynikNarzedzia> Narzedzia::status(Argumenty, Klient) {
  std::vector<std::string> linie = {fmt::format(
      "Muravel {} · {}", pelna_wersja(), QCoreApplication::applicationFilePath().toStdString())};
  std::vector<std::string> zadania;
  for (const auto& z : zadania_.wszystkie())
    if (!z->skonczone())
      zadania.push_back(fmt::format("  {}: {}, {}", z->id, z->nazwaStanu(), zadania_.opis(*z)));
  linie.push_back(zadania.empty() ? "Jobs: none running." : "Jobs:");
  std::ranges::move(zadania, std::back_inserter(linie));

  StanAplikacji stan;
  stan.sprawdzZasoby();
  // The note is for a model that is there but knows no words; without any model nothing is said
  // here.
  if (stan.model() && !stan.znaSlowa(*stan.model())) linie.push_back(nieznaneSlowa);

  std::vector<std::string> otwarte;
  for (const Otwarty& projekt : projekty_.otwarte())
    otwarte.push_back(fmt::format("\"{}\" ({})", projekt->info().nazwa, projekt->id().tekst));
  if (!otwarte.empty())
    linie.push_back(fmt::format("Projects open here: {}", fmt::join(otwarte, ", ")));
  linie.push_back(
      "Formats in: video (mp4, mov, mkv) and audio (wav, mp3, m4a, aiff, flac). Out: mp4, mov "
      "(ProRes), wav, m4a, fcpxml, xml.");
  co_return {fmt::format("{}", fmt::join(linie, "\n"))};
}

QCoro::Task<WynikNarzedzia> Narzedzia::czekaj(Argumenty argumenty, Klient klient) {
  const auto id = argumenty.tekst("job_id");
  std::vector<std::string> znane;
  for (const auto& zadanie : zadania_.wszystkie()) {
    // A missing job_id equals no job's id, so such a call ends with the list of known jobs.
    if (zadanie->id == id)
      co_return co_await zadania_.czekaj(zadanie, klient, argumenty.liczba("wait_seconds"));
    znane.push_back(zadanie->id);
  }
  std::ranges::sort(znane);
  co_return {fmt::format("Unknown job_id. Jobs: {}", fmt::join(znane, ", ")), true};
}

QCoro::Task<WynikNarzedzia> Narzedzia::listaProjektow(Argumenty argumenty, Klient) {
  std::vector<ProjektInfo> projekty = rdzen::projekty();
  if (projekty.empty()) co_return {"No projects yet. Use muravel_cut."};
  // Projects changed at the same time keep the order in which they came.
  std::ranges::stable_sort(projekty, std::greater(), &ProjektInfo::zmieniony);
  std::string tekst = fmt::format("{} projects (newest first):\n", projekty.size());
  // A limit of 0 or less still shows one project. The heading above counts all of them, not just
  // those shown.
  const auto ile = std::max<std::int64_t>(argumenty.calkowita("limit").value_or(30), 1);
  // zmieniony counts seconds from this moment: 86400 gives 2001-01-02. The day is that of UTC, not
  // of the user's clock.
  const QDateTime poczatek({2001, 1, 1}, {0, 0}, Qt::UTC);
  for (const ProjektInfo& p : std::views::take(projekty, ile))
    tekst +=
        fmt::format("- \"{}\" · id {} · {} · {} · {} · changed {}\n", p.nazwa, p.id.tekst,
                    czas(p.trwanie), p.tryb == "freeroam" ? "digest" : "cleanup", p.zrodloNazwa,
                    poczatek.addMSecs(std::llround(p.zmieniony * 1000))
                        .date()
                        .toString(Qt::ISODate)
                        .toStdString());
  co_return {tekst};
}

QCoro::Task<WynikNarzedzia> Narzedzia::otworzWApce(Argumenty argumenty, Klient) {
  const Otwarty projekt = co_await projekty_.znajdz(argumenty.tekst("project"));
  Zapis& zapis = projekt->model.zapis;
  // The window is given only the project's id, so what isn't saved could not reach it. When saving
  // fails, the state of the save is the answer and no window is started.
  if (zapis.niezapisane() && !co_await zapis.zapiszTeraz())
    co_return {zapis.stan().tekst.toStdString(), true};

  co_await pokazWOknie(projekt->id());
  // Reached only after a window has answered, as pokazWOknie throws otherwise. A project with
  // steps to undo stays among the open ones.
  if (!projekt->doCofniecia()) projekty_.zapomnij(projekt);
  co_return {
      fmt::format("Opened \"{}\" in the Muravel window. If the user was in the middle of "
                  "analyzing something, the project waits in the library instead.",
                  projekt->info().nazwa)};
}

// Starts the program once more. Either the window that runs takes the project over and the start
// ends, or it becomes the window. Throws what the assistant can do when neither happens.
QCoro::Task<> Narzedzia::pokazWOknie(IdProjektu id) {
  // With them the window would take itself for a scripted run, and open beside the user's.
  QProcessEnvironment srodowisko = QProcessEnvironment::systemEnvironment();
  for (const QString& nazwa : srodowisko.keys()) {
    // przebieg_probny takes an environment as C has it: NAME=value strings with a null pointer at
    // the end. Each variable is put to it alone and without its value, so the answer concerns that
    // one name.
    const std::string wpis = nazwa.toStdString() + "=";
    const char* const sam[] = {wpis.c_str(), nullptr};
    if (przebieg_probny(sam)) srodowisko.remove(nazwa);
  }
  auto* const okno = new QProcess;  // for good: its end would be the window's
  okno->setProcessEnvironment(srodowisko);
  // Without null devices QProcess would tie the window to this process by pipes, which break when
  // the server ends.
  okno->setStandardInputFile(QProcess::nullDevice());
  okno->setStandardOutputFile(QProcess::nullDevice());
  okno->setStandardErrorFile(QProcess::nullDevice());
  okno->setChildProcessModifier([] { ::setsid(); });  // clients end all that belongs to the server
  okno->start(QCoreApplication::applicationFilePath(),
              {"--otworz-projekt", QString::fromStdString(id.tekst)});

  // The empty message only asks whether a window takes messages at its socket.
  const auto slucha = [] {
    return przekaz(folder_okna() / gniazdo_okna, "") == Przekazanie::odebrane;
  };
  const double koniec = teraz() + 20;
  bool chodzi = true;
  while (chodzi && teraz() < koniec) {
    co_await uplyw(zycie_, 100ms);
    // The state is read before the question. A start that has handed the project to a running
    // window ends by itself, so after its end the window is asked one last time before the loop
    // gives up.
    chodzi = okno->state() != QProcess::NotRunning;
    if (co_await naBoku(zycie_, slucha)) co_return;
  }
  throw BladDoPokazania(
      "Could not open Muravel's window: none is open that answers, and from here none can be "
      "opened (programs started by AI clients often have no access to the display). Nothing is "
      "lost: the "
      "edit is saved. Ask the user to start Muravel, then call muravel_open_in_app again, or to "
      "open the project from the list of recent projects there.");
}

}  // namespace muravel::interfejs
