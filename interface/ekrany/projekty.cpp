/*
 * Lists the earlier projects in a glass panel, each as a row that opens on a click and can be
 * deleted. Changes of the shared state arrive in OstatnieProjekty::odswiez(), which lets the rows
 * look up a failed deletion, rebuilds them only when the list or the reason for its absence
 * differs, and ends in filtruj(). That one matches the search against the folded names and decides
 * whether the rows or a line of text is seen. Activating the window asks the state to catch up, as
 * does a timer while the state reports why projects are missing.
 */
#include "interface/ekrany/projekty.h"

#include "interface/kontrolki/napisy.h"
#include "interface/kontrolki/pola.h"
#include "interface/kontrolki/przyciski.h"
#include "interface/kontrolki/uklad.h"
#include "interface/malarze/czasy.h"
#include "interface/podstawy/bledy.h"
#include "interface/podstawy/czas.h"
#include "interface/stan/l10n.h"
#include "interface/stan/stan_aplikacji.h"

namespace muravel::interfejs {

using namespace std::chrono_literals;

namespace {

// Folded for searching: small letters without accents.
QString bezOgonkow(const QString& tekst) {
  // Both strings run in step: the letter at a place in z becomes the one at the same place in na,
  // so they must stay equally long. z holds small letters only, hence toLower() first: "Żółw"
  // gives "żółw", then "zolw".
  static const QString z = "ąćęłńóśźżäöüéèáàíìúùâêîôûçñ", na = "acelnoszzaoueeaaiiuuaeioucn";
  QString wynik = tekst.toLower();
  for (QChar& znak : wynik)
    if (const auto gdzie = z.indexOf(znak); gdzie >= 0) znak = na[gdzie];
  return wynik;
}

}  // namespace

class OstatnieProjekty::Wiersz : public Kontrolka {
 public:
  Wiersz(const ProjektInfo& projekt, StanAplikacji& stan)
      : stan_(stan),
        id_(projekt.id),
        zmieniony_(projekt.zmieniony),
        zrodloDostepne_(projekt.zrodloDostepne),
        nazwa_(QString::fromStdString(projekt.nazwa)),
        szukana_(bezOgonkow(nazwa_)),
        dlugosc_(czasDlugosci(projekt.trwanie), Typo::num(13, Barwy::tekstCichy)),
        usun_(new MurvButton({.tresc = {Czesc(Ikona::kosz).wielkosci(15)},
                              .klik = [this] { usun(); },
                              .rozmiar = 22,
                              .szerokosc = 32,
                              .wysokosc = 32,
                              .dymek = T("delete project; source material stays intact")},
                             this)) {
    setFixedHeight(48);
    aktywna(true);
    setAccessibleName(nazwa_);
    odswiez();
    usun_->hide();
    usun_->installEventFilter(this);
  }

  // Runs on each change of the state, also when the rows stay. odKiedy_ moves only when the text
  // differs, so unrelated changes don't restart the wait in usun().
  void odswiez() {
    const auto& nieusuniety = stan_.nieusuniety();
    QString zostaje;
    if (nieusuniety && nieusuniety->id == id_)
      zostaje = nieusuniety->bezKosza ? T("no trash: press again to delete for good")
                                      : T("not deleted: {0}", {nieusuniety->powod});
    if (zostaje != std::exchange(zostaje_, zostaje)) odKiedy_ = teraz();
    setAccessibleDescription(opis());
    update();
  }
  bool pasuje(const QString& szukane) const { return szukana_.contains(szukane); }
  void kliknij() override { stan_.otworz(id_); }

 protected:
  void stanSieZmienil() override {
    // The button's own focus counts too, or it would vanish as Tab moves from the row onto it.
    usun_->setVisible(podKursorem() || widacFokus() || usun_->hasFocus());
    update();
  }
  bool eventFilter(QObject*, QEvent* zdarzenie) override {
    if (zdarzenie->type() == QEvent::FocusOut) stanSieZmienil();  // Tab has left the row
    return false;
  }
  void resizeEvent(QResizeEvent*) override {
    const QSize rozmiar = usun_->sizeHint();
    usun_->setGeometry({{width() - 8 - rozmiar.width(), 8}, rozmiar});
  }

  void paintEvent(QPaintEvent*) override {
    QPainter p(this);
    if (podKursorem() || usun_->isVisible())
      malujPlyte(p, rect(), 12, wcisnieta() ? Barwy::szkloNad : Barwy::szkloMocne);
    if (widacFokus()) malujFokus(p, rect(), 12);
    double prawo = width() - 10;
    // The delete button takes the place of the length, and the texts end 10 before whichever is
    // there. In a row 320 wide with a length of 40, prawo is 270 and miejsce 250; the floor of 1
    // keeps the width positive in a very narrow row.
    if (usun_->isVisible()) {
      prawo = usun_->x();
    } else {
      prawo -= dlugosc_.szerokosc();
      dlugosc_.maluj(p, {prawo, 0, dlugosc_.szerokosc(), double(height())});
    }
    const double lewo = 10, miejsce = std::max(1.0, prawo - 10 - lewo);
    const Tekst::Lamanie wiersz{.szerokosc = miejsce, .wiersze = 1};
    Tekst(nazwa_, Typo::strong(), wiersz).maluj(p, {lewo, 7, miejsce, 17});
    const QColor barwa = zostaje_.isEmpty() ? Barwy::tekstCichy : Barwy::ostrzezenie;
    Tekst(opis(), Typo::small(barwa), wiersz).maluj(p, {lewo, 25, miejsce, 17});
  }

 private:
  // The second press of a double click isn't an answer: nobody has read yet why it stays.
  void usun() {
    // With a reason shown at 100.0, a press at 100.4 does nothing and one at 101.5 asks for the
    // deletion again; without a reason the press counts at once.
    if (teraz() - odKiedy_ > 1 || zostaje_.isEmpty()) stan_.usunProjekt(id_);
  }
  QString opis() const {
    if (!zostaje_.isEmpty()) return zostaje_;
    const QString kiedy = dataWzgledna(zmieniony_);
    return zrodloDostepne_ ? kiedy : kiedy + "   " + T("source file is missing");
  }

  StanAplikacji& stan_;
  IdProjektu id_;
  double zmieniony_;
  bool zrodloDostepne_;
  // szukana_ is folded from nazwa_, so it has to be declared after it.
  QString nazwa_, szukana_;
  QString zostaje_;     // why it couldn't be deleted
  double odKiedy_ = 0;  // that is shown
  Tekst dlugosc_;
  MurvButton* usun_;
};

OstatnieProjekty::OstatnieProjekty(StanAplikacji& stan)
    : Szklo({.promien = 26, .margines = {10, 18, 10, 10}}),
      stan_(stan),
      dogon_([this] { stan_.dogonProjekty(); }) {
  auto* kolumna = uklad(this);
  auto* tytul = new Napis(T("recent projects"), Typo::title());
  tytul->setContentsMargins(0, 0, 0, 0);
  auto* gora = new QVBoxLayout;
  gora->setContentsMargins(10, 0, 10, 0);
  gora->setSpacing(12);
  gora->addWidget(tytul);
  const auto wyczysc = [this] {
    szukanie_->clear();
    szukanie_->clearFocus();
    filtruj();
  };
  szukanie_ = new PoleTekstu({.podpowiedz = T("search"),
                              .zmiana = [this](const QString&) { filtruj(); },
                              .esc = wyczysc,
                              .wysokosc = 34,
                              .promien = 12,
                              .ikona = Ikona::lupa,
                              .czyszczenie = true});
  gora->addWidget(szukanie_);
  kolumna->addLayout(gora);
  kolumna->addSpacing(10);

  pusto_ = new Napis(
      {.styl = Typo::small(Barwy::tekstCichy), .wyrownanie = Qt::AlignCenter, .wiersze = 0});
  kolumna->addWidget(pusto_, 1);
  auto* tresc = new QWidget;
  lista_ = uklad(tresc, 2);
  // The stretch stays the last item, so few rows keep to the top; odswiez() inserts in front of
  // it.
  lista_->addStretch();
  przewijane_ = new Przewijane(tresc, Przewijane::Pasek::znika);
  kolumna->addWidget(przewijane_, 1);
  stan_.zmiany.sluchaj(zycie_, [this] { odswiez(); });
  odswiez();
}

bool OstatnieProjekty::event(QEvent* zdarzenie) {
  if (zdarzenie->type() == QEvent::WindowActivate) stan_.dogonProjekty();
  return Szklo::event(zdarzenie);
}

void OstatnieProjekty::odswiez() {
  const auto& projekty = stan_.listaProjektow();
  // Before the early return: a failed deletion changes what a row says while the list stays the
  // same.
  for (Wiersz* wiersz : wiersze_) wiersz->odswiez();
  const QString brak = stan_.znaProjekty() ? stan_.brakProjektow() : T("Loading");
  if (pokazane_ == projekty && brak_ == brak) return;
  brak_ = brak;
  pokazane_ = projekty;
  // Asks the state rather than brak, so the word for loading doesn't start the timer.
  stan_.brakProjektow().isEmpty() ? dogon_.stop() : dogon_.co(2s);
  // wiersze_ is emptied first and hide() takes the old rows from view at once; deleteLater() waits
  // for the event loop, so a row whose handler is still running isn't destroyed under it.
  for (Wiersz* wiersz : std::exchange(wiersze_, {})) {
    wiersz->hide();
    wiersz->deleteLater();
  }
  for (const ProjektInfo& projekt : projekty) {
    wiersze_.push_back(new Wiersz(projekt, stan_));
    lista_->insertWidget(lista_->count() - 1, wiersze_.back());
  }
  szukanie_->setVisible(!projekty.empty());
  filtruj();
}

void OstatnieProjekty::filtruj() {
  // An empty search is contained in every name, so it shows all rows.
  const QString szukane = bezOgonkow(szukanie_->text().trimmed());
  bool cos = false;
  for (Wiersz* wiersz : wiersze_) {
    const bool pasuje = wiersz->pasuje(szukane);
    wiersz->setVisible(pasuje);
    cos = cos || pasuje;
  }
  pusto_->ustawTekst(!wiersze_.empty() ? T("no project matches")
                     : brak_.isEmpty() ? T("nothing here yet")
                                       : brak_);
  pusto_->setVisible(!cos);
  przewijane_->setVisible(cos);
}

}  // namespace muravel::interfejs
