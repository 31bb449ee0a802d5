/*
 * Turns wheel, touchpad and mouse input over the timeline into changes of the view, the selection
 * and the edit, and gathers what the painter shows for the moment. A press goes through gestOd(),
 * which either acts at once or returns a gesture kept in gest_; moves and the release go to that
 * object, and it may hand back a successor. Model changes come back through poZmianie(), which
 * drops a gesture when the pieces changed without its doing. klatka() decides whether frames keep
 * coming, and those frames also rerun the gesture when the view slid under a resting pointer.
 */
#include "interface/edytor/os/os.h"

#include <QMouseEvent>
#include <QNativeGestureEvent>
#include <QPainter>
#include <QScopedValueRollback>
#include <QWheelEvent>

#include "interface/edytor/os/gesty.h"
#include "interface/stan/l10n.h"

namespace muravel::interfejs {
namespace {

using namespace std::chrono_literals;

constexpr double pasekCzasu = 22;   // the ruler: a press there always moves the playhead
constexpr double przyGlowicy = 16;  // px at which a press takes the playhead
constexpr auto chwyt = 160ms;
constexpr double zanikKursora = 0.7;  // seconds; while playing nothing is highlighted for long

// Down and right are positive; a notch of the wheel is 120.
QPointF przewiniecie(const QWheelEvent& z) {
  // Touchpads report pixels, which win when present; otherwise the wheel angle serves. Qt counts a
  // turn towards the user as negative, hence the minus: -120 becomes 120.
  return -QPointF(z.pixelDelta().isNull() ? z.angleDelta() : z.pixelDelta());
}

Wskaznik wskaznik(const QMouseEvent& z) { return {z.position(), z.modifiers()}; }

// How far what is suggested is lit up, from 0 to 1.
double puls(double kiedy) { return std::sin(2.2 * kiedy) * 0.5 + 0.5; }

}  // namespace

Os::Os(ModelEdytora& model, Tryb tryb)
    : model_(model),
      malarz_(model, tryb),
      uchwyty_(model),
      segmenty_(model.segments()),
      przytrzymanie_([this] {
        if (!gest_) return;
        // A null answer keeps the present gesture, so it must not be moved into gest_.
        if (auto nowy = gest_->przytrzymany()) gest_ = std::move(nowy);
      }) {
  setMouseTracking(true);
  setAccessibleName(T("Timeline"));
  model.zmiany().sluchaj(zycie_, [this] { poZmianie(); });
}

Os::~Os() = default;

bool Os::przerwijGest() {
  przytrzymanie_.stop();
  if (!gest_) return false;
  // gest_ is emptied before przerwij() runs, so model changes made by the call find no gesture to
  // drop. The temporary keeps the object alive until the call returns.
  std::exchange(gest_, nullptr)->przerwij();
  return true;
}

void Os::klik(double x) {
  const double t = czas(x);
  const std::optional<int> klip = model_.segments().klipPod(t);
  model_.wybor.ustawPlayhead(t);  // to a frame: that can be the next piece's first one
  if (klip) model_.wybor.selectClip(*klip, t);
}

void Os::pokazNiesione(std::optional<NiesioneKlipy> klipy, UstawienieKlipow ustawienie) {
  niesione_ = std::move(klipy);
  ustawienie_ = std::move(ustawienie);
  setCursor(niesione_ ? Qt::ClosedHandCursor : Qt::ArrowCursor);
  update();
}

void Os::wyladowaly(int od, int ile) {
  ruchy_.przeniesione(model_.segments(), od, ile, teraz());
  klatki_.start();
}

// The order matters: zmienily() compares the pieces as last drawn with the new ones, so segmenty_
// is overwritten after it. While history reports a drag in progress, differences start no flights.
void Os::poZmianie() {
  if (model_.segments().wersja() != segmenty_.wersja()) {
    if (gest_ && !gestZmienia_) porzucGest();
    if (!model_.historia.przesuwanie()) ruchy_.zmienily(segmenty_, model_.segments(), teraz());
    segmenty_ = model_.segments();
  }
  klatka();
}

// Unlike przerwijGest(), this calls neither przerwij() nor pusc(): the pieces have already
// changed, and the gesture's numbers may mean others now.
void Os::porzucGest() {
  przytrzymanie_.stop();
  gest_.reset();
  pokazNiesione({}, {});
}

// Runs while something here moves by itself.
void Os::klatka() {
  // Three things need full frames: flying pieces, a recently moved pointer during playback, whose
  // highlight must still fade, and a gesture last run over a different view.
  ruszalo_ = ruchy_.trwaja(teraz()) ||
             (kursor_ && model_.glowica.playing() && teraz() - ostatniRuch_ < zanikKursora) ||
             (gest_ && widok() != widokGestu_);
  // A suggestion alone keeps the frames running too, but leaves ruszalo_ false, which lets
  // pulsuj() repaint a single clip.
  ruszalo_ || model_.wybor.sugestia() ? klatki_.start() : klatki_.stop();
  update();
}

void Os::pulsuj() {
  if (ruszalo_ || !model_.wybor.sugestia()) return klatka();
  // The pulse is cut into whole steps from 0 to 25, and a frame that lands on the same step paints
  // nothing: 0.48 gives 12, while 0.49 and 0.51 give 12 and 13.
  const int odcien =
      static_cast<int>(std::lround(25 * puls(teraz())));  // all that can be told apart
  if (std::exchange(odcien_, odcien) == odcien) return;
  const auto& widoczne = malarz_.widoczne();
  const auto klip = std::ranges::find(widoczne, model_.wybor.sugestia()->indeks, &Widoczny::numer);
  if (klip == widoczne.end()) return;
  update(QRectF(QPointF(klip->x0, goraOsi(model_, height())), QPointF(klip->x1, height()))
             .toAlignedRect());
}

void Os::paintEvent(QPaintEvent*) {
  ChwilaOsi chwila;
  const double kiedy = teraz();
  const bool zyletka = model_.widok.narzedzie() == Narzedzie::zyletka;
  const bool widacKursor =
      !model_.glowica.playing() || zyletka || kiedy - ostatniRuch_ < zanikKursora;
  if (kursor_ && widacKursor && !gest_) {
    chwila.kursor = kursor_;
    if (!zyletka) chwila.uchwyt = krawedzPod(*kursor_);
  }
  if (!model_.tekst.tekstOtwarty()) chwila.zajete = guzik_;
  chwila.puls = puls(kiedy);
  chwila.ustawienie = ustawienie_;
  chwila.niesione = niesione_;
  // Must follow the assignment of ustawienie_, because it adds its own gaps and hidden pieces to
  // that copy.
  ruchy_.dodajDo(chwila, ukladPasow(model_, height()).wysokoscKlipow, kiedy);
  QPainter p(this);
  malarz_.maluj(p, size(), chwila);
}

void Os::resizeEvent(QResizeEvent*) { model_.widok.ustawSzerokosc(width()); }

void Os::wheelEvent(QWheelEvent* zdarzenie) {
  const QPointF ile = przewiniecie(*zdarzenie);
  const double x = zdarzenie->position().x(), y = zdarzenie->position().y();
  if (zdarzenie->modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier)) {
    // The exponent makes opposite turns cancel: 120 gives a factor of about 0.825, -120 about
    // 1.212, and their product is 1. The horizontal part stands in when the vertical one is zero,
    // as Qt can swap the axes while Alt is held.
    model_.widok.zoom(std::exp(-(ile.y() != 0 ? ile.y() : ile.x()) * 0.0016), x);
    return;
  }
  const UkladPasow uklad = ukladPasow(model_, height());
  const bool wPionie = std::abs(ile.y()) >= std::abs(ile.x());
  // A mostly vertical turn scrolls the lanes when the pointer is over them and they overflow.
  // Otherwise the larger component pans in time: 120 px at 60 px per second is 2 s.
  if (uklad.maxPrzewin > 0 && y >= uklad.goraPasow && wPionie)
    model_.widok.przewinPasy(ile.y(), uklad.maxPrzewin);
  else
    model_.widok.pan((wPionie ? ile.y() : ile.x()) / model_.widok.pps());
}

bool Os::event(QEvent* zdarzenie) {
  if (zdarzenie->type() == QEvent::NativeGesture) {
    const auto& gest = static_cast<const QNativeGestureEvent&>(*zdarzenie);
    if (gest.gestureType() == Qt::ZoomNativeGesture) {
      // Qt gives the pinch as a change of scale, so 0.05 means a factor of 1.05.
      model_.widok.zoom(1 + gest.value(), gest.position().x());
      return true;
    }
  }
  return QWidget::event(zdarzenie);
}

std::optional<int> Os::pasKameryPod(double y) const {
  const double pas = pasKamery(model_, height());
  // The lane height is tested first because it is the divisor below. With lanes of 30 px, a point
  // 65 px below the top of the first is in lane 2, counted from 0.
  if (!(pas > 0) || y < pasmo_linijki || y >= pasmo_linijki + pas * model_.kamery.ile())
    return std::nullopt;
  return static_cast<int>((y - pasmo_linijki) / pas);
}

std::optional<std::vector<int>> Os::blokPod(double x) const {
  if (model_.widok.przenoszenieZablokowane()) return std::nullopt;
  const std::vector<int> zaznaczone = model_.wybor.zaznaczone();
  const auto klip = model_.segments().klipPod(widok().czas(x));
  // The binary search relies on zaznaczone being sorted. A single selected clip is no block;
  // gestOd() handles it as an ordinary clip.
  if (zaznaczone.size() < 2 || !klip || !std::ranges::binary_search(zaznaczone, *klip))
    return std::nullopt;
  return zaznaczone;
}

std::optional<Krawedz> Os::krawedzPod(QPointF gdzie) {
  const bool glowica =
      gdzie.y() < pasekCzasu || std::abs(gdzie.x() - x(model_.glowica.playhead())) <= przyGlowicy;
  // These exclusions match what gestOd() gives to something else, so the handle that paintEvent()
  // lights up is one that a plain press would take.
  if (glowica || gesta(width(), malarz_.widoczne().size()) || pasKameryPod(gdzie.y()) ||
      blokPod(gdzie.x()))
    return std::nullopt;
  return uchwyty_.pod(gdzie.x(), widok(), !model_.widok.przenoszenieZablokowane());
}

// What a press begins; null when it has done all that it does.
std::unique_ptr<Gest> Os::gestOd(const Wskaznik& w) {
  const double x = w.gdzie.x(), y = w.gdzie.y(), t = czas(x);
  const bool zyletka = model_.widok.narzedzie() == Narzedzie::zyletka;
  if (const auto kamera = zyletka ? std::nullopt : pasKameryPod(y)) {
    using Zaznacz = Kamery::Zaznacz;
    model_.kamery.kliknijObraz(*kamera, t,
                               w.dodaje()      ? Zaznacz::przelacz
                               : w.rozszerza() ? Zaznacz::dodaj
                                               : Zaznacz::tylko);
    return nullptr;
  }
  const std::optional<int> klip = model_.segments().klipPod(t);
  if (klip && (w.dodaje() || w.rozszerza())) {
    // Shift wins here when Ctrl or Meta is held as well.
    w.rozszerza() ? model_.wybor.zaznaczDo(*klip) : model_.wybor.przelacz(*klip);
    model_.wybor.ustawStrone(model_.segments().najblizszaStrona(*klip, t));
    return nullptr;
  }
  const double odGlowicy = x - this->x(model_.glowica.playhead());
  if (zyletka) {
    model_.edycja.split(model_.granice.ostrzeNa(t, odGlowicy).x);
    return nullptr;
  }
  if (y < pasekCzasu) return przewijanie(*this, x, 0);
  // The offset keeps the playhead from jumping to the pointer: taken at 9.9 s with the playhead at
  // 10 s, it stays 0.1 s ahead. In the ruler the offset is 0, so there it does jump.
  if (std::abs(odGlowicy) <= przyGlowicy)
    return przewijanie(*this, x, model_.glowica.playhead() - t);

  // On its way nobody would see what is too narrow for its edges to be taken.
  const auto widac = [&](const std::vector<int>& klipy) {
    double sekundy = 0;
    for (const int i : klipy) sekundy += model_.segments().dlugoscKlipu(i);
    return sekundy * model_.widok.pps() > Uchwyty::srodek;
  };
  const auto chwytane = [&](std::vector<int> klipy) -> std::unique_ptr<Gest> {
    if (!widac(klipy)) return klikniecie(*this, w.gdzie);
    // Armed only for presses that may pick clips up; the constructor's callback then asks the
    // gesture for its successor.
    przytrzymanie_.za(chwyt);
    return czekanieNaChwyt(*this, std::move(klipy), w.gdzie);
  };
  // The block comes before the edges, so pressing near a cut inside a selected block takes the
  // block and does not trim.
  if (auto blok = blokPod(x)) return chwytane(std::move(*blok));
  if (const auto krawedz = krawedzPod(w.gdzie)) return ciagnieciaKrawedzi(*this, *krawedz, w.gdzie);
  if (klip && !model_.widok.przenoszenieZablokowane()) return chwytane({*klip});
  return klikniecie(*this, w.gdzie);
}

void Os::mousePressEvent(QMouseEvent* zdarzenie) {
  if (zdarzenie->button() != Qt::LeftButton) return;
  // An unfinished gesture is undone first, and gest_ is then empty while gestOd() edits the model,
  // so poZmianie() has nothing to drop.
  przerwijGest();
  model_.tekst.ustawOgnisko(Ognisko::os);
  wskaznik_ = wskaznik(*zdarzenie);
  widokGestu_ = widok();
  gest_ = gestOd(wskaznik_);
  update();
}

void Os::prowadzGest(const Wskaznik& wskaznik) {
  wskaznik_ = wskaznik;
  // Stored before ruch(), so if that call moves the view, the next frame sees a difference and
  // runs the gesture again.
  widokGestu_ = widok();
  // Without this flag, an edit made inside ruch() would reach poZmianie() and destroy the gesture
  // while its own method is running.
  const QScopedValueRollback zmienia(gestZmienia_, true);
  if (auto nowy = gest_->ruch(wskaznik)) {
    // The hold belonged to the gesture being replaced; left running, it would fire on the new one.
    przytrzymanie_.stop();
    gest_ = std::move(nowy);
  }
}

void Os::puscGest(const Wskaznik& wskaznik) {
  // If the view moved since the last step, the gesture catches up first, so that it ends at what
  // is under the pointer now.
  if (gest_ && widok() != widokGestu_) prowadzGest(wskaznik);
  przytrzymanie_.stop();
  if (const auto gest = std::exchange(gest_, nullptr)) gest->pusc(wskaznik);
  update();
}

void Os::mouseMoveEvent(QMouseEvent* zdarzenie) {
  najedz(zdarzenie->position());
  if (!gest_) return;
  if (zdarzenie->buttons() & Qt::LeftButton)
    prowadzGest(wskaznik(*zdarzenie));
  else
    puscGest(wskaznik_);  // let go where another window had the pointer
}

void Os::mouseReleaseEvent(QMouseEvent* zdarzenie) {
  if (zdarzenie->button() == Qt::LeftButton) puscGest(wskaznik(*zdarzenie));
}

void Os::najedz(std::optional<QPointF> gdzie) {
  kursor_ = gdzie;
  ostatniRuch_ = teraz();
  klatka();
}

void Os::leaveEvent(QEvent*) { najedz(std::nullopt); }

// A hidden widget may get no release, so the gesture is undone here and not completed.
void Os::hideEvent(QHideEvent*) { przerwijGest(); }

}  // namespace muravel::interfejs
