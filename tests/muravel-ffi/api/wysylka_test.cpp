/*
 * Sends queued packages to a small service running inside the test and checks what reaches it and
 * what stays behind. A package is a folder with corrections, sound and a manifest; it is built
 * from a project, waits in the queue folder and leaves it once the service has taken its files.
 * The folder and the service's address come from environment variables, which must be set before
 * the calls. Consent is shared by the whole process: taking it back stops packing and sending, so
 * tests that do so give it again at the end.
 */
#include <gmock/gmock.h>

#include <sys/inotify.h>

#include <future>
#include <map>
#include <thread>

#include "katalog_probny.h"
#include "muravel-core/media/polecenia.h"
#include "muravel-ffi/klient.h"
#include "muravel-ffi/probny_projekt.h"
#include "muravel-ffi/usluga.h"
#include "nowy_proces.h"
#include "platforma/pliki.h"
#include "support/json.h"
#include "support/skrot.h"
#include "upload/paczka.h"
#include "upload/wysylka.h"
#include "zmienna_probna.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::MatchesRegex;

// The queue lies in the test's own folder.
class Wysylka : public testing::Test {
 protected:
  // What the service heard, without the queries' long numbers.
  WynikWysylki wyslij(std::function<Usluga::Odpowiedz(const Zadanie&)> odpowiedz) {
    // The requests pile up in zadania over several calls in one test, while postepy holds just the
    // last sending.
    const Usluga usluga([&](const Zadanie& zadanie) {
      zadania.push_back(zadanie);
      return odpowiedz(zadanie);
    });
    const ZmiennaProbna adres("MURAVEL_WYSYLKA_ADRES", usluga.adres());
    postepy = zawolaj_strumien<funkcje::wyslij_czekajace>();
    return postepy.back().wynik.value();
  }

  fs::path nagranie() {
    ffmpeg("-f lavfi -i sine=r=48000:d=10 -ac 2", katalog / "nagranie.wav");
    return katalog / "nagranie.wav";
  }

  // Puts a package into the queue by hand, without a project. Sending doesn't look into the files,
  // so any text will do as sound.
  void paczka(const std::string& nazwa, const std::string& dzwiek = "dźwięk") {
    const fs::path folder = katalog / "kolejka" / nazwa;
    zapisz(folder / "corr.json", "{}");
    zapisz(folder / "audio.flac", dzwiek);
    zapisz(folder / "manifest.json", "{}");
  }

  // The folder must be declared before the variable that points into it.
  const KatalogProbny katalog;
  const ZmiennaProbna kolejka{"MURAVEL_KOLEJKA", katalog / "kolejka"};
  std::vector<Zadanie> zadania;
  std::vector<PostepWysylki> postepy;
};

const auto wszystko_przyjete = [](const Zadanie&) { return Usluga::Odpowiedz(200, "{}"); };

TEST_F(Wysylka, APackageHidesNamesAndDescribesItsFiles) {
  const fs::path nagranie = katalog / "Jan Kowalski.wav", korekty = katalog / "a.corr.json";
  ffmpeg("-f lavfi -i sine=r=48000:d=10 -ac 2", nagranie);
  const IdProjektu id{probny_projekt(nagranie)};
  // The corrections name the speaker both in a path and in a field of its own; neither may get
  // into the package.
  zapisz(korekty,
         R"({"when":"dziś","path":"/dom/Jan Kowalski.wav","name":"Jan Kowalski","words":[]})");
  const fs::path folder = zawolaj<funkcje::zbuduj_paczke>(
      id, korekty, std::vector<ZrodloMiksu>{}, Instalacja{.id = "i", .wersja_aplikacji = "1"});
  const std::string klucz = zawolaj<funkcje::klucz_projektu>(id);
  EXPECT_EQ(klucz, hex_male(sha256("nagranie")).substr(0, 16));
  // The folder's name is the letter p and the first 8 digits of the key. Since it depends on the
  // project alone, a new package of the same project takes the place of the old one.
  EXPECT_EQ(folder, katalog / "kolejka" / ("p" + klucz).substr(0, 9));
  EXPECT_EQ(zawolaj<funkcje::czekajace_paczki>(), 1u);
  // The finished package is the only entry: nothing that was used while packing stays beside it.
  EXPECT_THAT(wpisy_katalogu(folder.parent_path()), testing::SizeIs(1));

  const std::string ukryte = caly_plik(folder / "corr.json");
  EXPECT_THAT(ukryte, testing::Not(HasSubstr("Kowalski")));
  EXPECT_THAT(ukryte,
              HasSubstr("\"name\": \"sha256:" + hex_male(sha256("Jan Kowalski")).substr(0, 16)));
  const Manifest manifest = z_pliku_json<Manifest>(folder / "manifest.json");
  EXPECT_EQ(manifest.rev, zawolaj<funkcje::podpis_korekt>(korekty));
  EXPECT_EQ(manifest.duration, 10);
  EXPECT_EQ(manifest.audio_sha256, sha256_pliku(folder / "audio.flac"));
  // The size is that of the corrections with the names hidden, as they are sent, not of the file
  // they were made from.
  EXPECT_EQ(manifest.corr_bytes, ukryte.size());
  EXPECT_THAT(manifest.when, MatchesRegex("20..-..-..T..:..:..Z"));
  // The stereo sound at 48 kHz was turned into one channel at 16 kHz with 24 bits.
  EXPECT_THAT(wynik_polecenia("ffprobe -v error -show_entries stream=sample_rate,channels,"
                              "bits_per_raw_sample -of csv=p=0 '" +
                              (folder / "audio.flac").string() + "'"),
              HasSubstr("16000,1,24"));
}

TEST_F(Wysylka, FilesGoOnFromWhereTheServiceHasThem) {
  const std::string dzwiek(20'000'000, 'a');
  paczka("p1", dzwiek);
  // The service first says that it has 3000000 bytes, then refuses the piece sent from there and
  // names 4000000. Sending must go on from the newer number: 16000000 bytes are left, one full
  // piece of 8388608 and a last one of 7611392. The refused piece is the first of the three below.
  const WynikWysylki wynik = wyslij([&](const Zadanie& zadanie) -> Usluga::Odpowiedz {
    if (zadanie.zawiera("GET"))
      return {200, zadanie.zawiera("audio.flac") ? R"({"bytes":3000000})" : ""};
    if (zadanie.zawiera("X-Muravel-Offset: 3000000")) return {409, R"({"bytes":4000000})"};
    return {200, ""};
  });
  EXPECT_EQ(wynik, (WynikWysylki{.wyslane = 1}));
  EXPECT_EQ(zawolaj<funkcje::czekajace_paczki>(), 0u);
  std::vector<std::string> kawalki;
  for (const Zadanie& z : zadania)
    if (z.zawiera("POST") && z.zawiera("audio.flac") &&
        z.zawiera("Content-Type: application/octet-stream"))
      kawalki.push_back(fmt::format("{} {}", z.tresc.size(), z.zawiera("X-Muravel-Last: 1")));
  EXPECT_THAT(kawalki, ElementsAre("8388608 false", "8388608 false", "7611392 true"));
  EXPECT_EQ(postepy.front(), (PostepWysylki{0, 1}));
  // The request gives the checksum of the file's content, here of the two braces.
  EXPECT_TRUE(zadania.front().zawiera("sha=" + hex_male(sha256("{}"))));

  // Every request carries the secret, which is always the same.
  const std::string sekret = zawolaj<funkcje::sekret_urzadzenia>(false).value();
  EXPECT_THAT(sekret, MatchesRegex("[A-Za-z0-9_-]{43}"));
  EXPECT_EQ(zawolaj<funkcje::sekret_urzadzenia>(true), sekret);
  for (const Zadanie& z : zadania) EXPECT_TRUE(z.zawiera("X-Muravel-Sekret: " + sekret));
}

// The service got one part after another for ever: each answer was some progress.
TEST_F(Wysylka, AServiceThatForgetsWhatItTookIsGivenUp) {
  paczka("p1", std::string(20'000'000, 'a'));
  const WynikWysylki wynik = wyslij([&](const Zadanie& z) -> Usluga::Odpowiedz {
    // Ends the test should sending go round in circles; the other message then makes it fail.
    if (zadania.size() > 100) return {500, "bez końca"};
    // The first piece is taken, but at the second the service claims to have nothing, which sends
    // the file back to its start.
    return {200, z.zawiera("X-Muravel-Offset: 8388608") ? R"({"bytes":0})" : ""};
  });
  EXPECT_THAT(wynik.komunikat.value_or(""), HasSubstr("the file is not growing"));
}

// The new package was deleted unsent, or its manifest was sent with the old corrections.
TEST_F(Wysylka, APackageBuiltAnewWhileItIsSentWaitsForTheNextTime) {
  const ZleceniePaczki zlecenie{probny_projekt(nagranie()), katalog / "a.corr.json"};
  const auto zbuduj = [&](const std::string& tresc) {
    zapisz(zlecenie.korekty, tresc);
    zbuduj_paczke(zlecenie);
  };
  std::map<std::string, std::string> przyjete;
  const auto przyjmij = [&](const Zadanie& z) -> Usluga::Odpowiedz {
    for (const char* plik : {"corr.json", "manifest.json"})
      if (z.zawiera("POST") && z.zawiera(plik)) przyjete[plik] = z.tresc;
    // Packs anew from within the answer, that is, in the middle of sending. The condition on the
    // old text keeps the second sending from doing it again.
    if (z.zawiera("POST") && z.zawiera("corr.json") && przyjete["corr.json"] == "[1]")
      zbuduj("[2]");
    return {200, ""};
  };
  // The manifest holds the checksum of its corrections, so a mix of old and new files would show
  // here.
  const auto zgodne = [&] {
    return przyjete["manifest.json"].find(hex_male(sha256(przyjete["corr.json"]))) !=
           std::string::npos;
  };
  zbuduj("[1]");
  // The old package went out whole, and the new one is counted as waiting.
  EXPECT_EQ(wyslij(przyjmij), (WynikWysylki{.wyslane = 1, .czekajace = 1}));
  EXPECT_TRUE(zgodne());
  EXPECT_EQ(wyslij(przyjmij), WynikWysylki{.wyslane = 1});
  EXPECT_EQ(przyjete["corr.json"], "[2]");
  EXPECT_TRUE(zgodne());
}

TEST_F(Wysylka, PackingsOfOneProjectAtTheSameTimeGiveOnePackage) {
  const ZleceniePaczki zlecenie{probny_projekt(nagranie()), katalog / "a.corr.json"};
  zapisz(zlecenie.korekty, "[1]");
  std::vector<std::jthread> naraz;
  // An exception leaving a thread would end the whole test program, so it is caught and reported
  // inside.
  for (int i = 0; i < 8; ++i) naraz.emplace_back([&] { EXPECT_NO_THROW(zbuduj_paczke(zlecenie)); });
  // Clearing the list joins the threads; sending may start only when packing is over.
  naraz.clear();
  EXPECT_EQ(wyslij(wszystko_przyjete), WynikWysylki{.wyslane = 1});
}

// Who took back his consent saw the rest of a long queue leave.
TEST_F(Wysylka, NothingMoreIsSentWhenNobodyListens) {
  paczka("p1");
  paczka("p2");
  const Usluga usluga([&](const Zadanie& z) {
    zadania.push_back(z);
    return wszystko_przyjete(z);
  });
  const ZmiennaProbna adres("MURAVEL_WYSYLKA_ADRES", usluga.adres());
  // The function is asked during the sending and stops it by returning false. The package that was
  // begun remains in the queue, so both still wait.
  const WynikKolejki wynik = wyslij_kolejke([](double ulamek) { return ulamek == 0; });
  EXPECT_EQ(wynik.czekajace, 2u);
  EXPECT_THAT(zadania, testing::SizeIs(2));  // the first file: where it stands, and its content
}

// Four seconds later every word had left, and up to 16 MB of sound.
TEST_F(Wysylka, ConsentTakenBackBreaksOffTheRequestThatRuns) {
  paczka("p1");
  paczka("p2");
  // A folder that begins with a dot is a package not yet finished: it isn't counted among the
  // waiting ones, but deleting the queue must remove it as well.
  zapisz(katalog / "kolejka" / ".p3" / "audio.flac", "half of one");
  std::promise<void> zapytana, koniec;
  // Holds its answer back until the test allows it. Each promise can be fulfilled only once, so
  // the service must get a single request.
  const Usluga cicha([&](const Zadanie& z) {
    zadania.push_back(z);
    zapytana.set_value();
    koniec.get_future().wait();
    return wszystko_przyjete(z);
  });
  const ZmiennaProbna adres("MURAVEL_WYSYLKA_ADRES", cicha.adres());
  // The function always agrees to go on, so nothing but the consent can stop this sending.
  std::future<WynikKolejki> wynik =
      std::async(std::launch::async, [] { return wyslij_kolejke([](double) { return true; }); });
  zapytana.get_future().wait();
  zawolaj<funkcje::zgoda_wysylki>(false);
  // The service is still silent here, so the sending can have ended only by breaking off its
  // request. The limit keeps a failure from hanging the test.
  EXPECT_EQ(wynik.wait_for(std::chrono::minutes(2)), std::future_status::ready);
  koniec.set_value();
  EXPECT_EQ(wynik.get().czekajace, 2u);

  zawolaj<funkcje::usun_czekajace>();
  EXPECT_TRUE(fs::is_empty(katalog / "kolejka"));
  // What was being packed isn't wanted any more.
  const ZleceniePaczki zlecenie{probny_projekt(nagranie()), katalog / "a.corr.json"};
  zapisz(zlecenie.korekty, "[1]");
  EXPECT_THROW(zbuduj_paczke(zlecenie), Blad);
  EXPECT_TRUE(fs::is_empty(katalog / "kolejka"));
  paczka("p1");
  // Without consent the waiting package isn't offered at all: the count of requests below is still
  // one.
  wyslij_kolejke([](double) { return true; });
  zawolaj<funkcje::zgoda_wysylki>(true);
  EXPECT_THAT(zadania, testing::SizeIs(1));
}

// Megabytes that the system had taken already went out after the request had ended.
TEST_F(Wysylka, ConsentTakenBackLeavesNothingToTheSystem) {
  // The sound is smaller than one piece of 8388608 bytes, so it goes in a single request and the
  // promise below is fulfilled once.
  paczka("p1", std::string(8'000'000, 'a'));
  std::promise<void> zaczeta, koniec;
  Usluga powolna(wszystko_przyjete);
  // Runs before the body is read. Stopping here leaves the sound unread, so what was sent collects
  // in the system's buffers.
  powolna.przed_trescia = [&](const Zadanie& z) {
    if (!z.zawiera("POST") || !z.zawiera("audio.flac")) return;
    zaczeta.set_value();
    koniec.get_future().wait();
  };
  const ZmiennaProbna adres("MURAVEL_WYSYLKA_ADRES", powolna.adres());
  std::thread wysyla([] { wyslij_kolejke([](double) { return true; }); });
  zaczeta.get_future().wait();
  std::this_thread::sleep_for(std::chrono::milliseconds(200));  // the system takes what it can
  zawolaj<funkcje::zgoda_wysylki>(false);
  // The sender must end while the service reads nothing. Only then is the service let go, to
  // receive whatever the system would still deliver.
  wysyla.join();
  koniec.set_value();
  // The service has to finish before its count of bytes is final.
  powolna.zakoncz();
  EXPECT_LT(powolna.odebrano, 1'000'000);
  zawolaj<funkcje::zgoda_wysylki>(true);
}

// Who deleted his data, or agreed again at once, saw the sound follow that was still being made.
TEST_F(Wysylka, APackageFromBeforeConsentWasTakenBackIsntQueuedAfterwards) {
  const ZleceniePaczki zlecenie{probny_projekt(nagranie()), katalog / "a.corr.json"};
  zapisz(zlecenie.korekty, "[1]");
  // The watch is set after the corrections were written, so the first opening it reports is that
  // of the packing.
  const int odczyt = ::inotify_init();
  ::inotify_add_watch(odczyt, zlecenie.korekty.c_str(), IN_OPEN);
  // Holding the queue's lock keeps the packing from putting its package into the queue while
  // consent changes.
  auto blokada = blokada_kolejki();  // it can't end meanwhile
  std::future<void> pakuje =
      std::async(std::launch::async, [&] { EXPECT_THROW(zbuduj_paczke(zlecenie), Blad); });
  char zdarzenie[1024];
  EXPECT_GT(::read(odczyt, zdarzenie, sizeof zdarzenie), 0);  // it has begun
  ::close(odczyt);
  zawolaj<funkcje::zgoda_wysylki>(false);
  // Consent holds again when the packing goes on, so looking at its present state isn't enough:
  // that it was taken back in between must count.
  zawolaj<funkcje::zgoda_wysylki>(true);
  // Has to come before waiting for the packing, which would otherwise wait for this lock without
  // end.
  blokada.unlock();
  pakuje.get();
  EXPECT_EQ(zawolaj<funkcje::czekajace_paczki>(), 0u);
}

// What was sent with the old secret could never be deleted again.
TEST_F(Wysylka, AKeyringThatCannotBeReadGetsNoNewSecret) {
  w_nowym_procesie([] {
    // The variable names the file that libsecret uses as its keyring, and it must be set, as a
    // path can't be made from null.
    const fs::path pek = std::getenv("SECRET_FILE_TEST_PATH");
    zapisz(pek, "damaged");
    EXPECT_THROW(zawolaj<funkcje::sekret_urzadzenia>(false), Blad);
    EXPECT_THROW(zawolaj<funkcje::sekret_urzadzenia>(true), Blad);
    // The damaged file is left as it was, so a secret that might still be recovered isn't
    // overwritten.
    EXPECT_EQ(caly_plik(pek), "damaged");
  });
}

TEST_F(Wysylka, AFailedPackageStaysWithThoseBehindIt) {
  EXPECT_EQ(wyslij(wszystko_przyjete), WynikWysylki{});
  EXPECT_THAT(postepy, testing::SizeIs(1));

  paczka("p2");
  paczka("p1");  // made later: sent later
  // A hidden folder isn't a package; the results below count two waiting, not three.
  fs::create_directory(katalog / "kolejka" / ".ukryta");
  const auto blad = [&](int kod, const std::string& tresc) {
    return wyslij([=](const Zadanie& z) {
      return z.zawiera("POST") && z.zawiera("audio.flac") ? Usluga::Odpowiedz(kod, tresc)
                                                          : Usluga::Odpowiedz(200, "");
    });
  };
  // The message is a template and its arguments come separately: the status and the service's
  // text.
  EXPECT_EQ(blad(500, "dysk"), (WynikWysylki{0, 2, "server rejected ({0}): {1}", {"500", "dysk"}}));
  EXPECT_TRUE(zadania.front().zawiera("pkg=p2"));
  // A text that nobody would read to its end is an answer too.
  EXPECT_EQ(blad(500, std::string(2 << 20, 'x')).argumenty, (std::vector<std::string>{"500", ""}));
  EXPECT_EQ(blad(422, ""), (WynikWysylki{0, 2, "checksum mismatch", {}}));
  zadania.clear();
  // An answer of success isn't enough when the service reports no more bytes than before. The
  // arguments name the file and the place where it stopped.
  const WynikWysylki stoi = blad(200, R"({"bytes":0})");
  EXPECT_THAT(stoi.komunikat.value(), HasSubstr("the file is not growing"));
  EXPECT_THAT(stoi.argumenty, ElementsAre("audio.flac", "0"));
  // More than the file has can't be true.
  EXPECT_THAT(blad(200, R"({"bytes":999})").komunikat.value(), HasSubstr("not growing"));
  // The service would now accept the other package, yet nothing is sent: the queue stops at the
  // first package that fails.
  fs::remove(katalog / "kolejka" / "p2" / "audio.flac");
  EXPECT_EQ(wyslij(wszystko_przyjete),
            (WynikWysylki{0, 2, "missing file {0} in package", {"audio.flac"}}));
}

TEST_F(Wysylka, AnEditCountsWhenHalfOfItsJunctionsWereHeard) {
  const IdProjektu id{probny_projekt()};
  const auto werdykt = [&](const std::vector<Seg>& segmenty, std::vector<ParaProbek> slyszane) {
    return zawolaj<funkcje::werdykt_wysylki>(id, segmenty, Odsluch{.heard = std::move(slyszane)});
  };
  // One segment has no junctions, so there is nothing to judge.
  EXPECT_EQ(werdykt({{0, 1000}}, {}), WerdyktWysylki{.pusty = true});
  const std::vector<Seg> cztery{{0, 1000}, {2000, 3000}, {4000, 5000}, {6000, 7000}};
  // Four segments have three junctions. Listening from 0 to 5000 of the source covers those at
  // 1000 to 2000 and 3000 to 4000, two of three, which is enough. Up to 3000 only the first is
  // covered, and one of three is less than half.
  EXPECT_EQ(werdykt(cztery, {{0, 5000}}), (WerdyktWysylki{true, false, 3, 2}));
  EXPECT_EQ(werdykt(cztery, {{0, 3000}}), (WerdyktWysylki{false, false, 3, 1}));
}

}  // namespace
}  // namespace muravel
