/*
 * Paints the whole edit in one strip and turns pointer positions on it into changes of the view or
 * of the playhead. A press picks one of two modes: inside the visible window it stores the grip in
 * chwyt_, elsewhere it creates pauza_ and moves the playhead. Later moves follow whichever of the
 * two is set, and release or hiding clears both.
 */
#include "interface/edytor/os/minimapa.h"

#include <QMouseEvent>
#include <QPainter>

#include "interface/malarze/barwy.h"
#include "interface/malarze/szklo.h"
#include "interface/podstawy/plynnosc.h"
#include "interface/stan/l10n.h"

namespace muravel::interfejs {

Minimapa::Minimapa(ModelEdytora& model, Tryb tryb) : model_(model), malarz_(model, tryb) {
  setAccessibleName(T("The whole edit"));
  model.zmiany().sluchaj(zycie_, [this] { update(); });
}

void Minimapa::paintEvent(QPaintEvent*) {
  if (Plynnosc::bez("minimapaw")) return;
  QPainter p(this);
  malarz_.maluj(p, {static_cast<double>(width()), height() - 8.0});
  if (!model_.luz.postepLuzu()) return;
  p.setRenderHint(QPainter::Antialiasing);  // covered like the timeline while all edges move
  malujPlyte(p, rect(), 24, kryjaca(Barwy::tlo, 0.95));
}

// Scales pixels to edited seconds: in a strip 800 px wide over 120 s, x = 200 gives 30. The floor
// of 1 avoids dividing by a zero width.
double Minimapa::czas(double x) const {
  return x / std::max(width(), 1) * model_.segments().editedDuration();
}

void Minimapa::przewin(double czas) {
  model_.wybor.przewin(czas);
  model_.widok.dociagnijWidokDoGlowicy();
}

void Minimapa::mousePressEvent(QMouseEvent* zdarzenie) {
  if (zdarzenie->button() != Qt::LeftButton) return;
  pusc();
  const double t = czas(zdarzenie->position().x()), lewa = model_.widok.lewa();
  if (!model_.widok.polozenie().dopasowany && t >= lewa && t <= lewa + model_.widok.span()) {
    // With the window starting at 10 s and a press at 14 s the grip is 4 s, so moving to 30 s
    // scrolls to 26.
    chwyt_ = t - lewa;
    return;
  }
  pauza_.emplace(model_);
  przewin(t);
}

void Minimapa::mouseMoveEvent(QMouseEvent* zdarzenie) {
  if (!(zdarzenie->buttons() & Qt::LeftButton)) return pusc();
  const double t = czas(zdarzenie->position().x());
  if (pauza_) {
    przewin(t);
  } else if (chwyt_) {
    Widok::Polozenie polozenie = model_.widok.polozenie();
    polozenie.przewiniecie = polozenie.przewiniecieCel = t - *chwyt_;
    model_.widok.ustaw(polozenie);
  }
}

void Minimapa::mouseReleaseEvent(QMouseEvent* zdarzenie) {
  if (zdarzenie->button() == Qt::LeftButton) pusc();
}

void Minimapa::pusc() {
  chwyt_.reset();
  pauza_.reset();
}

void Minimapa::hideEvent(QHideEvent*) { pusc(); }

}  // namespace muravel::interfejs
