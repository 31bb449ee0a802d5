#include "obraz/tablica_kolorow.h"

#include <array>
#include <cstdint>
#include <optional>

#include "platforma/pliki.h"
#include "project/otwarte.h"
#include "wspolne/liczby.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

// Takes what stands before the separator off the front.
std::string_view utnij(std::string_view& tekst, std::string_view separatory) {
  const std::string_view kawalek = tekst.substr(0, tekst.find_first_of(separatory));
  tekst.remove_prefix(std::min(tekst.size(), kawalek.size() + 1));
  return kawalek;
}

// The first words of a line: no line of a table needs more.
std::array<std::string_view, 3> slowa(std::string_view wiersz) {
  std::array<std::string_view, 3> slowa;
  for (std::string_view& slowo : slowa) {
    slowo = utnij(wiersz, " \t\v\f\r");
    wiersz = przyciety(wiersz);
  }
  return slowa;
}

// How many colours stand in the file, and along each edge of the cube.
struct Zawartosc {
  std::uint64_t kolorow = 0;
  std::uint64_t bok = 0;
};

// Nothing for a file that holds no cube at all.
std::optional<Zawartosc> zawartosc(std::string_view tekst) {
  constexpr std::uint64_t najwiekszy_bok = 2'642'245;  // its cube still fits
  if (!jest_utf8(tekst)) return std::nullopt;
  Zawartosc wynik;
  while (!tekst.empty()) {
    const std::string_view wiersz = przyciety(utnij(tekst, "\n"));
    if (wiersz.empty() || wiersz.starts_with('#')) continue;
    const auto liczby = slowa(wiersz);
    const std::string klucz = male_ascii(liczby[0]);
    if (klucz == "lut_1d_size") return std::nullopt;
    if (klucz == "lut_3d_size") {
      wynik.bok = liczba_z_tekstu<std::uint64_t>(liczby[1]).value_or(0);
      if (wynik.bok > najwiekszy_bok) wynik.bok = 0;
    }
    wynik.kolorow += std::ranges::all_of(
        liczby, [](std::string_view slowo) { return liczba_z_tekstu<double>(slowo).has_value(); });
  }
  return wynik;
}

std::optional<BladTablicy> blad_tablicy(const std::string& nazwa,
                                        const std::optional<Zawartosc>& zawartosc) {
  if (!zawartosc) return BladTablicy{"“{0}” does not appear to be a .cube lookup table.", {nazwa}};
  const auto [kolorow, bok] = *zawartosc;
  if (bok < 2) return BladTablicy{"“{0}” does not specify its size (LUT_3D_SIZE).", {nazwa}};
  const std::uint64_t oczekiwane = bok * bok * bok;
  if (kolorow != oczekiwane)
    return BladTablicy{"“{0}” has {1} entries instead of {2}. The file is incomplete.",
                       {nazwa, std::to_string(kolorow), std::to_string(oczekiwane)}};
  return std::nullopt;
}

std::optional<std::string> tresc_tablicy(const fs::path& plik) {
  try {
    return caly_plik(plik);
  } catch (const BladSystemu&) {
    return std::nullopt;
  }
}

}  // namespace

WynikTablicy wchlon_tablice(std::string_view id_projektu, const fs::path& plik) {
  const std::string nazwa = nazwa_pliku(plik);
  const auto tresc = tresc_tablicy(plik);
  if (auto blad = blad_tablicy(nazwa, tresc ? zawartosc(*tresc) : std::nullopt))
    return {.blad = std::move(blad)};

  const ZnalezionyProjekt projekt = znajdz_projekt(id_projektu);
  const fs::path kolory = katalog_projektu(projekt.projekty, projekt.id) / "kolory";
  utworz_katalogi(kolory);
  const fs::path cel = kolory / plik.filename();
  std::error_code pominiety;
  if (!fs::equivalent(plik, cel, pominiety)) zapisz_calosc(cel, *tresc);
  return {.nazwa = nazwa, .sciezka = tekst_sciezki(cel)};
}

}  // namespace muravel
