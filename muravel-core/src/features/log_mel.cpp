#include "features/log_mel.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "support/liczenie.h"
#include "support/rownolegle.h"
#include "support/tablica.h"
#include "wspolne/liczby.h"

namespace muravel {
namespace {

constexpr std::size_t ostatni_prazek = dlugosc_ramki / 2;

// Triangles, evenly spaced on the mel scale.
std::vector<Pasmo> bank_melowy(std::size_t pasm, double od_hz, double do_hz) {
  const auto mel = [](double hz) { return 2595 * std::log10(1 + hz / 700); };
  const double od = mel(od_hz), krok = (mel(do_hz) - od) / (pasm + 1);
  // The spectral line where the triangle before peaks: this one begins here, the next one ends.
  const auto prazek = [&](std::size_t k) {
    const double hz = 700 * (std::pow(10, (od + k * krok) / 2595) - 1);
    return std::min(ostatni_prazek, nasycona<std::size_t>((dlugosc_ramki + 1) * hz / 16000));
  };

  std::vector<Pasmo> bank;
  for (std::size_t i = 0; i < pasm; ++i) {
    // At least one line wide on either side, except where the spectrum ends.
    const std::size_t lewy = prazek(i), srodek = std::max(prazek(i + 1), lewy + 1);
    const std::size_t szczyt = std::min(srodek, ostatni_prazek);
    const std::size_t prawy = std::min(std::max(prazek(i + 2), srodek + 1), ostatni_prazek);
    Pasmo& pasmo = bank.emplace_back(lewy);
    for (std::size_t k = lewy; k < szczyt; ++k)
      pasmo.wagi.push_back(double(k - lewy) / double(szczyt - lewy));
    for (std::size_t k = szczyt; k < prawy; ++k)
      pasmo.wagi.push_back(double(prawy - k) / double(prawy - szczyt));
  }
  return bank;
}

// The logarithmic energies of frames, of which it remembers the latest. For one thread.
class LogMel {
 public:
  LogMel(const Ramki& ramki, std::size_t pierwsza, std::size_t pamietanych)
      : energie_pasm_(ramki, bank()), nastepna_(pierwsza), pamietane_(pamietanych, pasm_mel) {}

  // Frames are asked for one after another, or once more as long as they are remembered.
  auto operator()(std::size_t ramka) {
    for (; nastepna_ <= ramka; ++nastepna_) {
      const std::span<double> energie = pamietane_.wiersz(nastepna_ % pamietane_.wierszy);
      energie_pasm_(nastepna_, energie);
      tablica(energie) = tablica(energie).max(1e-10).log();
    }
    return tablica(pamietane_.wiersz(ramka % pamietane_.wierszy));
  }

 private:
  static std::span<const Pasmo> bank() {
    static const std::vector<Pasmo> bank = bank_melowy(pasm_mel, 50, 8000);
    return bank;
  }

  EnergiePasm energie_pasm_;
  std::size_t nastepna_;
  Macierz<double> pamietane_;
};

std::size_t trzy_sekundy(std::size_t hop) {
  return nasycona<std::size_t>(std::max(3.0, polowa_od_zera(16000.0 / hop * 3)));
}

std::size_t kawalek(std::size_t okno) { return std::max<std::size_t>(4096, 8 * okno); }

}  // namespace

std::size_t kawalek_log_mel(std::size_t hop) { return kawalek(trzy_sekundy(hop)); }

void log_mel(const Ramki& ramki, std::size_t poczatek, std::span<float> wiersze, std::size_t kolumn,
             std::optional<std::size_t> podane_okno) {
  using Pasma = Eigen::Array<double, pasm_mel, 1>;
  const std::size_t ramek = ramki.ile();
  const std::size_t okno = podane_okno.value_or(trzy_sekundy(ramki.hop)), przed = okno / 2;

  // Every piece computes the spectra around it once more and so needs no other piece.
  const auto wpisz = [&](std::size_t wiersz, std::size_t ile) {
    const std::size_t pierwsza = poczatek + wiersz;
    LogMel energie(ramki, pierwsza - std::min(pierwsza, przed), okno + 1);
    // The k-th frame of the window around frame i. Beyond the recording its outermost frames
    // repeat.
    const auto w_oknie = [&](std::size_t i, std::size_t k) {
      return energie(std::min(std::max(i + k, przed) - przed, ramek - 1));
    };

    Pasma suma = Pasma::Zero(), kwadraty = Pasma::Zero();
    for (std::size_t k = 0; k < okno; ++k) {
      suma += w_oknie(pierwsza, k);
      kwadraty += w_oknie(pierwsza, k).square();
    }
    for (std::size_t i = pierwsza; i < pierwsza + ile; ++i) {
      const Pasma srednia = suma / double(okno);
      const Pasma wariancja = kwadraty / double(okno) - srednia.square();
      Eigen::Map<Eigen::Array<float, pasm_mel, 1>>(wiersze.data() + (i - poczatek) * kolumn) =
          ((w_oknie(i, przed) - srednia) / (wariancja.max(1e-8).sqrt() + 0.001)).cast<float>();

      suma += w_oknie(i, okno) - w_oknie(i, 0);
      kwadraty += w_oknie(i, okno).square() - w_oknie(i, 0).square();
    }
  };
  kawalkami(std::min(ramek - poczatek, wiersze.size() / kolumn), kawalek(okno), wpisz);
}

}  // namespace muravel
