#include "interface/stan/l10n.h"

#include <gmock/gmock.h>

#include <regex>

#include "foldery.h"
#include "interface/bridge/odpowiedz.h"
#include "platforma/pliki.h"
#include "wspolne/teksty_bledow.h"

namespace muravel::interfejs {
namespace {

struct L10n : testing::Test {
  ~L10n() override { ustawJezyk(""); }
};

TEST_F(L10n, SpeaksTheUsersLanguage) {
  struct {
    const char* tekst;
    QStringList argumenty;
    const char *polski, *angielski;
  } const przypadki[] = {
      {"{0} hr ago", {"3"}, "3 godz. temu", "3 hr ago"},
      {"{0} clips joined · {1} cuts",
       {"2", "7"},
       "połączone klipy: 2 · cięcia: 7",
       "2 clips joined, 7 cuts"},
      {"nobody knows {0} and {1}",
       {"this"},
       "nobody knows this and {1}",
       "nobody knows this and {1}"},
      // What an argument says isn't a placeholder.
      {"server rejected ({0}): {1}",
       {"{1}", "{0}"},
       "serwer odmówił ({1}): {0}",
       "server rejected ({1}): {0}"},
  };
  for (const auto& p : przypadki) {
    ustawJezyk("pl");
    EXPECT_EQ(T(p.tekst, p.argumenty).toStdString(), p.polski);
    ustawJezyk("en");
    EXPECT_EQ(T(p.tekst, p.argumenty).toStdString(), p.angielski);
  }
}

TEST_F(L10n, TranslatesFailuresOfTheCore) {
  struct {
    const char *rdzen, *polski, *angielski;
  } const przypadki[] = {
      {"analiza: There is nothing to export.", "Nie ma czego eksportować.",
       "There is nothing to export."},
      {"There is nothing to export.\n\nStack backtrace:\n  0: main", "Nie ma czego eksportować.",
       "There is nothing to export."},
      {"There is nothing to export. Really.", "There is nothing to export. Really.",
       "There is nothing to export. Really."},
      {"„a (1).mp4” has no audio. The app uses audio to calculate cuts.",
       "„a (1).mp4” nie ma ścieżki dźwiękowej, a program tnie po dźwięku.",
       "„a (1).mp4” has no audio. The app uses audio to calculate cuts."},
      // What the core says in Polish, and reasons that the system gives in English.
      {"nie ma projektu 7", "Tego projektu już nie ma.", "This project is not there any more."},
      {"analiza: zapis: No space left on device",
       "Nie udało się zapisać dźwięku.\nPowód: na dysku brakuje miejsca",
       "The sound could not be written.\nReason: No space left on device"},
      {"biblioteka: zły JSON: EOF at line 1",
       "Pliki tego projektu są uszkodzone.\nPowód: EOF at line 1",
       "The files of this project are damaged.\nReason: EOF at line 1"},
  };
  for (const auto& p : przypadki) {
    ustawJezyk("en");
    EXPECT_EQ(tekstBleduRdzenia(BladRdzenia(p.rdzen)).toStdString(), p.angielski);
    ustawJezyk("pl");
    EXPECT_EQ(tekstBleduRdzenia(BladRdzenia(p.rdzen)).toStdString(), p.polski);
  }

  const std::string dluga = std::regex_replace(
      std::regex_replace(teksty_bledow::nie_otwarto, std::regex("\\{0\\}"), "a.mov"),
      std::regex("\\{1\\}"), "no such file\n\nCaused by:\n    a reason");
  const std::string polska = tekstBleduRdzenia(BladRdzenia(dluga)).toStdString();
  EXPECT_THAT(polska, testing::StartsWith("Nie umiem otworzyć „a.mov”."));
  EXPECT_THAT(polska, testing::EndsWith("Powód: no such file\n\nCaused by:\n    a reason"));
}

TEST_F(L10n, NamesStagesForPeople) {
  ustawJezyk("en");
  const std::pair<const char*, const char*> przypadki[] = {
      {"transkrypcja", "transcribing"},
      {"extracting track 2: Mic", "extracting track 2: Mic"},
      {"placing Cam A…", "placing Cam A…"},
      {"placing tracks on the timeline…", "placing tracks on the timeline…"},
      {"something new", "something new"},
  };
  for (const auto& [etap, tekst] : przypadki) EXPECT_EQ(etapPoLudzku(etap).toStdString(), tekst);
  ustawJezyk("pl");
  EXPECT_EQ(etapPoLudzku("placing Cam A…").toStdString(), "układam Cam A…");
  EXPECT_EQ(etapPoLudzku("synchronizing by sound…").toStdString(), "synchronizuję po dźwięku…");
}

// Every text that a source passes to T, as the compiler would join its pieces.
std::vector<std::string> napisy(std::string zrodlo) {
  zrodlo = std::regex_replace(zrodlo, std::regex(R"((^|\n) *//[^\n]*)"), "$1");
  static const std::regex wywolanie(R"re(\bT\(\s*((?:"(?:[^"\\]|\\.)*"\s*)+))re");
  static const std::regex kawalek(R"re("((?:[^"\\]|\\.)*)")re");
  std::vector<std::string> wynik;
  for (std::sregex_iterator w(zrodlo.begin(), zrodlo.end(), wywolanie), koniec; w != koniec; ++w) {
    const std::string literaly = w->str(1);
    std::string tekst;
    for (std::sregex_iterator k(literaly.begin(), literaly.end(), kawalek); k != koniec; ++k)
      tekst += k->str(1);
    tekst = std::regex_replace(tekst, std::regex(R"(\\n)"), "\n");
    wynik.push_back(std::regex_replace(tekst, std::regex(R"(\\(["\\]))"), "$1"));
  }
  return wynik;
}

TEST_F(L10n, EveryVisibleTextHasItsPolish) {
  const auto interfejs = odniesienia / "../../interface";
  int znalezione = 0;
  for (const auto& wpis : std::filesystem::recursive_directory_iterator(interfejs)) {
    if (wpis.path().extension() != ".cpp" && wpis.path().extension() != ".h") continue;
    for (const std::string& tekst : napisy(caly_plik(wpis.path()))) {
      ++znalezione;
      EXPECT_TRUE(poPolsku(tekst)) << wpis.path().filename() << ": " << tekst;
    }
  }
  EXPECT_GT(znalezione, 5);
}

}  // namespace
}  // namespace muravel::interfejs
