/*
 * Follows the editor's shortcuts from a raw Qt key event through the keymap to the change in the
 * edited model, and checks how new keys are recorded, exchanged, stored and shown. Keys go either
 * straight to wykonajKlawisz or through a window, where the shortcut sheet gets them first. The
 * shared Keymap and Ustawienia outlive a single test, so KlawiszeTest puts them back before each
 * body. The tests at the end deal with the clock's text and with selecting words by mouse, where
 * times of the recording have to be turned into times of the edit.
 */
#include "interface/edytor/klawisze.h"

#include <QMouseEvent>
#include <QTest>
#include <set>

#include "interface/edytor/sciagawka.h"
#include "interface/edytor/tekst_panel.h"
#include "interface/edytor/transport.h"
#include "interface/kontrolki/tafla.h"
#include "interface/model/projekt_probny.h"
#include "interface/okno_probne.h"
#include "interface/poczekaj.h"
#include "interface/rdzen_probny.h"
#include "interface/stan/l10n.h"
#include "interface/stan/ustawienia.h"

namespace muravel::interfejs {
namespace {

using testing::ElementsAre;

// The text argument stays empty, so whatever reads this event has only the key code and the
// modifiers to go by.
QKeyEvent klawisz(int qt, Qt::KeyboardModifiers m = {}, bool powtorzony = false) {
  return {QEvent::KeyPress, qt, m, {}, powtorzony};
}

// Each test starts from English labels and default keys, whatever the one before left behind. The
// stored keys are emptied as well as the shared keymap, because a Keymap built inside a test reads
// them from there.
struct KlawiszeTest : testing::Test {
  KlawiszeTest() {
    uruchomRdzenProbny();
    ustawJezyk("en");
    Ustawienia::wspolne().ustaw("muravel.keymap.v1", Json::object());
    Keymap::wspolny().przywrocWszystkie();
  }
  // The result tells whether the key was taken. Saving under a new name is only counted.
  bool nacisnij(const QKeyEvent& k) {
    return wykonajKlawisz(model, k, [this] { ++zapisanJako; });
  }
  // Times are in milliseconds: two pieces of 20 s each, with 10 s of the recording left out
  // between them.
  ModelProbny model{std::vector<Seg>{{10000, 30000}, {40000, 60000}}};
  int zapisanJako = 0;
};

TEST_F(KlawiszeTest, ShortcutsReadAsTheyArePressed) {
  struct Przypadek {
    int klawisz;
    Qt::KeyboardModifiers z;
    const char* opis;
  };
  // Meta and Alt together read as a plain Ctrl, and Delete reads as the backspace sign. Qt reports
  // Shift+Tab as Key_Backtab and Shift+1 as Key_Exclam, so both have to be led back to the key
  // under the finger.
  for (const auto& [k, z, opis] :
       {Przypadek{Qt::Key_Z, Qt::ControlModifier | Qt::ShiftModifier, "Ctrl+⇧Z"},
        {Qt::Key_Z, Qt::MetaModifier | Qt::AltModifier, "Ctrl+Z"},
        {Qt::Key_Backtab, Qt::ShiftModifier, "⇧Tab"},
        {Qt::Key_Exclam, Qt::ShiftModifier, "⇧1"},
        {Qt::Key_Delete, {}, "⌫"},
        {Qt::Key_Space, {}, "space"},
        {Qt::Key_F5, {}, "F5"}})
    EXPECT_EQ(Skrot::zZdarzenia(klawisz(k, z)).value().opis(), opis);
  // Where a Ukrainian types "ф", others have an "a".
  const QKeyEvent obca(QEvent::KeyPress, 0x424, Qt::ControlModifier, 38, 0, 0, "\u0444");
  // Neither the key code nor the text holds a Latin letter here. The native scan code 38 is what
  // is left to tell which key was pressed.
  EXPECT_EQ(Skrot::zZdarzenia(obca).value().opis(), "Ctrl+A");
  // A modifier on its own is no shortcut yet, otherwise pressing Shift on the way to Shift+X would
  // already be one. Escape can't become one either.
  for (const int sam : {Qt::Key_Shift, Qt::Key_Control, Qt::Key_CapsLock, Qt::Key_Escape})
    EXPECT_FALSE(Skrot::zZdarzenia(klawisz(sam)));
}

TEST_F(KlawiszeTest, TheSheetTakesTheNewShortcutBeforeAnybodyElse) {
  QWidget okno;
  okno.resize(1000, 700);
  bool zamknieta = false;
  sciagawka(okno, [&] { zamknieta = true; });
  // windowHandle() is null until the native window exists, so the window has to be shown before
  // the first keyClick.
  okno.show();
  Keymap& keymap = Keymap::wspolny();
  keymap.nagrywaj(&akcja("zyletka"));
  QTest::keyClick(okno.windowHandle(), Qt::Key_X);
  EXPECT_EQ(keymap.skrot(akcja("zyletka")).opis(), "X");
  EXPECT_FALSE(zamknieta);
  // The X above ended the recording, so this key has its usual meaning again and closes the sheet.
  // During a recording it would be refused as one of the editor's own.
  QTest::keyClick(okno.windowHandle(), Qt::Key_Question, Qt::ShiftModifier);
  EXPECT_TRUE(zamknieta);
}

// They were passed over.
TEST_F(KlawiszeTest, TheSheetsKeysAreReachedWithTab) {
  OknoProbne okno;
  sciagawka(okno, [] {})->show();
  for (int i = 0; i < 2; ++i) okno.nacisnij(Qt::Key_Tab);  // the first one closes the sheet
  EXPECT_EQ(QApplication::focusWidget()->accessibleName(), "space");
  okno.nacisnij(Qt::Key_Return);
  // Actions are compared by address, so akcja() has to return the same object for the same id each
  // time.
  EXPECT_EQ(Keymap::wspolny().nagrywana(), &akcja("graj"));
}

TEST_F(KlawiszeTest, KeysEditAndOnlyPlaybackRepeats) {
  model.wybor.ustawPlayhead(10);
  EXPECT_TRUE(nacisnij(klawisz(Qt::Key_C)));
  // A held C is still taken, but it must not cut again: the two pieces become three, and a single
  // undo brings back two.
  EXPECT_TRUE(nacisnij(klawisz(Qt::Key_C, {}, /*powtorzony=*/true)));
  EXPECT_EQ(model.segments().size(), 3);
  EXPECT_TRUE(nacisnij(klawisz(Qt::Key_Z, Qt::ControlModifier)));
  EXPECT_EQ(model.segments().size(), 2);
  // The first press and two repeats move the playhead by 0.1 s each, from 10 to 10.3.
  for (int i = 0; i < 3; ++i) nacisnij(klawisz(Qt::Key_Right, {}, i > 0));
  EXPECT_NEAR(model.glowica.playhead(), 10.3, 1e-9);
  EXPECT_TRUE(nacisnij(klawisz(Qt::Key_S, Qt::ControlModifier | Qt::ShiftModifier)));
  EXPECT_EQ(zapisanJako, 1);
  EXPECT_FALSE(nacisnij(klawisz(Qt::Key_J)));
}

// One key trimmed instead of giving back, and nobody noticed.
TEST_F(KlawiszeTest, EveryKeyDoesWhatItSays) {
  // Nothing sets gra_ back, and one player serves all rows below. That works because only the row
  // of graj looks at it.
  struct Gracz : GraczMontazu {
    void graj() override { gra_ = true; }
    bool gra_ = false;
  };
  constexpr auto bez = Qt::NoModifier, shift = Qt::ShiftModifier, ctrl = Qt::ControlModifier;
  constexpr auto oba = Qt::ShiftModifier | Qt::ControlModifier;
  std::atomic<int> zapisow = 0;
  const Podstawa<funkcje::podmien_montaz> zapis(
      [&](IdProjektu, MontazDto montaz, std::optional<MontazDto>) {
        ++zapisow;
        return PodmienionyMontaz{true, montaz};
      });
  // There is an anchor 1 s to either side of any place asked for, so a trim moves an edge by
  // exactly 1 s: the start at 40000 goes to 39000 or 41000.
  const Podstawa<funkcje::kotwice_szczeble> szczeble([](IdProjektu, SzukaneSzczeble gdzie) {
    return std::vector<Kotwica>{{.czas = gdzie.czas - 1}, {.czas = gdzie.czas + 1}};
  });

  // The second of three pieces is selected at its start, the playhead 5 s behind it. The last step
  // was a cut there, which was undone.
  const Seg a{10000, 30000}, b{40000, 60000}, c{70000, 90000};
  using M = const ModelEdytora&;
  // Makes a check for one playhead position. The tolerance is there because steps of 0.1 s have no
  // exact binary value.
  const auto glowica = [](double gdzie) {
    return [=](M m) { return std::abs(m.glowica.playhead() - gdzie) < 1e-9; };
  };
  const auto lista = [](std::vector<Seg> oczekiwana) {
    return [=](M m) { return m.segments().lista() == oczekiwana; };
  };
  // One row for each action: its id, its default key, and a check that has to be false before the
  // key is pressed and true after it.
  struct Przypadek {
    std::string_view id;
    int klawisz;
    Qt::KeyboardModifiers z;
    std::function<bool(M)> dziala;
  };
  Gracz gracz;
  // The playhead at 25 s is 5 s into the second piece, as the first lasts 20 s, so a cut there
  // falls at 45000 of the recording. cofnijCiecie and cofnij reach the same list in different
  // ways: one joins the pieces at the selected edge, the other takes back the step that made three
  // of two.
  const std::vector<Przypadek> przypadki{
      {"graj", Qt::Key_Space, bez, [&](M) { return gracz.gra_; }},
      {"glowicaWstecz", Qt::Key_Left, bez, glowica(24.9)},
      {"glowicaNaprzod", Qt::Key_Right, bez, glowica(25.1)},
      {"skokWstecz", Qt::Key_Left, shift, glowica(24)},
      {"skokNaprzod", Qt::Key_Right, shift, glowica(26)},
      {"nastepnyDoOka", Qt::Key_N, bez, [](M m) { return m.wybor.selection() == 2; }},
      {"poprzedniDoOka", Qt::Key_N, shift, [](M m) { return m.wybor.selection() == 0; }},
      {"wskaznik", Qt::Key_A, bez, [](M m) { return m.widok.narzedzie() == Narzedzie::wskaznik; }},
      {"zyletka", Qt::Key_B, bez, [](M m) { return m.widok.narzedzie() == Narzedzie::zyletka; }},
      {"cutPrzyGlowicy", Qt::Key_C, bez, lista({a, {40000, 45000}, {45000, 60000}, c})},
      {"tekst", Qt::Key_T, bez, [](M m) { return m.tekst.tekstOtwarty(); }},
      {"oddajPoczatek", Qt::Key_Q, bez, lista({a, {39000, 60000}, c})},
      {"utnijPoczatek", Qt::Key_W, bez, lista({a, {41000, 60000}, c})},
      {"oddajKoniec", Qt::Key_E, bez, lista({a, {40000, 61000}, c})},
      {"utnijKoniec", Qt::Key_R, bez, lista({a, {40000, 59000}, c})},
      {"cofnijCiecie", Qt::Key_Z, bez, lista({{10000, 60000}, c})},
      {"cofnij", Qt::Key_Z, ctrl, lista({{10000, 60000}, {70000, 90000}})},
      {"ponow", Qt::Key_Z, oba, lista({a, {40000, 42000}, {42000, 60000}, c})},
      {"usun", Qt::Key_Backspace, bez, lista({a, c})},
      {"cisza", Qt::Key_S, bez, lista({a, {0, 2000, true}, b, c})},
      {"zapisz", Qt::Key_S, ctrl, [&](M) { return zapisow > 0; }},
      {"zapiszJako", Qt::Key_S, oba, [&](M) { return zapisanJako == 1; }}};

  std::set<std::string_view> znane;
  for (const auto& [id, k, z, dziala] : przypadki) {
    SCOPED_TRACE(id);
    znane.insert(id);
    ProjektOtwarty projekt = projektProbny({.fragmenty = {{10000, 60000}, c}});
    projekt.analiza.segments = std::vector{a, b, c};
    projekt.analiza.cuts = std::vector<Ciecie>{{.conf = 0.4}, {.conf = 0.4}};
    projekt.montaz = MontazDto{.segments = {{10000, 60000}, c}};
    ModelEdytora m(projekt, gracz);
    // The three pieces go in through the history, which gives cofnij a step to take back. The cut
    // at 22 s, 2 s into the second piece, is then undone to leave ponow a step to repeat: 40000 to
    // 42000 and 42000 to 60000.
    StanMontazu trzy = m.montaz.stan();
    trzy.segments = ListaFragmentow({a, b, c}, 1000);
    m.historia.zmien(std::move(trzy));
    m.edycja.split(22);
    m.historia.undo();
    // The row of wskaznik starts with the other tool, or its check would be true before the key is
    // pressed.
    m.widok.ustawNarzedzie(id == "wskaznik" ? Narzedzie::zyletka : Narzedzie::wskaznik);
    m.wybor.ustawPlayhead(25);
    m.wybor.selectClip(1);
    m.wybor.ustawStrone(Strona::poczatek);
    // The save of what was set up above has to be over before the counter is cleared, or it would
    // be counted as the work of the key.
    poczekaj(m.zapis.zapiszTeraz());
    zapisow = 0;
    // A check that already holds would prove nothing about the key.
    EXPECT_FALSE(dziala(m));
    if (id == "zapisz") m.doZapisu().powiadom();  // who has changed nothing writes nothing
    EXPECT_TRUE(wykonajKlawisz(m, klawisz(k, z), [this] { ++zapisanJako; }));
    EXPECT_TRUE(doczekaj([&] { return dziala(m); }))
        << testing::PrintToString(m.segments().lista());
  }
  // An action added to akcje() without a row above fails here.
  for (const Akcja& akcja : akcje()) EXPECT_TRUE(znane.contains(akcja.id)) << akcja.id;
}

TEST_F(KlawiszeTest, ANewShortcutIsExchangedAndKept) {
  Keymap keymap;
  keymap.nagrywaj(&akcja("wskaznik"));
  // Shift alone is swallowed while the recording goes on; the B after it ends the recording.
  EXPECT_TRUE(keymap.obsluzNagrywanie(klawisz(Qt::Key_Shift, Qt::ShiftModifier)));
  EXPECT_TRUE(keymap.nagrywana());
  EXPECT_TRUE(keymap.obsluzNagrywanie(klawisz(Qt::Key_B)));
  EXPECT_FALSE(keymap.nagrywana());
  // The action that loses its key gets the old one of the action that took it, so neither is left
  // without a shortcut.
  EXPECT_EQ(keymap.komunikatZamiany(), "B was assigned to “blade”, it now uses A");
  // A second Keymap knows of the exchange only through the settings, which shows that it was
  // stored.
  const Keymap pozniej;
  EXPECT_EQ(pozniej.skrot(akcja("wskaznik")).opis(), "B");
  EXPECT_EQ(pozniej.skrot(akcja("zyletka")).opis(), "A");
  EXPECT_TRUE(pozniej.zmienione());
}

TEST_F(KlawiszeTest, KeysOfTheEditorItselfCantBeTaken) {
  Keymap keymap;
  keymap.nagrywaj(&akcja("zyletka"));
  struct Przypadek {
    int klawisz;
    Qt::KeyboardModifiers z;
    const char* czyj;
  };
  for (const auto& [k, z, czyj] : {Przypadek{Qt::Key_E, Qt::ControlModifier, "Export"},
                                   {Qt::Key_Question, Qt::ShiftModifier, "keyboard shortcuts"},
                                   {Qt::Key_2, {}, "Camera 2"}}) {
    // A refused key is still taken, so it doesn't also do its usual work. The message names its
    // owner, and the recording waits for another key.
    EXPECT_TRUE(keymap.obsluzNagrywanie(klawisz(k, z)));
    EXPECT_TRUE(keymap.komunikatZamiany().contains(czyj)) << czyj;
    EXPECT_EQ(keymap.nagrywana(), &akcja("zyletka"));
  }
  EXPECT_FALSE(keymap.zmienione());
}

TEST_F(KlawiszeTest, HintsNameTheKeyThatWorks) {
  EXPECT_EQ(zKlawiszem("blade (B)", "zyletka"), "blade (B)");
  Keymap::wspolny().ustaw(akcja("zyletka"), {'x', true});
  EXPECT_EQ(zKlawiszem("blade (B)", "zyletka"), "blade (⇧X)");
}

TEST_F(KlawiszeTest, OlderChoicesWinOverKeysThatCameLater) {
  // The entries for graj and cisza have the wrong shape and obca is no action, yet none of them
  // spoils the valid one. The stored C pushes cutPrzyGlowicy off its default, and obca doesn't
  // keep X from it.
  Ustawienia::wspolne().ustaw(
      "muravel.keymap.v1",
      {{"zyletka", {{"k", 'c'}}}, {"graj", 7}, {"cisza", {{"k", 1.5}}}, {"obca", {{"k", 'x'}}}});
  const Keymap keymap;
  EXPECT_EQ(keymap.skrot(akcja("zyletka")).opis(), "C");
  EXPECT_EQ(keymap.skrot(akcja("cutPrzyGlowicy")).opis(), "X");
  EXPECT_EQ(keymap.skrot(akcja("cisza")).opis(), "S");
}

TEST_F(KlawiszeTest, AnActionThatIsNewTakesNobodysKey) {
  Ustawienia::wspolne().ustaw(zapamietane::klawisze, {{"zyletka", {{"k", 's'}}}});
  Keymap keymap;
  EXPECT_EQ(keymap.skrot(akcja("zyletka")).opis(), "S");
  EXPECT_EQ(keymap.skrot(akcja("cisza")).opis(), "⇧S");
  // Only what was changed is stored: other defaults may change with a release.
  keymap.przywroc(akcja("cisza"));
  // Giving cisza its S back exchanges the two keys, so zyletka now has ⇧S; 115 is the code of "s".
  // cisza is at its default again and has no entry.
  EXPECT_EQ(Ustawienia::wspolne().wez(zapamietane::klawisze).dump(),
            R"({"zyletka":{"k":115,"shift":true,"ctrl":false}})");
  ustawJezyk("pl");
  // A label that comes back unchanged has no Polish translation. The language is shared and
  // TekstPanelTest doesn't set it, hence the return to English afterwards.
  for (const Akcja& a : akcje()) EXPECT_NE(T(a.etykieta), QString::fromUtf8(a.etykieta)) << a.id;
  ustawJezyk("en");
}

TEST_F(KlawiszeTest, TheSheetStandsStillWhenItTellsOfASwap) {
  QWidget okno;
  okno.resize(1280, 720);
  auto* const tafla = static_cast<Tafla*>(sciagawka(okno, [] {}));
  okno.show();
  const QRect przedtem = tafla->panel();
  // The key belongs to poprzedniDoOka, which forces an exchange and with it the message.
  Keymap::wspolny().ustaw(akcja("skokNaprzod"), akcja("poprzedniDoOka").domyslny);
  // Qt posts layout requests for later. Unless they are delivered first, the panel couldn't have
  // moved yet and the comparison would mean nothing.
  QCoreApplication::sendPostedEvents(nullptr, QEvent::LayoutRequest);
  EXPECT_FALSE(Keymap::wspolny().komunikatZamiany().isEmpty());
  EXPECT_EQ(tafla->panel(), przedtem);
}

TEST_F(KlawiszeTest, TheSheetScrollsBesideTheButtonThatClosesIt) {
  OknoProbne okno({960, 600});
  sciagawka(okno, [] {})->show();
  QWidget* const zamknij = okno.znajdz("close");
  // A point 12 pixels right of the button's centre still has to hit the button and not something
  // that lies over it.
  EXPECT_EQ(okno.childAt(zamknij->mapTo(&okno, zamknij->rect().center() + QPoint(12, 0))), zamknij);
}

// 59.996 rounds to 60.00 and then splits into 1:00.00; split first, it would read 0:60.00.
// Negative times and NaN show as zero.
TEST(Transport, TheClockIsRoundedBeforeItIsSplit) {
  for (const auto& [sekundy, tekst] : {std::pair{5.0, "0:05.00"},
                                       {75.5, "1:15.50"},
                                       {59.996, "1:00.00"},
                                       {0.004, "0:00.00"},
                                       {-3.0, "0:00.00"},
                                       {std::nan(""), "0:00.00"}})
    EXPECT_EQ(zegar(sekundy), tekst);
}

struct TekstPanelTest : testing::Test {
  TekstPanelTest() {
    uruchomRdzenProbny();
    panel.resize(380, 400);
    panel.show();
    model.zmiany().powiadom();
  }
  // Aims at a fraction of a word's width, found from the separate layout below and not from the
  // panel. Both therefore need the same model and the same width of 380.
  void mysz(QEvent::Type co, const KafelTekstu& kafel, double ulamek) {
    QWidget* const tresc = panel.findChild<QScrollArea*>()->widget();
    const QPointF gdzie(kafel.lewa + UkladTekstu::margines + kafel.szerokosc * ulamek, 20);
    QMouseEvent z(co, gdzie, tresc->mapToGlobal(gdzie), Qt::LeftButton, Qt::LeftButton, {});
    QCoreApplication::sendEvent(tresc, &z);
  }
  // The edit leaves out 5 s to 8 s, and with it the word numbered 2, which is spoken from 6 s to 7
  // s.
  ModelProbny model{OpisProjektu{.fragmenty = {{0, 5000}, {8000, 100000}},
                                 .slowa = {{1, 2}, {3, 4}, {6, 7}, {9, 10}, {11, 12}}}};
  TekstPanel panel{model, Tryb::scripted, new QWidget};
  Skladacz skladacz;
  const UkladTekstu uklad{model, skladacz, 380};
};

TEST_F(TekstPanelTest, WordsAreCutAndComeBackExactly) {
  const auto slowo = [&](int i) {
    // Looks only at the first line, and the result of the search is used unchecked, so the words
    // asked for have to be there.
    return *std::ranges::find(uklad.wiersze().front(), i, &KafelTekstu::slowo);
  };
  mysz(QEvent::MouseButtonPress, slowo(3), 0.5);
  mysz(QEvent::MouseButtonRelease, slowo(3), 0.5);
  EXPECT_EQ(model.tekst.zaznaczoneSlowa(), (Transkrypcja::Slowa{3, 3}));
  // The 3 s left out before this word are taken off: 9 - 3 = 6.
  EXPECT_NEAR(model.glowica.playhead(), 6, 1e-9);  // 9 s of the source

  mysz(QEvent::MouseButtonPress, slowo(0), 0.5);
  // A drag takes in the next word somewhere between 0.2 and 0.8 of its width.
  mysz(QEvent::MouseMove, slowo(1), 0.2);  // not yet
  EXPECT_EQ(model.tekst.zaznaczoneSlowa(), (Transkrypcja::Slowa{0, 0}));
  mysz(QEvent::MouseMove, slowo(1), 0.8);
  mysz(QEvent::MouseButtonRelease, slowo(1), 0.8);
  EXPECT_EQ(model.tekst.zaznaczoneSlowa(), (Transkrypcja::Slowa{0, 1}));

  // This is the order in which Qt reports a double click: the second press arrives as
  // MouseButtonDblClick.
  for (const QEvent::Type co : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease,
                                QEvent::MouseButtonDblClick, QEvent::MouseButtonRelease})
    mysz(co, slowo(3), 0.5);
  EXPECT_EQ(model.tekst.zaznaczoneSlowa(), (Transkrypcja::Slowa{3, 3}));
  model.tekst.zaznaczSlowa(Transkrypcja::Slowa{0, 1});

  const std::vector<Seg> przed = model.lista();
  model.usunKlawiszem();
  EXPECT_FALSE(model.tekst.slowoZostaje(0));
  EXPECT_FALSE(model.tekst.slowoZostaje(1));
  EXPECT_TRUE(model.tekst.slowoZostaje(3));
  model.historia.undo();
  EXPECT_EQ(model.lista(), przed);
}

}  // namespace
}  // namespace muravel::interfejs
