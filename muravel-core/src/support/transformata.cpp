/*
 * Fourier transforms of real signals by FFTW, in float and double from one template, which finds
 * each precision's functions in a table of types. A transform is made at the first request for its
 * size and kept in a shared map; it holds a forward and a backward plan, which run on the caller's
 * buffers. These must fit the size: `rozmiar` samples and rozmiar / 2 + 1 values of the spectrum.
 * A separate function finds sizes without large prime factors.
 */
#include "support/transformata.h"

#include <fftw3.h>

#include <algorithm>
#include <map>
#include <mutex>

namespace muravel {
namespace {

// FFTW has every function twice, under names of its own.
template <class Liczba>
struct Fftw;

template <>
struct Fftw<float> {
  using Plan = fftwf_plan;
  using Zespolona = fftwf_complex;
  static constexpr auto zaplanuj_w_przod = fftwf_plan_dft_r2c_1d;
  static constexpr auto zaplanuj_w_tyl = fftwf_plan_dft_c2r_1d;
  static constexpr auto w_przod = fftwf_execute_dft_r2c;
  static constexpr auto w_tyl = fftwf_execute_dft_c2r;
};

template <>
struct Fftw<double> {
  using Plan = fftw_plan;
  using Zespolona = fftw_complex;
  static constexpr auto zaplanuj_w_przod = fftw_plan_dft_r2c_1d;
  static constexpr auto zaplanuj_w_tyl = fftw_plan_dft_c2r_1d;
  static constexpr auto w_przod = fftw_execute_dft_r2c;
  static constexpr auto w_tyl = fftw_execute_dft_c2r;
};

template <class Liczba>
auto* jako_fftw(WidmoLiczb<Liczba>& widmo) {
  // The cast needs elements that are a real and an imaginary part side by side, as FFTW's own are.
  return reinterpret_cast<typename Fftw<Liczba>::Zespolona*>(widmo.data());
}

// FFTW's plans serve every buffer that is aligned like the one they were made with.
static_assert(__STDCPP_DEFAULT_NEW_ALIGNMENT__ >= 16);

}  // namespace

// They stay until the process ends, as their transforms do.
template <class Liczba>
struct TransformataLiczb<Liczba>::Plany {
  typename Fftw<Liczba>::Plan w_przod, w_tyl;
};

template <class Liczba>
TransformataLiczb<Liczba>::TransformataLiczb(std::size_t rozmiar) : rozmiar_(rozmiar) {
  // These buffers serve the planning alone; later runs bring their own. 8 samples have 5 values in
  // the spectrum, as the other 3 would only mirror them.
  std::vector<Liczba> probki(rozmiar);
  WidmoLiczb<Liczba> widmo(rozmiar / 2 + 1);
  const int n = static_cast<int>(rozmiar);
  plany_.reset(
      new Plany{Fftw<Liczba>::zaplanuj_w_przod(n, probki.data(), jako_fftw(widmo), FFTW_ESTIMATE),
                Fftw<Liczba>::zaplanuj_w_tyl(n, jako_fftw(widmo), probki.data(), FFTW_ESTIMATE)});
}

template <class Liczba>
TransformataLiczb<Liczba>::~TransformataLiczb() = default;

template <class Liczba>
const TransformataLiczb<Liczba>& TransformataLiczb<Liczba>::rozmiaru(std::size_t rozmiar) {
  // FFTW plans one transform at a time.
  static auto& blokada = *new std::mutex;
  static auto& gotowe = *new std::map<std::size_t, std::unique_ptr<const TransformataLiczb>>;
  // Held for the search and the planning. FFTW lets several threads run a finished plan at once,
  // each on its own buffers.
  const std::lock_guard straz(blokada);
  auto& transformata = gotowe[rozmiar];
  if (!transformata) transformata.reset(new TransformataLiczb(rozmiar));
  return *transformata;
}

template <class Liczba>
void TransformataLiczb<Liczba>::w_przod(std::vector<Liczba>& probki,
                                        WidmoLiczb<Liczba>& widmo) const {
  Fftw<Liczba>::w_przod(plany_->w_przod, probki.data(), jako_fftw(widmo));
}

template <class Liczba>
void TransformataLiczb<Liczba>::w_przod(std::span<const Liczba> krotsze,
                                        std::vector<Liczba>& probki,
                                        WidmoLiczb<Liczba>& widmo) const {
  // `krotsze` mustn't be longer than `probki`. The rest is zeroed because the buffer may still
  // hold earlier samples.
  std::fill(std::ranges::copy(krotsze, probki.begin()).out, probki.end(), Liczba{0});
  w_przod(probki, widmo);
}

template <class Liczba>
void TransformataLiczb<Liczba>::w_tyl(WidmoLiczb<Liczba>& widmo,
                                      std::vector<Liczba>& probki) const {
  // A real signal has no other spectrum than one with real ends.
  widmo.front().imag(0);
  // This end is real only when `rozmiar` is even: for 8 samples it is value 4, their sum with
  // alternating signs.
  widmo.back().imag(0);
  // FFTW may overwrite `widmo` here, and it doesn't scale: forward and back again gives the
  // samples times `rozmiar`.
  Fftw<Liczba>::w_tyl(plany_->w_tyl, jako_fftw(widmo), probki.data());
}

std::size_t dogodny_rozmiar(std::size_t najmniej) {
  const auto dogodny = [](std::size_t polowa) {
    for (const std::size_t dzielnik : {2, 3, 5})
      while (polowa % dzielnik == 0) polowa /= dzielnik;
    return polowa == 1;
  };
  // Searching by halves keeps the result even: for 13, the half 7 is refused, 8 is taken, and the
  // size is 16. A half of 0 would never leave the division loop, hence at least 1.
  std::size_t polowa = std::max<std::size_t>((najmniej + 1) / 2, 1);
  while (!dogodny(polowa)) ++polowa;
  return 2 * polowa;
}

// The members are defined here and not in the header, so each precision in use has to be named.
template class TransformataLiczb<float>;
template class TransformataLiczb<double>;

}  // namespace muravel
