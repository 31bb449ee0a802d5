/*
 * Sends requests to a local TLS server and checks which answers reach the caller, and what the
 * server was sent. The fixture turns each result into a short text, the status and the content or
 * "no answer", so that cases fit in a table. Answers are set by path in serwer.odpowiedzi before
 * asking, and requests received are kept in serwer.zapytania.
 */
#include "interface/stan/uslugi/http.h"

#include <gmock/gmock.h>

#include "interface/poczekaj.h"
#include "interface/serwer_tls.h"
#include "interface/stan/uslugi/adresy.h"

namespace muravel::interfejs {
namespace {

using namespace std::chrono_literals;
using testing::HasSubstr;

struct HttpTest : testing::Test {
  // "200 content", or "no answer".
  std::string zapytaj(PytanieHttp pytanie) {
    try {
      // The namespace is needed, as the fixture's own zapytaj hides the function under test.
      const OdpowiedzHttp odpowiedz = poczekaj(interfejs::zapytaj(zycie, std::move(pytanie)));
      return std::to_string(odpowiedz.status) + " " + odpowiedz.tresc.toStdString();
    } catch (const BladHttp&) {
      return "no answer";
    }
  }
  std::string zapytaj(const QString& sciezka) { return zapytaj({.adres = serwer.adres(sciezka)}); }

  Zycie zycie;
  SerwerTls serwer;
};

TEST_F(HttpTest, WholeAnswersComeAsTheyAreAndNothingElseDoes) {
  const QByteArray dluga(300'000, 'x');
  const auto przekierowanie = [](const QByteArray& dokad) {
    return odpowiedzHttp("", "302 Found", "Location: " + dokad + "\r\n");
  };
  const struct {
    QByteArray odpowiedz;
    std::string wynik;
  } przypadki[] = {
      {odpowiedzHttp("{}"), "200 {}"},
      {odpowiedzHttp("where?", "404 Not Found"), "404 where?"},
      {odpowiedzHttp("", "500 Oh"), "500 "},
      {odpowiedzHttp("", "304 Not Modified"), "304 "},
      {odpowiedzHttp(dluga), "200 " + dluga.toStdString()},
      {odpowiedzHttp(dluga).chopped(1), "no answer"},
      {"", "no answer"},
      {"rubbish\r\n\r\n", "no answer"},
      {przekierowanie("/dalej"), "200 further"},
      {przekierowanie(serwer.adres("/dalej").toEncoded()), "200 further"},
      {przekierowanie("/a"), "no answer"},  // for ever
      {przekierowanie("http://localhost/dalej"), "no answer"},
      {przekierowanie("file:///etc/hostname"), "no answer"},
  };
  serwer.odpowiedzi["/dalej"] = odpowiedzHttp("further");
  for (const auto& [odpowiedz, wynik] : przypadki) {
    // Every case is served at the same path, so "/a" as a target leads back to itself.
    serwer.odpowiedzi["/a"] = odpowiedz;
    EXPECT_EQ(zapytaj("/a"), wynik) << odpowiedz.left(200).toStdString();
  }
}

// A report sent on became a question, whose answer said that the report had arrived.
TEST_F(HttpTest, AMessageIsNotSentOn) {
  serwer.odpowiedzi["/a"] = odpowiedzHttp("", "302 Found", "Location: /dalej\r\n");
  serwer.odpowiedzi["/dalej"] = odpowiedzHttp("further");
  // The redirect itself comes back, with its empty content, and /dalej isn't asked.
  EXPECT_EQ(zapytaj({.adres = serwer.adres("/a"), .json = "{}"}), "302 ");
}

TEST_F(HttpTest, OnlyAsksWhoCanBeTrusted) {
  serwer.odpowiedzi["/a"] = odpowiedzHttp("{}");
  for (const char* adres : {"http://example.com/", "file:///etc/hostname", "localhost", ""})
    EXPECT_EQ(zapytaj({.adres = QUrl(adres)}), "no answer") << adres;
  // With this list empty even the test server, which answers in the other tests, is refused.
  adresy().zaufane.clear();
  EXPECT_EQ(zapytaj("/a"), "no answer");
  // The refusals came before anything was sent, not after an answer.
  EXPECT_TRUE(serwer.zapytania.empty());
}

TEST_F(HttpTest, WaitsNoLongerThanItSaysAndTakesNoMore) {
  // Nothing is set for this path, so only the limit of 20 ms ends the wait.
  EXPECT_EQ(zapytaj({.adres = serwer.adres("/cisza"), .limity = {.odpowiedz = 20ms}}), "no answer");
  serwer.odpowiedzi["/a"] = odpowiedzHttp("12345");
  // The limit is inclusive: five bytes fit into 5. With 4 the whole answer is refused, not cut.
  EXPECT_EQ(zapytaj({.adres = serwer.adres("/a"), .limity = {.bajtow = 5}}), "200 12345");
  EXPECT_EQ(zapytaj({.adres = serwer.adres("/a"), .limity = {.bajtow = 4}}), "no answer");
}

TEST_F(HttpTest, SaysWhatItIsToldAndNoMore) {
  serwer.odpowiedzi["/a"] = odpowiedzHttp("");
  // Giving json is what makes this a POST.
  zapytaj({.adres = serwer.adres("/a"), .json = "{\"x\":1}", .naglowki = {{"pragma", "no-cache"}}});
  // In lower case throughout, as the case of header names doesn't matter.
  const std::string zapytanie = serwer.zapytania.at(0).toLower().toStdString();
  EXPECT_THAT(zapytanie, testing::StartsWith("post /a http/1.1\r\n"));
  EXPECT_THAT(zapytanie, HasSubstr("\r\npragma: no-cache\r\n"));
  EXPECT_THAT(zapytanie, HasSubstr("\r\nuser-agent: muravel/1.3.2w-beta (24; windows)\r\n"));
  EXPECT_THAT(zapytanie, HasSubstr("\r\ncontent-type: application/json; charset=utf-8\r\n"));
  // An asterisk in place of the user's own languages.
  EXPECT_THAT(zapytanie, HasSubstr("\r\naccept-language: *\r\n"));
  EXPECT_THAT(zapytanie, testing::EndsWith("\r\n\r\n{\"x\":1}"));
}

}  // namespace
}  // namespace muravel::interfejs
