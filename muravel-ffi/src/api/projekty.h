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
void zapisz_montaz(IdProjektu id, MontazDto montaz);
void zgas_ostrzezenie_skrotu(IdProjektu id);

}  // namespace muravel::api
