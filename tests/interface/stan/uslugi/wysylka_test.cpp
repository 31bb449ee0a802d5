/*
 * Drives the queue that packs corrections and uploads them, with fakes in place of the core. The
 * helper zakolejkuj writes a corrections file and waits until it has been dealt with; the fakes
 * note the packages in paczki and the upload runs in przebiegi, while a listener gathers the
 * status texts in komunikaty. Consent and the list under muravel.sent.v1 are shared beyond one
 * fixture, so the constructor sets both before a test starts. A test bends the upload through
 * czeka and postepy, or lays another Podstawa over the fixture's.
 */
#include "interface/stan/uslugi/wysylka.h"

#include <gmock/gmock.h>

#include <QTest>

#include "interface/poczekaj.h"
#include "interface/rdzen_probny.h"
#include "interface/stan/l10n.h"
#include "interface/stan/ustawienia.h"
#include "katalog_probny.h"
#include "muravel-ffi/src/bridge/strumien.h"
#include "platforma/pliki.h"

namespace muravel::interfejs {
namespace {

using testing::ElementsAre;

// A core that takes everything: corrections are signed by their content, projects named by their
// id.
struct WysylkaTest : testing::Test {
  WysylkaTest() {
    uruchomRdzenProbny();
    ustawJezyk("en");
    // Without this, corrections that an earlier test had sent would count as sent here too and
    // wouldn't be packed.
    Ustawienia::wspolne().ustaw("muravel.sent.v1", nullptr);
    Wysylka::ustawZgode(true);
    wysylka.zmiany.sluchaj(zycie, [this] {
      // A change can be signalled without a new text, as when only the progress moves, so a text
      // that repeats the last one is dropped.
      if (komunikaty.empty() || komunikaty.back() != wysylka.komunikat())
        komunikaty.push_back(wysylka.komunikat());
    });
  }
  ~WysylkaTest() override { Wysylka::ustawZgode(false); }

  void zakolejkuj(const std::string& korekty, const std::string& projekt = "p",
                  WerdyktWysylki werdykt = {.kwalifikuje = true}) {
    zapisz_calosc(plik, korekty);
    poczekaj(wysylka.zakolejkuj({.projekt = {projekt}, .korekty = plik}, werdykt));
  }

  const KatalogProbny katalog;
  const std::filesystem::path plik = katalog / "a.corr.json";
  std::vector<std::string> paczki;  // built so far
  std::uint32_t czeka = 1;
  // What one upload run reports by default: nothing yet, half, and then the end, whose step
  // carries the result.
  std::vector<PostepWysylki> postepy{{0, 1}, {0.5, 1}, {1, 1, WynikWysylki{.wyslane = 1}}};
  int przebiegi = 0;

  Podstawa<funkcje::klucz_projektu> klucz{[](IdProjektu id) { return "key of " + id.tekst; }};
  Podstawa<funkcje::podpis_korekt> podpis{[](std::filesystem::path p) { return caly_plik(p); }};
  Podstawa<funkcje::zbuduj_paczke> budowa{
      [this](IdProjektu id, std::filesystem::path korekty, auto, Instalacja instalacja) {
        EXPECT_THAT(instalacja.id, testing::MatchesRegex("[0-9a-f]{16}"));
        paczki.push_back(id.tekst + ": " + caly_plik(korekty));
        return std::string();
      }};
  Podstawa<funkcje::czekajace_paczki> liczba{[this] { return czeka; }};
  Podstawa<funkcje::wyslij_czekajace> wysylanie{[this](Strumien<PostepWysylki> strumien) {
    ++przebiegi;
    for (const PostepWysylki& postep : postepy) strumien.dodaj(postep);
  }};

  Zycie zycie;
  // Comes after the fakes, so they are in place before it is made and stay until it is gone.
  Wysylka wysylka;
  std::vector<QString> komunikaty;
};

TEST_F(WysylkaTest, PacksWhatIsNewAndSendsAllThatWaits) {
  zakolejkuj("1");
  EXPECT_THAT(komunikaty, ElementsAre("preparing training material", "uploading training material",
                                      "training material uploaded"));
  EXPECT_FALSE(wysylka.postep());
  EXPECT_FALSE(istnieje(plik));
  // The same content for the same project makes no second package, but the upload still runs,
  // hence four runs for three packages.
  zakolejkuj("1");  // already gone, but others may wait
  zakolejkuj("2");
  // What was sent is compared project by project, so "1" is new again for q.
  zakolejkuj("1", "q");
  EXPECT_THAT(paczki, ElementsAre("p: 1", "p: 2", "q: 1"));
  EXPECT_EQ(przebiegi, 4);
  // One entry for each project: "2" has taken the place of "1" for p.
  EXPECT_EQ(Ustawienia::wspolne().lista("muravel.sent.v1").dump(),
            R"([{"p":"key of p","s":"2"},{"p":"key of q","s":"1"}])");

  // Corrections that don't qualify are not packed, yet their file goes all the same.
  zakolejkuj("3", "p", {.kwalifikuje = false, .styki = 9});
  EXPECT_EQ(paczki.size(), 3);
  EXPECT_FALSE(istnieje(plik));
}

TEST_F(WysylkaTest, RemembersTheLastTwoHundredProjects) {
  // Two entries that don't have the right form, a bare number and a project that is no text, come
  // before 200 good ones, "key of 0" to "key of 199".
  Json wiele = {7, {{"p", 1}, {"s", "x"}}};
  for (int i = 0; i < 200; ++i) wiele.push_back({{"p", "key of " + std::to_string(i)}, {"s", "1"}});
  Ustawienia::wspolne().ustaw("muravel.sent.v1", wiele);
  // Matches the last good entry, so there is nothing to pack.
  zakolejkuj("1", "199");
  EXPECT_THAT(paczki, ElementsAre());
  // One more would make 201 good entries, so "key of 0" drops out, and the two malformed ones are
  // gone as well.
  zakolejkuj("1", "200");
  const Json lista = Ustawienia::wspolne().lista("muravel.sent.v1");
  EXPECT_EQ(lista.size(), 200);
  EXPECT_EQ(lista.front()["p"], "key of 1");
  EXPECT_EQ(lista.back()["p"], "key of 200");
}

TEST_F(WysylkaTest, FailuresOnlyLeaveTheirPackagesForLater) {
  czeka = 3;
  // The run ends with nothing sent and an error, and the status text just becomes empty: the user
  // isn't told of the refusal.
  postepy = {{0, 3}, {1, 3, WynikWysylki{0, 3, "server rejected ({0}): {1}", {"500", ""}}}};
  poczekaj(wysylka.wyslijCzekajace());
  EXPECT_THAT(komunikaty, ElementsAre("uploading training material, 3 projects", ""));

  const Podstawa<funkcje::zbuduj_paczke> pelnyDysk(
      [](auto&&...) -> std::string { throw Blad("the disk is full"); });
  zakolejkuj("1");
  EXPECT_EQ(wysylka.komunikat(), "");
  // The file stays and the list of sent ones stays empty, so the same corrections can still be
  // packed another time.
  EXPECT_TRUE(istnieje(plik));
  EXPECT_TRUE(Ustawienia::wspolne().lista("muravel.sent.v1").empty());
}

TEST_F(WysylkaTest, WithoutConsentNothingHappens) {
  Wysylka::ustawZgode(false);
  zakolejkuj("1");
  poczekaj(wysylka.wyslijCzekajace());
  EXPECT_TRUE(paczki.empty());
  EXPECT_EQ(przebiegi, 0);
  // Unlike corrections that don't qualify, those without consent are left on the disk.
  EXPECT_TRUE(istnieje(plik));
}

// What waited would have left as soon as somebody agreed again.
TEST_F(WysylkaTest, ConsentTakenBackDeletesWhatWaits) {
  std::atomic<int> usuniete = 0;
  std::vector<bool> zgody;
  const Podstawa<funkcje::usun_czekajace> usuwanie([&] { ++usuniete; });
  const Podstawa<funkcje::zgoda_wysylki> zgoda([&](bool tak) { zgody.push_back(tak); });
  Wysylka::ustawZgode(false);
  // Stops the test here if nothing was heard, because back() on an empty vector is undefined.
  ASSERT_FALSE(zgody.empty());  // whatever runs hears it at once
  EXPECT_FALSE(zgody.back());
  EXPECT_TRUE(doczekaj([&] { return usuniete > 0; }));
  // Agreeing again has to delete once more, so the count so far is kept and must be exceeded; the
  // last consent passed on must then be true.
  const int dotad = usuniete;
  Wysylka::ustawZgode(true);
  EXPECT_TRUE(doczekaj([&] { return usuniete > dotad && zgody.back(); }));
}

TEST_F(WysylkaTest, ConsentTakenBackEndsWhatIsBeingSent) {
  std::atomic<bool> slucha = true;
  // Sends half of the progress over and over until dodaj returns false, which is how it learns
  // that nobody listens any more. If taking back consent didn't close the stream, this would never
  // end.
  const Podstawa<funkcje::wyslij_czekajace> bezKonca([&](Strumien<PostepWysylki> strumien) {
    while (strumien.dodaj({0.5, 1})) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    slucha = false;
  });
  // Takes the consent back from within the change signal, at a moment when the upload is surely
  // under way.
  wysylka.zmiany.sluchaj(zycie, [&] {
    if (wysylka.postep() == 0.5) Wysylka::ustawZgode(false);
  });
  poczekaj(wysylka.wyslijCzekajace());
  // That the wait above has returned says nothing about the sender itself; slucha turns false only
  // when its loop has ended.
  EXPECT_TRUE(doczekaj([&] { return !slucha; }));
  EXPECT_EQ(wysylka.komunikat(), "");
}

}  // namespace
}  // namespace muravel::interfejs
