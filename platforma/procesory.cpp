#include "platforma/procesory.h"

#include <sched.h>

#include <algorithm>
#include <thread>

namespace muravel {

unsigned dostepne_procesory() {
  cpu_set_t zbior;
  // Fails where the kernel knows more processors than the set can hold.
  if (sched_getaffinity(0, sizeof zbior, &zbior) == 0) return CPU_COUNT(&zbior);
  return std::max(1u, std::thread::hardware_concurrency());
}

}  // namespace muravel
