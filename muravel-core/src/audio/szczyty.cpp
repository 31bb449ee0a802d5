/*
 * Reduces sound to pairs of 8-bit extremes, one pair for each group of samples, and caches them
 * beside the WAV file. szczyty_pliku tries the cache first; if it is absent or doesn't match,
 * policz_szczyty reads the file in blocks, szczyty_bloku reduces each, and zapamietaj stores the
 * result. The header built by naglowek_szczytow ties a cache to the size and time of its WAV and
 * to the density asked for.
 */
#include "audio/szczyty.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <limits>
#include <optional>
#include <string_view>

#include "audio/wav.h"
#include "support/wektor.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

std::size_t probek_na_szczyt(std::uint32_t czestotliwosc, std::uint64_t na_sekunde) {
  // Rounds down, so 44100 Hz at 200 a second gives groups of 220. Neither 0 peaks a second nor
  // more peaks than samples can lead to a division by zero or an empty group.
  return std::max<std::uint64_t>(1, czestotliwosc / std::max<std::uint64_t>(1, na_sekunde));
}

std::int8_t szczyt(float probka) {
  // The clamp comes before the cast, since a float outside the range of int8_t has no defined
  // result: 1.5 becomes 127, not 190. The cast cuts the fraction off, so 0.5 becomes 63.
  return static_cast<std::int8_t>(std::clamp(probka * 127, -127.0F, 127.0F));
}

template <class T>
struct Skrajne {
  // Starts inside out, so that the first number replaces both. Adding to T{} spreads the limit
  // over all lanes when T is a vector.
  T lo = T{} + std::numeric_limits<float>::max(), hi = T{} + std::numeric_limits<float>::lowest();

  void dolacz(T x) {  // a comparison with NaN is false: it is left out
    lo = x < lo ? x : lo;
    hi = x > hi ? x : hi;
  }
};

Skrajne<float> skrajne_probki(std::span<const float> probki) {
  constexpr std::size_t naraz = 8;
  // Each lane keeps its own extremes. Of 20 samples, 16 go through here in two steps and the other
  // 4 through the plain loop; lanes that saw nothing still hold their starting limits and lose to
  // any number.
  Skrajne<Wektor<float, naraz>> tory;
  for (; probki.size() >= naraz; probki = probki.subspan(naraz))
    tory.dolacz(wektor<naraz>(probki.data()).liczby);
  Skrajne<float> razem;
  for (const float x : probki) razem.dolacz(x);
  for (std::size_t i = 0; i < naraz; ++i) {
    razem.lo = std::min(razem.lo, tory.lo[i]);
    razem.hi = std::max(razem.hi, tory.hi[i]);
  }
  return razem;
}

// Numbers that follow each other in the cache file: what its peaks were made from and how.
using Naglowek = std::array<std::uint64_t, 7>;

Naglowek naglowek_szczytow(const StanPliku& wav, std::uint64_t na_sekunde,
                           std::uint64_t probek_na_szczyt, std::uint64_t czestotliwosc,
                           std::uint64_t ile) {
  Naglowek naglowek{0,
                    wav.rozmiar,
                    static_cast<std::uint64_t>(std::max<std::int64_t>(wav.zmieniony, 0)),
                    na_sekunde,
                    probek_na_szczyt,
                    czestotliwosc,
                    ile};
  // Fills five bytes of the first number; the other three stay zero, so whole headers can be
  // compared.
  std::memcpy(naglowek.data(), "MVSZ1", 5);
  return naglowek;
}

std::optional<SzczytyFali> z_pamieci(const fs::path& plik, const StanPliku& wav,
                                     std::uint64_t na_sekunde) {
  const std::string tresc = caly_plik(plik);
  Naglowek zapisany;
  if (tresc.size() < sizeof zapisany) return std::nullopt;
  std::memcpy(zapisany.data(), tresc.data(), sizeof zapisany);
  // Behind the 56 bytes of header lie all the lows, then all the highs: 200 bytes are 100 of each.
  const std::size_t bajtow = tresc.size() - sizeof zapisany, ile = bajtow / 2;
  const auto probek = zapisany[4], czestotliwosc = zapisany[5];
  // The group size and sample rate come from the cache itself, because the WAV isn't opened here;
  // the other fields decide the match.
  if (bajtow % 2 != 0 || zapisany != naglowek_szczytow(wav, na_sekunde, probek, czestotliwosc, ile))
    return std::nullopt;
  const auto lo = tresc.begin() + sizeof zapisany;
  return SzczytyFali{
      {lo, lo + ile}, {lo + ile, tresc.end()}, probek, static_cast<std::uint32_t>(czestotliwosc)};
}

void zapamietaj(const fs::path& plik, const StanPliku& wav, std::uint64_t na_sekunde,
                const SzczytyFali& szczyty) {
  const Naglowek naglowek = naglowek_szczytow(wav, na_sekunde, szczyty.probek_na_szczyt,
                                              szczyty.czestotliwosc, szczyty.lo.size());
  // The layout has to stay the one that z_pamieci reads, in the byte order of this machine.
  std::string tresc(reinterpret_cast<const char*>(naglowek.data()), sizeof naglowek);
  tresc.append(szczyty.lo.begin(), szczyty.lo.end());
  tresc.append(szczyty.hi.begin(), szczyty.hi.end());
  zapisz_calosc(plik, tresc);
}

}  // namespace

SzczytyFali szczyty_bloku(std::span<const float> mono, std::uint32_t czestotliwosc,
                          std::uint64_t na_sekunde, float skala) {
  const std::size_t grupa = probek_na_szczyt(czestotliwosc, na_sekunde);
  SzczytyFali szczyty{{}, {}, grupa, czestotliwosc};
  szczyty.lo.reserve(mono.size() / grupa);
  szczyty.hi.reserve(mono.size() / grupa);
  for (; mono.size() >= grupa; mono = mono.subspan(grupa)) {
    const Skrajne<float> skrajne = skrajne_probki(mono.first(grupa));
    szczyty.lo.push_back(szczyt(skrajne.lo * skala));
    szczyty.hi.push_back(szczyt(skrajne.hi * skala));
  }
  return szczyty;
}

SzczytyFali policz_szczyty(const fs::path& wav, std::uint64_t na_sekunde) {
  CzytnikWav czytnik(wav);
  SzczytyFali szczyty{
      {}, {}, probek_na_szczyt(czytnik.czestotliwosc(), na_sekunde), czytnik.czestotliwosc()};
  const auto grupa = static_cast<std::int64_t>(szczyty.probek_na_szczyt);
  // A whole number of groups, so that none is split between blocks and only the end of the file
  // can leave a partial one. Were 1000 frames read at once, groups of 300 would give blocks of
  // 900.
  const std::int64_t blok = grupa * std::max<std::int64_t>(1, ramek_na_raz / grupa);
  for (std::int64_t od = 0; od < czytnik.ramek(); od += blok)
    szczyty.dolacz(
        szczyty_bloku(do_mono(czytnik.czytaj(od, blok)), szczyty.czestotliwosc, na_sekunde));
  return szczyty;
}

SzczytyFali szczyty_pliku(const fs::path& wav, std::uint64_t na_sekunde) {
  // Taken before the samples are read: if the WAV changes meanwhile, the cache carries the old
  // state and won't match the new one.
  const StanPliku stan = o_pliku(wav, [&] { return stan_pliku(wav); });
  fs::path pamiec = wav;
  pamiec += ".szczyty";
  try {
    if (auto szczyty = z_pamieci(pamiec, stan, na_sekunde)) return *std::move(szczyty);
  } catch (const BladSystemu&) {  // no such file yet
  }
  SzczytyFali szczyty = policz_szczyty(wav, na_sekunde);
  try {
    zapamietaj(pamiec, stan, na_sekunde, szczyty);
  } catch (const BladSystemu&) {  // they are counted again next time
  }
  return szczyty;
}

}  // namespace muravel
