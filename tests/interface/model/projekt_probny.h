// Small projects for tests of the model: 100 s at 1000 samples a second, so that positions read as
// milliseconds.
#pragma once
#include <gmock/gmock.h>

#include "interface/model/model_edytora.h"

namespace muravel {

inline void PrintTo(const Seg& seg, std::ostream* gdzie) {
  *gdzie << (seg.cisza ? "cisza " : "") << seg.r0 << "-" << seg.r1;
}

namespace interfejs {

struct OpisProjektu {
  std::vector<Seg> fragmenty;  // what the analysis proposes
  std::vector<Zasieg> slowa{{1, 99}};
  std::vector<Cisza> cisze = {};
  std::vector<KlipInfo> klipy = {};
  std::optional<MontazDto> montaz = {};
};

inline ProjektOtwarty projektProbny(OpisProjektu opis) {
  ProjektOtwarty projekt;
  projekt.info.id = {"proba"};
  projekt.info.zrodloNazwa = "rozmowa.wav";
  projekt.info.klipy = std::move(opis.klipy);
  projekt.montaz = std::move(opis.montaz);

  Analiza& analiza = projekt.analiza;
  analiza.sampleRate = 1000;
  analiza.duration = 100;
  analiza.peakStep = 5;
  analiza.thresholds = {0.85, 0.6, 0.3};
  std::vector<Slowo> slowa;
  for (const Zasieg& czas : opis.slowa)
    slowa.push_back({"s" + std::to_string(slowa.size()), czas.start, czas.end, 1, 1});
  analiza.words = std::move(slowa);
  analiza.silences = std::move(opis.cisze);
  analiza.segments = std::move(opis.fragmenty);
  std::vector<std::int8_t> szczyty(20000);  // loud and quiet by turns, as speech is
  for (std::size_t i = 0; i < szczyty.size(); ++i) szczyty[i] = i / 20 % 2 ? 100 : 20;
  analiza.lo = analiza.hi = std::move(szczyty);
  return projekt;
}

// A model of pieces of the recording.
struct ModelProbny : ModelEdytora {
  ModelProbny(std::vector<Seg> fragmenty) : ModelEdytora(projektProbny({std::move(fragmenty)})) {}
  explicit ModelProbny(OpisProjektu opis) : ModelEdytora(projektProbny(std::move(opis))) {}

  const std::vector<Seg>& lista() const { return segments().lista(); }
};

}  // namespace interfejs
}  // namespace muravel
