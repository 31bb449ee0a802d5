// Type: the styles, and text that is shaped once and drawn often.
#pragma once
#include <QFont>
#include <QGlyphRun>
#include <QPointF>
#include <QRectF>
#include <QString>
#include <cmath>
#include <vector>

#include "interface/malarze/barwy.h"

class QPainter;

namespace muravel::interfejs {

// Whole pixels that hold so much.
inline int doGory(double ile) { return static_cast<int>(std::ceil(ile - 1e-6)); }
inline QSize doGory(QSizeF ile) { return {doGory(ile.width()), doGory(ile.height())}; }

struct StylTekstu {
  double rozmiar = 13;  // pixels
  int waga = 400;
  QColor kolor = Barwy::tekst;
  double interlinia = 1.25;  // height of a line, in sizes
  bool rowneCyfry = false;   // every digit is as wide as the widest
  bool maszynowe = false;    // fixed width
  double odstep = 0;         // pixels more after each letter

  QFont czcionka() const;
  bool operator==(const StylTekstu&) const = default;
};

namespace Typo {
inline StylTekstu small(QColor kolor = Barwy::tekst) { return {13, 400, kolor}; }
inline StylTekstu body(QColor kolor = Barwy::tekst) { return {13, 400, kolor}; }
inline StylTekstu control(QColor kolor = Barwy::tekst) { return {13, 500, kolor}; }
inline StylTekstu strong(QColor kolor = Barwy::tekst) { return {13, 600, kolor}; }
inline StylTekstu title(QColor kolor = Barwy::tekst) { return {15, 600, kolor}; }
inline StylTekstu naglowek(QColor kolor = Barwy::tekst) { return {28, 700, kolor}; }
inline StylTekstu wordmark() { return {15, 700}; }
inline StylTekstu murv(double rozmiar, QColor kolor = Barwy::tekst, int waga = 400) {
  return {rozmiar, waga, kolor};
}
// Numbers that change without dancing. Sizes below 14 snap to 13 or 11.
StylTekstu num(double rozmiar, QColor kolor = Barwy::tekst, int waga = 500);
StylTekstu numDokladnie();
StylTekstu code();
}  // namespace Typo

// Text in one style, shaped. Lines end where the text says, and at `szerokosc`.
class Tekst {
 public:
  struct Lamanie {
    double szerokosc = 0;  // 0: as wide as it is
    int wiersze = 0;       // 0: as many as it takes; the last one ends with an ellipsis if need be
  };

  Tekst() = default;
  Tekst(const QString& tekst, const StylTekstu& styl) : Tekst(tekst, styl, {}) {}
  Tekst(const QString& tekst, const StylTekstu& styl, Lamanie lamanie);

  QSizeF rozmiar() const { return rozmiar_; }
  double szerokosc() const { return rozmiar_.width(); }
  bool uciety() const { return uciety_; }

  void maluj(QPainter& p, const QRectF& pole,
             Qt::Alignment wyrownanie = Qt::AlignLeft | Qt::AlignVCenter) const;

  QColor kolor = Barwy::tekst;

 private:
  struct Wiersz {
    QList<QGlyphRun> znaki;
    double szerokosc = 0;
  };

  std::vector<Wiersz> wiersze_;
  QSizeF rozmiar_;
  double skala_ = 1;  // fonts come in whole pixels
  double wysokoscWiersza_ = 0;
  double linia_ = 0;  // the baseline, from the top of a line
  bool uciety_ = false;
};

}  // namespace muravel::interfejs
