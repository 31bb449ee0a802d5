/*
 * Writes values with do_json() and reads them back with z_json(), checking the exact text in one
 * direction and the exact error in the other. Probka serves as the record for most tests; its
 * pola() list gives the names, the order and the rules of presence. Failing input goes through
 * blad_czytania(), which reads it whole and again in pieces of one character, so an error must not
 * depend on where a piece ends. Numbers, text, base64 and depth of nesting each have tests of
 * their own.
 */
#include "support/json.h"

#include <limits>

#include <gmock/gmock.h>

#include "project/rekordy.h"

namespace muravel {
namespace {

// A record with every kind of field.
struct Probka {
  // A field named in pola() without a rule of presence has to be there when read, unless it is
  // optional.
  std::string tekst;
  std::int64_t duza = 0;
  std::int32_t mala = 0;
  std::optional<double> liczba;
  // Goes into the file as base64 text, not as a list of numbers, so an empty one is written as "".
  std::vector<float> lista;
  std::map<std::string, std::int64_t> mapa;
  std::vector<ParaProbek> pary;
  // Written when it is true and left out when false.
  bool flaga = false;

  static constexpr std::string_view nazwa_rekordu = "Probka";
  static constexpr auto pola() {
    using enum Obecnosc;
    // This order is the order of writing, and also the one in which values are taken when a record
    // comes as an array. Moving a field changes both.
    return lista_pol(Pole{"tekst", &Probka::tekst}, Pole{"duza", &Probka::duza},
                     Pole{"mala", &Probka::mala, domyslne}, Pole{"liczba", &Probka::liczba},
                     Pole{"lista", &Probka::lista, domyslne}, Pole{"mapa", &Probka::mapa, domyslne},
                     Pole{"pary", &Probka::pary, domyslne},
                     Pole{"flaga", &Probka::flaga, tylko_prawda});
  }
  friend bool operator==(const Probka&, const Probka&) = default;
};

// As a file comes, but with pieces of a single character.
CzytnikJson po_znaku(std::string_view json) {
  // The lambda keeps and shortens its own copy of the view, so the size given to the reader below
  // is still the full one. When nothing is left, substr() gives an empty piece, which is the end
  // of the data.
  const auto doplyw = [=]() mutable {
    const std::string_view znak = json.substr(0, 1);
    json.remove_prefix(znak.size());
    return znak;
  };
  return {doplyw, json.size()};
}

template <class T = Probka>
std::string blad_czytania(std::string_view json) {
  // An input that is read without an error gives "no failure", which then differs from the
  // expected text and shows up in the test.
  const auto blad = [](auto&& czytaj) -> std::string {
    try {
      czytaj();
      return "no failure";
    } catch (const BladJson& blad) {
      return blad.tekst();
    }
  };
  const std::string caly = blad([&] { z_json<T>(json); });
  // The text includes line and column, so the reader must count them alike for pieces and for the
  // whole.
  EXPECT_EQ(blad([&] { z_json<T>(po_znaku(json)); }), caly);
  return caly;
}

TEST(Json, KeepsTheOrderOfFieldsAndLeavesOutWhatIsAbsent) {
  // The empty text, list, map and pairs are still written; just the optional number and the false
  // flag are absent.
  EXPECT_EQ(do_json(Probka{}), R"({"tekst":"","duza":0,"mala":0,"lista":"","mapa":{},"pary":[]})");
  // Quote, backslash and control characters need an escape, while ł and the slash are written as
  // they are. Two floats are 8 bytes, hence 12 characters of base64 with one "=". The map is
  // sorted as text, so "10" comes before "9".
  const Probka pelna{.tekst = "\"ł\\\n\x01/",
                     .duza = std::numeric_limits<std::int64_t>::min(),
                     .mala = -7,
                     .liczba = 0.5,
                     .lista = {1.0f, -2.5f},
                     .mapa = {{"10", 1}, {"9", 2}},
                     .pary = {{1, 2}, {3, 4}},
                     .flaga = true};
  const std::string json =
      R"({"tekst":"\"ł\\\n\u0001/","duza":-9223372036854775808,"mala":-7,"liczba":0.5,)"
      R"("lista":"AACAPwAAIMA=","mapa":{"10":1,"9":2},"pary":[[1,2],[3,4]],"flaga":true})";
  EXPECT_EQ(do_json(pelna), json);
  EXPECT_EQ(z_json<Probka>(json), pelna);
  EXPECT_EQ(z_json<Probka>(po_znaku(json)), pelna);
}

TEST(Json, WritesTheShortestNumberThatReadsBack) {
  // Whole numbers keep ".0". The limits of plain notation are tried from both sides: 1e15 is
  // written out and 1e16 isn't, 1e-5 is and 1e-7 isn't. The last but one is the smallest positive
  // double.
  const std::vector<std::pair<double, std::string>> przypadki = {{0, "0.0"},
                                                                 {-0.0, "-0.0"},
                                                                 {3, "3.0"},
                                                                 {100000, "100000.0"},
                                                                 {0.1, "0.1"},
                                                                 {-12.25, "-12.25"},
                                                                 {1e-5, "0.00001"},
                                                                 {1e-7, "1e-7"},
                                                                 {1.5e300, "1.5e300"},
                                                                 {1e15, "1000000000000000.0"},
                                                                 {1e16, "1e16"},
                                                                 {5e-324, "5e-324"},
                                                                 {1.0 / 3, "0.3333333333333333"}};
  for (const auto& [liczba, zapis] : przypadki) {
    EXPECT_EQ(do_json(liczba), zapis);
    // -0.0 equals 0.0 in this comparison, so its sign is checked by the text above alone.
    EXPECT_EQ(z_json<double>(zapis), liczba);
  }
  // Shortest for a float: the same value as a double would need 0.10000000149011612.
  EXPECT_EQ(do_json(0.1f), "0.1");
}

TEST(Json, RefusesToWriteWhatCouldNotBeReadBack) {
  // JSON has no notation for NaN or infinity, and the byte 0xff can't occur in UTF-8.
  EXPECT_THROW(do_json(std::numeric_limits<double>::quiet_NaN()), BladJson);
  EXPECT_THROW(do_json(std::vector<float>{std::numeric_limits<float>::infinity()}), BladJson);
  EXPECT_THROW(do_json(std::string("\xff")), BladJson);
}

TEST(Json, ReadsKeysInAnyOrderAndSkipsForeignOnes) {
  const Probka oczekiwana{.tekst = "a/ł😀", .duza = 5, .liczba = 12};
  EXPECT_EQ(z_json<Probka>(" {\"duza\" : 5 ,\r\n\"x\":{\"y\":[1,{\"duza\":null}],\"y\":-1.5e+3},"
                           "\"liczba\":12,\t\"tekst\":\"a\\/\\u0142\\ud83d\\ude00\"} \n"),
            oczekiwana);
  // For an optional field null means the same as absence.
  EXPECT_EQ(z_json<Probka>(R"({"tekst":"","duza":1,"liczba":null})"), (Probka{.duza = 1}));
}

TEST(Json, ReadsARecordAsAnArrayOfItsValues) {
  // The values follow the order of pola(). The array may end early if the remaining fields can be
  // absent; duza can't, so ["a"] is refused below.
  EXPECT_EQ(z_json<Probka>(R"(["a",1])"), (Probka{.tekst = "a", .duza = 1}));
  EXPECT_EQ(z_json<Probka>(R"(["a",1,2,null,"AACAPw=="])"),
            (Probka{.tekst = "a", .duza = 1, .mala = 2, .lista = {1}}));
}

TEST(Json, NamesWhatIsWrongAndWhere) {
  // A column is the number of bytes read in its line, so it is 0 just after a line break. In
  // {"pary":[[1]]} the inner list closes at byte 12, where its length is known to be wrong. The
  // two bad bytes in the last case are 11 and 12, but the error comes at the closing quote, 13.
  const std::vector<std::pair<std::string, std::string>> przypadki = {
      {"", "EOF while parsing a value at line 1 column 0"},
      {"{\n", "EOF while parsing an object at line 2 column 0"},
      {R"({"pary":[[1,2])", "EOF while parsing a list at line 1 column 14"},
      {R"({"tekst":"a)", "EOF while parsing a string at line 1 column 11"},
      {R"({"tekst":"a"})", "missing field `duza` at line 1 column 13"},
      {"{\"duza\":1,\n \"duza\":1}", "duplicate field `duza` at line 2 column 7"},
      {R"({"mapa":{"1":1,"1":1}})", "duplicate field `1` at line 1 column 18"},
      {R"(["a"])", "invalid length 1, expected struct Probka with 8 elements at line 1 column 5"},
      {R"({"pary":[[1]]})", "invalid length 1, expected a tuple of size 2 at line 1 column 12"},
      {R"(["a",1,2,null,"",{},[],false,9])", "trailing characters at line 1 column 30"},
      {R"({"tekst":"","duza":1} x)", "trailing characters at line 1 column 23"},
      {R"("a")", "invalid type: string \"a\", expected struct Probka at line 1 column 3"},
      {R"({"duza":1.0})", "invalid type: floating point `1.0`, expected i64 at line 1 column 11"},
      {R"({"duza":9223372036854775808})",
       "invalid value: integer `9223372036854775808`, expected i64 at line 1 column 27"},
      {R"({"mala":2147483648})",
       "invalid value: integer `2147483648`, expected i32 at line 1 column 18"},
      {R"({"mala":null})", "invalid type: null, expected i32 at line 1 column 12"},
      {R"({"pary":[{"pierwsza":1,"druga":2}]})",
       "invalid type: map, expected a tuple of size 2 at line 1 column 9"},
      {R"({"liczba":1e400})", "number out of range at line 1 column 15"},
      {R"({"liczba":01})", "invalid number at line 1 column 12"},
      {R"({"x" 1})", "expected `:` at line 1 column 6"},
      {R"({"x":.5})", "expected value at line 1 column 6"},
      {R"({"x":[1,]})", "trailing comma at line 1 column 9"},
      {R"({"x":tru})", "expected ident at line 1 column 9"},
      {R"({"tekst":"\ud800"})", "unexpected end of hex escape at line 1 column 17"},
      {"{\"tekst\":\"\t\"}",
       "control character (\\u0000-\\u001F) found while parsing a string at line 1 column 11"},
      {"{\"tekst\":\"\xc0\xaf\"}", "invalid unicode code point at line 1 column 13"}};
  for (const auto& [json, tekst] : przypadki) EXPECT_EQ(blad_czytania(json), tekst) << json;
}

TEST(Json, ReadsBase64OnlyInItsOneCorrectForm) {
  // In the last case the slash is escaped, so the text has to be unescaped before it is decoded.
  const std::vector<std::pair<std::string, std::vector<std::int8_t>>> dobre = {
      {"", {}},
      {"AQ==", {1}},
      {"AQI=", {1, 2}},
      {"AQL/", {1, 2, -1}},
      {"AQL\\/gH8=", {1, 2, -1, -128, 127}}};
  for (const auto& [zapis, bajty] : dobre)
    EXPECT_EQ(z_json<std::vector<std::int8_t>>('"' + zapis + '"'), bajty) << zapis;
  // Refused are missing or surplus padding, characters of the URL alphabet, spaces, and data after
  // the padding. "AR==" would give the same byte as "AQ==", but the bits that it leaves over
  // aren't zero.
  for (const std::string zapis :
       {"A", "AQ", "AQ=", "A===", "====", "AR==", "AQJ=", "AQ==AQ==", "AQ-_", "AQ =", "AQI=AQID"})
    EXPECT_EQ(blad_czytania<std::vector<std::int8_t>>('"' + zapis + '"').substr(0, 14),
              "invalid base64")
        << zapis;
  // Ten bytes are two numbers; the other two bytes make none.
  EXPECT_EQ(z_json<std::vector<float>>(R"("AACAPwAAIMABAg==")"), (std::vector{1.0f, -2.5f}));
}

TEST(Json, ReadsBase64OfEveryLengthAndFindsAForeignCharacterAnywhere) {
  std::vector<std::int8_t> bajty;
  for (int i = 0; i < 100; ++i) {
    // The product wraps round in a signed byte: 4 * 37 = 148 becomes -108. Lengths 1 to 100 end in
    // each of the three kinds of padding.
    bajty.push_back(static_cast<std::int8_t>(i * 37));
    std::string json = do_json(bajty);
    ASSERT_EQ(z_json<std::vector<std::int8_t>>(json), bajty);
    // Spoils one character at a time in the lists of 92 to 100 bytes. The range leaves out the
    // quotes at both ends, without which it would be another error.
    for (std::size_t j = 1; i > 90 && j + 1 < json.size(); ++j) {
      const char znak = std::exchange(json[j], '*');
      ASSERT_EQ(blad_czytania<std::vector<std::int8_t>>(json).substr(0, 14), "invalid base64");
      // Put back, so that the next round has a single foreign character again.
      json[j] = znak;
    }
  }
}

TEST(Json, StopsAt128Levels) {
  const auto zagniezdzony = [](std::size_t poziomow) {
    // The object is the first level, so 128 levels need 127 brackets. They stand in a field that
    // the record doesn't know, so the limit must hold for skipped values too.
    return R"({"tekst":"","duza":1,"x":)" + std::string(poziomow - 1, '[') +
           std::string(poziomow - 1, ']') + "}";
  };
  EXPECT_EQ(z_json<Probka>(zagniezdzony(128)).duza, 1);
  EXPECT_EQ(blad_czytania(zagniezdzony(129)).substr(0, 24), "recursion limit exceeded");
}

}  // namespace
}  // namespace muravel
