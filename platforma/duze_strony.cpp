// Recordings take gigabytes, and the system hands out fresh memory in pages of 4 KB, each of which
// costs more than filling it. Large blocks ask for pages of 2 MB: reading an analysis, decoding or
// resampling takes a fraction of the time. Nothing else changes: the memory is malloc's.
#include <sys/mman.h>

#include <cstdint>
#include <cstdlib>
#include <new>

// Sanitizers bring their own.
#if !__has_feature(address_sanitizer) && !__has_feature(thread_sanitizer)

namespace {

void popros_o_duze_strony(void* blok, std::size_t rozmiar) {
  constexpr std::uintptr_t strona = 4096;
  const auto poczatek = reinterpret_cast<std::uintptr_t>(blok);
  const std::uintptr_t pierwsza = (poczatek + strona - 1) & ~(strona - 1);
  const std::uintptr_t koniec = (poczatek + rozmiar) & ~(strona - 1);
  ::madvise(reinterpret_cast<void*>(pierwsza), koniec - pierwsza, MADV_HUGEPAGE);
}

}  // namespace

void* operator new(std::size_t rozmiar) {
  constexpr std::size_t duzy = std::size_t{4} << 20;  // holds a whole large page wherever it begins
  void* const blok = std::malloc(rozmiar);
  if (!blok) throw std::bad_alloc();
  if (rozmiar >= duzy) popros_o_duze_strony(blok, rozmiar);
  return blok;
}

#endif
