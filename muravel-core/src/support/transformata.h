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

  // The buffers are the caller's, of the exact sizes.
  void w_przod(std::vector<Liczba>& probki, WidmoLiczb<Liczba>& widmo) const;
  // Fewer samples, which zeros lengthen in a buffer of the whole size.
  void w_przod(std::span<const Liczba> krotsze, std::vector<Liczba>& probki,
               WidmoLiczb<Liczba>& widmo) const;
  // The values come larger by the size. The spectrum is used up.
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
