#include "audio/wav_roboczy.h"

#include <algorithm>
#include <map>
#include <mutex>
#include <numbers>

#include "audio/wav.h"
#include "media/dekoder_dzwieku.h"
#include "support/blokady.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

// Up to 1 % or 2 seconds may be missing: recordings don't last exactly as long as they say.
bool starczy(const NaglowekWav& naglowek, double trwanie, double najmniej) {
  const double sekund =
      static_cast<double>(naglowek.ramek()) / std::max(naglowek.czestotliwosc, 1U);
  return sekund >= std::max(najmniej, trwanie - std::max(0.01 * trwanie, 2.0));
}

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

std::optional<NaglowekWav> gotowy(const fs::path& plik_roboczy, const OpcjeWavu& opcje,
                                  double trwanie, const DoKonca& do_konca) {
  try {
    const NaglowekWav naglowek = naglowek_wav(plik_roboczy);
    if (naglowek.kompletny() && naglowek.ramek() > 0 &&
        (starczy(naglowek, trwanie, opcje.najmniej) || do_konca.zna(plik_roboczy)) &&
        opcje.czestotliwosc.value_or(naglowek.czestotliwosc) == naglowek.czestotliwosc)
      return naglowek;
  } catch (const Blad&) {  // there is none, or a damaged one
  }
  return std::nullopt;
}

}  // namespace

ZapisanyDzwiek zapisz_dzwiek_jako_wav(const fs::path& zrodlo, const fs::path& cel,
                                      const OpcjeWavu& opcje) {
  DekoderDzwieku dekoder(zrodlo, {.strumien = opcje.strumien,
                                  .czestotliwosc = opcje.czestotliwosc,
                                  .kanalow = opcje.kanalow,
                                  .koniec = opcje.najdluzej,
                                  .bez_przerw = opcje.bez_przerw,
                                  .przerwanie = opcje.przerwanie});
  ZapisanyDzwiek zapisany{dekoder.czestotliwosc(), dekoder.kanalow(), 0};
  PisarzWav pisarz(cel, {zapisany.kanalow, zapisany.czestotliwosc}, dekoder.spodziewanych_ramek(),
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
    zapisany.ramek += blok.front().size();
  }
  pisarz.zakoncz();
  return zapisany;
}

WavRoboczy przygotuj_wav_roboczy(const fs::path& zrodlo, const fs::path& plik_roboczy,
                                 const OpcjeWavu& opcje, double trwanie) {
  static auto& blokady = *new Blokady;
  static auto& do_konca = *new DoKonca;
  const auto blokada = blokady.zajmij(plik_roboczy.native());
  if (const auto naglowek = gotowy(plik_roboczy, opcje, trwanie, do_konca))
    return {naglowek->czestotliwosc, false};
  const ZapisanyDzwiek zapisany = zapisz_dzwiek_jako_wav(zrodlo, plik_roboczy, opcje);
  do_konca.zapamietaj(plik_roboczy);
  return {zapisany.czestotliwosc, true};
}

}  // namespace muravel
