/*
 * Runs the process as a server: loads the core, sets up the channel for replies, then hands the
 * client's lines to Protokol until the input ends or the system asks the program to quit. Both
 * ways go through zakoncz, which lets the tools finish and then leaves the process through koniec.
 * The tools and the protocol live in the coroutine frame of serwuj, which never returns normally.
 */
#include "interface/mcp/serwer.h"

#include <QSocketNotifier>
#include <cstdio>
#include <cstdlib>

#include "interface/bridge/rdzen.h"
#include "interface/bridge/wywolania.h"
#include "interface/mcp/narzedzia.h"
#include "interface/mcp/protokol.h"
#include "interface/podstawy/bledy.h"
#include "interface/stan/l10n.h"
#include "interface/stan/miejsca.h"
#include "interface/stan/ustawienia.h"
#include "interface/stan/wykonanie.h"
#include "platforma/foldery.h"
#include "platforma/prosby.h"
#include "wspolne/wersja.h"

namespace muravel::interfejs {
namespace {

// Jobs may still run on threads of the core: nothing is taken apart under them. Standard input
// isn't flushed with the others: whoever reads it holds it.
[[noreturn]] void koniec(int kod) {
  // _Exit runs no destructors and flushes nothing, so what stdout still holds must be written
  // here.
  std::fflush(stdout);
  std::_Exit(kod);
}

std::string kanal(const std::vector<std::string>& argumenty) {
  constexpr std::string_view poczatek = "--mcp-kanal=";
  const auto argument = std::ranges::find_if(
      argumenty, [&](const std::string& a) { return a.starts_with(poczatek); });
  return argument == argumenty.end() ? "" : argument->substr(poczatek.size());
}

// A failed write is only logged; thrown on, it would surface in whatever was sending, such as a
// tool reporting its progress.
void wyslij(const std::string& linia) {
  try {
    rdzen::mcpWyslij(linia);
  } catch (const std::exception& blad) {
    logMcp("zapis na kanał: {}", blad.what());
  }
}

QCoro::Task<> serwuj(std::vector<std::string> argumenty) {
  // Names the step under way, so that one catch can log which of the two failed.
  const char* zawiodlo = "nie wczytał rdzenia";
  try {
    co_await Rdzen::init(otworzBiblioteke(folder_programu() / "libmuravel_ffi.so"));
    zawiodlo = "brak kanału protokołu";
    rdzen::mcpKanal(kanal(argumenty));
  } catch (const std::exception& blad) {
    logMcp("{}: {}", zawiodlo, blad.what());
    koniec(1);
  }
  zastosujMiejsca();
  strzez([] { rdzen::usunNiedokonczoneRobocze(); });
  posprzataj();
  zastosujOrt();
  logMcp("Muravel MCP {} — czekam na klienta na stdin", pelna_wersja());

  Narzedzia narzedzia;
  Protokol protokol(wyslij, narzedzia);
  const auto zakoncz = [&]() -> QCoro::Task<> {
    co_await narzedzia.zakoncz();
    koniec(0);
  };
  // Not every client closes the input first.
  QSocketNotifier prosba(prosba_o_koniec(), QSocketNotifier::Read);
  QObject::connect(&prosba, &QSocketNotifier::activated, [&] {
    // The notifier would fire again for as long as the request stays unread, starting zakoncz anew
    // each time.
    prosba.setEnabled(false);
    uruchom(zakoncz());
  });

  auto linie = rdzen::mcpCzytaj(Zycie::procesu());
  while (const auto linia = co_await linie.nastepny()) {
    if (!linia->linia) break;
    zastosujMiejsca();
    // Returns as soon as the tool first waits, so further lines, a cancellation among them, are
    // read while tools run.
    protokol.przyjmij(*linia->linia);
  }
  co_await zakoncz();
}

}  // namespace

void uruchomMcp(std::vector<std::string> argumenty) {
  ustawJezyk("en");
  ustawOdbiorceBledow({[](const BladDoPokazania& blad) { logMcp("{}", blad.what()); },
                       [](const char*, const std::string& opis) { logMcp("{}", opis); }});
  // The arguments are copied into the lambda, because this function has returned by the time it
  // runs.
  QTimer::singleShot(0, [argumenty] { uruchom(serwuj(argumenty)); });
}

}  // namespace muravel::interfejs
