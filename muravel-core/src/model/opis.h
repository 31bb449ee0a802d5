// The analysis models that can be chosen by id, and what the analysis must know of each.
#pragma once
#include <filesystem>
#include <string_view>
#include <vector>

#include "cut/ramki.h"
#include "wspolne/rekordy.h"

namespace muravel {

struct OpisModelu {
  std::string_view id, nazwa;
  std::vector<std::string_view> sesje;  // the cut model's files; their answers are averaged
  std::string_view kalibracja;          // file of thresholds, in the folder of models
  SiatkaRamek siatka;                   // the frames that the cut model judges
  double stala_ciec;                    // milliseconds by which its cuts come too early
  std::size_t cechy_na_ramke;
  bool korund;  // takes the Korund path: its own recogniser and editing models
};

// An unknown id gives the Korund model when it begins with "korund", else Wolmar.
const OpisModelu& opis_modelu(std::string_view id);

std::vector<std::filesystem::path> sciezki_modelu(const OpisModelu& opis,
                                                  const std::filesystem::path& modele);

// A missing or broken file gives fallback thresholds and a line on standard error.
Thresholds wczytaj_kalibracje(const OpisModelu& opis, const std::filesystem::path& modele);

}  // namespace muravel
