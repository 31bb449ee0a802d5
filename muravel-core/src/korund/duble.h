// Sentences that say the same as others: a speaker who flubs one says it again.
#pragma once
#include "korund/drzewa.h"
#include "korund/szkic.h"
#include "korund/zdania.h"

namespace muravel {

// Twenty columns for each sentence, on those most like it among the later and the earlier ones.
// `szkice` are those of the sentences.
Macierz<float> cechy_dopasowan_zdan(const ZdaniaTarnika& zdania, std::span<const Szkic> szkice);

struct ModelDubli {
  ZespolDrzew duble;       // whether a sentence is another take of one
  ZespolDrzew brzmienie;   // the same by their wording alone, asked when that is close
  std::size_t kandydatow;  // how many of the sentences most like one are looked at
};

// Two columns for each sentence: what either ensemble makes of its likeliest other take.
Macierz<float> cechy_dubli(const ModelDubli& model, const ZdaniaTarnika& zdania,
                           std::span<const Szkic> szkice);

}  // namespace muravel
