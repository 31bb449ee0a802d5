/*
 * Checks the camera list, the stored camera plan and the operations on a plan, through the
 * library's client calls. The list is read from a project's synchronised recordings, so those
 * tests write a project description with real and missing files before they ask for it. The plan
 * lives inside the saved edit, so an edit must exist before a plan can be stored. Plan operations
 * take and return plain lists of shots and need no project.
 */
#include <gmock/gmock.h>

#include "katalog_probny.h"
#include "muravel-core/media/polecenia.h"
#include "muravel-ffi/klient.h"
#include "muravel-ffi/probny_projekt.h"
#include "tekst_bledu.h"

namespace muravel {
namespace {

// The false flag matters: without an edit the answer has true there, so a plan that wasn't read
// back couldn't pass for this one.
const PlanKamer plan{.kamery = {{0, 1}, {3, 0}}, .kameraSzeroka = 1, .zaMowca = false};

TEST(Kamery, TheMainRecordingFirstThenWhatHasAPictureAndAPlace) {
  const KatalogProbny katalog;
  const std::string sinus = "-f lavfi -i sine=d=1 ";
  ffmpeg(sinus, katalog / "dyktafon.wav");
  ffmpeg(sinus + "-f lavfi -i testsrc2=s=64x48:d=1", katalog / "a.mkv");
  for (const char* nazwa : {"b.mkv", "c.mkv"})
    std::filesystem::copy_file(katalog / "a.mkv", katalog / nazwa);
  // An entry without an offset gets no scale either, so the two are present or absent together.
  const auto plik = [&](const char* nazwa, std::optional<double> off, bool obraz = false) {
    const std::optional<double> s = off ? std::optional(1.5) : std::nullopt;
    return PlikSynchro{
        .nazwa = nazwa, .sciezka = katalog / nazwa, .off = off, .s = s, .obraz = obraz};
  };

  const std::string id = probny_projekt();
  Projekt projekt = znajdz_projekt(katalog_projektow(), id);
  // Out fall the sound-only recorder, the missing .wav and b.mkv, which has no offset. The missing
  // .mkv stays, and c.mkv comes first because it is marked with obraz, though it is last here.
  projekt.synchro = {plik("dyktafon.wav", 1), plik("nie ma.wav", 1), plik("nie ma.mkv", 3),
                     plik("a.mkv", 2),        plik("b.mkv", {}),     plik("c.mkv", 0, true)};
  zapisz_opis(katalog_projektow(), projekt);

  const auto kamery = zawolaj<funkcje::kamery_projektu>(IdProjektu{id});
  ASSERT_EQ(kamery.size(), 3u);
  EXPECT_NEAR(kamery[0].trwanie, 1, 0.1);
  // The sound track's number follows the place in synchro, not the camera's number: c.mkv is entry
  // 5 and gives 1005, a.mkv below is entry 3 and gives 1003.
  EXPECT_EQ(kamery[0], (KameraInfo{.numer = 0,
                                   .nazwa = "c.mkv",
                                   .sciezka = katalog / "c.mkv",
                                   .off = 0,
                                   .s = 1.5,
                                   .sciezkaDzwieku = 1005,
                                   .trwanie = kamery[0].trwanie}));
  EXPECT_EQ(kamery[1].nazwa, "nie ma.mkv");  // the others keep their numbers
  EXPECT_EQ(kamery[1].sciezka, "");
  EXPECT_EQ(kamery[2].nazwa, "a.mkv");
  EXPECT_EQ(kamery[2].numer, 2u);
  EXPECT_EQ(kamery[2].sciezkaDzwieku, 1003);

  // A project without synchronised recordings gives an empty list, not an error.
  EXPECT_THAT(zawolaj<funkcje::kamery_projektu>(IdProjektu{probny_projekt()}), testing::IsEmpty());
}

// The editor's players count from the beginning of the file: the picture was late.
TEST(Kamery, AFileBeginsBeforeItsSound) {
  const KatalogProbny katalog;
  ffmpeg("-f lavfi -i testsrc2=s=64x48:d=2 -itsoffset 0.5 -f lavfi -i sine=d=1.5 -c:a pcm_s16le",
         katalog / "a.mov");
  const std::string id = probny_projekt();
  Projekt projekt = znajdz_projekt(katalog_projektow(), id);
  projekt.synchro = {
      {.nazwa = "a", .sciezka = katalog / "a.mov", .off = 7, .s = 1.1, .obraz = true}};
  zapisz_opis(katalog_projektow(), projekt);
  // The sound starts 0.5 s into the file, and file time is scaled by s, so the file itself begins
  // at 7 - 0.55 = 6.45.
  EXPECT_NEAR(zawolaj<funkcje::kamery_projektu>(IdProjektu{id}).at(0).off, 7 - 0.5 * 1.1, 1e-3);
}

TEST(Kamery, ThePlanIsPartOfTheEdit) {
  const std::string id = probny_projekt();
  const auto zapisz = [&] { zawolaj<funkcje::zapisz_plan_kamer>(IdProjektu{id}, plan); };
  std::filesystem::remove(katalog_projektow() / id / "montaz.json");
  // Reading without an edit gives a default plan, while writing is refused: there would be nothing
  // to keep the plan in.
  EXPECT_EQ(zawolaj<funkcje::plan_kamer>(IdProjektu{id}), PlanKamer{.zaMowca = true});
  EXPECT_EQ(tekst_bledu(zapisz), "brak montażu");

  zapisz_montaz_json(katalog_projektow(), id, {.playhead = 2});
  zapisz();
  EXPECT_EQ(zawolaj<funkcje::plan_kamer>(IdProjektu{id}), plan);
  // Storing the plan must leave the rest of the edit as it was.
  EXPECT_EQ(wczytaj_montaz(katalog_projektow(), id)->playhead, 2);
  EXPECT_EQ(tekst_bledu([] { zawolaj<funkcje::plan_kamer>(IdProjektu{"x"}); }),
            "nie ma projektu x");
}

TEST(Kamery, APlanIsChangedWithoutAProject) {
  const std::vector<Ujecie> ujecia{{0, 0}, {3, 1}};
  // Setting 1 to 2 to camera 1 splits the first shot; at 2 its camera 0 has to come back, hence
  // the extra {2, 0}.
  EXPECT_EQ(zawolaj<funkcje::plan_ustaw>(ujecia, Zasieg{1, 2}, 1),
            (std::vector<Ujecie>{{0, 0}, {1, 1}, {2, 0}, {3, 1}}));
  // Replacing at 1.0 changes the whole shot that runs there, from 0 on. Switching at 1.0 cuts
  // there instead, and holds until the next shot at 3.
  EXPECT_EQ(zawolaj<funkcje::plan_podmien>(ujecia, 1.0, 2), (std::vector<Ujecie>{{0, 2}, {3, 1}}));
  EXPECT_EQ(zawolaj<funkcje::plan_przelacz>(ujecia, 1.0, 2),
            (std::vector<Ujecie>{{0, 0}, {1, 2}, {3, 1}}));
  // With camera 0 off, only camera 1 is left of two. Both shots then show it and are joined into
  // one from 0.
  EXPECT_EQ(zawolaj<funkcje::plan_widoczny>(
                ujecia, WidoczneKamery{.liczba_kamer = 2, .kameryWylaczone = {0}}),
            (std::vector<Ujecie>{{0, 1}}));
}

}  // namespace
}  // namespace muravel
