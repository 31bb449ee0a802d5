/*
 * Implements three controls that draw themselves from a description kept in opis_. They differ in
 * who changes the choice. The list and the check box store the new value first and then call
 * zmiana; a segment only reports its index, and the highlight moves when the owner answers with
 * ustaw(). Label widths follow one convention here: 0 means unlimited, which is why painting never
 * passes less than 1.
 */
#include "interface/kontrolki/wybor.h"

#include <QKeyEvent>
#include <QPainter>

#include "interface/kontrolki/menu.h"
#include "interface/kontrolki/uklad.h"

namespace muravel::interfejs {

using namespace std::chrono_literals;

// One segment. It keeps only its index and reads the rest from the whole's opis_, so nothing can
// disagree; but the name, height, focus policy and colour derived from there have to be refreshed
// with odswiez() after each change.
class Segmenty::Polowa : public Kontrolka {
 public:
  Polowa(Segmenty& calosc, int ktora) : Kontrolka(&calosc), calosc_(calosc), ktora_(ktora) {
    aktywna(true);
    // The label's length has no say in the width, so equal stretches in the row give equal
    // segments.
    setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
  }

  // With nothing chosen the first segment becomes the stop for Tab; otherwise the keyboard
  // couldn't reach the row.
  void odswiez() {
    const Opis& opis = calosc_.opis_;
    setAccessibleName(etykieta());
    setFixedHeight(static_cast<int>(opis.wysokosc));
    // One stop for Tab; the arrows go on from there.
    setFocusPolicy(zaznaczona() || (opis.wybrana < 0 && ktora_ == 0) ? Qt::TabFocus : Qt::NoFocus);
    stanSieZmienil();
  }

  QAccessible::Role rola() const override { return QAccessible::RadioButton; }
  bool zaznaczalna() const override { return true; }
  bool zaznaczona() const override { return calosc_.opis_.wybrana == ktora_; }
  // Leaves wybrana alone: until ustaw() brings a new description, the old segment stays
  // highlighted.
  void kliknij() override { zawolaj(calosc_.opis_.zmiana, ktora_); }
  // Measured without a limit. Painting takes off 16, so a label 50 wide gives 74 here and has 58
  // to be painted in.
  QSize sizeHint() const override {
    return {static_cast<int>(napis(0).szerokosc()) + 24, static_cast<int>(calosc_.opis_.wysokosc)};
  }

 protected:
  void stanSieZmienil() override {
    // The chosen segment needs its own entry in kolory, as at() throws without one.
    const QColor kolor = zaznaczona()    ? calosc_.opis_.kolory.at(static_cast<std::size_t>(ktora_))
                         : podKursorem() ? biel(0.05)
                                         : biel(0);
    barwa_.idz(kolor, czasZmiany(200ms), QEasingCurve::OutCubic);
    update();
  }

  void keyPressEvent(QKeyEvent* zdarzenie) override {
    const int krok = zdarzenie->key() == Qt::Key_Left    ? -1
                     : zdarzenie->key() == Qt::Key_Right ? 1
                                                         : 0;
    const int cel = ktora_ + krok;
    if (krok == 0) return Kontrolka::keyPressEvent(zdarzenie);
    // The arrows don't go round: at either end the key is used up and nothing happens.
    if (cel < 0 || cel >= std::ssize(calosc_.polowy_)) return;
    Polowa* const sasiad = calosc_.polowy_[static_cast<std::size_t>(cel)];
    // setFocus() works although the neighbour may still have NoFocus; its policy follows when the
    // owner calls ustaw(). The focus moves first, before zmiana runs the owner's code.
    sasiad->setFocus(Qt::TabFocusReason);
    sasiad->kliknij();
  }

  void paintEvent(QPaintEvent*) override {
    QPainter p(this);
    malujPlyte(p, rect(), pastylka, barwa_.kolor());
    if (widacFokus())
      malujFokus(p, rect(), pastylka);
    else if (zaznaczona())
      malujRant(p, rect(), pastylka, 0.8);
    // A width of 0 would lift the limit of one line as well.
    napis(std::max(1, width() - 16)).maluj(p, rect(), Qt::AlignCenter);
  }

 private:
  // value() gives an empty text for an index beyond the list, where at() would fail.
  QString etykieta() const { return calosc_.opis_.etykiety.value(ktora_); }
  Tekst napis(double szerokosc) const {
    return {etykieta(),
            {.rozmiar = calosc_.opis_.rozmiar,
             .waga = 600,
             .kolor = zaznaczona() ? QColor(Qt::white) : Barwy::tekstCichy},
            {.szerokosc = szerokosc, .wiersze = szerokosc > 0 ? 1 : 0}};
  }

  Segmenty& calosc_;
  int ktora_;
  PlynnaBarwa barwa_{biel(0), [this] { update(); }};
};

Segmenty::Segmenty(Opis opis)
    : Szklo({.promien = pastylka,
             .margines = {4, 4, 4, 4},
             // Glass over a shade: what can be chosen mustn't look disabled on a light ground.
             .wypelnienie = nalozona(Barwy::szklo, czern(0.5))}) {
  // The loop still reads opis, so it is moved away only in the last line. The segments are made
  // here alone: ustaw() gives them new contents but never changes their number.
  auto* rzad = uklad<QHBoxLayout>(this);
  for (int i = 0; i < opis.etykiety.size(); ++i) {
    polowy_.push_back(new Polowa(*this, i));
    rzad->addWidget(polowy_.back(), 1);
  }
  setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
  ustaw(std::move(opis));
}

void Segmenty::ustaw(Opis opis) {
  opis_ = std::move(opis);
  setAccessibleName(opis_.nazwa);
  for (Polowa* polowa : polowy_) polowa->odswiez();
}

ListaWyboru::ListaWyboru(Opis opis) : opis_(std::move(opis)) {
  setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
  aktywna(true);
  wybierz(opis_.wartosc);
}

// Doesn't call zmiana, so the constructor can set the first value without reporting it. The size
// hint depends on the label, hence updateGeometry().
void ListaWyboru::wybierz(const std::string& wartosc) {
  opis_.wartosc = wartosc;
  setAccessibleName(opis_.nazwa.isEmpty() ? etykieta() : opis_.nazwa + ": " + etykieta());
  updateGeometry();
  update();
}

QString ListaWyboru::etykieta() const {
  const auto wybrana = std::ranges::find(opis_.opcje, opis_.wartosc, &Opcja<std::string>::wartosc);
  return wybrana == opis_.opcje.end() ? QString() : wybrana->etykieta;
}

void ListaWyboru::kliknij() {
  // Built anew for each opening, so the mark sits on the current value.
  std::vector<PozycjaMenu> pozycje;
  for (const auto& [wartosc, etykieta] : opis_.opcje)
    pozycje.push_back({.etykieta = etykieta,
                       .klik =
                           [this, wartosc] {
                             // The new value is in place before zmiana hears of it. The entry
                             // holds its own copy of the value.
                             wybierz(wartosc);
                             zawolaj(opis_.zmiana, wartosc);
                           },
                       .zaznaczona = wartosc == opis_.wartosc});
  Menu::pokazPod(*this, std::move(pozycje));
}

void ListaWyboru::keyPressEvent(QKeyEvent* zdarzenie) {
  if (zdarzenie->key() == Qt::Key_Down || zdarzenie->key() == Qt::Key_Up)
    kliknij();
  else
    Kontrolka::keyPressEvent(zdarzenie);
}

QSize ListaWyboru::sizeHint() const {
  const Tekst napis(etykieta(), Typo::control());
  // Padding, gap, icon and padding come to 53. Text 60 wide gives 113; paintEvent() takes off 28
  // for the padding and 25 for gap and icon, and has the same 60 left. Change the numbers in both
  // places.
  return {doGory(napis.szerokosc()) + 14 + 10 + 15 + 14, doGory(napis.rozmiar().height()) + 2 * 7};
}

void ListaWyboru::paintEvent(QPaintEvent*) {
  QPainter p(this);
  if (!isEnabled()) p.setOpacity(0.45);
  malujPlyte(p, rect(), 10, podKursorem() ? Barwy::szkloNad : Barwy::szkloMocne);
  malujRantLubFokus(p, rect(), 10, widacFokus());
  const QRectF srodek = QRectF(rect()).adjusted(14, 0, -14, 0);
  const double miejsce = std::max(1.0, srodek.width() - 25);
  Tekst(etykieta(), Typo::control(), {.szerokosc = miejsce, .wiersze = 1}).maluj(p, srodek);
  malujIkone(p, {srodek.right() - 15, srodek.top(), 15, srodek.height()}, Ikona::rozwin, 15,
             Barwy::tekst);
}

namespace {
constexpr double pudelko = 18, odPudelka = 9;
}

// The tick starts at the given value, so a checked box appears without animation. This relies on
// opis_ being declared before ptaszek_. The label can wrap, so the height depends on the width.
PoleWyboru::PoleWyboru(Opis opis)
    : opis_(std::move(opis)), ptaszek_(opis_.wartosc, [this] { update(); }) {
  QSizePolicy zasady(QSizePolicy::Preferred, QSizePolicy::Preferred);
  zasady.setHeightForWidth(true);
  setSizePolicy(zasady);
  aktywna(true);
  setAccessibleName(opis_.etykieta);
}

void PoleWyboru::kliknij() {
  opis_.wartosc = !opis_.wartosc;
  ptaszek_.idz(opis_.wartosc, czasZmiany(120ms));
  // Last, when wartosc() already returns the new value.
  zawolaj(opis_.zmiana, opis_.wartosc);
}

Tekst PoleWyboru::napis(double szerokosc) const {
  return {opis_.etykieta, Typo::control(), {.szerokosc = szerokosc}};
}

QSize PoleWyboru::sizeHint() const {
  const QSizeF tekst = napis(0).rozmiar();
  return doGory({pudelko + odPudelka + tekst.width(), std::max(pudelko, tekst.height())});
}

QSize PoleWyboru::minimumSizeHint() const { return {80, 18}; }

// The label gets what the box and the gap of 27 leave: 173 of 200. However short the text, the
// height covers the box.
int PoleWyboru::heightForWidth(int szerokosc) const {
  const double miejsce = std::max(1.0, szerokosc - pudelko - odPudelka);
  return doGory(std::max(pudelko, napis(miejsce).rozmiar().height()));
}

void PoleWyboru::paintEvent(QPaintEvent*) {
  QPainter p(this);
  if (!isEnabled()) p.setOpacity(0.45);
  // One number drives the whole change: the square turns white, its rim fades and the tick
  // appears. At 0.5 the rim has an opacity of 0.11.
  const double ile = ptaszek_.wartosc();
  const QRectF kwadrat(0, 0, pudelko, pudelko);
  malujPlyte(p, kwadrat, 5, mieszanka(Barwy::szkloMocne, Qt::white, ile));
  malujObwodke(p, kwadrat, 5, 1, biel(0.22 * (1 - ile)));
  if (ile > 0) malujIkone(p, kwadrat, Ikona::ptaszek, 14, kryjaca(Barwy::tlo, ile));
  if (widacFokus()) malujFokus(p, kwadrat, 5);
  const QRectF obok = QRectF(rect()).adjusted(pudelko + odPudelka, 0, 0, 0);
  // The first line, not the whole label, is centred on the box. Taken as 13 * 1.25 = 16.25 high,
  // it moves down by (18 - 16.25) / 2 = 0.875; further lines follow below.
  napis(std::max(1.0, obok.width()))
      .maluj(p, obok.adjusted(0, (pudelko - 13 * 1.25) / 2, 0, 0), Qt::AlignLeft | Qt::AlignTop);
}

}  // namespace muravel::interfejs
