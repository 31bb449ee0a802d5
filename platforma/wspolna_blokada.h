// A lock between all programs that a user runs, and between the threads of each.
#pragma once
#include <filesystem>
#include <mutex>
#include <optional>
#include <string_view>

#include "platforma/pliki.h"

namespace muravel {

// Ends with its holder, however that ends. Where the system can't lock files it only keeps threads
// apart.
class WspolnaBlokada {
 public:
  // Programs mean the same lock by the same name.
  explicit WspolnaBlokada(std::string_view nazwa);

  void lock();
  void unlock();

 private:
  const std::filesystem::path plik_;
  std::mutex watki_;
  std::optional<Plik> zajety_;  // while it is held
};

}  // namespace muravel
