#include "interface/ekrany/zgloszenie.h"

#include "interface/kontrolki/napisy.h"
#include "interface/kontrolki/pola.h"
#include "interface/kontrolki/przyciski.h"
#include "interface/kontrolki/tafla.h"
#include "interface/kontrolki/uklad.h"
#include "interface/stan/l10n.h"
#include "interface/stan/stan_aplikacji.h"
#include "interface/stan/uslugi/konto.h"

namespace muravel::interfejs {
namespace {

Napis* notka(const QString& tekst, QColor kolor = Barwy::tekstCichy) {
  return new Napis({.tekst = tekst, .styl = Typo::small(kolor), .wiersze = 0});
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
    auto* const pole = new PoleWierszy({.zmiana =
                                            [this](const QString& tekst) {
                                              tekst_ = tekst;
                                              odswiez();
                                            },
                                        .nazwa = T("Report a problem or an idea")});
    pion->addWidget(pole);
    pion->addWidget(blad_);
    pion->addLayout(
        przyciski({new MurvButton({.tresc = {T("Cancel")}, .klik = zamknij_}), wyslij_}));
    setFocusProxy(pole);
    odswiez();
  }

 protected:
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
    blad_->setVisible(!blad_->opis().tekst.isEmpty());
    wyslij_->ustaw({.tresc = {wysyla_ ? T("Sending") : T("Send")},
                    .klik = wysyla_ || tekst_.trimmed().isEmpty() ? nullptr : std::function([this] {
                      uruchom(wyslij());
                    }),
                    .pelny = true,
                    .wciecie = 6});
  }

  QCoro::Task<> wyslij() {
    wysyla_ = true;
    blad_->ustawTekst({});
    odswiez();
    const bool poszlo =
        co_await Konto::wspolne().zglos(zycie_, stan_.kontekstZgloszenia(), tekst_.toStdString());
    wysyla_ = false;
    if (poszlo) co_return podziekuj();
    blad_->ustawTekst(T("Could not send. Check your connection and try again."));
    odswiez();
    setFocus();  // the button that had the keyboard was disabled meanwhile
  }

  void podziekuj() {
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
  QString tekst_;
  bool wysyla_ = false;
  QWidget* tresc_;  // until it is sent
  Napis* blad_;
  MurvButton* wyslij_;
  Zycie zycie_;
};

}  // namespace

QWidget* oknoZgloszenia(StanAplikacji& stan, std::function<void()> zamknij, QWidget& gdzie) {
  return new Tafla(new OknoZgloszenia(stan, zamknij), zamknij, {24, 20, 24, 24}, &gdzie);
}

}  // namespace muravel::interfejs
