// What the editor asks while a cut is being worked on. Everything but the mix answers at once, from
// the analysis of the open project.
#pragma once
#include "bridge/rekordy.h"

namespace muravel::api {

std::vector<Bieg> biegi_mowy(IdProjektu id, SzukaneBiegi gdzie);
// How sure a cut from the first position to the second one would be.
std::optional<double> pewnosc_nowego_styku(IdProjektu id, ParaProbek styk);

std::optional<Kotwica> kotwica_najblizsza(IdProjektu id, SzukanaKotwica gdzie);
std::optional<Kotwica> kotwica_najcichsza(IdProjektu id, SzukanaCisza gdzie);
std::vector<Kotwica> kotwice_szczeble(IdProjektu id, SzukaneSzczeble gdzie);

MapaLuzu luz_przesuniecia(IdProjektu id, std::vector<Seg> segments, OpcjeLuzu opcje);
std::vector<Seg> luz_zastosuj(MapaLuzu mapa, std::vector<Seg> segments);

}  // namespace muravel::api
