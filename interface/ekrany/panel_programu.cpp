/*
 * Shows the consent to send training material and lets the user have what was sent deleted. The
 * deletion goes from the button to a question card, and from there to the coroutine usun, which
 * waits for the service and writes the outcome under the button. What is on show depends on
 * whether pytanie_ is hidden, on usuwa_ and on the text of wynik_; pokazUsuwanie turns these into
 * the state of the widgets and has to run after one of them changes.
 */
#include "interface/ekrany/panele_ustawien.h"
#include "interface/kontrolki/przyciski.h"
#include "interface/kontrolki/szklo.h"
#include "interface/kontrolki/uklad.h"
#include "interface/kontrolki/wybor.h"
#include "interface/stan/l10n.h"
#include "interface/stan/uslugi/adresy.h"
#include "interface/stan/uslugi/konto.h"
#include "interface/stan/uslugi/wysylka.h"

namespace muravel::interfejs {
namespace {

class PanelProgramu : public QWidget {
 public:
  // The order counts: potwierdzenie() sets pytanie_ and anuluj_, and pokazUsuwanie reads usun_,
  // pytanie_ and wynik_, which hold no valid pointer until they are assigned here. So it comes
  // last.
  PanelProgramu() {
    auto* const pion = uklad(this, 10);
    pion->addWidget(new PoleWyboru({.wartosc = Wysylka::wlaczona(),
                                    .etykieta = T("Help improve Muravel"),
                                    .zmiana = Wysylka::ustawZgode}));
    for (const QString& tekst :
         {T("Muravel learns to cut from real edits. If you agree, we send the sound from your "
            "projects (no picture) and your cut corrections."),
          T("They are used only to train cutting models. Never for voice synthesis or cloning."),
          T("Send only recordings you hold the rights to and that the recorded people agreed to."),
          T("We also learn how long analyses take and on what kind of computer."),
          T("Muravel works the same without the programme.")})
      pion->addWidget(notka(tekst));
    pion->addSpacing(8);
    pion->addWidget(kreska());
    pion->addSpacing(8);

    pion->addWidget(naglowekSekcji(T("Withdraw your data")));
    pion->addWidget(
        notka(T("Deletes all material that this computer sent from our service. Your "
                "projects stay as they are. This cannot be undone.")));
    // Made without a click handler; pokazUsuwanie gives it one, since that depends on usuwa_.
    pion->addWidget(usun_ = new MurvButton({.tresc = {QString("Delete My Data")}, .rozmiar = 26}),
                    0, Qt::AlignLeft);
    pion->addWidget(potwierdzenie());
    pion->addWidget(wynik_ = notka());
    pion->addSpacing(8);
    pion->addWidget(odnosnikDo(T("Read the policy"), adresy().prywatnosc));
    pion->addStretch(1);
    pokazUsuwanie();
  }

 private:
  // Builds the question once and leaves it hidden, so that the first pokazUsuwanie finds it closed
  // and shows the delete button.
  QWidget* potwierdzenie() {
    pytanie_ = new Szklo({.promien = 16, .wypelnienie = biel(0.04)});
    auto* const pion = uklad(pytanie_, 10);
    pion->setContentsMargins(14, 12, 14, 12);
    pion->addWidget(new Napis({.tekst = T("Delete your material from our server?"),
                               .styl = Typo::strong(),
                               .wiersze = 0}));
    pion->addWidget(
        notka(T("Everything sent to the improvement programme is deleted. Your "
                "projects are not affected. This cannot be undone.")));
    auto* const rzad = new QHBoxLayout;
    rzad->setSpacing(8);
    rzad->addWidget(new MurvButton({.tresc = {QString("Delete Permanently")},
                                    .klik = [this] { uruchom(usun()); },
                                    .akcent = Barwy::alarm,
                                    .pelny = true,
                                    .rozmiar = 26}));
    rzad->addWidget(
        anuluj_ = new MurvButton(
            {.tresc = {QString("Cancel")}, .klik = [this] { zapytaj(false); }, .rozmiar = 26}));
    rzad->addStretch(1);
    pion->addLayout(rzad);
    pytanie_->hide();
    return pytanie_;
  }

  // Opens or closes the question. The focus goes to Cancel when it opens, so a key pressed by
  // habit doesn't delete, and back to the delete button when it closes. Visibility is settled
  // before that, so the focus lands on something that is shown.
  void zapytaj(bool tak) {
    pytanie_->setVisible(tak);
    pokazUsuwanie();
    (tak ? anuluj_ : usun_)->setFocus(Qt::TabFocusReason);
    if (tak) przewinDo(*pytanie_);
  }

  // isHidden() tells whether the card itself was hidden. isVisible() would also be false while the
  // whole panel is not on screen yet, as it is when the constructor calls this.
  void pokazUsuwanie() {
    usun_->setVisible(pytanie_->isHidden());
    // While a deletion runs the button has no handler, so a second one can't be started from it.
    // std::function is spelled out because a lambda and nullptr have no common type.
    usun_->zmien(
        [this](auto& o) { o.klik = usuwa_ ? nullptr : std::function([this] { zapytaj(true); }); });
    wynik_->setVisible(!wynik_->opis().tekst.isEmpty());
  }

  // usuwa_ is set and the old result cleared before zapytaj(false), because that call refreshes
  // the widgets from both. At the end the flag and the text again change first, and pokazUsuwanie
  // follows. A failure ends in the same place, so the button comes back to life after it too.
  QCoro::Task<> usun() {
    usuwa_ = true;
    wynik_->ustawTekst({});
    zapytaj(false);
    QString wynik;
    try {
      const Konto::UsunieteDane usuniete = co_await Konto::usunMojeDane(zycie_);
      wynik = usuniete.mielismyDane
                  ? T("Deleted. Packages removed: {0}.", {QString::number(usuniete.paczek)})
                  : T("We did not have any of your data.");
    } catch (const std::exception& blad) {
      wynik = T("Failed: {0}", {tekstBleduRdzenia(blad)});
    }
    usuwa_ = false;
    wynik_->ustawTekst(wynik);
    pokazUsuwanie();
  }

  MurvButton *usun_, *anuluj_;
  Szklo* pytanie_;
  Napis* wynik_;
  bool usuwa_ = false;
  Zycie zycie_;
};

}  // namespace

QWidget* panelProgramu() { return new PanelProgramu; }

}  // namespace muravel::interfejs
