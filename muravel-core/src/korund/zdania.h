// A transcript as sentences, and what the editing models are told of each: how surely its words
// were recognised, how it lies among the others, and which of them say the same.
#pragma once
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "korund/mozg.h"
#include "korund/slowa.h"
#include "korund/transkrypcja.h"
#include "support/liczenie.h"

namespace muravel {

struct Zdanie {
  std::vector<std::size_t> slowa;  // which words of the transcript, never none
  float start = 0, koniec = 0;     // seconds
  std::vector<std::size_t> tresc;  // what it says: a number for each word, the same for equal words
  std::vector<std::size_t> rozne;  // those numbers in ascending order, each once
};

struct ZdaniaTarnika {
  // Of every word in the transcript.
  std::vector<KlasaSlowa> klasy;
  std::vector<WynikPca> werdykty;

  // Of every sentence, by start; the matrices have a row for each.
  std::vector<Zdanie> zdania;
  Macierz<float> cechy;            // its own 79 columns
  Macierz<float> sasiedztwo;       // 14 columns on those shortly after and before
  Macierz<float> podobienstwa;     // to each sentence, by their embeddings: 1 when equal
  Macierz<std::uint32_t> wspolne;  // how many different words it shares with each

  // Which share of the words of `a` is also in `b`.
  float pokrycie(std::size_t a, std::size_t b) const;
  // How alike two sentences are, by sense and by words: from -1 to 2.
  float zgodnosc(std::size_t a, std::size_t b) const {
    return pokrycie(a, b) + podobienstwa.wiersz(a)[b];
  }
  bool ten_sam_poczatek(std::size_t a, std::size_t b) const;
  // Of the sentences [od, ku) the one most like `a`; the first of several.
  std::optional<std::size_t> najzgodniejsze(std::size_t a, std::size_t od, std::size_t ku) const;
};

namespace kolumny_zdania {
inline constexpr std::size_t logit = 1, logp = 2, ile_slow = 4, wypelniacze = 7, urwane = 8;
}

// `ramek` is how many frames of 10 ms the recording has: what lies beyond them is no sentence.
ZdaniaTarnika cechy_zdan(const TranskrypcjaKorunda& transkrypcja, const MozgKorunda& mozg,
                         std::size_t ramek);

// The words of each sentence. Events and breaths belong to none.
std::vector<std::vector<std::size_t>> podziel_na_zdania(std::span<const SlowoToru> slowa,
                                                        std::span<const KlasaSlowa> klasy);

}  // namespace muravel
