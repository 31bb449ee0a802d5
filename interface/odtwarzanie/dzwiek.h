#pragma once
#include <functional>
#include <memory>
#include <string>

namespace muravel::interfejs {

// Plays one sound file at a time.
class OdtwarzaczDzwieku {
 public:
  enum class Koniec { odtworzony, nieudany };

  // Told when a file has ended by itself, or couldn't be played; not after `stop`.
  explicit OdtwarzaczDzwieku(std::function<void(Koniec)> naKoniec);
  ~OdtwarzaczDzwieku();

  void graj(const std::string& plik);
  void stop();

 private:
  struct Mpv;
  std::unique_ptr<Mpv> mpv_;
};

}  // namespace muravel::interfejs
