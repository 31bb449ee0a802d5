// The recordings of a synchronised project as files that lie exactly on one timeline, the
// reference's: the same sample of all of them is the same moment.
#pragma once
#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "media/sonda.h"
#include "project/rekordy.h"
#include "synchro/mapa_czasu.h"

namespace muravel {

struct NagraniaDoOsi {
  std::vector<PlikSynchro> pliki;
  std::vector<std::filesystem::path> zrodla;  // of each, where it lies now; empty: it gets no track
  // Where a sound recorder wasn't running, the picture's own sound may stand in.
  bool wypelnij_dziury = true;
  // Of the timeline, as the project counts it; else as the reference has them.
  std::optional<std::int64_t> probek;
  std::optional<std::uint32_t> czestotliwosc;
};

struct SciezkaNaOsi {
  std::string nazwa;
  std::filesystem::path plik;  // in the work folder
  std::int32_t trackID = 0;
  bool doCiecia = false;
  bool wideo = false;
  ZakresProbek zasieg;  // where the recorder ran
};

struct UlozenieNaOsi {
  std::vector<SciezkaNaOsi> sciezki;  // those used for cutting first
  std::uint32_t czestotliwosc = 0;
  std::int64_t probek = 0;
};

// Files that are there from before are used again. One caller at a time works, the others wait.
// `postep` is told which recording comes next, and the share of a whole analysis that is done.
UlozenieNaOsi uloz_sciezki_na_osi(const NagraniaDoOsi& nagrania,
                                  const std::function<void(std::string_view, double)>& postep = {});

// As the project was made.
UlozenieNaOsi uloz_projekt_na_osi(const Projekt& projekt);
// As its edit needs it: a recording that is away and wouldn't be heard gets no track.
UlozenieNaOsi uloz_projekt_na_osi(const Projekt& projekt, const Montaz& montaz);

// What `sonduj` tells. Recordings that were written live don't know how long they are: then it's as
// long as what was decoded.
OpisMediow sonduj_z_dlugoscia(const std::filesystem::path& zrodlo);

// The sound that a recording is lined up by: its main track, decoded into the work folder.
std::filesystem::path wav_do_synchro(const std::filesystem::path& zrodlo, const OpisMediow& opis);

}  // namespace muravel
