// The camera plan of an edit: which camera is shown from when on, and the choices behind it.
//
// A plan's shots are ordered, the first begins at 0, and neighbours show different cameras; an
// empty plan stays empty. Before its first shot, and where none is told, that one is shown. Times
// are seconds of the edited picture, a camera is its number in `lista_kamer`.
#pragma once
#include "project/rekordy.h"

namespace muravel {

// --- Changing a plan

std::vector<Ujecie> uporzadkuj_ujecia(std::vector<Ujecie> ujecia);

// The camera is shown over that time, and afterwards what was shown before.
std::vector<Ujecie> plan_ustaw(const std::vector<Ujecie>& plan, Zasieg czas, std::int32_t kamera);
// The whole shot at that moment shows the camera.
std::vector<Ujecie> plan_podmien(std::vector<Ujecie> plan, double czas, std::int32_t kamera);
// The camera is shown from that moment to the next change.
std::vector<Ujecie> plan_przelacz(const std::vector<Ujecie>& plan, double czas,
                                  std::int32_t kamera);

// --- What it shows

bool widoczna(std::int32_t kamera, const WidoczneKamery& kamery);
// Hidden cameras give way to visible ones; with all of them hidden the picture is black.
std::vector<Ujecie> plan_widoczny(const std::vector<Ujecie>& plan, const WidoczneKamery& kamery);

WidoczneKamery widoczne_kamery(const Montaz& montaz, std::size_t liczba_kamer);
// Nothing when the edit has no plan.
std::optional<std::vector<Ujecie>> plan_do_eksportu(const Montaz& montaz, std::size_t liczba_kamer);

// --- Keeping it in the edit

// An edit without a plan gives the plan that a new project begins with.
PlanKamer plan_z_montazu(const Montaz& montaz);
void plan_do_montazu(const PlanKamer& plan, Montaz& montaz);
void przenies_plan_kamer(const Montaz& skad, Montaz& dokad);

}  // namespace muravel
