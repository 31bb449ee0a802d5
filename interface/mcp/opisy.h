// Numbers and projects in the words that the tools share.
#pragma once
#include <string>

#include "interface/mcp/projekty.h"

namespace muravel::interfejs {

std::string czas(double sekundy);  // "0:05.3", "1:02:05.5"

struct Statystyka {
  int ciec = 0;
  double dlugosc = 0, zrodla = 0;  // seconds of the edit and of the recording
  int slow = 0, wycietych = 0;
};
Statystyka statystyka(const ModelEdytora& model);

// The name of a file without folders, and without an ending that only tells what kind of recording
// or timeline it is: "Interview with Dr. Smith" has none.
std::string nazwaBezMedialnego(const std::filesystem::path& plik);

// Said where only the program's small models have listened.
inline constexpr const char* nieznaneSlowa =
    "Only Muravel's small speech models are installed: pauses are cut, but words stay unknown "
    "(each syllable is a dot), so repeated takes, false starts and filler stay. Better models are "
    "described in Muravel's README.";

// The tracks that are heard though the edit wasn't made by them, as a line of its own; else empty.
// A camera's microphone beside the chosen one sounds like a hall.
std::string inneSlyszane(const ModelEdytora& model);

// Two lines about an open project, and what else there is to know of it.
std::string podsumowanie(const OtwartyMcp& projekt);

}  // namespace muravel::interfejs
