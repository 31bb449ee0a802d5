#pragma once
#include <array>
#include <functional>
#include <mutex>
#include <string_view>

namespace muravel {

// A lock for every name there may be. Names that share one only wait a little longer, but nobody
// may hold two.
class Blokady {
 public:
  std::unique_lock<std::mutex> zajmij(std::string_view nazwa) {
    return std::unique_lock(blokady_[std::hash<std::string_view>()(nazwa) % blokady_.size()]);
  }

 private:
  std::array<std::mutex, 64> blokady_;
};

}  // namespace muravel
