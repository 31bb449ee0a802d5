// The threads that run asynchronous calls: a fixed number, one queue, first in, first out. They
// live as long as the process. So must everything that a body touches: state that outlives a call
// is never destroyed, not even at exit.
#pragma once
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>

namespace muravel {

class PulaWatkow {
 public:
  explicit PulaWatkow(unsigned watkow);

  void dodaj(std::function<void()> zadanie);  // the job must not throw

 private:
  void pracuj();

  std::mutex blokada_;
  std::condition_variable niepusta_;
  std::deque<std::function<void()>> kolejka_;
};

// The pool of the bridge, started by its first use.
PulaWatkow& pula_mostu();

}  // namespace muravel
