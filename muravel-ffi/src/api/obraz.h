// The picture in the editor.
#pragma once
#include "muravel-ffi/src/bridge/strumien.h"

namespace muravel::api {

// --- One film at a time. Without one, nothing is shown and the commands do nothing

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

// --- Several at once, for edits of several recordings: each decodes ahead what the edit shows of
// it

// Playing doesn't wait for the pictures of an additional film. The others do nothing for a number
// that isn't open.
std::uint32_t film_otworz(std::filesystem::path plik, OpcjeFilmu opcje);
void film_zamknij(std::uint32_t film);
void film_plan(std::uint32_t film, std::vector<KawalekObrazuDto> kawalki,
               std::vector<KolorObrazuDto> kolory);
// What is seen then; until that is decoded, the film's newest picture.
std::optional<KlatkaDto> film_klatka(std::uint32_t film, double czas);
bool film_gotowy(std::uint32_t film, double czas);  // it is decoded, or there is nothing to see
void filmy_glowica(GlowicaObrazu glowica, std::uint32_t na_ekranie);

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
