// A place (a folder on some drive) that the user may choose for one kind of files. They lie in a
// folder of a fixed name inside it, or in the default folder while no place is chosen. Any thread.
#pragma once
#include <filesystem>
#include <optional>
#include <shared_mutex>
#include <string>

namespace muravel {

class WybraneMiejsce {
 public:
  WybraneMiejsce(std::filesystem::path nazwa, std::filesystem::path domyslny);

  void ustaw(const std::optional<std::string>& miejsce);  // blank: none

  std::filesystem::path katalog() const;
  std::filesystem::path katalog_w(const std::optional<std::string>& miejsce) const;
  const std::filesystem::path& domyslny() const { return domyslny_; }

 private:
  const std::filesystem::path nazwa_, domyslny_;
  mutable std::shared_mutex blokada_;  // of miejsce_
  std::optional<std::string> miejsce_;
};

}  // namespace muravel
