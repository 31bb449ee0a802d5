// The projects: finding, opening, saving, copying and deleting them.
#pragma once
#include "bridge/rekordy.h"

namespace muravel::api {

std::vector<ProjektInfo> projekty();
NazwaProjektu wolna_nazwa(NazwaProjektu zyczenie);

ProjektOtwarty otworz_projekt(IdProjektu id);
ProjektInfo zapisz_jako(IdProjektu id, NazwaProjektu nazwa);
void zmien_nazwe(IdProjektu id, NazwaProjektu nazwa);
void usun_projekt(IdProjektu id);
// Where the recording lies now. False when the file can't be that recording.
bool wskaz_zrodlo(IdProjektu id, std::filesystem::path plik);
void zapisz_montaz(IdProjektu id, MontazDto montaz);
void zgas_ostrzezenie_skrotu(IdProjektu id);

}  // namespace muravel::api
