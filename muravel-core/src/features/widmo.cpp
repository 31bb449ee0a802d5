#include "features/widmo.h"

#include <array>
#include <cmath>
#include <numbers>

#include "support/tablica.h"

namespace muravel {
namespace {

using OknoHanna = std::array<float, dlugosc_ramki>;

OknoHanna okno_hanna() {
  OknoHanna okno;
  for (std::size_t i = 0; i < okno.size(); ++i)
    okno[i] = 0.5 - 0.5 * std::cos(2 * std::numbers::pi * i / (okno.size() - 1));
  return okno;
}

}  // namespace

Macierz<double> ramki_z_oknem(const Ramki& ramki, std::size_t pierwsza, std::size_t ile) {
  static const OknoHanna okno = okno_hanna();
  Macierz<double> wynik(ile, dlugosc_ramki);
  for (std::size_t i = 0; i < ile; ++i) {
    const float* probka = ramki.probki.data() + (pierwsza + i) * ramki.hop;
    double* wiersz = wynik.wiersz(i).data();
    // A damaged sample counts as silence: it would spoil every later frame through the means.
    for (std::size_t j = 0; j < dlugosc_ramki; ++j)
      wiersz[j] = std::isfinite(probka[j]) ? probka[j] * okno[j] : 0;
  }
  return wynik;
}

BazaDft baza_dft(std::size_t dlugosc, std::size_t rozmiar) {
  const std::size_t polowa = dlugosc / 2, prazkow = rozmiar / 2 + 1;
  BazaDft baza{{polowa, prazkow}, {polowa, prazkow}};
  for (std::size_t t = 0; t < polowa; ++t)
    for (std::size_t k = 0; k < prazkow; ++k) {
      const double kat = k * 2 * std::numbers::pi * (t + 0.5) / rozmiar;
      baza.cosinusy.wiersz(t)[k] = std::cos(kat);
      baza.sinusy.wiersz(t)[k] = std::sin(kat);
    }
  return baza;
}

Macierz<double> widmo_mocy(const BazaDft& baza, const Macierz<double>& ramki) {
  const std::size_t polowa = ramki.kolumn / 2;
  Macierz<double> parzyste(ramki.wierszy, polowa), nieparzyste(ramki.wierszy, polowa);
  for (std::size_t i = 0; i < ramki.wierszy; ++i) {
    const auto przed = tablica(ramki.wiersz(i).first(polowa)).reverse();
    const auto po = tablica(ramki.wiersz(i).last(polowa));
    tablica(parzyste.wiersz(i)) = po + przed;
    tablica(nieparzyste.wiersz(i)) = po - przed;
  }
  Macierz<double> moc = iloczyn_macierzy(parzyste, baza.cosinusy);
  const Macierz<double> urojone = iloczyn_macierzy(nieparzyste, baza.sinusy);
  tablica(moc.dane) = tablica(moc.dane).square() + tablica(urojone.dane).square();
  return moc;
}

}  // namespace muravel
