// The library of projects: one folder per project inside the projects folder (project/miejsca.h).
//
//   <projects folder>/<id>/opis.json      Projekt: what the project is
//                          montaz.json    Montaz: the user's edit
//                          analiza.json   AnalysisResult: what the analysis found
//                          kolory/        colour tables imported for it
//
// The folder's name is the project's id, whatever its description says. Every file is replaced in
// one step, so a reader needs no lock and a crash leaves the old or the new one whole. Any thread
// may call anything here. Failures are a BladBiblioteki.
#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "project/rekordy.h"
#include "wspolne/blad.h"

namespace muravel {

class BladBiblioteki : public Blad {
 public:
  using Blad::Blad;

  // What a failure to open a source file means to the user.
  static BladBiblioteki dostepu_zrodla(std::string nazwa, const BladSystemu& przyczyna);
};

// --- Finding projects

// A project, and the projects folder that it was found in. One operation finds it once and hands it
// on: the user may choose another folder meanwhile.
struct ZnalezionyProjekt : Projekt {
  std::filesystem::path projekty;
};

// The folder of one project. An id that isn't one plain name, or that names a link, is refused:
// nothing outside the projects folder can be reached through a project.
std::filesystem::path katalog_projektu(const std::filesystem::path& projekty, std::string_view id);

// Every project with a readable description, latest change first. Never fails.
std::vector<Projekt> projekty_w_katalogu(const std::filesystem::path& projekty);

// A Blad of kind nie_ma_projektu when there is none with a readable description.
ZnalezionyProjekt znajdz_projekt(const std::filesystem::path& projekty, std::string_view id);

// The wanted name, or the first of "{name} 2", "{name} 3", … that no project has.
std::string wolna_nazwa_projektu(const std::filesystem::path& projekty, std::string_view nazwa);

// --- Making, copying and deleting them

// Draws an id and writes everything: the project is whole, or it isn't there.
Projekt nowy_projekt(const std::filesystem::path& projekty, Projekt opis,
                     const AnalysisResult& analiza, const Montaz& montaz);

// A copy of the project with everything in its folder, under a new id and this name.
Projekt zapisz_projekt_jako(const std::filesystem::path& projekty, const Projekt& projekt,
                            std::string nazwa);

// Into the desktop's trash: a project that comes back from there works again. One that its trash
// can't take now stays, with a BladBiblioteki. Where there is none at all it goes for ever, or
// fails with a Blad of kind bez_kosza.
enum class BezKosza { na_zawsze, odmow };
void usun_katalog_projektu(const std::filesystem::path& projekty, std::string_view id,
                           BezKosza bez_kosza = BezKosza::na_zawsze);

// Clears away what processes that were ended in the middle have left there.
void posprzataj_projekty(const std::filesystem::path& projekty);

// --- Their files. What is written to a project that was moved away or deleted fails. A file that
// is missing or can't be read gives nothing; only the analysis says why. Of a damaged one that
// reads, what is sound.

void zapisz_opis(const std::filesystem::path& projekty, const Projekt& projekt);
std::optional<Projekt> wczytaj_opis(const std::filesystem::path& projekty, std::string_view id);

// An edit file that doesn't read as an edit, or as a damaged one, is kept beside the new one, under
// another name.
void zapisz_montaz_json(const std::filesystem::path& projekty, std::string_view id,
                        const Montaz& montaz);
std::optional<Montaz> wczytaj_montaz(const std::filesystem::path& projekty, std::string_view id);
inline std::optional<Montaz> wczytaj_montaz(const ZnalezionyProjekt& projekt) {
  return wczytaj_montaz(projekt.projekty, projekt.id);
}

void zapisz_analize(const std::filesystem::path& projekty, std::string_view id,
                    const AnalysisResult& analiza);
AnalysisResult wczytaj_analize(const std::filesystem::path& projekty, std::string_view id);

// --- Their sources. Each is opened for a moment, so that a lost one is named before work begins.

void ustaw_zrodlo(Projekt& projekt, const std::filesystem::path& plik);
// Any recording, by where it should be. A BladBiblioteki says what is wrong, and names it.
std::filesystem::path otwieralne(const std::optional<std::string>& sciezka, std::string_view nazwa);
std::filesystem::path sprawdz_zrodlo(const Projekt& projekt);
// Whether it was made of several recordings of one shoot.
bool zsynchronizowany(const Projekt& projekt);
// The synchronised recordings in stored order; none when the project has none.
std::vector<std::filesystem::path> pliki_synchro_projektu(const Projekt& projekt);

}  // namespace muravel
