// How long work is called off: whoever starts it hands over a question, which the work asks between
// its steps.
#pragma once
#include <concepts>
#include <functional>
#include <utility>

#include "wspolne/blad.h"

namespace muravel {

class Przerwano : public Blad {
 public:
  Przerwano();
};

class Przerwanie {
 public:
  Przerwanie() = default;  // nobody calls it off
  template <std::predicate F>
  Przerwanie(F czy) : czy_(std::move(czy)) {}

  bool jest() const { return czy_ && czy_(); }
  void sprawdz() const {
    if (jest()) throw Przerwano();
  }

 private:
  std::function<bool()> czy_;
};

}  // namespace muravel
