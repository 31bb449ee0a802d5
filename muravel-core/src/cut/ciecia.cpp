/*
 * Turns the model's probability per frame into the sample ranges of a recording that stay, and
 * rates the cuts between them. policz_ciecia thresholds the probabilities into a mask, clears
 * whole utterances in it, by ranking or by repeated takes, and only then converts the remaining
 * runs to samples. lista_ciec takes such ranges and scores each cut with pewnosc_styku.
 * budzet_z_glowicy and ciecia_freeroam use the same kind of mask to prepare a budget and shorter
 * utterances for the ranking.
 */
#include "cut/ciecia.h"

#include <algorithm>
#include <numeric>

#include "support/liczenie.h"
#include "wspolne/liczby.h"

namespace muravel {
namespace {

// What a list of one value per frame says about an utterance.
template <class T>
std::span<T> ramki(std::span<T> wartosci, const Utterance& wypowiedz, SiatkaRamek siatka) {
  const ZakresRamek zakres = siatka.zakres(wypowiedz.start, wypowiedz.end, wartosci.size());
  return wartosci.subspan(zakres.poczatek.nr, zakres.dlugosc());
}

std::ptrdiff_t zachowanych(std::span<const std::uint8_t> maska) {
  return std::count(maska.begin(), maska.end(), 1);
}

void usun(std::span<std::uint8_t> maska) { std::fill(maska.begin(), maska.end(), 0); }

// The weakest utterances go whole.
void tnij_rankingiem(const MaterialCiec& material, Maska& maska) {
  // `ramki` points into the mask, so the mask must keep its size while candidates exist.
  struct Kandydat {
    double ocena;
    std::span<std::uint8_t> ramki;
  };
  const bool ocenione = material.ranking.size() == material.wypowiedzi.size();
  std::vector<Kandydat> kandydaci;
  for (std::size_t i = 0; i < material.wypowiedzi.size(); ++i) {
    const Utterance& wypowiedz = material.wypowiedzi[i];
    const auto jej_ramki = ramki(std::span(maska), wypowiedz, material.siatka);
    // Utterances that the threshold already emptied don't count towards the budget: with 2 of 10
    // empty, 0.5 removes 4 of the other 8.
    if (zachowanych(jej_ramki) == 0) continue;
    kandydaci.push_back({ocenione ? material.ranking[i]
                                  : ocena_wypowiedzi(material.siatka, material.prob, wypowiedz),
                         jej_ramki});
  }
  // weak_order gives NaN a place too, where a plain < would break what the sort requires. Equal
  // scores keep the order of the utterances.
  std::stable_sort(kandydaci.begin(), kandydaci.end(), [](const Kandydat& a, const Kandydat& b) {
    return std::weak_order(a.ocena, b.ocena) < 0;
  });

  const double ile = std::clamp(*material.budzet, 0.0, 1.0) * static_cast<double>(kandydaci.size());
  kandydaci.resize(najblizsza_calkowita<std::size_t>(ile));
  for (const Kandydat& kandydat : kandydaci) usun(kandydat.ramki);
}

// Of each group of takes the latest stays; earlier ones go whole when little of them was left.
void domknij_powtorzenia(const MaterialCiec& material, Maska& maska) {
  // The last index of a group counts as the latest take, so groups have to list their takes in
  // order.
  std::vector<std::uint64_t> wczesniejsze;
  for (const auto& grupa : material.grupy_ujec)
    if (!grupa.empty()) wczesniejsze.insert(wczesniejsze.end(), grupa.begin(), grupa.end() - 1);

  // Where utterances share frames, ascending order makes the result independent of the order of
  // the groups.
  std::sort(wczesniejsze.begin(), wczesniejsze.end());
  for (const std::uint64_t i : wczesniejsze) {
    const auto proba = ramki(std::span(maska), material.wypowiedzi[i], material.siatka);
    const auto zostalo = static_cast<double>(zachowanych(proba));
    // With 20 frames, 8 left are few enough to go, while 9 stay. An utterance without frames gives
    // 0 / 0, which fails the comparison.
    if (zostalo / static_cast<double>(proba.size()) <= 0.4) usun(proba);
  }
}

struct Krawedzie {
  double poczatek, koniec;  // frames
};

Krawedzie krawedzie(const ZakresRamek& bieg, std::span<const float> poprawki) {
  const auto poprawka = [&](Ramka ramka) {
    const auto i = static_cast<std::size_t>(ramka.nr);
    return i < poprawki.size() ? double{poprawki[i]} : 0;
  };
  const Krawedzie z_maski{static_cast<double>(bieg.poczatek.nr),
                          static_cast<double>(bieg.koniec.nr)};
  // The end is exclusive, so its correction is read at the run's last frame: for a run from 10 to
  // 20, at 19. A NaN fails the comparison below and leaves the mask's edges.
  const Krawedzie poprawione{z_maski.poczatek + poprawka(bieg.poczatek),
                             z_maski.koniec + poprawka(bieg.koniec - 1)};
  // They are a model's raw output: a range that they turn around would be lost.
  return poprawione.poczatek < poprawione.koniec ? poprawione : z_maski;
}

std::vector<Seg> zakresy_probek(const MaterialCiec& material, const Maska& maska) {
  const auto czestotliwosc = static_cast<double>(material.czestotliwosc);
  // The step counts samples at 16000 per second: a step of 320 at 48000 gives 960 samples per
  // frame.
  const double probek_na_ramke =
      static_cast<double>(material.siatka.krok()) * czestotliwosc / 16000;
  const double przesuniecie = material.przesuniecie_ms / 1000 * czestotliwosc;
  const auto probka = [&](double ramka) {
    return najblizsza_calkowita(ramka * probek_na_ramke + przesuniecie);
  };
  // The shift isn't part of this limit, so a positive one can get the last range cut back.
  const auto calosc = najblizsza_calkowita(static_cast<double>(maska.size()) * probek_na_ramke);

  // Corrected edges may lead out of the recording or past a neighbour.
  std::int64_t od = 0;
  std::vector<Seg> wynik;
  for (const ZakresRamek& bieg : biegi(maska, 1)) {
    const auto [poczatek, koniec] = krawedzie(bieg, material.poprawki);
    // A range starts no earlier than the last one ended: after an end at 9600, a start at 9100
    // becomes 9600. What is empty then is dropped.
    const std::int64_t r0 = std::max(probka(poczatek), od), r1 = std::min(probka(koniec), calosc);
    if (r0 >= r1) continue;
    wynik.push_back({r0, r1});
    od = r1;
  }
  return wynik;
}

enum class Skok { w_dol, w_gore };

// By how much the mean probability changes at a frame, looking `okno` frames to each side.
double skok_sredniej(std::span<const float> prob, Ramka ramka, std::int64_t okno, Skok kierunek) {
  const auto n = static_cast<std::int64_t>(prob.size());
  if (ramka.nr <= 0 || ramka.nr >= n) return 0;
  // The frame itself belongs to the right side: at frame 5 with a window of 2, frames 3 and 4 are
  // compared with 5 to 7.
  const std::int64_t od = std::max<std::int64_t>(ramka.nr - okno, 0);
  const std::int64_t ku = std::min(ramka.nr + okno + 1, n);

  const auto srednia = [&](std::int64_t a, std::int64_t b) {
    return std::accumulate(prob.begin() + a, prob.begin() + b, 0.0) / static_cast<double>(b - a);
  };
  const double wzrost = srednia(ramka.nr, ku) - srednia(od, ramka.nr);
  return std::clamp(kierunek == Skok::w_gore ? wzrost : -wzrost, 0.0, 1.0);
}

}  // namespace

std::vector<Seg> policz_ciecia(const MaterialCiec& material) {
  ParametryCiec parametry = parametry_ciec(material.siatka);
  parametry.prog = material.prog.value_or(parametry.prog);

  Maska maska = maska_progowa(material.siatka, material.prob, parametry);
  // A budget of 0 takes this branch too, so earlier takes stay then as well. Smoothing comes last,
  // because clearing whole utterances changes the runs.
  if (material.budzet) {
    tnij_rankingiem(material, maska);
    wygladz_maske(maska, parametry);
  } else if (!material.wypowiedzi.empty()) {
    domknij_powtorzenia(material, maska);
  }
  return zakresy_probek(material, maska);
}

std::vector<Cut> lista_ciec(SiatkaRamek siatka, std::span<const Seg> zakresy,
                            std::span<const float> prob, std::uint64_t czestotliwosc) {
  std::vector<Cut> wynik;
  for (std::size_t i = 1; i < zakresy.size(); ++i) {
    const double wyjscie = static_cast<double>(zakresy[i - 1].r1) / czestotliwosc;
    const double wejscie = static_cast<double>(zakresy[i].r0) / czestotliwosc;
    wynik.push_back({.out = wyjscie,
                     .into = wejscie,
                     .removed = wejscie - wyjscie,
                     .conf = pewnosc_styku(siatka, prob, wyjscie, wejscie)});
  }
  return wynik;
}

double pewnosc_styku(SiatkaRamek siatka, std::span<const float> prob, double wyjscie,
                     double wejscie) {
  const std::int64_t okno = siatka.ile_ramek(0.12);
  // The less clear side decides: a fall of 0.7 with a rise of 0.2 gives 0.2.
  return std::min(skok_sredniej(prob, siatka.ramka(wyjscie), okno, Skok::w_dol),
                  skok_sredniej(prob, siatka.ramka(wejscie), okno, Skok::w_gore));
}

double ocena_wypowiedzi(SiatkaRamek siatka, std::span<const float> prob,
                        const Utterance& wypowiedz) {
  const auto jej_ramki = ramki(prob, wypowiedz, siatka);
  if (jej_ramki.empty()) return 1;
  return kwantyl(std::vector<double>(jej_ramki.begin(), jej_ramki.end()), 0.5);
}

double budzet_z_glowicy(SiatkaRamek siatka, std::span<const float> prob,
                        std::span<const Utterance> wypowiedzi,
                        std::span<const std::optional<double>> zostaje, double sila) {
  if (zostaje.size() != wypowiedzi.size()) return 0;
  Maska maska = maska_progowa(siatka, prob, parametry_ciec(siatka));
  double suma = 0;
  std::size_t ile = 0;
  for (std::size_t i = 0; i < wypowiedzi.size(); ++i) {
    if (zachowanych(ramki(std::span(maska), wypowiedzi[i], siatka)) == 0) continue;
    ++ile;
    // Those without a usable probability count in `ile` but add nothing, which lowers the share.
    if (!zostaje[i] || !std::isfinite(*zostaje[i])) continue;
    // The odds that the utterance goes. The floors prevent a division by 0 and the logarithm of 0.
    const double szansa = std::max(1 - *zostaje[i], 1e-6) / std::max(*zostaje[i], 1e-6);
    // Back from odds to a probability. With `sila` 0 it is 1 minus the chance to stay, so 0.8
    // gives 0.2; with `sila` 1 it gives about 0.4.
    suma += 1 / (1 + std::exp(-(std::log(szansa) + sila)));
  }
  return ile == 0 ? 0 : std::min(suma / static_cast<double>(ile), 0.6);
}

std::vector<Utterance> ciecia_freeroam(SiatkaRamek siatka, std::span<const float> prob,
                                       std::span<const Utterance> wypowiedzi, double najdluzsza) {
  std::optional<Maska> maska;
  std::vector<Utterance> wynik;
  for (const Utterance& wypowiedz : wypowiedzi) {
    wynik.push_back(wypowiedz);
    if (wypowiedz.end - wypowiedz.start <= najdluzsza) continue;

    if (!maska) maska = maska_progowa(siatka, prob, parametry_ciec(siatka));
    const ZakresRamek zakres = siatka.zakres(wypowiedz.start, wypowiedz.end, prob.size());
    const auto jej_maska = std::span(*maska).subspan(zakres.poczatek.nr, zakres.dlugosc());
    for (const ZakresRamek& przerwa : biegi(jej_maska, 0)) {
      // Runs count from the utterance's start. A pause at either edge would only split off a piece
      // of silence.
      if (przerwa.poczatek.nr == 0 || przerwa.koniec.nr == zakres.dlugosc()) continue;
      const double srodek =
          siatka.czas(zakres.poczatek + (przerwa.poczatek.nr + przerwa.koniec.nr) / 2);
      // The piece so far ends here, and a copy of the whole utterance goes on to the original end.
      // In frames 100 to 200, a pause from 40 to 50 splits at 145.
      wynik.back().end = srodek;
      wynik.push_back(wypowiedz);
      wynik.back().start = srodek;
    }
  }
  return wynik;
}

}  // namespace muravel
