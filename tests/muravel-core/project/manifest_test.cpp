/*
 * These tests check three helpers: the manifest of model files, SHA-256 hashing and the
 * description of the computer. The manifest tests build a small package by hand, put good,
 * damaged, short and absent files into temporary folders and compare what a quick look and a full
 * check report. Hashes are compared with a fixed digest or with the same bytes hashed in memory.
 */
#include "project/manifest.h"

#include <fstream>

#include <gmock/gmock.h>

#include "katalog_probny.h"
#include "project/komputer.h"
#include "support/skrot.h"
#include "wspolne/blad.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;
using ::testing::ElementsAre;

TEST(Manifest, TheBuiltInOneListsTheWholePackage) {
  const PaczkaModeli paczka = manifest_modeli();
  // The assertion stops the test on a wrong count, so front() and back() are not called on an
  // empty list.
  ASSERT_EQ(paczka.pliki.size(), 36);
  EXPECT_EQ(paczka.pliki.front().sciezka, "onnx/wolmar41test.onnx");
  EXPECT_EQ(paczka.pliki.back().rozmiar, 52);
}

TEST(Manifest, TellsMissingWrongAndDamagedFiles) {
  const KatalogProbny modele, parakeet;
  fs::create_directory(modele / "onnx");
  std::ofstream(modele / "onnx/dobry") << "abc";
  std::ofstream(modele / "onnx/zepsuty") << "abd";
  std::ofstream(modele / "onnx/uciety") << "ab";
  std::ofstream(parakeet / "vocab.txt") << "abc";
  // This is the digest of "abc" in upper case, while sha256_pliku returns lower case, so the full
  // check has to compare without regard to case.
  const std::string suma = "BA7816BF8F01CFEA414140DE5DAE2223B00361A396177A9CB410FF61F20015AD";
  PaczkaModeli paczka;
  for (const char* nazwa :
       {"onnx/dobry", "onnx/brak", "onnx/zepsuty", "onnx/uciety", "parakeet-onnx/vocab.txt"})
    paczka.pliki.push_back({.sciezka = nazwa, .rozmiar = 3, .sha256 = suma});

  const FolderyModeli osobno{.modele = modele.sciezka(), .parakeet = parakeet.sciezka()};
  // Only presence and size count here: "zepsuty" has the expected 3 bytes and passes, "uciety" has
  // 2 and does not.
  EXPECT_EQ(brakujace_pliki_modeli(paczka, osobno),
            (BrakiModeli{.brakujace = {"onnx/brak"}, .zly_rozmiar = {"onnx/uciety"}}));
  // The full check reads the contents too, so "zepsuty" joins the list, in the order of the
  // package.
  EXPECT_THAT(sprawdz_pliki_modeli(paczka, osobno),
              ElementsAre("onnx/brak", "onnx/zepsuty", "onnx/uciety"));
  // A parakeet-onnx/ entry is looked up in the parakeet folder without that prefix; this folder
  // doesn't exist, so vocab.txt is now missing.
  const FolderyModeli razem{.modele = modele.sciezka(), .parakeet = modele / "parakeet-onnx"};
  EXPECT_THAT(brakujace_pliki_modeli(paczka, razem).brakujace,
              ElementsAre("onnx/brak", "parakeet-onnx/vocab.txt"));
}

TEST(Skrot, HashesBytesAndFiles) {
  const KatalogProbny katalog;
  std::ofstream(katalog / "pusty");
  EXPECT_EQ(sha256_pliku(katalog / "pusty"),
            "e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855");
  // One byte more than 1 MiB, so a file reader working in blocks of a power of two up to that size
  // has a remainder to hash.
  const std::string duzy((std::size_t{1} << 20) + 1, 'a');
  std::ofstream(katalog / "duzy") << duzy;
  EXPECT_EQ(sha256_pliku(katalog / "duzy"), hex_male(sha256(duzy)));
  EXPECT_THROW(sha256_pliku(katalog / "nie ma"), BladSystemu);
}

TEST(Komputer, DescribesTheSystemAsItsUsersKnowIt) {
  // Build 22631 gives Windows 11 and 19045 gives Windows 10. Spaces are trimmed, an absent patch
  // number leaves no dot, and a build that isn't a number drops the patch as well. Memory is
  // rounded: 15.8 GiB becomes 16.
  const std::vector<std::pair<FaktySystemu, OpisKomputera>> przypadki = {
      {{.kompilacja = " 22631 ",
        .wydanie = "23H2",
        .poprawka = 4602,
        .procesor = "  Szybki 3000  ",
        .pamiec = 16'965'120'819},  // 15.8 GiB
       {"Windows 11 23H2 (22631.4602)", "Szybki 3000", 16}},
      {{.kompilacja = "19045", .wydanie = "22H2"}, {"Windows 10 22H2 (19045)", "?", 0}},
      {{.kompilacja = "nowa", .poprawka = 1}, {"Windows ?", "?", 0}}};
  for (const auto& [fakty, opis] : przypadki) EXPECT_EQ(opis_komputera(fakty), opis);
  EXPECT_GT(opis_komputera().pamiecGb, 0);
}

}  // namespace
}  // namespace muravel
