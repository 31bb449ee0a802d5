/*
 * Times decoding sound files in four formats, block by block and whole into memory, with an ffmpeg
 * command beside each way. The recording for a format is made on first use and found again by its
 * path later. Registration goes through the formats in a loop, so four functions give sixteen
 * benchmarks.
 */
#include "media/dekoder_dzwieku.h"

#include <cstdio>

#include "caly_dzwiek.h"
#include "katalog_probny.h"
#include "polecenie.h"

namespace muravel {
namespace {

// Ten minutes of stereo, made once for all that follows.
std::string nagranie(const std::string& format) {
  static const KatalogProbny katalog;
  // ffmpeg chooses container and codec by the extension, so the format's name is all that it
  // needs.
  const std::string plik = (katalog / "nagranie.").string() + format;
  if (!std::filesystem::exists(plik))
    wykonaj("ffmpeg -v error -f lavfi -i 'anoisesrc=d=600:c=pink:r=48000' -ac 2 " + plik);
  return plik;
}

void BM_bloki(benchmark::State& stan, const char* format) {
  const std::string plik = nagranie(format);
  for (auto _ : stan) {
    // Each pass reads to the end and so needs a new decoder; opening the file is part of the time.
    DekoderDzwieku dekoder(plik);
    // An empty block marks the end. Blocks are dropped as they come, so the whole sound is never
    // held here.
    while (!dekoder.dalej().empty()) {
    }
  }
}

void BM_bloki_ffmpeg(benchmark::State& stan, const char* format) {
  mierz_polecenie(stan, "ffmpeg -v error -y -i " + nagranie(format) + " -f f32le /dev/null");
}

void BM_calosc(benchmark::State& stan, const char* format) {
  const std::string plik = nagranie(format);
  for (auto _ : stan) benchmark::DoNotOptimize(dekoduj_dzwiek(plik));
}

// The same samples in memory, by way of ffmpeg.
void BM_calosc_ffmpeg(benchmark::State& stan, const char* format) {
  const std::string polecenie = "ffmpeg -v error -i " + nagranie(format) + " -f f32le -";
  for (auto _ : stan) {
    // Two channels of 601 s at 48 kHz are 57,696,000 floats, a second more than the recording, so
    // that samples padded on by a codec still fit.
    std::vector<float> probki(2 * 48000 * 601);
    FILE* potok = ::popen(polecenie.c_str(), "r");
    benchmark::DoNotOptimize(std::fread(probki.data(), sizeof(float), probki.size(), potok));
    // pclose waits for ffmpeg and gives its exit status; the return leaves the loop as soon as a
    // run has failed.
    if (::pclose(potok) != 0) return stan.SkipWithError("it failed");
  }
}

const int zarejestrowane = [] {
  for (const char* format : {"wav", "m4a", "flac", "mp3"}) {
    // The format goes into the name, as in BM_bloki/wav, and to the function as its second
    // argument. Only the pointer is kept, which is enough for a string literal.
    const auto dodaj = [&](const char* nazwa, auto funkcja) {
      benchmark::RegisterBenchmark((std::string(nazwa) + "/" + format).c_str(), funkcja, format)
          ->UseRealTime()
          ->Unit(benchmark::kMillisecond);
    };
    dodaj("BM_bloki", BM_bloki);
    dodaj("BM_bloki_ffmpeg", BM_bloki_ffmpeg);
    dodaj("BM_calosc", BM_calosc);
    dodaj("BM_calosc_ffmpeg", BM_calosc_ffmpeg);
  }
  return 0;
}();

}  // namespace
}  // namespace muravel
