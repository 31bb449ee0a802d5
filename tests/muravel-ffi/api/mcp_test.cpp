/*
 * Tests the channel for MCP messages: its handle arrives as text, messages go out as single lines,
 * and lines of standard input come back as a stream of items. The channel and the input belong to
 * the whole process, so the tests that need them untouched run in a process of their own. A
 * channel must be set before anything is sent, and setting another one replaces it.
 */
#include <fcntl.h>
#include <gmock/gmock.h>
#include <unistd.h>

#include "katalog_probny.h"
#include "muravel-ffi/klient.h"
#include "nowy_proces.h"
#include "platforma/pliki.h"
#include "tekst_bledu.h"

namespace muravel {
namespace {

using testing::ElementsAre;

void kanal(const std::string& uchwyt) { zawolaj<funkcje::mcp_kanal>(uchwyt); }
void wyslij(const std::string& linia) { zawolaj<funkcje::mcp_wyslij>(linia); }

// Once there is a channel, it stays open for as long as the process lives.
TEST(Mcp, NeedsAChannel) {
  w_nowym_procesie([] {
    EXPECT_EQ(tekst_bledu([] { wyslij("a"); }), "kanał MCP nieustawiony");
    // Nothing, a lone sign, a negative number, trailing letters and a number too large are all
    // malformed. Zero below is well formed but stands for no channel, so its message differs.
    for (const char* zly : {"", "+", " -5", "12a", "99999999999999999999"})
      EXPECT_EQ(tekst_bledu([&] { kanal(zly); }), std::string("zły uchwyt kanału MCP: ") + zly);
    EXPECT_EQ(tekst_bledu([] { kanal("0"); }), "brak kanału MCP");
  });
}

TEST(Mcp, AMessageIsOneLine) {
  const KatalogProbny katalog;
  const auto otworz = [&](const char* nazwa) {
    return std::to_string(::open((katalog / nazwa).c_str(), O_WRONLY | O_CREAT, 0600));
  };
  // A leading space, a plus sign and a final line break are accepted around the number.
  kanal(" +" + otworz("a") + "\n");
  // Line breaks inside a message are taken out and one is put at its end, or the reader would see
  // two broken messages.
  wyslij("{\"a\":\r\n1}\n");
  wyslij("b");
  const std::string b = otworz("b");
  kanal(b);
  kanal(b);  // the same one stays open
  wyslij("c");
  EXPECT_EQ(caly_plik(katalog / "a"), "{\"a\":1}\nb\n");
  EXPECT_EQ(caly_plik(katalog / "b"), "c\n");
}

TEST(Mcp, AClientThatHasGoneIsAnErrorAndNoMore) {
  int potok[2];
  ASSERT_EQ(::pipe(potok), 0);
  // With the reading end closed the write fails with EPIPE. It has to come back as an error:
  // SIGPIPE's default action would end the whole process.
  kanal(std::to_string(potok[1]));
  ::close(potok[0]);
  EXPECT_EQ(tekst_bledu([] { wyslij("a"); }), BladSystemu(EPIPE).tekst());
}

// The input of a process ends only once.
TEST(Mcp, EachLineOfTheInputIsAnItem) {
  w_nowym_procesie([] {
    int potok[2];
    ASSERT_EQ(::pipe(potok), 0);
    ASSERT_EQ(::dup2(potok[0], STDIN_FILENO), STDIN_FILENO);
    // The reader meets the end of the input only when no writing end is left open, so the one in
    // this temporary must not outlive the statement.
    Plik(potok[1]).dopisz(std::as_bytes(std::span(std::string_view("a\r\n\n  \n  b \xFF\nc"))));
    Skrzynka skrzynka;
    zacznij<funkcje::mcp_czytaj>(1, bajty(std::string("2")));
    std::vector<std::optional<std::string>> linie;
    // Of six letters the filter leaves four: three lines and the empty item that marks the end of
    // the input.
    for (const auto& [port, bajty] : skrzynka.listy(6))
      if (port == 2 && bajty != odpowiedz(RodzajWiadomosci::koniec))
        linie.push_back(odczytaj<LiniaMcp>(bajty).linia);
    // Blank lines are skipped, spaces are cut at the end of a line but not at its start, and the
    // invalid byte becomes U+FFFD. The last line counts without a line break.
    EXPECT_THAT(linie, ElementsAre("a", "  b \uFFFD", "c", std::nullopt));
  });
}

}  // namespace
}  // namespace muravel
