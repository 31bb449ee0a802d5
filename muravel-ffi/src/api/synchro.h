// Several recordings of one shoot, lined up by their sound.
#pragma once
#include "muravel-ffi/src/bridge/strumien.h"

namespace muravel::api {

// The last item carries the result.
void synchronizuj_pliki(std::vector<std::string> pliki, Strumien<PostepSynchro> postep);

// Where in the reference's time those that were paused are in sync; nothing for the others, and
// for what can't be read.
std::vector<std::optional<Zasieg>> przerwane_nagrania(std::vector<PlikSynchroDto> pliki);

// Makes a project of them. The last item carries it.
void analizuj_synchro(NazwaProjektu nazwa, std::vector<PlikSynchroDto> pliki, bool wypelnij,
                      OpcjeAnalizy opcje, Strumien<Postep> postep);

bool ma_synchro(IdProjektu id);

// When each recording was made; nothing for what can't be dated.
std::vector<std::optional<OknoNagrania>> okna_nagran(std::vector<std::string> pliki);

// A camera plan that shows whoever speaks, by the choices of the given one.
ZaMowcaDto policz_za_mowca(IdProjektu id, PlanKamerDto plan);

}  // namespace muravel::api
