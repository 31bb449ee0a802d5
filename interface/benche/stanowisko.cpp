/*
 * Gives the benches their common ground: coroutines that poll a condition against a deadline, an
 * event filter on the editor's window that times its paintings and wakes those waiting for one,
 * and helpers that find places in the edit or work the view and mouse. The filter is installed
 * lazily, so waiting for a frame and collecting timings both go through podepnij first.
 */
#include "interface/benche/stanowisko.h"

#include <QCoreApplication>

#include "interface/podstawy/plynnosc.h"

namespace muravel::interfejs {

QCoro::Task<bool> Stanowisko::czekajNa(std::function<bool()> warunek, double sekundy,
                                       int co) const {
  const double koniec = teraz() + sekundy;
  while (teraz() < koniec) {
    if (warunek()) co_return true;
    co_await czekaj(co);
  }
  // Asked once more after the deadline, so a condition that came true during the last sleep still
  // counts, and a limit of 0 s still gets one check.
  co_return warunek();
}

QCoro::Task<> Stanowisko::gotowyEdytor() const {
  const bool gra = m.nagranie.projekt().zrodlo.has_value();
  co_await czekajNa(
      [=, this] { return (odtwarzanie.gotowe() || !gra) && !m.kamery.liczyProgram(); }, 30);
}

// --- Frames

void Stanowisko::podepnij() {
  if (okno_) return;
  okno_ = edytor.window();
  okno_->installEventFilter(this);
  pracaDotad_ = Plynnosc::praca();
}

QCoro::Task<> Stanowisko::koniecKlatki() {
  podepnij();
  const Odbior<Nic> klatka(zycie);
  czekajaNaKlatke_.push_back(klatka);
  edytor.update(0, 0, 1, 1);  // there is something to paint
  co_await klatka;
}

void Stanowisko::zbierajKlatki() {
  podepnij();
  klatki_ = {};
  pracaDotad_ = Plynnosc::praca();
  zbiera_ = true;
}

Stanowisko::Klatki Stanowisko::zebrane() {
  zbiera_ = false;
  return std::exchange(klatki_, {});
}

bool Stanowisko::eventFilter(QObject* kto, QEvent* zdarzenie) {
  // While maluje_ is set, the event sent again below passes through to the window; otherwise the
  // filter would catch its own event and recurse.
  if (zdarzenie->type() != QEvent::UpdateRequest || maluje_) return false;
  const double przed = Plynnosc::praca();
  maluje_ = true;
  QCoreApplication::sendEvent(kto, zdarzenie);
  maluje_ = false;
  const double po = Plynnosc::praca();
  if (zbiera_) {
    // With pracaDotad_ 2.000, przed 2.004 and po 2.010 this records 4 ms before the painting and 6
    // ms inside it.
    klatki_.budowa.push_back(1000 * (przed - pracaDotad_));
    klatki_.raster.push_back(1000 * (po - przed));
  }
  pracaDotad_ = po;
  // Who waits goes on when the event loop is back: not inside the painting.
  for (const auto& czekajacy : std::exchange(czekajaNaKlatke_, {}))
    QTimer::singleShot(0, [czekajacy] { czekajacy.daj({}); });
  // The window has already had the event, so it must not be delivered a second time.
  return true;
}

// --- Places

int Stanowisko::ix(double ulamek) const {
  const int ile = segments().size();
  // With 8 pieces 0.3 gives floor(2.4) = 2, and 1.0 gives 8, held to 7. An empty edit gives 0,
  // which is no piece.
  return std::clamp(static_cast<int>(std::floor(ile * ulamek)), 0, std::max(ile - 1, 0));
}

int Stanowisko::zMaterialem(int i) const {
  // Searches outward both ways, the later piece winning a tie; with no material at all, i comes
  // back unchanged.
  for (int k = 0; k < segments().size(); ++k) {
    if (material(i + k)) return i + k;
    if (material(i - k)) return i - k;
  }
  return i;
}

double Stanowisko::wKlipie(int i, double od) const {
  // Capped at the middle of the piece: one of 0.6 s is entered by 0.3 s, not by the default 0.5.
  return segments().startKlipu(i) + std::min(od, segments().dlugoscKlipu(i) / 2);
}

double Stanowisko::pod() const {
  return m.glowica.rawTime().value_or(std::numeric_limits<double>::quiet_NaN());
}

// --- Deeds

void Stanowisko::pokaz(double od, double pps) {
  m.widok.ustaw({.dopasowany = false,
                 .ppsTeraz = pps,
                 .ppsCel = pps,
                 .przewiniecie = od,
                 .przewiniecieCel = od});
}

void Stanowisko::mysz(QEvent::Type co, double czas, double y) {
  Os& os = edytor.os();
  const QPointF gdzie(os.x(czas), y);
  const bool ruch = co == QEvent::MouseMove, puszcza = co == QEvent::MouseButtonRelease;
  QMouseEvent zdarzenie(co, gdzie, os.mapToGlobal(gdzie), ruch ? Qt::NoButton : Qt::LeftButton,
                        puszcza ? Qt::NoButton : Qt::LeftButton, Qt::NoModifier);
  QCoreApplication::sendEvent(&os, &zdarzenie);
}

}  // namespace muravel::interfejs
