// The sound of a recording as it lies on the timeline of another one.
#pragma once
#include <cstdint>
#include <memory>

#include "audio/dzwiek.h"
#include "support/liczenie.h"
#include "synchro/mapa_czasu.h"

namespace muravel {

// Silent where the recording wasn't running. Moves it by whole samples when its clock and rate
// allow, else between them.
class NaOsi : public ZrodloDzwieku {
 public:
  NaOsi(std::unique_ptr<ZrodloDzwieku> nagranie, const MapaCzasu& mapa, std::uint32_t czestotliwosc,
        std::int64_t ramek);

  std::size_t kanalow() const override { return nagranie_->kanalow(); }
  std::uint32_t czestotliwosc() const override { return czestotliwosc_; }
  std::int64_t ramek() const override { return ramek_; }
  Kanaly czytaj(std::int64_t od, std::int64_t ile) override;

 private:
  Kanaly przelicz(std::int64_t od, std::int64_t ile);

  std::unique_ptr<ZrodloDzwieku> nagranie_;
  std::uint32_t czestotliwosc_;
  std::int64_t ramek_;
  ZakresProbek zgodne_;
  double poczatek_, krok_;  // in samples of the recording: at the timeline's start, and per sample
  Macierz<float> filtr_;    // a row of taps for each fraction of a sample; empty for a plain move
};

// A recording on the timeline that gives way to the reference's own sound where neither it nor
// those heard beside it were running, as loud as the recording itself.
class BezDziur : public ZrodloDzwieku {
 public:
  // Both lie on the same timeline; reading them for the loudness takes a while.
  BezDziur(std::unique_ptr<ZrodloDzwieku> nagranie, std::unique_ptr<ZrodloDzwieku> odniesienie,
           const ZakresProbek& pokryte, std::vector<ZakresProbek> pokryte_obok = {});

  bool sa_dziury() const { return !dziury_.empty(); }
  float wzmocnienie() const { return wzmocnienie_; }  // of the reference

  std::size_t kanalow() const override { return nagranie_->kanalow(); }
  std::uint32_t czestotliwosc() const override { return nagranie_->czestotliwosc(); }
  std::int64_t ramek() const override { return nagranie_->ramek(); }
  Kanaly czytaj(std::int64_t od, std::int64_t ile) override;

 private:
  float udzial_odniesienia(Probka ramka, const ZakresProbek& dziura) const;

  std::unique_ptr<ZrodloDzwieku> nagranie_, odniesienie_;
  Probka koniec_;  // of the part of the timeline that the reference has
  std::vector<ZakresProbek> dziury_;
  float wzmocnienie_ = 1;
};

}  // namespace muravel
