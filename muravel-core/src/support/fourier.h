// The Fourier transform of real numbers.
#pragma once
#include <complex>
#include <cstddef>
#include <memory>
#include <span>

struct fftw_plan_s;

namespace muravel {

// Transforms lists of one length. Fill one side, call, read the other. For one thread at a time.
class Fourier {
 public:
  explicit Fourier(std::size_t dlugosc);

  std::span<double> liczby() { return {liczby_.get(), dlugosc_}; }
  std::span<std::complex<double>> prazki() { return {prazki_.get(), dlugosc_ / 2 + 1}; }

  void rozloz();  // numbers to spectral lines
  void zloz();    // and back, `dlugosc` times too large; spoils the lines

 private:
  struct Zwalnianie {
    void operator()(fftw_plan_s* plan) const;
    void operator()(void* pamiec) const;
  };

  std::size_t dlugosc_;
  std::unique_ptr<double[], Zwalnianie> liczby_;
  std::unique_ptr<std::complex<double>[], Zwalnianie> prazki_;
  std::unique_ptr<fftw_plan_s, Zwalnianie> rozklad_, zlozenie_;
};

}  // namespace muravel
