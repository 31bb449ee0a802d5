// Sound as the core holds it: full scale is ±1, every channel its own run of samples, all equally
// long.
#pragma once
#include "wspolne/liczby.h"

#include <algorithm>
#include <cstdint>
#include <numbers>
#include <span>
#include <vector>

namespace muravel {

using Kanaly = std::vector<std::vector<float>>;
using WidokKanalow = std::span<const std::span<const float>>;

inline std::vector<std::span<const float>> widok(const Kanaly& kanaly) {
  return {kanaly.begin(), kanaly.end()};
}

struct Dzwiek {
  Kanaly kanaly;
  std::uint32_t czestotliwosc = 0;  // samples per second

  std::size_t ramek() const { return kanaly.empty() ? 0 : kanaly.front().size(); }
};

// Surround sound has its middle, where people speak in films, on its third channel. Whoever hears
// only two channels hears that one in both, so loud.
inline constexpr std::size_t kanal_srodka = 2;
inline constexpr float srodek_w_stereo = std::numbers::sqrt2_v<float> / 2;

// How much of a long sound is worked on at once: few enough to stay in the processor's cache.
inline constexpr std::int64_t ramek_na_raz = 16384;

// Room for about so many samples. When that is more than there is, the sound itself may still fit.
void zarezerwuj(std::vector<float>& probki, std::size_t spodziewanych);

// A sample as an integer of that many bits; beyond full scale it is clipped.
template <int bity>
std::int32_t calkowita_probka(float x) {
  constexpr float skala = 1 << (bity - 1);
  return nasycona<std::int32_t>(std::clamp(polowa_od_zera(x * skala), -skala, skala - 1));
}

// The mean of all channels.
std::vector<float> do_mono(const Kanaly& kanaly);

// Adds a sound to a mix, from that frame of the mix on. One with fewer channels repeats its last
// one.
void domiksuj(Kanaly& miks, std::size_t od, WidokKanalow dzwiek, float gain);

// Sound that is read by position, a span at a time: a file, a recording in memory, or the edit of
// another source. One thread at a time.
class ZrodloDzwieku {
 public:
  virtual ~ZrodloDzwieku() = default;

  virtual std::size_t kanalow() const = 0;
  virtual std::uint32_t czestotliwosc() const = 0;
  virtual std::int64_t ramek() const = 0;

  // As many of the frames from `od` on as there are; an `od` below 0 counts as 0. Throws when what
  // should be there can't be read.
  virtual Kanaly czytaj(std::int64_t od, std::int64_t ile) = 0;

 protected:
  struct Odcinek {
    std::int64_t od, ile;
  };
  Odcinek istniejacy(std::int64_t od, std::int64_t ile) const;  // by the rule of `czytaj`
};

// Exactly the frames [od, od + ile): silence lies around the sound.
Kanaly z_cisza_dokola(ZrodloDzwieku& dzwiek, std::int64_t od, std::int64_t ile);

class DzwiekWPamieci : public ZrodloDzwieku {
 public:
  explicit DzwiekWPamieci(Dzwiek dzwiek) : dzwiek_(std::move(dzwiek)) {}

  std::size_t kanalow() const override { return dzwiek_.kanaly.size(); }
  std::uint32_t czestotliwosc() const override { return dzwiek_.czestotliwosc; }
  std::int64_t ramek() const override { return static_cast<std::int64_t>(dzwiek_.ramek()); }
  Kanaly czytaj(std::int64_t od, std::int64_t ile) override;

 private:
  Dzwiek dzwiek_;
};

}  // namespace muravel
