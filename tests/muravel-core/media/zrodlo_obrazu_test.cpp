#include <fcntl.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include "katalog_probny.h"
#include "media/blad_mediow.h"
#include "media/film.h"
#include "muravel-core/media/polecenia.h"

namespace muravel {
namespace {

// A playhead that was moved again while the decoder was on its way to a later keyframe used to show
// that keyframe at every time before it.
TEST(ZrodloObrazu, AnInterruptedJumpLeavesNoPictureBehind) {
  const KatalogProbny katalog;
  const auto film = katalog / "film.mov";
  ffmpeg("-f lavfi -i testsrc2=s=32x32:r=25:d=5 -c:v libx264 -g 50", film);
  int sprawdzen = 0;  // until the work is interrupted
  ZrodloObrazu zrodlo(film, {.format = format_ekranu(32, 32), .skalowanie = Skalowanie::szybkie},
                      [&] { return sprawdzen-- == 0; });
  for (const int przerwa : {0, 1, 2, 20}) {
    sprawdzen = -1;
    zrodlo.klatka(0);
    sprawdzen = przerwa;
    EXPECT_THROW(zrodlo.klatka(4.9), Przerwano);
    sprawdzen = -1;
    zrodlo.klatka(1.01);
    EXPECT_NEAR(zrodlo.widoczny().od, 1, 1e-6) << przerwa;
  }
}

// The last pictures of such a file have no time. They counted as its first ones, and stayed.
TEST(ZrodloObrazu, AFilmThatWasShownToItsEndGoesBack) {
  const KatalogProbny katalog;
  const auto film = katalog / "film.avi";
  ffmpeg("-f lavfi -i testsrc2=s=32x32:r=25:d=5 -c:v mpeg4 -bf 2 -g 100", film);
  ZrodloObrazu zrodlo(film, {.format = format_ekranu(32, 32), .skalowanie = Skalowanie::szybkie},
                      {});
  for (const auto& [sekunda, od] : {std::pair{4.99, 4.96}, {30, 4.96}, {1.01, 1}, {4.9, 4.88}}) {
    zrodlo.klatka(sekunda);
    EXPECT_NEAR(zrodlo.widoczny().od, od, 0.041) << sekunda;
  }
}

// An export of it failed with "Could not save", and people looked at the wrong drive.
TEST(ZrodloObrazu, NamesTheFilmThatCannotBeReadAnyMore) {
  const KatalogProbny katalog;
  const auto film = katalog / "film.mov";
  ffmpeg("-f lavfi -i testsrc2=s=320x240:r=25:d=5 -c:v mjpeg", film);
  ZrodloObrazu zrodlo(film, {.format = format_ekranu(32, 32)}, {});
  zrodlo.klatka(0);
  const int folder = ::open("/", O_RDONLY);  // reading one always fails
  for (const auto& wpis : std::filesystem::directory_iterator("/proc/self/fd")) {
    std::error_code kod;
    if (std::filesystem::read_symlink(wpis, kod) == film)
      ::dup2(folder, std::stoi(wpis.path().filename()));
  }
  ::close(folder);
  EXPECT_THROW(zrodlo.klatka(4.9), BladMediow);
}

}  // namespace
}  // namespace muravel
