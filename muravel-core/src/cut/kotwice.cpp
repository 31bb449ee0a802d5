/*
 * Collects moments of a recording where an edge can snap, and picks among them. szukaj_kotwic
 * gathers anchors from words, silences and loudness into one list and from the model's probability
 * into another, both in time order. The choosing functions need that order for their binary
 * searches, and rank kinds through the `rodzaje` table. najblizsza_kotwica and pierwszy_w_oknie
 * return pointers into the lists they were given, so those must outlive the result;
 * szczeble_kotwic returns copies.
 */
#include "cut/kotwice.h"

#include <fmt/core.h>

#include <algorithm>
#include <array>

#include "wspolne/liczby.h"

namespace muravel {
namespace {

struct OpisRodzaju {
  std::string_view nazwa;
  std::array<int, 3> rangi;  // by Pierwszenstwo; the lower one is preferred
};
// Indexed by the number of RodzajKotwicy, so the rows must stay in its order, and a new kind needs
// a row at the same place. The columns follow Pierwszenstwo: "onset" has 6 under `rodzajow`, but 0
// under `od_ataku`.
constexpr std::array<OpisRodzaju, 11> rodzaje{{
    {"word", {0, 6, 8}},
    {"wordEnd", {0, 0, 2}},
    {"silence", {1, 0, 1}},
    {"audioSilence", {1, 0, 2}},
    {"audioVeryQuiet", {1, 1, 3}},
    {"audioQuieter", {1, 2, 4}},
    {"audioQuiet", {1, 3, 5}},
    {"audioSound", {1, 4, 6}},
    {"audioLoud", {1, 5, 7}},
    {"model", {2, 7, 9}},
    {"onset", {0, 6, 0}},
}};

int ranga(RodzajKotwicy rodzaj, Pierwszenstwo pierwszenstwo) {
  return rodzaje[static_cast<std::size_t>(rodzaj)].rangi[static_cast<std::size_t>(pierwszenstwo)];
}

void dodaj_kotwice_mowy(const SladyNagrania& slady, std::vector<ZnacznikKotwicy>& kotwice) {
  // The searches below need the words sorted by start, whatever order they come in; sorting
  // pointers leaves the words themselves in place.
  std::vector<const Word*> slowa;
  for (const Word& slowo : slady.slowa) slowa.push_back(&slowo);
  std::ranges::stable_sort(slowa, {}, &Word::start);
  const auto dodaj = [&](RodzajKotwicy rodzaj, double czas, std::string_view co, const Word* slowo,
                         std::string_view bez_slowa) {
    kotwice.push_back(
        {slowo ? fmt::format("{} «{}»", co, slowo->w) : std::string(bez_slowa), czas, rodzaj});
  };

  for (const Word* slowo : slowa) dodaj(RodzajKotwicy::slowo, slowo->start, "początek", slowo, {});
  for (const Silence& cisza : slady.cisze) {
    // A silence from 1.4 to 1.9 between words that start at 1.0 and 2.0 is named after both: the
    // last to start by 1.4 and the first to start from 1.9 on.
    const auto za_ostatnim = std::ranges::upper_bound(slowa, cisza.start, {}, &Word::start);
    const auto nastepne = std::ranges::lower_bound(slowa, cisza.end, {}, &Word::start);
    const Word* ostatnie_slowo = za_ostatnim == slowa.begin() ? nullptr : za_ostatnim[-1];
    const Word* nastepne_slowo = nastepne == slowa.end() ? nullptr : *nastepne;
    // The onset lies 0.06 s before the silence ends, but not before its middle: 1.00 to 2.00 gives
    // 1.94, and 1.00 to 1.08 gives 1.04.
    const double atak = std::max((cisza.start + cisza.end) / 2, cisza.end - 0.06);
    dodaj(RodzajKotwicy::koniec_slowa, cisza.start, "koniec", ostatnie_slowo, "koniec mowy");
    dodaj(RodzajKotwicy::cisza, cisza.end, "przed", nastepne_slowo, "koniec ciszy");
    dodaj(RodzajKotwicy::atak, atak, "atak", nastepne_slowo, "atak mowy");
  }
}

// The level that nine tenths of the sound stay below.
double glosny_poziom(std::span<const float> poziomy) {
  std::vector<float> dodatnie;
  dodatnie.reserve(poziomy.size());
  std::ranges::copy_if(poziomy, std::back_inserter(dodatnie),
                       [](float poziom) { return poziom > 0 && std::isfinite(poziom); });
  if (dodatnie.empty()) return 1;
  // Of 11 levels this is index 9, the second loudest. nth_element puts the right value there
  // without sorting the rest.
  const auto miejsce = dodatnie.begin() +
                       static_cast<std::ptrdiff_t>(static_cast<double>(dodatnie.size() - 1) * 0.9);
  std::ranges::nth_element(dodatnie, miejsce);
  return *miejsce;
}

struct KlasaGlosnosci {
  double do_decybeli;  // against the loud parts of the recording
  RodzajKotwicy rodzaj;
  std::string_view opis;
};
// Limits rise from row to row, which the search in dodaj_kotwice_glosnosci needs, and the infinite
// last one leaves no level without a class.
constexpr std::array<KlasaGlosnosci, 6> klasy{{
    {-30, RodzajKotwicy::dzwiek_cisza, "cisza"},
    {-24, RodzajKotwicy::dzwiek_cichutki, "cichutki dźwięk"},
    {-18, RodzajKotwicy::dzwiek_cichszy, "cichszy dźwięk"},
    {-12, RodzajKotwicy::dzwiek_cichy, "cichy dźwięk"},
    {-6, RodzajKotwicy::dzwiek, "dźwięk"},
    {std::numeric_limits<double>::infinity(), RodzajKotwicy::dzwiek_glosny, "głośny dźwięk"},
}};

void dodaj_kotwice_glosnosci(const SladyNagrania& slady, std::vector<ZnacznikKotwicy>& kotwice) {
  const std::span<const float> poziomy = slady.poziomy;
  const double na_sekunde = slady.poziomow_na_sekunde;
  if (poziomy.size() <= 7 || !(na_sekunde > 0)) return;

  const double odniesienie = std::max(glosny_poziom(poziomy), 1e-6);
  std::array<double, klasy.size()> najglosniej;  // levels, because a logarithm each takes long
  std::ranges::transform(klasy, najglosniej.begin(), [&](const KlasaGlosnosci& klasa) {
    return odniesienie * std::pow(10, klasa.do_decybeli / 20);
  });
  const auto okno = std::max<std::size_t>(najblizsza_calkowita<std::size_t>(0.02 * na_sekunde), 1);
  const auto najkrotszy = std::max<std::size_t>(okno, 2);
  double suma = 0;  // of the window that ends at this level
  // Keeps a running sum, so it has to be called once for each level, in order from 0. Before the
  // window is full, the mean is taken over the levels so far.
  const auto klasa = [&](std::size_t i) {
    suma += poziomy[i];
    if (i >= okno) suma -= poziomy[i - okno];
    const double sredni = suma / static_cast<double>(std::min(i + 1, okno));
    const auto klasa = std::ranges::lower_bound(najglosniej, std::max(1e-6, sredni));
    return klasy.begin() + (klasa - najglosniej.begin());
  };

  std::size_t poczatek = 0;
  auto obecna = klasa(0);
  // Goes one step past the end: klasy.end() differs from each class and so closes the last run.
  for (std::size_t i = 1; i <= poziomy.size(); ++i) {
    const auto nowa = i < poziomy.size() ? klasa(i) : klasy.end();
    if (nowa == obecna) continue;
    // Anchors mark where a run starts: at 100 levels per second, one over levels 30 to 44 gives
    // 0.30 s. Runs that are too short give none, but still separate the runs around them.
    if (i - poczatek >= najkrotszy)
      kotwice.push_back(
          {std::string(obecna->opis), static_cast<double>(poczatek) / na_sekunde, obecna->rodzaj});
    poczatek = i;
    obecna = nowa;
  }
}

struct ProgModelu {
  float prog;
  std::string_view opis;
};
constexpr std::array<ProgModelu, 3> progi_modelu{
    {{0.3F, "model 0.3"}, {0.5F, "model 0.5"}, {0.7F, "model 0.7"}}};

std::vector<ZnacznikKotwicy> kotwice_modelu(const SladyNagrania& slady) {
  std::vector<ZnacznikKotwicy> kotwice;
  const float* const prob = slady.prob.data();
  const auto przechodzi = [prob](std::size_t i, const ProgModelu& p) {
    return (prob[i] >= p.prog) != (prob[i - 1] >= p.prog);
  };
  // Most stretches have no anchor, and counting takes many frames at once.
  constexpr std::size_t naraz = 16;
  for (std::size_t od = 1; od < slady.prob.size(); od += naraz) {
    const std::size_t ku = std::min(od + naraz, slady.prob.size());
    int ile = 0;
    for (std::size_t i = od; i < ku; ++i)
      for (const ProgModelu& prog : progi_modelu) ile += przechodzi(i, prog);
    // Runs only until the counted crossings are found, which also keeps i below `ku`. A jump from
    // 0.2 to 0.8 crosses all three thresholds and gives three anchors at one time.
    for (std::size_t i = od; ile > 0; ++i) {
      for (const ProgModelu& prog : progi_modelu) {
        if (!przechodzi(i, prog)) continue;
        --ile;
        kotwice.push_back({std::string(prog.opis),
                           slady.siatka.czas({static_cast<std::int64_t>(i)}),
                           RodzajKotwicy::model});
      }
    }
  }
  return kotwice;
}

std::span<const ZnacznikKotwicy> w_oknie(std::span<const ZnacznikKotwicy> kotwice, OknoCzasu okno) {
  const auto od = std::ranges::lower_bound(kotwice, okno.poczatek, {}, &ZnacznikKotwicy::czas);
  const auto ku =
      std::ranges::upper_bound(od, kotwice.end(), okno.koniec, {}, &ZnacznikKotwicy::czas);
  return {od, ku};
}

// At most so many seconds away.
std::span<const ZnacznikKotwicy> w_poblizu(std::span<const ZnacznikKotwicy> kotwice, double czas,
                                           double odleglosc) {
  // Both searches need the list in time order; an anchor exactly `odleglosc` away still counts.
  const auto od = std::ranges::partition_point(
      kotwice, [&](const auto& kotwica) { return czas - kotwica.czas > odleglosc; });
  const auto ku = std::partition_point(
      od, kotwice.end(), [&](const auto& kotwica) { return kotwica.czas - czas <= odleglosc; });
  return {od, ku};
}

// The lowest rank wins, then the nearest to `cel`, then the earliest.
template <class Ranga>
const ZnacznikKotwicy* najlepsza(std::span<const ZnacznikKotwicy> kotwice, double cel,
                                 Ranga ranga) {
  const auto wynik = std::ranges::min_element(kotwice, {}, [&](const ZnacznikKotwicy& kotwica) {
    return std::pair{ranga(kotwica.rodzaj), std::abs(kotwica.czas - cel)};
  });
  return wynik == kotwice.end() ? nullptr : &*wynik;
}

}  // namespace

std::string_view nazwa_rodzaju(RodzajKotwicy rodzaj) {
  return rodzaje[static_cast<std::size_t>(rodzaj)].nazwa;
}

ZbiorKotwic szukaj_kotwic(const SladyNagrania& slady) {
  ZbiorKotwic wynik;
  dodaj_kotwice_mowy(slady, wynik.dzwiek);
  dodaj_kotwice_glosnosci(slady, wynik.dzwiek);
  // Stable, so at equal times speech stays before loudness, as they were added.
  std::ranges::stable_sort(wynik.dzwiek, {}, &ZnacznikKotwicy::czas);
  wynik.model = kotwice_modelu(slady);
  return wynik;
}

std::vector<ZnacznikKotwicy> szczeble_kotwic(const ZbiorKotwic& kotwice, double czas,
                                             OknoCzasu okno, std::size_t ile) {
  // The model's anchors fill what the others leave empty, at wide steps.
  const auto dzwiek = w_oknie(kotwice.dzwiek, okno);
  std::vector<ZnacznikKotwicy> wszystkie(dzwiek.begin(), dzwiek.end());
  std::optional<double> ostatnia;
  for (const ZnacznikKotwicy& kotwica : w_oknie(kotwice.model, okno)) {
    if (!w_poblizu(dzwiek, kotwica.czas, 0.12).empty()) continue;
    // Measured from the last one taken: of 1.0, 1.2 and 1.3, the one at 1.2 is left out.
    if (ostatnia && kotwica.czas - *ostatnia < 0.25) continue;
    ostatnia = kotwica.czas;
    wszystkie.push_back(kotwica);
  }
  std::ranges::stable_sort(wszystkie, {}, &ZnacznikKotwicy::czas);

  const auto waga = [](const ZnacznikKotwicy& kotwica) {
    return std::pair{ranga(kotwica.rodzaj, Pierwszenstwo::grup),
                     ranga(kotwica.rodzaj, Pierwszenstwo::rodzajow)};
  };
  std::vector<ZnacznikKotwicy> szczeble;
  for (ZnacznikKotwicy& kotwica : wszystkie) {
    // A crowding anchor replaces the rung only when it ranks better: a word start 0.04 s after a
    // loud sound takes its place, but one after a word end doesn't. The rung then moves later, so
    // it stays at least 0.06 s from the one before.
    if (szczeble.empty() || kotwica.czas - szczeble.back().czas >= 0.06)
      szczeble.push_back(std::move(kotwica));
    else if (waga(kotwica) < waga(szczeble.back()))
      szczeble.back() = std::move(kotwica);
  }

  // Those at the point itself lead nowhere.
  const auto za = std::ranges::lower_bound(szczeble, czas - 0.02, {}, &ZnacznikKotwicy::czas);
  const auto od = std::ranges::upper_bound(szczeble, czas + 0.02, {}, &ZnacznikKotwicy::czas);
  const std::span przed(szczeble.begin(), za), po(od, szczeble.end());
  // The nearest ones before the point are at the end of `przed`: with 2 wanted, rungs at 1, 2 and
  // 3 s before a point at 3.5 s give 2 and 3.
  std::vector<ZnacznikKotwicy> wynik(przed.end() - std::min(ile, przed.size()), przed.end());
  wynik.insert(wynik.end(), po.begin(), po.begin() + std::min(ile, po.size()));
  return wynik;
}

Pierwszenstwo pierwszenstwo(bool wg_rodzaju, std::optional<std::uint8_t> strona) {
  if (!wg_rodzaju) return Pierwszenstwo::grup;
  // An empty `strona` isn't equal to 0 and so gives `rodzajow`.
  return strona == 0 ? Pierwszenstwo::od_ataku : Pierwszenstwo::rodzajow;
}

const ZnacznikKotwicy* najblizsza_kotwica(const ZbiorKotwic& kotwice, double czas, double odleglosc,
                                          Pierwszenstwo pierwszenstwo) {
  const auto jej_ranga = [&](RodzajKotwicy rodzaj) { return ranga(rodzaj, pierwszenstwo); };
  // Rank comes before distance: under `rodzajow`, a word end 0.09 s away beats a loud sound 0.01 s
  // away.
  const auto* kotwica = najlepsza(w_poblizu(kotwice.dzwiek, czas, odleglosc), czas, jej_ranga);
  return kotwica ? kotwica : najlepsza(w_poblizu(kotwice.model, czas, odleglosc), czas, jej_ranga);
}

const ZnacznikKotwicy* pierwszy_w_oknie(std::span<const ZnacznikKotwicy> kotwice, OknoCzasu okno,
                                        double cel) {
  // Larger than each rank in the table, so a word start or onset wins only where there is nothing
  // else; the last line then turns it into null.
  constexpr int nigdy = std::numeric_limits<int>::max();
  const auto jej_ranga = [](RodzajKotwicy rodzaj) {
    const bool cicha = rodzaj != RodzajKotwicy::slowo && rodzaj != RodzajKotwicy::atak;
    return cicha ? ranga(rodzaj, Pierwszenstwo::rodzajow) : nigdy;
  };
  const auto* kotwica = najlepsza(w_oknie(kotwice, okno), cel, jej_ranga);
  return kotwica && jej_ranga(kotwica->rodzaj) != nigdy ? kotwica : nullptr;
}

}  // namespace muravel
