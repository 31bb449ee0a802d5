// A small project with all its files.
#pragma once
#include <fstream>

#include "platforma/pliki.h"
#include "project/biblioteka.h"

namespace muravel {

// Two seconds at 48000 samples a second are 96000 samples, so the one segment covers the whole
// recording.
inline AnalysisResult analiza_probna() {
  AnalysisResult analiza;
  analiza.name = "wywiad.wav";
  analiza.sampleRate = 48000;
  analiza.duration = 2;
  analiza.peakStep = 512;
  // -128 and 127 are the ends of a signed byte's range, so peaks that lose their sign in a file no
  // longer compare equal in jest_caly().
  analiza.lo = {-128, -1};
  analiza.hi = {0, 127};
  analiza.prob = {0.25f, 1.0f};
  analiza.segments = {{.r0 = 0, .r1 = 96000}};
  analiza.words = {{.w = "żółw", .start = 0.5, .end = 1, .conf = 0.9, .min_conf = 0.8}};
  analiza.utterances = {{.start = 0.5,
                         .end = 1,
                         .text = "żółw",
                         .tokens = {"żółw"},
                         .nWords = 1,
                         .script = Skrypt{1, 2, 0.5}}};
  analiza.takeGroups = {{0}};
  analiza.mode = "scripted";
  analiza.modelID = "korund";
  return analiza;
}

// With another playhead the montage differs from the one that projekt_probny() wrote, which lets a
// test tell later work from the first state.
inline Montaz montaz_probny(double playhead = 0) {
  return {.segments = {{.r0 = 0, .r1 = 48000}, {.r0 = 0, .r1 = 4800, .cisza = true}},
          .playhead = playhead};
}

// A project of nothing but this description.
inline void wstaw_projekt(const std::filesystem::path& projekty, const Projekt& projekt) {
  std::filesystem::create_directories(projekty / projekt.id);
  zapisz_opis(projekty, projekt);
}

// The description comes back as nowy_projekt() made it, with the id that tests use to find the
// folder again.
inline Projekt projekt_probny(const std::filesystem::path& projekty, std::string nazwa = "Wywiad") {
  const Projekt projekt = nowy_projekt(projekty, {.nazwa = std::move(nazwa), .trwanie = 2},
                                       analiza_probna(), montaz_probny());
  // A file in a subfolder, so a move that took along just the description, the montage and the
  // analysis would fail jest_caly().
  std::filesystem::create_directory(projekty / projekt.id / "kolory");
  std::ofstream(projekty / projekt.id / "kolory" / "film.cube") << "LUT_3D_SIZE 2\n";
  return projekt;
}

// As if nobody had changed anything in the folder for two days.
inline void postarz(const std::filesystem::path& katalog) {
  const auto dawno = std::filesystem::file_time_type::clock::now() - std::chrono::hours(48);
  // The iterator doesn't give the folder itself, which keeps its time. Links are left out because
  // setting the time would follow them to their target, such as /proc/version.
  for (const auto& wpis : std::filesystem::recursive_directory_iterator(katalog))
    if (!wpis.is_symlink()) std::filesystem::last_write_time(wpis, dawno);
}

// That everything which projekt_probny() wrote is there and can be read.
inline bool jest_caly(const std::filesystem::path& projekty, const std::string& id) {
  // The description has just to be readable, so a changed name passes; a montage with another
  // playhead than 0 doesn't.
  return wczytaj_opis(projekty, id) && wczytaj_montaz(projekty, id) == montaz_probny() &&
         wczytaj_analize(projekty, id) == analiza_probna() &&
         caly_plik(projekty / id / "kolory" / "film.cube") == "LUT_3D_SIZE 2\n";
}

}  // namespace muravel
