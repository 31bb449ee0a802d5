/*
 * Runs whole analyses through StanAplikacji with a faked core and checks which events reach the
 * service and what they carry. The helper analizuj runs one analysis, waits for the expected
 * number of requests, takes them off the server and returns their kinds, leaving the newest data
 * of each kind in ostatnie. The steps of the test build on each other: no consent, a service that
 * refuses, one that accepts, and at last a card that fails. Their order matters, since what the
 * service has already taken is remembered from one run to the next.
 */
#include "interface/stan/uslugi/zdarzenia.h"

#include <gmock/gmock.h>

#include <QTest>

#include "interface/poczekaj.h"
#include "interface/rdzen_probny.h"
#include "interface/serwer_tls.h"
#include "interface/stan/stan_aplikacji.h"
#include "interface/stan/uslugi/konto.h"
#include "interface/stan/uslugi/wysylka.h"
#include "muravel-ffi/src/bridge/strumien.h"

namespace muravel::interfejs {
namespace {

// An analysis of 61.26 seconds on a computer with one graphics card, measured before.
struct ZdarzeniaTest : testing::Test {
  ZdarzeniaTest() {
    uruchomRdzenProbny();
    odpowiadaj("200 OK");
    Ustawienia::wspolne().ustaw("ort", nullptr);
    // The values of "odcisk" and "co" equal what the fakes below return, so the stored measurement
    // fits this computer. The bare 1 among the results is no result and must not be passed on.
    Ustawienia::wspolne().ustaw("ort.dobor", Json::parse(R"({"odcisk": "f", "co": "m",
        "wybor": "dml:0", "kiedy": "2027", "wyniki": [1,
        {"urzadzenie": "cpu", "nazwa": "CPU", "sekundy": 9.5, "blad": null},
        {"urzadzenie": "dml:0", "nazwa": "Card", "sekundy": null, "blad": "lost"}]})"));
  }
  ~ZdarzeniaTest() override {
    Wysylka::ustawZgode(false);
    // The shared settings outlive the fixture, so the measurement is removed from them again.
    Ustawienia::wspolne().ustaw("ort.dobor", nullptr);
  }

  void odpowiadaj(const char* status) {
    serwer.odpowiedzi["/v1/zdarzenie"] = odpowiedzHttp("", status);
  }

  // The kinds of the messages that reached the service.
  std::vector<std::string> analizuj(std::size_t ileZdarzen) {
    // A new state for each run, so whatever is remembered between runs has to live outside it.
    StanAplikacji stan;
    stan.ustawTryb(Tryb::freeroam);
    stan.ustawPliki({"/a.wav"});
    stan.zacznij();
    // Both conditions are needed: events may arrive after the analysis has ended, and with none
    // expected the count is right from the start.
    EXPECT_TRUE(doczekaj(
        [&] { return !stan.wFazie<FazaPraca>() && serwer.zapytania.size() == ileZdarzen; }));
    // When the answer to this one has come, so have those before it.
    poczekaj(Konto::zglosZdarzenie("koniec", [] { return Json(); }));
    std::vector<std::string> rodzaje;
    // Empties the server's list while reading it, so that the next run counts from zero.
    for (const QByteArray& zapytanie : std::exchange(serwer.zapytania, {})) {
      const Json zdarzenie =
          Json::parse(zapytanie.mid(zapytanie.indexOf("\r\n\r\n")).toStdString());
      // This is the helper's own marker and not an event of the analysis.
      if (zdarzenie["rodzaj"] == "koniec") continue;
      rodzaje.push_back(zdarzenie["rodzaj"]);
      ostatnie[rodzaje.back()] = zdarzenie["dane"];
    }
    return rodzaje;
  }

  SerwerTls serwer;
  std::map<std::string, Json> ostatnie;
  bool zawiodla = false;
  Podstawa<funkcje::pek_otwarty> pek{[] { return true; }};
  Podstawa<funkcje::sekret_urzadzenia> sekret{[](bool) { return std::optional<std::string>("S"); }};
  Podstawa<funkcje::opis_komputera> komputer{
      [] { return OpisKomputera{.system = "Debian", .procesor = "CPU", .pamiecGb = 16}; }};
  Podstawa<funkcje::odcisk_kart> odcisk{[] { return std::string("f"); }};
  Podstawa<funkcje::co_mierzy> co{[] { return std::string("m"); }};
  Podstawa<funkcje::kart_do_pomiaru> kart{[] { return 1u; }};
  Podstawa<funkcje::karta_zawiodla> awaria{[this] { return zawiodla; }};
  Podstawa<funkcje::sonda> sonda{
      [](auto) { return Sonda{.trwanie = 61.26, .sciezkiAudio = {SciezkaAudio()}}; }};
  // A single step that carries a project is enough for the analysis to count as finished.
  Podstawa<funkcje::analizuj> analiza{[](auto, auto, auto, Strumien<Postep> strumien) {
    strumien.dodaj({"gotowe", 1, ProjektInfo{.id = {"p"}}});
  }};
  Podstawa<funkcje::otworz_projekt> otwieranie{[](auto) { return ProjektOtwarty(); }};
};

TEST_F(ZdarzeniaTest, AnAnalysisTellsHowItWentWhereTheUserAgreed) {
  EXPECT_THAT(analizuj(0), testing::IsEmpty());

  Wysylka::ustawZgode(true);
  // The service refuses both events; the analysis is not told again, but the computer is told anew
  // with the next run.
  odpowiadaj("500 Oh");
  EXPECT_THAT(analizuj(2), testing::UnorderedElementsAre("sprzet", "analiza"));
  odpowiadaj("200 OK");  // the computer is told until the service has taken it, and then no more
  EXPECT_THAT(analizuj(2), testing::UnorderedElementsAre("sprzet", "analiza"));
  EXPECT_THAT(analizuj(1), testing::ElementsAre("analiza"));

  Json opis = ostatnie["analiza"];
  EXPECT_THAT(opis["id_analizy"].get<std::string>(), testing::MatchesRegex("[0-9a-f]{32}"));
  EXPECT_LT(opis["trwalo"], 5);
  // 61.26 is rounded to one decimal. Comparing the text also catches a number with a longer tail.
  EXPECT_EQ(opis["sekund"].dump(), "61.3");
  EXPECT_EQ(opis["tryb"], "freeroam");
  // The key is left out when the card held, and not sent as false.
  EXPECT_FALSE(opis.contains("karta_zawiodla"));

  opis = ostatnie["sprzet"];
  EXPECT_EQ(opis["uklad"], "CPU");
  EXPECT_EQ(opis["pamiec"], 16);
  // An error of null is dropped, while a time of null stays, as it shows that the card gave no
  // measurement. The fingerprint and the date are not sent.
  EXPECT_EQ(opis["dobor"].dump(),
            R"({"wybor":"dml:0","wyniki":[{"urzadzenie":"cpu","nazwa":"CPU","sekundy":9.5},)"
            R"({"urzadzenie":"dml:0","nazwa":"Card","sekundy":null,"blad":"lost"}]})");

  zawiodla = true;
  // The computer is already known, so a failed card brings a message about the new choice instead:
  // from dml:0 to cpu, with the failed one named.
  EXPECT_THAT(analizuj(2), testing::UnorderedElementsAre("dobor", "analiza"));
  EXPECT_EQ(ostatnie["analiza"]["karta_zawiodla"], true);
  EXPECT_EQ(ostatnie["dobor"]["powod"], "karta zawiodla");
  EXPECT_EQ(ostatnie["dobor"]["wybor"], "cpu");
  EXPECT_EQ(ostatnie["dobor"]["zawiodla"], "dml:0");
}

}  // namespace
}  // namespace muravel::interfejs
