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

Folder folder(const std::string& miejsce) { return miejsce.empty() ? Folder() : miejsce; }

using Lista = std::vector<ProjektInfo>;

QCoro::Task<Lista> obecne() {
  return naBoku(Zycie::procesu(), [] { return rdzen::projekty(); });
}

// --- Notes of projects on their way. Each stays until its project is in the list again.

void odhacz(const Lista& lista) {
  Json wDrodze = Ustawienia::wspolne().wez(zapamietane::wDrodze), reszta = Json::object();
  for (const auto& [miejsce, projekty] : wDrodze.items())
    for (const Json& id : projekty)
      if (std::ranges::none_of(lista, [&](const ProjektInfo& p) { return id == p.id.tekst; }))
        reszta[miejsce].push_back(id);
  if (reszta != wDrodze) Ustawienia::wspolne().ustaw(zapamietane::wDrodze, std::move(reszta));
}

void zanotuj(const std::string& dokad, const Lista& lista) {
  odhacz(lista);
  Ustawienia& ustawienia = Ustawienia::wspolne();
  Json wDrodze = ustawienia.wez(zapamietane::wDrodze);
  for (const ProjektInfo& projekt : lista) wDrodze[dokad].push_back(projekt.id.tekst);
  ustawienia.ustaw(zapamietane::wDrodze, std::move(wDrodze));
  ustawienia.ustaw(zapamietane::przenosiny, dokad);
  ustawienia.utrwal();
}

// --- Moves

QCoro::Task<PrzeniesioneProjekty> przenies(StanAplikacji& stan, Folder nowe) {
  const PrzeprowadzkaProjektow skadDokad{wybraneMiejsce(CoTrzymane::projekty), nowe};
  zanotuj(nowe.value_or(""), co_await obecne());
  PrzeniesioneProjekty wynik;
  try {
    wynik = co_await rdzen::przeniesProjekty(Zycie::procesu(), skadDokad);
  } catch (const Blad& blad) {
    if (!blad.jest(bledy::projekty_podzielone))
      Ustawienia::wspolne().ustaw(zapamietane::przenosiny, nullptr);
    throw;
  }
  wybierzMiejsce(stan, CoTrzymane::projekty, nowe);
  co_return wynik;
}

// Those that an earlier move has left elsewhere.
QCoro::Task<> odbierz(std::string skad) {
  try {
    co_await rdzen::odbierzProjekty(Zycie::procesu(),
                                    {folder(skad), wybraneMiejsce(CoTrzymane::projekty)});
  } catch (const Blad& blad) {
    throw BladDoPokazania(bledy::projekty_podzielone, {skad}, blad);
  }
  Json wDrodze = Ustawienia::wspolne().wez(zapamietane::wDrodze);
  wDrodze.erase(skad);
  Ustawienia::wspolne().ustaw(zapamietane::wDrodze, std::move(wDrodze));
}

// Whether a move can go on there. A place that is missing now was there when the move began.
QCoro::Task<bool> jestMiejsce(Folder miejsce) {
  const Miejsce opis = co_await rdzen::miejsceProjektow(Zycie::procesu(), miejsce);
  co_return co_await naBoku(Zycie::procesu(), [&] { return istnieje(opis.sciezka); });
}

QCoro::Task<PrzeniesioneProjekty> dokoncz(StanAplikacji& stan) {
  Ustawienia& ustawienia = Ustawienia::wspolne();
  PrzeniesioneProjekty wynik;
  const auto dokad = ustawienia.wez(zapamietane::przenosiny);
  const bool zanotowane = dokad && ustawienia.wez(zapamietane::wDrodze).contains(*dokad);
  odhacz(co_await obecne());
  if (dokad && (!zanotowane || co_await jestMiejsce(folder(*dokad))))  // an older version's
    wynik = co_await przenies(stan, folder(*dokad));
  else
    ustawienia.ustaw(zapamietane::przenosiny, nullptr);
  const Json wDrodze = ustawienia.wez(zapamietane::wDrodze);
  for (const auto& [skad, _] : wDrodze.items())
    if (folder(skad) != wybraneMiejsce(CoTrzymane::projekty)) co_await odbierz(skad);
  co_return wynik;
}

// Nobody opens or makes a project while they move, and the program waits before it ends.
QCoro::Task<PrzeniesioneProjekty> bezInnych(
    StanAplikacji& stan, std::function<QCoro::Task<PrzeniesioneProjekty>()> przenosiny) {
  Zycie ruch;
  const auto trwa = std::make_shared<bool>(true);
  PrzedZamknieciem::wspolne().dodaj(ruch, [trwa]() -> QCoro::Task<> {
    while (*trwa) co_await uplyw(Zycie::procesu(), 50ms);
  });
  const auto koniec = qScopeGuard([trwa] { *trwa = false; });
  stan.zacznijPrzenosic();
  PrzeniesioneProjekty wynik;
  std::exception_ptr niepowodzenie;
  try {
    wynik = co_await przenosiny();
  } catch (const std::exception&) {
    niepowodzenie = std::current_exception();
  }
  co_await stan.wczytajProjekty();
  if (stan.brakProjektow().isEmpty()) odhacz(stan.listaProjektow());
  stan.skonczPrzenosic();
  if (niepowodzenie) std::rethrow_exception(niepowodzenie);
  co_return wynik;
}

}  // namespace

Folder wybraneMiejsce(CoTrzymane co) { return Ustawienia::wspolne().wez(klucz(co)); }

void wybierzMiejsce(StanAplikacji& stan, CoTrzymane co, const Folder& nowe) {
  Ustawienia::wspolne().ustaw(klucz(co), nowe ? Json(*nowe) : Json());
  zastosujMiejsca();
  if (co != CoTrzymane::projekty) return;
  Ustawienia::wspolne().ustaw(zapamietane::przenosiny, nullptr);  // what is on its way comes here
  stan.odswiezProjekty();
}

void zastosujMiejsca() {
  Ustawienia::wspolne().wczytajPonownie();  // another window may have moved the projects
  try {
    rdzen::ustawMiejsca(
        {wybraneMiejsce(CoTrzymane::projekty), wybraneMiejsce(CoTrzymane::robocze)});
  } catch (const std::exception& blad) {
    dziennik("places: {}", blad.what());
  }
}

QCoro::Task<PrzeniesioneProjekty> przeniesProjekty(StanAplikacji& stan, Folder nowe) {
  return bezInnych(stan, [&stan, nowe] { return przenies(stan, nowe); });
}

void dokonczPrzenosiny(StanAplikacji& stan) {
  Ustawienia& ustawienia = Ustawienia::wspolne();
  if (!ustawienia.wez(zapamietane::przenosiny) && ustawienia.wez(zapamietane::wDrodze).empty())
    return;
  uruchom([](StanAplikacji& stan) -> QCoro::Task<> {
    try {
      co_await bezInnych(stan, [&stan] { return dokoncz(stan); });
    } catch (const Blad& blad) {
      if (!blad.jest(bledy::brak_dysku)) throw;  // of which the start screen tells
    }
  }(stan));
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
