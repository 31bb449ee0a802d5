/*
 * Checks how an edit made in the model gets to the core and back: saves that come by themselves or
 * on demand, merging with what somebody else has saved meanwhile, exports that save first, and the
 * journal of what was heard. The fixture puts lambdas in place of the core's functions, so a save
 * ends in `zapisane` and a refresh reads `cudzy`. A test typically sets `cudzy`, edits through the
 * model, waits with poczekaj for a save or refresh, and compares the model's list with what was
 * written. Segments are in milliseconds, while playheads and cuts are in seconds of the timeline.
 * The journal's tests at the end have a fixture of their own with a clock set by hand.
 */
#include <gmock/gmock.h>

#include <semaphore>

#include "interface/model/projekt_probny.h"
#include "interface/poczekaj.h"
#include "interface/rdzen_probny.h"
#include "interface/stan/l10n.h"
#include "katalog_probny.h"
#include "platforma/foldery.h"
#include "wspolne/bledy.h"
#include "wypelniacz.h"

namespace muravel::interfejs {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::SizeIs;

// The core keeps every saved edit here.
struct ZapisTest : testing::Test {
  ZapisTest() {
    uruchomRdzenProbny();
    // Whole English texts are compared below, such as "saving" or "error: There is nothing to
    // export.", so the language has to be fixed before the model makes any.
    ustawJezyk("en");
  }

  ~ZapisTest() override { model.zapis.porzuc(); }  // the next test answers other questions

  std::string stan() const { return model.zapis.stan().tekst.toStdString(); }
  // Saves that come by themselves have to be able to happen during this wait, so it goes through
  // poczekaj and not through a plain sleep.
  void czekaj(std::chrono::milliseconds czas) { poczekaj(uplyw(zycie, czas)); }

  // The id is kept beside the edit because after "save as" the same model writes under another
  // one.
  struct Zapisany {
    std::string id;
    MontazDto montaz;
  };
  std::vector<Zapisany> zapisane;
  std::atomic<int> ileZapisanych = 0;  // for who looks while one may be saving
  bool pelnyDysk = false;
  // With 1000 to take, tests that don't care about timing aren't held up. Those that do empty it
  // with try_acquire and then let saves through by releasing.
  std::counting_semaphore<> dysk{1000};  // a save takes one, and waits when there is none
  std::optional<MontazDto> cudzy;        // what an assistant has saved since
  Podstawa<funkcje::podmien_montaz> zapis{
      [this](IdProjektu id, MontazDto montaz, std::optional<MontazDto> znany) -> PodmienionyMontaz {
        // Taken before anything is recorded, so that an emptied semaphore holds a save here while
        // the test goes on editing. A refused or failed save has used up its permit too.
        dysk.acquire();
        // The text of ENOSPC, "No space left on device", is what the user gets to read in
        // WhatCantBeSavedIsSaid.
        if (pelnyDysk) throw Blad(bledy::biblioteka, {}, BladSystemu(ENOSPC));
        // A save is refused when the caller doesn't know the other edit, and gets that edit back
        // to merge with. Once it names the same edit as `znany`, the save passes and `cudzy` is
        // spent. In OfTwoChangesAtOnceBothStay this leaves one entry in `zapisane`, the merged
        // one.
        if (cudzy && cudzy != znany) return {false, *cudzy};
        cudzy.reset();
        zapisane.push_back({id.tekst, montaz});
        // Counted after the push, so that whoever sees the new number finds the entry there as
        // well.
        ++ileZapisanych;
        return {true, montaz};
      }};
  // There is an edit to read only while `cudzy` is set. The fixed name lets a test see that a
  // refresh takes over the name along with the edit.
  Podstawa<funkcje::zapisany_projekt> odczyt{[this](IdProjektu id, std::string) {
    return ZapisanyProjekt{.info = ProjektInfo{.id = id, .nazwa = "new name"}, .montaz = cudzy};
  }};
  // This one can't fail, so when saving as fails in WhatCantBeSavedIsSaid, the full disk is the
  // cause.
  Podstawa<funkcje::zapisz_jako> kopiowanie{[](IdProjektu, NazwaProjektu nazwa) {
    return ProjektInfo{.id = {"kopia"}, .nazwa = nazwa.tekst};
  }};
  Podstawa<funkcje::sciezki_projektu> jednaSciezka{[](auto) { return std::vector<SciezkaInfo>(); }};

  Zycie zycie;
  // Declared last, so that it is built after the replaced functions and goes before them and the
  // fields they use. Its two pieces of ten seconds make a timeline of 20 seconds: second 15 is
  // second 25 of the recording. The volume and the colours are there to show that a save keeps
  // what no test has touched.
  ModelProbny model{OpisProjektu{.fragmenty = {{0, 10000}, {20000, 30000}},
                                 .montaz = MontazDto{.segments = {{0, 10000}, {20000, 30000}},
                                                     .sciezki = {{.trackID = 3, .gain = 0.5f}},
                                                     .kolory = {{"0", "zimne.cube"}}}}};
};

TEST_F(ZapisTest, ManyEditsAreSavedOnce) {
  for (int i = 1; i <= 5; ++i) {
    model.edycja.split(i);
    czekaj(20ms);
  }
  EXPECT_EQ(stan(), "saving");
  // The save has to come by itself between about 0.7 and 1 second after the last cut. A shorter
  // delay would fail the check for emptiness, a longer one the check for a single save.
  czekaj(700ms);
  EXPECT_TRUE(zapisane.empty());
  czekaj(300ms);
  ASSERT_EQ(zapisane.size(), 1);
  EXPECT_EQ(stan(), "saved");
  const MontazDto& montaz = zapisane[0].montaz;
  EXPECT_EQ(montaz.segments, model.lista());
  // One save, but all five cuts are counted in what it tells about the work.
  EXPECT_EQ(montaz.review->splits, 5);
  // What the model doesn't know about stays as it was.
  EXPECT_THAT(montaz.sciezki, ElementsAre(SciezkaMontazu{.trackID = 3, .gain = 0.5f}));
  EXPECT_THAT(montaz.kolory, ElementsAre(std::pair("0", "zimne.cube")));
  // The project was opened without a plan for cameras, and saving mustn't make one up.
  EXPECT_EQ(montaz.plan, std::nullopt);
}

// Volumes, and cameras that were off, were forgotten when the project was opened again.
TEST_F(ZapisTest, EveryChangeIsSavedAndThereAgain) {
  const Podstawa<funkcje::ma_synchro> synchro([](IdProjektu) { return true; });
  const Podstawa<funkcje::kamery_projektu> kamery([](IdProjektu) {
    return std::vector<KameraInfo>{{.numer = 0, .sciezka = "a.mp4"},
                                   {.numer = 1, .sciezka = "b.mp4"}};
  });
  // Answers with the shots that the plan in `wPliku` has already, so that the calculation after
  // opening doesn't itself pass for an edit.
  const Podstawa<funkcje::policz_za_mowca> zaMowca([](IdProjektu, PlanKamerDto plan) {
    plan.kamery = {{0, 0}, {10, 1}};
    return ZaMowcaDto{plan, {{0.5F, 1}}, 0.05};
  });
  // The rows below need something to work on: two tracks for the volumes, a colour for piece 0 to
  // remove, and `zaMowca` switched on so that it can be switched off.
  MontazDto wPliku{.segments = {{0, 10000}, {20000, 40000}},
                   .sciezki = {{.trackID = 1}, {.trackID = 2}},
                   .kolory = {{"0", "zimne.cube"}},
                   .plan = PlanKamerDto{.kamery = {{0, 0}, {10, 1}}, .zaMowca = true}};
  // `wPliku` is captured by reference, so the next opening gets the volumes that the last exchange
  // put there.
  const Podstawa<funkcje::sciezki_projektu> sciezki([&](IdProjektu) {  // as they were saved
    std::vector<SciezkaInfo> wynik;
    for (const SciezkaMontazu& s : wPliku.sciezki)
      wynik.push_back({.trackID = s.trackID,
                       .peakStep = 1,
                       .sampleRate = 1,
                       .doAnalizy = s.doAnalizy,
                       .gain = s.gain,
                       .mute = s.mute,
                       .solo = s.solo,
                       .ukryta = s.ukryta});
    return wynik;
  });
  const auto otworz = [&] {
    auto m = std::make_unique<ModelProbny>(
        OpisProjektu{.fragmenty = {{0, 10000}, {20000, 40000}}, .montaz = wPliku});
    poczekaj(m->sciezki.wczytajSciezki());
    // The loop after this waits until the program is calculated. WaitForMoreEvents sleeps until an
    // event comes, so the end of the calculation has to arrive through the event loop. A result
    // that came later could fall between two saves and blur what the change itself did.
    poczekaj(m->kamery.wczytajKamery());
    while (m->kamery.liczyProgram()) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    return m;
  };
  // Gives the last edit the core has got, so there must be something to write: if nothing had
  // changed, an older entry would come back, or there would be none at all.
  const auto zapiszTeraz = [&](ModelEdytora& m) {
    EXPECT_TRUE(poczekaj(m.zapis.zapiszTeraz()));
    MontazDto wynik = zapisane.back().montaz;
    wynik.review.reset();  // tells how long it was open
    return wynik;
  };

  // Takes the volumes from the model's own tracks and not from the saved edit, so that reading
  // them in after opening is tested too.
  const auto jakSlychac = [](const ModelEdytora& m) {
    std::vector<std::tuple<float, bool, bool, bool>> wynik;
    for (const SciezkaPodgladu& s : m.sciezki.wszystkie())
      wynik.emplace_back(s.gain, s.mute, s.solo, s.ukryta);
    return wynik;
  };

  using M = ModelEdytora&;
  // Plain function pointers, so these lambdas can't capture anything. Each row has to change
  // something that `wPliku` holds, since the loop demands that the two saves differ and that the
  // model says it has unsaved changes.
  const std::pair<const char*, void (*)(M)> zmiany[] = {
      {"a cut", [](M m) { m.edycja.split(5); }},
      {"a deletion", [](M m) { m.edycja.killClip(0); }},
      {"a pause", [](M m) { m.wybor.selectClip(1), m.edycja.wstawCisze(); }},
      {"a move", [](M m) { m.edycja.przenies({0}, 2); }},
      {"words", [](M m) { m.edycjaTekstem.zmienCzas(EdycjaTekstem::Zmiana::wytnij, 3, 5); }},
      {"volume", [](M m) { m.sciezki.ustawGlosnosc(1, 0.25); }},
      {"mute", [](M m) { m.sciezki.przelaczMute(2); }},
      {"solo", [](M m) { m.sciezki.przelaczSolo(2); }},
      {"a hidden track", [](M m) { m.sciezki.przelaczUkrycie(1); }},
      {"colours", [](M m) { m.tablice.usun(0); }},
      {"a shot", [](M m) { m.wybor.ustawPlayhead(2), m.kamery.wybierzKamere(1); }},
      {"not the speaker", [](M m) { m.kamery.przelaczZaMowca(); }},
      {"a camera that is off", [](M m) { m.kamery.przelaczWylaczenieKamery(1); }},
      {"one camera", [](M m) { m.kamery.przelaczSoloKamery(1); }},
      {"the wide camera", [](M m) { m.kamery.ustawKamereSzeroka(1); }},
      {"a microphone's camera", [](M m) { m.kamery.ustawMikrofonKamery(1, 1); }}};
  for (const auto& [nazwa, zmien] : zmiany) {
    SCOPED_TRACE(nazwa);
    auto otwarty = otworz();
    // Moving the playhead gives the first save something to write. Without it `zapisane` would
    // still be empty in the first round and hold the edit of the row before in later ones.
    otwarty->wybor.ustawPlayhead(7);
    const MontazDto przed = zapiszTeraz(*otwarty);
    EXPECT_EQ(przed.playhead, 7);
    ASSERT_FALSE(otwarty->zapis.niezapisane());
    zmien(*otwarty);
    EXPECT_TRUE(otwarty->zapis.niezapisane());
    // Waits out a calculation that the change may have started, so that the save and the state
    // compared later are of the same moment.
    while (otwarty->kamery.liczyProgram())
      QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    const MontazDto po = zapiszTeraz(*otwarty);
    EXPECT_NE(po, przed);
    // The changed edit becomes the file for the next opening. The old one is put back at the end
    // of the round, so that the rows don't build on each other.
    const MontazDto dotad = std::exchange(wPliku, po);
    const StanMontazu stan = otwarty->montaz.stan();
    const auto sciezki = jakSlychac(*otwarty);
    // The new model is built before the old one goes. The old one has just been saved, so its
    // closing has nothing left to write.
    otwarty = otworz();
    EXPECT_EQ(otwarty->montaz.stan(), stan);
    EXPECT_EQ(jakSlychac(*otwarty), sciezki);
    otwarty->glowica.skocz(1);  // who has changed nothing writes nothing
    MontazDto wrocil = zapiszTeraz(*otwarty);
    // Checks the playhead and puts the earlier one back in one go, so that the comparison of whole
    // edits after it covers the rest.
    EXPECT_EQ(std::exchange(wrocil.playhead, po.playhead), 1);
    EXPECT_EQ(wrocil, po);
    wPliku = dotad;
  }
}

TEST_F(ZapisTest, EveryFieldOfAnEditIsKept) {
  const Podstawa<funkcje::ma_synchro> synchro([](IdProjektu) { return true; });
  const Podstawa<funkcje::kamery_projektu> kamery([](IdProjektu) {
    return std::vector<KameraInfo>{{.numer = 0, .sciezka = "a.mp4"},
                                   {.numer = 1, .sciezka = "b.mp4"}};
  });
  // Hands the plan back as it came, so that the calculation can't be what alters a field.
  const Podstawa<funkcje::policz_za_mowca> zaMowca([](IdProjektu, PlanKamerDto plan) {
    return ZaMowcaDto{plan, {}, 0.05};
  });
  MontazDto montaz;
  // With the fields filled in, one that gets lost between opening and saving shows up as a
  // difference.
  Wypelniacz()(montaz);
  ModelProbny pelny(OpisProjektu{.fragmenty = {{0, 10000}}, .montaz = montaz});
  poczekaj(pelny.kamery.wczytajKamery());
  while (pelny.kamery.liczyProgram())
    QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
  // Nothing was edited here, so the model has to be told that there is something to save.
  // Otherwise zapiszTeraz would write nothing and there would be no last entry to look at.
  pelny.doZapisu().powiadom();
  ASSERT_TRUE(poczekaj(pelny.zapis.zapiszTeraz()));
  MontazDto zapisany = zapisane.back().montaz;
  zapisany.playhead = montaz.playhead;  // it lies in the edit,
  zapisany.review = montaz.review;      // and this tells of the latest opening
  EXPECT_EQ(zapisany, montaz);
}

// The window wrote its old edit over what an assistant had saved.
TEST_F(ZapisTest, WhoChangedNothingWritesNothing) {
  // So small a move of the playhead isn't worth a save. Having nothing to write still counts as
  // success.
  model.glowica.skocz(0.05);
  EXPECT_TRUE(poczekaj(model.zapis.zapiszTeraz()));
  EXPECT_EQ(zapisane.size(), 0);
  model.glowica.skocz(7);  // where the user was is worth it
  EXPECT_TRUE(poczekaj(model.zapis.zapiszTeraz()));
  // The second call finds the playhead saved already, and the number of entries stays at one.
  EXPECT_TRUE(poczekaj(model.zapis.zapiszTeraz()));
  ASSERT_EQ(zapisane.size(), 1);
  EXPECT_EQ(zapisane[0].montaz.playhead, 7);
}

TEST_F(ZapisTest, WhatSomebodyElseSavedIsOneStep) {
  // Its playhead is the very place where the user's will land, so that after the refresh nothing
  // is left to write.
  cudzy = MontazDto{
      .segments = {{0, 5000}, {20000, 30000}}, .playhead = 10, .kolory = {{"0", "warm.cube"}}};
  // Second 15 is five seconds into the second piece, second 25 of the recording. With the first
  // piece cut down to five seconds, the same material lies at 5 + 5 = 10.
  model.glowica.skocz(15);  // on material that stays
  EXPECT_TRUE(poczekaj(model.zapis.odswiez()));
  EXPECT_EQ(model.lista(), cudzy->segments);
  EXPECT_EQ(*model.tablice.tablica(0), "warm.cube");
  EXPECT_EQ(model.nagranie.projekt().info.nazwa, "new name");
  EXPECT_EQ(model.glowica.playhead(), 10);
  // The same edit read a second time is no news.
  EXPECT_FALSE(poczekaj(model.zapis.odswiez()));
  EXPECT_TRUE(poczekaj(model.zapis.zapiszTeraz()));
  EXPECT_EQ(zapisane.size(), 0);  // it is there already

  // Cuts and colours came in together, so one undo takes back both and nothing is left to undo.
  // That differs from what the other one saved, and so it is written.
  model.historia.undo();
  EXPECT_THAT(model.lista(), ElementsAre(Seg{0, 10000}, Seg{20000, 30000}));
  EXPECT_FALSE(model.historia.mozeCofnac());
  EXPECT_TRUE(poczekaj(model.zapis.zapiszTeraz()));
  ASSERT_EQ(zapisane.size(), 1);
  EXPECT_EQ(zapisane[0].montaz.segments, model.lista());
}

// After an assistant's edit the project opened where the user had been before it, and what he had
// heard since was forgotten.
TEST_F(ZapisTest, WhereTheUserIsAndWhatHeHeardIsHisToSay) {
  const Odsluch sluchane{.heard = {{0, 5000}}, .playSeconds = 5, .undos = 1};
  cudzy = MontazDto{.segments = {{0, 10000}}, .playhead = 2, .review = sluchane};
  // Second 7 lies in the piece that both edits have, so the playhead can stay. It differs from the
  // 2 in `cudzy`, which gives the save something to write.
  model.glowica.skocz(7);
  EXPECT_TRUE(poczekaj(model.zapis.odswiez()));
  EXPECT_TRUE(poczekaj(model.zapis.zapiszTeraz()));
  ASSERT_EQ(zapisane.size(), 1);
  EXPECT_EQ(zapisane[0].montaz.playhead, 7);

  ModelProbny asystent(
      OpisProjektu{.fragmenty = {{0, 10000}, {20000, 30000}},
                   .montaz = MontazDto{.segments = {{0, 10000}, {20000, 30000}}, .playhead = 2}});
  // From here on this model doesn't speak for a listener: it takes the playhead and what was heard
  // from the file and passes them on.
  asystent.zapis.slucha = false;
  cudzy = MontazDto{.segments = {{0, 10000}, {20000, 30000}}, .playhead = 12, .review = sluchane};
  EXPECT_FALSE(poczekaj(asystent.zapis.odswiez()));  // the edit is the same
  // Only the playhead and the listening had changed, and both came from the file, so nothing is
  // written and the count stays at one.
  EXPECT_TRUE(poczekaj(asystent.zapis.zapiszTeraz()));
  EXPECT_EQ(zapisane.size(), 1);
  asystent.edycja.killClip(0);
  EXPECT_TRUE(poczekaj(asystent.zapis.zapiszTeraz()));
  ASSERT_EQ(zapisane.size(), 2);
  // The 12 taken from the file is two seconds into the second piece. With the ten seconds of the
  // first one gone, the same material lies at 2.
  EXPECT_EQ(zapisane[1].montaz.playhead, 2);  // on the same material
  // Not even the piece it has just removed is counted as the listener's doing.
  EXPECT_EQ(zapisane[1].montaz.review, sluchane);
}

// The analysis's edges lie between frames. Whoever opened the film moved all of them, so that any
// two edits seemed to have changed the same.
TEST_F(ZapisTest, OnAFreshlyCutFilmEditsDontCollide) {
  const std::vector<Seg> analiza = {{0, 10010}, {20010, 30010}};
  ModelProbny film(OpisProjektu{.fragmenty = analiza, .montaz = MontazDto{.segments = analiza}});
  // At 25 frames a second a frame lasts 40 ms, so 10010 lies between two frames and 10000 on the
  // 250th. Moving edges onto frames mustn't count as the user's change: then both sides would have
  // changed the same edges, and there would be a conflict where the user has just made one cut.
  film.poznajMedia({.trwanie = 100, .wideo = true, .klatki = 25});
  cudzy = MontazDto{.segments = {{0, 10000}, {20000, 25000}}};
  film.edycja.split(4);
  EXPECT_TRUE(poczekaj(film.zapis.zapiszTeraz()));
  EXPECT_THAT(film.lista(), ElementsAre(Seg{0, 4000}, Seg{4000, 10000}, Seg{20000, 25000}));
  EXPECT_EQ(film.zapis.sporow(), 0);
}

TEST_F(ZapisTest, VolumesSetInAnotherWindowStay) {
  const Podstawa<funkcje::sciezki_projektu> sciezki([](IdProjektu) {
    return std::vector<SciezkaInfo>{{.trackID = 3, .peakStep = 1, .sampleRate = 1, .gain = 0.5f}};
  });
  // Once they are read in, the model has volumes of its own, 0.5 for this track, which a save
  // could write over the 0.25 from the other window.
  poczekaj(model.sciezki.wczytajSciezki());
  cudzy = MontazDto{.segments = {{0, 10000}, {20000, 30000}},
                    .sciezki = {{.trackID = 3, .gain = 0.25f, .mute = true}}};
  model.edycja.split(5);
  EXPECT_TRUE(poczekaj(model.zapis.zapiszTeraz()));
  EXPECT_EQ(model.sciezki.wszystkie()[0].gain, 0.25f);
  EXPECT_THAT(zapisane.back().montaz.sciezki,
              ElementsAre(SciezkaMontazu{.trackID = 3, .gain = 0.25f, .mute = true}));
}

// The delete key took the piece that had got the selected one's number.
TEST_F(ZapisTest, WhatIsSelectedStaysItWhenSomebodyElseEdits) {
  model.edycja.split(5);
  model.edycja.split(12);
  // Saved first, so that both sides start from the same four pieces. Number 2 is then the one from
  // 20000 to 22000.
  ASSERT_TRUE(poczekaj(model.zapis.zapiszTeraz()));
  model.glowica.skocz(1);
  model.wybor.selectClip(2);
  // The first piece is gone, so the selected one moves from number 2 to number 1. The selection
  // follows the material and not the number.
  cudzy = MontazDto{.segments = {{5000, 10000}, {20000, 22000}, {22000, 30000}}};
  ASSERT_TRUE(poczekaj(model.zapis.odswiez()));
  EXPECT_THAT(model.wybor.zaznaczone(), ElementsAre(1));
  EXPECT_FALSE(model.wybor.sugestia());

  // Now 1 and 2 are selected. In the new order the piece from 22000 comes first and the one from
  // 20000 last, which makes them 0 and 2.
  model.wybor.zaznaczDo(2);
  cudzy = MontazDto{.segments = {{22000, 30000}, {5000, 10000}, {20000, 22000}}};
  ASSERT_TRUE(poczekaj(model.zapis.odswiez()));
  EXPECT_THAT(model.wybor.zaznaczone(), ElementsAre(0, 2));
  model.wybor.selectClip(2);
  // Number 2 is now other material than what was selected, so nothing stays selected.
  cudzy = MontazDto{.segments = {{22000, 30000}, {5000, 10000}, {25000, 26000}}};
  ASSERT_TRUE(poczekaj(model.zapis.odswiez()));
  EXPECT_THAT(model.wybor.zaznaczone(), ElementsAre());
  // A further edit from outside mustn't bring a selection back either.
  cudzy->segments.pop_back();
  ASSERT_TRUE(poczekaj(model.zapis.odswiez()));
  EXPECT_THAT(model.wybor.zaznaczone(), ElementsAre());
  model.historia.undo();  // the user goes on
  EXPECT_EQ(model.wybor.zaznaczone().size(), 1);
}

// A suggestion came up after an assistant's edit, and the delete key took it.
TEST_F(ZapisTest, TheDeleteKeyTakesWhatWasSelectedOrNothing) {
  const std::vector<Seg> bylo = {{0, 10000}, {20000, 30000}, {30000, 32000}, {40000, 50000}};
  struct Przypadek {
    const char* co;
    std::set<int> zaznaczone;
    std::vector<Seg> cudze, po;
  };
  const Przypadek przypadki[] = {
      {"it went itself",
       {1},
       {{0, 10000}, {30000, 32000}, {40000, 50000}},
       {{0, 10000}, {30000, 32000}, {40000, 50000}}},
      {"it is shorter, after a new cut",
       {1},
       {{0, 1000}, {2000, 10000}, {20000, 25000}, {30000, 32000}},
       {{0, 1000}, {2000, 10000}, {30000, 32000}}},
      {"one of several went",
       {0, 1, 3},
       {{0, 10000}, {30000, 32000}, {40000, 50000}},
       {{30000, 32000}}},
  };
  for (const auto& [co, zaznaczone, cudze, po] : przypadki) {
    ModelProbny m(OpisProjektu{.fragmenty = bylo,
                               .slowa = {{1, 29}, {41, 49}},
                               .cisze = {{.start = 30, .end = 32}},
                               .montaz = MontazDto{.segments = bylo}});
    m.edycja.split(5);  // from now on there are suggestions
    m.historia.undo();
    // The cut and its undo have left the list as it was. Dropping the save they called for leaves
    // the refresh alone to meet `cudzy`.
    m.zapis.porzuc();
    cudzy = MontazDto{.segments = cudze};
    m.wybor.selectClip(*zaznaczone.begin());
    if (zaznaczone.size() > 1) m.wybor.ustawWielo(zaznaczone);
    EXPECT_TRUE(poczekaj(m.zapis.odswiez()));
    EXPECT_EQ(m.wybor.sugestia(), std::nullopt);
    // In the first case nothing is selected or suggested any more, and the key must do nothing.
    m.edycja.killSelected();
    EXPECT_EQ(m.lista(), po) << co;
    // Closing a model writes what is unsaved, which would leave entries from one case to the next.
    m.zapis.porzuc();
  }
}

// An assistant's edit took the way forward from somebody who had undone a lot to look at it.
TEST_F(ZapisTest, WhatWasUndoneIsntLostWhenSomebodyElseEdits) {
  model.edycja.split(5);
  const std::vector<Seg> jeden = model.lista();
  model.edycja.split(15);
  const std::vector<Seg> dwa = model.lista();
  model.historia.undo();
  model.historia.undo();
  const std::vector<Seg> nic = model.lista();
  // Drops the save that the cuts and undos have called for, so that the other edit comes in by the
  // refresh.
  model.zapis.porzuc();
  cudzy = MontazDto{.segments = {{0, 10000}}};
  ASSERT_TRUE(poczekaj(model.zapis.odswiez()));
  // The undone steps have gone into the history before the other edit. The first undo takes that
  // edit back, the next ones reach the list with two cuts and then the one with one.
  for (const auto& stan : {nic, dwa, jeden}) {
    model.historia.undo();
    EXPECT_EQ(model.lista(), stan);
  }
}

// Once an assistant had edited, a passage that was cut came back without the user's own cut in it.
TEST_F(ZapisTest, WhatWasCutComesBackAsItWasAfterSomebodyElsesEdit) {
  model.edycja.split(4);
  model.edycjaTekstem.zmienCzas(EdycjaTekstem::Zmiana::wytnij, 3, 5);
  ASSERT_TRUE(poczekaj(model.zapis.zapiszTeraz()));
  cudzy = MontazDto{.segments = {{0, 3000}, {5000, 10000}, {20000, 25000}}};
  ASSERT_TRUE(poczekaj(model.zapis.odswiez()));
  // Seconds 3 to 5 come back with the cut at 4 in them: 0 to 3000 and 5000 to 10000 become 0 to
  // 4000 and 4000 to 10000. The last piece keeps the other one's end at 25000.
  model.edycjaTekstem.zmienCzas(EdycjaTekstem::Zmiana::przywroc, 3, 5);
  EXPECT_THAT(model.lista(), ElementsAre(Seg{0, 4000}, Seg{4000, 10000}, Seg{20000, 25000}));
}

TEST_F(ZapisTest, OfTwoChangesAtOnceBothStay) {
  cudzy = MontazDto{.segments = {{0, 10000}, {20000, 25000}}};
  model.edycja.split(5);
  // The first attempt is refused because of `cudzy`; the model merges both changes and saves again
  // within the same call.
  EXPECT_TRUE(poczekaj(model.zapis.zapiszTeraz()));
  const std::vector<Seg> obie = {{0, 5000}, {5000, 10000}, {20000, 25000}};
  EXPECT_EQ(model.lista(), obie);
  ASSERT_EQ(zapisane.size(), 1);
  EXPECT_EQ(zapisane[0].montaz.segments, obie);
  // The first undo takes back what the other one did and leaves the user's cut; the second takes
  // back the cut. Each change stays a step of its own.
  model.historia.undo();
  EXPECT_THAT(model.lista(), ElementsAre(Seg{0, 5000}, Seg{5000, 10000}, Seg{20000, 30000}));
  model.historia.undo();
  EXPECT_THAT(model.lista(), ElementsAre(Seg{0, 10000}, Seg{20000, 30000}));
}

TEST_F(ZapisTest, NothingChangesUnderTheUsersHand) {
  cudzy = MontazDto{.segments = {{0, 10000}, {20000, 25000}}};
  model.edycja.split(5);
  // Here a drag begins, and it lasts until poZmianie. Until then neither a refresh nor a save may
  // replace the list, and both say so with false.
  model.historia.snapshot();
  EXPECT_FALSE(poczekaj(model.zapis.odswiez()));
  StanMontazu ciagniety = model.montaz.stan();
  // The end of the user's second piece is pulled from 10000 to 9000, an edge the other edit hasn't
  // touched.
  ciagniety.segments.zmien([](auto& s) { s[1].r1 = 9000; });
  model.historia.krok(ciagniety);
  EXPECT_FALSE(poczekaj(model.zapis.zapiszTeraz()));
  EXPECT_EQ(model.lista(), ciagniety.segments.lista());
  model.historia.poZmianie();
  // With the drag over, the merge that had to wait is made: the user's 9000 and the other one's
  // 25000 are both in it.
  EXPECT_TRUE(poczekaj(model.zapis.zapiszTeraz()));
  EXPECT_THAT(model.lista(), ElementsAre(Seg{0, 5000}, Seg{5000, 9000}, Seg{20000, 25000}));
}

TEST_F(ZapisTest, WhoEditsWithoutAPauseIsSavedToo) {
  const double poczatek = teraz();
  // With a cut about every 50 ms the pause that a save usually waits for doesn't come, so after
  // about three seconds one has to be made all the same. The ten seconds end the loop if none is.
  for (int i = 0; zapisane.empty() && teraz() < poczatek + 10; i = (i + 1) % 50) {
    model.edycja.split(1 + i * 0.1);
    czekaj(50ms);
  }
  EXPECT_NEAR(teraz() - poczatek, 3, 0.7);
}

TEST_F(ZapisTest, OneAtATimeThenTheNewestState) {
  // Takes all the permits, so that the first save gets stuck in the core and the others have to
  // queue behind it.
  while (dysk.try_acquire()) {
  }
  model.edycja.split(1);
  auto pierwszy = model.zapis.zapiszTeraz();
  model.edycja.split(2);
  auto drugi = model.zapis.zapiszTeraz();
  model.edycja.split(3);
  auto trzeci = model.zapis.zapiszTeraz();
  // One permit lets the first save end. The state still reads "saving" afterwards, since newer
  // cuts are waiting.
  dysk.release();
  EXPECT_TRUE(poczekaj(std::move(pierwszy)));
  EXPECT_EQ(stan(), "saving");
  dysk.release(9);
  EXPECT_TRUE(poczekaj(std::move(drugi)));
  EXPECT_TRUE(poczekaj(std::move(trzeci)));
  EXPECT_EQ(stan(), "saved");
  // The second and the third request were served by one save, which holds the newest list.
  ASSERT_EQ(zapisane.size(), 2);
  EXPECT_EQ(zapisane.back().montaz.segments, model.lista());
}

TEST_F(ZapisTest, AnExportCancelledWhileItSavesNeverBegins) {
  // Throws if it is reached at all. The message would then be an error instead of the one for a
  // cancelled export.
  const Podstawa<funkcje::eksport> eksport([](auto...) -> WynikEksportu { throw Blad("called"); });
  const Podstawa<funkcje::anuluj_eksport> anulowanie{[] {}};
  // The unsaved cut is what makes the export save before it begins.
  model.edycja.split(5);
  auto zadanie = model.eksport.eksportuj("wav", "/x.wav");
  model.eksport.anuluj();
  EXPECT_THAT(poczekaj(std::move(zadanie)), ElementsAre());
  EXPECT_EQ(model.eksport.komunikat()->jaki, Eksport::Komunikat::przerwany);
}

TEST_F(ZapisTest, WhatCantBeSavedIsSaid) {
  pelnyDysk = true;
  model.edycja.split(1);
  EXPECT_FALSE(poczekaj(model.zapis.zapiszTeraz()));
  EXPECT_EQ(stan(), "NOT SAVED: No space left on device");
  EXPECT_TRUE(model.zapis.niezapisane());
  // Saving as fails along with the save, and the model stays with its project instead of going on
  // in a copy that lacks the last cut.
  EXPECT_FALSE(poczekaj(model.zapis.zapiszJako("copy")));
  EXPECT_EQ(model.nagranie.id().tekst, "proba");

  const Podstawa<funkcje::eksport> eksport([](auto...) -> WynikEksportu { throw Blad("called"); });
  EXPECT_THAT(poczekaj(model.eksport.eksportuj("wav", "/x.wav")), ElementsAre());
  // The export reports why saving failed. Had it begun, the text would be "called".
  EXPECT_EQ(model.eksport.komunikat()->tekst, "error: NOT SAVED: No space left on device");

  pelnyDysk = false;  // it tries again by itself
  for (const double poczatek = teraz(); zapisane.empty() && teraz() < poczatek + 10;) czekaj(50ms);
  // The retry has written it already, so this call adds no second entry.
  EXPECT_TRUE(poczekaj(model.zapis.zapiszTeraz()));
  EXPECT_EQ(zapisane.size(), 1);
  EXPECT_EQ(stan(), "saved");
}

TEST_F(ZapisTest, AfterSaveAsTheCopyGoesOn) {
  // Takes the place of the fixture's copying and waits for a permit, so that the test can edit
  // while the copy is being made.
  const Podstawa<funkcje::zapisz_jako> kopiowanie([&](IdProjektu, NazwaProjektu nazwa) {
    dysk.acquire();
    return ProjektInfo{.id = {"kopia"}, .nazwa = nazwa.tekst};
  });
  while (dysk.try_acquire()) {
  }
  // A blank name isn't used as it is; the state at the end shows “ copy” in its place.
  auto zadanie = model.zapis.zapiszJako("  ");
  czekaj(30ms);
  model.edycja.split(1);  // belongs to the copy
  // This save has to wait until the copy's id is known. Sent at once, it would go to the old
  // project and the copy would lack the cut.
  auto zapis = model.zapis.zapiszTeraz();
  dysk.release(9);
  EXPECT_TRUE(poczekaj(std::move(zadanie)));
  EXPECT_TRUE(poczekaj(std::move(zapis)));
  EXPECT_EQ(model.nagranie.id().tekst, "kopia");
  ASSERT_EQ(zapisane.size(), 1);
  EXPECT_EQ(zapisane[0].id, "kopia");
  EXPECT_EQ(zapisane[0].montaz.segments.size(), 3);
  EXPECT_EQ(stan(), "saved as “ copy”");
}

TEST_F(ZapisTest, ClosingLosesNothing) {
  {
    ModelProbny zamykany(OpisProjektu{.fragmenty = {{0, 10000}}});
    zamykany.edycja.split(1);
  }
  while (ileZapisanych < 1) czekaj(1ms);
  EXPECT_EQ(zapisane[0].montaz.segments.size(), 2);

  {  // while another save is on its way, and somebody else has been quicker
    ModelProbny zamykany(
        OpisProjektu{.fragmenty = {{0, 10000}, {20000, 30000}},
                     .montaz = MontazDto{.segments = {{0, 10000}, {20000, 30000}}}});
    cudzy = MontazDto{.segments = {{0, 10000}, {20000, 25000}}};
    zamykany.edycja.split(1);
    // Nobody waits for this one. It is refused because of `cudzy`, and by then there is a second
    // cut and the model is being closed.
    zamykany.zapis.zapiszTeraz();
    zamykany.edycja.split(2);
  }
  while (ileZapisanych < 2) czekaj(1ms);
  // Both cuts and the other one's shorter end have to be in the single entry that comes of it.
  EXPECT_THAT(zapisane[1].montaz.segments,
              ElementsAre(Seg{0, 1000}, Seg{1000, 2000}, Seg{2000, 10000}, Seg{20000, 25000}));
}

TEST_F(ZapisTest, AnExportTellsHowItWent) {
  std::optional<OpcjeEksportu> opcje;
  std::optional<Blad> blad;
  const Podstawa<funkcje::eksport> eksport(
      [&](IdProjektu, std::vector<Seg>, OpcjeEksportu o) -> WynikEksportu {
        opcje = o;
        // Once set, it makes the following exports fail with this error.
        if (blad) throw *blad;
        // The summary comes as a pattern with its arguments apart: "2" goes in for {0}, and the
        // user reads "2 clips, hard cuts".
        return {.plik = o.plik_docelowy,
                .pliki = {o.plik_docelowy},
                .podsumowanie = "{0} clips, hard cuts",
                .argumenty = {"2"}};
      });
  const Podstawa<funkcje::sciezki_projektu> sciezki([](IdProjektu) {
    return std::vector<SciezkaInfo>{
        {.trackID = 1, .sciezka = "/a.wav", .peakStep = 1, .sampleRate = 1, .mute = true},
        {.trackID = 2, .sciezka = "/b.wav", .peakStep = 1, .sampleRate = 1, .gain = 0.5f}};
  });
  poczekaj(model.sciezki.wczytajSciezki());

  model.edycja.split(1);
  auto zadanie = model.eksport.eksportuj("h264", "/a/talk.mp4");
  EXPECT_TRUE(Eksport::wToku());
  // A second export gives up at once with no files and leaves the running one alone.
  EXPECT_THAT(poczekaj(model.eksport.eksportuj("wav", "/x")), ElementsAre());  // one at a time
  EXPECT_THAT(poczekaj(std::move(zadanie)), ElementsAre("/a/talk.mp4"));
  EXPECT_FALSE(Eksport::wToku());
  EXPECT_EQ(model.eksport.komunikat()->tekst, "saved talk.mp4, 2 clips, hard cuts");
  // The muted track is passed on with volume 0 and not left out.
  EXPECT_THAT(opcje->zrodla, ElementsAre(ZrodloMiksu{"/a.wav", 0}, ZrodloMiksu{"/b.wav", 0.5f}));
  EXPECT_EQ(opcje->odsluch.value_or(Odsluch()).splits, 1);
  EXPECT_EQ(zapisane.size(), 1);  // before it began
  EXPECT_EQ(model.eksport.domyslnaNazwa(), "rozmowa_muravel");

  EXPECT_EQ(model.eksport.komunikat()->plik, "/a/talk.mp4");  // whose folder it can show
  poczekaj(model.eksport.eksportuj("wav", "/b/talk.wav"));
  EXPECT_EQ(model.eksport.komunikat()->plik, "/b/talk.wav");

  blad = Blad(bledy::przerwano);
  poczekaj(model.eksport.eksportuj("wav", "/x"));
  EXPECT_EQ(model.eksport.komunikat()->jaki, Eksport::Komunikat::przerwany);
  blad = Blad(bledy::nic_do_eksportu);
  poczekaj(model.eksport.eksportuj("wav", "/x"));
  EXPECT_EQ(model.eksport.komunikat()->tekst, "error: There is nothing to export.");
  // After a failure there is no file to show, not even that of the export before.
  EXPECT_EQ(model.eksport.komunikat()->plik, "");
}

// In the first seconds after opening, and with a full disk always, it was "saved" with the analysed
// track alone.
TEST_F(ZapisTest, AnExportHasAllTracksAlsoBeforeTheyAreReadIn) {
  std::optional<std::vector<ZrodloMiksu>> zrodla;
  std::vector<Seg> segmenty;
  const Podstawa<funkcje::eksport> eksport([&](auto, auto s, OpcjeEksportu o) -> WynikEksportu {
    segmenty = s;
    zrodla = o.zrodla;
    return {.plik = "/x", .pliki = {"/x"}};
  });
  const Podstawa<funkcje::anuluj_eksport> anulowanie{[] {}};
  // Without a permit, reading the tracks hangs, as in the first moments after opening.
  std::counting_semaphore<> czytaj{0};
  bool brakMiejsca = true;
  const Podstawa<funkcje::sciezki_projektu> sciezki([&](auto) {
    czytaj.acquire();
    if (brakMiejsca) throw Blad("No space left on device");
    return std::vector<SciezkaInfo>{{.sciezka = "/a.wav", .gain = 1, .mute = true},
                                    {.sciezka = "/b.wav", .gain = 0.5f}};
  });
  // Passes although no reading can finish, so this kind of export mustn't wait for the tracks.
  EXPECT_THAT(poczekaj(model.eksport.eksportuj("fcpxml", "/x")), SizeIs(1));  // has no sound
  zrodla.reset();

  auto anulowany = model.eksport.eksportuj("wav", "/x");
  model.eksport.anuluj();
  EXPECT_THAT(poczekaj(std::move(anulowany)), ElementsAre());
  // Lets go of a reading that the cancelled export may have left waiting; the next release is
  // meant for the export after it.
  czytaj.release();

  auto nieudany = model.eksport.eksportuj("wav", "/x");
  czytaj.release();
  EXPECT_THAT(poczekaj(std::move(nieudany)), ElementsAre());
  EXPECT_EQ(model.eksport.komunikat()->tekst, "error: No space left on device");
  // Reset above, so it shows that no export is begun without its tracks.
  EXPECT_EQ(zrodla, std::nullopt);

  brakMiejsca = false;
  auto udany = model.eksport.eksportuj("wav", "/x");
  // Made while the export waits for the tracks. It must still get the two pieces that were there
  // when it was asked for.
  model.edycja.split(1);  // for the next one
  czytaj.release();
  EXPECT_THAT(poczekaj(std::move(udany)), SizeIs(1));
  EXPECT_THAT(*zrodla, ElementsAre(ZrodloMiksu{"/a.wav", 0}, ZrodloMiksu{"/b.wav", 0.5f}));
  EXPECT_THAT(segmenty, SizeIs(2));

  // Their working files may have been cleared away since they were read in.
  czytaj.release(2);
  poczekaj(model.sciezki.wczytajSciezki());
  // The tracks are in the model by now, but the export asks for them afresh. As that fails,
  // nothing is exported.
  brakMiejsca = true;
  EXPECT_THAT(poczekaj(model.eksport.eksportuj("wav", "/x")), ElementsAre());
}

// It once stood still, and no test saw it.
TEST_F(ZapisTest, AnExportTellsHowFarItIs) {
  std::atomic<double> postep = 0;
  const Podstawa<funkcje::postep_eksportu> ile{[&] { return postep.load(); }};
  // Runs until the test sets the progress to 1 and then ends by throwing, so it can be watched for
  // as long as needed.
  const Podstawa<funkcje::eksport> eksport{[&](auto...) -> WynikEksportu {
    while (postep < 1) std::this_thread::sleep_for(1ms);
    throw Blad("export cancelled");
  }};
  auto zadanie = model.eksport.eksportuj("wav", "/x.wav");
  // Both numbers are exact in binary, so they can be compared with ==.
  for (const double teraz : {0.25, 0.5}) {
    postep = teraz;
    EXPECT_TRUE(doczekaj([&] { return model.eksport.postep() == teraz; }));
  }
  postep = 1;
  poczekaj(std::move(zadanie));
}

TEST_F(ZapisTest, ATimelineGoesToTheProgramBesideThisOne) {
  const std::filesystem::path resolve = folder_danych() / "Muravel/Most/resolve";
  std::optional<OpcjeEksportu> opcje;
  const Podstawa<funkcje::eksport> eksport(
      [&](IdProjektu, std::vector<Seg>, OpcjeEksportu o) -> WynikEksportu {
        opcje = o;
        return {.plik = o.plik_docelowy, .pliki = {o.plik_docelowy}};
      });
  const auto wyslij = [&] { return model.eksport.wyslijDo(ProgramMostu::resolve); };
  // Set on purpose: a timeline sent to another program has to ignore it, as the check of `osobno`
  // shows.
  model.eksport.osobnePliki = true;
  EXPECT_EQ(model.eksport.nazwaDlaMostu(), "rozmowa_muravel");

  // Nothing in the folder says that the program is running, so the reason is given and no export
  // is made.
  poczekaj(wyslij());
  EXPECT_EQ(model.eksport.komunikat()->tekst,
            "error: " + Most::wspolny().powodNiedostepnosci(ProgramMostu::resolve));
  EXPECT_FALSE(opcje);

  // The file with the present time in seconds is the sign of life, and odswiez makes the bridge
  // look at it.
  zapisz(resolve / "obecny.json", fmt::format(R"({{"czas": {}}})", std::time(nullptr)));
  std::filesystem::create_directories(resolve / "do_hosta");
  Most::wspolny().odswiez();
  auto zadanie = wyslij();
  // The name of the waiting request, or an empty path as long as there is none. Only .json files
  // count as requests.
  const auto prosba = [&]() -> std::filesystem::path {
    for (const auto& wpis : std::filesystem::directory_iterator(resolve / "do_hosta"))
      if (wpis.path().extension() == ".json") return wpis.path().filename();
    return {};
  };
  while (prosba().empty()) czekaj(1ms);
  EXPECT_EQ(opcje->rodzaj, "fcpxml");
  EXPECT_EQ(opcje->plik_docelowy.filename(), "rozmowa_muravel.fcpxml");
  EXPECT_FALSE(opcje->osobno);
  // The answer has to carry the request's file name. The title in it is what the user gets to
  // read.
  zapisz(resolve / "odpowiedzi" / prosba(), R"({"ok": true, "nazwa": "rozmowa 2"})");
  poczekaj(std::move(zadanie));
  EXPECT_EQ(model.eksport.komunikat()->tekst, "sent to Resolve: rozmowa 2");

  // The first request has to go, or prosba would find it again before the second one is written.
  std::filesystem::remove(resolve / "do_hosta" / prosba());
  zadanie = wyslij();
  while (prosba().empty()) czekaj(1ms);
  model.eksport.anuluj();  // nobody has to wait for a program that hangs
  poczekaj(std::move(zadanie));
  EXPECT_EQ(model.eksport.komunikat()->jaki, Eksport::Komunikat::przerwany);
}

// --- What was listened to

struct DziennikTest : testing::Test {
  // Plays a stretch without a player: the clock and the playhead move on by the same amount
  // between opening and closing an entry.
  void sluchaj(double od, double to) {
    dziennik.otworz(od);
    zegar += to - od;
    model.glowica.ustaw(to);
    dziennik.zamknij();
  }
  using Pary = std::vector<ParaProbek>;

  // On the timeline the pieces lie at 0 to 6, 6 to 10, 10 to 12 (a pause) and 12 to 22 seconds.
  // Seconds 5 to 7 of the recording count as heard from an earlier opening, with 3 seconds of
  // playing.
  ModelProbny model{OpisProjektu{
      .fragmenty = {{0, 6000}, {20000, 24000}, {0, 2000, true}, {50000, 60000}},
      .montaz = MontazDto{.segments = {{0, 6000}, {20000, 24000}, {0, 2000, true}, {50000, 60000}},
                          .review = Odsluch{.heard = {{5000, 7000}}, .playSeconds = 3}}}};
  // Declared before the journal, which may ask for the time as soon as it is built. The number to
  // start from doesn't matter, as only differences count.
  double zegar = 100;
  DziennikOdsluchu dziennik{model.nagranie, model.montaz, model.glowica, model.historia,
                            [this] { return zegar; }};
};

TEST_F(DziennikTest, RemembersWhatOfTheRecordingWasHeard) {
  sluchaj(0, 10);  // two pieces
  // The six seconds of the first piece join the earlier 5 to 7 and make 0 to 7000; the second
  // piece is heard whole.
  EXPECT_EQ(dziennik.odsluchTeraz().heard, (Pary{{0, 7000}, {20000, 24000}}));
  sluchaj(10, 12);     // a pause
  sluchaj(13, 13.04);  // play and stop
  // Ten seconds and the two of the pause. The pause adds playing time but nothing heard, and the
  // 0.04 seconds are too short to count as either.
  EXPECT_EQ(dziennik.odsluchTeraz().playSeconds, 3 + 12);
  EXPECT_EQ(dziennik.odsluchTeraz().heard.size(), 2);

  // Still playing: counted so far, but not twice. What is cut meanwhile was heard all the same.
  dziennik.otworz(12);
  zegar += 2;
  model.glowica.ustaw(14);
  // Removes the very piece that is playing, from 12 to 22 on the timeline.
  model.edycja.killClip(3);
  model.glowica.ustaw(14);
  // Asked twice, because the two seconds of the open entry mustn't be added again with each
  // question.
  for (int i = 0; i < 2; ++i) EXPECT_EQ(dziennik.odsluchTeraz().playSeconds, 3 + 14);
  // The time open takes in everything the clock has moved: 10 + 2 + 0.04 + 2.
  EXPECT_DOUBLE_EQ(dziennik.odsluchTeraz().openSeconds, 14.04);
  EXPECT_EQ(dziennik.odsluchTeraz().clipsKilled, 1);
}

}  // namespace
}  // namespace muravel::interfejs
