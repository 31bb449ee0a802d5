// The files of a project as its exports take from them.
#pragma once
#include "export/os_eksportu.h"
#include "project/material.h"
#include "project/rekordy.h"

#include <vector>

namespace muravel {

// The recording, or its clips, with the colour tables that the edit gives them.
std::vector<ZrodloEksportu> zrodla_eksportu(const ZnalezionyProjekt& projekt, const Montaz& montaz,
                                            const ZrodlaProjektu& zrodla);

struct MaterialSynchro {
  std::vector<ZrodloEksportu> kamery;      // numbered as in the camera plan
  std::vector<ZrodloEksportu> zewnetrzne;  // all but the main recording, for their sound
  bool dzwiekWylaczony = false;            // of the main recording
};

// Probes every synchronised file. Empty for other projects. A camera that is away keeps its number
// as if it had recorded for ever: the caller looks whether it's shown.
MaterialSynchro material_synchro(const ZnalezionyProjekt& projekt, const Montaz& montaz);

// The sound of a synchronised project as its edit has it.
std::vector<ZrodloMiksu> miks_synchro(const Projekt& projekt, const Montaz& montaz);

}  // namespace muravel
