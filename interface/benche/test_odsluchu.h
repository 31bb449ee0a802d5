// What the tests of playback have in common. They judge what happens, not how fast the machine is:
// times are measured where the sound runs.
#pragma once
#include "interface/benche/stanowisko.h"

namespace muravel::interfejs {

class TestOdsluchu {
 public:
  TestOdsluchu(Stanowisko& s, std::string nazwa) : s(s), m(s.m), r(std::move(nazwa)) {}

 protected:
  static constexpr double cierpliwosc = 60;  // seconds, for what a free machine does at once

  bool maMaterial() const {
    return m.nagranie.projekt().zrodlo.has_value() && !s.segments().empty();
  }
  QCoro::Task<bool> wczytany(double sekundy = 30) {
    if (co_await s.czekajNa([this] { return s.odtwarzanie.gotowe(); }, sekundy)) co_return true;
    r.sprawdz(false, "odtwarzacz wczytał {} w {:.0f} s", sekundy > 30 ? "plik" : "EDL", sekundy);
    r.koniec();
    co_return false;
  }
  void graj() { m.odtwarzacz().graj(); }
  void stop() { m.odtwarzacz().stop(); }
  bool gra() const { return m.glowica.playing(); }
  double glowica() const { return m.glowica.playhead(); }

  Stanowisko& s;
  ModelEdytora& m;
  Raport r;
};

}  // namespace muravel::interfejs
