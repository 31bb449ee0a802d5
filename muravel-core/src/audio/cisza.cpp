#include "audio/cisza.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <optional>
#include <utility>

#include "support/liczenie.h"
#include "support/rownolegle.h"
#include "wspolne/liczby.h"

namespace muravel {
namespace {

constexpr double najcichszy = -100;  // dB: whatever lies below is no sound at all
constexpr double nad_szumem = 4;     // dB above steady noise where sound begins

// Where the frames lie whose levels are measured.
struct Siatka {
  std::size_t okno, krok;  // samples

  Siatka(const MiaraCiszy& miara, double czestotliwosc)
      : okno(probek(miara.okno_ms, czestotliwosc)), krok(probek(miara.krok_ms, czestotliwosc)) {}

  std::size_t ile(std::size_t probek) const {
    return probek <= okno ? 1 : (probek - okno + krok - 1) / krok;
  }

 private:
  static std::size_t probek(double ms, double czestotliwosc) {
    return std::max<std::size_t>(1, nasycona<std::size_t>(ms * czestotliwosc / 1000));
  }
};

// A second-order section, transposed direct form II.
struct Sekcja {
  double b0, b1, b2, a1, a2, s1 = 0, s2 = 0;

  double operator()(double x) {
    const double y = b0 * x + s1;
    s1 = b1 * x - a1 * y + s2;
    s2 = b2 * x - a2 * y;
    return y;
  }
};

enum class Strona { dolnoprzepustowa, gornoprzepustowa };

// One half of a fourth-order Butterworth filter, by the angle of its poles.
Sekcja butterworth(Strona strona, double granica, double czestotliwosc, double kat) {
  const double w = 2 * std::numbers::pi * granica / czestotliwosc;
  const double c = std::cos(w), alfa = std::sin(w) * std::cos(kat), a0 = 1 + alfa;
  const double b1 = strona == Strona::dolnoprzepustowa ? 1 - c : -1 - c;
  return {std::abs(b1) / 2 / a0, b1 / a0, std::abs(b1) / 2 / a0, -2 * c / a0, (1 - alfa) / a0};
}

// What speech is made of: 300 to 3400 Hz.
class PasmoMowy {
 public:
  // Only for the usual rates.
  static std::optional<PasmoMowy> dla(std::uint32_t czestotliwosc) {
    constexpr std::array<std::uint32_t, 8> znane = {16000, 22050, 24000, 32000,
                                                    44100, 48000, 88200, 96000};
    if (std::ranges::find(znane, czestotliwosc) == znane.end()) return std::nullopt;
    return PasmoMowy(czestotliwosc);
  }

  // Samples od … do_ - 1 of the filtered sound.
  std::vector<float> operator()(std::span<const float> probki, std::size_t od,
                                std::size_t do_) const {
    auto sekcje = sekcje_;
    const auto przefiltruj = [&](float x) {
      double y = std::isfinite(x) ? x : 0;  // a damaged sample would stay in the filter
      for (Sekcja& sekcja : sekcje) y = sekcja(y);
      return static_cast<float>(y);
    };
    for (std::size_t i = od - std::min(od, rozbieg_); i < od; ++i) przefiltruj(probki[i]);
    std::vector<float> wynik(do_ - od);
    std::ranges::transform(probki.subspan(od, do_ - od), wynik.begin(), przefiltruj);
    return wynik;
  }

 private:
  explicit PasmoMowy(double czestotliwosc)
      : sekcje_{butterworth(Strona::gornoprzepustowa, 300, czestotliwosc, std::numbers::pi / 8),
                butterworth(Strona::gornoprzepustowa, 300, czestotliwosc, 3 * std::numbers::pi / 8),
                butterworth(Strona::dolnoprzepustowa, 3400, czestotliwosc, std::numbers::pi / 8),
                butterworth(Strona::dolnoprzepustowa, 3400, czestotliwosc,
                            3 * std::numbers::pi / 8)},
        rozbieg_(nasycona<std::size_t>(czestotliwosc / 10)) {}

  std::array<Sekcja, 4> sekcje_;
  std::size_t rozbieg_;  // a tenth of a second before, the past has faded below rounding
};

// The level of every frame in dB.
std::vector<double> zmierz(std::span<const float> probki, const Siatka& siatka,
                           const PasmoMowy* pasmo = nullptr) {
  std::vector<double> poziomy(siatka.ile(probki.size()));
  kawalkami(poziomy.size(), 1024, [&](std::size_t pierwsza, std::size_t ile) {
    const std::size_t od = pierwsza * siatka.krok;
    const std::size_t do_ = std::min(probki.size(), od + (ile - 1) * siatka.krok + siatka.okno);
    const auto mowa = pasmo ? (*pasmo)(probki, od, do_) : std::vector<float>{};
    const auto dzwiek = pasmo ? std::span(mowa) : probki.subspan(od, do_ - od);
    for (std::size_t i = 0; i < ile; ++i) {
      const auto ramka = dzwiek.subspan(i * siatka.krok);
      const double energia = suma_kwadratow(ramka.first(std::min(siatka.okno, ramka.size())));
      // A damaged sample (no number) makes its frames silent.
      poziomy[pierwsza + i] =
          20 * std::log10(std::sqrt(std::max(0.0, energia) / siatka.okno) + 1e-12);
    }
  });
  return poziomy;
}

double poziom_odniesienia(std::vector<double> poziomy) {
  std::erase_if(poziomy, [](double poziom) { return !(poziom > najcichszy); });
  return kwantyl(poziomy, 0.9);
}

// The level of steady noise under every frame: the quietest tenth of each five seconds, the lowest
// of those within a minute to either side, and a straight line in between.
std::vector<double> dno_szumu(std::span<const double> poziomy, double krok_ms) {
  constexpr double sekund = 5, zasieg = 120;
  constexpr auto naraz = static_cast<std::size_t>(zasieg / sekund);
  const std::size_t blok = std::max<std::size_t>(1, nasycona<std::size_t>(1000 * sekund / krok_ms));
  std::vector<double> bloki(std::max<std::size_t>(1, poziomy.size() / blok));
  for (std::size_t i = 0; i < bloki.size(); ++i)
    bloki[i] =
        kwantyl(poziomy.subspan(i * blok).first(std::min(blok, poziomy.size() - i * blok)), 0.1);

  std::vector<double> najnizsze(bloki.size());
  for (std::size_t i = 0; i < bloki.size(); ++i)
    najnizsze[i] = *std::min_element(bloki.begin() + (i - std::min(i, naraz / 2)),
                                     bloki.begin() + std::min(bloki.size(), i + naraz / 2));

  std::vector<double> dno(poziomy.size());
  for (std::size_t j = 0; j < dno.size(); ++j) {
    const double miejsce = std::clamp(double(j) / blok - 0.5, 0.0, bloki.size() - 1.0);
    const auto i = static_cast<std::size_t>(miejsce);
    const double nastepne = najnizsze[std::min(i + 1, najnizsze.size() - 1)];
    dno[j] = najnizsze[i] + (nastepne - najnizsze[i]) * (miejsce - i);
  }
  return dno;
}

std::vector<bool> ciche_ramki(std::span<const float> probki, std::uint32_t czestotliwosc,
                              const Siatka& siatka, const MiaraCiszy& miara) {
  const std::vector<double> poziomy = zmierz(probki, siatka);
  const double prog = poziom_odniesienia(poziomy) - miara.margines;
  std::vector<bool> ciche(poziomy.size());
  for (std::size_t i = 0; i < ciche.size(); ++i) ciche[i] = poziomy[i] <= prog;
  if (!miara.mimo_szumu) return ciche;

  const std::vector<double> szum = dno_szumu(poziomy, miara.krok_ms);
  const auto zaszumiona = [&](double dno) { return prog < dno + nad_szumem; };
  if (std::ranges::none_of(szum, zaszumiona)) return ciche;

  const auto pasmo = PasmoMowy::dla(czestotliwosc);
  const auto poziomy_mowy = pasmo ? zmierz(probki, siatka, &*pasmo) : poziomy;
  const auto szum_mowy = dno_szumu(poziomy_mowy, miara.krok_ms);
  for (std::size_t i = 0; i < ciche.size(); ++i)
    if (zaszumiona(szum[i])) ciche[i] = poziomy_mowy[i] <= szum_mowy[i] + nad_szumem;
  return ciche;
}

}  // namespace

PoziomyRamek poziomy_ramek(std::span<const float> probki, std::uint32_t czestotliwosc,
                           const MiaraCiszy& miara) {
  const Siatka siatka(miara, czestotliwosc);
  PoziomyRamek wynik{zmierz(probki, siatka), 0, siatka.krok};
  wynik.odniesienie = poziom_odniesienia(wynik.poziomy);
  return wynik;
}

std::vector<Silence> wykryj_cisze(std::span<const float> probki, std::uint32_t czestotliwosc,
                                  const MiaraCiszy& miara) {
  if (probki.empty()) return {};
  const Siatka siatka(miara, czestotliwosc);
  const std::vector<bool> ciche = ciche_ramki(probki, czestotliwosc, siatka, miara);
  const double najkrotsza = miara.najkrotsza * czestotliwosc / siatka.krok;

  std::vector<Silence> cisze;
  for (auto od = ciche.begin(); od != ciche.end();) {
    const auto do_ = std::find(od, ciche.end(), !*od);
    if (*od && najkrotsza <= do_ - od) {
      const std::size_t poczatek = siatka.krok * (od - ciche.begin());
      const std::size_t koniec =
          std::min(siatka.krok * (do_ - ciche.begin()) + siatka.okno, probki.size());
      cisze.push_back({double(poczatek) / czestotliwosc, double(koniec) / czestotliwosc});
    }
    od = do_;
  }
  return cisze;
}

}  // namespace muravel
