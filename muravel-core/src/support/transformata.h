// The spectrum of real sound, and back.
#pragma once
#include <complex>
#include <cstddef>
#include <memory>
#include <span>
#include <vector>

namespace muravel {

template <class Liczba>
using WidmoLiczb = std::vector<std::complex<Liczba>>;

template <class Liczba>
class TransformataLiczb {
 public:
  // Planned once for each size, which is even; any thread may ask, and use it at the same time as
  // others.
  static const TransformataLiczb& rozmiaru(std::size_t rozmiar);

  std::size_t rozmiar() const { return rozmiar_; }

  // Zeros lengthen the samples to the size.
  WidmoLiczb<Liczba> w_przod(std::span<const Liczba> probki) const;
  // As many values as the size, larger by that factor. The spectrum is used up.
  std::vector<Liczba> w_tyl(WidmoLiczb<Liczba>&& widmo) const;

  // The same for callers with many short frames: both buffers are theirs, of the exact sizes.
  void w_przod(std::vector<Liczba>& probki, WidmoLiczb<Liczba>& widmo) const;
  void w_tyl(WidmoLiczb<Liczba>& widmo, std::vector<Liczba>& probki) const;

  ~TransformataLiczb();

 private:
  explicit TransformataLiczb(std::size_t rozmiar);

  struct Plany;
  std::size_t rozmiar_;
  std::unique_ptr<Plany> plany_;
};

// The next size from which on a transform is quick: no prime factors but 2, 3 and 5. Powers of two
// are slower than their neighbours once they don't fit the processor's cache.
std::size_t dogodny_rozmiar(std::size_t najmniej);

using Widmo = WidmoLiczb<float>;
using Transformata = TransformataLiczb<float>;
using DokladneWidmo = WidmoLiczb<double>;
using DokladnaTransformata = TransformataLiczb<double>;

}  // namespace muravel
