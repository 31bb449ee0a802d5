/*
 * Places a widget on the left beside a glass pane that grows out of a small hanging button and
 * holds the text panel. A change in the model reaches odswiez(), which sets new targets for two
 * animations when the open state differs. Their steps and every resize run uloz(), which works out
 * the whole geometry from the two current values, so it may be called at any moment.
 */
#include "interface/edytor/rzad_montazu.h"

#include <cmath>

#include "interface/edytor/klawisze.h"
#include "interface/kontrolki/przyciski.h"
#include "interface/kontrolki/uklad.h"
#include "interface/stan/l10n.h"

namespace muravel::interfejs {
namespace {

using namespace std::chrono_literals;

constexpr int szerokoscTafli = 380, odstep = 9;

MurvButton* guzikTekstu(ModelEdytora& model, Tryb tryb, bool otwarty) {
  return new MurvButton(
      {.tresc = {Czesc(Ikona::notatka).wielkosci(13), Odstep{5}, T("edit through text")},
       .klik = [&model] { przelaczTekst(model); },
       .akcent = akcent(tryb),
       .pelny = otwarty,
       .rozmiar = 22,
       .wysokosc = 26,
       .dymek = otwarty ? T("hide text")
                        : T("edit through text: struck-through words have been removed; ⌫ toggles "
                            "the selection")});
}

}  // namespace

RzadMontazu::RzadMontazu(ModelEdytora& model, Tryb tryb, QWidget* lewa)
    : model_(model), lewa_(lewa) {
  lewa->setParent(this);
  wiszacy_ = new Szklo({.promien = 17, .wypelnienie = kryjaca(Barwy::tlo, 0.92)}, this);
  uklad(wiszacy_)->addWidget(guzikTekstu(model, tryb, false));
  wiszacy_->layout()->setContentsMargins(4, 4, 4, 4);
  tafla_ = new Szklo({.promien = 26}, this);
  panel_ = new TekstPanel(model, tryb, guzikTekstu(model, tryb, true), tafla_);
  tafla_->hide();
  model.zmiany().sluchaj(zycie_, [this] { odswiez(); });
}

void RzadMontazu::odswiez() {
  const bool otwarty = model_.tekst.tekstOtwarty();
  // The target is compared, not the current value, so notices that arrive halfway do not start the
  // movement again.
  if (rozwiniecie_.cel() == otwarty) return;
  rozwiniecie_.idz(otwarty, 300ms, QEasingCurve::InOutCubic);
  miejsce_.idz(otwarty, 200ms);
  if (otwarty) {
    // Placed before it is shown, or the pane would appear for a moment where it last stood.
    uloz();
    tafla_->show();
    tafla_->raise();
    model_.zmiany().powiadom();  // now it can be seen
  }
}

void RzadMontazu::uloz() {
  const double w = width(), h = height(), t = rozwiniecie_.wartosc();
  // Halfway, 389 * 0.5 = 194.5 rounds to 195 pixels taken from the left widget.
  const int zajete = static_cast<int>(std::lround((szerokoscTafli + odstep) * miejsce_.wartosc()));
  lewa_->setGeometry(0, 0, std::max(0, width() - zajete), height());
  wiszacy_->adjustSize();
  wiszacy_->move(width() - wiszacy_->width() - 8, 8);
  wiszacy_->setVisible(t <= 0.002);
  wiszacy_->raise();

  const QRectF guzik(wiszacy_->pos(), wiszacy_->size()),
      cala(w - szerokoscTafli, 0, szerokoscTafli, h);
  const auto miedzy = [t](double a, double b) { return a + (b - a) * t; };
  tafla_->setGeometry(
      QRectF(QPointF(miedzy(guzik.left(), cala.left()), miedzy(guzik.top(), cala.top())),
             QPointF(miedzy(guzik.right(), cala.right()), miedzy(guzik.bottom(), cala.bottom())))
          .toRect());
  tafla_->ustawPromien(16 + 10 * t);
  // The panel has its full width from the start; the growing pane only uncovers it, so lines do
  // not wrap anew at each step.
  panel_->setGeometry(0, 0, szerokoscTafli, height());
  panel_->ustawRozwiniecie(t);
  // When opening begins t is near 0 as well, but the target is then 1 and the pane stays.
  if (t <= 0.002 && rozwiniecie_.cel() == 0) tafla_->hide();
}

}  // namespace muravel::interfejs
