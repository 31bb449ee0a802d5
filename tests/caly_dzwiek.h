// All the sound of a short file, in memory.
#pragma once
#include "media/dekoder_dzwieku.h"

namespace muravel {

inline Dzwiek dekoduj_dzwiek(const std::filesystem::path& plik, OpcjeDekodowania opcje = {}) {
  DekoderDzwieku dekoder(plik, std::move(opcje));
  Dzwiek dzwiek{Kanaly(dekoder.kanalow()), dekoder.czestotliwosc()};
  for (auto blok = dekoder.dalej(); !blok.empty(); blok = dekoder.dalej())
    for (std::size_t k = 0; k < blok.size(); ++k)
      dzwiek.kanaly[k].insert(dzwiek.kanaly[k].end(), blok[k].begin(), blok[k].end());
  return dzwiek;
}

}  // namespace muravel
