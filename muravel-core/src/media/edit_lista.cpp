#include "media/edit_lista.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "media/pudelka.h"
#include "wspolne/blad.h"

namespace muravel {
namespace {

// The values that an "stts" or "ctts" table gives the first samples, which tell enough; none when
// it is missing or cut short.
std::vector<std::uint32_t> czytaj_tabele_probek(const Plik& plik,
                                                const std::optional<Pudelko>& tabela) {
  constexpr std::size_t najwiecej = 64;
  const std::string tresc = tresc_pudelka(plik, tabela, 8 + najwiecej * 8);
  const auto wpisow = std::min<std::size_t>(liczba_be<std::uint32_t>(tresc, 4), najwiecej);
  if (tresc.size() < 8 + wpisow * 8) return {};
  std::vector<std::uint32_t> wartosci;
  for (std::size_t i = 0; i < wpisow; ++i) {
    const std::size_t ile = liczba_be<std::uint32_t>(tresc, 8 + i * 8);
    wartosci.insert(wartosci.end(), std::min(ile, najwiecej - wartosci.size()),
                    liczba_be<std::uint32_t>(tresc, 12 + i * 8));
  }
  return wartosci;
}

std::optional<Pudelko> w_glab(const Plik& plik, std::optional<Pudelko> pudelko,
                              std::initializer_list<std::string_view> typy) {
  for (const std::string_view typ : typy) {
    if (pudelko) pudelko = znajdz_pudelko({plik, *pudelko}, typ);
  }
  return pudelko;
}

bool ma_obraz(const Plik& plik, const Pudelko& trak) {
  const std::string tresc = tresc_pudelka(plik, w_glab(plik, trak, {"mdia", "hdlr"}), 12);
  return tresc.size() == 12 && tresc.ends_with("vide");
}

std::optional<Pudelko> pierwszy_obraz(const Plik& plik) {
  const auto moov = znajdz_pudelko({plik, 0, plik.rozmiar()}, "moov");
  if (!moov) return std::nullopt;
  ListaPudelek lista(plik, *moov);
  auto pudelko = lista.dalej();
  while (pudelko && !(pudelko->typ == "trak" && ma_obraz(plik, *pudelko))) pudelko = lista.dalej();
  return pudelko;
}

// The media time at which a lone edit at normal speed begins; 0 for any other list.
std::int64_t poczatek_edycji(std::string_view elst) {
  const bool dlugie = elst.starts_with('\1');
  const std::int64_t czas =
      dlugie ? liczba_be<std::int64_t>(elst, 16) : liczba_be<std::uint32_t>(elst, 12);
  const bool zwykla = liczba_be<std::uint32_t>(elst, 4) == 1 &&
                      liczba_be<std::uint32_t>(elst, dlugie ? 24 : 16) == 0x10000;
  return zwykla ? czas : 0;
}

// When the first frames are shown, given how long each lasts and how far each is moved from its
// place in the file.
std::vector<std::int64_t> czasy_klatek(const std::vector<std::uint32_t>& trwanie,
                                       const std::vector<std::uint32_t>& przesuniecia) {
  std::vector<std::int64_t> czasy;
  std::int64_t czas = 0;
  for (std::size_t i = 0; i < trwanie.size(); czas += trwanie[i++]) {
    const std::uint32_t przesuniecie = i < przesuniecia.size() ? przesuniecia[i] : 0;
    czasy.push_back(czas + static_cast<std::int32_t>(przesuniecie));
  }
  return czasy;
}

}  // namespace

// Whatever is missing or cut short below counts as 0, and so does the answer.
double przesuniecie_edit_listy(const std::filesystem::path& sciezka) try {
  const Plik plik = Plik::do_odczytu(sciezka);
  const auto trak = pierwszy_obraz(plik);
  const auto mdia = w_glab(plik, trak, {"mdia"});
  const auto stbl = w_glab(plik, mdia, {"minf", "stbl"});
  const std::string mdhd = tresc_pudelka(plik, w_glab(plik, mdia, {"mdhd"}), 24);
  const std::string elst = tresc_pudelka(plik, w_glab(plik, trak, {"edts", "elst"}), 28);
  const auto trwanie = czytaj_tabele_probek(plik, w_glab(plik, stbl, {"stts"}));
  const auto przesuniecia = czytaj_tabele_probek(plik, w_glab(plik, stbl, {"ctts"}));

  const auto jednostka = liczba_be<std::uint32_t>(mdhd, mdhd.starts_with('\1') ? 20 : 12);
  const std::int64_t poczatek = poczatek_edycji(elst);
  if (jednostka == 0 || poczatek < 1 || trwanie.size() < 2) return 0;

  const auto czasy = czasy_klatek(trwanie, przesuniecia);
  if (czasy[0] + trwanie[0] < poczatek) return 0;
  const std::int64_t pominiete = poczatek - std::ranges::min(czasy);
  return pominiete > 0 ? static_cast<double>(pominiete) / jednostka : 0;
} catch (const BladSystemu&) {
  return 0;
}

}  // namespace muravel
