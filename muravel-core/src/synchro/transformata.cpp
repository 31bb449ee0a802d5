/*
 * Runs FFTW on real sound in single precision. rozmiaru makes the plans for a size under a lock
 * and keeps them; both directions then run those plans on buffers other than the ones they were
 * made with, without taking the lock.
 */
#include "synchro/transformata.h"

#include <fftw3.h>

#include <algorithm>
#include <map>
#include <mutex>

namespace muravel {
namespace {

fftwf_complex* jako_fftw(Widmo& widmo) { return reinterpret_cast<fftwf_complex*>(widmo.data()); }

// FFTW's plans serve every buffer that is aligned like the one they were made with.
static_assert(__STDCPP_DEFAULT_NEW_ALIGNMENT__ >= 16);

struct UsunPlan {
  void operator()(fftwf_plan plan) const { fftwf_destroy_plan(plan); }
};
using Plan = std::unique_ptr<std::remove_pointer_t<fftwf_plan>, UsunPlan>;

}  // namespace

struct Transformata::Plany {
  Plan w_przod, w_tyl;
};

Transformata::Transformata(std::size_t rozmiar) : rozmiar_(rozmiar) {
  // These buffers end with the constructor and just show FFTW the layout and alignment. A real
  // signal of 512 samples has 257 complex values, the rest being their mirror images.
  std::vector<float> probki(rozmiar);
  Widmo widmo(rozmiar / 2 + 1);
  const int n = static_cast<int>(rozmiar);
  plany_ = std::make_unique<Plany>(
      Plan(fftwf_plan_dft_r2c_1d(n, probki.data(), jako_fftw(widmo), FFTW_ESTIMATE)),
      Plan(fftwf_plan_dft_c2r_1d(n, jako_fftw(widmo), probki.data(), FFTW_ESTIMATE)));
}

Transformata::~Transformata() = default;

const Transformata& Transformata::rozmiaru(std::size_t rozmiar) {
  // FFTW plans one transform at a time.
  static auto& blokada = *new std::mutex;
  // Neither the map nor the mutex is destroyed, so a returned reference stays valid even while the
  // program shuts down.
  static auto& gotowe = *new std::map<std::size_t, std::unique_ptr<const Transformata>>;
  const std::lock_guard straz(blokada);
  auto& transformata = gotowe[rozmiar];
  if (!transformata) transformata.reset(new Transformata(rozmiar));
  return *transformata;
}

void Transformata::w_przod(std::vector<float>& probki, Widmo& widmo) const {
  fftwf_execute_dft_r2c(plany_->w_przod.get(), probki.data(), jako_fftw(widmo));
}

Widmo Transformata::w_przod(std::span<const float> probki) const {
  std::vector<float> pelne(rozmiar_);
  // Samples beyond the size are dropped.
  std::ranges::copy(probki.first(std::min(probki.size(), rozmiar_)), pelne.begin());
  Widmo widmo(rozmiar_ / 2 + 1);
  w_przod(pelne, widmo);
  return widmo;
}

std::vector<float> Transformata::w_tyl(Widmo&& widmo) const {
  // A real signal has no other spectrum than one with real ends.
  widmo.front().imag(0);
  // For an even size the last value is the Nyquist frequency.
  widmo.back().imag(0);
  std::vector<float> probki(rozmiar_);
  fftwf_execute_dft_c2r(plany_->w_tyl.get(), jako_fftw(widmo), probki.data());
  return probki;
}

}  // namespace muravel
