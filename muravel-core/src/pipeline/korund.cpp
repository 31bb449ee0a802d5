/*
 * Takes an analysis from samples to chosen segments. A transcription, made here or handed in with
 * the settings, gives the words; utterances, take groups and acoustic features are then built in
 * that order, each from what the earlier steps left in the result. The cut model scores the
 * frames, Prelan judges the words with those scores at hand, and a second cut model may score the
 * frames again with Prelan's answers as extra columns. Segments are picked from all these
 * opinions.
 */
#include "pipeline/korund.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

#include "cut/ciecia.h"
#include "features/cechy.h"
#include "features/widmo.h"
#include "korund/asr.h"
#include "korund/prelan.h"
#include "korund/tarnik.h"
#include "support/pamiec.h"
#include "takes/ujecia.h"
#include "wspolne/bledy.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

// What later steps still need once the recogniser is freed.
struct Rozpoznane {
  TranskrypcjaKorunda transkrypcja;
  MozgKorunda mozg;
};

// The recogniser takes gigabytes: it's gone when this returns.
Rozpoznane rozpoznaj(const PotokAnalizy& potok, const std::filesystem::path& pakiet,
                     std::span<const float> probki, const PostepAnalizy& postep) {
  postep("przygotowanie modelu mowy", 0.1);
  // Asked before the model is loaded, so a missing whisper fails early, with the configured path
  // in the error.
  if (!whisper_dostepny(potok.whisper()))
    throw Blad(bledy::brak_korunda, {tekst_sciezki(potok.whisper().rdzen)});
  ModelKorunda model = wczytaj_korunda(pakiet, potok.whisper(), wybor_wykonania().urzadzenie);
  TranskrypcjaKorunda transkrypcja = transkrybuj_korundem(
      model, probki, std::nullopt, zacznij_etap(postep, "transkrypcja", 0.15, 0.55));
  // `model` dies here, and whatever isn't moved out goes with it.
  return {std::move(transkrypcja), std::move(model.pakiet.mozg)};
}

// Words are heard to begin a little before their first sound, so the first one may do so before the
// recording. The models learned from such times; nobody else has to know of them.
void przytnij_do_nagrania(AnalysisResult& wynik) {
  const auto przytnij = [](auto& mowa) {
    mowa.start = std::max(mowa.start, 0.0);
    // Compared with the start already clamped: a word from -0.30 to -0.05 becomes 0 to 0, never
    // one that ends before it starts.
    mowa.end = std::max(mowa.end, mowa.start);
  };
  std::ranges::for_each(wynik.words, przytnij);
  std::ranges::for_each(wynik.utterances, przytnij);
}

std::int64_t trwanie(std::span<const Seg> zakresy) {
  std::int64_t suma = 0;
  for (const Seg& zakres : zakresy) suma += zakres.r1 - zakres.r0;
  return suma;
}

// Chooses the segments by what the models said, one after another: the cut model of each frame,
// Prelan of each word, and the cut model again, which may not have been asked.
void wybierz_segmenty(const OpisModelu& opis, const WyjscieModeluCiec& pierwszy,
                      const ModelPrelana& prelan, const WynikPrelana& slowa,
                      const WyjscieModeluCiec& drugi, AnalysisResult& wynik) {
  // One model's scores per frame and the corrections that go with them. These are only views, so
  // the vectors behind them must outlive the call that cuts.
  struct Opinia {
    std::span<const float> ramki, poprawki;
  };
  // Reads utterances and take groups out of the result, so both must be filled in before.
  const auto potnij = [&](Opinia opinia, std::optional<float> prog) {
    return policz_ciecia({.siatka = opis.siatka,
                          .prob = opinia.ramki,
                          .czestotliwosc = wynik.sampleRate,
                          .przesuniecie_ms = opis.stala_ciec,
                          .wypowiedzi = wynik.utterances,
                          .grupy_ujec = wynik.takeGroups,
                          .poprawki = opinia.poprawki,
                          .prog = prog});
  };
  // Prelan judged no word: the first scores decide alone, with no threshold handed over, and the
  // comparison for freeroam is skipped.
  if (slowa.start.empty()) {
    wynik.segments = potnij({pierwszy.prob, pierwszy.offset}, std::nullopt);
    return;
  }

  const auto wedlug = [&](Opinia pierwsza, Opinia druga, bool z_drugiej) {
    // Empty frames mean that the second pass didn't run. Then the scores come from Prelan's word
    // decisions, while the corrections are still those of the first pass.
    if (z_drugiej && !druga.ramki.empty()) return potnij(druga, prelan.prog_ciecia);
    const std::vector<float> decyzje = decyzje_slow_prelana(prelan, pierwsza.ramki, slowa);
    return potnij({decyzje, pierwsza.poprawki}, prelan.prog_ciecia);
  };
  wynik.segments = wedlug({pierwszy.probB, pierwszy.offB}, {drugi.probB, drugi.offB},
                          prelan.drugi && prelan.drugi->ciecia_p);
  if (wynik.mode != tryb_freeroam) return;

  // This mode follows the stricter opinion, unless too little would be left.
  std::vector<Seg> krotsze = wedlug({pierwszy.prob, pierwszy.offset}, {drugi.prob, drugi.offset},
                                    prelan.drugi && prelan.drugi->ciecia_s);
  // If the first cut keeps 1000 and the stricter one 550, that is under 600: the warning is set
  // and the longer cut stays. With 700 the stricter one replaces it.
  wynik.ostrzezenieSkrotu = double(trwanie(krotsze)) < 0.6 * double(trwanie(wynik.segments));
  if (!wynik.ostrzezenieSkrotu) wynik.segments = std::move(krotsze);
}

}  // namespace

std::vector<Word> slowa_korundu(std::span<const SlowoToru> slowa) {
  std::vector<Word> wynik;
  for (const SlowoToru& slowo : slowa) {
    std::string_view rdzen = przyciety(slowo.tekst);
    // Closing punctuation is dropped for the test only, so "(wdech)," counts as an event too. Text
    // of nothing but such marks leaves an empty core and is kept as a word.
    rdzen = rdzen.substr(0, rdzen.find_last_not_of(".,!?") + 1);
    if (rdzen.starts_with('(') && rdzen.ends_with(')')) continue;
    wynik.push_back({.w = slowo.tekst,
                     .start = slowo.start,
                     .end = slowo.koniec,
                     .conf = slowo.pewnosc,
                     .min_conf = slowo.pewnosc});
  }
  return wynik;
}

void potnij_korundem(PotokAnalizy& potok, const OpisModelu& opis,
                     const UstawieniaAnalizy& ustawienia, std::vector<float> probki,
                     const PostepAnalizy& postep, AnalysisResult& wynik) {
  const std::filesystem::path pakiet = potok.modele() / "korund8_pakiet";
  const std::filesystem::path onnx = potok.modele() / "onnx";
  // Comes before the recogniser loads, so that its gigabytes needn't share memory with an earlier
  // one.
  potok.zwolnij_rozpoznawanie();
  // A transcription handed in skips the recogniser altogether; only the `mozg` part is then read,
  // from its own file.
  const Rozpoznane rozpoznane = ustawienia.transkrypcja_korundu
                                    ? Rozpoznane{*ustawienia.transkrypcja_korundu,
                                                 wczytaj_mozg(pakiet / "korund_mozg.safetensors")}
                                    : rozpoznaj(potok, pakiet, probki, postep);
  const TranskrypcjaKorunda& transkrypcja = rozpoznane.transkrypcja;
  wynik.words = slowa_korundu(transkrypcja.slowa);
  raport_pamieci("Korund: ASR zwolniony");

  const PostepPracy slucham = zacznij_etap(postep, "cechy akustyczne", 0.55, 0.75);
  wynik.utterances = wypowiedzi_ze_slow(wynik.words, wynik.silences);
  wynik.takeGroups = grupy_ujec(wynik.utterances);
  // The one row count for the matrices built per frame below, which are laid side by side.
  const std::size_t ramek = Ramki{opis.siatka.krok(), probki}.ile();
  const ZdaniaTarnika zdania = cechy_zdan(transkrypcja, rozpoznane.mozg, ramek);
  // The cut model sees more of each frame than the usual columns: its words and sentences.
  const Macierz<float> slowa_i_zdania = obok_siebie(
      mozg_korundu(transkrypcja, rozpoznane.mozg, ramek),
      sciezka_ramek_tarnika(zdania, uruchom_tarnika(wczytaj_tarnika(pakiet, onnx), zdania), ramek));
  CechyAkustyczne cechy({.hop = opis.siatka.krok(),
                         .probki = probki,
                         .slowa = wynik.words,
                         .wypowiedzi = wynik.utterances,
                         .grupy_ujec = wynik.takeGroups},
                        WysokoscGlosu::bezwzgledna, &slowa_i_zdania, slucham);
  raport_pamieci("cechy");

  WyjscieModeluCiec pierwszy =
      potok.ocen_ramki(opis, cechy.wiersze(), zacznij_etap(postep, "liczenie cięć", 0.75, 0.82));
  // With a single output both opinions share its scores; otherwise Prelan and the choice of
  // segments would get an empty span.
  if (pierwszy.probB.empty()) pierwszy.probB = pierwszy.prob;
  wynik.prob = pierwszy.prob;
  raport_pamieci("Korund");

  const PostepPracy poprawiam = zacznij_etap(postep, "liczenie cięć", 0.82, 0.92);
  const ModelPrelana prelan = wczytaj_prelana(pakiet, onnx);
  const WynikPrelana slowa =
      uruchom_prelana(prelan, transkrypcja, zdania, pierwszy.prob, pierwszy.probB, probki);
  // Stays empty unless the second pass runs, which is how wybierz_segmenty can tell.
  WyjscieModeluCiec drugi;
  if (prelan.drugi && !slowa.start.empty()) {
    const Macierz<float> decyzje = slowa_na_ramki(prelan, slowa, prelan.drugi->luka, ramek);
    drugi = potok.ocen_ramki(opis_modelu("korund_drugi"), obok_siebie(cechy.wiersze(), decyzje),
                             poprawiam);
  }
  wybierz_segmenty(opis, pierwszy, prelan, slowa, drugi, wynik);
  // Last, because the features and cuts above work with the times as heard, even those below zero.
  przytnij_do_nagrania(wynik);
}

}  // namespace muravel
