// A speaker who starts anew says a run of words twice. Here such runs are found word by word.
#pragma once
#include <set>
#include <string>

#include "korund/szkic.h"
#include "support/liczenie.h"

namespace muravel {

struct SlowoPrzejsc {
  std::string tekst;
  float start;  // seconds
  Szkic szkic;
};

struct UstawieniaPrzejsc {
  std::size_t okno;                // how many words on each side count as a word's surroundings
  std::set<std::string> pomijane;  // too common to tell anything
};

// Sixteen columns for each word, on the best places where its surroundings are said again later and
// were said before. The words are in time order.
Macierz<float> cechy_przejsc(const UstawieniaPrzejsc& ustawienia,
                             std::span<const SlowoPrzejsc> slowa);

}  // namespace muravel
