/*
 * Pins down the byte format of messages and shows that reading undoes writing. One helper asks for
 * the size, writes into a buffer of just that length and returns it; the other reads a value and
 * checks that no byte is left over. The tests compare simple values with literal bytes, send
 * nested records there and back, and feed in damaged input, which must end in an exception.
 */
#include "bridge/kodek.h"

#include <gmock/gmock.h>

#include "bridge/funkcje.h"

namespace muravel {
namespace {

using testing::ElementsAre;
using Bajty = std::vector<std::uint8_t>;

template <class T>
Bajty bajty(const T& v) {
  Bajty wynik(rozmiar(v));
  Pisarz(wynik.data()).zapisz(v);
  return wynik;
}

template <class T>
T z_bajtow(const Bajty& bajty) {
  Czytelnik czytelnik(bajty);
  T wynik = czytelnik.czytaj<T>();
  EXPECT_EQ(czytelnik.pozycja(), bajty.size());
  return wynik;
}

TEST(Kodek, EachKindOfValueHasItsBytes) {
  EXPECT_THAT(bajty(true), ElementsAre(1));
  // Little-endian two's complement: -2 is 0xFFFFFFFE, lowest byte first.
  EXPECT_THAT(bajty(std::int32_t{-2}), ElementsAre(0xFE, 0xFF, 0xFF, 0xFF));
  EXPECT_THAT(bajty(std::string("abc")), ElementsAre(3, 0, 0, 0, 'a', 'b', 'c'));
  // The length counts bytes, not characters: ż takes two in UTF-8, which makes 3 with the slash.
  EXPECT_THAT(bajty(std::filesystem::path("/ż")), ElementsAre(3, 0, 0, 0, '/', 0xC5, 0xBC));
  EXPECT_THAT(bajty(std::string()), ElementsAre(0, 0, 0, 0));
  EXPECT_THAT(bajty(std::optional<double>()), ElementsAre(0));
  // A byte 1 for a present value, then 1.0 as 0x3FF0000000000000 from its lowest byte.
  EXPECT_THAT(bajty(std::optional(1.0)), ElementsAre(1, 0, 0, 0, 0, 0, 0, 0xF0, 0x3F));
  EXPECT_THAT(bajty(std::vector<std::int16_t>{1, -1}), ElementsAre(2, 0, 0, 0, 1, 0, 0xFF, 0xFF));
  EXPECT_THAT(bajty(WspolnaLista<std::int8_t>{5, -5}), ElementsAre(2, 0, 0, 0, 5, 0xFB));
  EXPECT_THAT(bajty(std::vector{std::pair(std::string("0"), true)}),
              ElementsAre(1, 0, 0, 0, 1, 0, 0, 0, '0', 1));
  EXPECT_THAT(bajty(Seg{1, 2, true}),
              ElementsAre(1, 0, 0, 0, 0, 0, 0, 0, 2, 0, 0, 0, 0, 0, 0, 0, 1));
  EXPECT_EQ(bajty(PlanKamerDto{}).size(), 22u);
}

TEST(Kodek, ARecordWithEverythingComesBackAsItWas) {
  MontazDto montaz;
  montaz.segments = {{0, 480, false}, {480, 960, true}};
  montaz.review = Odsluch{.heard = {{1, 2}}, .playSeconds = 3, .undos = -1};
  montaz.sciezki = {{.trackID = -1, .gain = 0.1f, .doAnalizy = true}};
  montaz.kolory = {{"0", "zmierzch.cube"}};
  montaz.luzKonce = {{5, 6}};
  montaz.plan = PlanKamerDto{.kamery = {{0, -1}}, .kameraMikrofonu = {{1002, 1}}, .zaMowca = true};
  ProjektOtwarty projekt{.montaz = montaz, .powod = "uprawnienia", .folder = "/ścieżka"};
  // 1 << 40 doesn't fit in 32 bits, so a field cut to that width would come back as 0.
  projekt.info.klipy = {{.nazwa = "C0001.mp4", .r1 = std::int64_t{1} << 40}};
  projekt.analiza.prob = {0.5f, 1};
  projekt.analiza.words = {{.w = "no", .start = 1, .end = 2}};
  projekt.analiza.takeGroups = {{{1, 2}}};
  EXPECT_EQ(z_bajtow<ProjektOtwarty>(bajty(projekt)), projekt);
  // Long lists sit anywhere in a message, aligned or not.
  EXPECT_THAT(z_bajtow<ZaMowcaDto>(bajty(ZaMowcaDto{.aktywnosc = {{1, 2}, {3}}})).aktywnosc,
              ElementsAre(WspolnaLista<float>{1, 2}, WspolnaLista<float>{3}));
}

TEST(Kodek, AnyByteButZeroIsTrue) {
  EXPECT_TRUE(z_bajtow<bool>({7}));
  // The 2 says that a value is there, and the 0 after it is that value: false, not empty.
  EXPECT_EQ(z_bajtow<std::optional<bool>>({2, 0}), false);
}

TEST(Kodek, BytesThatLieAreRefusedBeforeAnythingIsAllocated) {
  // As a signed length the first is -1, the second 2147483647 with three bytes behind it.
  const Bajty ujemna{0xFF, 0xFF, 0xFF, 0xFF}, olbrzymia{0xFF, 0xFF, 0xFF, 0x7F, 1, 2, 3};
  EXPECT_THROW(z_bajtow<std::string>(ujemna), BladKodu);
  EXPECT_THROW(z_bajtow<std::string>(olbrzymia), BladKodu);
  EXPECT_THROW(z_bajtow<std::vector<double>>(olbrzymia), BladKodu);
  EXPECT_THROW(z_bajtow<WspolnaLista<float>>(olbrzymia), BladKodu);
  EXPECT_THROW(z_bajtow<std::vector<MontazDto>>(olbrzymia), BladKodu);
  // 0xC3 opens a character of two bytes, and 0x28 can't be its second.
  EXPECT_THROW(z_bajtow<std::string>({2, 0, 0, 0, 0xC3, 0x28}), BladKodu);  // not UTF-8
  EXPECT_THROW(z_bajtow<double>({1, 2, 3, 4}), BladKodu);
}

}  // namespace
}  // namespace muravel
