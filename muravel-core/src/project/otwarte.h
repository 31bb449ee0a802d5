// The projects being worked on, and their analyses: read once, then shared. Any thread.
#pragma once
#include <memory>
#include <string_view>

#include "project/biblioteka.h"

namespace muravel {

// In the projects folder now in use.
ZnalezionyProjekt znajdz_projekt(std::string_view id);

// Nobody changes it, and it lives for as long as somebody holds it. Fails as znajdz_projekt and
// wczytaj_analize do.
std::shared_ptr<const AnalysisResult> analiza_projektu(std::string_view id);
std::shared_ptr<const AnalysisResult> analiza_projektu(const ZnalezionyProjekt& projekt);

// The same, read anew from its file.
std::shared_ptr<const AnalysisResult> odswiez_analize(const ZnalezionyProjekt& projekt);

// For a copy of a project: it has the same analysis.
void zapamietaj_analize(std::string_view id, std::shared_ptr<const AnalysisResult> analiza);
void zapomnij_analize(std::string_view id);

}  // namespace muravel
