#pragma once
#include <QPainter>
#include <QPixmap>
#include <QWidget>

namespace muravel::interfejs {

// An empty picture, as sharp as the widget.
inline QPixmap pustyObraz(const QWidget& widok, QSize rozmiar) {
  const double skala = widok.devicePixelRatioF();
  QPixmap obraz(rozmiar * skala);
  obraz.setDevicePixelRatio(skala);
  obraz.fill(Qt::transparent);
  return obraz;
}

// What stands still is painted once: again only for another size or other looks.
template <class Wyglad>
class Zapamietane {
 public:
  template <class F>
  void maluj(QPainter& p, const QWidget& widok, const Wyglad& wyglad, F&& malarz) {
    const double skala = widok.devicePixelRatioF();
    if (obraz_.size() != widok.size() * skala || obraz_.devicePixelRatio() != skala ||
        wyglad != wyglad_) {
      wyglad_ = wyglad;
      obraz_ = pustyObraz(widok, widok.size());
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
