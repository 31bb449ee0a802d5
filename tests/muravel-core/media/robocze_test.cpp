/*
 * Checks how work files get their keys and names, in which folder they lie, and which of them
 * cleaning removes. The key of a source goes into the file name as 16 hex digits, and removal
 * later compares it with the key the source has now. The place given to ustaw_miejsce_robocze
 * outlasts a test, so each test that sets it ends by setting it back to an empty path.
 */
#include "media/robocze.h"

#include <chrono>

#include <fmt/format.h>
#include <gtest/gtest.h>

#include "katalog_probny.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

TEST(Robocze, AMissingSourceGoesByItsPath) {
  EXPECT_EQ(klucz_zrodla(""), 0xcbf29ce484222325);
  EXPECT_EQ(klucz_zrodla("foobar"), 0x85944171f73967e8);
}

TEST(Robocze, TheKeyFollowsFromPathSizeAndTimeOfChange) {
  const KatalogProbny katalog;
  const fs::path zrodlo = katalog / "wywiad.mov";
  zapisz(zrodlo, "12345");
  const auto czas = fs::last_write_time(zrodlo);
  const std::uint64_t klucz = klucz_zrodla(zrodlo);
  EXPECT_EQ(klucz_zrodla(zrodlo), klucz);
  // One microsecond is enough to make another key, so the time must not be rounded to whole
  // seconds.
  fs::last_write_time(zrodlo, czas + std::chrono::nanoseconds(1000));
  EXPECT_NE(klucz_zrodla(zrodlo), klucz);
  fs::last_write_time(zrodlo, czas);
  EXPECT_EQ(klucz_zrodla(zrodlo), klucz);
  zapisz(zrodlo, "123456");
  // Writing changed the time as well. Putting it back leaves the size, now 6 instead of 5 bytes,
  // as the difference that must change the key.
  fs::last_write_time(zrodlo, czas);
  EXPECT_NE(klucz_zrodla(zrodlo), klucz);
}

TEST(Robocze, NamesAWorkFileAfterItsSource) {
  // Just the last extension goes, and a path without a file name gets a stand-by stem. In the last
  // row "ż" takes bytes 200 and 201, so a cut after 200 bytes would leave half a letter; the whole
  // letter goes instead.
  const std::vector<std::pair<std::string, std::string>> rdzenie = {
      {"/x/wywiad.część 1.mov", "wywiad.część 1"},
      {"/x/bez rozszerzenia", "bez rozszerzenia"},
      {"/x/", "material"},
      {"/x/" + std::string(199, 'a') + "ż.mov", std::string(199, 'a')}};
  for (const auto& [zrodlo, rdzen] : rdzenie)
    EXPECT_EQ(nazwa_pliku_roboczego("/r", zrodlo, 1),
              fmt::format("/r/{}-{:016x}-1.wav", rdzen, klucz_zrodla(zrodlo)));
}

TEST(Robocze, AWorkFolderThatCannotBeHadIsReplacedByTheDefaultOne) {
  const KatalogProbny katalog;
  ustaw_miejsce_robocze(katalog.sciezka());
  EXPECT_EQ(katalog_roboczy(), katalog / "Muravel-robocze");
  EXPECT_TRUE(fs::is_directory(katalog / "Muravel-robocze"));
  zapisz(katalog / "plik", "");
  // No folder can be made below a plain file, which forces the fallback.
  ustaw_miejsce_robocze(katalog / "plik");
  EXPECT_EQ(katalog_roboczy(), katalog_roboczy_w({}));
  ustaw_miejsce_robocze({});
}

// Two hours of recordings left 7.6 GB, also when their projects were gone.
TEST(Robocze, WhatNoRecordingNeedsGoesUnlessSomebodyUsesIt) {
  const KatalogProbny katalog;
  const fs::path robocze = katalog / "Muravel-robocze", jest = katalog / "a.mov",
                 nie_ma = katalog / "b.mov", klip = katalog / "c.mov", obcy = katalog / "d.mov";
  for (const fs::path& zrodlo : {jest, klip, obcy}) zapisz(zrodlo, "1");
  const auto klucz = [](const fs::path& zrodlo) {
    return fmt::format("{:016x}", klucz_zrodla(zrodlo));
  };
  const std::string stary(16, '0'), projekt = "01234567-89ab-4def-8123-456789abcdef";
  // A source that exists must match by key, which is why the old key of a.mov goes. b.mov is
  // missing and has no key to compare, so its name is enough. The narration key depends on the
  // order of the clips: {klip, jest} stays and {jest, klip} goes. d.mov exists but is not among
  // the needed ones. Names without a source's key and temporary files stay.
  const std::vector<std::pair<std::string, bool>> pliki = {
      {"a-" + klucz(jest) + "-1.wav", true},
      {"a-" + klucz(jest) + "-1.wav.szczyty", true},
      {"a-" + klucz(jest) + "-podglad.mov", true},
      {"a-" + stary + "-1.wav", false},  // it has changed since
      {"b-" + stary + "-1.wav", true},   // its drive may come back
      {"klip-" + klucz(klip) + "-48000.wav", true},
      {fmt::format("klip-{:016x}.narracja.wav", klucz_klipow({klip, jest})), true},
      {fmt::format("klip-{:016x}.narracja.wav", klucz_klipow({jest, klip})), false},
      {"d-" + klucz(obcy) + "-1.wav", false},
      {"e-" + stary + "-os.wav", true},
      {projekt + "-odsluch-1.wav", true},
      {"d-" + klucz(obcy) + "-1.wav.1-0.tmp", true},
      {"cudzy.wav", true}};
  for (const auto& [nazwa, _] : pliki) zapisz(robocze / nazwa, "x");
  ustaw_miejsce_robocze(katalog.sciezka());
  const PotrzebneRobocze potrzebne{
      .zrodla = {jest, nie_ma}, .na_osi = {katalog / "e.wav"}, .klipy = {{klip, jest}}};
  {
    // While these two live, nothing may be removed, although three files are due. The block ends
    // their lives before the second call.
    const UzywaneRobocze analiza, druga;
    EXPECT_EQ(usun_zbedne_robocze(potrzebne), 0);
  }
  EXPECT_EQ(usun_zbedne_robocze(potrzebne), 3);
  for (const auto& [nazwa, zostaje] : pliki)
    EXPECT_EQ(fs::exists(robocze / nazwa), zostaje) << nazwa;

  zapisz(robocze / "Muravel-projekty/p/opis.json", "{}");  // earlier versions let them lie there
  wyczysc_katalog_roboczy();
  EXPECT_TRUE(fs::exists(robocze / "Muravel-projekty/p/opis.json"));
  ustaw_miejsce_robocze({});
}

TEST(Robocze, CleaningKeepsFoldersLinksAndFreshTemporaryFiles) {
  const KatalogProbny katalog;
  const fs::path robocze = katalog / "Muravel-robocze";
  zapisz(katalog / "obcy/wazne.tmp", "x");
  for (const char* nazwa :
       {"swiezy.tmp", "stary.tmp", "glebiej/stary.tmp", "stary.TMP", "stary.wav"})
    zapisz(robocze / nazwa, "1234");
  fs::create_directory_symlink(katalog / "obcy", robocze / "dowiazanie");
  const auto postarz = [](const fs::path& plik, std::chrono::seconds wiek) {
    fs::last_write_time(plik, fs::file_time_type::clock::now() - wiek);
  };
  // Old enough to be removed, so it would be lost if cleaning went through the link.
  postarz(katalog / "obcy/wazne.tmp", std::chrono::seconds(5000));
  for (const char* nazwa : {"stary.tmp", "glebiej/stary.tmp", "stary.TMP", "stary.wav"})
    postarz(robocze / nazwa, std::chrono::seconds(905));
  // The age limit lies between 890 and 905 seconds, which leaves some seconds for a slow run.
  postarz(robocze / "swiezy.tmp", std::chrono::seconds(890));

  ustaw_miejsce_robocze(katalog.sciezka());
  // Two files of 4 bytes: stary.tmp here and in the subfolder. The ending in capitals does not
  // count as temporary.
  EXPECT_EQ(usun_niedokonczone(), 8);
  EXPECT_FALSE(fs::exists(robocze / "glebiej/stary.tmp"));
  // Age and ending no longer matter: the three files left have 4 bytes each.
  EXPECT_EQ(wyczysc_katalog_roboczy(), 12);
  ustaw_miejsce_robocze({});
  EXPECT_TRUE(fs::exists(robocze / "glebiej"));
  EXPECT_TRUE(fs::is_symlink(robocze / "dowiazanie"));
  EXPECT_TRUE(fs::exists(katalog / "obcy/wazne.tmp"));
  EXPECT_EQ(usun_pliki_pod(katalog / "nie ma"), 0);
}

}  // namespace
}  // namespace muravel
