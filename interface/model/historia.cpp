/*
 * Undo and redo work on two stacks of whole edit states. An edit copies the present state to the
 * undo stack with `snapshot`, sets the new one and closes the step with `zakonczKrok`, which drops
 * the copy if nothing changed and otherwise empties the redo stack. A gesture does the same with
 * many `krok` calls in between. Single edits, undo, redo and foreign states go through `podmien`,
 * and `poZmianie` then brings playhead, view, selection and player into line.
 */
#include "interface/model/historia.h"

namespace muravel::interfejs {

void Historia::zmien(StanMontazu nowy, Glowa glowa) {
  // Has to come first: it also reads `material_`, the source time that the playhead is put back
  // on.
  snapshot();
  podmien(std::move(nowy), glowa == Glowa::na_materiale ? material_ : std::nullopt);
}

void Historia::podmien(StanMontazu stan, std::optional<double> material) {
  const bool widac = widok_.widacGlowice();  // else somebody looks at another place
  montaz_.ustaw(std::move(stan));
  if (glowica_.naMaterial(material) && widac) widok_.dociagnijWidokDoGlowicy();
  poZmianie();
}

void Historia::zmienKamery(PlanUjec nowe) {
  StanMontazu nowy = montaz_.stan();
  if (nowy.kamery == nowe) return;
  if (!nowy.kamery) {  // undo must bring back that there was none
    nowy.kamery.emplace();
    montaz_.ustaw(nowy);
  }
  // `snapshot` closes an open gesture as a step of its own, so a new step is opened afterwards for
  // the moves still to come.
  const bool wGescie = otwarty_;
  snapshot();
  nowy.kamery = std::move(nowe);
  montaz_.ustaw(std::move(nowy));
  zakonczKrok();
  if (wGescie) snapshot();  // it goes on
  otoczenie_.odtwarzacz.przeplanuj();
  otoczenie_.doZapisu.powiadom();
  otoczenie_.zmiany.powiadom();
}

void Historia::przyjmij(StanMontazu cudzy) {
  const bool edytowano = stosy_.edytowano;
  // What the user has undone can't be redone from here: further undoing leads there.
  const std::vector<StanMontazu> cofniete = std::exchange(stosy_.ponowien, {});
  // With A to undo, B present, and C then D to redo, the stack ends as A, C, D, B: undoing gives
  // B, D, C, A.
  stosy_.cofania.insert(stosy_.cofania.end(), cofniete.rbegin(), cofniete.rend());
  const auto podmienia = [&] {
    snapshot();
    stosy_.edytowano = false;  // what is suggested after an edit, the delete key takes
    podmien(std::move(cudzy), material_);
  };
  widok_.zachowaj([&] { wybor_.zachowaj(podmienia); });
  stosy_.edytowano = edytowano;
}

void Historia::snapshot() {
  zakonczKrok();
  auto& cofania = stosy_.cofania;
  if (cofania.size() >= najwiecej) cofania.erase(cofania.begin());
  cofania.push_back(montaz_.stan());
  otwarty_ = true;
  wybor_.ustawWielo({});
  wybor_.zaproponuj({});
  stosy_.edytowano = true;
  material_ = glowica_.rawTime();
}

void Historia::krok(StanMontazu nowy) {
  if (!otwarty_) return;
  przesuwanie_ = true;
  montaz_.ustaw(std::move(nowy));
  if (!glowica_.playing()) glowica_.naMaterial(material_);
  otoczenie_.zmiany.powiadom();
}

void Historia::zakonczKrok() {
  if (!std::exchange(otwarty_, false)) return;
  const bool przesuwano = std::exchange(przesuwanie_, false);
  const StanMontazu& przed = stosy_.cofania.back();
  if (przed == montaz_.stan()) {  // a drag that ended where it began
    stosy_.cofania.pop_back();
    return;
  }
  stosy_.ponowien.clear();
  // What plays during a drag is the edit as it was before.
  if (przesuwano && glowica_.playing())
    glowica_.naMaterial(przed.segments.rawTime(glowica_.playhead()));
}

void Historia::odwolaj() {
  if (!otwarty_) return;
  // A copy, since `zakonczKrok` compares the top of the stack with the restored state, finds them
  // equal and drops it; the redo stack survives.
  podmien(StanMontazu(stosy_.cofania.back()), glowica_.playing() ? std::nullopt : material_);
}

void Historia::poZmianie() {
  zakonczKrok();
  montaz_.odswiez();
  glowica_.ustaw(glowica_.playhead());
  widok_.clampScroll();
  wybor_.dopasuj();
  if (stosy_.edytowano) wybor_.zaproponujWPoblizu();
  otoczenie_.odtwarzacz.przeplanuj();
  otoczenie_.doZapisu.powiadom();
  otoczenie_.zmiany.powiadom();
}

void Historia::jednymKrokiem(const std::function<void()>& edycje) {
  const StanMontazu przed = montaz_.stan();
  // The edits fill the real stacks and could push old states out there; this copy loses at most
  // one, for the single step that replaces theirs.
  Stosy stosy = stosy_;
  edycje();
  if (przed == montaz_.stan()) return;
  if (stosy.cofania.size() >= najwiecej) stosy.cofania.erase(stosy.cofania.begin());
  stosy.cofania.push_back(przed);
  stosy_ = {.cofania = std::move(stosy.cofania), .edytowano = true};
}

void Historia::undo() {
  zakonczKrok();
  if (!mozeCofnac()) return;
  ++liczniki.cofniecia;
  stosy_.ponowien.push_back(montaz_.stan());
  StanMontazu stan = std::move(stosy_.cofania.back());
  stosy_.cofania.pop_back();
  przywroc(std::move(stan));
}

void Historia::redo() {
  zakonczKrok();
  if (!mozePonowic()) return;
  stosy_.cofania.push_back(montaz_.stan());
  StanMontazu stan = std::move(stosy_.ponowien.back());
  stosy_.ponowien.pop_back();
  przywroc(std::move(stan));
}

void Historia::przywroc(StanMontazu stan) {
  wybor_.pusc();
  wybor_.zaproponuj({});
  // A state from before there was a camera plan takes the present one, which is why `zmienKamery`
  // puts in an empty plan before its snapshot.
  if (!stan.kamery) stan.kamery = montaz_.stan().kamery;
  podmien(std::move(stan), glowica_.rawTime());
}

}  // namespace muravel::interfejs
