/*
 * Swaps one child widget for another by cross-fading pictures of them. pokaz photographs the old
 * widget, parks the new one out of sight beside the visible area and runs ruch_ from 0 to 1;
 * paintEvent draws both pictures at that value, and klatka drops them and brings the real widget
 * in at 1. The same value blends the heights in sizeHint, so that a layout around it can follow. A
 * non-null nowy_ means that there is a transition to paint.
 */
#include "interface/kontrolki/przenikanie.h"

#include <QLayout>
#include <QPainter>
#include <QResizeEvent>

#include "interface/kontrolki/zapamietane.h"

namespace muravel::interfejs {

namespace {

// Tab reaches what has come late where it stands, not after everything else.
void ustawKolejnosc(QWidget& po, QWidget& drzewo) {
  // The focus chain is a ring, so the walk ends where it began. The widgets are collected first,
  // since setTabOrder would change the ring during the walk.
  std::vector<QWidget*> widoki{&po};
  QWidget* widok = &drzewo;
  do {
    if (widok == &drzewo || drzewo.isAncestorOf(widok)) widoki.push_back(widok);
    widok = widok->nextInFocusChain();
  } while (widok != &drzewo);
  for (std::size_t i = 1; i < widoki.size(); ++i) {
    // Qt moves only what takes the focus, but some of them will take it later.
    QWidget &pierwszy = *widoki[i - 1], &drugi = *widoki[i];
    const auto zasadaPierwszego = pierwszy.focusPolicy(), zasadaDrugiego = drugi.focusPolicy();
    pierwszy.setFocusPolicy(Qt::TabFocus);
    drugi.setFocusPolicy(Qt::TabFocus);
    QWidget::setTabOrder(&pierwszy, &drugi);
    pierwszy.setFocusPolicy(zasadaPierwszego);
    drugi.setFocusPolicy(zasadaDrugiego);
  }
}

}  // namespace

QPixmap zdjecie(QWidget& widok) {
  QPixmap obraz = pustyObraz(widok, widok.size());
  if (!obraz.isNull()) widok.render(&obraz, {}, {}, QWidget::DrawChildren);
  return obraz;
}

Przenikanie::Przenikanie(std::chrono::milliseconds czas, double skala, QWidget* rodzic,
                         Wysokosc wysokosc)
    : QWidget(rodzic), czas_(czas), wysokosc_(wysokosc), skala_(skala) {
  if (wysokosc_ == Wysokosc::tresci) setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
}

void Przenikanie::pokaz(QWidget* widok) {
  QWidget* const stary = std::exchange(widok_, widok);
  const bool plynnie = stary && isVisible();
  // In the middle of a fade the old widget still stands out of sight, so its picture from that
  // fade serves again.
  if (plynnie) stary_ = ruch_.trwa() ? nowy_ : zdjecie(*stary);
  widok_->setParent(this);
  ustawKolejnosc(*this, *widok_);
  ruch_.ustaw(plynnie ? 0 : 1);
  poloz();
  widok_->show();
  if (stary) {
    // Left to itself, the keyboard would go to the next control anywhere in the window.
    const QWidget* const fokus = window()->focusWidget();
    if (!fokus || fokus->focusPolicy() == Qt::NoFocus || stary->isAncestorOf(fokus))
      widok_->setFocus(Qt::TabFocusReason);
    stary->hide();
    // Deleted later, as the call may come from one of its own handlers.
    stary->deleteLater();
  }
  updateGeometry();
  if (!plynnie) return;
  nowy_ = zdjecie(*widok_);
  ruch_.idz(1, czas_, QEasingCurve::InOutCubic);
}

int Przenikanie::wysokoscWidoku() const {
  return wysokosc_ == Wysokosc::tresci ? widok_->sizeHint().height() : height();
}

// While it fades in, the widget lives beside the window: only its picture is seen.
void Przenikanie::poloz() {
  // At a width of 400 it waits at x = 800, with its real size, so it can be laid out, photographed
  // and focused there.
  if (widok_)
    widok_->setGeometry(ruch_.wartosc() < 1 ? 2 * width() : 0, 0, width(), wysokoscWidoku());
}

void Przenikanie::klatka() {
  if (ruch_.wartosc() == 1) {
    stary_ = nowy_ = {};
    poloz();
  }
  if (wysokosc_ == Wysokosc::tresci) updateGeometry();
  update();
}

QSize Przenikanie::sizeHint() const {
  if (!widok_) return {};
  QSize rozmiar = widok_->sizeHint();
  if (!stary_.isNull()) {
    const double stara = stary_.deviceIndependentSize().height();
    // From 200 to 300 high, a value of 0.25 gives 225.
    rozmiar.setHeight(qRound(stara + (rozmiar.height() - stara) * ruch_.wartosc()));
  }
  return rozmiar;
}

QSize Przenikanie::minimumSizeHint() const {
  return widok_ ? QSize(widok_->minimumSizeHint().width(), sizeHint().height()) : QSize();
}

void Przenikanie::resizeEvent(QResizeEvent* zdarzenie) {
  const bool innaSzerokosc = zdarzenie->oldSize().width() != width();
  // With Wysokosc::tresci the fade itself changes the height, so only a new width ends it.
  if (ruch_.trwa() && (wysokosc_ == Wysokosc::miejsca || innaSzerokosc))
    ruch_.ustaw(1);  // the pictures don't fit any more
  else
    poloz();
}

void Przenikanie::paintEvent(QPaintEvent*) {
  if (nowy_.isNull()) return;
  QPainter p(this);
  p.setRenderHint(QPainter::SmoothPixmapTransform, skala_ != 1);
  const auto posrodku = [&](const QPixmap& obraz, double krycie, double skala) {
    const QSizeF rozmiar = obraz.deviceIndependentSize() * skala;
    p.setOpacity(krycie);
    p.drawPixmap(
        QRectF({(width() - rozmiar.width()) / 2, (height() - rozmiar.height()) / 2}, rozmiar),
        obraz, obraz.rect());
  };
  const double ile = ruch_.wartosc();
  posrodku(stary_, 1 - ile, 1);
  // With skala_ 0.9, the new picture is at 0.95 of its size halfway.
  posrodku(nowy_, ile, skala_ + (1 - skala_) * ile);
}

}  // namespace muravel::interfejs
