// The picture in the editor. One film is open at a time; without one, nothing is shown and the
// commands do nothing.
#pragma once
#include "muravel-ffi/src/bridge/strumien.h"

namespace muravel::api {

ObrazDto obraz_otworz(std::filesystem::path plik, OpcjeObrazu opcje);
void obraz_zamknij();

void obraz_plan(std::vector<KawalekObrazuDto> kawalki);
void obraz_kolory(std::vector<KolorObrazuDto> kolory);
void obraz_glowica(GlowicaObrazu glowica);

// Chooses what is shown at that time of the edit and tells when that picture begins. When it isn't
// decoded yet, the one chosen before stays.
std::optional<double> obraz_klatka_os(double czas);
std::optional<KlatkaDto> obraz_klatka_dane();
std::vector<std::uint64_t> obraz_liczniki();  // decoded, jumps, held

// Whether playing could begin there: nothing that should be seen is missing. For the engine.
bool obraz_gotowy(double czas);

WynikTablicy wchlon_lut(IdProjektu id, std::filesystem::path tablica);

// --- Small copies of films that are slow to look through

double koszt_skoku(std::filesystem::path plik);
// The last item carries the copy; without items the film needs none.
void zrob_podglad_zastepczy(IdProjektu id, std::string nieuzywany,
                            Strumien<PostepZastepczego> postep);
std::optional<std::string> podglad_zastepczy_gotowy(IdProjektu id);
void przerwij_podglad_zastepczy();
void wstrzymaj_podglad_zastepczy(bool wstrzymany);

}  // namespace muravel::api
