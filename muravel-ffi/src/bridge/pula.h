// The threads that run asynchronous calls: a fixed number, one queue, first in, first out. They
// live as long as the process. So must everything that a body touches: state that outlives a call
// is never destroyed, not even at exit.
#pragma once
#include <condition_variable>
#include <deque>
#include <functional>
#include <map>
#include <mutex>
#include <string>

namespace muravel {

class PulaWatkow {
 public:
  explicit PulaWatkow(unsigned watkow);

  // The job must not throw. Jobs of one named queue run one after another.
  void dodaj(std::function<void()> praca, std::string kolejka = {});

 private:
  struct Zadanie {
    std::function<void()> praca;
    std::string kolejka;
  };

  void pracuj();
  void zwolnij_kolejke(const std::string& kolejka);

  std::mutex blokada_;
  std::condition_variable niepusta_;
  std::deque<Zadanie> gotowe_;
  // By queue, while one of its jobs is ready or running: those that follow it.
  std::map<std::string, std::deque<Zadanie>> nastepne_;
};

// The pool of the bridge, started by its first use.
PulaWatkow& pula_mostu();

// Whether any pool has a job that isn't finished.
bool trwa_praca();

}  // namespace muravel
