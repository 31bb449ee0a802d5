/*
 * Drives the report window against a test server with canned replies, first through a failed send
 * and a retry, then through a window destroyed in mid-send. The reply stored in serwer.odpowiedzi
 * decides how a request ends, so a test replaces it before clicking "Send" again. Typing, clicking
 * and looking all go through OknoProbne, while the StanAplikacji outlives the windows opened on
 * it.
 */
#include "interface/ekrany/zgloszenie.h"

#include <gmock/gmock.h>

#include "interface/okno_probne.h"
#include "interface/poczekaj.h"
#include "interface/rdzen_probny.h"
#include "interface/serwer_tls.h"
#include "interface/stan/l10n.h"
#include "interface/stan/stan_aplikacji.h"

namespace muravel::interfejs {
namespace {

TEST(Zgloszenie, KeepsTheTextUntilItHasArrived) {
  uruchomRdzenProbny();
  ustawJezyk("en");
  const Podstawa<funkcje::sekret_urzadzenia> sekret(
      [](bool) { return std::optional<std::string>("S"); });
  SerwerTls serwer;
  serwer.odpowiedzi["/v1/log"] = odpowiedzHttp("", "500 Oh");

  StanAplikacji stan;
  OknoProbne okno;
  bool zamkniete = false;
  oknoZgloszenia(
      stan, [&] { zamkniete = true; }, okno)
      ->show();
  const auto mozna = [&] { return okno.znajdz("Send") && okno.znajdz("Send")->isEnabled(); };
  // A lone space doesn't enable "Send", but it stays in the text: the report checked below starts
  // with it.
  okno.pisz(" ");
  EXPECT_FALSE(mozna());
  okno.pisz("it broke");
  EXPECT_TRUE(mozna());

  const char* const niePoszlo = "Could not send. Check your connection and try again.";
  okno.kliknij("Send");
  EXPECT_TRUE(okno.widac("Sending"));
  EXPECT_TRUE(doczekaj([&] { return okno.widac(niePoszlo); }));
  okno.pisz("!");
  EXPECT_TRUE(okno.widac(niePoszlo));

  serwer.odpowiedzi["/v1/log"] = odpowiedzHttp("");
  okno.kliknij("Send");
  EXPECT_FALSE(okno.widac(niePoszlo));
  EXPECT_TRUE(doczekaj([&] { return okno.widac("Close"); }));
  // One request that failed and one that arrived, so nothing was resent without a click.
  EXPECT_EQ(serwer.zapytania.size(), 2);
  EXPECT_THAT(serwer.zapytania.back().toStdString(), testing::HasSubstr(R"(" it broke!")"));
  EXPECT_THAT(serwer.zapytania.back().toStdString(), testing::HasSubstr("etap: start"));
  okno.nacisnij(Qt::Key_Return);
  EXPECT_TRUE(zamkniete);
}

// Enter on "Send", and once more, closed the window; then sending failed.
TEST(Zgloszenie, IsntLostWithItsWindow) {
  uruchomRdzenProbny();
  ustawJezyk("en");
  const Podstawa<funkcje::sekret_urzadzenia> sekret(
      [](bool) { return std::optional<std::string>("S"); });
  SerwerTls serwer;
  serwer.odpowiedzi["/v1/log"] = "";
  StanAplikacji stan;
  bool zamkniete = false;
  const auto otworz = [&](OknoProbne& okno) {
    oknoZgloszenia(
        stan, [&] { zamkniete = true; }, okno)
        ->show();
  };
  {
    OknoProbne okno;
    otworz(okno);
    okno.pisz("it broke");
    okno.znajdz("Send")->setFocus();
    // The first Return starts the sending. The other two come while it is under way and must
    // neither close the window nor send again, as the single request counted below shows.
    for (int i = 0; i < 3; ++i) okno.nacisnij(Qt::Key_Return);
    EXPECT_TRUE(okno.widac("Sending"));
    EXPECT_FALSE(zamkniete);
  }
  // Nothing is typed into this second window: the text has to come from the first one, which is
  // already destroyed.
  OknoProbne okno;
  otworz(okno);
  ASSERT_TRUE(doczekaj([&] { return okno.widac("Send"); }));
  EXPECT_EQ(serwer.zapytania.size(), 1);
  serwer.odpowiedzi["/v1/log"] = odpowiedzHttp("");
  okno.kliknij("Send");
  EXPECT_TRUE(doczekaj([&] { return okno.widac("Close"); }));
  EXPECT_THAT(serwer.zapytania.back().toStdString(), testing::HasSubstr("it broke"));
}

}  // namespace
}  // namespace muravel::interfejs
