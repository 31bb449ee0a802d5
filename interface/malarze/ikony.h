// Icons of one colour.
#pragma once
#include <QColor>
#include <QRectF>

class QPainter;

namespace muravel::interfejs {

enum class Ikona : char32_t {  // the character of the icon font
  alarm = 0xF026,
  chmura = 0xF15F,
  chmuraGotowa = 0xF160,
  chmuraWysyla = 0xF167,
  dymek = 0xF362,
  edytuj = 0xF3EB,
  film = 0xF230,
  folder = 0xF256,
  glosnik = 0xF57E,
  glosnikWyciszony = 0xF581,
  kamera = 0xF567,
  kameraWylaczona = 0xF568,
  klepsydra = 0xF51F,
  kopiuj = 0xF18F,
  korektor = 0xF128,
  kosz = 0xF1C0,
  kursor = 0xF1B4,
  lupa = 0xF349,
  minus = 0xF374,
  nastepny = 0xF4AD,
  notatka = 0xF39E,
  nowosci = 0xF2A1,
  nozyczki = 0xF190,
  odtwarzaj = 0xF40A,
  odNowa = 0xF459,
  oko = 0xF208,
  okoPrzekreslone = 0xF209,
  ostrze = 0xF0D5,
  paleta = 0xF3D8,
  pauza = 0xF3E4,
  plus = 0xF415,
  poprzedni = 0xF4AE,
  predkosc = 0xF4C5,
  ptaszek = 0xF12C,
  rozwin = 0xF54F,  // up and down
  stop = 0xF4DB,
  stosWarstw = 0xF328,
  strzalkaDol = 0xF140,
  strzalkaGora = 0xF143,
  strzalkaLewo = 0xF141,
  strzalkaPrawo = 0xF142,
  ustawienia = 0xF493,
  blyskawica = 0xF241,
  cofnij = 0xF54C,
  zakaz = 0xF0AD,
  zamknij = 0xF156,
  zerwane = 0xF338,
};

// In the middle of the field, `rozmiar` high and wide.
void malujIkone(QPainter& p, const QRectF& pole, Ikona ikona, double rozmiar, QColor kolor);

}  // namespace muravel::interfejs
