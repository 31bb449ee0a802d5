/*
 * Plays without a device: a thread asks the player for 10 ms of sound at a time, hands it to the
 * listener and sleeps until the next turn is due.
 */
#include <stop_token>
#include <thread>
#include <vector>

#include "platforma/wyjscie_dzwieku.h"

namespace muravel {
namespace {

class WyjscieBezKarty : public WyjscieDzwieku {
 public:
  WyjscieBezKarty(Grajacy& grajacy, const FormatWyjscia& format,
                  std::function<void(std::span<const float>)> sluchacz)
      : format_(format),
        watek_([this, &grajacy, sluchacz = std::move(sluchacz)](const std::stop_token& koniec) {
          graj(grajacy, sluchacz, koniec);
        }) {}

  FormatWyjscia format() const override { return format_; }

 private:
  void graj(Grajacy& grajacy, const std::function<void(std::span<const float>)>& sluchacz,
            const std::stop_token& koniec) const {
    constexpr std::chrono::milliseconds okres(10);
    // A hundredth of a second: 48000 Hz with 2 channels gives 480 * 2 = 960 floats.
    std::vector<float> probki(std::size_t{format_.czestotliwosc} / 100 * format_.kanalow);
    for (auto chwila = std::chrono::steady_clock::now(); !koniec.stop_requested();) {
      grajacy.podaj(probki, format_.kanalow, okres);
      sluchacz(probki);
      // Counts from the planned time, not from now, so the time spent on a turn doesn't add up to
      // a drift.
      std::this_thread::sleep_until(chwila += okres);
    }
  }

  // Has to stand before the thread, which reads it as soon as it starts. The thread is destroyed
  // first, and its destructor asks it to stop and waits for it.
  FormatWyjscia format_;
  std::jthread watek_;
};

}  // namespace

std::unique_ptr<WyjscieDzwieku> wyjscie_bez_karty(
    Grajacy& grajacy, const FormatWyjscia& format,
    std::function<void(std::span<const float> probki)> sluchacz) {
  return std::make_unique<WyjscieBezKarty>(grajacy, format, std::move(sluchacz));
}

}  // namespace muravel
