// Surfaces that hold other widgets, and what lies behind everything.
#pragma once
#include <QPixmap>
#include <QWidget>

#include "interface/kontrolki/kontrolka.h"
#include "interface/kontrolki/zapamietane.h"
#include "interface/malarze/lampy.h"
#include "interface/malarze/szklo.h"
#include "interface/malarze/znaki.h"

class QBoxLayout;

namespace muravel::interfejs {

// A plate of glass. Its children go into a layout like anywhere else.
class Szklo : public QWidget {
 public:
  struct Opis {
    double promien = 16;  // or `pastylka`
    QMargins margines;
    QColor wypelnienie = Barwy::szklo;
    double rant = 1;
    std::optional<QColor> barwaRantu = {};  // in place of light
    bool operator==(const Opis&) const = default;
  };
  explicit Szklo(Opis opis, QWidget* rodzic = nullptr);

  void ustawPromien(double promien);
  void ustawWypelnienie(QColor kolor);

 protected:
  void paintEvent(QPaintEvent* zdarzenie) override;

 private:
  Opis opis_;
  Zapamietane<Opis> obraz_;
};

// The sunken place of pictures: whatever its child paints is cut to its corners.
class Well : public QWidget {
 public:
  static constexpr double promien = 24;
  explicit Well(QWidget* rodzic) : QWidget(rodzic) {}

 protected:
  void resizeEvent(QResizeEvent* zdarzenie) override;
  void paintEvent(QPaintEvent* zdarzenie) override;
};

// The window's background; its lamps move to a new colour.
class TloOkna : public QWidget {
 public:
  explicit TloOkna(QColor kolor, QWidget* rodzic = nullptr);
  void ustawKolor(QColor kolor);

 protected:
  void paintEvent(QPaintEvent* zdarzenie) override;

 private:
  PlynnaBarwa barwa_;
  Lampy lampy_;
  QPixmap obraz_;  // of `kolorObrazu_`
  QColor kolorObrazu_;
};

// The wave mark, which moves while it is shown. Where nobody does anything for a while it may come
// to rest, so that a window left open costs nothing.
class FalaZnak : public QWidget {
 public:
  enum class Spoczynek { nigdy, poChwili };
  FalaZnak(MalarzFali wyglad, double predkosc, QSize rozmiar, Spoczynek spoczynek);
  void ustawKolory(QColor gora, QColor dol, std::optional<QColor> poswiata = {});

 protected:
  bool eventFilter(QObject* kto, QEvent* zdarzenie) override;
  void showEvent(QShowEvent* zdarzenie) override;
  void hideEvent(QHideEvent* zdarzenie) override;
  void paintEvent(QPaintEvent* zdarzenie) override;

 private:
  void klatka(double sekundy);

  MalarzFali wyglad_;
  double predkosc_, sekundy_ = 0;
  Spoczynek spoczynek_;
  double bezRuchu_ = 0;  // seconds since the user did something
  NaKlatke klatki_{[this](double s) { klatka(s); }};
};

}  // namespace muravel::interfejs
