// The tracks of a recording as one sound, read by position straight from its file: a film can be
// listened to at once, before anything of it has been extracted.
#pragma once
#include "audio/dzwiek.h"

#include <filesystem>
#include <memory>
#include <span>
#include <vector>

namespace muravel {

// Whether positions in the file can be found again to the sample.
bool czytelny_wprost(const std::filesystem::path& plik);

// Sounds like the decoded tracks, mixed. A place that is nearby is reached by decoding on, any
// other one by a jump. What can't be decoded is silent.
class SciezkiNagrania : public ZrodloDzwieku {
 public:
  // The tracks by StrumienAudio::indeks, at least one. Those whose rate isn't the first one's are
  // left out. Throws BladMediow.
  SciezkiNagrania(std::filesystem::path plik, const std::vector<std::int32_t>& sciezki,
                  std::int64_t ramek);
  ~SciezkiNagrania() override;

  std::size_t kanalow() const override { return kanalow_; }  // 1 or 2
  std::uint32_t czestotliwosc() const override { return czestotliwosc_; }
  std::int64_t ramek() const override { return ramek_; }
  Kanaly czytaj(std::int64_t od, std::int64_t ile) override;

  // In the order of the tracks, at first 1; those without a gain fall silent.
  void ustaw_glosnosci(std::span<const float> glosnosci);

  std::size_t skokow() const { return skokow_; }  // jumps made so far

 private:
  class Sciezka;
  struct Plik;

  bool przygotuj(std::int64_t od, std::int64_t koniec);
  bool potrzebny_skok(std::int64_t od) const;
  void otworz_od_nowa();
  void skocz(std::int64_t ramka);
  bool wczytaj(std::int64_t od, std::int64_t koniec);
  bool zdekoduj_pakiet();

  std::unique_ptr<Plik> plik_;
  std::vector<Sciezka> sciezki_;
  std::size_t kanalow_ = 1;
  std::uint32_t czestotliwosc_ = 0;
  std::int64_t ramek_;
  std::size_t skokow_ = 0;
};

}  // namespace muravel
