/*
 * Exports short edits of recordings made with ffmpeg, decodes the films again and compares what
 * they show with what they should show. Most recordings carry their own clock, so numery reads
 * frame numbers from the pictures while uslyszane_numery derives the expected ones from the edited
 * sound. A test first fills zrodla, usually through nagraj, then elementy, and calls eksportuj,
 * which puts both into the order. Positions and lengths on the timeline are counted in samples at
 * 48000 a second. Later tests check gaps, rotation, pixel shape, colour, cancelling and error
 * messages.
 */
#include "export/eksport_wideo.h"

#include <gmock/gmock.h>

#include <array>
#include <random>

#include "caly_dzwiek.h"
#include "katalog_probny.h"
#include "media/blad_mediow.h"
#include "muravel-core/media/polecenia.h"
#include "tekst_bledu.h"
#include "wspolne/bledy.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;
using testing::Eq;
using testing::IsEmpty;
using testing::Pointwise;
using testing::UnorderedElementsAre;

constexpr int czestotliwosc = 48000;
constexpr double klatek_na_sekunde = 30000 / 1001.;

// A recording that tells its time in both ways: the pictures show their number in bars, the lowest
// bit first, and the sound is a ramp that grows by 0.01 a second. One output or more may follow.
std::string zegar(double sekund) {
  // The bars are 8 pixels wide, so a width of 96 gives 12 bits and numbers up to 4095. The text
  // ends with the inputs already named, so callers append output options and a file name.
  return fmt::format(
      "-f lavfi -i \"nullsrc=s=96x16:r=30000/1001:d={0},format=gray,"
      "geq='if(bitand(N,2^floor(X/8)),235,16)',format=yuv420p\" "
      "-f lavfi -i aevalsrc=t/100:s=48000:d={0} -vsync vfr ",
      sekund);
}
// The ramp has to survive encoding, as the expected numbers are read from it. It grows by about
// 0.00033 per frame, thousands of 24-bit steps.
const std::string bez_strat = "-c:a pcm_s24le ";
// B-frames and distant keyframes make cuts fall on frames that can't be decoded alone and aren't
// stored in the order they are shown.
const std::string z_klatkami_b = bez_strat + "-c:v libx264 -preset ultrafast -bf 2 -g 40 ";

// The bytes of the films' pictures, each frame shown for as long as it lasts.
std::string obrazy(const std::vector<fs::path>& filmy, const char* piksele) {
  // The films come out one after another in the order given. The concat filter needs them all to
  // have the same picture size.
  std::string wejscia;
  for (const fs::path& film : filmy) wejscia += fmt::format("-i '{}' ", film.string());
  return wynik_polecenia(fmt::format(
      "ffmpeg -nostdin -v error {}-filter_complex concat=n={} -vsync cfr -pix_fmt {} -f rawvideo -",
      wejscia, filmy.size(), piksele));
}

std::vector<int> numery(const std::vector<fs::path>& filmy) {
  constexpr std::size_t szerokosc = 96, rozmiar = szerokosc * 16;
  const std::string bajty = obrazy(filmy, "gray");
  std::vector<int> numery(bajty.size() / rozmiar);
  for (std::size_t i = 0; i < numery.size(); ++i) {
    // Each bit is sampled in the middle of its bar, on row 8 of 16, away from edges that
    // compression blurs. Bright bars 0 and 2 give 1 + 4 = 5. Without the cast, a bright byte would
    // be negative where char is signed.
    for (int bit = 0; bit < 12; ++bit) {
      const char jasnosc = bajty[i * rozmiar + 8 * szerokosc + 8 * bit + 4];
      numery[i] |= (static_cast<unsigned char>(jasnosc) > 127) << bit;
    }
  }
  return numery;
}

struct Zakres {
  double od, koniec;  // seconds of the recording
};

// Lays the ranges end to end, all from source 0. Positions are sums of lengths already rounded to
// samples, so neighbours neither overlap nor leave a gap: 3.0 to 3.4 s becomes samples 144000 to
// 163200, and the next element starts at 19200.
std::vector<ElementOsi> os(const std::vector<Zakres>& zakresy) {
  std::vector<ElementOsi> elementy;
  std::int64_t pozycja = 0;
  for (const auto& [od, koniec] : zakresy) {
    elementy.push_back(
        {{}, 0, std::lround(od * czestotliwosc), std::lround(koniec * czestotliwosc), pozycja});
    pozycja += elementy.back().dlugosc();
  }
  return elementy;
}

// The edit with hard cuts.
Dzwiek sklejony(const Dzwiek& nagranie, const std::vector<ElementOsi>& elementy) {
  Dzwiek wynik{Kanaly(nagranie.kanaly.size()), nagranie.czestotliwosc};
  // Neither the position nor the source of an element is looked at, so this suits only elements
  // from one recording, listed in order without gaps. Their ends must lie within its sound.
  for (const ElementOsi& element : elementy) {
    for (std::size_t k = 0; k < wynik.kanaly.size(); ++k) {
      const auto& skad = nagranie.kanaly[k];
      wynik.kanaly[k].insert(wynik.kanaly[k].end(), skad.begin() + element.wejscie,
                             skad.begin() + element.wyjscie);
    }
  }
  return wynik;
}

// The number of the frame that was recorded with the sound of every frame of the film.
std::vector<int> uslyszane_numery(const std::vector<float>& dzwiek) {
  std::vector<int> numery;
  // A frame counts if it starts before the sound ends, so a last partial frame is included. With
  // 1601.6 samples per frame, 4800 samples give 3 frames.
  for (int i = 0; i / klatek_na_sekunde * czestotliwosc < static_cast<double>(dzwiek.size()); ++i) {
    // The sound is read a quarter into the frame. For a short last frame that point can lie past
    // the end, hence the clamp to the last sample.
    const auto probka = static_cast<std::size_t>((i + 0.25) / klatek_na_sekunde * czestotliwosc);
    const double czas = 100. * dzwiek[std::min(probka, dzwiek.size() - 1)];
    // Truncation gives the frame on screen at that time: at 0.5 s the ramp is 0.005, and 0.5 *
    // 29.97 = 14.985 means frame 14.
    numery.push_back(static_cast<int>(czas * klatek_na_sekunde));
  }
  return numery;
}

class EksportWideo : public testing::Test {
 protected:
  // Must stay declared before the paths below, whose initialisers use it.
  const KatalogProbny katalog;
  const fs::path nagranie = katalog / "nagranie.mov", film = katalog / "film.mov";
  std::vector<ZrodloEksportu> zrodla;
  std::vector<ElementOsi> elementy;

  // Replaces the whole source list, so any change to a source's description or colours has to come
  // after this call. The elements are left as they were.
  void nagraj(const std::string& opcje) {
    ffmpeg(opcje, nagranie);
    zrodla = {{nagranie, sonduj(nagranie)}};
  }
  Dzwiek dzwiek_montazu() const { return sklejony(dekoduj_dzwiek(zrodla[0].sciezka), elementy); }
  // Takes the order by value and overwrites its sources, elements and sample rate, so tests set
  // only the remaining fields.
  WynikWideo eksportuj(ZlecenieWideo zlecenie, const fs::path& cel) const {
    zlecenie.zrodla = zrodla;
    zlecenie.elementy = elementy;
    zlecenie.czestotliwosc = czestotliwosc;
    return eksport_wideo(zlecenie, cel);
  }
};

TEST_F(EksportWideo, TwoHundredCutsShowTheRightFrames) {
  nagraj(zegar(31) + z_klatkami_b);
  // The fixed seed keeps the edit repeatable. The 201 ranges and the gaps between them average
  // 0.075 s, about 30.1 s in all, so another seed could run past the 31 s recorded.
  std::mt19937 los(7);
  // Ranges run from less than a third of a frame to about four frames, so some cuts fall within
  // the same frame of the film.
  std::uniform_real_distribution<> dlugosc(0.01, 0.14);
  std::vector<Zakres> zakresy;
  for (double od = 0; zakresy.size() <= 200; od = zakresy.back().koniec + dlugosc(los))
    zakresy.push_back({od, od + dlugosc(los)});
  elementy = os(zakresy);
  const Dzwiek dzwiek = dzwiek_montazu();
  const std::vector<int> oczekiwane = uslyszane_numery(dzwiek.kanaly[0]);
  DzwiekWPamieci zrodlo(dzwiek);
  for (const KodekWideo kodek : {KodekWideo::h264, KodekWideo::prores_proxy}) {
    EXPECT_EQ(eksportuj({.dzwiek = &zrodlo, .kodek = kodek}, film).klatek, std::ssize(oczekiwane));
    EXPECT_THAT(numery({film}), Pointwise(Eq(), oczekiwane));
  }
  // The sound lies in the film where it was in the edit.
  EXPECT_EQ(uslyszane_numery(probki_ffmpeg(film, "-af aresample=async=1:first_pts=0")), oczekiwane);
}

TEST_F(EksportWideo, EveryKindOfRecordingShowsWhatWasSeenWithItsSound) {
  struct Przypadek {
    const char* plik;
    // Empty for a recording that the shared command below doesn't make.
    std::string opcje;
    std::function<int(int)> pokazany = [](int numer) { return numer; };  // instead of that frame
  };
  // The mappings tell what stays visible when a frame is missing. Dropping every third frame shows
  // 2 in place of 3, and 1 in place of 0, which has nothing before it. A picture trimmed at 0.5 s
  // begins with frame 15, and one of 40 frames holds 39 to the end. The second camera is negated,
  // so showing it would give other numbers.
  const std::vector<Przypadek> przypadki{
      {"variable rate.mov", "-vf \"select='mod(n,3)'\" " + z_klatkami_b,
       [](int n) { return std::max(n % 3 == 0 ? n - 1 : n, 1); }},
      {"one keyframe.mov", "-c:v libx264 -g 999 " + bez_strat},
      {"late sound.mkv", "-af atrim=0.51 " + z_klatkami_b},
      {"late picture.mov", "-vf trim=0.5 " + z_klatkami_b, [](int n) { return std::max(n, 15); }},
      {"short picture.mov", "-vf trim=end_frame=40 " + z_klatkami_b,
       [](int n) { return std::min(n, 39); }},
      {"ten bits.mov", "-c:v prores_ks -pix_fmt yuv422p10le " + bez_strat},
      {"odd size.mov", "-vf pad=97:17 -c:v libx264 -pix_fmt yuv444p " + bez_strat},
      {"broadcast.ts",
       "-c:v mpeg2video -bf 2 -g 15 -q:v 2 -af 'pan=stereo|c0=c0|c1=c0' -c:a s302m -strict -2 "},
      {"open groups.mkv", "-c:v libx264 -x264-params open-gop=1:keyint=20:bframes=3 " + bez_strat},
      {"two cameras at once.mov",
       "-map 0:v -map 0:v -map 1:a -filter:v:1 negate,scale=960:-1 -disposition:v default " +
           z_klatkami_b},
      {"cut without encoding.mov", ""},  // its edit list leaves out frames that the decoder needs
  };
  std::string wyjscia;
  for (const auto& [plik, opcje, _] : przypadki) {
    if (!opcje.empty()) wyjscia += fmt::format("{}'{}' ", opcje, (katalog / plik).string());
  }
  // One run writes all these recordings from the same clock. It must finish before the next
  // command, which copies from one of them.
  wynik_polecenia("ffmpeg -nostdin -v error " + zegar(5) + wyjscia);
  ffmpeg(fmt::format("-ss 0.7 -i '{}' -c copy", (katalog / "one keyframe.mov").string()),
         katalog / "cut without encoding.mov");

  // The first range lies later than the second, so the export has to go back in the recording.
  // Together they last 3.0 s, 90 frames per film, and reach into the missing start and end of the
  // trimmed pictures.
  elementy = os({{3.0, 3.4}, {0.0, 0.7}, {0.9, 1.5}, {2.6, 3.9}});
  std::vector<fs::path> filmy;
  std::vector<std::vector<int>> oczekiwane;
  for (const auto& [plik, _, pokazany] : przypadki) {
    zrodla = {{katalog / plik, sonduj(katalog / plik)}};
    // Whatever rate was probed, the film must use the one uslyszane_numery counts with, or the
    // frames wouldn't pair up.
    zrodla[0].opis.obraz->klatek_na_sekunde = klatek_na_sekunde;
    const Dzwiek dzwiek = dzwiek_montazu();
    DzwiekWPamieci zrodlo(dzwiek);
    filmy.push_back(katalog / fmt::format("{}.film", plik));
    eksportuj({.dzwiek = &zrodlo, .kodek = KodekWideo::prores_proxy}, filmy.back());
    oczekiwane.push_back(uslyszane_numery(dzwiek.kanaly[0]));
    std::ranges::transform(oczekiwane.back(), oczekiwane.back().begin(), pokazany);
  }
  const std::vector<int> pokazane = numery(filmy);
  auto od = pokazane.begin();
  for (std::size_t i = 0; i < przypadki.size(); ++i) {
    // The films were decoded as one run of frames, so each takes its share in turn. The assertion
    // keeps the iterators in range if frames are missing; the check after the loop catches extra
    // ones.
    ASSERT_GE(pokazane.end() - od, std::ssize(oczekiwane[i]));
    const auto koniec = od + std::ssize(oczekiwane[i]);
    EXPECT_THAT(std::vector(od, koniec), Pointwise(Eq(), oczekiwane[i])) << przypadki[i].plik;
    od = koniec;
  }
  EXPECT_EQ(od, pokazane.end());
}

TEST_F(EksportWideo, WithoutSoundTheTimelineDecidesAndGapsAreBlack) {
  nagraj("-f lavfi -i color=0x909090:s=32x16:r=30:d=2 -f lavfi -i sine=d=2 " + z_klatkami_b);
  // Listed out of timeline order on purpose: 16000 samples are 10 frames at 30 a second, so grey
  // fills frames 0 to 9 and 20 to 29, with a gap between.
  elementy = {{{}, 0, 0, 16000, 32000}, {{}, 0, 0, 16000, 0}};
  std::vector<fs::path> filmy;
  for (const KodekWideo kodek :
       {KodekWideo::h264, KodekWideo::prores_hq, KodekWideo::prores_4444}) {
    filmy.push_back(katalog / fmt::format("{}", filmy.size()));
    EXPECT_EQ(eksportuj({.kodek = kodek}, filmy.back()).klatek, 30);
    EXPECT_THROW(sonduj(filmy.back()), BladMediow);  // it has no sound
  }
  const std::string bajty = obrazy(filmy, "yuv444p");
  constexpr std::size_t rozmiar = 32 * 16;
  ASSERT_EQ(bajty.size(), 90 * 3 * rozmiar);
  for (std::size_t i = 0; i < 90; ++i) {
    const auto skladnik = [&](std::size_t k) {
      // Each frame is three full planes, Y, U and V, in yuv444p. The byte read is the start of the
      // middle row.
      return static_cast<unsigned char>(bajty[(3 * i + k) * rozmiar + rozmiar / 2]);
    };
    // Grey 0x90 is 144, which in limited range is 16 + 144 * 219 / 255, about 140; black is 16.
    EXPECT_NEAR(skladnik(0), i / 10 % 3 == 1 ? 16 : 140, 2) << i;
    EXPECT_NEAR(skladnik(1), 128, 1) << i;
    EXPECT_NEAR(skladnik(2), 128, 1) << i;
  }
}

// One jingle among the clips, and there was no film at all.
TEST_F(EksportWideo, ASoundAmongFilmsIsBlack) {
  nagraj("-f lavfi -i color=0x909090:s=32x16:r=30:d=2 -f lavfi -i sine=d=2 " + z_klatkami_b);
  const fs::path dzingiel = katalog / "dzingiel.wav";
  ffmpeg("-f lavfi -i sine=d=1", dzingiel);
  zrodla.push_back({dzingiel, sonduj(dzingiel)});
  // The jingle, source 1, takes the first 10 frames, and the grey recording the next 10.
  elementy = {{{}, 1, 0, 16000, 0}, {{}, 0, 0, 16000, 16000}};
  EXPECT_EQ(eksportuj({.kodek = KodekWideo::h264}, film).klatek, 20);
  const std::string bajty = obrazy({film}, "gray");
  ASSERT_EQ(bajty.size(), 20U * 32 * 16);
  EXPECT_LT(static_cast<unsigned char>(bajty.front()), 20);
  EXPECT_GT(static_cast<unsigned char>(bajty.back()), 120);
}

TEST_F(EksportWideo, PhoneClipsStandUpright) {
  // Stored lying, with a white corner at the top left.
  nagraj(
      "-f lavfi -i color=black:s=96x64:d=0.1,drawbox=w=24:h=24:c=white:t=fill "
      "-f lavfi -i sine=d=0.1 -c:v libx264");
  elementy = os({{0, 0.1}});
  const std::array gdzie{"top left", "top right", "bottom right", "bottom left"};
  for (const int obrot : {90, 180, 270}) {
    StrumienWideo& obraz = *zrodla[0].opis.obraz;
    obraz.obrot = obrot;
    // The description holds the size as seen after turning, so a quarter turn swaps the stored
    // 96x64.
    obraz.szerokosc = obrot == 180 ? 96 : 64;
    obraz.wysokosc = obrot == 180 ? 64 : 96;
    const WynikWideo wynik = eksportuj({}, film);
    EXPECT_EQ(std::pair(wynik.szerokosc, wynik.wysokosc),
              std::pair(obraz.szerokosc, obraz.wysokosc));
    const std::string bajty = obrazy({film}, "gray");
    const std::size_t x = wynik.szerokosc - 12, y = wynik.wysokosc - 12;
    const std::pair<std::size_t, std::size_t> rogi[] = {{12, 12}, {x, 12}, {x, y}, {12, y}};
    for (std::size_t i = 0; i < 4; ++i) {
      const auto [kolumna, wiersz] = rogi[i];
      const auto jasnosc = static_cast<unsigned char>(bajty[wiersz * wynik.szerokosc + kolumna]);
      // The corners go clockwise from the top left, so each step is a quarter turn. At 90 degrees
      // the white corner belongs at index 1, top right. The points lie 12 pixels in, the middle of
      // the 24-pixel square.
      EXPECT_EQ(jasnosc > 127, static_cast<int>(i) * 90 == obrot) << obrot << ", " << gdzie[i];
    }
  }
}

TEST_F(EksportWideo, NarrowPixelsStayAsWideAsTheyWere) {
  nagraj("-f lavfi -i color=white:s=48x64:d=0.2,setsar=2 -f lavfi -i sine=d=0.2 -c:v libx264");
  elementy = os({{0, 0.2}});
  // Silence as long as the edit, 0.2 s. It is needed because sonduj throws for a film without
  // sound.
  DzwiekWPamieci cisza({{std::vector<float>(9600)}, czestotliwosc});
  eksportuj({.dzwiek = &cisza}, film);
  EXPECT_EQ(sonduj(film).obraz->piksel, (Ulamek{2, 1}));

  // Beside a recording with square pixels: one that doesn't fill the picture, and this one.
  zrodla.push_back(zrodla[0]);
  zrodla[0].opis.obraz->szerokosc = 96;
  zrodla[0].opis.obraz->piksel = {1, 1};
  // At 25 frames a second the cut at 0.1 s falls within frame 2, so the checks use frames 0 and 4.
  // The stored 48 columns, taken as square pixels, leave 24 black ones on each side of 96; at 2:1
  // they fill the width.
  elementy = {{{}, 0, 0, 4800, 0}, {{}, 1, 0, 4800, 4800}};
  eksportuj({}, film);
  const std::string bajty = obrazy({film}, "gray");
  ASSERT_EQ(bajty.size(), 5U * 96 * 64);
  const auto lewy_brzeg = [&](std::size_t klatka) {
    return static_cast<unsigned char>(bajty[(64 * klatka + 32) * 96 + 4]);
  };
  EXPECT_LT(lewy_brzeg(0), 30);
  EXPECT_GT(lewy_brzeg(4), 220);
}

std::string tozsamosc() {
  std::string tablica = "LUT_3D_SIZE 2\n";
  // Red changes fastest, as .cube tables require: i = 1 gives "1 0 0" and i = 6 gives "0 1 1". The
  // eight corners are enough, since colours between them are interpolated.
  for (int i = 0; i < 8; ++i) tablica += fmt::format("{} {} {}\n", i & 1, i >> 1 & 1, i >> 2);
  return tablica;
}

TEST_F(EksportWideo, AnIdentityTableChangesNoColour) {
  // The name is full of characters that have a meaning in ffmpeg filter descriptions, so it only
  // works if the export escapes them.
  const fs::path tablica = katalog / "it's [a] table; 100%,.cube";
  zapisz(tablica, tozsamosc());
  elementy = os({{0, 0.1}});
  DzwiekWPamieci cisza({{std::vector<float>(4800)}, czestotliwosc});
  // Pure red has different Y, U and V under each matrix: luma is 63 with BT.709 (1) and 81 with
  // BT.601 (6). A mix-up would show at once. The RGB recording is expected to become BT.709.
  struct {
    std::string kodowanie;
    int macierz;
    std::array<unsigned char, 3> czerwony;
  } przypadki[] = {
      {"-vf scale=out_color_matrix=bt709,format=yuv420p -colorspace bt709 -c:v libx264",
       1,
       {63, 102, 240}},
      {"-vf scale=out_color_matrix=bt601,format=yuv420p -colorspace smpte170m -c:v libx264",
       6,
       {81, 90, 240}},
      {"-c:v libx264rgb", 1, {63, 102, 240}},
  };
  for (const auto& [kodowanie, macierz, czerwony] : przypadki) {
    SCOPED_TRACE(kodowanie);
    nagraj("-f lavfi -i color=red:s=64x64:d=0.1,format=gbrp -f lavfi -i sine=d=0.1 -qp 1 " +
           kodowanie);
    zrodla[0].kolory = tablica;
    eksportuj({.dzwiek = &cisza}, film);
    EXPECT_EQ(sonduj(film).obraz->barwy.macierz, macierz);
    const std::string bajty = obrazy({film}, "yuv444p");
    for (std::size_t k = 0; k < 3; ++k)
      EXPECT_NEAR(static_cast<unsigned char>(bajty[k * 64 * 64 + 2000]), czerwony[k], 1);
  }
}

TEST_F(EksportWideo, ACancelLeavesTheEarlierFile) {
  nagraj(zegar(1) + z_klatkami_b);
  elementy = os({{0, 0.99}});
  DzwiekWPamieci dzwiek(dzwiek_montazu());
  int pytan = 0;
  // A full run that only counts how often the export asks whether to stop.
  eksportuj({.dzwiek = &dzwiek, .przerwanie = [&] { return ++pytan, false; }}, film);
  EXPECT_GT(pytan, 60);  // at every frame and packet

  zapisz(film, "earlier");
  // Cancels at the first, a middle and the very last question. The answer is true only once, so
  // the export must stop at that one. The last case relies on every run asking equally often.
  for (const int kiedy : {1, pytan / 2, pytan}) {
    int teraz = 0;
    const auto przerwano = [&] { return ++teraz == kiedy; };
    EXPECT_EQ(tekst_bledu([&] { eksportuj({.dzwiek = &dzwiek, .przerwanie = przerwano}, film); }),
              "export cancelled");
    // No partial file may stay behind either.
    EXPECT_THAT(wpisy_katalogu(katalog.sciezka()), UnorderedElementsAre(nagranie, film));
    EXPECT_EQ(caly_plik(film), "earlier");
  }
}

TEST_F(EksportWideo, WhatCantBeAFilmSaysWhy) {
  // The file doesn't exist, so the order of the checks shows: an empty edit is reported before the
  // size, and the size before the file is opened.
  zrodla = {{nagranie, {.obraz = StrumienWideo{.szerokosc = 96, .wysokosc = 4097}}}};
  const auto blad = [&] { return tekst_bledu([&] { eksportuj({}, film); }); };
  EXPECT_EQ(blad(), "There is nothing to export.");
  elementy = os({{0, 0.1}});
  EXPECT_EQ(blad(), fmt::format(bledy::za_duzy_na_mp4.tekst, 96, 4097));
  zrodla[0].opis.obraz->wysokosc = 64;
  EXPECT_EQ(blad(),
            fmt::format("Could not save: {}: No such file or directory", nagranie.string()));
  zrodla[0].opis.obraz.reset();
  EXPECT_EQ(blad(), "This recording has no video. Export audio or XML.");
  EXPECT_THAT(wpisy_katalogu(katalog.sciezka()), IsEmpty());
}

TEST(ZaDuzyNaMp4, AFrameOfCinema4KFitsEitherWay) {
  EXPECT_FALSE(za_duzy_na_mp4(4096, 2160));
  EXPECT_FALSE(za_duzy_na_mp4(2160, 4096));
  EXPECT_TRUE(za_duzy_na_mp4(4097, 2160));
  // Fewer pixels than 4096x2160, yet too large: the shorter side has its own limit.
  EXPECT_TRUE(za_duzy_na_mp4(3840, 2161));
}

}  // namespace
}  // namespace muravel
