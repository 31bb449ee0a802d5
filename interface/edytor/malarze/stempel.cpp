/*
 * Draws a plate once into an image and then copies it, since plates of the same height differ only
 * in where they lie and how wide they are. Images are kept by the half pixel they begin on and
 * their width; a wide plate is put together from a short one by stretching its middle.
 */
#include "interface/edytor/malarze/stempel.h"

#include <cmath>

namespace muravel::interfejs {
namespace {

constexpr double pol = 0.5;        // plates lie on half pixels
constexpr double najszerszy = 28;  // two corners; wider ones are stretched in the middle

}  // namespace

void Stempel::odbij(QPainter& malarz, const Kafel& kafel) {
  const double skala = malarz.device()->devicePixelRatioF();
  const QRectF& o = kafel.obszar;
  // Scale, top and height aren't in the key of an image, so a change in one of them empties the
  // store.
  if (skala != skala_ || o.y() != gora_ || o.height() != wysokosc_) {
    wzory_.clear();
    skala_ = skala, gora_ = o.y(), wysokosc_ = o.height();
  }
  // The copy begins on a whole pixel: what remains belongs to its key.
  const double lewa = std::floor(o.x()), reszta = std::round((o.x() - lewa) / pol) * pol;
  const double szerokosc = std::round(o.width() / pol) * pol;
  const double koniec = std::fmod(reszta + szerokosc, 1);
  // The short plate ends on the same half pixel as the wide one. For x = 10 and a width of 100.5,
  // koniec is 0.5 and the pattern 28.5 wide.
  const double wzorowa = szerokosc > najszerszy ? najszerszy - reszta + koniec : szerokosc;
  const int nad = static_cast<int>(std::floor(gora_ - margines_));
  const int wys = static_cast<int>(std::ceil(gora_ + wysokosc_ + margines_)) - nad;
  const int bok = static_cast<int>(std::ceil(margines_));

  QImage& wzor = wzory_[{static_cast<int>(reszta / pol), static_cast<int>(wzorowa / pol)}];
  const int szer = static_cast<int>(std::ceil(reszta + wzorowa)) + 2 * bok;
  if (wzor.isNull()) {
    wzor = QImage(static_cast<int>(std::ceil(szer * skala)),
                  static_cast<int>(std::ceil(wys * skala)), QImage::Format_ARGB32_Premultiplied);
    wzor.fill(Qt::transparent);
    QPainter p(&wzor);
    p.setRenderHint(QPainter::Antialiasing);
    p.scale(skala, skala);
    p.translate(bok, -nad);
    rysunek_(p, {{reszta, gora_, wzorowa, wysokosc_}, kafel.promien});
  }
  const QPointF gdzie(lewa - bok, nad);
  if (szerokosc <= najszerszy) {
    malarz.drawImage(QRectF(gdzie, QSizeF(wzor.width() / skala, wzor.height() / skala)), wzor);
    return;
  }
  const double kraniec = najszerszy / 2 + bok;  // corners and the margin beside them
  const double cala = std::ceil(reszta + szerokosc) + 2 * bok;
  const auto czesc = [&](double od, double ile, double zOd, double zIle) {
    malarz.drawImage(QRectF(gdzie.x() + od, gdzie.y(), ile, wzor.height() / skala), wzor,
                     QRectF(zOd * skala, 0, zIle * skala, wzor.height()));
  };
  czesc(0, kraniec, 0, kraniec);
  // One column fills the whole middle, so the drawing must not vary from left to right there.
  czesc(kraniec, cala - 2 * kraniec, kraniec, 1);
  czesc(cala - kraniec, kraniec, szer - kraniec, kraniec);
}

}  // namespace muravel::interfejs
