/*
 * Covers the screens where the user picks the sound: the one that shows how recordings were
 * synchronized, the one that lists a file's audio tracks, and the preview player. Some tests call
 * the functions that word or judge a placement directly; others build a screen from a made-up
 * result and check its texts and the phase that the state enters. In that data off is where a
 * recording starts against the reference, in seconds, and s is the factor by which its time is
 * stretched.
 */
#include <gmock/gmock.h>

#include <thread>

#include "interface/ekrany/sciezki.h"
#include "interface/ekrany/synchro.h"
#include "interface/kontrolki/przenikanie.h"
#include "interface/okno_probne.h"
#include "interface/poczekaj.h"
#include "interface/rdzen_probny.h"
#include "interface/stan/l10n.h"
#include "interface/stan/stan_aplikacji.h"

namespace muravel::interfejs {
namespace {

struct WyborDzwieku : testing::Test {
  WyborDzwieku() {
    uruchomRdzenProbny();
    ustawJezyk("en");
  }
  ~WyborDzwieku() override { ustawJezyk(""); }

  StanAplikacji stan;
  OknoProbne okno;
};

TEST_F(WyborDzwieku, DescribesHowEachRecordingWasPlaced) {
  // The picture runs from 0 to 2400 s. A recording of 2394 s from 1 ends at 2395, hence "39:55".
  // One of 5400 s from -600 has 600 s before the picture and 2400 after it: 3000 s, or "50:00",
  // stay out. A drift of 0.4 ppm is not mentioned, one of 1.2 is, and -0.0004 s must not read as
  // minus zero.
  struct {
    PlikSynchroDto plik;
    const char* opis;
  } const przypadki[] = {
      {{}, "No sync found, so it stays out of the edit."},
      {{.obraz = true, .off = 0, .s = 1, .wzorzec = true}, "Picture of the edit"},
      {{.off = 0, .s = 1, .wzorzec = true}, "Reference for the others"},
      {{.off = 0, .s = 1.0000004}, "Starts at +0.000 s of the picture"},
      {{.off = -1.5, .s = 1}, "Starts at −1.500 s of the picture"},
      {{.off = -0.0004, .s = 1}, "Starts at +0.000 s of the picture"},
      {{.off = 2, .s = 1.0000012},
       "Starts at +2.000 s of the picture, clock drift 1.2 ppm corrected"},
      {{.off = 2, .s = 0.99999},
       "Starts at +2.000 s of the picture, clock drift -10.0 ppm corrected"},
      {{.trwanie = 2394, .off = 1, .s = 1}, "Starts at +1.000 s of the picture, ends at 39:55"},
      {{.trwanie = 2460, .off = -60, .s = 1}, "Starts at −60.000 s of the picture"},
      {{.trwanie = 5400, .off = -600, .s = 1},
       "50:00 of 1:30:00 stay out of the edit: “C0002.MP4” wasn't running"},
      {{.trwanie = 30, .off = -31, .s = 1},
       "0:30 of 0:30 stay out of the edit: “C0002.MP4” wasn't running"},
  };
  const PlikSynchroDto wzorzec{
      .nazwa = "C0002.MP4", .obraz = true, .trwanie = 2400, .off = 0, .s = 1, .wzorzec = true};
  for (auto [plik, opis] : przypadki) {
    // Rows without a length get one that reaches past the end of the picture from the offsets
    // used, so no "ends at" is added. The loop variable is a copy, so the table stays as it was.
    if (plik.trwanie == 0) plik.trwanie = 2402;
    EXPECT_EQ(opisPliku(plik, wzorzec).tekst.toStdString(), opis);
  }
}

TEST_F(WyborDzwieku, CallsInSyncOnlyWhatIs) {
  WynikSynchro wynik{
      .pliki = {{.nazwa = "2", .obraz = true, .trwanie = 220, .off = 0, .s = 1, .wzorzec = true},
                {.nazwa = "mic", .trwanie = 218, .off = 1, .s = 1, .doCiecia = true}}};
  // Builds a new window for each call, so a headline from an earlier case can't be found by
  // mistake.
  const auto mowi = [&](const FazaSynchro& faza, const char* naglowek) {
    OknoProbne nowe;
    nowe.wypelnij(new EkranSynchro(faza, stan));
    return nowe.widac(naglowek);
  };
  EXPECT_TRUE(mowi({wynik}, "All 2 files are in sync"));
  // The second member has an entry per file, and only the microphone's holds a range. That one no
  // longer counts as in sync, which leaves 1 of 2.
  EXPECT_TRUE(mowi({wynik, {{}, Zasieg{5, 100}}}, "1 of 2 files is in sync"));
  // The film's first chapter.
  wynik.pliki.push_back({.nazwa = "1", .obraz = true, .trwanie = 200, .off = -200, .s = 1});
  // The added file lasts 200 s from -200, so it ends exactly where the reference begins and none
  // of it fits.
  EXPECT_TRUE(mowi({wynik}, "Not everything fits into the edit"));
}

TEST_F(WyborDzwieku, TheCamerasSoundFillsGapsOnlyWhenWanted) {
  const Podstawa<funkcje::wolna_nazwa> nazwa([](NazwaProjektu n) { return n; });
  std::vector<bool> zlecone;
  // Notes the flag and then throws, so the run ends in FazaBlad without any analysis. That phase
  // is what the loop below waits for.
  const Podstawa<funkcje::analizuj_synchro> analiza(
      [&](NazwaProjektu, std::vector<PlikSynchroDto>, bool wypelnij, auto...) {
        zlecone.push_back(wypelnij);
        throw Blad("enough is known");
      });
  const WynikSynchro wynik{
      .pliki = {
          {.nazwa = "camera", .obraz = true, .trwanie = 60, .off = 0, .s = 1, .wzorzec = true},
          {.nazwa = "mic", .trwanie = 30, .off = 1, .s = 1, .doCiecia = true}}};
  // The option starts switched on: untouched it passes true, and one click makes it false. The
  // microphone covers 1 to 31 s of 60, so there are gaps to ask about.
  for (const bool wylacz : {false, true}) {
    stan.wrzuc({"/a.mp4"});
    okno.wypelnij(new EkranSynchro({wynik}, stan));
    if (wylacz) okno.kliknij("Where the microphone is silent, use the camera sound");
    okno.kliknij("Cut using the selected track");
    ASSERT_TRUE(doczekaj([&] { return stan.wFazie<FazaBlad>(); }));
    stan.wrocNaPoczatek();
  }
  EXPECT_THAT(zlecone, testing::ElementsAre(true, false));
}

TEST_F(WyborDzwieku, FindsWhereTheMicrophoneIsSilent) {
  const PlikSynchroDto obraz{.trwanie = 60, .off = 0, .s = 1, .wzorzec = true};
  // The camera covers 0 to 60 s. Missing 0.04 s at the start is let pass, 0.06 s is a gap, and so
  // is the 0.1 s missing at the end. With s = 1.01 the same 59.9 s stretch to about 60.5 and cover
  // everything. Without a reference there is nothing to compare, so the answer is false.
  const auto dziury = [&](double off, double s, double trwanie) {
    return maDziury({obraz, {.trwanie = trwanie, .off = off, .s = s}});
  };
  EXPECT_FALSE(dziury(0.04, 1, 59.96));
  EXPECT_TRUE(dziury(0.06, 1, 70));
  EXPECT_TRUE(dziury(0, 1, 59.9));
  EXPECT_FALSE(dziury(0, 1.01, 59.9));
  EXPECT_FALSE(maDziury({obraz, {.trwanie = 1}}));  // it wasn't placed
  EXPECT_FALSE(maDziury({{.trwanie = 1, .off = 5, .s = 1}}));
}

TEST_F(WyborDzwieku, CutsBySelectedRecordingsOfTheShoot) {
  WynikSynchro wynik{
      .pliki =
          {{.nazwa = "camera", .obraz = true, .trwanie = 60, .off = 0, .s = 1, .wzorzec = true},
           {.nazwa = "microphone", .trwanie = 30, .off = 1, .s = 1, .doCiecia = true}},
      .bezDzwieku = {"drone"}};
  // The soundless file counts in the total, hence 2 of 3. Only the microphone starts selected, so
  // the first click on the camera makes two tracks; the next two clicks leave none, and the button
  // is disabled.
  okno.wypelnij(new EkranSynchro({wynik}, stan));
  EXPECT_TRUE(okno.widac("2 of 3 files are in sync"));
  EXPECT_TRUE(okno.widac("No sound, so they cannot be synchronized: drone"));
  EXPECT_TRUE(okno.widac("Where the microphone is silent, use the camera sound"));
  EXPECT_TRUE(okno.widac("Cut using the selected track"));
  okno.kliknij("camera");
  EXPECT_TRUE(okno.widac("Cut using 2 selected tracks"));
  okno.kliknij("camera");
  okno.kliknij("microphone");
  EXPECT_FALSE(okno.znajdz("Select at least one track")->isEnabled());
}

Sonda nagranie(int sciezek) {
  Sonda sonda;
  // Tracks are numbered from 1, in both fields.
  for (int i = 1; i <= sciezek; ++i)
    sonda.sciezkiAudio.push_back({.indeks = i, .numer = static_cast<std::uint32_t>(i)});
  return sonda;
}

// After a while of waiting the keyboard was nowhere.
TEST_F(WyborDzwieku, EnterGoesOn) {
  const Podstawa<funkcje::wolna_nazwa> nazwa([](NazwaProjektu n) { return n; });
  stan.wrzuc({"/a.mp4"});
  const WynikSynchro wynik{.pliki = {{.off = 0, .s = 1, .wzorzec = true, .doCiecia = true}}};
  // Both screens are created before the loop begins, so the second one already exists while the
  // state goes back to the start and takes the file again.
  for (QWidget* ekran : std::initializer_list<QWidget*>{new EkranSynchro({wynik}, stan),
                                                        new EkranSciezek(nagranie(2), stan)}) {
    auto* const ekrany = new Przenikanie(std::chrono::milliseconds(0));
    okno.wypelnij(ekrany);
    // The waiting screen comes first, so the next one has to take the keyboard on being shown;
    // nothing here sets the focus before Return is pressed.
    ekrany->pokaz(new QWidget);  // which told of progress
    ekrany->pokaz(ekran);
    okno.nacisnij(Qt::Key_Return);
    EXPECT_TRUE(stan.wFazie<FazaPraca>());
    stan.wrocNaPoczatek();
    stan.wrzuc({"/a.mp4"});
  }
}

TEST_F(WyborDzwieku, CountsTracksInPolish) {
  ustawJezyk("pl");
  // 2 and 22 take one plural form, 5 and 12 the other. 12 is there because the last digit alone
  // would give the wrong one.
  const std::pair<int, const char*> przypadki[] = {{2, "Ten plik ma 2 ścieżki dźwiękowe"},
                                                   {5, "Ten plik ma 5 ścieżek dźwiękowych"},
                                                   {12, "Ten plik ma 12 ścieżek dźwiękowych"},
                                                   {22, "Ten plik ma 22 ścieżki dźwiękowe"}};
  for (const auto& [ile, tytul] : przypadki) {
    EkranSciezek ekran(nagranie(ile), stan);
    const auto napisy = ekran.findChildren<QWidget*>();
    EXPECT_TRUE(std::ranges::any_of(napisy, [&](QWidget* n) {
      return n->accessibleName() == QString::fromUtf8(tytul);
    })) << tytul;
  }
}

TEST_F(WyborDzwieku, TheLastRequestedPreviewPlays) {
  std::promise<void> pierwszaMoze;
  // Track 1 is held until the promise is kept, track 3 fails, and any other gets a path at once.
  // The late answer for track 1 must not replace track 2, which was asked for after it.
  const auto czekaj = pierwszaMoze.get_future().share();
  const Podstawa<funkcje::podglad_sciezki> podglad(
      [&](std::filesystem::path, std::uint32_t sciezka) -> std::string {
        if (sciezka == 1) czekaj.wait();
        if (sciezka == 3) throw Blad("no sound");
        return "/dev/null";
      });
  PodgladSciezki p;
  p.przelacz(1, "film.mov", 1);
  EXPECT_EQ(p.przygotowywana(), 1);
  p.przelacz(2, "film.mov", 2);
  EXPECT_TRUE(doczekaj([&] { return p.gra() == 2; }));
  pierwszaMoze.set_value();
  // Runs the event loop for a moment, so that the late answer has a chance to arrive before the
  // check.
  QTest::qWait(20);
  EXPECT_NE(p.gra(), 1);

  p.stop();
  p.przelacz(2, "film.mov", 2);
  EXPECT_TRUE(doczekaj([&] { return p.gra() == 2; }));
  // Sleeps instead of using qWait, because that would run events and deliver the failure of track
  // 2. It has to be still pending when track 3 is requested, so that the error shown can be
  // checked to be the one of track 3.
  std::this_thread::sleep_for(std::chrono::milliseconds(100));  // it fails, and nobody knows yet
  p.przelacz(3, "film.mov", 3);
  EXPECT_TRUE(doczekaj([&] { return !p.blad().isEmpty(); }));
  EXPECT_EQ(p.blad(), "could not preview audio track 3");
  EXPECT_FALSE(p.gra() || p.przygotowywana());
}

}  // namespace
}  // namespace muravel::interfejs
