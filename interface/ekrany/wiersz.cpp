/*
 * Paints and drives a row that can be ticked, and writes the question that stands above such rows.
 * A click flips opis_.wybrany and sets wybor_ moving; as it moves it repaints the row, and
 * paintEvent blends tint, edge and check mark by its value from 0 to 1. Texts, icon and check mark
 * are painted, while the buttons from dodaj are real child widgets, so the painting has to measure
 * them and stay clear.
 */
#include "interface/ekrany/wiersz.h"

#include "interface/kontrolki/napisy.h"
#include "interface/kontrolki/uklad.h"
#include "interface/malarze/szklo.h"
#include "interface/malarze/typo.h"
#include "interface/stan/l10n.h"

namespace muravel::interfejs {
namespace {

using namespace std::chrono_literals;

constexpr double promien = 18, znacznik = 24, bok = 18;

}  // namespace

// wybor_ starts from opis_, not from the parameter, which has been moved from by then; opis_ must
// therefore stay declared before it.
WierszDzwieku::WierszDzwieku(Opis opis)
    : opis_(std::move(opis)), wybor_(opis_.wybrany, [this] { update(); }) {
  setFixedHeight(68);
  rzad_ = uklad<QHBoxLayout>(this, 8);
  // 18 + 24 + 16 = 58 on the right keeps the buttons clear of the check mark, and stays reserved
  // in rows that have none.
  rzad_->setContentsMargins(0, 0, static_cast<int>(bok + znacznik + 16), 0);
  rzad_->addStretch();
  if (opis_.zmiana) aktywna(true);
  setAccessibleName(opis_.tytul);
  setAccessibleDescription(opis_.opis);
}

void WierszDzwieku::dodaj(QWidget* przycisk) { rzad_->addWidget(przycisk); }

// The new state is set before zmiana is called, so whoever listens already reads it from
// zaznaczona.
void WierszDzwieku::kliknij() {
  if (!opis_.zmiana) return;
  opis_.wybrany = !opis_.wybrany;
  wybor_.idz(opis_.wybrany, czasZmiany(120ms));
  zawolaj(opis_.zmiana);
}

void WierszDzwieku::paintEvent(QPaintEvent*) {
  QPainter p(this);
  const double ile = wybor_.wartosc();
  const QRectF caly(rect());
  const bool nad = podKursorem() && opis_.zmiana;
  const QColor szklo = nad ? Barwy::szkloNad : mieszanka(Barwy::szklo, Barwy::szkloMocne, ile);
  malujPlyte(p, caly, promien, nalozona(kryjaca(opis_.akcent, 0.22 * ile), szklo));
  if (widacFokus())
    malujFokus(p, caly, promien);
  else
    malujRant(p, caly, promien, 0.6 + 0.4 * ile);

  const QColor kolor = opis_.ostrzega ? Barwy::ostrzezenie : Barwy::tekst;
  malujIkone(p, {bok, 0, 22, caly.height()}, opis_.ikona, 22, kolor);

  // The right end of the texts, moved left by whatever stands there. In a row 500 wide it starts
  // at 482; the check mark takes it to 442, and a button at x 410 to 394. From 56 on, that leaves
  // 338 for the text.
  double prawo = caly.right() - bok;
  if (opis_.zmiana) {
    const QRectF kolo(prawo - znacznik, (caly.height() - znacznik) / 2, znacznik, znacznik);
    malujPlyte(p, kolo, pastylka, mieszanka(Barwy::szkloMocne, opis_.akcent, ile));
    malujObwodke(p, kolo, pastylka, 1, biel(0.22 * (1 - ile)));
    if (ile > 0) malujIkone(p, kolo, Ikona::ptaszek, 15, kryjaca(Qt::white, ile));
    prawo = kolo.left() - 16;
  }
  // The layout is among the children too; the cast passes over it.
  for (const QObject* dziecko : children())
    if (const auto* przycisk = dynamic_cast<const QWidget*>(dziecko))
      prawo = std::min(prawo, double(przycisk->x()) - 16);

  const double lewo = bok + 22 + 16;
  // Never below 1, even where the buttons leave no room for text.
  const Tekst::Lamanie wiersz{.szerokosc = std::max(1.0, prawo - lewo), .wiersze = 1};
  const Tekst tytul(opis_.tytul, Typo::title(), wiersz);
  const Tekst opis(opis_.opis, Typo::small(opis_.ostrzega ? Barwy::ostrzezenie : Barwy::tekstCichy),
                   wiersz);
  const double odstep = opis_.opis.isEmpty() ? 0 : 2;
  // Title and description are centred as one block; without a description the title is centred
  // alone.
  const double wysokosc =
      tytul.rozmiar().height() + (odstep > 0 ? odstep + opis.rozmiar().height() : 0);
  const double gora = (caly.height() - wysokosc) / 2;
  tytul.maluj(p, {lewo, gora, wiersz.szerokosc, tytul.rozmiar().height()});
  opis.maluj(p, {lewo, gora + tytul.rozmiar().height() + odstep, wiersz.szerokosc,
                 opis.rozmiar().height()});
}

void zapytajODzwiek(QVBoxLayout& kolumna, const QString& znalezione) {
  kolumna.addStretch();
  kolumna.addWidget(new Napis({.tekst = znalezione, .styl = Typo::naglowek(), .wiersze = 0}));
  kolumna.addSpacing(6);
  kolumna.addWidget(new Napis({.tekst = T("Choose the sound to cut by. Usually that is the "
                                          "microphone."),
                               .styl = Typo::murv(15, Barwy::tekstCichy),
                               .wiersze = 0}));
  kolumna.addSpacing(20);
}

}  // namespace muravel::interfejs
