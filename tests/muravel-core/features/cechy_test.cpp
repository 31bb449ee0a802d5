/*
 * Checks the 16 kHz resampling, the mel spectrum, the voice features and the full feature matrix
 * in two ways. Some tests compare results with stored reference cases, which bring their own
 * signals and tolerances are set per stage. The others need no reference: they compare a long
 * recording with a part of itself, with a run on one processor, or with reads of overlapping
 * ranges. Most matrix tests go through macierz_dzwieku, which builds features without words and
 * copies all rows out.
 */
#include "features/cechy.h"

#include <gmock/gmock.h>
#include <sched.h>

#include <cmath>
#include <limits>
#include <numeric>
#include <thread>

#include "features/glos.h"
#include "features/log_mel.h"
#include "features/probkowanie.h"
#include "odniesienia/wzorzec.h"

namespace muravel {
namespace {

using testing::FloatNear;
using testing::Pointwise;
using Wiersz = std::vector<float>;

WysokoscGlosu wysokosc(const nlohmann::json& przypadek) {
  return przypadek["wzgledna_wysokosc"] ? WysokoscGlosu::wzgledna : WysokoscGlosu::bezwzgledna;
}

// The fixture keeps some rows, by their index.
void porownaj(const Macierz<float>& wynik, const nlohmann::json& wiersze,
              const nlohmann::json& nazwa) {
  // The keys of the JSON object are row numbers written as text, hence stoul. Rows without a key
  // are not compared, so callers check the number of rows themselves where it matters.
  for (const auto& [i, oczekiwany] : wiersze.items())
    EXPECT_THAT(wynik.wiersz(std::stoul(i)), Pointwise(FloatNear(1e-4f), oczekiwany.get<Wiersz>()))
        << nazwa << ", row " << i;
}

std::vector<float> przeliczone(std::span<const float> probki, std::uint32_t czestotliwosc) {
  // The samples are copied into a recording with a single channel, because do_16k takes a
  // recording and not a span.
  DzwiekWPamieci dzwiek(Dzwiek{Kanaly{std::vector(probki.begin(), probki.end())}, czestotliwosc});
  return do_16k(dzwiek);
}

TEST(Cechy, ResamplingAgreesWithTheReference) {
  for (const auto& przypadek : wzorzec("do_16k"))
    EXPECT_THAT(przeliczone(sygnal(przypadek["probki"]), przypadek["czestotliwosc"]),
                Pointwise(FloatNear(1e-6f), przypadek["wynik"].get<Wiersz>()))
        << "from " << przypadek["czestotliwosc"];
}

// Long recordings are resampled in pieces. A later beginning moves their borders.
TEST(Cechy, ResamplingShowsNoPieces) {
  // At 48000 Hz this is 89.6 s, so about 29 s remain after the first 60 s are cut off below.
  std::vector<float> probki(4'300'000);
  // The squares reach about 1.8e13, which needs a 64-bit size_t. The remainder keeps each sample
  // from 0 up to, but not including, 1.
  for (std::size_t i = 0; i < probki.size(); ++i) probki[i] = float(i * i % 1009) / 1009;
  for (const std::uint32_t czestotliwosc : {16000U, 44100U, 48000U}) {
    const std::vector<float> cale = przeliczone(probki, czestotliwosc);
    // Whole seconds are cut off so that the cut falls on a whole output sample at each rate: 60 s
    // are 960000 samples at 16 kHz.
    const std::vector<float> dalsze =
        przeliczone(std::span(probki).subspan(60 * czestotliwosc), czestotliwosc);
    ASSERT_EQ(cale.size(), 60 * 16000 + dalsze.size());
    // The first second is left out, because the shortened recording has no earlier samples at its
    // beginning while the whole one does. From there on the values must be equal exactly, with no
    // tolerance.
    EXPECT_TRUE(std::equal(dalsze.begin() + 16000, dalsze.end(), cale.begin() + 61 * 16000))
        << czestotliwosc;
  }
}

TEST(Cechy, SpectrumAgreesWithTheReference) {
  for (const auto& przypadek : wzorzec("log_mel")) {
    const auto probki = sygnal(przypadek["probki"]);
    const auto okno = przypadek["okno"];
    Macierz<float> wynik(przypadek["wiersze"], pasm_mel);
    // A null window in the fixture becomes nullopt; a number is passed on as the window length.
    log_mel({przypadek["hop"], probki}, 0, wynik.dane, wynik.kolumn,
            okno.is_null() ? std::nullopt : std::optional<std::size_t>(okno));
    porownaj(wynik, przypadek["wynik"], przypadek["nazwa"]);
  }
}

TEST(Cechy, VoiceAgreesWithTheReference) {
  for (const auto& przypadek : wzorzec("cechy_dodatkowe")) {
    const auto probki = sygnal(przypadek["probki"]);
    const auto wynik = cechy_dodatkowe({przypadek["hop"], probki}, wysokosc(przypadek));
    ASSERT_EQ(wynik.wierszy, przypadek["ramek"]);
    porownaj(wynik, przypadek["wynik"], przypadek["nazwa"]);
  }
}

// Copies all rows into a matrix of its own, so the result doesn't depend on how long the source
// lives. The matrix starts with no rows, then the row count and the data are set together; they
// must agree for wiersz() to find its row.
Macierz<float> cala_macierz(const Wiersze& wiersze) {
  Macierz<float> wynik(0, wiersze.kolumn);
  wynik.wierszy = wiersze.wierszy;
  const std::span<const float> liczby = wiersze.czytaj(0, wiersze.wierszy);
  wynik.dane.assign(liczby.begin(), liczby.end());
  return wynik;
}

TEST(Cechy, MatrixAgreesWithTheReference) {
  for (const auto& przypadek : wzorzec("macierz")) {
    std::vector<Word> slowa;
    for (const auto& slowo : przypadek["slowa"])
      slowa.push_back({.start = slowo["start"], .conf = slowo["conf"]});
    std::vector<Utterance> wypowiedzi;
    for (const auto& wypowiedz : przypadek["wypowiedzi"])
      wypowiedzi.push_back({.start = wypowiedz["start"], .end = wypowiedz["end"]});
    const std::vector<std::vector<std::uint64_t>> grupy = przypadek["grupy"];
    // Each extra cell gets a different number, so a swapped row or column would show in the
    // comparison. With no extra columns a null pointer is passed instead of an empty matrix.
    Macierz<float> dalsze(przypadek["kontekst"].size(), przypadek["dalszych_kolumn"]);
    std::iota(dalsze.dane.begin(), dalsze.dane.end(), 0.0f);

    const auto probki = sygnal(przypadek["probki"]);
    CechyAkustyczne akustyczne({przypadek["hop"], probki, slowa, wypowiedzi, grupy},
                               wysokosc(przypadek), dalsze.kolumn ? &dalsze : nullptr);
    const auto cechy = cala_macierz(akustyczne.wiersze());
    ASSERT_EQ(cechy.wierszy, przypadek["kontekst"].size());
    // The twelve context columns are compared in every frame and more strictly, to 1e-6. The other
    // columns are compared just in the rows the fixture keeps.
    for (std::size_t i = 0; i < cechy.wierszy; ++i)
      EXPECT_THAT(cechy.wiersz(i).subspan(kolumny_cech::kontekst, 12),
                  Pointwise(FloatNear(1e-6f), przypadek["kontekst"][i].get<Wiersz>()))
          << przypadek["nazwa"] << ", frame " << i;
    porownaj(cechy, przypadek["cale"], przypadek["nazwa"]);
  }
}

std::vector<float> szum(std::size_t probek) {
  return sygnal({{"czestotliwosc", 16000},
                 {"probek", probek},
                 {"skladniki", {{{"szum", 1}, {"glosnosc", 0.3}}}}});
}

CechyAkustyczne cechy_dzwieku(std::span<const float> probki) {
  return {{.hop = 160, .probki = probki}, WysokoscGlosu::bezwzgledna};
}

Macierz<float> macierz_dzwieku(std::span<const float> probki) {
  // The temporary features live until the end of this expression, long enough for cala_macierz to
  // copy the rows.
  return cala_macierz(cechy_dzwieku(probki).wiersze());
}

// Long recordings are computed in pieces, on every processor there is.
TEST(Cechy, NeitherPiecesNorProcessorsShow) {
  const auto probki = szum(160 * 5000);
  const auto cale = macierz_dzwieku(probki);

  constexpr std::size_t od = 3700;
  // The excerpt begins at sample 592000, so row 4000 of the whole is its row 300. The rows
  // compared lie 3 s or more from that new beginning, where the excerpt lacks the sound before it.
  const auto wycinek = macierz_dzwieku(std::span(probki).subspan(od * 160));
  for (std::size_t i = 4000; i < 4200; ++i)
    ASSERT_THAT(wycinek.wiersz(i - od), Pointwise(FloatNear(1e-5f), cale.wiersz(i))) << i;

  // The limit to one processor holds for the calling thread and for those it starts. A separate
  // thread takes it along when it ends, so later tests still have all processors. Here the values
  // must be identical, not just near.
  std::thread([&] {
    cpu_set_t jeden;
    CPU_ZERO(&jeden);
    CPU_SET(sched_getcpu(), &jeden);
    ASSERT_EQ(sched_setaffinity(0, sizeof jeden, &jeden), 0);
    EXPECT_EQ(macierz_dzwieku(probki).dane, cale.dane);
  }).join();
}

TEST(Cechy, HoursAreReadInWindows) {
  constexpr std::size_t ramek = 40000;  // more than are made at once
  // The 400 samples beyond the last full hop give the frame with index 40000, which the range
  // ending at 40001 reads; the end of a range is exclusive.
  const auto probki = szum(160 * ramek + 400);
  const auto cale = macierz_dzwieku(probki);
  CechyAkustyczne cechy = cechy_dzwieku(probki);
  const Wiersze okna = cechy.wiersze();
  // The ranges overlap and the last goes back near the beginning, so rows that were read past must
  // come out the same when asked for again.
  for (const auto& [od, ku] : {std::pair(0, 9000), {7000, 33000}, {32000, 40001}, {100, 200}})
    EXPECT_TRUE(std::ranges::equal(okna.czytaj(od, ku), Wiersze(cale).czytaj(od, ku)))
        << od << " to " << ku;
}

TEST(Cechy, DamagedSamplesSpoilNothing) {
  auto probki = szum(16000);
  // With a hop of 160 the damage lies around frames 18 and 56, but the whole matrix must be
  // finite, because one bad value could spread through any sum over frames.
  probki[3000] = std::numeric_limits<float>::quiet_NaN();
  probki[9000] = std::numeric_limits<float>::infinity();
  EXPECT_THAT(macierz_dzwieku(probki).dane,
              testing::Each(testing::Truly([](float x) { return std::isfinite(x); })));
}

}  // namespace
}  // namespace muravel
