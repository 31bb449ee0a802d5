/*
 * Puts a modal layer over its parent and centres a panel with scrolling content in it. Showing,
 * resizing and layout requests all lead to uloz(), which works out panel_; painting and the mouse
 * handlers only read it. The dimming, the shadow and the blurred ground are painted into obraz_
 * and kept until the layer's size, its pixel ratio or panel_ changes. Closing is left to the
 * callback: the layer calls it but doesn't hide itself.
 */
#include "interface/kontrolki/tafla.h"

#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>

#include "interface/kontrolki/napisy.h"
#include "interface/kontrolki/pola.h"
#include "interface/kontrolki/uklad.h"
#include "interface/malarze/rozmycie.h"
#include "interface/malarze/szklo.h"

namespace muravel::interfejs {
namespace {

// The corner radius of the panel. The parameter of malujRozmyteSpod() has the same name and hides
// it there.
constexpr double promien = 26;
constexpr int odOkna = 16;

// Blurring a sixteenth of the pixels costs less, and the detail lost that way would be blurred
// anyhow.
constexpr int skala = 4;

// What shows through the panel: the widgets below its layer, at a quarter of their size, blurred.
QImage rozmyteSpod(const QWidget& warstwa, const QRect& panel) {
  QImage obraz(panel.size(), QImage::Format_ARGB32_Premultiplied);
  obraz.fill(Barwy::tlo);
  {
    QPainter p(&obraz);
    // Children come in stacking order, lowest first. Stopping at the layer leaves out whatever
    // lies above it and keeps the layer from rendering itself into its own ground.
    for (QObject* dziecko : warstwa.parentWidget()->children()) {
      auto* const widok = dynamic_cast<QWidget*>(dziecko);
      if (widok == &warstwa) break;
      if (widok && widok->isVisibleTo(warstwa.parentWidget()))
        widok->render(&p, widok->pos() - panel.topLeft(), QRegion(), QWidget::DrawChildren);
    }
  }
  QImage maly = obraz.scaled(panel.size() / skala, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
  // The strength shrinks with the picture: 6 at a quarter of the size stands for 24 at full size.
  rozmyj(maly, 24.0 / skala);
  return maly;
}

}  // namespace

void malujRozmyteSpod(QPainter& p, const QWidget& warstwa, const QRect& panel, double promien) {
  p.save();
  p.setRenderHints(QPainter::SmoothPixmapTransform | QPainter::Antialiasing);
  QBrush tlo(rozmyteSpod(warstwa, panel));
  // A texture starts at the painter's origin, so it is moved to the panel's corner and stretched
  // back by the factor it was shrunk by.
  tlo.setTransform(QTransform::fromTranslate(panel.x(), panel.y()).scale(skala, skala));
  p.fillPath(zaokraglony(panel, promien), tlo);
  p.restore();
}

// The parent is dereferenced here, so it can't be null. Two objects are watched: the content for
// layout requests, the parent for its size.
Tafla::Tafla(QWidget* tresc, std::function<void()> zamknij, QMargins margines, QWidget* rodzic)
    : QWidget(rodzic),
      tresc_(new Przewijane(tresc, Przewijane::Pasek::obok, this)),
      zamknij_(std::move(zamknij)),
      margines_(margines),
      poprzedni_(*rodzic) {
  // A click beside the content brings the keyboard to the layer itself, so Esc still arrives, yet
  // the layer is no stop for Tab.
  setFocusPolicy(Qt::ClickFocus);
  tresc->installEventFilter(this);
  rodzic->installEventFilter(this);
  setGeometry(rodzic->rect());
}

bool Tafla::event(QEvent* zdarzenie) {
  if (zdarzenie->type() == QEvent::LayoutRequest) uloz();
  return QWidget::event(zdarzenie);
}

// Returning false lets the watched widget handle the event as well; this only listens.
bool Tafla::eventFilter(QObject* kto, QEvent* zdarzenie) {
  if (kto == parentWidget()) {
    if (zdarzenie->type() == QEvent::Resize) setGeometry(parentWidget()->rect());
  } else if (zdarzenie->type() == QEvent::LayoutRequest) {
    uloz();
  }
  return false;
}

// With a layer of 800 x 600, margins of 24 on each side and content asking for 900 x 300, the
// panel may take 768 x 568. The content is cut to 720 wide and, if its height doesn't depend on
// the width, the panel becomes 768 x 348 at (16, 126).
void Tafla::uloz() {
  const QWidget& tresc = *tresc_->widget();
  const QSize najwiecej = size() - QSize(2 * odOkna, 2 * odOkna);
  const QSize obramowanie(margines_.left() + margines_.right(),
                          margines_.top() + margines_.bottom());
  QSize ile = tresc.sizeHint().expandedTo(tresc.minimumSize()).boundedTo(tresc.maximumSize());
  // The width has to be settled before the height is asked for: wrapped text gets higher as it
  // gets narrower.
  ile.setWidth(std::min(ile.width(), najwiecej.width() - obramowanie.width()));
  if (tresc.layout() && tresc.layout()->hasHeightForWidth())
    ile.setHeight(tresc.layout()->totalHeightForWidth(ile.width()));
  ile = (ile + obramowanie).boundedTo(najwiecej);
  const QRect nowy({(width() - ile.width()) / 2, (height() - ile.height()) / 2}, ile);
  // The scroller reaches into the right margin by the width of its bar, beyond the width reckoned
  // for the content.
  tresc_->setGeometry(
      nowy.marginsRemoved(margines_ - QMargins(0, 0, Przewijane::szerokoscPaska, 0)));
  if (std::exchange(panel_, nowy) != nowy) update();
}

void Tafla::showEvent(QShowEvent*) {
  uloz();
  raise();
  // Content that has already taken the focus keeps it.
  if (!isAncestorOf(window()->focusWidget())) setFocus(Qt::OtherFocusReason);
}

void Tafla::hideEvent(QHideEvent*) {
  // If the focus has moved out of the layer by now, it is left where it is.
  if (isAncestorOf(window()->focusWidget())) poprzedni_.oddaj();
}

void Tafla::resizeEvent(QResizeEvent*) { uloz(); }

// Always returns true, even if nothing else can take the focus. With false Qt would go on
// searching in the parent, and Tab would leave the layer.
bool Tafla::focusNextPrevChild(bool nastepny) {
  QWidget* const teraz = window()->focusWidget();
  QWidget* kandydat = teraz ? teraz : this;
  for (int kroki = 0; kroki < 10'000; ++kroki) {  // the chain is a ring
    kandydat = nastepny ? kandydat->nextInFocusChain() : kandydat->previousInFocusChain();
    // Once round the ring without a match. If nothing had the focus this never holds, and the
    // limit of steps ends the loop.
    if (kandydat == teraz) break;
    if (kandydat == this || !isAncestorOf(kandydat) || !(kandydat->focusPolicy() & Qt::TabFocus) ||
        !kandydat->isVisibleTo(this) || !kandydat->isEnabled())
      continue;
    kandydat->setFocus(nastepny ? Qt::TabFocusReason : Qt::BacktabFocusReason);
    tresc_->ensureWidgetVisible(kandydat);
    return true;
  }
  return true;
}

void Tafla::mousePressEvent(QMouseEvent* zdarzenie) {
  nacisnietoObok_ = !panel_.contains(zdarzenie->position().toPoint());
}

void Tafla::mouseReleaseEvent(QMouseEvent* zdarzenie) {
  // Both press and release have to be beside the panel, so a selection dragged out of a text field
  // doesn't close it. The flag is cleared in any case and serves one release.
  if (!std::exchange(nacisnietoObok_, false) || panel_.contains(zdarzenie->position().toPoint()))
    return;
  zawolaj(zamknij_);
}

// Left empty so that the event stays accepted; the base class would ignore it, and the screen
// below would scroll.
void Tafla::wheelEvent(QWheelEvent*) {}

void Tafla::keyPressEvent(QKeyEvent* zdarzenie) {
  if (zdarzenie->key() != Qt::Key_Escape) return QWidget::keyPressEvent(zdarzenie);
  zawolaj(zamknij_);
}

void Tafla::paintEvent(QPaintEvent*) {
  QPainter p(this);
  // The painting below runs only when the kept picture no longer fits, so changes in the widgets
  // underneath don't show up by themselves. The blur goes over the dimming and the shadow, and the
  // plate lets 6 % of it through.
  obraz_.maluj(p, *this, panel_, [this](QPainter& q) {
    q.fillRect(rect(), czern(0.42));
    malujCien(q, QRectF(panel_).translated(0, 12), promien, 0.55, 30);
    malujRozmyteSpod(q, *this, panel_, promien);
    malujPlyte(q, panel_, promien, kryjaca(Barwy::tlo, 0.94));
    malujRant(q, panel_, promien, 1);
  });
}

QWidget* naglowekOkna(const QString& tytul, std::function<void()> zamknij) {
  auto* naglowek = new QWidget;
  auto* rzad = uklad<QHBoxLayout>(naglowek, 24);
  rzad->addWidget(new Napis(tytul, Typo::murv(15, Barwy::tekst, 700)), 1);
  rzad->addWidget(przyciskZamknij(std::move(zamknij)));
  return naglowek;
}

}  // namespace muravel::interfejs
