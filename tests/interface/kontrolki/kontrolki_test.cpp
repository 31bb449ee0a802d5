/*
 * Exercises the controls as a user would, with real mouse, key and wheel events, and checks sizes,
 * handlers called, focus and what accessibility reports. The fixture starts each test as if Tab
 * had just been pressed, because whether focus is visible depends on the last kind of input.
 * Controls that need a window are put into okno; others are tested alone, without being shown.
 * Several tests depend on timing: they compare clicks with the double-click interval and with the
 * length of a fade.
 */
#include <gmock/gmock.h>

#include <QAccessible>
#include <QMimeData>
#include <QScrollBar>
#include <QTextEdit>
#include <QVBoxLayout>
#include <QWheelEvent>

#include "interface/kontrolki/menu.h"
#include "interface/kontrolki/napisy.h"
#include "interface/kontrolki/pola.h"
#include "interface/kontrolki/przenikanie.h"
#include "interface/kontrolki/przyciski.h"
#include "interface/kontrolki/suwak.h"
#include "interface/kontrolki/tafla.h"
#include "interface/kontrolki/wybor.h"
#include "interface/okno_probne.h"
#include "interface/poczekaj.h"

namespace muravel::interfejs {
namespace {

using testing::ElementsAre;

// A button without a handler counts as disabled, so tests that need a working button but no effect
// pass this.
const auto nic = [] {};

struct Kontrolki : testing::Test {
  // The focus is shown only to who uses the keyboard.
  Kontrolki() { zapamietajWejscie(QKeyEvent(QEvent::KeyPress, Qt::Key_Tab, {})); }

  OknoProbne okno;
};

TEST_F(Kontrolki, ButtonsTakeTheRoomOfTheirSize) {
  // The size taken isn't always the size asked for: 32 takes 44 and 22 takes 28, while an explicit
  // szerokosc and wysokosc are taken as they are.
  const auto rozmiar = [](MurvButton::Opis opis) { return MurvButton(std::move(opis)).sizeHint(); };
  EXPECT_EQ(rozmiar({.pelny = true}), QSize(54, 36));
  EXPECT_EQ(rozmiar({}), QSize(36, 36));
  EXPECT_EQ(rozmiar({.rozmiar = 32}), QSize(44, 44));
  EXPECT_EQ(rozmiar({.rozmiar = 22}), QSize(28, 28));
  EXPECT_EQ(rozmiar({.tresc = {Glif::luz}, .szerokosc = 44, .wysokosc = 28}), QSize(44, 28));
}

TEST_F(Kontrolki, KeyCapsAreSquareForOneLetter) {
  EXPECT_EQ(Kbd("K").sizeHint(), QSize(20, 20));
  EXPECT_GT(Kbd("Esc").sizeHint().width(), 20);
}

TEST_F(Kontrolki, ButtonsAreClickedByMouseAndKeysUnlessDisabled) {
  int razy = 0;
  auto* guzik = new MurvButton({.tresc = {QString("cut")}, .klik = [&] { ++razy; }});
  okno.wypelnij(guzik);
  okno.kliknij("cut");
  EXPECT_EQ(razy, 1);

  guzik->setFocus(Qt::TabFocusReason);
  okno.nacisnij(Qt::Key_Space);
  okno.nacisnij(Qt::Key_Return);
  // One click from before, one Space and one Return.
  EXPECT_EQ(razy, 3);

  // A press that leaves the button before the release isn't a click.
  QTest::mousePress(guzik, Qt::LeftButton, {}, {5, 5});
  // The move names the left button as held, so the control sees a drag that leaves it and not mere
  // hovering.
  QMouseEvent poza(QEvent::MouseMove, QPointF(-9, -9), guzik->mapToGlobal(QPointF(-9, -9)),
                   Qt::NoButton, Qt::LeftButton, {});
  QApplication::sendEvent(guzik, &poza);
  QTest::mouseRelease(guzik, Qt::LeftButton, {}, {-9, -9});
  EXPECT_EQ(razy, 3);

  // Removing the handler is what disables the button, so the same click no longer counts.
  guzik->zmien([](auto& opis) { opis.klik = nullptr; });
  okno.kliknij("cut");
  EXPECT_EQ(razy, 3);
}

// A screen that fades in is a picture of its controls: they can't still be on their way to it.
TEST_F(Kontrolki, LooksThatNobodySeesYetAreThereAtOnce) {
  const auto barwa = [](QWidget& widok, QPoint gdzie) {
    return widok.grab().toImage().pixelColor(gdzie);
  };
  // The button is first made without a handler or colour and then changed before it was ever
  // shown. The grabbed picture must already have the final red, not a step of a transition towards
  // it.
  MurvButton guzik({});
  guzik.ustaw({.klik = nic, .akcent = Barwy::czerwony, .pelny = true});
  EXPECT_EQ(barwa(guzik, {27, 18}), Barwy::czerwony);
  PoleWyboru pole({.wartosc = true});
  EXPECT_EQ(barwa(pole, {3, 3}), QColor(Qt::white));
}

TEST_F(Kontrolki, TheSliderFollowsThePointerInSteps) {
  std::vector<double> wartosci;
  int konce = 0;
  SuwakSzklany suwak({.maksimum = 0.25,
                      .krok = 0.01,
                      .zmiana = [&](double v) { wartosci.push_back(v); },
                      .koniec = [&] { ++konce; },
                      .galka = 20});
  // The thumb of 20 leaves 120 - 20 = 100 pixels of travel, beginning at 10. The press at 50 is
  // therefore 40% of the way, and 0.4 * 0.25 = 0.1. The drags to -50 and 500 are held to the ends,
  // 0 and 0.25.
  suwak.resize(120, 28);  // 100 usable
  const auto przeciagnij = [&](double x) {
    QMouseEvent ruch(QEvent::MouseMove, QPointF(x, 14), QPointF(x, 14), Qt::NoButton,
                     Qt::LeftButton, {});
    QApplication::sendEvent(&suwak, &ruch);
  };
  QTest::mousePress(&suwak, Qt::LeftButton, {}, {50, 14});
  przeciagnij(-50);
  przeciagnij(500);
  QTest::mouseRelease(&suwak, Qt::LeftButton, {}, {120, 14});
  // The release at the far end repeats the value already reached, so it adds no fourth entry; it
  // only ends the gesture, once.
  EXPECT_THAT(wartosci, ElementsAre(testing::DoubleEq(0.1), 0, 0.25));
  EXPECT_EQ(konce, 1);

  // One key press is one step: 0.25 - 0.01 = 0.24.
  QTest::keyClick(&suwak, Qt::Key_Left);
  EXPECT_DOUBLE_EQ(wartosci.back(), 0.24);
}

TEST_F(Kontrolki, AListIsChosenFromByKeys) {
  std::string wybrana = "7";  // none of them
  auto* lista = new ListaWyboru({.wartosc = wybrana,
                                 .opcje = {{"1", "one"}, {"2", "two"}, {"3", "three"}},
                                 .zmiana = [&](const std::string& ktora) { wybrana = ktora; }});
  okno.wypelnij(lista);
  // A value that matches no option leaves the list without a name, rather than showing the first
  // option as if it were chosen.
  EXPECT_EQ(lista->accessibleName(), "");
  lista->setFocus(Qt::TabFocusReason);
  okno.nacisnij(Qt::Key_Return);
  ASSERT_TRUE(Menu::otwarte());
  okno.nacisnij(Qt::Key_Up);  // from the first to the last
  okno.nacisnij(Qt::Key_Return);
  EXPECT_EQ(wybrana, "3");
  EXPECT_FALSE(Menu::otwarte());
  // The focus comes back from the menu to the list, and visibly, since the choice was made with
  // keys.
  EXPECT_TRUE(lista->widacFokus());
  EXPECT_EQ(lista->accessibleName(), "three");

  okno.nacisnij(Qt::Key_Return);
  // Whatever the letter selects inside the menu, Escape closes it without calling zmiana, so the
  // earlier choice stands.
  okno.nacisnij(Qt::Key_T);
  okno.nacisnij(Qt::Key_Escape);
  EXPECT_EQ(wybrana, "3");
  EXPECT_FALSE(Menu::otwarte());
}

TEST_F(Kontrolki, ArrowsChooseTheNeighbouringSegment) {
  int wybrany = 0;
  SegmentSkina<int>* segment = nullptr;
  // Builds a description from the current value of wybrany, so calling it again after a choice
  // gives the segment the new state.
  const auto opis = [&] {
    return OpisSegmentu<int>{.opcje = {{0, "left"}, {1, "right"}},
                             .wartosc = wybrany,
                             .zmiana = [&](int ktory) { wybrany = ktory; }};
  };
  segment = new SegmentSkina<int>(opis());
  okno.wypelnij(segment);
  okno.znajdz("left")->setFocus(Qt::TabFocusReason);
  okno.nacisnij(Qt::Key_Right);
  EXPECT_EQ(wybrany, 1);
  // The handler merely stores the choice. The test then hands it back through ustaw, as an owner
  // of the control would, before looking at what is checked.
  segment->ustaw(opis());
  EXPECT_TRUE(QAccessible::queryAccessibleInterface(okno.znajdz("right"))->state().checked);
}

TEST_F(Kontrolki, APanelKeepsTheKeyboardAndClosesBesideIt) {
  int zamkniecia = 0;
  auto* pod = new MurvButton({.tresc = {QString("below")}, .klik = nic});
  okno.wypelnij(pod);
  pod->setFocus();
  auto* tresc = new QWidget;
  auto* kolumna = new QVBoxLayout(tresc);
  kolumna->addWidget(new MurvButton({.tresc = {QString("first")}, .klik = nic}));
  kolumna->addWidget(new MurvButton({.tresc = {QString("second")}, .klik = nic}));
  auto* tafla = new Tafla(
      tresc, [&] { ++zamkniecia; }, {24, 22, 24, 22}, &okno);
  tafla->show();
  // The focus starts on the button below the panel. Three Tabs must go round the panel's own two
  // buttons and never reach that one.
  QStringList droga;
  for (int i = 0; i < 3; ++i) {
    okno.nacisnij(Qt::Key_Tab);
    droga << QApplication::focusWidget()->accessibleName();
  }
  EXPECT_EQ(droga, QStringList({"first", "second", "first"}));

  // This click falls on the panel itself, near its upper edge, so it doesn't close. The next one
  // falls beside the panel and does, as does Escape. The handler only counts, so the panel is
  // still there for both.
  QTest::mouseClick(tafla, Qt::LeftButton, {}, tafla->panel().topLeft() + QPoint(30, 5));
  EXPECT_EQ(zamkniecia, 0);
  QTest::mouseClick(tafla, Qt::LeftButton, {}, {5, 5});
  okno.nacisnij(Qt::Key_Escape);
  EXPECT_EQ(zamkniecia, 2);

  // Hiding the panel returns the focus to the control that had it before.
  tafla->hide();
  EXPECT_EQ(QApplication::focusWidget(), pod);
}

TEST_F(Kontrolki, ScreenReadersHearWhatEachOneIs) {
  // Gives role and name together. These controls are never shown, so ensurePolished does the
  // polishing that showing would have done first.
  const auto rola = [](QWidget* kontrolka) {
    kontrolka->ensurePolished();
    return std::pair(
        QAccessible::queryAccessibleInterface(kontrolka)->role(),
        QAccessible::queryAccessibleInterface(kontrolka)->text(QAccessible::Name).toStdString());
  };
  const auto jest = [](QAccessible::Role r, std::string nazwa) { return std::pair(r, nazwa); };
  // An icon has no text to read out, so its name comes from the tooltip; the empty text field
  // below is likewise named by its hint.
  MurvButton ikona({.tresc = {Ikona::kosz}, .klik = nic, .dymek = "delete"});
  Odnosnik odnosnik({.tekst = "site", .klik = nic});
  PoleWyboru pole({.wartosc = true, .etykieta = "remember"});
  SuwakSzklany suwak({.wartosc = 1, .maksimum = 2, .zmiana = [](double) {}, .nazwa = "volume"});
  Napis napis("title");
  PoleTekstu tekst({.podpowiedz = "search"});
  EXPECT_EQ(rola(&ikona), jest(QAccessible::Button, "delete"));
  EXPECT_EQ(rola(&odnosnik), jest(QAccessible::Link, "site"));
  EXPECT_EQ(rola(&pole), jest(QAccessible::CheckBox, "remember"));
  EXPECT_TRUE(QAccessible::queryAccessibleInterface(&pole)->state().checked);
  EXPECT_EQ(rola(&suwak), jest(QAccessible::Slider, "volume"));
  EXPECT_EQ(QAccessible::queryAccessibleInterface(&suwak)->valueInterface()->currentValue(), 1);
  EXPECT_EQ(rola(&napis), jest(QAccessible::StaticText, "title"));
  EXPECT_EQ(rola(&tekst), jest(QAccessible::EditableText, "search"));
}

TEST_F(Kontrolki, OnlyTheKeyboardMakesFocusVisible) {
  auto* pierwszy = new MurvButton({.tresc = {QString("first")}, .klik = nic});
  auto* drugi = new MurvButton({.tresc = {QString("second")}, .klik = nic});
  okno.wypelnij(pierwszy);
  okno.wypelnij(drugi);
  drugi->setFocus();
  // Focus was on the last button, so Tab wraps round to the first.
  okno.nacisnij(Qt::Key_Tab);
  EXPECT_TRUE(pierwszy->widacFokus());

  // From here the last input is the mouse. The focus that moves on when the first button hides
  // must stay invisible, although Qt gives Tab as the reason.
  okno.kliknij("second");
  pierwszy->hide();  // Qt moves the focus as if by Tab
  EXPECT_TRUE(drugi->hasFocus());
  EXPECT_FALSE(drugi->widacFokus());
}

TEST_F(Kontrolki, WhoUsesTheKeyboardSeesWhereItIsOnTheNextScreen) {
  auto* ekran = new Przenikanie(std::chrono::milliseconds(200));
  okno.wypelnij(ekran);
  ekran->pokaz(new MurvButton({.tresc = {QString("start")}, .klik = nic}));
  okno.nacisnij(Qt::Key_Tab);
  auto* wroc = new MurvButton({.tresc = {QString("back")}, .klik = nic});
  // No key is pressed after this: the new button gets the focus by itself, and shows it because
  // the last input was Tab.
  ekran->pokaz(wroc);
  EXPECT_TRUE(wroc->widacFokus());
}

// Two seconds of silence were inserted in the editor that came up under a slow double click.
TEST_F(Kontrolki, ASecondPressDoesntReachWhatCameUnderThePointerMeanwhile) {
  okno.ustawPodwojne(400);
  int otwarto = 0, wstawiono = 0;
  auto* ekran = new Przenikanie(std::chrono::milliseconds(300));
  okno.wypelnij(ekran);
  ekran->pokaz(new MurvButton({.klik = [&] {
    ++otwarto;
    ekran->pokaz(new MurvButton({.klik = [&] { ++wstawiono; }}));
  }}));
  // A point ten pixels below the top edge, in the middle. The buttons have no text to be found by,
  // and a click sent to the window lets Qt pick whatever lies there at that moment.
  const QPoint srodek = okno.rect().center() - QPoint(0, okno.height() / 2 - 10);
  const auto kliknij = [&] { QTest::mouseClick(okno.windowHandle(), Qt::LeftButton, {}, srodek); };
  kliknij();
  // This waits 400 + 100 = 500 ms. The fade of 300 ms is over, but the new button has been fully
  // there for only about 200 ms, less than a double-click interval, so the next press must not
  // reach it.
  QTest::qWait(QApplication::doubleClickInterval() + 100);  // it has just faded in
  kliknij();
  EXPECT_EQ(std::pair(otwarto, wstawiono), std::pair(1, 0));
  // After another 450 ms the new button is no longer a surprise, and both presses that follow
  // count.
  QTest::qWait(QApplication::doubleClickInterval() + 50);
  kliknij();
  kliknij();  // for the same
  EXPECT_EQ(wstawiono, 2);
}

// Each late press made the next one late as well.
TEST_F(Kontrolki, WhoeverGoesOnClickingIsHeard) {
  okno.ustawPodwojne(400);
  int doszlo = 0;
  auto* ekran = new Przenikanie(std::chrono::milliseconds(50));
  okno.wypelnij(ekran);
  ekran->pokaz(
      new MurvButton({.klik = [&] { ekran->pokaz(new MurvButton({.klik = [&] { ++doszlo; }})); }}));
  const QPoint srodek = okno.rect().center() - QPoint(0, okno.height() / 2 - 10);
  // The clicks come about 150 ms apart, well within the 400 ms interval. If each ignored press
  // started the wait afresh, none of the ten would ever get through.
  for (int i = 0; i < 10; ++i) {
    QTest::mouseClick(okno.windowHandle(), Qt::LeftButton, {}, srodek);
    QTest::qWait(150);
  }
  EXPECT_GT(doszlo, 0);
}

TEST_F(Kontrolki, ADisabledButtonIsntTheRowBelowIt) {
  int wiersz = 0;
  auto* pod = new MurvButton({.klik = [&] { ++wiersz; }});
  okno.wypelnij(pod);
  // Lies on top of the other button as its child. Qt passes a mouse press that nobody accepts on
  // to the parent, so a disabled button has to keep it or the row would be clicked.
  auto* nieczynny = new MurvButton({}, pod);
  nieczynny->show();
  QTest::mouseClick(nieczynny, Qt::LeftButton);
  EXPECT_EQ(wiersz, 0);
}

// A list of buttons couldn't be scrolled.
TEST_F(Kontrolki, TheWheelScrollsWhatAControlLiesOn) {
  auto* lista = new QWidget;
  auto* kolumna = new QVBoxLayout(lista);
  QWidget* pod = nullptr;
  // Odd buttons work and even ones are disabled. The loop below tries the last one, number 39, and
  // the first, number 0, so both kinds are covered.
  for (int i = 0; i < 40; ++i)
    kolumna->addWidget(pod = new MurvButton({.klik = i % 2 ? nic : std::function<void()>()}));
  auto* przewijane = new Przewijane(lista);
  okno.wypelnij(przewijane);
  ASSERT_TRUE(doczekaj([&] { return przewijane->verticalScrollBar()->maximum() > 0; }));
  for (QWidget* przycisk : {pod, static_cast<QWidget*>(kolumna->itemAt(0)->widget())}) {
    const int dotad = przewijane->verticalScrollBar()->value();
    // A vertical delta of -120 is one notch downwards, which must raise the scroll bar's value.
    QWheelEvent kolko({5, 5}, przycisk->mapToGlobal(QPointF(5, 5)), {}, {0, -120}, Qt::NoButton, {},
                      Qt::NoScrollPhase, false);
    QSpontaneKeyEvent::setSpontaneous(&kolko);  // ours aren't handed on
    qApp->notify(przycisk, &kolko);             // sending it would make it ours again
    EXPECT_GT(przewijane->verticalScrollBar()->value(), dotad);
  }
}

TEST_F(Kontrolki, KeysAreLettersOnlyInATextField) {
  auto* pole = new PoleTekstu({.tekst = "abc"});
  okno.wypelnij(pole);
  EXPECT_FALSE(piszeWPolu());
  pole->setFocus();
  EXPECT_TRUE(piszeWPolu());
  // The field keeps the focus, but a read-only one takes no letters, so keys may serve as
  // shortcuts again.
  pole->setReadOnly(true);
  EXPECT_FALSE(piszeWPolu());
}

// The maker's warning of a hundred lines left no room for the program.
TEST_F(Kontrolki, ALabelHasNoMoreLinesThanItMay) {
  const auto wysokosc = [](const QString& tekst) {
    return Napis({.tekst = tekst, .wiersze = 3}).heightForWidth(400);
  };
  // A hundred lines limited to three must be exactly as high as three.
  EXPECT_EQ(wysokosc(QString("a\n").repeated(100)), wysokosc("a\na\na"));
}

// What a click with the middle button pastes while nothing is selected anywhere ended the program.
TEST_F(Kontrolki, PastingNothingChangesNothing) {
  // insertFromMimeData is protected in QTextEdit, and the using-declaration opens it. The pointer
  // taken through this struct is still a pointer to a member of QTextEdit, so it works on the
  // inner field, and the virtual call reaches that field's own override.
  struct Wklejane : QTextEdit {
    using QTextEdit::insertFromMimeData;
  };
  // The handler fails the test, so a paste without content mustn't even report a change.
  PoleWierszy pole({.zmiana = [](const QString&) { ADD_FAILURE(); }});
  auto* const tekst = pole.findChild<QTextEdit*>();
  const QMimeData puste;
  for (const QMimeData* const zrodlo : {static_cast<const QMimeData*>(nullptr), &puste})
    (tekst->*&Wklejane::insertFromMimeData)(zrodlo);
  EXPECT_EQ(tekst->toPlainText(), "");
}

}  // namespace
}  // namespace muravel::interfejs
