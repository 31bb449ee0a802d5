// Tells whoever listens that an object has changed.
#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "interface/podstawy/zycie.h"

namespace muravel::interfejs {

// Listeners are called in the order in which they came. They may add and remove listeners, and even
// end the object that notifies. A listener that fails doesn't keep the news from the others.
class Zmiany {
 public:
  Zmiany() = default;
  Zmiany(const Zmiany&) = delete;
  Zmiany& operator=(const Zmiany&) = delete;

  void sluchaj(Zycie& sluchacz, std::function<void()> co);  // until the listener ends
  void powiadom();

 private:
  struct Sluchacz;
  std::vector<std::shared_ptr<Sluchacz>> sluchacze_;
};

}  // namespace muravel::interfejs
