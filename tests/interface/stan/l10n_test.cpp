/*
 * Checks in Polish and English what the program shows people: plain texts, numbers, failures with
 * their causes and names of stages. The language is shared state that ustawJezyk sets, and a text
 * is built in the one set at that moment, so the tests switch it right before they ask. Beside
 * chosen cases, two tests gather their input themselves, from the list of failures and from the
 * interface's sources, and ask poPolsku for each entry.
 */
#include "interface/stan/l10n.h"

#include <gmock/gmock.h>

#include <regex>

#include "foldery.h"
#include "interface/bridge/odpowiedz.h"
#include "platforma/pliki.h"
#include "wspolne/bledy.h"

namespace muravel::interfejs {
namespace {

struct L10n : testing::Test {
  // The language outlives a test, so without this the next one would start in whatever was set
  // last.
  ~L10n() override { ustawJezyk(""); }
};

TEST_F(L10n, SpeaksTheUsersLanguage) {
  // The numbers go through the Polish plural forms: 1 gives "projekt", 2 and 22 "klipy", 7 "cięć".
  // 12 gives "projektów" though it ends in 2, so the last digit alone doesn't decide.
  struct {
    const char* tekst;
    QStringList argumenty;
    const char *polski, *angielski;
  } const przypadki[] = {
      {"{0} hr ago", {"3"}, "3 godz. temu", "3 hr ago"},
      {"{0} clips joined · {1} cuts",
       {"2", "7"},
       "2 klipy razem · 7 cięć",
       "2 clips joined, 7 cuts"},
      {"{0} clips joined · {1} cuts",
       {"22", "1"},
       "22 klipy razem · 1 cięcie",
       "22 clips joined, 1 cut"},
      {"Moved {0} projects", {"12"}, "Przeniesiono 12 projektów", "Moved 12 projects"},
      {"Moved {0} projects", {"1"}, "Przeniesiono 1 projekt", "Moved 1 project"},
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
  EXPECT_EQ(liczba(-16.125, 1), "-16.1");
  ustawJezyk("pl");
  EXPECT_EQ(liczba(-16.125, 1), "-16,1");
}

TEST_F(L10n, TellsAFailureWithItsCausesInOneLanguage) {
  // ENOSPC and EIO have Polish words of their own; ELOOP keeps the system's text in both
  // languages. A cause inside a cause is followed down to the system's error.
  const BladSystemu pelny(ENOSPC);
  struct {
    Blad blad;
    const char *polski, *angielski;
  } const przypadki[] = {
      {Blad(bledy::nic_do_eksportu).z("analiza"), "Nie ma czego eksportować.",
       "There is nothing to export."},
      {Blad(bledy::bez_dzwieku, {"a {0}.mp4"}),
       "„a {0}.mp4” nie ma ścieżki dźwiękowej, a program tnie po dźwięku.",
       "„a {0}.mp4” has no audio. The app uses audio to calculate cuts."},
      {Blad(bledy::nie_ma_projektu, {"7"}),
       "Tego projektu już nie ma: został usunięty albo jego dysk nie jest podłączony.",
       "This project is not there any more: it was deleted, or its drive is not connected."},
      {Blad(bledy::nieudany_zapis, {}, pelny), "Nie udało się zapisać: na dysku brakuje miejsca",
       "Could not save: No space left on device"},
      {Blad(bledy::przy_pliku, {"a.wav"}, Blad(bledy::zapis_dzwieku, {}, pelny)),
       "„a.wav”: Nie udało się zapisać dźwięku.\nPowód: na dysku brakuje miejsca",
       "“a.wav”: The sound could not be written.\nReason: No space left on device"},
      {Blad(bledy::przy_pliku, {"a.wav"}, BladSystemu(EIO)),
       "„a.wav”: dysk nie odpowiada, jak powinien",
       "“a.wav”: the drive does not respond as it should"},
      {Blad(bledy::brak_sciezki, {"2"}),
       "W nagraniu nie ma już ścieżki dźwiękowej, z której korzysta ten projekt. Przywróć "
       "oryginalny plik.",
       "The recording no longer has the audio track that this project uses. Put the original file "
       "back."},
      {Blad("unknown", pelny), "unknown\nna dysku brakuje miejsca",
       "unknown\nNo space left on device"},
      {Blad(BladSystemu(ELOOP)), "Too many levels of symbolic links",
       "Too many levels of symbolic links"},
  };
  for (const auto& p : przypadki) {
    ustawJezyk("en");
    EXPECT_EQ(tekstBleduRdzenia(p.blad).toStdString(), p.angielski);
    ustawJezyk("pl");
    EXPECT_EQ(tekstBleduRdzenia(p.blad).toStdString(), p.polski);
  }
}

TEST_F(L10n, EveryFailureHasItsPolish) {
  // Including the list with BLAD defined this way makes each entry an element, so a newly added
  // failure is checked without a change here.
  constexpr RodzajBledu wszystkie[] = {
#define BLAD(nazwa, ...) bledy::nazwa,
#include "wspolne/bledy.def"
#undef BLAD
  };
  for (const RodzajBledu& rodzaj : wszystkie)
    EXPECT_TRUE(poPolsku(rodzaj.dla_ludzi ? rodzaj.dla_ludzi : rodzaj.tekst)) << rodzaj.nazwa;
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
  // The name inside the stage is kept: only the words round "Cam A" are translated.
  EXPECT_EQ(etapPoLudzku("placing Cam A…").toStdString(), "układam Cam A…");
  EXPECT_EQ(etapPoLudzku("synchronizing by sound…").toStdString(), "synchronizuję po dźwięku…");
}

// Every text that a source passes to T, as the compiler would join its pieces.
std::vector<std::string> napisy(std::string zrodlo) {
  // Lines that hold only a comment go first, since a T("...") mentioned there is not a call; the
  // $1 keeps the line break before them.
  zrodlo = std::regex_replace(zrodlo, std::regex(R"((^|\n) *//[^\n]*)"), "$1");
  // Takes the run of adjacent literals right after T(, so a call that begins with a variable is
  // passed over.
  static const std::regex wywolanie(R"re(\bT\(\s*((?:"(?:[^"\\]|\\.)*"\s*)+))re");
  static const std::regex kawalek(R"re("((?:[^"\\]|\\.)*)")re");
  std::vector<std::string> wynik;
  for (std::sregex_iterator w(zrodlo.begin(), zrodlo.end(), wywolanie), koniec; w != koniec; ++w) {
    const std::string literaly = w->str(1);
    std::string tekst;
    // T("one " "two") gives "one two": the pieces are joined without their quotes.
    for (std::sregex_iterator k(literaly.begin(), literaly.end(), kawalek); k != koniec; ++k)
      tekst += k->str(1);
    // Undoes the escapes \n, \" and \\, as poPolsku is asked for the text that T gets at run time.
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
  // If the pattern stopped matching, the loop would check nothing and still pass; this floor shows
  // it.
  EXPECT_GT(znalezione, 5);
}

}  // namespace
}  // namespace muravel::interfejs
