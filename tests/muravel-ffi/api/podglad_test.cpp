/*
 * Tests the film preview that decodes ahead of the playhead: one film driven by calls without a
 * handle, and several films opened side by side with handles. A plan says which stretch of the
 * film each part of the edit shows, and the playhead says what is to be decoded. Decoding goes on
 * in the background, so the tests ask until a picture is ready. The film's frames carry their own
 * numbers, so a picture shows which frame was chosen. A film has to be opened before its plan has
 * any effect.
 */
#include <gmock/gmock.h>

#include <chrono>
#include <thread>

#include "doczekaj.h"
#include "katalog_probny.h"
#include "muravel-core/obraz/numerowany_film.h"
#include "muravel-ffi/klient.h"
#include "muravel-ffi/src/api/obraz.h"
#include "tekst_bledu.h"

namespace muravel {
namespace {

using namespace std::chrono_literals;
using testing::IsEmpty;
using testing::SizeIs;

// The preview without a handle is shared by the whole process, so it is closed after each test.
// That happens in the destructor's body, before the members go and the folder with the film is
// removed.
class Podglad : public testing::Test {
 protected:
  Podglad() { numerowany_film(film); }
  ~Podglad() override { zawolaj<funkcje::obraz_zamknij>(); }

  // The number of the frame that is shown at that time; -1 when none comes. A playhead that plays
  // is held where it was: it would run past the frame.
  static int klatka(double czas, std::optional<double> gra_od = {}) {
    // Readiness alone isn't enough, because it is also reported where no picture will come.
    // obraz_klatka_os picks the picture for that time, and obraz_klatka_dane, which takes no time,
    // has to follow it.
    const bool jest = doczekaj([&] {
      if (gra_od) glowica(*gra_od, true, 0.1);
      return api::obraz_gotowy(czas) && zawolaj<funkcje::obraz_klatka_os>(czas);
    });
    if (!jest) return -1;
    const KlatkaDto klatka = zawolaj<funkcje::obraz_klatka_dane>().value();
    return numer_klatki(klatka.dane, klatka.szerokosc, klatka.wysokosc);
  }
  static void glowica(double czas, bool gra = false, double tempo = 1) {
    zawolaj<funkcje::obraz_glowica>(GlowicaObrazu{czas, gra, tempo});
  }

  const KatalogProbny katalog;
  // Declared after katalog, because its value is built from it.
  const std::filesystem::path film = katalog / "film.mov";
};

TEST_F(Podglad, ShowsTheEditAheadOfThePlayhead) {
  const ObrazDto obraz = zawolaj<funkcje::obraz_otworz>(film, OpcjeObrazu{.szerokosc = 48});
  EXPECT_EQ(obraz, (ObrazDto{.szerokosc = 48, .wysokosc = 32, .klatkiNaSekunde = 25}));
  // The end of the film first, then its beginning.
  zawolaj<funkcje::obraz_plan>(std::vector<KawalekObrazuDto>{{0, 1, 6}, {1, 4, 0.5}});
  // Edit time 0 is 6 s into the film, and 6 * 25 is frame 150. In the same way 0.99 gives 174.
  EXPECT_NEAR(klatka(0), 150, 1);
  EXPECT_NEAR(klatka(0.99, 0.9), 174, 1);
  // The second part starts at 0.5 in the film: 1.01 becomes 0.51, and 0.51 * 25 = 12.75 shows
  // frame 12.
  EXPECT_NEAR(klatka(1.01, 0.9), 12, 1);  // decoded before the playhead is there
  EXPECT_NEAR(klatka(1.05, 0.9), 13, 1);
  // The answer is the picture's own start on the edit's time: frame 13 begins at 0.52 in the film,
  // so at 1.02 here.
  EXPECT_NEAR(zawolaj<funkcje::obraz_klatka_os>(1.05).value_or(0), 1.02, 1e-6);
  // The plan ends at 4; after it and before 0 there is no picture.
  EXPECT_EQ(zawolaj<funkcje::obraz_klatka_os>(4.5), std::nullopt);
  EXPECT_EQ(zawolaj<funkcje::obraz_klatka_os>(-1.0), std::nullopt);
  // Four bytes for each pixel, with no padding between rows.
  EXPECT_THAT(zawolaj<funkcje::obraz_klatka_dane>()->dane, SizeIs(48 * 32 * 4));
  EXPECT_TRUE(api::obraz_gotowy(1.05));
  EXPECT_FALSE(api::obraz_gotowy(3.9));  // too far ahead to be decoded
  EXPECT_TRUE(api::obraz_gotowy(4.5));   // there is nothing to wait for

  glowica(3);
  EXPECT_NEAR(klatka(3), 62, 1);
  // What is decoded already serves a changed edit too.
  const auto zdekodowane = zawolaj<funkcje::obraz_liczniki>().at(0);
  // At 3 the new plan also shows 1.5 + 1 = 2.5 s of the film, the same frame as before. The
  // counter may grow by a few frames, but not by a whole new decoding.
  zawolaj<funkcje::obraz_plan>(std::vector<KawalekObrazuDto>{{2, 4, 1.5}});
  EXPECT_NEAR(klatka(3), 62, 1);
  EXPECT_LE(zawolaj<funkcje::obraz_liczniki>().at(0), zdekodowane + 3);

  // Cuts lie where pictures begin, which seconds can't say exactly.
  zawolaj<funkcje::obraz_plan>(std::vector<KawalekObrazuDto>{{0, 8, 0}});
  // 6.64 * 25 is exactly 166, but in binary it may come out just below, and the picture before, at
  // 6.60, would be shown.
  glowica(6.64);
  klatka(6.64);
  EXPECT_NEAR(zawolaj<funkcje::obraz_klatka_os>(6.64).value_or(0), 6.64, 1e-6);
}

TEST_F(Podglad, ShowsColoursThroughATable) {
  const std::filesystem::path tablica = katalog / "odwrotnie.cube";
  // Each corner holds its opposite colour, so the table turns the picture into its negative.
  zapisz(tablica, "LUT_3D_SIZE 2\n1 1 1\n0 1 1\n1 0 1\n0 0 1\n1 1 0\n0 1 0\n1 0 0\n0 0 0\n");
  zawolaj<funkcje::obraz_otworz>(film, OpcjeObrazu{.szerokosc = 96, .obrot = 90});
  zawolaj<funkcje::obraz_plan>(std::vector<KawalekObrazuDto>{{0, 8, 0}});
  EXPECT_NEAR(klatka(0), 0, 1);
  // A turn of 90 degrees swaps the sides, so the width asked for becomes the longer side before
  // the turn.
  EXPECT_EQ(zawolaj<funkcje::obraz_klatka_dane>()->szerokosc, 64u);
  zawolaj<funkcje::obraz_kolory>(std::vector<KolorObrazuDto>{{0, 1, tablica}});
  // A frame's grey is its number plus 20. Frame 0 has 20, its negative is 235, and reading the
  // number takes off 20 again: 215.
  EXPECT_NEAR(klatka(0), 255 - 20 - 20, 2);
  // The table covers the edit from 0 to 1 only, so at 2 frame 50 keeps its colours.
  glowica(2);
  EXPECT_NEAR(klatka(2), 50, 1);
}

TEST_F(Podglad, WithoutAFilmNothingIsShown) {
  zawolaj<funkcje::obraz_zamknij>();
  zawolaj<funkcje::obraz_plan>(std::vector<KawalekObrazuDto>{{0, 1, 0}});
  EXPECT_EQ(zawolaj<funkcje::obraz_klatka_os>(0.0), std::nullopt);
  EXPECT_EQ(zawolaj<funkcje::obraz_klatka_dane>(), std::nullopt);
  EXPECT_THAT(zawolaj<funkcje::obraz_liczniki>(), IsEmpty());
  // Nothing is open, so there is nothing to wait for; false would keep the player waiting for
  // good.
  EXPECT_TRUE(api::obraz_gotowy(0));

  const std::filesystem::path dzwiek = katalog / "dzwiek.wav";
  ffmpeg("-f lavfi -i sine=d=1", dzwiek);
  const auto otworz = [](const std::filesystem::path& plik) {
    return tekst_bledu([&] { zawolaj<funkcje::obraz_otworz>(plik, OpcjeObrazu{}); });
  };
  EXPECT_EQ(otworz(dzwiek), dzwiek.string() + ": brak obrazu");
  // The error has to begin with the file's path; the rest of the text isn't fixed here.
  EXPECT_EQ(otworz(katalog / "brak.mov").find((katalog / "brak.mov").string()), 0u);
}

// Edits count from the first sound, but where cameras lie is told of their files.
TEST_F(Podglad, AFilmCountsFromItsSoundOrFromItsBeginning) {
  const std::filesystem::path pozny = katalog / "pozny.mov";
  ffmpeg(fmt::format("-i {} -itsoffset 0.4 -f lavfi -i sine=d=7 -map 0:v -map 1:a -c:v copy "
                     "-c:a pcm_s16le",
                     film.native()),
         pozny);
  // The sound begins at 0.4 s. Counted from it, 2 s is 2.4 s into the file, frame 60; counted from
  // the file's beginning it is frame 50.
  for (const auto& [od_poczatku, numer] : {std::pair{false, 60}, {true, 50}}) {
    const auto otwarty = zawolaj<funkcje::film_otworz>(
        pozny, OpcjeFilmu{.szerokosc = 48, .od_poczatku = od_poczatku});
    zawolaj<funkcje::film_plan>(otwarty, std::vector<KawalekObrazuDto>{{0, 1, 2}},
                                std::vector<KolorObrazuDto>{});
    while (!zawolaj<funkcje::film_gotowy>(otwarty, 0.0)) std::this_thread::sleep_for(2ms);
    const KlatkaDto klatka = zawolaj<funkcje::film_klatka>(otwarty, 0.0).value();
    EXPECT_NEAR(numer_klatki(klatka.dane, klatka.szerokosc, klatka.wysokosc), numer, 1);
    zawolaj<funkcje::film_zamknij>(otwarty);
  }
}

TEST_F(Podglad, SeveralFilmsAreReadyBeforeTheirCuts) {
  const auto otworz = [&] {
    return zawolaj<funkcje::film_otworz>(film, OpcjeFilmu{.szerokosc = 48});
  };
  // The same waiting as in the fixture, for a film with a handle. Setting the playhead back to 0
  // at each try keeps it before the cuts.
  const auto klatka = [](std::uint32_t film, double czas) {
    const bool jest = doczekaj([&] {
      if (zawolaj<funkcje::film_gotowy>(film, czas)) return true;
      zawolaj<funkcje::filmy_glowica>(GlowicaObrazu{0, true, 1}, 0);  // or it runs past them
      return false;
    });
    return jest ? zawolaj<funkcje::film_klatka>(film, czas).value().dane[0] - 20 : -1;
  };
  const auto plan = [](std::uint32_t film, std::vector<KawalekObrazuDto> kawalki) {
    zawolaj<funkcje::film_plan>(film, kawalki, std::vector<KolorObrazuDto>{});
  };
  const std::uint32_t pierwszy = otworz(), drugi = otworz();
  plan(pierwszy, {{0, 1, 6}, {2, 3, 0}});
  plan(drugi, {{1, 2, 3}});
  EXPECT_NEAR(klatka(pierwszy, 0), 150, 1);
  EXPECT_NEAR(klatka(drugi, 1), 75, 1);  // the playhead isn't there yet
  EXPECT_NEAR(klatka(pierwszy, 2), 0, 1);
  // The second film's part ends at 2, and after it there is no picture, whatever the other film
  // shows.
  EXPECT_EQ(zawolaj<funkcje::film_klatka>(drugi, 2.5), std::nullopt);

  // Playing waits for the one on screen.
  plan(drugi, {{7, 8, 4}});
  // The second argument names the film on screen, and readiness is asked of that one alone. The
  // first has nothing at 7.9, so there is no waiting; the second has a picture there, too far
  // ahead to be decoded.
  zawolaj<funkcje::filmy_glowica>(GlowicaObrazu{7, false, 1}, pierwszy);
  EXPECT_TRUE(api::obraz_gotowy(7.9));
  zawolaj<funkcje::filmy_glowica>(GlowicaObrazu{7, false, 1}, drugi);
  EXPECT_FALSE(api::obraz_gotowy(7.9));
  zawolaj<funkcje::film_zamknij>(drugi);
  EXPECT_TRUE(api::obraz_gotowy(7.9));
  // A handle may be used after closing: it gives no picture, and a plan for it is ignored.
  EXPECT_EQ(zawolaj<funkcje::film_klatka>(drugi, 7.0), std::nullopt);
  plan(drugi, {{0, 1, 0}});  // nothing happens
  zawolaj<funkcje::film_zamknij>(pierwszy);
}

}  // namespace
}  // namespace muravel
