// What the editor plays and draws: sound files in the work folder. Every project has one current
// file of each kind.
#pragma once
#include "bridge/rekordy.h"

namespace muravel::api {

// The decoded tracks of a recording that has several, or of all synchronised recordings.
std::vector<SciezkaInfo> sciezki_projektu(IdProjektu id);

std::string miks_odsluchu(IdProjektu id, std::vector<ZrodloMiksu> zrodla);
std::string edl_odsluchu(IdProjektu id, std::filesystem::path dzwiek, std::vector<Seg> segments);

// The recording's own sound; none for a project of several clips.
std::optional<std::string> plik_audio_odsluchu(IdProjektu id);
// The tracks side by side: the player mixes them.
std::string plik_sciezek_odsluchu(IdProjektu id, std::vector<std::string> sciezki);
std::string podglad_sciezki(std::filesystem::path plik, std::uint32_t sciezka);

}  // namespace muravel::api
