#include "interface/model/historia.h"

namespace muravel::interfejs {

void Historia::zmien(StanMontazu nowy, Glowa glowa) {
  snapshot();
  podmien(std::move(nowy), glowa == Glowa::na_materiale ? material_ : std::nullopt);
}

void Historia::podmien(StanMontazu stan, std::optional<double> material) {
  montaz_.ustaw(std::move(stan));
  if (glowica_.naMaterial(material)) widok_.dociagnijWidokDoGlowicy();
  poZmianie();
}

void Historia::zmienKamery(PlanUjec nowe) {
  snapshot();
  StanMontazu nowy = montaz_.stan();
  nowy.kamery = std::move(nowe);
  montaz_.ustaw(std::move(nowy));
  otoczenie_.odtwarzacz.przeplanuj();
  otoczenie_.doZapisu.powiadom();
  otoczenie_.zmiany.powiadom();
}

void Historia::snapshot() {
  auto& cofania = stosy_.cofania;
  if (cofania.size() >= najwiecej) cofania.erase(cofania.begin());
  cofania.push_back(montaz_.stan());
  stosy_.ponowien.clear();
  wybor_.ustawWielo({});
  wybor_.zaproponuj({});
  edytowano_ = true;
  material_ = glowica_.rawTime();
}

void Historia::krok(StanMontazu nowy) {
  przesuwanie_ = true;
  montaz_.ustaw(std::move(nowy));
  if (!glowica_.playing()) glowica_.naMaterial(material_);
  otoczenie_.zmiany.powiadom();
}

void Historia::poZmianie() {
  przesuwanie_ = false;
  // A drag that ended where it began.
  if (mozeCofnac() && stosy_.cofania.back() == montaz_.stan()) stosy_.cofania.pop_back();
  montaz_.odswiez();
  glowica_.ustaw(glowica_.playhead());
  wybor_.dopasuj();
  if (edytowano_) wybor_.zaproponujWPoblizu();
  otoczenie_.odtwarzacz.przeplanuj();
  otoczenie_.doZapisu.powiadom();
  otoczenie_.zmiany.powiadom();
}

void Historia::undo() {
  if (!mozeCofnac()) return;
  ++liczniki.cofniecia;
  stosy_.ponowien.push_back(montaz_.stan());
  StanMontazu stan = std::move(stosy_.cofania.back());
  stosy_.cofania.pop_back();
  przywroc(std::move(stan));
}

void Historia::redo() {
  if (!mozePonowic()) return;
  stosy_.cofania.push_back(montaz_.stan());
  StanMontazu stan = std::move(stosy_.ponowien.back());
  stosy_.ponowien.pop_back();
  przywroc(std::move(stan));
}

void Historia::przywroc(StanMontazu stan) {
  wybor_.pusc();
  wybor_.zaproponuj({});
  if (!stan.kamery) stan.kamery = montaz_.stan().kamery;
  podmien(std::move(stan), glowica_.rawTime());
}

}  // namespace muravel::interfejs
