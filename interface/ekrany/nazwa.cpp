/*
 * Lays out the step before editing: the chosen files, the project name, and the buttons that start
 * or go back. The panel holds no values of its own; callbacks write the name and the sync choice
 * straight into StanAplikacji. With several files there is also a choice of how to treat them, and
 * odswiez refills it from the state after each change.
 */
#include "interface/ekrany/nazwa.h"

#include <QKeyEvent>

#include "interface/kontrolki/pliki.h"
#include "interface/kontrolki/pola.h"
#include "interface/kontrolki/przyciski.h"
#include "interface/kontrolki/uklad.h"
#include "interface/stan/l10n.h"
#include "interface/stan/stan_aplikacji.h"

namespace muravel::interfejs {
namespace {

// Up to six names are shown whole; from the seventh on the same list goes into a scrolled box of
// fixed height, so a long choice can't push the name field and buttons away.
QWidget* nazwyPlikow(const std::vector<std::string>& pliki) {
  constexpr std::size_t bezPrzewijania = 6;
  auto* lista = new QWidget;
  auto* kolumna = uklad(lista, 3);
  for (const std::string& plik : pliki)
    kolumna->addWidget(new Napis({.tekst = nazwaPliku(plik),
                                  .styl = Typo::murv(15, Barwy::tekstCichy),
                                  .wyrownanie = Qt::AlignCenter}));
  if (pliki.size() <= bezPrzewijania) {
    lista->setFixedWidth(460);
    return lista;
  }
  kolumna->setContentsMargins(14, 0, 14, 0);  // the bar lies over the right edge
  auto* przewijane = new Przewijane(lista);
  przewijane->setFixedSize(460, 150);
  return przewijane;
}

}  // namespace

TaflaNazwy::TaflaNazwy(StanAplikacji& stan)
    : Szklo({.promien = 26, .margines = {24, 24, 24, 24}}), stan_(stan) {
  const QColor barwa = akcent(stan_.tryb());
  // The button gets no action without a mode, but Enter in the name field still calls this, so the
  // mode is checked again at the time of the call.
  const auto zacznij = [this] {
    if (stan_.tryb()) stan_.zacznij();
  };
  auto* kolumna = uklad(this);
  kolumna->addStretch();
  kolumna->addWidget(new Napis({.tekst = !stan_.tryb()                     ? QString()
                                         : *stan_.tryb() == Tryb::scripted ? T("Cleanup")
                                                                           : T("Digest"),
                                .styl = Typo::naglowek(barwa),
                                .wyrownanie = Qt::AlignCenter}));
  kolumna->addSpacing(12);
  kolumna->addWidget(nazwyPlikow(stan_.pliki()), 0, Qt::AlignHCenter);
  // With a single file wspolne_ stays null, and odswiez relies on that to do nothing.
  if (stan_.pliki().size() > 1) {
    wspolne_ = new SegmentSkina<bool>(
        {.opcje = {{false, T("one after another")}, {true, T("synchronize by sound")}}});
    wspolne_->setFixedWidth(440);
    kolumna->addSpacing(20);
    kolumna->addWidget(wspolne_, 0, Qt::AlignHCenter);
  }
  kolumna->addSpacing(28);

  auto* etykieta = new Napis(T("project name"), Typo::control(Barwy::tekstCichy));
  etykieta->setFixedWidth(440);
  kolumna->addWidget(etykieta, 0, Qt::AlignHCenter);
  kolumna->addSpacing(6);
  nazwa_ =
      new PoleTekstu({.tekst = QString::fromStdString(stan_.nazwa()),
                      .zmiana = [this](const QString& t) { stan_.ustawNazwe(t.toStdString()); },
                      .enter = zacznij,
                      .esc = [this] { stan_.wrocDoTrybu(); },
                      .nazwa = T("project name"),
                      .wysokosc = 44,
                      .promien = 14});
  nazwa_->setFixedWidth(440);
  kolumna->addWidget(nazwa_, 0, Qt::AlignHCenter);
  kolumna->addSpacing(24);

  auto* przyciski = new QHBoxLayout;
  przyciski->setSpacing(10);
  przyciski->addStretch();
  przyciski->addWidget(new MurvButton({.tresc = {T("start editing")},
                                       .klik = stan_.tryb() ? std::function(zacznij) : nullptr,
                                       .akcent = barwa,
                                       .pelny = true,
                                       .rozmiar = 32}));
  przyciski->addWidget(new MurvButton(
      {.tresc = {T("back")}, .klik = [this] { stan_.wrocDoTrybu(); }, .rozmiar = 32}));
  przyciski->addStretch();
  kolumna->addLayout(przyciski);
  kolumna->addStretch();
  stan_.zmiany.sluchaj(zycie_, [this] { odswiez(); });
  // The choice was made with its options alone; its value, colour and callback come from this
  // first call.
  odswiez();
}

void TaflaNazwy::odswiez() {
  if (!wspolne_) return;
  wspolne_->ustaw({.opcje = {{false, T("one after another")}, {true, T("synchronize by sound")}},
                   .wartosc = stan_.wspolneNagranie(),
                   .kolor = [barwa = akcent(stan_.tryb())](bool) { return barwa; },
                   .zmiana = [this](bool tak) { stan_.ustawSynchro(tak); },
                   .nazwa = T("several files")});
}

void TaflaNazwy::showEvent(QShowEvent*) {
  nazwa_->setFocus();
  const int dlugosc = static_cast<int>(nazwa_->text().size());
  // For a name of 10 characters this is setSelection(10, -10): all of it is selected, so typing
  // replaces the suggested name.
  nazwa_->setSelection(dlugosc, -dlugosc);  // from the end: a long name shows how it begins
}

// Serves Escape while the focus is outside the name field, which has its own handler for it. Other
// keys must reach the base class.
void TaflaNazwy::keyPressEvent(QKeyEvent* zdarzenie) {
  if (zdarzenie->key() == Qt::Key_Escape) return stan_.wrocDoTrybu();
  Szklo::keyPressEvent(zdarzenie);
}

}  // namespace muravel::interfejs
