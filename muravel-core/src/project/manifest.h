// What a complete model folder holds: the manifest built into the library, and its two checks.
#pragma once
#include <filesystem>
#include <string>
#include <vector>

#include "wspolne/pola.h"

namespace muravel {

struct PlikModelu {
  std::string sciezka;  // below the model folder, parts separated by "/"
  std::uint64_t rozmiar = 0;
  std::string sha256;  // 64 hexadecimal digits

  static constexpr std::string_view nazwa_rekordu = "PlikModelu";
  static constexpr auto pola() {
    return lista_pol(Pole{"sciezka", &PlikModelu::sciezka}, Pole{"rozmiar", &PlikModelu::rozmiar},
                     Pole{"sha256", &PlikModelu::sha256});
  }
  friend bool operator==(const PlikModelu&, const PlikModelu&) = default;
};

struct PaczkaModeli {
  std::string wersja;
  std::vector<PlikModelu> pliki;

  static constexpr std::string_view nazwa_rekordu = "PaczkaModeli";
  static constexpr auto pola() {
    return lista_pol(Pole{"wersja", &PaczkaModeli::wersja}, Pole{"pliki", &PaczkaModeli::pliki});
  }
  friend bool operator==(const PaczkaModeli&, const PaczkaModeli&) = default;
};

// Where the models lie. The recogniser's files may have a folder outside the others'.
struct FolderyModeli {
  std::filesystem::path modele, parakeet;
};

PaczkaModeli manifest_modeli();

// Both checks name files as the manifest does, in its order.
struct BrakiModeli {
  std::vector<std::string> brakujace, zly_rozmiar;
  friend bool operator==(const BrakiModeli&, const BrakiModeli&) = default;
};
BrakiModeli brakujace_pliki_modeli(const PaczkaModeli& paczka, const FolderyModeli& foldery);
// Reads every file: gigabytes.
std::vector<std::string> sprawdz_pliki_modeli(const PaczkaModeli& paczka,
                                              const FolderyModeli& foldery);

}  // namespace muravel
