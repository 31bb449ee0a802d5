#include "features/glos.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "support/rownolegle.h"
#include "support/tablica.h"

namespace muravel {
namespace {

constexpr std::size_t rozmiar_dft = 1024;  // long enough that an autocorrelation doesn't wrap
constexpr std::size_t prazkow = rozmiar_dft / 2 + 1;
// Periods of a voice in samples: 400 Hz down to 70.5 Hz.
constexpr std::size_t najkrotszy_okres = 40, najdluzszy_okres = 227;

enum Kolumna { dzwiecznosc, plaskosc, przejscia, cwiartki, wysokosc = 7, druga };

// From powers to the autocorrelation at lag 0 (first column) and at the periods of a voice.
Macierz<double> baza_autokorelacji() {
  Macierz<double> baza(prazkow, 1 + najdluzszy_okres - najkrotszy_okres + 1);
  for (std::size_t k = 0; k < prazkow; ++k) {
    const double waga = k == 0 || k == prazkow - 1 ? 1.0 : 2.0;
    for (std::size_t i = 0; i < baza.kolumn; ++i) {
      const std::size_t opoznienie = i == 0 ? 0 : najkrotszy_okres + i - 1;
      const double kat = opoznienie * (k * 2 * std::numbers::pi / rozmiar_dft);
      baza.wiersz(k)[i] = waga * std::cos(kat) / rozmiar_dft;
    }
  }
  return baza;
}

void odejmij_srednie(Macierz<double>& ramki) {
  for (std::size_t i = 0; i < ramki.wierszy; ++i) {
    auto ramka = tablica(ramki.wiersz(i));
    ramka -= ramka.mean();
  }
}

// 1 for noise, near 0 for a tone.
double plaskosc_widma(std::span<const double> widmo) {
  const auto moc = tablica(widmo.first(prazkow - 1)).max(1e-12);
  return std::exp(moc.log().mean()) / moc.mean();
}

double przejscia_przez_zero(std::span<const double> ramka) {
  const auto znak = [](double x) { return (x > 0) - (x < 0); };
  double ile = 0;
  for (std::size_t i = 1; i < ramka.size(); ++i) ile += znak(ramka[i]) != znak(ramka[i - 1]);
  return ile / (ramka.size() - 1);
}

// Each quarter's loudness beside the whole frame's, from -1 to 1.
void energie_cwiartek(std::span<const double> ramka, std::span<float> wynik) {
  Eigen::Array4d energie;
  for (std::size_t i = 0; i < 4; ++i)
    energie[i] = tablica(ramka.subspan(i * dlugosc_ramki / 4, dlugosc_ramki / 4)).square().mean();
  const double srednia = std::log(std::max(energie.mean(), 1e-12));
  for (std::size_t i = 0; i < 4; ++i)
    wynik[i] = std::clamp(std::log(std::max(energie[i], 1e-12)) - srednia, -6.0, 6.0) / 6;
}

// Until the recording's mean pitch is known, the pitch columns hold octaves above 100 Hz and the
// voicing as measured.
void zmierz(std::span<const double> ramka, std::span<const double> widmo,
            std::span<const double> autokorelacja, std::span<float> wynik) {
  const auto okresy = autokorelacja.subspan(1);
  const auto najlepszy = std::max_element(okresy.begin(), okresy.end());
  const auto okres = najkrotszy_okres + static_cast<std::size_t>(najlepszy - okresy.begin());
  const double glos = *najlepszy / std::max(autokorelacja[0], 1e-10);

  wynik[dzwiecznosc] = std::clamp(glos, 0.0, 1.0);
  wynik[plaskosc] = std::clamp(plaskosc_widma(widmo), 0.0, 1.0);
  wynik[przejscia] = przejscia_przez_zero(ramka);
  energie_cwiartek(ramka, wynik.subspan(cwiartki, 4));
  wynik[wysokosc] = std::log2(16000.0 / okres / 100);
  wynik[druga] = glos;
}

// Puts each frame's pitch beside the mean of the voice around it, and weighs both pitch columns by
// the voicing.
void odnies_wysokosc(Macierz<float>& miary, WysokoscGlosu druga_wysokosc) {
  constexpr std::size_t zasieg = 250;  // frames on either side
  const std::size_t ramek = miary.wierszy;
  const auto waga = [&](std::size_t i) {
    const double glos = std::clamp(double{miary.wiersz(i)[druga]}, 0.0, 1.0);
    return glos * glos;
  };

  std::vector<double> wagi(ramek + 1), wysokosci(ramek + 1);  // sums of all frames before
  for (std::size_t i = 0; i < ramek; ++i) {
    wagi[i + 1] = wagi[i] + waga(i);
    wysokosci[i + 1] = wysokosci[i] + miary.wiersz(i)[wysokosc] * waga(i);
  }
  for (std::size_t i = 0; i < ramek; ++i) {
    const std::size_t od = i - std::min(i, zasieg), koniec = std::min(ramek, i + zasieg + 1);
    const double ile = koniec - od;
    const double srednia =
        (wysokosci[koniec] - wysokosci[od]) / ile / std::max((wagi[koniec] - wagi[od]) / ile, 1e-6);
    const auto wiersz = miary.wiersz(i);
    const double w = waga(i), bezwzgledna = wiersz[wysokosc];
    const double wzgledna = std::clamp(bezwzgledna - srednia, -1.0, 1.0) * w;
    const double wybrana = druga_wysokosc == WysokoscGlosu::wzgledna ? wzgledna : bezwzgledna;
    wiersz[wysokosc] = wzgledna;
    wiersz[druga] = std::clamp(wybrana / 2, -1.0, 1.0) * w;
  }
}

}  // namespace

Macierz<float> cechy_dodatkowe(const Ramki& ramki, WysokoscGlosu druga_wysokosc) {
  const BazaDft baza = baza_dft(dlugosc_ramki, rozmiar_dft);
  const Macierz<double> autokorelacja = baza_autokorelacji();

  Macierz<float> miary(ramki.ile(), miar_glosu);
  kawalkami(miary.wierszy, 128, [&](std::size_t pierwsza, std::size_t ile) {
    Macierz<double> dzwiek = ramki_z_oknem(ramki, pierwsza, ile);
    odejmij_srednie(dzwiek);
    const Macierz<double> widma = widmo_mocy(baza, dzwiek);
    const Macierz<double> autokorelacje = iloczyn_macierzy(widma, autokorelacja);
    for (std::size_t i = 0; i < ile; ++i)
      zmierz(dzwiek.wiersz(i), widma.wiersz(i), autokorelacje.wiersz(i),
             miary.wiersz(pierwsza + i));
  });
  odnies_wysokosc(miary, druga_wysokosc);
  return miary;
}

}  // namespace muravel
