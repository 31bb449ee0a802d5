// The cameras of a synchronised project.
#pragma once
#include "media/sonda.h"
#include "project/rekordy.h"

namespace muravel {

struct Kamera {
  std::size_t plik = 0;            // in the project's `synchro`
  std::optional<OpisMediow> opis;  // absent when the file can't be probed
};

// The main recording first, then every other one with a place in time and a picture. A camera's
// number everywhere is its position here.
std::vector<Kamera> lista_kamer(const Projekt& projekt);

// Whether a synchronised recording is one of them; without a description its file is away. Cameras
// keep their numbers, which edits are saved with, also then: its name has to tell.
bool ma_obraz(const PlikSynchro& plik, const std::optional<OpisMediow>& opis);

// The id of a synchronised recording's sound among the edit's tracks.
inline std::int32_t sciezka_dzwieku(std::size_t plik) {
  return 1000 + static_cast<std::int32_t>(plik);
}

// Whether the edit plays the sound of a synchronised recording.
bool slychac_nagranie(const Projekt& projekt, const Montaz& montaz, std::size_t plik);

}  // namespace muravel
