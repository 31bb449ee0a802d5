/*
 * Shows the talk as text in which words and cut markers can be selected, and keeps it in step with
 * the model. Tresc holds the laid-out text, turns clicks, drags and arrow keys into selections in
 * the model, and calls back to the panel to scroll or to show a hint. Changes in the model return
 * to TekstPanel::odswiez(), which lays out first, then scrolls, then repaints, because scrolling
 * needs the line numbers of the fresh layout. Scrolling by code goes through przewijanie_, so a
 * new movement takes over from the one still running.
 */
#include "interface/edytor/tekst_panel.h"

#include <QMouseEvent>
#include <QPainter>
#include <QScrollBar>
#include <cmath>

#include "interface/edytor/klawisze.h"
#include "interface/kontrolki/uklad.h"
#include "interface/model/kropki.h"
#include "interface/stan/l10n.h"

namespace muravel::interfejs {
namespace {

using namespace std::chrono_literals;

// Words the hint for a marker. Islands and pauses are told apart first; for a removed piece a
// known confidence goes before the trimmed edge, and a manual cut is what remains. A confidence of
// 0.873 reads as 87%.
QString podpowiedzZnacznika(const CiecieWTekscie& z) {
  const QString ile = opisDlugosci(z.dlugosc);
  if (z.rodzaj == RodzajZnacznika::wysepka)
    return T("{0} of material without speech remains · click and press ⌫ to remove", {ile});
  if (z.rodzaj == RodzajZnacznika::pauza)
    return T("inserted pause {0} · click and press ⌫ to remove", {ile});
  const QString skad =
      z.pewnosc   ? T(" · confidence {0}%", {QString::number(std::lround(*z.pewnosc * 100))})
      : z.krawedz ? T(" · trimmed recording edge")
                  : T(" · manual cut");
  return T("removed {0}{1} · click and press ⌫ to restore", {ile, skad});
}

}  // namespace

// As high as the whole talk; paints the lines that can be seen.
class TekstPanel::Tresc : public QWidget {
 public:
  // `nad` receives the marker under the mouse or null when there is none. `przewin` takes a
  // distance in pixels, downwards when positive; 0 merely stops a scroll that is under way.
  Tresc(ModelEdytora& model, Skladacz& skladacz, QColor akcent,
        std::function<void(const CiecieWTekscie*)> nad, std::function<void(int)> przewin)
      : model_(model),
        skladacz_(skladacz),
        akcent_(akcent),
        nad_(std::move(nad)),
        przewin_(std::move(przewin)) {
    setMouseTracking(true);
    setCursor(Qt::IBeamCursor);
    setFocusPolicy(Qt::TabFocus);
    setAccessibleName(T("Transcript"));
  }

  // The middle of a line in the coordinates of the whole text, not of the visible part.
  static double srodekWiersza(int wiersz) {
    return UkladTekstu::nadTekstem + (wiersz + 0.5) * UkladTekstu::wiersz;
  }

  const UkladTekstu& uklad() const { return uklad_; }
  bool trzymany() const { return nacisk_.has_value(); }  // by the mouse
  void ustawKrycie(double krycie) {
    if (std::exchange(krycie_, krycie) != krycie) update();
  }
  // Tells whether the words stand elsewhere now.
  bool dopasuj() {
    // The layout depends on the width and on the version of the cuts, so the same pair needs no
    // new one. klucz_ starts empty, which makes the first call lay out. A panel too narrow for
    // text is refused without storing the key, so the next call tries again.
    const Klucz teraz{width(), model_.tekst.wersjaCiec()};
    if (teraz == klucz_ || width() <= 40 + 2 * UkladTekstu::margines) return false;
    klucz_ = teraz;
    uklad_ = UkladTekstu(model_, skladacz_, width());
    setFixedHeight(static_cast<int>(uklad_.wysokosc()));
    najedz(mapFromGlobal(QCursor::pos()));  // something else may lie there now
    return true;
  }

 protected:
  void paintEvent(QPaintEvent* zdarzenie) override {
    if (krycie_ == 0) return;
    QPainter p(this);
    p.setOpacity(krycie_);
    p.setRenderHint(QPainter::Antialiasing);
    const QRect widac = zdarzenie->rect();
    const auto& wiersze = uklad_.wiersze();
    // Line number at a height in the text. Above the first line the floor is negative, and it is
    // raised to 0 before the cast to an unsigned type, where it would become huge.
    const auto numer = [&](int y) {
      return static_cast<std::size_t>(
          std::max(0.0, std::floor((y - UkladTekstu::nadTekstem) / UkladTekstu::wiersz)));
    };
    // Starts and ends with the lines the exposed area touches, so the cost does not grow with the
    // length of the talk.
    for (std::size_t i = numer(widac.top()); i < wiersze.size() && i <= numer(widac.bottom()); ++i)
      malujWiersz(p, wiersze[i],
                  UkladTekstu::nadTekstem + static_cast<double>(i) * UkladTekstu::wiersz, model_,
                  skladacz_, akcent_);
  }

  // Only remembers the press. Whether it becomes a click or a drag is decided by the moves and the
  // release. Away from any word `slowo` stays empty, and a drag from there selects nothing.
  void mousePressEvent(QMouseEvent* z) override {
    if (z->button() != Qt::LeftButton) return;
    przewin_(0);  // it stands still under the mouse
    model_.tekst.ustawOgnisko(Ognisko::tekst);
    const auto trafienie = uklad_.trafienie(z->position());
    nacisk_ = Nacisk{z->position(), trafienie ? std::optional(trafienie->slowo) : std::nullopt};
  }
  // Qt sends this in place of the second press, so the press has to be recorded here. The first
  // click has already toggled the selection; the flag makes the second release select again
  // instead of undoing it.
  void mouseDoubleClickEvent(QMouseEvent* z) override {
    mousePressEvent(z);
    if (nacisk_) nacisk_->podwojny = true;
  }

  void wheelEvent(QWheelEvent* z) override {
    przewin_(0);  // what follows the playhead gives way
    // The base class ignores the event, which hands it on to the scroll area.
    QWidget::wheelEvent(z);
  }

  void mouseMoveEvent(QMouseEvent* z) override {
    najedz(z->position());
    if (!nacisk_) return;
    const QPointF droga = z->position() - nacisk_->gdzie;
    // A tremble of up to 3 pixels still counts as a click. Once set, the flag stays, even if the
    // mouse returns to where it began.
    if (std::abs(droga.x()) > 3 || std::abs(droga.y()) > 3) nacisk_->ciagnie = true;
    if (!nacisk_->ciagnie) return;
    // Kept in screen coordinates, because the text scrolls under a resting mouse and the timer has
    // to find the place anew each time.
    nacisk_->kursor = z->globalPosition();
    zaznaczDo(z->position());
    if (!przewijanie_.chodzi()) przewijanie_.co(16ms);
  }

  void mouseReleaseEvent(QMouseEvent* z) override {
    if (z->button() != Qt::LeftButton) return;
    przewijanie_.stop();
    // Cleared before the model hears of anything, so wGescie() is already false for whoever
    // listens to the change.
    const auto nacisk = std::exchange(nacisk_, std::nullopt);
    // A drag has made its selection on the way.
    if (!nacisk || nacisk->ciagnie) return;
    if (const KafelTekstu* const kafel = uklad_.pod(nacisk->gdzie); kafel && kafel->znacznik) {
      // Copied, since the tile points into the layout, and the copy holds even if the layout is
      // replaced while the model reports the change.
      const CiecieWTekscie znacznik = *kafel->znacznik;
      const bool bylo = model_.tekst.zaznaczoneCiecie() == znacznik && !nacisk->podwojny;
      model_.tekst.zaznaczCiecie(bylo ? std::nullopt : std::optional(znacznik));
    } else if (nacisk->slowo) {
      const Transkrypcja::Slowa jedno{*nacisk->slowo, *nacisk->slowo};
      // A single click on the word that alone is selected clears the selection; a double click
      // keeps it.
      const bool bylo = model_.tekst.zaznaczoneSlowa() == jedno && !nacisk->podwojny;
      model_.tekst.zaznaczSlowa(bylo ? std::nullopt : std::optional(jedno));
      idzDo(*nacisk->slowo);
    }
  }

  // With the keyboard: the arrows go from word to word and from line to line, and with Shift the
  // selection grows.
  bool event(QEvent* z) override {
    // Accepting this event makes Qt deliver the arrow as an ordinary key press instead of starting
    // a shortcut bound to it. That is done only while the model's focus lies on the text.
    if (z->type() == QEvent::ShortcutOverride && model_.tekst.ognisko() == Ognisko::tekst &&
        strzalka(static_cast<const QKeyEvent&>(*z))) {
      z->accept();
      return true;
    }
    return QWidget::event(z);
  }
  void keyPressEvent(QKeyEvent* z) override {
    const int ile = model_.nagranie.ileSlow();
    if (!strzalka(*z) || ile == 0) return QWidget::keyPressEvent(z);
    const auto& zaznaczone = model_.tekst.zaznaczoneSlowa();
    if (!zaznaczone) {
      // With nothing selected the first arrow does not move: it selects the word before the
      // playhead, or word 0 if there is none.
      czolo_ = kotwica_ = model_.tekst.slowoPrzedGlowica().value_or(0);
    } else {
      // The selection is no longer the one the keyboard made, for instance after a drag. Its first
      // word becomes the anchor and its last word the moving end.
      if (*zaznaczone !=
          Transkrypcja::Slowa{std::min(czolo_, kotwica_), std::max(czolo_, kotwica_)})
        kotwica_ = zaznaczone->pierwsze, czolo_ = zaznaczone->ostatnie;
      // obok() may step past either end: with 10 words, Right on word 9 gives 10 and is brought
      // back to 9.
      czolo_ = std::clamp(obok(czolo_, z->key()), 0, ile - 1);
    }
    const bool rosnie = z->modifiers() & Qt::ShiftModifier;
    // Without Shift the anchor follows. From word 4, Shift+Right twice selects 4 to 6; a plain
    // Left then leaves word 5 alone.
    if (!rosnie) kotwica_ = czolo_;
    zaznacz(czolo_, kotwica_);
    if (!rosnie) idzDo(czolo_);
    pokaz(czolo_);
  }
  void focusInEvent(QFocusEvent* z) override {
    model_.tekst.ustawOgnisko(Ognisko::tekst);
    QWidget::focusInEvent(z);
  }
  void focusOutEvent(QFocusEvent* z) override {
    // While something is selected the model's focus stays on the text, so the selection keeps its
    // meaning after a click elsewhere.
    if (!model_.tekst.zaznaczoneSlowa() && !model_.tekst.zaznaczoneCiecie())
      model_.tekst.ustawOgnisko(Ognisko::os);
    QWidget::focusOutEvent(z);
  }

  void leaveEvent(QEvent*) override { nad_(nullptr); }
  // A hidden widget may never see the release, so the drag and its timer end here.
  void hideEvent(QHideEvent*) override {
    przewijanie_.stop();
    nacisk_.reset();
  }

 private:
  void najedz(QPointF gdzie) {
    // dopasuj() asks with the global cursor position, which may lie over another widget;
    // underMouse() rules that out.
    const KafelTekstu* const kafel = underMouse() ? uklad_.pod(gdzie) : nullptr;
    nad_(kafel ? kafel->znacznik : nullptr);
  }

  void zaznaczDo(QPointF gdzie) {
    const auto trafienie = uklad_.trafienie(gdzie);
    if (!nacisk_->slowo || !trafienie) return;
    // A word belongs to the selection from its middle on.
    const int a = *nacisk_->slowo;
    // Dragging from word 3 into the first half of word 6 selects 3 to 5, and back into the second
    // half of word 1 selects 2 to 3. Either way the word where the drag began stays selected.
    int c = trafienie->slowo;
    if (c > a && !trafienie->za) c = std::max(a, c - 1);
    if (c < a && trafienie->za) c = std::min(a, c + 1);
    zaznacz(a, c);
  }

  void zaznacz(int a, int b) {
    model_.tekst.zaznaczSlowa(Transkrypcja::Slowa{std::min(a, b), std::max(a, b)});
  }

  // Left, Up, Right and Down have consecutive codes in Qt, so a range is enough. Shift is let
  // through because it extends the selection.
  static bool strzalka(const QKeyEvent& z) {
    return z.key() >= Qt::Key_Left && z.key() <= Qt::Key_Down &&
           !(z.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier));
  }

  // The word next to `slowo` in the direction of the key; the result may be out of range and the
  // caller clamps it. Up and Down look at the height of the neighbouring line, straight above or
  // below the middle of the word, and stay on the word if nothing is hit.
  int obok(int slowo, int klawisz) const {
    if (klawisz == Qt::Key_Left) return slowo - 1;
    if (klawisz == Qt::Key_Right) return slowo + 1;
    const auto wiersz = uklad_.wierszSlowa(slowo);
    if (!wiersz) return slowo;
    const auto& kafle = uklad_.wiersze()[static_cast<std::size_t>(*wiersz)];
    const auto kafel = std::ranges::find(kafle, slowo, &KafelTekstu::slowo);
    const double x = kafel->lewa + kafel->szerokosc / 2 + UkladTekstu::margines;
    const int dokad = *wiersz + (klawisz == Qt::Key_Up ? -1 : 1);
    const auto trafienie = uklad_.trafienie({x, srodekWiersza(dokad)});
    return trafienie ? trafienie->slowo : slowo;
  }

  void pokaz(int slowo) {
    const auto wiersz = uklad_.wierszSlowa(slowo);
    if (!wiersz) return;
    // y() of this widget turns negative as the text is scrolled, so the sum is the height within
    // the visible part.
    const double y = srodekWiersza(*wiersz) + this->y();  // in what can be seen
    // Negative when the word is too far up, positive when too far down, 0 when it can be seen with
    // a line height to spare on either side of its middle.
    const double poza = std::min(y - UkladTekstu::wiersz, 0.0) +
                        std::max(y + UkladTekstu::wiersz - parentWidget()->height(), 0.0);
    if (poza != 0) przewin_(static_cast<int>(poza));
  }

  // A selection that leaves the panel takes the text along.
  void przewinZaKursorem() {
    const QWidget& okienko = *parentWidget();
    const double y = okienko.mapFromGlobal(nacisk_->kursor).y();
    const double poza = std::min(y, 0.0) + std::max(y - okienko.height(), 0.0);
    if (poza == 0) return;
    // A third of the distance on each tick, at most 60 pixels: 90 pixels below the edge scrolls by
    // 30, and from 180 on the speed no longer grows.
    przewin_(static_cast<int>(std::clamp(poza / 3, -60.0, 60.0)));
    // Other words lie under the resting mouse after the scroll, and no mouse event tells of them.
    zaznaczDo(mapFromGlobal(nacisk_->kursor));
  }

  void idzDo(int slowo) {
    // A removed word has no place in the edit, so the playhead stays where it is.
    if (!model_.tekst.slowoZostaje(slowo)) return;
    const std::int64_t probka = model_.nagranie.probka(model_.nagranie.zasiegSlowa(slowo).start);
    model_.wybor.ustawPlayhead(model_.segments().editedTime(probka, model_.glowica.playhead()));
    model_.widok.dociagnijWidokDoGlowicy();
  }

  struct Klucz {
    int szerokosc = 0;
    std::uint64_t ciecia = 0;
    bool operator==(const Klucz&) const = default;
  };
  // Lives from the press of the left button to its release; trzymany() tells whether it exists.
  struct Nacisk {
    QPointF gdzie;
    std::optional<int> slowo;
    bool ciagnie = false, podwojny = false;
    QPointF kursor = {};  // on the screen
  };

  ModelEdytora& model_;
  Skladacz& skladacz_;
  const QColor akcent_;
  double krycie_ = 1;
  std::function<void(const CiecieWTekscie*)> nad_;
  std::function<void(int)> przewin_;
  UkladTekstu uklad_;
  std::optional<Klucz> klucz_;
  std::optional<Nacisk> nacisk_;
  int kotwica_ = 0, czolo_ = 0;  // where the keyboard's selection began, and where it is
  Minutnik przewijanie_{[this] { przewinZaKursorem(); }};
};

// The callback of przewijanie_ uses przewijane_, which is created further down in this body, so no
// scrolling may be started before that.
TekstPanel::TekstPanel(ModelEdytora& model, Tryb tryb, QWidget* guzik, QWidget* rodzic)
    : QWidget(rodzic), model_(model), kropki_(saKropki(model.nagranie)), przewijanie_(0, [this] {
        przewijane_->verticalScrollBar()->setValue(
            static_cast<int>(std::lround(przewijanie_.wartosc())));
      }) {
  auto* const pion = uklad(this);
  auto* const naglowek = new QHBoxLayout;
  naglowek->setContentsMargins(14, 9, 14, 5);
  naglowek->setSpacing(10);
  naglowek->addWidget(guzik);
  naglowek->addWidget(opis_ = new Napis({.styl = Typo::small(Barwy::tekstCichy),
                                         .wyrownanie = Qt::AlignRight | Qt::AlignVCenter,
                                         .wiersze = 2}),
                      1);
  opis_->setFixedHeight(36);
  pion->addLayout(naglowek);
  tresc_ = new Tresc(
      model, skladacz_, akcentLit(tryb),
      [this](const CiecieWTekscie* znacznik) {
        const QString nowa = znacznik ? podpowiedzZnacznika(*znacznik) : QString();
        // Mouse moves come thick and fast; the line of text changes only when the hint does.
        if (std::exchange(podpowiedz_, nowa) != nowa) pokazOpis();
      },
      [this](int ile) {
        // Starts from the bar, which the wheel may have moved without the animation knowing.
        // Setting a value also ends a movement that is under way.
        przewijanie_.ustaw(przewijane_->verticalScrollBar()->value());
        przewijanie_.ustaw(przewijanie_.wartosc() + ile);
      });
  przewijane_ = new Przewijane(tresc_);
  pion->addWidget(przewijane_, 1);
  // Without words the scroll area is hidden but still exists, so the other methods need no special
  // case for it.
  if (model.nagranie.ileSlow() == 0) {
    przewijane_->hide();
    auto* const rzad = new QHBoxLayout;
    rzad->setContentsMargins(14, 0, 14, 0);
    rzad->addWidget(new Napis(T("no transcript"), Typo::small(Barwy::tekstCichy)));
    pion->addLayout(rzad);
    pion->addStretch(1);
  }
  model.zmiany().sluchaj(zycie_, [this] { odswiez(); });
  rozgrzewanie_.co(0ms);
}

// The text fades in while the pane unfolds: invisible up to 0.3, half there at 0.55, complete from
// 0.8.
void TekstPanel::ustawRozwiniecie(double ile) {
  tresc_->ustawKrycie(std::clamp((ile - 0.3) / 0.5, 0.0, 1.0));
}

// Measures words ahead, a little between frames: the first look finds them ready.
void TekstPanel::rozgrzej() {
  const double poczatek = teraz();
  // At most about 4 ms at a time, so frames are not held up. With no words the loop does nothing
  // and the timer stops at once.
  while (zmierzone_ < model_.nagranie.ileSlow() && teraz() - poczatek < 0.004)
    skladacz_.szerokosc(model_.nagranie, zmierzone_++);
  if (zmierzone_ == model_.nagranie.ileSlow()) rozgrzewanie_.stop();
}

void TekstPanel::odswiez() {
  // A closed panel does no work. Clearing otwarty_ makes the next refresh that finds it visible
  // count as an opening.
  if (!isVisible()) {
    otwarty_ = false;
    return;
  }
  const bool przelozony = uloz();
  // On opening, the pauses already there count as known and the view jumps to the playhead. Later
  // a new layout may bring a new pause, which is then brought into view.
  if (!std::exchange(otwarty_, true)) {
    znanePauzy_ = pauzy();
    otworzPrzyGlowicy();
  } else if (przelozony) {
    dociagnijDoNowejPauzy();
  }
  podazaj();
  // While it plays, the model tells of every frame.
  Pokazane teraz{model_.montaz.wersja(), model_.tekst.wersjaCiec(), model_.tekst.slowoPodGlowica(),
                 model_.tekst.zaznaczoneSlowa(), model_.tekst.zaznaczoneCiecie()};
  // Scrolling has had its turn above; the description and the repaint are spared as long as none
  // of the compared values has changed.
  if (pokazane_ == teraz) return;
  pokazane_ = std::move(teraz);
  pokazOpis();
  tresc_->update();
}

// Tells whether the words stand elsewhere now. Those that are read stay, whatever is edited above.
bool TekstPanel::uloz() {
  const QScrollBar& pasek = *przewijane_->verticalScrollBar();
  const UkladTekstu& uklad = tresc_->uklad();
  const auto wiersz = [&] { return uklad.wierszSlowa(czytane_.slowo).value_or(0); };
  // A bar that has moved since the last call makes the word near the top the one being read.
  // Otherwise the old word is kept, so a series of edits does not let the view drift.
  if (pasek.value() != czytane_.pasek)
    if (const auto gorne = uklad.trafienie({0, pasek.value() + UkladTekstu::wiersz}))
      czytane_ = {gorne->slowo, pasek.value()};
  const int dotad = wiersz();
  if (!tresc_->dopasuj()) return false;
  if (const int nizej = wiersz() - dotad; nizej != 0) {
    // The spoken line is shifted too, or podazaj() would take the new number for progress in the
    // talk.
    ostatniWiersz_ += nizej;
    przewijanie_.ustaw(pasek.value() + nizej * UkladTekstu::wiersz);
    // Read back from the bar, which may have stopped at its end. Any other value would look like
    // scrolling by the user on the next call.
    czytane_.pasek = pasek.value();
  }
  return true;
}

// Tells whether the focus was taken just now; false means the text had it already.
bool TekstPanel::wezKlawiature() {
  if (tresc_->hasFocus()) return false;
  tresc_->setFocus(Qt::TabFocusReason);
  return true;
}

bool TekstPanel::wGescie() const { return tresc_->trzymany(); }

// A selection is described first, then the marker under the mouse, then the note on dots. The ⌫ in
// these texts stands for the key now set for removing and is replaced last.
void TekstPanel::pokazOpis() {
  QString opis = opisZaznaczenia();
  if (opis.isEmpty()) opis = podpowiedz_;
  if (opis.isEmpty() && kropki_) opis = T("a dot is a syllable; better models know words");
  opis_->ustawTekst(opis.replace("⌫", klawiszAkcji("usun")));
}

QString TekstPanel::opisZaznaczenia() const {
  if (const auto& slowa = model_.tekst.zaznaczoneSlowa()) {
    int zostaje = 0, znika = 0;
    // Kept words would be removed and removed ones restored, so both are counted: of five words
    // with two already cut, the text says remove 3, restore 2.
    for (int i = slowa->pierwsze; i <= slowa->ostatnie && i < model_.nagranie.ileSlow(); ++i)
      ++(model_.tekst.slowoZostaje(i) ? zostaje : znika);
    const QString k = QString::number(zostaje), j = QString::number(znika);
    return znika == 0     ? T("⌫ will remove {0}", {k})
           : zostaje == 0 ? T("⌫ will restore {0}", {j})
                          : T("⌫ will remove {0}, restore {1}", {k, j});
  }
  if (const auto& ciecie = model_.tekst.zaznaczoneCiecie()) {
    switch (ciecie->rodzaj) {
      case RodzajZnacznika::ciecie: {  // maybe not all of it: long pauses stay out
        // With nothing to bring back the text is empty, and pokazOpis() goes on to the hint under
        // the mouse.
        const double wroci = model_.edycjaTekstem.ileWroci(*ciecie);
        return wroci > 0 ? T("⌫ will restore {0} ", {opisDlugosci(wroci)}) : QString();
      }
      case RodzajZnacznika::pauza:
        return T("⌫ will remove the pause");
      case RodzajZnacznika::wysepka:
        return T("⌫ will remove {0} without speech", {opisDlugosci(ciecie->dlugosc)});
    }
  }
  return {};
}

// Distance in pixels from the middle of the view to the middle of the line, negative above it.
double TekstPanel::odSrodka(int wiersz) const {
  return Tresc::srodekWiersza(wiersz) - przewijane_->verticalScrollBar()->value() -
         przewijane_->viewport()->height() / 2.0;
}

void TekstPanel::doWiersza(int wiersz, bool plynnie) {
  const QScrollBar& pasek = *przewijane_->verticalScrollBar();
  const double cel =
      std::max(0.0, std::min(pasek.value() + odSrodka(wiersz), double(pasek.maximum())));
  przewijanie_.ustaw(pasek.value());
  plynnie ? przewijanie_.idz(cel, 250ms, QEasingCurve::InOutCubic) : przewijanie_.ustaw(cel);
}

void TekstPanel::otworzPrzyGlowicy() {
  if (const auto slowo = model_.tekst.slowoPrzedGlowica())
    if (const auto wiersz = tresc_->uklad().wierszSlowa(*slowo)) {
      // Noted as the last line, so podazaj(), which runs right after, does not scroll to it a
      // second time.
      ostatniWiersz_ = *wiersz;
      doWiersza(*wiersz, /*plynnie=*/false);
    }
}

// Who has scrolled on reads there, until the line that is spoken comes to the middle of the view.
void TekstPanel::podazaj() {
  const auto slowo = model_.tekst.slowoPodGlowica();
  const auto wiersz =
      slowo && model_.glowica.playing() ? tresc_->uklad().wierszSlowa(*slowo) : std::nullopt;
  // Acts once for each new line, and only during playback.
  if (!wiersz || *wiersz == ostatniWiersz_) return;
  const int poprzedni = std::exchange(ostatniWiersz_, *wiersz);
  const auto widac = [&](int w) {
    return std::abs(odSrodka(w)) < przewijane_->viewport()->height() / 2.0;
  };
  // A visible line waits while it is at or above the middle. One that cannot be seen waits if the
  // line before it could not be seen either, since the reader has then scrolled elsewhere; if that
  // one was in view, the text follows.
  const bool czeka = widac(*wiersz) ? odSrodka(*wiersz) <= 0 : !widac(poprzedni);
  if (!czeka && !wGescie()) doWiersza(*wiersz, /*plynnie=*/true);
}

// A pause is known by the number of the word before it.
std::vector<int> TekstPanel::pauzy() const {
  std::vector<int> wynik;
  for (const CiecieWTekscie& z : model_.tekst.cieciaWTekscie())
    if (z.rodzaj == RodzajZnacznika::pauza) wynik.push_back(z.slowoPrzed);
  return wynik;
}

void TekstPanel::dociagnijDoNowejPauzy() {
  const std::vector<int> teraz = pauzy(), znane = std::exchange(znanePauzy_, teraz);
  // No more pauses than before means that none was added, or that some were removed, and the view
  // stays.
  if (znane.size() >= teraz.size()) return;
  // With 4 and 9 known and 4, 7, 9 present, this finds 7. A second pause after a known word is not
  // told apart, and the view does not move.
  const auto nowa =
      std::ranges::find_if(teraz, [&](int p) { return std::ranges::count(znane, p) == 0; });
  if (nowa == teraz.end()) return;
  if (const auto wiersz = tresc_->uklad().wierszSlowa(*nowa)) doWiersza(*wiersz, /*plynnie=*/true);
}

}  // namespace muravel::interfejs
