/*
 * Keeps the window in step with the state. zacznij and zacznijOdBledu both lead to pokazujFazy,
 * after which each change of the state calls odswiez; that swaps the editor, or the frame with a
 * screen from ekran(), only when there is something else to show. While `powitanie_` is set,
 * odswiez, the keys and otworzOczekujacy all hold back, and the end of the welcome makes up for
 * it. Projects and files handed over from outside wait until the start or error phase can take
 * them.
 */
#include "interface/ekrany/muravel_app.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPointer>
#include <QWindow>

#include "interface/ekrany/akcje_startowe.h"
#include "interface/ekrany/blad.h"
#include "interface/ekrany/pasek_awaryjny.h"
#include "interface/ekrany/postep.h"
#include "interface/ekrany/powitanie.h"
#include "interface/ekrany/powloka.h"
#include "interface/ekrany/sciezki.h"
#include "interface/ekrany/start.h"
#include "interface/ekrany/synchro.h"
#include "interface/kontrolki/do_kopiowania.h"
#include "interface/kontrolki/menu.h"
#include "interface/kontrolki/napisy.h"
#include "interface/kontrolki/pola.h"
#include "interface/kontrolki/przenikanie.h"
#include "interface/kontrolki/szklo.h"
#include "interface/kontrolki/tafla.h"
#include "interface/kontrolki/uklad.h"
#include "interface/podstawy/czas.h"
#include "interface/stan/instancja.h"
#include "interface/stan/l10n.h"
#include "interface/stan/miejsca.h"
#include "interface/stan/most.h"
#include "interface/stan/uslugi/kanal_awaryjny.h"
#include "interface/stan/uslugi/wysylka.h"

namespace muravel::interfejs {

using namespace std::chrono_literals;

MuravelApp::MuravelApp(Czesci czesci, QWidget& okno)
    : QWidget(&okno),
      czesci_(std::move(czesci)),
      tlo_(new TloOkna(akcent({}), this)),
      pasek_(new PasekAwaryjny(this)),
      calosc_(new Przenikanie(300ms, 1, this)),
      nakladka_(czesci_.nakladki, stan_, *this) {
  auto* miejsce = uklad(&okno);
  // With the default constraint the layout would raise the window's minimum size to what its
  // content asks for.
  miejsce->setSizeConstraint(QLayout::SetNoConstraint);
  miejsce->addWidget(this);
  // The strip can come or go without a resize, so the layout is worked out again here too.
  KanalAwaryjny::wspolny().zmiany.sluchaj(zycie_, [this] { uloz(); });
}

void MuravelApp::resizeEvent(QResizeEvent*) { uloz(); }

void MuravelApp::uloz() {
  // isHidden() and not !isVisible(): the latter would also hold for a strip whose window isn't
  // shown yet. At a strip height of 40 `calosc_` starts at y = 40, while the background lies under
  // both.
  const int pasek = pasek_->isHidden() ? 0 : pasek_->heightForWidth(width());
  tlo_->setGeometry(rect());
  pasek_->setGeometry(0, 0, width(), pasek);
  calosc_->setGeometry(rect().adjusted(0, pasek, 0, 0));
}

// --- Screens

void MuravelApp::zacznij() {
  stan_.sprawdzZasoby();
  stan_.odswiezProjekty();
  // Before pokazujFazy, whose first odswiez would otherwise put a screen where the welcome
  // belongs.
  powitaj();
  dokonczPrzenosiny(stan_);
  pokazujFazy();
  akcjeStartowe(stan_, *window(), zycie_);
  // A request that came during another phase stays where it is; a later change of the state gives
  // it another chance.
  stan_.zmiany.sluchaj(zycie_, [this] { otworzOczekujacy(); });
  Instancja::wspolna().zmiany.sluchaj(zycie_, [this] { otworzOczekujacy(); });
  Most::wspolny().zmiany.sluchaj(zycie_, [this] {
    if (Most::wspolny().zadanie()) QApplication::alert(window());  // another program is in front
    otworzOczekujacy();
  });
  // With a welcome, its end calls this instead.
  if (!powitanie_) poPowitaniu();
}

void MuravelApp::powitaj() {
  const auto krok = powitanieNaStart();
  if (!krok) return;
  powitanie_ = true;
  tlo_->ustawKolor(Barwy::niebieski);
  calosc_->pokaz(new Powitanie(*krok, [this] {
    // Has to be cleared first: odswiez and otworzOczekujacy do nothing while it is set.
    powitanie_ = false;
    odswiez();
    poPowitaniu();
  }));
}

void MuravelApp::poPowitaniu() {
  skrotyRazWZyciu();
  KanalAwaryjny::wspolny().sprawdzRaz();
  otworzOczekujacy();
}

void MuravelApp::zacznijOdBledu(const QString& tekst) {
  stan_.pokazBlad(tekst);
  pokazujFazy();
  if (Wysylka::zapytano()) KanalAwaryjny::wspolny().sprawdzRaz();
}

void MuravelApp::pokazujFazy() {
  stan_.zmiany.sluchaj(zycie_, [this] { odswiez(); });
  odswiez();
  // windowHandle() is null until the window has a native one, so that must exist by now.
  window()->windowHandle()->installEventFilter(this);  // hears of each key once, before the focus
}

void MuravelApp::odswiez() {
  if (powitanie_) return;
  tlo_->ustawKolor(akcent(stan_.tryb()));
  const auto* const gotowe = stan_.wFazie<FazaGotowe>();
  const auto* const blad = stan_.wFazie<FazaBlad>();
  // Two errors share a phase index but differ in text, so the second gets a new screen. A change
  // of mode alone leaves the pair equal and only recolours the background. The initial
  // variant_npos matches no phase, so the first call shows something.
  std::pair nowy(stan_.faza().index(),
                 gotowe ? QString::fromStdString(gotowe->otwartyProjekt.info.id.tekst)
                 : blad ? blad->tekst
                        : QString());
  if (nowy == pokazany_) return;
  pokazany_ = std::move(nowy);

  if (gotowe) {
    // Forgotten as the editor takes its place; the next other phase builds a new frame.
    powloka_ = nullptr;
    return calosc_->pokaz(czesci_.edytor(stan_, gotowe->otwartyProjekt));
  }
  // The frame stays, only the screen inside it changes.
  if (powloka_) return powloka_->pokaz(ekran());
  powloka_ = new Powloka(stan_, czesci_.nakladki);
  powloka_->pokaz(ekran());
  calosc_->pokaz(powloka_);
}

QWidget* MuravelApp::ekran() {
  if (stan_.wFazie<FazaPraca>()) return new EkranPostepu(stan_);
  if (const auto* faza = stan_.wFazie<FazaSciezki>())
    return new EkranSciezek(faza->wynikSondy, stan_);
  if (const auto* faza = stan_.wFazie<FazaSynchro>()) return new EkranSynchro(*faza, stan_);
  if (const auto* faza = stan_.wFazie<FazaBlad>())
    return new EkranBledu(faza->tekst, [this] { stan_.wrocNaPoczatek(); });
  // For any phase not named above. FazaGotowe doesn't get here, as odswiez has returned with the
  // editor.
  return new EkranStartowy(stan_);
}

void MuravelApp::pokazBlad(const BladDoPokazania& blad) {
  // `zamknij` is needed to build the panel that it closes, so it holds a shared pointer that is
  // filled in afterwards.
  const auto komunikat = std::make_shared<QPointer<Tafla>>();
  const auto zamknij = [komunikat] {
    (*komunikat)->hide();
    (*komunikat)->deleteLater();
  };
  auto* tresc = new QWidget;
  auto* kolumna = uklad(tresc, 16);
  kolumna->addWidget(naglowekOkna(T("that didn't work"), zamknij));
  kolumna->addWidget(new TekstDoKopiowania(tekstBleduRdzenia(blad), Typo::body()));
  tresc->setFixedWidth(440);
  *komunikat = new Tafla(tresc, zamknij, {24, 20, 24, 24}, this);
  (*komunikat)->show();
}

// --- What opens by itself

void MuravelApp::skrotyRazWZyciu() {
  if (!nakladka_.jest("sciagawka") || Ustawienia::wspolne().wez(zapamietane::sciagawkaPokazana))
    return;
  // Noted only if this program has the overlay; otherwise a later run that has it can still show
  // it.
  Ustawienia::wspolne().ustaw(zapamietane::sciagawkaPokazana, true);
  stan_.pokaz("sciagawka");
}

void MuravelApp::otworzOczekujacy() {
  if (!Instancja::wspolna().oczekujacyProjekt() && !Most::wspolny().zadanie()) return;
  // The lambda is a temporary and its captures would go with it while the coroutine waits; a
  // parameter stays in the coroutine's frame.
  uruchom([](MuravelApp& aplikacja) -> QCoro::Task<> {
    StanAplikacji& stan = aplikacja.stan_;
    co_await uplyw(aplikacja.zycie_, 0ms);  // never inside the notification that told of it
    // Looked at after the wait, since the phase may have changed meanwhile. Nothing has been taken
    // yet, so the request isn't lost.
    if (aplikacja.powitanie_ || !(stan.wFazie<FazaPusta>() || stan.wFazie<FazaBlad>())) co_return;
    if (const auto projekt = Instancja::wspolna().wez()) {
      stan.pokaz({});
      stan.otworz(*projekt);
    } else if (auto zadanie = Most::wspolny().wez()) {
      if (stan.wFazie<FazaBlad>()) stan.wrocNaPoczatek();
      stan.pokaz({});
      stan.wrzuc(std::move(zadanie->pliki));
    }
  }(*this));
}

// --- Keys

bool MuravelApp::eventFilter(QObject*, QEvent* zdarzenie) {
  // True stops the key here; false lets it go on to the focused widget.
  return zdarzenie->type() == QEvent::KeyPress && klawisz(*static_cast<QKeyEvent*>(zdarzenie));
}

bool MuravelApp::klawisz(const QKeyEvent& klawisz) {
  if (klawisz.isAutoRepeat() || powitanie_ || stan_.wFazie<FazaGotowe>() || Menu::otwarte())
    return false;
  // An overlay that this program lacks leaves the key to others.
  const auto pokaz = [&](const char* nazwa) {
    if (!nakladka_.jest(nazwa)) return false;
    stan_.pokaz(nazwa);
    return true;
  };
  const std::string& otwarta = nakladka_.otwarta();
  const int kod = klawisz.key();
  // Comes before the test for typing, so Escape closes an overlay even from one of its text
  // fields.
  if (kod == Qt::Key_Escape && !otwarta.empty()) {
    stan_.pokaz({});
    return true;
  }
  // Any overlay but the list of shortcuts keeps the remaining keys for itself.
  if (piszeWPolu() || (!otwarta.empty() && otwarta != "sciagawka")) return false;
  if (kod == Qt::Key_Comma && klawisz.modifiers() == Qt::ControlModifier)
    return pokaz("ustawienia");

  const auto* const kontrolka = dynamic_cast<Kontrolka*>(focusWidget());
  // Enter is left to a control only if its focus can be seen, it accepts focus and it isn't the
  // selected one. Otherwise it moves on from the dropped files to the name.
  const bool klawiszDlaKontrolki = kontrolka && kontrolka->widacFokus() &&
                                   kontrolka->focusPolicy() != Qt::NoFocus &&
                                   !kontrolka->zaznaczona();  // the mode is chosen: on to the name
  if ((kod == Qt::Key_Return || kod == Qt::Key_Enter) && !klawiszDlaKontrolki &&
      stan_.wFazie<FazaPusta>() && otwarta.empty() && !stan_.krokNazwy() &&
      !stan_.pliki().empty()) {
    stan_.dalej();
    return true;
  }
  // The same key opens the list and closes it.
  if (klawisz.text() == "?" || kod == Qt::Key_Question) {
    if (otwarta.empty()) return pokaz("sciagawka");
    stan_.pokaz({});
    return true;
  }
  return false;
}

}  // namespace muravel::interfejs
