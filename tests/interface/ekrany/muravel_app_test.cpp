/*
 * Runs the real window through what reaches it from outside: keys, a second start of the program,
 * files from another program, and errors. The core's projects are replaced, and the editor and the
 * overlays are bare widgets with names, so a test can tell from the visible names what is open.
 * Tests act through the window's state, the shared Instancja and Most, or key events, and then let
 * the event loop run until the expected phase or widget is there. Settings are shared by the whole
 * process too, so the fixture writes those it depends on before it starts the application.
 */
#include "interface/ekrany/muravel_app.h"

#include <gmock/gmock.h>

#include <QKeyEvent>
#include <QLineEdit>
#include <QTest>
#include <QWindow>

#include "interface/bridge/odpowiedz.h"
#include "interface/ekrany/start.h"
#include "interface/kontrolki/kontrolka.h"
#include "interface/poczekaj.h"
#include "interface/podstawy/czas.h"
#include "interface/rdzen_probny.h"
#include "interface/serwer_tls.h"
#include "interface/stan/instancja.h"
#include "interface/stan/l10n.h"
#include "interface/stan/most.h"
#include "katalog_probny.h"
#include "platforma/foldery.h"

namespace muravel::interfejs {
namespace {

using namespace std::chrono_literals;

// The window over a core without projects, with an editor and overlays that only have names.
struct MuravelAppTest : testing::Test {
  // upload.zapytano decides between the two beginnings: with it true the start screen comes up at
  // once, with it false the welcome stands before everything else.
  explicit MuravelAppTest(bool nowyUzytkownik = false) {
    uruchomRdzenProbny();
    ustawJezyk("en");
    Ustawienia::wspolne().ustaw("wskazowki.pokazane", true);
    Ustawienia::wspolne().ustaw("upload.zapytano", !nowyUzytkownik);
    okno.resize(1280, 720);
    okno.show();
    aplikacja->zacznij();
  }

  static QWidget* nazwany(const QString& nazwa, QWidget* gdzie = nullptr) {
    auto* widok = new QWidget(gdzie);
    widok->setObjectName(nazwa);
    return widok;
  }
  // The text field gives the overlay something that can have the focus, for the test that presses
  // Escape while somebody could be typing. The name is captured by value, because zbuduj is called
  // long after this function has returned.
  static Nakladka nakladka(const std::string& nazwa) {
    return {.nazwa = nazwa, .zbuduj = [nazwa](StanAplikacji&, auto, QWidget& gdzie) {
              QWidget* const widok = nazwany(QString::fromStdString(nazwa), &gdzie);
              new QLineEdit(widok);
              return widok;
            }};
  }

  bool widac(const char* nazwa) const {
    const auto* const widok = okno.findChild<QWidget*>(nazwa);
    return widok && widok->isVisible();
  }
  // The start screen is recognised by its type and not by an object name, as the overlays are.
  bool widacStart() const {
    return std::ranges::any_of(okno.findChildren<QWidget*>(), [](const QWidget* w) {
      return dynamic_cast<const EkranStartowy*>(w) && w->isVisible();
    });
  }
  // Sent to the native window and not to a widget, so that Qt passes it on to whatever has the
  // focus, as with a real keyboard.
  void nacisnij(int klawisz, const QString& tekst = {}, Qt::KeyboardModifiers z = {}) {
    QKeyEvent zdarzenie(QEvent::KeyPress, klawisz, z, tekst);
    QCoreApplication::sendEvent(okno.windowHandle(), &zdarzenie);
  }
  void odczekaj() { poczekaj(uplyw(zycie, 30ms)); }

  SerwerTls serwer;  // so that the window asks nobody else
  // Declared before the window, the replaced functions are there when it is built and are still
  // there when it is destroyed.
  Podstawa<funkcje::projekty> projekty{[] { return std::vector<ProjektInfo>(); }};
  Podstawa<funkcje::otworz_projekt> otwieranie{
      [](IdProjektu id) { return ProjektOtwarty{.info = {.id = id}}; }};

  Zycie zycie;
  QWidget okno;
  MuravelApp* aplikacja =
      new MuravelApp({.edytor =
                          [](StanAplikacji&, const ProjektOtwarty& p) {
                            // The editor is named after its project, so widac("p1") tells not just
                            // that an editor is open but which project it has.
                            return nazwany(QString::fromStdString(p.info.id.tekst));
                          },
                      .nakladki = {nakladka("ustawienia"), nakladka("sciagawka")}},
                     okno);
  StanAplikacji& stan = aplikacja->stan();
};

TEST_F(MuravelAppTest, AProjectThatALaterStartAsksForOpensWhenTheWindowIsFree) {
  EXPECT_TRUE(widacStart());
  stan.pokaz("ustawienia");
  EXPECT_TRUE(widac("ustawienia"));

  Instancja& instancja = Instancja::wspolna();
  // The option without a value after it asks for nothing.
  instancja.przyjmij({"--otworz-projekt"});
  EXPECT_FALSE(instancja.oczekujacyProjekt());
  // Two projects are asked for at once, and the first one is opened. Other arguments are passed
  // over.
  instancja.przyjmij({"x", "--otworz-projekt", "p1", "--otworz-projekt", "p2"});
  EXPECT_TRUE(instancja.oczekujacyProjekt());  // not at once
  while (!stan.wFazie<FazaGotowe>()) odczekaj();
  // Opening a project took the overlay away, and the request is used up, so it can't open a second
  // time.
  EXPECT_FALSE(stan.nakladka());
  EXPECT_FALSE(instancja.oczekujacyProjekt());
  while (!widac("p1")) odczekaj();

  instancja.przyjmij({"--otworz-projekt", "p3"});  // the editor's to take
  // The window gets time to do the wrong thing: with an editor open the request must still be
  // waiting. It is taken once the start screen is back.
  odczekaj();
  EXPECT_EQ(instancja.oczekujacyProjekt()->tekst, "p3");
  stan.wrocNaPoczatek();
  while (!widac("p3")) odczekaj();
}

TEST_F(MuravelAppTest, RecordingsThatAnotherProgramSendsWaitOnTheStartScreen) {
  const Podstawa<funkcje::wolna_nazwa> nazwa([](NazwaProjektu n) { return n; });
  // An error and an overlay are both in the way. The recordings have to clear them, or they would
  // wait where nobody sees them.
  stan.pokazBlad("x");
  stan.pokaz("ustawienia");
  zapisz(folder_danych() / "Muravel/Most/do_muravela/a.json",
         R"({"host": "resolve", "pliki": ["/a.wav"]})");
  Most::wspolny().odswiez();
  while (stan.pliki().empty()) odczekaj();
  EXPECT_THAT(stan.pliki(), testing::ElementsAre("/a.wav"));
  EXPECT_TRUE(stan.wFazie<FazaPusta>());
  EXPECT_FALSE(stan.nakladka());
}

TEST_F(MuravelAppTest, KeysWorkWhereTheyAreMeant) {
  nacisnij(Qt::Key_Question, "?", Qt::ShiftModifier);
  EXPECT_TRUE(widac("sciagawka"));
  nacisnij(Qt::Key_Comma, ",", Qt::ControlModifier);
  EXPECT_TRUE(widac("ustawienia"));
  nacisnij(Qt::Key_Question, "?", Qt::ShiftModifier);  // another overlay has the keys
  EXPECT_TRUE(widac("ustawienia"));

  auto* const pole = okno.findChild<QWidget*>("ustawienia")->findChild<QLineEdit*>();
  // The field can have the focus only in an active window. Escape then goes to it first, and must
  // still close the overlay.
  okno.activateWindow();
  pole->setFocus();
  nacisnij(Qt::Key_Escape);
  EXPECT_FALSE(stan.nakladka());

  const Podstawa<funkcje::wolna_nazwa> nazwa([](NazwaProjektu n) { return n; });
  // Files chosen by keys: the place that asked for them still has the focus, but no use for Enter.
  zapamietajWejscie(QKeyEvent(QEvent::KeyPress, Qt::Key_Tab, {}));
  // Takes the first visible widget whose name begins like this and stops. The focus reason is Tab,
  // as it would be for somebody who works with the keys.
  const auto fokus = [this](const char* poczatek) {
    for (QWidget* widok : okno.findChildren<QWidget*>())
      if (widok->isVisible() && widok->accessibleName().startsWith(poczatek))
        return widok->setFocus(Qt::TabFocusReason);
  };
  fokus("drop a clip:");
  stan.wrzuc({"/a.wav"});
  nacisnij(Qt::Key_Return, "\r");
  // Enter goes on to the name only when there are files and a mode. Here the files are there but
  // no mode is chosen yet.
  EXPECT_FALSE(stan.krokNazwy());  // no mode
  stan.ustawTryb(Tryb::freeroam);
  nacisnij(Qt::Key_Enter, "\r");
  EXPECT_TRUE(stan.krokNazwy());
  stan.wrocDoTrybu();
  // The focus is on the mode itself this time. Since it is already chosen, Enter goes on instead
  // of choosing it again.
  fokus("Digest");  // it is chosen already
  nacisnij(Qt::Key_Return, "\r");
  EXPECT_TRUE(stan.krokNazwy());

  stan.otworz({"p"});
  while (!stan.wFazie<FazaGotowe>()) odczekaj();
  nacisnij(Qt::Key_Comma, ",", Qt::ControlModifier);  // the editor has its own keys
  EXPECT_FALSE(stan.nakladka());
}

TEST_F(MuravelAppTest, AFailureThatNobodyCatchesIsShownUntilEscape) {
  const auto widacPowod = [this] {
    return std::ranges::any_of(okno.findChildren<QWidget*>(), [](const QWidget* napis) {
      return napis->isVisible() && napis->accessibleName() == "There is nothing to export.";
    });
  };
  okno.activateWindow();
  aplikacja->pokazBlad(BladRdzenia("There is nothing to export."));
  EXPECT_TRUE(widacPowod());
  nacisnij(Qt::Key_Escape);
  EXPECT_FALSE(widacPowod());
}

// The answers are written to the shared settings, so they are removed afterwards. Otherwise the
// next test would begin with what this user had chosen.
struct PowitanieTest : MuravelAppTest {
  PowitanieTest() : MuravelAppTest(/*nowyUzytkownik=*/true) {}
  ~PowitanieTest() override {
    for (const char* klucz : {"upload.consent", "aktualizacje.automatyczne"})
      Ustawienia::wspolne().ustaw(klucz, nullptr);
  }

  Kontrolka* kontrolka(const QString& nazwa) const {
    for (QWidget* widok : okno.findChildren<QWidget*>())
      if (widok->accessibleName() == nazwa && widok->isVisible())
        return dynamic_cast<Kontrolka*>(widok);
    return nullptr;
  }
  void kliknij(const QString& nazwa) {
    // The next page may need a moment, so the button is waited for. The assertion leaves this
    // function if it never comes, before the null pointer would be used.
    ASSERT_TRUE(doczekaj([&] { return kontrolka(nazwa) != nullptr; })) << nazwa.toStdString();
    kontrolka(nazwa)->kliknij();
  }
};

TEST_F(PowitanieTest, ANewUserIsAskedBeforeAnythingElse) {
  // A project and a shortcut are both tried while the welcome is open. Neither may get past it,
  // and the project has to be kept for later.
  Instancja::wspolna().przyjmij({"--otworz-projekt", "p1"});
  nacisnij(Qt::Key_Comma, ",", Qt::ControlModifier);
  odczekaj();
  EXPECT_FALSE(stan.nakladka());
  EXPECT_FALSE(widacStart());
  EXPECT_TRUE(stan.wFazie<FazaPusta>());

  kliknij("Continue");
  kliknij("Not now");
  // The default given here is true, so a false can only be the stored answer.
  EXPECT_FALSE(Ustawienia::wspolne().czyBool("upload.consent", true));
  EXPECT_TRUE(Ustawienia::wspolne().czyBool("upload.zapytano", false));
  kliknij("Check for updates automatically");
  // The switch was turned off but not yet confirmed. The setting changes only with "Get started",
  // which is why the same question is asked twice.
  EXPECT_TRUE(Ustawienia::wspolne().czyBool("aktualizacje.automatyczne", true));
  kliknij("Get started");
  EXPECT_FALSE(Ustawienia::wspolne().czyBool("aktualizacje.automatyczne", true));
  while (!widac("p1")) odczekaj();  // what another start asked for meanwhile
}

TEST_F(MuravelAppTest, WhatIsNotThereIsNotOffered) {
  // No overlay of this name was given to the window. The request must not count as an open
  // overlay, because that would keep the question mark from working.
  stan.pokaz("zmiany");
  nacisnij(Qt::Key_Question, "?", Qt::ShiftModifier);  // nothing lies in the way
  EXPECT_TRUE(widac("sciagawka"));
}

}  // namespace
}  // namespace muravel::interfejs
