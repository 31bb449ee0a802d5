#pragma once

namespace muravel::interfejs {

class Nagranie;

// Whether the transcript is a dot for every syllable: all that the small models write.
bool saKropki(const Nagranie& nagranie);

}  // namespace muravel::interfejs
