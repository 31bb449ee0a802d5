/*
 * Picks this process's resident memory, current and peak, out of the kernel's status text, and has
 * glibc return free heap memory.
 */
#include "platforma/pamiec.h"

#include <malloc.h>

#include <fstream>
#include <string>

namespace muravel {

std::optional<PamiecProcesu> pamiec_procesu() {
  std::ifstream stan("/proc/self/status");  // lines as "VmRSS:	   1234 kB"
  PamiecProcesu pamiec;
  std::string klucz;
  while (stan >> klucz) {
    std::uint64_t* const pole = klucz == "VmRSS:"   ? &pamiec.teraz
                                : klucz == "VmHWM:" ? &pamiec.szczyt
                                                    : nullptr;
    // These kB are 1024 bytes: 1234 becomes 1263616.
    if (pole && stan >> *pole) *pole *= 1024;
    // Drops the rest of the line, so that the next word is a key again.
    std::getline(stan, klucz);
  }
  if (pamiec.teraz == 0) return std::nullopt;
  return pamiec;
}

void oddaj_wolna_pamiec() { malloc_trim(0); }

}  // namespace muravel
