#include "interface/model/model_edytora.h"

namespace muravel::interfejs {

ModelEdytora::ModelEdytora(ProjektOtwarty projekt, Odtwarzacz& odtwarzacz)
    : otoczenie_{odtwarzacz},
      nagranie(std::move(projekt)),
      otwarty_(otworzMontaz(nagranie)),
      montaz(otwarty_.stan),
      glowica(nagranie, montaz, otoczenie_, otwarty_.playhead),
      wybor(nagranie, montaz, glowica, otoczenie_),
      historia(montaz, glowica, wybor, otoczenie_),
      edycja(nagranie, montaz, glowica, wybor, historia) {
  otoczenie_.stan = [this] {
    const auto numer = [](std::optional<int> i) { return i ? std::to_string(*i) : "null"; };
    return fmt::format("sel={}/{} side={} head={:.3f} segs={} playing={}", numer(wybor.wybrany()),
                       numer(wybor.selection()), static_cast<int>(wybor.activeSide()),
                       glowica.playhead(), segments().size(), glowica.playing());
  };
}

Odtwarzacz& ModelEdytora::brakOdtwarzacza() {
  static Odtwarzacz brak;
  return brak;
}

}  // namespace muravel::interfejs
