// Recordings as long as probny_projekt(): each track has one level throughout.
#pragma once
#include <gtest/gtest.h>

#include "audio/wav.h"
#include "katalog_probny.h"
#include "muravel-core/media/polecenia.h"

namespace muravel {

class NagraniaProjektu : public testing::Test {
 protected:
  std::string wav(const std::string& nazwa, float poziom,
                  std::uint32_t czestotliwosc = 1000) const {
    zapisz_wav(Dzwiek{{std::vector<float>(10 * czestotliwosc, poziom)}, czestotliwosc},
               FormatProbek::zmiennoprzecinkowe32, katalog_ / nazwa);
    return katalog_ / nazwa;
  }

  // ffmpeg makes it of a track of 0.25 and one of 0.5.
  std::string film(const std::string& nazwa,
                   const std::string& opcje = "-map 0 -map 1 -c copy") const {
    ffmpeg(fmt::format("-i {} -i {} {}", wav("a.wav", 0.25), wav("b.wav", 0.5), opcje),
           katalog_ / nazwa);
    return katalog_ / nazwa;
  }

  const KatalogProbny katalog_;
};

}  // namespace muravel
