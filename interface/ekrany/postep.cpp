/*
 * Shows the stage of the work, a bar with its percentage and the time left. Two things drive it: a
 * change of state runs odswiez, which takes the text, fraction and colours from FazaPraca, and
 * each frame runs klatka, which moves the light and reads the estimate anew. Frames run only
 * between showEvent and hideEvent.
 */
#include "interface/ekrany/postep.h"

#include <cmath>

#include "interface/kontrolki/napisy.h"
#include "interface/kontrolki/szklo.h"
#include "interface/kontrolki/uklad.h"
#include "interface/stan/l10n.h"
#include "interface/stan/stan_aplikacji.h"

namespace muravel::interfejs {

// Fills from the left, with a light that runs over what is full.
class PasekPostepu : public Kontrolka {
 public:
  PasekPostepu() {
    setFixedSize(440, 14);
    setAccessibleName(T("progress"));
  }

  void ustaw(double ulamek, QColor akcent, QColor jasny) {
    // A negative fraction comes here too, since odswiez sets the bar before it hides it; it counts
    // as 0.
    ulamek_ = std::clamp(ulamek, 0.0, 1.0);
    akcent_ = akcent;
    jasny_ = jasny;
    update();
  }
  void ustawBlask(double faza) {
    faza_ = faza;
    update();
  }

  QAccessible::Role rola() const override { return QAccessible::ProgressBar; }
  std::optional<Zakres> zakres() const override { return Zakres{.wartosc = ulamek_}; }

 protected:
  void stanSieZmienil() override {}
  void paintEvent(QPaintEvent*) override {
    QPainter p(this);
    malujPlyte(p, rect(), pastylka, Barwy::szklo);
    // Never narrower than the bar is high, so the rounded ends keep their shape. On a bar of 440
    // by 14 a fraction of 0.01 would give 4.4 and is drawn as 14; 0.5 gives 220.
    const double szer = std::clamp(width() * ulamek_, double(height()), double(width()));
    const QRectF pelne(0, 0, szer, height());
    QLinearGradient barwa(0, 0, 0, height());
    barwa.setColorAt(0, jasny_);
    barwa.setColorAt(1, akcent_);
    malujPlyte(p, pelne, pastylka, barwa);

    constexpr double szerBlasku = 90;
    // The light starts wholly left of the bar and ends just past the full part, so its jump back
    // isn't seen. With 220 filled, its left edge goes from -90 at phase 0 through 65 at 0.5 to 220
    // at 1.
    const double lewo = (szer + szerBlasku) * faza_ - szerBlasku;
    QLinearGradient blask(lewo, 0, lewo + szerBlasku, 0);
    blask.setColorAt(0, biel(0));
    blask.setColorAt(0.5, biel(0.42));
    blask.setColorAt(1, biel(0));
    malujPlyte(p, pelne, pastylka, blask);
    malujRant(p, rect(), pastylka, 1);
  }

 private:
  double ulamek_ = 0, faza_ = 0;
  QColor akcent_, jasny_;
};

EkranPostepu::EkranPostepu(StanAplikacji& stan)
    : stan_(stan),
      fala_(new FalaZnak({}, 3.1, {232, 88}, FalaZnak::Spoczynek::nigdy)),
      etap_(new Napis({.styl = Typo::naglowek(), .wyrownanie = Qt::AlignCenter, .wiersze = 0})),
      pasek_(new PasekPostepu),
      procent_(new Napis({}, Typo::num(15, Barwy::tekst, 600))),
      zostalo_(new Napis({}, Typo::num(15, Barwy::tekstCichy))) {
  QVBoxLayout* const kolumna = kolumnaEkranu(*this, 820);
  kolumna->addStretch();
  kolumna->addWidget(fala_, 0, Qt::AlignHCenter);
  kolumna->addSpacing(20);
  kolumna->addWidget(etap_);
  kolumna->addSpacing(24);
  kolumna->addWidget(pasek_, 0, Qt::AlignHCenter);
  kolumna->addSpacing(14);
  auto* linia = new QHBoxLayout;
  linia->setSpacing(14);
  linia->addStretch();
  linia->addWidget(procent_);
  linia->addWidget(zostalo_);
  linia->addStretch();
  kolumna->addLayout(linia);
  kolumna->addStretch();
  stan_.zmiany.sluchaj(zycie_, [this] { odswiez(); });
  odswiez();
}

void EkranPostepu::showEvent(QShowEvent*) { klatki_.start(); }
void EkranPostepu::hideEvent(QHideEvent*) { klatki_.stop(); }

void EkranPostepu::odswiez() {
  // Outside FazaPraca there is nothing to read, so the last picture stays.
  const auto* praca = stan_.wFazie<FazaPraca>();
  if (!praca) return;
  const QColor barwa = akcent(stan_.tryb());
  fala_->ustawKolory(mieszanka(barwa, Qt::white, 0.42), barwa, barwa);
  etap_->ustawTekst(etapPoLudzku(praca->tekst));
  pasek_->ustaw(praca->ulamek, barwa, akcentLit(stan_.tryb()));
  procent_->ustawTekst(QString::number(std::lround(praca->ulamek * 100)) + '%');
  // A negative fraction hides the bar and the number; the stage and the time left don't depend on
  // it.
  pasek_->setVisible(praca->ulamek >= 0);
  procent_->setVisible(praca->ulamek >= 0);
  // A step of no time: brings the time left up to date without moving the light on.
  klatka(0);
}

// Takes the seconds since the last frame, so the light keeps its speed at any frame rate. The sum
// wraps at the period: 1.5 + 0.2 becomes 0.1, which is phase 0.0625.
void EkranPostepu::klatka(double sekundy) {
  constexpr double okresBlasku = 1.6;
  sekundy_ = std::fmod(sekundy_ + sekundy, okresBlasku);
  pasek_->ustawBlask(sekundy_ / okresBlasku);
  const auto [co, ile] = stan_.eta().stan();
  zostalo_->ustawTekst(co == StanEty::zostalo  ? T("{0} left", {Eta::tekst(ile)})
                       : co == StanEty::koncze ? T("finishing…")
                                               : QString());
  zostalo_->setVisible(co != StanEty::brak);
}

}  // namespace muravel::interfejs
