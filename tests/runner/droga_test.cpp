// The whole program on a screen of its own, with real keys and a real mouse.
#include <gmock/gmock.h>

#include "foldery.h"
#include "runner/serwer_mcp.h"

namespace muravel {
namespace {

using testing::AllOf;
using testing::EndsWith;
using testing::HasSubstr;
using testing::StartsWith;

// Gives each test an empty home, a screen and the tests' models. The screen starts while the
// members are set up, before the constructor's body, which then waits for its number and passes it
// on as DISPLAY. Programs get the environment as it is when they start, so later changes to
// srodowisko reach only those started after them.
struct Droga : ProcesyTest {
  Droga() {
    srodowisko.insert("DISPLAY", QString::fromStdString(":" + ekran->linia()));
    srodowisko.insert("MURAVEL_MODELE", QString::fromStdString(modele_probne));
    srodowisko.insert("MURAVEL_PROJEKTY", QString::fromStdString(projekty));
    // Not the first start of this user.
    zapisz(dane / "ustawienia.json", R"({"upload.zapytano": true, "wskazowki.pokazane": true})");
  }

  // Whether xdotool could do it: "mousemove 10 10 click 1".
  bool zrob(const QString& co) const { return uruchom("xdotool", co.split(' '))->koniec() == 0; }

  // Repeats the deed until it has worked: nothing tells when a screen is ready for it.
  template <class F, class G>
  static bool az(F&& skutek, G&& czyn) {
    // Looks before it acts, so a deed isn't repeated once it has worked. The pauses alone make
    // about 20 seconds before it gives up.
    for (int proba = 0; proba < 100; ++proba) {
      if (skutek()) return true;
      czyn();
      QThread::msleep(200);
    }
    return false;
  }

  std::optional<std::filesystem::path> projekt() const {  // the only one, when it is complete
    // Iterating over a folder that isn't there would throw, and the program makes it only later.
    if (!std::filesystem::exists(projekty)) return std::nullopt;
    for (const auto& wpis : std::filesystem::directory_iterator(projekty))
      if (std::filesystem::exists(wpis.path() / "opis.json")) return wpis.path();
    return std::nullopt;
  }

  // The order matters: wyjatek is built from dane, and all of them from the folder in the base.
  std::filesystem::path projekty = folder / "projekty";
  std::filesystem::path dane = folder / ".local/share/Muravel";
  std::filesystem::path wyjatek = dane / "ostatni-wyjatek.txt";
  // With -displayfd 1 Xvfb picks a free display itself and prints its number once it is ready.
  std::unique_ptr<Proces> ekran =
      uruchom("Xvfb", {"-displayfd", "1", "-screen", "0", "1300x740x24"});
};

// At 200 % on a Full HD screen play and export lay below its edge, and nothing brought them back.
TEST_F(Droga, TheWindowFitsAScreenThatEnlargesEverything) {
  // The 1300 by 740 pixels then hold only about 867 by 493 units of the interface.
  srodowisko.insert("QT_SCALE_FACTOR", "1.5");
  const auto program = uruchom(folder_programu / "muravel", {});
  const auto okno = uruchom("xdotool", {"search", "--sync", "--onlyvisible", "--name", "muravel",
                                        "getwindowgeometry", "--shell"});
  EXPECT_EQ(okno->koniec(), 0);
  std::map<QByteArray, int> gdzie;
  for (const QByteArray& linia : okno->readAllStandardOutput().split('\n'))
    gdzie[linia.split('=').front()] = linia.split('=').back().toInt();
  // A missing key reads as 0, so without this check the next two would pass when no window was
  // found.
  EXPECT_GT(gdzie["WIDTH"], 0);
  EXPECT_LE(gdzie["X"] + gdzie["WIDTH"], 1300);
  EXPECT_LE(gdzie["Y"] + gdzie["HEIGHT"], 740);
}

TEST_F(Droga, ARecordingThatIsChosenAndNamedBecomesAProject) {
  const QString plik = nagranie();
  const auto program = uruchom(folder_programu / "muravel", {});
  ASSERT_TRUE(zrob("search --sync --onlyvisible --name muravel windowfocus"));

  // Without --sync the search fails at once when there is no such window, so zrob tells whether
  // the dialog is open.
  const QString wybor = "search --onlyvisible --name recordings";
  ASSERT_TRUE(az([&] { return zrob(wybor); }, [&] { zrob("mousemove 475 290 click 1"); }));
  // Here success is the reverse: the dialog must be gone. The path is typed as one argument only
  // while it holds no space, since zrob splits at each one.
  ASSERT_TRUE(az([&] { return !zrob(wybor); },
                 [&] {  // into the name's field, wherever a late click went, over what is there
                   zrob("key alt+n ctrl+a") && zrob("type --delay 50 " + plik) &&
                       zrob("key Return");
                 }));

  // The left one of the modes, wherever it stands; on to the name; begin.
  int y = 340;
  // The height is searched for: each try clicks 20 pixels lower, from 340 to 500, and then starts
  // again from the top, which makes nine heights.
  ASSERT_TRUE(az([&] { return projekt().has_value(); },
                 [&] {
                   zrob(QString("mousemove 355 %1 click 1 key Return").arg(y));
                   y = y < 500 ? y + 20 : 340;
                 }));
  // This asks the program to end rather than killing it, so exit code 0 shows that it closed in
  // order.
  program->terminate();
  EXPECT_EQ(program->koniec(), 0);
  EXPECT_FALSE(std::filesystem::exists(wyjatek));
}

TEST_F(Droga, TheLastEditIsSavedWhenTheWindowCloses) {
  srodowisko.insert("MURAVEL_ANALIZUJ", nagranie());
  const auto program = uruchom(folder_programu / "muravel", {});
  ASSERT_TRUE(zrob("search --sync --onlyvisible --name muravel windowfocus"));
  // Empty until there is a complete project, so it can be polled from the start.
  const auto montaz = [this] {
    const auto katalog = projekt();
    return katalog ? caly_plik(*katalog / "montaz.json") : "";
  };
  const auto przerwy = [&] { return montaz().find("\"cisza\":true") != std::string::npos; };
  // Until the editor is there. It saves by itself 0.8 s after the last change.
  ASSERT_TRUE(az(przerwy, [&] {
    zrob("key s");
    // Longer than the 0.8 s, so the edit is on disk before the next look, and no late save is
    // pending when zapisany is read.
    QThread::msleep(1000);
  }));
  const std::string zapisany = montaz();
  ASSERT_TRUE(zrob("key s"));
  // Shorter than the 0.8 s: the second change can reach the disk only through closing. The file
  // must have grown by it.
  QThread::msleep(100);
  program->terminate();
  EXPECT_EQ(program->koniec(), 0);
  EXPECT_GT(montaz().size(), zapisany.size());
}

// The window wrote its old edit over what the assistant had saved.
TEST_F(Droga, AnAssistantEditsWhatTheWindowShows) {
  // The server starts without a display, as AI clients start it; the window then gets the full
  // environment back.
  const QProcessEnvironment okna = srodowisko;
  for (const char* nazwa : {"DISPLAY", "XDG_RUNTIME_DIR"}) srodowisko.remove(nazwa);
  SerwerMcp asystent{uruchom(folder_programu / "muravel", {"--mcp"})};
  asystent.narzedzie("muravel_cut", {{"path", nagranie().toStdString()}});
  srodowisko = okna;
  const auto program = uruchom(folder_programu / "muravel", {});
  ASSERT_TRUE(zrob("search --sync --onlyvisible --name muravel windowfocus"));
  EXPECT_THAT(asystent.narzedzie("muravel_open_in_app", {{"project", "talk"}}),
              StartsWith("Opened \"talk\""));

  const auto montaz = [&] { return caly_plik(*projekt() / "montaz.json"); };
  const std::string caly = montaz();
  QThread::msleep(3000);  // the editor is there
  EXPECT_THAT(
      asystent.narzedzie("muravel_edit", {{"project", "talk"},
                                          {"operations", {{{"action", "cut"}, {"from_word", 2}}}}}),
      EndsWith("Saved."));
  const std::string pociety = montaz();
  // Three times the 0.8 s after which the window saves by itself. If it still held its old edit,
  // it would have written it by now.
  QThread::msleep(2500);
  EXPECT_EQ(montaz(), pociety);
  ASSERT_TRUE(zrob("key ctrl+z"));  // the window has it as a step
  // The empty deed makes this plain waiting until the undone edit is saved.
  EXPECT_TRUE(az([&] { return montaz() != pociety; }, [] {}));
  EXPECT_THAT(asystent.narzedzie("muravel_transcript", {{"project", "talk"}}),
              HasSubstr("5 words, 0 cut"));
  ASSERT_TRUE(zrob("key ctrl+shift+z"));
  // Too short for the window's own saving, so the redone cut must be written on closing.
  QThread::msleep(100);
  program->terminate();
  EXPECT_EQ(program->koniec(), 0);
  EXPECT_THAT(asystent.narzedzie("muravel_transcript", {{"project", "talk"}}),
              HasSubstr("5 words, 1 cut"));
}

TEST_F(Droga, ACutGoesToResolveAndItsClipsComeBack) {
  const QString plik = nagranie();
  srodowisko.insert("MURAVEL_ANALIZUJ", plik);
  const auto analiza = uruchom(folder_programu / "muravel", {});
  // The first run only makes the project that the second one opens.
  ASSERT_TRUE(az([&] { return projekt().has_value(); }, [] {}));
  analiza->terminate();
  EXPECT_EQ(analiza->koniec(), 0);

  // No test run any more: those talk to no other program.
  srodowisko.remove("MURAVEL_ANALIZUJ");
  const auto program = uruchom(folder_programu / "muravel",
                               {"--otworz-projekt", QString::fromStdString(projekt()->filename())});
  const auto resolve = [&] {
    const std::string atrapa = odniesienia / "../interface/stan/resolve_probny.lua";
    const std::string skrypt = folder_programu / "most/Muravel.lua";
    return uruchom("luajit", {QString::fromStdString(atrapa), QString::fromStdString(skrypt)});
  };
  ASSERT_TRUE(zrob("search --sync --onlyvisible --name muravel windowfocus"));
  // The script is started only when the program has made its folder for messages.
  ASSERT_TRUE(az([&] { return std::filesystem::exists(dane / "Most/do_muravela"); }, [] {}));
  const auto host = resolve();
  EXPECT_EQ(host->linia(), "Muravel: connected");
  // Looks for output without taking it, so the line is still there for the check below. Each
  // failed look waits up to 300 ms and then tries the export again.
  ASSERT_TRUE(az([&] { return host->canReadLine() || host->waitForReadyRead(300); },
                 [&] { zrob("key ctrl+e sleep 0.5 mousemove 625 554 click 1"); }));
  EXPECT_THAT(host->linia(), AllOf(StartsWith("talk: 0+"), EndsWith("talk.wav")));
  EXPECT_EQ(host->linia(), "shown: talk");

  srodowisko.insert("WYBRANE", plik);
  EXPECT_EQ(resolve()->linia(), "Muravel: clips sent to Muravel: 1");
  const auto wyslane = [&] { return !std::filesystem::is_empty(dane / "Most/do_muravela"); };
  // An empty folder means that the program has taken the clips.
  ASSERT_TRUE(az([&] { return !wyslane(); }, [] {}));
  program->terminate();
  EXPECT_EQ(program->koniec(), 0);
  EXPECT_FALSE(std::filesystem::exists(wyjatek));
}

TEST_F(Droga, ScriptsDriveTheWindowWithoutKeysAndMouse) {
  // The list starts with a blank entry, which must not keep the recording after it from becoming a
  // project.
  srodowisko.insert("MURAVEL_ANALIZUJ", " ;" + nagranie());
  const auto analiza = uruchom(folder_programu / "muravel", {});
  ASSERT_TRUE(az([&] { return projekt().has_value(); }, [] {}));

  srodowisko.remove("MURAVEL_ANALIZUJ");
  // Part of the name in another case is enough to find "talk".
  srodowisko.insert("MURAVEL_OTWORZ_PROJEKT", "TAL");
  const QString folderObrazow = QString::fromStdString(folder.sciezka());
  srodowisko.insert(
      "MURAVEL_ZRZUT",
      QString("%1/late@home.png@900; %1/soon.png@300;%1/no/folder.png@0").arg(folderObrazow));
  const auto zrzuty = uruchom(folder_programu / "muravel", {});
  EXPECT_THAT(zrzuty->linia(), StartsWith("MURAVEL_OTWORZ_PROJEKT: „talk\" ("));
  EXPECT_THAT(zrzuty->linia(), AllOf(HasSubstr("(asynchroniczny)"), EndsWith("/no/folder.png")));
  EXPECT_THAT(zrzuty->linia(), EndsWith("/soon.png"));
  EXPECT_THAT(zrzuty->linia(), EndsWith("/late@home.png"));
  EXPECT_TRUE(std::filesystem::exists(folder / "late@home.png"));
  // Unlike in the tests above, this file is expected here: one picture was meant for a folder that
  // doesn't exist. The other pictures still had to be made.
  EXPECT_TRUE(std::filesystem::exists(wyjatek));
}

}  // namespace
}  // namespace muravel
