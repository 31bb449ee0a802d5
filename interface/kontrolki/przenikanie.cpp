#include "interface/kontrolki/przenikanie.h"

#include <QLayout>
#include <QPainter>

namespace muravel::interfejs {

QPixmap zdjecie(QWidget& widok) {
  const double skala = widok.devicePixelRatioF();
  QPixmap obraz(widok.size() * skala);
  obraz.setDevicePixelRatio(skala);
  obraz.fill(Qt::transparent);
  if (!obraz.isNull()) widok.render(&obraz, {}, {}, QWidget::DrawChildren);
  return obraz;
}

void Przenikanie::pokaz(QWidget* widok) {
  QWidget* const stary = std::exchange(widok_, widok);
  const bool plynnie = stary && isVisible();
  if (plynnie) stary_ = ruch_.trwa() ? nowy_ : zdjecie(*stary);
  widok_->setParent(this);
  if (stary) {
    stary->hide();
    stary->deleteLater();
  }
  ruch_.ustaw(plynnie ? 0 : 1);
  poloz();
  widok_->show();
  updateGeometry();
  if (!plynnie) return;
  nowy_ = zdjecie(*widok_);
  ruch_.idz(1, czas_, QEasingCurve::InOutCubic);
}

// While it fades in, the widget lives beside the window: only its picture is seen.
void Przenikanie::poloz() {
  if (widok_) widok_->setGeometry(QRect(QPoint(ruch_.wartosc() < 1 ? 2 * width() : 0, 0), size()));
}

void Przenikanie::klatka() {
  if (ruch_.wartosc() == 1) {
    stary_ = nowy_ = {};
    poloz();
  }
  update();
}

QSize Przenikanie::sizeHint() const { return widok_ ? widok_->sizeHint() : QSize(); }
QSize Przenikanie::minimumSizeHint() const { return widok_ ? widok_->minimumSizeHint() : QSize(); }

void Przenikanie::resizeEvent(QResizeEvent*) { ruch_.trwa() ? ruch_.ustaw(1) : poloz(); }

void Przenikanie::paintEvent(QPaintEvent*) {
  if (nowy_.isNull()) return;
  QPainter p(this);
  p.setOpacity(1 - ruch_.wartosc());
  p.drawPixmap(0, 0, stary_);
  p.setOpacity(ruch_.wartosc());
  const double skala = skala_ + (1 - skala_) * ruch_.wartosc();
  p.setRenderHint(QPainter::SmoothPixmapTransform, skala != 1);
  p.translate(width() * (1 - skala) / 2, height() * (1 - skala) / 2);
  p.scale(skala, skala);
  p.drawPixmap(0, 0, nowy_);
}

}  // namespace muravel::interfejs
