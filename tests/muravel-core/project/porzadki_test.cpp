/*
 * Checks which work files posprzataj() deletes and which it keeps. The tests lay out recordings,
 * project descriptions and work files in a trial directory, run the cleaning, then look at what
 * still exists. Everything runs through w_nowych_folderach(), which points the program's folders
 * into that directory, so the user's own folders are not cleaned. A work file should last as long
 * as some project uses the recordings its name is made from.
 */
#include "project/porzadki.h"

#include <cstdlib>

#include <fmt/format.h>

#include "katalog_probny.h"
#include "media/robocze.h"
#include "nowy_proces.h"
#include "project/miejsca.h"
#include "projekt_probny.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

// With a program's folders in this one, none of them used yet.
template <class F>
void w_nowych_folderach(const KatalogProbny& katalog, F&& sprawdz) {
  // Both the environment and what ustaw_miejsca() sets last for a whole process, so they are
  // changed in one of their own.
  w_nowym_procesie([&] {
    ::unsetenv("MURAVEL_PROJEKTY");
    ::setenv("APPDATA", (katalog / "dane").c_str(), 1);
    ::setenv("LOCALAPPDATA", (katalog / "podreczne").c_str(), 1);
    sprawdz();
  });
}

// A window that was started with another projects folder took them from the first one's.
TEST(Porzadki, WorkFilesStayForTheProjectsOfEveryFolder) {
  const KatalogProbny katalog;
  w_nowych_folderach(katalog, [&] {
    const auto posprzataj_w = [&](const char* miejsce) {
      ustaw_miejsca(katalog / miejsce, {});
      fs::create_directories(katalog_projektow());
      posprzataj();
      return katalog_projektow();
    };
    const fs::path nagranie = katalog / "a.wav";
    zapisz(nagranie, "x");
    const fs::path roboczy = nazwa_pliku_roboczego(katalog_roboczy(), nagranie, 1);
    // The work file is written after this first cleaning, so the later ones decide its fate.
    const fs::path pierwsze = posprzataj_w("pierwsze");  // before its first project
    wstaw_projekt(pierwsze, {.id = "p", .sciezka = nagranie});
    zapisz(roboczy, "x");

    // The project p is in the other folder, which is no longer in use, yet its recording's work
    // file has to stay.
    posprzataj_w("drugie");
    EXPECT_TRUE(fs::exists(roboczy));
    // With p gone nothing needs a.wav any more, and the same call as before now deletes the file.
    fs::remove_all(pierwsze / "p");
    posprzataj_w("drugie");
    EXPECT_FALSE(fs::exists(roboczy));
  });
}

TEST(Porzadki, TheSoundOfJoinedClipsStaysWithTheirProject) {
  const KatalogProbny katalog;
  w_nowych_folderach(katalog, [&] {
    const std::string a = katalog / "a.wav", b = katalog / "b.wav";
    for (const std::string& klip : {a, b}) zapisz(klip, klip);
    const auto polaczone = [](const std::vector<fs::path>& klipy) {
      return katalog_roboczy() / fmt::format("klip-{:016x}.narracja.wav", klucz_klipow(klipy));
    };
    // The key depends on the order of the clips: the project joins a and then b, so the file named
    // for b and then a belongs to no project.
    for (const fs::path& plik : {polaczone({a, b}), polaczone({b, a})}) zapisz(plik, "x");
    wstaw_projekt(katalog_projektow(),
                  {.id = "p", .sciezka = a, .klipy = {{.sciezka = a}, {.sciezka = b}}});
    posprzataj();
    EXPECT_TRUE(fs::exists(polaczone({a, b})));
    EXPECT_FALSE(fs::exists(polaczone({b, a})));  // nobody's
  });
}

}  // namespace
}  // namespace muravel
