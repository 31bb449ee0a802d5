// What lies on which track of an FCP7 timeline. Only its writer needs it.
#pragma once
#include "export/montaz_eksportu.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace muravel {

struct PlikFcp7 {
  std::string id;
  const ZrodloEksportu& zrodlo;
  std::int64_t klatek = 0;
  std::int64_t przesuniecie = 0;  // frames of its video before the point where playback begins
  bool zewnetrzny = false;

  // 0 when it has no such stream.
  std::size_t kanalow(std::size_t strumien) const;
};

struct PozycjaFcp7 {
  std::string id, nazwa;
  std::size_t plik = 0;
  KlatkiElementu klatki;
  bool wlaczona = true;
  std::optional<std::size_t> klip;  // pieces of the same clip are linked
};

struct SciezkaFcp7 {
  std::vector<PozycjaFcp7> pozycje;
  std::size_t strumien = 0, kanal = 0, kanalow = 1;  // of a sound: every channel has its own track
};

struct UkladFcp7 {
  std::vector<PlikFcp7> pliki;             // the sources, then the external ones
  std::vector<SciezkaFcp7> obraz, dzwiek;  // the cut is the last track of `obraz`
};

UkladFcp7 uklad_fcp7(const MontazEksportu& montaz, const Sekwencja& sekwencja);

}  // namespace muravel
