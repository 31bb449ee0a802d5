// The engine's records as the interface knows them, and back.
#pragma once
#include "bridge/rekordy.h"
#include "media/brakujace.h"
#include "pipeline/analiza.h"
#include "project/biblioteka.h"
#include "synchro/na_osi.h"

namespace muravel::api {

// `jest` tells whether a recording is there.
ProjektInfo projekt_info(const Projekt& projekt,
                         const std::function<bool(const std::string&)>& jest = dostepny);

// Its long lists stay those of the engine's record: nothing is copied.
Analiza analiza_dto(const std::shared_ptr<const AnalysisResult>& analiza);

MontazDto montaz_dto(const Montaz& montaz);
// Without the camera plan: an edit that brings none keeps the one that was saved.
Montaz montaz_bez_planu(const MontazDto& dto);

// What an analysis takes from the user's options; where the sound comes from is left open.
UstawieniaAnalizy ustawienia_analizy(const OpcjeAnalizy& opcje);
Projekt projekt_z_analizy(NazwaProjektu nazwa, const std::filesystem::path& nagranie,
                          const OpcjeAnalizy& opcje, const AnalysisResult& analiza);
// How a new edit treats a synchronised recording: those that it was cut by are heard.
Sciezka nowa_sciezka(const SciezkaNaOsi& nagranie);

}  // namespace muravel::api
