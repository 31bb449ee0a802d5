/*
 * Text fields and scrolling with a look of their own in place of Qt's frames and bars. The
 * one-line field paints glass and lets QLineEdit draw the text over it. The many-line field puts
 * an editor that grows with its text inside a Przewijane, which does the scrolling and follows the
 * cursor. Przewijane hides Qt's bars but keeps the vertical one as the holder of range and value,
 * which Suwak reads, draws and moves. Rozwijane unfolds its content by animating the height it
 * asks of the layout.
 */
#include "interface/kontrolki/pola.h"

#include <QAbstractTextDocumentLayout>
#include <QApplication>
#include <QClipboard>
#include <QContextMenuEvent>
#include <QKeyEvent>
#include <QMimeData>
#include <QMouseEvent>
#include <QPainter>
#include <QScrollBar>
#include <QTextEdit>
#include <QVBoxLayout>
#include <cmath>

#include "interface/kontrolki/menu.h"
#include "interface/malarze/szklo.h"
#include "interface/malarze/typo.h"
#include "interface/podstawy/czas.h"
#include "interface/stan/l10n.h"

namespace muravel::interfejs {

using namespace std::chrono_literals;

namespace {

// Serves both QLineEdit and QTextEdit, which name these actions alike. The callbacks hold the
// field by reference, so it must outlive the menu.
template <class Pole>
void menuPola(Pole& pole, QPoint gdzie, bool zaznaczone, bool puste) {
  // An action that is impossible now gets an empty callback.
  const auto gdy = [](bool mozna, std::function<void()> co) { return mozna ? co : nullptr; };
  const bool doWklejenia = !QApplication::clipboard()->text().isEmpty();
  Menu::pokazPrzy(pole, gdzie,
                  {{T("Cut"), gdy(zaznaczone && !pole.isReadOnly(), [&pole] { pole.cut(); })},
                   {T("Copy"), gdy(zaznaczone, [&pole] { pole.copy(); })},
                   {T("Paste"), gdy(!pole.isReadOnly() && doWklejenia, [&pole] { pole.paste(); })},
                   {.etykieta = T("Select all"),
                    .klik = gdy(!puste, [&pole] { pole.selectAll(); }),
                    .kreskaNad = true}});
}

void malujSzkloPola(QPainter& p, const QRectF& pole, double promien, bool fokus) {
  malujPlyte(p, pole, promien, fokus ? Barwy::szkloNad : Barwy::szkloMocne);
  malujRantLubFokus(p, pole, promien, fokus);
}

}  // namespace

bool piszeWPolu() {
  const QWidget* const pole = QApplication::focusWidget();
  // Qt clears this attribute on text fields that are read-only, so those do not count as being
  // typed in. With no focus anywhere the answer is false.
  return pole && pole->testAttribute(Qt::WA_InputMethodEnabled);
}

class PoleTekstu::Czyszczenie : public Kontrolka {
 public:
  explicit Czyszczenie(PoleTekstu& pole) : Kontrolka(&pole) {
    aktywna(true);
    setAccessibleName(T("clear"));
  }
  void kliknij() override {
    // The constructor accepts only a PoleTekstu as parent, which is what makes this cast hold.
    auto& pole = static_cast<PoleTekstu&>(*parentWidget());
    pole.clear();
    pole.clearFocus();
    // clear() sends textChanged but not textEdited, so the owner has to be told here that the text
    // is now empty.
    zawolaj(pole.opis_.zmiana, {});
  }

 protected:
  void paintEvent(QPaintEvent*) override {
    QPainter p(this);
    malujIkone(p, rect(), Ikona::zamknij, 13, podKursorem() ? Barwy::tekst : Barwy::tekstCichy);
    if (widacFokus()) malujFokus(p, rect(), pastylka);
  }
};

PoleTekstu::PoleTekstu(Opis opis) : QLineEdit(opis.tekst), opis_(std::move(opis)) {
  setFrame(false);
  setFont(Typo::control().czcionka());
  // The icon takes 12 to 27, so 34 leaves a gap of 7. On the right, 30 keeps the text clear of the
  // button, which begins 28 from the edge.
  setTextMargins(opis_.ikona ? 34 : 12, 0, opis_.czyszczenie ? 30 : 12, 0);
  setPlaceholderText(opis_.podpowiedz);
  setAccessibleName(opis_.nazwa.isEmpty() ? opis_.podpowiedz : opis_.nazwa);
  setFixedHeight(static_cast<int>(opis_.wysokosc));
  // textEdited comes from the user's typing and not from setText, so a value set by the program is
  // not reported back to it.
  connect(this, &QLineEdit::textEdited, this,
          [this](const QString& tekst) { strzez([&] { zawolaj(opis_.zmiana, tekst); }); });
  if (!opis_.czyszczenie) return;
  czyszczenie_ = new Czyszczenie(*this);
  czyszczenie_->setVisible(!text().isEmpty());
  // Here textChanged is right: the button must also follow text that the program sets.
  connect(this, &QLineEdit::textChanged, czyszczenie_,
          [this](const QString& tekst) { czyszczenie_->setVisible(!tekst.isEmpty()); });
}

QSize PoleTekstu::sizeHint() const { return {200, static_cast<int>(opis_.wysokosc)}; }

void PoleTekstu::keyPressEvent(QKeyEvent* zdarzenie) {
  const int klawisz = zdarzenie->key();
  // A key with a callback ends here and QLineEdit does not see it. Without one it takes Qt's usual
  // path.
  if ((klawisz == Qt::Key_Return || klawisz == Qt::Key_Enter) && opis_.enter)
    return zawolaj(opis_.enter);
  if (klawisz == Qt::Key_Escape && opis_.esc) return zawolaj(opis_.esc);
  QLineEdit::keyPressEvent(zdarzenie);
}

void PoleTekstu::contextMenuEvent(QContextMenuEvent* zdarzenie) {
  menuPola(*this, zdarzenie->pos(), hasSelectedText(), text().isEmpty());
}

void PoleTekstu::focusOutEvent(QFocusEvent* zdarzenie) {
  // The selection must outlive the menu that cuts or copies it.
  QFocusEvent doMenu(QEvent::FocusOut, Qt::PopupFocusReason);
  // QLineEdit drops its selection when focus leaves, but not when the reason is a popup, so that
  // reason is put in while a menu is open.
  QLineEdit::focusOutEvent(Menu::otwarte() ? &doMenu : zdarzenie);
}

void PoleTekstu::resizeEvent(QResizeEvent* zdarzenie) {
  QLineEdit::resizeEvent(zdarzenie);
  // In a field 200 by 36 the button stands at 172, 8 and ends 8 short of the right edge.
  if (czyszczenie_) czyszczenie_->setGeometry(width() - 28, (height() - 20) / 2, 20, 20);
}

void PoleTekstu::paintEvent(QPaintEvent* zdarzenie) {
  {
    // This painter must be gone before QLineEdit opens its own on the same widget, hence the block
    // around it.
    QPainter p(this);
    malujSzkloPola(p, rect(), opis_.promien, hasFocus());
    if (opis_.ikona)
      malujIkone(p, QRectF(12, 0, 15, height()), *opis_.ikona, 15, Barwy::tekstCichy);
  }
  QLineEdit::paintEvent(zdarzenie);
}

// As high as its text, so that what holds it can scroll.
class PoleWierszy::Edycja : public QTextEdit {
 public:
  explicit Edycja(PoleWierszy& pole) : pole_(pole) {
    setFrameShape(QFrame::NoFrame);
    setAcceptRichText(false);
    setTabChangesFocus(true);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setFont(Typo::control().czcionka());
    document()->setDocumentMargin(12);
    // The minimum follows the laid-out text, rounded up: 100.2 gives 101. Rounding down would cut
    // the last line, as the editor's own bars are off.
    connect(document()->documentLayout(), &QAbstractTextDocumentLayout::documentSizeChanged, this,
            [this](const QSizeF& rozmiar) {
              setMinimumHeight(static_cast<int>(std::ceil(rozmiar.height())));
            });
  }

 protected:
  void contextMenuEvent(QContextMenuEvent* zdarzenie) override {
    menuPola(*this, zdarzenie->pos(), textCursor().hasSelection(), document()->isEmpty());
  }
  // Qt 6.4 reads the first format also when nothing is selected anywhere, and there is none.
  void insertFromMimeData(const QMimeData* zrodlo) override {
    if (zrodlo && !zrodlo->formats().isEmpty()) QTextEdit::insertFromMimeData(zrodlo);
  }
  void focusInEvent(QFocusEvent* zdarzenie) override {
    QTextEdit::focusInEvent(zdarzenie);
    // The glass and its focus ring belong to the outer widget, which does not repaint by itself
    // when the editor inside gains or loses focus.
    pole_.update();
  }
  void focusOutEvent(QFocusEvent* zdarzenie) override {
    QTextEdit::focusOutEvent(zdarzenie);
    pole_.update();
  }

 private:
  PoleWierszy& pole_;
};

PoleWierszy::PoleWierszy(Opis opis) : tekst_(new Edycja(*this)) {
  auto* const przewijane = new Przewijane(tekst_);
  auto* const miejsce = new QVBoxLayout(this);
  miejsce->setContentsMargins(0, 4, 0, 4);
  miejsce->addWidget(przewijane);
  setFixedHeight(opis.wysokosc);
  setFocusProxy(tekst_);
  tekst_->setAccessibleName(opis.nazwa);
  // Set before textChanged is connected, so the initial text does not count as a change.
  tekst_->setPlainText(opis.tekst);
  tekst_->moveCursor(QTextCursor::End);
  connect(tekst_, &QTextEdit::textChanged, this, [zmiana = std::move(opis.zmiana), this] {
    strzez([&] { zmiana(tekst_->toPlainText()); });
  });
  connect(tekst_, &QTextEdit::cursorPositionChanged, this, [this, przewijane] {
    // The editor is as high as its text and does not scroll itself, so the cursor's place in it
    // can be handed to the scroll area directly. The 20 keeps some room above and below the line.
    const QPoint kursor = tekst_->cursorRect().center();
    przewijane->ensureVisible(kursor.x(), kursor.y(), 0, 20);
  });
}

void PoleWierszy::paintEvent(QPaintEvent*) {
  QPainter p(this);
  malujSzkloPola(p, rect(), 10, tekst_->hasFocus());
}

Rozwijane::Rozwijane(QWidget* tresc, bool rozwiniete)
    : tresc_(tresc), ile_(rozwiniete ? 1 : 0, [this] {
        // Runs as the value moves. Content stays visible while it shrinks and is hidden only at 0.
        tresc_->setVisible(ile_.wartosc() > 0);
        updateGeometry();
      }) {
  tresc_->setParent(this);
  tresc_->setVisible(rozwiniete);
  setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
}

void Rozwijane::rozwin(bool tak) {
  // Nobody sees an animation in a hidden widget, so the value jumps straight to its end.
  if (isVisible())
    ile_.idz(tak ? 1 : 0, 200ms);
  else
    ile_.ustaw(tak ? 1 : 0);
}

QSize Rozwijane::sizeHint() const {
  const QSize pelny = tresc_->sizeHint();
  // Content 200 high at 0.25 asks for 50, and the layout moves the neighbours along.
  return {pelny.width(), qRound(pelny.height() * ile_.wartosc())};
}

void Rozwijane::resizeEvent(QResizeEvent*) {
  // The content keeps its full height and is clipped by this widget, instead of being squeezed
  // while it unfolds.
  tresc_->setGeometry(0, 0, width(), tresc_->sizeHint().height());
}

// The bar lies over the content and takes no room from it.
class Przewijane::Suwak : public QWidget {
 public:
  Suwak(Przewijane& gdzie, Pasek pasek) : QWidget(&gdzie), pasek_(pasek) {
    connect(gdzie.verticalScrollBar(), &QScrollBar::valueChanged, this,
            [this] { pokazNaChwile(); });
    connect(gdzie.verticalScrollBar(), &QScrollBar::rangeChanged, this, [this] { odswiez(); });
    // Bars that do not fade get full opacity once; pokazNaChwile leaves it alone afterwards.
    if (pasek_ != Pasek::znika) krycie_.ustaw(1);
    odswiez();
  }

 protected:
  void enterEvent(QEnterEvent*) override { pokazNaChwile(); }
  void mousePressEvent(QMouseEvent* zdarzenie) override {
    const QRectF galka = polozenie();
    const double y = zdarzenie->position().y();
    // A press on the knob keeps the point where it was caught. A press beside it takes the knob by
    // its middle, and the call below moves it there at once.
    uchwyt_ = galka.top() <= y && y <= galka.bottom() ? y - galka.top() : galka.height() / 2;
    mouseMoveEvent(zdarzenie);
  }
  void mouseMoveEvent(QMouseEvent* zdarzenie) override {
    const double droga = height() - polozenie().height();
    if (!(zdarzenie->buttons() & Qt::LeftButton) || droga <= 0) return;
    // With a travel of 150 and a grip of 10, the pointer at 85 gives 0.5, half the range. Beyond
    // either end the value stays at the limit.
    const double ulamek = std::clamp((zdarzenie->position().y() - uchwyt_) / droga, 0.0, 1.0);
    pasek().setValue(qRound(ulamek * pasek().maximum()));
  }
  void paintEvent(QPaintEvent*) override {
    QPainter p(this);
    malujPlyte(p, polozenie().adjusted(3, 2, -2, -2), pastylka, biel(0.3 * krycie_.wartosc()));
  }

 private:
  QScrollBar& pasek() const {
    return *static_cast<Przewijane*>(parentWidget())->verticalScrollBar();
  }
  QRectF polozenie() const {
    // Range plus one page is the height of the content. Content of 1000 in a view of 200 has
    // maximum 800 and page 200: the knob is 40 long, and at value 400 its top is at 80. It does
    // not get shorter than 28, and the floors of 1 prevent division by zero.
    const double calosc = pasek().maximum() + pasek().pageStep();
    const double dlugosc = std::max(28.0, height() * pasek().pageStep() / std::max(1.0, calosc));
    const double ulamek = pasek().value() / std::max(1.0, double(pasek().maximum()));
    return {0, (height() - dlugosc) * ulamek, double(width()), dlugosc};
  }
  void odswiez() {
    setVisible(pasek().maximum() > 0);
    pokazNaChwile();  // there is more than fits
  }
  void pokazNaChwile() {
    update();
    if (pasek_ != Pasek::znika) return;
    krycie_.ustaw(1);
    // Full opacity at once, then after 900 ms a fade over 350 ms.
    znikanie_.za(900ms);
  }

  Pasek pasek_;
  double uchwyt_ = 0;
  Ruch krycie_{0, [this] { update(); }};
  Minutnik znikanie_{[this] { krycie_.idz(0, 350ms); }};
};

Przewijane::Przewijane(QWidget* tresc, Pasek pasek, QWidget* rodzic) : QScrollArea(rodzic) {
  setFrameShape(QFrame::NoFrame);
  setFocusPolicy(Qt::NoFocus);
  setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
  setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
  viewport()->setAutoFillBackground(false);
  setWidgetResizable(true);
  // Only this mode narrows the view; in the others the bar covers the content's right edge.
  if (pasek == Pasek::obok) setViewportMargins(0, 0, szerokoscPaska, 0);
  setWidget(tresc);
  // Has to follow setWidget, which turns the filled background on.
  tresc->setAutoFillBackground(false);
  verticalScrollBar()->setSingleStep(18);
  suwak_ = new Suwak(*this, pasek);
}

QSize Przewijane::sizeHint() const {
  // QScrollArea limits its own hint, so the content is asked directly.
  return widget() ? widget()->sizeHint() : QScrollArea::sizeHint();
}

void Przewijane::resizeEvent(QResizeEvent* zdarzenie) {
  QScrollArea::resizeEvent(zdarzenie);
  suwak_->setGeometry(width() - szerokoscPaska, 0, szerokoscPaska, height());
  // Keeps the bar above the viewport, which would otherwise cover it and take its mouse events.
  suwak_->raise();
}

}  // namespace muravel::interfejs
