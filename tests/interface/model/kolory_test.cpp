/*
 * Checks how joins and pieces get their colours from the analysis's confidence, and how the
 * colours hold while the edit changes. The fixture gives each test a fresh model; join i is the
 * one in front of piece i. Most tests change the edit through model.edycja and then read colours,
 * marks or confidences again.
 */
#include "interface/model/kolory.h"

#include "interface/model/projekt_probny.h"

namespace muravel::interfejs {
namespace {

using testing::ElementsAre;

constexpr std::uint32_t reczny = 0xFFC04DFF, nieznany = 0xFF9BA5B4, zielony = 0xFF00FF57,
                        zolty = 0xFFFFD400, czerwony = 0xFFFF3030;

// Four pieces with cuts of 0.9, 0.4 and 0.2 between them; the analysis wants the third reviewed.
struct KoloryTest : testing::Test {
  static ProjektOtwarty projekt() {
    ProjektOtwarty projekt =
        projektProbny({.fragmenty = {{0, 10000}, {20000, 30000}, {40000, 50000}, {60000, 70000}}});
    // projektProbny sets the thresholds to 0.85, 0.6 and 0.3, so 0.9 comes out green, 0.4 yellow
    // and 0.2 red.
    projekt.analiza.cuts = {{.conf = 0.9}, {.conf = 0.4}, {.conf = 0.2}};
    projekt.analiza.noSpeech = {2, 99};
    return projekt;
  }
  ModelEdytora model{projekt()};
  // Refers into model and so has to be declared after it.
  Kolory& kolory = model.kolory;

  std::vector<std::uint32_t> klipy() const {
    std::vector<std::uint32_t> wynik;
    for (int i = 0; i < model.segments().size(); ++i) wynik.push_back(kolory.kolorKlipu(i));
    return wynik;
  }
  std::vector<std::uint32_t> styki() const {
    std::vector<std::uint32_t> wynik;
    // Starts at 1 because the first piece has no join before it; value() throws where a join has
    // no colour.
    for (int i = 1; i < model.segments().size(); ++i) wynik.push_back(kolory.barwaStyku(i).value());
    return wynik;
  }
};

TEST_F(KoloryTest, ShowTheLowerConfidenceOfBothJoins) {
  // Piece 1 lies between 0.9 and 0.4 and takes 0.4; the first and last pieces have one join each
  // to go by.
  EXPECT_THAT(klipy(), ElementsAre(zielony, zolty, czerwony, czerwony));
  EXPECT_THAT(styki(), ElementsAre(zielony, zolty, czerwony));
  EXPECT_THAT(kolory.flagged(), ElementsAre(1, 2, 3));
  EXPECT_EQ(kolory.barwaStyku(0), std::nullopt);
  EXPECT_EQ(kolory.kolorKlipu(9), nieznany);
}

TEST_F(KoloryTest, AHandMadeJoinHasAColourOfItsOwn) {
  model.edycja.split(5);
  EXPECT_THAT(styki(), ElementsAre(reczny, zielony, zolty, czerwony));
  // The first piece now touches only the hand-made join, which has no confidence to give; the
  // second still has the 0.9 at its end.
  EXPECT_THAT(klipy(), ElementsAre(nieznany, zielony, zolty, czerwony, czerwony));
  model.historia.snapshot();
  model.granice.move(2, Strona::poczatek, 21);  // the cut before it is still that cut
  EXPECT_EQ(kolory.pewnoscStyku(2), 0.9);
  EXPECT_TRUE(kolory.stykReczny(2));
}

// Its edit lies on the film's frames, the analysis's cuts don't: without the film no join was
// known.
TEST_F(KoloryTest, AnEditKeepsThemWhileItsFilmIsAway) {
  ProjektOtwarty z_filmem = projekt();
  z_filmem.info.zrodloNazwa = "rozmowa.MOV";
  // On 25 frames a second an edge sits on a multiple of 40 samples: 10011 goes to 10000, 20019 to
  // 20000, 39990 to 40000. The saved edit holds those values.
  z_filmem.analiza.segments = {{0, 10011}, {20019, 30005}, {39990, 50000}, {60000, 70000}};
  z_filmem.montaz = MontazDto{.segments = {{0, 10000}, {20000, 30000}, {40000, 50000}}};
  for (const Sonda& sonda : {Sonda{.wideo = true, .klatki = 25}, Sonda{}}) {
    ModelEdytora zapisany(z_filmem);
    zapisany.poznajMedia(sonda);
    EXPECT_EQ(zapisany.kolory.barwaStyku(1), zielony);
    EXPECT_EQ(zapisany.kolory.barwaStyku(2), zolty);
  }
}

// The marks once counted the pieces of the analysis, and after a deletion sat on others.
TEST_F(KoloryTest, WhatIsToBeReviewedKeepsItsMark) {
  model.edycja.killClip(1);
  EXPECT_THAT(kolory.flagged(), ElementsAre(1, 2));
  model.edycja.killClip(1);
  EXPECT_THAT(kolory.flagged(), ElementsAre());
}

TEST_F(KoloryTest, LookPastAPause) {
  model.wybor.selectClip(1, Strona::poczatek);
  ASSERT_TRUE(model.edycja.wstawCisze());
  EXPECT_EQ(kolory.pewnoscStyku(1), std::nullopt);
  EXPECT_EQ(kolory.pewnoscStyku(2), std::nullopt);
  // The joins on both sides of the pause have no confidence, so the colour is looked up across it.
  EXPECT_EQ(kolory.pewnoscKoloru(2), 0.9);
  EXPECT_EQ(klipy()[0], zielony);
}

TEST_F(KoloryTest, AMovedPieceIsMarkedUntilItIsBack) {
  model.edycja.przenies({2}, 0);
  EXPECT_TRUE(kolory.czyPrzestawiony(0));
  EXPECT_FALSE(kolory.czyPrzestawiony(1));  // only made room
  EXPECT_EQ(kolory.kolorKlipu(0), reczny);
  // The target counts the moved piece as still in place: 3 is the gap before the last piece, so it
  // lands at 2, where it came from.
  model.edycja.przenies({0}, 3);
  EXPECT_FALSE(kolory.czyPrzestawiony(2));
  EXPECT_THAT(klipy(), ElementsAre(zielony, zolty, czerwony, czerwony));
  model.wybor.selectClip(3, Strona::koniec);
  ASSERT_TRUE(model.edycja.wstawCisze());
  EXPECT_FALSE(kolory.czyPrzestawiony(2));
}

TEST_F(KoloryTest, SteppingGoesRoundTheDoubtfulJoins) {
  using enum Wybor::Kierunek;
  std::vector<int> kroki;
  for (const auto kierunek : {dalej, dalej, dalej, dalej, wstecz, wstecz}) {
    model.wybor.step(kierunek);
    kroki.push_back(*model.wybor.selection());
  }
  EXPECT_THAT(kroki, ElementsAre(1, 2, 3, 1, 3, 2));
  // Piece 2 starts at 20 s of the edit, and stepping stops 0.8 s ahead of the join.
  EXPECT_DOUBLE_EQ(model.glowica.playhead(), 20 - 0.8);
}

}  // namespace
}  // namespace muravel::interfejs
