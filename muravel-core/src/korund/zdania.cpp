/*
 * Cuts a transcript into sentences and works out a row of numbers for each. `cechy_zdan` leads: it
 * classifies and judges every word, lets `podziel_na_zdania` group them, and has `Opisywanie` add
 * for each kept sentence a row of features, a row of embeddings and a `Zdanie`, all at the same
 * index. Once all sentences are in, it compares them in pairs, by embedding and by shared words.
 * `cechy_sasiadow` has to come last, because it reads both comparisons as well as the features.
 */
#include "korund/zdania.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "korund/ramki.h"
#include "support/f16.h"
#include "support/rownolegle.h"
#include "support/unicode.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

using Osadzenie = std::array<float, TranskrypcjaKorunda::szerokosc_osadzenia>;

// In half precision, as the models learned them.
Osadzenie osadzenie_slowa(const TranskrypcjaKorunda& transkrypcja, std::size_t i) {
  Osadzenie wynik;
  std::transform(transkrypcja.osadzenia.begin() + i * wynik.size(),
                 transkrypcja.osadzenia.begin() + (i + 1) * wynik.size(), wynik.begin(), do_f16);
  return wynik;
}

std::vector<KlasaSlowa> klasy_slow(const TranskrypcjaKorunda& transkrypcja) {
  const SlownikKorunda slownik = transkrypcja.ustawienia.slownik;
  std::vector<KlasaSlowa> klasy;
  for (const SlowoToru& slowo : transkrypcja.slowa)
    klasy.push_back(klasa_slowa(slownik, normalizuj_wypelniacze(slownik, slowo.tekst)));
  return klasy;
}

std::vector<WynikPca> werdykty_slow(const TranskrypcjaKorunda& transkrypcja,
                                    const MozgKorunda& mozg) {
  // Given its full size first, so that the chunks write by index: no lock is needed, and the order
  // of words holds whichever finishes first.
  std::vector<WynikPca> werdykty(transkrypcja.slowa.size());
  kawalkami(werdykty.size(), 64, [&](std::size_t pierwsze, std::size_t ile) {
    for (std::size_t i = pierwsze; i < pierwsze + ile; ++i)
      werdykty[i] = klasyfikator_pca(mozg, osadzenie_slowa(transkrypcja, i));
  });
  return werdykty;
}

// As words are compared: "don't" stays one word.
std::string tresc_slowa(std::string_view tekst) {
  std::u32string litery = znaki(male_litery(tekst));
  std::erase_if(litery, [](char32_t z) { return !alfanumeryczny(z) && z != U'_' && z != U'\''; });
  return utf8(litery);
}

// Direction 1 and a length of 1, or no direction at all.
void normalizuj_osadzenie(std::span<float> osadzenie) {
  float kwadraty = 0;
  for (const float x : osadzenie) kwadraty += x * x;
  // The small addend keeps a vector of zeros at zeros instead of dividing 0 by 0. For {3, 4} the
  // length is 5 and the result about {0.6, 0.8}.
  const float dlugosc = std::sqrt(kwadraty) + 0.000001f;
  for (float& x : osadzenie) x = do_f16(x / dlugosc);
}

// Collects sentences one after another.
class Opisywanie {
 public:
  // Keeps references to both, so they must outlive this object. `dodaj` reads the classes and
  // verdicts in `wynik`, which have to be filled before the first call.
  Opisywanie(const TranskrypcjaKorunda& transkrypcja, ZdaniaTarnika& wynik)
      : transkrypcja_(transkrypcja), slowa_(transkrypcja.slowa), wynik_(wynik) {
    wynik_.cechy = Macierz<float>(0, 79);
  }

  // `poprzednie` and `nastepne` are the sentences around; null at the ends.
  void dodaj(const std::vector<std::size_t>& slowa, const std::vector<std::size_t>* poprzednie,
             const std::vector<std::size_t>* nastepne) {
    const double start = slowa_[slowa.front()].start, koniec = slowa_[slowa.back()].koniec;
    const double trwa = koniec - start, ile = double(slowa.size());
    const double calosc = std::max(slowa_.back().koniec, 1.0);

    std::vector<std::size_t> osadzone;
    // Words with an empty verdict stay out of the averages of logit, logp, projections and
    // embedding; the other columns count them like any word.
    std::ranges::copy_if(slowa, std::back_inserter(osadzone),
                         [&](std::size_t i) { return !wynik_.werdykty[i].puste; });
    const auto srednia = [](const std::vector<std::size_t>& ktore, auto&& wartosc) {
      double suma = 0;
      for (const std::size_t i : ktore) suma += wartosc(i);
      return ktore.empty() ? 0 : suma / double(ktore.size());
    };
    const auto udzial = [&](KlasaSlowa klasa) {
      return srednia(slowa, [&](std::size_t i) { return wynik_.klasy[i] == klasa; });
    };
    const auto logp = [&](std::size_t i) { return transkrypcja_.logp_slow[i]; };

    std::vector<float> wiersz;
    // The order of the calls makes the column number. `kolumny_zdania` relies on it: `logit`, for
    // one, must stay the second. Fifteen columns come before the projections, which take the rest
    // of the 79.
    const auto kolumna = [&](double x) { wiersz.push_back(float(x)); };
    kolumna(double(osadzone.size()) / ile);
    kolumna(srednia(osadzone, [&](std::size_t i) { return wynik_.werdykty[i].logit; }));
    kolumna(srednia(osadzone, logp));
    kolumna(osadzone.empty() ? 0 : logp(*std::ranges::min_element(osadzone, {}, logp)));
    kolumna(ile);
    kolumna(trwa);
    // A single word of 0.02 seconds counts as 10 words a second, not 50.
    kolumna(ile / std::max(trwa, 0.1));
    kolumna(udzial(KlasaSlowa::wypelniacz));
    kolumna(udzial(KlasaSlowa::urwane));
    kolumna(srednia(slowa, [&](std::size_t i) { return slowa_[i].podejrzane; }));
    // Counted from just after the previous sentence: if that ended with word 4 and this one ends
    // with word 10, events among words 5 to 10 count, before the sentence as well as inside it.
    kolumna(zdarzen(poprzednie ? poprzednie->back() + 1 : 0, slowa.back()));
    kolumna(std::min(start - (poprzednie ? slowa_[poprzednie->back()].koniec : 0), 30.0));
    kolumna(std::min((nastepne ? slowa_[nastepne->front()].start : calosc) - koniec, 30.0));
    kolumna(start / calosc);
    kolumna(srednia(slowa, [&](std::size_t i) { return slowa_[i].pewnosc; }));
    for (std::size_t k = 0; k < MozgKorunda::rzutow; ++k)
      kolumna(srednia(osadzone, [&](std::size_t i) { return wynik_.werdykty[i].rzuty[k]; }));
    wynik_.cechy.dodaj_wiersz(wiersz);

    osadzenia_.dodaj_wiersz(srednie_osadzenie(osadzone));
    wynik_.zdania.push_back(
        {.slowa = slowa, .start = float(start), .koniec = float(koniec), .tresc = tresc(slowa)});
    // The chained assignment yields the stored `rozne`, so the sorting works on that copy and
    // `tresc` keeps the order of speech.
    std::vector<std::size_t>& rozne = wynik_.zdania.back().rozne = wynik_.zdania.back().tresc;
    std::ranges::sort(rozne);
    rozne.erase(std::unique(rozne.begin(), rozne.end()), rozne.end());
  }

  const Macierz<float>& osadzenia() const { return osadzenia_; }  // a normalised one per sentence

 private:
  // How many events and breaths were heard from one word to another.
  double zdarzen(std::size_t od, std::size_t do_) const {
    return double(std::count_if(
        wynik_.klasy.begin() + od, wynik_.klasy.begin() + do_ + 1, [](KlasaSlowa klasa) {
          return klasa == KlasaSlowa::zdarzenie || klasa == KlasaSlowa::oddech;
        }));
  }

  Osadzenie srednie_osadzenie(std::span<const std::size_t> slowa) const {
    Osadzenie srednie{};
    for (const std::size_t i : slowa) {
      const Osadzenie slowa_i = osadzenie_slowa(transkrypcja_, i);
      for (std::size_t k = 0; k < srednie.size(); ++k) srednie[k] += slowa_i[k];
    }
    if (!slowa.empty())
      for (float& x : srednie) x /= float(slowa.size());
    normalizuj_osadzenie(srednie);
    return srednie;
  }

  std::vector<std::size_t> tresc(std::span<const std::size_t> slowa) {
    // `indeks_` is shared by all sentences, so that a word gets the same number wherever it is
    // said. Text without a letter or digit, such as a lone dash, gets none, so `tresc` can be
    // shorter than `slowa`.
    std::vector<std::string> teksty;
    for (const std::size_t i : slowa) {
      std::string tekst = tresc_slowa(slowa_[i].tekst);
      if (!tekst.empty()) teksty.push_back(std::move(tekst));
    }
    return indeksuj_slowa(teksty, indeks_);
  }

  const TranskrypcjaKorunda& transkrypcja_;
  std::span<const SlowoToru> slowa_;
  ZdaniaTarnika& wynik_;
  Macierz<float> osadzenia_{0, TranskrypcjaKorunda::szerokosc_osadzenia};
  std::map<std::string, std::size_t> indeks_;
};

Macierz<std::uint32_t> wspolne_slowa(std::span<const Zdanie> zdania) {
  // Goes by words instead of comparing each pair. With `rozne` {0, 1, 2} and {1, 2, 5}, words 1
  // and 2 list both sentences, so the pair gets 2 and the first sentence 3 with itself. A number
  // repeated in `rozne` would count twice.
  std::vector<std::vector<std::size_t>> gdzie;  // the sentences that hold each word
  for (std::size_t i = 0; i < zdania.size(); ++i)
    for (const std::size_t slowo : zdania[i].rozne) {
      gdzie.resize(std::max(gdzie.size(), slowo + 1));
      gdzie[slowo].push_back(i);
    }
  Macierz<std::uint32_t> wspolne(zdania.size(), zdania.size());
  for (std::size_t i = 0; i < zdania.size(); ++i)
    for (const std::size_t slowo : zdania[i].rozne)
      for (const std::size_t j : gdzie[slowo]) ++wspolne.wiersz(i)[j];
  return wspolne;
}

// Seven columns on the sentences after this one (krok = 1) or before it (-1).
std::array<float, 7> cechy_strony(const ZdaniaTarnika& z, std::size_t i, int krok) {
  constexpr std::size_t najdalej = 16;
  const auto odstep = [&](std::size_t j) {
    return std::abs(z.zdania[j].start - z.zdania[i].start);
  };
  // The total starts at -1, as low as it can be. Only a higher one replaces the best, so of
  // equally good neighbours the nearest stays.
  float podobienstwo = -1, pokrycie = 0, bardzo_podobnych = 0;
  bool ten_sam_poczatek = false;
  std::optional<std::size_t> najlepsze;
  // Before the first sentence the index wraps around, beyond all of them.
  std::size_t j = i + krok;
  for (std::size_t ile = 0; ile < najdalej && j < z.zdania.size(); ++ile, j += krok) {
    if (odstep(j) > 120) break;
    const float podobne = z.podobienstwa.wiersz(i)[j], pokryte = z.pokrycie(i, j);
    if (pokryte + podobne > pokrycie + podobienstwo) {
      podobienstwo = podobne;
      pokrycie = pokryte;
      najlepsze = j;
    }
    bardzo_podobnych += podobne > 0.9f;
    ten_sam_poczatek |= krok > 0 && z.ten_sam_poczatek(i, j);
  }

  const auto cecha = [&](std::size_t ktore, std::size_t kolumna) {
    return z.cechy.wiersz(ktore)[kolumna];
  };
  using namespace kolumny_zdania;
  // Without a neighbour in reach the similarity is -1, the distance 120 seconds and the rest 0. An
  // equal beginning is looked for only ahead, so that column is always 0 for the sentences before.
  return {podobienstwo,
          pokrycie,
          float(ten_sam_poczatek),
          najlepsze ? odstep(*najlepsze) : 120,
          najlepsze ? cecha(*najlepsze, ile_slow) / std::max(cecha(i, ile_slow), 1.0f) : 0,
          najlepsze ? cecha(*najlepsze, logit) : 0,
          bardzo_podobnych};
}

Macierz<float> cechy_sasiadow(const ZdaniaTarnika& z) {
  Macierz<float> wynik(z.zdania.size(), 14);
  for (std::size_t i = 0; i < wynik.wierszy; ++i) {
    const auto przed = std::ranges::copy(cechy_strony(z, i, 1), wynik.wiersz(i).begin()).out;
    std::ranges::copy(cechy_strony(z, i, -1), przed);
  }
  return wynik;
}

}  // namespace

float ZdaniaTarnika::pokrycie(std::size_t a, std::size_t b) const {
  // Not symmetric: with 4 different words in `a`, 2 in `b` and 2 shared it is 0.5, the other way
  // round 1. A sentence without words gets 0.
  const std::size_t roznych = std::max<std::size_t>(zdania[a].rozne.size(), 1);
  return float(double(wspolne.wiersz(a)[b]) / double(roznych));
}

bool ZdaniaTarnika::ten_sam_poczatek(std::size_t a, std::size_t b) const {
  const std::span<const std::size_t> pierwsza = zdania[a].tresc, druga = zdania[b].tresc;
  const std::size_t ile = std::min({pierwsza.size(), druga.size(), std::size_t{3}});
  return ile >= 2 && std::ranges::equal(pierwsza.first(ile), druga.first(ile));
}

std::optional<std::size_t> ZdaniaTarnika::najzgodniejsze(std::size_t a, std::size_t od,
                                                         std::size_t ku) const {
  std::optional<std::size_t> najlepsze;
  float najwyzsza = 0;
  for (std::size_t i = od; i < ku; ++i) {
    const float ocena = zgodnosc(a, i);
    // The first is taken whatever its score, as that may be negative. `a` itself isn't skipped
    // when it lies in the range.
    if (najlepsze && ocena <= najwyzsza) continue;
    najlepsze = i;
    najwyzsza = ocena;
  }
  return najlepsze;
}

std::vector<std::vector<std::size_t>> podziel_na_zdania(std::span<const SlowoToru> slowa,
                                                        std::span<const KlasaSlowa> klasy) {
  constexpr double najdluzsza_przerwa = 0.7;
  constexpr std::array<std::string_view, 4> konce = {".", "!", "?", "…"};
  std::vector<std::vector<std::size_t>> zdania;
  bool nowe = true;
  for (std::size_t i = 0; i < slowa.size(); ++i) {
    // Skipped without touching `nowe`, so a full stop before a breath still ends the sentence.
    if (klasy[i] == KlasaSlowa::zdarzenie || klasy[i] == KlasaSlowa::oddech) continue;
    // `nowe` is true at first, which keeps `back()` away from an empty list. The pause runs from
    // the last spoken word: one that ends at 10.0 and one that starts at 10.8 are parted, even
    // with a breath between.
    if (nowe || slowa[i].start - slowa[zdania.back().back()].koniec > najdluzsza_przerwa)
      zdania.emplace_back();
    zdania.back().push_back(i);
    const std::string_view tekst = przyciety(slowa[i].tekst);
    nowe = std::ranges::any_of(konce, [&](auto koniec) { return tekst.ends_with(koniec); });
  }
  return zdania;
}

ZdaniaTarnika cechy_zdan(const TranskrypcjaKorunda& transkrypcja, const MozgKorunda& mozg,
                         std::size_t ramek) {
  ZdaniaTarnika wynik{.klasy = klasy_slow(transkrypcja),
                      .werdykty = werdykty_slow(transkrypcja, mozg)};
  const auto podzial = podziel_na_zdania(transkrypcja.slowa, wynik.klasy);
  Opisywanie opisywanie(transkrypcja, wynik);
  for (std::size_t i = 0; i < podzial.size(); ++i) {
    const double start = transkrypcja.slowa[podzial[i].front()].start;
    const double koniec = transkrypcja.slowa[podzial[i].back()].koniec;
    // A sentence without frames is left out, so indices into `zdania` and `podzial` can differ. It
    // still serves as a neighbour, since those come from `podzial`.
    if (!ramki_10_ms(start, koniec, ramek).puste())
      opisywanie.dodaj(podzial[i], i > 0 ? &podzial[i - 1] : nullptr,
                       i + 1 < podzial.size() ? &podzial[i + 1] : nullptr);
  }
  wynik.podobienstwa = iloczyny_wierszy(opisywanie.osadzenia());
  wynik.wspolne = wspolne_slowa(wynik.zdania);
  wynik.sasiedztwo = cechy_sasiadow(wynik);
  return wynik;
}

}  // namespace muravel
