/*
 * Builds a sheet of shortcuts and mouse gestures in which a click on a key waits for a new one.
 * The shared Keymap holds the state: clicks change it, its change signal calls odswiez(), and that
 * fills the existing rows again. Key presses come in through a filter on the whole application,
 * which offers them to the recording first and then looks for the `?` that closes the sheet.
 */
#include "interface/edytor/sciagawka.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPainter>
#include <cmath>

#include "interface/edytor/klawisze.h"
#include "interface/kontrolki/napisy.h"
#include "interface/kontrolki/przyciski.h"
#include "interface/kontrolki/tafla.h"
#include "interface/kontrolki/uklad.h"
#include "interface/malarze/szklo.h"
#include "interface/stan/l10n.h"

namespace muravel::interfejs {
namespace {

// A key cap that can be clicked. It decides nothing itself: the click goes to the callback, and
// the look comes back through ustaw().
class KlawiszEdytowalny : public Kontrolka {
 public:
  explicit KlawiszEdytowalny(std::function<void()> klik) : klik_(std::move(klik)) { aktywna(true); }
  void ustaw(const QString& tekst, bool nagrywa) {
    nagrywa_ = nagrywa;
    tekst_ = Tekst(tekst, Typo::murv(10, nagrywa ? Barwy::niebieskiJasny : Barwy::tekstCichy, 600));
    setAccessibleName(tekst);
    setToolTip(nagrywa ? T("press a key or Esc to cancel") : T("click to change"));
    // One character gets no margin and falls back on the least width, so single letters make equal
    // caps of 24 pixels. A longer text of 22.4 pixels gives ceil(36.4) = 37.
    const double margines = tekst.size() > 1 ? 14 : 0;
    setFixedSize(std::max(24, static_cast<int>(std::ceil(tekst_.szerokosc() + margines))), 21);
    update();
  }
  void kliknij() override { klik_(); }

 protected:
  void paintEvent(QPaintEvent*) override {
    QPainter p(this);
    p.setRenderHint(QPainter::Antialiasing);
    // Moved in by half a pixel, so the one-pixel outline falls on whole pixels and is not cut off
    // at the edge.
    const QRectF o = QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5);
    p.setBrush(nagrywa_ ? kryjaca(Barwy::niebieski, 0.16) : biel(podKursorem() ? 0.12 : 0.07));
    p.setPen(nagrywa_ ? kryjaca(Barwy::niebieskiJasny, 0.8) : biel(0.12));
    p.drawRoundedRect(o, 5, 5);
    tekst_.maluj(p, o, Qt::AlignCenter);
    if (widacFokus()) malujFokus(p, o, 5);
  }

 private:
  std::function<void()> klik_;
  Tekst tekst_;
  bool nagrywa_ = false;
};

Napis* naglowek(const QString& tekst) {
  return new Napis(tekst, Typo::murv(10, Barwy::tekstCichy, 700));
}

// Lets a widget keep its room in the layout while hidden. The restore buttons come and go with
// each change of a shortcut, and without this the rows would shift under the mouse.
void zostawMiejsce(QWidget& znikajacy) {
  QSizePolicy zostaje = znikajacy.sizePolicy();
  zostaje.setRetainSizeWhenHidden(true);
  znikajacy.setSizePolicy(zostaje);
}

class Sciagawka : public QWidget {
 public:
  // The member copies the callback before the header below takes the parameter by move; the other
  // way round it would be left empty.
  explicit Sciagawka(std::function<void()> zamknij) : zamknij_(zamknij) {
    auto* const pion = uklad(this, 14);
    pion->addWidget(naglowekOkna(T("keyboard shortcuts"), std::move(zamknij)));
    auto* const obok = new QHBoxLayout;
    obok->setSpacing(34);
    auto* const lewa = new QVBoxLayout;
    auto* const prawa = new QVBoxLayout;
    for (QVBoxLayout* const kolumna : {lewa, prawa}) {
      kolumna->setSpacing(6);
      obok->addLayout(kolumna);
    }
    grupa(*lewa, T("PLAYBACK"), Grupa::odsluch);
    lewa->addSpacing(7);
    grupa(*lewa, T("TOOLS"), Grupa::narzedzie);
    grupa(*prawa, T("SEGMENT"), Grupa::fragment);
    prawa->addSpacing(7);
    gesty(*prawa);
    lewa->addStretch(1);
    prawa->addStretch(1);
    pion->addLayout(obok);

    auto* const stopka = new QHBoxLayout;
    stopka->setSpacing(8);
    stopka->addWidget(new Kbd("?"));
    stopka->addWidget(
        otwiera_ = new Napis(T("opens this sheet · Esc closes"), Typo::small(Barwy::tekstCichy)));
    stopka->addWidget(podpowiedz_ = new Napis(QString()), 1);
    // The next key to click stays where it is, whatever is said here.
    podpowiedz_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    stopka->addWidget(przywroc_ =
                          new MurvButton({.tresc = {T("restore defaults")},
                                          .klik = [] { Keymap::wspolny().przywrocWszystkie(); },
                                          .wysokosc = 24}));
    zostawMiejsce(*przywroc_);
    pion->addLayout(stopka);
    // Installed on the application, so the filter sees a key whichever control has the focus. Qt
    // drops the filter by itself when this object is destroyed.
    qApp->installEventFilter(this);
    Keymap::wspolny().zmiany.sluchaj(zycie_, [this] { odswiez(); });
    odswiez();
  }
  // The Keymap outlives the sheet. A message or a recording left in it would still be there when
  // the sheet is opened again. The members and child widgets still exist in this body, so a change
  // reported from here can reach odswiez().
  ~Sciagawka() override {
    Keymap::wspolny().zapomnijKomunikat();
    if (Keymap::wspolny().nagrywana()) Keymap::wspolny().nagrywaj(nullptr);
  }

 protected:
  // The new shortcut can be any key: it is taken before a control or the editor uses it.
  bool eventFilter(QObject* kto, QEvent* zdarzenie) override {
    // The window gets a key press before the focused widget does. Looking only at windows handles
    // a press once, not again for each widget it is passed on to.
    if (zdarzenie->type() != QEvent::KeyPress || !kto->isWindowType()) return false;
    const auto& klawisz = static_cast<const QKeyEvent&>(*zdarzenie);
    // The recording is asked before the `?` is looked at, so a key it takes neither closes the
    // sheet nor goes further.
    if (Keymap::wspolny().obsluzNagrywanie(klawisz)) return true;
    // The same key opens the sheet; while it is held down, its repeats must not close it again.
    if (klawisz.key() != Qt::Key_Question || klawisz.isAutoRepeat()) return false;
    // The local copy keeps the callback alive while it runs, even if the sheet and its member are
    // gone before it returns.
    const auto zamknij = zamknij_;  // ends this sheet
    zamknij();
    return true;
  }

 private:
  // One row of the sheet, kept for odswiez(). The action is a reference, because the Keymap's
  // recorded action is compared by address; a copy of it would never match.
  struct Wiersz {
    const Akcja& akcja;
    KlawiszEdytowalny* klawisz;
    MurvButton* powrot;
  };

  void grupa(QVBoxLayout& kolumna, const QString& tytul, Grupa ktora) {
    kolumna.addWidget(naglowek(tytul));
    // `a` refers to the element itself, so the callbacks below may hold it after the loop, as long
    // as the list from akcje() stays in place.
    for (const Akcja& a : akcje()) {
      if (a.grupa != ktora) continue;
      auto* const rzad = new QHBoxLayout;
      rzad->setSpacing(8);
      auto* const komorka = new QWidget;
      // A fixed width keeps the labels in one column although the key caps change theirs.
      komorka->setFixedWidth(96);
      auto* const klawisz = new KlawiszEdytowalny([&a] {
        Keymap& keymap = Keymap::wspolny();
        // A second click on the key that is waiting ends the recording; a click on another key
        // moves the recording there.
        keymap.nagrywaj(keymap.nagrywana() == &a ? nullptr : &a);
      });
      uklad<QHBoxLayout>(komorka)->addWidget(klawisz, 0, Qt::AlignLeft);
      auto* const powrot = new MurvButton({.tresc = {Czesc(Ikona::cofnij).wielkosci(10)},
                                           .klik = [&a] { Keymap::wspolny().przywroc(a); },
                                           .szerokosc = 20,
                                           .wysokosc = 16,
                                           .dymek = T("restore {0}", {a.domyslny.opis()})});
      zostawMiejsce(*powrot);
      rzad->addWidget(komorka);
      rzad->addWidget(new Napis(T(a.etykieta)));
      rzad->addWidget(powrot);
      rzad->addStretch(1);
      kolumna.addLayout(rzad);
      wiersze_.push_back({a, klawisz, powrot});
    }
  }

  void gesty(QVBoxLayout& kolumna) {
    static constexpr std::pair<const char*, const char*> wszystkie[] = {
        {"click", "place the playhead and select"},
        {"drag a seam", "move a boundary"},
        {"Ctrl+drag", "no snapping"},
        {"far away", "a long jump lands in silence"},
        {"Ctrl+click", "add to selection"},
        {"Shift+click", "select a range"},
        {"wheel", "scroll the timeline"},
        {"Ctrl/Alt+wheel", "zoom the timeline at the cursor"}};
    kolumna.addWidget(naglowek(T("MOUSE")));
    for (const auto& [gest, opis] : wszystkie) {
      auto* const rzad = new QHBoxLayout;
      rzad->setSpacing(0);
      auto* const nazwa = new Napis(T(gest), Typo::control(Barwy::tekstCichy));
      nazwa->setFixedWidth(150);
      rzad->addWidget(nazwa);
      rzad->addWidget(new Napis(T(opis)), 1);
      kolumna.addLayout(rzad);
    }
  }

  // Runs after every change in the Keymap and once at the end of the constructor. Rows are never
  // rebuilt here, so the cap that was clicked survives its own click.
  void odswiez() {
    const Keymap& keymap = Keymap::wspolny();
    for (const auto& [a, klawisz, powrot] : wiersze_) {
      const bool nagrywa = keymap.nagrywana() == &a;
      klawisz->ustaw(nagrywa ? T("press a key") : keymap.skrot(a).opis(), nagrywa);
      powrot->setVisible(!keymap.czyDomyslny(a));
    }
    // Empty when no swap has to be told; then the usual hint stands here in the quieter colour.
    const QString& zamiana = keymap.komunikatZamiany();
    otwiera_->setVisible(zamiana.isEmpty());  // a swap needs the room
    podpowiedz_->ustaw(
        {.tekst = zamiana.isEmpty() ? T("click a key and press a new one") : zamiana,
         .styl = Typo::small(zamiana.isEmpty() ? Barwy::tekstCichy : Barwy::niebieskiJasny)});
    przywroc_->setVisible(keymap.zmienione());
  }

  const std::function<void()> zamknij_;
  std::vector<Wiersz> wiersze_;
  Napis *otwiera_, *podpowiedz_;
  MurvButton* przywroc_;
  Zycie zycie_;
};

}  // namespace

// The sheet needs the callback for its header and for `?`, the Tafla around it gets its own copy.
QWidget* sciagawka(QWidget& gdzie, std::function<void()> zamknij) {
  return new Tafla(new Sciagawka(zamknij), zamknij, {24, 22, 24, 22}, &gdzie);
}

}  // namespace muravel::interfejs
