// What runs inside the other editing programs, in stand-ins of them, against this side.
#include <gmock/gmock.h>

#include <csignal>

#include "export/xml_montazu.h"
#include "foldery.h"
#include "interface/poczekaj.h"
#include "interface/stan/l10n.h"
#include "interface/stan/most.h"
#include "interface/stan/ustawienia.h"
#include "runner/proces.h"

namespace muravel::interfejs {
namespace {

namespace fs = std::filesystem;
using namespace std::chrono_literals;
using enum ProgramMostu;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;

struct MostProgramyTest : testing::Test {
  MostProgramyTest() {
    ustawJezyk("en");
    srodowisko.insert("APPDATA", QString::fromStdString(folder.sciezka()));
    most.start();
  }
  ~MostProgramyTest() override { ustawJezyk(""); }

  static std::string plik(const char* nazwa) { return odniesienia / "../interface/stan" / nazwa; }

  std::unique_ptr<Proces> uruchom(ProgramMostu program, const char* strona = "lacze.html") const {
    auto proces = std::make_unique<Proces>();
    proces->setProcessEnvironment(srodowisko);
    const fs::path czesci = folder_programu / "most";
    const std::vector<std::string> polecenie =
        program == resolve
            ? std::vector<std::string>{"luajit", plik("resolve_probny.lua"), czesci / "Muravel.lua"}
            : std::vector<std::string>{"node", plik("premiere_probne.js"),
                                       czesci / "premiere/pl.muravel.most", strona};
    QStringList slowa = tekstyQt(polecenie);
    const QString co = slowa.takeFirst();
    proces->start(co, slowa);
    return proces;
  }
  void czekajNa(ProgramMostu program) {
    while (!most.polaczony(program)) poczekaj(uplyw(zycie, 20ms)), most.odswiez();
  }

  // Two recordings: 2 s of the first from its second 1 on, then 0.4 s of the other.
  fs::path wyeksportowana(ProgramMostu program) const {
    const OpisMediow opis{.dzwiek = {{.czestotliwosc = 48000, .kanalow = 2}},
                          .obraz = StrumienWideo{.klatek_na_sekunde = 25,
                                                 .szerokosc = 1920,
                                                 .wysokosc = 1080,
                                                 .szerokosc_zapisu = 1920,
                                                 .wysokosc_zapisu = 1080},
                          .trwanie = 60};
    // Times are in thousandths of a second, as czestotliwosc is 1000: the second clip takes 5000
    // to 5400 of its source and stands at 2000, which the host later reports as 2+0.4 from 5.
    const MontazEksportu montaz{.nazwa = "Talk",
                                .zrodla = {{"/a.mov", opis}, {"/b.mov", opis}},
                                .klipy = {{{}, 0, 1000, 3000, 0}, {{}, 1, 5000, 5400, 2000}},
                                .czestotliwosc = 1000};
    const bool dlaResolve = program == resolve;
    const fs::path os = most.katalogWysylki(program) / (dlaResolve ? "Talk.fcpxml" : "Talk.xml");
    zapisz(os, dlaResolve ? xml_fcpxml(montaz) : xml_fcp7(montaz));
    return os;
  }
  OdpowiedzMostu wyslij(ProgramMostu program, const fs::path& os, const std::string& nazwa) {
    return poczekaj(most.wyslij(zycie, os, program, nazwa, [] { return false; }));
  }

  KatalogProbny folder;
  Most most{folder / "Muravel/Most", InstalatorMostu({.dane = folder.sciezka()}), 30s};
  QProcessEnvironment srodowisko = QProcessEnvironment::systemEnvironment();
  Zycie zycie;
};

struct MostOsieTest : MostProgramyTest, testing::WithParamInterface<ProgramMostu> {};

TEST_P(MostOsieTest, ATimelineArrivesWithEveryClipAtItsPlace) {
  const ProgramMostu program = GetParam();
  const fs::path skrzynka = folder / "Muravel/Most" / folderProgramu(program) / "do_hosta";
  // Put there before the host starts. If it were carried out, its line would come ahead of the
  // "Talk 3" line expected below.
  zapisz(skrzynka / "dawna.json", R"({"rodzaj": "os", "xml": "/x", "nazwa": "of yesterday"})");
  // These two names are taken, so "Talk" arrives as "Talk 3" and, sent again, as "Talk 4".
  srodowisko.insert("OSIE", "Talk;Talk 2");
  const auto host = uruchom(program);
  czekajNa(program);
  EXPECT_EQ(most.nazwaProjektu(program), "Film \"1\"");
  if (program == resolve) EXPECT_EQ(host->linia(), "Muravel: connected");

  const std::string klipy = ": 0+2 from 1 of file:///a.mov, 2+0.4 from 5 of file:///b.mov";
  for (const std::string nazwa : {"Talk 3", "Talk 4"}) {
    EXPECT_EQ(wyslij(program, wyeksportowana(program), "Talk").nazwa, nazwa);
    EXPECT_EQ(host->linia(), nazwa + klipy);
    EXPECT_EQ(host->linia(), "shown: " + nazwa);
  }
  // Signs with a meaning of their own in XML, in JSON and in text replacement; the name has to
  // come back unchanged.
  const std::string trudna = R"(Ola & <"Łukasz"> $& %1)";
  EXPECT_EQ(wyslij(program, wyeksportowana(program), trudna).nazwa, trudna);

  // Half a timeline, and none: the program says no in words for people, and goes on.
  const fs::path os = wyeksportowana(program);
  // This file is there but cannot be read as a timeline, the other one does not exist; both must
  // be refused with the same words.
  fs::resize_file(os, 300);
  for (const fs::path& zla : {os, folder / "none.xml"}) {
    try {
      wyslij(program, zla, "half");
      ADD_FAILURE();
    } catch (const BladDoPokazania& blad) {
      EXPECT_THAT(blad.tekst(), EndsWith(" could not read the timeline"));
    }
  }
  EXPECT_EQ(wyslij(program, wyeksportowana(program), "whole").nazwa, "whole");
  EXPECT_TRUE(fs::is_empty(skrzynka));

  // A program that hangs.
  ::kill(static_cast<pid_t>(host->processId()), SIGSTOP);
  // A second Most on the same folder, with 1 s of patience instead of 30. It has to look once
  // before it sends, to learn that the stopped program was there a moment ago.
  Most niecierpliwy(folder / "Muravel/Most", InstalatorMostu({}), 1s);
  niecierpliwy.odswiez();
  EXPECT_THROW(poczekaj(niecierpliwy.wyslij(zycie, os, program, "never", [] { return false; })),
               BladDoPokazania);
  // A request that got no answer is taken back, or the program would carry it out on waking.
  EXPECT_TRUE(fs::is_empty(skrzynka));
}

INSTANTIATE_TEST_SUITE_P(, MostOsieTest, testing::ValuesIn(programyMostu),
                         [](const auto& p) { return std::string(folderProgramu(p.param)); });

TEST_F(MostProgramyTest, SelectedClipsComeFromResolveWhenTheScriptIsChosenAgain) {
  const auto pierwszy = uruchom(resolve);
  czekajNa(resolve);
  // With another copy running and nothing selected, the script only gives advice; the first one
  // goes on running, as the end of the test checks.
  EXPECT_EQ(uruchom(resolve)->linia(),
            "Muravel: select clips in the media pool, then choose Workspace > Scripts > Muravel "
            "again");
  // A semicolon separates the paths. The quotes, the backslash and the ż have to survive the way
  // through the message.
  srodowisko.insert("WYBRANE", R"(/a "b".mov;C:\ż.wav)");
  for (const char* wersja : {"18", "20"}) {
    srodowisko.insert("WERSJA", wersja);
    EXPECT_EQ(uruchom(resolve)->linia(), "Muravel: clips sent to Muravel: 2");
    most.odswiez();
    EXPECT_EQ(most.zadanie()->nadawca(), "Resolve");
    EXPECT_THAT(most.wez()->pliki, ElementsAre("/a \"b\".mov", "C:\\ż.wav"));
  }
  EXPECT_EQ(pierwszy->state(), QProcess::Running);
}

TEST_F(MostProgramyTest, SelectedClipsComeFromThePanelInPremiere) {
  // The panel is a page of its own and runs without lacze.html: the task waits in the folder until
  // odswiez finds it.
  EXPECT_EQ(uruchom(premiere, "panel.html")->linia(), "Select clips in the project panel first.");
  srodowisko.insert("WYBRANE", R"(/a "b".mov;C:\ż.wav)");
  EXPECT_EQ(uruchom(premiere, "panel.html")->linia(),
            "Clips sent: 2. Muravel opens them as soon as it runs.");
  most.odswiez();
  EXPECT_EQ(most.zadanie()->nadawca(), "Premiere");
  EXPECT_THAT(most.wez()->pliki, ElementsAre("/a \"b\".mov", "C:\\ż.wav"));
}

TEST_F(MostProgramyTest, AnOldScriptEndsForItsSuccessor) {
  const auto skrypt = uruchom(resolve);
  czekajNa(resolve);
  // Leaves a "koniec" message and waits until the script has removed it, so that what follows is
  // the effect of a message already read.
  const auto koniec = [&](std::int64_t czas) {
    const fs::path plik = folder / "Muravel/Most/resolve/do_hosta/k.json";
    zapisz_calosc(plik, Json{{"id", "k"}, {"rodzaj", "koniec"}, {"czas", czas}}.dump());
    while (fs::exists(plik)) poczekaj(uplyw(zycie, 20ms));
  };
  const std::int64_t teraz = std::time(nullptr);
  koniec(teraz - 100);  // meant for one before it
  // A script ends only for a message newer than itself: 100 s back leaves it running, 1 s ahead
  // ends it.
  EXPECT_FALSE(skrypt->waitForFinished(300));
  koniec(teraz + 1);
  EXPECT_EQ(skrypt->koniec(), 0);
  // Without its sign of life it stops counting as connected at once, not seconds later.
  EXPECT_FALSE(fs::exists(folder / "Muravel/Most/resolve/obecny.json"));
}

TEST_F(MostProgramyTest, AnEditionWithoutFilesSaysSo) {
  srodowisko.insert("WERSJA", "21.1");
  const auto skrypt = uruchom(resolve);
  EXPECT_THAT(skrypt->linia(), HasSubstr("the free edition up to 21.0"));
  EXPECT_EQ(skrypt->koniec(), 0);
}

}  // namespace
}  // namespace muravel::interfejs
