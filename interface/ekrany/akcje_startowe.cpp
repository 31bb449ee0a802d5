/*
 * Lets environment variables stand in for the user's first steps. akcjeStartowe reads them once:
 * mode, model and dropped files go to the state right away, while starting an analysis, opening a
 * project and showing an overlay wait for a later turn of the event loop through poKlatce. What is
 * started with uruchom can go on after the function has returned, so `stan`, `okno` and `zycie`
 * have to outlive the call.
 */
#include "interface/ekrany/akcje_startowe.h"

#include <fmt/format.h>

#include <QWidget>

#include "interface/bridge/wywolania.h"
#include "interface/podstawy/bledy.h"
#include "interface/podstawy/czas.h"
#include "interface/podstawy/srodowisko.h"
#include "interface/stan/stan_aplikacji.h"
#include "interface/stan/wykonanie.h"

namespace muravel::interfejs {
namespace {

using namespace std::chrono_literals;

std::string tekst(const Zmienna& zmienna) { return zmienna.tekst().value_or(""); }

// “a.mp4; ;b.mp4” gives a.mp4 and b.mp4; an unset variable gives an empty list.
std::vector<std::string> lista(const Zmienna& zmienna) {
  std::vector<std::string> wynik;
  for (const QString& pozycja : QString::fromStdString(tekst(zmienna)).split(';'))
    if (!pozycja.trimmed().isEmpty()) wynik.push_back(pozycja.trimmed().toStdString());
  return wynik;
}

// `co` is taken by value, so that the coroutine still has it when the wait is over.
QCoro::Task<> poKlatce(Zycie& zycie, std::function<void()> co) {
  co_await uplyw(zycie, 0ms);
  co();
}

QCoro::Task<> dobierz(Zycie& zycie) {
  const Json dobor = co_await zmierzWykonanie(zycie);
  zastosujOrt();
  fmt::print("[dobór] {}\n", dobor.dump());
}

// "picture.png@500": after half a second.
QCoro::Task<> zrzut(std::string opis, QWidget& okno, Zycie& zycie) {
  QString plik = QString::fromStdString(opis);
  const qsizetype malpa = plik.lastIndexOf('@');
  bool liczba = false;
  const int czas = malpa < 0 ? 0 : plik.mid(malpa + 1).toInt(&liczba);
  if (malpa >= 0) plik.truncate(malpa);
  co_await uplyw(zycie, liczba ? std::chrono::milliseconds(czas) : 3s);
  if (!okno.grab().save(plik, "PNG"))
    throw std::runtime_error("the picture can't be written: " + plik.toStdString());
  fmt::print("[zrzut] {}\n", plik.toStdString());
}

// Takes the first project whose name contains the text, whatever the case of the letters. An empty
// text would match any name; the caller rules that out.
std::optional<IdProjektu> szukany(const std::string& nazwa) {
  const QString szukana = QString::fromStdString(nazwa).toLower();
  const std::vector<ProjektInfo> lista = rdzen::projekty();  // a script can wait
  for (const ProjektInfo& projekt : lista) {
    if (!QString::fromStdString(projekt.nazwa).toLower().contains(szukana)) continue;
    fmt::print("MURAVEL_OTWORZ_PROJEKT: „{}\" ({})\n", projekt.nazwa, projekt.id.tekst);
    return projekt.id;
  }
  fmt::print("MURAVEL_OTWORZ_PROJEKT: nie ma projektu pasującego do „{}\". Są:\n",
             szukana.toStdString());
  for (const ProjektInfo& projekt : lista)
    fmt::print("  · {} ({})\n", projekt.nazwa, projekt.id.tekst);
  return std::nullopt;
}

}  // namespace

void akcjeStartowe(StanAplikacji& stan, QWidget& okno, Zycie& zycie) {
  const auto wKlatce = [&zycie](std::function<void()> co) {
    uruchom(poKlatce(zycie, std::move(co)));
  };
  const auto tryb = trybZ(tekst(srodowisko::tryb));

  if (auto pliki = lista(srodowisko::wrzuc); !pliki.empty()) {
    if (tryb) stan.ustawTryb(*tryb);
    stan.wrzuc(std::move(pliki));
    if (srodowisko::startKrok.rowna("nazwa")) stan.dalej();
  }
  if (srodowisko::dobor.wlaczona()) uruchom(dobierz(zycie));
  for (const std::string& obraz : lista(srodowisko::zrzut)) uruchom(zrzut(obraz, okno, zycie));

  // One of the three at most: an analysis wins over an id, an id over a name. Mode and model are
  // set before the analysis starts.
  if (auto pliki = lista(srodowisko::analizuj); !pliki.empty()) {
    stan.ustawTryb(tryb.value_or(Tryb::scripted));
    if (const std::string model = tekst(srodowisko::model); !model.empty()) stan.ustawModel(model);
    stan.wrzuc(std::move(pliki));
    wKlatce([&stan] { stan.zacznij(); });
  } else if (const std::string id = tekst(srodowisko::otworz); !id.empty()) {
    wKlatce([&stan, id] { stan.otworz({id}); });
  } else if (const std::string nazwa = tekst(srodowisko::otworzProjekt); !nazwa.empty()) {
    if (const auto id = szukany(nazwa)) wKlatce([&stan, id] { stan.otworz(*id); });
  }

  // Apart from the chain above, so an overlay can be asked for along with any of it. Any text in
  // `ustawienia` wins over `nakladka`.
  const std::string nakladka =
      tekst(srodowisko::ustawienia).empty() ? tekst(srodowisko::nakladka) : "ustawienia";
  if (!nakladka.empty()) wKlatce([&stan, nakladka] { stan.pokaz(nakladka); });
}

}  // namespace muravel::interfejs
