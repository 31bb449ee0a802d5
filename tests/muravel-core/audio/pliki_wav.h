// WAV files for one test, in a folder of its own.
#pragma once
#include <gtest/gtest.h>

#include "audio/wav.h"
#include "katalog_probny.h"

namespace muravel {

class PlikiWav : public testing::Test {
 protected:
  const KatalogProbny katalog;
  const std::filesystem::path cel = katalog / "cel.wav";

  // Gives the path of the file.
  std::string wav(const std::string& nazwa, const Kanaly& kanaly,
                  std::uint32_t czestotliwosc = 48000) const {
    zapisz_wav(Dzwiek{kanaly, czestotliwosc}, FormatProbek::zmiennoprzecinkowe32, katalog / nazwa);
    return katalog / nazwa;
  }
};

}  // namespace muravel
