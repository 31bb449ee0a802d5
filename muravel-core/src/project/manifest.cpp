/*
 * Parses the manifest built into the library and compares model folders with it in two ways. The
 * quick check asks for sizes and tells missing files from those of the wrong size; the thorough
 * one hashes the contents. Both report a system error on a file as a finding and go on with the
 * next file.
 */
#include "project/manifest.h"

#include "platforma/pliki.h"
#include "support/json.h"
#include "support/rownolegle.h"
#include "support/skrot.h"
#include "support/unicode.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

constexpr std::string_view wbudowany_manifest =
#include "modele.json.inc"
    ;

fs::path sciezka_pliku_modelu(const PlikModelu& plik, const FolderyModeli& foldery) {
  constexpr std::string_view przedrostek = "parakeet-onnx/";
  if (plik.sciezka.starts_with(przedrostek))
    return foldery.parakeet / plik.sciezka.substr(przedrostek.size());
  return foldery.modele / plik.sciezka;
}

bool ma_sume(const fs::path& plik, const std::string& sha256) {
  try {
    return sha256_pliku(plik) == male_litery(sha256);
  } catch (const BladSystemu&) {
    return false;
  }
}

}  // namespace

PaczkaModeli manifest_modeli() {
  try {
    return z_json<PaczkaModeli>(wbudowany_manifest);
  } catch (const BladJson& blad) {
    // A fault of the build, not of the user's files.
    throw std::logic_error("modele/modele.json jest poprawnym manifestem: " + blad.tekst());
  }
}

BrakiModeli brakujace_pliki_modeli(const PaczkaModeli& paczka, const FolderyModeli& foldery) {
  BrakiModeli braki;
  for (const PlikModelu& plik : paczka.pliki) {
    try {
      if (stan_pliku(sciezka_pliku_modelu(plik, foldery)).rozmiar != plik.rozmiar)
        braki.zly_rozmiar.push_back(plik.sciezka);
    } catch (const BladSystemu&) {
      // Any system error lands here, so a file that can't be examined counts as missing too.
      braki.brakujace.push_back(plik.sciezka);
    }
  }
  return braki;
}

std::vector<std::string> sprawdz_pliki_modeli(const PaczkaModeli& paczka,
                                              const FolderyModeli& foldery) {
  // Chars, not std::vector<bool>: its elements share bytes, so threads couldn't set neighbouring
  // ones at once.
  std::vector<char> dobre(paczka.pliki.size());
  rownolegle(dobre.size(), [&](std::size_t i) {
    const PlikModelu& plik = paczka.pliki[i];
    dobre[i] = ma_sume(sciezka_pliku_modelu(plik, foldery), plik.sha256);
  });
  std::vector<std::string> zle;
  for (std::size_t i = 0; i < dobre.size(); ++i)
    if (!dobre[i]) zle.push_back(paczka.pliki[i].sciezka);
  return zle;
}

}  // namespace muravel
