// The camera plan of an edit: which camera is shown from when on, and the choices behind it.
#pragma once
#include "project/rekordy.h"

namespace muravel {

// An edit without a plan gives the plan that a new project begins with.
PlanKamer plan_z_montazu(const Montaz& montaz);
void plan_do_montazu(const PlanKamer& plan, Montaz& montaz);
void przenies_plan_kamer(const Montaz& skad, Montaz& dokad);

}  // namespace muravel
