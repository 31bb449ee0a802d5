/*
 * Builds the editor's control bar and keeps it in step with the model. Clicks go to the model or
 * to the callbacks handed in and leave the bar itself alone; a refresh that follows the model's
 * change signal reads the state back into icons, labels and tooltips. A change of key bindings
 * leads to the same refresh. The export part is also refreshed by a one-second timer, because its
 * time left moves on even when its progress doesn't. The widgets have to exist before the first
 * refresh, which is why that call ends the constructor.
 */
#include "interface/edytor/transport.h"

#include <QHBoxLayout>
#include <QPainter>
#include <cmath>

#include "interface/edytor/klawisze.h"
#include "interface/kontrolki/plotno.h"
#include "interface/kontrolki/szklo.h"
#include "interface/kontrolki/uklad.h"
#include "interface/malarze/szklo.h"
#include "interface/podstawy/plynnosc.h"
#include "interface/stan/eta.h"
#include "interface/stan/l10n.h"
#include "interface/stan/uslugi/wysylka.h"

namespace muravel::interfejs {
namespace {

using namespace std::chrono_literals;

const QColor przygaszona = argb(0x9EFFFFFF);

MurvButton* przycisk(Tresc tresc, const QString& dymek, std::function<void()> klik,
                     double szerokosc = 40) {
  return new MurvButton(
      {.tresc = std::move(tresc), .klik = std::move(klik), .szerokosc = szerokosc, .dymek = dymek});
}

}  // namespace

// Negative, infinite and NaN times read 0:00.00. There is no field for hours, so 3600 seconds read
// 60:00.00.
QString zegar(double sekundy) {
  if (!std::isfinite(sekundy) || sekundy < 0) sekundy = 0;
  // Rounding to whole hundredths comes before the split, so that a carry reaches the minutes:
  // 59.999 becomes 6000 and reads 1:00.00, not 0:60.00. 75.5 becomes 7550, which gives 1 minute,
  // 75 % 60 = 15 seconds and 50 hundredths.
  const auto setne = static_cast<std::int64_t>(std::llround(sekundy * 100));
  return QString::asprintf("%lld:%02lld.%02lld", static_cast<long long>(setne / 6000),
                           static_cast<long long>(setne / 100 % 60),
                           static_cast<long long>(setne % 100));
}

// A rounded progress bar, used for both the upload and the export. In a tight row it may shrink to
// a third of its width, from 110 pixels to 36.
class Transport::Pasek : public QWidget {
 public:
  Pasek(QColor kolor, int szerokosc) : kolor_(kolor), szerokosc_(szerokosc) {
    setMaximumWidth(szerokosc);
    setFixedHeight(8);
  }
  QSize sizeHint() const override { return {szerokosc_, 8}; }
  QSize minimumSizeHint() const override { return {szerokosc_ / 3, 8}; }
  void ustaw(double ulamek) {
    if (std::exchange(ulamek_, ulamek) != ulamek) update();
  }

 protected:
  void paintEvent(QPaintEvent*) override {
    QPainter p(this);
    p.setRenderHint(QPainter::Antialiasing);
    malujPlyte(p, rect(), pastylka, Barwy::szkloMocne);
    // The fill is never narrower than its height of 8, so that its round ends fit: at 110 pixels a
    // fraction of 0.02 would give 2.2 and is drawn as 8. Fractions above 1 stop at the full width.
    const double ile = std::max(8.0, std::min(ulamek_, 1.0) * width());
    malujPlyte(p, {0, 0, ile, 8}, pastylka, kolor_);
  }

 private:
  QColor kolor_;
  int szerokosc_;
  double ulamek_ = 0;
};

// What the program thinks of the selected piece.
class Transport::Plakietka : public QWidget {
 public:
  void ustaw(const QString& tekst) {
    // This has to precede the early return: a first call with an empty text equals the initial
    // tekst_, and the tag would otherwise stay visible with nothing in it.
    setVisible(!tekst.isEmpty());
    if (std::exchange(tekst_, tekst) == tekst) return;
    const QSizeF caly = Tekst(tekst, Typo::small()).rozmiar();
    rozmiar_ = {static_cast<int>(std::ceil(caly.width())) + 2 * margines,
                static_cast<int>(std::ceil(caly.height())) + 6};
    setAccessibleName(tekst);
    setToolTip(tekst);  // it may be cut off
    // The full text sets the upper limit, so the tag doesn't stretch, while minimumSizeHint lets
    // it shrink to 60 pixels when the row is tight.
    setMaximumWidth(rozmiar_.width());
    setFixedHeight(rozmiar_.height());
    updateGeometry();
    update();
  }
  QSize sizeHint() const override { return rozmiar_; }
  QSize minimumSizeHint() const override {
    return {std::min(rozmiar_.width(), 60), rozmiar_.height()};
  }

 protected:
  void paintEvent(QPaintEvent*) override {
    QPainter p(this);
    p.setRenderHint(QPainter::Antialiasing);
    malujPlyte(p, rect(), pastylka, kryjaca(Barwy::roz, 0.16));
    Tekst(tekst_, Typo::small(Barwy::roz),
          {.szerokosc = double(width() - 2 * margines), .wiersze = 1})
        .maluj(p, rect(), Qt::AlignCenter);
  }

 private:
  static constexpr int margines = 9;
  QString tekst_;
  QSize rozmiar_;
};

// What is said of training material on its way.
class Transport::StanWysylki : public QWidget {
 public:
  StanWysylki()
      : ikona_(new Plotno(MalarzIkony{Ikona::chmuraWysyla, 14, Barwy::tekstCichy})),
        napis_(new Napis(QString())),
        postep_(new Pasek(argb(0xFF00C8FF), 70)) {
    ikona_->setFixedWidth(14);
    auto* const rzad = uklad<QHBoxLayout>(this, 6);
    rzad->setContentsMargins(0, 0, 4, 0);
    rzad->addWidget(ikona_);
    rzad->addWidget(napis_);
    rzad->addWidget(postep_);
    // The upload is shared and not part of the editor's model, so this widget listens for itself
    // and Transport::odswiez leaves it out.
    Wysylka::wspolna().zmiany.sluchaj(zycie_, [this] { odswiez(); });
    odswiez();
  }

  // Where there is little room the clock needs it more: the icon says enough.
  void pokazTekst(bool tak) { napis_->setVisible(tak); }

 private:
  void odswiez() {
    const Wysylka& wysylka = Wysylka::wspolna();
    const QColor kolor = kryjaca(Barwy::tekstCichy, wysylka.gasnie() ? 0.4 : 1);
    setVisible(!wysylka.komunikat().isEmpty());
    // Progress decides the look: while it has a value, the icon shows an upload and the bar is
    // visible; without one the cloud is the finished one and the bar goes.
    ikona_->ustaw({wysylka.postep() ? Ikona::chmuraWysyla : Ikona::chmuraGotowa, 14, kolor});
    napis_->ustaw(
        {.tekst = wysylka.komunikat(),
         .styl = Typo::small(kolor),
         .dymek = T("16 kHz audio and your corrections: what the app learns to cut from")});
    postep_->setVisible(wysylka.postep().has_value());
    postep_->ustaw(wysylka.postep().value_or(0));
  }

  Plotno<MalarzIkony>* ikona_;
  Napis* napis_;
  Pasek* postep_;
  Zycie zycie_;
};

Transport::Transport(ModelEdytora& model, Tryb tryb, Akcje akcje)
    : model_(model), tryb_(tryb), akcje_(std::move(akcje)) {
  setFixedHeight(44);
  const auto narzedzie = [this](Ikona ikona, Narzedzie ktore) {
    return new MurvButton({.tresc = {ikona},
                           .klik = [this, ktore] { model_.widok.ustawNarzedzie(ktore); },
                           .akcent = Qt::white,
                           .szerokosc = 40,
                           .wysokosc = 30});
  };
  auto* const narzedzia = new Szklo({.promien = pastylka, .margines = {3, 3, 3, 3}});
  auto* const obok = uklad<QHBoxLayout>(narzedzia, 2);
  obok->addWidget(wskaznik_ = narzedzie(Ikona::kursor, Narzedzie::wskaznik));
  obok->addWidget(zyletka_ = narzedzie(Ikona::ostrze, Narzedzie::zyletka));

  auto* const rzad = uklad<QHBoxLayout>(this, 8);
  rzad->addWidget(narzedzia);
  rzad->addSpacing(6);
  rzad->addWidget(przycisk({Ikona::poprzedni}, T("previous cut"),
                           [this] { model_.wybor.stepKazde(Wybor::Kierunek::wstecz); }));
  // The tooltips are left empty here and for undo, since odswiezGranie writes them with the
  // current key.
  rzad->addWidget(graj_ = przycisk(
                      {Ikona::odtwarzaj}, {}, [this] { akcja("graj").wykonaj(model_); }, 44));
  rzad->addWidget(przycisk({Ikona::nastepny}, T("next cut"),
                           [this] { model_.wybor.stepKazde(Wybor::Kierunek::dalej); }));
  // The label must remain the last piece of tresc, because odswiezGranie overwrites tresc.back()
  // with the tempo.
  rzad->addWidget(
      fastcut_ = zawszeCaly(new MurvButton(
          {.tresc = {Ikona::blyskawica, Odstep{5}, QString("FastCut")},
           .klik = [this] { model_.odtwarzacz().ustawFastCut(!model_.odtwarzacz().fastCut()); },
           .akcent = akcentLit(tryb),
           .dymek = T("FastCut: up to 2× in long clips, 1× for one second before cuts")})));
  rzad->addWidget(cofnij_ = przycisk({Ikona::cofnij}, {}, [this] { model_.historia.undo(); }));
  rzad->addSpacing(10);
  rzad->addWidget(czas_ = zawszeCaly(new Napis("", Typo::num(15, Barwy::tekst, 600))));
  rzad->addWidget(dlugosc_ = zawszeCaly(new Napis("", Typo::num(15, przygaszona, 600))));
  rzad->addWidget(fragment_ = new Napis("", Typo::num(15, przygaszona, 600)));
  rzad->addWidget(plakietka_ = new Plakietka);
  rzad->addStretch(1);
  rzad->addWidget(wysylka_ = new StanWysylki);
  rzad->addWidget(komunikat_ = new MurvButton({}));
  rzad->addWidget(postep_ = new Pasek(akcent(tryb), 110));
  rzad->addWidget(procent_ = zawszeCaly(new Napis("", Typo::num(13, Barwy::tekstCichy))));
  rzad->addWidget(
      przerwij_ = przycisk(
          {Ikona::zamknij}, T("Cancel export"), [this] { model_.eksport.anuluj(); }, 30));
  if (Plynnosc::wlaczona())
    rzad->addWidget(malowania_ = new Napis("", Typo::murv(11, kryjaca(Barwy::tekstCichy, 0.5))));
  rzad->addWidget(przycisk({QString("?")}, T("keyboard shortcuts (?)"), akcje_.skroty));
  rzad->addWidget(eksport_ =
                      zawszeCaly(new MurvButton({.tresc = {T("Export")},
                                                 .klik = akcje_.eksport,
                                                 .akcent = akcent(tryb),
                                                 .pelny = true,
                                                 .dymek = T("choose a format and save the edit"),
                                                 .wciecie = 6})));
  model.zmiany().sluchaj(zycie_, [this] { odswiez(); });
  // Tooltips name the keys, so new bindings must refresh them even when the model stands still.
  Keymap::wspolny().zmiany.sluchaj(zycie_, [this] { odswiez(); });
  odswiez();
}

void Transport::resizeEvent(QResizeEvent*) { wysylka_->pokazTekst(width() >= 1200); }

void Transport::odswiez() {
  const auto narzedzie = [&](MurvButton* przycisk, Narzedzie ktore, const QString& dymek) {
    przycisk->zmien([&](auto& o) {
      o.dymek = dymek;
      o.pelny = model_.widok.narzedzie() == ktore;
      for (Czesc& czesc : o.tresc) czesc.kolor = o.pelny ? Barwy::tlo : Barwy::tekstCichy;
    });
  };
  narzedzie(wskaznik_, Narzedzie::wskaznik, zKlawiszem(T("pointer (A)"), "wskaznik"));
  narzedzie(zyletka_, Narzedzie::zyletka, zKlawiszem(T("blade (B)"), "zyletka"));
  if (malowania_) malowania_->ustawTekst("paint " + QString::number(Plynnosc::malowan));
  odswiezGranie();
  odswiezFragment();
  odswiezEksport();
}

void Transport::odswiezGranie() {
  const bool gra = model_.glowica.playing(), naKoncu = model_.glowica.naKoncu();
  graj_->zmien([&](auto& o) {
    // Pause wins over the restart icon, which therefore shows only when playback has stopped at
    // the end.
    o.tresc = {gra ? Ikona::pauza : naKoncu ? Ikona::odNowa : Ikona::odtwarzaj};
    o.dymek =
        zKlawiszem(naKoncu ? T("play from the start (Space)") : T("play / pause (Space)"), "graj");
    o.akcent = akcent(tryb_);
    o.pelny = true;
  });
  fastcut_->zmien([&](auto& o) {
    o.pelny = model_.odtwarzacz().fastCut();
    o.tresc.back() = o.pelny ? liczba(model_.odtwarzacz().tempo(), 1) + "×" : "FastCut";
  });
  cofnij_->zmien([&](auto& o) {
    o.dymek = zKlawiszem(T("undo (Ctrl+Z)"), "cofnij");
    // With nothing to undo the button gets no klik, which disables it. Each refresh tests this
    // again, as the history grows and shrinks with the edits.
    o.klik =
        model_.historia.mozeCofnac() ? std::function([this] { model_.historia.undo(); }) : nullptr;
  });
  czas_->ustawTekst(zegar(model_.glowica.playhead()));
  dlugosc_->ustawTekst(zegar(model_.segments().editedDuration()));
}

void Transport::odswiezFragment() {
  const std::optional<int> i = model_.wybor.selection();
  // The index is checked with ma before dlugoscKlipu uses it. Two or more selected segments count
  // as no single one, and then both the description and the tag vanish.
  const bool jeden = i && model_.segments().ma(*i) && model_.wybor.wielo().size() < 2;
  fragment_->setVisible(jeden);
  if (!jeden) return plakietka_->ustaw({});
  // The number counts from 1 and is padded to two digits, so index 4 reads 05.
  fragment_->ustawTekst(QString("%1 %2 %3s")
                            .arg(T("segment"))
                            .arg(*i + 1, 2, 10, QChar('0'))
                            .arg(liczba(model_.segments().dlugoscKlipu(*i), 2)));
  const std::optional<Sugestia>& sugestia = model_.wybor.sugestia();
  // A suggestion for another segment is not shown here; the empty text hides the tag.
  plakietka_->ustaw(sugestia && sugestia->indeks == *i
                        ? T("{0} · suggested removal · Esc cancels", {opis(*sugestia)})
                        : QString());
}

// Only a film takes so long, and only its encoder, which comes after the sound, tells how long.
QString Transport::zostaloEksportu() {
  constexpr double koder = 0.15, gotowe = 0.95;
  const double postep = model_.eksport.postep(), chwila = teraz();
  // Before the encoder's share, or with no export running, the measurement is dropped, so that the
  // next export doesn't inherit an old starting point.
  if (!model_.eksport.trwa() || postep < koder) {
    pomiar_.reset();
    return {};
  }
  // The first call only notes the start. The stored progress then equals the current one, so the
  // test below fails and the division by postep - postepOd, still zero, isn't reached.
  if (!pomiar_) pomiar_ = {.od = chwila, .postepOd = postep, .postep = postep};
  // The end is worked out anew only when progress moves; in between koniec stands and the time
  // left counts down. From 0.15 at 10 s to 0.35 at 20 s, 0.2 took 10 s, so the remaining 0.6 takes
  // 30 s and koniec is 50.
  if (std::exchange(pomiar_->postep, postep) != postep)
    pomiar_->koniec =
        chwila + (gotowe - postep) * (chwila - pomiar_->od) / (postep - pomiar_->postepOd);
  const double zostalo = pomiar_->koniec - chwila;
  // Two seconds of measuring come first, since the pace is hardly known before. Until progress has
  // moved koniec is 0, which makes zostalo negative and keeps the text empty as well.
  return chwila - pomiar_->od > 2 && zostalo > 0.5 ? T("{0} left", {Eta::tekst(zostalo)})
                                                   : QString();
}

void Transport::odswiezEksport() {
  const bool trwa = model_.eksport.trwa();
  // The timer is touched only when it disagrees with the export, so a refresh in between doesn't
  // start its second over. Its tick runs this same method.
  if (trwa != sekunda_.chodzi()) trwa ? sekunda_.co(1s) : sekunda_.stop();
  postep_->setVisible(trwa);
  procent_->setVisible(trwa);
  przerwij_->setVisible(trwa);
  postep_->ustaw(model_.eksport.postep());
  const QString zostalo = zostaloEksportu();
  procent_->ustawTekst(QString::number(static_cast<int>(model_.eksport.postep() * 100)) + "%" +
                       (zostalo.isEmpty() ? "" : " · " + zostalo));
  // While an export runs the button has no klik, so a second one can't be started from here.
  eksport_->zmien([&](auto& o) { o.klik = trwa ? nullptr : akcje_.eksport; });

  const auto& komunikat = model_.eksport.komunikat();
  komunikat_->setVisible(komunikat.has_value());
  if (!komunikat) return;
  using K = Eksport::Komunikat;
  const bool zapisany = komunikat->jaki == K::zapisany, wyslany = komunikat->jaki == K::wyslany;
  const QColor kolor = komunikat->jaki == K::blad ? Barwy::alarm : Barwy::tekstCichy;
  komunikat_->ustaw({.tresc = {zapisany || wyslany          ? Ikona::ptaszek
                               : komunikat->jaki == K::blad ? Ikona::ostrzezenie
                                                            : Ikona::zakaz,
                               Odstep{6}, komunikat->tekst},
                     .klik =
                         [this, zapisany] {
                           // The callback is there for every outcome to keep the button enabled,
                           // and tests zapisany, captured by value, when clicked.
                           if (zapisany) model_.eksport.pokazWFolderze();
                         },
                     .dymek = zapisany ? T("show the exported file in its folder")
                                       : komunikat->tekst,  // it may be cut off
                     .kolorTekstu = kryjaca(kolor, komunikat->gasnie ? 0.4 : 1),
                     .nazwa = komunikat->tekst});
  // Only a file can be shown, but a disabled button would be too dim to read.
  komunikat_->setCursor(zapisany ? Qt::PointingHandCursor : Qt::ArrowCursor);
}

}  // namespace muravel::interfejs
