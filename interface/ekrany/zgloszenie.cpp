/*
 * Takes a written report, sends it through Konto::zglos and shows how that went. Text, error and
 * progress live in one Szkic for the whole process; the window only displays and edits it. Typing
 * stores the text and calls odswiez, while wyslijSzkic changes the draft and notifies, upon which
 * an open window refreshes or, on arrival, turns into a thank-you. A window opened while a report
 * is under way therefore shows that too.
 */
#include "interface/ekrany/zgloszenie.h"

#include "interface/ekrany/panele_ustawien.h"
#include "interface/kontrolki/pola.h"
#include "interface/kontrolki/przyciski.h"
#include "interface/kontrolki/tafla.h"
#include "interface/kontrolki/uklad.h"
#include "interface/stan/l10n.h"
#include "interface/stan/stan_aplikacji.h"
#include "interface/stan/uslugi/konto.h"

namespace muravel::interfejs {
namespace {

// The report as it was written so far. It outlives its window until it has arrived: whoever closes
// that, or learns that sending failed, finds his words again.
struct Szkic {
  QString tekst, blad;
  bool wysylany = false;
  bool doszedl = false;
  Zmiany zmiany;
};

// Made with new and never deleted, so a sending that is still under way can hold its reference up
// to the end of the process.
Szkic& szkic() {
  static Szkic& szkic = *new Szkic;
  return szkic;
}

// kontekst is taken by value because the coroutine still needs it after its caller has returned.
// An empty answer from zglos means success; otherwise it is the error to show.
QCoro::Task<> wyslijSzkic(std::string kontekst) {
  Szkic& s = szkic();
  // A copy of what is sent, since the user can go on typing meanwhile. The draft is cleared only
  // if it still equals the copy: with "ab" sent and "abc" now in the field, "abc" stays.
  const QString tekst = s.tekst;
  s.wysylany = true;
  // Must be reset before the first notification, or a window would take an earlier success for
  // this one and say thanks at once.
  s.doszedl = false;
  s.blad.clear();
  s.zmiany.powiadom();
  s.blad = co_await Konto::zglos(Zycie::procesu(), kontekst, tekst.toStdString());
  s.wysylany = false;
  s.doszedl = s.blad.isEmpty();
  if (s.doszedl && s.tekst == tekst) s.tekst.clear();
  s.zmiany.powiadom();
}

class OknoZgloszenia : public QWidget {
 public:
  OknoZgloszenia(StanAplikacji& stan, std::function<void()> zamknij)
      : stan_(stan),
        zamknij_(std::move(zamknij)),
        tresc_(new QWidget),
        blad_(notka({}, Barwy::alarm)),
        wyslij_(new MurvButton({})) {
    setFixedWidth(460);
    auto* const okno = uklad(this, 14);
    okno->addWidget(naglowekOkna(T("Report a problem or an idea"), zamknij_));
    okno->addWidget(tresc_);

    auto* const pion = uklad(tresc_, 14);
    pion->addWidget(notka(
        T("Write what happened, or what you wish worked differently. We attach your app version "
          "and system automatically, so you do not need to.")));
    pion->addWidget(
        notka(T("Also attached: which screen and mode are open, how long the open recording is "
                "and how many cuts it has, your processor and memory, and a number that tells "
                "this computer from others.")));
    auto* const pole = new PoleWierszy({.tekst = szkic().tekst,
                                        .zmiana =
                                            [this](const QString& tekst) {
                                              szkic().tekst = tekst;
                                              odswiez();
                                            },
                                        .nazwa = T("Report a problem or an idea")});
    pion->addWidget(pole);
    pion->addWidget(blad_);
    pion->addLayout(
        przyciski({new MurvButton({.tresc = {T("Cancel")}, .klik = zamknij_}), wyslij_}));
    setFocusProxy(pole);
    szkic().zmiany.sluchaj(zycie_, [this] {
      // After the thank-you the error text and the Send button are gone with tresc_, so later news
      // must not reach odswiez.
      if (!pisze_) return;
      szkic().doszedl ? podziekuj() : odswiez();
    });
    odswiez();
  }

 protected:
  // Lands in the text field, which is the focus proxy.
  void showEvent(QShowEvent*) override { setFocus(); }

 private:
  static QHBoxLayout* przyciski(std::initializer_list<MurvButton*> ktore) {
    auto* const rzad = new QHBoxLayout;
    rzad->setSpacing(8);
    rzad->addStretch(1);
    for (MurvButton* const przycisk : ktore) rzad->addWidget(przycisk);
    return rzad;
  }

  void odswiez() {
    const Szkic& s = szkic();
    blad_->ustawTekst(s.blad);
    blad_->setVisible(!s.blad.isEmpty());
    // Else the keyboard goes on to the button that closes the window.
    if (s.wysylany && wyslij_->hasFocus()) tresc_->setFocus();
    // While a report is being sent, or if the text is blank, the button has no action, so one
    // window can't start a second sending during the first.
    wyslij_->ustaw(
        {.tresc = {s.wysylany ? T("Sending") : T("Send")},
         .klik = s.wysylany || s.tekst.trimmed().isEmpty() ? nullptr : std::function([this] {
           uruchom(wyslijSzkic(stan_.kontekstZgloszenia()));
         }),
         .pelny = true,
         .wciecie = 6});
    // Gives the keyboard, parked on tresc_ during the sending, back to the text field.
    if (!s.wysylany && tresc_->hasFocus()) setFocus();
  }

  // pisze_ goes first, as it bars odswiez from the widgets that are deleted here. They are hidden
  // at once because deleteLater acts only later, and the Close button takes the focus they lose.
  void podziekuj() {
    pisze_ = false;
    tresc_->hide();
    tresc_->deleteLater();
    auto* const okno = static_cast<QVBoxLayout*>(layout());
    okno->addWidget(notka(
        T("Sent. Thank you, this goes straight to the person who writes the app."), Barwy::tekst));
    auto* const gotowe = new MurvButton({.tresc = {T("Close")}, .klik = zamknij_});
    okno->addLayout(przyciski({gotowe}));
    gotowe->setFocus();
  }

  StanAplikacji& stan_;
  std::function<void()> zamknij_;
  bool pisze_ = true;  // until it is sent
  QWidget* tresc_;     // meanwhile
  Napis* blad_;
  MurvButton* wyslij_;
  Zycie zycie_;
};

}  // namespace

QWidget* oknoZgloszenia(StanAplikacji& stan, std::function<void()> zamknij, QWidget& gdzie) {
  return new Tafla(new OknoZgloszenia(stan, zamknij), zamknij, {24, 20, 24, 24}, &gdzie);
}

}  // namespace muravel::interfejs
