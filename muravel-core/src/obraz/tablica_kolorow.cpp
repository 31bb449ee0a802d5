/*
 * Takes in a cube table by rewriting it rather than copying its bytes. wchlon_tablice reads the
 * file, Tablica sorts its lines into size, range and colours, and blad_tablicy judges the result;
 * up to there the project is untouched. Only a table that passes is turned back into text, given a
 * name in the project's folder and written there.
 */
#include "obraz/tablica_kolorow.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <array>
#include <cstdint>
#include <optional>
#include <span>

#include "platforma/pliki.h"
#include "project/otwarte.h"
#include "project/zmiany.h"
#include "wspolne/liczby.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

// The first words of a line: no line of a table needs more.
std::array<std::string_view, 4> slowa(std::string_view wiersz) {
  std::array<std::string_view, 4> slowa;
  // A line with fewer than four words leaves the remaining ones empty.
  for (std::string_view& slowo : slowa) {
    slowo = wiersz.substr(0, wiersz.find_first_of(" \t\v\f\r"));
    wiersz = przyciety(wiersz.substr(slowo.size()));
  }
  return slowa;
}

bool sa_liczbami(std::span<const std::string_view> slowa) {
  return std::ranges::all_of(
      slowa, [](std::string_view slowo) { return liczba_z_tekstu<double>(slowo).has_value(); });
}

class Tablica {
 public:
  // Nothing for a file that holds no cube at all.
  static std::optional<Tablica> z_tekstu(std::string_view tekst);

  std::uint64_t bok() const { return bok_; }  // how many colours stand along each edge
  std::uint64_t kolorow() const { return kolorow_; }
  // As every reader of such tables understands it: not all skip what they don't know, or take small
  // letters.
  std::string tekst() const { return fmt::format("LUT_3D_SIZE {}\n", bok_) + zakres_ + wiersze_; }

 private:
  void przyjmij(std::string_view klucz, std::span<const std::string_view, 4> slowa);

  std::uint64_t bok_ = 0, kolorow_ = 0;
  // Kept apart because tekst() puts the size first, then the range, then the colours, in whatever
  // order the file had them.
  std::string zakres_, wiersze_;
};

std::optional<Tablica> Tablica::z_tekstu(std::string_view tekst) {
  if (!jest_utf8(tekst)) return std::nullopt;
  Tablica tablica;
  while (!tekst.empty()) {
    const std::string_view wiersz = przyciety(oderwij(tekst, "\n"));
    if (wiersz.empty() || wiersz.starts_with('#')) continue;
    const auto slowa = muravel::slowa(wiersz);
    const std::string klucz = male_ascii(slowa[0]);
    // Ends the reading at once, even if a cube would follow further down.
    if (klucz == "lut_1d_size") return std::nullopt;
    tablica.przyjmij(klucz, slowa);
  }
  return tablica;
}

void Tablica::przyjmij(std::string_view klucz, std::span<const std::string_view, 4> slowa) {
  constexpr std::uint64_t najwiekszy_bok = 256;  // that the filter takes
  if (klucz == "lut_3d_size") {
    // A size that is unreadable or above 256 becomes 0, which blad_tablicy reports as missing. The
    // limit also keeps the cube of the size small: at most 16777216.
    bok_ = liczba_z_tekstu<std::uint64_t>(slowa[1]).value_or(0);
    if (bok_ > najwiekszy_bok) bok_ = 0;
  } else if (klucz == "domain_min" || klucz == "domain_max") {
    if (sa_liczbami(slowa.last(3)))
      zakres_ += fmt::format("{} {}\n", klucz == "domain_min" ? "DOMAIN_MIN" : "DOMAIN_MAX",
                             fmt::join(slowa.last(3), " "));
  } else if (klucz == "lut_3d_input_range") {
    // One range serves all three channels: "0 1" becomes DOMAIN_MIN 0 0 0 and DOMAIN_MAX 1 1 1.
    if (sa_liczbami(slowa.subspan(1, 2)))
      zakres_ +=
          fmt::format("DOMAIN_MIN {0} {0} {0}\nDOMAIN_MAX {1} {1} {1}\n", slowa[1], slowa[2]);
  } else if (sa_liczbami(slowa.first(3))) {
    // Any other line that begins with three numbers is a colour; the rest, such as a title, is
    // dropped. The numbers are copied as text, so no digits are lost.
    ++kolorow_;
    for (const std::string_view liczba : slowa.first(3)) (wiersze_ += liczba) += ' ';
    wiersze_.back() = '\n';
  }
}

std::optional<BladTablicy> blad_tablicy(const std::string& nazwa,
                                        const std::optional<Tablica>& tablica) {
  if (!tablica) return BladTablicy{"“{0}” does not appear to be a .cube lookup table.", {nazwa}};
  const std::uint64_t bok = tablica->bok(), oczekiwane = bok * bok * bok;
  // Must come before the count: a file with neither size nor colours would pass there, as 0 equals
  // 0. A size of 33 needs 35937 colours.
  if (bok < 2) return BladTablicy{"“{0}” does not specify its size (LUT_3D_SIZE).", {nazwa}};
  if (tablica->kolorow() != oczekiwane)
    return BladTablicy{"“{0}” has {1} entries instead of {2}. The file is incomplete.",
                       {nazwa, std::to_string(tablica->kolorow()), std::to_string(oczekiwane)}};
  return std::nullopt;
}

std::optional<std::string> tresc_pliku(const fs::path& plik) {
  try {
    return caly_plik(plik);
  } catch (const BladSystemu&) {
    return std::nullopt;
  }
}

// Other clips may be seen through an earlier table of the same name: "film.cube", "film 2.cube".
fs::path miejsce_na_tablice(const fs::path& kolory, const fs::path& nazwa,
                            const std::string& tresc) {
  fs::path miejsce = kolory / nazwa;
  // Stops at a free name or at a file with this very text, so taking in the same table twice gives
  // one copy. A file that can't be read counts as a different one.
  for (int n = 2; istnieje(miejsce) && tresc_pliku(miejsce) != tresc; ++n)
    miejsce = kolory / fmt::format("{} {}{}", nazwa.stem().native(), n, nazwa.extension().native());
  return miejsce;
}

}  // namespace

WynikTablicy wchlon_tablice(std::string_view id_projektu, const fs::path& plik) {
  const auto zawartosc = tresc_pliku(plik);
  const auto tablica = zawartosc ? Tablica::z_tekstu(*zawartosc) : std::nullopt;
  if (auto blad = blad_tablicy(nazwa_pliku(plik), tablica)) return {.blad = std::move(blad)};

  // Held until the return, so that the name is chosen and the file written under one lock.
  const auto blokada = blokada_zmian();
  const ZnalezionyProjekt projekt = znajdz_projekt(id_projektu);
  const fs::path kolory = katalog_projektu(projekt.projekty, projekt.id) / "kolory";
  utworz_katalogi(kolory);
  const std::string tresc = tablica->tekst();
  const fs::path cel = miejsce_na_tablice(kolory, plik.filename(), tresc);
  // A file that exists here already holds this text.
  if (!istnieje(cel)) zapisz_calosc(cel, tresc);
  return {.nazwa = nazwa_pliku(cel), .sciezka = tekst_sciezki(cel)};
}

}  // namespace muravel
