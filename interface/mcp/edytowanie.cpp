#include "interface/mcp/argumenty.h"
#include "interface/mcp/formaty.h"
#include "interface/mcp/narzedzia.h"

namespace muravel::interfejs {
namespace {

struct Operacja {
  enum { cut, restore, undo } co;
  int odSlowa = -1, doSlowa = -1;  // -1: the times count
  double od = 0, to = 0;           // source seconds
  int kroki = 1;

  const char* nazwa() const { return co == cut ? "cut" : "restore"; }
};

// Refuses what can't be done, before anything is changed.
Operacja sprawdzona(const Argumenty& zadana, const Nagranie& nagranie) {
  const auto odmow = [](const std::string& powod) { throw BladProjektu(powod); };
  const std::string akcja = zadana.wybor("action", "");
  if (akcja == "undo") {
    const auto kroki = std::clamp<std::int64_t>(zadana.calkowita("steps").value_or(1), 1, 1 << 20);
    return {.co = Operacja::undo, .kroki = static_cast<int>(kroki)};
  }
  if (akcja != "cut" && akcja != "restore") odmow("action must be cut, restore or undo.");
  Operacja operacja{.co = akcja == "cut" ? Operacja::cut : Operacja::restore};

  if (const auto od = zadana.calkowita("from_word")) {
    const std::int64_t to = zadana.calkowita("to_word").value_or(*od);
    if (*od < 0 || to < *od || to >= nagranie.ileSlow())
      odmow(fmt::format("word numbers must be within 0–{} and from_word ≤ to_word.",
                        nagranie.ileSlow() - 1));
    operacja.odSlowa = static_cast<int>(*od);
    operacja.doSlowa = static_cast<int>(to);
    return operacja;
  }
  const auto od = zadana.liczba("start"), to = zadana.liczba("end");
  if (!od || !to) odmow("give from_word/to_word or start/end.");
  const double dlugosc = nagranie.analiza().duration;
  if (!(0 <= *od && *od < *to && *od < dlugosc))
    odmow(fmt::format("need 0 ≤ start < end, start within the recording ({}).", czas(dlugosc)));
  operacja.od = *od;
  operacja.to = *to;
  return operacja;
}

std::vector<Operacja> sprawdzone(const Argumenty& argumenty, const Nagranie& nagranie) {
  std::vector<Operacja> operacje;
  const Json* lista = argumenty.pole("operations");
  for (const Json& zadana : lista && lista->is_array() ? *lista : Json::array()) {
    if (!zadana.is_object()) continue;
    try {
      operacje.push_back(sprawdzona(Argumenty(zadana), nagranie));
    } catch (const BladProjektu& blad) {
      throw BladProjektu(
          fmt::format("Operation {}: {} Nothing was changed.", operacje.size() + 1, blad.tekst()));
    }
  }
  if (operacje.empty()) throw BladProjektu("Give operations.");
  return operacje;
}

// Toggles the words that aren't yet as they should be, run by run from the last: a change moves
// nothing before it.
std::string zmienSlowa(ModelEdytora& model, const Operacja& operacja) {
  std::vector<std::pair<int, int>> biegi;
  for (int i = operacja.odSlowa; i <= operacja.doSlowa; ++i) {
    if (model.tekst.slowoZostaje(i) != (operacja.co == Operacja::cut)) continue;
    if (!biegi.empty() && biegi.back().second == i - 1)
      biegi.back().second = i;
    else
      biegi.emplace_back(i, i);
  }
  if (biegi.empty()) return operacja.co == Operacja::cut ? " (already cut)" : " (already kept)";
  bool zmienione = false;
  for (const auto& [od, to] : std::views::reverse(biegi))
    zmienione |= model.edycjaTekstem.odwrocSlowa(od, to);
  return zmienione ? "" : " (no change)";
}

std::string wykonaj(ModelEdytora& model, const Operacja& operacja) {
  if (operacja.co == Operacja::undo) {
    for (int i = 0; i < operacja.kroki && model.historia.mozeCofnac(); ++i) model.historia.undo();
    return fmt::format("undo ×{}", operacja.kroki);
  }
  if (operacja.odSlowa >= 0)
    return fmt::format("{} words #{}–#{}{}", operacja.nazwa(), operacja.odSlowa, operacja.doSlowa,
                       zmienSlowa(model, operacja));
  const bool zmieniony =
      model.edycjaTekstem.zmienCzas(operacja.co == Operacja::cut ? EdycjaTekstem::Zmiana::wytnij
                                                                 : EdycjaTekstem::Zmiana::przywroc,
                                    operacja.od, operacja.to);
  return fmt::format("{} {}–{}{}", operacja.nazwa(), czas(operacja.od), czas(operacja.to),
                     zmieniony ? "" : " (no change)");
}

}  // namespace

QCoro::Task<WynikNarzedzia> Narzedzia::edytuj(Argumenty argumenty, Klient) {
  const Otwarty projekt = co_await projekty_.znajdz(argumenty.tekst("project").value_or(""));
  ModelEdytora& model = projekt->model;
  const std::vector<Operacja> operacje = sprawdzone(argumenty, model.nagranie);

  const Statystyka przed = statystyka(model);
  std::string raport;
  for (std::size_t i = 0; i < operacje.size(); ++i)
    raport += fmt::format("{}. {}\n", i + 1, wykonaj(model, operacje[i]));
  const Statystyka po = statystyka(model);
  raport += fmt::format("Edit: {} → {} · {} cuts · {} of {} words cut. ", czas(przed.dlugosc),
                        czas(po.dlugosc), po.ciec, po.wycietych, po.slow);

  if (model.zapis.niezapisane() && !co_await model.zapis.zapiszTeraz())
    co_return {raport + model.zapis.stan().tekst.toStdString(), true};
  co_return {raport + "Saved."};
}

}  // namespace muravel::interfejs
