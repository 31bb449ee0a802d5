// A lock between processes. The system lets go of it when its process dies.
#pragma once
#include <chrono>
#include <filesystem>
#include <optional>

#include "platforma/pliki.h"

namespace muravel {

class Blokada {
 public:
  enum class Dla { jednego, wielu };  // many may hold it together, while no single one does

  // Waits until the lock is free, but no longer than this; nothing: somebody else still holds it.
  // The file is made when it is missing, and stays. Failures are a BladSystemu.
  static std::optional<Blokada> zajmij(const std::filesystem::path& plik,
                                       std::chrono::milliseconds najdluzej = {},
                                       Dla dla = Dla::jednego);

 private:
  explicit Blokada(int uchwyt) : plik_(uchwyt) {}

  Plik plik_;  // open while it is held
};

}  // namespace muravel
