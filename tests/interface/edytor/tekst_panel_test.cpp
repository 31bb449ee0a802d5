// The transcript as a reader meets it: at the playhead, and longer than its place.
#include "interface/edytor/tekst_panel.h"

#include <QMouseEvent>
#include <QScrollArea>
#include <QScrollBar>
#include <QTest>

#include "interface/model/projekt_probny.h"
#include "interface/okno_probne.h"
#include "interface/poczekaj.h"
#include "interface/rdzen_probny.h"
#include "interface/stan/l10n.h"
#include "interface/stan/stan_aplikacji.h"

namespace muravel::interfejs {
namespace {

// 900 words, at the 450th.
struct DlugiTekst : testing::Test {
  DlugiTekst() {
    uruchomRdzenProbny();
    panel.resize(380, 500);
    model.wybor.ustawPlayhead(52);  // 2 s of it are a pause
    okno.resize(380, 500);
    okno.show();
    model.zmiany().powiadom();
  }
  static std::vector<Zasieg> slowa() {
    std::vector<Zasieg> wynik;
    for (int i = 0; i < 900; ++i) wynik.push_back({i * 0.11, i * 0.11 + 0.1});
    return wynik;
  }
  void mysz(QEvent::Type co, QPoint gdzie) {  // in what can be seen
    QWidget* const okienko = panel.findChild<QScrollArea*>()->viewport();
    const QPointF globalnie = okienko->mapToGlobal(gdzie);
    QMouseEvent z(co, tresc.mapFromGlobal(globalnie), globalnie, Qt::LeftButton, Qt::LeftButton,
                  {});
    QCoreApplication::sendEvent(&tresc, &z);
  }

  struct Gracz : GraczMontazu {
    bool gra() const override { return gra_; }
    bool gra_ = false;
  } gracz;
  ModelEdytora model{
      projektProbny({.fragmenty = {{0, 5000}, {0, 2000, true}, {5000, 100000}}, .slowa = slowa()}),
      gracz};
  QWidget okno;
  TekstPanel panel{model, Tryb::scripted, new QWidget, &okno};
  QWidget& tresc = *panel.findChild<QScrollArea*>()->widget();
  QScrollBar& pasek = *panel.findChild<QScrollArea*>()->verticalScrollBar();
};

TEST(TekstPanel, TellsWhatTheDotsAre) {
  uruchomRdzenProbny();
  ustawJezyk("en");
  ProjektOtwarty projekt = projektProbny({});
  for (const auto& [slowo, kropki] : {std::pair{"·", true}, {"a·", false}}) {
    projekt.analiza.words = std::vector<Slowo>{{"·", 1, 2, 1, 1}, {slowo, 3, 4, 1, 1}};
    ModelEdytora model(projekt);
    OknoProbne okno;
    okno.wypelnij(new TekstPanel(model, Tryb::scripted, new QWidget));
    model.zmiany().powiadom();
    EXPECT_EQ(okno.widac("a dot is a syllable; better models know words"), kropki);
  }
}

TEST_F(DlugiTekst, OpensAtThePlayheadAndScrolls) {
  EXPECT_GT(pasek.maximum(), 500);
  EXPECT_NEAR(pasek.value(), pasek.maximum() / 2.0, 100);
  QCoreApplication::processEvents();
  EXPECT_GT(pasek.maximum(), 500);
}

// An old pause near the start once took the view there after every first edit.
TEST_F(DlugiTekst, OnlyANewPauseTakesTheViewAlong) {
  const int tu = pasek.value();
  const auto przewinal = [&] {
    return QTest::qWaitFor([&] { return std::abs(pasek.value() - tu) > 100; }, 400);
  };
  model.edycjaTekstem.odwrocSlowa(450, 452);
  EXPECT_FALSE(przewinal());
  model.edycjaTekstem.zmienCzas(EdycjaTekstem::Zmiana::wytnij, 90, 92);
  EXPECT_FALSE(przewinal());
  model.wybor.ustawPlayhead(90);
  model.edycja.cutAtPlayhead();
  model.edycja.wstawCisze();
  EXPECT_TRUE(przewinal());
}

// Each cut adds its marker: a few of an assistant's moved the lines, and the next click met another
// word.
TEST_F(DlugiTekst, WhatIsReadStaysWhereItIs) {
  const auto gorne = [&] {
    mysz(QEvent::MouseButtonPress, {20, 200});
    mysz(QEvent::MouseButtonRelease, {20, 200});
    return model.tekst.zaznaczoneSlowa()->pierwsze;
  };
  const int tu = gorne(), bylo = pasek.value();
  for (int i = 10; i < 200; i += 10) model.edycjaTekstem.odwrocSlowa(i, i + 1);
  EXPECT_GT(pasek.value(), bylo + 100);
  EXPECT_NEAR(gorne(), tu, 7);  // in the same line
}

// It moved away under the mouse: a selection ended lines too late. And who had scrolled on to edit
// there was pulled back by the next line.
TEST_F(DlugiTekst, FollowsWhatIsSpokenUnlessSomebodyReadsElsewhere) {
  gracz.gra_ = true;
  double czas = 52;
  const auto przewija = [&](double sekund, int najdluzej = 300) {
    const int tu = pasek.value();
    model.glowica.ustaw(czas += sekund);
    model.zmiany().powiadom();
    return QTest::qWaitFor([&] { return pasek.value() != tu; }, najdluzej);
  };
  EXPECT_TRUE(przewija(2, 60'000));
  mysz(QEvent::MouseButtonPress, {100, 200});  // while it still moves
  EXPECT_FALSE(przewija(0));
  EXPECT_FALSE(przewija(2));
  mysz(QEvent::MouseMove, {150, 200});
  mysz(QEvent::MouseButtonRelease, {150, 200});
  EXPECT_TRUE(przewija(2, 60'000));
  while (przewija(0)) {
  }

  pasek.setValue(pasek.value() + 180);  // what is spoken can still be seen
  EXPECT_FALSE(przewija(1));
  pasek.setValue(pasek.value() + 600);
  EXPECT_FALSE(przewija(1));
  for (int i = 0; i < 40 && !przewija(1); ++i) {
  }
  EXPECT_LT(czas, 90);
  EXPECT_TRUE(przewija(2, 60'000));
}

TEST_F(DlugiTekst, ASelectionCanLeaveThePanel) {
  mysz(QEvent::MouseButtonPress, {100, 200});
  mysz(QEvent::MouseMove, {100, 600});
  const int dotad = model.tekst.zaznaczoneSlowa()->ostatnie;
  EXPECT_TRUE(doczekaj([&] { return model.tekst.zaznaczoneSlowa()->ostatnie > dotad + 50; }));
  mysz(QEvent::MouseButtonRelease, {100, 600});
  const int koniec = pasek.value();
  QTest::qWait(60);
  EXPECT_EQ(pasek.value(), koniec);
}

}  // namespace
}  // namespace muravel::interfejs
