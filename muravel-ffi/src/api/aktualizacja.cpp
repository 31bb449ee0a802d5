/*
 * Checks a detached Ed25519 signature over a whole file. Key and signature come as base64 text;
 * when either is malformed a Blad is thrown, so false is left for a well-formed signature that
 * doesn't fit the file and key.
 */
#include "muravel-ffi/src/api/aktualizacja.h"

#include <fmt/format.h>
#include <sodium.h>

#include "platforma/pliki.h"
#include "support/base64.h"

namespace muravel::api {
namespace {

template <std::size_t N>
using Bajty = std::array<unsigned char, N>;

template <std::size_t N>
Bajty<N> odczytaj(std::string_view nazwa, std::string_view tekst) {
  const std::string_view zapis = przyciety(tekst);
  std::vector<std::byte> bajty(bajtow_w_base64(zapis));
  if (!z_base64(zapis, bajty)) throw Blad(fmt::format("{}: to nie jest base64", nazwa));
  // The copy below takes exactly N bytes, so any other length must end here.
  if (bajty.size() != N)
    throw Blad(fmt::format("{} ma {} bajtów zamiast {}", nazwa, bajty.size(), N));
  Bajty<N> wynik;
  std::memcpy(wynik.data(), bajty.data(), N);
  return wynik;
}

}  // namespace

bool podpis_aktualizacji_ok(std::filesystem::path plik, PodpisPliku podpis) {
  const auto klucz = odczytaj<crypto_sign_PUBLICKEYBYTES>("klucz", podpis.klucz);
  if (!crypto_core_ed25519_is_valid_point(klucz.data()))
    throw Blad("klucz: to nie jest klucz Ed25519");
  const auto bajty_podpisu = odczytaj<crypto_sign_BYTES>("podpis", podpis.podpis);
  // The whole file goes into memory, because the check wants it in one piece.
  const std::string tresc = o_pliku(plik, [&] { return caly_plik(plik); });
  return crypto_sign_verify_detached(bajty_podpisu.data(),
                                     reinterpret_cast<const unsigned char*>(tresc.data()),
                                     tresc.size(), klucz.data()) == 0;
}

}  // namespace muravel::api
