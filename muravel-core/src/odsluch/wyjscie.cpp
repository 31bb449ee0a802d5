/*
 * Decides where the sound of a Grajacy goes: to the default output, or, when the environment names
 * a file, to an output without a card whose samples are written there as WAV. The callback shares
 * ownership of the recording, so the file is finished when the last copy of that callback is gone.
 */
#include "audio/wav.h"
#include "odsluch/silnik.h"
#include "support/srodowisko.h"

namespace muravel {
namespace {

constexpr FormatWyjscia format_pliku{48000, 2};

// The file is whole once nobody listens any more.
class Nagranie {
 public:
  explicit Nagranie(const std::filesystem::path& plik)
      : pisarz_(plik, {format_pliku.kanalow, format_pliku.czestotliwosc}, 0,
                PisarzWav::Dlugosc::spodziewana) {}
  ~Nagranie() {
    bez_wyjatku([&] { pisarz_.zakoncz(); });
  }

  void dopisz(std::span<const float> probki) {
    bez_wyjatku([&] {
      for (std::size_t k = 0; k < kanaly_.size(); ++k) {
        kanaly_[k].clear();
        // With two channels, samples 0, 2, 4 go to channel 0 and samples 1, 3, 5 to channel 1.
        for (std::size_t i = k; i < probki.size(); i += kanaly_.size())
          kanaly_[k].push_back(probki[i]);
      }
      pisarz_.dopisz(kanaly_);
    });
  }

 private:
  template <class F>
  static void bez_wyjatku(F f) {
    try {
      f();
    } catch (const Blad&) {  // a full disk: nothing that the listener could hear
    }
  }

  PisarzWav pisarz_;
  Kanaly kanaly_ = Kanaly(format_pliku.kanalow);
};

}  // namespace

std::unique_ptr<WyjscieDzwieku> otworz_wyjscie(Grajacy& grajacy) {
  const auto& plik = srodowisko().wyjscie.tekst();
  if (!plik) return domyslne_wyjscie(grajacy);
  return wyjscie_bez_karty(
      grajacy, format_pliku,
      [nagranie = std::make_shared<Nagranie>(*plik)](auto probki) { nagranie->dopisz(probki); });
}

}  // namespace muravel
