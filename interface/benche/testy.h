// Every run that benche.cpp can start. Each prints its own report.
#pragma once
#include "interface/benche/stanowisko.h"

namespace muravel::interfejs {

// --- Self-tests of the edit
QCoro::Task<> testCofniecia(Stanowisko& s);     // "undo this cut"
QCoro::Task<> testGlowicy(Stanowisko& s);       // the playhead keeps its material
QCoro::Task<> testPrzenoszenia(Stanowisko& s);  // clips that are moved
QCoro::Task<> testKlatek(Stanowisko& s);        // everything lands on the video's frames
QCoro::Task<> testLuzu(Stanowisko& s);          // slack
QCoro::Task<> testProjektu(Stanowisko& s);      // projects on the disk
QCoro::Task<> najmniejszeOkno(Stanowisko& s);

// --- Of playback
QCoro::Task<> testOdsluchu(Stanowisko& s);  // how soon it runs
QCoro::Task<> testCiszy(Stanowisko& s);     // inserted pauses
QCoro::Task<> testKonca(Stanowisko& s);     // the end of the edit
QCoro::Task<> testKadru(Stanowisko& s);     // the picture follows the playhead
QCoro::Task<> testKamer(Stanowisko& s);

// --- Benches
QCoro::Task<> benchTekstu(Stanowisko& s);
QCoro::Task<> benchOsi(Stanowisko& s);
QCoro::Task<> podgladTekstu(Stanowisko& s);                  // pictures of the transcript
QCoro::Task<> benchSkladnikow(Stanowisko& s);                // ends the program
QCoro::Task<> scenariusz(Stanowisko& s, std::string nazwa);  // ends the program

// --- When the editor opens
void akcjeEdytora(Stanowisko& s);
void sprawdzTekst(Stanowisko& s);

}  // namespace muravel::interfejs
