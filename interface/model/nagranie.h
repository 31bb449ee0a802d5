// The opened project's recording and what the analysis heard in it. Times are source seconds,
// positions source samples.
#pragma once
#include <optional>

#include "bridge/rekordy.h"
#include "interface/model/piramida.h"
#include "wspolne/pozycje.h"
#include "wspolne/siatka_klatek.h"

namespace muravel::interfejs {

class Nagranie {
 public:
  explicit Nagranie(ProjektOtwarty projekt);

  // After "save as" the model goes on with the copy.
  const ProjektOtwarty& projekt() const { return projekt_; }
  const IdProjektu& id() const { return projekt_.info.id; }
  void przejdzNaKopie(ProjektInfo kopia, std::string folder);
  // As they are stored now: somebody else has worked on the project.
  void ustawInfo(ProjektInfo info) { projekt_.info = std::move(info); }
  void ustawZrodlo(ProjektOtwarty otwarty) {  // its files were located; others may be away
    projekt_.zrodlo = std::move(otwarty.zrodlo);
    projekt_.powod = std::move(otwarty.powod);
    projekt_.info = std::move(otwarty.info);
  }
  void ustawDostepne() {  // its files have been away
    projekt_.zrodlo = projekt_.info.sciezka;
    projekt_.info.zrodloDostepne = true;
  }
  void ustawPlan(std::optional<PlanKamerDto> plan) {
    if (projekt_.montaz) projekt_.montaz->plan = std::move(plan);
  }

  const Analiza& analiza() const { return projekt_.analiza; }
  std::uint32_t sampleRate() const { return analiza().sampleRate; }
  std::int64_t dlugosc() const;            // samples
  std::int64_t probka(double czas) const;  // the nearest
  double czas(std::int64_t probka) const { return static_cast<double>(probka) / sampleRate(); }

  int klip(std::int64_t probka) const;  // which of the joined recordings

  // The frames of its video, set once. Without one every sample is as good.
  const std::optional<SiatkaKlatek>& siatka() const { return siatka_; }
  bool ustawSiatke(double klatkiNaSekunde);  // false: there was one, or it has none
  std::int64_t doKlatki(std::int64_t probka) const;
  std::int64_t klatka() const { return siatka_ ? siatka_->poczatek(1) : 0; }  // samples in one

  // What its file holds, once that was looked at.
  struct Media {
    bool maObraz = false;
    int sciezekAudio = 0, kanaly = 2;  // of the track that was analysed
    std::optional<int> bityProbki;
  };
  const Media& media() const { return media_; }
  void ustawMedia(const Sonda& sonda);

  double peaksRate() const { return static_cast<double>(sampleRate()) / analiza().peakStep; }
  const PiramidaSzczytow& piramida() const;  // made when it is first drawn

  // --- Words, by their index. The range is where a word is heard.
  int ileSlow() const { return static_cast<int>(analiza().words.size()); }
  const Slowo& slowo(int i) const { return analiza().words[static_cast<std::size_t>(i)]; }
  Zasieg zasiegSlowa(int i) const;
  // Some recognisers give words without a length: of them this much is cut, and comes back.
  static constexpr double najkrotszeSlowo = 0.01;
  ZakresProbek probkiSlowa(int i) const;
  // From the end of the word before these words to the start of the one after them.
  Zasieg miedzySasiadami(int pierwsze, int ostatnie) const;
  int firstWordAtOrAfter(double x) const;           // ileSlow(): there is none
  int firstWordOverlappingOrAfter(double x) const;  // the word at x, else the next

  int slowoKonczaceSiePo(double x) const;  // the first word still heard after x
  int slowoPrzed(double x) const;          // the last word that began before x; -1: none
  bool czyMaSlyszalneSlowo(ZakresProbek zakres) const;  // more than a quarter of one

  // The silences that overlap a range, by their start.
  std::vector<Cisza> ciszeW(double od, double to) const;

 private:
  ProjektOtwarty projekt_;
  std::vector<Cisza> cisze_;           // by their start
  std::vector<double> ciszeMaxKonca_;  // the latest end among each one and all before it
  std::optional<SiatkaKlatek> siatka_;
  Media media_;
  mutable std::optional<PiramidaSzczytow> piramida_;
};

}  // namespace muravel::interfejs
