/*
 * Appends timed lines to a trace file, opened on the first call and shared by all threads; when
 * none is named, each line is dropped.
 */
#include "odsluch/slad.h"

#include <fmt/format.h>

#include <chrono>
#include <fstream>
#include <mutex>

#include "support/srodowisko.h"

namespace muravel {
namespace {

class PlikSladu {
 public:
  PlikSladu() {
    if (const auto& plik = srodowisko().slad_silnika.tekst()) plik_.open(*plik, std::ios::app);
  }

  void zapisz(std::string_view tekst) {
    // Needs no lock, since the file is opened only in the constructor.
    if (!plik_.is_open()) return;
    const std::lock_guard straz(blokada_);
    // Taken under the lock, so times don't fall from line to line.
    const std::chrono::duration<double> minelo = std::chrono::steady_clock::now() - poczatek_;
    plik_ << fmt::format("{:9.3f} {}\n", minelo.count(), tekst) << std::flush;
  }

 private:
  std::mutex blokada_;
  std::ofstream plik_;
  const std::chrono::steady_clock::time_point poczatek_ = std::chrono::steady_clock::now();
};

}  // namespace

void zapisz_slad_silnika(std::string_view tekst) noexcept {
  try {
    static PlikSladu& plik = *new PlikSladu;  // threads may still write while the program ends
    plik.zapisz(tekst);
  } catch (const std::exception&) {  // nobody plays worse for it
  }
}

}  // namespace muravel
