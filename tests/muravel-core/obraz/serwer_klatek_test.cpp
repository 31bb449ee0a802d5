/*
 * Plays a film whose grey tells the frame's number through SerwerKlatek and checks which picture
 * is shown when the decoder is slow, the head is dragged, or the plan and the colours change. A
 * test moves the head with ustaw_glowice(), takes what klatka() has at that moment and reads the
 * number from its pixels. Pictures may come later than they are asked for, so gotowa() waits for
 * the one that is wanted.
 */
#include "obraz/serwer_klatek.h"

#include <gtest/gtest.h>

#include <set>
#include <thread>

#include "doczekaj.h"
#include "katalog_probny.h"
#include "numerowany_film.h"

namespace muravel {
namespace {

using namespace std::chrono_literals;
using Zegar = std::chrono::steady_clock;

class Klatki : public testing::Test {
 protected:
  Klatki() { numerowany_film(film_); }

  // `zwloka` passes before each picture that is asked of the decoder.
  std::unique_ptr<SerwerKlatek> otworz(std::chrono::milliseconds zwloka = 0ms) const {
    // The delay is captured by value, as the server keeps calling the function after otworz() has
    // returned.
    auto serwer = std::make_unique<SerwerKlatek>(film_, 96, 0, [zwloka] {
      std::this_thread::sleep_for(zwloka);
      return 0U;
    });
    // The third number is where in the film the stretch begins: with 0 the film is shown at its
    // own times, and with {0, 4, 4} further below second 1.01 shows 5.01.
    serwer->ustaw_plan({{0, 8, 0}});
    return serwer;
  }
  static int numer(const std::optional<KlatkaPodgladu>& klatka) {
    // No picture gives -1, which no frame of the film can give, as their numbers begin with 0.
    if (!klatka) return -1;
    const PikseleObrazu dane = piksele(klatka->obraz);
    return numer_klatki(dane.bajty, dane.szerokosc, dane.wysokosc);
  }
  static int gotowa(SerwerKlatek& serwer, double czas) {
    serwer.ustaw_glowice(czas, false, 1);
    // The outcome of the wait is not looked at: if it runs out, the number that is returned tells.
    doczekaj([&] { return serwer.gotowa(czas); });
    return numer(serwer.klatka(czas));
  }

  // film_ is built from katalog_, so this order of declaration has to stay.
  const KatalogProbny katalog_;
  const std::filesystem::path film_ = katalog_ / "film.mov";
};

// One picture of 197 was seen: each was too late when it came.
TEST_F(Klatki, ASlowDecoderShowsTheNewestPictureThereIs) {
  const auto serwer = otworz(100ms);
  EXPECT_TRUE(doczekaj([&] {  // again where others took the processor
    // With a picture there from the start, -1 must not turn up later. A picture lasts 40 ms and
    // takes the decoder at least 100 ms, so it can't keep up.
    gotowa(*serwer, 0);
    serwer->ustaw_glowice(0, true, 1);
    std::set<int> numery;
    std::chrono::duration<double> minelo(0);
    for (const auto od = Zegar::now(); minelo < 3s; minelo = Zegar::now() - od) {
      numery.insert(numer(serwer->klatka(minelo.count())));
      std::this_thread::sleep_for(16ms);
    }
    EXPECT_FALSE(numery.contains(-1));
    return numery.size() >= 4;
  }));
}

TEST_F(Klatki, DraggingShowsPicturesAllTheWhile) {
  const auto serwer = otworz(50ms);
  EXPECT_TRUE(doczekaj([&] {
    gotowa(*serwer, 7.9);
    std::set<int> numery;
    // Each step goes back 64 ms in the film and takes about 16 ms, which is dragging at four times
    // the speed.
    for (double czas = 7.9; czas > 0; czas -= 4 * 0.016) {
      serwer->ustaw_glowice(czas, false, 1);
      numery.insert(numer(serwer->klatka(czas)));
      std::this_thread::sleep_for(16ms);
    }
    return numery.size() >= 4;
  }));
}

// A picture that came between two moves was thrown away by the second one, unseen.
TEST_F(Klatki, AQuickDecoderIsSeenWhileDragging) {
  const auto serwer = otworz();
  gotowa(*serwer, 1);
  std::set<int> numery;
  for (int krok = 1; krok <= 20; ++krok) {
    const double czas = 1 + 0.2 * krok;
    gotowa(*serwer, czas);
    // The head moves 0.1 s on, two and a half frames, before anybody looks. The picture decoded
    // for the previous place has to be shown rather than nothing.
    serwer->ustaw_glowice(czas + 0.1, false, 1);
    numery.insert(numer(serwer->klatka(czas + 0.1)));
  }
  EXPECT_FALSE(numery.contains(-1));
  EXPECT_GE(numery.size(), 15u);
}

TEST_F(Klatki, AnotherEditAndOtherColoursLeaveNoPictureBehind) {
  const auto serwer = otworz(200ms);
  // 1.01 * 25 = 25.25 is frame 25; the hundredth keeps the time clear of the border between two
  // frames. After the change of the plan it is 5.01 * 25, frame 125.
  EXPECT_NEAR(gotowa(*serwer, 1.01), 25, 1);
  serwer->ustaw_plan({{0, 4, 4}});
  // The decoder needs 200 ms, so a picture that was there at once could only be one from the old
  // plan.
  EXPECT_EQ(numer(serwer->klatka(1.01)), -1);
  EXPECT_NEAR(gotowa(*serwer, 1.01), 125, 1);
  serwer->ustaw_kolory({{0, 4, katalog_ / "brak.cube"}});
  EXPECT_EQ(numer(serwer->klatka(1.01)), -1);
}

// Each step was a jump of its own.
TEST_F(Klatki, StepsBackKeepWhatWasDecodedOnTheWay) {
  const auto serwer = otworz();
  EXPECT_NEAR(gotowa(*serwer, 6.01), 150, 1);
  // Counted after the first picture, whose own jump doesn't matter here. Frames 138 to 149 all
  // follow the keyframe at 100, so one more jump can decode them together.
  const std::uint64_t skokow = serwer->liczniki().skoki;
  for (int krok = 1; krok <= 12; ++krok)
    EXPECT_NEAR(gotowa(*serwer, 6.01 - 0.04 * krok), 150 - krok, 1);
  EXPECT_LE(serwer->liczniki().skoki, skokow + 1);
}

TEST_F(Klatki, ATableThatCannotBeUsedIsLeftOutUntilItIsReplaced) {
  const auto tablica = katalog_ / "a.cube";
  const auto serwer = otworz();
  const auto pokoloruj = [&](const std::string& tresc) {
    // The path stays the same each time, so the table has to be read again although its name
    // didn't change.
    zapisz(tablica, tresc);
    serwer->ustaw_kolory({{0, 8, tablica}});
    return gotowa(*serwer, 1.01);
  };
  // Size 2 needs 2 * 2 * 2 = 8 rows and this has one; the picture keeps its own grey. A white
  // table gives 255 and a black one 0, which numer() reads as 235 and -20.
  EXPECT_NEAR(pokoloruj("LUT_3D_SIZE 2\n0 0 0\n"), 25, 1);
  const auto jednolita = [](const char* kolor) {
    std::string tresc = "LUT_3D_SIZE 2\n";
    for (int i = 0; i < 8; ++i) tresc += kolor;
    return tresc;
  };
  EXPECT_NEAR(pokoloruj(jednolita("1 1 1\n")), 255 - 20, 1);
  EXPECT_NEAR(pokoloruj(jednolita("0 0 0\n")), 0 - 20, 1);
}

TEST_F(Klatki, AFilmWithoutSoundIsShownToo) {
  ffmpeg("-i " + film_.string() + " -an -c copy", katalog_ / "niemy.mov");
  SerwerKlatek serwer(katalog_ / "niemy.mov", 96, 0);
  serwer.ustaw_plan({{0, 8, 0}});
  EXPECT_NEAR(gotowa(serwer, 2.01), 50, 1);
}

TEST_F(Klatki, AFilmStandsUprightByItself) {
  ffmpeg("-i " + film_.string() + " -c copy -metadata:s:v rotate=90", katalog_ / "lezacy.mov");
  const SerwerKlatek serwer(katalog_ / "lezacy.mov", 960, std::nullopt);
  EXPECT_EQ(std::pair(serwer.szerokosc(), serwer.wysokosc()), std::pair(64, 96));
}

// High definition on tape is stored in narrow frames.
TEST_F(Klatki, PicturesHaveTheirShape) {
  const auto waski = katalog_ / "waski.mov", lezacy = katalog_ / "lezacy.mov";
  ffmpeg("-i " + film_.string() + " -vf setsar=4/3 -c:v mpeg4", waski);
  ffmpeg("-i " + waski.string() + " -c copy -metadata:s:v rotate=90", lezacy);
  const auto rozmiar = [](const std::filesystem::path& film, std::uint32_t najszerzej) {
    const SerwerKlatek serwer(film, najszerzej, std::nullopt);
    return std::pair(serwer.szerokosc(), serwer.wysokosc());
  };
  // Stored as 96 by 64 with pixels 4/3 wide, the film is 128 by 64 on the screen. A limit of 64
  // halves both sides, the rotation swaps them, and the limit of 960 enlarges nothing.
  EXPECT_EQ(rozmiar(waski, 960), std::pair(128, 64));
  EXPECT_EQ(rozmiar(waski, 64), std::pair(64, 32));
  EXPECT_EQ(rozmiar(lezacy, 960), std::pair(64, 128));
}

}  // namespace
}  // namespace muravel
