#include "interface/model/edycja_tekstem.h"
#include "interface/model/projekt_probny.h"
#include "interface/rdzen_probny.h"

namespace muravel::interfejs {

void PrintTo(const CiecieWTekscie& c, std::ostream* gdzie) {
  *gdzie << "rodzaj " << static_cast<int>(c.rodzaj) << " po " << c.slowoPrzed << ": " << c.od << "-"
         << c.do_ << " segment " << c.indeksSegmentu.value_or(-1);
}

namespace {

using testing::ElementsAre;
using enum RodzajZnacznika;

TEST(Transkrypcja, AWordIsKeptWithAQuarterOfItsFirstHalfSecond) {
  struct Przypadek {
    Zasieg slowo;
    Seg zostaje;
    bool oczekiwane;
  };
  for (const auto& [slowo, seg, oczekiwane] :
       {Przypadek{{10, 10.4}, {10300, 20000}, false},  // exactly a quarter
        {{10, 10.4}, {10299, 20000}, true},
        {{10, 12}, {10500, 20000}, false},  // all but its first half second
        {{10, 12}, {0, 10126}, true},
        {{10, 10}, {10000, 10100}, true},
        {{10, 10}, {10001, 10100}, false}}) {
    const ModelProbny model({.fragmenty = {seg}, .slowa = {slowo}});
    EXPECT_EQ(model.tekst.slowoZostaje(0), oczekiwane) << slowo.start << "-" << slowo.end;
  }
}

TEST(Transkrypcja, MarksWhatWasCutPausedOrLeftWithoutSpeech) {
  ProjektOtwarty projekt = projektProbny({.fragmenty = {{5000, 10000}, {20000, 30000}},
                                          .slowa = {{6, 7}, {12, 13}, {25, 26}, {50, 51}}});
  projekt.analiza.cuts = {{.conf = 0.7}};
  MontazDto zapisany;
  zapisany.segments = {{0, 300, true}, {20000, 30000},  {5000, 9000},
                       {9000, 10000},  {0, 2000, true}, {40000, 41000}};
  projekt.montaz = zapisany;
  ModelEdytora model(projekt);

  const auto& ciecia = model.tekst.cieciaWTekscie();
  EXPECT_THAT(ciecia, ElementsAre(CiecieWTekscie{ciecie, -1, 0, 5000},
                                  CiecieWTekscie{wysepka, 0, 9000, 10000, {}, 0, 3},
                                  CiecieWTekscie{ciecie, 0, 10000, 20000},
                                  CiecieWTekscie{pauza, 0, 10000, 10000, {}, 0, 4},
                                  CiecieWTekscie{ciecie, 2, 30000, 40000},
                                  CiecieWTekscie{wysepka, 2, 40000, 41000, {}, 0, 5},
                                  CiecieWTekscie{ciecie, 2, 41000, 100000}));
  EXPECT_TRUE(ciecia.front().krawedz && ciecia.back().krawedz);
  EXPECT_EQ(ciecia[2].pewnosc, 0.7);
  EXPECT_EQ(ciecia[4].pewnosc, std::nullopt);
  EXPECT_EQ(ciecia[3].dlugosc, 2);
  EXPECT_EQ(model.tekst.pewnoscWyciecia(1), 0.7);

  // The layout of the text needn't change for a split.
  const std::uint64_t wersja = model.tekst.wersjaCiec();
  model.edycja.split(5);
  EXPECT_EQ(model.tekst.cieciaWTekscie()[1].indeksSegmentu, 4);
  EXPECT_NE(model.tekst.wersjaCiec(), wersja);
  model.historia.undo();
  EXPECT_EQ(model.tekst.cieciaWTekscie()[1].indeksSegmentu, 3);
}

TEST(Transkrypcja, TheTimelineTakesTheKeyboardAndTheSelectionGoes) {
  ModelProbny model({{0, 1000}});
  model.tekst.ustawOgnisko(Ognisko::tekst);
  model.tekst.zaznaczSlowa(Transkrypcja::Slowa{1, 2});
  model.tekst.zaznaczCiecie(CiecieWTekscie{});
  EXPECT_FALSE(model.tekst.zaznaczoneSlowa());
  model.tekst.ustawOgnisko(Ognisko::os);
  EXPECT_FALSE(model.tekst.zaznaczoneCiecie());
}

// Words of 0.4 s at 10, 11, 12 … 19 s. The core hears speech exactly there, and has no anchors.
struct EdycjaTekstemTest : testing::Test {
  EdycjaTekstemTest() { uruchomRdzenProbny(); }

  static OpisProjektu opis() {
    OpisProjektu opis{.fragmenty = {{0, 100000}}, .slowa = {}};
    for (int i = 10; i < 20; ++i) opis.slowa.push_back({double(i), i + 0.4});
    return opis;
  }
  const Podstawa<funkcje::biegi_mowy> biegi{[](IdProjektu, SzukaneBiegi gdzie) {
    std::vector<Bieg> wynik;
    for (const Zasieg& slowo : opis().slowa) {
      const Bieg bieg{std::max(slowo.start, gdzie.poczatek / 1000.0),
                      std::min(slowo.end, gdzie.koniec / 1000.0)};
      if (bieg.start < bieg.end) wynik.push_back(bieg);
    }
    return wynik;
  }};
  const Podstawa<funkcje::kotwica_najblizsza> kotwica{
      [](IdProjektu, SzukanaKotwica) { return std::optional<Kotwica>(); }};
  const Podstawa<funkcje::pewnosc_nowego_styku> pewnosc{
      [](IdProjektu, ParaProbek) { return std::optional(0.55); }};
  ModelProbny model{opis()};
  EdycjaTekstem& edycja = model.edycjaTekstem;
};

TEST_F(EdycjaTekstemTest, CutsWordsAndBringsThemBack) {
  model.wybor.ustawPlayhead(30);
  ASSERT_TRUE(edycja.odwrocSlowa(2, 4));
  EXPECT_THAT(model.lista(), ElementsAre(Seg{0, 12000}, Seg{14400, 100000}));
  EXPECT_DOUBLE_EQ(*model.glowica.rawTime(), 30);
  EXPECT_FALSE(model.tekst.slowoZostaje(3));

  // A phrase comes back as one, its short pauses included.
  ASSERT_TRUE(edycja.odwrocSlowa(2, 4));
  EXPECT_THAT(model.lista(), ElementsAre(Seg{0, 100000}));
  model.historia.undo();
  model.historia.undo();
  EXPECT_FALSE(model.historia.mozeCofnac());
}

// Of a word of 60 ms, "a", 20 ms once stayed before the next one: it was cut, and still counted as
// kept.
TEST_F(EdycjaTekstemTest, CutsEvenTheShortestWord) {
  ModelProbny krotkie({.fragmenty = {{0, 100000}}, .slowa = {{9, 10}, {10, 10.06}, {10.06, 11}}});
  ASSERT_TRUE(krotkie.edycjaTekstem.odwrocSlowa(1, 1));
  EXPECT_TRUE(krotkie.tekst.slowoZostaje(0));
  EXPECT_FALSE(krotkie.tekst.slowoZostaje(1));
  EXPECT_TRUE(krotkie.tekst.slowoZostaje(2));
}

// Edges lay between frames until the project was opened again: then they moved, and a short word
// that had been cut was back.
TEST_F(EdycjaTekstemTest, OnAFilmEveryEdgeLiesOnAFrame) {
  using enum EdycjaTekstem::Zmiana;
  for (int ms = 0; ms < 40; ms += 3) {
    const double od = 10 + ms / 1000.0, to = od + 0.06;
    ModelProbny film({.fragmenty = {{0, 100000}}, .slowa = {{9, od}, {od, to}, {to, 11}}});
    film.luz.ustawSiatke(25);
    const auto zostaja = [&] {
      for (const Seg& seg : film.lista()) EXPECT_EQ(seg.r0 % 40 + seg.r1 % 40, 0) << ms;
      return std::array{film.tekst.slowoZostaje(0), film.tekst.slowoZostaje(1),
                        film.tekst.slowoZostaje(2)};
    };
    ASSERT_TRUE(film.edycjaTekstem.odwrocSlowa(1, 1));
    EXPECT_EQ(zostaja(), (std::array{true, false, true})) << ms;
    ASSERT_TRUE(film.edycjaTekstem.zmienCzas(wytnij, 50 + od / 100, 55));
    EXPECT_FALSE(film.edycjaTekstem.zmienCzas(wytnij, 60.001, 60.01));  // no frame begins there
    ASSERT_TRUE(film.edycjaTekstem.odwrocSlowa(1, 1));
    EXPECT_EQ(zostaja(), (std::array{true, true, true})) << ms;
  }
}

// Its neighbours kept the frames that it shares with them out: the key did nothing.
TEST_F(EdycjaTekstemTest, OnAFilmAWordWithoutAFrameOfItsOwnComesBack) {
  for (int ms = 0; ms < 40; ms += 3) {
    const double od = 10 + ms / 1000.0, to = od + 0.022;
    ModelProbny film({.fragmenty = {{0, 100000}}, .slowa = {{9, od}, {od, to}, {to, 11}}});
    film.luz.ustawSiatke(25);
    ASSERT_TRUE(film.edycjaTekstem.odwrocSlowa(0, 2));
    const std::vector<Seg> bez = film.lista();
    ASSERT_TRUE(film.edycjaTekstem.odwrocSlowa(1, 1)) << ms;
    for (int i = 0; i < 3; ++i) EXPECT_EQ(film.tekst.slowoZostaje(i), i == 1) << ms;
    ASSERT_TRUE(film.edycjaTekstem.odwrocSlowa(1, 1));
    EXPECT_EQ(film.lista(), bez) << ms;
  }
}

TEST_F(EdycjaTekstemTest, AMixedSelectionIsInverted) {
  ASSERT_TRUE(edycja.odwrocSlowa(2, 3));
  ASSERT_TRUE(edycja.odwrocSlowa(3, 4));
  EXPECT_FALSE(model.tekst.slowoZostaje(2));
  EXPECT_TRUE(model.tekst.slowoZostaje(3));
  EXPECT_FALSE(model.tekst.slowoZostaje(4));
}

// Speech without a pause comes back as a whole, and brought a word with it that was to be cut.
TEST_F(EdycjaTekstemTest, AMixedSelectionIsInvertedInOneBreathToo) {
  ASSERT_TRUE(edycja.odwrocSlowa(3, 4));
  const Podstawa<funkcje::biegi_mowy> jeden([](IdProjektu, SzukaneBiegi) {
    return std::vector<Bieg>{{10, 20}};
  });
  ASSERT_TRUE(edycja.odwrocSlowa(2, 5));
  std::vector<bool> zostaje;
  for (int i = 1; i <= 6; ++i) zostaje.push_back(model.tekst.slowoZostaje(i));
  EXPECT_THAT(zostaje, ElementsAre(true, false, true, true, false, true));
}

TEST_F(EdycjaTekstemTest, WhatComesBackInPartsHasACutOfKnownConfidence) {
  ModelProbny pociety({.fragmenty = {{0, 5000}, {30000, 100000}}, .slowa = {{10, 11.5}, {20, 21}}});
  const Podstawa<funkcje::biegi_mowy> dwa([](IdProjektu, SzukaneBiegi) {
    return std::vector<Bieg>{{10, 12}, {20, 22}};
  });
  ASSERT_TRUE(pociety.edycjaTekstem.przywrocCiecie(pociety.tekst.cieciaWTekscie()[1]));
  EXPECT_THAT(pociety.lista(),
              ElementsAre(Seg{0, 5000}, Seg{9940, 12120}, Seg{19940, 22120}, Seg{30000, 100000}));
  EXPECT_EQ(pociety.kolory.pewnoscStyku(2), 0.55);
  EXPECT_EQ(pociety.kolory.pewnoscStyku(1), std::nullopt);
}

// Only what the cut model half wanted came back: "Bananas." stayed out.
TEST_F(EdycjaTekstemTest, ACutThatIsTakenBackBringsAllItsWords) {
  OpisProjektu pociety = opis();
  pociety.fragmenty = {{0, 12700}, {17700, 100000}};
  ModelProbny m(pociety);
  const Podstawa<funkcje::biegi_mowy> jeden([](IdProjektu, SzukaneBiegi) {
    return std::vector<Bieg>{{13, 14.5}};
  });
  ASSERT_TRUE(m.edycjaTekstem.przywrocCiecie(m.tekst.cieciaWTekscie()[0]));
  for (int i = 0; i < 10; ++i) EXPECT_TRUE(m.tekst.slowoZostaje(i)) << i;
}

// 40 to 280 ms of them flashed up: the end of a syllable.
TEST_F(EdycjaTekstemTest, NothingStaysOfTheLastWordsOfAPiece) {
  for (const double klatki : {0.0, 25.0}) {
    ModelProbny m({.fragmenty = {{0, 11300}, {13000, 30000}},  // "um" was cut after the second word
                   .slowa = {{10, 10.4}, {10.7, 11.2}, {11.24, 12}, {13.1, 13.5}, {13.5, 14}}});
    if (klatki > 0) m.luz.ustawSiatke(klatki);
    ASSERT_TRUE(m.edycjaTekstem.odwrocSlowa(1, 1));
    ASSERT_TRUE(m.edycjaTekstem.odwrocSlowa(3, 3));
    ASSERT_EQ(m.lista().size(), 2u);
    EXPECT_LE(m.lista()[0].r1, 10720);
    EXPECT_GE(m.lista()[1].r0, 13460);
  }
}

// "Um", which the analysis had removed, came along.
TEST_F(EdycjaTekstemTest, WordsComeBackWithoutTheirRemovedNeighbours) {
  ModelProbny m({.fragmenty = {{0, 10430}, {10900, 30000}},
                 .slowa = {{10, 10.4}, {10.45, 10.88}, {10.92, 11.4}}});
  const Podstawa<funkcje::biegi_mowy> jeden([](IdProjektu, SzukaneBiegi) {
    return std::vector<Bieg>{{10, 11.4}};
  });
  const std::vector<Seg> przed = m.lista();
  for (const int slowo : {0, 2}) {
    ASSERT_TRUE(m.edycjaTekstem.odwrocSlowa(slowo, slowo));
    ASSERT_TRUE(m.edycjaTekstem.odwrocSlowa(slowo, slowo));
    EXPECT_EQ(m.lista(), przed);
  }
  // It comes back alone too, and goes as it went.
  ASSERT_TRUE(m.edycjaTekstem.odwrocSlowa(1, 1));
  EXPECT_THAT(m.lista(), ElementsAre(Seg{0, 30000}));
  ASSERT_TRUE(m.edycjaTekstem.odwrocSlowa(1, 1));
  EXPECT_EQ(m.lista(), przed);
}

TEST_F(EdycjaTekstemTest, CutsComeBackInAnyOrder) {
  const StanMontazu przed = model.montaz.stan();
  for (const int slowo : {3, 4, 6, 5}) ASSERT_TRUE(edycja.odwrocSlowa(slowo, slowo));
  ASSERT_TRUE(edycja.odwrocSlowa(3, 4));
  for (const int slowo : {6, 5}) ASSERT_TRUE(edycja.odwrocSlowa(slowo, slowo));
  EXPECT_EQ(model.lista(), przed.segments.lista());
  EXPECT_EQ(model.montaz.stan().handMade, przed.handMade);
}

// Each had gone and come back before, and went again as it went then: the pause between them
// stayed, a flash of a few frames in the film.
TEST_F(EdycjaTekstemTest, NothingStaysBetweenWordsThatWereCutOneByOneBefore) {
  for (const auto& [od, to] : {std::pair(2, 3), {2, 3}, {4, 5}, {4, 5}, {2, 5}})
    ASSERT_TRUE(edycja.odwrocSlowa(od, to));
  EXPECT_THAT(model.lista(), ElementsAre(Seg{0, 12000}, Seg{15400, 100000}));
}

// Of the second word the analysis had left a syllable. That came back, and went with the first one.
TEST_F(EdycjaTekstemTest, AWordComesBackWholeThoughItsNeighbourGoes) {
  ModelProbny m({.fragmenty = {{0, 10560}, {13000, 30000}}, .slowa = {{10, 10.4}, {10.5, 10.7}}});
  ASSERT_TRUE(m.edycjaTekstem.odwrocSlowa(1, 1));
  ASSERT_TRUE(m.edycjaTekstem.odwrocSlowa(0, 1));
  EXPECT_FALSE(m.tekst.slowoZostaje(0));
  EXPECT_TRUE(m.tekst.slowoZostaje(1));
}

// Words that were cut beside a cut of the analysis share its marker. "⌫ will restore 4.1 s", it
// said of both, and one came.
TEST_F(EdycjaTekstemTest, AMarkerPromisesWhatComesBack) {
  OpisProjektu pociety = opis();
  pociety.fragmenty = {{0, 14700}, {16700, 100000}};
  ModelProbny m(pociety);
  ASSERT_TRUE(m.edycjaTekstem.odwrocSlowa(3, 4));
  const CiecieWTekscie znacznik = m.tekst.cieciaWTekscie()[0];
  EXPECT_DOUBLE_EQ(znacznik.dlugosc, 3.7);
  const double przed = m.segments().editedDuration(), obiecane = m.edycjaTekstem.ileWroci(znacznik);
  ASSERT_TRUE(m.edycjaTekstem.przywrocCiecie(znacznik));
  EXPECT_DOUBLE_EQ(m.segments().editedDuration() - przed, obiecane);
  for (int i = 0; i < 10; ++i) EXPECT_TRUE(m.tekst.slowoZostaje(i)) << i;
}

// The marker of the first of these words took the whole step back: elsewhere as much came as went.
TEST_F(EdycjaTekstemTest, AMarkerChangesNothingElsewhere) {
  ASSERT_TRUE(edycja.odwrocSlowa(5, 5));
  ASSERT_TRUE(edycja.odwrocSlowa(4, 6));
  ASSERT_TRUE(edycja.przywrocCiecie(model.tekst.cieciaWTekscie()[0]));
  EXPECT_THAT(model.lista(), ElementsAre(Seg{0, 16000}, Seg{16400, 100000}));
}

// On a film the border is its frame, as everywhere else.
TEST_F(EdycjaTekstemTest, NoPieceReachesFromOneClipIntoTheNext) {
  using enum EdycjaTekstem::Zmiana;
  OpisProjektu dwa = opis();
  dwa.klipy = {{.nazwa = "a", .r0 = 0, .r1 = 50010}, {.nazwa = "b", .r0 = 50010, .r1 = 100000}};
  for (const auto& [klatki, granica] : {std::pair(0, 50010), std::pair(25, 50000)}) {
    ModelProbny m(dwa);
    m.luz.ustawSiatke(klatki);
    ASSERT_TRUE(m.edycjaTekstem.zmienCzas(wytnij, 49, 51));
    ASSERT_TRUE(m.edycjaTekstem.zmienCzas(przywroc, 48, 52));
    EXPECT_THAT(m.lista(), testing::Contains(Seg{granica, 100000}));
  }
}

// Some recognisers give them.
TEST_F(EdycjaTekstemTest, AWordWithoutALengthGoesAndComes) {
  for (const double klatki : {0.0, 25.0, 29.97})
    for (int ms = 0; ms < 40; ms += 7) {
      const double gdzie = 10.0004 + ms / 1000.0;
      ModelProbny m(
          {.fragmenty = {{0, 100000}}, .slowa = {{9, gdzie}, {gdzie, gdzie}, {gdzie, 11}}});
      if (klatki > 0) m.luz.ustawSiatke(klatki);
      const auto przed = m.lista();
      ASSERT_TRUE(m.edycjaTekstem.odwrocSlowa(1, 1));
      EXPECT_FALSE(m.tekst.slowoZostaje(1)) << klatki << " " << ms;
      EXPECT_TRUE(m.tekst.slowoZostaje(0) && m.tekst.slowoZostaje(2));
      ASSERT_TRUE(m.edycjaTekstem.odwrocSlowa(1, 1));
      EXPECT_EQ(m.lista(), przed);
    }
}

// It was taken for a part of the word before it, or for silence.
TEST_F(EdycjaTekstemTest, AWordWithoutALengthStaysWhenItsNeighbourGoes) {
  for (int dziesiatych = 0; dziesiatych < 10; dziesiatych += 3) {  // of a sample
    const double gdzie = 10 + dziesiatych / 10000.0;
    ModelProbny m({.fragmenty = {{0, 10500}, {20000, 30000}},
                   .slowa = {{9, gdzie}, {gdzie, gdzie}, {10.3, 10.3}, {21, 22}}});
    ASSERT_TRUE(m.edycjaTekstem.odwrocSlowa(0, 0));
    EXPECT_TRUE(m.tekst.slowoZostaje(1)) << dziesiatych;
    ASSERT_TRUE(m.edycjaTekstem.odwrocSlowa(1, 1));
    EXPECT_TRUE(m.tekst.slowoZostaje(2)) << dziesiatych;
  }
}

// The frame before took up to 39 ms from the word that stays, and as much of the one that goes
// stayed when another followed at once.
TEST_F(EdycjaTekstemTest, OnAFilmACutMissesWordsByHalfAFrameAtMost) {
  for (int ms = 0; ms < 40; ms += 3) {
    const double od = 10 + ms / 1000.0, to = od + 0.31;
    ModelProbny film({.fragmenty = {{0, 100000}}, .slowa = {{9, od}, {od, to}, {to, 12}}});
    film.luz.ustawSiatke(25);
    ASSERT_TRUE(film.edycjaTekstem.odwrocSlowa(1, 1));
    EXPECT_NEAR(film.lista()[0].r1, 10000 + ms, 20);
    EXPECT_NEAR(film.lista()[1].r0, 10310 + ms, 20);
  }
}

// The analysis had cut "um" and left 50 ms of it: they flashed up between two cuts.
TEST_F(EdycjaTekstemTest, TheRestOfAWordThatWasRemovedGoesWithTheNextOne) {
  for (const double um : {11.85, 11.5}) {  // of the first one a third is left
    ModelProbny m({.fragmenty = {{0, 10000}, {11950, 30000}},
                   .slowa = {{9, 9.9}, {um, 12}, {12, 12.3}, {12.3, 13}}});
    const std::vector<Seg> przed = m.lista();
    ASSERT_TRUE(m.edycjaTekstem.odwrocSlowa(2, 2));
    EXPECT_EQ(m.lista().size(), 2u) << um;
    ASSERT_TRUE(m.edycjaTekstem.odwrocSlowa(2, 2));
    EXPECT_EQ(m.lista(), przed);
  }
}

TEST_F(EdycjaTekstemTest, AMovedPieceStaysMovedInAllItsParts) {
  ModelProbny m({.fragmenty = {{0, 9000}, {9500, 30000}, {40000, 50000}}, .slowa = opis().slowa});
  m.edycja.przenies({1}, 3);
  const auto moved = [&] {
    std::vector<bool> wynik;
    for (int i = 0; i < m.segments().size(); ++i) wynik.push_back(m.kolory.czyPrzestawiony(i));
    return wynik;
  };
  EXPECT_THAT(moved(), ElementsAre(false, false, true));
  const StanMontazu przed = m.montaz.stan();
  m.edycjaTekstem.odwrocSlowa(0, 0);  // its first word
  m.edycjaTekstem.odwrocSlowa(5, 5);
  m.edycja.split(m.segments().editedDuration() - 3);
  EXPECT_THAT(moved(), ElementsAre(false, false, true, true, true));
  m.historia.undo();
  m.edycjaTekstem.odwrocSlowa(0, 0);
  m.edycjaTekstem.odwrocSlowa(5, 5);
  EXPECT_EQ(m.montaz.stan(), przed);
}

TEST_F(EdycjaTekstemTest, WhatIsElsewhereByNowDoesntComeBackTwice) {
  using enum EdycjaTekstem::Zmiana;
  ASSERT_TRUE(edycja.zmienCzas(wytnij, 30, 40));
  ASSERT_TRUE(edycja.zmienCzas(przywroc, 33, 35));
  ASSERT_TRUE(model.edycja.przenies({1}, 3));
  ASSERT_TRUE(edycja.zmienCzas(przywroc, 30, 40));
  EXPECT_DOUBLE_EQ(model.segments().editedDuration(), 100);
}

// The nearest speech came back instead, which was there already: nothing happened.
TEST_F(EdycjaTekstemTest, APauseThatWasCutComesBack) {
  ASSERT_TRUE(edycja.zmienCzas(EdycjaTekstem::Zmiana::wytnij, 19.4, 23));
  EXPECT_TRUE(edycja.przywrocCiecie(model.tekst.cieciaWTekscie()[0]));
  EXPECT_THAT(model.lista(), ElementsAre(Seg{0, 100000}));
}

TEST_F(EdycjaTekstemTest, AMarkerOfAnEarlierEditRemovesNoOtherPause) {
  const auto wstaw = [&](double x) {
    model.edycja.split(x);
    model.wybor.selectClip(model.segments().fragmentDo(x), Strona::poczatek);
    ASSERT_TRUE(model.edycja.wstawCisze());
  };
  wstaw(50);
  const CiecieWTekscie pierwsza = model.tekst.cieciaWTekscie().back();
  ASSERT_EQ(pierwsza.rodzaj, pauza);
  model.historia.undo();
  model.historia.undo();
  wstaw(70);
  EXPECT_FALSE(edycja.przywrocCiecie(pierwsza));
  EXPECT_TRUE(edycja.przywrocCiecie(model.tekst.cieciaWTekscie().back()));
}

TEST_F(EdycjaTekstemTest, SmallRemnantsGoWithACut) {
  ASSERT_TRUE(edycja.zmienCzas(EdycjaTekstem::Zmiana::wytnij, 21, 23));
  ASSERT_TRUE(edycja.zmienCzas(EdycjaTekstem::Zmiana::wytnij, 23.7, 24));  // 0.7 s without a word
  ASSERT_TRUE(edycja.zmienCzas(EdycjaTekstem::Zmiana::wytnij, 12.9, 13));
  ASSERT_TRUE(edycja.zmienCzas(EdycjaTekstem::Zmiana::wytnij, 13.3, 14));  // 0.3 s of one
  EXPECT_THAT(model.lista(),
              ElementsAre(Seg{0, 12900}, Seg{13000, 13300}, Seg{14000, 21000}, Seg{24000, 100000}));
}

TEST_F(EdycjaTekstemTest, RefusesWhatChangesNothingOrRemovesEverything) {
  using enum EdycjaTekstem::Zmiana;
  EXPECT_FALSE(edycja.zmienCzas(przywroc, 3, 8));
  EXPECT_FALSE(edycja.zmienCzas(wytnij, 0, 100));
  EXPECT_FALSE(edycja.zmienCzas(wytnij, 8, 8.0001));
  EXPECT_FALSE(edycja.zmienCzas(wytnij, 8, 3));
  EXPECT_FALSE(edycja.zmienCzas(wytnij, NAN, 3));
  EXPECT_FALSE(edycja.odwrocSlowa(40, 50));
  EXPECT_FALSE(
      edycja.przywrocCiecie({.rodzaj = wysepka, .od = 0, .do_ = 100000, .indeksSegmentu = 0}));
  EXPECT_FALSE(edycja.przywrocCiecie({.rodzaj = pauza, .indeksSegmentu = 0}));
  EXPECT_FALSE(model.historia.mozeCofnac());

  ASSERT_TRUE(edycja.zmienCzas(wytnij, 99, 1000));
  EXPECT_THAT(model.lista(), ElementsAre(Seg{0, 99000}));
}

TEST_F(EdycjaTekstemTest, TheDeleteKeyWorksWhereTheUserDoes) {
  model.edycja.split(50);
  model.tekst.ustawOgnisko(Ognisko::tekst);
  model.usunKlawiszem();  // nothing is selected in the text
  EXPECT_EQ(model.segments().size(), 2);
  model.tekst.zaznaczSlowa(Transkrypcja::Slowa{0, 0});
  model.usunKlawiszem();
  EXPECT_FALSE(model.tekst.slowoZostaje(0));
  EXPECT_FALSE(model.tekst.zaznaczoneSlowa());
  model.tekst.ustawOgnisko(Ognisko::os);
  model.wybor.selectClip(2);
  model.usunKlawiszem();
  EXPECT_EQ(model.segments().size(), 2);
}

// A clip on a camera's lane had been clicked before: it went to another camera at each press.
TEST_F(EdycjaTekstemTest, TheDeleteKeyIsForWhatWasSelectedLast) {
  model.tekst.ustawOgnisko(Ognisko::tekst);
  model.wybor.ustawObraz({{3, 5}});
  model.tekst.zaznaczSlowa(Transkrypcja::Slowa{2, 4});
  model.usunKlawiszem();
  EXPECT_FALSE(model.tekst.slowoZostaje(3));
  model.wybor.ustawObraz({{3, 5}});
  model.tekst.zaznaczCiecie(model.tekst.cieciaWTekscie()[0]);
  model.usunKlawiszem();
  EXPECT_TRUE(model.tekst.slowoZostaje(3));
}

// "⌫ 1.4 s of silence, delete", it says there, and the transcript had the keyboard.
// The delete key brought back what an assistant had cut while it was selected.
TEST_F(EdycjaTekstemTest, WordsThatSomebodyElseHasCutArentSelectedAnyMore) {
  StanMontazu cudzy = model.montaz.stan();
  const auto zaznacz = [&] {
    model.tekst.ustawOgnisko(Ognisko::tekst);
    model.tekst.zaznaczSlowa(Transkrypcja::Slowa{0, 1});
  };
  zaznacz();
  cudzy.segments.zmien([](auto& s) { s.back().r1 -= 1000; });  // elsewhere
  model.historia.przyjmij(cudzy);
  EXPECT_TRUE(model.tekst.zaznaczoneSlowa());
  model.edycjaTekstem.odwrocSlowa(1, 1);
  cudzy = model.montaz.stan();
  model.historia.undo();
  zaznacz();
  model.historia.przyjmij(cudzy);
  model.usunKlawiszem();
  EXPECT_EQ(model.montaz.stan(), cudzy);
}

TEST_F(EdycjaTekstemTest, TheDeleteKeyDoesWhatTheTimelineOffers) {
  ModelProbny m({.fragmenty = {{0, 3000}, {5000, 20000}},
                 .slowa = {{1, 2}, {5.1, 5.5}, {7.1, 8}},
                 .cisze = {{5.5, 7.1}}});
  m.tekst.ustawOgnisko(Ognisko::tekst);
  m.tekst.zaznaczSlowa(Transkrypcja::Slowa{1, 1});
  m.usunKlawiszem();
  m.edycja.split(3 + 1.4);
  ASSERT_TRUE(m.wybor.sugestia());
  const int ile = m.segments().size();
  m.usunKlawiszem();
  EXPECT_EQ(m.segments().size(), ile - 1);
}

}  // namespace
}  // namespace muravel::interfejs
