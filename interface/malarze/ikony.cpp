#include "interface/malarze/ikony.h"

#include <QPainter>
#include <QPainterPath>
#include <QRawFont>
#include <map>

#include "interface/malarze/piksele.h"

namespace muravel::interfejs {
namespace {

constexpr int siatka = 24;  // icons are drawn on a square of so many units

const QPainterPath& ksztalt(Ikona ikona) {
  static std::map<Ikona, QPainterPath>& znane = *new std::map<Ikona, QPainterPath>;
  const auto [gdzie, nowa] = znane.try_emplace(ikona);
  if (nowa) {
    QFont czcionka("Material Design Icons");
    czcionka.setPixelSize(siatka);
    czcionka.setHintingPreference(QFont::PreferNoHinting);
    const QRawFont kroj = QRawFont::fromFont(czcionka);
    const auto znaki = kroj.glyphIndexesForString(QString(QChar(static_cast<char16_t>(ikona))));
    if (!znaki.isEmpty()) gdzie->second = kroj.pathForGlyph(znaki[0]).translated(0, kroj.ascent());
  }
  return gdzie->second;
}

}  // namespace

void malujIkone(QPainter& p, const QRectF& pole, Ikona ikona, double rozmiar, QColor kolor) {
  p.save();
  p.setRenderHint(QPainter::Antialiasing);
  p.translate(ostryX(p, pole.center().x() - rozmiar / 2),
              ostryY(p, pole.center().y() - rozmiar / 2));
  p.scale(rozmiar / siatka, rozmiar / siatka);
  p.fillPath(ksztalt(ikona), kolor);
  p.restore();
}

}  // namespace muravel::interfejs
