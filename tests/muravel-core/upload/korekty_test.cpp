/*
 * Checks the JSON file that records what the analysis proposed and what the user kept: its
 * content, its place on disk and its signature. The fixture holds one fixed analysis and one edit,
 * and its first helper varies only the sources, the review log and the export path. The second
 * helper writes any text to a file and signs that, so signatures are tested without the writer.
 */
#include "upload/korekty.h"

#include <gmock/gmock.h>

#include <fstream>
#include <regex>

#include "katalog_probny.h"
#include "platforma/foldery.h"
#include "platforma/pliki.h"
#include "project/miejsca.h"
#include "project/otwarte.h"
#include "support/skrot.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

class Korekty : public testing::Test {
 protected:
  PlikKorekt zapisz(const std::optional<fs::path>& obok,
                    const ZrodlaProjektu& zrodla = {{"/a b.mov"}, {}},
                    const std::optional<ReviewLog>& odsluch = {}) const {
    return zapisz_korekty(analiza_, zrodla, segmenty_, odsluch, obok);
  }
  std::string podpis(std::string_view tresc) const {
    // The temporary stream closes at the end of this statement, so the text is on disk before the
    // next line reads it.
    std::ofstream(katalog_ / "k.json") << tresc;
    return podpis_korekt(katalog_ / "k.json");
  }

  const KatalogProbny katalog_;
  // The flagged entry is a silence of 4800 samples. It is left out of the written segments and
  // appears as 0.1 s at position 1, yet it counts as kept: (24000 + 4800 + 24000) / 48000 = 1.1 s.
  const std::vector<Seg> segmenty_ = {{0, 24000}, {0, 4800, true}, {48000, 72000}};
  // With frames of 1601.6 samples the first segment snaps to frames 1 and 60, written as 1602 and
  // 96096. Both ends of the second would land on frame 60 and leave nothing, so it keeps its own
  // numbers.
  const AnalysisResult analiza_{.name = "wywiad.mov",
                                .sampleRate = 48000,
                                .duration = 3,
                                .segments = {{1000, 96000}, {96001, 96002}},
                                .words = {{"żółw", 0.5, 1, 1e-7, 0.8}},
                                .mode = "scripted",
                                .modelID = "korund"};
};

TEST_F(Korekty, HoldWhatWasProposedAndWhatWasKept) {
  // The first source has no picture, so the frame rate comes from the second; 29.97 is read as
  // 30000/1001.
  const OpisMediow dzwiek, film{.obraz = StrumienWideo{.klatek_na_sekunde = 29.97}};
  const PlikKorekt plik =
      zapisz(katalog_ / "film.mp4", {{"/nagrania/Wywiad 1.mov", "/b"}, {dzwiek, film}},
             ReviewLog{.playSeconds = 2.5, .undos = 3});
  EXPECT_EQ(plik.sciezka, katalog_ / "Wywiad 1.corr.json");
  EXPECT_FALSE(plik.zastepczy);
  const std::string kiedy = R"re("when": "\d{4}-\d\d-\d\d \d\d:\d\d")re";
  // The time of writing differs on each run, so it is replaced before the comparison.
  EXPECT_EQ(std::regex_replace(caly_plik(plik.sciezka), std::regex(kiedy), "WHEN"), R"({
  "decisions": [],
  "duration": 3.0,
  "edits": [],
  "frame_rate": 29.97002997002997,
  "frame_samples": 1601.6,
  "mode": "scripted",
  "model": "korund",
  "model_segments": [
    [
      1602,
      96096
    ],
    [
      96001,
      96002
    ]
  ],
  "name": "Wywiad 1",
  "path": "/nagrania/Wywiad 1.mov",
  "review": {
    "boundary_moves": 0,
    "clips_killed": 0,
    "coverage": 0.0,
    "cuts_removed": 0,
    "heard_seconds": 0.0,
    "junctions": 2,
    "junctions_heard": 0,
    "junctions_heard_mask": "00",
    "kept_seconds": 1.1,
    "open_seconds": 0.0,
    "play_seconds": 2.5,
    "splits": 0,
    "uncertain": 0,
    "uncertain_heard": 0,
    "undos": 3,
    "variants_opened": 0
  },
  "sample_rate": 48000,
  "segments": [
    [
      0,
      24000
    ],
    [
      48000,
      72000
    ]
  ],
  "silence": [
    {
      "at": 1,
      "len": 0.1
    }
  ],
  "user_segments": [
    {
      "a": 0.0,
      "b": 0.5
    },
    {
      "a": 1.0,
      "b": 1.5
    }
  ],
  WHEN,
  "words": [
    {
      "conf": 1e-7,
      "end": 1.0,
      "min_conf": 0.8,
      "start": 0.5,
      "w": "żółw"
    }
  ]
})");
}

TEST_F(Korekty, GoIntoTheStoreWhereTheExportsFolderDoesNotTakeThem) {
  const fs::path magazyn = folder_danych() / "Muravel" / "corrections" / "a b.corr.json";
  for (const bool obok : {false, true}) {
    // Without this the second round could pass on the file of the first.
    fs::remove(magazyn);
    const PlikKorekt plik = obok ? zapisz(katalog_ / "nie ma" / "film.mp4") : zapisz({});
    EXPECT_EQ(plik.sciezka, magazyn);
    // The store counts as a substitute only if a folder was asked for and could not be used.
    EXPECT_EQ(plik.zastepczy, obok);
    EXPECT_THAT(caly_plik(magazyn), testing::Not(testing::HasSubstr("review")));
  }
}

TEST_F(Korekty, ASignatureKnowsOnlyWhatTheFileSays) {
  const std::string wzor = podpis(R"({"a":[1,2.5,"ł\n"],"b":{"c":null,"d":true}})");
  EXPECT_EQ(wzor, hex_male(sha256(R"({"a":[1,2.5,"ł\n"],"b":{"c":null,"d":true}})")));
  // Key order, spacing, 2.50 for 2.5, an escaped letter and the "when" entry leave the signature
  // unchanged.
  EXPECT_EQ(podpis("{\"when\": \"dzisiaj\",\n \"b\": {\"d\": true, \"c\": null}, \"a\": [1, 2.50, "
                   "\"\\u0142\\n\"]}"),
            wzor);
  EXPECT_NE(podpis(R"({"a":[2.5,1,"ł\n"],"b":{"c":null,"d":true}})"), wzor);

  // Text that is no object, is cut short or is nested a million deep is signed by its raw bytes.
  const std::string gleboko =
      "{\"a\":" + std::string(1'000'000, '[') + std::string(1'000'000, ']') + "}";
  for (const std::string& tresc : {std::string("[1, 2]"), std::string("{"), gleboko})
    EXPECT_EQ(podpis(tresc), hex_male(sha256(tresc)));
  EXPECT_THROW(podpis_korekt(katalog_ / "nie ma"), BladSystemu);
}

}  // namespace
}  // namespace muravel
