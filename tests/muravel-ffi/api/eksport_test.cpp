/*
 * Exports small projects through the client interface and checks the files, the returned summary
 * and the corrections written beside them. The fixture records one second of sound, with a picture
 * if a test asks for it, and makes a project of it; the tests pass that project's id with the
 * segments to keep. Cancelling and the list of film formats that a recording cannot be exported to
 * are checked as well.
 */
#include <gmock/gmock.h>

#include "katalog_probny.h"
#include "muravel-core/media/polecenia.h"
#include "muravel-ffi/klient.h"
#include "muravel-ffi/probny_projekt.h"
#include "platforma/pliki.h"
#include "tekst_bledu.h"

namespace muravel {
namespace {

using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;

class Eksport : public testing::Test {
 protected:
  // The argument holds ffmpeg options for a picture input; an empty one gives a recording with
  // sound only. The file is overwritten on each call.
  std::string projekt(const std::string& obraz) const {
    ffmpeg("-f lavfi -i sine=r=8000:d=1 " + obraz + " -shortest -c:a pcm_s16le",
           katalog / "rozmowa.mov");
    return probny_projekt(katalog / "rozmowa.mov");
  }

  const KatalogProbny katalog;
};

TEST_F(Eksport, GivesItsFilesAndRecordsTheCorrections) {
  const std::string id = projekt("");
  const std::filesystem::path cel = katalog / "cięcie.fcpxml";
  const auto wynik = zawolaj<funkcje::eksport>(
      IdProjektu{id}, std::vector<Seg>{{100, 300}, {500, 900}},
      OpcjeEksportu{.plik_docelowy = cel, .rodzaj = "fcpxml", .korekty_obok = true});
  // The summary is a template with its values apart: "2" stands for the two segments and fills
  // {0}.
  EXPECT_EQ(wynik, (WynikEksportu{.plik = cel,
                                  .pliki = {cel},
                                  .podsumowanie = "{0} clips, hard cuts",
                                  .argumenty = {"2"},
                                  .plikKorekt = katalog / "rozmowa.corr.json"}));
  EXPECT_THAT(caly_plik(cel), EndsWith("</fcpxml>\n"));
  EXPECT_THAT(caly_plik(wynik.plikKorekt), HasSubstr("\"user_segments\""));
  // Progress stays at 1 once the export is over.
  EXPECT_EQ(zawolaj<funkcje::postep_eksportu>(), 1);
}

TEST_F(Eksport, EveryOptionReachesTheCore) {
  const std::string id = projekt("");
  OpcjeEksportu opcje{.plik_docelowy = katalog / "x.wav",
                      .rodzaj = "wav",
                      .korekty_obok = true,
                      .odsluch = Odsluch{.splits = 7}};
  const auto eksportuj = [&] {
    return zawolaj<funkcje::eksport>(IdProjektu{id}, std::vector<Seg>{{100, 900}}, opcje);
  };
  const auto glosny = [&] {
    const std::string wav = caly_plik(opcje.plik_docelowy);
    // Silent PCM samples are zero bytes, so a file counts as loud while fewer than half of its
    // bytes are zero.
    return std::ranges::count(wav, '\0') < std::ssize(wav) / 2;
  };
  EXPECT_THAT(caly_plik(eksportuj().plikKorekt), HasSubstr("\"splits\": 7"));
  EXPECT_TRUE(glosny());
  // The same recording given with 0 comes out silent, which shows that this list is used in the
  // mix.
  opcje.zrodla = {{katalog / "rozmowa.mov", 0}};
  eksportuj();
  EXPECT_FALSE(glosny());

  Projekt opis{.nazwa = "Rozmowa"};
  ustaw_zrodlo(opis, katalog / "rozmowa.mov");
  for (const char* nazwa : {"a", "b"})
    opis.klipy.push_back({.nazwa = nazwa, .sciezka = katalog / "rozmowa.mov", .r0 = 0, .r1 = 1000});
  // The second clip follows the first on the timeline, so the segment from 100 to 1900 reaches
  // into both. Exported separately it gives a file for each clip, otherwise one file.
  opis.klipy[1].r0 = 1000, opis.klipy[1].r1 = 2000;
  const IdProjektu dwa{nowy_projekt(katalog_projektow(), opis, probna_analiza(), {}).id};
  for (const bool osobno : {false, true}) {
    const OpcjeEksportu os{.plik_docelowy = katalog / "x.xml", .rodzaj = "fcp7", .osobno = osobno};
    EXPECT_EQ(zawolaj<funkcje::eksport>(dwa, std::vector<Seg>{{100, 1900}}, os).pliki.size(),
              osobno ? 2 : 1);
  }
}

TEST_F(Eksport, ACancelCountsForTheRunningExportOnly) {
  const std::string id = projekt("");
  // No export is running yet, so this request must not stop the one that starts next.
  zawolaj<funkcje::anuluj_eksport>();
  EXPECT_EQ(tekst_bledu([&] {
              zawolaj<funkcje::eksport>(
                  IdProjektu{id}, std::vector<Seg>{{100, 300}},
                  OpcjeEksportu{.plik_docelowy = katalog / "x.xml", .rodzaj = "fcp7"});
            }),
            "no failure");
}

TEST_F(Eksport, SaysWhichFilmsCantBeMade) {
  const auto niedostepne = [&](const std::string& obraz) {
    return zawolaj<funkcje::niedostepne_eksporty>(IdProjektu{projekt(obraz)});
  };
  // An upright picture passes although it is 3840 high, so the limit does not depend on which side
  // is longer.
  EXPECT_THAT(niedostepne("-f lavfi -i color=s=2160x3840:r=1:d=1 -c:v mjpeg"), IsEmpty());
  // Only H.264 is refused at this size; the ProRes formats stay available.
  EXPECT_THAT(
      niedostepne("-f lavfi -i color=s=4096x2304:r=1:d=1 -c:v mjpeg"),
      ElementsAre(NiedostepnyEksport{
          "h264",
          "{0}×{1} is too large for MP4. H.264 above 4K may be unreadable by hardware decoders. "
          "Use MOV (ProRes) or export XML.",
          {"4096", "2304"}}));
  std::vector<std::string> rodzaje;
  // Without a picture every film format is refused, each for the same reason.
  for (const NiedostepnyEksport& eksport : niedostepne("")) {
    rodzaje.push_back(eksport.rodzaj);
    EXPECT_EQ(eksport.szablon, "This recording has no video. Export audio or XML.");
  }
  EXPECT_THAT(rodzaje, ElementsAre("prores-hq", "prores-standard", "prores-lt", "prores-proxy",
                                   "prores-4444", "h264"));
}

}  // namespace
}  // namespace muravel
