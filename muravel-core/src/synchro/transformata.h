// The spectrum of real sound, and back.
#pragma once
#include <complex>
#include <memory>
#include <span>
#include <vector>

namespace muravel {

using Widmo = std::vector<std::complex<float>>;

class Transformata {
 public:
  // Planned once for each size, which is even; any thread may ask, and use it at the same time as
  // others.
  static const Transformata& rozmiaru(std::size_t rozmiar);

  std::size_t rozmiar() const { return rozmiar_; }

  // Zeros lengthen the samples to the size.
  Widmo w_przod(std::span<const float> probki) const;
  // As many values as the size, larger by that factor. The spectrum is used up.
  std::vector<float> w_tyl(Widmo&& widmo) const;

  // The same for callers with many short frames: both buffers are theirs, of the exact sizes.
  void w_przod(std::vector<float>& probki, Widmo& widmo) const;

  ~Transformata();

 private:
  explicit Transformata(std::size_t rozmiar);

  struct Plany;
  std::size_t rozmiar_;
  std::unique_ptr<Plany> plany_;
};

}  // namespace muravel
