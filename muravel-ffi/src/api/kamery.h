// The cameras of a synchronised project, and the plan that says which one is shown when.
#pragma once
#include "bridge/rekordy.h"

namespace muravel::api {

std::vector<KameraInfo> kamery_projektu(IdProjektu id);
// By their sound tracks: where on the timeline each recording is in sync.
std::vector<std::pair<std::int32_t, Zasieg>> zgodne_nagrania(IdProjektu id);

PlanKamerDto plan_kamer(IdProjektu id);
void zapisz_plan_kamer(IdProjektu id, PlanKamerDto plan);

// Changes to a plan that the interface holds.
std::vector<UjecieDto> plan_ustaw(std::vector<UjecieDto> plan, Zasieg czas, std::int32_t kamera);
std::vector<UjecieDto> plan_podmien(std::vector<UjecieDto> plan, double czas, std::int32_t kamera);
std::vector<UjecieDto> plan_przelacz(std::vector<UjecieDto> plan, double czas, std::int32_t kamera);
std::vector<UjecieDto> plan_widoczny(std::vector<UjecieDto> plan, WidoczneKamery kamery);

}  // namespace muravel::api
