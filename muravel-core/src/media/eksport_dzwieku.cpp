/*
 * Encodes a sound source into a new M4A or FLAC file through one routine, given the container,
 * codec and sample format by its two callers.
 */
#include "media/eksport_dzwieku.h"

#include "media/koder_dzwieku.h"

namespace muravel {
namespace {

void eksportuj(ZrodloDzwieku& dzwiek, const std::filesystem::path& cel, const char* format,
               const KodekDzwieku& kodek, const Przerwanie& przerwanie) {
  zapisujac_plik([&] {
    Kontener kontener(cel, format, przerwanie);
    KoderDzwieku koder(kontener, dzwiek, kodek);
    kontener.zapisz_naglowek();
    koder.zakoncz();
    // Must come last: it writes the trailer and only then replaces an earlier file.
    kontener.zakoncz();
  });
}

}  // namespace

void eksport_m4a(ZrodloDzwieku& dzwiek, const std::filesystem::path& cel,
                 const Przerwanie& przerwanie) {
  eksportuj(dzwiek, cel, "ipod", {"aac", AV_SAMPLE_FMT_FLTP, 256'000}, przerwanie);
}

void zapisz_flac(ZrodloDzwieku& dzwiek, const std::filesystem::path& cel) {
  eksportuj(dzwiek, cel, "flac", {"flac", AV_SAMPLE_FMT_S32}, {});
}

}  // namespace muravel
