// What the cut model knows of every frame of a recording.
#pragma once
#include <cstdint>
#include <span>

#include "features/widmo.h"
#include "project/rekordy.h"
#include "support/liczenie.h"
#include "support/rownolegle.h"

namespace muravel {

// Columns of the matrix, in order; those that the caller adds come last.
namespace kolumny_cech {
inline constexpr std::size_t widmo = 0;      // 80: log-mel spectrum
inline constexpr std::size_t glos = 80;      // 9: voicing, flatness, energies, pitch
inline constexpr std::size_t kontekst = 89;  // 12: place among words, utterances and takes
inline constexpr std::size_t dodatkowe = 101;
}  // namespace kolumny_cech

// What the second pitch column holds: the pitch itself, or its distance from the speaker's mean.
enum class WysokoscGlosu { bezwzgledna, wzgledna };

struct MaterialCech {
  std::size_t hop;                // samples per frame
  std::span<const float> probki;  // mono at 16 kHz
  std::span<const Word> slowa;    // in time order, as the utterances
  std::span<const Utterance> wypowiedzi;
  std::span<const std::vector<std::uint64_t>> grupy_ujec;  // indices into the utterances
};

// Of this the 12 columns that tell where a frame lies among words, utterances and takes.
Wiersze kontekst_ramek(const MaterialCech& material);

// A row for every frame. Rows are made as they are read: hours of them would fill the memory.
class CechyAkustyczne {
 public:
  // `dodatkowe` brings further columns, at least as many rows as there are frames, and must outlive
  // this. The voice is measured at once.
  CechyAkustyczne(const MaterialCech& material, WysokoscGlosu druga_wysokosc,
                  const Macierz<float>* dodatkowe = nullptr, const PostepPracy& postep = {});

  Wiersze wiersze();

 private:
  std::span<const float> czytaj(std::size_t od, std::size_t ku);
  void zapomnij_przed(std::size_t ramka);
  void dolicz();

  Ramki ramki_;
  Wiersze kontekst_;
  const Macierz<float>* dodatkowe_;
  Macierz<float> glos_;
  Macierz<float> okno_;  // the rows that were read last, and some that follow
  std::size_t od_ = 0;   // the first of them
};

}  // namespace muravel
