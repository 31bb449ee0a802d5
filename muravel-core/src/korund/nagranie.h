// A recording as the Korund models hear it: window by window. For one thread.
#pragma once
#include <optional>
#include <span>
#include <vector>

#include "korund/okna.h"
#include "korund/pakiet.h"
#include "korund/wyrownanie.h"
#include "platforma/pliki.h"

namespace muravel {

// Encoder states of windows in a temporary work file, gone with this object: those of an hour take
// a gigabyte. Without a file it keeps nothing.
class MagazynEnkodera {
 public:
  explicit MagazynEnkodera(std::size_t okien);

  bool ma(std::size_t okno) const { return zapisane_[okno]; }
  void zachowaj(std::size_t okno, std::span<const float> stany);  // if there is room for them
  bool wczytaj(std::size_t okno, std::span<float> stany) const;

 private:
  std::optional<NowaTresc> miejsce_;  // never put in place: its file goes with it
  std::optional<Plik> plik_;          // kept open: the file may be deleted while it is used
  std::vector<bool> zapisane_;
};

class NagranieKorunda {
 public:
  // Mono, 16 kHz. Both must outlive this object.
  NagranieKorunda(const ModelKorunda& model, std::span<const float> probki);

  const ModelKorunda& model() const { return model_; }
  std::span<const float> probki() const { return probki_; }
  const std::vector<Odcinek>& okna() const { return okna_; }

  // Encoder states of windows od … ku - 1. Every window is encoded once, in order; from then on
  // `ctc` knows it.
  std::vector<float> stany_enkodera(std::size_t od, std::size_t ku);
  const std::vector<SluchCtc>& ctc() const { return ctc_; }

  std::vector<float> stan_okna(std::size_t okno) const;
  // Of any stretches, encoded afresh; each has the room of a window.
  std::vector<float> zakoduj(std::span<const Odcinek> odcinki) const;

 private:
  const ModelKorunda& model_;
  std::span<const float> probki_;
  std::vector<Odcinek> okna_;
  MagazynEnkodera magazyn_;
  std::vector<SluchCtc> ctc_;
};

// How many windows are encoded at once: MURAVEL_WHISPER_PACZKA, else 2.
std::size_t rozmiar_paczki();

}  // namespace muravel
