/*
 * Measures a frame server under an editor's typical uses: opening, jumping, playing and dragging,
 * with ffmpeg fetching a single frame for comparison. All of them use one film, made on first use.
 * Each in-process benchmark opens its own servers, and all but the one for opening wait for the
 * frame at 0 before timing. After that the playhead is set first, and frames are asked for at the
 * same time stamp.
 */
#include "obraz/serwer_klatek.h"

#include <sys/resource.h>

#include <cmath>
#include <thread>

#include "katalog_probny.h"
#include "polecenie.h"

namespace muravel {
namespace {

using namespace std::chrono_literals;
using Zegar = std::chrono::steady_clock;
using Sekundy = std::chrono::duration<double>;

// Twenty seconds from a camera: 1080p at 30 frames a second, a keyframe every second.
struct Kamera {
  // Has to stay above film, whose path is built from it.
  KatalogProbny katalog;
  std::filesystem::path film = katalog / "film.mp4";

  Kamera() {
    wykonaj(
        "ffmpeg -v error -f lavfi -i testsrc2=s=1920x1080:r=30:d=20,noise=alls=6:allf=t -f lavfi "
        "-i anoisesrc=d=20:r=48000 -c:v libx264 -preset veryfast -b:v 12M -g 30 -pix_fmt yuv420p " +
        film.string());
  }
};

const std::filesystem::path& film() {
  static const Kamera kamera;
  return kamera.film;
}

// Looks every half a millisecond, so a measured wait may come out longer by about that much. There
// is no time limit: it returns only once the frame is ready.
void czekaj(const SerwerKlatek& serwer, double czas) {
  while (!serwer.gotowa(czas)) std::this_thread::sleep_for(500us);
}

std::unique_ptr<SerwerKlatek> otworz() {
  auto serwer = std::make_unique<SerwerKlatek>(film(), 960, 0);
  // The plan's 0 and 20 match the film's twenty seconds.
  serwer->ustaw_plan({{0, 20, 0}});
  return serwer;
}

// RUSAGE_SELF covers all threads of the process, so work done in the background counts too.
double czas_procesora() {
  rusage zuzycie;
  getrusage(RUSAGE_SELF, &zuzycie);
  const auto sekund = [](const timeval& t) { return double(t.tv_sec) + double(t.tv_usec) / 1e6; };
  return sekund(zuzycie.ru_utime) + sekund(zuzycie.ru_stime);
}

// From a click to the very picture that belongs there.
void BM_obraz_po_skoku(benchmark::State& stan) {
  const auto serwer = otworz();
  czekaj(*serwer, 0);
  double najdluzszy = 0;
  double losowe = 0;
  for (auto _ : stan) {
    // Steps of 0.618 with the whole part dropped give 0.618, 0.236, 0.854 and so on: scattered
    // jumps that are the same in every run.
    losowe = std::fmod(losowe + 0.618, 1);
    // Stays between 0.5 and 19.2 s, inside the film; the first jump goes to about 12.06 s.
    const double czas = 0.5 + 18.7 * losowe;
    // The clock starts before the playhead moves, so the request itself is part of the wait.
    const auto poczatek = Zegar::now();
    serwer->ustaw_glowice(czas, false, 1);
    czekaj(*serwer, czas);
    najdluzszy = std::max(najdluzszy, Sekundy(Zegar::now() - poczatek).count());
  }
  stan.counters["najdluzszy_ms"] = najdluzszy * 1000;
}

// The same picture as a file.
void BM_obraz_po_skoku_ffmpeg(benchmark::State& stan) {
  // Placed before -i, -ss seeks in the input, so ffmpeg decodes from a keyframe before 12.3 s and
  // not from the beginning.
  mierz_polecenie(stan, "ffmpeg -nostdin -v error -y -ss 12.3 -i " + film().string() +
                            " -frames:v 1 -vf scale=960:540 -pix_fmt bgra -f rawvideo /dev/null");
}

void BM_otwarcie(benchmark::State& stan) {
  // Makes the film before the loop, so that encoding it isn't timed.
  film();
  // The server is dropped at once, so closing it counts as well.
  for (auto _ : stan) otworz();
}

// Eight seconds at real pace: how many processors that takes, and how often a picture was late.
void BM_odtwarzanie(benchmark::State& stan) {
  const auto serwer = otworz();
  czekaj(*serwer, 0);
  double spoznione = 0;
  for (auto _ : stan) {
    const double procesor = czas_procesora();
    const auto poczatek = Zegar::now();
    serwer->ustaw_glowice(0, true, 1);
    // The position comes from the clock and not from a count of passes, so a slow pass skips ahead
    // as real playback would.
    for (double czas = 0; czas < 8; czas = Sekundy(Zegar::now() - poczatek).count()) {
      // Asked before the frame is taken. This counts looks and not pictures: at 30 frames a second
      // a picture lasts 33 ms and a look comes about every 16 ms, so one late picture may count
      // twice.
      spoznione += !serwer->gotowa(czas);
      serwer->klatka(czas);
      std::this_thread::sleep_for(16ms);
    }
    // Processor seconds for each second played: 4 s of work in these 8 s would give 0.5.
    stan.counters["procesorow"] = (czas_procesora() - procesor) / 8;
    serwer->ustaw_glowice(0, false, 1);
  }
  stan.counters["spoznione"] = spoznione;
}

// The playhead is dragged over the film in two seconds, there and back.
void BM_przeciaganie(benchmark::State& stan) {
  const auto serwer = otworz();
  czekaj(*serwer, 0);
  for (auto _ : stan) {
    // -1 is no time in the film, so the first picture counts as new.
    double obrazow = 0, poprzedni = -1;
    const auto poczatek = Zegar::now();
    for (double t = 0; t < 2; t = Sekundy(Zegar::now() - poczatek).count()) {
      // Up and down again: t = 0.5 gives 9.75 s, t = 1 gives 19.5 s and t = 1.5 is back at 9.75 s.
      const double czas = 19.5 * (t < 1 ? t : 2 - t);
      serwer->ustaw_glowice(czas, false, 1);
      const auto klatka = serwer->klatka(czas);
      // std::exchange stores the new time and gives back the old one, so a picture counts only if
      // it differs from the one before. With no frame to show, nothing changes.
      if (klatka) obrazow += std::exchange(poprzedni, klatka->czas) != klatka->czas;
      std::this_thread::sleep_for(16ms);
    }
    stan.counters["obrazow_na_sekunde"] = obrazow / 2;
  }
}

BENCHMARK(BM_otwarcie)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(BM_obraz_po_skoku)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(BM_obraz_po_skoku_ffmpeg)->UseRealTime()->Unit(benchmark::kMillisecond);
// One pass already lasts eight seconds.
BENCHMARK(BM_odtwarzanie)->UseRealTime()->Unit(benchmark::kMillisecond)->Iterations(1);
BENCHMARK(BM_przeciaganie)->UseRealTime()->Unit(benchmark::kMillisecond)->Iterations(1);

}  // namespace
}  // namespace muravel
