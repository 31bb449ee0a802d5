#pragma once
#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

namespace muravel {

struct PamiecProcesu {
  std::uint64_t teraz = 0, szczyt = 0;  // bytes
};

// What this process takes of the machine's memory; nothing when the system doesn't tell.
std::optional<PamiecProcesu> pamiec_procesu();

// A hint for memory that nobody has touched yet: the system hands it out in large pages.
void duze_strony(void* poczatek, std::size_t bajtow);

// Makes room for hours of numbers. Filling it costs a fraction of what it does after `reserve`.
template <class T>
void zarezerwuj(std::vector<T>& lista, std::size_t ile) {
  lista.reserve(ile);
  duze_strony(lista.data(), ile * sizeof(T));
}

}  // namespace muravel
