/*
 * Builds the screen that a failure leaves behind: a sign, a heading, the message as text that can
 * be copied, and one button that calls `wroc`. All of it is laid out in the constructor, and the
 * screen keeps no state of its own; another message takes another screen.
 */
#include "interface/ekrany/blad.h"

#include "interface/kontrolki/do_kopiowania.h"
#include "interface/kontrolki/napisy.h"
#include "interface/kontrolki/plotno.h"
#include "interface/kontrolki/przyciski.h"
#include "interface/kontrolki/uklad.h"
#include "interface/malarze/szklo.h"
#include "interface/stan/l10n.h"

namespace muravel::interfejs {
namespace {

// Has no fields, so any two of them compare equal.
struct MalarzWykrzyknika {
  void maluj(QPainter& p, QSizeF rozmiar) const {
    const QRectF kolo({}, rozmiar);
    malujPlyte(p, kolo, pastylka, Barwy::czerwony);
    Tekst("!", Typo::murv(24, Qt::white, 700)).maluj(p, kolo, Qt::AlignCenter);
  }
  bool operator==(const MalarzWykrzyknika&) const = default;
};

}  // namespace

EkranBledu::EkranBledu(const QString& tekst, std::function<void()> wroc) {
  auto* znak = new Plotno(MalarzWykrzyknika{});
  znak->setFixedSize(56, 56);
  auto* wstecz = new MurvButton({.tresc = {T("back")}, .klik = std::move(wroc), .rozmiar = 32});

  QVBoxLayout* const kolumna = kolumnaEkranu(*this, 560);
  // Shares the spare height with the stretch at the end, which keeps the block in the middle.
  kolumna->addStretch();
  kolumna->addWidget(znak, 0, Qt::AlignHCenter);
  kolumna->addSpacing(20);
  kolumna->addWidget(new Napis({.tekst = T("could not load"),
                                .styl = Typo::naglowek(),
                                .wyrownanie = Qt::AlignCenter,
                                .wiersze = 0}));
  kolumna->addSpacing(12);
  StylTekstu styl = Typo::murv(15);
  styl.interlinia = 1.45;
  kolumna->addWidget(new TekstDoKopiowania(tekst, styl, Qt::AlignHCenter));
  kolumna->addSpacing(28);
  kolumna->addWidget(wstecz, 0, Qt::AlignHCenter);
  kolumna->addStretch();
  // Focus given to the screen lands on its only button.
  setFocusProxy(wstecz);
}

}  // namespace muravel::interfejs
