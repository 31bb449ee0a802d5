// What stays behind: of processes that were ended in the middle, and of recordings that no project
// knows any more.
#pragma once

namespace muravel {

// Clears both away. Leaves alone what anybody is working on. Any thread; it looks at every
// recording, so nobody should wait for it.
void posprzataj();

}  // namespace muravel
