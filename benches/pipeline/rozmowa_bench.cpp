// An hour of conversation, from the recording to the opened project, over the core's boundary and
// with the models that the program brings.
#include "audio/wav.h"
#include "foldery.h"
#include "muravel-ffi/klient.h"
#include "polecenie.h"
#include "rozmowa.h"
#include "support/srodowisko.h"

namespace muravel {
namespace {

const KatalogProbny& katalog() {
  static const KatalogProbny katalog;
  return katalog;
}

const NagranaRozmowa& nagranie() {
  // The lambda runs once: it writes the WAV that the benchmarks open by path, and keeps the speech
  // intervals in memory to judge the result by.
  static const NagranaRozmowa nagranie = [] {
    NagranaRozmowa nagranie = nagraj_rozmowe(127);
    zapisz_wav(Dzwiek{{nagranie.probki}, hz_rozmowy}, FormatProbek::calkowite16,
               katalog() / "rozmowa.wav");
    return nagranie;
  }();
  return nagranie;
}

void BM_rozmowa(benchmark::State& stan) {
  // Also makes sure that the recording exists before the timing starts.
  const auto& mowa = nagranie().mowa;
  // Both variables have to be set before the first call over the boundary; the one for projects
  // points into the benchmark's temporary folder.
  setenv("MURAVEL_MODELE", (folder_programu / "modele").c_str(), 1);
  setenv("MURAVEL_PROJEKTY", katalog().sciezka().c_str(), 1);
  odswiez_srodowisko();
  for (auto _ : stan) {
    const auto postepy = zawolaj_strumien<funkcje::analizuj>(
        katalog() / "rozmowa.wav", NazwaProjektu{"Rozmowa"}, OpcjeAnalizy{.tryb = "scripted"});
    // Only the last item of the stream carries the new project; without one, value() throws and
    // the benchmark stops here.
    const auto projekt = zawolaj<funkcje::otworz_projekt>(postepy.back().projekt.value().id);

    // Seconds kept by the edit, seconds of speech in the recording, and seconds of speech that the
    // edit still contains.
    double zostaje = 0, mowi = 0, slychac = 0;
    for (const Seg& s : projekt.montaz->segments) {
      const double od = double(s.r0) / hz_rozmowy, ku = double(s.r1) / hz_rozmowy;
      zostaje += ku - od;
      // The overlap of a segment with a stretch of speech, 0 when they don't meet. A segment from
      // 10 to 14 s and speech from 12 to 15 s share min(14, 15) - max(10, 12) = 2 s.
      for (const auto& [poczatek, koniec] : mowa)
        slychac += std::max(0.0, std::min(ku, koniec) - std::max(od, poczatek));
    }
    for (const auto& [od, ku] : mowa) mowi += ku - od;
    stan.counters["minutes"] = projekt.info.trwanie / 60;
    stan.counters["minutes_left"] = zostaje / 60;
    // With 40 s spoken and 38 s of it kept, this gives 5.
    stan.counters["speech_lost_%"] = 100 * (1 - slychac / mowi);
  }
}
BENCHMARK(BM_rozmowa)->Iterations(1)->UseRealTime()->Unit(benchmark::kMillisecond);

// Only finds the pauses.
void BM_rozmowa_ffmpeg(benchmark::State& stan) {
  // Called for its side effect: ffmpeg needs the WAV on disk, also when this benchmark runs alone.
  nagranie();
  mierz_polecenie(stan, "ffmpeg -v error -i " + (katalog() / "rozmowa.wav").string() +
                            " -af silencedetect -f null -");
}
BENCHMARK(BM_rozmowa_ffmpeg)->Iterations(1)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace muravel
