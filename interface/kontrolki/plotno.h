// One widget that shows any painter: plain values with `maluj(QPainter&, QSizeF) const`.
#pragma once
#include <QPainter>
#include <QWidget>
#include <utility>

namespace muravel::interfejs {

template <class Malarz>
class Plotno : public QWidget {
 public:
  explicit Plotno(Malarz malarz) : malarz_(std::move(malarz)) {}

  const Malarz& malarz() const { return malarz_; }
  void ustaw(Malarz nowy) {  // redraws only what looks different
    if (nowy == malarz_) return;
    malarz_ = std::move(nowy);
    update();
  }
  template <class F>
  void zmien(F&& f) {
    Malarz nowy = malarz_;
    f(nowy);
    ustaw(std::move(nowy));
  }

 protected:
  void paintEvent(QPaintEvent*) override {
    QPainter p(this);
    malarz_.maluj(p, size());
  }

 private:
  Malarz malarz_;
};

}  // namespace muravel::interfejs
