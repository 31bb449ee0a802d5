// The whole editor around a project whose folder can't be written any more.
#include "interface/edytor/edytor.h"

#include <QFileDialog>
#include <QLineEdit>
#include <future>

#include "interface/model/projekt_probny.h"
#include "interface/okno_probne.h"
#include "interface/poczekaj.h"
#include "interface/rdzen_probny.h"
#include "interface/stan/instancja.h"
#include "interface/stan/l10n.h"
#include "interface/stan/most.h"
#include "interface/stan/zamykanie.h"
#include "katalog_probny.h"
#include "platforma/foldery.h"
#include "wspolne/bledy.h"

namespace muravel::interfejs {
namespace {

// The editor in a probe window, over a core whose functions are replaced by bodies given here.
// Members are built from the top down, and edytor comes last, as it needs the core, the language
// and stan. A test that wants other answers declares a Podstawa of its own for the same function;
// where the editor would already have asked, it deletes edytor and builds a new one.
struct EdytorTest : testing::Test {
  EdytorTest() {
    // The setting is shared and a test may leave it on, so each test begins by turning it off.
    Ustawienia::wspolne().ustaw("edytor.powrotBezPytania", false);
    okno.wypelnij(edytor);
  }
  // Tells whether the editor was left.
  bool wroc() {
    okno.kliknij("back to the main menu");
    // Leaving starts a save. The count from before the click shows when that save was tried, and
    // only then do the 200 ms begin in which the editor could still be left.
    const int dotad = prob;
    okno.kliknij("back");
    EXPECT_TRUE(doczekaj([&] { return prob > dotad; }));
    return QTest::qWaitFor([&] { return wyszedl; }, 200);
  }

  // What follows asks for both.
  const bool rdzen = (uruchomRdzenProbny(), ustawJezyk("en"), true);
  std::atomic<int> prob = 0;
  // Saving fails unless a test puts another body over this one.
  Podstawa<funkcje::podmien_montaz> zapis{
      [this](IdProjektu, MontazDto, std::optional<MontazDto>) -> PodmienionyMontaz {
        ++prob;
        throw Blad("No space left on device");
      }};
  Podstawa<funkcje::sciezki_projektu> sciezki{
      [](IdProjektu) { return std::vector<SciezkaInfo>(); }};
  Podstawa<funkcje::silnik_otworz> silnik{
      [](IdProjektu, std::vector<Seg>, std::vector<SciezkaSilnika>) { return SilnikDto(); }};

  OknoProbne okno;
  StanAplikacji stan;
  bool wyszedl = false;
  Zycie zycie;
  Edytor* edytor = new Edytor(stan, projektProbny({.fragmenty = {{0, 20000}, {30000, 50000}}}), {});
};

// Its last autosave had failed already, and the editor was left at once, under a question that said
// that nothing is lost.
TEST_F(EdytorTest, IsLeftWithoutSavingOnlyWhenAskedTwice) {
  stan.zmiany.sluchaj(zycie, [this] { wyszedl = true; });
  edytor->model().edycja.split(5);
  EXPECT_FALSE(poczekaj(edytor->model().zapis.zapiszTeraz()));
  okno.kliknij("back to the main menu");
  EXPECT_FALSE(okno.widac("the project saves automatically, nothing is lost"));
  okno.kliknij("stay");
  // A refusal counts as a warning for the edit as it stands. The split that follows makes it
  // stale, so the second attempt is refused like the first, and the third, with no edit in
  // between, goes through.
  EXPECT_FALSE(wroc());
  edytor->model().edycja.split(7);  // there is more to lose now
  EXPECT_FALSE(wroc());
  EXPECT_TRUE(wroc());
}

// Closed a second time, since nothing had seemed to happen, it lost the edit; and when an assistant
// had changed the same, nobody saw whose change was gone.
TEST_F(EdytorTest, SaysWhyItStaysOpen) {
  std::vector<std::string> bledy;
  ustawOdbiorceBledow({.pokaz = [&](const BladDoPokazania& blad) { bledy.push_back(blad.tekst()); },
                       .zapisz = [](const char*, const std::string&) {}});
  edytor->model().edycja.split(5);
  EXPECT_FALSE(poczekaj(edytor->moznaZamknac(true)));
  ASSERT_EQ(bledy.size(), 1);
  EXPECT_THAT(bledy[0], testing::StartsWith("NOT SAVED: No space left on device\n\nYour last"));

  MontazDto cudzy{.segments = {{0, 20000}}};
  // Plays a core in which somebody else has saved meanwhile: a save passes only if its sender
  // already knows cudzy. The first attempt gets {false, cudzy} back and the editor stays open to
  // show it; the second sends cudzy as what it knows and is accepted.
  const Podstawa<funkcje::podmien_montaz> zapisywanie{
      [&](IdProjektu, MontazDto montaz, std::optional<MontazDto> znany) {
        return znany == cudzy ? PodmienionyMontaz{true, montaz} : PodmienionyMontaz{false, cudzy};
      }};
  edytor->model().edycja.killClip(0);
  EXPECT_FALSE(poczekaj(edytor->moznaZamknac(true)));
  EXPECT_EQ(bledy.size(), 1);  // nothing failed this time
  EXPECT_TRUE(okno.widac(
      "An assistant changed the same part of the edit at the same moment. You see its change; undo "
      "brings back yours."));
  EXPECT_TRUE(poczekaj(edytor->moznaZamknac(true)));
  // The receiver above writes to the local list, so it has to go before the list does.
  ustawOdbiorceBledow({});
}

// Once ticked, the box stayed it.
TEST_F(EdytorTest, StillAsksWhenThatWasTickedByMistake) {
  okno.kliknij("back to the main menu");
  okno.kliknij("don't ask again");
  // The second click takes the tick away again, and leaving must store what the box shows at the
  // end.
  okno.kliknij("don't ask again");
  okno.kliknij("back");
  EXPECT_FALSE(Ustawienia::wspolne().wez(zapamietane::powrotBezPytania));
}

// It was cancelled without a word, even under "nothing is lost".
TEST_F(EdytorTest, AsksBeforeLeavingCancelsAnExport) {
  // With this on, leaving asks nothing by itself; the question below comes from the export alone.
  Ustawienia::wspolne().ustaw("edytor.powrotBezPytania", true);
  std::promise<void> dosc;
  // Blocks until dosc is set, which keeps the export under way for as long as the test needs it.
  const Podstawa<funkcje::eksport> eksport{
      [koniec = dosc.get_future().share()](IdProjektu, std::vector<Seg>, OpcjeEksportu) {
        koniec.wait();
        return WynikEksportu{.plik = "/a.mp4"};
      }};
  auto zadanie = edytor->model().eksport.eksportuj("h264", "/a.mp4");
  okno.kliknij("back to the main menu");
  EXPECT_TRUE(okno.widac("the project saves automatically, but the export is cancelled"));
  okno.kliknij("stay");
  EXPECT_TRUE(doczekaj([&] { return !okno.widac("stay"); }));
  dosc.set_value();
  poczekaj(std::move(zadanie));
  okno.kliknij("back to the main menu");
  EXPECT_FALSE(okno.widac("stay"));  // nothing to lose: unasked again
}

// The program ended in the middle of it, and hundreds of megabytes stayed beside its target.
TEST_F(EdytorTest, AnExportEndsBeforeTheProgram) {
  std::promise<void> dosc;
  const Podstawa<funkcje::eksport> eksport{
      [koniec = dosc.get_future().share()](IdProjektu, std::vector<Seg>,
                                           OpcjeEksportu) -> WynikEksportu {
        koniec.wait();
        throw Blad(bledy::przerwano);
      }};
  // The export's body ends only when it is cancelled. So trwa() being false after wykonaj shows
  // both that the export was cancelled and that its end was awaited.
  const Podstawa<funkcje::anuluj_eksport> anulowanie{[&] { dosc.set_value(); }};
  auto zadanie = edytor->model().eksport.eksportuj("h264", "/a.mp4");
  EXPECT_TRUE(edytor->model().eksport.trwa());
  poczekaj(PrzedZamknieciem::wspolne().wykonaj());
  EXPECT_FALSE(edytor->model().eksport.trwa());
  poczekaj(std::move(zadanie));
}

TEST_F(EdytorTest, AnExportIsCancelledByItsButton) {
  std::promise<void> dosc;
  const Podstawa<funkcje::eksport> eksport{
      [koniec = dosc.get_future().share()](auto...) -> WynikEksportu {
        koniec.wait();
        throw Blad(bledy::przerwano);
      }};
  bool anulowany = false;
  // Only notes the cancelling and lets the export run on, so the button is seen to work before the
  // body is freed further down.
  const Podstawa<funkcje::anuluj_eksport> anulowanie{[&] { anulowany = true; }};
  auto zadanie = edytor->model().eksport.eksportuj("wav", "/a.wav");
  EXPECT_TRUE(doczekaj([&] { return okno.widac("Cancel export"); }));
  okno.kliknij("Cancel export");
  EXPECT_TRUE(anulowany);
  dosc.set_value();
  poczekaj(std::move(zadanie));
}

TEST_F(EdytorTest, KeysAndButtonsReachWhatTheyName) {
  const Podstawa<funkcje::ma_synchro> synchro([](IdProjektu) { return true; });
  const Podstawa<funkcje::kamery_projektu> kamery([](IdProjektu) {
    return std::vector<KameraInfo>{{.numer = 0, .sciezka = "a.mp4"},
                                   {.numer = 1, .sciezka = "b.mp4"},
                                   {.numer = 2, .sciezka = "c.mp4"}};
  });
  const Podstawa<funkcje::policz_za_mowca> zaMowca([](IdProjektu, PlanKamerDto plan) {
    return ZaMowcaDto{plan, {}, 0.05};
  });
  // Three tracks whose ids differ from their places: the second has id 7, and id 2 belongs to the
  // third. That tells a button that goes by place from one that goes by id.
  const Podstawa<funkcje::sciezki_projektu> ukryte([](IdProjektu) {
    return std::vector<SciezkaInfo>{
        {.trackID = 1, .peakStep = 1, .sampleRate = 1, .doAnalizy = true},
        {.trackID = 7, .peakStep = 1, .sampleRate = 1, .ukryta = true},
        {.trackID = 2, .peakStep = 1, .sampleRate = 1, .ukryta = true}};
  });
  // The fixture's editor was built before these bodies were set, so a new one has to ask them.
  delete edytor;
  edytor = new Edytor(
      stan, projektProbny({.fragmenty = {{0, 20000}, {30000, 50000}, {60000, 80000}}}), {});
  okno.wypelnij(edytor);
  ModelEdytora& model = edytor->model();
  ASSERT_TRUE(doczekaj([&] { return model.kamery.maMulticam() && okno.widac("2"); }));

  okno.kliknij("2");  // the second lane, not the track of that id
  // Track 7 was hidden and is shown now; track 2 stays hidden.
  for (const SciezkaPodgladu& s : model.sciezki.wszystkie()) EXPECT_EQ(s.ukryta, s.trackID == 2);
  model.wybor.ustawPlayhead(1);
  QTest::keyClick(okno.windowHandle(), Qt::Key_2);
  EXPECT_EQ(model.kamery.planPokazany().front().kamera, 1);  // they count from 0
  model.wybor.selectClip(0);
  // From clip 0 the three clicks must go to 1, to 2 and back to 1.
  for (const auto& [przycisk, klip] :
       {std::pair{"next cut", 1}, {"next cut", 2}, {"previous cut", 1}}) {
    okno.kliknij(przycisk);
    EXPECT_EQ(model.wybor.selection(), klip);
  }
}

// An assistant said "Opened", and the window stayed where it was.
TEST_F(EdytorTest, GivesWayToWhatOthersOpen) {
  // Saves succeed here, as a failed one would keep the editor open.
  const Podstawa<funkcje::podmien_montaz> zapisywanie{[](IdProjektu, MontazDto montaz, auto) {
    return PodmienionyMontaz{true, montaz};
  }};
  const Podstawa<funkcje::otworz_projekt> otwieranie{
      [](IdProjektu id) { return ProjektOtwarty{.info = {.id = id}}; }};
  QTest::qWait(50);  // at first it looks by itself
  Instancja::wspolna().przyjmij({"--otworz-projekt", "asked for"});
  EXPECT_TRUE(doczekaj([&] { return stan.wFazie<FazaGotowe>(); }));
  EXPECT_EQ(stan.wFazie<FazaGotowe>()->otwartyProjekt.info.id.tekst, "asked for");

  zapisz(folder_danych() / "Muravel/Most/do_muravela/a.json",
         R"({"host": "resolve", "pliki": ["/a.wav"]})");
  // The file just written is to be noticed through this, and the user is asked before the open
  // project goes.
  Most::wspolny().odswiez();
  EXPECT_TRUE(doczekaj([&] { return okno.widac("Open the clips sent from Resolve?"); }));
  okno.kliknij("Open");
  EXPECT_TRUE(doczekaj([&] { return stan.wFazie<FazaPusta>(); }));
  EXPECT_TRUE(Most::wspolny().wez());  // the start screen's to take
}

TEST_F(EdytorTest, TheExportOpensOverTheQuestionAboutLeaving) {
  okno.kliknij("back to the main menu");
  // Ctrl+E must close the question as well as open the export, or two panels would lie over each
  // other.
  QTest::keyClick(okno.windowHandle(), Qt::Key_E, Qt::ControlModifier);
  EXPECT_FALSE(okno.widac("stay"));
  EXPECT_TRUE(okno.widac("Export"));
}

// Twelve presses of Tab didn't lead from a clicked word to the words beside it.
TEST_F(EdytorTest, TheKeyboardGoesOnFromAClickedWord) {
  delete edytor;
  okno.wypelnij(edytor = new Edytor(stan, projektProbny({.slowa = {{1, 2}, {3, 4}}}), {}));
  Transkrypcja& tekst = edytor->model().tekst;
  tekst.otworzTekst(true);
  EXPECT_TRUE(doczekaj([&] { return okno.widac("edit through text"); }));
  // Both numbers are places in the list of words, the last one included: {0, 0} is the first word
  // alone, and {0, 1} after the two keys is both.
  tekst.zaznaczSlowa(Transkrypcja::Slowa{0, 0});
  tekst.ustawOgnisko(Ognisko::tekst);
  // Two keys in all have to be enough: Tab, then Shift with the right arrow, which stretches the
  // selection to the next word.
  for (const auto& [klawisz, z] :
       {std::pair(Qt::Key_Tab, Qt::NoModifier), {Qt::Key_Right, Qt::ShiftModifier}})
    QTest::keyClick(okno.windowHandle(), klawisz, z);
  EXPECT_EQ(tekst.zaznaczoneSlowa(), (Transkrypcja::Slowa{0, 1}));
}

// Nobody heard what they set.
TEST_F(EdytorTest, KeysWorkWhileTheSlackIsSet) {
  const Podstawa<funkcje::sonda> sonda{[](auto) { return Sonda{.trwanie = 100}; }};
  ProjektOtwarty projekt = projektProbny({.fragmenty = {{0, 20000}}});
  projekt.zrodlo = "/rozmowa.wav";
  delete std::exchange(edytor, new Edytor(stan, projekt, {}));
  okno.wypelnij(edytor);
  ModelEdytora& model = edytor->model();
  const auto nacisnij = [this](Qt::Key klawisz, Qt::KeyboardModifiers z = {}) {
    QTest::keyClick(okno.windowHandle(), klawisz, z);
  };
  model.edycja.split(5);
  okno.kliknij("model cut padding: cuts stay where the model placed them");
  // The split was the one step in the history. That nothing is left to undo shows that the key
  // reached the editor past the open panel.
  nacisnij(Qt::Key_Z, Qt::ControlModifier);
  EXPECT_FALSE(model.historia.mozeCofnac());
  nacisnij(Qt::Key_Right);  // the slider's, not the playhead's
  EXPECT_DOUBLE_EQ(model.luz.luz(), 0.01);
  EXPECT_EQ(model.glowica.playhead(), 0);
  // Space plays and leaves the panel open; Escape closes it.
  nacisnij(Qt::Key_Space);
  EXPECT_TRUE(doczekaj([&] { return model.glowica.playing(); }));
  EXPECT_TRUE(okno.widac("cut padding"));
  nacisnij(Qt::Key_Escape);
  EXPECT_TRUE(doczekaj([&] { return !okno.widac("cut padding"); }));
}

// An assistant's edit took the playhead out of the user's hand, and reset the slack.
TEST_F(EdytorTest, NobodyElseEditsWhatTheHandHolds) {
  ModelEdytora& model = edytor->model();
  const auto widgety = edytor->findChildren<QWidget*>();
  // Found by its accessible name. The result is dereferenced at once, so the name here has to
  // match the widget's.
  QWidget* const tekst = *std::ranges::find(widgety, "Transcript", &QWidget::accessibleName);
  EXPECT_FALSE(model.zapis.wRece());
  // Pressing the mouse on either widget takes the edit into the hand, and letting go releases it
  // at once. The slack below is different: it stays in the hand after puscLuz until the edit that
  // it causes is made.
  for (QWidget* const co : {static_cast<QWidget*>(&edytor->os()), tekst}) {
    QTest::mousePress(co, Qt::LeftButton, {}, {200, 10});
    EXPECT_TRUE(model.zapis.wRece());
    QTest::mouseRelease(co, Qt::LeftButton, {}, {200, 10});
    EXPECT_FALSE(model.zapis.wRece());
  }
  model.luz.ustawLuz(0.1);
  EXPECT_TRUE(model.zapis.wRece());
  model.luz.puscLuz();
  EXPECT_TRUE(model.zapis.wRece());  // the edit has yet to follow
  EXPECT_TRUE(doczekaj([&] { return !model.zapis.wRece(); }));
}

// The drive of a recording is unplugged while it plays, and connected again.
TEST_F(EdytorTest, ARecordingThatIsBackIsOpenedAgain) {
  std::atomic<bool> jest = true;
  std::atomic<int> otwarc = 0;
  std::atomic<double> slychac = 0;
  const Podstawa<funkcje::sonda> sonda{[&](std::filesystem::path) {
    if (!jest) throw Blad("No such file or directory");
    return Sonda{.trwanie = 100};
  }};
  // Counts openings by the number of fragments: this test's project has one, the fixture's has
  // two, and a late call for the deleted editor must not be counted.
  const Podstawa<funkcje::silnik_otworz> otwieranie{
      [&](IdProjektu, std::vector<Seg> fragmenty, std::vector<SciezkaSilnika>) {
        if (fragmenty.size() == 1) ++otwarc;  // else it's the editor before
        return SilnikDto();
      }};
  // Each question moves the position on by 0.01, as it would in an engine that plays.
  const Podstawa<funkcje::silnik_pozycja> pozycja{
      [&] { return PozycjaSilnika{.pozycja = slychac = slychac + 0.01, .gra = true, .tempo = 1}; }};
  ProjektOtwarty projekt = projektProbny({.fragmenty = {{0, 50000}}});
  projekt.zrodlo = projekt.info.sciezka = "/nie ma/rozmowa.wav";
  delete edytor;
  edytor = new Edytor(stan, projekt, {});
  okno.wypelnij(edytor);
  ASSERT_TRUE(doczekaj([&] { return otwarc == 1; }));

  const QString brak = "locate file";
  Glowica& glowica = edytor->model().glowica;
  // With the file gone, the request to play must come to nothing and bring up the notice. When it
  // is back, a second request is enough: the engine is opened once more, the notice goes and
  // playing starts, with nobody locating the file.
  jest = false;
  edytor->model().odtwarzacz().graj();
  EXPECT_TRUE(doczekaj([&] { return !glowica.playing(); }));
  EXPECT_TRUE(okno.widac(brak));
  jest = true;
  edytor->model().odtwarzacz().graj();
  EXPECT_TRUE(doczekaj([&] { return otwarc == 2; }));
  EXPECT_FALSE(okno.widac(brak));
  EXPECT_TRUE(glowica.playing());
}

TEST_F(EdytorTest, PlaysWhatWasAskedForBeforeItWasReady) {
  const Podstawa<funkcje::sonda> sonda{[](auto) { return Sonda{.trwanie = 100}; }};
  ProjektOtwarty projekt = projektProbny({.fragmenty = {{0, 20000}}});
  projekt.zrodlo = "/rozmowa.wav";
  Edytor drugi(stan, projekt, {});
  // Asked right after the constructor, before the test has let the event loop run, so the request
  // has to be kept until the engine is open.
  drugi.model().odtwarzacz().graj();
  EXPECT_TRUE(doczekaj([&] { return drugi.model().glowica.playing(); }));
}

// On a slow disk it stood for half a minute, until all tracks were decoded for their lanes.
TEST_F(EdytorTest, PlaysWhileTheTracksOfItsRecordingAreDecoded) {
  const Podstawa<funkcje::sonda> sonda{[](auto) {
    return Sonda{.trwanie = 100, .wideo = true, .sciezkiAudio = std::vector<SciezkaAudio>(2)};
  }};
  std::promise<void> rozkodowane;
  // Holds back the tracks until rozkodowane is set. Playing has to start while this still waits,
  // and the column of lanes may come only afterwards.
  const Podstawa<funkcje::sciezki_projektu> sciezki{
      [koniec = rozkodowane.get_future().share()](IdProjektu) {
        koniec.wait();
        return std::vector<SciezkaInfo>(2);
      }};
  std::atomic<bool> slychac = false;
  const Podstawa<funkcje::silnik_graj> granie{[&](double) { slychac = true; }};
  ProjektOtwarty projekt = projektProbny({.fragmenty = {{0, 20000}}});
  projekt.zrodlo = "/rozmowa.mkv";
  // A low window, in which the picture could leave the rest no height.
  okno.resize(960, 480);
  Edytor drugi(stan, projekt, {});
  okno.wypelnij(&drugi);
  drugi.model().odtwarzacz().graj();
  EXPECT_TRUE(doczekaj([&] { return slychac.load(); }));
  EXPECT_GT(drugi.os().height(), 88);  // the picture had taken all of its room
  EXPECT_FALSE(drugi.model().sciezki.maKolumnePasow());
  rozkodowane.set_value();
  EXPECT_TRUE(doczekaj([&] { return drugi.model().sciezki.maKolumnePasow(); }));
}

// Its sound may have been kept.
TEST_F(EdytorTest, AFilmThatCantBeReadIsNamedAndItsSoundIsOpened) {
  const Podstawa<funkcje::sonda> sonda{[](auto) -> Sonda { throw Blad("moov atom not found"); }};
  std::atomic<bool> otwarty = false;
  const Podstawa<funkcje::silnik_otworz> otwieranie{
      [&](IdProjektu, std::vector<Seg> fragmenty, std::vector<SciezkaSilnika>) {
        // Once true it stays so: a late call for the fixture's project, with two fragments,
        // mustn't set it back.
        otwarty = otwarty || fragmenty.size() == 1;  // else it's the editor before
        return SilnikDto();
      }};
  ProjektOtwarty projekt = projektProbny({.fragmenty = {{0, 20000}}});
  projekt.zrodlo = projekt.info.sciezka = "/rozmowa.mov";
  delete edytor;
  edytor = new Edytor(stan, projekt, {});
  okno.wypelnij(edytor);
  EXPECT_TRUE(doczekaj([&] { return otwarty.load(); }));
  EXPECT_TRUE(okno.widac("locate file"));
}

// Undo had nothing left to go back to. And a file that couldn't be read, or was another one of
// those that are away, left the notice that the recordings are being looked for.
TEST_F(EdytorTest, LocatingARecordingLeavesTheEditAsItIs) {
  const KatalogProbny katalog;
  const std::filesystem::path plik = katalog / "b.wav";
  muravel::zapisz(plik, "sound");
  ProjektOtwarty projekt = projektProbny({.fragmenty = {{0, 20000}}});
  projekt.info.sciezka = "/gone/b.wav";
  // Three stages are played with these two: the chosen file can't be read; it is read, but the
  // project's recording is still away; the recording is found.
  std::atomic<bool> czytelny = false, glowny = false;
  const Podstawa<funkcje::podmien_montaz> zapisywanie{[](IdProjektu, MontazDto montaz, auto) {
    return PodmienionyMontaz{true, montaz};
  }};
  const Podstawa<funkcje::sonda> sonda{[](auto) { return Sonda{.trwanie = 100}; }};
  const Podstawa<funkcje::wskaz_zrodlo> wskazywanie{[&](IdProjektu, std::filesystem::path) {
    return czytelny ? true : throw Blad("moov atom not found");
  }};
  // The project as the core opens it again after a file was chosen: its source is set only in the
  // last stage.
  const Podstawa<funkcje::otworz_projekt> otwieranie{[&](IdProjektu) {
    ProjektOtwarty otwarty = projekt;
    if (glowny) otwarty.zrodlo = otwarty.info.sciezka = plik;
    return otwarty;
  }};
  delete edytor;
  okno.wypelnij(edytor = new Edytor(stan, projekt, {}));
  const QString brak = "source file is missing, playback is off: “/gone/b.wav”";
  EXPECT_TRUE(doczekaj([&] { return okno.widac(brak); }));
  ModelEdytora& model = edytor->model();
  model.edycja.split(5);
  // Chooses the file as a user would. accept() is called through QDialog because QFileDialog makes
  // it protected. The dialog's delayed deletion is forced at the end, or findChild could find the
  // old one in the next round.
  const auto wskaz = [&] {
    okno.kliknij("locate file");
    QFileDialog* dialog = nullptr;
    ASSERT_TRUE(doczekaj([&] { return (dialog = okno.findChild<QFileDialog*>()); }));
    dialog->findChild<QLineEdit*>()->setText(QString::fromStdString(plik));
    static_cast<QDialog*>(dialog)->accept();
    QCoreApplication::sendPostedEvents(dialog, QEvent::DeferredDelete);
  };
  wskaz();
  EXPECT_TRUE(doczekaj([&] { return okno.widac("could not read this file"); }));
  czytelny = true;
  wskaz();
  // The file could be read but isn't the one that is missing, so the same notice has to come back.
  EXPECT_TRUE(doczekaj([&] { return okno.widac(brak); }));
  glowny = true;
  wskaz();
  EXPECT_TRUE(doczekaj([&] { return !okno.widac("locate file"); }));
  EXPECT_EQ(model.nagranie.projekt().zrodlo, plik);
  // The split survives the reopening, and so does the step that undoes it: two fragments, then
  // one.
  EXPECT_EQ(model.segments().size(), 2);
  model.historia.undo();
  EXPECT_EQ(model.segments().size(), 1);
}

// "That didn't work" lay over the notice, and came again after every edit and undo.
TEST_F(EdytorTest, WithoutItsRecordingsAProjectIsEditedInPeace) {
  std::vector<std::string> bledy;
  // What is shown and what is only logged both go into one list, which has to stay empty to the
  // end.
  ustawOdbiorceBledow(
      {.pokaz = [&](const BladDoPokazania& blad) { bledy.push_back(blad.tekst()); },
       .zapisz = [&](const char*, const std::string& opis) { bledy.push_back(opis); }});
  const Podstawa<funkcje::podmien_montaz> zapisywanie{[](IdProjektu, MontazDto montaz, auto) {
    return PodmienionyMontaz{true, montaz};
  }};
  std::atomic<bool> wrocilo = false;
  const Podstawa<funkcje::silnik_otworz> otwieranie{[&](auto...) {
    if (!wrocilo) throw Blad("No such file or directory");
    return SilnikDto();
  }};
  const Podstawa<funkcje::sonda> sonda{[&](std::filesystem::path plik) {
    if (plik != "/a.wav" && !wrocilo) throw Blad("No such file or directory");
    return Sonda{.trwanie = 100};
  }};
  // jedno names the missing file alone. klipy has two: its first fragment, 0 to 20000, lies in
  // /a.wav, which covers 0 to 30000, and its second, 30000 to 50000, in the missing /b.wav.
  ProjektOtwarty jedno = projektProbny({.fragmenty = {{0, 20000}, {30000, 50000}}}), klipy = jedno;
  jedno.info.sciezka = "/b.wav";
  klipy.zrodlo = klipy.info.sciezka = "/a.wav";
  klipy.info.klipy = {{"a.wav", "/a.wav", 0, 30000}, {"b.wav", "/b.wav", 30000, 100000}};
  for (const ProjektOtwarty& projekt : {jedno, klipy}) {
    delete edytor;
    edytor = new Edytor(stan, projekt, {});
    okno.wypelnij(edytor);
    const QString uwaga = "source file is missing, playback is off: “/b.wav”";
    EXPECT_TRUE(doczekaj([&] { return okno.widac(uwaga); }));
    EXPECT_TRUE(okno.widac("locate file"));
    edytor->model().edycja.split(5);
    edytor->model().odtwarzacz().graj();
    edytor->model().historia.undo();
    // Half a second for errors that shouldn't come; when nothing is to happen, there is no event
    // to wait for.
    QTest::qWait(500);
    EXPECT_FALSE(edytor->model().glowica.playing());
    EXPECT_TRUE(okno.widac(uwaga));

    wrocilo = true;  // its drive is connected
    // An edit is enough to have the recording looked for again; nobody has to locate it.
    edytor->model().edycja.split(5);
    EXPECT_TRUE(doczekaj([&] { return !okno.widac("locate file"); }));
    edytor->model().odtwarzacz().graj();
    EXPECT_TRUE(doczekaj([&] { return edytor->model().glowica.playing(); }));
    EXPECT_TRUE(edytor->model().historia.mozeCofnac());
    wrocilo = false;
  }
  EXPECT_THAT(bledy, testing::ElementsAre());
  ustawOdbiorceBledow({});
}

}  // namespace
}  // namespace muravel::interfejs
