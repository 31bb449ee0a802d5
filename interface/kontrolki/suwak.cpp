/*
 * Turns mouse and keys into a value on a scale from 0 to maksimum and paints it as a slider. A
 * drag goes through ustawZ and a key through poKlawiszu, and both end in ustawWartosc, which
 * limits, rounds, shows and reports the value; pokazWartosc alone stays silent. zmiana hears of
 * each step and koniec of the end of a drag or a key press, so costly work can wait for koniec.
 * nacisk_ only drives the look of the thumb.
 */
#include "interface/kontrolki/suwak.h"

#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>

#include "interface/malarze/szklo.h"
#include "interface/podstawy/srodowisko.h"

namespace muravel::interfejs {

using namespace std::chrono_literals;

SuwakSzklany::SuwakSzklany(Opis opis)
    : opis_(std::move(opis)),
      nacisk_(srodowisko::galkaPodglad.wlaczona() ? 1 : 0, [this] { update(); }) {
  aktywna(opis_.zmiana != nullptr);
  setAccessibleName(opis_.nazwa);
}

void SuwakSzklany::ustawKolor(QColor kolor) {
  if (std::exchange(opis_.kolor, kolor) != kolor) update();
}

void SuwakSzklany::pokazWartosc(double wartosc) {
  if (std::exchange(opis_.wartosc, wartosc) != wartosc) update();
}

std::optional<Kontrolka::Zakres> SuwakSzklany::zakres() const {
  return Zakres{opis_.wartosc, 0, opis_.maksimum,
                opis_.krok > 0 ? opis_.krok : opis_.maksimum / 100};
}

void SuwakSzklany::ustawWartosc(double wartosc) {
  // std::clamp needs an upper bound that isn't below the lower one, hence the inner max for a
  // negative maksimum.
  wartosc = std::clamp(wartosc, 0.0, std::max(0.0, opis_.maksimum));
  // With krok 0.25, 0.6 becomes 0.5.
  if (opis_.krok > 0) wartosc = std::round(wartosc / opis_.krok) * opis_.krok;
  pokazWartosc(wartosc);
  zawolaj(opis_.zmiana, wartosc);
}

void SuwakSzklany::ustawZ(double x) {
  // The thumb's centre travels the width less one thumb: at 114 wide with a thumb of 14, x = 57
  // gives half. The 1.0 keeps a very narrow slider from dividing by zero.
  const double droga = std::max(1.0, width() - opis_.galka);
  ustawWartosc(std::clamp((x - opis_.galka / 2) / droga, 0.0, 1.0) * opis_.maksimum);
}

void SuwakSzklany::mousePressEvent(QMouseEvent* zdarzenie) {
  if (zdarzenie->button() != Qt::LeftButton) return;
  trzymany_ = true;
  nacisk_.idz(1, 280ms, QEasingCurve::OutBack);
  ustawZ(zdarzenie->position().x());
}

void SuwakSzklany::mouseMoveEvent(QMouseEvent* zdarzenie) {
  if (trzymany_) ustawZ(zdarzenie->position().x());
}

void SuwakSzklany::mouseReleaseEvent(QMouseEvent* zdarzenie) {
  // Only a release that ends a drag reports koniec.
  if (zdarzenie->button() != Qt::LeftButton || !std::exchange(trzymany_, false)) return;
  nacisk_.idz(0, 280ms, QEasingCurve::OutCubic);
  zawolaj(opis_.koniec);
}

// The result may lie outside the range; ustawWartosc brings it back.
std::optional<double> SuwakSzklany::poKlawiszu(int klawisz) const {
  const Zakres z = *zakres();
  switch (klawisz) {
    case Qt::Key_Left:
    case Qt::Key_Down:
      return z.wartosc - z.krok;
    case Qt::Key_Right:
    case Qt::Key_Up:
      return z.wartosc + z.krok;
    case Qt::Key_PageDown:
      return z.wartosc - 10 * z.krok;
    case Qt::Key_PageUp:
      return z.wartosc + 10 * z.krok;
    case Qt::Key_Home:
      return z.od;
    case Qt::Key_End:
      return z.dokad;
    default:
      return {};
  }
}

void SuwakSzklany::keyPressEvent(QKeyEvent* zdarzenie) {
  const std::optional<double> cel = poKlawiszu(zdarzenie->key());
  if (!cel) return QWidget::keyPressEvent(zdarzenie);
  ustawWartosc(*cel);
  zawolaj(opis_.koniec);
}

void SuwakSzklany::paintEvent(QPaintEvent*) {
  QPainter p(this);
  if (!isEnabled()) p.setOpacity(0.45);
  MalarzSuwaka{.ulamek = opis_.maksimum > 0 ? opis_.wartosc / opis_.maksimum : 0,
               .kolor = opis_.kolor,
               .nacisk = nacisk_.wartosc(),
               .galka = opis_.galka,
               .tor = opis_.tor}
      .maluj(p, size());
  if (widacFokus()) malujFokus(p, rect(), pastylka);
}

}  // namespace muravel::interfejs
