/*
 * Scores the utterances of a recording with two networks, one after the other. The first reduces
 * each encoder state to 64 numbers; from these, the sound features and the timing, a row is built
 * for each utterance that is long enough, and the second network reads all rows together. Its
 * answers go back to the places of their utterances. polacz_ranking adds such a ranking to an
 * acoustic one after scaling both.
 */
#include "freeroam/glowica.h"

#include <algorithm>
#include <cmath>

#include "wspolne/liczby.h"

namespace muravel {
namespace {

constexpr std::size_t rzutow = 64;
constexpr double sekund_stanu = 0.08;  // of one encoder state

Macierz<float> rzut_pca(const Sesja& sesja, const Macierz<float>& stany) {
  const Tensor enc(stany.dane, {std::int64_t(stany.wierszy), std::int64_t(stany.kolumn)});
  const WyjsciaModelu wyjscia = sesja.uruchom({{"enc", enc}}, {"enc64"});
  Macierz<float> rzut(stany.wierszy, rzutow);
  std::ranges::copy(wyjscia.pierwsze_f32("enc64", rzut.dane.size()), rzut.dane.begin());
  return rzut;
}

// Of every column, over the rows [od, ku).
struct Statystyki {
  std::vector<double> srednie, odchylenia;
};

// The range must not be empty, since the sums are divided by its length.
Statystyki statystyki(const Wiersze& wiersze, std::size_t od, std::size_t ku) {
  std::vector<double> sumy(wiersze.kolumn), kwadraty(wiersze.kolumn);
  const std::span<const float> liczby = wiersze.czytaj(od, ku);
  for (std::size_t i = 0; i < liczby.size(); i += sumy.size()) {
    for (std::size_t k = 0; k < sumy.size(); ++k) {
      const double x = liczby[i + k];
      sumy[k] += x;
      kwadraty[k] += x * x;
    }
  }
  const double ile = double(ku - od);
  Statystyki wynik;
  for (std::size_t k = 0; k < sumy.size(); ++k) {
    const double srednia = sumy[k] / ile;
    wynik.srednie.push_back(srednia);
    // Rounding can bring the variance of a constant column slightly below zero, and the root of
    // that would be NaN.
    wynik.odchylenia.push_back(std::sqrt(std::max(0.0, kwadraty[k] / ile - srednia * srednia)));
  }
  return wynik;
}

// What the head is told: a row for every utterance that is long enough.
struct WierszeGlowicy {
  std::vector<std::size_t> wypowiedzi;
  std::vector<float> wartosci;
};

WierszeGlowicy wiersze_glowicy(SiatkaRamek siatka, const Wiersze& cechy, const Macierz<float>& rzut,
                               std::span<const Utterance> wypowiedzi) {
  struct Ramki {
    std::uint64_t od, ku;
  };
  const double krok = siatka.sekund_na_ramke();
  // Kept for every utterance, also for those dropped below, so that pauses are still measured to
  // the true neighbours.
  std::vector<Ramki> ramki;
  for (const Utterance& w : wypowiedzi)
    ramki.push_back(
        {nasycona<std::uint64_t>(w.start / krok),
         std::min<std::uint64_t>(cechy.wierszy, nasycona<std::uint64_t>(w.end / krok))});

  // Before the utterance k; nine seconds at both ends of the recording.
  const auto przerwa = [&](std::size_t k) {
    const bool skraj = k == 0 || k == ramki.size();
    const double sekund =
        skraj ? 9 : std::max(0.0, (double(ramki[k].od) - double(ramki[k - 1].ku)) * krok);
    // No pause gives 0, one second 0.30, and nine seconds log(10) / 2.3 = 1.001, cut to 1; so the
    // ends of the recording count as the longest pause.
    return std::clamp(std::log(1 + sekund) / 2.3, 0.0, 1.0);
  };

  WierszeGlowicy wynik;
  const auto dodaj = [&](double x) { wynik.wartosci.push_back(float(x)); };
  for (std::size_t k = 0; k < ramki.size(); ++k) {
    const auto [od, ku] = ramki[k];
    // The order of the tests matters: with `ku` below `od` the unsigned difference would wrap
    // around. That happens when an utterance starts after the last row of features, as only its
    // end is capped.
    if (ku < od || ku - od < std::uint64_t(siatka.ile_ramek(0.05))) continue;
    wynik.wypowiedzi.push_back(k);

    const double start = double(od) * krok, koniec = double(ku) * krok;
    // From 1.0 s to 1.3 s these are the states 12 to 16: 12.5 is rounded down and 16.25 up. Where
    // the states end sooner, the last one is taken, so that there is at least one row to average.
    const std::size_t stan = std::min(std::size_t(start / sekund_stanu), rzut.wierszy - 1);
    const std::size_t za_stanem =
        std::clamp(std::size_t(std::ceil(koniec / sekund_stanu)), stan + 1, rzut.wierszy);
    const std::vector<double> brzmienie = statystyki(cechy, od, ku).srednie;
    const Statystyki stany = statystyki(rzut, stan, za_stanem);

    // The network knows the columns by their place alone, so this order is fixed: the feature
    // means, 64 means, 64 deviations and six single numbers. The last two repeat the first two
    // features, which `cechy` must therefore have.
    std::ranges::for_each(brzmienie, dodaj);
    std::ranges::for_each(stany.srednie, dodaj);
    std::ranges::for_each(stany.odchylenia, dodaj);
    dodaj(std::log(1 + (koniec - start)) / 3);
    dodaj(przerwa(k));
    dodaj(przerwa(k + 1));
    dodaj(start / std::max(double(cechy.wierszy) * krok, 1.0));
    dodaj(brzmienie[0]);
    dodaj(brzmienie[1]);
  }
  return wynik;
}

// Brings the numbers to mean 0 and deviation 1.
struct Skala {
  double srednia = 0, odchylenie = 0;

  // 1, 2 and 3 have mean 2 and deviation 0.816, so 3 becomes 1.22. Of no numbers at all both
  // fields are NaN.
  explicit Skala(std::span<const double> liczby) {
    const double ile = double(liczby.size());
    for (const double x : liczby) srednia += x;
    srednia /= ile;
    for (const double x : liczby) odchylenie += (x - srednia) * (x - srednia);
    odchylenie = std::sqrt(odchylenie / ile);
  }
  // The small term keeps equal numbers at 0 instead of dividing zero by zero.
  double operator()(double x) const { return (x - srednia) / (odchylenie + 1e-6); }
};

}  // namespace

GlowicaFreeroam wczytaj_glowice_freeroam(const std::filesystem::path& modele,
                                         Urzadzenie urzadzenie) {
  return {.rzut = zbuduj_sesje(modele / "onnx/frhead_pca.onnx", urzadzenie),
          .ocena = zbuduj_sesje(modele / "onnx/frhead.onnx", urzadzenie)};
}

WynikGlowicy uruchom_glowice_freeroam(const GlowicaFreeroam& glowica, SiatkaRamek siatka,
                                      const Wiersze& cechy, const Macierz<float>& stany,
                                      std::span<const Utterance> wypowiedzi) {
  WynikGlowicy wynik;
  wynik.ranking.resize(wypowiedzi.size());
  wynik.p_zostaje.resize(wypowiedzi.size());
  // Without states the number of the last row would wrap around in wiersze_glowicy.
  if (stany.wierszy == 0 || wypowiedzi.empty()) return wynik;

  const WierszeGlowicy wiersze =
      wiersze_glowicy(siatka, cechy, rzut_pca(glowica.rzut, stany), wypowiedzi);
  const std::size_t ile = wiersze.wypowiedzi.size();
  if (ile == 0) return wynik;

  const Tensor x(wiersze.wartosci,
                 {1, std::int64_t(ile), std::int64_t(wiersze.wartosci.size() / ile)});
  const WyjsciaModelu wyjscia = glowica.ocena.uruchom({{"x", x}}, {"ranking", "p_zostaje"});
  const auto przepisz = [&](std::string_view nazwa, std::vector<std::optional<double>>& dokad) {
    const std::span<const float> wartosci = wyjscia.pierwsze_f32(nazwa, ile);
    sprawdz_skonczone(nazwa, wartosci);
    // If only the utterances 0 and 2 were long enough, row 1 goes to place 2.
    for (std::size_t i = 0; i < ile; ++i) dokad[wiersze.wypowiedzi[i]] = wartosci[i];
  };
  przepisz("ranking", wynik.ranking);
  przepisz("p_zostaje", wynik.p_zostaje);
  return wynik;
}

std::vector<double> polacz_ranking(std::span<const double> akustyczny,
                                   std::span<const std::optional<double>> glowicy) {
  std::vector<double> obecne;
  for (const auto& ocena : glowicy)
    if (ocena) obecne.push_back(*ocena);
  const Skala akustyczna(akustyczny), glowicowa(obecne);

  std::vector<double> ranking;
  for (std::size_t i = 0; i < akustyczny.size(); ++i) {
    // Two scores or fewer say nothing about the rest.
    const bool liczy_sie = obecne.size() > 2 && glowicy[i];
    // An utterance without a head score gets 0, which on this scale is the head's average, so it
    // neither gains nor loses.
    ranking.push_back(akustyczna(akustyczny[i]) + (liczy_sie ? glowicowa(*glowicy[i]) : 0));
  }
  return ranking;
}

}  // namespace muravel
