/*
 * Sums, quantiles, matrix joins, row products and the values of windows and filters. The sums of
 * squares and of products share one vectorised loop that widens to double, and both quantiles
 * share a template that reorders a copy, so the caller's numbers stay as they are. One join of
 * matrices copies everything at once; the other returns a reader that puts rows together when they
 * are asked for, in a buffer that it keeps.
 */
#include "support/liczenie.h"

#include <Eigen/Core>
#include <algorithm>
#include <cmath>
#include <numbers>

#include "support/wektor.h"
#include "wspolne/liczby.h"

namespace muravel {
namespace {

// The plain loop finishes what the vectors leave.
template <class A, class B>
double iloczyn_skalarny(std::span<const A> a, std::span<const B> b) {
  // Eight sums run side by side: of 19 numbers, the vectors take 0 to 15 and the plain loop the
  // last three. The length of `a` bounds both loops, so `b` must have at least as many.
  constexpr std::size_t naraz = 8;
  using Podwojne = Wektor<double, naraz>;
  Podwojne sumy{};
  std::size_t i = 0;
  for (; i + naraz <= a.size(); i += naraz)
    sumy += __builtin_convertvector(wektor<naraz>(&a[i]).liczby, Podwojne) *
            __builtin_convertvector(wektor<naraz>(&b[i]).liczby, Podwojne);
  double suma = suma_wektora<double>(sumy);
  for (; i < a.size(); ++i) suma += double{a[i]} * b[i];
  return suma;
}

template <class T>
T kwantyl_kopii(std::span<const T> liczby, double q) {
  // Without this, size() - 1 below would wrap round to a huge number.
  if (liczby.empty()) return 0;
  std::vector<T> kopia(liczby.begin(), liczby.end());
  const double ostatnia = static_cast<double>(kopia.size() - 1);
  // For 5 numbers and q = 0.3 this is 1.2, so the upper neighbour weighs 0.2 in the result.
  // Clamping keeps a q outside 0 to 1 within the list.
  const double pozycja = std::clamp(q * ostatnia, 0.0, ostatnia);

  // Sorting only as far as the two neighbours need it.
  const auto dolna = kopia.begin() + nasycona<std::ptrdiff_t>(pozycja);
  std::nth_element(kopia.begin(), dolna, kopia.end());
  // Nothing behind `dolna` is smaller now, so the least of the rest is the next in order. At the
  // last position there is no rest.
  const auto gorna = std::min_element(dolna + 1, kopia.end());
  if (gorna == kopia.end()) return *dolna;
  return *dolna + (*gorna - *dolna) * static_cast<T>(pozycja - std::floor(pozycja));
}

}  // namespace

Wiersze obok_siebie(Wiersze lewa, const Macierz<float>& prawa) {
  const std::size_t wierszy = lewa.wierszy, kolumn = lewa.kolumn + prawa.kolumn;
  // The buffer lives in the closure and changes with every call, so two threads can't share one
  // reader at the same time.
  return {wierszy, kolumn,
          [lewa = std::move(lewa), &prawa, razem = std::vector<float>()](std::size_t od,
                                                                         std::size_t ku) mutable {
            razem.clear();
            const std::span<const float> lewe = lewa.czytaj(od, ku);
            for (std::size_t i = od; i < ku; ++i) {
              // `lewe` begins at row `od`, while `prawa` counts from 0: with od = 10, row 12
              // starts at 2 * lewa.kolumn.
              const auto lewy = lewe.subspan((i - od) * lewa.kolumn, lewa.kolumn);
              razem.insert(razem.end(), lewy.begin(), lewy.end());
              razem.insert(razem.end(), prawa.wiersz(i).begin(), prawa.wiersz(i).end());
            }
            return std::span<const float>(razem);
          }};
}

Macierz<float> obok_siebie(const Macierz<float>& lewa, const Macierz<float>& prawa) {
  Macierz<float> wynik(lewa.wierszy, lewa.kolumn + prawa.kolumn);
  for (std::size_t i = 0; i < wynik.wierszy; ++i)
    std::ranges::copy(prawa.wiersz(i),
                      std::ranges::copy(lewa.wiersz(i), wynik.wiersz(i).begin()).out);
  return wynik;
}

Macierz<float> iloczyny_wierszy(const Macierz<float>& a) {
  using Wierszami = Eigen::Matrix<float, Eigen::Dynamic, Eigen::Dynamic, Eigen::RowMajor>;
  const Eigen::Map<const Wierszami> wiersze(a.dane.data(), a.wierszy, a.kolumn);
  Macierz<float> iloczyny(a.wierszy, a.wierszy);
  if (a.wierszy == 0) return iloczyny;  // Eigen looks at the first number all the same
  Eigen::Map<Wierszami> wynik(iloczyny.dane.data(), a.wierszy, a.wierszy);
  // Adds the products to the zeros of a new matrix, in the lower triangle alone; the next line
  // mirrors them above the diagonal.
  wynik.selfadjointView<Eigen::Lower>().rankUpdate(wiersze);
  wynik.triangularView<Eigen::StrictlyUpper>() = wynik.transpose();
  return iloczyny;
}

double kwantyl(std::span<const double> liczby, double q) { return kwantyl_kopii(liczby, q); }
float kwantyl(std::span<const float> liczby, double q) { return kwantyl_kopii(liczby, q); }

double suma_kwadratow(std::span<const float> liczby) { return iloczyn_skalarny(liczby, liczby); }

double srednia_kwadratow(std::span<const float> liczby) {
  return liczby.empty() ? 0 : suma_kwadratow(liczby) / static_cast<double>(liczby.size());
}

double suma_iloczynow(std::span<const double> a, std::span<const float> b) {
  return iloczyn_skalarny(a, b);
}

// For a length of 10, -3 gives 7, -12 gives 0 and 15 gives 10.
std::size_t granica_wycinka(std::int64_t pozycja, std::size_t dlugosc) {
  const auto n = std::int64_t(dlugosc);
  return std::size_t(pozycja < 0 ? std::max<std::int64_t>(pozycja + n, 0) : std::min(pozycja, n));
}

// With okres = 4 the values are 0, 0.5, 1, 0.5, and then 0 again.
std::vector<float> okno_hanna(std::size_t dlugosc, std::size_t okres) {
  std::vector<float> okno(dlugosc);
  for (std::size_t i = 0; i < dlugosc; ++i)
    okno[i] = static_cast<float>(0.5 - 0.5 * std::cos(2 * std::numbers::pi * double(i) / okres));
  return okno;
}

double bessel_i0(double x) {
  const double cwierc = x * x / 4;
  double wyraz = 1, suma = 1;
  // Each term comes from the one before, without powers or factorials: for x = 2 they are 1, 1,
  // 1/4, 1/36. It ends when a term no longer matters to the sum, or after 40.
  for (int k = 1; k <= 40 && wyraz >= 1e-18 * suma; ++k) suma += wyraz *= cwierc / (k * k);
  return suma;
}

}  // namespace muravel
