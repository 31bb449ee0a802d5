#pragma once

namespace muravel {

// On how many processors the calling thread may run; at least 1.
unsigned dostepne_procesory();

}  // namespace muravel
