/*
 * Leads a new user through up to three steps: a greeting, the consent to send material, and the
 * check for updates. Powitanie::pokaz builds a step and gives it a callback that shows the next
 * one; the last step gets koniec_ instead. The answers go to Wysylka and Aktualizator when a
 * button is pressed, before the callback runs. powitanieNaStart decides whether the greeting is
 * shown at all and at which step it begins.
 */
#include "interface/ekrany/powitanie.h"

#include <QPainter>

#include "interface/kontrolki/napisy.h"
#include "interface/kontrolki/przenikanie.h"
#include "interface/kontrolki/przyciski.h"
#include "interface/kontrolki/szklo.h"
#include "interface/kontrolki/uklad.h"
#include "interface/kontrolki/wybor.h"
#include "interface/podstawy/czas.h"
#include "interface/podstawy/srodowisko.h"
#include "interface/stan/l10n.h"
#include "interface/stan/uslugi/adresy.h"
#include "interface/stan/uslugi/aktualizator.h"
#include "interface/stan/uslugi/wysylka.h"

namespace muravel::interfejs {
namespace {

using namespace std::chrono_literals;

constexpr int szerokosc = 608;

// Brings a control in after a while: it fades in and rises to its place. Before that it can't be
// used.
class Wejscie : public QWidget {
 public:
  // Takes the control over as its child. zDolu is the part of the control's height from which it
  // rises; 0 only fades it in. The wait counts from here, not from when the step is shown.
  Wejscie(Kontrolka* kontrolka, std::chrono::milliseconds po, std::chrono::milliseconds czas,
          double zDolu = 0)
      : kontrolka_(kontrolka), czas_(czas), zDolu_(zDolu) {
    kontrolka_->setParent(this);
    kontrolka_->hide();
    zwloka_.za(po);
  }

  // A control 40 high with zDolu 0.25 asks for 50, so its picture can start 10 lower and still
  // fit. The room is the same throughout, and the column doesn't move when the control arrives.
  QSize sizeHint() const override {  // with the room below from where it comes
    const QSize rozmiar = kontrolka_->sizeHint();
    return {rozmiar.width(), qRound(rozmiar.height() * (1 + zDolu_))};
  }

 protected:
  void resizeEvent(QResizeEvent*) override {
    // The control lies at the top of the room, just where its picture comes to rest, so the swap
    // of one for the other isn't seen.
    kontrolka_->setGeometry(0, 0, width(), kontrolka_->sizeHint().height());
  }
  // Empty, yet needed: QWidget's own handler would ignore the press, and the release would then
  // not come here.
  void mousePressEvent(QMouseEvent*) override {}
  void mouseReleaseEvent(QMouseEvent*) override {  // nobody has to wait until it stands
    if (ruch_.trwa()) kontrolka_->kliknij();
  }
  // At value 0.5, with zDolu 0.25 and a height of 40, the picture is half opaque and 5 below its
  // place.
  void paintEvent(QPaintEvent*) override {
    if (obraz_.isNull()) return;
    QPainter p(this);
    p.setOpacity(ruch_.wartosc());
    p.drawPixmap(QPointF(0, (1 - ruch_.wartosc()) * zDolu_ * kontrolka_->height()), obraz_);
  }

 private:
  // One picture stands in for the control during the whole movement; the control itself stays
  // hidden until that is over.
  void zacznij() {
    obraz_ = zdjecie(*kontrolka_);
    ruch_.idz(1, czas_, QEasingCurve::OutCubic);
  }
  void klatka() {
    update();
    if (ruch_.wartosc() < 1) return;
    // Dropped before the control is shown, so that paintEvent draws nothing underneath it.
    obraz_ = {};
    kontrolka_->show();
    const QWidget* const klawiatura = window()->focusWidget();
    // Takes the focus only when no widget in the window has it, or when the one that has it
    // contains this. Someone who has already moved to another control isn't pulled away.
    if (kontrolka_->focusPolicy() != Qt::NoFocus && (!klawiatura || klawiatura->isAncestorOf(this)))
      kontrolka_->setFocus();
  }

  Kontrolka* kontrolka_;
  std::chrono::milliseconds czas_;
  double zDolu_;
  QPixmap obraz_;
  Ruch ruch_{0, [this] { klatka(); }};
  Minutnik zwloka_{[this] { zacznij(); }};
};

// The column in which a step stands.
QVBoxLayout* kolumnaKroku(QWidget& krok) {
  auto* const kolumna = kolumnaEkranu(krok, szerokosc);
  // The upper of two equal stretches. Each step adds the lower one after its content, which puts
  // the content in the middle.
  kolumna->addStretch(1);
  return kolumna;
}

void dodajTekst(QVBoxLayout& kolumna, const QString& tytul, const QStringList& akapity) {
  StylTekstu styl = Typo::murv(15, Barwy::tekst);
  styl.interlinia = 1.45;
  kolumna.addWidget(new Napis({.tekst = tytul, .styl = Typo::naglowek(), .wiersze = 0}));
  for (const QString& akapit : akapity) {
    // The gap goes before a paragraph, so none is left after the last one; the caller sets the
    // space that follows.
    kolumna.addSpacing(16);
    kolumna.addWidget(new Napis({.tekst = akapit, .styl = styl, .wiersze = 0}));
  }
}

// The title starts after 30 ms and stands at 730. The line below it and the button start together
// at 1100, and both are in place at 1700.
QWidget* krokWitaj(std::function<void()> dalej) {
  auto* const krok = new QWidget;
  auto* const kolumna = kolumnaKroku(*krok);
  kolumna->addWidget(
      new FalaZnak({.gora = Barwy::niebieskiJasny, .dol = Barwy::niebieski, .skala = 2}, 1,
                   {320, 160}, FalaZnak::Spoczynek::poChwili),
      0, Qt::AlignHCenter);
  kolumna->addSpacing(28);
  kolumna->addWidget(new Wejscie(new Napis({.tekst = T("Welcome to Muravel"),
                                            .styl = Typo::murv(40, Barwy::tekst, 700),
                                            .wyrownanie = Qt::AlignCenter}),
                                 30ms, 700ms, 0.25));
  kolumna->addWidget(new Wejscie(new Napis({.tekst = T("Let’s get some stuff sorted first."),
                                            .styl = Typo::murv(18, Barwy::tekstCichy),
                                            .wyrownanie = Qt::AlignCenter}),
                                 1100ms, 600ms, 0.3));
  kolumna->addSpacing(30);
  kolumna->addWidget(new Wejscie(przyciskNiebieski(T("Continue"), std::move(dalej)), 1100ms, 600ms),
                     0, Qt::AlignHCenter);
  kolumna->addStretch(1);
  return krok;
}

QWidget* krokProgramu(std::function<void()> dalej) {
  auto* const krok = new QWidget;
  auto* const kolumna = kolumnaKroku(*krok);
  dodajTekst(
      *kolumna, T("Will you help teach Muravel?"),
      {T("Muravel learns to cut from real edits. If you agree, we send the sound from your "
         "projects (no picture) and your cut corrections."),
       T("They are used only to train cutting models. Never for voice synthesis or cloning."),
       T("Send only recordings you hold the rights to and that the recorded people agreed "
         "to. Working on a client's job? Switch this off in settings for that time; one "
         "button there also deletes everything you have sent."),
       T("We also learn how long analyses take and on what kind of computer.")});
  kolumna->addSpacing(20);
  auto* const odnosniki = new QHBoxLayout;
  odnosniki->setSpacing(20);
  for (const QString& tekst : {T("How we handle your data"), T("Privacy notice")})
    odnosniki->addWidget(odnosnikDo(tekst, adresy().prywatnosc));
  odnosniki->addStretch(1);
  kolumna->addLayout(odnosniki);
  kolumna->addSpacing(28);

  auto* const odpowiedzi = new QHBoxLayout;
  odpowiedzi->setSpacing(10);
  // Makes the handler for either answer, each with its own copy of dalej. The parameter has been
  // moved from by then and can't be used further down. The answer is set before dalej(), which
  // brings on the next step in place of this one.
  const auto odpowiedz = [dalej = std::move(dalej)](bool zgadzaSie) {
    return [dalej, zgadzaSie] {
      Wysylka::ustawZgode(zgadzaSie);
      dalej();
    };
  };
  odpowiedzi->addWidget(przyciskNiebieski(T("I'm in"), odpowiedz(true)));
  odpowiedzi->addWidget(new MurvButton({.tresc = {T("Not now")}, .klik = odpowiedz(false)}));
  odpowiedzi->addStretch(1);
  kolumna->addLayout(odpowiedzi);
  kolumna->addStretch(1);
  return krok;
}

class KrokAktualizacji : public QWidget {
 public:
  explicit KrokAktualizacji(std::function<void()> dalej) {
    auto* const kolumna = kolumnaKroku(*this);
    dodajTekst(
        *kolumna, T("Updates"),
        {T("Muravel can check whether a newer version exists and tell you when there is one. It "
           "never installs anything without asking."),
         T("Checking means one request to our server, carrying the version you are running. If you "
           "turn this off, you can still check by hand in the settings.")});
    kolumna->addSpacing(20);
    // Has no handler of its own: its value is read when the button below is pressed, so ticking it
    // changes nothing until then.
    auto* const sprawdzaj = new PoleWyboru({.wartosc = Aktualizator::automatyczne(),
                                            .etykieta = T("Check for updates automatically")});
    kolumna->addWidget(sprawdzaj);
    kolumna->addSpacing(28);
    dalej_ = przyciskNiebieski(T("Get started"), [sprawdzaj, dalej = std::move(dalej)] {
      Aktualizator::wspolny().ustawAutomatyczne(sprawdzaj->wartosc());
      dalej();
    });
    kolumna->addWidget(dalej_, 0, Qt::AlignLeft);
    kolumna->addStretch(1);
  }

 protected:
  // The focus is set when the step appears, so the keyboard can finish the greeting at once.
  void showEvent(QShowEvent*) override { dalej_->setFocus(); }

 private:
  MurvButton* dalej_;
};

}  // namespace

Powitanie::Powitanie(KrokPowitania krok, std::function<void()> koniec)
    : koniec_(std::move(koniec)), krok_(new Przenikanie(350ms)) {
  uklad(this)->addWidget(krok_);
  pokaz(krok);
}

// Goes only forward: each callback names the step after its own. koniec_ is copied into the last
// step, so this object keeps its own.
void Powitanie::pokaz(KrokPowitania krok) {
  switch (krok) {
    case KrokPowitania::witaj:
      return krok_->pokaz(krokWitaj([this] { pokaz(KrokPowitania::program); }));
    case KrokPowitania::program:
      return krok_->pokaz(krokProgramu([this] { pokaz(KrokPowitania::aktualizacje); }));
    case KrokPowitania::aktualizacje:
      return krok_->pokaz(new KrokAktualizacji(koniec_));
  }
}

std::optional<KrokPowitania> powitanieNaStart() {
  // Once the question has been asked, only powitanieZawsze brings the greeting back. The other
  // setting just picks the step: with powitanieZawsze on, "program" starts at the consent, and a
  // value that is neither of the two starts at the greeting.
  if (Wysylka::zapytano() && !srodowisko::powitanieZawsze.wlaczona()) return std::nullopt;
  if (srodowisko::powitanie.rowna("program")) return KrokPowitania::program;
  if (srodowisko::powitanie.rowna("aktualizacje")) return KrokPowitania::aktualizacje;
  return KrokPowitania::witaj;
}

}  // namespace muravel::interfejs
