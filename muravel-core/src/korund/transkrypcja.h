// What the Korund recogniser hears in a recording.
#pragma once
#include <string>
#include <vector>

namespace muravel {

struct SlowoToru {
  std::string tekst;             // with the punctuation attached to it
  double start = 0, koniec = 0;  // seconds
  double pewnosc = 1;
  bool podejrzane = false;  // decoded, but hardly heard in the sound
  bool wyrownane = false;   // its times come from its own sounds, not from its neighbours

  friend bool operator==(const SlowoToru&, const SlowoToru&) = default;
};

enum class SlownikKorunda { v3, v4 };  // Polish or English names of breaths, laughs and the like

struct UstawieniaToru {
  SlownikKorunda slownik = SlownikKorunda::v3;
  bool znaki = false;     // a word split by a pause lies where most of its letters are
  double kontekst = 0.3;  // seconds heard on each side of a gap that is decoded again
  bool dubel = false;     // repeated event tags become one
  double okno = 28;       // seconds, the longest stretch decoded at once

  friend bool operator==(const UstawieniaToru&, const UstawieniaToru&) = default;
};

struct TranskrypcjaKorunda {
  static constexpr std::size_t szerokosc_osadzenia = 1280;

  std::vector<SlowoToru> slowa;  // by start
  std::string jezyk;             // "pl" or "en"
  // Per 20 ms: how much speech, events and silence was heard; 3 columns with "v3", 4 with "v4".
  std::vector<float> klasy;
  std::vector<float> osadzenia;  // what the decoder makes of each word, 1280 values
  std::vector<float> logp_slow;  // per word, its mean log-probability
  UstawieniaToru ustawienia;
};

}  // namespace muravel
