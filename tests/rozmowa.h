// Two people talk in a quiet room: espeak-ng speaks for them, so it is known when.
#pragma once
#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numbers>
#include <random>
#include <stdexcept>
#include <utility>
#include <vector>

#include "caly_dzwiek.h"
#include "katalog_probny.h"

namespace muravel {

// The text goes to a shell between single quotes, so it must not hold an apostrophe.
struct Zdanie {
  const char *glos, *tekst;
  bool daleko;   // from the microphone
  double potem;  // seconds of silence after it
};

// Begins and ends with the softest sounds.
inline constexpr Zdanie rozmowa[] = {
    {"en-us+m3", "Somebody asked us where the old bridge is.", false, 1.5},
    {"en-gb+f2", "Half of it fell into the river, I think.", true, 4},
    {"en-us+m3", "Yes.", false, 2},
    {"en-gb+f2", "For thirty years nobody has used that path.", true, 0.2},
    {"en-gb+f2", "Such a shame, if you ask me.", true, 2.5},
    {"en-us+m3", "Perhaps they should have built it of stone, with a roof.", false, 3},
};
// Decoded samples are used as they come, so this must be the rate at which espeak-ng writes. All
// times here are sample counts divided by it.
inline constexpr std::size_t hz_rozmowy = 22050;

struct NagranaRozmowa {
  std::vector<float> probki;
  std::vector<std::pair<double, double>> mowa;  // seconds, from the first to the last sound
};

struct Pokoj {
  float glosnosc_z_daleka = 0.2f, szum = 0.0007f;
  float przydzwiek = 0;  // of the mains
};

// The conversation, again and again.
inline NagranaRozmowa nagraj_rozmowe(std::size_t razy = 1, Pokoj pokoj = {}) {
  const KatalogProbny katalog;
  const std::string plik = katalog / "zdanie.wav";
  // Two seconds of silence, 44100 samples, come first, so the first sentence begins at 2.0.
  NagranaRozmowa wynik{.probki = std::vector<float>(2 * hz_rozmowy)};
  std::vector<float>& probki = wynik.probki;
  const auto czas = [&] { return double(probki.size()) / hz_rozmowy; };
  std::vector<std::vector<float>> zdania;
  for (const Zdanie& zdanie : rozmowa) {
    if (std::system(
            fmt::format("espeak-ng -v {} -w '{}' '{}'", zdanie.glos, plik, zdanie.tekst).c_str()))
      throw std::runtime_error("espeak-ng");
    std::vector<float> dzwiek = std::move(dekoduj_dzwiek(plik).kanaly.front());
    const auto slychac = [](float x) { return std::abs(x) > 0.003f; };
    // Cuts the silence that espeak-ng leaves around a sentence, so that the times in mowa fit what
    // is heard. Seen from the back, base() points just past the last audible sample. This comes
    // before the far voice is made quieter, so both voices are cut at the same threshold.
    dzwiek.erase(std::find_if(dzwiek.rbegin(), dzwiek.rend(), slychac).base(), dzwiek.end());
    dzwiek.erase(dzwiek.begin(), std::ranges::find_if(dzwiek, slychac));
    if (zdanie.daleko)
      for (float& x : dzwiek) x *= pokoj.glosnosc_z_daleka;
    zdania.push_back(std::move(dzwiek));
  }
  // Sentences are spoken once and reused in each round; the remainder picks the sentence and its
  // pause from the same place in rozmowa.
  for (std::size_t i = 0; i < razy * zdania.size(); ++i) {
    const std::vector<float>& zdanie = zdania[i % zdania.size()];
    const double poczatek = czas();
    probki.insert(probki.end(), zdanie.begin(), zdanie.end());
    wynik.mowa.emplace_back(poczatek, czas());
    // The new samples are zeros: 1.5 seconds add 33075 of them.
    probki.resize(probki.size() + std::size_t(rozmowa[i % zdania.size()].potem * hz_rozmowy));
  }
  // The fixed seed gives the same noise each time.
  std::minstd_rand los(1);
  std::uniform_real_distribution<float> szum(-pokoj.szum, pokoj.szum);
  for (std::size_t i = 0; i < probki.size(); ++i) {
    // The hum is a tone of 120 Hz and its double, 240 Hz. Hum and noise are added last and lie
    // over the pauses too, as in a real room.
    const double faza = 2 * std::numbers::pi * 120 * double(i) / hz_rozmowy;
    probki[i] += szum(los) + pokoj.przydzwiek * float(std::sin(faza) + std::sin(2 * faza));
  }
  return wynik;
}

}  // namespace muravel
