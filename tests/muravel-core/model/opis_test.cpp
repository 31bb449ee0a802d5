/*
 * Checks how a model's id leads to its description, its files and its thresholds, and what stands
 * in when the id or the calibration file is of no use.
 */
#include "model/opis.h"

#include <gmock/gmock.h>

#include <fstream>

#include "katalog_probny.h"

namespace muravel {
namespace {

TEST(OpisModelu, UnknownIdsHaveAFallback) {
  // An exact id wins, in its own case. Otherwise korund9, which begins with korund, gets
  // korund_wew12d, while korun is too short for that and gets wolmar41test.
  for (const auto& [id, znaleziony] : {std::pair{"korund_wew12d", "korund_wew12d"},
                                       {"korund_drugi", "korund_drugi"},
                                       {"kelpa37f", "kelpa37f"},
                                       {"korund9", "korund_wew12d"},
                                       {"Korund_wew12d", "wolmar41test"},
                                       {"korun", "wolmar41test"},
                                       {"", "wolmar41test"}})
    EXPECT_EQ(opis_modelu(id).id, znaleziony) << id;
}

TEST(OpisModelu, NamesItsFiles) {
  // The file names are not made of the id: korund_drugi has three files that bear another name.
  EXPECT_THAT(sciezki_modelu(opis_modelu("korund_drugi"), "m"),
              testing::ElementsAre("m/onnx/korund_wew13h_s1.onnx", "m/onnx/korund_wew13h_s2.onnx",
                                   "m/onnx/korund_wew13h_s3.onnx"));
  EXPECT_THAT(sciezki_modelu(opis_modelu("wolmar41test"), "m"),
              testing::ElementsAre("m/onnx/wolmar41test.onnx"));
}

TEST(OpisModelu, ThresholdsHaveAFallback) {
  const KatalogProbny modele;
  const OpisModelu& opis = opis_modelu("kelpa37f");
  const std::string plik = (modele / "kelpa37f.json").string();
  std::ofstream(plik) << R"({"pewne":0.7,"dobre":0.5,"wahanie":0.25})";
  EXPECT_EQ(wczytaj_kalibracje(opis, modele.sciezka()), (Thresholds{0.7, 0.5, 0.25}));

  // One missing key discards the two that are there as well: 0.7 and 0.5 give way to 0.65 and
  // 0.45. The temporary stream closes at the end of its statement, so the file is complete before
  // it is read.
  std::ofstream(plik) << R"({"pewne":0.7,"dobre":0.5})";
  testing::internal::CaptureStderr();
  EXPECT_EQ(wczytaj_kalibracje(opis, modele.sciezka()), (Thresholds{0.65, 0.45, 0.2}));
  EXPECT_EQ(testing::internal::GetCapturedStderr(),
            "brak kalibracji " + plik + " — progi zapasowe\n");
}

}  // namespace
}  // namespace muravel
