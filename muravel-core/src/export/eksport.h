// One export, from the user's wish to the finished files. Long: it takes a worker of its own.
#pragma once
#include "project/material.h"
#include "wspolne/rekordy.h"

#include <atomic>
#include <filesystem>
#include <string>
#include <vector>

namespace muravel {

// How far an export is, and whether it should stop. Any thread, also while it runs.
struct PrzebiegEksportu {
  std::atomic<double> postep = 0;  // 0 to 1
  std::atomic<bool> anulowany = false;
};

struct ZlecenieEksportu {
  std::string projekt;  // its id
  std::vector<Seg> segmenty;
  std::string rodzaj;                // "wav", "m4a", "fcp7", "fcpxml", "h264", "prores-hq"…
  std::filesystem::path plik;        // what stands there is replaced, unless the project needs it
  std::vector<ZrodloMiksu> dzwieki;  // the tracks that are heard
  bool osobno = false;               // a file for every clip, named after it
};

struct RaportEksportu {
  std::vector<std::filesystem::path> pliki;  // at least one
  std::string podsumowanie;                  // an English template with {0}, {1}
  std::vector<std::string> argumenty;
  ZrodlaProjektu zrodla;
  std::shared_ptr<const AnalysisResult> analiza;  // of the project
};

// Files appear under their names when all of them are complete. An export that is cancelled leaves
// everything as it was and throws "export cancelled"; one that fails keeps what it had finished,
// but replaces nothing.
RaportEksportu wykonaj_eksport(const ZlecenieEksportu& zlecenie, PrzebiegEksportu& przebieg);

}  // namespace muravel
