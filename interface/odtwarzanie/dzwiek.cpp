/*
 * Plays sound files through libmpv and turns its end-of-file events into one of two outcomes for
 * the callback. Other reasons for an end, such as a stop, are passed over.
 */
#include "interface/odtwarzanie/dzwiek.h"

#include "interface/odtwarzanie/gracz_mpv.h"

namespace muravel::interfejs {

struct OdtwarzaczDzwieku::Mpv : GraczMpv {
  explicit Mpv(std::function<void(Koniec)> naKoniec)
      : GraczMpv([naKoniec = std::move(naKoniec)](const mpv_event& zdarzenie) {
          if (zdarzenie.event_id != MPV_EVENT_END_FILE) return;
          // The data has this type only for the event checked above.
          const auto powod = static_cast<mpv_event_end_file*>(zdarzenie.data)->reason;
          if (powod == MPV_END_FILE_REASON_EOF) naKoniec(Koniec::odtworzony);
          if (powod == MPV_END_FILE_REASON_ERROR) naKoniec(Koniec::nieudany);
        }) {}
};

OdtwarzaczDzwieku::OdtwarzaczDzwieku(std::function<void(Koniec)> naKoniec)
    : mpv_(std::make_unique<Mpv>(std::move(naKoniec))) {}
// Defined here because `unique_ptr` needs the complete `Mpv` to delete it.
OdtwarzaczDzwieku::~OdtwarzaczDzwieku() = default;

void OdtwarzaczDzwieku::graj(const std::string& plik) {
  mpv_->polecenie({"loadfile", plik.c_str(), "replace"});
}
void OdtwarzaczDzwieku::stop() { mpv_->polecenie({"stop"}); }

}  // namespace muravel::interfejs
