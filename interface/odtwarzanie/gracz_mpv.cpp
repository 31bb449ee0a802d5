/*
 * Owns one libmpv player and brings its events to the given function on the interface's thread.
 * The library's wakeup only queues a call of zdarzenia(), which then empties the event queue in
 * one go. Commands go out asynchronously, so their effects are seen in later events.
 */
#include "interface/odtwarzanie/gracz_mpv.h"

#include <QPointer>
#include <stdexcept>
#include <vector>

#include "interface/podstawy/bledy.h"

namespace muravel::interfejs {

GraczMpv::GraczMpv(std::function<void(const mpv_event&)> naZdarzenie)
    : naZdarzenie_(std::move(naZdarzenie)), uchwyt_(mpv_create()) {
  if (!uchwyt_) throw std::runtime_error("libmpv: no player");
  for (const auto [opcja, wartosc] : {std::pair{"vid", "no"},
                                      {"ao", "pulse,alsa,null"},
                                      {"config", "no"},
                                      {"terminal", "no"},
                                      {"input-default-bindings", "no"}})
    mpv_set_option_string(uchwyt_, opcja, wartosc);
  // No destructor runs for an object whose constructor throws, so the handle has to be ended here.
  if (const int kod = mpv_initialize(uchwyt_); kod < 0) {
    mpv_terminate_destroy(uchwyt_);
    throw std::runtime_error(std::string("libmpv: ") + mpv_error_string(kod));
  }
  // Called by threads of the library: only passes the word on.
  mpv_set_wakeup_callback(
      uchwyt_,
      [](void* kto) {
        auto& gracz = *static_cast<GraczMpv*>(kto);
        QMetaObject::invokeMethod(
            &gracz.watek_, [&gracz] { gracz.zdarzenia(); }, Qt::QueuedConnection);
      },
      this);
}

GraczMpv::~GraczMpv() {
  // First no more wakeups, which would use a dying object. Calls already queued are dropped with
  // watek_, their receiver.
  mpv_set_wakeup_callback(uchwyt_, nullptr, nullptr);
  mpv_terminate_destroy(uchwyt_);
}

void GraczMpv::polecenie(std::initializer_list<const char*> slowa) const {
  std::vector<const char*> argumenty(slowa);
  argumenty.push_back(nullptr);
  mpv_command_async(uchwyt_, 0, argumenty.data());
}

void GraczMpv::obserwuj(const char* wlasciwosc, mpv_format format) const {
  mpv_observe_property(uchwyt_, 0, wlasciwosc, format);
}

void GraczMpv::zdarzenia() {
  // The function may destroy this player while it runs. The loop therefore watches watek_ through
  // a QPointer and calls a copy of the function, which outlives the member.
  const QPointer<QObject> zyje(&watek_);
  const auto powiedz = naZdarzenie_;
  while (zyje) {
    const mpv_event& zdarzenie = *mpv_wait_event(uchwyt_, 0);
    if (zdarzenie.event_id == MPV_EVENT_NONE) return;
    strzez([&] { powiedz(zdarzenie); });  // those left in the queue would wake nobody
  }
}

}  // namespace muravel::interfejs
