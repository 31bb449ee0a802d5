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

  // The segments that are heard, none of them empty.
  const std::vector<Seg>& kawalki() const { return kawalki_; }
  // Where each piece begins on the edit's own timeline, then where the last one ends.
  const std::vector<std::int64_t>& poczatki() const { return poczatki_; }

  // The piece that holds a frame of the edit; none outside of it.
  std::optional<std::size_t> ktory_kawalek(std::int64_t ramka) const;
  // Which frame of the source plays there; none in a silence.
  std::optional<std::int64_t> w_zrodle(std::int64_t ramka) const;
  // Where a frame of the source plays: of several places the one nearest to `blisko`.
  std::optional<std::int64_t> ze_zrodla(std::int64_t ramka, std::int64_t blisko) const;

 private:
  // Frames; measured when the piece is first heard there.
  struct Przejscia {
    std::optional<std::int64_t> przenikanie;           // with what followed the piece before
    std::optional<std::int64_t> narastanie, opadanie;  // from and to silence
  };

  Kanaly kawalek(std::size_t nr, std::int64_t od, std::int64_t koniec);
  const Kanaly& ciag_dalszy(std::size_t nr);
  std::int64_t przenikanie(std::size_t nr);
  std::int64_t narastanie(std::size_t nr);
  std::int64_t opadanie(std::size_t nr);
  std::int64_t zmierz_przenikanie(std::size_t nr);
  std::int64_t zmierz_brzeg(std::size_t nr, std::int64_t od, std::int64_t ile);
  bool rozdzielone(std::size_t nr);

  ZrodloDzwieku& zrodlo_;
  std::vector<Seg> kawalki_;            // none is empty
  std::vector<std::int64_t> poczatki_;  // one more than pieces
  std::vector<Przejscia> przejscia_;
  struct {
    std::size_t nr = 0;  // of the piece that it fades under; 0: none yet
    Kanaly dzwiek;
  } ciag_dalszy_;
  SkokWstecz skok_wstecz_;
};

// The same ranges of a sound that has another rate than the one they are counted at.
std::vector<Seg> w_tempie(std::vector<Seg> segmenty, std::uint64_t z, std::uint64_t na);

}  // namespace muravel
