#include "interface/model/model_edytora.h"

#include "interface/bridge/wywolania.h"
#include "wspolne/formaty.h"

namespace muravel::interfejs {
namespace {

// The frame rate on whose frames every edge of the edit lies; 0: there is none.
double klatkiMontazu(const Nagranie& nagranie, const ListaFragmentow& segments) {
  for (const double klatki :
       {24 / 1.001, 24.0, 25.0, 30 / 1.001, 30.0, 48.0, 50.0, 60 / 1.001, 60.0}) {
    const auto siatka = czas_klatki(klatki, nagranie.sampleRate());
    const auto naNiej = [&](std::int64_t probka) {
      return probka >= nagranie.dlugosc() || na_klatke(*siatka, probka) == probka;
    };
    if (siatka && std::ranges::all_of(segments, [&](const Seg& seg) {
          return seg.cisza || (naNiej(seg.r0) && naNiej(seg.r1));
        }))
      return klatki;
  }
  return 0;
}

}  // namespace

QCoro::Task<Sonda> obejrzyjZrodlo(Zycie& czyj, std::string zrodlo, std::vector<KlipInfo> klipy) {
  Sonda sonda = co_await rdzen::sonda(czyj, zrodlo);
  for (const KlipInfo& klip : klipy) {
    if (sonda.wideo) break;
    if (!klip.sciezka || *klip.sciezka == zrodlo) continue;
    try {
      Sonda inna = co_await rdzen::sonda(czyj, *klip.sciezka);
      if (!inna.wideo) continue;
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
  otoczenie_.stan = [this] {
    const auto numer = [](std::optional<int> i) { return i ? std::to_string(*i) : "null"; };
    return fmt::format("sel={}/{} side={} head={:.3f} segs={} playing={}", numer(wybor.wybrany()),
                       numer(wybor.selection()), static_cast<int>(wybor.activeSide()),
                       glowica.playhead(), segments().size(), glowica.playing());
  };
}

void ModelEdytora::poznajMedia(const Sonda& sonda) {
  nagranie.ustawMedia(sonda);
  // The edit of a film that is away stays on its frames, by which its joins are known.
  const bool film = ma_rozszerzenie(nagranie.projekt().info.zrodloNazwa, rozszerzenia_filmow);
  if (sonda.wideo)
    luz.ustawSiatke(sonda.klatki);
  else if (film)
    luz.ustawSiatke(klatkiMontazu(nagranie, segments()));
}

void ModelEdytora::usunKlawiszem() {
  if (!wybor.obraz().empty()) return kamery.usunKlipyObrazu();
  const bool wTekscie = tekst.ognisko() == Ognisko::tekst;
  if (const auto ciecie = tekst.zaznaczoneCiecie(); wTekscie && ciecie)
    edycjaTekstem.przywrocCiecie(*ciecie);
  else if (const auto slowa = tekst.zaznaczoneSlowa(); wTekscie && slowa)
    edycjaTekstem.odwrocSlowa(slowa->pierwsze, slowa->ostatnie);
  else if (!wTekscie || wybor.sugestia())  // the timeline offers to delete that one
    edycja.killSelected();
}

GraczMontazu& ModelEdytora::brakOdtwarzacza() {
  static GraczMontazu brak;
  return brak;
}

}  // namespace muravel::interfejs
