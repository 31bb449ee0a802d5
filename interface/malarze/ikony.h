// Icons: strokes with round ends on a square of 24 units, in one colour.
#pragma once
#include <QColor>
#include <QRectF>

class QPainter;

namespace muravel::interfejs {

enum class Ikona {
  blyskawica,
  chmuraGotowa,
  chmuraWysyla,
  cofnij,
  dymek,  // a speech bubble with an exclamation mark
  folder,
  glosnikWyciszony,
  kamera,
  klepsydra,
  korektor,  // sound
  kosz,
  kursor,
  lupa,
  minus,
  nastepny,
  notatka,  // lines of text
  nowosci,
  nozyczki,
  odNowa,
  odtwarzaj,
  oko,
  okoPrzekreslone,
  ostrze,
  ostrzezenie,
  paleta,
  pauza,
  plus,
  pobierz,
  poprzedni,
  predkosc,
  ptaszek,
  rozwin,  // up and down
  serce,
  stop,
  stosWarstw,
  strzalkaDol,
  strzalkaGora,
  strzalkaLewo,
  strzalkaPrawo,
  ustawienia,
  wezel,  // one thing connected with several
  zakaz,
  zamknij,
  zerwane,  // a broken link
};

// In the middle of the field, `rozmiar` high and wide.
void malujIkone(QPainter& p, const QRectF& pole, Ikona ikona, double rozmiar, QColor kolor);

struct MalarzIkony {
  Ikona ikona;
  double rozmiar;
  QColor kolor;

  void maluj(QPainter& p, QSizeF pole) const { malujIkone(p, {{}, pole}, ikona, rozmiar, kolor); }
  bool operator==(const MalarzIkony&) const = default;
};

}  // namespace muravel::interfejs
