/*
 * Times exporting half a minute of video with pauses cut out, through eksport_wideo and through a
 * single ffmpeg command, each as H.264 and as ProRes. One recording, made on first use, gives all
 * four runs their source, output path and cuts. The in-process pass probes the source, lays out
 * the timeline, decodes the sound and splices it before it exports, so all of that is timed.
 */
#include "export/eksport_wideo.h"

#include <fmt/format.h>

#include "audio/sklejka.h"
#include "caly_dzwiek.h"
#include "katalog_probny.h"
#include "polecenie.h"

namespace muravel {
namespace {

constexpr int czestotliwosc = 48000;

// Half a minute from a camera, cut out of which are thirty pauses.
struct Nagranie {
  KatalogProbny katalog;
  // Members are initialised in the order of declaration, so katalog has to stay above the paths
  // built from it.
  std::filesystem::path plik = katalog / "nagranie.mp4", film = katalog / "film.mov";
  std::vector<Seg> segmenty;

  Nagranie() {
    wykonaj(
        "ffmpeg -v error -f lavfi -i testsrc2=s=1920x1080:r=25:d=30,noise=alls=6:allf=t -f lavfi "
        "-i anoisesrc=d=30:c=pink:r=48000 -ac 2 -c:v libx264 -preset veryfast -g 50 -pix_fmt "
        "yuv420p " +
        plik.string());
    // Keeps the first 0.72 s of each second: 48000 * 18 / 25 = 34560 samples, or 18 frames at 25 a
    // second. Second 1 gives 48000 to 82560, and the thirty pieces make 21.6 s.
    for (std::int64_t sekunda = 0; sekunda < 30; ++sekunda)
      segmenty.push_back(
          {sekunda * czestotliwosc, sekunda * czestotliwosc + czestotliwosc * 18 / 25});
  }
};

const Nagranie& nagranie() {
  static const Nagranie nagranie;
  return nagranie;
}

void BM_film(benchmark::State& stan, KodekWideo kodek) {
  const Nagranie& n = nagranie();
  for (auto _ : stan) {
    const std::vector<ZrodloEksportu> zrodla{{n.plik, sonduj(n.plik)}};
    const auto osie = os_montazu(segmenty_z_zakresow(n.segmenty, czestotliwosc), {}, Pliki::jeden);
    DzwiekWPamieci dzwiek(dekoduj_dzwiek(n.plik));
    // The export gets a pointer to sklejka, which is built over dzwiek, so both have to stay in
    // scope until it returns.
    Sklejka sklejka(dzwiek, n.segmenty);
    // Assigned and not added up, so the counter tells the frames of one film.
    stan.counters["klatek"] = static_cast<double>(eksport_wideo({.zrodla = zrodla,
                                                                 .elementy = osie[0],
                                                                 .czestotliwosc = czestotliwosc,
                                                                 .dzwiek = &sklejka,
                                                                 .kodek = kodek},
                                                                n.film)
                                                      .klatek);
  }
}

// The same edit with the usual settings.
void BM_film_ffmpeg(benchmark::State& stan, const char* kodeki) {
  const Nagranie& n = nagranie();
  // The limit 0.719 falls between frame 17, at 0.68 s, and frame 18, at 0.72 s, so 18 frames of
  // each second pass, as in the segments above. setpts and asetpts then number what is left anew,
  // which closes the gaps.
  mierz_polecenie(stan, fmt::format("ffmpeg -nostdin -v error -y -i {} -filter_complex "
                                    "\"[0:v]select='lt(mod(t,1),0.719)',setpts=N/25/TB[v];"
                                    "[0:a]aselect='lt(mod(t,1),0.719)',asetpts=N/SR/TB[a]\" "
                                    "-map '[v]' -map '[a]' {} {}",
                                    n.plik.string(), kodeki, n.film.string()));
}

// The name becomes the part after the slash, as in BM_film/h264, and co is passed on as the
// function's second argument.
#define MIERZ(funkcja, nazwa, co) \
  BENCHMARK_CAPTURE(funkcja, nazwa, co)->UseRealTime()->Unit(benchmark::kMillisecond)

MIERZ(BM_film, h264, KodekWideo::h264);
MIERZ(BM_film_ffmpeg, h264, "-c:v libx264 -b:v 10M -profile:v high -g 50 -c:a aac -b:a 320k");
MIERZ(BM_film, prores, KodekWideo::prores_hq);
MIERZ(BM_film_ffmpeg, prores,
      "-c:v prores_ks -profile:v hq -vendor apl0 -pix_fmt yuv422p10le -c:a pcm_s24le");

}  // namespace
}  // namespace muravel
