// Shows one widget at a time; another one fades in over it.
#pragma once
#include <QPixmap>
#include <QWidget>

#include "interface/podstawy/ruch.h"

namespace muravel::interfejs {

// What a widget looks like, on a transparent ground.
QPixmap zdjecie(QWidget& widok);

class Przenikanie : public QWidget {
 public:
  enum class Wysokosc {
    miejsca,  // the widget fills the place it is given
    tresci,   // the place grows and shrinks with the widget
  };
  // What comes grows from `skala` of its size.
  explicit Przenikanie(std::chrono::milliseconds czas, double skala = 1, QWidget* rodzic = nullptr,
                       Wysokosc wysokosc = Wysokosc::miejsca);

  // Takes the widget over and deletes the one before. The new one has the keyboard from the start,
  // and the mouse when it has come.
  void pokaz(QWidget* widok);
  QWidget* widok() const { return widok_; }

  QSize sizeHint() const override;
  QSize minimumSizeHint() const override;

 protected:
  void resizeEvent(QResizeEvent* zdarzenie) override;
  void paintEvent(QPaintEvent* zdarzenie) override;

 private:
  void poloz();
  void klatka();
  int wysokoscWidoku() const;

  std::chrono::milliseconds czas_;
  Wysokosc wysokosc_;
  double skala_;
  QWidget* widok_ = nullptr;
  QPixmap stary_, nowy_;
  Ruch ruch_{1, [this] { klatka(); }};
};

}  // namespace muravel::interfejs
