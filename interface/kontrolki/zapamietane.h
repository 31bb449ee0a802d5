#pragma once
#include <QPainter>
#include <QPixmap>
#include <QWidget>

namespace muravel::interfejs {

// What stands still is painted once: again only for another size or other looks.
template <class Wyglad>
class Zapamietane {
 public:
  template <class F>
  void maluj(QPainter& p, const QWidget& widok, const Wyglad& wyglad, F&& malarz) {
    const double skala = widok.devicePixelRatioF();
    if (const QSize piksele = widok.size() * skala;
        obraz_.size() != piksele || obraz_.devicePixelRatio() != skala || wyglad != wyglad_) {
      wyglad_ = wyglad;
      obraz_ = QPixmap(piksele);
      obraz_.setDevicePixelRatio(skala);
      obraz_.fill(Qt::transparent);
      QPainter q(&obraz_);
      malarz(q);
    }
    p.drawPixmap(0, 0, obraz_);
  }

 private:
  QPixmap obraz_;
  Wyglad wyglad_{};
};

}  // namespace muravel::interfejs
