// Packages of training material: a project's sound with what the user made of the analysis's
// proposal, without the names of files. They wait in a folder until they are sent (wysylka.h).
#pragma once
#include <cstdint>
#include <filesystem>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "platforma/wspolna_blokada.h"
#include "wspolne/rekordy.h"

namespace muravel {

// What a package says about itself.
struct Manifest {
  std::string install_id, app_version;
  std::string project;      // klucz_projektu
  std::string model, mode;  // of the analysis
  std::string when;         // UTC
  std::string rev;          // podpis_korekt of the corrections as the user has them
  double duration = 0;      // seconds
  std::string audio_sha256;
  std::uint64_t audio_bytes = 0;
  std::string corr_sha256;
  std::uint64_t corr_bytes = 0;
  std::uint64_t audio_tracks = 1;
  std::string platform;

  static constexpr std::string_view nazwa_rekordu = "Manifest";
  static constexpr auto pola() {
    using M = Manifest;
    return lista_pol(Pole{"install_id", &M::install_id}, Pole{"app_version", &M::app_version},
                     Pole{"project", &M::project}, Pole{"model", &M::model}, Pole{"mode", &M::mode},
                     Pole{"when", &M::when}, Pole{"rev", &M::rev}, Pole{"duration", &M::duration},
                     Pole{"audio_sha256", &M::audio_sha256}, Pole{"audio_bytes", &M::audio_bytes},
                     Pole{"corr_sha256", &M::corr_sha256}, Pole{"corr_bytes", &M::corr_bytes},
                     Pole{"audio_tracks", &M::audio_tracks, Obecnosc::domyslne},
                     Pole{"platform", &M::platform, Obecnosc::domyslne});
  }
  friend bool operator==(const Manifest&, const Manifest&) = default;
};

// A project in the upload service: 16 hexadecimal digits of its recording's name.
std::string klucz_projektu(std::string_view nazwa_nagrania);

struct ZleceniePaczki {
  std::string id_projektu;
  std::filesystem::path korekty;    // as zapisz_korekty wrote them
  std::vector<ZrodloMiksu> zrodla;  // what the user listened to; else the recording itself
  std::string instalacja, wersja_aplikacji;
};

// Builds the package and returns its folder, in place of an earlier package of that project.
std::filesystem::path zbuduj_paczke(const ZleceniePaczki& zlecenie);

// The package of a deleted project doesn't leave any more.
void usun_paczke(std::string_view klucz_projektu);

// The folder where packages wait, created when missing: MURAVEL_KOLEJKA, else with the user's data.
std::filesystem::path folder_kolejki();
// Those that wait, the oldest first.
std::vector<std::filesystem::path> lista_kolejki(const std::filesystem::path& kolejka);

// Held while packages are written, replaced and deleted: files opened under it belong together.
std::unique_lock<WspolnaBlokada> blokada_kolejki();
// Under the lock, in one step: what is left of half a package would stop those behind it. It may be
// missing.
void usun_z_kolejki(const std::filesystem::path& paczka);
// Under the lock: what packing and deleting left when they were interrupted.
void usun_niedokonczone(const std::filesystem::path& kolejka);

}  // namespace muravel
