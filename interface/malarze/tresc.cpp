/*
 * Measures and paints a row of texts, icons, glyphs, key caps and gaps. szerokoscTresci and
 * malujTresc both start from ulozone, so the width one reports is the room the other needs. In a
 * narrower field malujTresc shortens or drops texts and leaves the rest at full width, apart from
 * a gap right before a dropped text.
 */
#include "interface/malarze/tresc.h"

#include <QPainter>
#include <algorithm>

#include "interface/malarze/szklo.h"

namespace muravel::interfejs {
namespace {

// Gathers lambdas into one visitor; std::visit compiles only if each kind of part in Czesc::co
// finds its case.
template <class... F>
struct Wybor : F... {
  using F::operator()...;
};

constexpr double najkrotszy = 30;  // px of a text that is cut short

const StylTekstu napisKlawisza = {.rozmiar = 11, .waga = 600, .kolor = Qt::white};

// czesc points into the caller's Tresc, which has to outlive it; tekst is filled only for texts.
struct Ulozona {
  const Czesc* czesc;
  Tekst tekst;
  double szerokosc;
};

// A part's own style replaces the button's text style as a whole, and its own colour wins over
// both.
StylTekstu stylCzesci(const Czesc& czesc, const StylTresci& styl) {
  StylTekstu wynik = czesc.styl.value_or(styl.tekst);
  if (czesc.kolor) wynik.kolor = *czesc.kolor;
  return wynik;
}

std::vector<Ulozona> ulozone(const Tresc& tresc, const StylTresci& styl) {
  std::vector<Ulozona> wynik;
  for (const Czesc& czesc : tresc) {
    Ulozona& u = wynik.emplace_back(Ulozona{&czesc, {}, 0});
    u.szerokosc =
        std::visit(Wybor{[&](const QString& tekst) {
                           u.tekst = Tekst(tekst, stylCzesci(czesc, styl), {.wiersze = 1});
                           return u.tekst.szerokosc();
                         },
                         [](const Klawisz& klawisz) { return szerokoscKlawisza(klawisz.nazwa); },
                         [](const Odstep& odstep) { return odstep.ile; },
                         [&](Glif) { return czesc.rozmiar.value_or(17); },
                         [&](Ikona) { return czesc.rozmiar.value_or(styl.ikony); }},
                   czesc.co);
  }
  return wynik;
}

double razem(const std::vector<Ulozona>& czesci) {
  double suma = 0;
  for (const Ulozona& u : czesci) suma += u.szerokosc;
  return suma;
}

}  // namespace

QString tekstTresci(const Tresc& tresc) {
  QStringList teksty;
  for (const Czesc& czesc : tresc)
    if (const auto* tekst = std::get_if<QString>(&czesc.co)) teksty << *tekst;
  return teksty.join(' ');
}

double szerokoscTresci(const Tresc& tresc, const StylTresci& styl) {
  return razem(ulozone(tresc, styl));
}

void malujTresc(QPainter& p, const QRectF& pole, const Tresc& tresc, const StylTresci& styl,
                Qt::Alignment wyrownanie) {
  std::vector<Ulozona> czesci = ulozone(tresc, styl);
  double szerokosc = razem(czesci);
  while (szerokosc - pole.width() > 0.5) {
    // Other parts count as -1, below even a dropped text at 0, so one of them comes up only when
    // there is no text at all.
    const auto najdluzszy = std::ranges::max_element(czesci, {}, [](const Ulozona& u) {
      return std::holds_alternative<QString>(u.czesc->co) ? u.szerokosc : -1;
    });
    const auto* const tekst = std::get_if<QString>(&najdluzszy->czesc->co);
    if (!tekst || najdluzszy->szerokosc <= 0) break;
    const double miejsce = najdluzszy->szerokosc - (szerokosc - pole.width());
    // With an icon of 16, a gap of 6 and a text of 50 in a field of 40, the text would keep 18: it
    // goes, the gap too, and 16 remain. In a field of 60 it is cut to 38.
    if (miejsce < najkrotszy && czesci.size() > 1) {  // two letters tell nothing: the icon does
      najdluzszy->tekst = {};
      najdluzszy->szerokosc = 0;
      if (najdluzszy != czesci.begin() && std::holds_alternative<Odstep>(najdluzszy[-1].czesc->co))
        najdluzszy[-1].szerokosc = 0;
      // Each such round empties one more text, so the loop comes to an end.
      szerokosc = razem(czesci);
      continue;
    }
    // At least 1, since Tekst takes a width of 0 or less as no limit.
    najdluzszy->tekst = Tekst(*tekst, stylCzesci(*najdluzszy->czesc, styl),
                              {.szerokosc = std::max(1.0, miejsce), .wiersze = 1});
    szerokosc = pole.width();
    najdluzszy->szerokosc = std::max(1.0, miejsce);
  }

  double x = pole.left();
  if (wyrownanie & Qt::AlignHCenter) x += (pole.width() - szerokosc) / 2;
  if (wyrownanie & Qt::AlignRight) x += pole.width() - szerokosc;
  for (const Ulozona& u : czesci) {
    const QRectF miejsce(x, pole.top(), u.szerokosc, pole.height());
    const QColor kolor = u.czesc->kolor.value_or(styl.kolorIkon);
    std::visit(Wybor{[&](const QString&) { u.tekst.maluj(p, miejsce); },
                     [&](const Klawisz& klawisz) { malujKlawisz(p, miejsce, klawisz.nazwa); },
                     [](const Odstep&) {},
                     [&](Glif glif) { malujGlif(p, miejsce, glif, u.szerokosc, kolor); },
                     [&](Ikona ikona) { malujIkone(p, miejsce, ikona, u.szerokosc, kolor); }},
               u.czesc->co);
    x += u.szerokosc;
  }
}

// A single letter gets a square cap of 20 unless it is wider; longer names get 6 on each side, so
// a text of 30 makes 42.
double szerokoscKlawisza(const QString& nazwa) {
  const double obok = nazwa.size() > 1 ? 2 * 6 : 0;
  return std::max(wysokoscKlawisza, Tekst(nazwa, napisKlawisza).szerokosc() + obok);
}

void malujKlawisz(QPainter& p, const QRectF& pole, const QString& nazwa) {
  const QRectF klawisz(pole.left(), pole.center().y() - wysokoscKlawisza / 2, pole.width(),
                       wysokoscKlawisza);
  malujPlyte(p, klawisz, 7, biel(0.2));
  Tekst(nazwa, napisKlawisza).maluj(p, klawisz, Qt::AlignCenter);
}

}  // namespace muravel::interfejs
