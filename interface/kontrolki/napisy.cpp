/*
 * Draws and measures small texts: labels, links, key caps and the product name beside its version.
 * A label holds its text shaped twice, once unbroken for measuring and once fitted to the present
 * width for painting. A change of text or layout goes through ustaw, which remakes the unbroken
 * shape first, because the fitted one is often just a copy of it. Links are shaped once in the
 * constructor and keep a fixed size.
 */
#include "interface/kontrolki/napisy.h"

#include <QDesktopServices>
#include <QPainter>
#include <cmath>

#include "interface/kontrolki/uklad.h"
#include "interface/malarze/piksele.h"
#include "interface/malarze/szklo.h"
#include "wspolne/wersja.h"

namespace muravel::interfejs {

Napis::Napis(Opis opis) { ustaw(std::move(opis)); }

void Napis::ustaw(Opis opis) {
  // Done before the comparison below, so setting the same text with its line break again counts as
  // no change.
  if (opis.wiersze == 1) opis.tekst.replace('\n', ' ');
  // The tooltip is left out of the comparison: a new one is set below without shaping the text
  // again.
  const auto wyglad = [](const Opis& o) {
    return std::tie(o.tekst, o.styl, o.wyrownanie, o.wiersze);
  };
  const bool inny = wyglad(opis) != wyglad(opis_);
  opis_ = std::move(opis);
  setToolTip(opis_.dymek);
  if (!inny) return;
  setAccessibleName(opis_.tekst);
  caly_ = Tekst(opis_.tekst, opis_.styl, {.wiersze = opis_.wiersze});
  tekst_ = {};
  QSizePolicy zasady = sizePolicy();
  zasady.setHeightForWidth(opis_.wiersze != 1);
  setSizePolicy(zasady);
  // New text does not by itself resize the widget, so Qt would send no event and the old shape
  // would stay. The handler ignores its argument, hence the null.
  resizeEvent(nullptr);
  updateGeometry();
  update();
}

void Napis::ustawTekst(const QString& tekst) {
  if (tekst == opis_.tekst) return;
  Opis nowy = opis_;
  nowy.tekst = tekst;
  ustaw(std::move(nowy));
}

void Napis::ustawKolor(QColor kolor) {
  if (kolor == opis_.styl.kolor) return;
  // Colour does not alter the shape. All three copies take it, since the next resize builds tekst_
  // from one of the other two.
  opis_.styl.kolor = caly_.kolor = tekst_.kolor = kolor;
  update();
}

void Napis::resizeEvent(QResizeEvent*) {
  // One line that has room needs no second shaping.
  const bool miesciSie = caly_.szerokosc() <= width() + 0.5;
  // The half pixel forgives rounding: a text 100.4 wide still counts as fitting in 100.
  tekst_ = miesciSie ? caly_
                     : Tekst(opis_.tekst, opis_.styl,
                             {.szerokosc = double(width()), .wiersze = opis_.wiersze});
}

QSize Napis::sizeHint() const { return doGory(caly_.rozmiar()); }

QSize Napis::minimumSizeHint() const {
  return {std::min(sizeHint().width(), opis_.wiersze == 1 ? 24 : 60),
          doGory(opis_.styl.rozmiar * opis_.styl.interlinia)};
}

int Napis::heightForWidth(int szerokosc) const {
  // The same test as in resizeEvent, so that the height promised to the layout belongs to the
  // shape that gets painted.
  if (caly_.szerokosc() <= szerokosc + 0.5) return sizeHint().height();
  return doGory(
      Tekst(opis_.tekst, opis_.styl, {.szerokosc = double(szerokosc), .wiersze = opis_.wiersze})
          .rozmiar()
          .height());
}

void Napis::paintEvent(QPaintEvent*) {
  QPainter p(this);
  tekst_.maluj(p, rect(), opis_.wyrownanie);
}

Napis* naglowekSekcji(const QString& tekst) { return new Napis(tekst, Typo::strong()); }

Odnosnik::Odnosnik(Opis opis) : opis_(std::move(opis)), tekst_(opis_.tekst, opis_.styl) {
  if (opis_.zewnetrzny) {
    StylTekstu styl = opis_.styl;
    styl.rozmiar -= 2;
    styl.kolor = Barwy::tekstCichy;
    strzalka_ = Tekst("  ↗", styl);
  }
  aktywna(opis_.klik != nullptr);
  setAccessibleName(opis_.tekst);
  setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
}

QSize Odnosnik::sizeHint() const {
  return doGory({tekst_.szerokosc() + strzalka_.szerokosc(), tekst_.rozmiar().height()});
}

void Odnosnik::paintEvent(QPaintEvent*) {
  QPainter p(this);
  const QRectF pole(rect());
  tekst_.maluj(p, pole);
  strzalka_.maluj(p, pole.adjusted(tekst_.szerokosc(), 0, 0, 0));
  const bool nad = podKursorem() && isEnabled();
  if (!nad && !widacFokus()) return;
  // Focus wins over the pointer: two thick in full colour instead of one at 0.6. The line runs
  // under the text only and stops before the arrow.
  const double grubosc = ostraGrubosc(p, widacFokus() ? 2 : 1), y = ostryY(p, pole.height() * 0.88);
  p.fillRect(QRectF(0, y, tekst_.szerokosc(), grubosc),
             widacFokus() ? Barwy::tekst : kryjaca(Barwy::tekst, 0.6));
}

Odnosnik* odnosnikDo(const QString& tekst, const QUrl& adres) {
  return new Odnosnik(
      {.tekst = tekst, .klik = [adres] { QDesktopServices::openUrl(adres); }, .zewnetrzny = true});
}

Kbd::Kbd(const QString& nazwa) : nazwa_(nazwa) {
  setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
  setAccessibleName(nazwa);
}

QSize Kbd::sizeHint() const {
  return {doGory(szerokoscKlawisza(nazwa_)), doGory(wysokoscKlawisza)};
}

void Kbd::paintEvent(QPaintEvent*) {
  QPainter p(this);
  malujKlawisz(p, rect(), nazwa_);
}

QWidget* wordmark() {
  auto* znak = new QWidget;
  auto* rzad = uklad<QHBoxLayout>(znak, 8);
  // Smaller type of the same line height in the middle would stand a pixel higher.
  auto* nazwa = new Napis("Muravel", Typo::wordmark());
  // The length is passed along, so the version text need not end with a zero byte.
  auto* wersja = new Napis(QString::fromUtf8(wersja_programu.data(), std::ssize(wersja_programu)),
                           Typo::small(Barwy::tekstCichy));
  wersja->setContentsMargins(0, 1, 0, 0);
  rzad->addWidget(nazwa);
  rzad->addWidget(wersja);
  return znak;
}

}  // namespace muravel::interfejs
