#include "takes/ujecia.h"

#include <fmt/ranges.h>

#include <algorithm>
#include <array>
#include <numeric>

#include "wspolne/liczby.h"

namespace muravel {
namespace {

enum class Znak { inny, litera, cyfra };

Znak rodzaj(char znak) {
  if ((znak >= 'a' && znak <= 'z') || znak == '\'') return Znak::litera;
  return znak >= '0' && znak <= '9' ? Znak::cyfra : Znak::inny;
}

std::string malymi_literami(std::string tekst) {
  // Beside ASCII only what becomes an apostrophe or has an ASCII letter as its lower case matters.
  static constexpr std::array<std::pair<std::string_view, std::string_view>, 3> zamiany{
      {{"’", "'"}, {"\u212a", "k"}, {"\u0130", "i\u0307"}}};
  for (const auto& [z, na] : zamiany)
    for (std::size_t i = 0; (i = tekst.find(z, i)) != std::string::npos;)
      tekst.replace(i, z.size(), na);
  for (char& znak : tekst)
    if (znak >= 'A' && znak <= 'Z') znak = static_cast<char>(znak - 'A' + 'a');
  return tekst;
}

// Runs of ASCII letters with apostrophes, and runs of digits.
void dodaj_tokeny(const std::string& slowo, std::vector<std::string>& tokeny) {
  const std::string tekst = malymi_literami(slowo);
  for (auto od = tekst.begin(); od != tekst.end();) {
    const Znak jaki = rodzaj(*od);
    const auto ku = std::find_if(od, tekst.end(), [&](char znak) { return rodzaj(znak) != jaki; });
    if (jaki != Znak::inny) tokeny.emplace_back(od, ku);
    od = ku;
  }
}

// Recognised words begin on a coarse grid, often a little before the silence ends.
bool przed_slowem(const Silence& cisza, const Word& slowo) {
  return (cisza.start + cisza.end) / 2 <= slowo.start;
}

// `cisza` is what ended the utterance; the last one of a recording may have none.
Utterance wypowiedz(std::span<const Word> slowa, const Silence* cisza) {
  const Word& pierwsze = slowa.front();
  const Word& ostatnie = slowa.back();
  Utterance wynik;
  wynik.start = pierwsze.start;
  wynik.end = ostatnie.end;
  // A last word that begins in the silence is said after it.
  if (cisza && cisza->start > ostatnie.start) wynik.end = std::min(wynik.end, cisza->start);
  wynik.end = std::max(wynik.end, wynik.start + 0.01);

  double suma = 0, najmniejsza = pierwsze.min_conf;
  for (const Word& slowo : slowa) {
    if (&slowo != &pierwsze) wynik.text += ' ';
    wynik.text += slowo.w;
    dodaj_tokeny(slowo.w, wynik.tokens);
    suma += slowo.conf;
    najmniejsza = std::min(najmniejsza, slowo.min_conf);
  }
  wynik.nWords = slowa.size();
  wynik.meanConf = zaokraglona(suma / static_cast<double>(slowa.size()), 4);
  wynik.minConf = zaokraglona(najmniejsza, 4);
  return wynik;
}

// Sets of indices that only grow together. The smallest index of each is its root.
class ZbioryRozlaczne {
 public:
  explicit ZbioryRozlaczne(std::size_t ile) : rodzic_(ile) {
    std::iota(rodzic_.begin(), rodzic_.end(), 0);
  }

  std::size_t korzen(std::size_t i) {
    while (rodzic_[i] != i) i = rodzic_[i] = rodzic_[rodzic_[i]];
    return i;
  }

  void polacz(std::size_t a, std::size_t b) {
    const auto [mniejszy, wiekszy] = std::minmax({korzen(a), korzen(b)});
    rodzic_[wiekszy] = mniejszy;
  }

 private:
  std::vector<std::size_t> rodzic_;  // never above its index
};

// Whether one text looks like another attempt at the other.
bool to_samo_zdanie(std::string_view a, std::string_view b) {
  constexpr double prog = 0.62;
  const auto krotszy = static_cast<double>(std::min(a.size(), b.size()));
  const auto wspolne = std::mismatch(a.begin(), a.end(), b.begin(), b.end()).first - a.begin();
  if (static_cast<double>(wspolne) / krotszy >= prog) return true;
  // No match can be longer than the shorter text.
  if (2 * krotszy / static_cast<double>(a.size() + b.size()) < prog) return false;
  return podobienstwo_sekwencji(a, b) >= prog;
}

}  // namespace

std::vector<Utterance> wypowiedzi_ze_slow(std::span<const Word> slowa,
                                          std::span<const Silence> cisze) {
  std::vector<Utterance> wynik;
  std::size_t pierwsze = 0;  // of the utterance that is still open
  auto cisza = cisze.begin();
  for (std::size_t i = 0; i < slowa.size(); ++i)
    for (; cisza != cisze.end() && przed_slowem(*cisza, slowa[i]); ++cisza) {
      if (pierwsze == i) continue;
      wynik.push_back(wypowiedz(slowa.subspan(pierwsze, i - pierwsze), &*cisza));
      pierwsze = i;
    }
  if (pierwsze < slowa.size()) wynik.push_back(wypowiedz(slowa.subspan(pierwsze), nullptr));
  return wynik;
}

std::vector<std::vector<std::uint64_t>> grupy_ujec(std::span<const Utterance> wypowiedzi) {
  std::vector<std::string> teksty;
  for (const Utterance& wypowiedz : wypowiedzi)
    teksty.push_back(fmt::to_string(fmt::join(wypowiedz.tokens, " ")));

  ZbioryRozlaczne zbiory(wypowiedzi.size());
  for (std::size_t e = 0; e < wypowiedzi.size(); ++e)
    for (std::size_t i = e - std::min<std::size_t>(e, 6); i < e; ++i) {
      if (std::min(teksty[i].size(), teksty[e].size()) < 4) continue;
      if (wypowiedzi[e].start - wypowiedzi[i].end > 45) continue;
      if (zbiory.korzen(i) != zbiory.korzen(e) && to_samo_zdanie(teksty[i], teksty[e]))
        zbiory.polacz(i, e);
    }

  std::vector<std::vector<std::uint64_t>> grupy(wypowiedzi.size());
  for (std::size_t i = 0; i < wypowiedzi.size(); ++i) grupy[zbiory.korzen(i)].push_back(i);
  std::erase_if(grupy, [](const auto& grupa) { return grupa.empty(); });

  const auto wczesniejsza = [&](std::uint64_t a, std::uint64_t b) {
    return wypowiedzi[a].start < wypowiedzi[b].start;
  };
  for (auto& grupa : grupy) std::stable_sort(grupa.begin(), grupa.end(), wczesniejsza);
  std::stable_sort(grupy.begin(), grupy.end(), [&](const auto& a, const auto& b) {
    return wczesniejsza(a.front(), b.front());
  });
  return grupy;
}

double podobienstwo_sekwencji(std::string_view a, std::string_view b) {
  if (a.empty() && b.empty()) return 1;

  struct Obszar {
    std::size_t a, a_koniec, b, b_koniec;
  };
  std::vector<Obszar> stos{{0, a.size(), 0, b.size()}};
  // How long the match is that ends at each character of b, for one character of a and the one
  // before it.
  std::vector<std::uint32_t> dlugosci(b.size() + 1), poprzednie(b.size() + 1);
  std::size_t suma = 0;
  while (!stos.empty()) {
    const Obszar o = stos.back();
    stos.pop_back();

    std::fill(poprzednie.begin() + o.b, poprzednie.begin() + o.b_koniec + 1, 0);
    dlugosci[o.b] = 0;
    std::size_t najdluzsza = 0, a_za = 0,
                b_za = 0;  // the first of the longest matches, and its end
    for (std::size_t i = o.a; i < o.a_koniec; ++i) {
      std::uint32_t w_wierszu = 0;
      for (std::size_t j = o.b; j < o.b_koniec; ++j) {
        dlugosci[j + 1] = a[i] == b[j] ? poprzednie[j] + 1 : 0;
        w_wierszu = std::max(w_wierszu, dlugosci[j + 1]);
      }
      if (w_wierszu > najdluzsza) {
        najdluzsza = w_wierszu;
        a_za = i + 1;
        b_za = std::find(dlugosci.begin() + o.b + 1, dlugosci.end(), w_wierszu) - dlugosci.begin();
      }
      std::swap(dlugosci, poprzednie);
    }
    if (najdluzsza == 0) continue;

    suma += najdluzsza;
    const Obszar lewy{o.a, a_za - najdluzsza, o.b, b_za - najdluzsza};
    const Obszar prawy{a_za, o.a_koniec, b_za, o.b_koniec};
    for (const Obszar& reszta : {lewy, prawy})
      if (reszta.a < reszta.a_koniec && reszta.b < reszta.b_koniec) stos.push_back(reszta);
  }
  return 2 * static_cast<double>(suma) / static_cast<double>(a.size() + b.size());
}

}  // namespace muravel
