#include "interface/edytor/studnia.h"

#include <QMouseEvent>
#include <QPainter>

#include "interface/ekrany/uklad.h"
#include "interface/stan/l10n.h"

namespace muravel::interfejs {
namespace {

constexpr int najnizsza = 140, najwyzsza = 560, zwinietaMa = 52;

}  // namespace

class StudniaObrazu::Obraz : public QWidget {
 public:
  using QWidget::QWidget;
  QImage obraz;
  bool czarny = false;

 protected:
  void paintEvent(QPaintEvent*) override {
    QPainter p(this);
    p.fillRect(rect(), Qt::black);
    if (obraz.isNull() || czarny) return;
    QSizeF rozmiar = obraz.size();
    rozmiar.scale(size(), Qt::KeepAspectRatio);
    QRectF pole({}, rozmiar);
    pole.moveCenter(QRectF(rect()).center());
    p.setRenderHint(QPainter::SmoothPixmapTransform);
    p.drawImage(pole, obraz);
  }
};

class StudniaObrazu::Uchwyt : public QWidget {
 public:
  explicit Uchwyt(StudniaObrazu& czyj) : QWidget(&czyj), czyj_(czyj) {
    setFixedSize(220, 22);
    setCursor(Qt::SizeVerCursor);
    setAttribute(Qt::WA_Hover);
  }

 protected:
  void enterEvent(QEnterEvent*) override { jasny_.idz(1, std::chrono::milliseconds(120)); }
  void leaveEvent(QEvent*) override {
    if (!ciagnie_) jasny_.idz(0, std::chrono::milliseconds(120));
  }
  void mousePressEvent(QMouseEvent* z) override { ciagnie_ = true, od_ = z->globalPosition().y(); }
  void mouseMoveEvent(QMouseEvent* z) override {
    if (!ciagnie_) return;
    const double ile = z->globalPosition().y() - std::exchange(od_, z->globalPosition().y());
    czyj_.wysokosc_ =
        std::clamp(czyj_.wysokosc_ + static_cast<int>(std::lround(ile)), najnizsza, najwyzsza);
    czyj_.ustawWysokosc();
  }
  void mouseReleaseEvent(QMouseEvent*) override { ciagnie_ = false; }
  void paintEvent(QPaintEvent*) override {
    QPainter p(this);
    p.setRenderHint(QPainter::Antialiasing);
    const double szerokosc = 46 + 18 * jasny_.wartosc();
    malujPlyte(p, {(width() - szerokosc) / 2, 13, szerokosc, 4}, pastylka,
               biel(0.22 + 0.33 * jasny_.wartosc()));
  }

 private:
  StudniaObrazu& czyj_;
  bool ciagnie_ = false;
  double od_ = 0;
  Ruch jasny_{0, [this] { update(); }};
};

StudniaObrazu::StudniaObrazu(QWidget* rodzic) : QWidget(rodzic) {
  studnia_ = new Well(this);
  uklad(studnia_)->addWidget(obraz_ = new Obraz);
  uchwyt_ = new Uchwyt(*this);
  przyciski_ = new Szklo({.promien = 16}, this);
  auto* const rzad = uklad<QHBoxLayout>(przyciski_, 4);
  rzad->setContentsMargins(4, 4, 4, 4);
  rzad->addWidget(zwijanie_ = new MurvButton({.klik =
                                                  [this] {
                                                    zwinieta_ = !zwinieta_;
                                                    ustawWysokosc();
                                                  },
                                              .rozmiar = 22}));
  przyciski_->move(8, 8);
  ustawWysokosc();
}

void StudniaObrazu::ustawWysokosc() {
  zwijanie_->zmien([&](auto& o) {
    o.tresc = {zwinieta_ ? Ikona::strzalkaDol : Ikona::strzalkaGora};
    o.dymek = zwinieta_ ? T("show the picture") : T("hide the picture");
  });
  obraz_->setVisible(!zwinieta_);
  uchwyt_->setVisible(!zwinieta_);
  setFixedHeight(zwinieta_ ? zwinietaMa : wysokosc_);
}

void StudniaObrazu::resizeEvent(QResizeEvent*) {
  studnia_->setGeometry(rect());
  uchwyt_->move((width() - uchwyt_->width()) / 2, height() - uchwyt_->height());
  przyciski_->adjustSize();
}

void StudniaObrazu::pokaz(const QImage& obraz) {
  obraz_->obraz = obraz;
  obraz_->update();
}

void StudniaObrazu::zaczernij(bool czarny) {
  if (std::exchange(obraz_->czarny, czarny) != czarny) obraz_->update();
}

}  // namespace muravel::interfejs
