/*
 * Turns a recording into an AnalysisResult: transcript, segments, cuts and the figures that go
 * with them. The sound is decoded once, measured on the way and kept only as the models need it.
 * Then either the Korund path or `potnij` finds the segments, and both paths meet again where the
 * cuts are listed. One result is handed through the steps by reference, and later steps read
 * fields that earlier ones wrote, so their order matters. PotokAnalizy keeps loaded models from
 * one run to the next.
 */
#include "pipeline/analiza.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <iterator>
#include <numbers>
#include <utility>

#include "audio/cisza.h"
#include "audio/szczyty.h"
#include "cut/ciecia.h"
#include "features/cechy.h"
#include "features/probkowanie.h"
#include "media/blad_mediow.h"
#include "media/dekoder_dzwieku.h"
#include "model/foldery.h"
#include "pipeline/korund.h"
#include "platforma/pamiec.h"
#include "support/liczenie.h"
#include "support/pamiec.h"
#include "takes/ujecia.h"
#include "wspolne/bledy.h"
#include "wspolne/dziennik.h"
#include "wspolne/liczby.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

// Returns the sound as the models hear it, and measures it while it is decoded: as it lies in the
// file, hours of it would fill the memory.
std::vector<float> wczytaj_dzwiek(const std::filesystem::path& plik,
                                  std::optional<std::int32_t> strumien, AnalysisResult& wynik) {
  constexpr std::uint64_t szczytow_na_sekunde = 200;
  DekoderDzwieku dekoder(plik, {.strumien = strumien, .kanalow = 1});
  const std::uint32_t hz = dekoder.czestotliwosc();
  // The models know stereo by a mix that is 3 dB louder than its channels. Nobody wants to see
  // that.
  const float skala = dekoder.kanalow_nagrania() == 2 ? std::numbers::sqrt2_v<float> / 2 : 1;
  SzczytyFali szczyty = szczyty_bloku({}, hz, szczytow_na_sekunde);
  PomiarCiszy cisza(hz);
  std::uint64_t ramek = 0;

  // A whole number of peak windows, so that peaks computed portion by portion join without a
  // partial window between them; only the last portion may be shorter. If a peak covers 240
  // samples, a portion has 24000.
  const std::size_t porcja = 100 * szczyty.probek_na_szczyt;
  std::vector<float> probki;  // the portion that was handed on last, and what follows it
  // Hands on one portion per call, and an empty span once the decoder has run dry. The span points
  // into `probki`, so it holds only until the next call, which erases that portion first. Blocks
  // rarely end where a portion does; what is left over opens the next one. The negated comparison
  // below turns NaN into 0 as well, since NaN is not less than anything.
  const auto dalej = [&]() -> std::span<const float> {
    probki.erase(probki.begin(), probki.begin() + std::min(probki.size(), porcja));
    while (probki.size() < porcja) {
      const auto blok = dekoder.dalej();
      if (blok.empty()) break;
      // No sound is that loud: one damaged sample would spoil what the models hear for minutes.
      std::ranges::replace_copy_if(
          blok[0], std::back_inserter(probki), [](float x) { return !(std::abs(x) < 1e6f); }, 0.0f);
    }
    const auto nowe = std::span(probki).first(std::min(probki.size(), porcja));
    // The scale goes to the peaks alone: silence is measured, and the models are fed, from the mix
    // as it was decoded.
    szczyty.dolacz(szczyty_bloku(nowe, hz, szczytow_na_sekunde, skala));
    cisza.dodaj(nowe);
    ramek += nowe.size();
    return nowe;
  };
  // This call drives the decoding by asking `dalej` for portions. The peaks, the silences and the
  // frame count are complete only after it returns, so the result is filled in below it.
  std::vector<float> dla_modeli = do_16k(hz, dekoder.spodziewanych_ramek(), dalej);

  wynik.sampleRate = hz;
  // Taken from the frames that were really decoded, not from the expected number. No frames give
  // 0, which `analizuj` treats as a recording without sound.
  wynik.duration = double(ramek) / hz;
  wynik.silences = cisza.cisze();
  wynik.peakStep = szczyty.probek_na_szczyt;
  wynik.lo = std::move(szczyty.lo);
  wynik.hi = std::move(szczyty.hi);
  return dla_modeli;
}

std::vector<Word> transkrybuj(PotokAnalizy& potok, std::span<const float> probki,
                              const PostepAnalizy& postep) {
  return jako("asr", [&] {
    postep("przygotowanie modelu mowy", 0.1);
    const ModelParakeeta& parakeet = potok.parakeet();
    std::vector<Word> slowa =
        transkrybuj_parakeet(parakeet, probki, zacznij_etap(postep, "transkrypcja", 0.15, 0.55));
    // One confidence that is NaN or infinite fails the whole transcription, before such a number
    // can reach later steps.
    for (const Word& slowo : slowa)
      if (!std::isfinite(slowo.conf))
        throw Blad(fmt::format("pewność słowa {} nie jest liczbą", slowo.w));
    return slowa;
  });
}

// Among what the freeroam mode chooses: how good each utterance is, and how many of them may go.
struct WyborFreeroam {
  std::vector<Utterance> wypowiedzi;
  std::vector<double> ranking;  // empty when the head can't be had: the cut model decides alone
  double budzet;
};

WyborFreeroam wybierz_freeroam(PotokAnalizy& potok, const OpisModelu& opis,
                               const UstawieniaAnalizy& ustawienia, std::span<const float> probki,
                               const Wiersze& kontekst, const AnalysisResult& wynik,
                               const PostepPracy& postep) {
  constexpr double najdluzsza = 30;
  // The program's own small models know how speech sounds, not what it says: by that alone they'd
  // drop short answers.
  const bool male = sciezki_modelu(opis, potok.modele()).front().parent_path().parent_path() ==
                    domyslne_modele(potok.modele());
  // A budget from the settings wins, even 0. Without one it starts at 0 for the small models and
  // at 0.2 for others, and the head may replace it below.
  WyborFreeroam wybor{
      .wypowiedzi = ciecia_freeroam(opis.siatka, wynik.prob, wynik.utterances, najdluzsza),
      .ranking = {},
      .budzet = ustawienia.budzet.value_or(male ? 0 : 0.2)};
  try {
    // The head comes first: if it can't be loaded, the encoder isn't run over the whole recording
    // for nothing. A Blad from either, or from running the head, is only logged, and the
    // utterances and budget set above stand with an empty ranking.
    const GlowicaFreeroam& glowica = jako(
        "glowica Freeroam", [&]() -> auto& { return potok.glowica(); });
    const Macierz<float> stany =
        jako("asr", [&] { return stany_enkodera_parakeet(potok.parakeet(), probki, postep); });
    raport_pamieci("stany enkodera");
    const WynikGlowicy ocena = jako("glowica Freeroam", [&] {
      return uruchom_glowice_freeroam(glowica, opis.siatka, kontekst, stany, wybor.wypowiedzi);
    });
    // One score per utterance, in the order of `wybor.wypowiedzi`, to be joined with the head's
    // ranking of the same list.
    std::vector<double> akustyczny;
    for (const Utterance& wypowiedz : wybor.wypowiedzi)
      akustyczny.push_back(ocena_wypowiedzi(opis.siatka, wynik.prob, wypowiedz));
    wybor.ranking = polacz_ranking(akustyczny, ocena.ranking);
    if (!ustawienia.budzet)
      wybor.budzet = budzet_z_glowicy(opis.siatka, wynik.prob, wybor.wypowiedzi, ocena.p_zostaje,
                                      ustawienia.sila);
  } catch (const Blad& blad) {
    dziennik("głowica Freeroam niedostępna, ranking akustyczny: {}", blad.what());
  }
  return wybor;
}

// A recording with many cuts sets its own standard for what a sure one is.
Thresholds progi_z_ciec(const Thresholds& kalibracja, std::span<const Cut> ciecia) {
  constexpr std::size_t malo_ciec = 14;
  // 14 cuts still use the calibration; from 15 on the quantiles count.
  if (ciecia.size() <= malo_ciec) return kalibracja;
  std::vector<double> pewnosci;
  for (const Cut& ciecie : ciecia) pewnosci.push_back(ciecie.conf);
  // The calibrated value is a floor, so a recording can raise a threshold but not lower it, apart
  // from rounding to three decimals. With a floor of 0.6, a quantile of 0.7236 gives 0.724 and one
  // of 0.5 gives 0.6.
  const auto prog = [&](double q, double najmniej) {
    return polowa_od_zera(std::max(kwantyl(pewnosci, q), najmniej) * 1000) / 1000;
  };
  return {.pewne = prog(0.3, kalibracja.pewne),
          .dobre = prog(0.12, kalibracja.dobre),
          .wahanie = prog(0.04, kalibracja.wahanie)};
}

double srednia_pewnosc(std::span<const Cut> ciecia) {
  // Without cuts there is nothing to divide by, and the confidence is 0.
  if (ciecia.empty()) return 0;
  double suma = 0;
  for (const Cut& ciecie : ciecia) suma += ciecie.conf;
  return suma / double(ciecia.size());
}

// The segments in which no word begins.
std::vector<std::uint64_t> segmenty_bez_mowy(const AnalysisResult& wynik) {
  const double hz = double(wynik.sampleRate);
  std::vector<std::uint64_t> bez_mowy;
  for (std::size_t i = 0; i < wynik.segments.size(); ++i) {
    const auto& [r0, r1, cisza] = wynik.segments[i];
    // The binary search needs the words sorted by start. Segment bounds are samples: at 48000 Hz,
    // 48000 to 96000 means 1 s up to 2 s. A word starting at 1.0 counts, one at 2.0 doesn't, nor
    // does one that began earlier and runs into the segment.
    const auto slowo = std::ranges::lower_bound(wynik.words, double(r0) / hz, {}, &Word::start);
    if (slowo == wynik.words.end() || slowo->start >= double(r1) / hz) bez_mowy.push_back(i);
  }
  return bez_mowy;
}

// From the sound to the segments.
void potnij(PotokAnalizy& potok, const OpisModelu& opis, const UstawieniaAnalizy& ustawienia,
            std::span<const float> probki, const PostepAnalizy& postep, AnalysisResult& wynik) {
  // Words given in the settings are copied and the speech model isn't run for them.
  wynik.words = ustawienia.slowa ? *ustawienia.slowa : transkrybuj(potok, probki, postep);
  oddaj_wolna_pamiec();  // each thread that transcribed has kept some
  raport_pamieci("transkrypcja");

  const PostepPracy slucham = zacznij_etap(postep, "cechy akustyczne", 0.55, 0.75);
  wynik.utterances = wypowiedzi_ze_slow(wynik.words, wynik.silences);
  wynik.takeGroups = grupy_ujec(wynik.utterances);
  const MaterialCech material_cech{.hop = opis.siatka.krok(),
                                   .probki = probki,
                                   .slowa = wynik.words,
                                   .wypowiedzi = wynik.utterances,
                                   .grupy_ujec = wynik.takeGroups};
  std::optional<CechyAkustyczne> cechy(std::in_place, material_cech, WysokoscGlosu::bezwzgledna,
                                       nullptr, slucham);
  raport_pamieci("cechy");

  const PostepPracy szukam = zacznij_etap(postep, "liczenie cięć", 0.75, 0.92);
  // In freeroam mode scoring the frames takes the first 0.3 of this stage, about 0.75 to 0.80 of
  // the whole, and choosing utterances takes the rest up to 0.92.
  const double ramki =
      ustawienia.tryb == tryb_freeroam ? 0.3 : 1;  // of the time; then more follows
  wynik.prob = potok.ocen_ramki(opis, cechy->wiersze(), czesc_postepu(szukam, 0, ramki)).prob;
  // Only the frame scoring needed the features. They go now, before the freeroam step may run the
  // speech encoder.
  cechy.reset();
  raport_pamieci("Wolmar");
  MaterialCiec material{.siatka = opis.siatka,
                        .prob = wynik.prob,
                        .czestotliwosc = wynik.sampleRate,
                        .przesuniecie_ms = opis.stala_ciec,
                        .wypowiedzi = wynik.utterances,
                        .grupy_ujec = wynik.takeGroups};
  WyborFreeroam wybor;
  if (ustawienia.tryb == tryb_freeroam) {
    wybor = wybierz_freeroam(potok, opis, ustawienia, probki, kontekst_ramek(material_cech), wynik,
                             czesc_postepu(szukam, ramki, 1));
    // The ranking was made for this list, so the two must be replaced together. `wynik.utterances`
    // keeps the list from the transcript.
    material.wypowiedzi = wybor.wypowiedzi;
    material.ranking = wybor.ranking;
    material.budzet = wynik.budzet = wybor.budzet;
  }
  wynik.segments = policz_ciecia(material);
}

// The models and what reads them fail in words for their makers.
bool dla_ludzi(const Blad& blad) {
  // One link of the error's chain is enough if it has a kind other than the one that merely names
  // a file. Links without a kind don't count.
  return std::ranges::any_of(blad.opis(), [](const OpisBledu& ogniwo) {
    return !ogniwo.rodzaj.empty() && ogniwo.rodzaj != bledy::przy_pliku.nazwa;
  });
}

AnalysisResult analizuj(PotokAnalizy& potok, const std::filesystem::path& nagranie,
                        const UstawieniaAnalizy& ustawienia, const PostepAnalizy& postep) {
  const OpisModelu& opis = opis_modelu(ustawienia.model);
  AnalysisResult wynik;
  wynik.name = tekst_sciezki(nagranie.stem());
  wynik.mode = ustawienia.tryb;
  wynik.modelID = opis.id;
  wynik.audioTrackID = ustawienia.audioTrackID;

  postep("wczytywanie dźwięku", 0.05);
  // The chosen stream belongs to the recording; a separate sound file is decoded without one.
  std::vector<float> probki = ustawienia.plik_dzwieku
                                  ? wczytaj_dzwiek(*ustawienia.plik_dzwieku, std::nullopt, wynik)
                                  : wczytaj_dzwiek(nagranie, ustawienia.audioTrackID, wynik);
  if (wynik.duration == 0) throw BladMediow::bez_dzwieku(nagranie);
  raport_pamieci("dźwięk wczytany");
  // Either branch must leave segments and frame probabilities in `wynik`, because the list of cuts
  // is made from them. The Korund path takes the samples over, so they can't be used after it.
  if (opis.korund)
    potnij_korundem(potok, opis, ustawienia, std::move(probki), postep, wynik);
  else
    potnij(potok, opis, ustawienia, probki, postep, wynik);
  wynik.cuts = lista_ciec(opis.siatka, wynik.segments, wynik.prob, wynik.sampleRate);

  postep("szczyty fali", 0.92);
  // The thresholds and the mean confidence are drawn from the cuts, so these must be listed first.
  wynik.thresholds = progi_z_ciec(wczytaj_kalibracje(opis, potok.modele()), wynik.cuts);
  wynik.fileConfidence = srednia_pewnosc(wynik.cuts);
  wynik.noSpeech = segmenty_bez_mowy(wynik);
  raport_pamieci("koniec");
  postep("gotowe", 1);
  return wynik;
}

}  // namespace

PostepPracy zacznij_etap(const PostepAnalizy& postep, std::string_view etap, double od, double ku) {
  postep(etap, od);
  // With `od` 0.15 and `ku` 0.55, a stage that is half done reports 0.35. The returned function
  // keeps a reference to `postep` and a view of `etap`, so both must outlive it.
  return czesc_postepu([&postep, etap](double ulamek) { postep(etap, ulamek); }, od, ku);
}

PotokAnalizy::PotokAnalizy(std::filesystem::path modele, std::filesystem::path parakeet,
                           FolderyWhispera whisper)
    : modele_(std::move(modele)),
      folder_parakeeta_(std::move(parakeet)),
      whisper_(std::move(whisper)) {}

const ModelParakeeta& PotokAnalizy::parakeet() {
  // If loading throws, the optional stays empty and the next call tries again. The reference
  // returned holds until `zwolnij_rozpoznawanie`.
  if (!parakeet_) parakeet_ = wczytaj_parakeet(folder_parakeeta_, wybor_wykonania().urzadzenie);
  return *parakeet_;
}

const GlowicaFreeroam& PotokAnalizy::glowica() {
  if (!glowica_) glowica_ = wczytaj_glowice_freeroam(modele_, wybor_wykonania().urzadzenie);
  return *glowica_;
}

// Loading and running share one try block, so either failure leaves as a Blad, the type that
// `uruchom_analize` catches and sorts.
WyjscieModeluCiec PotokAnalizy::ocen_ramki(const OpisModelu& opis, const Wiersze& cechy,
                                           const PostepPracy& postep) {
  const auto wczytaj = [&] {
    return wczytaj_model_ciec(opis, modele_, wybor_wykonania().urzadzenie);
  };
  const auto ocen = [&](const ModelCiec& model) {
    return uruchom_model_ciec(model, cechy, domyslne_okno(opis.siatka), postep);
  };
  try {
    if (opis.korund) return ocen(wczytaj());
    auto model = modele_ciec_.find(opis.id);
    // The model is loaded before anything is inserted, so a failed load leaves no entry. The key
    // is only a view of the id, whose text must live as long as the map.
    if (model == modele_ciec_.end()) model = modele_ciec_.emplace(opis.id, wczytaj()).first;
    return ocen(model->second);
  } catch (const BladOnnx& blad) {
    throw Blad(fmt::format("onnxruntime: {}", blad.what()));
  } catch (const Blad& blad) {
    throw Blad(fmt::format("model: {}", blad.what()));
  }
}

// References from `parakeet` and `glowica` dangle after this; the next call to either loads its
// model again. Cut models stay loaded.
void PotokAnalizy::zwolnij_rozpoznawanie() {
  parakeet_.reset();
  glowica_.reset();
}

AnalysisResult uruchom_analize(PotokAnalizy& potok, const std::filesystem::path& nagranie,
                               const UstawieniaAnalizy& ustawienia, const PostepAnalizy& postep) {
  return jako("analiza", [&] {
    try {
      return analizuj(potok, nagranie, ustawienia, postep);
    } catch (const Blad& blad) {
      // A plain `throw` passes the error on with its whole chain. Otherwise its text becomes an
      // argument of the general message about failed models.
      if (dla_ludzi(blad)) throw;
      throw Blad(bledy::modele_zawiodly, {blad.tekst()});
    }
  });
}

}  // namespace muravel
