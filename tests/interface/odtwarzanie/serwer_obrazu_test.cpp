#include "interface/odtwarzanie/serwer_obrazu.h"

#include <fstream>

#include "interface/model/projekt_probny.h"
#include "interface/poczekaj.h"
#include "interface/rdzen_probny.h"
#include "katalog_probny.h"
#include "muravel-core/media/polecenia.h"

namespace muravel::interfejs {
namespace {

using namespace std::chrono_literals;

// Two joined recordings of 4 seconds at 25 frames a second. Their frames are grey: the first one's
// from 20 up by their number, the second one's from 120.
struct SerwerObrazuTest : testing::Test {
  SerwerObrazuTest() {
    uruchomRdzenProbny();
    for (const auto& [plik, szary] : {std::pair(a, 20), {b, 120}})
      ffmpeg(fmt::format("-f lavfi -i \"color=s=96x64:r=25:d=4,format=gray,geq=lum='{}+N'\" "
                         "-pix_fmt bgr24 -c:v libx264rgb -preset ultrafast -qp 0",
                         szary),
             plik);
  }

  ProjektOtwarty projekt(std::vector<Seg> fragmenty) const {
    ProjektOtwarty projekt =
        projektProbny({.klipy = {{"a", a.string(), 0, 4000}, {"b", b.string(), 4000, 8000}},
                       .montaz = MontazDto{.segments = std::move(fragmenty)}});
    projekt.zrodlo = a.string();
    return projekt;
  }

  // The grey that is seen there; -1 for black, -2 when nothing comes.
  int szary(SerwerObrazu& serwer, double czas) {
    const bool jest = doczekaj([&] {
      serwer.pokaz(czas, {});
      return serwer.pusto(czas) || !serwer.czeka();
    });
    if (!jest) return -2;
    return serwer.pusto(czas) ? -1 : qBlue(serwer.obraz().pixel(40, 30));
  }

  const KatalogProbny katalog;
  const std::filesystem::path a = katalog / "a.mov", b = katalog / "b.mov";
  Zycie zycie;
};

// Tables that make everything white or black.
struct Tablice {
  explicit Tablice(const std::filesystem::path& folder) {
    std::filesystem::create_directories(folder / "kolory");
    for (const auto& [nazwa, kolor] :
         {std::pair{"biala.cube", "1 1 1\n"}, {"czarna.cube", "0 0 0\n"}}) {
      std::string tresc = "LUT_3D_SIZE 2\n";
      for (int i = 0; i < 8; ++i) tresc += kolor;
      zapisz(folder / "kolory" / nazwa, tresc);
    }
  }
  const Podstawa<funkcje::wchlon_lut> wchlanianie{[](IdProjektu, std::filesystem::path plik) {
    return plik == "zla" ? WynikTablicy{.blad = BladTablicy{"“{0}” is none", {"zla"}}}
                         : WynikTablicy{.nazwa = plik.string()};
  }};
};

TEST_F(SerwerObrazuTest, EveryMomentShowsItsOwnRecording) {
  ModelEdytora model(projekt({{5000, 6000}, {0, 500, true}, {1000, 2000}, {3500, 4500}}));
  SerwerObrazu serwer(model);
  EXPECT_EQ(szary(serwer, 0), -1);  // nobody knows yet that there is a picture
  model.poznajMedia({.trwanie = 8, .wideo = true});

  EXPECT_NEAR(szary(serwer, 0.02), 145, 1);
  EXPECT_EQ(szary(serwer, 1.2), -1);  // inserted silence
  EXPECT_NEAR(szary(serwer, 1.52), 45, 1);
  EXPECT_NEAR(szary(serwer, 2.98), 119, 1);  // one piece with a border between the recordings
  EXPECT_NEAR(szary(serwer, 3.02), 120, 1);
  EXPECT_NEAR(szary(serwer, 3.5), 131, 1);  // the end of the edit
  EXPECT_NEAR(szary(serwer, 0.02), 145, 1);

  model.edycja.split(0.5);
  serwer.ustawJakosc(JakoscPodgladu::pelna);
  EXPECT_NEAR(szary(serwer, 0.7), 162, 1);
}

// Only a damaged one is news: that it is away, the whole editor says.
TEST_F(SerwerObrazuTest, AMissingRecordingIsBlackAndTheOthersGoOn) {
  for (const bool uszkodzone : {false, true}) {
    std::filesystem::remove(b);
    if (uszkodzone) std::ofstream(b) << "not a film";
    ModelEdytora model(projekt({{0, 8000}}));
    model.poznajMedia({.trwanie = 8, .wideo = true});
    std::string blad;
    ustawOdbiorceBledow({[&](const BladDoPokazania& b) { blad = b.tekst(); }, {}});
    SerwerObrazu serwer(model);
    EXPECT_NEAR(szary(serwer, 1), 45, 1);
    EXPECT_EQ(szary(serwer, 5), -1);
    ustawOdbiorceBledow({});
    EXPECT_EQ(!blad.empty(), uszkodzone) << blad;
  }
}

// The second camera began a second later, and its clock is slow.
TEST_F(SerwerObrazuTest, ACameraIsSeenByItsOwnClock) {
  const Podstawa<funkcje::ma_synchro> synchro{[](IdProjektu) { return true; }};
  const Podstawa<funkcje::kamery_projektu> kamery{[this](IdProjektu) {
    return std::vector<KameraInfo>{
        {.sciezka = a.string()},
        {.numer = 1, .sciezka = b.string(), .off = 1, .s = 1.25, .trwanie = 4},
        {.numer = 2}};  // its file is away
  }};
  const Podstawa<funkcje::policz_za_mowca> zaMowca{[](IdProjektu, PlanKamerDto plan) {
    plan.kamery = {{0, 1}, {3.5, 2}};
    return ZaMowcaDto{plan, {}, 0.05};
  }};
  ProjektOtwarty opis = projektProbny({.montaz = MontazDto{.segments = {{0, 4000}}}});
  opis.zrodlo = a.string();
  opis.folder = katalog.sciezka().string();
  ModelEdytora model(opis);
  model.poznajMedia({.trwanie = 4, .wideo = true});
  poczekaj(model.kamery.wczytajKamery());
  while (model.kamery.liczyProgram())
    QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
  SerwerObrazu serwer(model);
  EXPECT_NEAR(szary(serwer, 0.5), 20 + 12, 1);  // the main one stands in before it begins
  EXPECT_TRUE(serwer.kamera(1).isNull());
  EXPECT_NEAR(szary(serwer, 3.02), 120 + 40, 1);
  EXPECT_NEAR(szary(serwer, 3.7), 20 + 92, 1);  // and for the missing one

  const Tablice tablice(katalog.sciezka());
  model.glowica.ustaw(3.02);
  EXPECT_EQ(model.tablice.podGlowica(), 1);
  model.tablice.ustaw(1, "biala.cube");
  EXPECT_EQ(szary(serwer, 3.02), 255);
  EXPECT_NEAR(szary(serwer, 0.5), 20 + 12, 1);

  // A dragged playhead is away again before its picture comes: a change of camera stopped them all.
  const Podstawa<funkcje::film_gotowy> nigdy{[](std::uint32_t, double) { return false; }};
  const auto pokazane = [&](bool gra) {
    for (int i = 0; i < 40; ++i) {
      serwer.pokaz(3.02, {.gra = gra});
      poczekaj(uplyw(zycie, 5ms));
    }
    return qBlue(serwer.obraz().pixel(40, 30));
  };
  EXPECT_NEAR(pokazane(true), 20 + 12, 1);
  int ciagniety = pokazane(false);
  for (int i = 0; i < 50 && ciagniety != 255; ++i) ciagniety = pokazane(false);  // a busy machine
  EXPECT_EQ(ciagniety, 255);
}

// It was taken for the right one then, and stayed under a paused playhead.
TEST_F(SerwerObrazuTest, APictureThatComesWhileTheLastOneIsTakenIsShownNext) {
  ModelEdytora model(projekt({{0, 4000}}));
  model.poznajMedia({.trwanie = 8, .wideo = true});
  bool doszla = false;
  const Podstawa<funkcje::film_klatka> klatka{[&](std::uint32_t, double) {
    const std::uint8_t szary = std::exchange(doszla, true) ? 45 : 20;
    return KlatkaDto{.czas = szary / 25.,
                     .szerokosc = 96,
                     .wysokosc = 64,
                     .dane = std::vector<std::uint8_t>(96 * 64 * 4, szary)};
  }};
  const Podstawa<funkcje::film_gotowy> gotowy{[&](std::uint32_t, double) { return doszla; }};
  SerwerObrazu serwer(model);
  EXPECT_EQ(szary(serwer, 1), 45);
}

TEST_F(SerwerObrazuTest, ARecordingThatWasAwayIsReadAgain) {
  ModelEdytora model(projekt({{0, 4000}}));
  model.poznajMedia({.trwanie = 8, .wideo = true});
  SerwerObrazu serwer(model);
  EXPECT_NEAR(szary(serwer, 0.5), 32, 1);
  std::filesystem::rename(a, katalog / "kopia.mov");
  serwer.ustawJakosc(JakoscPodgladu::pelna);
  EXPECT_EQ(szary(serwer, 1), -1);
  std::filesystem::rename(katalog / "kopia.mov", a);
  serwer.otworzPonownie();
  EXPECT_NEAR(szary(serwer, 1), 45, 1);
}

// It came back with the next edit only.
TEST_F(SerwerObrazuTest, ARecordingThatWasMovedIsSeenWhereItIsNow) {
  ModelEdytora model(projekt({{0, 8000}}));
  model.poznajMedia({.trwanie = 8, .wideo = true});
  SerwerObrazu serwer(model);
  std::filesystem::rename(b, katalog / "c.mov");
  EXPECT_EQ(szary(serwer, 5), -1);
  ProjektOtwarty odnaleziony = model.nagranie.projekt();
  odnaleziony.info.klipy[1].sciezka = (katalog / "c.mov").string();
  model.nagranie.ustawZrodlo(odnaleziony);
  model.poznajMedia({.trwanie = 8, .wideo = true});
  EXPECT_NEAR(szary(serwer, 5), 145, 1);
}

TEST_F(SerwerObrazuTest, AColourTableCoversItsRecordingAlone) {
  ProjektOtwarty opis = projekt({{3500, 4500}, {0, 500, true}, {0, 1000}});
  opis.folder = katalog.sciezka().string();
  ModelEdytora model(opis);
  model.poznajMedia({.trwanie = 8, .wideo = true});
  const Tablice tablice(katalog.sciezka());
  SerwerObrazu serwer(model);
  EXPECT_NEAR(szary(serwer, 0.02), 107, 1);
  model.tablice.ustaw(1, "biala.cube");
  EXPECT_THROW(model.tablice.ustaw(1, "zla"), BladDoPokazania);
  EXPECT_EQ(model.tablice.komunikat(), "color: biala.cube → “b”");
  EXPECT_NEAR(szary(serwer, 0.48), 119, 1);  // one piece with a border between the recordings
  EXPECT_EQ(szary(serwer, 0.5), 255);
  EXPECT_NEAR(szary(serwer, 1.52), 20, 1);
  model.tablice.ustaw(0, "czarna.cube");
  EXPECT_EQ(szary(serwer, 0.48), 0);
  EXPECT_EQ(szary(serwer, 0.5), 255);
  model.tablice.usun(1);
  EXPECT_EQ(model.tablice.komunikat(), "color removed from “b”");
  EXPECT_NEAR(szary(serwer, 0.5), 120, 1);
}

}  // namespace
}  // namespace muravel::interfejs
