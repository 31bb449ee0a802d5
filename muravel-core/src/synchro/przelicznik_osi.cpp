/*
 * Presents recordings on another timeline through two sources that compute their sound as it is
 * read. NaOsi turns a timeline frame into a place in the recording by a start and a step fixed at
 * construction, then copies whole samples or interpolates with a table of filters, and silences
 * what lies outside the agreeing range. BezDziur takes two sources already on one timeline and
 * blends the second into the holes of the first, with a gain measured once at construction.
 */
#include "synchro/przelicznik_osi.h"

#include <Eigen/Core>
#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <numbers>

#include "wspolne/liczby.h"
#include "wspolne/pokrycie.h"

namespace muravel {
namespace {

constexpr std::int64_t wspolczynnikow = 32;
constexpr std::int64_t przed = 15;  // samples that the taps meet before the one they are for
constexpr std::int64_t faz = 2048;
constexpr double bez_konca = std::numeric_limits<double>::infinity();

// A windowed low-pass filter, once for every fraction of a sample.
Macierz<float> filtr(double krok) {
  constexpr double ksztalt = 8.6, ramie = wspolczynnikow / 2;
  // A step above 1 lowers the cutoff, or frequencies that the timeline's rate can't hold would
  // fold back. From 48000 to 16000 Hz the step is 3 and the cutoff 0.92 / 3 of the recording's own
  // limit.
  const double granica = std::min(1 / krok, 1.0) * 0.92;
  Macierz<float> fazy(faz, wspolczynnikow);
  for (std::int64_t i = 0; i < faz; ++i) {
    std::array<double, wspolczynnikow> waga{};
    double suma = 0;
    for (std::int64_t j = 0; j < wspolczynnikow; ++j) {
      const double x = double(j - przed) - double(i) / faz;
      if (std::abs(x) >= ramie) continue;
      const double kat = std::numbers::pi * granica * x, brzeg = x / ramie;
      waga[j] = (std::abs(kat) < 1e-12 ? 1 : std::sin(kat) / kat) * granica *
                bessel_i0(ksztalt * std::sqrt(1 - brzeg * brzeg));
      suma += waga[j];
    }
    // Each row sums to 1, so a steady level comes out the same at every fraction of a sample.
    std::ranges::transform(waga, fazy.wiersz(i).begin(), [&](double w) { return w / suma; });
  }
  return fazy;
}

float splot(const float* probki, const float* wagi) {
  using Odcinek = Eigen::Map<const Eigen::Array<float, wspolczynnikow, 1>>;
  return (Odcinek(probki) * Odcinek(wagi)).sum();
}

// How loud the speech in a stretch is: the loudness that a tenth of it exceeds.
float glosnosc(ZrodloDzwieku& dzwiek, const ZakresProbek& zakres) {
  const std::int64_t blok = std::max(dzwiek.czestotliwosc() / 20, 1U);
  std::vector<float> bloki;
  // A remainder shorter than a block is left out. Roots of mean squares are amplitudes, so their
  // ratio can serve as a gain.
  for (Probka od = zakres.poczatek; od + blok <= zakres.koniec; od = od + blok)
    bloki.push_back(std::sqrt(srednia_kwadratow(do_mono(dzwiek.czytaj(od.nr, blok)))));
  return kwantyl(std::span<const float>(bloki), 0.9);
}

}  // namespace

NaOsi::NaOsi(std::unique_ptr<ZrodloDzwieku> nagranie, const MapaCzasu& mapa,
             std::uint32_t czestotliwosc, std::int64_t ramek)
    : nagranie_(std::move(nagranie)),
      czestotliwosc_(czestotliwosc),
      ramek_(ramek),
      zgodne_(zakres_na_osi(bez_konca, {.zgodne = mapa.zgodne}, czestotliwosc, ramek)),
      poczatek_(mapa.wlasny(0) * nagranie_->czestotliwosc()),
      krok_(nagranie_->czestotliwosc() / (czestotliwosc * mapa.s)) {
  const double cale = polowa_od_zera(poczatek_);
  // Both the step and the start must be whole. A step off by 1e-12 shifts a billion frames by a
  // thousandth of a sample. The filter left empty tells przelicz to copy.
  if (std::abs(krok_ - 1) < 1e-12 && std::abs(poczatek_ - cale) < 1e-6)
    poczatek_ = cale;
  else
    filtr_ = filtr(krok_);
}

Kanaly NaOsi::czytaj(std::int64_t od, std::int64_t ile) {
  const Odcinek odcinek = istniejacy(od, ile);
  if (odcinek.ile == 0) return Kanaly(kanalow());
  Kanaly wynik = przelicz(odcinek.od, odcinek.ile);
  // Turns a timeline frame into an index of this read. For a read from 100 to 200 and agreement
  // from 130 on, the first 30 samples become silent.
  const auto w_odcinku = [&](std::int64_t ramka) {
    return std::clamp<std::int64_t>(ramka - odcinek.od, 0, odcinek.ile);
  };
  for (std::vector<float>& kanal : wynik) {
    std::fill(kanal.begin(), kanal.begin() + w_odcinku(zgodne_.poczatek.nr), 0.0F);
    std::fill(kanal.begin() + w_odcinku(zgodne_.koniec.nr), kanal.end(), 0.0F);
  }
  return wynik;
}

Kanaly NaOsi::przelicz(std::int64_t od, std::int64_t ile) {
  // Reckoned from the frame number, not summed up step by step, so rounding doesn't build up over
  // a long timeline.
  const auto w_nagraniu = [&](std::int64_t ramka) { return poczatek_ + double(ramka) * krok_; };
  const auto pierwsza = nasycona<std::int64_t>(std::floor(w_nagraniu(od)));
  if (filtr_.dane.empty()) return z_cisza_dokola(*nagranie_, pierwsza, ile);

  const auto ostatnia = nasycona<std::int64_t>(std::floor(w_nagraniu(od + ile - 1)));
  Kanaly wynik(kanalow(), std::vector<float>(ile));
  if (pierwsza - przed >= nagranie_->ramek() || ostatnia + wspolczynnikow - przed <= 0)
    return wynik;  // a short recording on a long timeline
  // From 15 samples before the first place to 16 after the last: even a single frame needs all 32,
  // as splot checks no bounds.
  const Kanaly probki =
      z_cisza_dokola(*nagranie_, pierwsza - przed, ostatnia - pierwsza + wspolczynnikow);
  for (std::int64_t i = 0; i < ile; ++i) {
    const double miejsce = w_nagraniu(od + i), cale = std::floor(miejsce);
    const auto faza = std::min(static_cast<std::int64_t>((miejsce - cale) * faz), faz - 1);
    // Place 1000.25 with pierwsza at 990 gives row 512 and offset 10. Since the buffer begins 15
    // samples early, tap 15 meets sample 1000.
    const std::int64_t od_probki = static_cast<std::int64_t>(cale) - pierwsza;
    for (std::size_t k = 0; k < wynik.size(); ++k)
      wynik[k][i] = splot(probki[k].data() + od_probki, filtr_.wiersz(faza).data());
  }
  return wynik;
}

BezDziur::BezDziur(std::unique_ptr<ZrodloDzwieku> nagranie,
                   std::unique_ptr<ZrodloDzwieku> odniesienie, const ZakresProbek& pokryte,
                   std::vector<ZakresProbek> pokryte_obok)
    : nagranie_(std::move(nagranie)),
      odniesienie_(std::move(odniesienie)),
      koniec_{std::min(nagranie_->ramek(), odniesienie_->ramek())} {
  pokryte_obok.push_back(pokryte);
  dziury_ = Pokrycie(std::move(pokryte_obok)).braki({{0}, koniec_});

  const ZakresProbek wspolne{pokryte.poczatek, std::min(pokryte.koniec, koniec_)};
  // Without holes, or with at most a second in common, the gain stays 1 and the slow reading is
  // spared.
  if (!sa_dziury() || wspolne.dlugosc() <= czestotliwosc()) return;
  const float nagrania = glosnosc(*nagranie_, wspolne);
  const float odniesienia = glosnosc(*odniesienie_, wspolne);
  if (nagrania > 0 && odniesienia > 0) wzmocnienie_ = std::min(nagrania / odniesienia, 1000.0F);
}

// Grows over the first 20 ms beside a recording.
float BezDziur::udzial_odniesienia(Probka ramka, const ZakresProbek& dziura) const {
  const std::int64_t przejscie = czestotliwosc() / 50;
  std::int64_t odleglosc = przejscie;
  // Only an edge with a recording beside it fades. At 48000 Hz the fade takes 960 frames, from
  // 1/960 on. In a hole of 100 frames between recordings the share peaks at 50/960.
  if (dziura.poczatek > Probka{0}) odleglosc = std::min(odleglosc, ramka - dziura.poczatek + 1);
  if (dziura.koniec < koniec_) odleglosc = std::min(odleglosc, dziura.koniec - ramka);
  return odleglosc < przejscie ? float(odleglosc) / float(przejscie) : 1;
}

Kanaly BezDziur::czytaj(std::int64_t od, std::int64_t ile) {
  Kanaly wynik = nagranie_->czytaj(od, ile);
  const Odcinek odcinek = istniejacy(od, ile);
  const Probka poczatek{odcinek.od}, koniec = poczatek + odcinek.ile;
  for (const ZakresProbek& dziura : dziury_) {
    const ZakresProbek tu{std::max(dziura.poczatek, poczatek), std::min(dziura.koniec, koniec)};
    if (tu.pusty()) continue;
    const Kanaly obok = odniesienie_->czytaj(tu.poczatek.nr, tu.dlugosc());
    for (std::int64_t i = 0; i < tu.dlugosc(); ++i) {
      // Measured against the whole hole, not the part in this read, so the fade doesn't depend on
      // how reads are split.
      const float udzial = udzial_odniesienia(tu.poczatek + i, dziura);
      for (std::size_t k = 0; k < wynik.size(); ++k) {
        float& probka = wynik[k][tu.poczatek - poczatek + i];
        // The reference's last channel serves any further ones of the recording, so a mono
        // reference fills both sides of a stereo one.
        probka =
            obok[std::min(k, obok.size() - 1)][i] * wzmocnienie_ * udzial + (1 - udzial) * probka;
      }
    }
  }
  return wynik;
}

}  // namespace muravel
