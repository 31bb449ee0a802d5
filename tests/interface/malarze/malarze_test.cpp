/*
 * Paints into transparent images and judges the result by which pixels are covered, without any
 * window. The text tests measure the laid-out text instead of drawing it.
 */
#include <gtest/gtest.h>

#include <QImage>
#include <QPainter>

#include "interface/malarze/szklo.h"
#include "interface/malarze/typo.h"
#include "interface/malarze/znaki.h"
#include "interface/podstawy/plynnosc.h"

namespace muravel::interfejs {
namespace {

// The image has size times skala real pixels, but painters go on using logical units: 60 wide at
// 1.5 makes 90 pixels.
QImage plotno(int szer, int wys, double skala = 1) {
  QImage obraz(QSize(szer, wys) * skala, QImage::Format_ARGB32_Premultiplied);
  obraz.setDevicePixelRatio(skala);
  obraz.fill(Qt::transparent);
  return obraz;
}

// Columns of pixels with anything in them.
std::pair<int, int> zamalowane(const QImage& obraz) {
  // An untouched image gives a dokad of -1. Alpha up to 8 counts as empty, so faint edges don't
  // widen the result.
  int od = obraz.width(), dokad = -1;
  for (int y = 0; y < obraz.height(); ++y)
    for (int x = 0; x < obraz.width(); ++x)
      if (qAlpha(obraz.pixel(x, y)) > 8) od = std::min(od, x), dokad = std::max(dokad, x);
  return {od, dokad};
}

TEST(Szklo, ItsRimIsSharpAtEveryPixelRatio) {
  for (const double skala : {1.0, 1.5, 2.0}) {
    SCOPED_TRACE(skala);
    QImage obraz = plotno(60, 31, skala);
    {
      // The painter must be finished before the pixels are read, hence the inner block.
      QPainter p(&obraz);
      malujRant(p, {1, 1, 58, 29}, 8, 1);
    }
    const int srodek = obraz.width() / 2;
    // Goes down the middle column through the upper half, so it meets the top rim alone. At a
    // ratio of 1.5, lround asks for 2 full lines.
    int linie = 0, przejscia = 0;
    for (int y = 0; y < obraz.height() / 2; ++y) {
      const int krycie = qAlpha(obraz.pixel(srodek, y));
      linie += krycie > 70;
      przejscia += krycie > 2 && krycie <= 70;  // half-covered pixels: a blurred edge
    }
    EXPECT_EQ(linie, std::lround(skala));
    EXPECT_EQ(przejscia, 0);
  }
}

TEST(Szklo, NothingIsDrawnWithoutStrengthOrRoom) {
  QImage obraz = plotno(20, 20);
  QPainter p(&obraz);
  malujRant(p, {0, 0, 20, 20}, 8, 0);
  malujRant(p, {0, 0, 0, 20}, 8, 1);
  p.end();
  EXPECT_EQ(zamalowane(obraz).second, -1);
}

TEST(Fala, KeepsItsFifteenBarsWhereThereIsTooLittleRoom) {
  QImage obraz = plotno(320, 60);
  QPainter p(&obraz);
  // The place is 60 wide from 130, so its centre is 160. The bars need 131 * 1.7 = 222.7, and
  // spill over evenly from about 49 to 271.
  p.translate(130, 0);
  MalarzFali{.gora = Qt::white, .dol = Qt::white, .skala = 1.7}.maluj(p, {60, 60});
  p.end();
  const auto [od, dokad] = zamalowane(obraz);
  const double szer = (15 * 5 + 14 * 4) * 1.7;
  EXPECT_NEAR(od, 160 - szer / 2, 1);
  EXPECT_NEAR(dokad, 160 + szer / 2, 1);
}

TEST(Suwak, ItsThumbStaysInside) {
  for (const double nacisk : {0.0, 1.0}) {
    QImage obraz = plotno(80, 40);
    QPainter p(&obraz);
    p.translate(10, 0);
    // A fraction of 3 is far past the end, yet the paint must cover just the slider's own 60
    // columns, 10 to 69.
    MalarzSuwaka{.ulamek = 3, .kolor = Qt::red, .nacisk = nacisk}.maluj(p, {60, 40});
    p.end();
    EXPECT_EQ(zamalowane(obraz), std::pair(10, 69));
  }
}

TEST(Typo, NumbersSnapToTwoSmallSizesAndDontDance) {
  EXPECT_EQ(Typo::num(12).rozmiar, 13);
  EXPECT_EQ(Typo::num(9).rozmiar, 11);
  EXPECT_EQ(Typo::num(16).rozmiar, 16);
  // Digits of equal width keep a running time from shifting.
  EXPECT_EQ(Tekst("1:11.11", Typo::num(13)).szerokosc(),
            Tekst("4:08.64", Typo::num(13)).szerokosc());
}

TEST(Typo, TextsFitTheRoomTheyGet) {
  const StylTekstu styl = Typo::small();
  const QString dlugi = "a text that is much longer than its place";
  const Tekst wiersz(dlugi, styl, {.szerokosc = 100, .wiersze = 1});
  EXPECT_TRUE(wiersz.uciety());
  EXPECT_LE(wiersz.szerokosc(), 100);
  const Tekst zlamany(dlugi, styl, {.szerokosc = 100});
  EXPECT_FALSE(zlamany.uciety());
  EXPECT_LE(zlamany.szerokosc(), 100);
  // Broken instead of cut, the text takes at least two lines.
  EXPECT_GE(zlamany.rozmiar().height(), 2 * 13 * 1.25);
}

// A list of changes with one long line stopped the window.
TEST(Typo, LongTextsAreBrokenInNoTime) {
  const double przed = Plynnosc::praca();
  const Tekst dlugi(QString("ab ").repeated(100'000), Typo::small(), {.szerokosc = 400});
  EXPECT_LT(Plynnosc::praca() - przed, 4);
  // Makes sure that the text was really laid out, not skipped to save time.
  EXPECT_GT(dlugi.rozmiar().height(), 1000);
}

}  // namespace
}  // namespace muravel::interfejs
