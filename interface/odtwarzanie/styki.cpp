#include "interface/odtwarzanie/styki.h"

#include <fmt/format.h>

#include <optional>
#include <ranges>
#include <string_view>

#include "wspolne/liczby.h"

namespace muravel::interfejs {

Styki::Styki(const std::vector<Seg>& fragmenty, std::uint32_t czestotliwosc)
    : czestotliwosc_(czestotliwosc) {
  // No fade takes longer than 40 ms, nor more than half of its piece.
  const std::int64_t brzeg = std::int64_t{czestotliwosc} * 90 / 1000;
  for (std::size_t i = 0; i < fragmenty.size(); ++i) {
    const Seg& f = fragmenty[i];
    if (f.r0 >= f.r1) continue;
    if (f.cisza || f.r1 - f.r0 <= 4 * brzeg) {
      dodaj(f);
      continue;
    }
    dodaj({f.r0, f.r0 + brzeg});
    // Where the edit jumps ahead, only the beginning of the next piece sounds of both.
    const Seg* const dalej = i + 1 < fragmenty.size() ? &fragmenty[i + 1] : nullptr;
    const bool skok =
        !dalej || (!dalej->cisza && dalej->r0 > f.r1 + brzeg && dalej->r1 > dalej->r0 + brzeg);
    const std::int64_t koniec = skok ? f.r1 : f.r1 - brzeg;
    wpisy_.push_back({f.r0 + brzeg, koniec - f.r0 - brzeg});
    // The core fades into what it takes for the next piece: that part isn't played.
    if (!skok)
      dodaj({f.r1 - 2 * brzeg, f.r1}, brzeg);
    else if (dalej)
      sklejane_.push_back({f.r1 - 4, f.r1});  // tells where the jump begins
  }
}

void Styki::dodaj(Seg sklejany, std::int64_t pomin) {
  wpisy_.push_back(
      {pomin, sklejany.r1 - sklejany.r0 - pomin, static_cast<std::int64_t>(sklejane_.size())});
  sklejane_.push_back(sklejany);
}

std::string Styki::lista(const std::string& sklejone, const std::string& nagranie) const {
  std::vector<std::pair<std::string_view, double>> miejsca;  // the file, where the piece begins
  for (const auto& zakres : std::views::split(std::string_view(sklejone), '\n')) {
    const std::string_view linia(zakres.begin(), zakres.end());
    const std::size_t dlugosc = linia.rfind(','), poczatek = linia.rfind(',', dlugosc - 1);
    if (linia.empty()) continue;
    const auto sekunda =
        liczba_z_tekstu<double>(linia.substr(poczatek + 1, dlugosc - poczatek - 1));
    miejsca.emplace_back(linia.substr(0, poczatek), sekunda.value_or(0));
  }
  if (miejsca.size() != sklejane_.size()) return {};
  std::string lista;
  for (const Wpis& wpis : wpisy_) {
    const double od = double(wpis.od) / czestotliwosc_, ile = double(wpis.ile) / czestotliwosc_;
    if (wpis.sklejany < 0) {
      lista += wpisListy(nagranie, od, ile);
      continue;
    }
    const auto& [plik, poczatek] = miejsca[static_cast<std::size_t>(wpis.sklejany)];
    lista += fmt::format("{},{},{}\n", plik, poczatek + od, ile);
  }
  return lista;
}

std::string wpisListy(const std::string& plik, double od, double ile) {
  return fmt::format("%{}%{},{},{}\n", plik.size(), plik, od, ile);
}

}  // namespace muravel::interfejs
