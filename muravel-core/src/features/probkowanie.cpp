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

  std::uint64_t zasieg() const { return fazy_.kolumn; }  // samples that one of the output hears

 private:
  std::uint64_t gora_, dol_, srodek_;
  Macierz<double> fazy_;
};

// Samples of the output, the first of which is the one of that number.
void przelicz(const Filtr& filtr, std::span<const float> probki, std::uint64_t numer,
              std::span<float> wynik) {
  kawalkami(wynik.size(), 1 << 16, [&](std::size_t pierwsza, std::size_t ile) {
    for (std::size_t j = pierwsza; j < pierwsza + ile; ++j) wynik[j] = filtr(probki, numer + j);
  });
}

struct Stosunek {
  std::uint64_t gora, dol;

  explicit Stosunek(std::uint64_t czestotliwosc)
      : gora(docelowa / std::gcd(docelowa, czestotliwosc)),
        dol(czestotliwosc / std::gcd(docelowa, czestotliwosc)) {}
  std::uint64_t probek(std::uint64_t podanych) const { return (podanych * gora + dol - 1) / dol; }
};

}  // namespace

std::vector<float> do_16k(std::uint32_t czestotliwosc, std::uint64_t spodziewanych,
                          const std::function<std::span<const float>()>& dalej) {
  const Stosunek stosunek(czestotliwosc);
  const Filtr filtr(stosunek.gora, stosunek.dol);
  // Pieces begin where a sample of the output meets one of the input: they give what the whole
  // gives.
  const auto calkowite = [&](std::uint64_t n) { return (n / stosunek.dol + 1) * stosunek.dol; };
  const std::uint64_t krok = calkowite(1 << 22), zapas = calkowite(filtr.zasieg());
  std::vector<float> wynik;
  zarezerwuj(wynik, stosunek.probek(spodziewanych));
  std::vector<float> probki;  // from a little before the piece to a little behind it
  std::uint64_t pierwsza = 0;
  bool wszystkie = false;
  for (std::uint64_t od = 0; !wszystkie || od < pierwsza + probki.size(); od += krok) {
    const std::uint64_t zbedne = od - std::min(od, zapas) - pierwsza;
    probki.erase(probki.begin(), probki.begin() + zbedne);
    pierwsza += zbedne;
    while (!wszystkie && pierwsza + probki.size() < od + krok + zapas) {
      const std::span<const float> blok = dalej();
      probki.insert(probki.end(), blok.begin(), blok.end());
      wszystkie = blok.empty();
    }
    const std::uint64_t numer = stosunek.probek(od);
    wynik.resize(stosunek.probek(std::min(od + krok, pierwsza + probki.size())));
    const auto kawalek = std::span(wynik).subspan(numer);
    if (stosunek.gora == stosunek.dol)
      std::copy_n(probki.begin() + (od - pierwsza), kawalek.size(), kawalek.begin());
    else
      przelicz(filtr, probki, numer - stosunek.probek(pierwsza), kawalek);
  }
  return wynik;
}

std::vector<float> do_16k(ZrodloDzwieku& dzwiek) {
  std::int64_t od = 0;
  std::vector<float> blok;
  return do_16k(dzwiek.czestotliwosc(), dzwiek.ramek(), [&] {
    blok = do_mono(dzwiek.czytaj(od, ramek_na_raz));
    od += ramek_na_raz;
    return std::span<const float>(blok);
  });
}

}  // namespace muravel
