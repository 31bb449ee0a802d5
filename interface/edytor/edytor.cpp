/*
 * Joins the model of one open project to the widgets that show it, the playback and the core. The
 * constructor builds the widgets, subscribes to changes and starts loading the material. From then
 * on, change notifications start a clock whose ticks move playback, view and picture until all of
 * them rest. One widget at most is kept on top of the editor, and it decides which keys still
 * work. Ways out of the project save first and stay when that fails, though a repeated attempt may
 * leave.
 */
#include "interface/edytor/edytor.h"

#include <QHBoxLayout>
#include <QScreen>
#include <QWindow>

#include "interface/bridge/wywolania.h"
#include "interface/edytor/klawisze.h"
#include "interface/edytor/okno_eksportu.h"
#include "interface/edytor/os/minimapa.h"
#include "interface/edytor/panel.h"
#include "interface/edytor/pytania.h"
#include "interface/edytor/transport.h"
#include "interface/edytor/zrodla.h"
#include "interface/kontrolki/pola.h"
#include "interface/kontrolki/suwak.h"
#include "interface/kontrolki/tafla.h"
#include "interface/kontrolki/uklad.h"
#include "interface/podstawy/plynnosc.h"
#include "interface/stan/instancja.h"
#include "interface/stan/l10n.h"
#include "interface/stan/uslugi/wysylka.h"
#include "interface/stan/zamykanie.h"

namespace muravel::interfejs {

using namespace std::chrono_literals;

Edytor::Edytor(StanAplikacji& stan, const ProjektOtwarty& projekt, const Nakladki& nakladki)
    : stan_(stan),
      tryb_(trybZ(projekt.analiza.mode).value_or(Tryb::scripted)),
      model_(projekt, odtwarzanie_) {
  model_.eksport.wysylka = &Wysylka::wspolna();
  // Reads widgets that exist only once `rzadMontazu` has run, so nothing may call it earlier in
  // the constructor.
  model_.zapis.wRece = [this] {
    return os_->wGescie() || rzad_->tekst().wGescie() || model_.luz.wybierany();
  };
  pasek_ = new PasekEdytora(model_, stan, tryb_, nakladki,
                            {.wstecz = [this] { naWstecz(); },
                             .zapiszJako = [this] { otworzZapiszJako(); },
                             .suwakLuzu = [this] { pokazSuwakLuzu(); },
                             .nakladka =
                                 [this](const std::string& nazwa) {
                                   pauza();
                                   stan_.pokaz(nazwa);
                                 }});
  auto* const kolumna = new QVBoxLayout(this);
  kolumna->setContentsMargins(14, 14, 14, 14);
  kolumna->setSpacing(9);
  if (Plynnosc::bez("pasek"))
    pasek_->hide(), kolumna->addSpacing(36);
  else
    kolumna->addWidget(pasek_);
  kolumna->addSpacing(3);
  kolumna->addWidget(rzadMontazu(), 1);
  if (Plynnosc::bez("panel"))
    kolumna->addSpacing(64);
  else
    kolumna->addWidget(new PanelFragmentu(model_, tryb_));
  kolumna->addWidget(new Transport(
      model_, tryb_,
      {.skroty = [this] { otworzSciagawke(); }, .eksport = [this] { otworzEksport(); }}));

  PrzedZamknieciem::wspolne().dodaj(zycie_, [this]() -> QCoro::Task<> {
    // Left alone, it would leave half a film beside its target. One that begins meanwhile, before
    // an update, is waited for.
    model_.eksport.anuluj();
    // The outcome of saving is held back until the export has ended, so a failed save doesn't cut
    // that wait short.
    const bool zapisany = co_await model_.zapis.zapiszTeraz();
    while (model_.eksport.trwa()) co_await uplyw(zycie_, 20ms);
    if (!zapisany) throw BladDoPokazania(model_.zapis.stan().tekst.toStdString());
  });
  Instancja::wspolna().zmiany.sluchaj(zycie_, [this] { uruchom(otworzProszony()); });
  uruchom(otworzProszony());  // one may have come while this project was analysed
  const auto klipy = [this] {
    if (Most::wspolny().zadanie()) oKlipy_.za(0ms);  // never inside the notification that told
  };
  Most::wspolny().zmiany.sluchaj(zycie_, klipy);
  stan.zmiany.sluchaj(zycie_, klipy);
  // Called once by hand, for a request that came before the two subscriptions.
  klipy();
  model_.zmiany().sluchaj(zycie_, [this] { ruszZegar(); });
  // The warning is for the first look at the project only.
  if (projekt.analiza.ostrzezenieSkrotu) uruchom(zgasOstrzezenie());
  cudzeZmiany_.co(1s);
  nagrania_.co(3s);
  uruchom(poznajMaterial());
}

// Done in the body, while the members that playback was connected to still exist.
Edytor::~Edytor() { odtwarzanie_.odlacz(); }

QWidget* Edytor::rzadMontazu() {
  auto* const os = new QWidget;
  auto* const rzad = uklad<QHBoxLayout>(os);
  rzad->addWidget(pasy_ = new KolumnaPasow(model_, tryb_));
  pasy_->hide();
  rzad->addWidget(os_ = new Os(model_, tryb_), 1);

  auto* const lewa = new QWidget;
  auto* const pion = uklad(lewa);
  pion->addWidget(studnia_ = new StudniaObrazu(model_, tryb_));
  studnia_->hide();
  pion->addSpacing(9);
  pion->addWidget(obszar_ = new ObszarOsi(model_, tryb_, os, [this] { uruchom(wskazZrodlo()); }),
                  1);
  obszar_->setMinimumHeight(najnizszaOs(model_));  // more, once its tracks are known
  pion->addWidget(minimapa_ = new Minimapa(model_, tryb_));
  minimapa_->setFixedHeight(44);
  // Comes after the picture and the timeline area, because it takes references to both.
  zrodla_ = std::make_unique<StrazZrodel>(model_, *obszar_, odtwarzanie_, studnia_->serwer(),
                                          [this] { pauza(); });
  return rzad_ = new RzadMontazu(model_, tryb_, lewa);
}

QCoro::Task<> Edytor::zgasOstrzezenie() {
  co_await rdzen::zgasOstrzezenieSkrotu(zycie_, model_.nagranie.id());
}

// What the model can't know until the recording was looked at.
QCoro::Task<> Edytor::poznajMaterial() {
  const Sonda sonda = co_await zrodla_->poznaj();
  model_.poznajMedia(sonda);
  studnia_->ustawZrodlo(sonda);
  studnia_->setVisible(sonda.wideo);
  os_->ustawGuzik(sonda.wideo ? 0 : rzad_->miejsceGuzika());
  // With synchronised tracks, playback is connected only after tracks and cameras were loaded.
  // Otherwise it is connected at once and doesn't wait for the tracks.
  const bool synchro = model_.sciezki.maSynchro();  // then the tracks are what is played
  if (!synchro) co_await odtwarzanie_.podlacz(model_);
  // A failure to load the tracks doesn't end the work: its text is kept, the layout is still
  // settled, and `poznajInne` gets the text at the end.
  std::optional<std::string> bezSciezek;
  try {
    co_await model_.sciezki.wczytajSciezki();
  } catch (const std::exception& blad) {
    bezSciezek = tekstBleduRdzenia(blad).toStdString();
  }
  if (synchro) {
    co_await model_.kamery.wczytajKamery();
    co_await odtwarzanie_.podlacz(model_);
  }
  pasy_->setVisible(model_.sciezki.maKolumnePasow());
  minimapa_->setVisible(!model_.sciezki.maKolumnePasow());
  obszar_->setMinimumHeight(najnizszaOs(model_));
  model_.zmiany().powiadom();
  co_await zrodla_->poznajInne(std::move(bezSciezek));
}

QCoro::Task<> Edytor::poznajPonownie() {
  if (!co_await zrodla_->wrocily()) co_return;
  model_.nagranie.ustawDostepne();
  co_await poznajZapisane();
}

// Its tracks come back as they were saved.
QCoro::Task<> Edytor::poznajZapisane() {
  // Reading the material again starts from what was saved, so after a failed save nothing is read
  // and the edit in the window stays as it is.
  if (!co_await model_.zapis.zapiszTeraz()) co_return;
  if (auto plan = model_.kamery.doZapisu()) model_.nagranie.ustawPlan(std::move(plan));
  co_await poznajMaterial();
}

// Somebody else works on the same project, most often an assistant.
QCoro::Task<> Edytor::odswiez() {
  try {
    co_await model_.zapis.odswiez();
  } catch (const BladRdzenia&) {  // saving tells what is wrong with its folder
  }
}

void Edytor::ruszZegar() {
  ostatniRuch_ = teraz();
  zegar_.start();
}

// Runs while the view or the playhead moves, and until the last picture has come.
void Edytor::klatka(double sekundy) {
  if (Plynnosc::wlaczona()) {
    const double odswiezanie = screen()->refreshRate();
    // The time one picture may take, in milliseconds: about 6.9 at 144 Hz, and 16.7 when the
    // screen reports no rate and 60 is assumed.
    Plynnosc::wspolna().tyk(sekundy, 1000 / (odswiezanie > 0 ? odswiezanie : 60));
  }
  const Plynnosc::Krok krok("zegar.tick");
  const bool gra = odtwarzanie_.klatka();
  // After a stall the view moves on by 0.033 at most: a tick of 0.2 counts as 0.033, so it doesn't
  // jump.
  const bool widok = model_.widok.klatka(std::min(sekundy, 0.033));
  const bool obraz = studnia_->klatka(odtwarzanie_.bieg());
  if (gra || widok) {
    const Plynnosc::Krok odswiezanie("zegar.odswiez");
    model_.zmiany().powiadom();
  }
  if (gra) zrodla_->pilnuj();
  // `playing` counts even if this tick moved nothing, so the clock doesn't stop under a playback
  // that has yet to get going.
  if (gra || widok || obraz || model_.glowica.playing()) ostatniRuch_ = teraz();
  if (teraz() - ostatniRuch_ > 1) zegar_.stop();
}

// --- What lies over the editor

void Edytor::pauza() {
  os_->przerwijGest();
  if (model_.glowica.playing()) model_.odtwarzacz().stop();
}

void Edytor::naWierzch(QWidget* co, Nad jakie) {
  // Deleted later, not now: the callbacks of these widgets call this method, and the widget must
  // outlive its own callback. Passing null just clears the top, and then clips that had to wait
  // get another chance.
  if (wierzch_) wierzch_->deleteLater();
  wierzch_ = co;
  nad_ = jakie;
  pasek_->ustawSuwakLuzu(jakie == Nad::luz);
  if (co)
    co->show();
  else
    oKlipy_.za(0ms);
}

void Edytor::naWstecz() {
  // Nobody meant to lose an export by not being asked.
  const bool eksportTrwa = model_.eksport.trwa();
  // The remembered choice skips the question, except while an export runs: then it is asked
  // regardless.
  if (!eksportTrwa && Ustawienia::wspolne().wez(zapamietane::powrotBezPytania))
    return uruchom(wroc());
  pauza();
  naWierzch(pytanieOPowrot(*this, model_.zapis.stan(), eksportTrwa,
                           [this](OdpowiedzOPowrocie odpowiedz) {
                             naWierzch(nullptr);
                             if (!odpowiedz.wraca) return;
                             if (odpowiedz.wiecejNiePytaj)
                               Ustawienia::wspolne().ustaw(zapamietane::powrotBezPytania, true);
                             uruchom(wroc());
                           }),
            Nad::pytanie);
}

// When an assistant has changed the same, the user has yet to see it and may want his own back.
QCoro::Task<bool> Edytor::zapisz() {
  // A save that works can still report false: with 2 disputes before and 3 after, the user has a
  // new one to look at.
  const int sporow = model_.zapis.sporow();
  co_return co_await model_.zapis.zapiszTeraz() && model_.zapis.sporow() == sporow;
}

// After a failure the editor stays and says so; whoever asks again leaves.
QCoro::Task<bool> Edytor::moznaWyjsc() {
  pauza();
  const std::uint64_t wersja = model_.montaz.wersja();
  // The version whose leaving failed is remembered. If saving fails at version 7, the editor
  // stays; a second try still at 7 leaves. An edit in between makes it 8, and the editor stays
  // once more. The version is read before the save, so an edit made meanwhile counts as new.
  if (co_await zapisz() || std::exchange(nieudanyPowrot_, wersja) == wersja) co_return true;
  // A save that only met a new dispute also gets here, but raises no error.
  if (const Zapis::Stan& stan = model_.zapis.stan(); stan.jaki == Zapis::Stan::nieudany)
    strzez([&] {
      throw BladDoPokazania(
          T("{0}\n\nYour last changes are in this window only. They are lost if you leave again.",
            {stan.tekst})
              .toStdString());
    });
  co_return false;
}

QCoro::Task<> Edytor::wroc() {
  if (co_await moznaWyjsc()) stan_.wrocNaPoczatek();
}

QCoro::Task<bool> Edytor::moznaZamknac(bool reka) {
  // During an export a close by hand is refused for now, and the answer to the question closes the
  // window itself if it is yes.
  if (!reka || !model_.eksport.trwa()) co_return co_await moznaWyjsc();
  pauza();
  stan_.pokaz({});  // it would hide the question
  naWierzch(pytanieOZamkniecie(*this, model_.zapis.stan(),
                               [this](bool zamyka) {
                                 naWierzch(nullptr);
                                 if (zamyka) window()->close();
                               }),
            Nad::pytanie);
  co_return false;
}

// Never inside the notification that told of it, and not over an export: nobody has asked the user.
QCoro::Task<> Edytor::otworzProszony() {
  co_await uplyw(zycie_, 0ms);
  while (model_.eksport.trwa()) co_await uplyw(zycie_, 200ms);
  // Taken only after the waiting, so that a request isn't used up while an export still holds it
  // back. Nothing is left if somebody else took it meanwhile.
  const auto id = Instancja::wspolna().wez();
  if (!id) co_return;
  // The project already open is refreshed in place; another one replaces it.
  co_await (*id == model_.nagranie.id() ? odswiez() : przejdzDo(*id));
}

QCoro::Task<> Edytor::przejdzDo(IdProjektu id) {
  pauza();
  // When saving fails or brings a new dispute, this project simply stays open.
  if (co_await zapisz()) stan_.otworz(id);
}

// They wait until nothing else lies over the editor.
void Edytor::zapytajOKlipy() {
  const auto& zadanie = Most::wspolny().zadanie();
  if (!zadanie || wierzch_ || stan_.nakladka() || !stan_.wFazie<FazaGotowe>()) return;
  pauza();
  naWierzch(pytanieOKlipy(*this, zadanie->nadawca(), model_.zapis.stan(), model_.eksport.trwa(),
                          [this](bool otworz) {
                            if (otworz) return uruchom(otworzKlipy());
                            // The request is taken before the top is cleared, because clearing it
                            // starts `oKlipy_` again and the same question would return.
                            Most::wspolny().wez();
                            naWierzch(nullptr);
                          }));
}

QCoro::Task<> Edytor::otworzKlipy() {
  co_await wroc();     // the start screen takes them
  naWierzch(nullptr);  // when the edit can't be saved, the next question says so
}

QCoro::Task<> Edytor::wskazZrodlo() {
  if (!co_await zrodla_->wskaz(this)) co_return;
  model_.nagranie.ustawZrodlo(co_await rdzen::otworzProjekt(zycie_, model_.nagranie.id()));
  co_await poznajZapisane();
}

void Edytor::otworzZapiszJako() {
  pauza();
  naWierzch(oknoZapiszJako(*this, model_, [this] { naWierzch(nullptr); }));
}

void Edytor::pokazSuwakLuzu() {
  // While anything lies on top, the button only takes it away, so a second press closes the
  // slider.
  if (wierzch_) return naWierzch(nullptr);
  naWierzch(suwakLuzu(*this, model_, akcent(tryb_), pasek_->przyciskLuzu(),
                      [this] { naWierzch(nullptr); }),
            Nad::luz);
}

void Edytor::otworzEksport() {
  if (model_.eksport.trwa()) return;
  pauza();
  model_.eksport.wczytajNiedostepne();
  naWierzch(oknoEksportu(
      *this, model_, tryb_,
      {.zamknij = [this] { naWierzch(nullptr); },
       .zapisz =
           [this](std::string rodzaj) {
             uruchom(zapiszEksport(zycie_, this, model_, std::move(rodzaj)));
           },
       .wyslij = [this](ProgramMostu program) { uruchom(model_.eksport.wyslijDo(program)); }}));
}

void Edytor::otworzSciagawke() {
  pauza();
  stan_.pokaz("sciagawka");
}

// --- The keyboard

void Edytor::showEvent(QShowEvent*) {
  // The native window exists by the time the widget is shown. Filtering there catches keys before
  // the focused widget gets them. Showing again doesn't filter twice: Qt keeps one entry for a
  // filter installed repeatedly.
  if (QWindow* const okno = window()->windowHandle()) okno->installEventFilter(this);
  if (Plynnosc::wlaczona()) window()->installEventFilter(this);  // which is asked to paint
}

bool Edytor::eventFilter(QObject* kto, QEvent* zdarzenie) {
  // Sending the event on passes through this filter again; `mierzone_` lets it through that time
  // to be painted. True is returned because it was delivered already.
  if (zdarzenie->type() == QEvent::UpdateRequest && Plynnosc::wlaczona() && !mierzone_) {
    zmierzMalowanie(kto, zdarzenie);
    return true;
  }
  bool zajete = false;
  // The widget window may be filtered too, for measuring. Taking keys from the QWindow only keeps
  // one press from acting twice.
  if (zdarzenie->type() == QEvent::KeyPress && kto->isWindowType())
    strzez([&] { zajete = klawisz(static_cast<const QKeyEvent&>(*zdarzenie)); });
  return zajete || QWidget::eventFilter(kto, zdarzenie);
}

void Edytor::zmierzMalowanie(QObject* okno, QEvent* zdarzenie) {
  const double przed = Plynnosc::praca();
  mierzone_ = true;
  QCoreApplication::sendEvent(okno, zdarzenie);
  mierzone_ = false;
  const double po = Plynnosc::praca();
  // Splits the work into what came between two paintings and the painting itself. With 10 stored,
  // 14 before and 20 after, it reports 4 and 6 and stores 20.
  Plynnosc::wspolna().klatka(przed - std::exchange(pracaDotad_, po), po - przed);
}

// True means that the key was used up here; false lets it go on to the focused widget. The order
// of the checks is the order of precedence, so a new key belongs above or below the check for an
// open question, depending on whether it should work there.
bool Edytor::klawisz(const QKeyEvent& k) {
  if (!isVisible() || stan_.nakladka() || piszeWPolu()) return false;
  const bool pyta = wierzch_ && nad_ == Nad::pytanie;
  const bool luz = wierzch_ && nad_ == Nad::luz;  // whoever sets it wants to hear it
  if (luz && k.key() == Qt::Key_Escape) return naWierzch(nullptr), true;
  if (wierzch_ && !pyta && !luz) return false;  // it has the keyboard
  const auto* const suwak = dynamic_cast<SuwakSzklany*>(window()->focusWidget());
  // A slider in use keeps the plain keys it understands.
  if (suwak && (luz || suwak->widacFokus()) && !k.modifiers() && suwak->poKlawiszu(k.key()))
    return false;
  for (const QWidget* w = window()->focusWidget(); w && !pyta; w = w->parentWidget())
    if (dynamic_cast<const Tafla*>(w)) return false;  // so has what tells of a failure
  const auto wlasny = klawiszEdytora(k);
  // This key and the next stand before the check for a question, so they work while one is open.
  if (wlasny == KlawiszEdytora::eksport) return otworzEksport(), true;
  if (wlasny == KlawiszEdytora::ustawienia) return pauza(), stan_.pokaz("ustawienia"), true;
  if (pyta) return false;
  if (wlasny == KlawiszEdytora::sciagawka) return otworzSciagawke(), true;
  if (k.key() == Qt::Key_Escape) return esc(), true;
  // Keys count from 1 and cameras from 0: the key 3 gives 2, the third camera. With only two
  // cameras that is out of range, and the key goes on to the checks below.
  if (const int kamera = k.key() - Qt::Key_1; wlasny == KlawiszEdytora::kamera &&
                                              kamera < model_.kamery.ile() &&
                                              model_.kamery.maMulticam())
    return model_.kamery.wybierzKamere(kamera), true;
  // From a word that was clicked, the keyboard goes on in the transcript.
  if (k.key() == Qt::Key_Tab && !k.modifiers() && model_.tekst.ognisko() == Ognisko::tekst &&
      rzad_->tekst().wezKlawiature())
    return true;
  // Who got the keyboard with Tab may mean something else by it: arrows go through the transcript.
  if (QWidget* const w = window()->focusWidget()) {
    // Asks the focused widget whether it wants the key, as Qt does for shortcuts. Events start out
    // accepted, so it is ignored first: otherwise silence would look like a yes.
    QKeyEvent pytanie(QEvent::ShortcutOverride, k.key(), k.modifiers(), k.text());
    pytanie.ignore();
    QCoreApplication::sendEvent(w, &pytanie);
    if (pytanie.isAccepted()) return false;
  }
  return wykonajKlawisz(model_, k, [this] { otworzZapiszJako(); });
}

// One press undoes one thing: a gesture under way, then the selection in the picture, then a
// suggestion, and last the multiple selection.
void Edytor::esc() {
  if (os_->przerwijGest()) return;
  if (!model_.wybor.obraz().empty()) return model_.kamery.zgasZaznaczenieObrazu();
  if (!model_.wybor.anulujSugestie()) model_.wybor.wyczyscWielo();
}

}  // namespace muravel::interfejs
