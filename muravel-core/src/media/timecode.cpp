/*
 * Turns clock texts into continuous frame counts and back, and finds such texts in the metadata of
 * a film. timecode_z_tekstu and tekst_timecode go opposite ways around Timecode::klatka and share
 * pomijane for the gap of drop frame. timecode_z_metadanych first gathers Metadane from the boxes
 * of the file, then searches the XMP packet before the "TIM " atom. The text it gives has only the
 * right shape; timecode_z_tekstu decides whether it is a time at a given rate.
 */
#include "media/timecode.h"

#include <algorithm>
#include <array>
#include <limits>

#include <fmt/format.h>

#include "media/pudelka.h"
#include "wspolne/blad.h"
#include "wspolne/liczby.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

constexpr std::string_view rozdzielacze = ":;.,";

// Frame numbers that drop frame leaves out at the start of a minute, but for every tenth.
std::int64_t pomijane(std::int64_t klatek_na_sekunde) { return klatek_na_sekunde / 30 * 2; }

// Each number but the last must end at a separator and the last must have none after it, so
// "1:2:3" and "1:2:3:4:5" both give nothing.
std::optional<std::array<std::int64_t, 4>> cztery_liczby(std::string_view tekst) {
  std::array<std::int64_t, 4> liczby;
  for (std::size_t i = 0; i < liczby.size(); ++i) {
    const std::size_t koniec = tekst.find_first_of(rozdzielacze);
    const auto liczba = liczba_z_tekstu<std::int64_t>(tekst.substr(0, koniec));
    const bool ostatnia = i + 1 == liczby.size();
    if (!liczba || *liczba < 0 || ostatnia != (koniec == tekst.npos)) return std::nullopt;
    liczby[i] = *liczba;
    if (!ostatnia) tekst.remove_prefix(koniec + 1);
  }
  return liczby;
}

// The first "01:02:03:04" or "01:02:03;04" of a text.
std::optional<std::string> pierwszy_timecode(std::string_view tekst) {
  constexpr std::string_view wzor = "00:00:00:00";
  const auto pasuje = [](char znak, char we_wzorze) {
    return we_wzorze == '0' ? znak >= '0' && znak <= '9' : znak == we_wzorze;
  };
  for (; tekst.size() >= wzor.size(); tekst.remove_prefix(1)) {
    std::string kandydat(tekst.substr(0, wzor.size()));
    // Only the copy is changed: the text returned keeps its ';', by which timecode_z_tekstu knows
    // drop frame.
    if (kandydat[8] == ';') kandydat[8] = ':';
    if (std::ranges::equal(kandydat, wzor, pasuje))
      return std::string(tekst.substr(0, wzor.size()));
  }
  return std::nullopt;
}

std::optional<std::string> timecode_z_xmp(std::string_view xmp) {
  for (const std::string_view klucz : {"xmpDM:startTimeCode", "xmpDM:altTimecode"}) {
    const std::size_t miejsce = xmp.find(klucz);
    if (miejsce == xmp.npos) continue;
    // A bounded stretch after the key, so that a timeValue far off isn't taken for this one.
    const std::string_view okolica = xmp.substr(miejsce, 800);
    const std::size_t wartosc = okolica.find("timeValue");
    if (wartosc == okolica.npos) continue;
    if (auto timecode = pierwszy_timecode(okolica.substr(wartosc))) return timecode;
  }
  return std::nullopt;
}

// What editing programs wrote beside the tracks: an XMP packet, and the older "TIM " atom.
struct Metadane {
  std::optional<std::string> xmp, tim;
};

void zbierz_metadane(const Plik& plik, ListaPudelek lista, int glebokosc, Metadane& metadane) {
  constexpr std::size_t najwiecej = 4 << 20;
  constexpr std::string_view id_xmp =
      "\xBE\x7A\xCF\xCB\x97\xA9\x42\xE8\x9C\x71\x99\x94\x91\xE3\xAF\xAC";
  while (const auto pudelko = lista.dalej()) {
    const std::string& typ = pudelko->typ;
    // Boxes are opened down to depth 2, which also bounds the recursion.
    if ((typ == "moov" || typ == "udta") && glebokosc <= 2) {
      zbierz_metadane(plik, {plik, *pudelko}, glebokosc + 1, metadane);
    } else if (typ == "XMP_" && !metadane.xmp) {
      metadane.xmp = tresc_pudelka(plik, *pudelko, najwiecej);
    } else if (typ == "uuid" && !metadane.xmp) {
      if (tresc_pudelka(plik, *pudelko, id_xmp.size()) == id_xmp)
        metadane.xmp = tresc_pudelka(plik, *pudelko, najwiecej);
    } else if ((typ == "TIM " || typ == std::string_view("TIM\0", 4)) && !metadane.tim) {
      metadane.tim = tresc_pudelka(plik, *pudelko, najwiecej);
    }
  }
}

}  // namespace

std::optional<Timecode> timecode_z_tekstu(std::string_view tekst, std::int64_t klatek_na_sekunde,
                                          bool ntsc) {
  tekst = przyciety(tekst);
  const auto liczby = cztery_liczby(tekst);
  if (!liczby || klatek_na_sekunde <= 0) return std::nullopt;
  const auto [godziny, minuty, sekundy, klatki] = *liczby;
  if (minuty > 59 || sekundy > 59 || klatki >= klatek_na_sekunde) return std::nullopt;
  const bool drop = ntsc && klatek_na_sekunde % 30 == 0 && tekst.find_first_of(";.,") != tekst.npos;

  // Hours have no upper limit, so the count is made in 128 bits and compared with the 64-bit range
  // afterwards.
  const __int128 wszystkie_minuty = static_cast<__int128>(godziny) * 60 + minuty;
  __int128 klatka = klatki + klatek_na_sekunde * (wszystkie_minuty * 60 + sekundy);
  // At 30 frames "00:01:00;02" counts 1802 by its numbers; one minute has dropped 2, so it is
  // frame 1800, right after 00:00:59;29.
  if (drop) klatka -= pomijane(klatek_na_sekunde) * (wszystkie_minuty - wszystkie_minuty / 10);
  if (klatka > std::numeric_limits<std::int64_t>::max()) return std::nullopt;
  return Timecode{static_cast<std::int64_t>(klatka), klatek_na_sekunde, drop, ntsc};
}

// Needs a rate above 0, as timecode_z_tekstu ensures. A count below 0 is shown as zero, and hours
// go on past 23.
std::string tekst_timecode(const Timecode& timecode) {
  const auto klatek_na_sekunde = static_cast<std::uint64_t>(timecode.klatek_na_sekunde);
  auto klatka = static_cast<std::uint64_t>(std::max<std::int64_t>(timecode.klatka, 0));
  if (timecode.drop) {
    const auto d =
        static_cast<std::uint64_t>(std::max<std::int64_t>(pomijane(timecode.klatek_na_sekunde), 2));
    const std::uint64_t na_dziesiec_minut = klatek_na_sekunde * 600 - 9 * d;
    const std::uint64_t reszta = klatka % na_dziesiec_minut;
    klatka += 9 * d * (klatka / na_dziesiec_minut);
    // The first of ten minutes is full, the others lack d numbers. Frame 1800 at 30: (1800 - 2) /
    // 1798 = 1, so 2 are added and 1802 reads 00:01:00;02; frame 1799 gets nothing. The condition
    // keeps the unsigned difference from wrapping.
    if (reszta > d) klatka += d * ((reszta - d) / (klatek_na_sekunde * 60 - d));
  }
  const std::uint64_t sekundy = klatka / klatek_na_sekunde;
  return fmt::format("{:02}:{:02}:{:02}{}{:02}", sekundy / 3600, sekundy / 60 % 60, sekundy % 60,
                     timecode.drop ? ';' : ':', klatka % klatek_na_sekunde);
}

// A BladSystemu anywhere on the way gives nothing, even if some metadata was already read.
std::optional<std::string> timecode_z_metadanych(const std::filesystem::path& sciezka) try {
  const Plik plik = Plik::do_odczytu(sciezka);
  Metadane metadane;
  zbierz_metadane(plik, {plik, 0, plik.rozmiar()}, 0, metadane);
  if (auto timecode = timecode_z_xmp(metadane.xmp.value_or(""))) return timecode;
  return pierwszy_timecode(metadane.tim.value_or(""));
} catch (const BladSystemu&) {
  return std::nullopt;
}

}  // namespace muravel
