#include "interface/model/model_edytora.h"

namespace muravel::interfejs {

ModelEdytora::ModelEdytora(ProjektOtwarty projekt, Odtwarzacz& odtwarzacz)
    : otoczenie_{odtwarzacz}, nagranie(std::move(projekt)) {
  otoczenie_.stan = [this] {
    const auto numer = [](std::optional<int> i) { return i ? std::to_string(*i) : "null"; };
    return fmt::format("sel={}/{} side={} head={:.3f} segs={} playing={}", numer(wybor.wybrany()),
                       numer(wybor.selection()), static_cast<int>(wybor.activeSide()),
                       glowica.playhead(), segments().size(), glowica.playing());
  };
}

void ModelEdytora::poznajMedia(const Sonda& sonda) {
  nagranie.ustawMedia(sonda);
  if (sonda.wideo) luz.ustawSiatke(sonda.klatki);
}

void ModelEdytora::usunKlawiszem() {
  if (!wybor.obraz().empty()) return kamery.usunKlipyObrazu();
  if (tekst.ognisko() == Ognisko::os) return edycja.killSelected();
  if (const auto ciecie = tekst.zaznaczoneCiecie())
    edycjaTekstem.przywrocCiecie(*ciecie);
  else if (const auto slowa = tekst.zaznaczoneSlowa())
    edycjaTekstem.odwrocSlowa(slowa->pierwsze, slowa->ostatnie);
}

Odtwarzacz& ModelEdytora::brakOdtwarzacza() {
  static Odtwarzacz brak;
  return brak;
}

}  // namespace muravel::interfejs
