/*
 * Looks projects up in the folder now in use and shares their analyses between callers. An
 * analysis is sought in memory by its id and read from its file only if it isn't there; a hit
 * never touches the projects folder.
 */
#include "project/otwarte.h"

#include "project/miejsca.h"
#include "project/podreczne.h"

namespace muravel {
namespace {

PodreczneProjektow<AnalysisResult>& analizy() {
  static auto& analizy = *new PodreczneProjektow<AnalysisResult>;
  return analizy;
}

}  // namespace

ZnalezionyProjekt znajdz_projekt(std::string_view id) {
  return znajdz_projekt(katalog_projektow(), id);
}

std::shared_ptr<const AnalysisResult> analiza_projektu(std::string_view id) {
  auto otwarta = analizy().znajdz(id);
  return otwarta ? otwarta : odswiez_analize(znajdz_projekt(id));
}

std::shared_ptr<const AnalysisResult> analiza_projektu(const ZnalezionyProjekt& projekt) {
  auto otwarta = analizy().znajdz(projekt.id);
  return otwarta ? otwarta : odswiez_analize(projekt);
}

std::shared_ptr<const AnalysisResult> odswiez_analize(const ZnalezionyProjekt& projekt) {
  // No lock is held while reading. Two threads may both read the same file; the later one's copy
  // stays in memory, and each caller keeps its own.
  auto analiza =
      std::make_shared<const AnalysisResult>(wczytaj_analize(projekt.projekty, projekt.id));
  analizy().wstaw(projekt.id, analiza);
  return analiza;
}

void zapamietaj_analize(std::string_view id, std::shared_ptr<const AnalysisResult> analiza) {
  analizy().wstaw(id, std::move(analiza));
}

void zapomnij_analize(std::string_view id) { analizy().usun(id); }

}  // namespace muravel
