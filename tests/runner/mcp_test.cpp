// The program as an AI client starts it, without a display.
#include <gmock/gmock.h>

#include "foldery.h"
#include "runner/serwer_mcp.h"

namespace muravel {
namespace {

using nlohmann::json;
using testing::HasSubstr;
using testing::StartsWith;

struct Mcp : ProcesyTest {
  Mcp() {
    srodowisko.insert("MURAVEL_MODELE", QString::fromStdString(modele_probne));
    srodowisko.insert("MURAVEL_PROJEKTY", QString::fromStdString(folder / "projekty"));
    srodowisko.insert("MURAVEL_DEBUG", "1");  // prints what it does to standard output
    serwer.proces = nowySerwer();
  }

  std::unique_ptr<Proces> nowySerwer() const {
    return uruchom(folder_programu / "muravel", {"--mcp"});
  }
  json wolaj(const char* metoda, const json& parametry) { return serwer.wolaj(metoda, parametry); }
  std::string narzedzie(const char* nazwa, const json& argumenty) {
    return serwer.narzedzie(nazwa, argumenty);
  }

  SerwerMcp serwer;
};

TEST_F(Mcp, AnAssistantCutsARecording) {
  EXPECT_EQ(wolaj("initialize", json::object())["serverInfo"]["name"], "muravel");
  EXPECT_THAT(narzedzie("muravel_cut", {{"path", nagranie().toStdString()}}),
              StartsWith("Cut ready in 0:"));
  EXPECT_THAT(narzedzie("muravel_transcript", {{"project", "talk"}}), HasSubstr("[KEEP] #0–"));

  const json slowo = {{{"action", "cut"}, {"from_word", 2}}};
  EXPECT_THAT(narzedzie("muravel_edit", {{"project", "talk"}, {"operations", slowo}}),
              testing::EndsWith(" · 1 of 5 words cut. Saved."));
  serwer.proces->kill();
  serwer.proces->waitForFinished();

  // What was said to be saved is there after the worst end.
  serwer.proces = nowySerwer();
  EXPECT_THAT(narzedzie("muravel_export", {{"project", "talk"}, {"format", "wav"}}),
              testing::EndsWith("talk_muravel.wav"));
  EXPECT_THAT(narzedzie("muravel_transcript", {{"project", "talk"}}), HasSubstr("5 words, 1 cut"));
  serwer.proces->closeWriteChannel();
  EXPECT_EQ(serwer.proces->koniec(), 0);
  EXPECT_EQ(serwer.proces->readAllStandardOutput(), "");
}

// It went on in the old place, where nobody saw what it did any more.
TEST_F(Mcp, FollowsProjectsThatTheWindowMoves) {
  srodowisko.remove("MURAVEL_PROJEKTY");
  serwer.proces = nowySerwer();
  EXPECT_THAT(narzedzie("muravel_cut", {{"path", nagranie().toStdString()}}),
              StartsWith("Cut ready in 0:"));
  const std::filesystem::path dane = folder / ".local/share/Muravel", nowe = folder / "new";
  std::filesystem::create_directory(nowe);
  std::filesystem::rename(dane / "Projekty", nowe / "Muravel-projekty");
  zapisz(dane / "ustawienia.json", json{{"miejsca.projekty", nowe.string()}}.dump());

  const json slowo = {{{"action", "cut"}, {"from_word", 2}}};
  EXPECT_THAT(narzedzie("muravel_edit", {{"project", "talk"}, {"operations", slowo}}),
              testing::EndsWith(" Saved."));
  EXPECT_FALSE(std::filesystem::exists(dane / "Projekty"));
}

// Of two edits within the same milliseconds one was gone, and both had said "Saved."
TEST_F(Mcp, TwoServersEditOneProjectAtOnce) {
  narzedzie("muravel_cut", {{"path", nagranie().toStdString()}});
  SerwerMcp drugi{nowySerwer()};
  drugi.narzedzie("muravel_transcript", {{"project", "talk"}});
  for (const char* akcja : {"cut", "restore", "cut", "restore", "cut"}) {
    const auto zmien = [&](SerwerMcp& s, int slowo) {
      s.zacznij("muravel_edit",
                {{"project", "talk"}, {"operations", {{{"action", akcja}, {"from_word", slowo}}}}});
    };
    zmien(serwer, 1);
    zmien(drugi, 3);
    for (SerwerMcp* s : {&serwer, &drugi}) EXPECT_THAT(s->tekst(), testing::EndsWith(" Saved."));
    for (SerwerMcp* s : {&serwer, &drugi})
      EXPECT_THAT(s->narzedzie("muravel_transcript", {{"project", "talk"}}),
                  HasSubstr(std::string(akcja) == "cut" ? "5 words, 2 cut" : "5 words, 0 cut"));
  }
}

// It said "Opened", and nothing did: AI clients start their servers without a display.
TEST_F(Mcp, SaysThatNoWindowOpened) {
  narzedzie("muravel_cut", {{"path", nagranie().toStdString()}});
  EXPECT_THAT(narzedzie("muravel_open_in_app", {{"project", "talk"}}),
              StartsWith("Could not open Muravel's window: "));
}

TEST_F(Mcp, EndsInOrderWhenASignalAsksForIt) {
  wolaj("ping", json::object());
  serwer.proces->terminate();
  EXPECT_EQ(serwer.proces->koniec(), 0);
}

}  // namespace
}  // namespace muravel
