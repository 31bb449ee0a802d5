#include "audio/wav_roboczy.h"

#include <algorithm>
#include <array>
#include <map>
#include <mutex>
#include <numbers>

#include "audio/wav.h"
#include "platforma/pliki.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

// Work files that were decoded to their end. Some recordings are shorter than they say: damaged
// ones, and those without an index, whose length is a guess.
class DoKonca {
 public:
  void zapamietaj(const fs::path& plik) {
    const std::lock_guard straz(blokada_);
    pliki_[plik] = stan_pliku(plik);
  }
  bool zna(const fs::path& plik) const {
    const std::lock_guard straz(blokada_);
    const auto zapisany = pliki_.find(plik);
    return zapisany != pliki_.end() && zapisany->second == stan_pliku(plik);
  }

 private:
  mutable std::mutex blokada_;
  std::map<fs::path, StanPliku> pliki_;  // guarded by `blokada_`
};

bool gotowy(const fs::path& plik_roboczy, const OpcjeDekodowania& opcje, double dosc_sekund,
            const DoKonca& do_konca) try {
  const NaglowekWav naglowek = naglowek_wav(plik_roboczy);
  const double sekund =
      static_cast<double>(naglowek.ramek()) / std::max(naglowek.czestotliwosc, 1U);
  return naglowek.kompletny() && naglowek.ramek() > 0 &&
         (sekund >= dosc_sekund || do_konca.zna(plik_roboczy)) &&
         opcje.czestotliwosc.value_or(naglowek.czestotliwosc) == naglowek.czestotliwosc;
} catch (const Blad&) {  // there is none, or a damaged one
  return false;
}

}  // namespace

void zapisz_dzwiek_jako_wav(const fs::path& zrodlo, const fs::path& cel,
                            const OpcjeDekodowania& opcje) {
  DekoderDzwieku dekoder(zrodlo, opcje);
  PisarzWav pisarz(cel, {dekoder.kanalow(), dekoder.czestotliwosc()}, dekoder.spodziewanych_ramek(),
                   PisarzWav::Dlugosc::spodziewana);
  // Stereo comes mixed 3 dB louder than its channels, which may be more than a file can hold.
  const bool za_glosny = dekoder.kanalow() == 1 && dekoder.kanalow_nagrania() == 2;
  std::vector<float> ciszej;
  for (auto blok = dekoder.dalej(); !blok.empty(); blok = dekoder.dalej()) {
    if (za_glosny) {
      ciszej.assign(blok[0].begin(), blok[0].end());
      for (float& probka : ciszej) probka *= std::numbers::sqrt2_v<float> / 2;
      const std::span<const float> kanal = ciszej;
      pisarz.dopisz({&kanal, 1});
    } else {
      pisarz.dopisz(blok);
    }
  }
  pisarz.zakoncz();
}

bool przygotuj_wav_roboczy(const fs::path& zrodlo, const fs::path& plik_roboczy,
                           const OpcjeDekodowania& opcje, double trwanie, double najmniej) {
  static auto& blokady = *new std::array<std::mutex, 64>;  // files that share one only wait longer
  static auto& do_konca = *new DoKonca;
  const std::lock_guard straz(blokady[fs::hash_value(plik_roboczy) % blokady.size()]);
  // Up to 1 % or 2 seconds may be missing: recordings don't last exactly as long as they say.
  const double dosc_sekund = std::max(najmniej, trwanie - std::max(0.01 * trwanie, 2.0));
  if (gotowy(plik_roboczy, opcje, dosc_sekund, do_konca)) return false;
  try {
    zapisz_dzwiek_jako_wav(zrodlo, plik_roboczy, opcje);
  } catch (const BladZapisuWav& blad) {
    throw BladZapisuWav(blad_pliku(plik_roboczy, blad.powod()));
  }
  do_konca.zapamietaj(plik_roboczy);
  return true;
}

}  // namespace muravel
