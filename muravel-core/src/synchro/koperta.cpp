/*
 * Turns a recording into a table of how suddenly each frequency band grows from frame to frame.
 * Damaged samples are silenced first, then overlapping frames go through a windowed transform and
 * their power is summed into bands. Last, each band's row is turned in place from energies into
 * normalised growth, which needs the row to be complete.
 */
#include "synchro/koperta.h"

#include <array>
#include <cmath>
#include <span>
#include <utility>

#include "support/rownolegle.h"
#include "support/tablica.h"
#include "support/transformata.h"

namespace muravel {
namespace {

constexpr std::size_t dlugosc_ramki = 512;
// 16000 / 100 = 160 samples, so frames of 512 overlap by more than half.
constexpr std::size_t skok = 16000 / KopertaAtakow::ramek_na_sekunde;
constexpr std::size_t prazkow = dlugosc_ramki / 2 + 1;

// A triangle over the spectrum, whose weights add up to 1. The bins around it have no part in it.
struct FiltrPasma {
  std::size_t pierwszy = 0;
  std::vector<float> wagi;
};

// Band edges lie at equal ratios from 120 Hz (i = 0) to 120 · 50 = 6000 Hz (i = 41). Each triangle
// peaks at the edge where its neighbours end or begin.
std::array<FiltrPasma, KopertaAtakow::pasm> filtry_pasm() {
  const auto krawedz = [](std::size_t i) {
    return 120 * std::pow(50.0, double(i) / (KopertaAtakow::pasm + 1));
  };
  std::array<FiltrPasma, KopertaAtakow::pasm> filtry;
  for (std::size_t j = 0; j < filtry.size(); ++j) {
    const double dol = krawedz(j), srodek = krawedz(j + 1), gora = krawedz(j + 2);
    std::vector<double> wagi;
    // Starts just above zero so that a triangle without a bin can't cause a division by zero.
    double suma = 1e-12;
    for (std::size_t k = 0; k < prazkow; ++k) {
      const double f = k * 16000.0 / dlugosc_ramki;
      const double waga = std::min((f - dol) / (srodek - dol), (gora - f) / (gora - srodek));
      if (waga <= 0) continue;
      // The bins under a triangle are consecutive, so the first one's number is enough to place
      // all the weights. The lowest band, about 120 to 145 Hz, holds only bin 4, at 125 Hz.
      if (wagi.empty()) filtry[j].pierwszy = k;
      wagi.push_back(waga);
      suma += waga;
    }
    for (const double waga : wagi) filtry[j].wagi.push_back(waga / suma);
  }
  return filtry;
}

// Fills just the columns of its own frames and has its own buffers, so several threads can work on
// one table. The static tables are built once.
void energie_pasm(std::span<const float> dzwiek, std::size_t pierwsza, std::size_t ile,
                  Macierz<float>& pasma) {
  static const auto okno = okno_hanna(dlugosc_ramki, dlugosc_ramki - 1);
  static const auto filtry = filtry_pasm();
  const Transformata& transformata = Transformata::rozmiaru(dlugosc_ramki);
  std::vector<float> ramka(dlugosc_ramki);
  Widmo widmo(prazkow);
  std::array<float, prazkow> moc;
  for (std::size_t i = pierwsza; i < pierwsza + ile; ++i) {
    for (std::size_t n = 0; n < dlugosc_ramki; ++n) ramka[n] = dzwiek[i * skok + n] * okno[n];
    transformata.w_przod(ramka, widmo);
    for (std::size_t k = 0; k < prazkow; ++k)
      moc[k] = widmo[k].real() * widmo[k].real() + widmo[k].imag() * widmo[k].imag();
    for (std::size_t j = 0; j < filtry.size(); ++j) {
      float energia = 0;
      for (std::size_t k = 0; k < filtry[j].wagi.size(); ++k)
        energia += filtry[j].wagi[k] * moc[filtry[j].pierwszy + k];
      pasma.wiersz(j)[i] = energia;
    }
  }
}

// Energies become how much each frame is louder than the one before, in standard deviations of
// the band. The quietest fifth of the recording counts as equally quiet.
void same_ataki(std::span<float> pasmo) {
  auto wartosci = tablica(pasmo);
  wartosci = (wartosci + 1e-10F).log();
  wartosci = wartosci.max(kwantyl(std::span<const float>(pasmo), 0.2));
  // Runs from the end, so that the previous value is still a level and not yet a difference.
  // Levels 1, 3, 4 become growths 2 and 1; forwards the last would come out as 4 − 2 = 2. Falls
  // become 0.
  for (std::size_t i = pasmo.size(); i-- > 1;) pasmo[i] = std::max(pasmo[i] - pasmo[i - 1], 0.0F);
  pasmo.front() = 0;

  const double ile = double(pasmo.size());
  // Summed in double, since a float sum over a long recording loses precision.
  const float srednia = wartosci.cast<double>().sum() / ile;
  wartosci -= srednia;
  const float odchylenie = std::sqrt(wartosci.cast<double>().square().sum() / ile);
  // The small addend keeps a band that never grows at zeros instead of dividing by zero.
  wartosci *= 1 / (odchylenie + 1e-6F);
}

}  // namespace

KopertaAtakow koperta_atakow(std::vector<float> dzwiek) {
  KopertaAtakow koperta{.dzwiek = std::move(dzwiek), .pasma = {KopertaAtakow::pasm, 0}};
  // One damaged sample would spoil every correlation: it counts as silence.
  for (float& probka : koperta.dzwiek)
    if (!(std::abs(probka) < 1e3F)) probka = 0;
  // Too short for a single frame: the sound is kept with no columns. The unsigned subtraction
  // below would otherwise wrap round.
  if (koperta.dzwiek.size() < dlugosc_ramki) return koperta;

  // Only whole frames count: one second gives (16000 − 512) / 160 + 1 = 97, the last of which ends
  // at sample 15872.
  const std::size_t ramek = (koperta.dzwiek.size() - dlugosc_ramki) / skok + 1;
  koperta.pasma = {KopertaAtakow::pasm, ramek};
  kawalkami(ramek, 4096, [&](std::size_t pierwsza, std::size_t ile) {
    energie_pasm(koperta.dzwiek, pierwsza, ile, koperta.pasma);
  });
  // Begins once all frames are in, because the quantile, mean and deviation are taken over a
  // band's whole row.
  rownolegle(KopertaAtakow::pasm, [&](std::size_t j) { same_ataki(koperta.pasma.wiersz(j)); });
  return koperta;
}

}  // namespace muravel
