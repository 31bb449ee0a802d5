// Anchors: moments of a recording where a cut may safely fall. The editor snaps edges to them and
// shows them as rungs around a point.
#pragma once
#include <span>

#include "cut/ramki.h"

namespace muravel {

// The numbers cross the bridge as names; see `nazwa_rodzaju`.
enum class RodzajKotwicy : std::uint8_t {
  slowo,
  koniec_slowa,
  cisza,
  dzwiek_cisza,
  dzwiek_cichutki,
  dzwiek_cichszy,
  dzwiek_cichy,
  dzwiek,
  dzwiek_glosny,
  model,
  atak,
};
std::string_view nazwa_rodzaju(RodzajKotwicy rodzaj);  // "word", "wordEnd", …

struct ZnacznikKotwicy {
  std::string opis;
  double czas = 0;  // seconds
  RodzajKotwicy rodzaj{};

  friend bool operator==(const ZnacznikKotwicy&, const ZnacznikKotwicy&) = default;
};

// All anchors of a recording; both lists in time order.
struct ZbiorKotwic {
  std::vector<ZnacznikKotwicy> dzwiek;  // of speech and sound
  std::vector<ZnacznikKotwicy> model;   // where the cut model changes its mind
};

// What anchors are found from.
struct SladyNagrania {
  std::span<const Word> slowa;
  std::span<const Silence> cisze;
  SiatkaRamek siatka;
  std::span<const float> prob;     // the cut model's, per frame
  std::span<const float> poziomy;  // loudness, from 0 to 1
  double poziomow_na_sekunde = 0;
};
ZbiorKotwic szukaj_kotwic(const SladyNagrania& slady);

// Seconds; both ends belong to it.
struct OknoCzasu {
  double poczatek = 0, koniec = 0;
};

// The rungs to show around `czas`: at most `ile` on each side, the nearest ones of the window,
// thinned out where they crowd.
std::vector<ZnacznikKotwicy> szczeble_kotwic(const ZbiorKotwic& kotwice, double czas,
                                             OknoCzasu okno, std::size_t ile);

// Which anchors win over nearer ones.
enum class Pierwszenstwo {
  grup,      // ends and onsets of speech, then sound, then the model
  rodzajow,  // kind by kind, ends of speech first
  od_ataku,  // kind by kind, onsets of speech first
};
// As the editor asks: side 0 is where playback starts.
Pierwszenstwo pierwszenstwo(bool wg_rodzaju, std::optional<std::uint8_t> strona);

// The best anchor at most `odleglosc` seconds from `czas`. The model's count only where there is
// no other. The result points into the set, as below.
const ZnacznikKotwicy* najblizsza_kotwica(const ZbiorKotwic& kotwice, double czas, double odleglosc,
                                          Pierwszenstwo pierwszenstwo);

// The quietest anchor of a window, the nearest to `cel` among equals; starts and onsets of words
// don't count. The list is in time order.
const ZnacznikKotwicy* pierwszy_w_oknie(std::span<const ZnacznikKotwicy> kotwice, OknoCzasu okno,
                                        double cel);

}  // namespace muravel
