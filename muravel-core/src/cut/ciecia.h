// The analysis's first edit: which ranges of a recording stay, and how sure the cuts between them
// are. Repeated takes leave only their latest attempt; the freeroam mode also removes the weakest
// utterances.
#pragma once
#include "cut/ramki.h"
#include "project/rekordy.h"

namespace muravel {

// What there is to cut. Everything but the first three may stay empty: its step is left out then.
struct MaterialCiec {
  SiatkaRamek siatka;
  std::span<const float> prob;  // per frame
  std::uint64_t czestotliwosc;  // of the recording, samples per second
  double przesuniecie_ms = 0;   // how much later the recording is than the model's frames say
  std::span<const Utterance> wypowiedzi = {};
  std::span<const std::vector<std::uint64_t>> grupy_ujec = {};
  std::span<const float> poprawki = {};  // per frame: by how many frames an edge there is off
  // The share of utterances to remove, and how good each one is. Earlier takes then stay.
  std::optional<double> budzet = {};
  std::span<const double> ranking = {};
  std::optional<float> prog = {};  // instead of the usual threshold
};

// The kept ranges, ordered and apart from each other.
std::vector<Seg> policz_ciecia(const MaterialCiec& material);

// One cut for each two neighbouring ranges.
std::vector<Cut> lista_ciec(SiatkaRamek siatka, std::span<const Seg> zakresy,
                            std::span<const float> prob, std::uint64_t czestotliwosc);

// How clearly the model's probability falls where playback leaves the recording and rises where it
// goes on (both in seconds), from 0 to 1.
double pewnosc_styku(SiatkaRamek siatka, std::span<const float> prob, double wyjscie,
                     double wejscie);

// The median probability of an utterance's frames.
double ocena_wypowiedzi(SiatkaRamek siatka, std::span<const float> prob,
                        const Utterance& wypowiedz);

// The share of utterances to remove, from the freeroam head's probability that each one stays.
// `sila` shifts it: above 0 more is removed.
double budzet_z_glowicy(SiatkaRamek siatka, std::span<const float> prob,
                        std::span<const Utterance> wypowiedzi,
                        std::span<const std::optional<double>> zostaje, double sila);

// The ranking removes utterances whole, so those longer than `najdluzsza` seconds are split in the
// middle of the pauses that the mask finds in them.
std::vector<Utterance> ciecia_freeroam(SiatkaRamek siatka, std::span<const float> prob,
                                       std::span<const Utterance> wypowiedzi, double najdluzsza);

}  // namespace muravel
