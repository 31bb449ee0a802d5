/*
 * Chooses colours by mode and computes new ones from two others. Mixing and overlaying both weigh
 * each channel by its opacity and divide by the opacity of the result, so a result of 0 is handled
 * before the division.
 */
#include "interface/malarze/barwy.h"

#include <algorithm>

#include "interface/stan/stan_aplikacji.h"

namespace muravel::interfejs {

QColor akcent(std::optional<Tryb> tryb) {
  if (!tryb) return Barwy::tekst;
  return *tryb == Tryb::scripted ? Barwy::niebieski : Barwy::czerwony;
}

QColor akcentLit(std::optional<Tryb> tryb) {
  if (!tryb) return Barwy::tekst;
  return *tryb == Tryb::scripted ? Barwy::niebieskiJasny : Barwy::czerwonyJasny;
}

QColor barwaFali(Tryb tryb) { return tryb == Tryb::scripted ? argb(0xFF0A3CFF) : Barwy::czerwony; }

QColor kryjaca(QColor kolor, double krycie) {
  kolor.setAlphaF(static_cast<float>(std::clamp(krycie, 0.0, 1.0)));
  return kolor;
}

QColor mieszanka(QColor z, QColor ku, double ile) {
  // Premultiplied: a colour that fades out doesn't pass through grey.
  const auto t = static_cast<float>(std::clamp(ile, 0.0, 1.0));
  // From transparent white halfway to opaque red, a is 0 and b is 0.5: pure red at half opacity,
  // with no trace of the white.
  const float a = z.alphaF() * (1 - t), b = ku.alphaF() * t;
  if (a + b <= 0) return kryjaca(ku, 0);
  const auto skladowa = [&](float pierwsza, float druga) {
    return std::clamp((pierwsza * a + druga * b) / (a + b), 0.0F, 1.0F);
  };
  return QColor::fromRgbF(skladowa(z.redF(), ku.redF()), skladowa(z.greenF(), ku.greenF()),
                          skladowa(z.blueF(), ku.blueF()), a + b);
}

QColor nalozona(QColor wierzch, QColor spod) {
  const float w = wierzch.alphaF(), s = spod.alphaF() * (1 - w);
  if (w + s <= 0) return spod;
  const auto skladowa = [&](float gora, float dol) {
    return std::clamp((gora * w + dol * s) / (w + s), 0.0F, 1.0F);
  };
  return QColor::fromRgbF(skladowa(wierzch.redF(), spod.redF()),
                          skladowa(wierzch.greenF(), spod.greenF()),
                          skladowa(wierzch.blueF(), spod.blueF()), std::min(w + s, 1.0F));
}

}  // namespace muravel::interfejs
