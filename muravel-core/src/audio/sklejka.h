// An edit as one continuous sound: kept ranges of a source, joined so that no cut clicks, and
// inserted silences. Playback, listening files and exports all hear this one.
#pragma once
#include "audio/dzwiek.h"
#include "wspolne/rekordy.h"

#include <optional>
#include <vector>

namespace muravel {

// Where the edit jumps ahead in the source, what followed the old range fades out under the new
// one. A range beside an inserted silence fades by itself. The more the level changes there, the
// longer the fade; it is measured when it's first heard.
class Sklejka : public ZrodloDzwieku {
 public:
  // What happens where the edit jumps back in the source, so that nothing was cut out to fade.
  enum class SkokWstecz { bez_zmian, wyciszony };

  // The source must outlive it. Ranges end where the source does; empty ones are left out.
  Sklejka(ZrodloDzwieku& zrodlo, const std::vector<Seg>& segmenty,
          SkokWstecz skok_wstecz = SkokWstecz::bez_zmian);

  std::size_t kanalow() const override { return zrodlo_.kanalow(); }
  std::uint32_t czestotliwosc() const override { return zrodlo_.czestotliwosc(); }
  std::int64_t ramek() const override { return poczatki_.back(); }
  Kanaly czytaj(std::int64_t od, std::int64_t ile) override;

  // Where each piece begins on the edit's own timeline, then where the last one ends.
  const std::vector<std::int64_t>& poczatki() const { return poczatki_; }

 private:
  struct Przejscia {                            // frames
    std::int64_t przenikanie = 0;               // with what followed the piece before
    std::int64_t narastanie = 0, opadanie = 0;  // from and to silence
  };

  Kanaly kawalek(std::size_t nr, std::int64_t od, std::int64_t koniec);
  const Przejscia& przejscia(std::size_t nr);
  std::int64_t dlugosc_przenikania(std::size_t nr);
  Przejscia poziom_na_koncach(std::size_t nr);
  bool rozdzielone(std::size_t nr);

  ZrodloDzwieku& zrodlo_;
  std::vector<Seg> kawalki_;            // none is empty
  std::vector<std::int64_t> poczatki_;  // one more than pieces
  std::vector<std::optional<Przejscia>> przejscia_;
  SkokWstecz skok_wstecz_;
};

}  // namespace muravel
