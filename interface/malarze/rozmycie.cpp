/*
 * Blurs an image with three rounds of running means, each over the rows and then the columns.
 * rozmyj copies every line into a buffer and usrednij writes the means over the original, so no
 * mean reads a pixel already changed in that pass. Channels are averaged separately, which needs
 * premultiplied colour.
 */
#include "interface/malarze/rozmycie.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace muravel::interfejs {
namespace {

struct Piksel {
  std::uint8_t b, g, r, a;
};

// The running mean of 2 * promien + 1 pixels along a line.
void usrednij(const Piksel* z, Piksel* w, int ile, std::ptrdiff_t krok, int promien) {
  const auto okno = static_cast<unsigned>(2 * promien + 1);
  const unsigned odwrotnosc = (1U << 24) / okno;  // sums stay below 2^24 / odwrotnosc * 255
  const auto piksel = [&](int i) { return z[std::clamp(i, 0, ile - 1)]; };
  unsigned b = 0, g = 0, r = 0, a = 0;
  for (int i = -promien; i <= promien; ++i) {
    const Piksel p = piksel(i);
    b += p.b, g += p.g, r += p.r, a += p.a;
  }
  const auto srednia = [&](unsigned suma) {
    // A window full of 255 gives 255: the product is at most 255 * 2^24, and the added half cannot
    // lift it to 256.
    return static_cast<std::uint8_t>((std::uint64_t{suma} * odwrotnosc + (1U << 23)) >> 24);
  };
  for (int i = 0; i < ile; ++i) {
    w[i * krok] = {srednia(b), srednia(g), srednia(r), srednia(a)};
    // With promien 2, the step from pixel 0 takes in pixel 3 and drops pixel -2, which is pixel 0
    // again. Negative differences wrap in the unsigned sums and still come out right.
    const Piksel nowy = piksel(i + promien + 1), stary = piksel(i - promien);
    b += nowy.b - stary.b, g += nowy.g - stary.g, r += nowy.r - stary.r, a += nowy.a - stary.a;
  }
}

}  // namespace

// The width is sqrt(4 * sigma^2 + 1): sigma 2 gives 4.12, thus promien 2 and five pixels. Below
// about 0.87 the image stays as it is.
void rozmyj(QImage& obraz, double sigma) {
  // Three running means of this width come close to a Gaussian.
  const int promien =
      std::max(0, static_cast<int>(std::lround((std::sqrt(4 * sigma * sigma + 1) - 1) / 2)));
  const int szer = obraz.width(), wys = obraz.height();
  if (promien == 0 || szer == 0 || wys == 0) return;
  auto* piksele = reinterpret_cast<Piksel*>(obraz.bits());
  const std::ptrdiff_t krok = obraz.bytesPerLine() / 4;
  std::vector<Piksel> linia(static_cast<std::size_t>(std::max(szer, wys)));
  for (int raz = 0; raz < 3; ++raz) {
    for (int y = 0; y < wys; ++y) {
      std::copy_n(piksele + y * krok, szer, linia.begin());
      usrednij(linia.data(), piksele + y * krok, szer, 1, promien);
    }
    for (int x = 0; x < szer; ++x) {
      for (int y = 0; y < wys; ++y) linia[static_cast<std::size_t>(y)] = piksele[x + y * krok];
      usrednij(linia.data(), piksele + x, wys, krok, promien);
    }
  }
}

}  // namespace muravel::interfejs
