/*
 * Compares the sentences of a recording with one another and turns their likeness into features.
 * cechy_dopasowan_zdan describes the best match after and before each sentence. cechy_dubli takes
 * the sentences most like each one, has Porownanie describe the pairs in 24 numbers and keeps the
 * highest scores of two tree ensembles. Both leave zeros for a sentence without words, which also
 * keeps its length from being a divisor of 0.
 */
#include "korund/duble.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <compare>
#include <numeric>

#include "support/rownolegle.h"

namespace muravel {
namespace {

bool ten_sam_koniec(const Zdanie& a, const Zdanie& b) {
  // A sentence of fewer than two words has no such end; without the test the range would start
  // before its first word.
  return std::min(a.tresc.size(), b.tresc.size()) >= 2 &&
         std::equal(a.tresc.end() - 2, a.tresc.end(), b.tresc.end() - 2);
}

// The longest run of words that both have.
std::size_t wspolny_ciag(const Zdanie& a, const Zdanie& b) {
  std::vector<std::size_t> dlugosci(b.tresc.size() + 1);  // of the runs that end at each word of b
  std::size_t najdluzszy = 0;
  for (const std::size_t slowo : a.tresc)
    for (std::size_t j = b.tresc.size(); j > 0; --j) {
      // Going down from the end of b, `dlugosci[j - 1]` still holds the run for the previous word
      // of a, so one row is enough. For 1 2 3 and 2 3 4 the run is 1 at the word 2 and grows to 2
      // at the word 3.
      dlugosci[j] = b.tresc[j - 1] == slowo ? dlugosci[j - 1] + 1 : 0;
      najdluzszy = std::max(najdluzszy, dlugosci[j]);
    }
  return najdluzszy;
}

float odstep(const Zdanie& a, const Zdanie& b) { return std::log(1 + std::abs(b.start - a.start)); }

// Compares one sentence with others.
class Porownanie {
 public:
  Porownanie(const ZdaniaTarnika& z, std::span<const Szkic> szkice, std::size_t s)
      : z_(z), szkice_(szkice), s_(s) {
    const std::span<const float> wiersz = z.podobienstwa.wiersz(s);
    const double ile = double(wiersz.size());
    srednia_ = std::accumulate(wiersz.begin(), wiersz.end(), 0.0) / ile;
    double kwadraty = 0;
    for (const float x : wiersz) kwadraty += (x - srednia_) * (x - srednia_);
    // The small term keeps a row of equal similarities from dividing by zero.
    odchylenie_ = std::sqrt(kwadraty / ile) + 0.000001;
  }

  struct Cechy {
    std::array<float, ZespolDrzew::cech> wartosci;
    bool bliskie_brzmienie;
  };

  Cechy operator()(std::size_t inne, bool pierwszy_kandydat) const {
    const Zdanie &s = z_.zdania[s_], &z = z_.zdania[inne];
    const float slow_s = float(s.tresc.size()), slow_z = float(z.tresc.size());
    const float podobienstwo = z_.podobienstwa.wiersz(s_)[inne];
    const float po = otoczenie(inne, 1), po2 = otoczenie(inne, 2);
    const float przed = otoczenie(inne, -1), przed2 = otoczenie(inne, -2);
    const float ciag = float(wspolny_ciag(s, z));
    const float wspolnych = jaccard(s_, inne);
    const bool poczatek = z_.ten_sam_poczatek(s_, inne), koniec = ten_sam_koniec(s, z);
    // The trees ask for features by index, so this order must stay the one they were made for. `s`
    // must have words, as its length is a divisor. The sixteenth value is 1 if the other sentence
    // starts later, -1 if earlier and 0 if both start together.
    return {.wartosci = {po,
                         po2,
                         przed,
                         przed2,
                         std::max(po, po2),
                         std::max(przed, przed2),
                         podobienstwo,
                         float((podobienstwo - srednia_) / odchylenie_),
                         z_.pokrycie(s_, inne),
                         z_.pokrycie(inne, s_),
                         wspolnych,
                         float(poczatek),
                         float(koniec),
                         ciag / slow_s,
                         ciag,
                         float((z.start > s.start) - (z.start < s.start)),
                         odstep(s, z),
                         slow_z / slow_s,
                         slow_s,
                         slow_z,
                         szkice_[inne].s,
                         szkice_[inne].p,
                         float(pierwszy_kandydat),
                         s.koniec - s.start},
            .bliskie_brzmienie = wspolnych >= 0.25f || poczatek || koniec};
  }

 private:
  // Of all different words in two sentences, the share that both have. Numbers below zero have
  // wrapped around: there is no such sentence.
  float jaccard(std::size_t a, std::size_t b) const {
    if (std::max(a, b) >= z_.zdania.size() || a == b) return 0;
    const std::size_t wspolnych = z_.wspolne.wiersz(a)[b];
    // Shared words are in both counts, so they are taken off once: 4 and 5 words with 3 shared
    // make 6 different ones, a share of 0.5.
    const std::size_t roznych = z_.zdania[a].rozne.size() + z_.zdania[b].rozne.size() - wspolnych;
    return roznych == 0 ? 0 : float(double(wspolnych) / double(roznych));
  }

  // Whether what stands `o` sentences further is the same there as well, give or take one.
  float otoczenie(std::size_t inne, int o) const {
    // For the sentences 4 and 9 with `o` = 1, sentence 5 is compared with 9, 10 and 11, so one
    // sentence more or less in between does not break the match.
    return std::max(
        {jaccard(s_ + o, inne + o - 1), jaccard(s_ + o, inne + o), jaccard(s_ + o, inne + o + 1)});
  }

  const ZdaniaTarnika& z_;
  std::span<const Szkic> szkice_;
  std::size_t s_;
  double srednia_, odchylenie_;  // of its similarity to all sentences
};

// The sentences most like `s`, those most like it first; itself last.
std::vector<std::size_t> kandydaci(const ZdaniaTarnika& z, std::size_t s, std::size_t ile) {
  std::vector<float> oceny;
  for (std::size_t i = 0; i < z.zdania.size(); ++i) oceny.push_back(i == s ? -9 : z.zgodnosc(s, i));
  std::vector<std::size_t> kolejne(oceny.size());
  std::iota(kolejne.begin(), kolejne.end(), 0);
  std::ranges::partial_sort(kolejne, kolejne.begin() + ile, [&](std::size_t a, std::size_t b) {
    // strong_order ranks NaN too, and equal scores go by number, so the order is complete and the
    // result the same each time. `ile` must not exceed the number of sentences.
    const auto kolejnosc = std::strong_order(oceny[b], oceny[a]);
    return kolejnosc < 0 || (kolejnosc == 0 && a < b);
  });
  kolejne.resize(ile);
  return kolejne;
}

}  // namespace

Macierz<float> cechy_dopasowan_zdan(const ZdaniaTarnika& z, std::span<const Szkic> szkice) {
  constexpr float bardzo_zgodne = 1.3f;
  const std::size_t ile = z.zdania.size();
  Macierz<float> wynik(ile, 20);
  for (std::size_t s = 0; s < ile; ++s) {
    const Zdanie& zdanie = z.zdania[s];
    if (zdanie.tresc.empty()) continue;
    // Nine columns from the match among the sentences [od, ku), and how many there match well.
    const auto opisz = [&](std::size_t od, std::size_t ku, std::size_t kolumna, float& zgodnych) {
      const auto v = z.najzgodniejsze(s, od, ku);
      // Without a match the nine columns and the count stay 0.
      if (!v) return;
      const Zdanie& inne = z.zdania[*v];
      const std::array cechy = {z.zgodnosc(s, *v),
                                z.podobienstwa.wiersz(s)[*v],
                                z.pokrycie(s, *v),
                                float(z.ten_sam_poczatek(s, *v)),
                                float(ten_sam_koniec(zdanie, inne)),
                                odstep(zdanie, inne),
                                float(inne.tresc.size()) / float(zdanie.tresc.size()),
                                szkice[*v].s,
                                szkice[*v].p};
      std::ranges::copy(cechy, wynik.wiersz(s).begin() + kolumna);
      for (std::size_t i = od; i < ku; ++i) zgodnych += z.zgodnosc(s, i) > bardzo_zgodne;
    };
    // Columns 0 to 8 describe the best match among the sentences after this one and 9 to 17 the
    // best before it; 18 and 19 count the good ones on each side.
    opisz(s + 1, ile, 0, wynik.wiersz(s)[18]);
    opisz(0, s, 9, wynik.wiersz(s)[19]);
  }
  return wynik;
}

Macierz<float> cechy_dubli(const ModelDubli& model, const ZdaniaTarnika& z,
                           std::span<const Szkic> szkice) {
  Macierz<float> wynik(z.zdania.size(), 2);
  const std::size_t ile = std::min(z.zdania.size(), model.kandydatow);
  if (ile == 0) return wynik;
  // Each call writes row `s` alone, so the calls need no lock.
  rownolegle(z.zdania.size(), [&](std::size_t s) {
    if (z.zdania[s].tresc.empty()) return;
    const Porownanie porownaj(z, szkice, s);
    const std::vector<std::size_t> kolejne = kandydaci(z, s, ile);
    float &dubel = wynik.wiersz(s)[0], &brzmienie = wynik.wiersz(s)[1];
    for (const std::size_t inne : kolejne) {
      if (z.zdania[inne].tresc.empty()) continue;
      // The flag goes to the first of the list alone; if that one has no words, none gets it.
      const auto [cechy, bliskie_brzmienie] = porownaj(inne, inne == kolejne.front());
      // Both maxima start at 0. The second is raised only by pairs that share a quarter of their
      // words, a beginning or an end, so it can stay 0 while the first is high.
      dubel = std::max(dubel, ocen_zespol_drzew(model.duble, cechy));
      if (bliskie_brzmienie)
        brzmienie = std::max(brzmienie, ocen_zespol_drzew(model.brzmienie, cechy));
    }
  });
  return wynik;
}

}  // namespace muravel
