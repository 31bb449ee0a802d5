// Uploads of training material, to which the user agreed.
#pragma once
#include "muravel-ffi/src/bridge/strumien.h"

namespace muravel::api {

// Whether enough of the edit was listened to for its corrections to teach anything.
WerdyktWysylki werdykt_wysylki(IdProjektu id, std::vector<Seg> segments, Odsluch odsluch);
std::string klucz_projektu(IdProjektu id);
std::string podpis_korekt(std::filesystem::path korekty);

// Gives the package's folder; it waits there.
std::string zbuduj_paczke(IdProjektu id, std::filesystem::path korekty,
                          std::vector<ZrodloMiksu> zrodla, Instalacja instalacja);
std::uint32_t czekajace_paczki();
// The last item carries the result. Ends early when nobody listens any more.
void wyslij_czekajace(Strumien<PostepWysylki> postep);

// The user's answer, for whatever runs or begins from now on: without it nothing is packed or sent.
void zgoda_wysylki(bool tak);
void usun_czekajace();  // deletes what waits

// Without `utworz` nothing when none was made yet. Fails when the system's store can't be asked.
std::optional<std::string> sekret_urzadzenia(bool utworz);
bool pek_otwarty();

}  // namespace muravel::api
