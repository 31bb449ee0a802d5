#include "interface/stan/miejsca.h"

#include <QScopeGuard>

#include "interface/bridge/wywolania.h"
#include "interface/podstawy/bledy.h"
#include "interface/podstawy/czas.h"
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

// Whether a move that was broken off can go on. A new place that is missing now was there when the
// move began: its drive isn't connected.
QCoro::Task<bool> mozeIscDalej(const StanAplikacji& stan, const Folder& nowe) {
  const std::int64_t bylo = Ustawienia::wspolne().wez(zapamietane::przenoszonych);
  if (bylo == 0) co_return true;  // an older version's
  const Miejsce miejsce = co_await rdzen::miejsceProjektow(Zycie::procesu(), nowe);
  if (istnieje(miejsce.sciezka)) co_return true;
  if (std::ssize(stan.listaProjektow()) >= bylo) co_return false;  // nothing has left yet
  throw BladDoPokazania(bledy::projekty_podzielone, {miejsce.sciezka}, BladSystemu(ENOENT));
}

QCoro::Task<PrzeniesioneProjekty> przenies(StanAplikacji& stan, Folder nowe, bool dalszyCiag) {
  Ustawienia& ustawienia = Ustawienia::wspolne();
  Zycie ruch;
  const auto trwa = std::make_shared<bool>(true);
  PrzedZamknieciem::wspolne().dodaj(ruch, [trwa]() -> QCoro::Task<> {
    while (*trwa) co_await uplyw(Zycie::procesu(), 50ms);
  });
  const auto koniec = qScopeGuard([trwa] { *trwa = false; });
  const PrzeprowadzkaProjektow skadDokad{wybraneMiejsce(CoTrzymane::projekty), nowe};
  if (!dalszyCiag) {
    ustawienia.ustaw(zapamietane::przenoszonych, std::ssize(stan.listaProjektow()));
    ustawienia.ustaw(zapamietane::przenosiny, nowe.value_or(""));
  }
  stan.zacznijPrzenosic();
  PrzeniesioneProjekty wynik;
  std::exception_ptr niepowodzenie;
  bool podzielone = false;
  try {
    if (!dalszyCiag || co_await mozeIscDalej(stan, nowe)) {
      wynik = co_await rdzen::przeniesProjekty(Zycie::procesu(), skadDokad);
      wybierzMiejsce(stan, CoTrzymane::projekty, nowe);
    }
  } catch (const Blad& blad) {
    podzielone = blad.jest(bledy::projekty_podzielone);
    niepowodzenie = std::current_exception();
  }
  if (!podzielone) ustawienia.ustaw(zapamietane::przenosiny, nullptr);
  stan.skonczPrzenosic();
  if (!niepowodzenie) co_return wynik;
  stan.odswiezProjekty();
  std::rethrow_exception(niepowodzenie);
}

}  // namespace

Folder wybraneMiejsce(CoTrzymane co) { return Ustawienia::wspolne().wez(klucz(co)); }

void wybierzMiejsce(StanAplikacji& stan, CoTrzymane co, const Folder& nowe) {
  Ustawienia::wspolne().ustaw(klucz(co), nowe ? Json(*nowe) : Json());
  zastosujMiejsca();
  if (co == CoTrzymane::projekty) stan.odswiezProjekty();
}

void zastosujMiejsca() {
  try {
    rdzen::ustawMiejsca(
        {wybraneMiejsce(CoTrzymane::projekty), wybraneMiejsce(CoTrzymane::robocze)});
  } catch (const std::exception& blad) {
    dziennik("places: {}", blad.what());
  }
}

QCoro::Task<PrzeniesioneProjekty> przeniesProjekty(StanAplikacji& stan, Folder nowe) {
  return przenies(stan, std::move(nowe), false);
}

void dokonczPrzenosiny(StanAplikacji& stan) {
  const auto dokad = Ustawienia::wspolne().wez(zapamietane::przenosiny);
  if (!dokad || !stan.brakProjektow().isEmpty()) return;  // the old place's drive is missing, too
  uruchom([](StanAplikacji& stan, Folder nowe) -> QCoro::Task<> {
    co_await przenies(stan, nowe, true);
  }(stan, dokad->empty() ? Folder() : dokad));
}

void posprzataj() {
  uruchom([]() -> QCoro::Task<> {
    try {
      co_await rdzen::posprzataj(Zycie::procesu());
    } catch (const std::exception& blad) {
      dziennik("not cleared away: {}", blad.what());
    }
  }());
}

}  // namespace muravel::interfejs
