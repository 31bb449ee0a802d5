// Ensembles of decision trees, each of which adds its part to one probability.
#pragma once
#include <cstddef>
#include <filesystem>
#include <span>
#include <vector>

namespace muravel {

struct ZespolDrzew {
  static constexpr std::size_t cech = 24;  // that a tree may ask about

  struct Wezel {
    std::size_t cecha;
    double prog;
    std::size_t lewy, prawy;  // where to go with a value up to `prog`, and with a larger one
    bool lisc;
    double wartosc;    // what the tree adds when the way ends here
    bool brak_w_lewo;  // where to go without a value
  };

  double baza;
  std::vector<std::vector<Wezel>> drzewa;  // none is empty; only leaves may point outside
};

ZespolDrzew wczytaj_zespol_drzew(const std::filesystem::path& plik);

// NaN stands for a value that there isn't.
float ocen_zespol_drzew(const ZespolDrzew& zespol, std::span<const float, ZespolDrzew::cech> cechy);

}  // namespace muravel
