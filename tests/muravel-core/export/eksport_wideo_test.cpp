#include "export/eksport_wideo.h"

#include <gmock/gmock.h>

#include <array>
#include <random>

#include "katalog_probny.h"
#include "media/blad_mediow.h"
#include "media/dekoder_dzwieku.h"
#include "muravel-core/media/polecenia.h"
#include "muravel-core/media/pudelko_probne.h"
#include "tekst_bledu.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::Eq;
using testing::Pointwise;
using testing::UnorderedElementsAre;

constexpr int tempo = 48000;
constexpr double klatek_na_sekunde = 30000 / 1001.;

// A recording that tells its time in both ways: the pictures show their number in bars, the lowest
// bit first, and the sound is a ramp that grows by 0.01 a second. Filters for either may follow.
std::string zegar(double sekund, const std::string& obraz = "", const std::string& dzwiek = "") {
  return fmt::format(
      "-f lavfi -i \"nullsrc=s=96x16:r=30000/1001:d={0},format=gray,"
      "geq='if(bitand(N,2^floor(X/8)),235,16)',format=yuv420p{1}\" "
      "-f lavfi -i \"aevalsrc=t/100:s=48000:d={0}{2}\" -c:a pcm_s24le -vsync vfr -copyts ",
      sekund, obraz, dzwiek);
}
const std::string z_klatkami_b = "-c:v libx264 -preset ultrafast -bf 2 -g 40 ";

// The bytes of a film's pictures, each frame shown for as long as it lasts.
std::string obrazy(const fs::path& film, const char* piksele) {
  return wynik_polecenia(
      fmt::format("ffmpeg -nostdin -v error -i '{}' -map 0:v -vsync cfr -pix_fmt {} -f rawvideo -",
                  film.string(), piksele));
}

std::vector<int> numery(const fs::path& film) {
  constexpr std::size_t szerokosc = 96, rozmiar = szerokosc * 16;
  const std::string bajty = obrazy(film, "gray");
  std::vector<int> numery(bajty.size() / rozmiar);
  for (std::size_t i = 0; i < numery.size(); ++i) {
    for (int bit = 0; bit < 12; ++bit) {
      const auto jasnosc =
          static_cast<unsigned char>(bajty[i * rozmiar + 8 * szerokosc + 8 * bit + 4]);
      numery[i] |= (jasnosc > 127) << bit;
    }
  }
  return numery;
}

struct Zakres {
  double od, koniec;  // seconds of the recording
};

std::vector<ElementOsi> os(const std::vector<Zakres>& zakresy) {
  std::vector<ElementOsi> elementy;
  std::int64_t pozycja = 0;
  for (const auto& [od, koniec] : zakresy) {
    elementy.push_back({{}, 0, std::lround(od * tempo), std::lround(koniec * tempo), pozycja});
    pozycja += elementy.back().dlugosc();
  }
  return elementy;
}

// The edit with hard cuts.
Dzwiek sklejony(const Dzwiek& nagranie, const std::vector<ElementOsi>& elementy) {
  Dzwiek wynik{Kanaly(nagranie.kanaly.size()), nagranie.czestotliwosc};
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
  for (int i = 0; i / klatek_na_sekunde * tempo < static_cast<double>(dzwiek.size()); ++i) {
    const auto probka = static_cast<std::size_t>((i + 0.25) / klatek_na_sekunde * tempo);
    const double czas = 100. * dzwiek[std::min(probka, dzwiek.size() - 1)];
    numery.push_back(static_cast<int>(czas * klatek_na_sekunde));
  }
  return numery;
}

class EksportWideo : public testing::Test {
 protected:
  const KatalogProbny katalog;
  const fs::path nagranie = katalog / "nagranie.mov", film = katalog / "film.mov";
  std::vector<ZrodloEksportu> zrodla;
  std::vector<ElementOsi> elementy;

  void nagraj(const std::string& opcje) {
    ffmpeg(opcje, nagranie);
    zrodla = {{nagranie, sonduj(nagranie)}};
  }
  WynikWideo eksportuj(ZlecenieWideo zlecenie = {}) {
    zlecenie.zrodla = zrodla;
    zlecenie.elementy = elementy;
    zlecenie.tempo = tempo;
    return eksport_wideo(zlecenie, film);
  }
  std::vector<fs::path> pliki() const {
    std::vector<fs::path> nazwy;
    for (const auto& wpis : fs::directory_iterator(katalog.sciezka())) nazwy.push_back(wpis.path());
    return nazwy;
  }
};

TEST_F(EksportWideo, TwoHundredCutsShowTheRightFrames) {
  nagraj(zegar(50) + z_klatkami_b);
  std::mt19937 los(7);
  std::uniform_real_distribution<> dlugosc(0.01, 0.23);
  std::vector<Zakres> zakresy;
  for (double od = 0; zakresy.size() <= 200; od = zakresy.back().koniec + dlugosc(los))
    zakresy.push_back({od, od + dlugosc(los)});
  elementy = os(zakresy);
  DzwiekWPamieci dzwiek(sklejony(dekoduj_dzwiek(nagranie), elementy));
  const auto oczekiwane = uslyszane_numery(dzwiek.czytaj(0, dzwiek.ramek())[0]);
  for (const KodekWideo kodek : {KodekWideo::h264, KodekWideo::prores_proxy}) {
    const WynikWideo wynik = eksportuj({.dzwiek = &dzwiek, .kodek = kodek});
    EXPECT_EQ(wynik.klatek, std::ssize(oczekiwane));
    EXPECT_THAT(numery(film), Pointwise(Eq(), oczekiwane));
  }
  // The sound lies in the film where it was in the edit.
  EXPECT_EQ(uslyszane_numery(probki_ffmpeg(film, "-af aresample=async=1:first_pts=0")), oczekiwane);
}

struct Osobliwosc {
  const char* nazwa;
  std::string opcje;
  std::string format = "mov";
  std::function<int(int)> pokazany = [](int numer) { return numer; };  // instead of that frame
};

void PrintTo(const Osobliwosc& osobliwosc, std::ostream* wyjscie) { *wyjscie << osobliwosc.nazwa; }

class OsobliweNagranie : public EksportWideo, public testing::WithParamInterface<Osobliwosc> {};

INSTANTIATE_TEST_SUITE_P(
    Kazde, OsobliweNagranie,
    testing::Values(
        Osobliwosc{"ZmienneTempo", zegar(4, ",select='mod(n,3)'") + z_klatkami_b, "mov",
                   [](int n) { return n == 0       ? 1
                                      : n % 3 == 0 ? n - 1
                                                   : n; }},
        Osobliwosc{"JednaKlatkaKluczowa", zegar(4) + "-c:v libx264 -g 999 "},
        Osobliwosc{"PozniejszyDzwiek", zegar(4.6, "", ",atrim=0.51") + z_klatkami_b, "mkv"},
        Osobliwosc{"PozniejszyObraz", zegar(4, ",trim=0.5") + z_klatkami_b, "mov",
                   [](int n) { return std::max(n, 15); }},
        Osobliwosc{"KrotszyObraz", zegar(4, ",trim=end_frame=40") + z_klatkami_b, "mov",
                   [](int n) { return std::min(n, 39); }},
        Osobliwosc{"DziesiecBitow", zegar(4) + "-c:v prores_ks -pix_fmt yuv422p10le "},
        Osobliwosc{"NieparzystyRozmiar",
                   zegar(4, ",pad=97:17") + "-c:v libx264 -pix_fmt yuv444p -preset ultrafast "},
        Osobliwosc{"Nadawane",
                   zegar(4, "", ",pan=stereo|c0=c0|c1=c0") +
                       "-c:v mpeg2video -bf 2 -g 15 -q:v 2 -c:a s302m -strict -2 ",
                   "ts"},
        Osobliwosc{"OtwarteGrupy",
                   zegar(4) + "-c:v libx264 -x264-params open-gop=1:keyint=20:bframes=3 ", "mkv"}),
    [](const auto& przypadek) { return przypadek.param.nazwa; });

TEST_P(OsobliweNagranie, ShowsWhatWasRecordedWithItsSound) {
  const fs::path plik = katalog / ("nagranie." + GetParam().format);
  ffmpeg(GetParam().opcje, plik);
  zrodla = {{plik, sonduj(plik)}};
  zrodla[0].opis.obraz->klatek_na_sekunde = klatek_na_sekunde;
  elementy = os({{3.0, 3.4}, {0.0, 0.7}, {0.9, 1.5}, {2.6, 3.9}});
  DzwiekWPamieci dzwiek(sklejony(dekoduj_dzwiek(plik), elementy));
  eksportuj({.dzwiek = &dzwiek, .kodek = KodekWideo::prores_proxy});

  auto oczekiwane = uslyszane_numery(dzwiek.czytaj(0, dzwiek.ramek())[0]);
  std::ranges::transform(oczekiwane, oczekiwane.begin(), GetParam().pokazany);
  EXPECT_THAT(numery(film), Pointwise(Eq(), oczekiwane));
}

// The edit list of such a file leaves out frames that the decoder needs.
TEST_F(EksportWideo, ARecordingCutWithoutEncodingKeepsItsSync) {
  ffmpeg(zegar(5) + z_klatkami_b, katalog / "cale.mov");
  nagraj(fmt::format("-ss 0.7 -i '{}' -c copy", (katalog / "cale.mov").string()));
  elementy = os({{3.0, 3.4}, {0.0, 0.7}, {2.6, 3.9}});
  DzwiekWPamieci dzwiek(sklejony(dekoduj_dzwiek(nagranie), elementy));
  eksportuj({.dzwiek = &dzwiek, .kodek = KodekWideo::prores_lt});
  EXPECT_THAT(numery(film), Pointwise(Eq(), uslyszane_numery(dzwiek.czytaj(0, dzwiek.ramek())[0])));
}

TEST_F(EksportWideo, WithoutSoundTheTimelineDecidesAndGapsAreBlack) {
  nagraj(zegar(2, ",lutyuv=y=200") + z_klatkami_b);
  elementy = {{{}, 0, 0, 16000, 32000}, {{}, 0, 0, 16000, 0}};
  for (const KodekWideo kodek :
       {KodekWideo::h264, KodekWideo::prores_hq, KodekWideo::prores_4444}) {
    EXPECT_EQ(eksportuj({.kodek = kodek}).klatek, 30);
    const std::string bajty = obrazy(film, "yuv444p");
    ASSERT_EQ(bajty.size(), 30U * 96 * 16 * 3);
    for (std::size_t i = 0; i < 30; ++i) {
      const auto* klatka = reinterpret_cast<const unsigned char*>(bajty.data()) + i * 96 * 16 * 3;
      EXPECT_NEAR(klatka[800], i / 10 == 1 ? 16 : 200, 2) << i;
      EXPECT_NEAR(klatka[96 * 16 + 800], 128, 2) << i;
    }
    EXPECT_THROW(sonduj(film), BladMediow);  // it has no sound
  }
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
    obraz.szerokosc = obrot == 180 ? 96 : 64;
    obraz.wysokosc = obrot == 180 ? 64 : 96;
    const WynikWideo wynik = eksportuj();
    EXPECT_EQ(std::pair(wynik.szerokosc, wynik.wysokosc),
              std::pair(obraz.szerokosc, obraz.wysokosc));
    const std::string bajty = obrazy(film, "gray");
    const std::size_t x = wynik.szerokosc - 12, y = wynik.wysokosc - 12;
    const std::pair<std::size_t, std::size_t> rogi[] = {{12, 12}, {x, 12}, {x, y}, {12, y}};
    for (std::size_t i = 0; i < 4; ++i) {
      const auto [kolumna, wiersz] = rogi[i];
      const auto jasnosc = static_cast<unsigned char>(bajty[wiersz * wynik.szerokosc + kolumna]);
      EXPECT_EQ(jasnosc > 127, static_cast<int>(i) * 90 == obrot) << obrot << ", " << gdzie[i];
    }
  }
}

std::string tozsamosc() {
  std::string tablica = "LUT_3D_SIZE 2\n";
  for (int i = 0; i < 8; ++i) tablica += fmt::format("{} {} {}\n", i & 1, i >> 1 & 1, i >> 2);
  return tablica;
}

TEST_F(EksportWideo, AnIdentityTableChangesNoColour) {
  const fs::path tablica = katalog / "it's [a] table; 100%,.cube";
  zapisz(tablica, tozsamosc());
  elementy = os({{0, 0.1}});
  DzwiekWPamieci cisza({{std::vector<float>(4800)}, tempo});
  struct {
    const char* macierz;
    std::array<unsigned char, 3> czerwony;
  } przypadki[] = {{"bt709", {63, 102, 240}}, {"smpte170m", {81, 90, 240}}};
  for (const auto& [macierz, czerwony] : przypadki) {
    nagraj(
        fmt::format("-f lavfi -i color=red:s=64x64:d=0.1,format=gbrp -f lavfi -i sine=d=0.1 "
                    "-vf scale=out_color_matrix={0},format=yuv420p -c:v libx264 -qp 1 "
                    "-colorspace {0} -color_primaries {0} -color_trc {0}",
                    macierz));
    zrodla[0].kolory = tablica;
    eksportuj({.dzwiek = &cisza});
    EXPECT_EQ(sonduj(film).obraz->barwy, zrodla[0].opis.obraz->barwy);
    const std::string bajty = obrazy(film, "yuv444p");
    for (std::size_t k = 0; k < 3; ++k)
      EXPECT_NEAR(static_cast<unsigned char>(bajty[k * 64 * 64 + 2000]), czerwony[k], 1) << macierz;
  }
}

TEST_F(EksportWideo, ACancelledOneLeavesTheEarlierFile) {
  nagraj(zegar(1) + z_klatkami_b);
  zapisz(film, "earlier");
  elementy = os({{0.5, 1}});
  DzwiekWPamieci dzwiek(sklejony(dekoduj_dzwiek(nagranie), elementy));
  int wszystkich = 0;
  const fs::path wzor = katalog / "wzor.mov";
  eksport_wideo({.zrodla = zrodla,
                 .elementy = elementy,
                 .tempo = tempo,
                 .dzwiek = &dzwiek,
                 .przerwano = [&] { return ++wszystkich, false; }},
                wzor);
  fs::remove(wzor);
  EXPECT_GT(wszystkich, 30);  // more often than there are frames
  for (const int kiedy : {1, wszystkich / 2, wszystkich}) {
    int pytan = 0;
    EXPECT_EQ(tekst_bledu([&] {
                eksportuj({.dzwiek = &dzwiek, .przerwano = [&] { return ++pytan == kiedy; }});
              }),
              "export cancelled");
    EXPECT_THAT(pliki(), UnorderedElementsAre(nagranie, film));
    EXPECT_EQ(caly_plik(film), "earlier");
  }
}

TEST_F(EksportWideo, ProgressRisesToTheEnd) {
  nagraj(zegar(1) + z_klatkami_b);
  elementy = os({{0, 0.99}});
  std::vector<double> postepy;
  const std::int64_t klatek =
      eksportuj({.postep = [&](double ulamek) { postepy.push_back(ulamek); }}).klatek;
  EXPECT_EQ(klatek, 30);
  EXPECT_THAT(postepy, ElementsAre(0, 12 / 30., 24 / 30., 1));
}

TEST_F(EksportWideo, WhatCantBeAFilmSaysWhy) {
  nagraj(zegar(0.2) + z_klatkami_b);
  const auto blad = [&](ZlecenieWideo zlecenie = {}) {
    return tekst_bledu([&] { eksportuj(zlecenie); });
  };
  EXPECT_EQ(blad(), "There is nothing to export.");
  elementy = os({{0, 0.1}});
  zrodla[0].opis.obraz->wysokosc = 4097;
  EXPECT_THAT(blad(), testing::StartsWith("96×4097 is too large for MP4."));
  zrodla[0].opis.obraz.reset();
  EXPECT_EQ(blad(), "This recording has no video. Export audio or XML.");
  EXPECT_THAT(pliki(), ElementsAre(nagranie));
}

}  // namespace
}  // namespace muravel
