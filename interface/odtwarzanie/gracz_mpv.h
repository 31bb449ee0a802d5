// One player of libmpv, for sound. Its events come on the interface's thread.
#pragma once
#include <mpv/client.h>

#include <QObject>
#include <functional>
#include <initializer_list>

namespace muravel::interfejs {

class GraczMpv {
 public:
  // Called for every event; may end this player.
  explicit GraczMpv(std::function<void(const mpv_event&)> naZdarzenie);
  GraczMpv(const GraczMpv&) = delete;
  GraczMpv& operator=(const GraczMpv&) = delete;
  ~GraczMpv();

  // Waits for nothing.
  void polecenie(std::initializer_list<const char*> slowa) const;
  void obserwuj(const char* wlasciwosc, mpv_format format) const;

 private:
  void zdarzenia();

  std::function<void(const mpv_event&)> naZdarzenie_;
  QObject watek_;  // the interface's
  mpv_handle* uchwyt_;
};

}  // namespace muravel::interfejs
