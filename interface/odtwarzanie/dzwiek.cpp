#include "interface/odtwarzanie/dzwiek.h"

#include <mpv/client.h>

#include <QObject>

#include "interface/podstawy/bledy.h"

namespace muravel::interfejs {

struct OdtwarzaczDzwieku::Mpv {
  explicit Mpv(std::function<void(Koniec)> f) : naKoniec(std::move(f)), uchwyt(mpv_create()) {
    if (!uchwyt) throw std::runtime_error("libmpv: no player");
    for (const auto [opcja, wartosc] : {std::pair{"vid", "no"},
                                        {"ao", "pulse,alsa,null"},
                                        {"config", "no"},
                                        {"terminal", "no"},
                                        {"input-default-bindings", "no"}})
      mpv_set_option_string(uchwyt, opcja, wartosc);
    if (const int kod = mpv_initialize(uchwyt); kod < 0) {
      mpv_terminate_destroy(uchwyt);
      throw std::runtime_error(std::string("libmpv: ") + mpv_error_string(kod));
    }
    // Called by threads of the library: only passes the word on.
    mpv_set_wakeup_callback(
        uchwyt,
        [](void* kto) {
          auto& mpv = *static_cast<Mpv*>(kto);
          QMetaObject::invokeMethod(
              &mpv.watek, [&mpv] { strzez([&] { mpv.zdarzenia(); }); }, Qt::QueuedConnection);
        },
        this);
  }
  ~Mpv() {
    mpv_set_wakeup_callback(uchwyt, nullptr, nullptr);
    mpv_terminate_destroy(uchwyt);
  }

  void polecenie(std::initializer_list<const char*> slowa) const {
    std::vector<const char*> argumenty(slowa);
    argumenty.push_back(nullptr);
    mpv_command_async(uchwyt, 0, argumenty.data());
  }

  void zdarzenia() {
    while (true) {
      const mpv_event& zdarzenie = *mpv_wait_event(uchwyt, 0);
      if (zdarzenie.event_id == MPV_EVENT_NONE) return;
      if (zdarzenie.event_id != MPV_EVENT_END_FILE) continue;
      const auto powod = static_cast<mpv_event_end_file*>(zdarzenie.data)->reason;
      if (powod != MPV_END_FILE_REASON_EOF && powod != MPV_END_FILE_REASON_ERROR) continue;
      const auto powiedz = naKoniec;  // may delete this player
      return powiedz(powod == MPV_END_FILE_REASON_EOF ? Koniec::odtworzony : Koniec::nieudany);
    }
  }

  std::function<void(Koniec)> naKoniec;
  QObject watek;  // the interface's
  mpv_handle* uchwyt;
};

OdtwarzaczDzwieku::OdtwarzaczDzwieku(std::function<void(Koniec)> naKoniec)
    : mpv_(std::make_unique<Mpv>(std::move(naKoniec))) {}
OdtwarzaczDzwieku::~OdtwarzaczDzwieku() = default;

void OdtwarzaczDzwieku::graj(const std::string& plik) {
  mpv_->polecenie({"loadfile", plik.c_str(), "replace"});
}
void OdtwarzaczDzwieku::stop() { mpv_->polecenie({"stop"}); }

}  // namespace muravel::interfejs
