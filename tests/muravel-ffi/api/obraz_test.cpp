/*
 * Tests how a project takes in a .cube colour table. The file is read leniently and a plain copy
 * is written to the project's "kolory" folder; the result names that copy, or holds a reason for
 * the refusal. Tables with the same name but other contents lie side by side under numbered names.
 * A table that can't be used is reported in the result, whereas an unknown project throws.
 */
#include <gtest/gtest.h>

#include "katalog_probny.h"
#include "muravel-ffi/klient.h"
#include "muravel-ffi/probny_projekt.h"

namespace muravel {
namespace {

WynikTablicy wchlon(const std::string& id, const std::filesystem::path& plik) {
  return zawolaj<funkcje::wchlon_lut>(IdProjektu{id}, plik);
}

// Eight colours for a table of size 2, made hard to read: mixed line ends, a tab, a leading space,
// a comment, a blank line and a fourth number that is ignored. The text must begin with "0 0 0",
// because a test below cuts off those five characters.
const std::string osiem_kolorow =
    "0 0 0\n1 0 0\r\n 0 1 0\n1\t1 0\n# 0.5 0.5 0.5\n\n0 0 1\n1 0 1 7\n0 1 1\n1 1 1";

// The filters refuse the size in small letters and lines that they don't know.
TEST(TabliceKolorow, AProjectKeepsACopyThatEveryFilterReads) {
  const KatalogProbny katalog;
  const std::string id = probny_projekt();
  const auto plik = katalog / "zachód.cube";
  zapisz(plik,
         "TITLE \"a b c\"\n  lut_3d_size +2\ndomain_min 0 0.5 0\nLUT_IN_VIDEO_RANGE\nx 1 1\n" +
             osiem_kolorow);
  const auto cel = katalog_projektow() / id / "kolory" / "zachód.cube";
  const WynikTablicy wynik{.nazwa = "zachód.cube", .sciezka = cel.string()};
  // The copy has keywords in capitals, the size without its plus, and neither the title nor the
  // lines that aren't known.
  const std::string kopia =
      "LUT_3D_SIZE 2\nDOMAIN_MIN 0 0.5 0\n0 0 0\n1 0 0\n0 1 0\n1 1 0\n0 0 1\n1 0 1\n0 1 1\n1 1 1\n";
  EXPECT_EQ(wchlon(id, plik), wynik);
  EXPECT_EQ(caly_plik(cel), kopia);
  // Taking in the copy must neither empty it nor give it a number, even when its path is spelled
  // differently.
  EXPECT_EQ(wchlon(id, cel.parent_path() / "." / "zachód.cube"), wynik);  // the copy itself
  EXPECT_EQ(caly_plik(cel), kopia);
}

// The colours of a clip that was graded before changed with it.
TEST(TabliceKolorow, AnotherTableOfTheSameNameGetsANumber) {
  const KatalogProbny katalog;
  const std::string id = probny_projekt();
  const auto nazwa = [&](const std::string& pierwszy_kolor) {
    // Cutting five characters swaps only the first colour, so the tables differ in their contents
    // alone.
    zapisz(katalog / "a.cube", "LUT_3D_SIZE 2\n" + pierwszy_kolor + osiem_kolorow.substr(5));
    return wchlon(id, katalog / "a.cube").nazwa;
  };
  EXPECT_EQ(nazwa("0 0 0"), "a.cube");
  EXPECT_EQ(nazwa("0 0 1"), "a 2.cube");
  EXPECT_EQ(nazwa("0 1 0"), "a 3.cube");
  // The contents decide: this table is there already as "a 2", so no fourth copy appears.
  EXPECT_EQ(nazwa("0 0 1"), "a 2.cube");
}

TEST(TabliceKolorow, WhatIsNoWholeTableIsRefusedWithTheReason) {
  const std::string inny = "“{0}” does not appear to be a .cube lookup table.";
  const std::string bez_rozmiaru = "“{0}” does not specify its size (LUT_3D_SIZE).";
  const std::string niepelny = "“{0}” has {1} entries instead of {2}. The file is incomplete.";
  // Each refusal carries a template and the values for its places. A size must be a number from 2
  // to 256: a later line without one spoils the earlier, and 4294967296 would wrap to 0 in 32
  // bits. Size 3 needs 3 * 3 * 3 = 27 colours, and 8 are there.
  const struct {
    std::string tresc;
    BladTablicy blad;
  } przypadki[] = {
      {"\xff\xfe", {inny, {"a.cube"}}},
      {"LUT_1D_SIZE 2\n" + osiem_kolorow, {inny, {"a.cube"}}},
      {osiem_kolorow, {bez_rozmiaru, {"a.cube"}}},
      {"LUT_3D_SIZE 1\n0 0 0", {bez_rozmiaru, {"a.cube"}}},
      {"LUT_3D_SIZE 2\nLUT_3D_SIZE\n" + osiem_kolorow, {bez_rozmiaru, {"a.cube"}}},
      {"LUT_3D_SIZE 257\n" + osiem_kolorow, {bez_rozmiaru, {"a.cube"}}},
      {"LUT_3D_SIZE 4294967296\n" + osiem_kolorow, {bez_rozmiaru, {"a.cube"}}},
      {"LUT_3D_SIZE 3\n" + osiem_kolorow, {niepelny, {"a.cube", "8", "27"}}},
  };
  const KatalogProbny katalog;
  const std::string id = probny_projekt();
  for (const auto& [tresc, blad] : przypadki) {
    zapisz(katalog / "a.cube", tresc);
    EXPECT_EQ(wchlon(id, katalog / "a.cube"), WynikTablicy{.blad = blad}) << tresc;
  }
  EXPECT_EQ(wchlon(id, katalog / "brak.cube"),
            (WynikTablicy{.blad = BladTablicy{inny, {"brak.cube"}}}));
  // A refusal must leave nothing behind, not even the folder.
  EXPECT_FALSE(std::filesystem::exists(katalog_projektow() / id / "kolory"));
  // The table is whole now, so only the unknown project can be the cause of the error.
  zapisz(katalog / "a.cube", "LUT_3D_SIZE 2\n" + osiem_kolorow);
  EXPECT_THROW(wchlon("nieznany", katalog / "a.cube"), Blad);
}

}  // namespace
}  // namespace muravel
