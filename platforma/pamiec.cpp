#include "platforma/pamiec.h"

#include <sys/mman.h>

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
    if (pole && stan >> *pole) *pole *= 1024;
    std::getline(stan, klucz);
  }
  if (pamiec.teraz == 0) return std::nullopt;
  return pamiec;
}

void duze_strony(void* poczatek, std::size_t bajtow) {
  constexpr std::uintptr_t strona = 4096, duza_strona = 2 << 20;
  if (bajtow < 2 * duza_strona) return;
  const auto od = reinterpret_cast<std::uintptr_t>(poczatek);
  const std::uintptr_t pelna = (od + strona - 1) / strona * strona;
  madvise(reinterpret_cast<void*>(pelna), od + bajtow - pelna, MADV_HUGEPAGE);
}

}  // namespace muravel
