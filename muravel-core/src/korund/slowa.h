// What the Korund models take a word for, by its text alone.
#pragma once
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "korund/transkrypcja.h"

namespace muravel {

enum class KlasaSlowa {
  slowo,
  wypelniacz,  // "yyy", "hmm"
  urwane,      // "przy-"
  oddech,      // "(inhale)"
  zdarzenie,   // any other tag: "(laugh)"
};

// Fillers and tags have many spellings; this is the one that the models know.
std::string normalizuj_wypelniacze(SlownikKorunda slownik, std::string_view tekst);

// Expects the text that `normalizuj_wypelniacze` gives.
KlasaSlowa klasa_slowa(SlownikKorunda slownik, std::string_view tekst);

// For comparing words: only letters, numbers and "_" stay.
std::string forma_alfanumeryczna(std::string_view tekst);

// The form of the next word that has one, in small letters; moves the list past that word.
std::optional<std::string> znajdz_slowo_znormalizowane(std::span<const SlowoToru>& slowa);

// A number for each text, by first appearance; the map goes on with what it numbered before.
std::vector<std::size_t> indeksuj_slowa(std::span<const std::string> teksty,
                                        std::map<std::string, std::size_t>& indeks);

}  // namespace muravel
