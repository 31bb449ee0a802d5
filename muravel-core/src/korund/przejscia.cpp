/*
 * Finds places where a run of words comes back and describes them in sixteen columns for each
 * word. Words get a short key, equal keys form pairs, and pairs with about the same distance
 * between their words support one another as parts of one repeated run. Each word keeps its best
 * later and best earlier place. The columns then tell how well that place agrees, how far off it
 * is and what the sketches say around it, first for the word itself and then for the best word
 * near it.
 */
#include "korund/przejscia.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <optional>

#include "korund/slowa.h"
#include "support/unicode.h"

namespace muravel {
namespace {

// Words that begin alike count as the same; short ones and numbers as none.
std::optional<std::u32string> klucz_przejscia(const UstawieniaPrzejsc& ustawienia,
                                              const std::string& tekst) {
  // The list of skipped words is asked for the whole form, before it is cut to five characters.
  // The cut lets endings differ: "powiedzieć" and "powiedzmy" both become "powie".
  const std::string forma = forma_alfanumeryczna(male_litery(tekst));
  // Counted in characters rather than bytes, so letters with diacritics don't make a short word
  // look longer.
  const std::u32string litery = znaki(forma);
  const auto liczba = [](char32_t znak) { return rodzaj_znaku(znak) == RodzajZnaku::liczba; };
  if (litery.size() <= 2 || ustawienia.pomijane.contains(forma) ||
      std::ranges::all_of(litery, liczba))
    return std::nullopt;
  return litery.substr(0, 5);
}

// Two words with the same key.
struct Para {
  std::size_t odleglosc;  // in words
  std::size_t pierwsze;

  // Compares in the order of the fields, distance first. porownaj_miejsca relies on it when it
  // looks up a stretch of equal distances by binary search.
  friend auto operator<=>(const Para&, const Para&) = default;
};

std::vector<Para> pary(std::span<const SlowoPrzejsc> slowa,
                       const std::map<std::u32string, std::vector<std::size_t>>& gdzie) {
  constexpr std::size_t najczestsze = 60;
  std::vector<Para> wynik;
  for (const auto& [klucz, miejsca] : gdzie) {
    // Pairs grow with the square of the places: 60 of them already give up to 1770. A more
    // frequent key is left out altogether.
    if (miejsca.size() > najczestsze) continue;
    // The places are in ascending order, so `a` is the earlier word and the distance is at least
    // 1. Words that start within a second of each other make no pair.
    for (auto b = miejsca.begin(); b != miejsca.end(); ++b)
      for (auto a = miejsca.begin(); a != b; ++a)
        if (slowa[*b].start - slowa[*a].start > 1) wynik.push_back({*b - *a, *a});
  }
  std::ranges::sort(wynik);
  return wynik;
}

// Where a word's surroundings are said again.
struct Powtorka {
  std::size_t zgodnych = 0;  // of the words around; 0: nowhere
  std::size_t gdzie = 0;
};

class Powtorki {
 public:
  Powtorki(std::span<const SlowoPrzejsc> slowa) : slowa_(slowa), powtorki_(slowa.size()) {}

  // The better of two places has more in common, or else is nearer.
  void zglos(std::size_t i, Powtorka nowa) {
    Powtorka& znana = powtorki_[i];
    const auto odstep = [&](const Powtorka& p) {
      return std::abs(slowa_[p.gdzie].start - slowa_[i].start);
    };
    // A full order, down to the lower index, so the outcome doesn't depend on the order in which
    // places are reported. An entry still at 0 loses to any report from porownaj_miejsca, as a
    // pair counts itself as well.
    const bool lepsza = nowa.zgodnych != znana.zgodnych ? nowa.zgodnych > znana.zgodnych
                        : odstep(nowa) != odstep(znana) ? odstep(nowa) < odstep(znana)
                                                        : nowa.gdzie < znana.gdzie;
    if (lepsza) znana = nowa;
  }

  const Powtorka& operator[](std::size_t i) const { return powtorki_[i]; }

 private:
  std::span<const SlowoPrzejsc> slowa_;
  std::vector<Powtorka> powtorki_;
};

struct ObieStrony {
  Powtorki pozniej, wczesniej;
};

// Two places agree in as many words as there are pairs around them that lie equally far apart, give
// or take one word.
ObieStrony porownaj_miejsca(std::span<const SlowoPrzejsc> slowa, std::span<const Para> pary,
                            std::size_t okno) {
  ObieStrony wynik{slowa, slowa};
  std::vector<std::size_t> podobne;
  for (auto para = pary.begin(); para != pary.end();) {
    const std::size_t odleglosc = para->odleglosc;
    // The distance is never 0, so taking 1 from it can't wrap.
    const auto od = std::ranges::lower_bound(pary, odleglosc - 1, {}, &Para::odleglosc);
    const auto ku = std::ranges::upper_bound(pary, odleglosc + 1, {}, &Para::odleglosc);
    podobne.clear();
    std::transform(od, ku, std::back_inserter(podobne), [](const Para& p) { return p.pierwsze; });
    std::ranges::sort(podobne);
    // A first word may have partners at two of these distances, say 12 with 41 and with 42, but it
    // must count once.
    podobne.erase(std::unique(podobne.begin(), podobne.end()), podobne.end());

    for (; para != pary.end() && para->odleglosc == odleglosc; ++para) {
      const std::size_t a = para->pierwsze, b = a + odleglosc;
      // Counts first words from `a` - okno to `a` + okno. With okno 3, the pairs 10 and 40, 11 and
      // 41, 13 and 44 give 3 for a = 10, while a pair starting at 14 is out of reach.
      const std::size_t zgodnych = std::ranges::upper_bound(podobne, a + okno) -
                                   std::ranges::lower_bound(podobne, a - std::min(a, okno));
      wynik.pozniej.zglos(a, {zgodnych, b});
      wynik.wczesniej.zglos(b, {zgodnych, a});
    }
  }
  return wynik;
}

// The entries from `zasieg` before i to `zasieg` after it.
template <class T>
std::span<const T> wokol(std::span<const T> lista, std::size_t i, std::size_t zasieg) {
  // Shorter at the ends of the list: in ten entries, i = 1 with a reach of 3 gives entries 0 to 4.
  const std::size_t od = i - std::min(i, zasieg);
  return lista.subspan(od, std::min(i + zasieg + 1, lista.size()) - od);
}

}  // namespace

Macierz<float> cechy_przejsc(const UstawieniaPrzejsc& ustawienia,
                             std::span<const SlowoPrzejsc> slowa) {
  // No wider than the list, so adding it to an index can't overflow, however large the setting.
  const std::size_t ile = slowa.size(), okno = std::min(ustawienia.okno, ile);
  std::map<std::u32string, std::vector<std::size_t>> gdzie;
  std::vector<std::size_t> z_kluczem = {0};  // among the words before each one
  std::vector<Szkic> szkice;
  for (std::size_t i = 0; i < ile; ++i) {
    const auto klucz = klucz_przejscia(ustawienia, slowa[i].tekst);
    if (klucz) gdzie[*klucz].push_back(i);
    // Grows by one entry for each word, with or without a key, so the difference of two entries
    // counts the keyed words between them.
    z_kluczem.push_back(z_kluczem.back() + klucz.has_value());
    szkice.push_back(slowa[i].szkic);
  }

  const auto [pozniej, wczesniej] = porownaj_miejsca(slowa, pary(slowa, gdzie), okno);

  // Four columns for either direction.
  std::vector<std::array<float, 4>> bloki_pozniej(ile), bloki_wczesniej(ile);
  const auto opisz = [&](std::size_t i, const Powtorka& powtorka, std::array<float, 4>& blok) {
    if (powtorka.zgodnych == 0) return;
    // At least 1, because a word with a repeat has a key itself. Five agreeing words against eight
    // possible ones give 0.625.
    const std::size_t mozliwych =
        z_kluczem[std::min(i + okno + 1, ile)] - z_kluczem[i - std::min(i, okno)];
    // The mean over up to seven words around the other place, not around word i.
    const Szkic szkic = srednia(wokol<Szkic>(szkice, powtorka.gdzie, 3));
    blok = {float(powtorka.zgodnych) / float(mozliwych),
            std::log(1 + std::abs(slowa[powtorka.gdzie].start - slowa[i].start)), szkic.s, szkic.p};
  };
  for (std::size_t i = 0; i < ile; ++i) {
    opisz(i, pozniej[i], bloki_pozniej[i]);
    opisz(i, wczesniej[i], bloki_wczesniej[i]);
  }

  // Four blocks of four: the word's own later and earlier place, then the best later and earlier
  // block within three words. A word without a key has zeros in the first eight columns but can
  // still learn from its neighbours in the rest.
  Macierz<float> wynik(ile, 16);
  for (std::size_t i = 0; i < ile; ++i) {
    auto kolumna = wynik.wiersz(i).begin();
    const auto najlepszy = [&](std::span<const std::array<float, 4>> bloki) {
      // Chosen by the share of agreeing words alone; among equals the earliest word wins.
      return *std::ranges::max_element(wokol(bloki, i, 3), {},
                                       [](const auto& blok) { return blok[0]; });
    };
    for (const auto& blok : {bloki_pozniej[i], bloki_wczesniej[i], najlepszy(bloki_pozniej),
                             najlepszy(bloki_wczesniej)})
      kolumna = std::ranges::copy(blok, kolumna).out;
  }
  return wynik;
}

}  // namespace muravel
