/*
 * Splits the cost of painting a widget in two by rendering it twice: onto a device whose engine
 * throws every drawing call away, then into a real image. The first time is the widget's own work,
 * the second mostly that of drawing pixels. mediany() then condenses repeated measurements into
 * one.
 */
#include "interface/benche/koszt_malowania.h"

#include <QPaintEngine>

#include "interface/benche/stanowisko.h"
#include "interface/podstawy/plynnosc.h"

namespace muravel::interfejs {
namespace {

// Whatever is drawn on it costs nothing and isn't seen.
class Nicosc : public QPaintDevice {
 public:
  explicit Nicosc(const QWidget& wzor) : wzor_(wzor) {}
  QPaintEngine* paintEngine() const override { return &rysik_; }

 protected:
  // Reports the widget's own size, so painting code that asks the device sees the same area as on
  // the image.
  int metric(PaintDeviceMetric jaka) const override {
    switch (jaka) {
      case PdmWidth:
        return wzor_.width();
      case PdmHeight:
        return wzor_.height();
      case PdmDevicePixelRatio:
        return 1;
      case PdmDevicePixelRatioScaled:
        // Qt expects this ratio as a whole number multiplied by its fixed scale, so the scale
        // itself stands for a ratio of 1.
        return static_cast<int>(devicePixelRatioFScale());
      case PdmDepth:
        return 32;
      case PdmNumColors:
        return 0;
      default:
        return 96;  // dots per inch
    }
  }

 private:
  struct Rysik : QPaintEngine {
    // Claims every feature, so QPainter passes the work on and doesn't spend time emulating what
    // is lacking.
    Rysik() : QPaintEngine(AllFeatures) {}
    bool begin(QPaintDevice*) override { return true; }
    bool end() override { return true; }
    void updateState(const QPaintEngineState&) override {}
    void drawPath(const QPainterPath&) override {}
    using QPaintEngine::drawPolygon;
    void drawPolygon(const QPointF*, int, PolygonDrawMode) override {}
    void drawPixmap(const QRectF&, const QPixmap&, const QRectF&) override {}
    void drawImage(const QRectF&, const QImage&, const QRectF&, Qt::ImageConversionFlags) override {
    }
    void drawTextItem(const QPointF&, const QTextItem&) override {}
    Type type() const override { return User; }
  };

  const QWidget& wzor_;
  // Mutable because paintEngine() is const but has to return a pointer through which Qt changes
  // the engine.
  mutable Rysik rysik_;
};

}  // namespace

KosztMalowania zmierzMalowanie(QWidget& widzet) {
  const auto maluj = [&](QPaintDevice& gdzie) {
    const double od = Plynnosc::praca();
    // Empty flags leave out the children and the window background, which Qt would draw by
    // default.
    widzet.render(&gdzie, {}, {}, QWidget::RenderFlags());
    return 1000 * (Plynnosc::praca() - od);
  };
  Nicosc nicosc(widzet);
  const double paint = maluj(nicosc);
  QImage obraz(widzet.size(), QImage::Format_RGB32);
  return {paint, maluj(obraz)};  // what was worked out is kept from the first time
}

KosztMalowania mediany(const std::vector<KosztMalowania>& koszty) {
  std::vector<double> paint, raster;
  for (const KosztMalowania& koszt : koszty) {
    paint.push_back(koszt.paint);
    raster.push_back(koszt.raster);
  }
  // Each part has its own median, so the pair needn't come from one round: (1, 9), (2, 1) and (3,
  // 5) give 2 and 5.
  return {mediana(std::move(paint)), mediana(std::move(raster))};
}

}  // namespace muravel::interfejs
