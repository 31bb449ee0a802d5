#include "interface/model/sciezki.h"

#include "interface/bridge/wywolania.h"
#include "wspolne/slyszalne.h"

namespace muravel::interfejs {

QCoro::Task<> Sciezki::wczytajSciezki() {
  std::vector<SciezkaInfo> odczytane;
  try {
    odczytane = co_await rdzen::sciezkiProjektu(zycie_, nagranie_.id());
  } catch (const std::exception& blad) {
    otoczenie_.log("ścieżki: {}", blad.what());
  }
  if (odczytane.empty()) co_return;

  std::vector<SciezkaPodgladu> sciezki;
  std::string opis;
  for (const SciezkaInfo& s : odczytane) {
    const int indeks = static_cast<int>(sciezki.size()) + 1;
    sciezki.push_back({.trackID = s.trackID,
                       .indeks = indeks,
                       .nazwa = s.opis,
                       .plik = s.sciezka,
                       .piramida = {s.lo, s.hi},
                       .peaksRate = static_cast<double>(s.sampleRate) / std::max(s.peakStep, 1u),
                       .doAnalizy = s.doAnalizy,
                       .gain = s.gain,
                       .mute = s.mute,
                       .solo = s.solo,
                       .ukryta = s.ukryta});
    opis += fmt::format("{}{}{}", opis.empty() ? "" : ", ", indeks, s.doAnalizy ? "*" : "");
  }
  sciezki_ = std::move(sciezki);
  otoczenie_.log("ścieżki: {}", opis);
  otoczenie_.zmiany.powiadom();
}

const SciezkaPodgladu* Sciezki::sciezkaMontazu() const {
  const auto sciezka = std::ranges::find(sciezki_, true, &SciezkaPodgladu::doAnalizy);
  return sciezka == sciezki_.end() ? nullptr : &*sciezka;
}

std::vector<const SciezkaPodgladu*> Sciezki::naPasach(bool ukryte) const {
  std::vector<const SciezkaPodgladu*> wynik;
  for (const SciezkaPodgladu& sciezka : sciezki_)
    if (&sciezka != sciezkaMontazu() && sciezka.ukryta == ukryte) wynik.push_back(&sciezka);
  return wynik;
}
std::vector<const SciezkaPodgladu*> Sciezki::sciezkiWidoczne() const { return naPasach(false); }
std::vector<const SciezkaPodgladu*> Sciezki::sciezkiUkryte() const { return naPasach(true); }

bool Sciezki::slyszalna(const SciezkaPodgladu& sciezka) const {
  return Slyszalne(sciezki_)(sciezka);
}

bool Sciezki::maSynchro() const {
  if (!maSynchro_) maSynchro_ = rdzen::maSynchro(nagranie_.id());
  return *maSynchro_;
}

}  // namespace muravel::interfejs
