/*
 * Chooses between processor and graphics card and keeps the choice for the process. Cards are
 * filtered by Direct3D level and memory, and the largest of the rest wins. wykonanie_z_ustawienia
 * only interprets a setting; the result takes effect when it is passed to ustaw_wybor_wykonania
 * and ustaw_karte_dml. Both values are atomics that start from the environment and from no card.
 */
#include "model/wykonanie.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <atomic>
#include <iterator>

#include "support/srodowisko.h"
#include "wspolne/liczby.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

// Direct3D's own feature level numbers, which grow with the level and so can be compared with >=.
constexpr std::uint32_t d3d_12_0 = 0xc000, d3d_12_2 = 0xc200;
constexpr std::uint64_t gib_4 = std::uint64_t{4} << 30;

struct Wymagania {
  std::uint32_t poziom;
  std::uint64_t pamiec;
};

std::vector<KartaGraficzna> spelniajace(std::span<const KartaGraficzna> karty, Wymagania w) {
  std::vector<KartaGraficzna> wynik;
  std::ranges::copy_if(karty, std::back_inserter(wynik), [&](const KartaGraficzna& karta) {
    return karta.poziom >= w.poziom && karta.pamiec >= w.pamiec;
  });
  return wynik;
}

// Of equals the last one.
std::optional<KartaGraficzna> o_najwiekszej_pamieci(std::vector<KartaGraficzna> karty) {
  if (karty.empty()) return std::nullopt;
  std::ranges::stable_sort(karty, {}, &KartaGraficzna::pamiec);
  return karty.back();
}

WyborWykonania wybor_ze_srodowiska() {
  // A missing or unrecognised mode means the processor.
  const std::string tryb = srodowisko().ort.tekst().value_or("");
  return {tryb_ort_z_tekstu(tryb).value_or(Urzadzenie::procesor), srodowisko().ort_auto.wlaczona()};
}

// Device and flag are swapped as one value, so no reader sees the device of one choice with the
// flag of another.
std::atomic<WyborWykonania>& obecny_wybor() {
  static std::atomic<WyborWykonania> wybor = wybor_ze_srodowiska();
  return wybor;
}

std::atomic<std::optional<std::uint32_t>> obecna_karta;

}  // namespace

std::optional<KartaGraficzna> karta_najlepsza(std::span<const KartaGraficzna> karty) {
  return o_najwiekszej_pamieci(karty_d3d12(karty));
}
std::optional<KartaGraficzna> karta_mocna(std::span<const KartaGraficzna> karty) {
  return o_najwiekszej_pamieci(spelniajace(karty, {d3d_12_2, gib_4}));
}
std::vector<KartaGraficzna> karty_mocne(std::span<const KartaGraficzna> karty) {
  return spelniajace(karty, {d3d_12_0, gib_4});
}
std::vector<KartaGraficzna> karty_d3d12(std::span<const KartaGraficzna> karty) {
  return spelniajace(karty, {d3d_12_0, 0});
}

std::string poziom_d3d12_tekst(const KartaGraficzna& karta) {
  if (karta.poziom == 0) return "bez D3D12";
  // 0xc100 gives 0xc100 >> 12 = 12 and 0xc1 & 0xF = 1, hence "12_1".
  return fmt::format("{}_{}", karta.poziom >> 12, (karta.poziom >> 8) & 0xF);
}

std::string opis_karty(const KartaGraficzna& karta) {
  const double gib = polowa_od_zera(static_cast<double>(karta.pamiec) / (1 << 30));
  return fmt::format("{}, {} GB, DirectX {}", karta.opis, gib, poziom_d3d12_tekst(karta));
}

std::string zlacz_odciski_kart(std::span<const KartaGraficzna> karty) {
  std::vector<std::string> odciski;
  // Memory counts in whole MiB: 8 GiB gives 8192. The order of the cards matters too.
  for (const KartaGraficzna& k : karty)
    odciski.push_back(fmt::format("{}:{}:{}:{:x}", k.indeks, k.opis, k.pamiec >> 20, k.poziom));
  return fmt::format("{}", fmt::join(odciski, "|"));
}

std::optional<Urzadzenie> tryb_ort_z_tekstu(std::string_view tekst) {
  const std::string tryb = male_ascii(przyciety(tekst));
  if (tryb == "directml" || tryb == "dml" || tryb == "gpu") return Urzadzenie::karta;
  if (tryb == "cpu") return Urzadzenie::procesor;
  return std::nullopt;
}

UstawienieWykonania wykonanie_z_ustawienia(std::string_view ustawienie,
                                           std::span<const KartaGraficzna> karty) {
  const std::string tekst = male_ascii(przyciety(ustawienie));
  std::string_view wybor = tekst;
  const bool automatyczny = wybor.starts_with("auto");
  // Skips "auto" and the colons after it: "auto:dml" leaves "dml". A bare "auto" finds nothing,
  // and min turns npos into the length, leaving an empty text for the last rules.
  if (automatyczny) wybor.remove_prefix(std::min(wybor.find_first_not_of(':', 4), wybor.size()));

  const auto na = [&](Urzadzenie urzadzenie, std::optional<std::uint32_t> karta = {}) {
    return UstawienieWykonania{{urzadzenie, automatyczny}, karta};
  };
  const auto indeks = [](const std::optional<KartaGraficzna>& karta) {
    return karta ? std::optional(karta->indeks) : std::nullopt;
  };
  // Must precede tryb_ort_z_tekstu, which doesn't know "dml:1". The index isn't looked up among
  // karty.
  if (wybor.starts_with("dml:"))
    return na(Urzadzenie::karta, liczba_z_tekstu<std::uint32_t>(wybor.substr(4)));
  // A request for the card stands even when none qualifies; the index is then empty.
  if (const auto urzadzenie = tryb_ort_z_tekstu(wybor))
    return *urzadzenie == Urzadzenie::karta ? na(*urzadzenie, indeks(karta_najlepsza(karty)))
                                            : na(*urzadzenie);
  // Empty or unknown text ends here: a strong card, else the processor.
  if (const auto karta = karta_mocna(karty)) return na(Urzadzenie::karta, karta->indeks);
  return na(Urzadzenie::procesor);
}

WyborWykonania wybor_wykonania() { return obecny_wybor(); }
void ustaw_wybor_wykonania(WyborWykonania wybor) { obecny_wybor() = wybor; }

std::optional<std::uint32_t> ustaw_karte_dml(std::optional<std::uint32_t> indeks) {
  // Reads and replaces in one step, so the caller can put the old value back.
  return obecna_karta.exchange(indeks);
}
std::optional<std::uint32_t> karta_dml() { return obecna_karta; }

}  // namespace muravel
