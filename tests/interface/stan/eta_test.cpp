#include "interface/stan/eta.h"

#include <gmock/gmock.h>

#include "interface/stan/ustawienia.h"
#include "katalog_probny.h"

namespace muravel::interfejs {
namespace {

using testing::DoubleNear;
using testing::Pair;

struct EtaTest : testing::Test {
  // A run in which the progress reached `ulamek` after so many of its seconds.
  struct Krok {
    double ulamek, po;
  };
  void bieg(const char* profil, std::optional<double> minuty, std::vector<Krok> kroki,
            double calosc) {
    zegar = 0;
    eta.zacznij(profil, minuty);
    for (const auto& [ulamek, po] : kroki) {
      zegar = po;
      eta.aktualizuj(ulamek);
    }
    zegar = calosc;
  }

  KatalogProbny katalog;
  Ustawienia ustawienia{katalog / "u.json"};
  double zegar = 0;
  Eta eta{ustawienia, [this] { return zegar; }};
};

TEST_F(EtaTest, FirstRunFollowsTheBuiltInCurve) {
  bieg("analysis", 10, {{0.1, 8}}, 8);  // 8 % of the time: 100 s in all
  EXPECT_THAT(eta.stan(), Pair(StanEty::zostalo, DoubleNear(92, 1e-9)));
  zegar = 55;
  eta.aktualizuj(0.35);  // halfway between two points: 27.5 % of the time
  EXPECT_THAT(eta.stan(), Pair(StanEty::zostalo, DoubleNear(145, 1e-9)));
  zegar = 250;
  EXPECT_EQ(eta.stan().first, StanEty::brak);  // it takes longer than expected
  eta.aktualizuj(0.92);
  zegar = 260.2;
  EXPECT_EQ(eta.stan().first, StanEty::koncze);

  bieg("analysis", 10, {{0.05, 1}}, 1.9);
  EXPECT_EQ(eta.stan().first, StanEty::brak);         // too early to say
  bieg("analysis.korund", 10, {{0.35, 49.5}}, 49.5);  // halfway between two points
  EXPECT_THAT(eta.stan(), Pair(StanEty::zostalo, DoubleNear(50.5, 1e-9)));
  bieg("sync", {}, {{0.5, 10}}, 10);
  EXPECT_EQ(eta.stan().first, StanEty::brak);  // nothing known yet
}

TEST_F(EtaTest, LearnsFromWhatWentWell) {
  bieg("sync", {}, {{0.2, 10}, {0.21, 11}, {0.5, 80}, {1, 100}}, 100);
  eta.zakoncz(Eta::Zakonczenie::udane);
  EXPECT_EQ(ustawienia.mapa("eta.sync.profil"), Json({{"0.200", 0.1}, {"0.500", 0.8}}));
  bieg("sync", {}, {{0.2, 60}}, 200);
  eta.zakoncz(Eta::Zakonczenie::udane);
  bieg("sync", {}, {{0.5, 1}}, 500);
  eta.zakoncz(Eta::Zakonczenie::nieudane);
  EXPECT_EQ(ustawienia.ulamek("eta.sync.s"), 150);
  EXPECT_EQ(ustawienia.mapa("eta.sync.profil"), Json({{"0.200", 0.2}, {"0.500", 0.8}}));

  // The learned whole weighs 0.4 at a fifth of the way, the curve the rest.
  bieg("sync", {}, {{0.2, 40}}, 40);
  EXPECT_THAT(eta.stan(), Pair(StanEty::zostalo, DoubleNear(0.4 * 150 + 0.6 * 200 - 40, 1e-9)));

  bieg("project", 30, {}, 60);
  eta.zakoncz(Eta::Zakonczenie::udane);
  EXPECT_EQ(ustawienia.ulamek("eta.project.sPerMin"), 2);
}

TEST(Eta, WritesMinutesAndSeconds) {
  EXPECT_EQ(Eta::tekst(7), "00:07");
  EXPECT_EQ(Eta::tekst(59.5), "01:00");
  EXPECT_EQ(Eta::tekst(3725), "62:05");
  EXPECT_EQ(Eta::tekst(360000), "6000:00");
}

}  // namespace
}  // namespace muravel::interfejs
