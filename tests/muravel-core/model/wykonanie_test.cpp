/*
 * Checks how a graphics card is chosen from a list, described in text and named in the user's
 * setting, on made-up cards that need no hardware. The cards differ in level, memory and number so
 * that each rule has one that just passes and one that just fails.
 */
#include "model/wykonanie.h"

#include <gmock/gmock.h>

namespace muravel {
namespace {

using testing::ElementsAre;

constexpr std::uint64_t gib = std::uint64_t{1} << 30;

// The fields are name, memory, level and number. The numbers skip 2, so from the third card on a
// number differs from the place in the list, and an answer that gave the place would be noticed.
const KartaGraficzna slaba = {"Old", 16 * gib, 0xb100, 0}, rowna = {"A", 8 * gib, 0xc100, 1},
                     pozniejsza = {"B", 8 * gib, 0xc000, 3}, mocna = {"C", 4 * gib, 0xc200, 4},
                     za_mala = {"D", 4 * gib - 1, 0xc200, 5}, bez_d3d12 = {"E", gib, 0, 6};

TEST(Wykonanie, ChoosesCardsByLevelAndMemory) {
  const std::vector karty = {slaba, rowna, pozniejsza, mocna, za_mala, bez_d3d12};
  // Among cards of level 0xc000 and up the memory decides, and of two with 8 GiB the later one
  // wins. The 16 GiB of slaba don't help it, as its level is too low.
  EXPECT_EQ(karta_najlepsza(karty), pozniejsza);
  // Stricter than karty_mocne(): rowna has more memory but is refused for its level 0xc100, and
  // za_mala lacks one byte of 4 GiB.
  EXPECT_EQ(karta_mocna(karty), mocna);
  EXPECT_THAT(karty_mocne(karty), ElementsAre(rowna, pozniejsza, mocna));
  EXPECT_THAT(karty_d3d12(karty), ElementsAre(rowna, pozniejsza, mocna, za_mala));
  EXPECT_EQ(karta_najlepsza({}), std::nullopt);
  EXPECT_EQ(karta_mocna(std::vector{slaba, rowna, za_mala}), std::nullopt);
}

TEST(Wykonanie, DescribesCards) {
  EXPECT_EQ(poziom_d3d12_tekst(rowna), "12_1");
  EXPECT_EQ(poziom_d3d12_tekst(slaba), "11_1");
  EXPECT_EQ(poziom_d3d12_tekst(bez_d3d12), "bez D3D12");
  EXPECT_EQ(opis_karty(rowna), "A, 8 GB, DirectX 12_1");
  // The description rounds 4 GiB less one byte to 4 GB, while the fingerprint below cuts it to
  // 4095 MiB.
  EXPECT_EQ(opis_karty(za_mala), "D, 4 GB, DirectX 12_2");
  EXPECT_EQ(zlacz_odciski_kart(std::vector{rowna, za_mala}), "1:A:8192:c100|5:D:4095:c200");
  EXPECT_EQ(zlacz_odciski_kart({}), "");
}

TEST(Wykonanie, ReadsTheDeviceFromText) {
  EXPECT_EQ(tryb_ort_z_tekstu(" DML "), Urzadzenie::karta);
  EXPECT_EQ(tryb_ort_z_tekstu("Cpu"), Urzadzenie::procesor);
  EXPECT_EQ(tryb_ort_z_tekstu("dml:1"), std::nullopt);
  EXPECT_EQ(tryb_ort_z_tekstu(""), std::nullopt);
}

TEST(Wykonanie, UnderstandsTheUsersSetting) {
  using enum Urzadzenie;
  // With these cards gpu takes number 1, as karta_najlepsza() would, but auto takes number 4, as
  // karta_mocna() would. A number that is written out is kept even if no card has it, as 7 shows;
  // one that can't be read counts as none.
  const std::vector karty = {slaba, rowna, mocna};
  const struct {
    const char* ustawienie;
    UstawienieWykonania wynik, bez_kart;
  } przypadki[] = {
      {"cpu", {{procesor}, {}}, {{procesor}, {}}},
      {"auto:cpu", {{procesor, true}, {}}, {{procesor, true}, {}}},
      {"gpu", {{karta}, 1}, {{karta}, {}}},
      {" AUTO::Dml:1 ", {{karta, true}, 1}, {{karta, true}, 1}},
      {"dml:+7", {{karta}, 7}, {{karta}, 7}},
      {"dml:", {{karta}, {}}, {{karta}, {}}},
      {"dml:x", {{karta}, {}}, {{karta}, {}}},
      {"auto", {{karta, true}, 4}, {{procesor, true}, {}}},
      {"auto:", {{karta, true}, 4}, {{procesor, true}, {}}},
      {"", {{karta}, 4}, {{procesor}, {}}},
  };
  for (const auto& p : przypadki) {
    EXPECT_EQ(wykonanie_z_ustawienia(p.ustawienie, karty), p.wynik) << p.ustawienie;
    EXPECT_EQ(wykonanie_z_ustawienia(p.ustawienie, {}), p.bez_kart) << p.ustawienie;
  }
}

TEST(Wykonanie, RemembersTheCard) {
  EXPECT_EQ(ustaw_karte_dml(5), std::nullopt);
  EXPECT_EQ(karta_dml(), 5u);
  // Setting returns the card that was set before. The choice outlives the call, so the test ends
  // with none set.
  EXPECT_EQ(ustaw_karte_dml(std::nullopt), 5u);
  EXPECT_EQ(karta_dml(), std::nullopt);
}

}  // namespace
}  // namespace muravel
