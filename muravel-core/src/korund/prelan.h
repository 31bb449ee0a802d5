// Prelan edits word by word: it hears how each was spoken, sees which are said again, and says
// which of them stay.
#pragma once
#include <filesystem>
#include <optional>
#include <span>
#include <vector>

#include "korund/duble.h"
#include "korund/przejscia.h"
#include "korund/zdania.h"
#include "model/sesja.h"

namespace muravel {

// What a frame between two words takes over from them.
enum class Luka { mniejsza, blizszego };  // the smaller score, or that of the nearer word

// Prelan's judgement may go back to a cut model, which then decides frame by frame.
struct DrugiPrzebieg {
  bool ciecia_p, ciecia_s;  // which of the cut model's two opinions are taken from there
  Luka luka;
};

struct ModelPrelana {
  Sesja sesja;
  std::size_t nx;                  // columns that the model wants to see, with the sketches
  std::size_t crop;                // words that it sees at once
  bool prozodia;                   // whether it wants to know how the words were spoken
  float prog_slowa;                // from this score on a word stays
  float prog_ciecia;               // and with this threshold the frames are cut
  float tarniks_dalekie_blisko_s;  // seconds from which on another sentence counts as far
  ModelDubli duble;
  UstawieniaPrzejsc przejscia;
  std::optional<DrugiPrzebieg> drugi;
};

ModelPrelana wczytaj_prelana(const std::filesystem::path& pakiet,
                             const std::filesystem::path& onnx);

// One entry for each word that belongs to a sentence, in order.
struct WynikPrelana {
  std::vector<float> start, koniec;  // seconds
  std::vector<float> ocena_a, ocena_b;
};

// `s` and `p` are the cut model's two opinions on each frame of 10 ms; the sound is mono at 16 kHz.
WynikPrelana uruchom_prelana(const ModelPrelana& model, const TranskrypcjaKorunda& transkrypcja,
                             const ZdaniaTarnika& zdania, std::span<const float> s,
                             std::span<const float> p, std::span<const float> probki);

// The frames of each word stay whole or go whole; those between words keep their value.
std::vector<float> decyzje_slow_prelana(const ModelPrelana& model, std::span<const float> ramki,
                                        const WynikPrelana& wynik);

// Whether the words stay, by either score, as two columns for each frame.
Macierz<float> slowa_na_ramki(const ModelPrelana& model, const WynikPrelana& wynik, Luka luka,
                              std::size_t ramek);

}  // namespace muravel
