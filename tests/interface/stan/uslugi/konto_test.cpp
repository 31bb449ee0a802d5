/*
 * Sends the account requests to a TLS server inside the test and checks both what goes out and
 * what comes back to the caller. Fakes stand in for the keyring and the description of the
 * computer. A test puts a canned answer into serwer.odpowiedzi, waits for the coroutine with
 * poczekaj and then reads serwer.zapytania. The requests pile up there until a test clears them,
 * so at(0) is the first one since the last clear.
 */
#include "interface/stan/uslugi/konto.h"

#include <gmock/gmock.h>

#include <QTest>

#include "interface/bridge/odpowiedz.h"
#include "interface/poczekaj.h"
#include "interface/rdzen_probny.h"
#include "interface/serwer_tls.h"
#include "interface/stan/l10n.h"
#include "interface/stan/uslugi/wysylka.h"

namespace muravel::interfejs {
namespace {

// The keyring lies in the test.
struct KontoTest : testing::Test {
  KontoTest() {
    uruchomRdzenProbny();
    ustawJezyk("en");
  }
  // The consent is set through a static function and outlives the fixture, so it is taken back
  // before the next test begins.
  ~KontoTest() override { Wysylka::ustawZgode(false); }

  // Folds both outcomes into one string, "true 3" for an answer or the text of the error for an
  // exception, so that one table can hold them all.
  std::string usun() {
    try {
      const auto [mielismy, paczek] = poczekaj(Konto::usunMojeDane(zycie));
      return fmt::format("{} {}", mielismy, paczek);
    } catch (const std::exception& blad) {
      return tekstBleduRdzenia(blad).toStdString();
    }
  }

  // What a request said.
  static Json tresc(const QByteArray& zapytanie) {
    // The body is what follows the blank line after the headers. The line breaks that mid leaves
    // in front are whitespace to the parser.
    return Json::parse(zapytanie.mid(zapytanie.indexOf("\r\n\r\n")).toStdString());
  }

  SerwerTls serwer;
  std::optional<std::string> sekret = "S";
  Podstawa<funkcje::pek_otwarty> otwarty{[] { return true; }};
  // A new secret appears only when the caller asks for one and none is there, so a test can tell
  // from sekret whether it was asked for.
  Podstawa<funkcje::sekret_urzadzenia> pek{[this](bool utworz) {
    if (utworz && !sekret) sekret = "new";
    return sekret;
  }};
  Podstawa<funkcje::opis_komputera> komputer{[] { return OpisKomputera{.system = "Debian"}; }};
  // Declared last and so destroyed first, while the fakes and the server are still there.
  Zycie zycie;
};

TEST_F(KontoTest, AReportCarriesWhatTheWindowSays) {
  serwer.odpowiedzi["/v1/log"] = odpowiedzHttp("{}");
  // With no secret stored, sending has to ask for a new one; that is where "new" in the expected
  // message comes from.
  sekret.reset();
  EXPECT_EQ(poczekaj(Konto::zglos(zycie, "etap: start", " it broke\n")), "");
  Json zgloszenie = tresc(serwer.zapytania.at(0));
  // Only the form of this value can be foretold, so it is checked by pattern and then erased, and
  // the rest is compared exactly.
  EXPECT_THAT(zgloszenie["odcisk"].get<std::string>(), testing::MatchesRegex("[0-9a-f]{32}"));
  zgloszenie.erase("odcisk");
  EXPECT_EQ(zgloszenie, (Json{{"sekret", "new"},
                              {"rodzaj", "sugestia"},
                              {"tresc", " it broke\n"},
                              {"wersja", "1.3.2w-beta (24)"},
                              {"system", "Debian"},
                              {"kontekst", "etap: start"}}));

  // A report whose connection broke arrived four times.
  for (const QByteArray& zla : {odpowiedzHttp("{}", "500 Oh"), odpowiedzHttp("\xff"), {}}) {
    serwer.odpowiedzi["/v1/log"] = zla;
    // Cleared for each bad answer, so that the size of 1 below counts this attempt alone and a
    // silent second try would show.
    serwer.zapytania.clear();
    EXPECT_EQ(poczekaj(Konto::zglos(zycie, "", "again")),
              "Could not send. Check your connection and try again.");
    EXPECT_THAT(serwer.zapytania, testing::SizeIs(1));
  }
  // Covers the fixture's keyring for as long as it lives. The text of the exception has to reach
  // the user after the colon.
  const Podstawa<funkcje::sekret_urzadzenia> zamkniety(
      [](bool) -> std::optional<std::string> { throw Blad("It is locked."); });
  EXPECT_EQ(poczekaj(Konto::zglos(zycie, "", "again")),
            "Could not send, because the system's keyring can't be used: It is locked.");
}

TEST_F(KontoTest, DeletionTellsWhatReallyHappened) {
  // A count of 2.0 passes as 2, a flag that is no bool reads as false and a missing count as 0. An
  // answer that is valid JSON but no object is refused like one that is no JSON.
  const std::pair<QByteArray, const char*> przypadki[] = {
      {odpowiedzHttp(R"({"mielismy_dane":true,"paczek":3})"), "true 3"},
      {odpowiedzHttp(R"({"mielismy_dane":true,"paczek":2.0})"), "true 2"},
      {odpowiedzHttp(R"({"mielismy_dane":"yes"})"), "false 0"},
      {odpowiedzHttp("", "500 Oh"), "The server returned an error (500). Try again later."},
      {odpowiedzHttp("[]"), "The server's answer makes no sense. Try again later."},
      {odpowiedzHttp("<html>"), "The server's answer makes no sense. Try again later."},
      {"", "No internet connection."},
  };
  for (const auto& [odpowiedz, wynik] : przypadki) {
    serwer.odpowiedzi["/v1/usun-dane"] = odpowiedz;
    EXPECT_EQ(usun(), wynik);
  }

  // Who never sent anything has no secret, and gets none now.
  serwer.zapytania.clear();
  sekret.reset();
  EXPECT_EQ(usun(), "false 0");
  EXPECT_EQ(sekret, std::nullopt);
  // One that can't be read is another thing.
  const Podstawa<funkcje::sekret_urzadzenia> zamkniety(
      [](bool) -> std::optional<std::string> { throw Blad("The keyring is locked."); });
  EXPECT_EQ(usun(), "The keyring is locked.");
  // Holds for both cases above: neither a missing nor an unreadable secret may lead to a request.
  EXPECT_THAT(serwer.zapytania, testing::IsEmpty());
}

TEST_F(KontoTest, EventsNeedConsent) {
  serwer.odpowiedzi["/v1/zdarzenie"] = odpowiedzHttp("");
  bool zapytane = false;
  const auto zglos = [&] {
    // The data comes from a callback, which lets the test see that without consent it isn't even
    // gathered.
    return poczekaj(Konto::zglosZdarzenie("sprzet", [&] {
      zapytane = true;
      return Json{{"watki", 4}};
    }));
  };
  Wysylka::ustawZgode(false);
  EXPECT_FALSE(zglos());
  EXPECT_FALSE(zapytane);
  EXPECT_THAT(serwer.zapytania, testing::IsEmpty());
  Wysylka::ustawZgode(true);
  EXPECT_TRUE(zglos());
  EXPECT_EQ(tresc(serwer.zapytania.at(0))["dane"].dump(), R"({"watki":4})");
}

// A report is on its way when its window closes.
TEST_F(KontoTest, AMessageArrivesWithoutItsSender) {
  {
    Zycie okno;
    // The window comes in as a parameter and not as a capture: captures live in the lambda object,
    // which is gone after this statement, while the coroutine goes on.
    uruchom([](Zycie& okno) -> QCoro::Task<> {
      co_await Konto::zglos(okno, "", "bye");
      ADD_FAILURE() << "the window is gone";
    }(okno));
  }
  // Nobody awaits the request any more, so the test has to wait for it at the server.
  EXPECT_TRUE(doczekaj([&] { return !serwer.zapytania.empty(); }));
  EXPECT_EQ(tresc(serwer.zapytania.at(0))["tresc"], "bye");
}

}  // namespace
}  // namespace muravel::interfejs
