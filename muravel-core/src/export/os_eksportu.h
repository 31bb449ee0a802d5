// An edit as every export starts from it: what lies where on the output's timeline. The sound of
// the same edit is a Sklejka (audio/sklejka.h).
#pragma once
#include "media/sonda.h"
#include "project/rekordy.h"
#include "synchro/mapa_czasu.h"

#include <cstdint>
#include <filesystem>
#include <optional>
#include <span>
#include <vector>

namespace muravel {

// A segment of the edit that takes time. Positions are samples.
struct OdcinekEksportu {
  std::int64_t r0 = 0, r1 = 0;
  std::int64_t pozycja = 0;  // where it starts on the output
  bool cisza = false;

  friend bool operator==(const OdcinekEksportu&, const OdcinekEksportu&) = default;
};

struct OsEksportu {
  std::vector<OdcinekEksportu> odcinki;
  std::uint64_t czestotliwosc = 0;  // samples per second
  std::int64_t dlugosc = 0;         // of the output, silences included
};

// A piece of one file on the output.
struct ElementOsi {
  std::optional<std::int64_t> naOsi;      // a camera's piece: where it lies in the main recording
  std::uint64_t indeks = 0;               // of the clip or camera
  std::int64_t wejscie = 0, wyjscie = 0;  // the range of its file
  std::int64_t pozycja = 0;               // where it starts on the output

  std::int64_t dlugosc() const { return wyjscie - wejscie; }
  // The sound that belongs to it: a camera's pictures go with the main recording's.
  std::uint64_t zrodlo_dzwieku() const { return naOsi ? 0 : indeks; }
  std::int64_t w_nagraniu() const { return naOsi.value_or(wejscie); }
  friend bool operator==(const ElementOsi&, const ElementOsi&) = default;
};

// A file that an export takes from: the recording, one of its clips, a camera or a sound recorder.
struct ZrodloEksportu {
  std::filesystem::path sciezka;
  OpisMediow opis;
  MapaCzasu mapa;                               // of a synchronised file
  bool wylaczone = false;                       // a hidden camera, a muted recorder
  std::optional<std::filesystem::path> kolory;  // its colour table

  // Its own time at a sample of the main recording.
  double czas(std::int64_t probka, std::uint64_t czestotliwosc) const {
    return mapa.wlasny(static_cast<double>(probka) / static_cast<double>(czestotliwosc));
  }
  // Its own time begins with its sound, which may be later than its file.
  double poczatek() const { return opis.dzwiek.empty() ? 0 : opis.dzwiek.front().poczatek; }
  double w_pliku(double czas) const { return poczatek() + czas; }
};

OsEksportu segmenty_z_zakresow(std::span<const Seg> segmenty, std::uint64_t czestotliwosc);

enum class Pliki { jeden, osobno_na_klip };

// The timeline of every file. Never one without elements: nothing to export gives no timeline at
// all. Fewer than two clips mean one recording.
std::vector<std::vector<ElementOsi>> os_montazu(const OsEksportu& os, std::span<const Klip> klipy,
                                                Pliki pliki);

// The edit cut where the shown camera changes, each change moved to the nearest frame. The main
// recording is camera 0; it also stands in where a camera recorded nothing.
std::vector<ElementOsi> tnij_na_ujeciach(const OsEksportu& os, std::span<const Ujecie> ujecia,
                                         std::span<const ZrodloEksportu> kamery,
                                         double klatek_na_sekunde);

// Of the sources' pictures the one with the most pixels, then frames, then bits per second.
std::optional<std::size_t> najlepszy_obraz(std::span<const std::optional<StrumienWideo>> obrazy);

}  // namespace muravel
