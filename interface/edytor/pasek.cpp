/*
 * Lays out the toolbar's row once, in the constructor, and from then on rewrites its texts,
 * tooltips and lit buttons from the model. Clicks either change the model or call one of the
 * callbacks in Akcje. Changes announced by the model lead back to odswiez(), which reads the state
 * afresh, so the buttons keep no state of their own. The exception is suwakLuzu_, which the owner
 * reports through ustawSuwakLuzu().
 */
#include "interface/edytor/pasek.h"

#include <QHBoxLayout>
#include <QMouseEvent>
#include <cmath>

#include "interface/edytor/klawisze.h"
#include "interface/ekrany/chip_aktualizacji.h"
#include "interface/kontrolki/uklad.h"
#include "interface/malarze/czasy.h"
#include "interface/stan/l10n.h"

namespace muravel::interfejs {
namespace {

// The project's name, and below it only what went wrong with saving. A click saves under another.
class Projekt : public Kontrolka {
 public:
  // The two labels are made by the toolbar, which keeps its own pointers to them and fills them in
  // odswiez(). Here they are just placed, one above the other, so they live as long as this
  // control does.
  Projekt(Napis* nazwa, Napis* zapis, std::function<void()> klik) : klik_(std::move(klik)) {
    auto* const pion = uklad(this);
    pion->addWidget(nazwa);
    pion->addWidget(zapis);
    // A long project name may not take the room of the numbers and buttons to its right.
    setMaximumWidth(320);
    setAccessibleName(T("Save As"));
    aktywna(true);
  }
  void kliknij() override { klik_(); }

 protected:
  // The tip is put together each time it is asked for, not once at construction. It has to be set
  // before the base class handles the event, since that is where the tip gets shown.
  bool event(QEvent* zdarzenie) override {
    if (zdarzenie->type() == QEvent::ToolTip)
      setToolTip(zKlawiszem(T("Save As") + " (Ctrl+Shift+S)", "zapiszJako"));
    return Kontrolka::event(zdarzenie);
  }

 private:
  std::function<void()> klik_;
};

// Rounds to the nearest: 0.0126 s gives 13, where a bare cast would cut 12.6 down to 12.
int milisekundy(double sekundy) { return static_cast<int>(std::lround(sekundy * 1000)); }

}  // namespace

PasekEdytora::PasekEdytora(ModelEdytora& model, StanAplikacji& stan, Tryb tryb,
                           const Nakladki& nakladki, Akcje akcje)
    : model_(model) {
  setFixedHeight(36);
  auto* const rzad = uklad<QHBoxLayout>(this);
  rzad->addWidget(new MurvButton({.tresc = {Czesc(Ikona::strzalkaLewo).wielkosci(20)},
                                  .klik = akcje.wstecz,
                                  .szerokosc = 36,
                                  .wysokosc = 28,
                                  .dymek = T("back to the main menu")}));
  rzad->addSpacing(14);
  rzad->addWidget(new Projekt(nazwa_ = new Napis("", Typo::strong()),
                              zapis_ = new Napis("", Typo::murv(11, Barwy::alarm)),
                              akcje.zapiszJako));
  rzad->addSpacing(12);
  // Returns the label itself, not what zawszeCaly() gives the row, because odswiez() has to set
  // its text later.
  const auto liczba = [&](QColor kolor) {
    auto* const napis = new Napis({.styl = Typo::num(13, kolor, 600),
                                   .dymek = T("material length, after editing, reduction")});
    rzad->addWidget(zawszeCaly(napis));
    return napis;
  };
  material_ = liczba(Barwy::tekstCichy);
  rzad->addSpacing(5);
  poMontazu_ = liczba(Barwy::tekst);
  rzad->addSpacing(5);
  redukcja_ = liczba(Barwy::tekstCichy);
  rzad->addSpacing(12);
  // A model that is not on the list is shown by its bare id. The iterator found is compared with
  // the end() of another call, so listaModeli() must keep handing out the same list.
  const std::string& id = model.nagranie.analiza().modelID;
  const auto modelAnalizy = std::ranges::find(stan.listaModeli(), id, &ModelInfo::id);
  rzad->addWidget(zawszeCaly(new Napis(
      QString::fromStdString(modelAnalizy == stan.listaModeli().end() ? id : modelAnalizy->nazwa),
      Typo::small(Barwy::tekstCichy))));
  rzad->addSpacing(8);
  rzad->addStretch(1);

  // Makes a toggle without a tooltip and unlit: both depend on the state, so odswiez() supplies
  // them.
  const auto przelacznik = [&](Glif glif, QColor kolor, std::function<void()> klik) {
    auto* const przycisk = new MurvButton({.tresc = {Czesc(glif).wielkosci(17)},
                                           .klik = std::move(klik),
                                           .akcent = kolor,
                                           .szerokosc = 44,
                                           .wysokosc = 28});
    rzad->addWidget(przycisk);
    rzad->addSpacing(8);
    return przycisk;
  };
  // plynnePodazanie is a plain field and setting it tells nobody, hence the direct call to
  // odswiez(). The next two toggles go through setters and count on the model's notice instead.
  prowadzenie_ = przelacznik(Glif::prowadzenie, akcent(tryb), [this] {
    model_.widok.plynnePodazanie = !model_.widok.plynnePodazanie;
    odswiez();
  });
  magnes_ = przelacznik(Glif::magnes, akcent(tryb), [this] {
    model_.granice.ustawPrzyciaganie(!model_.granice.przyciaganie());
  });
  klodka_ = przelacznik(Glif::klodkaZamknieta, Barwy::fiolet, [this] {
    model_.widok.zablokujPrzenoszenie(!model_.widok.przenoszenieZablokowane());
  });
  // The click just asks the owner for the slider. The button lights up when the owner answers with
  // ustawSuwakLuzu(true).
  luz_ = przelacznik(Glif::luz, akcent(tryb), akcje.suwakLuzu);
  rzad->addWidget(zawszeCaly(new ChipAktualizacji));
  auto* const przyciski = new QHBoxLayout;
  przyciski->setSpacing(8);
  rzad->addLayout(przyciski);
  // Overlays that describe no button are skipped. The click keeps its own copies of the callback
  // and the name, so it does not lean on the list after the constructor ends.
  for (const Nakladka& nakladka : nakladki)
    if (nakladka.przycisk)
      przyciski->addWidget(new MurvButton(
          {.tresc = {nakladka.przycisk->ikona},
           .klik = [otworz = akcje.nakladka, nazwa = nakladka.nazwa] { otworz(nazwa); },
           .szerokosc = 36,
           .wysokosc = 28,
           .dymek = nakladka.przycisk->dymek}));
  model.zmiany().sluchaj(zycie_, [this] { odswiez(); });
  // The labels were made empty and the toggles unlit, so the first state has to be read here, once
  // every widget exists.
  odswiez();
}

// Reporting the same state twice costs nothing: the bar is refreshed when the value really
// changes.
void PasekEdytora::ustawSuwakLuzu(bool otwarty) {
  if (std::exchange(suwakLuzu_, otwarty) != otwarty) odswiez();
}

void PasekEdytora::odswiez() {
  nazwa_->ustawTekst(QString::fromStdString(model_.nagranie.projekt().info.nazwa));
  const bool nieudany = model_.zapis.stan().jaki == Zapis::Stan::nieudany;
  zapis_->setVisible(nieudany);
  // The whole description is set anew, so the style chosen in the constructor is passed along
  // again to keep its alarm colour.
  zapis_->ustaw({.tekst = model_.zapis.stan().tekst,
                 .styl = zapis_->opis().styl,
                 .dymek = model_.zapis.stan().tekst});  // there is room for its beginning only

  const double material = model_.nagranie.analiza().duration,
               po = model_.segments().editedDuration();
  material_->ustawTekst(czasDlugosci(material) + " →");
  poMontazu_->ustawTekst(czasDlugosci(po));
  // The share of the material that was cut away: 600 s edited down to 450 s gives 1 - 0.75, shown
  // as (-25%). Material of zero length shows 0 rather than dividing by it.
  redukcja_->ustawTekst(
      QString("(-%1%)").arg(material > 0 ? std::lround((1 - po / material) * 100) : 0));

  const auto pokaz = [](MurvButton* przycisk, bool wlaczony, const QString& dymek) {
    przycisk->zmien([&](auto& o) {
      o.pelny = wlaczony;
      o.dymek = dymek;
    });
  };
  pokaz(prowadzenie_, model_.widok.plynnePodazanie,
        model_.widok.plynnePodazanie ? T("smooth timeline following: on")
                                     : T("smooth timeline following: off, jump to playhead"));
  pokaz(magnes_, model_.granice.przyciaganie(),
        model_.granice.przyciaganie() ? T("boundary and razor snapping: on")
                                      : T("boundary and razor snapping: off"));
  const bool zamkniete = model_.widok.przenoszenieZablokowane();
  pokaz(klodka_, zamkniete,
        zamkniete ? T("clip movement locked (Falling Timeline lock)")
                  : T("move clips: hold a clip to reposition it"));
  // The glyph changes along with the light, so it is set here as well; pokaz() touches just the
  // fill and the tip.
  klodka_->zmien([&](auto& o) {
    o.tresc = {Czesc(zamkniete ? Glif::klodkaZamknieta : Glif::klodkaOtwarta).wielkosci(17)};
  });
  // Lit for either of two reasons: some padding is set, or its slider is open, even at zero. The
  // tip looks at the padding alone, so 0.05 s reads as +50 ms.
  const double luz = model_.luz.luz();
  pokaz(luz_, luz > 0 || suwakLuzu_,
        luz > 0 ? T("model cut padding: +{0} ms per side, click to change",
                    {QString::number(milisekundy(luz))})
                : T("model cut padding: cuts stay where the model placed them"));
}

}  // namespace muravel::interfejs
