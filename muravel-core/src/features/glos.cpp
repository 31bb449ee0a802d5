#include "features/glos.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "support/rownolegle.h"
#include "support/tablica.h"

namespace muravel {
namespace {

constexpr std::size_t rozmiar_dft = 1024;  // long enough that an autocorrelation doesn't wrap
constexpr std::size_t prazkow = rozmiar_dft / 2 + 1;
// Periods of a voice in samples: 400 Hz down to 70.5 Hz.
constexpr std::size_t najkrotszy_okres = 40, najdluzszy_okres = 227;

enum Kolumna { dzwiecznosc, plaskosc, przejscia, cwiartki, wysokosc = 7, druga };

// 1 for noise, near 0 for a tone.
double plaskosc_widma(std::span<const double> widmo) {
  const auto moc = tablica(widmo.first(prazkow - 1)).max(1e-12);
  // A logarithm costs more than eight products.
  constexpr std::size_t grup = 64;
  Eigen::Array<double, grup, 1> iloczyny = Eigen::Array<double, grup, 1>::Ones();
  for (std::size_t i = 0; i < widmo.size() - 1; i += grup) iloczyny *= moc.segment<grup>(i);
  return std::exp(iloczyny.log().sum() / moc.size()) / moc.mean();
}

double przejscia_przez_zero(std::span<const double> ramka) {
  const auto znak = [](double x) { return std::int64_t{x > 0} - std::int64_t{x < 0}; };
  std::int64_t ile = 0;
  for (std::size_t i = 1; i < ramka.size(); ++i) ile += znak(ramka[i]) != znak(ramka[i - 1]);
  return double(ile) / double(ramka.size() - 1);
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
  const auto najlepszy = std::max_element(autokorelacja.begin() + najkrotszy_okres,
                                          autokorelacja.begin() + najdluzszy_okres + 1);
  const auto okres = najlepszy - autokorelacja.begin();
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

Macierz<float> cechy_dodatkowe(const Ramki& ramki, WysokoscGlosu druga_wysokosc,
                               const PostepPracy& postep) {
  Macierz<float> miary(ramki.ile(), miar_glosu);
  const auto zmierz_ramki = [&](std::size_t pierwsza, std::size_t ile) {
    const auto& transformata = DokladnaTransformata::rozmiaru(rozmiar_dft);
    std::vector<double> probki(rozmiar_dft);
    DokladneWidmo widmo(prazkow);
    std::array<double, dlugosc_ramki> dzwiek;
    std::array<double, prazkow> moce;
    for (std::size_t i = pierwsza; i < pierwsza + ile; ++i) {
      wytnij_ramke(ramki, i, dzwiek);
      tablica(dzwiek) -= tablica(dzwiek).mean();
      transformata.w_przod(dzwiek, probki, widmo);
      tablica(moce) = tablica(widmo).abs2();

      // The powers of a sound are the spectrum of its autocorrelation.
      tablica(widmo) = tablica(moce) / double(rozmiar_dft);
      transformata.w_tyl(widmo, probki);
      zmierz(dzwiek, moce, probki, miary.wiersz(i));
    }
  };
  kawalkami(miary.wierszy, 1024, zmierz_ramki, postep);
  odnies_wysokosc(miary, druga_wysokosc);
  return miary;
}

}  // namespace muravel
