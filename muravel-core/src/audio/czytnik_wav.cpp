/*
 * Reads WAV files, plain RIFF as well as the 64-bit RF64 and BW64, into channels of floats.
 * Opening one walks its chunks up to the samples and keeps a header with a known sample format and
 * a length in whole frames. Later reads use that header to turn frame numbers into byte positions,
 * fetch piece after piece into one buffer and pick the channels apart. A malformed or unsupported
 * header throws Blad.
 */
#include "audio/wav.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <optional>
#include <string_view>

#include <fmt/format.h>

#include "wspolne/bledy.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

constexpr std::uint32_t w_ds64 = 0xFFFFFFFF;  // a size that stands in the chunk "ds64" instead
constexpr std::uint16_t tag_calkowite = 1, tag_zmienne = 3, tag_rozszerzony = 0xFFFE;

template <class T>
T odczytana(const std::byte* skad) {  // little-endian, as this machine
  T wynik;
  std::memcpy(&wynik, skad, sizeof wynik);
  return wynik;
}

// One channel's samples, which lie a frame apart.
template <class T, class F>
void wczytaj(const std::byte* skad, std::size_t blok, std::span<float> dokad, F na_probke) {
  for (float& probka : dokad) {
    probka = na_probke(odczytana<T>(skad));
    skad += blok;
  }
}

void wczytaj(const NaglowekWav& naglowek, const std::byte* skad, std::span<float> dokad) {
  const std::size_t blok = naglowek.blok;
  const auto bez_zmian = [](auto x) { return static_cast<float>(x); };
  if (naglowek.zmiennoprzecinkowe) {
    if (naglowek.bity == 64) return wczytaj<double>(skad, blok, dokad, bez_zmian);
    return wczytaj<float>(skad, blok, dokad, bez_zmian);
  }
  switch (naglowek.bity) {
    case 8:
      // Eight-bit samples are unsigned with silence at 128: 0 becomes -1, 128 becomes 0 and 255
      // becomes 127/128.
      return wczytaj<std::uint8_t>(skad, blok, dokad, [](int x) { return (x - 128) * 0x1p-7F; });
    case 16:
      return wczytaj<std::int16_t>(skad, blok, dokad, [](int x) { return x * 0x1p-15F; });
    case 24:
      return wczytaj<std::array<std::uint8_t, 3>>(skad, blok, dokad, [](auto x) {
        // The bytes go to the top of 32 bits, so the cast to a signed type gets the sign right: FF
        // FF FF becomes 0xFFFFFF00, which is -256, and scaled by 2^-31 that is -2^-23.
        const std::uint32_t w_gornych_bitach = x[0] << 8 | x[1] << 16 | std::uint32_t{x[2]} << 24;
        return static_cast<float>(static_cast<std::int32_t>(w_gornych_bitach)) * 0x1p-31F;
      });
    // Only 32 bits arrive here, as Fmt::przepisz lets no other integer width through.
    default:
      return wczytaj<std::int32_t>(skad, blok, dokad,
                                   [](auto x) { return static_cast<float>(x) * 0x1p-31F; });
  }
}

// The chunk "fmt ".
struct Fmt {
  std::uint16_t tag, kanalow, blok, bity;
  std::uint32_t czestotliwosc;

  explicit Fmt(std::span<const std::byte> tresc)
      : tag(odczytana<std::uint16_t>(&tresc[0])),
        kanalow(odczytana<std::uint16_t>(&tresc[2])),
        blok(odczytana<std::uint16_t>(&tresc[12])),
        bity(odczytana<std::uint16_t>(&tresc[14])),
        czestotliwosc(odczytana<std::uint32_t>(&tresc[4])) {
    // The extended format has the real tag in the first two bytes of its subformat, at byte 24. A
    // chunk too short for that keeps 0xFFFE, which `przepisz` refuses.
    if (tag == tag_rozszerzony && tresc.size() >= 26) tag = odczytana<std::uint16_t>(&tresc[24]);
  }

  void przepisz(NaglowekWav& naglowek) const {
    if (kanalow == 0 || blok == 0 || blok % kanalow != 0)
      throw Blad(bledy::zly_wav, {"uszkodzony fmt"});
    // The width comes from the frame and not from `bity`, which may count just the bits in use: 24
    // bits stored in 4 bytes, with 2 channels and a frame of 8, are read as 32. WAV puts the used
    // bits on top, so the scale still holds.
    const int bity_zapisu = blok / kanalow * 8;
    const bool znany = (tag == tag_calkowite && bity_zapisu <= 32) ||
                       (tag == tag_zmienne && (bity_zapisu == 32 || bity_zapisu == 64));
    if (!znany)
      throw Blad(bledy::zly_wav, {fmt::format("nieobsługiwany format {}/{} bit", tag, bity)});
    naglowek.kanalow = kanalow;
    naglowek.blok = blok;
    naglowek.bity = static_cast<std::uint16_t>(bity_zapisu);
    naglowek.czestotliwosc = czestotliwosc;
    naglowek.zmiennoprzecinkowe = tag == tag_zmienne;
  }
};

// Walks the chunks up to the samples.
NaglowekWav czytaj_naglowek(const Plik& plik) {
  // Each read overwrites this buffer, so `rozmiar` is copied out before a chunk's content is read:
  // the step to the next chunk needs it.
  std::array<std::byte, 64> bufor;
  const auto czytaj = [&](std::uint64_t od, std::size_t ile) {
    return plik.czytaj(std::span(bufor).first(ile), od) == ile;
  };
  const auto znaki = [&](std::size_t od) {
    return std::string_view(reinterpret_cast<const char*>(&bufor[od]), 4);
  };

  NaglowekWav naglowek;
  naglowek.rozmiar_pliku = plik.rozmiar();
  if (!czytaj(0, 12)) throw Blad(bledy::zly_wav, {"za krótki na WAV"});
  naglowek.rf64 = znaki(0) == "RF64" || znaki(0) == "BW64";
  if ((!naglowek.rf64 && znaki(0) != "RIFF") || znaki(8) != "WAVE")
    throw Blad(bledy::zly_wav, {"to nie jest WAV"});

  std::optional<std::uint64_t> z_ds64;
  std::optional<Fmt> format;
  for (std::uint64_t od = 12; od < naglowek.rozmiar_pliku && czytaj(od, 8);) {
    const std::string id(znaki(0));
    const auto rozmiar = odczytana<std::uint32_t>(&bufor[4]);
    od += 8;
    if (id == "ds64") {
      if (!czytaj(od, 16)) throw Blad(bledy::zly_wav, {"uszkodzony ds64"});
      z_ds64 = odczytana<std::uint64_t>(&bufor[8]);
    } else if (id == "fmt ") {
      const std::size_t ile = std::min<std::size_t>(rozmiar, bufor.size());
      if (ile < 16 || !czytaj(od, ile)) throw Blad(bledy::zly_wav, {"uszkodzony fmt"});
      format.emplace(std::span(bufor).first(ile));
    } else if (id == "data") {
      if (!format) throw Blad(bledy::zly_wav, {"dane przed fmt"});
      format->przepisz(naglowek);
      const bool duzy = naglowek.rf64 && rozmiar == w_ds64;
      if (duzy && !z_ds64) throw Blad(bledy::zly_wav, {"RF64 bez ds64"});
      naglowek.poczatek_danych = od;
      naglowek.zadeklarowane = duzy ? *z_ds64 : rozmiar;
      // The samples end at the file's end or at the declared size, whichever comes first, and then
      // at a whole frame: 1000 bytes declared, 903 present and a frame of 4 give 900.
      naglowek.dlugosc_danych = naglowek.rozmiar_pliku - od;
      // A recorder that lost power leaves a size of 0: everything that follows is sound.
      if (naglowek.zadeklarowane > 0)
        naglowek.dlugosc_danych = std::min(naglowek.dlugosc_danych, naglowek.zadeklarowane);
      naglowek.dlugosc_danych -= naglowek.dlugosc_danych % naglowek.blok;
      return naglowek;
    }
    // Chunks start at even offsets, so an odd size has a pad byte behind it: 5 moves on by 6. The
    // sum is taken in 64 bits, where a size near 4 GiB doesn't wrap.
    od += std::uint64_t{rozmiar} + rozmiar % 2;
  }
  throw Blad(bledy::zly_wav, {"brak danych w WAV"});
}

}  // namespace

// False for a file cut short, for a declared size of 0 with samples behind it, and when other
// bytes follow the samples.
bool NaglowekWav::kompletny() const {
  return dlugosc_danych == zadeklarowane && poczatek_danych + dlugosc_danych == rozmiar_pliku;
}

NaglowekWav naglowek_wav(const fs::path& sciezka) { return CzytnikWav(sciezka).naglowek(); }

bool jest_wav(const fs::path& sciezka) try {
  naglowek_wav(sciezka);
  return true;
} catch (const Blad&) {
  return false;
}

// The initializers build on one another, so the class has to declare `plik_`, `naglowek_` and
// `bufor_` in this order. The buffer holds at least one frame, without which the loop in `czytaj`
// would never move on.
CzytnikWav::CzytnikWav(const fs::path& sciezka)
    : sciezka_(sciezka),
      plik_(o_pliku(sciezka, [&] { return Plik::do_odczytu(sciezka); })),
      naglowek_(o_pliku(sciezka, [&] { return czytaj_naglowek(plik_); })),
      bufor_(std::max<std::size_t>(naglowek_.blok, 128 << 10)) {}

Kanaly CzytnikWav::czytaj(std::int64_t od, std::int64_t ile) {
  const Odcinek odcinek = istniejacy(od, ile);
  const std::size_t blok = naglowek_.blok, razem = static_cast<std::size_t>(odcinek.ile);
  const std::uint64_t skad =
      naglowek_.poczatek_danych + static_cast<std::uint64_t>(odcinek.od) * blok;
  Kanaly kanaly(kanalow(), std::vector<float>(razem));
  for (std::size_t gotowe = 0; gotowe < razem;) {
    const std::size_t ramek = std::min(razem - gotowe, bufor_.size() / blok);
    const std::span bajty = std::span(bufor_).first(ramek * blok);
    const std::size_t wczytane =
        o_pliku(sciezka_, [&] { return plik_.czytaj(bajty, skad + gotowe * blok); });
    // A short read throws, since the rest of the channels would otherwise pass for silence.
    if (wczytane != bajty.size()) throw Blad(bledy::urwany_odczyt, {tekst_sciezki(sciezka_)});
    // Channel k begins k samples into the frame: at 24 bits, channel 1 starts at byte 3.
    for (std::size_t k = 0; k < kanaly.size(); ++k)
      wczytaj(naglowek_, &bajty[k * naglowek_.bity / 8],
              std::span(kanaly[k]).subspan(gotowe, ramek));
    gotowe += ramek;
  }
  return kanaly;
}

}  // namespace muravel
