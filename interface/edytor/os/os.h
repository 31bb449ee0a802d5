// The timeline under the hand: what wheel, buttons and movement do to the edit.
#pragma once
#include <QWidget>

#include "interface/edytor/malarze/uchwyty.h"
#include "interface/edytor/os/ruchy_klipow.h"
#include "interface/podstawy/czas.h"
#include "interface/podstawy/ruch.h"

namespace muravel::interfejs {

class Gest;

struct Wskaznik {
  QPointF gdzie;
  Qt::KeyboardModifiers klawisze;
  bool dodaje() const { return klawisze & (Qt::ControlModifier | Qt::MetaModifier); }
  bool rozszerza() const { return klawisze & Qt::ShiftModifier; }
};

class Os : public QWidget {
 public:
  Os(ModelEdytora& model, Tryb tryb);
  ~Os() override;

  // A button lies over the last pixels of ruler and words while the transcript is closed.
  void ustawGuzik(double piksele) { guzik_ = piksele, update(); }

  // Breaks off what the pointer does. False: it does nothing. Whatever else changes the pieces ends
  // it too: a gesture knows them by their numbers.
  bool przerwijGest();
  bool wGescie() const { return gest_ != nullptr; }
  // Which pieces the pointer carries, and the gap that it has opened for them.
  const UstawienieKlipow& ustawienie() const { return ustawienie_; }

  // --- For the gestures
  ModelEdytora& model() { return model_; }
  double czas(double x) const { return widok().czas(x); }
  double x(double czas) const { return widok().x(czas); }
  void klik(double x);
  void pokazNiesione(std::optional<NiesioneKlipy> klipy, UstawienieKlipow ustawienie);
  void wyladowaly(int od, int ile);

 protected:
  void paintEvent(QPaintEvent* zdarzenie) override;
  void resizeEvent(QResizeEvent* zdarzenie) override;
  void wheelEvent(QWheelEvent* zdarzenie) override;
  void mousePressEvent(QMouseEvent* zdarzenie) override;
  void mouseMoveEvent(QMouseEvent* zdarzenie) override;
  void mouseReleaseEvent(QMouseEvent* zdarzenie) override;
  void leaveEvent(QEvent* zdarzenie) override;
  void hideEvent(QHideEvent* zdarzenie) override;
  bool event(QEvent* zdarzenie) override;

 private:
  WidokOsi widok() const { return WidokOsi::z(model_.widok.pps(), model_.widok.lewa()); }
  std::unique_ptr<Gest> gestOd(const Wskaznik& wskaznik);
  std::optional<int> pasKameryPod(double y) const;
  std::optional<std::vector<int>> blokPod(double x) const;
  std::optional<Krawedz> krawedzPod(QPointF gdzie);  // that a press there takes
  void prowadzGest(const Wskaznik& wskaznik);
  void puscGest(const Wskaznik& wskaznik);
  void najedz(std::optional<QPointF> gdzie);
  void poZmianie();
  void porzucGest();
  void klatka();
  void pulsuj();  // paints only what is suggested, while nothing else moves

  ModelEdytora& model_;
  MalarzOsi malarz_;
  Uchwyty uchwyty_;
  ListaFragmentow segmenty_;  // as they were drawn last
  RuchyKlipow ruchy_;

  std::unique_ptr<Gest> gest_;
  bool gestZmienia_ = false;  // what changes now is its own doing
  Wskaznik wskaznik_;         // as the gesture has it,
  WidokOsi widokGestu_;       // and what it was over
  Minutnik przytrzymanie_;    // a press that doesn't move takes hold of its clip
  double guzik_ = 0;
  std::optional<QPointF> kursor_;
  double ostatniRuch_ = 0;
  std::optional<NiesioneKlipy> niesione_;
  UstawienieKlipow ustawienie_;
  bool ruszalo_ = false;  // on the last frame
  int odcien_ = 0;        // of what is suggested
  NaKlatke klatki_{[this](double) {
    if (gest_ && widok() != widokGestu_) prowadzGest(wskaznik_);  // the wheel turned meanwhile
    pulsuj();
  }};
  Zycie zycie_;
};

}  // namespace muravel::interfejs
