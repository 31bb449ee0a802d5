/*
 * Reads tree ensembles from a file and turns 24 features into a probability. The nodes are checked
 * while loading, so scoring can follow links and look up features without tests of its own. The
 * value of each tree is added to `baza`, and a logistic function maps the sum to between 0 and 1.
 */
#include "korund/drzewa.h"

#include <algorithm>
#include <cmath>

#include "korund/meta.h"
#include "wspolne/liczby.h"

namespace muravel {
namespace {

using nlohmann::json;
using Wezel = ZespolDrzew::Wezel;

Wezel wezel(const PlikMeta& plik, const json& pola) {
  if (!pola.is_array() || pola.size() < 6) plik.odrzuc("węzeł krótszy niż 6 pól");
  if (!std::all_of(pola.begin(), pola.begin() + 6, [](const json& p) { return p.is_number(); }))
    plik.odrzuc("pole węzła nie jest liczbą");
  const auto liczba = [&](std::size_t i) { return pola[i].get<double>(); };
  const auto indeks = [&](std::size_t i) { return nasycona<std::size_t>(liczba(i)); };
  // The seventh field may be missing; a NaN feature then goes right.
  return {.cecha = indeks(0),
          .prog = liczba(1),
          .lewy = indeks(2),
          .prawy = indeks(3),
          .lisc = liczba(4) != 0,
          .wartosc = liczba(5),
          .brak_w_lewo = pola.size() > 6 && pola[6].is_number() && liczba(6) != 0};
}

double ocen_drzewo(const std::vector<Wezel>& drzewo, std::span<const float> cechy) {
  const Wezel* w = &drzewo.front();
  // A tree that leads in circles ends as well.
  for (std::size_t krokow = drzewo.size(); krokow > 0 && !w->lisc; --krokow) {
    const float x = cechy[w->cecha];
    // NaN has to be asked about first: its comparison with `prog` is false, which would send it
    // right at every node.
    const bool w_lewo = std::isnan(x) ? w->brak_w_lewo : double{x} <= w->prog;
    w = &drzewo[w_lewo ? w->lewy : w->prawy];
  }
  return w->wartosc;
}

}  // namespace

ZespolDrzew wczytaj_zespol_drzew(const std::filesystem::path& sciezka) {
  const PlikMeta plik(sciezka);
  if (!plik.pole("baza").is_number()) plik.odrzuc("brak `baza`");
  if (!plik.pole("drzewa").is_array()) plik.odrzuc("brak `drzewa`");
  ZespolDrzew zespol{.baza = plik.liczba("baza")};
  for (const json& wezly : plik.pole("drzewa")) {
    if (!wezly.is_array()) plik.odrzuc("drzewo nie jest listą");
    std::vector<Wezel>& drzewo = zespol.drzewa.emplace_back();
    for (const json& pola : wezly) drzewo.push_back(wezel(plik, pola));
    const auto poza_zakresem = [&](const Wezel& w) {
      return !w.lisc && (std::max(w.lewy, w.prawy) >= drzewo.size() || w.cecha >= zespol.cech);
    };
    if (drzewo.empty() || std::ranges::any_of(drzewo, poza_zakresem))
      plik.odrzuc("drzewo z węzłem poza zakresem");
  }
  return zespol;
}

float ocen_zespol_drzew(const ZespolDrzew& zespol,
                        std::span<const float, ZespolDrzew::cech> cechy) {
  double suma = zespol.baza;
  for (const std::vector<Wezel>& drzewo : zespol.drzewa) suma += ocen_drzewo(drzewo, cechy);
  // A base of -1 and two trees that add 0.7 and 0.3 sum to 0, which gives 0.5.
  return float(1 / (1 + std::exp(-suma)));
}

}  // namespace muravel
