/*
 * Checks updating from the feed to the started installer, and then the list of releases shown to
 * the user. The fixture runs a local TLS server with a feed and an installer signed by a key made
 * for each test. Its two updaters write their stages to etapy, while saving and ending the program
 * go to co, so the order of events can be compared. An installation needs a check first, since
 * that is what finds the release. The installer is a shell script that leaves a file behind, which
 * proves whether it was run.
 */
#include "interface/stan/uslugi/aktualizator.h"

#include <gmock/gmock.h>
#include <sodium.h>

#include <QTest>

#include "interface/poczekaj.h"
#include "interface/rdzen_probny.h"
#include "interface/serwer_tls.h"
#include "interface/stan/l10n.h"
#include "interface/stan/uslugi/adresy.h"
#include "interface/stan/zamykanie.h"
#include "katalog_probny.h"
#include "platforma/foldery.h"
#include "platforma/pliki.h"

namespace muravel::interfejs {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using enum EtapAktualizacji;

// The version is padded with a space and a newline, so every entry also tests trimming. The
// attributes go in raw, which lets a test write broken ones.
QString wpis(const QString& build, const QString& zalacznik, const QString& reszta = {}) {
  return "<item><sparkle:version> " + build + "\n</sparkle:version>" + reszta + "<enclosure " +
         zalacznik + "/></item>";
}

TEST(KanalWydan, IsReadAsFarAsItMakesSense) {
  // Left out are entries without a signature, with a build that isn't a number or has more than 32
  // bits, and the last one, which never closes. In the first entry &amp; becomes &, values are
  // trimmed and the arguments split at white space. In the fifth, data-url must not be taken for
  // url.
  const auto wydania = czytajKanal(
      "<rss><channel>" +
      wpis("25",
           "url=\" https://a/b.exe?x=1&amp;y=2 \"\n length=\"12\" type=\"x\"\n"
           "sparkle:edSignature=\"c2ln\" sparkle:installerArguments=\" /A  /B=1\n\"",
           "<sparkle:shortVersionString>1.4 </sparkle:shortVersionString>") +
      wpis("99", "url=\"https://a/b.exe\"") + wpis("x", "url=\"u\" sparkle:edSignature=\"s\"") +
      wpis("99999999999", "url=\"u\" sparkle:edSignature=\"s\"") +
      wpis("26", "data-url=\"no\" url=\"https://a/1\" sparkle:edSignature=\"1\"") +
      wpis("26", "url=\"https://a/2\" sparkle:edSignature=\"2\"") + "<item>");
  // Used when the feed names no arguments; a missing length becomes 0.
  const QStringList zwykle{"/SILENT", "/SP-", "/NOICONS"};
  EXPECT_EQ(wydania, (std::vector<WydanieWKanale>{
                         {25, "1.4", QUrl("https://a/b.exe?x=1&y=2"), "c2ln", 12, {"/A", "/B=1"}},
                         {26, "", QUrl("https://a/1"), "1", 0, zwykle},
                         {26, "", QUrl("https://a/2"), "2", 0, zwykle}}));
  // Two entries have build 26, and the earlier one wins.
  EXPECT_EQ(najnowszeWydanie(wydania)->podpis, "1");
  // The window couldn't lay out megabytes of it.
  const QString dluga = "<sparkle:shortVersionString>" + QString(1'000'000, 'x');
  EXPECT_EQ(czytajKanal(wpis("1", "url=\"u\" sparkle:edSignature=\"s\"",
                             dluga + "</sparkle:shortVersionString>"))
                .at(0)
                .wersja.size(),
            100);
  EXPECT_FALSE(najnowszeWydanie(czytajKanal("<html>")));
}

// A feed of 330 KB stopped the window for eleven seconds, one of 3 MB for good.
TEST(KanalWydan, NonsenseOfMegabytesTakesNoTime) {
  const QString poczatek = "<item><sparkle:version>1</sparkle:version>";
  // Each piece is repeated up to about 3 MB: "<item>" has 6 characters, so 500,000 times. Pieces
  // that open something and never close it are the hard ones, as a search to the end from each
  // would take quadratic time.
  for (const char* smiec :
       {"<item>", "<sparkle:version>", "<sparkle:shortVersionString>", "<enclosure ",
        "<enclosure url=\"", "<enclosure a ", " url=", "\"", " "}) {
    const QString duzo = QString(smiec).repeated(3'000'000 / qsizetype(std::strlen(smiec)));
    const double przed = teraz();
    // Once between the tags of an entry, and once inside an enclosure that never ends. Both
    // together have two seconds.
    czytajKanal(poczatek + duzo + "</item>");
    czytajKanal(poczatek + "<enclosure " + duzo);
    EXPECT_LT(teraz() - przed, 2) << smiec;
  }
}

TEST(KanalWydan, NamesNoPlaceOnTheDisk) {
  // The name is the last part of the path after decoding, so "%2e%2e%2f%2e%2e%2fy.exe" leaves
  // y.exe. A backslash, a colon, a leading dot or a line break gives "download" instead. So does
  // "tmp", the name of the installer's temporary folder.
  const std::pair<const char*, const char*> przypadki[] = {
      {"https://a/x/Muravel%201.4-beta.exe?a=/b", "Muravel 1.4-beta.exe"},
      {"https://a/", "download"},
      {"https://a/..", "download"},
      {"https://a/%2e%2e", "download"},
      {"https://a/x%5c..%5cy.exe", "download"},
      {"https://a/%2e%2e%2f%2e%2e%2fy.exe", "y.exe"},
      {"https://a/C:y.exe", "download"},
      {"https://a/.profile", "download"},
      {"https://a/tmp", "download"},
      {"https://a/a%0ab", "download"},
  };
  for (const auto& [adres, nazwa] : przypadki)
    EXPECT_EQ(WydanieWKanale{.url = QUrl(adres)}.nazwaPliku(), nazwa) << adres;
}

// A maker with a key of his own, and an installer that tells how it was started.
struct AktualizatorTest : testing::Test {
  AktualizatorTest() {
    uruchomRdzenProbny();
    crypto_sign_keypair(publiczny, prywatny);
    // The updater checks signatures against this key, kept as base64. It stays as it is when a
    // test later makes another pair.
    adresy().kluczAktualizacji =
        QByteArray(reinterpret_cast<const char*>(publiczny), sizeof publiczny)
            .toBase64()
            .toStdString();
    fs::remove_all(folder);
    for (Aktualizator* a : {&aktualizator, &proba}) {
      a->zajety = [this] { return zajety; };
      a->zakonczProgram = [this] { co.push_back("end"); };
      a->zmiany.sluchaj(zycie, [this, a] {
        // Writes a stage down only when it differs from the last, so repeated reports of the
        // download count once.
        if (etapy.empty() || etapy.back() != a->etap()) etapy.push_back(a->etap());
      });
    }
    // Stands for the saving done before the program closes. With pelnyDysk it throws before
    // anything is noted.
    PrzedZamknieciem::wspolne().dodaj(zycie, [this]() -> QCoro::Task<> {
      if (pelnyDysk) throw std::runtime_error("the disk is full");
      co.push_back("saved");
      co_return;
    });
    // Must come after the key pair is made, as the feed is signed here.
    wystaw(instalator);
  }

  // Signs with whatever private key the fixture holds at the moment.
  QByteArray podpis(const QByteArray& plik) const {
    unsigned char podpis[crypto_sign_BYTES];
    crypto_sign_detached(podpis, nullptr, reinterpret_cast<const unsigned char*>(plik.data()),
                         static_cast<unsigned long long>(plik.size()), prywatny);
    return QByteArray(reinterpret_cast<const char*>(podpis), sizeof podpis).toBase64();
  }

  // Build 25, with this content at this address.
  void wystaw(const QByteArray& plik, QString url = {}) {
    if (url.isEmpty()) url = serwer.adres("/Muravel.exe").toString();
    serwer.odpowiedzi["/Muravel.exe"] = odpowiedzHttp(plik);
    // The length and signature are always those of instalator, whatever file is served. A test
    // makes a mismatch by passing another plik.
    serwer.odpowiedzi["/appcast-windows.xml"] =
        odpowiedzHttp(wpis("25", QString("url=\"%1\" length=\"%2\" sparkle:edSignature=\"%3\" "
                                         "sparkle:installerArguments=\"/S '$(x) /D=1\"")
                                     .arg(url)
                                     .arg(instalator.size())
                                     .arg(QString::fromLatin1(podpis(instalator))))
                          .toUtf8());
  }

  // The stages are cleared after the check, so only those of the installation remain. Returns the
  // error code, empty on success.
  std::string zainstaluj(Aktualizator& a) {
    poczekaj(a.sprawdz());
    etapy.clear();
    poczekaj(a.zainstaluj());
    return a.blad();
  }

  // slad lies outside the updater's folder, so clearing that folder doesn't touch it.
  const fs::path folder = folder_podreczny() / "Muravel/aktualizacja",
                 slad = folder_podreczny() / "started";
  // Writes TMP, TEMP and each argument on a line of its own. The file is written under another
  // name and then moved, so that once slad exists it is complete.
  const QByteArray instalator = "#!/bin/sh\nprintf '%s\\n' \"$TMP\" \"$TEMP\" \"$@\" > " +
                                QByteArray::fromStdString(slad.string()) + ".new && mv " +
                                QByteArray::fromStdString(slad.string()) + ".new " +
                                QByteArray::fromStdString(slad.string()) + "\n";
  unsigned char publiczny[crypto_sign_PUBLICKEYBYTES], prywatny[crypto_sign_SECRETKEYBYTES];
  bool zajety = false, pelnyDysk = false;
  std::vector<std::string> co;
  std::vector<EtapAktualizacji> etapy;
  SerwerTls serwer;
  Aktualizator aktualizator, proba{23};
  // Declared last and so destroyed first, before the members that the listeners tied to it use.
  Zycie zycie;
};

TEST_F(AktualizatorTest, ASignedInstallerTakesOverWhenAllIsSaved) {
  // Leftovers of an earlier update, a file and a nested folder, which have to be gone afterwards.
  zapisz(folder / "Old.EXE", "");
  zapisz(folder / "tmp/x/y", "");
  EXPECT_EQ(zainstaluj(aktualizator), "");
  EXPECT_THAT(etapy, ElementsAre(pobieram, weryfikuje, instaluje));
  // The work is saved before the program is told to end.
  EXPECT_THAT(co, ElementsAre("saved", "end"));
  // The installer runs as a process of its own, so its file may appear a little later.
  ASSERT_TRUE(doczekaj([this] { return istnieje(slad); }));
  const std::string tmp = (folder / "tmp").string();
  // The folder comes twice, for TMP and TEMP. The quote and $(x) arrive letter for letter, which
  // shows that no shell took the arguments apart.
  EXPECT_EQ(caly_plik(slad), tmp + "\n" + tmp + "\n/S\n'$(x)\n/D=1\n");
  EXPECT_FALSE(istnieje(folder / "Old.EXE"));
  EXPECT_FALSE(istnieje(folder / "tmp/x"));
  // The fixture doesn't clear this file, and the next test expects it not to exist.
  fs::remove(slad);
}

TEST_F(AktualizatorTest, NothingElseIsEverStarted) {
  QByteArray inny = instalator;
  // Changes one byte and keeps the length, so that only the signature can tell the difference.
  inny[5] = 'x';
  // The same server under another name, so the file is there to be had and must still be refused.
  const QString obcy = serwer.adres("/Muravel.exe").toString().replace("localhost", "127.0.0.1");
  const QString bezTls = serwer.adres("/Muravel.exe").toString().replace("https", "http");
  const struct {
    const char* opis;
    std::function<void()> przygotuj;
    std::string blad;
  } przypadki[] = {
      {"another content", [&] { wystaw(inny); }, "signature"},
      {"too short", [&] { wystaw(instalator.chopped(1)); }, "download"},
      {"too long", [&] { wystaw(instalator + "x"); }, "download"},
      {"cut off", [&] { serwer.odpowiedzi["/Muravel.exe"] = odpowiedzHttp(instalator).chopped(9); },
       "download"},
      {"gone", [&] { serwer.odpowiedzi["/Muravel.exe"] = odpowiedzHttp("", "404 No"); },
       "download"},
      {"another host", [&] { wystaw(instalator, obcy); }, "download"},
      {"no encryption", [&] { wystaw(instalator, bezTls); }, "download"},
      {"a file", [&] { wystaw(instalator, "file:///bin/sh"); }, "download"},
      {"not saved", [&] { pelnyDysk = true; }, "save"},
      {"busy", [&] { zajety = true; }, "busy"},
      {"another maker", [&] { crypto_sign_keypair(publiczny, prywatny), wystaw(instalator); },
       "signature"},
  };
  for (const auto& [opis, przygotuj, kod] : przypadki) {
    // Each round starts from a good release, and przygotuj spoils one thing. The case that makes a
    // new key pair has to stay last: later rounds would be signed with a key the updater doesn't
    // know.
    wystaw(instalator);
    pelnyDysk = zajety = false;
    przygotuj();
    EXPECT_EQ(zainstaluj(aktualizator), kod) << opis;
    EXPECT_EQ(aktualizator.etap(), blad) << opis;
    EXPECT_FALSE(istnieje(folder / "Muravel.exe.part")) << opis;
    // A file that fails the signature check must not stay under its final name either.
    if (kod == "signature") EXPECT_FALSE(istnieje(folder / "Muravel.exe")) << opis;
  }
  // Neither saved nor ended in any of the cases, and the script never ran.
  EXPECT_THAT(co, testing::IsEmpty());
  EXPECT_FALSE(istnieje(slad));
}

TEST_F(AktualizatorTest, ATrialStopsBeforeTheInstaller) {
  EXPECT_EQ(zainstaluj(proba), "");
  EXPECT_EQ(proba.etap(), instaluje);
  // It goes through the same stages, but nothing is saved and the program isn't ended.
  EXPECT_THAT(co, testing::IsEmpty());
}

TEST_F(AktualizatorTest, InTheBackgroundOnlyGoodNewsShows) {
  // Clears the stages first, so the result holds those of this one check.
  const auto sprawdz = [this](Aktualizator::Sprawdzenie jakie) {
    etapy.clear();
    poczekaj(aktualizator.sprawdz(jakie));
    return etapy;
  };
  using enum Aktualizator::Sprawdzenie;
  const QByteArray nowe = serwer.odpowiedzi["/appcast-windows.xml"];
  // Not valid UTF-8. In the background the failure passes without a stage; on request it ends as
  // an error.
  serwer.odpowiedzi["/appcast-windows.xml"] = odpowiedzHttp("\xff");
  EXPECT_THAT(sprawdz(wTle), ElementsAre());
  EXPECT_THAT(sprawdz(naZyczenie), ElementsAre(sprawdzam, blad));
  EXPECT_EQ(aktualizator.blad(), "check");
  // Build 24 is the running one, so it is no news.
  serwer.odpowiedzi["/appcast-windows.xml"] =
      odpowiedzHttp(wpis("24", "url=\"https://a/b\" sparkle:edSignature=\"s\"").toUtf8());
  EXPECT_THAT(sprawdz(wTle), ElementsAre());
  EXPECT_THAT(sprawdz(naZyczenie), ElementsAre(sprawdzam, najnowsza));
  serwer.odpowiedzi["/appcast-windows.xml"] = nowe;
  // A check in the background doesn't show that it is checking, only what it found.
  EXPECT_THAT(sprawdz(wTle), ElementsAre(dostepna));
  EXPECT_EQ(aktualizator.wydanie()->build, 25);
}

TEST(Wydania, AreShownAsTheServiceOrdersThem) {
  SerwerTls serwer;
  Zycie zycie;
  // Puts the list into one line, with points joined by "|", or gives "none" if reading threw.
  const auto wczytaj = [&](const QByteArray& tresc) -> std::string {
    serwer.odpowiedzi["/v1/changelog"] = odpowiedzHttp(tresc);
    std::string wynik;
    try {
      for (const Wydanie& w : poczekaj(pobierzWydania(zycie)))
        wynik +=
            QString("%1 %2 [%3] ").arg(w.build).arg(w.wersja, w.punkty().join('|')).toStdString();
    } catch (const std::exception&) {
      return "none";
    }
    return wynik;
  };
  // Numbers are taken loosely: 24.0 is build 24 and a bare 1.3 is version "1.3". Lines are trimmed
  // and empty ones dropped, and an impossible date doesn't cost the entry.
  EXPECT_EQ(wczytaj(R"({"wydania": [
      {"build": 24.0, "wersja": 1.3, "kiedy": 0, "tresc": "\n  one \n\n two"},
      {"build": 23, "wersja": "1.2", "kiedy": 1e300}]})"),
            "24 1.3 [one|two] 23 1.2 [] ");
  EXPECT_THAT(serwer.zapytania.at(0).toStdString(), testing::StartsWith("GET /v1/changelog?lang="));
  // One bad entry, such as a build given as text, refuses the whole list.
  for (const char* zle : {"", "[]", "{}", R"({"wydania": {}})", R"({"wydania": [{"build": "24"}]})",
                          R"({"wydania": [7]})"})
    EXPECT_EQ(wczytaj(zle), "none") << zle;
  // A list that nobody could read stopped the window, which laid it out.
  const QByteArray jedno = R"({"build": 1, "kiedy": 0})", duzo = (jedno + ",").repeated(5000);
  // Of 5001 entries 1000 are kept, each written as six characters. At 25 bytes apiece the answer
  // is about 125 KB, still within the size allowed.
  EXPECT_EQ(wczytaj("{\"wydania\": [" + duzo + jedno + "]}").size(), 1000 * strlen("1  [] "));
  // A correct list followed by 400,000 spaces: refused for its size alone.
  EXPECT_EQ(wczytaj("{\"wydania\": [" + jedno + "]}" + QByteArray(400'000, ' ')), "none");

  ustawJezyk("pl");
  EXPECT_EQ(Wydanie{.kiedy = 1'760'000'000}.data().toStdString(), "9 października 2025");
  ustawJezyk("en");
  EXPECT_EQ(Wydanie{.kiedy = 1'760'000'000}.data().toStdString(), "9 October 2025");
  // Far beyond the calendar, so there is no date to show.
  EXPECT_EQ(Wydanie{.kiedy = std::numeric_limits<std::int64_t>::max()}.data(), "");
}

}  // namespace
}  // namespace muravel::interfejs
