#include "project/porzadki.h"

#include <cstdlib>

#include "katalog_probny.h"
#include "media/robocze.h"
#include "nowy_proces.h"
#include "project/miejsca.h"
#include "projekt_probny.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

// A window that was started with another projects folder took them from the first one's.
TEST(Porzadki, WorkFilesStayForTheProjectsOfEveryFolder) {
  const KatalogProbny katalog;
  w_nowym_procesie([&] {
    ::unsetenv("MURAVEL_PROJEKTY");
    ::setenv("APPDATA", (katalog / "dane").c_str(), 1);
    ::setenv("LOCALAPPDATA", (katalog / "podreczne").c_str(), 1);
    const auto posprzataj_w = [&](const char* miejsce) {
      ustaw_miejsca(katalog / miejsce, {});
      fs::create_directories(katalog_projektow());
      posprzataj();
      return katalog_projektow();
    };
    const fs::path nagranie = katalog / "a.wav";
    zapisz(nagranie, "x");
    const fs::path roboczy = nazwa_pliku_roboczego(katalog_roboczy(), nagranie, 1);
    const fs::path pierwsze = posprzataj_w("pierwsze");  // before its first project
    wstaw_projekt(pierwsze, {.id = "p", .sciezka = nagranie});
    zapisz(roboczy, "x");

    posprzataj_w("drugie");
    EXPECT_TRUE(fs::exists(roboczy));
    fs::remove_all(pierwsze / "p");
    posprzataj_w("drugie");
    EXPECT_FALSE(fs::exists(roboczy));
  });
}

}  // namespace
}  // namespace muravel
