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
  EXPECT_EQ(wynik, (WynikEksportu{.plik = cel,
                                  .pliki = {cel},
                                  .podsumowanie = "{0} clips, hard cuts",
                                  .argumenty = {"2"},
                                  .plikKorekt = katalog / "rozmowa.corr.json"}));
  EXPECT_THAT(caly_plik(cel), EndsWith("</fcpxml>\n"));
  EXPECT_THAT(caly_plik(wynik.plikKorekt), HasSubstr("\"user_segments\""));
  EXPECT_EQ(zawolaj<funkcje::postep_eksportu>(), 1);
}

TEST_F(Eksport, ACancelCountsForTheRunningExportOnly) {
  const std::string id = projekt("");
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
  EXPECT_THAT(niedostepne("-f lavfi -i color=s=2160x3840:r=1:d=1 -c:v mjpeg"), IsEmpty());
  EXPECT_THAT(
      niedostepne("-f lavfi -i color=s=4096x2304:r=1:d=1 -c:v mjpeg"),
      ElementsAre(NiedostepnyEksport{
          "h264",
          "{0}×{1} is too large for MP4. H.264 above 4K may be unreadable by hardware decoders. "
          "Use MOV (ProRes) or export XML.",
          {"4096", "2304"}}));
  std::vector<std::string> rodzaje;
  for (const NiedostepnyEksport& eksport : niedostepne("")) {
    rodzaje.push_back(eksport.rodzaj);
    EXPECT_EQ(eksport.szablon, "This recording has no video. Export audio or XML.");
  }
  EXPECT_THAT(rodzaje, ElementsAre("prores-hq", "prores-standard", "prores-lt", "prores-proxy",
                                   "prores-4444", "h264"));
}

}  // namespace
}  // namespace muravel
