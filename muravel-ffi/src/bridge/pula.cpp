#include "muravel-ffi/src/bridge/pula.h"

#include <algorithm>
#include <thread>

namespace muravel {
namespace {

// Some jobs keep their thread for minutes: an analysis and the next one that waits for it, an
// export, a package being built and one being sent, listening files, a camera plan. On a computer
// with few processors they would fill the pool, and the save of a window that closes would come too
// late.
constexpr unsigned najmniej_watkow = 12;

}  // namespace

PulaWatkow::PulaWatkow(unsigned watkow) {
  for (unsigned i = 0; i < watkow; ++i) std::thread(&PulaWatkow::pracuj, this).detach();
}

void PulaWatkow::dodaj(std::function<void()> zadanie) {
  {
    const std::lock_guard straz(blokada_);
    kolejka_.push_back(std::move(zadanie));
  }
  niepusta_.notify_one();
}

void PulaWatkow::pracuj() {
  for (;;) {
    std::unique_lock straz(blokada_);
    niepusta_.wait(straz, [&] { return !kolejka_.empty(); });
    const auto zadanie = std::move(kolejka_.front());
    kolejka_.pop_front();
    straz.unlock();
    zadanie();
  }
}

PulaWatkow& pula_mostu() {
  static PulaWatkow& pula =
      *new PulaWatkow(std::max(std::thread::hardware_concurrency(), najmniej_watkow));
  return pula;
}

}  // namespace muravel
