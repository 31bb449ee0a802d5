// The engine's records as the interface knows them, and back.
#pragma once
#include "bridge/rekordy.h"
#include "project/rekordy.h"

namespace muravel::api {

ProjektInfo projekt_info(const Projekt& projekt);

// Its long lists stay those of the engine's record: nothing is copied.
Analiza analiza_dto(const std::shared_ptr<const AnalysisResult>& analiza);

MontazDto montaz_dto(const Montaz& montaz);
// Without the camera plan: an edit that brings none keeps the one that was saved.
Montaz montaz_bez_planu(const MontazDto& dto);

}  // namespace muravel::api
