// The tools on a core that answers what a test wants.
#include "interface/mcp/narzedzia.h"

#include <gmock/gmock.h>

#include "interface/mcp/opisy.h"
#include "interface/model/projekt_probny.h"
#include "interface/poczekaj.h"
#include "interface/rdzen_probny.h"
#include "interface/stan/l10n.h"
#include "katalog_probny.h"
#include "muravel-ffi/src/bridge/strumien.h"
#include "wspolne/formaty.h"

namespace muravel::interfejs {
namespace {

using namespace std::chrono_literals;
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

// Rounding to tenths has to come first. 59.96 rounds to 60.0 and gives 1:00.0; split first, it
// would read 0:60.0. In the same way 3599.97 carries over both minutes and hours. What is below
// zero is shown as 0:00.0.
TEST(Formaty, RoundBeforeTheySplit) {
  const std::pair<double, const char*> przypadki[] = {
      {-3, "0:00.0"},   {0.04, "0:00.0"},       {5.3, "0:05.3"},       {59.96, "1:00.0"},
      {75.2, "1:15.2"}, {3599.97, "1:00:00.0"}, {3725.5, "1:02:05.5"},
  };
  for (const auto& [sekundy, tekst] : przypadki) EXPECT_EQ(czas(sekundy), tekst);
}

// Every answer of the core is set up as a member here, so a test changes the plain fields
// (projekty, dysk, ktos, pelnyDysk) and looks at what the tools made of them. The members exist
// before the constructor's body runs, so the answers are in place when the core is started.
struct NarzedziaTest : testing::Test {
  NarzedziaTest() {
    uruchomRdzenProbny();
    ustawJezyk("en");
    // Two names share "Rozmowa", so that word alone is ambiguous. Six projects are more than the
    // four that stay open.
    for (const char* nazwa : {"Rozmowa w Łodzi", "Rozmowa druga", "Lekcja", "D", "E", "F"})
      dodaj(nazwa);
  }

  void dodaj(const std::string& nazwa) {
    // The number starts at 10 and is written in hex: the first project gets 0000000A, the fourth,
    // "D", 0000000D. Tests rely on this order when they write projekty[2] for "Lekcja" and
    // projekty[3] for "D".
    const IdProjektu id{fmt::format("{:08X}-0000-0000-0000-000000000000", projekty.size() + 10)};
    projekty.push_back({.id = id, .nazwa = nazwa, .trwanie = 100});
  }

  // Starts a call without waiting for it, so that a test can have several on their way at once.
  // What it returns has to be moved into poczekaj.
  auto zacznij(const char* narzedzie, const Json& argumenty) {
    return narzedzia.wywolaj(narzedzie, argumenty, klient);
  }
  WynikNarzedzia wolaj(const char* narzedzie, const Json& argumenty) {
    return poczekaj(zacznij(narzedzie, argumenty));
  }
  // Puts "ERROR " before a failed reply, so one comparison checks both the text and whether the
  // call failed.
  std::string tekst(const char* narzedzie, const Json& argumenty) {
    const WynikNarzedzia wynik = wolaj(narzedzie, argumenty);
    return (wynik.blad ? "ERROR " : "") + wynik.tekst;
  }

  KatalogProbny katalog;
  std::vector<ProjektInfo> projekty;
  // One id for each opening, in order. Its size shows whether a call was served by a project that
  // was already open.
  std::vector<std::string> otwierane;
  std::vector<Seg> zapisane;
  bool pelnyDysk = false;
  // The list is read again with each call, so a test that renames or moves a project in projekty
  // is seen by the next call.
  Podstawa<funkcje::projekty> lista{[this] { return projekty; }};
  Podstawa<funkcje::otworz_projekt> otwieranie{[this](IdProjektu id) {
    otwierane.push_back(id.tekst);
    std::vector<Zasieg> slowa;
    // Word i lasts from 2i+1 to 2i+2.5 seconds: word 2 from 5 to 6.5, word 44 from 89 to 90.5.
    // Fragments are in milliseconds, so the starting edit keeps 0–40 s and 60–100 s, and words 20
    // to 29 are cut. The word numbers and lengths expected in the tests follow from this.
    for (int i = 0; i < 45; ++i) slowa.push_back({2.0 * i + 1, 2.0 * i + 2.5});
    ProjektOtwarty projekt =
        projektProbny({.fragmenty = {{0, 40000}, {60000, 100000}}, .slowa = slowa});
    projekt.info = *std::ranges::find(projekty, id, &ProjektInfo::id);
    projekt.zrodlo = "/talk.wav";
    // A saved edit wins over the starting one, as it would after the project was closed and opened
    // again.
    if (const auto zapisany = dysk.find(id); zapisany != dysk.end())
      projekt.montaz = zapisany->second;
    return projekt;
  }};
  Podstawa<funkcje::sonda> sonda{[](auto) { return Sonda{.trwanie = 100}; }};
  Podstawa<funkcje::ma_synchro> synchro{[](auto) { return false; }};
  Podstawa<funkcje::sciezki_projektu> jednaSciezka{[](auto) { return std::vector<SciezkaInfo>(); }};
  Podstawa<funkcje::niedostepne_eksporty> niedostepne{[](auto) {
    return std::vector<NiedostepnyEksport>{
        {"h264", "This recording has no video. Export audio or XML.", {}}};
  }};
  // What is saved, by project. A project has no entry until a tool saves or a test writes one, and
  // until then the starting edit holds.
  std::map<IdProjektu, MontazDto> dysk;
  std::function<void(MontazDto&)> ktos;  // changes the edit just before a save
  Podstawa<funkcje::podmien_montaz> zapis{
      [this](IdProjektu id, MontazDto montaz, std::optional<MontazDto> znany) -> PodmienionyMontaz {
        // Thrown before anything is touched, so a failed save leaves dysk, zapisane and zapisow as
        // they were.
        if (pelnyDysk) throw Blad("No space left on device");
        // The hook is emptied before it is called, so it strikes once. The second try of the same
        // edit then finds nobody in its way.
        if (ktos) std::exchange(ktos, {})(dysk[id]);
        // The save goes through only if the caller knows what is there now. Otherwise it gets
        // false and the present edit, from which it can start again. Without an entry there is
        // nothing to compare, so a first save passes.
        if (dysk.contains(id) && dysk[id] != znany) return {false, dysk[id]};
        dysk[id] = montaz;
        zapisane = montaz.segments;
        ++zapisow;
        return {true, montaz};
      }};
  // Gives the present name, path and saved edit without adding to otwierane. This is how a project
  // that is already open can catch up with changes from elsewhere, and the tests can tell that
  // apart from a new opening.
  Podstawa<funkcje::zapisany_projekt> odczyt{[this](IdProjektu id, std::string) {
    ZapisanyProjekt zapisany{.info = *std::ranges::find(projekty, id, &ProjektInfo::id)};
    if (dysk.contains(id)) zapisany.montaz = dysk[id];
    return zapisany;
  }};
  std::atomic<int> zapisow = 0;

  std::shared_ptr<Wywolanie> klient =
      std::make_shared<Wywolanie>(Json(), [](const std::string&) {});
  Zycie zycie;
  // Stands last, so it is destroyed first, while the answers and the data that they use still
  // exist. A member moved below it would be gone before it.
  Narzedzia narzedzia;
};

TEST_F(NarzedziaTest, FindsTheProjectThatIsMeant) {
  // Leaves only the project's name. An error has no " · id", so find gives npos and substr returns
  // the whole text.
  const auto naglowek = [&](const char* odwolanie) {
    const std::string t = tekst("muravel_transcript", {{"project", odwolanie}});
    return t.substr(0, t.find(" · id"));
  };
  // Neither case nor diacritics count: "lodzi" finds "Łodzi". An id may be in lower case too, and
  // a part from the middle of a name is enough, with the spaces around it dropped.
  EXPECT_EQ(naglowek("rozmowa w lodzi"), "Project \"Rozmowa w Łodzi\"");
  EXPECT_EQ(naglowek("0000000a-0000-0000-0000-000000000000"), "Project \"Rozmowa w Łodzi\"");
  EXPECT_EQ(naglowek(" kcj "), "Project \"Lekcja\"");
  EXPECT_THAT(naglowek("rozmowa"), StartsWith("ERROR Several projects match \"rozmowa\": "
                                              "\"Rozmowa w Łodzi\" (0000000A-"));
  EXPECT_EQ(naglowek("x"), "ERROR No project \"x\". Use muravel_list_projects.");
  EXPECT_EQ(naglowek("  "), "ERROR Give project (id or name).");
  // Three references were good, but the first two mean the same project, which was opened once.
  // The ambiguous, unknown and blank ones opened nothing.
  EXPECT_EQ(otwierane.size(), 2);
}

TEST_F(NarzedziaTest, ProjectsAreOpenedOnceAndFourAreKept) {
  // Calls that come together share one opening.
  auto a = zacznij("muravel_transcript", {{"project", "Lekcja"}});
  auto b = zacznij("muravel_transcript", {{"project", "Lekcja"}});
  poczekaj(std::move(a)), poczekaj(std::move(b));
  EXPECT_EQ(otwierane.size(), 1);

  // After "Lekcja", the projects D, E and F fill the four places, and "Rozmowa druga" needs a
  // fifth. "Lekcja" was read again in between, so D is the one used longest ago and has to go. If
  // the age of the opening decided, "Lekcja" would be dropped instead. Five openings in all: the
  // second reading of "Lekcja" needs none.
  for (const char* nazwa : {"D", "E", "Lekcja", "F", "Rozmowa druga"})
    wolaj("muravel_transcript", {{"project", nazwa}});
  EXPECT_EQ(otwierane.size(), 5);
  EXPECT_THAT(tekst("muravel_status", {}),
              AllOf(HasSubstr("\"Lekcja\""), testing::Not(HasSubstr("\"D\""))));

  // What was done in a window meanwhile is seen, and never overwritten.
  dysk[projekty[2].id] = {.segments = {{0, 40000}}};
  projekty[2].nazwa = "Lesson";
  // The new name and the edit of 40 seconds arrive although the project isn't opened again, and
  // reading alone saves nothing.
  EXPECT_THAT(tekst("muravel_transcript", {{"project", projekty[2].id.tekst}}),
              AllOf(StartsWith("Project \"Lesson\""), HasSubstr("→ edit 0:40.0")));
  EXPECT_EQ(otwierane.size(), 5);
  EXPECT_EQ(zapisow, 0);
  // With another path, what is held no longer belongs to the recording, so here the project has to
  // be opened anew.
  projekty[2].sciezka = "/elsewhere/talk.wav";
  wolaj("muravel_transcript", {{"project", "Lesson"}});
  EXPECT_EQ(otwierane.size(), 6);
}

TEST_F(NarzedziaTest, ShowsTheTranscriptInLinesAndPages) {
  const std::string calosc = tekst("muravel_transcript", {{"project", "D"}});
  // 40 s and 40 s are kept of 100 s, which makes 1:20.0 and 80%. The one cut is the gap from 40 to
  // 60 s.
  EXPECT_THAT(calosc, HasSubstr("Source 1:40.0 → edit 1:20.0 (80% kept) · 1 cuts · 45 words, 10 "
                                "cut · mode cleanup · audio only\nWords #0–#44 of 45. "));
  // Words that lie across a border go to one side whole. Word 19 lasts from 39 to 40.5 s, with 1 s
  // of it before the cut, and counts as kept. Word 29, from 59 to 60.5 s, has 1 s inside the cut
  // and counts as cut, so its line ends at 1:00.5, past the border.
  EXPECT_THAT(calosc, HasSubstr("\n[KEEP] #0–#19 0:01.0–0:40.5  s0 s1 "));
  EXPECT_THAT(calosc, HasSubstr("\n[CUT ] #20–#29 0:41.0–1:00.5  s20 "));
  const std::string wyciete = tekst("muravel_transcript", {{"project", "D"}, {"only", "cut"}});
  EXPECT_THAT(wyciete, AllOf(HasSubstr("[CUT ] #20–#29"), testing::Not(HasSubstr("[KEEP] #"))));
}

TEST_F(NarzedziaTest, EditsWholeCallsOrNothing) {
  const auto edytuj = [&](const Json& operacje) {
    return tekst("muravel_edit", {{"project", "D"}, {"operations", operacje}});
  };
  // In the second case the first operation is good, yet it must not be carried out, because the
  // list is refused as a whole. The error names the first bad operation, counted from 1: the 5
  // that is no object, not the unknown action after it. The other cases are a word past the last
  // (44), a start without an end, and a time below zero.
  const std::pair<Json, const char*> odmowy[] = {
      {Json::array(), "ERROR Give operations."},
      {{{{"action", "cut"}, {"from_word", 1}}, 5, {{"action", "delete"}}},
       "ERROR Operation 2: action must be cut, restore or undo. Nothing was changed."},
      {{{{"action", "cut"}, {"from_word", 45}}},
       "ERROR Operation 1: word numbers must be within 0–44 and from_word ≤ to_word. Nothing was "
       "changed."},
      {{{{"action", "cut"}, {"start", 1}}},
       "ERROR Operation 1: give from_word/to_word or start/end. Nothing was changed."},
      {{{{"action", "cut"}, {"start", -1}, {"end", 3}}},
       "ERROR Operation 1: need 0 ≤ start < end, start within the recording (1:40.0). Nothing was "
       "changed."},
  };
  for (const auto& [operacje, odmowa] : odmowy) EXPECT_EQ(edytuj(operacje), odmowa);
  EXPECT_EQ(zapisow, 0);

  // An action in capitals and numbers given as text are taken, and without to_word the passage is
  // a single word. Words 18 to 31 are 14 words; 20 to 29 among them were cut before, so the total
  // is 14 and not 24.
  const std::string raport = edytuj({{{"action", "CUT"}, {"from_word", "18"}, {"to_word", 31}},
                                     {{"action", "restore"}, {"from_word", 2}}});
  EXPECT_THAT(raport, AllOf(StartsWith("1. cut words #18–#31\n2. restore words #2–#2 (already "
                                       "kept)\nEdit: 1:20.0 → "),
                            HasSubstr(" · 14 of 45 words cut. Saved.")));
  // Two operations in one call make one save.
  EXPECT_EQ(zapisow, 1);
  // More steps than were ever made are no error: the undo stops at the edit the project started
  // with, and its segments come back exactly.
  EXPECT_THAT(edytuj({{{"action", "undo"}, {"steps", 5'000'000}}}),
              HasSubstr("→ 1:20.0 · 1 cuts · 10 of 45 words cut. Saved."));
  EXPECT_THAT(zapisane, ElementsAre(Seg{0, 40000}, Seg{60000, 100000}));

  pelnyDysk = true;
  // The reply still tells what was tried, but it counts as an error and says that it isn't saved,
  // so a client can't take the edit for done.
  EXPECT_THAT(edytuj({{{"action", "cut"}, {"from_word", 1}}}),
              AllOf(StartsWith("ERROR 1. cut words #1–#1\n"),
                    HasSubstr("NOT SAVED: No space left on device")));
}

// Its own save once passed for another program's while the reply was on its way: what one call had
// done was missing in the other's edit.
TEST_F(NarzedziaTest, EditsThatComeTogetherAreAllKept) {
  const auto wytnij = [&](int slowo) {
    return zacznij("muravel_edit",
                   {{"project", "D"}, {"operations", {{{"action", "cut"}, {"from_word", slowo}}}}});
  };
  // Opened beforehand, so that both edits start from a project that is already open. The count at
  // the end shows that neither opened it again.
  wolaj("muravel_transcript", {{"project", "D"}});
  auto pierwsza = wytnij(2);
  auto druga = wytnij(5);
  poczekaj(std::move(pierwsza));
  // 10 words were cut at the start, and words 2 and 5 make 12. With 11 here, the second call would
  // have worked on the edit from before the first.
  EXPECT_THAT(poczekaj(std::move(druga)).tekst, HasSubstr(" · 12 of 45 words cut. Saved."));
  // Each call left a step of its own in the same history, so two steps back reach the starting 10.
  EXPECT_THAT(tekst("muravel_edit",
                    {{"project", "D"}, {"operations", {{{"action", "undo"}, {"steps", 2}}}}}),
              HasSubstr(" · 10 of 45 words cut. Saved."));
  EXPECT_EQ(otwierane.size(), 1);
}

// Two servers that edited within the same milliseconds both said "Saved.", and one edit was gone.
TEST_F(NarzedziaTest, WhoIsOvertakenEditsAnew) {
  // Another program saves 0–20 s and 60–100 s just before the first try, which is refused
  // therefore. The cut is made again on that edit, so the report starts from 20 + 40 s, which is
  // 1:00.0, and not from 1:20.0.
  ktos = [](MontazDto& montaz) { montaz.segments = {{0, 20000}, {60000, 100000}}; };
  EXPECT_THAT(tekst("muravel_edit",
                    {{"project", "D"}, {"operations", {{{"action", "cut"}, {"from_word", 2}}}}}),
              AllOf(StartsWith("1. cut words #2–#2\nEdit: 1:00.0 → "), HasSubstr("Saved.")));
  EXPECT_EQ(zapisow, 1);
  // Word 2, at 5 to 6.5 s, splits the run of 0–20 s in two, and 60–100 s is the third segment.
  // That the second still ends at 20000 shows that the other program's cut was kept.
  EXPECT_EQ(zapisane.size(), 3);
  EXPECT_EQ(zapisane[1].r1, 20000);
}

// What they say has to be enough to do it right the next time.
TEST_F(NarzedziaTest, AnUndoTakesBackOneOperation) {
  const auto edytuj = [&](const Json& operacje) {
    return tekst("muravel_edit", {{"project", "D"}, {"operations", operacje}});
  };
  const Json undo = {{"action", "undo"}};
  // The starting edit is no step of the tools, so there is nothing to take back yet.
  EXPECT_THAT(edytuj(undo), StartsWith("1. undo ×1 (nothing was undone: "));
  edytuj({{"action", "cut"}, {"from_word", 5}});
  edytuj({{"action", "cut"}, {"from_word", 12}});
  // That the user has listened, and that other projects were read, changes nothing.
  dysk[projekty[3].id].playhead = 30;
  // Three other projects are read before D and two after it, so D stays among the four that are
  // kept, and its steps with it.
  for (const ProjektInfo& inny : projekty)
    wolaj("muravel_transcript", {{"project", inny.id.tekst}});
  const std::vector<Seg> przed = zapisane;
  // Words 5 and 12 are cut already, so what is new are words 3–4, 6–11 and 13–15. One undo has to
  // bring back all three runs, and leave 5 and 12 cut.
  edytuj({{"action", "cut"}, {"from_word", 3}, {"to_word", 15}});  // three runs of words
  EXPECT_THAT(edytuj(undo), StartsWith("1. undo ×1\n"));
  EXPECT_EQ(zapisane, przed);

  // A restore names just the words that were cut, not the whole passage that was asked for.
  EXPECT_THAT(edytuj({{"action", "restore"}, {"from_word", 0}, {"to_word", 44}}),
              HasSubstr("(brought back words #5–#5, #12–#12, #20–#29, 0:"));
  // Three steps are left: the cuts of words 5 and 12, and the restore. The cut of words 3–15 was
  // undone before and no longer counts.
  EXPECT_THAT(edytuj({{{"action", "undo"}, {"steps", 9}}}), StartsWith("1. undo ×9 (3 undone: "));

  // Who counted this as a step took an earlier one back.
  EXPECT_THAT(
      edytuj({{{"action", "cut"}, {"from_word", 20}}, {{"action", "cut"}, {"from_word", 2}}}),
      AllOf(StartsWith("1. cut words #20–#20 (already cut)\n"),
            HasSubstr("Saved. Undo steps made by this call: 1.")));
  dysk[projekty[3].id].segments = {{0, 30000}};  // the user goes on in a window
  // Unlike the moved playhead above, other segments mean that the last step no longer describes
  // what is saved. To go back now would wipe out the user's edit, so the undo refuses and dysk
  // stays as it is.
  EXPECT_THAT(edytuj(undo), HasSubstr("nothing was undone: somebody else has changed the edit"));
  EXPECT_THAT(dysk[projekty[3].id].segments, ElementsAre(Seg{0, 30000}));
}

// A laugh between words that were cut already stayed in the film; so would have a name that nobody
// had recognised.
TEST_F(NarzedziaTest, NothingStaysOfAPassage) {
  // Its times, 0 to 2000, lie before word 1, which starts at 3 s. Only its place in the list,
  // between the parts that end at 7000 and begin at 7600, tells that it belongs to the passage.
  // Who compared times alone would keep both pauses.
  const Seg pauza{0, 2000, true};
  dysk[projekty[3].id] = {.segments = {{0, 7000}, pauza, pauza, {7600, 40000}, {60000, 100000}},
                          .playhead = 38};
  EXPECT_THAT(tekst("muravel_edit",
                    {{"project", "D"},
                     {"operations", {{{"action", "cut"}, {"from_word", 1}, {"to_word", 6}}}}}),
              StartsWith("1. cut words #1–#6\nEdit: "));
  // Left are the part before word 1 (3 s), the part after word 6 (which ends at 14.5 s, with 0.1 s
  // of tolerance here) and 60–100 s. Both pauses are gone.
  ASSERT_EQ(zapisane.size(), 3);
  EXPECT_LE(zapisane[0].r1, 3000);
  EXPECT_GE(zapisane[1].r0, 14400);
  EXPECT_FALSE(zapisane[1].cisza);
}

TEST_F(NarzedziaTest, TellsWhatElseIsHeard) {
  // These two take the place of the fixture's answers for this test, which know of no further
  // tracks.
  const Podstawa<funkcje::ma_synchro> zsynchronizowany{[](auto) { return true; }};
  const Podstawa<funkcje::sciezki_projektu> sciezki{[](auto) {
    return std::vector<SciezkaInfo>{
        {.trackID = 1, .opis = "Camera", .peakStep = 1, .sampleRate = 1},
        {.trackID = 2, .opis = "Mic", .peakStep = 1, .sampleRate = 1, .doAnalizy = true},
        {.trackID = 3, .opis = "Hall", .peakStep = 1, .sampleRate = 1, .mute = true}};
  }};
  // Track 2 is the one that was analysed and track 3 is muted, so only track 1 is both heard and
  // unknown to the cut.
  EXPECT_THAT(tekst("muravel_transcript", {{"project", "D"}}),
              HasSubstr("\nAlso heard, though the cut was not made by it: track 1 (Camera). "));
}

TEST_F(NarzedziaTest, TakesWhatClientsMean) {
  // A single operation may come without its list, and object or list may come as JSON in a text.
  // Times may be m:ss or h:mm:ss. A decimal comma is refused rather than guessed at. The cases run
  // one after the other on the same project; the restore of 41–45 s finds something because the
  // starting edit cuts 40–60 s.
  const std::pair<Json, const char*> operacje[] = {
      {{{"action", "cut"}, {"from_word", 2}}, "1. cut words #2–#2\n"},
      {R"({"action": "cut", "start": "0:10", "end": "0:12.5"})", "1. cut 0:10.0–0:12.5"},
      {R"([{"action": "restore", "start": "0:00:41", "end": "0:45"}])",
       "1. restore 0:41.0–0:45.0 (b"},
      {"cut it", "ERROR Give operations, for example [{"},
      {{{"action", "cut"}, {"start", "75,2"}, {"end", "80"}},
       "ERROR Operation 1: start and end are seconds (75.2) or times as"},
  };
  for (const auto& [co, raport] : operacje)
    EXPECT_THAT(tekst("muravel_edit", {{"project", "D"}, {"operations", co}}), StartsWith(raport));

  // Only the ending of a media file is taken off, in capitals too, along with the folder. What
  // follows the dot in "Dr. Smith" or "talk.v1" is part of the name and has to stay.
  const std::pair<std::filesystem::path, const char*> nazwy[] = {
      {"Interview with Dr. Smith", "Interview with Dr. Smith"},
      {"a/talk.v1.MOV", "talk.v1"},
      {"talk.wav", "talk"}};
  for (const auto& [podana, nazwa] : nazwy) EXPECT_EQ(nazwaBezMedialnego(podana), nazwa);

  // The system saw only what stands before it, and the search for a free name never ended.
  EXPECT_THAT(tekst("muravel_export", {{"project", "D"},
                                       {"format", "wav"},
                                       {"output_dir", katalog.sciezka().string()},
                                       {"file_name", std::string("a\0b", 3)}}),
              StartsWith("ERROR A text holds a NUL"));
  zapisz(katalog / "talk.mp4", "");
  // A folder can't be cut, but the error names the recording found in it, so the client can call
  // again with the right path.
  EXPECT_THAT(tekst("muravel_cut", {{"path", katalog.sciezka().string()}}),
              AllOf(HasSubstr(" is a folder. "), HasSubstr("/talk.mp4")));
}

TEST_F(NarzedziaTest, ExportsWaitForEachOtherAndReplaceNothing) {
  std::vector<std::string> pliki;
  std::atomic<bool> dalej = false;
  // Holds the export until dalej is set, so the test can look at the queue while one job is surely
  // running. The file is really written, because only then is its name taken for the next export.
  const Podstawa<funkcje::eksport> eksport([&](auto, auto, OpcjeEksportu opcje) {
    while (!dalej) std::this_thread::sleep_for(1ms);
    const std::string plik = opcje.plik_docelowy.string();
    zapisz(plik, "");
    pliki.push_back(plik);
    return WynikEksportu{.plik = plik, .pliki = {plik}, .podsumowanie = "{0}", .argumenty = {""}};
  });
  // All orders ask for the same folder and name. The ending .mov gives way to that of the format.
  // With wait_seconds at 0 the reply comes at once, while the job is still held.
  const auto zlecenie = [&](const char* projekt, const char* format) {
    return Json{{"project", projekt},
                {"format", format},
                {"output_dir", (katalog / "out").string()},
                {"file_name", "talk.v1.mov"},
                {"wait_seconds", 0}};
  };
  EXPECT_THAT(tekst("muravel_export", zlecenie("D", "WAV")),
              HasSubstr(" is running: 0% · exporting · 0:00.0 so far. Call muravel_wait with"));
  // A second export of the same project is refused, even in another format, while that of another
  // project is queued behind the first.
  EXPECT_THAT(tekst("muravel_export", zlecenie("D", "m4a")),
              StartsWith("ERROR This project is already exporting: job export-"));
  const std::string drugi = tekst("muravel_export", zlecenie("E", "wav"));
  EXPECT_THAT(drugi, HasSubstr(" is queued: 0% · queued (1 ahead) · "));
  dalej = true;
  // The reply has four characters before the id, and an export's id is 15 long: "export-" and
  // eight more. The wait returns when the job is done, which is after the first one, so pliki
  // holds both by then.
  EXPECT_THAT(tekst("muravel_wait", {{"job_id", drugi.substr(4, 15)}}),
              AllOf(StartsWith("Exported in 0:0"), HasSubstr("talk.v1 2.wav")));
  EXPECT_THAT(pliki, ElementsAre((katalog / "out/talk.v1.wav").string(),
                                 (katalog / "out/talk.v1 2.wav").string()));

  // The reason given is the one that the core has for "h264", the kind that the word mp4 stands
  // for.
  EXPECT_EQ(tekst("muravel_export", zlecenie("D", "mp4")),
            "ERROR Cannot export mp4: This recording has no video. Export audio or XML.");
  EXPECT_EQ(tekst("muravel_export", zlecenie("D", "avi")),
            "ERROR format must be mp4, mov, wav, m4a, fcpxml or xml.");
  EXPECT_THAT(tekst("muravel_wait", {{"job_id", "cut-1"}}),
              StartsWith("ERROR Unknown job_id. Jobs: export-"));
}

TEST_F(NarzedziaTest, EveryFormatReachesTheCore) {
  // Replaces the fixture's answer, by which a recording without video can't become mp4. Here
  // nothing is ruled out.
  const Podstawa<funkcje::niedostepne_eksporty> wszystkie{
      [](auto) { return std::vector<NiedostepnyEksport>(); }};
  const Podstawa<funkcje::ma_synchro> zsynchronizowany{[](auto) { return true; }};
  const Podstawa<funkcje::sciezki_projektu> sciezki{[](auto) {
    return std::vector<SciezkaInfo>{
        {.trackID = 1, .sciezka = "/a.wav", .peakStep = 1, .sampleRate = 1, .gain = 0.5f}};
  }};
  OpcjeEksportu opcje;
  // Keeps the options of the last export and writes no file. So "Dr. Smith.mov" is free each time,
  // and no " 2" gets into the names compared below.
  const Podstawa<funkcje::eksport> eksport([&](auto, auto, OpcjeEksportu podane) {
    opcje = podane;
    const std::string plik = opcje.plik_docelowy.string();
    return WynikEksportu{.plik = plik, .pliki = {plik}, .podsumowanie = ""};
  });
  std::set<std::string> formaty, odmiany;
  // Each row has the format and variant asked for, then the kind and file name that have to reach
  // the core. mov without a variant, or with an unknown one, becomes prores-hq. A variant given
  // for wav changes nothing. premiere and fcp7 are other words for xml.
  for (const auto& [format, odmiana, rodzaj, plik] :
       {std::tuple{"mp4", "", "h264", "Dr. Smith.mp4"},
        {"mov", "", "prores-hq", "Dr. Smith.mov"},
        {"MOV", "LT", "prores-lt", "Dr. Smith.mov"},
        {"mov", "proxy", "prores-proxy", "Dr. Smith.mov"},
        {"mov", "standard", "prores-standard", "Dr. Smith.mov"},
        {"mov", "hq", "prores-hq", "Dr. Smith.mov"},
        {"mov", "xq4444", "prores-4444", "Dr. Smith.mov"},
        {"mov", "other", "prores-hq", "Dr. Smith.mov"},
        {"wav", "lt", "wav", "Dr. Smith.wav"},
        {"m4a", "", "m4a", "Dr. Smith.m4a"},
        {"fcpxml", "", "fcpxml", "Dr. Smith.fcpxml"},
        {"xml", "", "fcp7", "Dr. Smith.xml"},
        {"premiere", "", "fcp7", "Dr. Smith.xml"},
        {"fcp7", "", "fcp7", "Dr. Smith.xml"}}) {
    Json zlecenie{{"project", "D"},
                  {"format", format},
                  {"output_dir", (katalog / "out").string()},
                  {"file_name", "Dr. Smith"}};
    // An empty variant is left out of the call altogether, which is how the default is tried.
    if (*odmiana) zlecenie["prores"] = odmiana;
    EXPECT_THAT(tekst("muravel_export", zlecenie), StartsWith("Exported in")) << format;
    EXPECT_EQ(opcje.rodzaj, rodzaj) << format << " " << odmiana;
    EXPECT_EQ(opcje.plik_docelowy, katalog / "out" / plik);
    EXPECT_FALSE(opcje.osobno || opcje.korekty_obok);
    // The track's volume has to go along with its path, or the export would sound different from
    // the edit.
    EXPECT_THAT(opcje.zrodla, ElementsAre(ZrodloMiksu{"/a.wav", 0.5f}));
    formaty.insert(format), odmiany.insert(odmiana);
  }
  // Whatever assistants are offered was tried here, and is a format.
  std::string lista;
  // The callback keeps only the last line sent, so each answer has to be read, or copied out,
  // before the next request.
  Protokol protokol{[&](const std::string& linia) { lista = linia; }, narzedzia};
  protokol.przyjmij(R"({"id":1,"method":"tools/list"})");
  // The export tool is found by its place in the list. If a tool is added before it, this number
  // has to change.
  const Json narzedzie = Json::parse(lista)["result"]["tools"][6];
  const Json wlasciwosci = narzedzie["inputSchema"]["properties"];
  for (const std::string nazwa : wlasciwosci["format"]["enum"])
    EXPECT_TRUE(formaty.contains(nazwa));
  for (const std::string nazwa : wlasciwosci["prores"]["enum"])
    EXPECT_TRUE(odmiany.contains(nazwa));
  // The other direction: each format in the core's table that has a word for assistants has to be
  // offered, and exactly once. Empty names are passed over.
  for (const FormatEksportu& format : formaty_eksportu) {
    const auto ma = [&](const char* ktore, std::string_view nazwa) {
      return nazwa.empty() || std::ranges::count(wlasciwosci[ktore]["enum"], Json(nazwa)) == 1;
    };
    EXPECT_TRUE(ma("format", format.dla_asystenta) && ma("prores", format.odmiana))
        << format.rodzaj;
  }
  // And every sentence that lists them lists them all.
  protokol.przyjmij(R"({"id":2,"method":"initialize"})");
  const std::string status = tekst("muravel_status", Json::object());
  // The word borders matter: without them "xml" would be found inside "fcpxml", and a sentence
  // that forgot it would pass.
  for (const std::string& zdanie : {narzedzie["description"].get<std::string>(),
                                    Json::parse(lista)["result"]["instructions"].get<std::string>(),
                                    status.substr(status.find("Out: ")),
                                    tekst("muravel_export", {{"project", "D"}, {"format", "avi"}})})
    for (const FormatEksportu& format : formaty_eksportu)
      EXPECT_THAT(zdanie, testing::ContainsRegex(fmt::format("\\b{}\\b", format.dla_asystenta)));
}

TEST_F(NarzedziaTest, CutsOneRecordingAfterTheOther) {
  std::atomic<bool> dalej = false;
  std::vector<OpcjeAnalizy> zlecone;
  // Reports 40% and then waits for dalej, so the first job stays at a known point. Each analysis
  // ends with the project "Lekcja", whichever file was given, which is why that name is expected
  // below.
  const Podstawa<funkcje::analizuj> analiza([&](auto, auto, auto opcje, Strumien<Postep> strumien) {
    zlecone.push_back(opcje);
    strumien.dodaj({"transkrypcja", 0.4});
    while (!dalej) std::this_thread::sleep_for(1ms);
    strumien.dodaj({"gotowe", 1, projekty[2]});
  });
  // Only two.wav has more than one track, so only there does the choice have to be made by the
  // user.
  const Podstawa<funkcje::sonda> sondy([](std::filesystem::path plik) {
    Sonda wynik{.trwanie = 100, .sciezkiAudio = {{.indeks = 1, .opis = "Camera"}}};
    if (plik.stem() == "two") wynik.sciezkiAudio.push_back({.indeks = 3, .opis = "Mic"});
    return wynik;
  });
  const std::string jeden = katalog / "one.wav", dwa = katalog / "two.wav";
  for (const std::string& plik : {jeden, dwa}) zapisz(plik, "");

  EXPECT_EQ(tekst("muravel_cut", Json::object()), "ERROR Give path (or paths).");
  // A plain path and both forms of a file URL mean the same file, with %20 read as a space.
  for (const char* nie_ma :
       {"/no talk.wav", "file:///no%20talk.wav", "file://localhost/no talk.wav"})
    EXPECT_EQ(tekst("muravel_cut", {{"path", nie_ma}}), "ERROR File not found: /no talk.wav");
  EXPECT_EQ(tekst("muravel_cut", {{"path", jeden}, {"mode", "fast"}}),
            "ERROR mode must be cleanup or digest.");
  // None of the refused calls may leave a job behind.
  EXPECT_THAT(tekst("muravel_status", Json::object()), HasSubstr("\nJobs: none running.\n"));

  // Waits for at most a second and then reports how far the job is. As the analysis is held, the
  // three calls after it have to queue.
  auto pierwsze =
      zacznij("muravel_cut", {{"path", jeden}, {"mode", "Digest"}, {"wait_seconds", 1}});
  const std::string drugie = tekst("muravel_cut", {{"path", dwa}, {"wait_seconds", 0}});
  EXPECT_THAT(drugie, HasSubstr(" is queued: 0% · queued (1 ahead) · "));
  auto trzecie = zacznij("muravel_cut", {{"path", dwa}, {"audio_tracks", "3, 1"}});
  auto czwarte = zacznij("muravel_cut", {{"path", dwa}, {"audio_tracks", 7}});
  EXPECT_THAT(poczekaj(std::move(pierwsze)).tekst,
              HasSubstr(" is running: 40% · transcribing · 0:01."));
  dalej = true;

  const std::string pytanie =
      "This file has 2 audio tracks. Ask the user which one(s) to cut by (usually the main "
      "microphone, not the camera mic), then call muravel_cut again with audio_tracks.\n"
      "  track 1: Camera\n  track 3: Mic\n";
  // The id of a cut is 12 characters long, "cut-" and eight more. This job ends with a question
  // instead of a project, because no track was chosen for a file with two.
  EXPECT_EQ(tekst("muravel_wait", {{"job_id", drugie.substr(4, 12)}}), pytanie);
  EXPECT_THAT(poczekaj(std::move(trzecie)).tekst,
              AllOf(StartsWith("Cut ready in 0:0"), HasSubstr("\nProject \"Lekcja\" · id ")));
  EXPECT_EQ(poczekaj(std::move(czwarte)).tekst, "Unknown audio track id(s): 7.\n" + pytanie);
  // Only one.wav and the call with valid tracks got as far as the analysis. The job that asked and
  // the one with track 7 ended before it.
  ASSERT_EQ(zlecone.size(), 2);
  // The mode is called "Digest" towards clients and "freeroam" towards the core. The tracks came
  // as the text "3, 1" and arrive as numbers in rising order.
  EXPECT_EQ(zlecone[0].tryb, "freeroam");
  EXPECT_THAT(zlecone[1].wybraneSciezki, ElementsAre(1, 3));
}

}  // namespace
}  // namespace muravel::interfejs
