/*
 * Shows the actions that fit the current selection: a hint when nothing is selected, trimming and
 * editing buttons for one clip, or a count, total length and bulk actions for several. The widgets
 * are built once in the constructor, and odswiez() then switches between the three views and
 * refills them. It runs after changes in the model or the key bindings, and compares a snapshot of
 * what it shows to avoid needless work. Clicks go to the model, whose change notice brings the
 * panel up to date again.
 */
#include "interface/edytor/panel.h"

#include "interface/edytor/klawisze.h"
#include "interface/kontrolki/uklad.h"
#include "interface/stan/l10n.h"

namespace muravel::interfejs {
namespace {

// A cut and a join share one label. There is no default case, so a value outside the enumeration
// falls through to an empty text.
QString coCofnie(DoCofniecia co) {
  switch (co) {
    case DoCofniecia::styk:
    case DoCofniecia::zlaczenie:
      return T("undo cut");
    case DoCofniecia::poczatek:
      return T("restore start");
    case DoCofniecia::koniec:
      return T("restore end");
  }
  return {};
}

}  // namespace

PanelFragmentu::PanelFragmentu(ModelEdytora& model, Tryb tryb)
    : Szklo({.promien = 22}), model_(model), tryb_(tryb) {
  setFixedHeight(64);
  auto* const rzad = uklad<QHBoxLayout>(this);
  rzad->setContentsMargins(18, 0, 14, 0);
  rzad->addWidget(
      zacheta_ = new Napis(T("click a segment on the timeline"), Typo::small(Barwy::tekstCichy)));
  rzad->addWidget(jeden_ = jeden());
  rzad->addWidget(wiele_ = wiele());
  model.zmiany().sluchaj(zycie_, [this] { odswiez(); });
  Keymap::wspolny().zmiany.sluchaj(zycie_, [this] {
    // New key bindings change nothing else in the snapshot, so without this counter odswiez()
    // would return early and the buttons would keep showing the old keys.
    ++zmianSkrotow_;
    odswiez();
  });
  // Fills the labels and buttons for the first time; it must come after jeden() and wiele(), which
  // create them.
  odswiez();
}

// Builds the label and two anchor buttons for one end of a clip. The buttons stay empty here
// because their texts and actions depend on the selected clip; odswiezStrone() supplies them. The
// label keeps its size, while the anchor buttons share the free width up to 172 px each.
PanelFragmentu::StronaPanelu PanelFragmentu::dodajStrone(QBoxLayout& rzad, Strona strona) {
  StronaPanelu panel{strona,
                     new MurvButton({.tresc = {strona == Strona::poczatek ? T("start") : T("end")},
                                     .klik = [this, strona] { model_.wybor.ustawStrone(strona); }}),
                     new ActionButton({}), new ActionButton({})};
  panel.etykieta->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
  rzad.addWidget(panel.etykieta);
  for (ActionButton* const kotwica : {panel.oddaj, panel.utnij}) {
    kotwica->setMaximumWidth(172);
    rzad.addWidget(kotwica, 1);
  }
  return panel;
}

QWidget* PanelFragmentu::jeden() {
  auto* const calosc = new QWidget;
  auto* const rzad = uklad<QHBoxLayout>(calosc, 7);
  strony_.push_back(dodajStrone(*rzad, Strona::poczatek));
  rzad->addSpacing(11);
  strony_.push_back(dodajStrone(*rzad, Strona::koniec));
  rzad->addSpacing(1);
  rzad->addStretch();
  const QColor kolor = akcentLit(tryb_);
  rzad->addWidget(cofnij_ = new ActionButton({.kolor = kolor}));
  rzad->addWidget(tnij_ = new ActionButton({.kolor = Barwy::fiolet}));
  rzad->addWidget(cisza_ = new ActionButton({.kolor = kolor}));
  rzad->addWidget(usun_ = new ActionButton({.kolor = kolor}));
  // Maximum makes the preferred width an upper limit, so these buttons may shrink in a narrow
  // panel but don't stretch.
  for (ActionButton* const dzialanie : {cofnij_, tnij_, cisza_, usun_})
    dzialanie->setSizePolicy(QSizePolicy::Maximum, QSizePolicy::Fixed);
  return calosc;
}

QWidget* PanelFragmentu::wiele() {
  auto* const calosc = new QWidget;
  auto* const rzad = uklad<QHBoxLayout>(calosc, 7);
  // This text and the total beside it start empty and are set in odswiez() when several clips are
  // selected. The two buttons below don't change, so no pointers to them are kept.
  rzad->addWidget(ile_ = new Napis("", Typo::title()));
  rzad->addSpacing(5);
  rzad->addWidget(razem_ = new Napis("", Typo::num(13, argb(0x9EFFFFFF), 600)));
  rzad->addStretch(1);
  rzad->addWidget(
      new MurvButton({.tresc = {T("deselect")}, .klik = [this] { model_.wybor.wyczyscWielo(); }}));
  rzad->addWidget(new ActionButton({.tresc = {Ikona::kosz, Odstep{6}, T("delete selected")},
                                    .klik = [this] { model_.edycja.killSelected(); },
                                    .kolor = Barwy::roz}));
  return calosc;
}

void PanelFragmentu::odswiez() {
  std::optional<int> klip = model_.wybor.selection();
  // The selected number can outlast its piece after an edit; dropping it here keeps the code below
  // from asking about a clip that isn't there.
  if (klip && !model_.segments().ma(*klip)) klip.reset();
  const std::set<int>& wielo = model_.wybor.wielo();
  // Holds what the panel's contents are compared by: the edit's version, the clip, its active
  // side, the multiple selection and the key bindings.
  Pokazane teraz{model_.montaz.wersja(), klip,
                 klip ? std::optional(model_.wybor.activeSide()) : std::nullopt, wielo,
                 zmianSkrotow_};
  // During a drag this returns before the snapshot is stored, so the first refresh afterwards
  // still sees the difference and catches up.
  if (pokazane_ == teraz || model_.historia.przesuwanie()) return;
  pokazane_ = std::move(teraz);

  // Together with klip this makes exactly one of the three views visible: the hint without a clip,
  // the single view with a clip, the multiple view when more than one is selected.
  const bool kilka = klip && wielo.size() > 1;
  zacheta_->setVisible(!klip);
  jeden_->setVisible(klip && !kilka);
  wiele_->setVisible(kilka);
  ustawWypelnienie(kilka ? nalozona(kryjaca(Barwy::roz, 0.22), Barwy::szklo) : Barwy::szklo);
  if (kilka) {
    double razem = 0;
    for (const int i : wielo) razem += model_.segments().dlugoscKlipu(i);
    ile_->ustawTekst(T("selected segments: {0}", {QString::number(wielo.size())}));
    razem_->ustawTekst(liczba(razem, 1) + " s");
  } else if (klip) {
    for (const StronaPanelu& panel : strony_) odswiezStrone(panel, *klip);
    odswiezDzialania(*klip);
  }
}

void PanelFragmentu::odswiezStrone(const StronaPanelu& panel, int klip) {
  using enum Granice::Kierunek;
  const bool poczatek = panel.strona == Strona::poczatek;
  panel.etykieta->zmien([&](auto& o) {
    o.kolorTekstu = model_.wybor.activeSide() == panel.strona ? Barwy::tekst : Barwy::tekstCichy;
  });
  const auto kotwica = [&](ActionButton* przycisk, Granice::Kierunek kierunek, Ikona ikona,
                           const QString& dymek, std::string_view id) {
    // Asks where the next step in this direction would land. With no such anchor the button loses
    // its action and its cue, and the tooltip falls back to the plain description.
    const std::optional<Kotwica> k = model_.granice.nextRung(klip, panel.strona, kierunek);
    przycisk->ustaw({.tresc = {Czesc(ikona).wielkosci(13), Odstep{7},
                               k ? model_.granice.cueKotwicy(*k) : QString(), Odstep{4},
                               Klawisz{klawiszAkcji(id)}},
                     .klik = k ? std::function([this, strona = panel.strona, kierunek] {
                       // Hands over the side and direction, not the anchor found above, so the
                       // step is worked out again at the click. Both are captured by value because
                       // the handler outlives this call.
                       model_.granice.stepBoundary(strona, kierunek);
                     })
                               : nullptr,
                     .wyrownanie = Qt::AlignLeft,
                     .dymek = k ? dymek + ": " + etykieta(*k) : dymek,
                     .nazwa = dymek});
  };
  // The same direction means opposite things at the two ends: moving the start backwards restores
  // material, while moving the end backwards trims it.
  kotwica(panel.oddaj, poczatek ? wstecz : dalej, Ikona::plus, T("restore some removed material"),
          poczatek ? "oddajPoczatek" : "oddajKoniec");
  kotwica(panel.utnij, poczatek ? dalej : wstecz, Ikona::minus, T("trim to the next anchor"),
          poczatek ? "utnijPoczatek" : "utnijKoniec");
}

void PanelFragmentu::odswiezDzialania(int klip) {
  const QColor kolor = akcentLit(tryb_);
  const std::optional<Edycja::Cofalne> cofalne = model_.edycja.cofalne();
  // With nothing to undo, the button keeps the text of a plain cut so that it isn't left blank;
  // the missing action and the tooltip tell the difference.
  Tresc cofniecie{Ikona::cofnij, Odstep{6}, coCofnie(cofalne ? cofalne->co : DoCofniecia::styk)};
  // The amount is added only when the undo carries one, before the spacing and key that close the
  // label.
  if (cofalne && cofalne->sekundy) cofniecie.push_back(" +" + liczba(*cofalne->sekundy, 2) + " s");
  cofniecie.push_back(Odstep{6});
  cofniecie.push_back(Klawisz{klawiszAkcji("cofnijCiecie")});
  cofnij_->ustaw({.tresc = std::move(cofniecie),
                  .klik = cofalne ? std::function([this] { model_.edycja.cofnij(); }) : nullptr,
                  .kolor = kolor,
                  .dymek = cofalne ? QString() : T("nothing to undo at this cut")});
  tnij_->ustaw({.tresc = {Ikona::nozyczki, Odstep{6}, T("cut"), Odstep{6},
                          Klawisz{klawiszAkcji("cutPrzyGlowicy")}},
                .klik = [this] { model_.edycja.cutAtPlayhead(); },
                .kolor = Barwy::fiolet,
                .dymek = T("split the segment at the playhead")});
  // One answer decides both the action and the tooltip, so a button without an action explains
  // what to select first.
  const bool jestMiejsce = model_.edycja.miejsceCiszy().has_value();
  cisza_->ustaw(
      {.tresc = {Ikona::pauza, Odstep{6}, T("silence"), Odstep{6}, Klawisz{klawiszAkcji("cisza")}},
       .klik = jestMiejsce ? std::function([this] { model_.edycja.wstawCisze(); }) : nullptr,
       .kolor = kolor,
       .dymek = jestMiejsce
                    ? T("insert 2 s of silence at the selected cut: this pause is not in the "
                        "recording; the export uses silent audio and black video")
                    : T("select a cut between clips to insert a pause")});
  // The handler keeps this clip's number. That holds because a new version or selection makes
  // odswiez() install a fresh handler. The button shows just an icon, so its name is given
  // separately.
  usun_->ustaw({.tresc = {Ikona::kosz},
                .klik = [this, klip] { model_.edycja.killClip(klip); },
                .kolor = kolor,
                .dymek = T("key {0}", {klawiszAkcji("usun")}),
                .nazwa = T("delete segment")});
}

}  // namespace muravel::interfejs
