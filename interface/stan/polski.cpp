// The Polish texts, screen by screen. "(many)" marks the plural that only Polish has.
#include <unordered_map>

#include "interface/stan/l10n.h"

namespace muravel::interfejs {
namespace {

constexpr std::pair<std::string_view, const char*> teksty[] = {
    // The road from dropped files to a project
    {"“{0}” is not a supported media file.\nAudio: WAV, AIFF, CAF, MP3, M4A, FLAC, AAC. Video: "
     "MOV, MP4, MKV.",
     "„{0}” to plik, którego program nie obsługuje.\nDźwięk: WAV, AIFF, CAF, MP3, M4A, FLAC, AAC. "
     "Wideo: MOV, MP4, MKV."},
    {"„{0}” has multiple audio tracks. When loading several clips at once, track selection is "
     "unavailable. Drop this file separately.",
     "„{0}” ma kilka ścieżek dźwiękowych. Przy kilku klipach naraz nie da się ich wybrać, więc "
     "wrzuć ten plik osobno."},
    {"checking whether the processor or the graphics card is faster, once on this computer",
     "sprawdzam, co na tym komputerze liczy szybciej: procesor czy karta graficzna; tylko ten raz"},
    {"now", "przed chwilą"},
    {"{0} min ago", "{0} min temu"},
    {"{0} hr ago", "{0} godz. temu"},
    {"1 day ago", "1 dzień temu"},
    {"{0} days ago", "{0} dni temu"},
    {"{0} wk ago", "{0} tyg. temu"},
    {"{0} mo ago", "{0} mies. temu"},
    {"1 yr ago", "1 rok temu"},
    {"{0} yr ago", "{0} lata temu"},

    // Failures of the core
    {"Synchronizing needs at least two files with sound.",
     "Do synchronizacji potrzebne są co najmniej dwa pliki z dźwiękiem."},
    {"One of the clips has no audio that could be read.",
     "Z jednego z klipów nie da się odczytać dźwięku."},
    {"Select at least one track", "Zaznacz choć jedną ścieżkę"},
    {"There is nothing to export.", "Nie ma czego eksportować."},
    {"Cannot open “{0}”. The file may be damaged, incomplete, open in another program, or only in "
     "OneDrive and not downloaded.\n"
     "Supported: WAV, AIFF, CAF, MP3, M4A, MOV, MP4, MKV, FLAC with AAC, MP3, PCM, ALAC, FLAC, "
     "Opus, Vorbis or AC-3 sound.\n"
     "Reason: {1}",
     "Nie umiem otworzyć „{0}”. Plik może być uszkodzony, niekompletny, otwarty w innym programie "
     "albo leżeć tylko w OneDrive, bez pobrania na ten komputer.\n"
     "Obsługiwane: WAV, AIFF, CAF, MP3, M4A, MOV, MP4, MKV, FLAC z dźwiękiem AAC, MP3, PCM, ALAC, "
     "FLAC, Opus, Vorbis albo AC-3.\n"
     "Powód: {1}"},
    {"The sound in “{0}” uses the {1} codec, which this computer cannot decode.\n"
     "Supported sound: AAC, MP3, PCM, ALAC, FLAC, Opus, Vorbis, AC-3. Convert the file, for "
     "example to MP4 with AAC sound.",
     "Dźwięk w „{0}” jest zapisany kodekiem {1}, którego ten komputer nie odczyta.\n"
     "Obsługiwany dźwięk: AAC, MP3, PCM, ALAC, FLAC, Opus, Vorbis, AC-3. Przekonwertuj plik, na "
     "przykład do MP4 z dźwiękiem AAC."},
    {"„{0}” has no audio. The app uses audio to calculate cuts.",
     "„{0}” nie ma ścieżki dźwiękowej, a program tnie po dźwięku."},
};

}  // namespace

const char* poPolsku(std::string_view tekst) {
  static const std::unordered_map<std::string_view, const char*> tablica(std::begin(teksty),
                                                                         std::end(teksty));
  const auto znaleziony = tablica.find(tekst);
  return znaleziony == tablica.end() ? nullptr : znaleziony->second;
}

}  // namespace muravel::interfejs
