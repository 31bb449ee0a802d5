/*
 * Joins the editor's parts: it probes the project's media, passes what was found to the recording,
 * the edit and the frame grid, and sends the delete key to the part whose selection it means. A
 * Sonda such as obejrzyjZrodlo() puts together is what poznajMedia() takes.
 */
#include "interface/model/model_edytora.h"

#include "interface/bridge/wywolania.h"
#include "wspolne/formaty.h"
#include "wspolne/klatki_montazu.h"

namespace muravel::interfejs {
// The source and the clips are taken by value, because the coroutine still reads them after it was
// suspended.
QCoro::Task<Sonda> obejrzyjZrodlo(Zycie& czyj, std::string zrodlo, std::vector<KlipInfo> klipy) {
  Sonda sonda = co_await rdzen::sonda(czyj, zrodlo);
  for (const KlipInfo& klip : klipy) {
    if (sonda.wideo) break;
    if (!klip.sciezka || *klip.sciezka == zrodlo) continue;
    try {
      Sonda inna = co_await rdzen::sonda(czyj, *klip.sciezka);
      if (!inna.wideo) continue;
      // The clip gives the picture, while length, default track and sound tracks stay those of the
      // source.
      inna.trwanie = sonda.trwanie;
      inna.domyslnaSciezka = sonda.domyslnaSciezka;
      inna.sciezkiAudio = std::move(sonda.sciezkiAudio);
      sonda = std::move(inna);
    } catch (const BladRdzenia&) {  // it is away: the others may have one
    }
  }
  co_return sonda;
}

ModelEdytora::ModelEdytora(ProjektOtwarty projekt, GraczMontazu& odtwarzacz)
    : otoczenie_{odtwarzacz}, nagranie(std::move(projekt)) {
  // Captures this, so the model has to stay at its address as long as otoczenie_.stan can be
  // called.
  otoczenie_.stan = [this] {
    const auto numer = [](std::optional<int> i) { return i ? std::to_string(*i) : "null"; };
    return fmt::format("sel={}/{} side={} head={:.3f} segs={} playing={}", numer(wybor.wybrany()),
                       numer(wybor.selection()), static_cast<int>(wybor.activeSide()),
                       glowica.playhead(), segments().size(), glowica.playing());
  };
}

void ModelEdytora::poznajMedia(const Sonda& sonda) {
  nagranie.ustawMedia(sonda);
  montaz.odswiez();  // there may be a picture now, or its file is another one
  // The edit of a film that is away stays on its frames, by which its joins are known.
  const ProjektInfo& info = nagranie.projekt().info;
  const auto film = [](const std::string& nazwa) {
    return ma_rozszerzenie(nazwa, rozszerzenia_filmow);
  };
  // Without a probed picture a film's name is enough; klatki_montazu() then gets no frame rate and
  // has the edit to go by.
  if (sonda.wideo || film(info.zrodloNazwa) ||
      std::ranges::any_of(info.klipy, film, &KlipInfo::nazwa))
    luz.ustawSiatke(klatki_montazu(segments().lista(), nagranie.sampleRate(), nagranie.dlugosc(),
                                   sonda.wideo ? std::optional(sonda.klatki) : std::nullopt));
}

void ModelEdytora::usunKlawiszem() {
  if (!wybor.obraz().empty()) return kamery.usunKlipyObrazu();
  // With the text focused, a selected cut goes first, then selected words; with neither of them
  // and no suggestion the key does nothing.
  const bool wTekscie = tekst.ognisko() == Ognisko::tekst;
  if (const auto ciecie = tekst.zaznaczoneCiecie(); wTekscie && ciecie)
    edycjaTekstem.przywrocCiecie(*ciecie);
  else if (const auto slowa = tekst.zaznaczoneSlowa(); wTekscie && slowa)
    edycjaTekstem.odwrocSlowa(slowa->pierwsze, slowa->ostatnie);
  else if (!wTekscie || wybor.sugestia())  // the timeline offers to delete that one
    edycja.killSelected();
}

GraczMontazu& ModelEdytora::brakOdtwarzacza() {
  // Made on the first call and kept until the program ends, so a reference to it can be held.
  static GraczMontazu brak;
  return brak;
}

}  // namespace muravel::interfejs
