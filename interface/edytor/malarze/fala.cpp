/*
 * Paints a waveform, one column of peaks for each device pixel, filled or as an outline over a
 * faint filling. It first works out where each column's contours run, then computes the pixels row
 * by row into obraz_, draws that through the painter, and finally adds thin lines where there is
 * silence. The image and the contour array are kept between calls to spare allocations, so one
 * Fala can't serve two paintings at the same time.
 */
#include "interface/edytor/malarze/fala.h"

#include <algorithm>
#include <cmath>

namespace muravel::interfejs {
namespace {

// How much of the pixel row [y, y + 1) lies between two heights.
inline float pokryte(float gora, float dol, float y) {
  // Negative overlap becomes 0, so an empty range covers nothing. A range from 3.25 to 3.75 covers
  // half of row 3, which smooths the edges.
  return std::max(0.0f, std::min(dol, y + 1) - std::max(gora, y));
}

// Where the columns' contours run, one array for each so that a row of pixels reads them in order.
struct Krawedzie {
  float *gora, *dol;         // what is filled
  float *gornaOd, *gornaDo;  // the upper outline
  float *dolnaOd, *dolnaDo;  // the lower outline
};

// An outline 2 px wide covers its column from 1 px beyond the contour, and nearly to where the
// neighbours' contours are.
void obrysuj(const float* kontur, std::size_t od, std::size_t po, float grubosc, float* poczatek,
             float* koniec) {
  // Neighbours count only within [od, po). With contours at 10 and 20 and a grubosc of 1, the
  // first column's outline runs from 9 to 20 and the second's from 10 to 21: they overlap, and a
  // steep jump leaves no gap.
  for (std::size_t i = od; i < po; ++i) {
    const float y = kontur[i];
    const float lewy = i > od ? y + 0.9f * (kontur[i - 1] - y) : y;
    const float prawy = i + 1 < po ? y + 0.9f * (kontur[i + 1] - y) : y;
    poczatek[i] = std::min({y, lewy, prawy}) - grubosc;
    koniec[i] = std::max({y, lewy, prawy}) + grubosc;
  }
}

}  // namespace

void Fala::rysuj(QPainter& malarz, double lewa, const std::vector<SlupekFali>& slupki,
                 const WygladFali& wyglad) {
  const std::size_t n = slupki.size();
  if (n == 0) return;
  const double skala = malarz.device()->devicePixelRatioF();
  const double nad = wyglad.amplituda * 128 / 127 + 2;  // the lowest peak is -128
  const double gora = std::floor(wyglad.srodek - nad);
  // The extra unit makes up for rounding the top down. With amplituda 20 and srodek 30 at scale 1,
  // nad is about 22.16, the top is 7 and 46 rows reach down to 53.
  const int wierszy = static_cast<int>(std::ceil((2 * nad + 1) * skala));
  if (obraz_.width() < static_cast<int>(n) || obraz_.height() < wierszy)
    obraz_ = QImage(static_cast<int>(n), wierszy, QImage::Format_ARGB32_Premultiplied);

  const bool obrysowana = wyglad.rodzaj == WygladFali::obrysowana;
  // The zeros matter: a column that gets no outline keeps a range from 0 to 0, which covers
  // nothing.
  krawedzie_.assign(n * 6, 0);
  float* const k = krawedzie_.data();
  const Krawedzie kr{k, k + n, k + 2 * n, k + 3 * n, k + 4 * n, k + 5 * n};
  const auto srodek = static_cast<float>((wyglad.srodek - gora) * skala);
  const auto amplituda = static_cast<float>(wyglad.amplituda * skala);
  const auto grubosc = static_cast<float>(skala);
  for (std::size_t i = 0; i < n; ++i) {
    kr.gora[i] = srodek - slupki[i].gora * amplituda;
    kr.dol[i] = srodek - slupki[i].dol * amplituda;
  }
  odcinki(slupki, &SlupekFali::rodzaj, [&](std::size_t i, std::size_t po) {
    // Columns without sound lose their filling here. So does a lone column of sound when outlined,
    // as it has no neighbour to be joined to.
    if (slupki[i].rodzaj != SlupekFali::dzwiek || (obrysowana && po - i == 1)) {
      std::fill(kr.gora + i, kr.gora + po, 0.0f);
      std::fill(kr.dol + i, kr.dol + po, 0.0f);
    } else if (obrysowana) {
      obrysuj(kr.gora, i, po, grubosc, kr.gornaOd, kr.gornaDo);
      obrysuj(kr.dol, i, po, grubosc, kr.dolnaOd, kr.dolnaDo);
    }
  });

  const float wypelnienie = obrysowana ? 0.34f : 1;
  const float krycie = static_cast<float>(wyglad.krycie * wyglad.barwa.alphaF());
  const auto r = static_cast<float>(wyglad.barwa.red()),
             g = static_cast<float>(wyglad.barwa.green()),
             b = static_cast<float>(wyglad.barwa.blue());
  for (int wiersz = 0; wiersz < wierszy; ++wiersz) {
    auto* const piksele = reinterpret_cast<std::uint32_t*>(obraz_.scanLine(wiersz));
    const auto y = static_cast<float>(wiersz);
    for (std::size_t i = 0; i < n; ++i) {
      const float srodkiem = pokryte(kr.gora[i], kr.dol[i], y) * wypelnienie;
      const float obrys = std::min(1.0f, pokryte(kr.gornaOd[i], kr.gornaDo[i], y) +
                                             pokryte(kr.dolnaOd[i], kr.dolnaDo[i], y));
      // The outline lies over the filling: where it covers half a pixel that is filled at 0.34,
      // the result is 0.5 + 0.5 * 0.34 = 0.67. The colours below are multiplied by this too, as
      // the premultiplied format demands; krycie must stay within 0 and 1, or a channel would
      // spill into the next.
      const float a = (obrys + (1 - obrys) * srodkiem) * krycie;
      piksele[i] = static_cast<std::uint32_t>(static_cast<std::int32_t>(a * 255 + 0.5f)) << 24 |
                   static_cast<std::uint32_t>(static_cast<std::int32_t>(a * r + 0.5f)) << 16 |
                   static_cast<std::uint32_t>(static_cast<std::int32_t>(a * g + 0.5f)) << 8 |
                   static_cast<std::uint32_t>(static_cast<std::int32_t>(a * b + 0.5f));
    }
  }
  // The image may be larger than needed, with old pixels beyond this part. Everything inside it
  // has just been written, so nothing had to be cleared.
  const QRectF czesc(0, 0, static_cast<double>(n), wierszy);
  malarz.drawImage(QRectF(lewa, gora, czesc.width() / skala, czesc.height() / skala), obraz_,
                   czesc);

  QColor cicha = wyglad.barwa;
  cicha.setAlphaF(static_cast<float>(0.7 * krycie));
  odcinki(slupki, &SlupekFali::rodzaj, [&](std::size_t i, std::size_t po) {
    if (slupki[i].rodzaj == SlupekFali::cisza)
      malarz.fillRect(QRectF(lewa + static_cast<double>(i) / skala, wyglad.srodek - 0.5,
                             static_cast<double>(po - i) / skala, 1),
                      cicha);
  });
}

}  // namespace muravel::interfejs
