// The projects: finding, opening, saving, copying and deleting them.
#pragma once
#include "bridge/rekordy.h"

namespace muravel::api {

std::vector<ProjektInfo> projekty();
NazwaProjektu wolna_nazwa(NazwaProjektu zyczenie);

ProjektOtwarty otworz_projekt(IdProjektu id);
ProjektInfo zapisz_jako(IdProjektu id, NazwaProjektu nazwa);
void zmien_nazwe(IdProjektu id, NazwaProjektu nazwa);
void usun_projekt(IdProjektu id);  // for ever where there is no trash
// Without `na_zawsze` a project that no trash can take stays: the failure is a bledy::bez_kosza.
void wyrzuc_projekt(IdProjektu id, bool na_zawsze);
// Where the recording lies now. False when the file can't be that recording.
bool wskaz_zrodlo(IdProjektu id, std::filesystem::path plik);
void zapisz_montaz(IdProjektu id, MontazDto montaz);
// Writes the edit only while the stored one is still the known one: of two who change a project at
// the same moment the second learns what the first has done.
PodmienionyMontaz podmien_montaz(IdProjektu id, MontazDto montaz, std::optional<MontazDto> znany);
ZapisanyProjekt zapisany_projekt(IdProjektu id, std::string znany_stan);
void zgas_ostrzezenie_skrotu(IdProjektu id);

}  // namespace muravel::api
