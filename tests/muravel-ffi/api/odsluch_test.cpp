/*
 * Tests the files made for listening: mixes, edit lists with their crossfades, joined tracks and
 * unpacked sound. They lie in the shared work folder under names that begin with the project's id,
 * and a new mix or crossfade file replaces the project's last one. The sources are constant
 * signals, so a single sample tells which tracks went in and how loud. Joined tracks are kept as
 * long as they are newer than their sources and made of the same ones.
 */
#include <gmock/gmock.h>

#include "media/robocze.h"
#include "muravel-ffi/klient.h"
#include "muravel-ffi/nagrania_projektu.h"
#include "muravel-ffi/probny_projekt.h"
#include "tekst_bledu.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

// The order of a directory listing isn't fixed, so callers expect a single name or count them.
std::vector<std::string> robocze(const std::string& poczatek) {
  std::vector<std::string> nazwy;
  for (const auto& wpis : fs::directory_iterator(katalog_roboczy()))
    if (wpis.path().filename().native().starts_with(poczatek)) nazwy.push_back(wpis.path());
  return nazwy;
}

using PlikiDoSluchania = NagraniaProjektu;

TEST_F(PlikiDoSluchania, ANewOneTakesThePlaceOfTheProjectsLast) {
  const IdProjektu a{probny_projekt()}, b{probny_projekt()};
  const std::vector<ZrodloMiksu> zrodla{{wav("a.wav", 0.25), 1}, {wav("b.wav", 0.5), 0.5}};
  const auto miks = [&](const IdProjektu& id) {
    return zawolaj<funkcje::miks_odsluchu>(id, zrodla);
  };
  // Made before both mixes of a, so it shows that clearing up after one project spares the other.
  const std::string drugi = miks(b);
  miks(a);
  const std::string trzeci = miks(a);
  EXPECT_THAT(robocze(a.tekst), ElementsAre(trzeci));
  EXPECT_THAT(robocze(b.tekst), ElementsAre(drugi));
  // 0.25 * 1 + 0.5 * 0.5 = 0.5: each source is multiplied by its gain, then they are added.
  EXPECT_EQ(CzytnikWav(trzeci).czytaj(5, 1)[0][0], 0.5);

  const std::vector<Seg> segmenty{{1000, 4000}, {6000, 9000}};
  const fs::path dzwiek = katalog_ / "a.wav";
  zawolaj<funkcje::edl_odsluchu>(a, dzwiek, segmenty);
  // Asked twice, so that the first crossfade file is there to be replaced.
  const std::string edl = zawolaj<funkcje::edl_odsluchu>(a, dzwiek, segmenty);
  const auto sklejki = robocze(a.tekst + "-przenikania-");
  ASSERT_THAT(sklejki, testing::SizeIs(1));
  // The length stands before the name, so a comma in the path can't end it early. It counts bytes,
  // as size() does.
  const std::string plik = fmt::format("%{}%{}", sklejki[0].size(), sklejki[0]);
  // Both segments are 3 s long. They refer to the joined file, where they lie at 0 and 3, and not
  // to the recording.
  EXPECT_EQ(edl, fmt::format("{0},0,3\n{0},3,3\n", plik));

  EXPECT_EQ(tekst_bledu([&] { zawolaj<funkcje::miks_odsluchu>(a, std::vector<ZrodloMiksu>{}); }),
            "nic do zmiksowania");
  // An id becomes part of a file's name: it must be one.
  EXPECT_EQ(tekst_bledu([&] { miks({"../" + a.tekst}); }), "nie ma projektu ../" + a.tekst);
}

TEST_F(PlikiDoSluchania, TheTracksOfARecordingComeWithTheirSettings) {
  const std::string id = probny_projekt(film("dwie.mkv"));
  zawolaj<funkcje::zapisz_montaz>(
      IdProjektu{id}, MontazDto{.sciezki = {{.trackID = 1, .gain = 0.5, .mute = true}}});
  const auto sciezki = zawolaj<funkcje::sciezki_projektu>(IdProjektu{id});
  ASSERT_EQ(sciezki.size(), 2u);
  // Only track 1 has saved settings; the other one gets full gain and isn't muted.
  EXPECT_EQ(std::tuple(sciezki[0].trackID, sciezki[0].gain, sciezki[0].mute),
            std::tuple(0, 1.0f, false));
  EXPECT_EQ(std::tuple(sciezki[1].trackID, sciezki[1].gain, sciezki[1].mute),
            std::tuple(1, 0.5f, true));
  // 2000 peaks of 5 samples cover 10'000 samples, which is ten seconds at 1000 a second.
  EXPECT_EQ(std::tuple(sciezki[1].peakStep, sciezki[1].sampleRate, sciezki[1].hi.size()),
            std::tuple(5u, 1000u, 2000u));
  // The track's samples are 0.5, and 63 is about half of 127. Its gain of 0.5 isn't included, or
  // the peak would be half as high.
  EXPECT_EQ(sciezki[1].hi[0], 63);

  const std::vector<std::string> pliki{sciezki[0].sciezka, sciezki[1].sciezka};
  const std::string razem = zawolaj<funkcje::plik_sciezek_odsluchu>(IdProjektu{id}, pliki);
  // Two stereo tracks become four channels, in the order of the given paths.
  EXPECT_THAT(CzytnikWav(razem).czytaj(5, 1), ElementsAre(ElementsAre(0.25), ElementsAre(0.25),
                                                          ElementsAre(0.5), ElementsAre(0.5)));
  const auto zapisano = fs::last_write_time(razem);
  zawolaj<funkcje::plik_sciezek_odsluchu>(IdProjektu{id}, pliki);
  EXPECT_EQ(fs::last_write_time(razem), zapisano);
  // One source is now a second newer than the joined file, so the next call has to make it again.
  fs::last_write_time(pliki[1], zapisano + std::chrono::seconds(1));
  zawolaj<funkcje::plik_sciezek_odsluchu>(IdProjektu{id}, pliki);
  EXPECT_NE(fs::last_write_time(razem), zapisano);
  // Older tracks that weren't among them.
  const std::string inne = zawolaj<funkcje::plik_sciezek_odsluchu>(
      IdProjektu{id}, std::vector<std::string>{sciezki[0].sciezka, sciezki[0].sciezka});
  // The fourth channel now comes from the first track. Comparing times alone would have returned
  // the file with 0.5 there.
  EXPECT_EQ(CzytnikWav(inne).czytaj(5, 1)[3][0], 0.25);

  EXPECT_THAT(zawolaj<funkcje::sciezki_projektu>(IdProjektu{probny_projekt(wav("a.wav", 0))}),
              IsEmpty());
}

TEST_F(PlikiDoSluchania, AWavFileIsPlayedAsItIs) {
  const std::string plik = wav("a.wav", 0.25);
  const auto dzwiek = [](const fs::path& zrodlo) {
    return zawolaj<funkcje::plik_audio_odsluchu>(IdProjektu{probny_projekt(zrodlo)});
  };
  // A WAV file is returned by its own path. Other formats are unpacked into the work folder, here
  // with the first track's 0.25.
  EXPECT_EQ(dzwiek(plik), plik);
  const std::string rozpakowany = dzwiek(film("dwie.mkv")).value();
  EXPECT_THAT(rozpakowany, StartsWith(katalog_roboczy().string()));
  EXPECT_EQ(CzytnikWav(rozpakowany).czytaj(5, 1)[0][0], 0.25);

  // Tracks are counted from 0, so this is the second one, with 0.5.
  const std::string podglad = zawolaj<funkcje::podglad_sciezki>(katalog_ / "dwie.mkv", 1u);
  EXPECT_EQ(CzytnikWav(podglad).ramek(), 5000);
  EXPECT_EQ(CzytnikWav(podglad).czytaj(5, 1)[0][0], 0.5);
}

}  // namespace
}  // namespace muravel
