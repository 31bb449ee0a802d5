// What the tests of the edit have in common: each begins every case with the edit as it found it.
#pragma once
#include "interface/benche/migawka.h"

namespace muravel::interfejs {

class TestEdycji {
 public:
  TestEdycji(Stanowisko& s, std::string nazwa) : s(s), m(s.m), r(std::move(nazwa)), migawka_(s.m) {}

 protected:
  // False, after it has said so: the edit has too few pieces for this test.
  bool wystarczy(int fragmentow) {
    if (s.segments().size() >= fragmentow) return true;
    r.info("montaż ma {} fragmentów, bench potrzebuje co najmniej {}", s.segments().size(),
           fragmentow);
    return false;
  }
  void odNowa() { migawka_.przywrocMontaz(s); }

  // An edge dragged to a source time, as one edit.
  void przesun(int i, Strona strona, double czas) {
    m.historia.snapshot();
    m.granice.move(i, strona, czas);
    m.granice.zakonczPrzesuwanie();
  }
  double granica(int i, Strona strona) const { return m.granice.boundary(i, strona); }
  // Between a piece and the next one, in source seconds; negative when that begins earlier.
  double wyrwa(int i) const { return s.sekundy(s.segments()[i + 1].r0 - s.segments()[i].r1); }

  Stanowisko& s;
  ModelEdytora& m;
  Raport r;

 private:
  const Migawka migawka_;
};

inline bool blisko(double a, double b, double ile = 0.01) { return std::abs(a - b) < ile; }

}  // namespace muravel::interfejs
