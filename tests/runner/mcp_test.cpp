// The program as an AI client starts it, without a display.
#include <gmock/gmock.h>

#include <nlohmann/json.hpp>

#include "foldery.h"
#include "runner/proces.h"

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
    serwer = uruchom(folder_programu / "muravel", {"--mcp"});
  }

  // The result of a call; nothing but messages may come before it.
  json wolaj(const char* metoda, const json& parametry) {
    const json prosba = {{"id", ++id}, {"method", metoda}, {"params", parametry}};
    serwer->write((prosba.dump() + "\n").c_str());
    for (;;) {
      const json odpowiedz = json::parse(serwer->linia());
      if (odpowiedz.contains("id")) return odpowiedz.at("result");
      EXPECT_EQ(odpowiedz["method"], "notifications/progress");
    }
  }
  std::string narzedzie(const char* nazwa, const json& argumenty) {
    const json wynik =
        wolaj("tools/call",
              {{"name", nazwa}, {"arguments", argumenty}, {"_meta", {{"progressToken", id}}}});
    return wynik["content"][0]["text"];
  }

  std::unique_ptr<Proces> serwer;
  int id = 0;
};

TEST_F(Mcp, AnAssistantCutsARecording) {
  EXPECT_EQ(wolaj("initialize", json::object())["serverInfo"]["name"], "muravel");
  EXPECT_THAT(narzedzie("muravel_cut", {{"path", nagranie().toStdString()}}),
              StartsWith("Cut ready in 0:"));
  EXPECT_THAT(narzedzie("muravel_transcript", {{"project", "talk"}}), HasSubstr("[KEEP] #0–"));

  const json slowo = {{{"action", "cut"}, {"from_word", 2}}};
  EXPECT_THAT(narzedzie("muravel_edit", {{"project", "talk"}, {"operations", slowo}}),
              testing::EndsWith(" · 1 of 5 words cut. Saved."));
  serwer->kill();
  serwer->waitForFinished();

  // What was said to be saved is there after the worst end.
  serwer = uruchom(folder_programu / "muravel", {"--mcp"});
  EXPECT_THAT(narzedzie("muravel_export", {{"project", "talk"}, {"format", "wav"}}),
              testing::EndsWith("talk_muravel.wav"));
  EXPECT_THAT(narzedzie("muravel_transcript", {{"project", "talk"}}), HasSubstr("5 words, 1 cut"));
  serwer->closeWriteChannel();
  EXPECT_EQ(serwer->koniec(), 0);
  EXPECT_EQ(serwer->readAllStandardOutput(), "");
}

// It went on in the old place, where nobody saw what it did any more.
TEST_F(Mcp, FollowsProjectsThatTheWindowMoves) {
  srodowisko.remove("MURAVEL_PROJEKTY");
  serwer = uruchom(folder_programu / "muravel", {"--mcp"});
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

TEST_F(Mcp, EndsInOrderWhenASignalAsksForIt) {
  wolaj("ping", json::object());
  serwer->terminate();
  EXPECT_EQ(serwer->koniec(), 0);
}

}  // namespace
}  // namespace muravel
