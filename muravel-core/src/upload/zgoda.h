// Whether the user lets anything leave. The interface asks him and tells the answer here; until it
// does, whoever packs or sends may. Any thread.
#pragma once
#include <chrono>
#include <condition_variable>
#include <mutex>

namespace muravel {

class ZgodaNaWysylke {
 public:
  static ZgodaNaWysylke& wspolna();

  void ustaw(bool tak);
  bool jest() const;
  // How many times it was taken back. What began before the last of them isn't wanted any more,
  // whatever the user has agreed to since.
  int odebrana() const;
  // False, and at once, when it is taken back meanwhile.
  bool poczekaj(std::chrono::milliseconds ile) const;

 private:
  mutable std::mutex blokada_;
  mutable std::condition_variable zmiana_;
  bool tak_ = true;
  int odebrana_ = 0;
};

}  // namespace muravel
