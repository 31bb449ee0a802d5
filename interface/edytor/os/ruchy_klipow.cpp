/*
 * Works out which pieces left, returned or landed and keeps a timed flight for each of them.
 * zmienily() and przeniesione() record flights with their start time; trwaja() tells whether
 * frames are still needed, and dodajDo() turns the state at a given time into what the painter
 * shows. Positions are computed from the time passed in, so skipped frames do no harm.
 */
#include "interface/edytor/os/ruchy_klipow.h"

#include <cmath>

namespace muravel::interfejs {
namespace {

constexpr double spadanie = 0.17, powrot = 0.2;   // seconds that a flight takes
constexpr double dziura = 0.22, zamykanie = 0.2;  // a gap stays, then closes

// The pieces of the longer list that the shorter one lacks, when that is the only difference.
std::optional<std::vector<int>> brakujace(const ListaFragmentow& dluzsza,
                                          const ListaFragmentow& krotsza) {
  std::vector<int> brak;
  int k = 0;
  for (int i = 0; i < dluzsza.size(); ++i) {
    // Walks both lists together. For A B C against A C, B doesn't match, k waits at C, and the
    // result is {1}.
    if (krotsza.ma(k) && krotsza[k] == dluzsza[i])
      ++k;
    else
      brak.push_back(i);
    if (std::ssize(brak) > dluzsza.size() - krotsza.size()) return std::nullopt;
  }
  return brak;
}

}  // namespace

double RuchyKlipow::Lot::postep(double kiedy) const {
  // A fall runs from 0 to 1, the other flights from 1 to 0: 0.05 s into a return gives 0.75.
  const double p = std::clamp((kiedy - start) / (jak == Jak::spada ? spadanie : powrot), 0.0, 1.0);
  return jak == Jak::spada ? p : 1 - p;
}

double RuchyKlipow::Zapadanie::ile(double kiedy) const {
  // A positive gap stays open first, a negative one starts closing at once. The easing is slow at
  // both ends: a 4 s gap still measures 3.5 s after 0.27 s.
  const double trzyma = sekundy > 0 ? dziura : 0;
  const double p = std::clamp((kiedy - start - trzyma) / zamykanie, 0.0, 1.0);
  const double e = p < 0.5 ? 2 * p * p : 1 - (2 - 2 * p) * (2 - 2 * p) / 2;
  return sekundy * (1 - e);
}

void RuchyKlipow::zmienily(const ListaFragmentow& przed, const ListaFragmentow& po, double kiedy) {
  // What was on its way to a place that may be another one now is there at once.
  std::erase_if(loty_,
                [&](const Lot& lot) { return lot.numer >= 0 || kiedy - lot.start > spadanie; });
  zapadanie_.reset();
  const int roznica = po.size() - przed.size();
  // Several pieces may leave together, but only a single added one is shown coming back.
  if (roznica == 0 || roznica > 1) return;
  const bool znikly = roznica < 0;
  const ListaFragmentow& gdzie = znikly ? przed : po;
  const auto brak = brakujace(gdzie, znikly ? po : przed);
  if (!brak) return;
  for (const int i : *brak) {
    const double od = gdzie.startKlipu(i);
    loty_.push_back({znikly ? Jak::spada : Jak::wraca, znikly ? -1 : i, gdzie[i], od,
                     od + gdzie.dlugoscKlipu(i), kiedy});
  }
  if (brak->size() != 1) return;
  const int i = brak->front();
  // After a removal the next piece has number i and starts out pushed right by the lost length.
  // After a return the followers begin at i + 1, pulled left by the new length, and slide into
  // place.
  zapadanie_ = znikly ? Zapadanie{i, gdzie.dlugoscKlipu(i), kiedy}
                      : Zapadanie{i + 1, -gdzie.dlugoscKlipu(i), kiedy};
}

void RuchyKlipow::przeniesione(const ListaFragmentow& segments, int od, int ile, double kiedy) {
  for (int i = od; i < od + ile; ++i)
    loty_.push_back({Jak::laduje, i, segments[i], segments.startKlipu(i),
                     segments.startKlipu(i) + segments.dlugoscKlipu(i), kiedy});
}

bool RuchyKlipow::trwaja(double kiedy) const {
  const auto leci = [&](const Lot& lot) {
    return kiedy - lot.start < (lot.jak == Jak::spada ? spadanie : powrot);
  };
  // Testing for exactly 0 works because the clamped progress reaches 1, which makes the product
  // zero.
  return std::ranges::any_of(loty_, leci) || (zapadanie_ && zapadanie_->ile(kiedy) != 0);
}

void RuchyKlipow::dodajDo(ChwilaOsi& chwila, double wysokoscKlipow, double kiedy) const {
  if (zapadanie_)
    if (const double ile = zapadanie_->ile(kiedy); ile != 0)
      chwila.ustawienie.rozsuniecia.push_back({zapadanie_->od, ile});
  for (const Lot& lot : loty_) {
    const double p = lot.postep(kiedy);
    if (p == (lot.jak == Jak::spada ? 1 : 0)) continue;  // it has arrived
    // The piece at its place is hidden while its flying copy is drawn; one that has left has no
    // place to hide.
    if (lot.numer >= 0) chwila.ustawienie.ukryte.insert(lot.numer);
    const bool laduje = lot.jak == Jak::laduje;
    // With clips 100 px high, a fall at p = 0.5 is 0.25 * 180 = 45 px along and half faded. A
    // landing starts at -10 and settles at 0 without fading.
    chwila.lecace.push_back({lot.seg, lot.od, lot.dokad,
                             laduje ? -10 * p : p * p * (wysokoscKlipow + 80), laduje ? 1 : 1 - p,
                             laduje});
  }
}

}  // namespace muravel::interfejs
