// Corrections: what the analysis proposed and what the user kept of it. Every export writes such a
// file; a project's upload package carries it to those who train the models. Any thread.
#pragma once
#include <filesystem>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "project/material.h"

namespace muravel {

struct PlikKorekt {
  std::filesystem::path sciezka;
  bool zastepczy = false;  // it had to go into the store instead
};

// `segmenty` are those of the exported edit. The file lies beside the export `obok`, or else in the
// store of corrections. Fails when neither folder takes the file.
PlikKorekt zapisz_korekty(const AnalysisResult& analiza, const ZrodlaProjektu& zrodla,
                          std::span<const Seg> segmenty, const std::optional<ReviewLog>& odsluch,
                          const std::optional<std::filesystem::path>& obok);

// Those in the store, which hold a project's whole transcript: they go when it is deleted.
void usun_korekty(const Projekt& projekt);

// Changes with the corrections in a file, but not with the time of their writing or the layout of
// their text: 64 hexadecimal digits.
std::string podpis_korekt(const std::filesystem::path& plik);
std::string podpis_tresci_korekt(std::string tekst);

}  // namespace muravel
