// The record that a crash leaves for a problem report: ostatni-wyjatek.txt in the user's data
// folder. It holds only the last one.
#pragma once
#include <string>

namespace muravel::interfejs {

// From now on what nobody catches is recorded, in any thread; after a failure that can't be
// survived the process ends as it would have without this. Once per process.
void zalozHaki();

// A failure that the process goes on after.
void zapiszWyjatek(const char* rodzaj, const std::string& powod);

}  // namespace muravel::interfejs
