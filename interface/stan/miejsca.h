// Where projects and work files are kept, as the user chose it, and how projects get from one place
// to another.
#pragma once
#include <QCoroTask>
#include <optional>
#include <string>

#include "bridge/rekordy.h"

namespace muravel::interfejs {

class StanAplikacji;

enum class CoTrzymane { projekty, robocze };
using Folder = std::optional<std::string>;  // absent: the default place

Folder wybraneMiejsce(CoTrzymane co);
void wybierzMiejsce(StanAplikacji& stan, CoTrzymane co, const Folder& nowe);  // holds at once
void zastosujMiejsca();  // tells the core; a failure leaves the default places

// Moves the projects, then chooses their new place. This goes on when its caller ends, and the
// program waits for it before it ends. A failure leaves them where they were; where that can't be,
// it says so, and the next start goes on.
QCoro::Task<PrzeniesioneProjekty> przeniesProjekty(StanAplikacji& stan, Folder nowe);
// A move that the program's end broke off, or that left projects in two places.
void dokonczPrzenosiny(StanAplikacji& stan);

// Clears away what broken runs left and what no project needs, beside everything else.
void posprzataj();

}  // namespace muravel::interfejs
