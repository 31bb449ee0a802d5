#include "interface/model/historia.h"

namespace muravel::interfejs {

void Historia::zmien(StanMontazu nowy, Glowa glowa) {
  const auto material = glowica_.rawTime();
  snapshot();
  montaz_.ustaw(std::move(nowy));
  if (glowa == Glowa::na_materiale) glowica_.naMaterial(material);
  poZmianie();
}

void Historia::snapshot() {
  auto& cofania = stosy_.cofania;
  if (cofania.size() >= najwiecej) cofania.erase(cofania.begin());
  cofania.push_back(montaz_.stan());
  stosy_.ponowien.clear();
  wybor_.ustawWielo({});
  wybor_.zaproponuj({});
  edytowano_ = true;
}

void Historia::krok(StanMontazu nowy) {
  przesuwanie_ = true;
  montaz_.ustaw(std::move(nowy));
  otoczenie_.zmiany.powiadom();
}

void Historia::poZmianie() {
  przesuwanie_ = false;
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
  const auto material = glowica_.rawTime();
  montaz_.ustaw(std::move(stan));
  glowica_.naMaterial(material);
  poZmianie();
}

}  // namespace muravel::interfejs
