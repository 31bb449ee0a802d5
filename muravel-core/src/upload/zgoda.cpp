/*
 * Keeps the user's consent behind a mutex and wakes those who wait when it changes.
 */
#include "upload/zgoda.h"

namespace muravel {

ZgodaNaWysylke& ZgodaNaWysylke::wspolna() {
  static auto& wspolna = *new ZgodaNaWysylke;
  return wspolna;
}

void ZgodaNaWysylke::ustaw(bool tak) {
  {
    const std::lock_guard straz(blokada_);
    tak_ = tak;
    odebrana_ += !tak;
  }
  zmiana_.notify_all();
}

bool ZgodaNaWysylke::jest() const {
  const std::lock_guard straz(blokada_);
  return tak_;
}

int ZgodaNaWysylke::odebrana() const {
  const std::lock_guard straz(blokada_);
  return odebrana_;
}

bool ZgodaNaWysylke::poczekaj(std::chrono::milliseconds ile) const {
  std::unique_lock straz(blokada_);
  // Also looks before waiting, so a consent already gone returns false at once.
  return !zmiana_.wait_for(straz, ile, [this] { return !tak_; });
}

}  // namespace muravel
