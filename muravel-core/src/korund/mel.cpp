#include "korund/mel.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstring>

#include "platforma/pliki.h"
#include "support/rownolegle.h"
#include "support/tablica.h"

namespace muravel {
namespace {

constexpr std::size_t hop = 160, probek_okna = ramek_mel * hop;
constexpr std::size_t prazkow = dlugosc_ramki / 2 + 1;

// Only the lines that count: a band of speech has few.
Pasmo pasmo(std::span<const float> wagi) {
  const auto liczy_sie = [](float waga) { return waga != 0; };
  const auto od = std::ranges::find_if(wagi, liczy_sie);
  const auto ku = std::ranges::find_if(wagi.rbegin(), wagi.rend() - (od - wagi.begin()), liczy_sie);
  return {std::size_t(od - wagi.begin()), {od, ku.base()}};
}

// The sound in the middle of a window, mirrored at both ends so that the first frame and the last
// are centred on them.
std::vector<float> z_odbiciami(std::span<const float> probki) {
  constexpr std::size_t brzeg = dlugosc_ramki / 2;
  std::vector<float> wynik(brzeg + probek_okna + brzeg);
  std::ranges::copy(probki.first(std::min(probki.size(), probek_okna)), wynik.begin() + brzeg);
  float* const pierwsza = &wynik[brzeg];
  float* const ostatnia = &wynik[brzeg + probek_okna - 1];
  for (std::size_t i = 1; i <= brzeg; ++i) {
    *(pierwsza - i) = pierwsza[i];
    ostatnia[i] = *(ostatnia - i);
  }
  return wynik;
}

}  // namespace

std::vector<Pasmo> wczytaj_filtry_melowe(const std::filesystem::path& plik) {
  return o_pliku(plik, [&] {
    const std::string bajty = caly_plik(plik);
    std::vector<float> wagi(pasm_whispera * prazkow);
    const std::size_t oczekiwano = wagi.size() * sizeof(float);
    if (bajty.size() != oczekiwano)
      throw Blad(fmt::format("{} B, a filtry {}×{} f32 to {} B", bajty.size(), pasm_whispera,
                             prazkow, oczekiwano));
    std::memcpy(wagi.data(), bajty.data(), oczekiwano);  // little-endian, as this machine
    std::vector<Pasmo> filtry;
    for (std::size_t i = 0; i < pasm_whispera; ++i)
      filtry.push_back(pasmo(std::span(wagi).subspan(i * prazkow, prazkow)));
    return filtry;
  });
}

void log_mel_whispera(std::span<const float> probki, std::span<const Pasmo> filtry,
                      std::span<float> wynik) {
  const std::vector<float> dzwiek = z_odbiciami(probki);
  std::vector<double> energie(ramek_mel * pasm_whispera);
  kawalkami(ramek_mel, 500, [&](std::size_t pierwsza, std::size_t ile) {
    EnergiePasm energie_pasm({hop, dzwiek}, filtry, OknoHanna::okresowe);
    for (std::size_t i = pierwsza; i < pierwsza + ile; ++i) {
      const auto ramka = std::span(energie).subspan(i * pasm_whispera, pasm_whispera);
      energie_pasm(i, ramka);
      tablica(ramka) = tablica(ramka).max(1e-10).log10();
    }
  });
  // The loudest band of the window sets the level of the others.
  const double najglosniejsze = tablica(energie).maxCoeff();
  tablica(wynik) = ((tablica(energie).max(najglosniejsze - 8) + 4) * 0.25).cast<float>();
}

}  // namespace muravel
