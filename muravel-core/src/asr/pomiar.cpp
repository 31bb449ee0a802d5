/*
 * Times the second of two identical runs of a loaded model and scales it to seconds for a minute
 * of sound, so that results of different devices can be compared.
 */
#include "asr/pomiar.h"

#include <chrono>
#include <cmath>
#include <numbers>

namespace muravel {
namespace {

template <class F>
double czas_drugiego_przebiegu(F&& przebieg) {
  przebieg();
  const auto poczatek = std::chrono::steady_clock::now();
  przebieg();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - poczatek).count();
}

// A low hum with some noise.
std::vector<float> minuta_proby() {
  constexpr float pi = std::numbers::pi_v<float>;
  std::vector<float> probki(60 * 16000);
  // A fixed start value gives the same samples in each measurement. It must not be 0, which the
  // three shifts below would never leave.
  std::uint32_t los = 0x9e3779b9;
  for (std::size_t i = 0; i < probki.size(); ++i) {
    los ^= los << 13;
    los ^= los >> 17;
    los ^= los << 5;
    probki[i] =
        std::sin(float(i) * 2 * pi * 180 / 16000) * 0.2f + (float(los) * 0x1p-32f - 0.5f) * 0.05f;
  }
  return probki;
}

}  // namespace

double zmierz(const ModelWhispera& model) {
  constexpr double sekund = 15;  // of speech: as many tokens as the run says
  // The run stands for 15 s of speech, so its time is multiplied by 4: 0.5 s gives 2 s.
  return czas_drugiego_przebiegu([&] { przebieg_probny(model); }) * 60 / sekund;
}

double zmierz(const ModelParakeeta& model) {
  const std::vector<float> probki = minuta_proby();
  return czas_drugiego_przebiegu([&] { koduj_parakeet(model, probki); });
}

}  // namespace muravel
