#include "synchro/przesuniecie.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <functional>
#include <limits>
#include <numbers>
#include <numeric>
#include <optional>
#include <vector>

#include "support/rownolegle.h"
#include "support/tablica.h"
#include "support/transformata.h"
#include "wspolne/liczby.h"

namespace muravel {
namespace {

constexpr std::int64_t hz = 16000;
constexpr float nigdy = -std::numeric_limits<float>::infinity();

std::int64_t dlugosc(std::span<const float> dzwiek) {
  return static_cast<std::int64_t>(dzwiek.size());
}

Potwierdzenie niepowodzenie(std::string opis) { return {.opis_bledu = std::move(opis)}; }

// --- Correlation

// Speech, without rumble and hiss.
float waga_pasma(double f) {
  constexpr double pi = std::numbers::pi;
  if (f <= 100 || f >= 6000) return 0;
  if (f < 150) return 0.5 - 0.5 * std::cos(pi * (f - 100) / 50);
  if (f > 5000) return 0.5 + 0.5 * std::cos(pi * (f - 5000) / 1000);
  return 1;
}

// Conjugate of x times y. What std::complex does for infinities would take longer than the rest.
std::complex<float> sprzezony_razy(const std::complex<float>& x, const std::complex<float>& y) {
  return {x.real() * y.real() + x.imag() * y.imag(), x.real() * y.imag() - x.imag() * y.real()};
}

// Looks for one piece of sound in others, with buffers that stay. Every frequency of speech counts
// nearly the same, however loud it is: the peak becomes narrow.
class Korelator {
 public:
  // For pieces that have so many samples together.
  explicit Korelator(std::size_t probek)
      : transformata_(Transformata::rozmiaru(dogodny_rozmiar(probek))),
        probki_(transformata_.rozmiar()),
        wzor_(probki_.size() / 2 + 1),
        widmo_(wzor_.size()),
        moduly_(wzor_.size()) {}

  void ustaw_wzor(std::span<const float> a) { transformata_.w_przod(a, probki_, wzor_); }
  // How well b[m + k] matches the piece at m, at the index k modulo the size.
  const std::vector<float>& szukaj_w(std::span<const float> b) {
    transformata_.w_przod(b, probki_, widmo_);
    wyrownaj_widmo();
    transformata_.w_tyl(widmo_, probki_);
    return probki_;
  }

 private:
  void wyrownaj_widmo();

  const Transformata& transformata_;
  std::vector<float> probki_;
  Widmo wzor_, widmo_;
  std::vector<float> moduly_;
};

void Korelator::wyrownaj_widmo() {
  widmo_.front() = widmo_.back() = 0;
  for (std::size_t k = 0; k < widmo_.size(); ++k) {
    widmo_[k] = sprzezony_razy(wzor_[k], widmo_[k]);
    moduly_[k] = std::sqrt(std::norm(widmo_[k]));
  }
  const float epsilon = tablica(moduly_).maxCoeff() * 1e-12F + 1e-30F;
  tablica(moduly_) = tablica(moduly_).pow(0.85F) + epsilon;
  const double krok = double(hz) / double(probki_.size());
  for (std::size_t k = 0; k < widmo_.size(); ++k)
    widmo_[k] *= waga_pasma(double(k) * krok) / moduly_[k];
}

// How far a value stands out of the others, in standard deviations that peaks don't inflate.
class Szum {
 public:
  explicit Szum(std::vector<float> wartosci) {
    srodek_ = kwantyl(std::span<const float>(wartosci), 0.5);
    for (float& wartosc : wartosci) wartosc = std::abs(wartosc - srodek_);
    odchylenie_ = kwantyl(std::span<const float>(wartosci), 0.5) * 1.4826F + 1e-12F;
  }
  float odstep(float wartosc) const { return (wartosc - srodek_) / odchylenie_; }

 private:
  float srodek_, odchylenie_;
};

// Calls szczyt(position) for the highest values, each of which hides its neighbours
// [position - przed, position + po).
template <class F>
void najwyzsze(std::vector<float>& wartosci, int ile, std::size_t przed, std::size_t po,
               F&& szczyt) {
  for (int i = 0; i < ile; ++i) {
    const auto najwyzsza = std::ranges::max_element(wartosci);
    if (najwyzsza == wartosci.end() || *najwyzsza == nigdy) return;
    const std::size_t p = najwyzsza - wartosci.begin();
    szczyt(p);
    std::fill(wartosci.begin() + (p - std::min(p, przed)),
              wartosci.begin() + std::min(p + po, wartosci.size()), nigdy);
  }
}

double mediana(std::vector<double> wartosci) { return kwantyl(wartosci, 0.5); }

// --- Measuring a shift precisely

struct Pomiar {
  double czas;          // the middle of its window, in A
  double przesuniecie;  // seconds
  double z;             // how far it stands out
};

constexpr std::size_t najwiecej_okien = 12;

struct Okno {
  std::int64_t poczatek;  // in A
  double energia;         // of a sample
};

std::vector<Okno> okna_nagrania(std::span<const float> a, std::int64_t od, std::int64_t do_,
                                std::int64_t dlugosc_okna) {
  std::vector<Okno> okna;
  do {
    const auto probki = a.subspan(od, std::min(dlugosc_okna, dlugosc(a) - od));
    okna.push_back({od, srednia_kwadratow(probki)});
    od += dlugosc_okna;
  } while (od <= do_ - dlugosc_okna);
  return okna;
}

// The loudest of each of twelve groups of neighbours: they tell most of the clocks.
std::vector<Okno> rozrzucone(std::span<const Okno> okna) {
  const std::size_t grup = std::min(okna.size(), najwiecej_okien);
  std::vector<Okno> wybrane;
  for (std::size_t i = 0; i < grup; ++i) {
    const auto grupa = okna.first((okna.size() + grup - i - 1) / (grup - i));
    wybrane.push_back(*std::ranges::max_element(grupa, {}, &Okno::energia));
    okna = okna.subspan(grupa.size());
  }
  return wybrane;
}

// Wherever they lie: before the talk a room may have been empty for an hour.
std::vector<Okno> najglosniejsze(std::vector<Okno> okna) {
  std::ranges::stable_sort(okna, std::greater(), &Okno::energia);
  okna.resize(std::min(okna.size(), najwiecej_okien));
  std::ranges::sort(okna, {}, &Okno::poczatek);
  return okna;
}

// How well B matches a window of A at every shift within the margin around the expected one. Empty
// where B hasn't recorded the window.
std::vector<float> dopasowania(Korelator& korelator, std::span<const float> a,
                               std::span<const float> b, std::int64_t s, std::int64_t okno,
                               std::int64_t oczekiwane, std::int64_t margines) {
  const std::int64_t od = std::max<std::int64_t>(s + oczekiwane - margines, 0);
  const std::int64_t do_ = std::min(od + okno + 2 * margines, dlugosc(b));
  if (do_ - od < okno / 2 || s + okno > dlugosc(a)) return {};

  korelator.ustaw_wzor(a.subspan(s, okno));
  const std::vector<float>& r = korelator.szukaj_w(b.subspan(od, do_ - od));
  std::vector<float> wartosci(2 * margines + 1);
  const std::int64_t pierwsze = s + oczekiwane - margines - od;
  for (std::int64_t i = 0; i < std::ssize(wartosci); ++i)
    wartosci[i] = r[(pierwsze + i + std::ssize(r)) % std::ssize(r)];
  return wartosci;
}

struct Szczyt {
  double miejsce;  // among the values
  double z;
};

// Nothing where the best shift lies at the edge of the search.
std::optional<Szczyt> najwyzszy(std::span<const float> wartosci) {
  const std::int64_t p = std::ranges::max_element(wartosci) - wartosci.begin();
  if (p < 3 || p > std::ssize(wartosci) - 4) return std::nullopt;
  const double przed = wartosci[p - 1], szczyt = wartosci[p], po = wartosci[p + 1];
  const double krzywizna = przed - 2 * szczyt + po;
  const double ulamek = krzywizna < 0 ? 0.5 * (przed - po) / krzywizna : 0;

  constexpr std::int64_t ramie = 16;  // samples that belong to the peak
  std::vector<float> tlo(wartosci.begin(), wartosci.begin() + std::max<std::int64_t>(p - ramie, 0));
  tlo.insert(tlo.end(), wartosci.begin() + std::min(p + ramie + 1, std::ssize(wartosci)),
             wartosci.end());
  return Szczyt{double(p) + ulamek, Szum(std::move(tlo)).odstep(wartosci[p])};
}

double suma_z(std::span<const Pomiar> pomiary) {
  return std::accumulate(pomiary.begin(), pomiary.end(), 0.0,
                         [](double suma, const Pomiar& p) { return suma + p.z; });
}

// The expected shift, measured in each of these windows of A.
std::vector<Pomiar> zmierz(std::span<const float> a, std::span<const float> b,
                           std::span<const Okno> okna, std::int64_t okno, std::int64_t oczekiwane,
                           std::int64_t margines) {
  // A microphone may be wired the other way round: then B matches best where it is A's opposite.
  struct Szczyty {
    std::optional<Szczyt> wprost, odwrotnie;
  };
  std::vector<Szczyty> szczyty(okna.size());
  kawalkami(okna.size(), 3, [&](std::size_t pierwsze, std::size_t ile) {
    Korelator korelator(2 * (okno + margines));
    for (std::size_t i = pierwsze; i < pierwsze + ile; ++i) {
      auto wartosci = dopasowania(korelator, a, b, okna[i].poczatek, okno, oczekiwane, margines);
      szczyty[i].wprost = najwyzszy(wartosci);
      for (float& wartosc : wartosci) wartosc = -wartosc;
      szczyty[i].odwrotnie = najwyzszy(wartosci);
    }
  });
  const auto pomiary = [&](std::optional<Szczyt> Szczyty::*szczyt) {
    std::vector<Pomiar> wynik;
    for (std::size_t i = 0; i < okna.size(); ++i)
      if (const auto& s = szczyty[i].*szczyt)
        wynik.push_back({.czas = (double(okna[i].poczatek) + 0.5 * double(okno)) / hz,
                         .przesuniecie = (double(oczekiwane - margines) + s->miejsce) / hz,
                         .z = s->z});
    return wynik;
  };
  std::vector<Pomiar> wprost = pomiary(&Szczyty::wprost), odwrotnie = pomiary(&Szczyty::odwrotnie);
  return suma_z(odwrotnie) > suma_z(wprost) ? odwrotnie : wprost;
}

// --- The line through the measurements that agree

struct Prosta {
  Pomiar punkt;
  double nachylenie = 0;  // seconds per second

  double operator()(double czas) const {
    return punkt.przesuniecie + nachylenie * (czas - punkt.czas);
  }
};

std::vector<Prosta> mozliwe_proste(std::span<const Pomiar> mocne) {
  constexpr double najwieksze_nachylenie = 3e-4;  // no two clocks drift apart faster
  std::vector<Prosta> proste;
  for (const Pomiar& pomiar : mocne) proste.push_back({pomiar});
  for (std::size_t i = 0; i < mocne.size(); ++i)
    for (std::size_t j = i + 1; j < mocne.size(); ++j) {
      const double czas = mocne[j].czas - mocne[i].czas;
      if (std::abs(czas) <= 1e-6) continue;  // the flat line is there already
      const double nachylenie = (mocne[j].przesuniecie - mocne[i].przesuniecie) / czas;
      if (std::abs(nachylenie) <= najwieksze_nachylenie) proste.push_back({mocne[i], nachylenie});
    }
  return proste;
}

std::vector<Pomiar> najwieksza_zgoda(std::span<const Pomiar> pomiary) {
  std::vector<Pomiar> mocne;
  std::ranges::copy_if(pomiary, std::back_inserter(mocne),
                       [](const Pomiar& p) { return p.z >= 7; });
  std::vector<Pomiar> najlepsze;
  for (const Prosta& prosta : mozliwe_proste(mocne)) {
    std::vector<Pomiar> zgodne;
    std::ranges::copy_if(mocne, std::back_inserter(zgodne), [&](const Pomiar& p) {
      return std::abs(p.przesuniecie - prosta(p.czas)) < 2.5e-4;
    });
    if (zgodne.size() > najlepsze.size() ||
        (zgodne.size() == najlepsze.size() && suma_z(zgodne) > suma_z(najlepsze)))
      najlepsze = std::move(zgodne);
  }
  return najlepsze;
}

// The fewer places could be measured, the clearer they must be.
bool wystarcza(std::span<const Pomiar> zgodne, std::size_t okien) {
  if (okien >= 4) return zgodne.size() >= 3;
  const double wymagane = okien == 1 ? 20 : 10;
  return zgodne.size() >= std::min<std::size_t>(okien, 2) &&
         std::ranges::min(zgodne, {}, &Pomiar::z).z >= wymagane;
}

// Medians over all pairs: a measurement that is off doesn't tilt the line.
void dopasuj(std::span<const Pomiar> zgodne, Potwierdzenie& wynik) {
  std::vector<double> przesuniecia, nachylenia;
  const auto [pierwszy, ostatni] = std::ranges::minmax(zgodne, {}, &Pomiar::czas);
  double nachylenie = 0;
  if (ostatni.czas - pierwszy.czas >= 30) {
    for (std::size_t i = 0; i < zgodne.size(); ++i)
      for (std::size_t j = i + 1; j < zgodne.size(); ++j)
        nachylenia.push_back((zgodne[j].przesuniecie - zgodne[i].przesuniecie) /
                             (zgodne[j].czas - zgodne[i].czas + 1e-12));
    nachylenie = mediana(std::move(nachylenia));
  }
  for (const Pomiar& p : zgodne) przesuniecia.push_back(p.przesuniecie - nachylenie * p.czas);
  wynik.przesuniecie = mediana(std::move(przesuniecia));
  wynik.dryf_ppm = nachylenie * 1e6;
  wynik.ostatnie = ostatni.czas;
}

Potwierdzenie ocen(std::span<const Pomiar> pomiary) {
  if (pomiary.empty()) return niepowodzenie("okna bez szczytu");
  const std::vector<Pomiar> zgodne = najwieksza_zgoda(pomiary);
  Potwierdzenie wynik{.zgodnych = zgodne.size(), .okien = pomiary.size()};
  if (wystarcza(zgodne, pomiary.size()))
    dopasuj(zgodne, wynik);
  else
    wynik.opis_bledu = fmt::format("zgodnych okien {} z {}", wynik.zgodnych, wynik.okien);
  return wynik;
}

// --- Candidates

struct Kandydat {
  double przesuniecie = 0;  // seconds
  double z = 0;
};

// How well the curves of all bands match when B comes k frames later, at the index k modulo the
// size.
std::vector<float> korelacja_pasm(const Macierz<float>& a, const Macierz<float>& b) {
  const auto& transformata = Transformata::rozmiaru(dogodny_rozmiar(a.kolumn + b.kolumn));
  std::array<Widmo, 8> sumy;  // each of every eighth band: the same for any number of processors
  rownolegle(sumy.size(), [&](std::size_t i) {
    std::vector<float> probki(transformata.rozmiar());
    Widmo x(probki.size() / 2 + 1), y(x.size());
    sumy[i].resize(x.size());
    for (std::size_t j = i; j < a.wierszy; j += sumy.size()) {
      transformata.w_przod(a.wiersz(j), probki, x);
      transformata.w_przod(b.wiersz(j), probki, y);
      for (std::size_t k = 0; k < x.size(); ++k) sumy[i][k] += sprzezony_razy(x[k], y[k]);
    }
  });
  for (std::size_t i = 1; i < sumy.size(); ++i)
    std::ranges::transform(sumy[0], sumy[i], sumy[0].begin(), std::plus());
  std::vector<float> r(transformata.rozmiar());
  transformata.w_tyl(sumy[0], r);
  return r;
}

// By the curves of the bands, to a hundredth of a second.
std::vector<Kandydat> zgrubni_kandydaci(const Macierz<float>& a, const Macierz<float>& b) {
  const std::int64_t ramek_a = a.kolumn, ramek_b = b.kolumn;
  if (ramek_a == 0 || ramek_b == 0) return {};
  const std::vector<float> r = korelacja_pasm(a, b);

  // From the lag at which only the last frame of A meets the first of B to the opposite one.
  const double najmniej = std::min(0.9 * double(std::min(ramek_a, ramek_b)), 500.0);
  std::vector<float> oceny(ramek_a + ramek_b - 1, nigdy);
  double ile = 0, srednia = 0, kwadraty = 0;
  for (std::int64_t i = 0; i < std::ssize(oceny); ++i) {
    const std::int64_t o_ile = i - (ramek_a - 1);
    const std::int64_t wspolnych =
        std::min<std::int64_t>(o_ile, 0) + std::min(ramek_b - o_ile, ramek_a);
    if (double(wspolnych) < najmniej) continue;
    oceny[i] = r[(o_ile + std::ssize(r)) % std::ssize(r)] / std::sqrt(double(wspolnych)) /
               double(a.wierszy);
    ile += 1;
    srednia += oceny[i];
    kwadraty += double{oceny[i]} * oceny[i];
  }
  if (ile == 0) return {};
  srednia /= ile;
  const double odchylenie = std::sqrt(std::max(kwadraty / ile - srednia * srednia, 0.0)) + 1e-9;

  std::vector<Kandydat> kandydaci;
  constexpr std::size_t sekunda = KopertaAtakow::ramek_na_sekunde;
  najwyzsze(oceny, 6, sekunda, sekunda + 1, [&](std::size_t p) {
    kandydaci.push_back({.przesuniecie = double(std::int64_t(p) - (ramek_a - 1)) / sekunda,
                         .z = (oceny[p] - srednia) / odchylenie});
  });
  return kandydaci;
}

// The loudest half minute of the shorter recording, looked for in all of the longer one.
std::vector<Kandydat> dokladni_kandydaci(std::span<const float> a, std::span<const float> b) {
  constexpr std::int64_t najdluzsze_okno = 30 * hz, blok = 120 * hz;
  const bool krotsze_a = a.size() < b.size();
  const auto krotsze = krotsze_a ? a : b, dluzsze = krotsze_a ? b : a;
  const std::int64_t okno = std::min(dlugosc(krotsze), najdluzsze_okno);

  std::int64_t glosne = 0;
  float najglosniej = nigdy;
  for (std::int64_t s = 0; s + okno <= dlugosc(krotsze); s += okno / 2) {
    const float glosnosc = srednia_kwadratow(krotsze.subspan(s, okno));
    if (glosnosc > najglosniej) najglosniej = glosnosc, glosne = s;
  }

  const std::int64_t krok = blok - okno;
  std::vector<std::vector<Kandydat>> w_blokach((dlugosc(dluzsze) - okno) / krok + 1);
  kawalkami(w_blokach.size(), 4, [&](std::size_t pierwszy, std::size_t ile) {
    Korelator korelator(okno + blok);
    korelator.ustaw_wzor(krotsze.subspan(glosne, okno));
    std::vector<float> r;
    for (std::size_t i = pierwszy; i < pierwszy + ile; ++i) {
      const std::int64_t od = std::int64_t(i) * krok;
      const auto probki = dluzsze.subspan(od, std::min(blok, dlugosc(dluzsze) - od));
      // Where the whole window lies in the block.
      const auto cale = std::span(korelator.szukaj_w(probki)).first(probki.size() - okno + 1);
      r.assign(cale.begin(), cale.end());
      const Szum szum(r);
      for (float& x : r) x = std::abs(x);  // wired the other way round is as good
      najwyzsze(r, 3, hz, hz, [&](std::size_t p) {
        const double o_ile = double(od + std::int64_t(p) - glosne) / hz;
        w_blokach[i].push_back({krotsze_a ? o_ile : -o_ile, szum.odstep(r[p])});
      });
    }
  });
  std::vector<Kandydat> kandydaci;
  for (const auto& z_bloku : w_blokach)
    kandydaci.insert(kandydaci.end(), z_bloku.begin(), z_bloku.end());
  std::ranges::stable_sort(kandydaci, std::greater(), &Kandydat::z);
  kandydaci.resize(std::min<std::size_t>(kandydaci.size(), 6));
  return kandydaci;
}

}  // namespace

Potwierdzenie potwierdz_kandydata(std::span<const float> a, std::span<const float> b,
                                  double przesuniecie) {
  const double od = std::max(-przesuniecie, 0.0);
  const double do_ = std::min(double(a.size()) / hz, double(b.size()) / hz - przesuniecie);
  const double wspolne = do_ - od;
  if (!(wspolne >= 2)) return niepowodzenie("za mała zakładka");

  const auto okno = nasycona<std::int64_t>(std::clamp(0.25 * wspolne, 2.0, 12.0) * hz);
  const auto margines = nasycona<std::int64_t>((wspolne * 1.5e-4 + 0.3) * hz);
  const auto oczekiwane = najblizsza_calkowita(przesuniecie * hz);
  const std::vector<Okno> okna =
      okna_nagrania(a, nasycona<std::int64_t>(od * hz), nasycona<std::int64_t>(do_ * hz), okno);
  const auto potwierdz = [&](std::span<const Okno> wybrane) {
    return ocen(zmierz(a, b, wybrane, okno, oczekiwane, margines));
  };
  const Potwierdzenie wynik = potwierdz(rozrzucone(okna));
  if (wynik.ok() || okna.size() <= najwiecej_okien) return wynik;
  const Potwierdzenie glosne = potwierdz(najglosniejsze(okna));
  return glosne.ok() ? glosne : wynik;
}

Potwierdzenie szukaj_przesuniecia(const KopertaAtakow& a, const KopertaAtakow& b) {
  const std::vector<Kandydat> zgrubni = zgrubni_kandydaci(a.pasma, b.pasma);
  if (zgrubni.empty()) return niepowodzenie("nagrania nie mają wspólnego czasu");
  const std::string nic =
      fmt::format("żaden kandydat się nie potwierdził (z={:.1f})", zgrubni.front().z);
  if (zgrubni.front().z == 0) return niepowodzenie(nic);  // one of them is silent

  std::optional<Potwierdzenie> najlepsze;
  const auto sprawdz = [&](const Kandydat& kandydat) {
    Potwierdzenie wynik = potwierdz_kandydata(a.dzwiek, b.dzwiek, kandydat.przesuniecie);
    const bool pewny = wynik.pewne();
    if (wynik.ok() && (!najlepsze || wynik.zgodnych > najlepsze->zgodnych))
      najlepsze = std::move(wynik);
    return pewny;
  };
  for (const Kandydat& kandydat : zgrubni)
    if (sprawdz(kandydat)) break;
  if (najlepsze) return *najlepsze;

  if (std::min(a.dzwiek.size(), b.dzwiek.size()) >= 2 * hz)
    for (const Kandydat& kandydat : dokladni_kandydaci(a.dzwiek, b.dzwiek))
      if (std::ranges::none_of(zgrubni, [&](const Kandydat& zgrubny) {
            return std::abs(zgrubny.przesuniecie - kandydat.przesuniecie) < 0.05;
          }))
        sprawdz(kandydat);
  return najlepsze.value_or(niepowodzenie(nic));
}

}  // namespace muravel
