// The core under test finds its places in a folder of its own, never in the user's, and plays into
// a file there. It sends nothing anywhere and leaves the user's keys alone.
#include <gtest/gtest.h>

#include <cstdlib>

#include "foldery.h"
#include "katalog_probny.h"

namespace muravel {
namespace {

class Srodowisko : public testing::Environment {
 public:
  void SetUp() override {
    std::filesystem::current_path(katalog_.sciezka());
    // Holds what processes that tests start leave behind when they are ended.
    setenv("TMPDIR", katalog_.sciezka().c_str(), 1);
    for (const char* zmienna : {"HOME", "APPDATA", "LOCALAPPDATA"})
      setenv(zmienna, (katalog_ / zmienna).c_str(), 1);
    for (const char* zmienna : {"MURAVEL_PROJEKTY", "MURAVEL_KOLEJKA"}) unsetenv(zmienna);
    setenv("MURAVEL_MODELE", modele_probne.c_str(), 1);
    setenv("MURAVEL_WYJSCIE", (katalog_ / "sluchane.wav").c_str(), 1);
    setenv("MURAVEL_WYSYLKA_ADRES", "http://127.0.0.1:9/", 1);
    setenv("SECRET_BACKEND", "file", 1);
    setenv("SECRET_FILE_TEST_PATH", (katalog_ / "sekrety").c_str(), 1);
    setenv("SECRET_FILE_TEST_PASSWORD", "haslo", 1);
  }

 private:
  KatalogProbny katalog_;
};

const auto* const srodowisko = testing::AddGlobalTestEnvironment(new Srodowisko);

}  // namespace
}  // namespace muravel
