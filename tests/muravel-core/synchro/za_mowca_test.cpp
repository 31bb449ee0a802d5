#include "synchro/za_mowca.h"

#include <fmt/format.h>
#include <gmock/gmock.h>

#include "muravel-core/audio/pliki_wav.h"

namespace muravel {
namespace {

using testing::ElementsAre;
using testing::Pair;

struct Mowa {
  double od, do_;
};

// A microphone at -60 dB, 30 dB louder while somebody speaks into it.
AktywnoscMikrofonu mikrofon(std::int32_t kamera, const std::vector<Mowa>& mowa) {
  AktywnoscMikrofonu wynik{std::vector<float>(400, -60), kamera};  // 20 seconds
  for (const auto& [od, do_] : mowa)
    std::fill(wynik.glosnosc.begin() + int(od * 20), wynik.glosnosc.begin() + int(do_ * 20), -30);
  return wynik;
}

std::string plan(const std::vector<AktywnoscMikrofonu>& mikrofony,
                 std::optional<std::int32_t> szeroka = {}) {
  std::string wynik;
  for (const Ujecie& ujecie : plan_za_mowca(mikrofony, szeroka))
    wynik += fmt::format("{:.2f}:{} ", ujecie.od, ujecie.kamera);
  return wynik;
}

TEST(ZaMowca, TheCameraChangesJustBeforeANewSpeakerWhoGoesOn) {
  // The smoothed curve rises 0.1 s before the speech does.
  EXPECT_EQ(plan({mikrofon(0, {{1, 4}, {7, 10}}), mikrofon(1, {{4, 7}, {10, 13}})}),
            "0.00:0 3.85:1 6.85:0 9.85:1 ");
  EXPECT_EQ(plan({mikrofon(0, {{1, 9}}), mikrofon(1, {{9.2, 9.7}, {12, 12.6}})}), "0.00:0 ");
  // Never within two seconds of the last change.
  EXPECT_EQ(plan({mikrofon(0, {{1, 5}, {6, 12}}), mikrofon(1, {{5, 6}})}), "0.00:0 4.85:1 6.85:0 ");
}

TEST(ZaMowca, TheWideCameraShowsSeveralSpeakersAndLongSilence) {
  EXPECT_EQ(plan({mikrofon(0, {{3, 18}}), mikrofon(1, {{8, 11}})}, 2),
            "0.00:2 2.85:0 7.95:2 10.75:0 ");
  EXPECT_EQ(plan({mikrofon(0, {{3, 8}}), mikrofon(1, {})}, 2), "0.00:2 2.85:0 11.80:2 ");
}

TEST(ZaMowca, WithoutAnythingToHearTheFirstCameraStays) {
  EXPECT_EQ(plan({}), "0.00:0 ");
  EXPECT_EQ(plan({{{}, 1}}), "0.00:0 ");
  EXPECT_EQ(plan({mikrofon(1, {}), mikrofon(2, {})}), "0.00:0 ");
}

// Two people talk in turn for a minute. The wide camera hears both; the second one, which only
// hears the second of them, is switched on for the last quarter.
class PlanZaMowcaTest : public PlikiWav {
 protected:
  static constexpr double trwanie = 60;

  // How loud somebody is who talks every other `dlugo` seconds.
  static double mowi(double czas, double dlugo, int kto) {
    return int(czas / dlugo) % 2 == kto ? 0.1 : 0.001;
  }
  template <class F>
  SciezkaNaOsi sciezka(std::int32_t nr, bool wideo, double od, F&& glosnosc) {
    std::vector<float> probki(std::size_t(trwanie * 1000));
    for (std::size_t i = 0; i < probki.size(); ++i)
      probki[i] = float(glosnosc(double(i) / 1000)) * (i % 2 == 0 ? 1.0F : -1.0F);
    return {.plik = wav(fmt::format("{}.wav", nr), {probki}, 1000),
            .trackID = nr,
            .wideo = wideo,
            .zasieg = {{std::int64_t(od * 1000)}, {std::int64_t(trwanie * 1000)}}};
  }
};

TEST_F(PlanZaMowcaTest, ACameraIsJudgedByTheTimeThatItRan) {
  const auto pierwszy = [](double t) { return mowi(t, 5, 0); };
  const auto drugi = [](double t) { return mowi(t, 5, 1); };
  const UlozenieNaOsi ulozenie{
      .sciezki = {sciezka(1002, false, 0, pierwszy), sciezka(1003, false, 0, drugi),
                  sciezka(1000, true, 0, [&](double t) { return pierwszy(t) + 0.7 * drugi(t); }),
                  sciezka(1001, true, 45, [&](double t) { return t < 45 ? 0 : drugi(t); })}};
  const Projekt projekt{
      .synchro = {{{.nazwa = "a", .obraz = true}, {.nazwa = "b", .obraz = true}}}};
  Montaz montaz;
  const PlanZaMowca wynik = zbuduj_plan_kamer(ulozenie, projekt, montaz);
  EXPECT_THAT(montaz.kameraMikrofonu.value(), ElementsAre(Pair("1002", 0), Pair("1003", 1)));
  EXPECT_EQ(wynik.plan.size(), 12U);

  // By camera, whatever the order of the microphones, above their quiet level.
  ASSERT_EQ(wynik.aktywnosc.size(), 2U);
  EXPECT_NEAR(wynik.aktywnosc[0].at(20), 40, 0.1);
  EXPECT_NEAR(wynik.aktywnosc[0].at(120), 0, 0.1);
  EXPECT_NEAR(wynik.aktywnosc[1].at(120), 40, 0.1);
  montaz.kameraMikrofonu = {{"1002", 1}, {"1003", 1}};
  const auto obaj = zbuduj_plan_kamer(ulozenie, projekt, montaz).aktywnosc;
  EXPECT_THAT(obaj[0], testing::IsEmpty());
  EXPECT_NEAR(obaj[1].at(20), 40, 0.1);
  EXPECT_NEAR(obaj[1].at(120), 40, 0.1);
}

// Whoever had a close-up in chapters was shown by one of them, and the wide camera for the rest.
// The chapter that ended where the conversation begins shows nothing of it.
TEST_F(PlanZaMowcaTest, EveryPartOfAFilmShowsItsSpeaker) {
  const auto kto = [](int kto, double od, double ku) {
    return [=](double t) { return t < od || t >= ku ? 0 : mowi(t, 5, kto); };
  };
  const auto film = [&](std::int32_t nr, int mowca, double od, double ku) {
    SciezkaNaOsi wynik = sciezka(nr, true, od, kto(mowca, od, ku));
    wynik.zasieg.koniec = {std::int64_t(ku * 1000)};
    return wynik;
  };
  const UlozenieNaOsi ulozenie{
      .sciezki = {sciezka(1006, false, 0, kto(0, 0, 60)), sciezka(1007, false, 0, kto(1, 0, 60)),
                  sciezka(1000, true, 0, [](double) { return 0.05; }), film(1001, 0, 0, 32),
                  film(1002, 0, 32, 60), film(1003, 1, 0, 42), film(1004, 1, 42, 60),
                  film(1005, 0, 0, 0)}};
  const PlikSynchro kamera{.nazwa = "a", .obraz = true};
  const Projekt projekt{.synchro = {{kamera, kamera, kamera, kamera, kamera, kamera}}};
  Montaz montaz;
  std::string plan;
  for (const Ujecie& ujecie : zbuduj_plan_kamer(ulozenie, projekt, montaz).plan)
    plan += fmt::format("{:.0f}:{} ", ujecie.od, ujecie.kamera);
  EXPECT_EQ(plan, "0:1 5:3 10:1 15:3 20:1 25:3 30:1 32:2 35:3 40:2 45:4 50:2 55:4 ");
}

}  // namespace
}  // namespace muravel
