#include "support/fourier.h"

#include <fftw3.h>

#include <algorithm>
#include <mutex>
#include <new>

namespace muravel {
namespace {

// The library makes and drops one plan at a time; it may follow many at once.
std::mutex planowanie;

template <class T>
T* pamiec(std::size_t ile) {
  void* const nowa = fftw_malloc(ile * sizeof(T));  // aligned for the processor's vectors
  if (!nowa) throw std::bad_alloc();
  return new (nowa) T[ile]();
}

fftw_complex* dla_fftw(std::span<std::complex<double>> prazki) {
  return reinterpret_cast<fftw_complex*>(prazki.data());
}

}  // namespace

Fourier::Fourier(std::size_t dlugosc)
    : dlugosc_(dlugosc),
      liczby_(pamiec<double>(dlugosc)),
      prazki_(pamiec<std::complex<double>>(dlugosc / 2 + 1)) {
  const std::lock_guard straz(planowanie);
  const int n = static_cast<int>(dlugosc);
  // Estimated, not measured: equal sounds give equal results on every run.
  rozklad_.reset(fftw_plan_dft_r2c_1d(n, liczby_.get(), dla_fftw(prazki()), FFTW_ESTIMATE));
  zlozenie_.reset(fftw_plan_dft_c2r_1d(n, dla_fftw(prazki()), liczby_.get(), FFTW_ESTIMATE));
}

void Fourier::rozloz() { fftw_execute(rozklad_.get()); }
void Fourier::zloz() { fftw_execute(zlozenie_.get()); }

void Fourier::Zwalnianie::operator()(fftw_plan_s* plan) const {
  const std::lock_guard straz(planowanie);
  fftw_destroy_plan(plan);
}

void Fourier::Zwalnianie::operator()(void* pamiec) const { fftw_free(pamiec); }

}  // namespace muravel
