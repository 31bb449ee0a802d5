// An edit as the timeline files of other programs hold it.
#pragma once
#include "export/os_eksportu.h"

#include <cstdint>
#include <string>
#include <vector>

namespace muravel {

struct MontazEksportu {
  std::string nazwa;
  // What the pieces are taken from: the recording, its clips, or the cameras, the main recording
  // first. At least one, and all have sound.
  std::vector<ZrodloEksportu> zrodla;
  // Synchronised files whose sound lies on tracks of its own beside the main recording's.
  std::vector<ZrodloEksportu> zewnetrzne;
  std::vector<ElementOsi> klipy;
  std::uint64_t probkowanie = 0;  // of the pieces' positions, per second
  bool dzwiekWylaczony = false;   // of the main recording

  // Whether every camera gets a track of its own, beside the one with the cut.
  bool wiele_kamer() const { return zrodla.size() > 1 && !zewnetrzne.empty(); }
};

// The source whose picture decides how the timeline looks; the first one when none has a picture.
std::size_t zrodlo_odniesienia(const MontazEksportu& montaz);

// The sources in the order in which the timeline needs them. Unused ones are left out, but not
// cameras.
std::vector<std::size_t> kolejnosc_zrodel(const MontazEksportu& montaz);

// A stretch of the main recording that the edit plays without a cut, whatever the camera.
struct OdcinekCiagly {
  std::int64_t w_nagraniu = 0, dlugosc = 0, pozycja = 0;

  friend bool operator==(const OdcinekCiagly&, const OdcinekCiagly&) = default;
};
std::vector<OdcinekCiagly> odcinki_ciagle(const MontazEksportu& montaz);

}  // namespace muravel
