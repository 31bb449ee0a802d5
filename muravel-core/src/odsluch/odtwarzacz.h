// The edit as it is heard: its sound at the device's rate and tempo, block by block. For one
// thread; it knows no clock. Positions are samples of the edit's own timeline.
#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "audio/sklejka.h"
#include "odsluch/tasma.h"
#include "odsluch/zmiana_tempa.h"

namespace muravel {

// What an edit cuts. Reading it never fails: what isn't there is silent.
struct SluchanyDzwiek {
  std::string opis;  // where it comes from
  std::unique_ptr<ZrodloDzwieku> zrodlo;
  std::function<void(std::span<const float>)> ustaw_glosnosci;  // none when it has no tracks
};

class Odtwarzacz {
 public:
  Odtwarzacz(SluchanyDzwiek dzwiek, const std::vector<Seg>& segmenty);
  ~Odtwarzacz();

  const Sklejka& montaz() const { return *montaz_; }
  const FormatWyjscia& wyjscie() const { return wyjscie_; }
  bool ma_sciezki() const { return dzwiek_.ustaw_glosnosci != nullptr; }

  // --- Changes. `przejdz` has to follow each of them.

  void nowe_wyjscie(const FormatWyjscia& format);
  void zmien_montaz(const std::vector<Seg>& segmenty);
  void zmien_glosnosci(std::span<const float> glosnosci);  // of its tracks, when it has any
  void zmien_tempo(std::optional<double> tempo);           // 0.5 to 4; none also suspends FastCut
  // Hurries through the middle of long segments. Once it's off, so is any other tempo.
  void zmien_fastcut(bool wlaczony);

  // --- Playing

  void zacznij(double pozycja);  // FastCut takes its time again
  void przejdz(double pozycja);
  double pozycja() const { return static_cast<double>(ramka_) * krok_; }
  bool koniec() const { return ramka_ >= dlugosc(); }

  // The next sound; after the last of it, that the edit ends.
  Blok dalej();
  // The same until there are as many frames as are wanted, which may change meanwhile.
  std::vector<Blok> dalej(const std::function<std::uint64_t()>& ramek);

  std::size_t zapas() const;  // frames that should be ready for the device

 private:
  class PoKolei;

  std::int64_t dlugosc() const;  // in the device's frames
  std::int64_t koniec_kawalka(double pozycja) const;
  double cel_fastcut() const;
  std::vector<float> na_kanaly(const Kanaly& dzwiek) const;

  SluchanyDzwiek dzwiek_;
  std::unique_ptr<Sklejka> montaz_;
  FormatWyjscia wyjscie_;
  // The edit at the device's rate, then endless silence; and what that reads.
  std::unique_ptr<ZrodloDzwieku> na_wyjscie_;
  PoKolei* po_kolei_ = nullptr;
  double krok_ = 1;         // samples of the edit in one frame of the device
  std::int64_t ramka_ = 0;  // that comes next

  bool fastcut_ = false;
  std::optional<double> tempo_;         // none: as it was recorded
  std::optional<double> spokojnie_do_;  // where FastCut may begin; decided where playing begins
  std::optional<ZmianaTempa> zmiana_tempa_;
};

}  // namespace muravel
