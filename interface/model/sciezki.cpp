/*
 * Keeps the audio tracks with their settings and derives from them the lanes and the mix for the
 * player. wczytajSciezki fills the list; until it has finished, czekaja can be true. The user's
 * changes all go through zmien, which informs the player, the saving and the view. przyjmij takes
 * over saved settings and informs only the player, so they aren't sent to be saved again from
 * here.
 */
#include "interface/model/sciezki.h"

#include "interface/bridge/wywolania.h"
#include "wspolne/slyszalne.h"

namespace muravel::interfejs {

QCoro::Task<> Sciezki::wczytajSciezki() {
  std::exception_ptr blad;
  try {
    co_await odczytaj();
  } catch (const std::exception&) {
    // Held back until the end: wczytane_ must be set after a failure too, or czekaja would go on
    // waiting.
    blad = std::current_exception();
  }
  wczytane_ = true;
  otoczenie_.odtwarzacz.zmienMiks();
  if (blad) std::rethrow_exception(blad);
}

QCoro::Task<> Sciezki::odczytaj() {
  std::vector<SciezkaInfo> odczytane;
  try {
    odczytane = co_await rdzen::sciezkiProjektu(zycie_, nagranie_.id());
  } catch (const std::exception& blad) {
    otoczenie_.awaria("ścieżki", blad);
    throw;
  }
  if (odczytane.empty()) co_return;

  // Built aside and moved in when complete. An exception or an empty answer before that leaves the
  // old list.
  std::vector<SciezkaPodgladu> sciezki;
  std::string opis;
  for (const SciezkaInfo& s : odczytane) {
    const int indeks = static_cast<int>(sciezki.size()) + 1;
    // 48000 samples per second with a step of 480 make 100 peaks per second. A step of 0 counts as
    // 1, which avoids dividing by zero.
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

// Compares addresses, so if several tracks had doAnalizy, only the first would be left out.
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

std::vector<ZrodloMiksu> Sciezki::miks() const {
  std::vector<ZrodloMiksu> wynik;
  for (const SciezkaPodgladu& sciezka : sciezki_)
    wynik.push_back({sciezka.plik, slyszalna(sciezka) ? sciezka.gain : 0});
  return wynik;
}

// An unknown trackID changes nothing and informs nobody. The change comes before the notices, so
// whoever then asks for miks gets the new values.
template <class F>
void Sciezki::zmien(std::int32_t trackID, F jak) {
  const auto sciezka = std::ranges::find(sciezki_, trackID, &SciezkaPodgladu::trackID);
  if (sciezka == sciezki_.end()) return;
  jak(*sciezka);
  otoczenie_.odtwarzacz.zmienMiks();
  otoczenie_.doZapisu.powiadom();
  otoczenie_.zmiany.powiadom();
}

void Sciezki::ustawGlosnosc(std::int32_t trackID, double glosnosc) {
  zmien(trackID, [&](SciezkaPodgladu& s) {
    // 2.7 becomes 2 and -0.1 becomes 0.
    s.gain = std::max(0.0f, std::min(static_cast<float>(glosnosc), najglosniej));
  });
}

// Switching mute on clears solo, and the other way round in przelaczSolo.
void Sciezki::przelaczMute(std::int32_t trackID) {
  zmien(trackID, [](SciezkaPodgladu& s) {
    s.mute = !s.mute;
    if (s.mute) s.solo = false;
  });
}

void Sciezki::przelaczSolo(std::int32_t trackID) {
  zmien(trackID, [](SciezkaPodgladu& s) {
    s.solo = !s.solo;
    if (s.solo) s.mute = false;
  });
}

void Sciezki::przelaczUkrycie(std::int32_t trackID) {
  zmien(trackID, [&](SciezkaPodgladu& s) {
    s.ukryta = !s.ukryta;
    if (s.ukryta) {
      // Hiding mutes the track and remembers whether it was muted already, so that showing it
      // again brings that state back.
      muteSprzedUkrycia_[trackID] = std::exchange(s.mute, true);
      s.solo = false;
    } else {
      // The entry is taken out as it is read. A track that was hidden without one, for instance by
      // przyjmij, comes back unmuted.
      const auto przedtem = muteSprzedUkrycia_.extract(trackID);
      s.mute = przedtem && przedtem.mapped();
    }
  });
}

void Sciezki::przyjmij(const std::vector<SciezkaMontazu>& zapisane) {
  // Tracks that aren't in the saved list keep their settings, and saved ones without a track here
  // are ignored.
  for (const SciezkaMontazu& z : zapisane)
    for (SciezkaPodgladu& s : sciezki_)
      if (s.trackID == z.trackID)
        std::tie(s.gain, s.mute, s.solo, s.ukryta) = std::tie(z.gain, z.mute, z.solo, z.ukryta);
  otoczenie_.odtwarzacz.zmienMiks();
}

bool Sciezki::maSynchro() const {
  // The core is asked once and the answer kept. If the call throws, nothing is stored and the next
  // call asks again.
  if (!maSynchro_) maSynchro_ = rdzen::maSynchro(nagranie_.id());
  return *maSynchro_;
}

}  // namespace muravel::interfejs
