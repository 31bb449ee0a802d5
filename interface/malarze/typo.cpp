/*
 * Breaks text into rows and paints them. The constructor measures in the units of a font of whole
 * pixel size and multiplies the results by skala_, which maluj applies to the glyphs as it draws
 * them. Rows from zRownymiCyframi and from QTextLayout both have their baseline at y 0, so maluj
 * places them alike.
 */
#include "interface/malarze/typo.h"

#include <QFontMetricsF>
#include <QPainter>
#include <QRawFont>
#include <QTextLayout>
#include <algorithm>
#include <cmath>
#include <optional>

#include "interface/malarze/piksele.h"
#include "wspolne/liczby.h"

namespace muravel::interfejs {
namespace {

// A line whose digits all take the room of the widest. Nothing: the font lacks a character.
std::optional<QGlyphRun> zRownymiCyframi(const QString& tekst, const QFont& czcionka) {
  const QRawFont kroj = QRawFont::fromFont(czcionka);
  const auto znaki = kroj.glyphIndexesForString(tekst);
  // Positions go by index, so each character needs exactly one glyph; a surrogate pair breaks
  // this. Glyph 0 stands for a missing character. The caller then falls back on QTextLayout, which
  // can borrow from other fonts.
  if (znaki.size() != tekst.size() || znaki.contains(0)) return {};
  const auto cyfry = kroj.advancesForGlyphIndexes(kroj.glyphIndexesForString("0123456789"));
  double komorka = 0;
  for (const QPointF& cyfra : cyfry) komorka = std::max(komorka, cyfra.x());

  const auto szerokosci = kroj.advancesForGlyphIndexes(znaki);
  QList<QPointF> polozenia;
  double x = 0;
  for (qsizetype i = 0; i < znaki.size(); ++i) {
    const double komorkaZnaku = tekst[i].isDigit() ? komorka : szerokosci[i].x();
    // A digit 5 wide in a cell of 8 moves 1.5 to the right and sits in the middle.
    polozenia.append({x + (komorkaZnaku - szerokosci[i].x()) / 2, 0});
    x += komorkaZnaku;
  }
  QGlyphRun ciag;
  ciag.setRawFont(kroj);
  ciag.setGlyphIndexes(znaki);
  ciag.setPositions(polozenia);
  ciag.setBoundingRect({0, -kroj.ascent(), x, kroj.ascent() + kroj.descent()});
  return ciag;
}

}  // namespace

QFont StylTekstu::czcionka() const {
  QFont czcionka(maszynowe ? QStringList{"Consolas", "DejaVu Sans Mono"}
                           : QStringList{"Manrope", "DejaVu Sans"});
  // Rounded up, and Tekst scales the glyphs back down: 10.5 gives 11 pixels and a scale of 0.955.
  czcionka.setPixelSize(std::max(1, nasycona<int>(std::ceil(rozmiar))));
  czcionka.setWeight(QFont::Weight(waga));
  if (odstep != 0) czcionka.setLetterSpacing(QFont::AbsoluteSpacing, odstep);
  czcionka.setHintingPreference(QFont::PreferNoHinting);
  czcionka.setStyleStrategy(QFont::NoSubpixelAntialias);  // text lies on glass
  return czcionka;
}

namespace Typo {

// Sizes under 14 snap to two steps: 12 gives 13, and 9 gives 11.
StylTekstu num(double rozmiar, QColor kolor, int waga) {
  return {.rozmiar = rozmiar >= 14    ? rozmiar
                     : rozmiar >= 9.5 ? 13.0
                                      : 11.0,
          .waga = waga,
          .kolor = kolor,
          .rowneCyfry = true};
}

StylTekstu numDokladnie() { return num(11 - 2, Barwy::tekstCichy); }

StylTekstu code() {
  return {.rozmiar = 11, .kolor = Barwy::tekstCichy, .interlinia = 1.3, .maszynowe = true};
}

}  // namespace Typo

Tekst::Tekst(const QString& tekst, const StylTekstu& styl, Lamanie lamanie) : kolor(styl.kolor) {
  const QFont czcionka = styl.czcionka();
  const QFontMetricsF miary(czcionka);
  skala_ = styl.rozmiar / czcionka.pixelSize();
  wysokoscWiersza_ = styl.rozmiar * styl.interlinia;
  // The baseline divides the row in the font's proportions: a row of 13 with ascent 9 and descent
  // 3 has it at 9.75.
  linia_ = wysokoscWiersza_ * miary.ascent() / (miary.ascent() + miary.descent());
  const double miejsce = lamanie.szerokosc / skala_;

  const auto dodaj = [&](const QList<QGlyphRun>& znaki, double szerokosc) {
    wiersze_.push_back({znaki, szerokosc * skala_});
    rozmiar_.setWidth(std::max(rozmiar_.width(), szerokosc * skala_));
  };
  const auto uloz = [&](const QString& wiersz) {
    if (styl.rowneCyfry)
      if (const auto ciag = zRownymiCyframi(wiersz, czcionka))
        return dodaj({*ciag}, ciag->boundingRect().width());
    QTextLayout uklad(wiersz, czcionka);
    uklad.beginLayout();
    QTextLine linia = uklad.createLine();
    if (linia.isValid()) {
      // Wide enough that a row already broken below is not broken a second time.
      linia.setLineWidth(1e6);
      linia.setPosition({0, -linia.ascent()});
    }
    uklad.endLayout();
    dodaj(uklad.glyphRuns(), linia.isValid() ? linia.naturalTextWidth() : 0);
  };

  for (const QString& akapit : tekst.split('\n')) {
    QString reszta = akapit;
    do {
      // The last row allowed takes the whole rest of its paragraph and is elided instead of
      // wrapped; with wiersze 0 there is no last row.
      const bool ostatni = lamanie.wiersze > 0 && std::ssize(wiersze_) + 1 == lamanie.wiersze;
      qsizetype ile = reszta.size();
      // No line holds more, and measuring all that follows for each one would take for ever.
      const QString poczatek = reszta.left(static_cast<qsizetype>(miejsce) + 1);
      // Only the measured beginning may be taken, even when all of it fits.
      if (miejsce > 0 && !ostatni) ile = poczatek.size();
      if (miejsce > 0 && !ostatni && miary.horizontalAdvance(poczatek) > miejsce) {
        QTextLayout uklad(poczatek, czcionka);
        QTextOption opcje;
        opcje.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
        uklad.setTextOption(opcje);
        uklad.beginLayout();
        QTextLine linia = uklad.createLine();
        linia.setLineWidth(miejsce);
        // At least one character, or a width too small for a letter would loop for ever.
        ile = std::max(1, linia.textLength());
        uklad.endLayout();
      }
      QString wiersz = reszta.first(ile);
      // Spaces at a break would widen a row from zRownymiCyframi and shift it when centred. ile
      // still counts them, so the next row does not begin with them.
      if (ile < reszta.size())
        while (wiersz.endsWith(' ')) wiersz.chop(1);
      if (ostatni && miejsce > 0) {
        const QString caly = wiersz;
        wiersz = miary.elidedText(caly, Qt::ElideRight, miejsce);
        uciety_ = wiersz != caly;
      }
      uloz(wiersz);
      if (ostatni) break;
      reszta.remove(0, ile);
    } while (!reszta.isEmpty());
    if (lamanie.wiersze > 0 && std::ssize(wiersze_) >= lamanie.wiersze) break;
  }
  rozmiar_.setHeight(wysokoscWiersza_ * static_cast<double>(wiersze_.size()));
}

void Tekst::maluj(QPainter& p, const QRectF& pole, Qt::Alignment wyrownanie) const {
  double y = pole.top();
  if (wyrownanie & Qt::AlignVCenter) y += (pole.height() - rozmiar_.height()) / 2;
  if (wyrownanie & Qt::AlignBottom) y += pole.height() - rozmiar_.height();
  p.setPen(kolor);
  for (const Wiersz& wiersz : wiersze_) {
    double x = pole.left();
    if (wyrownanie & Qt::AlignHCenter) x += (pole.width() - wiersz.szerokosc) / 2;
    if (wyrownanie & Qt::AlignRight) x += pole.width() - wiersz.szerokosc;
    // Snapped before any scaling, as ostryY reads the painter's transform. y itself stays
    // unrounded, so errors do not add up from row to row.
    const QPointF poczatek(x, ostryY(p, y + linia_));
    if (skala_ == 1) {
      for (const QGlyphRun& ciag : wiersz.znaki) p.drawGlyphRun(poczatek, ciag);
    } else {
      p.save();
      p.translate(poczatek);
      p.scale(skala_, skala_);
      for (const QGlyphRun& ciag : wiersz.znaki) p.drawGlyphRun({}, ciag);
      p.restore();
    }
    y += wysokoscWiersza_;
  }
}

}  // namespace muravel::interfejs
