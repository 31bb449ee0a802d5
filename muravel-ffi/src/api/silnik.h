// Playback of the edit. At most one engine is open, for the project in the editor; without one,
// commands do nothing.
#pragma once
#include "bridge/rekordy.h"

namespace muravel::api {

// Takes the place of the engine before. When it fails, none is open.
SilnikDto silnik_otworz(IdProjektu id, std::vector<Seg> segments,
                        std::vector<SciezkaSilnika> sciezki);
void silnik_zamknij();
bool silnik_otwarty(IdProjektu id);

void silnik_graj(double czas);
void silnik_stop();
void silnik_montaz(std::vector<Seg> segments, std::optional<double> pozycja);
void silnik_fastcut(bool wlaczony);
void silnik_glosnosc(float glosnosc);
void silnik_glosnosci(std::vector<float> glosnosci);  // one for each track
void silnik_tempo(std::optional<double> tempo);
PozycjaSilnika silnik_pozycja();
std::uint64_t silnik_niedobor();

// Milliseconds of sound that the open engine is behind: heavy work waits while they are many.
std::uint32_t brak_dzwieku();

}  // namespace muravel::api
