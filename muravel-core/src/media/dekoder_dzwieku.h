// The one decoder of sound. Failures are BladMediow.
#pragma once
#include "audio/dzwiek.h"
#include "support/przerwanie.h"

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <span>

namespace muravel {

struct OpcjeDekodowania {
  std::optional<std::int32_t> strumien;        // StrumienAudio::indeks; else the best one
  std::optional<std::uint32_t> czestotliwosc;  // else the recording's own
  std::optional<std::uint16_t> kanalow;        // else the recording's own
  std::optional<double> koniec;                // seconds; what follows is left out
  bool bez_przerw = false;                     // as earlier versions left out missing sound
  Przerwanie przerwanie;
};

// Block by block: the whole sound of a long recording has no place in memory. Where packets are
// missing it is silent.
//
//   DekoderDzwieku dekoder(plik, {.kanalow = 1});
//   for (auto blok = dekoder.dalej(); !blok.empty(); blok = dekoder.dalej()) licz(blok[0]);
class DekoderDzwieku {
 public:
  explicit DekoderDzwieku(const std::filesystem::path& plik, OpcjeDekodowania opcje = {});
  ~DekoderDzwieku();

  std::uint32_t czestotliwosc() const;
  std::uint16_t kanalow() const;
  std::uint16_t kanalow_nagrania() const;   // before they were mixed
  double poczatek() const;                  // seconds into the file, where pictures may lie before
  std::size_t spodziewanych_ramek() const;  // a hint for reserving: the file may lie

  // The next samples, a span for each channel, valid until the next call; empty at the end.
  WidokKanalow dalej();

 private:
  struct Stan;
  std::unique_ptr<Stan> stan_;
};

}  // namespace muravel
