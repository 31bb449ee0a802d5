/*
 * Tests Most without another program: the tests write and read by hand the files that one would,
 * in a temporary folder. An obecny.json says that a program runs, do_hosta holds requests to it,
 * odpowiedzi its answers, and do_muravela the tasks it sends back. Most learns of changes when
 * odswiez looks, so the tests call it after they write; a sent request watches for its answer
 * itself while poczekaj runs the event loop. InstalatorMostu works on made-up program folders
 * beside them.
 */
#include "interface/stan/most.h"

#include <gmock/gmock.h>

#include "foldery.h"
#include "interface/poczekaj.h"
#include "interface/stan/l10n.h"
#include "interface/stan/ustawienia.h"
#include "katalog_probny.h"

namespace muravel::interfejs {
namespace {

namespace fs = std::filesystem;
using namespace std::chrono_literals;
using enum ProgramMostu;
using testing::ElementsAre;

double epoka() {
  return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}

// Stands in for waiting: the age of a file decides the order of tasks and whether a broken one is
// still being written.
void postarz(const fs::path& plik, std::chrono::seconds ile) {
  fs::last_write_time(plik, fs::file_time_type::clock::now() - ile);
}

struct MostTest : testing::Test {
  MostTest() {
    ustawJezyk("en");
    for (const char* podfolder : {"resolve/do_hosta", "resolve/odpowiedzi", "do_muravela"})
      fs::create_directories(folder / podfolder);
  }
  ~MostTest() override { ustawJezyk(""); }

  void obecny(const char* program, const std::string& json) {
    zapisz(folder / program / "obecny.json", json);
    most.odswiez();
  }
  void obecny(double sekundTemu = 0) {
    obecny("resolve", Json{{"czas", epoka() - sekundTemu}, {"projekt", "Film"}}.dump());
  }

  // The messages that wait for Resolve.
  std::vector<fs::path> prosby() const {
    std::vector<fs::path> pliki;
    for (const auto& wpis : fs::directory_iterator(folder / "resolve/do_hosta"))
      pliki.push_back(wpis.path());
    return pliki;
  }
  // The condition reads przerwane through this at each call, so a test can cancel after the
  // request is on its way.
  QCoro::Task<OdpowiedzMostu> wyslij() {
    return most.wyslij(zycie, "/ż.fcpxml", resolve, "Talk", [this] { return przerwane; });
  }
  template <class F>
  static std::string blad(F&& f) {
    try {
      f();
    } catch (const std::exception& wyjatek) {
      return wyjatek.what();
    }
    return "none";
  }

  KatalogProbny folder;
  // Both the sources and the computer to install on lie in the temporary folder; programy starts
  // empty, so no program counts as installed.
  InstalatorMostu::Miejsca komputer{
      .zrodla = folder / "zrodla", .dane = folder / "dane", .programy = folder / "programy"};
  Most most{folder.sciezka(), InstalatorMostu(komputer), 1s};
  bool przerwane = false;
  Zycie zycie;
};

TEST_F(MostTest, KnowsWhichProgramsRunBesideIt) {
  int zmian = 0;
  most.zmiany.sluchaj(zycie, [&] { ++zmian; });
  most.odswiez();
  EXPECT_FALSE(most.polaczony(resolve));
  EXPECT_EQ(zmian, 0);

  // A sign of life 5 s old still counts; the one of 7 s further down does not.
  obecny(5);
  EXPECT_TRUE(most.polaczony(resolve));
  EXPECT_FALSE(most.polaczony(premiere));
  EXPECT_EQ(most.nazwaProjektu(resolve), "Film");
  obecny(4);
  EXPECT_EQ(zmian, 1);                  // only its time is another one
  obecny("resolve", R"({"czas": 17)");  // half a file: what was known holds
  EXPECT_TRUE(most.polaczony(resolve));
  obecny(7);
  EXPECT_FALSE(most.polaczony(resolve));
  EXPECT_EQ(zmian, 2);

  const std::string teraz = std::to_string(epoka());
  // The extension goes whatever its case. Where no name is left, or it isn't a text, the program
  // is connected without one.
  const std::pair<std::string, std::optional<QString>> projekty[] = {
      {R"("Mój film.PRPROJ")", "Mój film"}, {R"(".prproj")", {}}, {"7", {}}, {"null", {}}};
  for (const auto& [projekt, nazwa] : projekty) {
    obecny("premiere", fmt::format(R"({{"czas": {}, "projekt": {}}})", teraz, projekt));
    EXPECT_TRUE(most.polaczony(premiere));
    EXPECT_EQ(most.nazwaProjektu(premiere), nazwa) << projekt;
  }
  obecny("resolve", fmt::format(R"({{"czas": "{}"}})", teraz));
  EXPECT_FALSE(most.polaczony(resolve));
}

TEST_F(MostTest, TakesRecordingsOneTaskAfterAnother) {
  const fs::path zadania = folder / "do_muravela";
  // Of this list only /b.mov is left: a number and an empty path are dropped.
  zapisz(zadania / "b.json", R"({"host": "premiere", "pliki": [5, "", "/b.mov"]})");
  zapisz(zadania / "a.JSON", R"({"host": 12, "pliki": ["/a.mov", "/a.wav"]})");
  zapisz(zadania / "c.json", R"({"host": "resolve", "pliki": []})");
  zapisz(zadania / "pisany.json", R"({"host": "resolve", "pli)");
  zapisz(zadania / "zepsuty.json", "{");
  zapisz(zadania / "d.json.tmp", R"({"pliki": ["/d.mov"]})");
  // It once ended the program: there wasn't enough stack to walk through it.
  const std::string gleboko = std::string(200'000, '[') + std::string(200'000, ']');
  zapisz(zadania / "gleboki.json", R"({"pliki": ["/e.mov"], "host": )" + gleboko + "}");
  postarz(zadania / "gleboki.json", 10s);
  // Age decides, not the name: b.json is 30 s old and comes before a.JSON with 20 s. The two that
  // cannot be read are 10 s old, old enough to be deleted, while the fresh pisany.json is left to
  // be finished.
  postarz(zadania / "b.json", 30s);
  postarz(zadania / "a.JSON", 20s);
  postarz(zadania / "zepsuty.json", 10s);

  most.odswiez();
  EXPECT_EQ(most.zadanie()->nadawca(), "Premiere");
  EXPECT_THAT(most.zadanie()->pliki, ElementsAre("/b.mov"));
  // Another look does not replace a task that nobody has taken yet.
  most.odswiez();
  EXPECT_THAT(most.wez()->pliki, ElementsAre("/b.mov"));
  most.odswiez();
  EXPECT_EQ(most.zadanie()->nadawca(), "12");
  EXPECT_THAT(most.wez()->pliki, ElementsAre("/a.mov", "/a.wav"));
  most.odswiez();
  EXPECT_FALSE(most.zadanie());

  // Nothing else is left than what is still being written.
  EXPECT_FALSE(fs::exists(zadania / "c.json"));
  EXPECT_FALSE(fs::exists(zadania / "zepsuty.json"));
  EXPECT_FALSE(fs::exists(zadania / "gleboki.json"));
  zapisz(zadania / "pisany.json", R"({"host": "resolve", "pliki": ["/c.mov"]})");
  most.odswiez();
  EXPECT_THAT(most.wez()->pliki, ElementsAre("/c.mov"));
}

TEST_F(MostTest, TellsWhatTheOtherProgramAnswered) {
  obecny();
  const std::pair<const char*, const char*> odpowiedzi[] = {
      {R"({"ok": true, "nazwa": "Talk 2"})", "Talk 2"},
      {R"({"ok": true})", "no name"},
      {R"({"ok": false, "blad": "disk full: „X”"})", "disk full: „X”"},
      {R"({"ok": "true", "blad": 4})", "Resolve did not respond."},
  };
  for (const auto& [odpowiedz, wynik] : odpowiedzi) {
    // The task runs up to its first wait inside the call, so the request is on the disk at once.
    auto zadanie = wyslij();
    ASSERT_EQ(prosby().size(), 1);
    const fs::path plik = prosby().front();
    const Json prosba = Json::parse(caly_plik(plik));
    EXPECT_EQ(prosba.at("id").get<std::string>() + ".json", plik.filename());
    EXPECT_EQ(prosba.at("rodzaj"), "os");
    EXPECT_EQ(prosba.at("xml"), "/ż.fcpxml");
    EXPECT_EQ(prosba.at("nazwa"), "Talk");

    // The answer lies under the file name of its request, which is how the two are matched.
    const fs::path dokad = folder / "resolve/odpowiedzi" / plik.filename();
    zapisz(dokad, R"({"ok": )");  // still writing when it's looked at
    // Less than the 1 s limit, so the task has to be waiting still, not given up on half an
    // answer.
    poczekaj(uplyw(zycie, 400ms));
    EXPECT_FALSE(zadanie.isReady());
    zapisz(dokad, odpowiedz);
    std::string tekst;
    const std::string powod =
        blad([&] { tekst = poczekaj(std::move(zadanie)).nazwa.value_or("no name"); });
    EXPECT_EQ(tekst.empty() ? powod : tekst, wynik);
    EXPECT_FALSE(fs::exists(dokad));
    fs::remove(plik);  // which the other side does
  }
}

TEST_F(MostTest, NobodyWaitsForEver) {
  // With neither a sign of life nor a Resolve.exe, the message is about installing, not about
  // silence.
  EXPECT_EQ(blad([&] { poczekaj(wyslij()); }),
            "DaVinci Resolve is not installed on this computer.");
  obecny();
  EXPECT_EQ(blad([&] { poczekaj(wyslij()); }), "Resolve did not respond.");
  EXPECT_THAT(prosby(), ElementsAre());
  auto zadanie = wyslij();
  przerwane = true;
  EXPECT_EQ(blad([&] { poczekaj(std::move(zadanie)); }), "export cancelled");
  EXPECT_THAT(prosby(), ElementsAre());
}

TEST_F(MostTest, BringsItsOwnPartIntoTheProgramsThatAreThere) {
  const fs::path resolveExe = "programy/Blackmagic Design/DaVinci Resolve/Resolve.exe";
  const fs::path skrypt =
      folder / "dane/Blackmagic Design/DaVinci Resolve/Support/Fusion/Scripts/Utility/Muravel.lua";
  const fs::path rozszerzenie = folder / "dane/Adobe/CEP/extensions/pl.muravel.most";
  zapisz(komputer.zrodla / "Muravel.lua", "new");
  zapisz(komputer.zrodla / "premiere/pl.muravel.most/CSXS/manifest.xml", "new");
  // The result tells whether an older part was replaced. With no program on the computer it is
  // false, and nothing is created.
  EXPECT_FALSE(InstalatorMostu(komputer).zainstaluj());
  EXPECT_FALSE(fs::exists(folder / "dane"));

  zapisz(folder / resolveExe, "");
  zapisz(folder / "programy/Adobe/Adobe Premiere Pro 2026/Adobe Premiere Pro.exe", "");
  EXPECT_FALSE(InstalatorMostu(komputer).zainstaluj());  // nothing was replaced
  EXPECT_EQ(caly_plik(skrypt), "new");
  EXPECT_EQ(caly_plik(rozszerzenie / "CSXS/manifest.xml"), "new");
  // Made an hour old so that a needless rewrite would show in its time.
  postarz(skrypt, 1h);
  const auto czas = fs::last_write_time(skrypt);
  EXPECT_FALSE(InstalatorMostu(komputer).zainstaluj());
  EXPECT_EQ(fs::last_write_time(skrypt), czas);

  zapisz(skrypt, "old");
  // The extension is replaced as a folder, so a leftover file of the old one goes too.
  zapisz(rozszerzenie / "old.js", "old");
  EXPECT_TRUE(InstalatorMostu(komputer).zainstaluj());
  EXPECT_EQ(caly_plik(skrypt), "new");
  EXPECT_FALSE(fs::exists(rozszerzenie / "old.js"));

  // Without a folder of programs the scripts belong to another place under dane.
  komputer.programy.reset();
  EXPECT_EQ(InstalatorMostu(komputer).katalogSkryptowResolve(),
            folder / "dane/DaVinciResolve/Fusion/Scripts/Utility");
}

TEST_F(MostTest, StartsInATidyFolder) {
  zapisz(folder / "programy/Blackmagic Design/DaVinci Resolve/Resolve.exe", "");
  zapisz(komputer.zrodla / "Muravel.lua", "new");
  zapisz(InstalatorMostu(komputer).katalogSkryptowResolve() / "Muravel.lua", "old");
  const fs::path dawna = folder / "resolve/osie/dawna", dzisiejsza = folder / "resolve/osie/dzis";
  zapisz(dawna / "a.fcpxml", "");
  zapisz(dzisiejsza / "a.fcpxml", "");
  // Only after the file is written, as creating it renews the folder's own time. 25 h is old
  // enough to be deleted.
  postarz(dawna, 25h);

  most.start();
  EXPECT_EQ(Json::parse(caly_plik(folder / "muravel.json")).at("jezyk"), "en");
  EXPECT_FALSE(fs::exists(dawna));
  EXPECT_TRUE(fs::exists(dzisiejsza / "a.fcpxml"));
  ASSERT_EQ(prosby().size(), 1);  // the old script may still run
  // Replacing the old script leaves a "koniec" with the current time, which a script started
  // earlier obeys.
  const Json prosba = Json::parse(caly_plik(prosby().front()));
  EXPECT_EQ(prosba.at("rodzaj"), "koniec");
  EXPECT_NEAR(prosba.at("czas").get<std::int64_t>(), epoka(), 5);
}

}  // namespace
}  // namespace muravel::interfejs
