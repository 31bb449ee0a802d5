/*
 * Builds the exception for called-off work from one shared error.
 */
#include "support/przerwanie.h"

#include "wspolne/bledy.h"

namespace muravel {

Przerwano::Przerwano() : Blad(bledy::przerwano) {}

}  // namespace muravel
