/*
 * Checks the way of a timecode from text to a frame count and back, and the search for one in the
 * metadata of a film. The conversions are tested with tables and with a round trip over many
 * frames. For the search, small files are put together from nested boxes, without any sound or
 * picture.
 */
#include "media/timecode.h"

#include <gmock/gmock.h>

#include "katalog_probny.h"
#include "pudelko_probne.h"

namespace muravel {
namespace {

using namespace std::string_literals;

TEST(Timecode, IsReadFromText) {
  struct Przypadek {
    const char* tekst;
    std::int64_t tempo;
    bool ntsc;
    std::optional<Timecode> wynik;
  };
  // A semicolon means drop frame at 30 NTSC but not at 24. At 25, 1:2:3.4 is 3723 * 25 + 4 =
  // 93079. Frame 24 does not exist at 24 a second, and hours too large for the count give no
  // value.
  const Przypadek przypadki[] = {
      {"01:00:00;00", 30, true, Timecode{107892, 30, true, true}},
      {"01:00:00:00", 30, true, Timecode{108000, 30, false, true}},
      {"01:00:00;00", 24, true, Timecode{86400, 24, false, true}},
      {" 1:2:3.4\n", 25, false, Timecode{93079, 25, false, false}},
      {"100:00:00:00", 25, false, Timecode{9000000, 25, false, false}},
      {"00:00:10:24", 24, false, std::nullopt},
      {"00:60:00:00", 25, false, std::nullopt},
      {"00:00:-1:00", 25, false, std::nullopt},
      {"00:00:00", 25, false, std::nullopt},
      {"00:00:00:00:00", 25, false, std::nullopt},
      {"00:00:00:00", 0, false, std::nullopt},
      {"9223372036854775807:00:00:00", 25, false, std::nullopt},
      {"", 25, false, std::nullopt},
  };
  for (const auto& [tekst, tempo, ntsc, wynik] : przypadki)
    EXPECT_EQ(timecode_z_tekstu(tekst, tempo, ntsc), wynik) << tekst;
}

TEST(Timecode, BecomesText) {
  EXPECT_EQ(tekst_timecode({90000, 25}), "01:00:00:00");
  // Frame 1800 begins minute one, where numbers 00 and 01 are left out.
  EXPECT_EQ(tekst_timecode({1800, 30, true, true}), "00:01:00;02");
  EXPECT_EQ(tekst_timecode({-7, 25}), "00:00:00:00");
}

TEST(Timecode, SurvivesTheRoundTripWithDropFrame) {
  for (const std::int64_t tempo : {30, 60, 120}) {
    // Twenty-five minutes include minutes 10 and 20, in which no number is left out.
    for (std::int64_t klatka = 0; klatka < 25 * 60 * tempo; ++klatka) {
      const Timecode timecode{klatka, tempo, true, true};
      ASSERT_EQ(timecode_z_tekstu(tekst_timecode(timecode), tempo, true), timecode) << klatka;
    }
  }
}

TEST(Timecode, IsFoundInTheMetadataOfEditingPrograms) {
  const std::string xmp =
      "<xmpDM:startTimeCode timeFormat='25' xmpDM:timeValue='x1:00:00:00 10:20:30;04'/>"s;
  // The 900 spaces keep the first value from being taken for the empty startTimeCode.
  const std::string alt = "<xmpDM:startTimeCode/>"s + std::string(900, ' ') +
                          "timeValue 09:09:09:09 xmpDM:altTimecode timeValue 01:02:03:04"s;
  const std::string id = "\xBE\x7A\xCF\xCB\x97\xA9\x42\xE8\x9C\x71\x99\x94\x91\xE3\xAF\xAC";
  // The space ends the hex escape, which would otherwise swallow the digits 05. The suffix keeps
  // the zero byte in front.
  const std::string tim = pudelko("TIM ", "\0\x0b 05:06:07:08"s);
  struct Przypadek {
    std::string bajty;
    std::optional<std::string> wynik;
  };
  // XMP wins over TIM, which is used when XMP has no timecode. XMP inside a track is passed over,
  // and a uuid box counts only with the right identifier. Size 1 announces a 64-bit size, here the
  // largest possible, which must end the search without overflow.
  const Przypadek przypadki[] = {
      {pudelko("free", "x") + pudelko("moov", pudelko("udta", pudelko("XMP_", xmp) + tim)),
       "10:20:30;04"},
      {pudelko("uuid", std::string(16, 'x') + xmp) + pudelko("uuid", id + alt), "01:02:03:04"},
      {pudelko("moov", pudelko("udta", pudelko("XMP_", "nothing") + tim)), "05:06:07:08"},
      {pudelko("moov", pudelko("trak", pudelko("XMP_", xmp))), std::nullopt},
      // A box that claims more than its parent holds ends the search there.
      {pudelko("moov", be32({4000}) + "udta"s) + pudelko("TIM\0"s, "05:06:07:08"), "05:06:07:08"},
      {be32({1}) + "moov"s + be(~std::uint64_t{0}) + tim, std::nullopt},
      {"RIFF", std::nullopt},
  };
  const KatalogProbny katalog;
  for (const auto& [bajty, wynik] : przypadki) {
    zapisz(katalog / "film.mov", bajty);
    EXPECT_EQ(timecode_z_metadanych(katalog / "film.mov"), wynik) << bajty;
  }
  EXPECT_EQ(timecode_z_metadanych(katalog / "brak.mov"), std::nullopt);
}

}  // namespace
}  // namespace muravel
