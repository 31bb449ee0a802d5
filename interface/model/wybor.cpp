/*
 * Decides which piece of the edit counts as selected, and which of its sides, and changes that on
 * clicks, steps, edits and playback. `selection` asks a hold first, then a proposal, the last
 * click and the playhead, so the other methods work by setting or clearing these sources. Indices
 * go stale when the edit changes: `dopasuj` brings them back into range, while `zachowaj` finds
 * the same material again around a change.
 */
#include "interface/model/wybor.h"

namespace muravel::interfejs {

std::optional<int> Wybor::selection() const {
  const ListaFragmentow& segments = montaz_.segments();
  if (trzymane_ && segments.ma(trzymane_->indeks)) return trzymane_->indeks;
  if (sugestia_ && segments.ma(sugestia_->indeks)) return sugestia_->indeks;
  // The mark must be caught here: further down the playhead's piece would step in, and a deletion
  // would take a piece that nobody chose.
  if (!glowica_.playing() && wybrany_ == zabrany) return std::nullopt;
  if (!glowica_.playing() && wybrany_ && segments.ma(*wybrany_)) return wybrany_;
  return glowica_.klipPod();
}

Strona Wybor::activeSide() const {
  if (trzymane_) return trzymane_->strona;
  if (!glowica_.playing() && wybrany_) return strona_;
  const auto i = glowica_.klipPod();
  return i ? montaz_.segments().najblizszaStrona(*i, glowica_.playhead()) : strona_;
}

std::optional<int> Wybor::aktywnyStyk() const {
  const auto i = selection();
  return i ? std::optional(*i + (activeSide() == Strona::koniec)) : std::nullopt;
}

std::vector<int> Wybor::zaznaczone() const {
  if (!wielo_.empty()) return {wielo_.begin(), wielo_.end()};
  const auto i = selection();
  return i ? std::vector{*i} : std::vector<int>{};
}

void Wybor::odznacz() {
  wybrany_.reset();
  trzymane_.reset();
  sugestia_.reset();
  wielo_.clear();
}

void Wybor::selectClip(int i, std::optional<double> nearEdited) {
  const int klip = std::clamp(i, 0, std::max(montaz_.segments().size() - 1, 0));
  odznacz();
  obraz_.clear();
  wybrany_ = klip;
  if (nearEdited) strona_ = montaz_.segments().najblizszaStrona(klip, *nearEdited);
  otoczenie_.log("selectClip({})", i);
  otoczenie_.zmiany.powiadom();
}

void Wybor::selectClip(int i, Strona strona) {
  odznacz();
  obraz_.clear();
  trzymaj(std::clamp(i, 0, std::max(montaz_.segments().size() - 1, 0)), strona);
  otoczenie_.log("selectClip({}, side={})", i, static_cast<int>(strona));
  otoczenie_.zmiany.powiadom();
}

void Wybor::przelacz(int i) {
  const auto teraz = selection();
  obraz_.clear();
  // The ordinary selection joins the set first. With 2 selected, Ctrl-click on 5 gives {2, 5};
  // another on 2 leaves {5}, which becomes an ordinary selection again.
  if (wielo_.empty() && teraz && *teraz != i) wielo_.insert(*teraz);
  if (!wielo_.erase(i)) wielo_.insert(i);
  if (wielo_.size() <= 1) {  // one piece is an ordinary selection
    const int jeden = wielo_.empty() ? i : *wielo_.begin();
    odznacz();
    wybrany_ = jeden;
  }
  otoczenie_.zmiany.powiadom();
}

// Stretches from the current piece to `i` in either direction. A range leaves `wybrany_` alone, so
// at rest the next Shift-click starts from the same piece: from 3, clicks on 6 and then 1 give {3,
// 4, 5, 6} and {1, 2, 3}.
void Wybor::zaznaczDo(int i) {
  const auto teraz = selection();
  obraz_.clear();
  wielo_.clear();
  if (!teraz || *teraz == i) {
    wybrany_ = i;
  } else {
    for (int j = std::min(*teraz, i); j <= std::max(*teraz, i); ++j) wielo_.insert(j);
  }
  otoczenie_.zmiany.powiadom();
}

void Wybor::zaznaczBlok(int od, int ile) {
  wybrany_ = od;
  wielo_.clear();
  for (int i = od; i < od + ile; ++i) wielo_.insert(i);
  otoczenie_.zmiany.powiadom();
}

void Wybor::wyczyscWielo() {
  wielo_.clear();
  otoczenie_.zmiany.powiadom();
}

void Wybor::ustawStrone(Strona strona) {
  strona_ = strona;
  if (trzymane_) trzymane_->strona = strona;
  otoczenie_.zmiany.powiadom();
}

bool Wybor::anulujSugestie() {
  if (!sugestia_) return false;
  wybrany_ = sugestia_->indeks;
  sugestia_.reset();
  trzymane_.reset();
  otoczenie_.zmiany.powiadom();
  return true;
}

void Wybor::ustapTekstowi() {
  obraz_.clear();
  anulujSugestie();
}

void Wybor::ustawPlayhead(double x) {
  const double koniec = montaz_.segments().editedDuration();
  odznacz();
  glowica_.skocz(glowica_.doKlatkiEdited(std::min(std::max(0.0, x), koniec)));
  otoczenie_.zmiany.powiadom();
}

void Wybor::przewin(double x) {
  ustawPlayhead(x);
  if (const auto klip = glowica_.klipPod()) selectClip(*klip, glowica_.playhead());
}

void Wybor::ustawObraz(std::vector<Zasieg> obraz) {
  obraz_ = std::move(obraz);
  if (!obraz_.empty()) {
    wybrany_.reset();
    wielo_.clear();
  }
  otoczenie_.zmiany.powiadom();
}

void Wybor::step(Kierunek kierunek) {
  const std::vector<int>& doPrzegladu = kolory_.flagged();
  if (doPrzegladu.empty()) return;
  const int teraz = selection().value_or(0);
  if (kierunek == Kierunek::dalej) {
    // Both searches need `flagged` in ascending order. With {3, 7, 12} and piece 7 current,
    // forward gives 12 and back gives 3; from 12, forward wraps to 3.
    const auto nastepny = std::ranges::upper_bound(doPrzegladu, teraz);
    skoczDoStyku(nastepny == doPrzegladu.end() ? doPrzegladu.front() : *nastepny);
  } else {
    const auto miejsce = std::ranges::lower_bound(doPrzegladu, teraz);
    skoczDoStyku(miejsce == doPrzegladu.begin() ? doPrzegladu.back() : miejsce[-1]);
  }
}

void Wybor::stepKazde(Kierunek kierunek) {
  const int ile = montaz_.segments().size();
  const bool dalej = kierunek == Kierunek::dalej;
  // The joins between pieces run from 1 to `ile` - 1. With nothing selected, forward gives 1 and
  // back gives `ile` - 1.
  const int cel = selection().value_or(dalej ? 0 : ile) + (dalej ? 1 : -1);
  if (cel > 0 && cel < ile) skoczDoStyku(cel);
}

void Wybor::skoczDoStyku(int i) {
  const ListaFragmentow& segments = montaz_.segments();
  const double przed = i > 0 ? segments.dlugoscKlipu(i - 1) : 0;
  const double rozbieg = przed >= 2 ? 0.8 : przed / 2;  // the join is to be heard
  // The run-up is 0.8 s after a piece of 3 s and 0.5 s after one of 1 s. The playhead moves before
  // the hold begins, because `trzymaj` notes the piece under it; playing across the join then ends
  // the hold.
  glowica_.skocz(segments.startKlipu(i) - rozbieg);
  trzymaj(i, Strona::poczatek);
  widok_.pokazStyk();
  otoczenie_.log("skok do styku → klip {}, start {:.2f}", i, segments.startKlipu(i));
  otoczenie_.zmiany.powiadom();
}

void Wybor::wybierz(std::optional<int> i) {
  wybrany_ = i;
  if (i && trzymane_) trzymane_->indeks = *i;
}

void Wybor::wybierz(int i, Strona strona) {
  wybierz(i);
  strona_ = strona;
  if (trzymane_) trzymane_->strona = strona;
}

void Wybor::trzymaj(int i, Strona strona) {
  // The click and the side are set along with the hold, so that the same piece stays selected at
  // rest once `pusc` drops it.
  wybrany_ = i;
  strona_ = strona;
  trzymane_ = {i, glowica_.klipPod(), strona};
}

void Wybor::zaproponujWPoblizu() {
  const int przy = wybrany_.value_or(glowica_.klipPod().value_or(0));
  sugestia_ = sugestie_.wPoblizu(montaz_.segments(), przy);
  // The side held is the one that faces `przy`: for 5, a proposal of 4 is held at its end, one of
  // 6 at its beginning.
  if (sugestia_)
    trzymaj(sugestia_->indeks, sugestia_->indeks <= przy ? Strona::koniec : Strona::poczatek);
}

void Wybor::poPodziale(int lewy) {
  const Sugestie::PoPodziale wybor = sugestie_.poPodziale(montaz_.segments(), lewy);
  trzymaj(wybor.indeks, wybor.strona);
  sugestia_ = wybor.sugestia;
  otoczenie_.log("po podziale: {} → {}/{}", lewy, wybor.indeks, static_cast<int>(wybor.strona));
  otoczenie_.zmiany.powiadom();
}

void Wybor::dopasuj() {
  const int ile = montaz_.segments().size();
  wielo_.erase(wielo_.lower_bound(ile), wielo_.end());
  // An empty edit is dealt with before the limits below: `ile` - 1 would be -1, the same value as
  // `zabrany`.
  if (ile == 0) {
    wybrany_.reset();
    trzymane_.reset();
  }
  if (wybrany_ == zabrany) wybrany_.reset();  // the user goes on
  if (wybrany_) wybrany_ = std::min(*wybrany_, ile - 1);
  if (trzymane_)
    trzymane_ = {std::min(trzymane_->indeks, ile - 1), glowica_.klipPod(), trzymane_->strona};
}

void Wybor::zachowaj(const std::function<void()>& zmiana) {
  const ListaFragmentow przed = montaz_.segments();
  const std::vector<int> bylo = zaznaczone();
  const Strona strona = activeSide();
  zmiana();
  const ListaFragmentow& segments = montaz_.segments();
  const auto zostal = [&](int i, int j) {
    const Seg &stary = przed[i], &nowy = segments[j];
    if (stary.cisza || nowy.cisza)  // they are all alike: what stands before it tells which one
      return stary == nowy && (i > 0 && j > 0 ? przed[i - 1].r1 == segments[j - 1].r1 : i == j);
    // Sharing some source time is enough, touching isn't: 10–20 cut into 10–14 and 16–20 matches
    // both, but not a neighbour that starts at 20.
    return stary.r0 < nowy.r1 && nowy.r0 < stary.r1;
  };
  std::set<int> jest;
  for (const int i : bylo)
    for (int j = 0; j < segments.size(); ++j)
      if (zostal(i, j)) jest.insert(j);

  const bool trzymal = trzymane_.has_value();
  odznacz();
  if (glowica_.playing() && !trzymal) return;
  if (jest.empty()) {
    wybrany_ = zabrany;
    return;
  }
  const auto pod = glowica_.klipPod();
  const int teraz = pod && jest.contains(*pod) ? *pod : *jest.begin();
  wybrany_ = teraz;
  strona_ = strona;
  if (trzymal) trzymaj(teraz, strona);
  // One piece that came apart stays a single selection; only several pieces that leave several go
  // on as a set.
  if (bylo.size() > 1 && jest.size() > 1) wielo_ = std::move(jest);
}

bool Wybor::pusciZaGlowica() {
  // A hold that began with no piece at the playhead has nothing to be compared with, so playback
  // doesn't end it here.
  if (!glowica_.playing() || !trzymane_ || !trzymane_->podGlowica) return false;
  const auto teraz = glowica_.klipPod();
  if (!teraz || teraz == trzymane_->podGlowica) return false;
  trzymane_.reset();
  sugestia_.reset();
  // Cleared too, or the old piece would be selected again when playback stops.
  wybrany_.reset();
  return true;
}

}  // namespace muravel::interfejs
