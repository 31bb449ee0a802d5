/*
 * Writes sound into a WAV file as interleaved samples, through one buffer of 1 MiB. The
 * constructor checks the format and leaves room for a header chosen by the expected length;
 * `dopisz` may follow any number of times, and `zakoncz` comes once at the end. Only there is the
 * final number of bytes settled, so the header is written last, before `podmien`. Refusals of the
 * system surface as BladZapisuWav.
 */
#include <algorithm>
#include <cstring>
#include <limits>
#include <string_view>

#include <fmt/format.h>

#include "audio/wav.h"
#include "media/blad_mediow.h"
#include "wspolne/bledy.h"
#include "wspolne/liczby.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

constexpr std::uint32_t w_ds64 = 0xFFFFFFFF;  // a size that stands in the chunk "ds64" instead
// 44 is 12 for RIFF and WAVE, 8 + 16 for "fmt " and 8 for the head of "data"; RF64 adds 8 + 28 for
// "ds64".
constexpr std::size_t naglowek_riff = 44, naglowek_rf64 = 80;
constexpr std::uint64_t najwiecej_w_riff = w_ds64 - naglowek_riff;  // bytes of samples
constexpr std::size_t rozmiar_bufora = 1 << 20;

std::size_t bajtow_probki(FormatProbek probki) {
  switch (probki) {
    case FormatProbek::calkowite16:
      return 2;
    case FormatProbek::calkowite24:
      return 3;
    default:
      return 4;
  }
}

// Every `krok` bytes a sample, as `na_bajty` turns it into the first of its result's bytes.
template <std::size_t bajtow, class F>
void wpisz(std::span<const float> probki, std::byte* dokad, std::size_t krok, F na_bajty) {
  for (const float x : probki) {
    const auto zapis = na_bajty(x);
    // The low bytes come first in memory, and the clipped value fits in them: at 24 bits, -1 is FF
    // FF FF FF and three of these are written.
    std::memcpy(dokad, &zapis, bajtow);
    dokad += krok;
  }
}

void wpisz(FormatProbek format, std::span<const float> probki, std::byte* dokad, std::size_t krok) {
  switch (format) {
    case FormatProbek::calkowite16:
      return wpisz<2>(probki, dokad, krok, calkowita_probka<16>);
    case FormatProbek::calkowite24:
      return wpisz<3>(probki, dokad, krok, calkowita_probka<24>);
    default:
      return wpisz<4>(probki, dokad, krok, [](float x) { return x; });
  }
}

std::size_t dlugosc_naglowka(std::uint64_t dane) {
  return dane > najwiecej_w_riff ? naglowek_rf64 : naglowek_riff;
}

std::string naglowek(const FormatWav& format, std::uint64_t dane, bool rf64) {
  std::string bajty;
  const auto dodaj = [&](auto liczba) {  // little-endian, as this machine
    bajty.append(reinterpret_cast<const char*>(&liczba), sizeof liczba);
  };
  const auto rozmiar = [&](std::uint64_t ile) {
    dodaj(rf64 ? w_ds64 : static_cast<std::uint32_t>(ile));
  };
  const auto blok = static_cast<std::uint16_t>(format.blok());
  const std::uint16_t tag = format.probki == FormatProbek::zmiennoprzecinkowe32 ? 3 : 1;

  bajty += rf64 ? "RF64" : "RIFF";
  // The size leaves out the first 8 bytes of the file: 1000 bytes of samples give 1036.
  rozmiar(dane + naglowek_riff - 8);
  bajty += "WAVE";
  if (rf64) {
    bajty += "ds64";
    dodaj(std::uint32_t{28});
    dodaj(dane + naglowek_rf64 - 8);
    dodaj(dane);
    dodaj(dane / blok);
    dodaj(std::uint32_t{0});
  }
  bajty += "fmt ";
  dodaj(std::uint32_t{16});
  dodaj(tag);
  dodaj(static_cast<std::uint16_t>(format.kanalow));
  dodaj(format.czestotliwosc);
  dodaj(format.czestotliwosc * blok);
  dodaj(blok);
  dodaj(static_cast<std::uint16_t>(bajtow_probki(format.probki) * 8));
  bajty += "data";
  rozmiar(dane);
  return bajty;
}

// What the system refuses is a failed write of this sound.
template <class F>
auto zapisujac(F&& f) {
  try {
    return f();
  } catch (const BladSystemu& blad) {
    throw BladZapisuWav(blad);
  }
}

// Bytes of that many frames, once the format is known to fit a WAV file.
std::uint64_t bajtow_danych(const FormatWav& format, std::uint64_t ramek) {
  std::uint64_t bajtow = 0;
  // Bytes per frame and bytes per second have header fields of 16 and 32 bits, where a larger
  // value would be cut off without notice.
  if (format.blok() > std::numeric_limits<std::uint16_t>::max())
    throw BladZapisuWav(Blad("za dużo kanałów"));
  if (format.blok() * format.czestotliwosc > std::numeric_limits<std::uint32_t>::max())
    throw BladZapisuWav(Blad("za duże tempo próbkowania"));
  if (__builtin_mul_overflow(ramek, format.blok(), &bajtow))
    throw BladZapisuWav(Blad("rozmiar pliku poza zakresem"));
  return bajtow;
}

}  // namespace

// Bases are built before members, so Blad still gets the whole `powod` before it is moved away.
BladZapisuWav::BladZapisuWav(Blad powod)
    : Blad(bledy::zapis_dzwieku, {}, powod), powod_(std::move(powod)) {}

std::size_t FormatWav::blok() const { return kanalow * bajtow_probki(probki); }

// Initializers use earlier members, so the class has to declare them in this order. Up to
// 4294967251 bytes of samples reserve 44 bytes for the header, more reserve 80, and the first
// samples go right behind.
PisarzWav::PisarzWav(fs::path cel, const FormatWav& format, std::uint64_t ramek, Dlugosc dlugosc)
    : format_(format),
      dlugosc_(dlugosc),
      zadeklarowane_(bajtow_danych(format, ramek)),
      poczatek_danych_(dlugosc_naglowka(zadeklarowane_)),
      tresc_(std::move(cel)),
      plik_(zapisujac([&] { return Plik::nowy(tresc_.sciezka()); })),
      bufor_(rozmiar_bufora),
      w_buforze_(poczatek_danych_) {}  // the header comes last, over these zeros

void PisarzWav::dopisz(WidokKanalow kanaly) {
  const std::size_t ramek = kanaly.empty() ? 0 : kanaly.front().size(), blok = format_.blok();
  // The subtraction can't wrap: with an exact length, this check keeps `dopisane_` from ever
  // passing `zadeklarowane_`.
  if (dlugosc_ == Dlugosc::dokladna && ramek * blok > zadeklarowane_ - dopisane_)
    throw BladZapisuWav(Blad("więcej próbek niż w nagłówku"));
  dopisane_ += ramek * blok;
  for (std::size_t od = 0; od < ramek;) {
    // May be 0 when the buffer is nearly full; it is then emptied and the next round goes on. An
    // empty buffer takes at least one frame, which has at most 65535 bytes. With 4 bytes a frame
    // and a header of 44, the first round takes up to (1048576 - 44) / 4 = 262133 frames.
    const std::size_t ile = std::min(ramek - od, (bufor_.size() - w_buforze_) / blok);
    std::byte* dokad = bufor_.data() + w_buforze_;
    for (const auto& kanal : kanaly) {
      wpisz(format_.probki, kanal.subspan(od, ile), dokad, blok);
      dokad += bajtow_probki(format_.probki);
    }
    od += ile;
    w_buforze_ += ile * blok;
    if (od < ramek) oproznij_bufor();
  }
}

void PisarzWav::dopisz(const Kanaly& kanaly) { dopisz(widok(kanaly)); }

void PisarzWav::dopisz(ZrodloDzwieku& dzwiek, const Przerwanie& przerwanie) {
  for (std::int64_t od = 0; od < dzwiek.ramek(); od += ramek_na_raz) {
    przerwanie.sprawdz();
    dopisz(dzwiek.czytaj(od, ramek_na_raz));
  }
}

void PisarzWav::oproznij_bufor() {
  zapisujac([&] { plik_.dopisz(std::span(bufor_).first(w_buforze_)); });
  w_buforze_ = 0;
}

void PisarzWav::zakoncz() {
  if (dlugosc_ == Dlugosc::dokladna && dopisane_ != zadeklarowane_)
    throw BladZapisuWav(Blad(fmt::format("zapisano {} z {} bajtów", dopisane_, zadeklarowane_)));
  // Needed even without samples: the first emptying also lays down the room for the header, which
  // is overwritten below.
  oproznij_bufor();
  zapisujac([&] {
    const std::size_t potrzeba = dlugosc_naglowka(dopisane_);
    if (potrzeba > poczatek_danych_) plik_.rozsun(poczatek_danych_, potrzeba - poczatek_danych_);
    // Room once left has to be filled: a sound expected beyond the RIFF limit that turns out
    // shorter still becomes RF64 with 80 bytes. In the opposite case the line above asks for 80 -
    // 44 = 36 more.
    const bool rf64 = std::max(potrzeba, poczatek_danych_) == naglowek_rf64;
    const std::string poczatek = naglowek(format_, dopisane_, rf64);
    plik_.zapisz(std::as_bytes(std::span(poczatek)), 0);
    plik_.zamknij();
    tresc_.podmien();
  });
}

void zapisz_wav(ZrodloDzwieku& dzwiek, FormatProbek probki, const fs::path& cel,
                const Przerwanie& przerwanie) {
  // Without channels no writer is created, so the target stays as it was.
  if (dzwiek.kanalow() == 0) return;
  PisarzWav pisarz(cel, {dzwiek.kanalow(), dzwiek.czestotliwosc(), probki},
                   static_cast<std::uint64_t>(dzwiek.ramek()));
  pisarz.dopisz(dzwiek, przerwanie);
  pisarz.zakoncz();
}

void zapisz_wav(const Dzwiek& dzwiek, FormatProbek probki, const fs::path& cel) {
  if (dzwiek.kanaly.empty()) return;
  PisarzWav pisarz(cel, {dzwiek.kanaly.size(), dzwiek.czestotliwosc, probki}, dzwiek.ramek());
  pisarz.dopisz(dzwiek.kanaly);
  pisarz.zakoncz();
}

}  // namespace muravel
