// Playback stands while this lives, and then goes on if it was running.
#pragma once
#include "interface/model/model_edytora.h"

namespace muravel::interfejs {

class Pauza {
 public:
  explicit Pauza(ModelEdytora& model) : odtwarzacz_(model.odtwarzacz()), wznow_(odtwarzacz_.gra()) {
    if (wznow_) odtwarzacz_.stop();
  }
  Pauza(const Pauza&) = delete;
  Pauza& operator=(const Pauza&) = delete;
  ~Pauza() {
    if (wznow_) odtwarzacz_.graj();
  }

 private:
  GraczMontazu& odtwarzacz_;
  const bool wznow_;
};

}  // namespace muravel::interfejs
