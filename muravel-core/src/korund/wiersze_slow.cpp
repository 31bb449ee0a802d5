/*
 * Builds a row of 116 numbers for each word that lies in a sentence. The sentences are first
 * flattened into one list of words; from then on the row, the word in the transcript and its
 * sentence each have their own index. Two tables, on repeated words and on far similar sentences,
 * are made once before the main loop, which joins them with values from the transcript and the
 * sentences. Columns are known by position alone, so the order of the appending calls is part of
 * the format.
 */
#include "korund/wiersze_slow.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>

#include "support/unicode.h"

namespace muravel {
namespace {

// Nine columns on each of the words.
Macierz<float> cechy_powtorzen(std::span<const SlowoToru> slowa,
                               std::span<const std::size_t> ktore) {
  std::vector<std::string> formy;
  for (const std::size_t i : ktore) {
    formy.push_back(forma_alfanumeryczna(male_litery(slowa[i].tekst)));
    // A word without letters is like no other.
    if (formy.back().empty()) formy.back() = fmt::format("#{}", i);
  }
  std::map<std::string, std::size_t> indeks;
  const std::vector<std::size_t> klucze = indeksuj_slowa(formy, indeks);
  // The partition points below search these lists by halving, so the words have to come in
  // ascending order of start.
  std::vector<std::vector<double>> starty(indeks.size());  // of the words with each key
  for (std::size_t i = 0; i < ktore.size(); ++i) starty[klucze[i]].push_back(slowa[ktore[i]].start);

  // Whether the next `ile` words are followed at once by the same ones.
  const auto powtorzone = [&](std::size_t i, std::size_t ile) {
    // Both phrases must fit: of 5 words with `ile` 2, i = 1 compares words 1 and 2 with 3 and 4,
    // while i = 2 would read past the end.
    if (i + 2 * ile > ktore.size()) return false;
    const auto tu = klucze.begin() + i, dalej = tu + ile;
    return std::equal(tu, dalej, dalej) &&
           slowa[ktore[i + ile]].start - slowa[ktore[i + ile - 1]].koniec < 1.5;
  };

  Macierz<float> wynik(ktore.size(), 9);
  for (std::size_t i = 0; i < ktore.size(); ++i) {
    const std::span<const double> takie = starty[klucze[i]];
    const double start = slowa[ktore[i]].start;
    // How many of them begin up to so many seconds later, and how many earlier than that.
    const auto do_ = [&](double sekund) {
      return std::ranges::partition_point(takie, [&](double t) { return t - start <= sekund; });
    };
    const auto przed = [&](double sekund) {
      return std::ranges::partition_point(takie, [&](double t) { return t - start < sekund; });
    };
    // The word itself, at distance 0, is counted on neither side. With starts 3, 12, 20 and 75 and
    // the word at 12, this points to 20; one start lies within 10 seconds after and one within 10
    // before, 75 is beyond 60, and the last column is 8.
    const auto nastepne = do_(0);
    const std::array cechy = {
        float(powtorzone(i, 1)),
        float(powtorzone(i, 2)),
        float(powtorzone(i, 3)),
        float(powtorzone(i, 4)),
        float(do_(10) - nastepne),
        float(przed(0) - przed(-10)),
        float(do_(60) - nastepne),
        float(przed(0) - przed(-60)),
        nastepne == takie.end() ? 60 : float(std::min(*nastepne - start, 60.0)),
    };
    std::ranges::copy(cechy, wynik.wiersz(i).begin());
  }
  return wynik;
}

// Eight columns on the sentences most like each one, far after it and far before.
Macierz<float> cechy_dalekich_zdan(const ZdaniaTarnika& z, float dalekie) {
  Macierz<float> wynik(z.zdania.size(), 8);
  for (std::size_t i = 0; i < z.zdania.size(); ++i) {
    const float start = z.zdania[i].start;
    // The sentences must be sorted by start. With `dalekie` 60 and starts 0, 50, 100 and 170, the
    // one at 100 is compared only with the last and the first.
    const auto za = std::ranges::partition_point(
        z.zdania, [&](const Zdanie& zdanie) { return zdanie.start <= start + dalekie; });
    const auto przed = std::ranges::partition_point(
        z.zdania, [&](const Zdanie& zdanie) { return zdanie.start < start - dalekie; });
    const auto opisz = [&](std::optional<std::size_t> j, std::span<float> kolumny) {
      if (!j) return;
      kolumny[0] = z.zgodnosc(i, *j);
      kolumny[1] = z.podobienstwa.wiersz(i)[*j];
      kolumny[2] = z.pokrycie(i, *j);
      kolumny[3] = std::abs(z.zdania[*j].start - start) / 60;
    };
    opisz(z.najzgodniejsze(i, za - z.zdania.begin(), z.zdania.size()), wynik.wiersz(i).first(4));
    opisz(z.najzgodniejsze(i, 0, przed - z.zdania.begin()), wynik.wiersz(i).last(4));
  }
  return wynik;
}

}  // namespace

WierszeSlow wiersze_slow_prelana(const TranskrypcjaKorunda& transkrypcja,
                                 const ZdaniaTarnika& zdania, float dalekie) {
  const std::vector<SlowoToru>& slowa = transkrypcja.slowa;
  // Seventeen columns are written one by one up to the sentence's length, 9 tell of repetitions, 4
  // are picked from the sentence and 8 tell of far sentences; `sasiedztwo` and `rzuty` have to
  // supply the other 78.
  WierszeSlow wynik{.cechy = Macierz<float>(0, 116)};
  for (std::size_t u = 0; u < zdania.zdania.size(); ++u)
    for (const std::size_t i : zdania.zdania[u].slowa) {
      wynik.slowa.push_back(i);
      wynik.zdanie.push_back(u);
    }
  // This table has a row for each flattened word, so its "next" words skip those outside
  // sentences; the one after it has a row for each sentence.
  const Macierz<float> powtorzenia = cechy_powtorzen(slowa, wynik.slowa);
  const Macierz<float> dalekich = cechy_dalekich_zdan(zdania, dalekie);

  std::vector<float> wiersz;
  const auto kolumna = [&](double x) { wiersz.push_back(float(x)); };
  const auto kolumny = [&](std::span<const float> wartosci) {
    wiersz.insert(wiersz.end(), wartosci.begin(), wartosci.end());
  };
  for (std::size_t nr = 0; nr < wynik.slowa.size(); ++nr) {
    const std::size_t i = wynik.slowa[nr], u = wynik.zdanie[nr];
    const SlowoToru& slowo = slowa[i];
    const WynikPca& werdykt = zdania.werdykty[i];
    const Zdanie& zdanie = zdania.zdania[u];
    const std::span<const float> cechy_zdania = zdania.cechy.wiersz(u);
    const std::size_t dlugosc = zdanie.slowa.size();
    const std::size_t miejsce = std::ranges::find(zdanie.slowa, i) - zdanie.slowa.begin();

    wiersz.clear();
    for (const KlasaSlowa klasa : {KlasaSlowa::slowo, KlasaSlowa::urwane, KlasaSlowa::wypelniacz,
                                   KlasaSlowa::oddech, KlasaSlowa::zdarzenie})
      kolumna(zdania.klasy[i] == klasa);
    kolumna(slowo.podejrzane);
    kolumna(slowo.pewnosc);
    kolumna(slowo.koniec - slowo.start);
    // Gaps reach to the neighbours in the whole transcript, even across sentences. They stop at 10
    // seconds but stay negative where words overlap.
    kolumna(std::min(slowo.start - (i > 0 ? slowa[i - 1].koniec : 0), 10.0));
    kolumna(i + 1 < slowa.size() ? std::min(slowa[i + 1].start - slowo.koniec, 10.0) : 0);
    kolumna(transkrypcja.logp_slow[i]);
    kolumna(werdykt.logit);
    kolumna(werdykt.puste);
    // The third of five words gets 2 / 4 = 0.5. A lone word would divide by zero without the lower
    // bound of 1; it gets 0 here and 1 in both columns that follow.
    kolumna(double(miejsce) / double(std::max<std::size_t>(dlugosc - 1, 1)));
    kolumna(miejsce == 0);
    kolumna(miejsce + 1 == dlugosc);
    kolumna(double(dlugosc));
    kolumny(powtorzenia.wiersz(nr));
    kolumny(zdania.sasiedztwo.wiersz(u));
    using namespace kolumny_zdania;
    for (const std::size_t k : {logit, logp, wypelniacze, urwane}) kolumna(cechy_zdania[k]);
    kolumny(werdykt.rzuty);
    kolumny(dalekich.wiersz(u));
    wynik.cechy.dodaj_wiersz(wiersz);
  }
  return wynik;
}

}  // namespace muravel
