#include "support/srodowisko.h"

namespace muravel {
namespace {

Srodowisko& wczytane() {
  static auto& srodowisko = *new Srodowisko;  // threads may still ask while the program ends
  return srodowisko;
}

}  // namespace

const Srodowisko& srodowisko() { return wczytane(); }

void odswiez_srodowisko() { wczytane() = {}; }

}  // namespace muravel
