#include "interface/benche/migawka.h"

namespace muravel::interfejs {

Migawka::Migawka(const ModelEdytora& m)
    : montaz_(m.montaz.stan()),
      stosy_(m.historia.stosy()),
      liczniki_(m.historia.liczniki),
      widok_(m.widok.polozenie()),
      szerokosc_(m.widok.szerokoscWidoku()),
      glowica_(m.glowica.playhead()),
      wybrany_(m.wybor.wybrany()),
      strona_(m.wybor.activeSide()) {}

// By way of an ordinary edit: the player, the saving and the views hear of it.
void Migawka::przywrocMontaz(Stanowisko& s) const {
  s.edytor.os().przerwijGest();
  if (s.m.historia.przesuwanie()) s.m.granice.zakonczPrzesuwanie();
  StanMontazu stan = montaz_;
  stan.kamery = s.m.montaz.stan().kamery;
  s.m.historia.zmien(std::move(stan));
}

void Migawka::przywroc(Stanowisko& s) const {
  przywrocMontaz(s);
  s.m.historia.ustawStosy(stosy_);
  s.m.historia.liczniki = liczniki_;
  s.m.widok.ustawSzerokosc(szerokosc_);
  s.m.widok.ustaw(widok_);
  s.glowicaNa(glowica_);  // nothing stays selected
  if (wybrany_)
    s.m.wybor.wybierz(*wybrany_, strona_);
  else
    s.m.wybor.ustawStrone(strona_);
  s.m.zmiany().powiadom();
}

}  // namespace muravel::interfejs
