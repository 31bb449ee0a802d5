/*
 * Shows the message of KanalAwaryjny in a framed plate, and hides itself when the message is
 * empty. The constructor subscribes and then calls odswiez once, for a message that is already
 * there.
 */
#include "interface/ekrany/pasek_awaryjny.h"

#include <QPainter>

#include "interface/kontrolki/uklad.h"
#include "interface/malarze/szklo.h"
#include "interface/stan/uslugi/kanal_awaryjny.h"

namespace muravel::interfejs {
namespace {
constexpr int odBrzegu = 11, promien = 14;
}

PasekAwaryjny::PasekAwaryjny(QWidget* rodzic)
    : QWidget(rodzic),
      tekst_(new Napis(
          {.styl = {.rozmiar = 13, .waga = 700, .kolor = Barwy::ostrzezenie, .odstep = 1.2},
           .wyrownanie = Qt::AlignCenter,
           .wiersze = 3})) {
  // The plate starts 11 from the sides and the top, so the text stands 11 + 14 = 25 from the side
  // and 11 + 9 = 20 from the top. Below it is only 9, as the plate reaches the bottom edge.
  uklad(this)->setContentsMargins(odBrzegu + 14, odBrzegu + 9, odBrzegu + 14, 9);
  layout()->addWidget(tekst_);
  KanalAwaryjny::wspolny().zmiany.sluchaj(zycie_, [this] { odswiez(); });
  odswiez();
}

void PasekAwaryjny::odswiez() {
  const QString& komunikat = KanalAwaryjny::wspolny().komunikat();
  tekst_->ustawTekst(komunikat);
  setVisible(!komunikat.isEmpty());
}

void PasekAwaryjny::paintEvent(QPaintEvent*) {
  QPainter p(this);
  const QRectF pole = QRectF(rect()).adjusted(odBrzegu, odBrzegu, -odBrzegu, 0);
  malujPlyte(p, pole, promien, kryjaca(Barwy::ostrzezenie, 0.08));
  malujObwodke(p, pole, promien, 1, kryjaca(Barwy::ostrzezenie, 0.55));
}

}  // namespace muravel::interfejs
