#include "media/blad_eksportu.h"

#include <fmt/format.h>

namespace muravel {

BladEksportu BladEksportu::bez_obrazu() {
  return BladEksportu("This recording has no video. Export audio or XML.");
}

BladEksportu BladEksportu::zapis(std::string_view powod) {
  return BladEksportu(fmt::format("Could not save: {}", powod));
}

}  // namespace muravel
