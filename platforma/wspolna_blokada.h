// A lock between all programs that a user runs, and between the threads of each.
#pragma once
#include <chrono>
#include <filesystem>
#include <mutex>
#include <optional>
#include <string_view>

#include "platforma/blokada.h"

namespace muravel {

// Ends with its holder, however that ends. Where the system can't lock files it only keeps threads
// apart.
class WspolnaBlokada {
 public:
  static constexpr std::chrono::milliseconds do_skutku = std::chrono::hours(24 * 365);

  // Programs mean the same lock by the same name. One that somebody waits for in a window is held
  // for a moment only: who still has it after this time hangs, or was suspended.
  explicit WspolnaBlokada(std::string_view nazwa,
                          std::chrono::milliseconds najdluzej = std::chrono::seconds(4));

  void lock();  // throws bledy::program_milczy
  void unlock();

 private:
  const std::filesystem::path plik_;
  const std::chrono::milliseconds najdluzej_;
  std::timed_mutex watki_;
  std::optional<Blokada> zajety_;  // while it is held
};

}  // namespace muravel
