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

// Two lines about an open project.
std::string podsumowanie(const OtwartyMcp& projekt);

}  // namespace muravel::interfejs
