/*
 * Plays short edits of test projects through the client calls and judges the engine by what it
 * left in sluchane.wav. The commands share one engine and don't name it: opening sets it up,
 * playing runs it to the end, and after closing its recording is read. The fixture turns that
 * recording into a list of levels, which the tests compare with sums of the tracks' own levels.
 */
#include <gmock/gmock.h>

#include <thread>

#include "doczekaj.h"
#include "media/robocze.h"
#include "muravel-ffi/klient.h"
#include "muravel-ffi/nagrania_projektu.h"
#include "muravel-ffi/probny_projekt.h"
#include "tekst_bledu.h"

namespace muravel {
namespace {

class SilnikOdsluchu : public NagraniaProjektu {
 protected:
  // A test may end with its engine open; closed here, it isn't met by the next test.
  ~SilnikOdsluchu() override { zawolaj<funkcje::silnik_zamknij>(); }

  // The edit keeps 60 ms and 40 ms of the source with one junction between them. slychac() relies
  // on their sum, 0.1 s or 4800 frames.
  static SilnikDto otworz(const std::string& id, const std::vector<SciezkaSilnika>& sciezki = {}) {
    return zawolaj<funkcje::silnik_otworz>(IdProjektu{id}, std::vector<Seg>{{0, 60}, {5000, 5040}},
                                           sciezki);
  }
  // The levels that a listener hears one after another, from the start to the end of the edit.
  std::vector<float> slychac() {
    zawolaj<funkcje::silnik_graj>(0.0);
    EXPECT_TRUE(doczekaj([] { return zawolaj<funkcje::silnik_pozycja>().zakonczone; }));
    EXPECT_NEAR(zawolaj<funkcje::silnik_pozycja>().pozycja, 0.1, 1e-9);
    zawolaj<funkcje::silnik_zamknij>();
    CzytnikWav nagranie("sluchane.wav");
    std::vector<float> poziomy = nagranie.czytaj(0, nagranie.ramek())[1];
    // Exact zeros count as the silence around the sound, so the level that a test expects must not
    // be zero.
    std::erase(poziomy, 0.0F);
    EXPECT_NEAR(double(poziomy.size()), 0.1 * 48000, 480);
    poziomy.erase(poziomy.begin(), poziomy.begin() + 1000);  // it grows out of silence
    poziomy.resize(poziomy.size() - 1000);
    for (float& x : poziomy) x = std::round(x * 1000) / 1000;
    // Only neighbours merge: 0.25, 0.25, 0.3, 0.25 becomes 0.25, 0.3, 0.25. The front is thus the
    // level before the crossfade and the back the one after it.
    poziomy.erase(std::ranges::unique(poziomy).begin(), poziomy.end());
    return poziomy;
  }
};

TEST_F(SilnikOdsluchu, WithoutAnEngineCommandsDoNothing) {
  zawolaj<funkcje::silnik_graj>(1.0);
  zawolaj<funkcje::silnik_montaz>(std::vector<Seg>{{0, 10}}, std::optional<double>(1));
  zawolaj<funkcje::silnik_glosnosci>(std::vector<float>{1});
  EXPECT_EQ(zawolaj<funkcje::silnik_pozycja>(), PozycjaSilnika{});
  EXPECT_EQ(zawolaj<funkcje::silnik_niedobor>(), 0u);
  EXPECT_FALSE(zawolaj<funkcje::silnik_otwarty>(IdProjektu{""}));
}

// Without a sound card the same files are heard through another player.
TEST_F(SilnikOdsluchu, WorkFilesStayUntilItIsClosedAlsoWhenItCouldntBeOpened) {
  const std::filesystem::path roboczy = katalog_roboczy() / "niczyje-0123456789abcdef-1.wav";
  zapisz(roboczy, "x");
  // An opening that fails still holds the work files: posprzataj spares them until silnik_zamknij
  // is called.
  EXPECT_THROW(otworz(probny_projekt("nie ma.wav")), std::exception);
  zawolaj<funkcje::posprzataj>();
  EXPECT_TRUE(std::filesystem::exists(roboczy));
  zawolaj<funkcje::silnik_zamknij>();
  zawolaj<funkcje::posprzataj>();
  EXPECT_FALSE(std::filesystem::exists(roboczy));
}

TEST_F(SilnikOdsluchu, EveryKindOfProjectIsHeard) {
  const auto projekt = [](const std::string& zrodlo) { return probny_projekt(zrodlo); };
  // The files named dwie have tracks of 0.25 and 0.5, which add up to 0.75. In the last case 0.25
  // * 0.5 + 0.5 * 1 gives 0.625: the track at 2000 Hz is counted in the description but not heard,
  // and neither is the source's own 0.125.
  const struct {
    std::string id;
    std::vector<SciezkaSilnika> sciezki;
    std::string opis;
    float poziom;
  } przypadki[] = {
      {projekt(wav("c.wav", 0.125)), {}, "PCM źródła", 0.125},
      {projekt(film("jedna.mov", "-map 0 -c copy")), {}, "ffmpeg ze źródła", 0.25},
      {projekt(film("jedna.flac", "-map 0")), {}, "wypakowany PCM", 0.25},
      {projekt(film("dwie.mov")), {}, "ffmpeg, 2 ścieżek z jednego otwarcia", 0.75},
      {projekt(film("dwie.avi")), {}, "mikser 2 wypakowanych ścieżek", 0.75},
      {projekt(wav("c.wav", 0.125)),
       {{wav("a.wav", 0.25), 0.5}, {wav("b.wav", 0.5), 1}, {wav("inna.wav", 0.5, 2000), 1}},
       "mikser 3 ścieżek",
       0.625},
  };
  for (const auto& [id, sciezki, opis, poziom] : przypadki) {
    SCOPED_TRACE(opis);
    EXPECT_EQ(otworz(id, sciezki), (SilnikDto{opis, 48000, 2}));
    EXPECT_TRUE(zawolaj<funkcje::silnik_otwarty>(IdProjektu{id}));
    EXPECT_FALSE(zawolaj<funkcje::silnik_otwarty>(IdProjektu{id + "0"}));
    // The crossfade between equal levels is louder in its middle.
    const std::vector<float> poziomy = slychac();
    EXPECT_EQ(std::tuple(poziomy.front(), poziomy.back()), std::tuple(poziom, poziom));
  }
}

TEST_F(SilnikOdsluchu, TheEditDecidesWhichTracksAreHeard) {
  const std::string id = probny_projekt(film("dwie.mov"));
  const auto slychac_z = [&](const std::vector<SciezkaMontazu>& sciezki) {
    // Opening takes the tracks from the saved edit, so saving comes first. Muting the track of
    // 0.25 leaves 0.5; halving the one of 0.5 gives 0.25 + 0.25, as a track that isn't named keeps
    // its level.
    zawolaj<funkcje::zapisz_montaz>(IdProjektu{id}, MontazDto{.sciezki = sciezki});
    otworz(id);
    return slychac().front();
  };
  EXPECT_EQ(slychac_z({{.trackID = 0, .gain = 1, .mute = true}}), 0.5F);
  EXPECT_EQ(slychac_z({{.trackID = 0, .gain = 2, .mute = true, .solo = true}, {.trackID = 1}}),
            0.5F);
  EXPECT_EQ(slychac_z({{.trackID = 1, .gain = 0.5}}), 0.5F);
}

TEST_F(SilnikOdsluchu, VolumesChangeWhileItIsOpen) {
  for (const char* nazwa : {"dwie.mov", "dwie.avi"}) {
    otworz(probny_projekt(film(nazwa)));
    // 0.25 * 0 + 0.5 * 0.5 gives 0.25, both for the file that ffmpeg mixes and for the one that
    // goes through the mixer.
    zawolaj<funkcje::silnik_glosnosci>(std::vector<float>{0, 0.5});
    EXPECT_EQ(slychac().front(), 0.25F) << nazwa;
  }
}

TEST_F(SilnikOdsluchu, AFailedOpeningLeavesNoEngine) {
  const std::string dobry = probny_projekt(wav("a.wav", 0.25));
  const std::string inny = probny_projekt(wav("inny.wav", 0.25, 2000));
  otworz(dobry);
  // The failed opening also ends the engine that was open before it; there is no return to the
  // earlier project.
  EXPECT_EQ(tekst_bledu([&] { otworz(inny); }), "tempo dźwięku 2000 Hz, analiza 1000 Hz");
  EXPECT_FALSE(zawolaj<funkcje::silnik_otwarty>(IdProjektu{dobry}));
  EXPECT_EQ(tekst_bledu([&] { otworz("zadny"); }), "nie ma projektu zadny");
}

}  // namespace
}  // namespace muravel
