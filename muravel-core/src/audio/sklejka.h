// An edit as one continuous sound: kept ranges of a source, joined so that no cut clicks, and
// inserted silences. Playback, listening files and exports all hear this one.
#pragma once
#include "audio/dzwiek.h"
#include "wspolne/rekordy.h"

#include <optional>
#include <vector>

namespace muravel {

// Where the edit jumps ahead in the source, what followed the old range fades out under the new
// one. A range beside an inserted silence fades by itself. The more the levels on both sides
// differ, the longer the fade.
class Sklejka : public ZrodloDzwieku {
 public:
  // What happens where the edit jumps back in the source, so that nothing was cut out to fade.
  enum class SkokWstecz { bez_zmian, wyciszony };

  // The source must outlive it. Ranges end where the source does.
  Sklejka(ZrodloDzwieku& zrodlo, std::vector<Seg> segmenty,
          SkokWstecz skok_wstecz = SkokWstecz::bez_zmian);

  std::size_t kanalow() const override { return zrodlo_.kanalow(); }
  std::uint32_t czestotliwosc() const override { return zrodlo_.czestotliwosc(); }
  std::int64_t ramek() const override { return poczatki_.back(); }
  Kanaly czytaj(std::int64_t od, std::int64_t ile) override;

  // Where each segment begins on the edit's own timeline, then where the last one ends.
  const std::vector<std::int64_t>& poczatki() const { return poczatki_; }

 private:
  ZrodloDzwieku& zrodlo_;
  std::vector<Seg> segmenty_;
  std::vector<std::int64_t> poczatki_;
  SkokWstecz skok_wstecz_;
};

}  // namespace muravel
