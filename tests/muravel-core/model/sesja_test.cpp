/*
 * Opens ONNX files in sessions, runs them on silence and checks what comes back: outputs by name,
 * errors that tell the file or the device, and what the process keeps or leaves behind, such as
 * sockets, files and memory. Most tests go through zbuduj_sesje(); the one for checked outputs
 * fills WyjsciaModelu by hand and needs no model.
 */
#include "model/sesja.h"

#include <gmock/gmock.h>

#include <array>
#include <fstream>

#include "foldery.h"
#include "katalog_probny.h"
#include "nowy_proces.h"
#include "platforma/pamiec.h"
#include "tekst_bledu.h"

namespace muravel {
namespace {

using testing::ElementsAre;

TEST(Sesja, AModelThatCannotBeOpenedIsNamed) {
  const KatalogProbny katalog;
  const std::string plik = (katalog / "model.onnx").string();
  EXPECT_EQ(tekst_bledu([&] { zbuduj_sesje(plik, Urzadzenie::procesor); }),
            plik + " (CPU): File at `" + plik + "` does not exist");
  // The same path now holds a file that can be read but not parsed. What follows the prefix is the
  // runtime's own text, so it is left open.
  std::ofstream(plik) << "not a model";
  EXPECT_THAT(tekst_bledu([&] { zbuduj_sesje(plik, Urzadzenie::procesor); }),
              testing::StartsWith(plik + " (CPU): "));
}

int gniazda() {
  int ile = 0;
  for (const auto& wpis : std::filesystem::directory_iterator("/proc/self/fd")) {
    std::error_code zamkniete;
    // With an error_code, a descriptor that was closed during the listing gives an empty path
    // instead of an exception, and so adds 0.
    ile += std::filesystem::read_symlink(wpis, zamkniete).native().starts_with("socket:");
  }
  return ile;
}

// The runtime told its maker of every analysis: a number of this computer, the program's path, the
// models and their times. It kept them in the user's cache until they could leave.
TEST(Sesja, NobodyIsToldOfIt) {
  const KatalogProbny dom;
  w_nowym_procesie([&] {
    // Each place where a cache might be written now leads to the empty directory, so a file left
    // by the runtime would be found there at the end. setenv() acts on the whole process, which is
    // why this stands inside the lambda.
    for (const char* zmienna : {"HOME", "TMPDIR", "XDG_CACHE_HOME", "XDG_DATA_HOME"})
      setenv(zmienna, dom.sciezka().c_str(), 1);
    // Sockets that are open already are not the session's doing, so the later count is compared
    // with this one and not with 0.
    const int dotad = gniazda();
    const Sesja sesja =
        zbuduj_sesje(modele_probne / "parakeet-onnx/nemo128.onnx", Urzadzenie::procesor);
    const std::array<float, 400> cisza{};
    const std::array<std::int64_t, 1> ile = {400};
    sesja.uruchom({{"waveforms", Tensor(cisza, {1, 400})}, {"waveforms_lens", Tensor(ile, {1})}},
                  {"features"});
    EXPECT_EQ(gniazda(), dotad);
    EXPECT_TRUE(std::filesystem::is_empty(dom.sciezka()));
  });
}

TEST(Sesja, NothingFallsBackFromTheGraphicsCard) {
  const auto na_karcie = [] {
    zbuduj_sesje(modele_probne / "parakeet-onnx/nemo128.onnx", Urzadzenie::karta);
  };
  // The message begins with the device and has no path, unlike that of a file which fails on the
  // processor.
  const std::string blad = "DirectML: DirectML is not supported in this build of ONNX Runtime";
  EXPECT_EQ(tekst_bledu(na_karcie), blad);
}

TEST(Sesja, RunsByNameAndAsksOnlyForWhatTheModelHas) {
  const Sesja sesja =
      zbuduj_sesje(modele_probne / "parakeet-onnx/nemo128.onnx", Urzadzenie::procesor,
                   {.arena = false, .optymalizacja = Optymalizacja::bez, .przepakowanie = false});
  const std::array<float, 400> cisza{};
  const std::array<std::int64_t, 1> ile = {400};
  const Tensor waveforms(cisza, {1, 400}), waveforms_lens(ile, {1});
  // Asking for an output the model lacks does not fail the run. The error comes when wez() is
  // called for it, while znajdz() answers with a null pointer. A missing input does fail the run.
  const WyjsciaModelu wyjscia = sesja.uruchom(
      {{"waveforms", waveforms}, {"waveforms_lens", waveforms_lens}}, {"features", "prosody"});
  EXPECT_THAT(wyjscia.wez("features").ksztalt(), ElementsAre(1, 128, 3));
  EXPECT_EQ(wyjscia.znajdz("features_lens"), nullptr);  // nobody asked for it
  EXPECT_EQ(tekst_bledu([&] { wyjscia.wez("prosody"); }), "brak wyjścia prosody");
  EXPECT_THROW(sesja.uruchom({{"waveforms", waveforms}}, {"features"}), BladOnnx);
}

TEST(Sesja, OutputsAreCheckedBeforeTheyAreRead) {
  const std::array<float, 6> liczby = {1, 2, 3, 4, 5, 6};
  const std::array<std::int64_t, 1> calkowita = {7};
  WyjsciaModelu wyjscia;
  wyjscia.dodaj("prob", Tensor(liczby, {2, 3}));
  wyjscia.dodaj("ile", Tensor(calkowita, {1}));

  // The expected number is compared with the elements of the whole tensor, 2 * 3 = 6, and not with
  // its first dimension. A missing name gives no value; a wrong number or another element type
  // throws.
  EXPECT_THAT(*wyjscie_modelu_f32(wyjscia, "prob", 6), ElementsAre(1, 2, 3, 4, 5, 6));
  EXPECT_EQ(wyjscie_modelu_f32(wyjscia, "offset", 6), std::nullopt);
  EXPECT_EQ(tekst_bledu([&] { wyjscie_modelu_f32(wyjscia, "prob", 5); }),
            "prob ma 6 ramek, oczekiwano 5");
  EXPECT_THROW(wyjscie_modelu_f32(wyjscia, "ile", 1), BladOnnx);

  EXPECT_THAT(wyjscia.pierwsze_f32("prob", 2), ElementsAre(1, 2));
  EXPECT_EQ(tekst_bledu([&] { wyjscia.pierwsze_f32("prob", 7); }), "prob ma 6 ramek, oczekiwano 7");
  EXPECT_THROW(Tensor(liczby, {7}), BladOnnx);  // a shape larger than the memory
}

#if !__has_feature(address_sanitizer) && !__has_feature(thread_sanitizer)  // they keep memory
// The weights of a dropped recogniser, gigabytes, stayed with the process until it ended.
TEST(Sesja, DroppingAModelGivesMemoryBackToTheSystem) {
  constexpr std::size_t blok = 100'000, blokow = 1000;
  std::vector<std::string> wagi;
  // A block of 100,000 bytes lies below the 128 KiB from which glibc by default gives a block its
  // own mapping, so these come from the heap and may stay with the process once freed.
  for (std::size_t i = 0; i < blokow; ++i) wagi.emplace_back(blok, 'w');
  const std::uint64_t przedtem = pamiec_procesu()->teraz;
  wagi.erase(wagi.begin(), wagi.end() - 1);  // the last one holds the place of the others
  // The session is a temporary and is dropped at the end of this statement. At least half of the
  // 100 MB has to be gone afterwards, which leaves room for what loading the model keeps.
  zbuduj_sesje(modele_probne / "parakeet-onnx/nemo128.onnx", Urzadzenie::procesor);
  EXPECT_LT(pamiec_procesu()->teraz, przedtem - blok * blokow / 2);
}
#endif

}  // namespace
}  // namespace muravel
