#include "media/eksport_dzwieku.h"

#include "media/koder_dzwieku.h"

namespace muravel {
namespace {

void eksportuj(ZrodloDzwieku& dzwiek, const std::filesystem::path& cel, const char* format,
               const KodekDzwieku& kodek, const std::function<bool()>& przerwano) {
  zapisujac_plik([&] {
    Kontener kontener(cel, format, przerwano);
    KoderDzwieku koder(kontener, dzwiek, kodek);
    kontener.zapisz_naglowek();
    koder.zakoncz();
    kontener.zakoncz();
  });
}

}  // namespace

void eksport_m4a(ZrodloDzwieku& dzwiek, const std::filesystem::path& cel,
                 const std::function<bool()>& przerwano) {
  eksportuj(dzwiek, cel, "ipod", {"aac", AV_SAMPLE_FMT_FLTP, 256'000}, przerwano);
}

void zapisz_flac(ZrodloDzwieku& dzwiek, const std::filesystem::path& cel,
                 const std::function<bool()>& przerwano) {
  eksportuj(dzwiek, cel, "flac", {"flac", AV_SAMPLE_FMT_S32}, przerwano);
}

}  // namespace muravel
