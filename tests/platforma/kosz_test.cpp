/*
 * Moves real folders to the trash and reads back the files and info entries that result. Each
 * check runs in a process of its own, because it changes XDG_DATA_HOME. One test covers the trash
 * in the user's data folder, the other the trash on a second drive.
 */
#include "platforma/kosz.h"

#include <unistd.h>

#include <cstdlib>
#include <regex>

#include <gtest/gtest.h>

#include "katalog_probny.h"
#include "nowy_proces.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

// Where the trash says that it came from.
std::string skad(const fs::path& info) {
  std::smatch trafienie;
  const std::string tresc = caly_plik(info);
  const std::regex wzor(
      "\\[Trash Info\\]\nPath=(.*)\nDeletionDate=\\d{4}-\\d\\d-\\d\\dT\\d\\d:\\d\\d:\\d\\d\n");
  // Text of another form is returned whole, so that the failed comparison shows it.
  return std::regex_match(tresc, trafienie, wzor) ? trafienie[1].str() : tresc;
}

TEST(Kosz, TakesThingsOfOneNameWithWhereTheyCameFrom) {
  const KatalogProbny katalog;
  w_nowym_procesie([&] {
    ::setenv("XDG_DATA_HOME", (katalog / "dane").c_str(), 1);
    const fs::path kosz = katalog / "dane" / "Trash", zolw = katalog / "żółw i 100%";
    // The second folder has the name of the first, so it must get ".2" both in files and in info.
    for (const char* tresc : {"a", "b"}) {
      zapisz(zolw / "plik", tresc);
      EXPECT_TRUE(do_kosza(zolw));
      EXPECT_FALSE(fs::exists(zolw));
    }
    EXPECT_EQ(caly_plik(kosz / "files" / "żółw i 100%" / "plik"), "a");
    EXPECT_EQ(caly_plik(kosz / "files" / "żółw i 100%.2" / "plik"), "b");
    EXPECT_EQ(skad(kosz / "info" / "żółw i 100%.2.trashinfo"),
              (katalog / "%C5%BC%C3%B3%C5%82w%20i%20100%25").string());
    EXPECT_FALSE(do_kosza(zolw));  // nothing is there any more
    // The failed call has left no entry behind.
    EXPECT_EQ(wpisy_katalogu(kosz / "info").size(), 2);
  });
}

TEST(Kosz, OfAnotherDriveLiesOnThatDrive) {
  const KatalogProbny katalog, drugi(w_pamieci());
  if (fs::path(w_pamieci()) == fs::temp_directory_path()) GTEST_SKIP() << "no second drive";
  w_nowym_procesie([&] {
    ::setenv("XDG_DATA_HOME", (katalog / "dane").c_str(), 1);
    // On another drive the path is noted relative to the drive's top, not as an absolute one.
    const std::string nazwa = (drugi / "x").parent_path().filename();
    zapisz(drugi / "x" / "plik", "a");
    EXPECT_TRUE(do_kosza(drugi / "x"));
    const fs::path kosz = w_pamieci() / (".Trash-" + std::to_string(::getuid()));
    EXPECT_EQ(skad(kosz / "info" / "x.trashinfo"), nazwa + "/x");
    EXPECT_EQ(caly_plik(kosz / "files" / "x" / "plik"), "a");
    // This trash lies beside the test's folder, not inside it, so its entries are removed by hand.
    fs::remove_all(kosz / "files" / "x");
    fs::remove(kosz / "info" / "x.trashinfo");
  });
}

}  // namespace
}  // namespace muravel
