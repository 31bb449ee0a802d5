// Exports of an edit. The interface starts one at a time; from other calls it watches and stops it.
#pragma once
#include "bridge/rekordy.h"

namespace muravel::api {

WynikEksportu eksport(IdProjektu id, std::vector<Seg> segments, OpcjeEksportu opcje);
double postep_eksportu();  // 0 to 1; of the last export when none runs
void anuluj_eksport();

// The kinds of film that the project's recordings can't become, and why.
std::vector<NiedostepnyEksport> niedostepne_eksporty(IdProjektu id);

}  // namespace muravel::api
