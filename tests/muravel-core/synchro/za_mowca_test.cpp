#include "synchro/za_mowca.h"

#include <fmt/format.h>
#include <gmock/gmock.h>

namespace muravel {
namespace {

struct Mowa {
  double od, do_;
};

// A microphone at -60 dB, 30 dB louder while somebody speaks into it.
AktywnoscMikrofonu mikrofon(std::int32_t kamera, const std::vector<Mowa>& mowa) {
  AktywnoscMikrofonu wynik{std::vector<float>(400, -60), kamera};  // 20 seconds
  for (const auto& [od, do_] : mowa)
    std::fill(wynik.glosnosc.begin() + int(od * 20), wynik.glosnosc.begin() + int(do_ * 20), -30);
  return wynik;
}

std::string plan(const std::vector<AktywnoscMikrofonu>& mikrofony,
                 std::optional<std::int32_t> szeroka = {}) {
  std::string wynik;
  for (const Ujecie& ujecie : plan_za_mowca(mikrofony, szeroka))
    wynik += fmt::format("{:.2f}:{} ", ujecie.od, ujecie.kamera);
  return wynik;
}

TEST(ZaMowca, TheCameraChangesJustBeforeANewSpeakerWhoGoesOn) {
  // The smoothed curve rises 0.1 s before the speech does.
  EXPECT_EQ(plan({mikrofon(0, {{1, 4}, {7, 10}}), mikrofon(1, {{4, 7}, {10, 13}})}),
            "0.00:0 3.85:1 6.85:0 9.85:1 ");
  EXPECT_EQ(plan({mikrofon(0, {{1, 9}}), mikrofon(1, {{9.2, 9.7}, {12, 12.6}})}), "0.00:0 ");
  // Never within two seconds of the last change.
  EXPECT_EQ(plan({mikrofon(0, {{1, 5}, {6, 12}}), mikrofon(1, {{5, 6}})}), "0.00:0 4.85:1 6.85:0 ");
}

TEST(ZaMowca, TheWideCameraShowsSeveralSpeakersAndLongSilence) {
  EXPECT_EQ(plan({mikrofon(0, {{3, 18}}), mikrofon(1, {{8, 11}})}, 2),
            "0.00:2 2.85:0 7.95:2 10.75:0 ");
  EXPECT_EQ(plan({mikrofon(0, {{3, 8}}), mikrofon(1, {})}, 2), "0.00:2 2.85:0 11.80:2 ");
}

TEST(ZaMowca, WithoutAnythingToHearTheFirstCameraStays) {
  EXPECT_EQ(plan({}), "0.00:0 ");
  EXPECT_EQ(plan({{{}, 1}}), "0.00:0 ");
  EXPECT_EQ(plan({mikrofon(1, {}), mikrofon(2, {})}), "0.00:0 ");
}

}  // namespace
}  // namespace muravel
