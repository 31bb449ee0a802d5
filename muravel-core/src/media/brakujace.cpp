/*
 * Asks about several files at once, but waits only 200 ms for the answers. Detached threads take
 * paths from one Sprawdzanie, ask without holding its lock and note what is missing, while the
 * caller sleeps until the last answer or the deadline and gets a copy. Shared ownership keeps that
 * state alive for threads that answer later.
 */
#include "media/brakujace.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <filesystem>
#include <memory>
#include <mutex>
#include <thread>

namespace muravel {
namespace {

// The threads may sleep with their drive, longer than anybody listens.
class Sprawdzanie {
 public:
  Sprawdzanie(std::set<std::string> pliki, std::function<bool(const std::string&)> jest)
      : jest_(std::move(jest)), czekajace_(std::move(pliki)), nieznanych_(czekajace_.size()) {}

  void pracuj() {
    std::unique_lock blokada(blokada_);
    while (!czekajace_.empty()) {
      const std::string plik = std::move(czekajace_.extract(czekajace_.begin()).value());
      blokada.unlock();
      const bool jest = jest_(plik);
      blokada.lock();
      if (!jest) brakujace_.insert(plik);
      // Counts answers, not paths taken: `czekajace_` is already empty while the last ones are
      // still being asked about.
      if (--nieznanych_ == 0) gotowe_.notify_all();
    }
  }

  std::set<std::string> brakujace(std::chrono::milliseconds najdluzej) {
    std::unique_lock blokada(blokada_);
    gotowe_.wait_for(blokada, najdluzej, [this] { return nieznanych_ == 0; });
    return brakujace_;
  }

 private:
  const std::function<bool(const std::string&)> jest_;
  std::mutex blokada_;  // of all the others
  std::condition_variable gotowe_;
  std::set<std::string> czekajace_, brakujace_;
  std::size_t nieznanych_;
};

}  // namespace

bool dostepny(const std::string& plik) {
  std::error_code kod;
  return std::filesystem::exists(plik, kod);
}

std::set<std::string> brakujace(std::set<std::string> pliki,
                                std::function<bool(const std::string&)> jest) {
  using namespace std::chrono_literals;
  constexpr int najwiecej = 64;
  static std::atomic<int> pracujacych = 0;  // of all calls: some may never wake
  const auto sprawdzanie = std::make_shared<Sprawdzanie>(pliki, std::move(jest));
  // With 20 files and 60 threads still busy, 4 start. With 64 busy none does, and the result is
  // empty after the wait.
  const int watkow = std::min({static_cast<int>(pliki.size()), 8, najwiecej - pracujacych});
  for (int i = 0; i < watkow; ++i) {
    ++pracujacych;
    std::thread([sprawdzanie] {
      sprawdzanie->pracuj();
      --pracujacych;
    }).detach();
  }
  return sprawdzanie->brakujace(200ms);
}

}  // namespace muravel
