/*
 * Lays notices over the timeline: a cover with progress while slack is being applied, plates near
 * the top for silent clips, a missing source and a conflicting change, and a card in the middle
 * about unclear speech. The silent clips and the card are decided once, in the constructor; the
 * other two plates are made when first needed and then reused. Changes in the model drive the
 * cover and the conflict plate, while the missing source is reported through ustawBrakZrodla.
 * Geometry is set by hand in uloz, which has to run again whenever a plate appears or changes its
 * text.
 */
#include "interface/edytor/uwagi.h"

#include <QPainter>
#include <cmath>

#include "interface/kontrolki/napisy.h"
#include "interface/kontrolki/plotno.h"
#include "interface/kontrolki/przyciski.h"
#include "interface/kontrolki/szklo.h"
#include "interface/kontrolki/uklad.h"
#include "interface/malarze/szklo.h"
#include "interface/stan/l10n.h"

namespace muravel::interfejs {

using namespace std::chrono_literals;

namespace {

QWidget* znak(Ikona ikona, int rozmiar) {
  auto* const znak = new Plotno(MalarzIkony{ikona, double(rozmiar), Barwy::ostrzezenie});
  znak->setFixedSize(rozmiar, rozmiar);
  return znak;
}

Szklo* plytka(QWidget* gdzie, Ikona ikona, Napis* napis) {
  auto* const plyta = new Szklo({.promien = 20,
                                 .wypelnienie = kryjaca(Barwy::tlo, 0.92),
                                 .barwaRantu = kryjaca(Barwy::ostrzezenie, 0.4)},
                                gdzie);
  auto* const rzad = uklad<QHBoxLayout>(plyta, 7);
  rzad->setContentsMargins(12, 7, 12, 7);
  rzad->addWidget(znak(ikona, 13));
  rzad->addWidget(napis);
  return plyta;
}

}  // namespace

// Covers the timeline while slack moves all of its edges.
class ObszarOsi::Zaslona : public QWidget {
 public:
  Zaslona(ModelEdytora& model, Tryb tryb, QWidget* rodzic)
      : QWidget(rodzic), model_(model), tryb_(tryb) {
    hide();
  }
  void odswiez() {
    setVisible(model_.luz.postepLuzu().has_value());
    // The plates are siblings made after the cover, so without raise they would lie on top of it.
    if (isVisible()) raise(), update();
  }

 protected:
  void paintEvent(QPaintEvent*) override {
    const auto& postep = model_.luz.postepLuzu();
    // Progress may have ended between the request to paint and the painting itself.
    if (!postep) return;
    QPainter p(this);
    p.setRenderHint(QPainter::Antialiasing);
    malujPlyte(p, rect(), 24, kryjaca(Barwy::tlo, 0.95));
    const QPointF srodek = QRectF(rect()).center();
    Tekst(postep->etap, Typo::title())
        .maluj(p, {0, srodek.y() - 34, double(width()), 20}, Qt::AlignCenter);
    const QRectF tor(srodek.x() - 120, srodek.y() - 4, 240, 6);
    malujPlyte(p, tor, 3, biel(0.1));
    // The gradient spans the whole track and not just the fill, so the colours stay in place as
    // the bar grows. At 0.25 the fill is 60 of 240 pixels.
    QLinearGradient barwa(tor.left(), 0, tor.right(), 0);
    barwa.setColorAt(0, akcentLit(tryb_));
    barwa.setColorAt(1, akcent(tryb_));
    malujPlyte(p, {tor.topLeft(), QSizeF(tor.width() * std::clamp(postep->ulamek, 0.0, 1.0), 6)}, 3,
               barwa);
    // Slack is kept in seconds and shown in whole milliseconds: 0.12 reads +120 ms.
    const QString ile =
        QString("+%1 ms %2").arg(std::lround(model_.luz.luz() * 1000)).arg(T("per side"));
    Tekst(ile, Typo::small(Barwy::tekstCichy))
        .maluj(p, {0, srodek.y() + 10, double(width()), 20}, Qt::AlignCenter);
  }

 private:
  ModelEdytora& model_;
  const Tryb tryb_;
};

ObszarOsi::ObszarOsi(ModelEdytora& model, Tryb tryb, QWidget* tresc,
                     std::function<void()> wskazZrodlo)
    : model_(model), wskazZrodlo_(std::move(wskazZrodlo)), tresc_(tresc) {
  // The content becomes a child first because Qt stacks later children above earlier ones; the
  // cover and the plates have to lie over it.
  tresc->setParent(this);
  zaslona_ = new Zaslona(model, tryb, this);
  if (!model.klipyBezMowy().empty()) mowa_ = oMowie();
  if (model.nagranie.analiza().ostrzezenieSkrotu) skrot_ = oSkrocie();
  model.zmiany().sluchaj(zycie_, [this] {
    zaslona_->odswiez();
    pokazSpor();
  });
}

QWidget* ObszarOsi::oMowie() {
  const std::vector<std::string>& klipy = model_.klipyBezMowy();
  auto* const plyta = plytka(
      this, Ikona::glosnikWyciszony,
      new Napis(
          klipy.size() == 1
              ? T("no speech found in “{0}”, kept in full", {QString::fromStdString(klipy.front())})
              : T("no speech found in {0} clips, kept in full", {QString::number(klipy.size())}),
          Typo::small(Barwy::ostrzezenie)));
  // Mouse events pass through to the timeline beneath, since the plate only informs.
  plyta->setAttribute(Qt::WA_TransparentForMouseEvents);
  return plyta;
}

// Nothing has failed, and whoever is working goes on: it takes neither the keyboard nor a click.
void ObszarOsi::pokazSpor() {
  const int sporow = model_.zapis.sporow();
  // Only a changed count brings the plate up. This runs on every change in the model, and without
  // the test ordinary edits would show it again and restart its 15 seconds.
  if (std::exchange(sporow_, sporow) == sporow) return;
  if (!spor_) {
    spor_ =
        plytka(this, Ikona::ostrzezenie,
               new Napis({.tekst = T("An assistant changed the same part of the edit at the "
                                     "same moment. You see its change; undo brings back yours."),
                          .styl = Typo::small(Barwy::ostrzezenie),
                          .wiersze = 0}));
    spor_->setAttribute(Qt::WA_TransparentForMouseEvents);
  }
  spor_->show();
  uloz();
  koniecSporu_.za(15s);
}

// Also sets powod_, so it must run before a reason is written. This plate carries a button and
// therefore does take the mouse.
QWidget* ObszarOsi::brakZrodla() {
  powod_ = new Napis("", Typo::small(Barwy::ostrzezenie));
  auto* const plyta = plytka(this, Ikona::zerwane, powod_);
  plyta->layout()->addWidget(new MurvButton(
      {.tresc = {T("locate file")}, .klik = wskazZrodlo_, .rozmiar = 22, .wysokosc = 22}));
  return plyta;
}

// No value means the source is fine, and hides the plate if there is one. An empty reason stands
// for a missing file, "uprawnienia" for a lack of permission, and other text is translated and
// shown as it comes.
void ObszarOsi::ustawBrakZrodla(const std::optional<std::string>& powod) {
  if (brak_) brak_->setVisible(powod.has_value());
  if (!powod) return;
  const QString plik = QString::fromStdString(model_.nagranie.projekt().info.sciezka.value_or(""));
  ustawBrak(powod->empty() ? T("source file is missing, playback is off: “{0}”", {plik})
            : *powod == "uprawnienia"
                ? T("no permission to read “{0}”, playback is off", {plik})
                : T("cannot open “{0}”, playback is off: {1}", {plik, T(*powod)}));
}

void ObszarOsi::ustawBrak(const QString& tekst) {
  if (!brak_) brak_ = brakZrodla();
  powod_->ustawTekst(tekst);
  brak_->show();
  // The width depends on the text just set, so the layout comes last.
  uloz();
}

QWidget* ObszarOsi::oSkrocie() {
  auto* const plyta = new Szklo({.promien = 16,
                                 .wypelnienie = kryjaca(Barwy::tlo, 0.96),
                                 .barwaRantu = kryjaca(Barwy::ostrzezenie, 0.4)},
                                this);
  plyta->setFixedWidth(440);
  auto* const pion = uklad(plyta, 8);
  pion->setContentsMargins(18, 16, 18, 14);
  auto* const tytul = new QHBoxLayout;
  tytul->setSpacing(8);
  tytul->addWidget(znak(Ikona::ostrzezenie, 16));
  tytul->addWidget(new Napis(T("A lot of unclear speech"), Typo::title(Barwy::ostrzezenie)), 1);
  pion->addLayout(tytul);
  pion->addWidget(new Napis(
      {.tekst = T("Digest had a hard time with this recording. If the project is cut badly, use "
                  "Cleanup for the best result."),
       .styl = Typo::small(Barwy::tekstCichy),
       .wiersze = 0}));
  pion->addWidget(new MurvButton({.tresc = {QString("OK")},
                                  .klik = [plyta] { plyta->hide(); },
                                  .pelny = true,
                                  .wysokosc = 26}),
                  0, Qt::AlignRight);
  return plyta;
}

void ObszarOsi::resizeEvent(QResizeEvent*) { uloz(); }

void ObszarOsi::uloz() {
  tresc_->setGeometry(rect());
  zaslona_->setGeometry(rect());
  // Plates that exist stand 42 pixels apart, at 50, 92 and 134. One not yet made leaves no gap, so
  // without mowa_ the next starts at 50, but a hidden one keeps its place.
  int y = 50;
  for (QWidget* const plyta : {mowa_, brak_, spor_}) {
    if (!plyta) continue;
    // At least 12 pixels stay free on either side: in a width of 800 a plate gets at most 776.
    // Wrapped text then grows in height, which is why the height is asked for at that width.
    const int szerokosc = std::min(plyta->sizeHint().width(), width() - 24);
    plyta->resize(szerokosc, plyta->layout()->hasHeightForWidth()
                                 ? plyta->layout()->totalHeightForWidth(szerokosc)
                                 : plyta->sizeHint().height());
    plyta->move((width() - plyta->width()) / 2, y);
    y += 42;
  }
  if (skrot_) {
    skrot_->resize(skrot_->width(), skrot_->layout()->totalHeightForWidth(skrot_->width()));
    skrot_->move((width() - skrot_->width()) / 2, (height() - skrot_->height()) / 2);
  }
}

}  // namespace muravel::interfejs
