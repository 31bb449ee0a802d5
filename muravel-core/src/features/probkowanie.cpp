#include "features/probkowanie.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

#include "support/liczenie.h"
#include "support/rownolegle.h"

namespace muravel {
namespace {

constexpr std::uint64_t docelowa = 16000;

// A low-pass filter for a signal at `gora` times its rate, of which every `dol`-th sample is kept.
// The zeros between the given samples are never visited: each phase of the output has taps of its
// own, which lie in the order of the samples that they meet.
class Filtr {
 public:
  Filtr(std::uint64_t gora, std::uint64_t dol)
      : gora_(gora),
        dol_(dol),
        srodek_(10 * std::max(gora, dol)),
        fazy_(gora, 2 * srodek_ / gora + 1) {
    const double granica = 10.0 / srodek_;
    double suma = 0;
    for (std::uint64_t n = 0; n <= 2 * srodek_; ++n) {
      const double x = double(n) - srodek_;
      const double faza = std::numbers::pi * granica * x, brzeg = x / srodek_;
      const double wspolczynnik =
          (x == 0 ? 1 : std::sin(faza) / faza) * bessel_i0(5 * std::sqrt(1 - brzeg * brzeg));
      fazy_.wiersz(n % gora)[fazy_.kolumn - 1 - n / gora] = wspolczynnik;
      suma += wspolczynnik;
    }
    for (double& wspolczynnik : fazy_.dane) wspolczynnik *= gora / suma;
  }

  float operator()(std::span<const float> probki, std::uint64_t j) const {
    const std::uint64_t chwila = j * dol_ + srodek_;
    const auto wspolczynniki = fazy_.wiersz(chwila % gora_);
    // The samples that the taps meet are those before `koniec`; silence lies around the recording.
    const std::uint64_t koniec = chwila / gora_ + 1;
    const std::uint64_t od = koniec - std::min<std::uint64_t>(koniec, wspolczynniki.size());
    const std::uint64_t do_ = std::min<std::uint64_t>(koniec, probki.size());
    if (od >= do_) return 0;
    const std::size_t ile = do_ - od;
    return suma_iloczynow(wspolczynniki.subspan(wspolczynniki.size() - (koniec - od), ile),
                          probki.subspan(od, ile));
  }

 private:
  std::uint64_t gora_, dol_, srodek_;
  Macierz<double> fazy_;
};

}  // namespace

std::vector<float> do_16k(std::span<const float> probki, std::uint32_t czestotliwosc) {
  if (czestotliwosc == docelowa || probki.empty()) return {probki.begin(), probki.end()};
  const std::uint64_t dzielnik = std::gcd(docelowa, std::uint64_t{czestotliwosc});
  const std::uint64_t gora = docelowa / dzielnik, dol = czestotliwosc / dzielnik;

  const Filtr filtr(gora, dol);
  std::vector<float> wynik((probki.size() * gora + dol - 1) / dol);
  kawalkami(wynik.size(), 1 << 16, [&](std::size_t pierwsza, std::size_t ile) {
    for (std::size_t j = pierwsza; j < pierwsza + ile; ++j) wynik[j] = filtr(probki, j);
  });
  return wynik;
}

}  // namespace muravel
