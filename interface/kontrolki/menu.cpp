/*
 * Shows a menu as a layer over the whole window, with a panel of entries that scrolls if the room
 * is short. Menu's static methods turn a widget or point into an anchor rectangle, and pokaz
 * closes the open menu, builds a Warstwa and places it there. The layer filters the keys of the
 * window and of its entries, so arrows, letters and Enter work wherever the focus is. The focused
 * entry is the highlighted one, for mouse and keys alike. Choosing an entry closes the menu first
 * and then runs its callback.
 */
#include "interface/kontrolki/menu.h"

#include <QKeyEvent>
#include <QPainter>
#include <QWindow>
#include <cmath>

#include "interface/kontrolki/kontrolka.h"
#include "interface/kontrolki/pola.h"
#include "interface/kontrolki/zapamietane.h"
#include "interface/malarze/szklo.h"
#include "interface/malarze/typo.h"

namespace muravel::interfejs {
namespace {

constexpr int margines = 6, odOkna = 8, cien = 40, kreska = 9;

class Pozycja : public Kontrolka {
 public:
  // One checked entry moves the text of all entries to 30, to leave a column for the marks;
  // otherwise the text starts at 14.
  Pozycja(PozycjaMenu opis, double wysokosc, bool zPtaszkami)
      : opis_(std::move(opis)), lewo_(zPtaszkami ? 10 + 20 : 14) {
    if (opis_.dymek.isEmpty()) opis_.dymek = opis_.opis;  // it may be too long for its line
    aktywna(opis_.klik != nullptr);
    if (opis_.klik) setFocusPolicy(Qt::StrongFocus);
    setToolTip(opis_.dymek);
    setAccessibleName(opis_.etykieta);
    setAccessibleDescription(opis_.opis);
    // The separator belongs to the entry below it and makes it taller: 34 becomes 43.
    setFixedHeight(static_cast<int>(wysokosc) + (opis_.kreskaNad ? kreska : 0));
  }

  const PozycjaMenu& opis() const { return opis_; }
  // The wider of the two lines counts. A label 100 wide without icon or marks needs 14 + 100 + 18
  // = 132; paintEvent takes 14 and 12 off again, which leaves 106, enough not to shorten the
  // label.
  double szerokosc() const {
    const double tekst = Tekst(opis_.etykieta, styl()).szerokosc();
    return lewo_ + (opis_.ikona ? 22 : 0) +
           std::max(tekst, Tekst(opis_.opis, Typo::small()).szerokosc()) + 18;
  }

  QAccessible::Role rola() const override { return QAccessible::MenuItem; }
  bool zaznaczalna() const override { return opis_.zaznaczona; }
  bool zaznaczona() const override { return opis_.zaznaczona; }
  void kliknij() override {
    // Copied because closing gives this entry up for deletion. Closing comes first, so that a
    // callback which opens another menu doesn't have it closed again.
    const auto klik = opis_.klik;
    Menu::zamknij();
    if (klik) klik();
  }

 protected:
  void stanSieZmienil() override {
    // Hovering moves the focus, so that there is one highlight and the arrow keys go on from the
    // pointer. Taking the focus calls this method again, and the hasFocus check ends that.
    if (podKursorem() && isEnabled() && !hasFocus()) setFocus(Qt::MouseFocusReason);
    update();
  }
  void paintEvent(QPaintEvent*) override {
    QPainter p(this);
    QRectF pole(rect());
    if (opis_.kreskaNad) {
      p.fillRect(QRectF(10, 4, width() - 20, 1), biel(0.1));
      pole.setTop(kreska);
    }
    if (hasFocus()) malujPlyte(p, pole, 9, wcisnieta() ? Barwy::szkloWcisniete : Barwy::szkloNad);
    if (!isEnabled()) p.setOpacity(0.45);
    if (opis_.zaznaczona)
      malujIkone(p, {10, pole.top(), 14, pole.height()}, Ikona::ptaszek, 14, Barwy::tekst);
    pole.adjust(lewo_, 0, -12, 0);
    if (opis_.ikona) {
      malujIkone(p, {pole.left(), pole.top(), 16, pole.height()}, *opis_.ikona, 16, Barwy::tekst);
      pole.setLeft(pole.left() + 22);
    }
    const Tekst::Lamanie wiersz{.szerokosc = pole.width(), .wiersze = 1};
    const Tekst etykieta(opis_.etykieta, styl(), wiersz);
    if (opis_.opis.isEmpty()) return etykieta.maluj(p, pole);
    // Both lines are centred as one block: a label 17 high gives 17 + 2 + 16.25 = 35.25, so in an
    // entry of 48 it starts 6.375 from the top.
    const double odstep = 2, razem = etykieta.rozmiar().height() + odstep + 13 * 1.25;
    pole.adjust(0, (pole.height() - razem) / 2, 0, 0);
    etykieta.maluj(p, pole, Qt::AlignLeft | Qt::AlignTop);
    pole.adjust(0, etykieta.rozmiar().height() + odstep, 0, 0);
    Tekst(opis_.opis, Typo::small(Barwy::tekstCichy), wiersz)
        .maluj(p, pole, Qt::AlignLeft | Qt::AlignTop);
  }

 private:
  static StylTekstu styl() { return Typo::control(); }

  PozycjaMenu opis_;
  double lewo_;
};

// Covers the window while a menu is open.
class Warstwa : public QWidget {
 public:
  Warstwa(QWidget& okno, std::vector<PozycjaMenu> pozycje, UkladMenu uklad)
      : QWidget(&okno), poprzedni_(okno) {
    auto* lista = new QWidget;
    int y = 0;
    double szerokosc = uklad.szerokosc;
    // Needed before the first entry is built, as they all share one left edge.
    const bool zPtaszkami = std::ranges::any_of(pozycje, &PozycjaMenu::zaznaczona);
    for (PozycjaMenu& opis : pozycje) {
      pozycje_.push_back(new Pozycja(std::move(opis), uklad.wysokosc, zPtaszkami));
      pozycje_.back()->setParent(lista);
      // With the filter on the entries, the layer gets their keys before Kontrolka's own handling
      // of Space and Enter.
      pozycje_.back()->installEventFilter(this);
      if (uklad.szerokosc <= 0) szerokosc = std::max(szerokosc, pozycje_.back()->szerokosc());
    }
    // A second pass, because the common width is known only after all entries have been measured.
    for (Pozycja* pozycja : pozycje_) {
      pozycja->setGeometry(0, y, static_cast<int>(std::ceil(szerokosc)), pozycja->height());
      y += pozycja->height();
    }
    lista->setFixedSize(static_cast<int>(std::ceil(szerokosc)), y);
    lista_ = new Przewijane(lista, Przewijane::Pasek::zawsze, this);
    setGeometry(okno.rect());
    // The native window sees keys and resizes before any widget does.
    if (QWindow* const wlasciwe = okno.windowHandle()) wlasciwe->installEventFilter(this);
  }

  // Below the anchor, or above it where there is more room.
  void poloz(const QRect& kotwica) {
    // In a window 600 high with an anchor from 500 to 529, 62 pixels are free below and 492 above.
    // Three entries of 34 need 102 + 12 = 114, so the menu goes above, with its top at 386. Where
    // neither side is enough, the panel takes the height of the roomier one and the list scrolls.
    const QSize pelny = lista_->widget()->size() + QSize(2 * margines, 2 * margines);
    const int pod = height() - odOkna - kotwica.bottom() - 1, nad = kotwica.top() - odOkna;
    const bool wGore = pelny.height() > pod && nad > pod;
    const int wysokosc = std::min(pelny.height(), wGore ? nad : pod);
    panel_ = QRect(
        std::clamp(kotwica.left(), odOkna, std::max(odOkna, width() - odOkna - pelny.width())),
        wGore ? kotwica.top() - wysokosc : kotwica.bottom() + 1, pelny.width(), wysokosc);
    lista_->setGeometry(panel_.adjusted(margines, margines, -margines, -margines));
    show();
    raise();
    // The keyboard starts at the checked entry, or at the first one that can be chosen.
    const auto zaznaczona = std::ranges::find_if(
        pozycje_, [](const Pozycja* p) { return p->opis().zaznaczona && p->isEnabled(); });
    if (zaznaczona != pozycje_.end())
      wybierz(**zaznaczona);
    else
      przejdz(-1, 1);
  }

  void koncz() {
    if (QWindow* const wlasciwe = window()->windowHandle()) wlasciwe->removeEventFilter(this);
    poprzedni_.oddaj();  // while it is hidden, Qt would look for another one
    hide();
    // Deleted later, since the call often comes from an event handler of this layer or of one of
    // its entries.
    deleteLater();
  }

 protected:
  // Keys belong to the menu, whoever else listens at the window.
  bool eventFilter(QObject* kto, QEvent* zdarzenie) override {
    // The panel is placed once, for one window size, so a resize closes the menu. The type check
    // leaves out the entries, whose own resizes arrive here too.
    if (zdarzenie->type() == QEvent::Resize && kto->isWindowType()) Menu::zamknij();
    if (zdarzenie->type() != QEvent::KeyPress) return false;
    keyPressEvent(static_cast<QKeyEvent*>(zdarzenie));
    return true;
  }

  void keyPressEvent(QKeyEvent* zdarzenie) override {
    const auto gdzie = std::ranges::find_if(pozycje_, &QWidget::hasFocus);
    const int biezaca = gdzie == pozycje_.end() ? -1 : static_cast<int>(gdzie - pozycje_.begin());
    const int ile = static_cast<int>(pozycje_.size());
    switch (zdarzenie->key()) {
      case Qt::Key_Escape:
      case Qt::Key_Tab:
      case Qt::Key_Backtab:
        return Menu::zamknij();
      case Qt::Key_Down:
        return przejdz(biezaca, 1);
      case Qt::Key_Up:
        // With no entry focused, Up starts one past the end, so that the first step lands on the
        // last entry.
        return przejdz(biezaca < 0 ? ile : biezaca, -1);
      case Qt::Key_Home:
        return przejdz(-1, 1);
      case Qt::Key_End:
        return przejdz(ile, -1);
      case Qt::Key_Return:
      case Qt::Key_Enter:
      case Qt::Key_Space:
        if (biezaca >= 0) pozycje_[static_cast<std::size_t>(biezaca)]->kliknij();
        return;
      default:
        break;
    }
    const QString litera = zdarzenie->text();
    if (litera.isEmpty()) return;
    // Starts after the current entry and comes to it last: with four entries and 2 focused, it
    // tries 3, 0, 1, 2. Typing the same letter again thus goes through all that match.
    for (int i = 1; i <= ile; ++i) {
      Pozycja& pozycja = *pozycje_[static_cast<std::size_t>((biezaca + i) % ile)];
      if (pozycja.isEnabled() && pozycja.opis().etykieta.startsWith(litera, Qt::CaseInsensitive))
        return wybierz(pozycja);
    }
  }

  void mousePressEvent(QMouseEvent* zdarzenie) override {
    if (!panel_.contains(zdarzenie->position().toPoint())) Menu::zamknij();
  }
  // Swallowed, so that the wheel doesn't scroll what lies under the open menu.
  void wheelEvent(QWheelEvent*) override {}

  void paintEvent(QPaintEvent*) override {
    QPainter p(this);
    // Painted once and kept, because the panel doesn't move while the menu is open and the shadow
    // would be redrawn with every hover.
    if (obraz_.isNull()) {
      const QRect zCieniem = panel_.adjusted(-cien, -cien, cien, cien);
      obraz_ = pustyObraz(*this, zCieniem.size());
      QPainter q(&obraz_);
      q.translate(-zCieniem.topLeft());
      malujCien(q, QRectF(panel_).translated(0, 6), 14, 0.5, 18);
      malujPlyte(q, panel_, 14, nalozona(biel(0.03), Barwy::dymek));
      malujRant(q, panel_, 14, 1);
    }
    p.drawPixmap(panel_.topLeft() - QPoint(cien, cien), obraz_);
  }

 private:
  // Starts one step beyond od, skips disabled entries and wraps round. The double remainder keeps
  // the index positive: from 0 with step -1 among three, -1 becomes 2. If all are disabled,
  // nothing is chosen.
  void przejdz(int od, int krok) {
    const int ile = static_cast<int>(pozycje_.size());
    for (int i = 1; i <= ile; ++i) {
      Pozycja& pozycja = *pozycje_[static_cast<std::size_t>(((od + krok * i) % ile + ile) % ile)];
      if (pozycja.isEnabled()) return wybierz(pozycja);
    }
  }
  void wybierz(Pozycja& pozycja) {
    pozycja.setFocus(Qt::TabFocusReason);
    lista_->ensureWidgetVisible(&pozycja, 0, 0);
  }

  std::vector<Pozycja*> pozycje_;
  Przewijane* lista_;
  QRect panel_;
  QPixmap obraz_;
  PoprzedniFokus poprzedni_;
};

// At most one menu is open. The pointer clears itself if the window is destroyed and takes the
// layer along.
QPointer<Warstwa> otwarta;

void pokaz(QWidget& okno, const QRect& kotwica, std::vector<PozycjaMenu> pozycje, UkladMenu uklad) {
  // The old menu must close before the new layer is built: closing gives the focus back, and the
  // new layer then remembers that widget and not an entry of the old menu.
  Menu::zamknij();
  if (pozycje.empty()) return;
  otwarta = new Warstwa(okno, std::move(pozycje), uklad);
  otwarta->poloz(kotwica);
}

}  // namespace

void Menu::pokazPod(QWidget& czym, std::vector<PozycjaMenu> pozycje, UkladMenu uklad) {
  QWidget& okno = *czym.window();
  const QRect kotwica(czym.mapTo(&okno, QPoint()), czym.size());
  // Leaves a gap of 4 pixels between the widget and the menu, above or below.
  pokaz(okno, kotwica.adjusted(0, -4, 0, 4), std::move(pozycje), uklad);
}

void Menu::pokazPrzy(QWidget& wCzym, QPoint gdzie, std::vector<PozycjaMenu> pozycje,
                     UkladMenu uklad) {
  QWidget& okno = *wCzym.window();
  pokaz(okno, {wCzym.mapTo(&okno, gdzie), QSize(1, 1)}, std::move(pozycje), uklad);
}

bool Menu::otwarte() { return otwarta && otwarta->isVisible(); }

void Menu::zamknij() {
  // Cleared before koncz runs, so that a further call caused by the moving focus finds no menu to
  // close.
  if (const auto warstwa = std::exchange(otwarta, nullptr)) warstwa->koncz();
}

}  // namespace muravel::interfejs
