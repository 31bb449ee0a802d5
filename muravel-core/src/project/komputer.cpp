#include "project/komputer.h"

#include <fmt/format.h>

#include "wspolne/liczby.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

std::string wersja_windows(const FaktySystemu& fakty) {
  const auto kompilacja =
      liczba_z_tekstu<std::uint32_t>(przyciety(fakty.kompilacja.value_or(std::string())));
  if (!kompilacja) return "Windows ?";
  // The build number decides: 22631 gives Windows 11, 19045 gives Windows 10.
  std::string wersja = *kompilacja >= 22000 ? "Windows 11" : "Windows 10";
  if (fakty.wydanie) wersja += " " + *fakty.wydanie;
  return wersja + (fakty.poprawka ? fmt::format(" ({}.{})", *kompilacja, *fakty.poprawka)
                                  : fmt::format(" ({})", *kompilacja));
}

}  // namespace

OpisKomputera opis_komputera(const FaktySystemu& fakty) {
  // Memory is rounded to whole units of 1024³ bytes: 34,200,000,000 bytes are about 31.85, so 32.
  constexpr double gib = 1024.0 * 1024 * 1024;
  return {.system = wersja_windows(fakty),
          .procesor = std::string(przyciety(fakty.procesor.value_or("?"))),
          .pamiecGb = najblizsza_calkowita(static_cast<double>(fakty.pamiec.value_or(0)) / gib)};
}

}  // namespace muravel
