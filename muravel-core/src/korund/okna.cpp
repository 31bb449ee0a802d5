/*
 * Measures levels in dB and sets a threshold 25 dB under the 0.95 quantile, so that loudness is
 * judged relative to the recording itself. For the windows, runs of frames at or under that
 * threshold become pauses, and borders are chosen among their middles. The block levels and the
 * public threshold are measured separately, on blocks that don't overlap.
 */
#include "korund/okna.h"

#include <algorithm>
#include <cmath>

#include "support/liczenie.h"

namespace muravel {
namespace {

constexpr std::size_t hz = 16000, blok = 160;
constexpr double glebokosc = 25;  // dB below the loud parts speech ends

// Levels of overlapping frames of 10 ms, one every 5 ms.
std::vector<double> poziomy_ramek(std::span<const float> probki) {
  constexpr std::size_t krok = 80;
  std::vector<double> poziomy;
  poziomy.reserve(probki.size() / krok);
  // Only whole frames count: one second gives 199 of them, a sound under 160 samples none.
  for (std::size_t i = 0; i + blok <= probki.size(); i += krok)
    poziomy.push_back(10 * std::log10(srednia_kwadratow(probki.subspan(i, blok)) + 1e-12));
  return poziomy;
}

// The middles of all pauses.
std::vector<double> przerwy_w_mowie(std::span<const float> probki) {
  constexpr double krok = 0.005;
  constexpr std::size_t najkrotsza = 60;  // frames: 0.3 s
  const std::vector<double> poziomy = poziomy_ramek(probki);
  const double prog = kwantyl(poziomy, 0.95) - glebokosc;
  std::vector<double> srodki;
  for (std::size_t od = 0; od < poziomy.size();) {
    std::size_t ku = od;
    while (ku < poziomy.size() && poziomy[ku] <= prog) ++ku;
    if (ku - od >= najkrotsza) srodki.push_back((double(od) * krok + double(ku) * krok + 0.01) / 2);
    // Frame `ku` is loud or past the end, so the search goes on after it.
    od = ku + 1;
  }
  return srodki;
}

}  // namespace

std::vector<Odcinek> okna_transkrypcji(std::span<const float> probki, double najdluzsze) {
  constexpr double najkrotsze = 1;
  const double trwanie = double(probki.size()) / hz;
  const std::vector<double> przerwy = przerwy_w_mowie(probki);
  std::vector<double> granice = {0};
  for (std::size_t i = 0; i < przerwy.size(); ++i) {
    const double nastepna = i + 1 < przerwy.size() ? przerwy[i + 1] : trwanie;
    // A pause becomes a border only when waiting for the next one would make the window too long,
    // and never within a second of the last border. With a limit of 30 s, pauses at 10, 25 and 40
    // s and an end at 50 s, only 25 is taken: from 0, the pause at 25 is still in reach but 40
    // isn't.
    if (przerwy[i] - granice.back() > najkrotsze && nastepna - granice.back() > najdluzsze)
      granice.push_back(przerwy[i]);
  }
  granice.push_back(trwanie);

  std::vector<Odcinek> okna;
  for (std::size_t i = 0; i + 1 < granice.size(); ++i) {
    const double od = granice[i], dlugosc = granice[i + 1] - od;
    // A stretch with no usable pause is divided evenly: 70 s with a limit of 30 s make three
    // windows of 23.3 s. The minimum of one keeps a stretch of no length as a window.
    const double ile = std::max(1.0, std::ceil(dlugosc / najdluzsze));
    for (double k = 0; k < ile; ++k)
      okna.push_back({od + k * dlugosc / ile, od + (k + 1) * dlugosc / ile});
  }
  return okna;
}

// Silence comes out as -180 dB here, but as -120 dB in `poziomy_ramek`, whose small addend goes to
// the power instead of the amplitude. Very quiet levels of the two can't be compared.
std::vector<double> poziomy_blokow(std::span<const float> probki) {
  std::vector<double> poziomy;
  poziomy.reserve(probki.size() / blok);
  for (; probki.size() >= blok; probki = probki.subspan(blok))
    poziomy.push_back(20 * std::log10(std::sqrt(srednia_kwadratow(probki.first(blok))) + 1e-9));
  return poziomy;
}

double prog_glosnosci(std::span<const float> probki) {
  const std::vector<double> poziomy = poziomy_blokow(probki);
  // With no whole block there is nothing to measure; -200 lies under the -180 dB that
  // `poziomy_blokow` gives for silence.
  return poziomy.empty() ? -200 : kwantyl(poziomy, 0.95) - glebokosc;
}

}  // namespace muravel
