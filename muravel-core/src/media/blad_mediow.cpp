#include "media/blad_mediow.h"

#include <fmt/format.h>

#include "wspolne/tekst.h"

namespace muravel {

BladMediow BladMediow::nie_otwarto(const std::filesystem::path& plik, std::string_view powod) {
  return {
      Rodzaj::nie_otwarto,
      fmt::format("Cannot open “{}”. The file may be damaged, incomplete, open in another "
                  "program, or only in OneDrive and not downloaded.\n"
                  "Supported: WAV, AIFF, CAF, MP3, M4A, MOV, MP4, MKV, FLAC with AAC, MP3, PCM, "
                  "ALAC, FLAC, Opus, Vorbis or AC-3 sound.\n"
                  "Reason: {}",
                  nazwa_pliku(plik), powod)};
}

BladMediow BladMediow::bez_dzwieku(const std::filesystem::path& plik) {
  return {
      Rodzaj::bez_dzwieku,
      fmt::format("„{}” has no audio. The app uses audio to calculate cuts.", nazwa_pliku(plik))};
}

BladMediow BladMediow::nieznany_kodek(const std::filesystem::path& plik, std::string_view kodek) {
  return {Rodzaj::nieznany_kodek,
          fmt::format("The sound in “{}” uses the {} codec, which this computer cannot decode.\n"
                      "Supported sound: AAC, MP3, PCM, ALAC, FLAC, Opus, Vorbis, AC-3. Convert the "
                      "file, for example to MP4 with AAC sound.",
                      nazwa_pliku(plik), kodek)};
}

BladMediow BladMediow::brak_sciezki(std::int32_t indeks) {
  return {Rodzaj::brak_sciezki, fmt::format("ten plik nie ma ścieżki dźwiękowej {}", indeks)};
}

BladMediow BladMediow::ffmpeg(std::string_view tekst) {
  return {Rodzaj::ffmpeg, fmt::format("ffmpeg: {}", tekst)};
}

BladMediow BladMediow::przerwano() { return ffmpeg("export cancelled"); }

}  // namespace muravel
