// Arithmetic that signal processing, models and planning share.
#pragma once
#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>
#include <utility>
#include <vector>

namespace muravel {

// Numbers in rows, row after row.
template <class T>
struct Macierz {
  std::size_t wierszy = 0, kolumn = 0;
  std::vector<T> dane;

  Macierz() = default;
  Macierz(std::size_t ile_wierszy, std::size_t ile_kolumn)  // of zeros
      : wierszy(ile_wierszy), kolumn(ile_kolumn), dane(ile_wierszy * ile_kolumn) {}

  std::span<T> wiersz(std::size_t i) { return {dane.data() + i * kolumn, kolumn}; }
  std::span<const T> wiersz(std::size_t i) const { return {dane.data() + i * kolumn, kolumn}; }
  void dodaj_wiersz(std::span<const T> nowy) {  // of `kolumn` numbers
    dane.insert(dane.end(), nowy.begin(), nowy.end());
    ++wierszy;
  }
};

// The rows of a matrix that may be too large to stand in memory as a whole.
struct Wiersze {
  std::size_t wierszy, kolumn;
  // The numbers of rows od … ku - 1, valid until the next call. Reading on from there is fast.
  std::function<std::span<const float>(std::size_t od, std::size_t ku)> czytaj;

  Wiersze(std::size_t ile_wierszy, std::size_t ile_kolumn, decltype(czytaj) jak)
      : wierszy(ile_wierszy), kolumn(ile_kolumn), czytaj(std::move(jak)) {}
  Wiersze(const Macierz<float>& macierz)  // which must outlive them
      : Wiersze(macierz.wierszy, macierz.kolumn, [&macierz](std::size_t od, std::size_t ku) {
          return std::span(macierz.dane).subspan(od * macierz.kolumn, (ku - od) * macierz.kolumn);
        }) {}
};

// The columns of both, side by side; they have equally many rows.
Macierz<float> obok_siebie(const Macierz<float>& lewa, const Macierz<float>& prawa);
Wiersze obok_siebie(Wiersze lewa, const Macierz<float>& prawa);  // which must outlive them

// The scalar product of every two rows.
Macierz<float> iloczyny_wierszy(const Macierz<float>& a);

// The value below which the share q (0 to 1) of the numbers lies, interpolated between neighbours;
// 0 for an empty list.
double kwantyl(std::span<const double> liczby, double q);
float kwantyl(std::span<const float> liczby, double q);

// In double precision, many at a time: the order of the additions depends on the length alone.
double suma_kwadratow(std::span<const float> liczby);
double srednia_kwadratow(std::span<const float> liczby);                     // 0 for an empty list
double suma_iloczynow(std::span<const double> a, std::span<const float> b);  // of equal length

// Where a slice of a list of that length begins or ends. A negative position counts from the end of
// the list: the models learned from frames cut out so, also for words that seem to begin before
// their recording.
std::size_t granica_wycinka(std::int64_t pozycja, std::size_t dlugosc);

// The first values of a Hann window that repeats after `okres`.
std::vector<float> okno_hanna(std::size_t dlugosc, std::size_t okres);

// The modified Bessel function of the first kind and order 0, which shapes the ends of filters.
double bessel_i0(double x);

}  // namespace muravel
