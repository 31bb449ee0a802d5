/*
 * Paints the surfaces under other widgets and runs the wave mark. Szklo and Well draw a plate
 * beneath their children, and Well also masks them to its shape. TloOkna keeps a rendered
 * background and renders it again only when its size in pixels or its colour changes. FalaZnak
 * advances its own clock on the ticks of klatki_ while it is shown, and input anywhere in the
 * application can wake it after a rest.
 */
#include "interface/kontrolki/szklo.h"

#include <QApplication>
#include <QPainter>

namespace muravel::interfejs {

using namespace std::chrono_literals;

Szklo::Szklo(Opis opis, QWidget* rodzic) : QWidget(rodzic), opis_(std::move(opis)) {
  setContentsMargins(opis_.margines);
}

void Szklo::ustawPromien(double promien) {
  if (std::exchange(opis_.promien, promien) != promien) update();
}

void Szklo::ustawWypelnienie(QColor kolor) {
  if (std::exchange(opis_.wypelnienie, kolor) != kolor) update();
}

void Szklo::paintEvent(QPaintEvent*) {
  QPainter p(this);
  obraz_.maluj(p, *this, opis_, [this](QPainter& q) {
    malujPlyte(q, rect(), opis_.promien, opis_.wypelnienie);
    if (opis_.barwaRantu)
      malujObwodke(q, rect(), opis_.promien, 1, *opis_.barwaRantu);
    else
      malujRant(q, rect(), opis_.promien, opis_.rant);
  });
}

void Well::paintEvent(QPaintEvent*) {
  QPainter p(this);
  malujPlyte(p, rect(), promien, Barwy::studnia);
}

void Well::resizeEvent(QResizeEvent*) {
  QPainterPath ksztalt = zaokraglony(rect(), promien);
  // The mask cuts children too, which painting beneath them couldn't; it is in the widget's
  // coordinates, so each new size needs a new one.
  setMask(QRegion(ksztalt.toFillPolygon().toPolygon()));
}

TloOkna::TloOkna(QColor kolor, QWidget* rodzic)
    : QWidget(rodzic), barwa_(kolor, [this] { update(); }) {
  // Qt no longer clears the ground before painting, so paintEvent must cover the whole widget.
  setAttribute(Qt::WA_OpaquePaintEvent);
}

void TloOkna::ustawKolor(QColor kolor) { barwa_.idz(kolor, 350ms, QEasingCurve::OutCubic); }

void TloOkna::paintEvent(QPaintEvent*) {
  // 800 by 600 at a ratio of 1.5 is rendered as 1200 by 900, then drawn at its logical size.
  const QSize piksele = size() * devicePixelRatioF();
  if (obraz_.size() != piksele || kolorObrazu_ != barwa_.kolor()) {
    kolorObrazu_ = barwa_.kolor();
    obraz_ = QPixmap::fromImage(lampy_.obraz(piksele, kolorObrazu_));
    obraz_.setDevicePixelRatio(devicePixelRatioF());
  }
  QPainter(this).drawPixmap(0, 0, obraz_);
}

FalaZnak::FalaZnak(MalarzFali wyglad, double predkosc, QSize rozmiar, Spoczynek spoczynek)
    : wyglad_(std::move(wyglad)), predkosc_(predkosc), spoczynek_(spoczynek) {
  setFixedSize(rozmiar);
}

void FalaZnak::ustawKolory(QColor gora, QColor dol, std::optional<QColor> poswiata) {
  wyglad_.gora = gora;
  wyglad_.dol = dol;
  wyglad_.poswiata = poswiata;
  update();
}

void FalaZnak::showEvent(QShowEvent*) {
  if (spoczynek_ == Spoczynek::poChwili) qApp->installEventFilter(this);
  bezRuchu_ = 0;
  klatki_.start();
}

void FalaZnak::hideEvent(QHideEvent*) {
  qApp->removeEventFilter(this);
  klatki_.stop();
}

bool FalaZnak::eventFilter(QObject*, QEvent* zdarzenie) {
  switch (zdarzenie->type()) {
    case QEvent::MouseMove:
    case QEvent::MouseButtonPress:
    case QEvent::Wheel:
    case QEvent::KeyPress:
    case QEvent::DragMove:
    case QEvent::WindowActivate:
      bezRuchu_ = 0;
      klatki_.start();
      break;
    default:
      break;
  }
  // The filter only watches; true would swallow the event for the whole application.
  return false;
}

void FalaZnak::klatka(double sekundy) {
  constexpr double poIlu = 20, zwalnianie = 2;
  // Idle time counts in real seconds, before the slowing below: with poChwili, full speed until
  // 18, half at 19, stopped at 20. Counted in slowed seconds it would creep towards 20 without
  // reaching it.
  bezRuchu_ += sekundy;
  if (spoczynek_ == Spoczynek::poChwili) {
    sekundy *= std::clamp((poIlu - bezRuchu_) / zwalnianie, 0.0, 1.0);
    if (bezRuchu_ >= poIlu) return klatki_.stop();
  }
  sekundy_ = std::fmod(sekundy_ + sekundy, 60);
  update();
}

void FalaZnak::paintEvent(QPaintEvent*) {
  QPainter p(this);
  MalarzFali fala = wyglad_;
  fala.faza = sekundy_ * predkosc_;
  fala.maluj(p, size());
}

}  // namespace muravel::interfejs
