/*
 * Reads and writes the two chosen places in the settings and passes them on to the core. A move of
 * the projects runs through three layers: przeniesProjekty or dokonczPrzenosiny calls bezInnych,
 * which marks the state as moving, and that calls przenies, which notes the target, lets the core
 * move and then chooses the new place. The note under zapamietane::przenosiny is what ties two
 * runs together: it is written before the first project moves and cleared by wybierzMiejsce or by
 * a failure that left nothing to go on with. dokonczPrzenosiny reads it and repeats the move with
 * dalszyCiag set.
 */
#include "interface/stan/miejsca.h"

#include <QScopeGuard>

#include "interface/bridge/wywolania.h"
#include "interface/podstawy/bledy.h"
#include "interface/podstawy/czas.h"
#include "interface/podstawy/obok.h"
#include "interface/stan/stan_aplikacji.h"
#include "interface/stan/ustawienia.h"
#include "interface/stan/zamykanie.h"
#include "platforma/pliki.h"
#include "wspolne/bledy.h"
#include "wspolne/dziennik.h"

namespace muravel::interfejs {
namespace {

using namespace std::chrono_literals;

const Klucz<Nieobowiazkowy>& klucz(CoTrzymane co) {
  return co == CoTrzymane::projekty ? zapamietane::projekty : zapamietane::robocze;
}

// Of a move that was broken off: its new place was there when it began.
QCoro::Task<> sprawdzDysk(Folder nowe) {
  // An absent folder stands for the default place, so the core is asked for the real path before
  // anything looks for it.
  const std::string folder = (co_await rdzen::miejsceProjektow(Zycie::procesu(), nowe)).sciezka;
  // If the folder is gone, the error is projekty_podzielone, one of the two that keep the note in
  // przenies, so a later start can try again.
  if (!co_await naBoku(Zycie::procesu(), [folder] { return istnieje(folder); }))
    throw BladDoPokazania(bledy::projekty_podzielone, {folder}, BladSystemu(ENODEV));
}

// Noted until it has ended well, or as if it had never begun.
QCoro::Task<PrzeniesioneProjekty> przenies(StanAplikacji& stan, Folder nowe, bool dalszyCiag) {
  // The order matters: the note is stored before the move, and the new place is chosen only after
  // it. If the program ends in between, the settings still name the old place and the note names
  // the target.
  Ustawienia& ustawienia = Ustawienia::wspolne();
  try {
    co_await naBoku(Zycie::procesu(), rdzen::projekty);  // fails while their drive is away
    if (dalszyCiag) co_await sprawdzDysk(nowe);
    // The default place is noted as an empty string, because null means that no move is under way.
    // dokonczPrzenosiny turns the empty string back into an absent folder.
    ustawienia.ustaw(zapamietane::przenosiny, nowe.value_or(""));
    // Written out before the core starts, or a run that is broken off would leave no trace of the
    // move.
    ustawienia.utrwal();
    const PrzeniesioneProjekty wynik = co_await rdzen::przeniesProjekty(
        Zycie::procesu(), {wybraneMiejsce(CoTrzymane::projekty), nowe});
    // This also clears the note, so it must not come before the move has succeeded.
    wybierzMiejsce(stan, CoTrzymane::projekty, nowe);
    co_return wynik;
  } catch (const Blad& blad) {
    // With projects in two places, or with a drive away, the note stays and the move can go on
    // later. After another Blad it is dropped, and the next start doesn't repeat the move.
    if (!blad.jest(bledy::projekty_podzielone) && !blad.jest(bledy::brak_dysku))
      ustawienia.ustaw(zapamietane::przenosiny, nullptr);
    throw;
  }
}

// Nobody opens or makes a project while they move, and the program waits before it ends.
QCoro::Task<PrzeniesioneProjekty> bezInnych(StanAplikacji& stan, Folder nowe, bool dalszyCiag) {
  // Lives in this coroutine's frame, so it lasts as long as the move, whatever becomes of the
  // caller.
  Zycie ruch;
  // The wait looks at the flag every 50 ms and ends once skonczPrzenosic has cleared it.
  PrzedZamknieciem::wspolne().dodaj(ruch, [&stan]() -> QCoro::Task<> {
    while (stan.przenosi()) co_await uplyw(Zycie::procesu(), 50ms);
  });
  stan.zacznijPrzenosic();
  // Runs after success and after an exception alike. Without it a failed move would leave the
  // state moving, and the wait at closing would not end. The list is refreshed in both cases,
  // since a failure may have moved some projects.
  const auto koniec = qScopeGuard([&stan] {
    stan.skonczPrzenosic();
    stan.odswiezProjekty();
  });
  // Awaited here and not just returned, as the guard and the lifetime above must stay until the
  // move has ended.
  co_return co_await przenies(stan, nowe, dalszyCiag);
}

}  // namespace

Folder wybraneMiejsce(CoTrzymane co) { return Ustawienia::wspolne().wez(klucz(co)); }

void wybierzMiejsce(StanAplikacji& stan, CoTrzymane co, const Folder& nowe) {
  // An absent folder is stored as null, which reads back as the default place.
  Ustawienia::wspolne().ustaw(klucz(co), nowe ? Json(*nowe) : Json());
  // Called for both kinds, so that the core uses the new place without a restart. What follows
  // concerns projects alone.
  zastosujMiejsca();
  if (co != CoTrzymane::projekty) return;
  Ustawienia::wspolne().ustaw(zapamietane::przenosiny, nullptr);
  stan.odswiezProjekty();
}

void zastosujMiejsca() {
  Ustawienia::wspolne().wczytajPonownie();  // another window may have moved the projects
  try {
    // Both places go to the core in one call, so a change of one hands over the other as it stands
    // in the settings.
    rdzen::ustawMiejsca(
        {wybraneMiejsce(CoTrzymane::projekty), wybraneMiejsce(CoTrzymane::robocze)});
  } catch (const std::exception& blad) {
    // The error ends here. Callers such as wybierzMiejsce go on, and the setting keeps the user's
    // choice.
    dziennik("places: {}", blad.what());
  }
}

QCoro::Task<PrzeniesioneProjekty> przeniesProjekty(StanAplikacji& stan, Folder nowe) {
  return bezInnych(stan, std::move(nowe), false);
}

void dokonczPrzenosiny(StanAplikacji& stan) {
  // The state is a parameter and not a capture: parameters are kept in the coroutine's frame,
  // while this lambda object is gone at the end of the statement, long before the coroutine may
  // finish.
  uruchom([](StanAplikacji& stan) -> QCoro::Task<> {
    try {
      // True for the last argument, so przenies first checks that the target folder still exists.
      if (const auto dokad = Ustawienia::wspolne().wez(zapamietane::przenosiny))
        co_await bezInnych(stan, dokad->empty() ? Folder() : dokad, true);
      // Read only after the move above, which may have changed it.
      const Folder miejsce = wybraneMiejsce(CoTrzymane::projekty);
      // The list is refreshed only if the core reports that it took in at least one project.
      if (co_await rdzen::odbierzProjekty(Zycie::procesu(), miejsce) > 0) stan.odswiezProjekty();
    } catch (const Blad& blad) {
      if (!blad.jest(bledy::brak_dysku)) throw;  // of which the start screen tells
    }
  }(stan));
}

void posprzataj() {
  // Started and not waited for. A failure is logged here, since no caller is left to receive it.
  uruchom([]() -> QCoro::Task<> {
    try {
      co_await rdzen::posprzataj(Zycie::procesu());
    } catch (const std::exception& blad) {
      dziennik("not cleared away: {}", blad.what());
    }
  }());
}

}  // namespace muravel::interfejs
