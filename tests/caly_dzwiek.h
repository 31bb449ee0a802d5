// All the sound of a short file, in memory.
#pragma once
#include "media/dekoder_dzwieku.h"

namespace muravel {

inline Dzwiek do_konca(DekoderDzwieku dekoder) {
  Dzwiek dzwiek{Kanaly(dekoder.kanalow()), dekoder.czestotliwosc()};
  for (auto blok = dekoder.dalej(); !blok.empty(); blok = dekoder.dalej())
    for (std::size_t k = 0; k < blok.size(); ++k)
      dzwiek.kanaly[k].insert(dzwiek.kanaly[k].end(), blok[k].begin(), blok[k].end());
  return dzwiek;
}

inline Dzwiek dekoduj_dzwiek(const std::filesystem::path& plik, OpcjeDekodowania opcje = {}) {
  return do_konca(DekoderDzwieku(plik, std::move(opcje)));
}

}  // namespace muravel
