// The way to the listener's ears: the system's default output device, or a stand-in that only
// keeps time.
#pragma once
#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>

#include "wspolne/blad.h"

namespace muravel {

struct FormatWyjscia {
  std::uint32_t czestotliwosc = 0;
  std::uint16_t kanalow = 0;
  friend bool operator==(const FormatWyjscia&, const FormatWyjscia&) = default;
};

// Whoever plays. The device calls it on a thread of its own, which must not wait and can't take an
// exception.
class Grajacy {
 public:
  virtual ~Grajacy() = default;

  // Fills the buffer with frames, channels interleaved. They will be heard after `opoznienie`.
  virtual void podaj(std::span<float> probki, std::uint16_t kanalow,
                     std::chrono::nanoseconds opoznienie) noexcept = 0;
  // The device is lost and asks for nothing more.
  virtual void utracone(const std::string& powod) noexcept = 0;
};

// Plays from its creation on; once it's destroyed nobody is called any more.
class WyjscieDzwieku {
 public:
  virtual ~WyjscieDzwieku() = default;
  virtual FormatWyjscia format() const = 0;
  // While it rests it asks for nothing, so that the computer can rest too.
  virtual void odpocznij([[maybe_unused]] bool tak) {}
};

// The system's sound is there, and says nothing. It may yet.
class WyjscieMilczy : public Blad {
  using Blad::Blad;
};

// Throws a Blad when there is no device, or when it can't be had: after 2 s at the latest.
std::unique_ptr<WyjscieDzwieku> domyslne_wyjscie(Grajacy& grajacy);

// Asks for sound at the pace of a real device and hands it to `sluchacz`.
std::unique_ptr<WyjscieDzwieku> wyjscie_bez_karty(
    Grajacy& grajacy, const FormatWyjscia& format,
    std::function<void(std::span<const float> probki)> sluchacz);

}  // namespace muravel
