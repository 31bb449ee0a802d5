/*
 * Makes the frame around the screens: a bar with the model menu, a warning about missing models
 * and the program's buttons, and below it the place where pokaz changes the screen. Powloka,
 * MenuModelu and the buttons each listen to the state and refresh themselves from it, so none has
 * to tell another. The rule in maPliki serves both the warning and the menu, which keeps them in
 * agreement about whether Korund can be used.
 */
#include "interface/ekrany/powloka.h"

#include <QUrl>

#include "interface/ekrany/chip_aktualizacji.h"
#include "interface/kontrolki/menu.h"
#include "interface/kontrolki/napisy.h"
#include "interface/kontrolki/przenikanie.h"
#include "interface/kontrolki/przyciski.h"
#include "interface/kontrolki/uklad.h"
#include "interface/malarze/szklo.h"
#include "interface/stan/l10n.h"
#include "interface/stan/stan_aplikacji.h"
#include "interface/stan/uslugi/adresy.h"
#include "interface/stan/uslugi/aktualizator.h"

namespace muravel::interfejs {
namespace {

using namespace std::chrono_literals;

QString qt(const std::string& tekst) { return QString::fromStdString(tekst); }

constexpr std::string_view korund = "korund_wew12d";

// The core lists first what has all its files. The other model always has: the program's own small
// ones take the place of what is missing.
bool maPliki(const StanAplikacji& stan, std::string_view model) {
  // Being listed isn't enough for Korund: it has to come first. The check for an empty list must
  // stand before front(), which needs an element; with no list Korund counts as missing. Any other
  // id is accepted without a look at the list.
  return model != korund ||
         (!stan.listaModeli().empty() && stan.listaModeli().front().id == korund);
}

QString opis(const StanAplikacji& stan, const ModelInfo& model) {
  return stan.znaSlowa(model) ? T(model.opis)
                              : T("Muravel's own small model: hears where people speak, in any "
                                  "language, and takes out the pauses.");
}

// Opens something that lies over the screens. A dot tells that there is news in it.
class PrzyciskNakladki : public MurvButton {
 public:
  // The overlay must have its przycisk, which is read here without a check; PrzyciskiProgramu
  // makes sure of it. The click handler keeps a reference to stan, so the state must outlive the
  // button.
  PrzyciskNakladki(StanAplikacji& stan, const Nakladka& nakladka)
      : MurvButton({.tresc = {Czesc(nakladka.przycisk->ikona).wielkosci(17)},
                    .klik = [&stan, nazwa = nakladka.nazwa] { stan.pokaz(nazwa); },
                    .wysokosc = 28,
                    .dymek = nakladka.przycisk->dymek}),
        kropka_(nakladka.przycisk->kropka) {
    // The dot is asked for only while painting, so any change of state has to repaint the button.
    stan.zmiany.sluchaj(zycie_, [this] { update(); });
  }

 protected:
  void paintEvent(QPaintEvent* zdarzenie) override {
    MurvButton::paintEvent(zdarzenie);
    // kropka_ may be empty, and calling an empty std::function throws, so that is tested first.
    if (!kropka_ || !kropka_()) return;
    QPainter p(this);
    // Drawn after the button so that it lies on top, 1 from the upper and right edges: at a width
    // of 28 it reaches from 19 to 27.
    malujPlyte(p, QRectF(width() - 9, 1, 8, 8), pastylka, Barwy::fiolet);
  }

 private:
  std::function<bool()> kropka_;
  Zycie zycie_;
};

// A newer version has the room above the list of projects, where there is such a list.
class PrzyciskiProgramu : public QWidget {
 public:
  PrzyciskiProgramu(StanAplikacji& stan, const Nakladki& nakladki) : stan_(stan) {
    auto* const rzad = uklad<QHBoxLayout>(this);
    rzad->addWidget(new ChipAktualizacji, 1);
    for (const Nakladka& nakladka : nakladki)
      if (nakladka.przycisk) rzad->addWidget(new PrzyciskNakladki(stan, nakladka));
    rzad->setSpacing(12);
    // Both are listened to, because the width in odswiez depends on the phase as well as on
    // whether there is a newer version.
    stan.zmiany.sluchaj(zycie_, [this] { odswiez(); });
    Aktualizator::wspolny().zmiany.sluchaj(zycie_, [this] { odswiez(); });
    odswiez();
  }

 private:
  void odswiez() {
    const bool szerokie = stan_.wFazie<FazaPusta>() && Aktualizator::wspolny().wydanie();
    setMinimumWidth(szerokie ? 340 : 0);
  }

  StanAplikacji& stan_;
  Zycie zycie_;
};

}  // namespace

Powloka::Powloka(StanAplikacji& stan, const Nakladki& nakladki)
    : stan_(stan),
      braki_(new Napis("", Typo::small(Barwy::ostrzezenie))),
      lepsze_(odnosnikDo(T("better models"), QUrl(stronaParakeeta))),
      ekran_(new Przenikanie(300ms)) {
  auto* belka = new QWidget;
  belka->setFixedHeight(36);
  auto* rzad = uklad<QHBoxLayout>(belka, 12);
  rzad->addWidget(wordmark());
  rzad->addWidget(new MenuModelu(stan));
  rzad->addStretch(1);
  // Against the spacer's stretch of 1 the warning gets nearly all the spare width. While it is
  // hidden, the spacer takes that width and keeps the buttons at the right.
  rzad->addWidget(braki_, 1000);
  rzad->addWidget(lepsze_);
  rzad->addWidget(new PrzyciskiProgramu(stan, nakladki));

  auto* kolumna = uklad(this, 6);
  kolumna->setContentsMargins(16, 6, 16, 16);
  kolumna->addWidget(belka);
  kolumna->addWidget(ekran_, 1);

  stan_.zmiany.sluchaj(zycie_, [this] { odswiez(); });
  odswiez();
}

void Powloka::pokaz(QWidget* ekran) { ekran_->pokaz(ekran); }

void Powloka::odswiez() {
  const auto& zasoby = stan_.zasoby();
  braki_->setVisible(zasoby && !zasoby->kompletne);
  // A warning that isn't hidden means that zasoby is set, so it can be read after that test.
  // isHidden() gives the right answer even before the window is on screen, where isVisible() would
  // be false.
  lepsze_->setVisible(!braki_->isHidden() && !zasoby->wagiParakeeta);
  // Everything below reads zasoby and relies on this.
  if (braki_->isHidden()) return;
  Napis::Opis opis = braki_->opis();
  // Three cases: Korund has its files but the set is incomplete, which gives version, number of
  // problems and folder; only Parakeet's weights are there; or neither is, and the small models do
  // the work.
  opis.tekst = maPliki(stan_, korund)
                   ? T("models {0} incomplete ({1} files): {2}",
                       {qt(zasoby->wersjaModeli), QString::number(zasoby->problemy.size()),
                        qt(zasoby->folderModeli)})
               : zasoby->wagiParakeeta
                   ? T("Korund's models are missing: false starts and filler stay")
                   : T("small models: pauses are cut, words stay unknown");
  opis.wyrownanie = Qt::AlignRight | Qt::AlignVCenter;
  opis.dymek = T("Better models are used as soon as they lie in {0}:", {qt(zasoby->folderModeli)});
  if (!zasoby->wagiParakeeta)
    opis.dymek += "\n• " + T("for words and repeated takes: the public ONNX export of Parakeet TDT "
                             "0.6B v3 (2.5 GB), in the folder parakeet-onnx");
  opis.dymek += "\n• " + T("for everything: Muravel's own package (4.3 GB)");
  // The link gets the same tip as the warning. This comes before opis is moved away in the next
  // line.
  lepsze_->setToolTip(opis.dymek);
  braki_->ustaw(std::move(opis));
}

MenuModelu::MenuModelu(StanAplikacji& stan)
    : stan_(stan),
      nazwa_(new Napis("", Typo::control(Barwy::tekstCichy))),
      wybor_(new MurvButton({.klik = [this] { otworz(); }, .rozmiar = 22})) {
  auto* rzad = uklad<QHBoxLayout>(this);
  rzad->addWidget(nazwa_);
  rzad->addWidget(wybor_);
  stan_.zmiany.sluchaj(zycie_, [this] { odswiez(); });
  odswiez();
}

// The name is shown by one of two widgets: the button when there is more than one model and
// stan_.wDrodze() is false, the plain label otherwise. Both get the new text, so either is right
// when they change places.
void MenuModelu::odswiez() {
  const ModelInfo* const model = stan_.model();
  const QString nazwa = model ? qt(model->nazwa) : T("model");
  const QString dymek = model ? opis(stan_, *model) : QString();
  const bool mozna = !stan_.wDrodze() && stan_.listaModeli().size() > 1;
  nazwa_->setVisible(!mozna);
  wybor_->setVisible(mozna);
  // Starts from the present description, so that the style set in the constructor is kept.
  Napis::Opis napis = nazwa_->opis();
  napis.tekst = nazwa;
  napis.dymek = dymek;
  nazwa_->ustaw(std::move(napis));
  wybor_->zmien([&](MurvButton::Opis& o) {
    o.tresc = {nazwa, Odstep{6}, Ikona::rozwin};
    o.dymek = dymek;
  });
}

// The menu is put together at each click, from the list as it is then.
void MenuModelu::otworz() {
  std::vector<PozycjaMenu> pozycje;
  for (const ModelInfo& model : stan_.listaModeli()) {
    // Starts as an entry that can't be chosen. Only a model with its files gets a handler and its
    // real description, so Korund without files stays in the menu and says why.
    PozycjaMenu pozycja{.etykieta = qt(model.nazwa),
                        .zaznaczona = stan_.model() && stan_.model()->id == model.id,
                        .opis = T("its files are missing")};
    if (maPliki(stan_, model.id)) {
      // The id is copied, as the handler runs later, when the list that `model` refers to may have
      // changed.
      pozycja.klik = [this, id = model.id] { stan_.ustawModel(id); };
      pozycja.opis = opis(stan_, model);
    }
    pozycje.push_back(std::move(pozycja));
  }
  Menu::pokazPod(*wybor_, std::move(pozycje), {.szerokosc = 380, .wysokosc = 48});
}

}  // namespace muravel::interfejs
