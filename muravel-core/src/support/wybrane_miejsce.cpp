/*
 * Keeps an optional chosen place behind a shared lock and works out from it which directory to
 * use, falling back to the default one.
 */
#include "support/wybrane_miejsce.h"

#include <mutex>
#include <utility>

#include "wspolne/tekst.h"

namespace muravel {

namespace fs = std::filesystem;

WybraneMiejsce::WybraneMiejsce(fs::path nazwa, fs::path domyslny)
    : nazwa_(std::move(nazwa)), domyslny_(std::move(domyslny)) {}

void WybraneMiejsce::ustaw(const std::optional<std::string>& miejsce) {
  const std::unique_lock blokada(blokada_);
  miejsce_ = miejsce;
}

fs::path WybraneMiejsce::katalog() const {
  const std::shared_lock blokada(blokada_);
  return katalog_w(miejsce_);
}

// Takes no lock, as it reads just its argument and constant fields: katalog() calls it with the
// lock already held, and a place can be tried out before it is set.
fs::path WybraneMiejsce::katalog_w(const std::optional<std::string>& miejsce) const {
  if (!miejsce || przyciety(*miejsce).empty()) return domyslny_;
  return fs::path(*miejsce) / nazwa_;
}

}  // namespace muravel
