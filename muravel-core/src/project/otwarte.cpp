#include "project/otwarte.h"

#include "project/biblioteka.h"
#include "project/miejsca.h"
#include "project/podreczne.h"

namespace muravel {
namespace {

PodreczneProjektow<AnalysisResult>& analizy() {
  static auto& analizy = *new PodreczneProjektow<AnalysisResult>;
  return analizy;
}

}  // namespace

std::shared_ptr<const AnalysisResult> analiza_projektu(std::string_view id) {
  auto otwarta = analizy().znajdz(id);
  return otwarta ? otwarta : odswiez_analize(id);
}

std::shared_ptr<const AnalysisResult> odswiez_analize(std::string_view id) {
  const std::filesystem::path projekty = katalog_projektow();
  znajdz_projekt(projekty, id);  // an analysis without a project is none
  auto analiza = std::make_shared<const AnalysisResult>(wczytaj_analize(projekty, id));
  analizy().wstaw(id, analiza);
  return analiza;
}

void zapamietaj_analize(std::string_view id, std::shared_ptr<const AnalysisResult> analiza) {
  analizy().wstaw(id, std::move(analiza));
}

void zapomnij_analize(std::string_view id) { analizy().usun(id); }

}  // namespace muravel
