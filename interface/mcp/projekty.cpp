/*
 * Finds the project that a tool names and keeps the opened ones in a list ordered by last use. A
 * lookup tries the open projects first, then the core's list, and opens one only when neither
 * yields an open model. Reused and newly opened projects both end in zapamietaj, which moves them
 * to the end and may drop older ones. Other calls can change the list during a co_await, so
 * nothing found in it before a wait is relied on after it.
 */
#include "interface/mcp/projekty.h"

#include "interface/bridge/wywolania.h"
#include "interface/mcp/protokol.h"
#include "interface/stan/l10n.h"
#include "wspolne/tekst.h"

namespace muravel::interfejs {
namespace {

// "Żółw" and "zolw" are the same name.
QString bezZnakow(std::string_view nazwa) {
  // Form D splits "ó" into "o" and an accent of its own, which the category test then drops. "ł"
  // has no such split and is replaced by hand, so "Żółw" becomes "zolw".
  QString wynik;
  for (const QChar znak :
       QString::fromUtf8(nazwa).toLower().normalized(QString::NormalizationForm_D))
    if (znak.category() != QChar::Mark_NonSpacing) wynik += znak == u'ł' ? u'l' : znak;
  return wynik;
}

bool toSamoId(const IdProjektu& id, std::string_view odwolanie) {
  return male_ascii(id.tekst) == male_ascii(odwolanie);
}

// The whole list is searched by id before names are looked at, so a project named like another's
// id can't hide that one. A part of a name counts only when exactly one project contains it;
// otherwise the error lists the candidates with their ids to choose from.
ProjektInfo wybierz(const std::string& odwolanie) {
  const std::vector<ProjektInfo> projekty = rdzen::projekty();
  for (const ProjektInfo& projekt : projekty)
    if (toSamoId(projekt.id, odwolanie)) return projekt;
  for (const ProjektInfo& projekt : projekty)
    if (bezZnakow(projekt.nazwa) == bezZnakow(odwolanie)) return projekt;

  std::vector<ProjektInfo> pasujace;
  const QString czesc = QString::fromStdString(odwolanie).toLower();
  for (const ProjektInfo& projekt : projekty)
    if (QString::fromStdString(projekt.nazwa).toLower().contains(czesc))
      pasujace.push_back(projekt);
  if (pasujace.size() == 1) return pasujace.front();
  if (pasujace.empty())
    throw BladDoPokazania(fmt::format("No project \"{}\". Use muravel_list_projects.", odwolanie));
  pasujace.resize(std::min<std::size_t>(pasujace.size(), 10));
  std::vector<std::string> opisy;
  for (const ProjektInfo& projekt : pasujace)
    opisy.push_back(fmt::format("\"{}\" ({})", projekt.nazwa, projekt.id.tekst));
  throw BladDoPokazania(
      fmt::format("Several projects match \"{}\": {}", odwolanie, fmt::join(opisy, ", ")));
}

}  // namespace

QCoro::Task<Otwarty> Projekty::znajdz(std::optional<std::string> odwolanie) {
  if (!odwolanie || odwolanie->empty()) throw BladDoPokazania("Give project (id or name).");
  // Walks a copy, because otwartyJuz reorders otwarte_ or erases from it, which would break the
  // loop's iterators.
  for (const Otwarty& projekt : std::vector(otwarte_))
    if (toSamoId(projekt->id(), *odwolanie))
      if (const Otwarty aktualny = co_await otwartyJuz(projekt->id())) co_return aktualny;

  const ProjektInfo info = wybierz(*odwolanie);
  const auto wejscie = co_await otwierane_[info.id].wejdz(zycie_);
  // Looked up again after the queue: the call ahead for the same id may have opened it in the
  // meantime.
  if (const Otwarty aktualny = co_await otwartyJuz(info.id)) co_return aktualny;

  // Still empty after the try, it means that the core did open the project but gave no zrodlo.
  std::string powod;
  try {
    const ProjektOtwarty projekt = co_await rdzen::otworzProjekt(zycie_, info.id);
    if (projekt.zrodlo) co_return co_await przejmij(projekt);
  } catch (const BladRdzenia& blad) {
    powod = tekstBleduRdzenia(blad).toStdString();
  }
  if (!powod.empty())
    throw BladDoPokazania(fmt::format("Could not open \"{}\": {}", info.nazwa, powod));
  throw BladDoPokazania(
      fmt::format("The source media of \"{}\" is missing or moved. Ask the user to open the "
                  "project in Muravel and point to the file.",
                  info.nazwa));
}

// Gives an empty pointer when the project isn't open, can't be refreshed or now differs in more
// than name and zmieniony. In the last two cases it is also forgotten, so znajdz opens it anew.
QCoro::Task<Otwarty> Projekty::otwartyJuz(IdProjektu id) {
  const auto znaleziony = std::ranges::find(otwarte_, id, [](const Otwarty& p) { return p->id(); });
  if (znaleziony == otwarte_.end()) co_return Otwarty();
  // A pointer of its own: the iterator may not outlive the co_await below, and the model must.
  const Otwarty projekt = *znaleziony;
  ProjektInfo przed = projekt->info();
  try {
    // Undo takes back what was done here, never what the user has done in a window since.
    const bool byloCo = projekt->doCofniecia();
    if (co_await projekt->model.zapis.odswiez()) {
      // The old steps belong to a state that has been replaced. The flag rises only if there was
      // something to undo, and an earlier true stays.
      projekt->model.historia.ustawStosy({});
      projekt->zmienionyObok |= byloCo;
    }
  } catch (const BladRdzenia& blad) {  // it was deleted, or moved
    logMcp("{}: {}", przed.nazwa, blad.what());
    zapomnij(projekt);
    co_return Otwarty();
  }
  // These two may change without a reason to open again, so they are levelled before the
  // comparison.
  przed.nazwa = projekt->info().nazwa;
  przed.zmieniony = projekt->info().zmieniony;
  if (przed != projekt->info()) {  // its recording lies elsewhere now
    zapomnij(projekt);
    co_return Otwarty();
  }
  zapamietaj(projekt);
  co_return projekt;
}

QCoro::Task<Otwarty> Projekty::przejmij(ProjektOtwarty projekt) {
  const auto otwarty = std::make_shared<OtwartyMcp>(std::move(projekt));
  ModelEdytora& model = otwarty->model;
  model.eksport.wczytajNiedostepne();
  if (const auto& zrodlo = model.nagranie.projekt().zrodlo) {
    // A recording that can't be read doesn't cost the project: the error is logged and the model
    // is kept. If obejrzyjZrodlo itself fails, sonda stays empty.
    try {
      otwarty->sonda =
          co_await obejrzyjZrodlo(zycie_, *zrodlo, model.nagranie.projekt().info.klipy);
      model.poznajMedia(*otwarty->sonda);
      if (otwarty->sonda->sciezkiAudio.size() > 1 || model.sciezki.maSynchro())
        co_await model.sciezki.wczytajSciezki();
    } catch (const std::exception& blad) {
      logMcp("sonda {}: {}", otwarty->info().nazwa, blad.what());
    }
  }
  zapamietaj(otwarty);
  co_return otwarty;
}

// Erasing first keeps a project from standing twice. Then the oldest are dropped while there are
// more than four, passing over those that something else holds or that can still undo. With five
// and the first undoable, the second goes if it is free. The newest is never considered, and the
// list may stay longer than four.
void Projekty::zapamietaj(Otwarty projekt) {
  std::erase(otwarte_, projekt);
  otwarte_.push_back(std::move(projekt));
  // One that a tool or an export works on stays, too.
  for (std::size_t i = 0; otwarte_.size() > najwiecej && i + 1 < otwarte_.size();)
    if (otwarte_[i].use_count() == 1 && !otwarte_[i]->doCofniecia())
      otwarte_.erase(otwarte_.begin() + static_cast<std::ptrdiff_t>(i));
    else
      ++i;
}

void Projekty::zapomnij(const Otwarty& projekt) { std::erase(otwarte_, projekt); }

}  // namespace muravel::interfejs
