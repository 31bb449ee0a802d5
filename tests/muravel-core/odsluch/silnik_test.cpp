/*
 * Plays edits through Silnik into a sound card made of code, and compares what comes out sample by
 * sample. The test is the device: sound moves on when it calls wez(), directly or through
 * sluchaj(), while the engine renders at its own pace, so conditions are waited for with
 * doczekane(). The source's samples tell their own place, which shows gaps, repeats and wrong
 * jumps. The rest covers devices that are lost, silent or at rest, and changes of edit, volume and
 * tempo while playing.
 */
#include "odsluch/silnik.h"

#include <gmock/gmock.h>

#include <cmath>
#include <mutex>

#include "audio/miks.h"
#include "wspolne/blad.h"

namespace muravel {
namespace {

using namespace std::chrono_literals;

// Samples in a second. Edits are given in samples, positions in seconds.
constexpr std::int64_t s = 48000;

// A sound card that takes sound when the test listens.
class Karta {
 public:
  explicit Karta(const FormatWyjscia& f = {s, 1}) : format(f) {}

  // The function keeps a pointer to the card, which has to outlive the engine. It is called again
  // for each next device, and otwarcia counts attempts that throw as well.
  OtworzWyjscie otworz() {
    return [this](Grajacy& grajacy) -> std::unique_ptr<WyjscieDzwieku> {
      ++otwarcia;
      if (nie_ma) throw Blad("brak urządzenia wyjścia dźwięku");
      if (milczy) throw WyjscieMilczy("brak odpowiedzi");
      return std::make_unique<Wyjscie>(*this, grajacy);
    };
  }

  // Silence while it isn't open.
  std::vector<float> wez(std::size_t ramek) {
    // Held while the engine fills the samples, so the output can't be unplugged halfway.
    const std::lock_guard straz(blokada_);
    // 99 is no sound a test plays: a sample that podaj() didn't write stands out. A call for 0
    // frames still reaches the engine.
    std::vector<float> probki(ramek * format.kanalow, grajacy_ ? 99.0F : 0.0F);
    if (grajacy_) grajacy_->podaj(probki, format.kanalow, 0ns);
    return probki;
  }
  void zgub() {
    const std::lock_guard straz(blokada_);
    // An output has to be open here. The lock is held meanwhile, so the output must not be
    // destroyed within this call: its destructor takes the same lock.
    grajacy_->utracone("wyjęta");
  }

  // An output copies this when it opens, but wez() counts its channels from here at once, so tests
  // change it just before zgub().
  FormatWyjscia format;
  std::atomic<bool> nie_ma = false, milczy = false;
  std::atomic<int> otwarcia = 0;
  std::atomic<bool> odpoczywa = false;

 private:
  struct Wyjscie : WyjscieDzwieku {
    Wyjscie(Karta& karta, Grajacy& grajacy) : karta_(karta), format_(karta.format) {
      podlacz(&grajacy);
    }
    // Waits for a wez() that is under way; after it, the card no longer knows the engine.
    ~Wyjscie() override { podlacz(nullptr); }
    void podlacz(Grajacy* grajacy) const {
      const std::lock_guard straz(karta_.blokada_);
      karta_.grajacy_ = grajacy;
    }
    FormatWyjscia format() const override { return format_; }
    void odpocznij(bool tak) override { karta_.odpoczywa = tak; }
    Karta& karta_;
    FormatWyjscia format_;
  };
  std::mutex blokada_;
  Grajacy* grajacy_ = nullptr;
};

// Every sample tells its place.
constexpr float probka(std::int64_t i) { return static_cast<float>(i % 65521) / 65536 + 0.0001F; }

// No sample is 0, as probka() adds 0.0001 even at place 0, so a zero that is heard is silence or a
// gap. Places repeat after 65521 samples, about 1.4 s.
Kanaly numerowane(std::int64_t ramek) {
  std::vector<float> probki(ramek);
  for (std::int64_t i = 0; i < ramek; ++i) probki[i] = probka(i);
  return {std::move(probki)};
}
SluchanyDzwiek numerowany(std::int64_t ramek) {
  return {.zrodlo = std::make_unique<DzwiekWPamieci>(Dzwiek{numerowane(ramek), s})};
}

// The condition is often more than a question: many tests take sound from the card in it, without
// which the engine would not get on.
template <class F>
bool doczekane(F warunek) {
  const auto najdalej = std::chrono::steady_clock::now() + 10s;
  while (!warunek())
    if (std::chrono::steady_clock::now() > najdalej)
      return false;
    else
      std::this_thread::sleep_for(1ms);
  return true;
}

class GrajacySilnik : public testing::Test {
 protected:
  void otworz(const std::vector<Seg>& montaz, SluchanyDzwiek dzwiek = numerowany(20 * s),
              Silnik::ObrazGotowy obraz_gotowy = {}, std::chrono::milliseconds cisza = 10s) {
    // emplace() destroys the engine of an earlier call before it builds the next. The default of
    // 10 s for cisza keeps the device from resting in tests that are not about it.
    silnik_.emplace(std::move(dzwiek), montaz, std::move(obraz_gotowy), karta_.otworz(), cisza);
  }
  void graj(double sekunda) {
    silnik_->graj(sekunda);
    // Playing begins, for pozycja(), once the device has asked for sound. Asking for 0 frames
    // starts it without using up a sample.
    ASSERT_TRUE(doczekane([&] { return karta_.wez(0), silnik_->pozycja().gra; }));
  }
  // What is heard, however slowly it is rendered; less where the edit ends.
  std::vector<float> sluchaj(std::size_t ramek) {
    std::vector<float> slyszane;
    while (slyszane.size() < ramek && !silnik_->pozycja().koniec) {
      const std::uint64_t przedtem = silnik_->niedobor();
      const auto probki = karta_.wez(std::min<std::size_t>(480, ramek - slyszane.size()));
      // What the engine could not deliver in time is missing at the end of the block, so that many
      // samples are cut off and asked for again. In this way slow rendering leaves no holes in the
      // result.
      const std::size_t brak = silnik_->niedobor() - przedtem;
      slyszane.insert(slyszane.end(), probki.begin(), probki.end() - std::ptrdiff_t(brak));
      if (brak > 0) std::this_thread::sleep_for(1ms);
    }
    // The last block may reach past the end of the edit, and its zeros are removed. This works
    // because numbered samples are never 0.
    if (silnik_->pozycja().koniec)
      while (!slyszane.empty() && slyszane.back() == 0) slyszane.pop_back();
    return slyszane;
  }
  // The number of the source's sample that is heard.
  std::int64_t slychac() { return std::lround((sluchaj(1).at(0) - 0.0001F) * 65536); }

  // Declared before the engine, so it is destroyed after it: the engine's output still unplugs
  // itself from the card.
  Karta karta_;
  std::optional<Silnik> silnik_;
};

TEST_F(GrajacySilnik, WhatIsHeardIsTheEdit) {
  const std::vector<Seg> montaz{{0, s}, {2 * s, 3 * s}, {0, s / 10, true}, {5 * s, 6 * s + 7}};
  otworz(montaz);
  const SluchanyDzwiek dzwiek = numerowany(20 * s);
  // The expected sound comes from a Sklejka of its own over the same edit, read in one piece.
  Sklejka sklejka(*dzwiek.zrodlo, montaz);
  std::vector<float> oczekiwane = sklejka.czytaj(0, sklejka.ramek())[0];
  for (std::size_t i = 0; i < 144; ++i) oczekiwane[i] *= float(i) / 144;  // 3 ms out of silence

  graj(0);
  EXPECT_TRUE(sluchaj(20 * s) == oczekiwane);

  const auto koniec = silnik_->pozycja();
  EXPECT_TRUE(koniec.koniec);
  EXPECT_FALSE(koniec.gra);
  EXPECT_DOUBLE_EQ(koniec.sekunda, double(sklejka.ramek()) / s);
  EXPECT_THAT(karta_.wez(100), testing::Each(0));
  // Stopping at the end leaves the end reached; it takes another graj() to clear it.
  silnik_->stop();
  EXPECT_TRUE(silnik_->pozycja().koniec);
  silnik_->graj(0);
  EXPECT_FALSE(silnik_->pozycja().koniec);
}

// A film with people in the middle of its surround sound played in silence.
TEST_F(GrajacySilnik, TheMiddleOfSurroundSoundIsHeard) {
  Kanaly film(6, std::vector<float>(s));
  // The third of six channels is the only one with sound. It is heard at 0.5 * 0.7071 = 0.3536,
  // and 2000 samples are far past the fade at the start.
  film[2].assign(s, 0.5F);
  otworz({{0, s}}, {.zrodlo = std::make_unique<DzwiekWPamieci>(Dzwiek{std::move(film), s})});
  graj(0);
  EXPECT_NEAR(sluchaj(2000).back(), 0.3536, 1e-3);
}

TEST_F(GrajacySilnik, ThePositionStaysUntilItsSoundIsHeard) {
  otworz({{0, 20 * s}});
  EXPECT_EQ(silnik_->pozycja().sekunda, 0);
  silnik_->graj(3.5);
  EXPECT_EQ(silnik_->pozycja().sekunda, 3.5);
  // The place is known at once, but nothing plays until the device has taken sound.
  EXPECT_FALSE(silnik_->pozycja().gra);
  graj(3.5);
  double poprzednia = 3.5;
  // 50 blocks of 480 samples are half a second, which leads from 3.5 to 4.0. Between blocks the
  // position may run ahead by the clock, but not by more than about 0.1 s.
  for (int i = 0; i < 50; ++i) {
    sluchaj(480);
    const double teraz = silnik_->pozycja().sekunda;
    EXPECT_GE(teraz, poprzednia);
    poprzednia = teraz;
  }
  EXPECT_NEAR(poprzednia, 4.0, 0.11);
  std::this_thread::sleep_for(150ms);  // a device that asks for nothing stops the clock
  EXPECT_LE(silnik_->pozycja().sekunda, 4.0 + 0.1);

  silnik_->stop();
  const double stoi = silnik_->pozycja().sekunda;
  EXPECT_THAT(karta_.wez(480), testing::Each(0));
  EXPECT_EQ(silnik_->pozycja().sekunda, stoi);
  EXPECT_FALSE(silnik_->pozycja().gra);

  // What isn't a number counts as the beginning, and a place past the edit as its end, 20 s.
  silnik_->graj(std::nan(""));
  EXPECT_EQ(silnik_->pozycja().sekunda, 0);
  silnik_->graj(1e300);
  ASSERT_TRUE(doczekane([&] { return karta_.wez(10), silnik_->pozycja().koniec; }));
  EXPECT_EQ(silnik_->pozycja().sekunda, 20);
}

TEST_F(GrajacySilnik, OnlyTheLastWishCounts) {
  otworz({{0, 20 * s}});
  for (int i = 1; i < 10; ++i) silnik_->graj(i);
  graj(0.5);
  sluchaj(200);
  // 200 samples are heard from 0.5 s on, past the fade of 144, so the next is number 24000 + 200.
  // It lies below 65521 and is therefore unambiguous.
  EXPECT_EQ(slychac(), s / 2 + 200);
  silnik_->graj(1);
  silnik_->stop();
  // Gives sound rendered for the withdrawn wish time to arrive, should it come after all. The
  // place of that wish stays.
  std::this_thread::sleep_for(50ms);
  EXPECT_THAT(karta_.wez(480), testing::Each(0));
  EXPECT_EQ(silnik_->pozycja().sekunda, 1);
}

TEST_F(GrajacySilnik, AChangeOfTheEditIsHeardOnlyWhereItIs) {
  otworz({{0, s}, {2 * s, 20 * s}});
  graj(1.5);  // 2.5 s of the source
  ASSERT_EQ(sluchaj(4800).size(), 4800u);
  // Without the first second, the same sound lies a second earlier.
  silnik_->montaz({{2 * s, 20 * s}}, 0.6);
  // The second argument says where the heard sound lies in the new edit: 1.5 s and 4800 samples
  // were 1.6, which is 0.6 without the first second. The source goes on from 2.6 s without a gap.
  ASSERT_TRUE(doczekane([&] { return silnik_->pozycja().gra; }));
  EXPECT_NEAR(silnik_->pozycja().sekunda, 0.6, 0.25);
  const std::vector<float> dalej = sluchaj(2 * s);
  for (std::int64_t i = 0; i < 2 * s; ++i)
    ASSERT_NEAR(dalej[i], probka(2 * s + s / 2 + 4800 + i), 1e-6) << i;
  // What follows the change is the new edit: here, its end.
  silnik_->montaz({{2 * s, 5 * s}}, 2.6);
  ASSERT_TRUE(doczekane([&] { return silnik_->pozycja().gra; }));
  // The new edit lasts 3 s and 2.6 have been heard, so 0.4 s are left: 24000 - 4800 = 19200
  // samples.
  EXPECT_EQ(sluchaj(20 * s).size(), s / 2 - 4800);
}

TEST_F(GrajacySilnik, WhereTheHeardSoundIsCutOutPlayingMovesOn) {
  otworz({{0, 20 * s}});
  graj(0.1);
  sluchaj(4800);
  // At 0.2 s the new edit is 0.1 s into its second segment, which is 0.6 s of the source. That is
  // where playing goes on, 480 samples later by the time it is checked.
  silnik_->montaz({{0, s / 10}, {s / 2, s}}, 0.2);
  ASSERT_TRUE(doczekane([&] { return silnik_->pozycja().gra; }));
  sluchaj(480);  // 6 ms of both
  EXPECT_EQ(slychac(), s / 2 + s / 10 + 480);
  silnik_->montaz({}, {});
  ASSERT_TRUE(doczekane([&] { return karta_.wez(480), silnik_->pozycja().koniec; }));
}

TEST_F(GrajacySilnik, VolumeAndTracksChangeWhilePlaying) {
  const auto staly = [](float x) {
    return std::make_unique<DzwiekWPamieci>(Dzwiek{{std::vector<float>(20 * s, x)}, s});
  };
  std::vector<Miks::Wejscie> wejscia;
  wejscia.push_back({staly(0.5F)});
  wejscia.push_back({staly(0.25F)});
  auto miks = std::make_unique<Miks>(std::move(wejscia), 1, 20 * s);
  // The mixer moves into the engine, but the object stays where it is, so the pointer holds for as
  // long as the engine has it.
  Miks* const m = miks.get();
  otworz({{0, 20 * s}}, {.zrodlo = std::move(miks),
                         .ustaw_glosnosci = [m](auto gain) { m->ustaw_glosnosci(gain); }});
  graj(0);
  sluchaj(480);
  EXPECT_EQ(sluchaj(1)[0], 0.75F);
  silnik_->glosnosc(0.5F);
  // The overall volume acts on the very next sample. The volumes of the tracks need the sound to
  // be rendered anew, which is why the test waits for them below.
  EXPECT_EQ(sluchaj(1)[0], 0.375F);
  silnik_->glosnosc(1);
  silnik_->glosnosci({1});  // the second one has none
  EXPECT_TRUE(doczekane([&] { return sluchaj(48)[47] == 0.5F; }));
  EXPECT_LT(silnik_->pozycja().sekunda, 1.9);  // before what had been rendered ran out
}

TEST_F(GrajacySilnik, ALostDeviceIsReplacedAndPlayingGoesOn) {
  otworz({{0, 20 * s}});
  graj(2);
  sluchaj(s / 10);
  // Half the rate and two channels: the engine has to adapt to the new format, and the single
  // channel is heard alike in both.
  karta_.format = {s / 2, 2};  // the next one differs
  karta_.zgub();
  ASSERT_TRUE(doczekane([&] { return karta_.otwarcia == 2; }));
  ASSERT_TRUE(doczekane([&] { return karta_.wez(0), silnik_->pozycja().gra; }));
  EXPECT_NEAR(silnik_->pozycja().sekunda, 2.1, 0.25);
  sluchaj(480);
  const std::vector<float> oba = sluchaj(2);
  EXPECT_EQ(oba[0], oba[1]);

  silnik_.reset();
  karta_.nie_ma = true;
  // Without any device at the start the constructor throws, whereas a device lost later, or one
  // that doesn't answer, is waited for.
  EXPECT_THROW(otworz({}), Blad);
}

// An edit that changed before the next device asked for sound faded out what the last one had
// played, which has other channels: noise as loud as can be.
TEST_F(GrajacySilnik, TheNextDeviceHearsNothingOfTheLastOnes) {
  std::vector<float> glosny(20 * s);
  // Loud for ten seconds, then silent. Playing moves from second 2 to 12, so whatever the new
  // device hears other than 0 is left over from the old one.
  std::fill_n(glosny.begin(), 10 * s, 1.0F);
  otworz({{0, 20 * s}},
         {.zrodlo = std::make_unique<DzwiekWPamieci>(Dzwiek{{std::move(glosny)}, s})});
  graj(2);
  karta_.format = {s, 2};
  karta_.zgub();
  ASSERT_TRUE(doczekane([&] { return karta_.otwarcia == 2; }));
  silnik_->graj(12);
  silnik_->montaz({{0, 19 * s}}, 12);
  ASSERT_TRUE(doczekane([&] { return silnik_->pozycja().gra; }));
  EXPECT_THAT(karta_.wez(480), testing::Each(0));
}

// The editor looked as if it played, and stood, also once the device was back.
TEST_F(GrajacySilnik, WithoutADeviceItGoesOnByTheClockAndTakesTheNextOne) {
  otworz({{0, 20 * s}});
  graj(2);
  karta_.nie_ma = true;
  karta_.zgub();
  // Nobody takes sound here, so the position can move by the clock alone.
  ASSERT_TRUE(doczekane([&] { return silnik_->pozycja().sekunda > 2.5; }));
  EXPECT_TRUE(silnik_->pozycja().gra);
  silnik_->graj(5);
  ASSERT_TRUE(doczekane([&] { return silnik_->pozycja().sekunda > 5.2; }));
  karta_.nie_ma = false;
  // wez() gives zeros as long as no output is open, so a sample above 0 means that the engine has
  // found the device again.
  ASSERT_TRUE(doczekane([&] { return karta_.wez(480).back() > 0; }));
  EXPECT_GT(silnik_->pozycja().sekunda, 5.2);
  EXPECT_NEAR(silnik_->pozycja().sekunda, 5.2 + 1, 2);
}

// A sound server that hangs kept the first playing waiting for half a minute.
TEST_F(GrajacySilnik, ADeviceThatDoesNotAnswerIsWaitedForWhileItPlays) {
  karta_.milczy = true;
  otworz({{0, 20 * s}});
  // WyjscieMilczy, unlike Blad, doesn't stop the engine from being built, and playing goes by the
  // clock until an opening succeeds.
  silnik_->graj(1);
  EXPECT_TRUE(doczekane([&] { return silnik_->pozycja().sekunda > 1.2; }));
  karta_.milczy = false;
  EXPECT_TRUE(doczekane([&] { return karta_.wez(480).back() > 0; }));
}

// The card woke the computer 200 times a second for as long as a project was open.
TEST_F(GrajacySilnik, TheDeviceRestsWhileNothingPlays) {
  otworz({{0, 20 * s}}, numerowany(20 * s), {}, 100ms);
  ASSERT_TRUE(doczekane([&] { return karta_.odpoczywa.load(); }));
  std::this_thread::sleep_for(1600ms);
  EXPECT_EQ(karta_.otwarcia, 1);  // a device that is silent otherwise is replaced
  graj(2);
  // Playing has to wake the device, and it must stay awake for longer than the 100 ms of silence
  // it is allowed.
  EXPECT_FALSE(karta_.odpoczywa);
  EXPECT_EQ(sluchaj(s / 2).size(), s / 2);
  EXPECT_FALSE(karta_.odpoczywa);
  silnik_->stop();
  EXPECT_TRUE(doczekane([&] { return karta_.odpoczywa.load(); }));
  // A device that rests can be lost too, and is replaced although nothing plays.
  karta_.zgub();
  EXPECT_TRUE(doczekane([&] { return karta_.otwarcia == 2; }));
}

TEST_F(GrajacySilnik, ThePositionFollowsTheNextDeviceAfterAChangeOfTheEdit) {
  otworz({{0, 20 * s}});
  graj(2);
  silnik_->montaz({{0, 10 * s}}, 2);
  ASSERT_TRUE(doczekane([&] { return silnik_->pozycja().gra; }));
  karta_.zgub();
  ASSERT_TRUE(doczekane([&] { return karta_.otwarcia == 2; }));
  // Each round takes 480 samples, 10 ms, from the new device. A position still tied to the old one
  // would never pass 2.5.
  EXPECT_TRUE(doczekane([&] { return sluchaj(480), silnik_->pozycja().sekunda > 2.5; }));
  EXPECT_TRUE(silnik_->pozycja().gra);
}

// Half as loud from the next reading on, which takes the device a while.
class PowolnaZmiana : public DzwiekWPamieci {
 public:
  PowolnaZmiana(Dzwiek dzwiek, std::function<void()> przy_zmianie)
      : DzwiekWPamieci(std::move(dzwiek)), przy_zmianie_(std::move(przy_zmianie)) {}
  void zmien() { glosnosc_ = 0.5F; }

  Kanaly czytaj(std::int64_t od, std::int64_t ile) override {
    // The function is taken out before it is called, so it runs once, at the first reading after
    // zmien().
    if (glosnosc_ != 1 && przy_zmianie_) std::exchange(przy_zmianie_, {})();
    Kanaly dzwiek = DzwiekWPamieci::czytaj(od, ile);
    for (float& probka : dzwiek[0]) probka *= glosnosc_;
    return dzwiek;
  }

 private:
  std::function<void()> przy_zmianie_;
  float glosnosc_ = 1;
};

TEST_F(GrajacySilnik, AChangeThatTakesLongHasNoGapAndNoClick) {
  // While the source is read for the first change, the device takes this many samples of what had
  // been rendered before: none, an odd number, or 0.2 s.
  for (const std::size_t ramek : {0, 1023, 9600}) {
    std::vector<float> slyszane;
    std::atomic<int> zmian = 0;
    double po_zmianie = 0;
    auto dzwiek = std::make_unique<PowolnaZmiana>(Dzwiek{numerowane(2 * s), s}, [&] {
      slyszane = karta_.wez(ramek);
      karta_.wez(0);
    });
    PowolnaZmiana& zmiana = *dzwiek;
    otworz({{0, 2 * s}}, {.zrodlo = std::move(dzwiek), .ustaw_glosnosci = [&](auto) {
                            po_zmianie = silnik_->pozycja().sekunda;
                            zmiana.zmien();
                            ++zmian;
                          }});
    graj(0.25);
    sluchaj(1024);
    silnik_->glosnosci({0.5F});
    silnik_->glosnosci({0.5F});  // begins once the first change is done
    ASSERT_TRUE(doczekane([&] { return zmian == 2; }));
    // The second change overwrites what the first one noted, and by then the samples taken during
    // the reading have been heard. For 9600 this is 0.25 + 10624 / 48000, about 0.471 s.
    EXPECT_GE(po_zmianie, 0.25 + double(1024 + ramek) / s);

    float glosnosc = 1;
    for (std::int64_t i = s / 4 + 1024; glosnosc > 0.5F; ++i) {
      // First come the samples taken during the change, then those that follow, so the seam
      // between them is checked too.
      if (slyszane.empty()) slyszane = sluchaj(1);
      ASSERT_FALSE(slyszane.empty());
      // Divided by the sample that belongs here, the heard one gives the volume. A gap or a repeat
      // would spoil the quotient, and a click would change it by more than 0.01 in one step.
      const float teraz = slyszane.front() / probka(i);
      slyszane.erase(slyszane.begin());
      ASSERT_NEAR(teraz, glosnosc, 0.01) << ramek << " " << i;
      glosnosc = teraz;
    }
  }
}

TEST_F(GrajacySilnik, NothingIsMissingOrRepeatedWhileTheEditKeepsChanging) {
  otworz({{0, 20 * s}});
  graj(0);
  std::vector<float> slyszane;
  std::atomic<bool> wystarczy = false;
  // The device runs on a thread of its own while the edit changes about every millisecond. The
  // samples are compared once wystarczy is set, after which the thread touches them no more.
  const std::jthread urzadzenie([&] {
    while (slyszane.size() < 9600) {
      for (const float probka : karta_.wez(48))
        if (probka != 0) slyszane.push_back(probka);  // zeros came too late
      std::this_thread::sleep_for(200us);
    }
    wystarczy = true;
  });
  for (int i = 0; !wystarczy; ++i) {
    silnik_->montaz({{0, (20 - i % 2) * s}}, {});  // only the end, far away
    std::this_thread::sleep_for(1ms);
  }
  // The first 144 samples are faded in and don't tell their place. The one after them does, and
  // the start is counted back from it.
  const std::int64_t pierwsza = std::lround((slyszane[144] - 0.0001F) * 65536) - 144;
  for (std::size_t i = 144; i < slyszane.size(); ++i)
    ASSERT_NEAR(slyszane[i], probka(pierwsza + static_cast<std::int64_t>(i)), 1e-6) << i;
}

TEST_F(GrajacySilnik, TheTempoChangesAtOnceAndHasLimits) {
  otworz({{0, 20 * s}});
  graj(0);
  const struct {
    std::optional<double> tempo;
    double slychac;
  } przypadki[] = {{2, 2}, {8, 4}, {0.1, 0.5}, {{}, 1}};
  // The tempo is held between 0.5 and 4, and none means 1. The new one has to be reached while the
  // position is still below 3 s.
  for (const auto& [tempo, slychac] : przypadki) {
    silnik_->tempo(tempo);
    ASSERT_TRUE(doczekane([&] { return sluchaj(48), silnik_->pozycja().tempo == slychac; }));
    EXPECT_LT(silnik_->pozycja().sekunda, 3);
  }
}

TEST_F(GrajacySilnik, FastCutHurriesOnlyThroughLongSegments) {
  otworz({{0, 2 * s}, {3 * s, 13 * s}});
  silnik_->fastcut(true);
  graj(0);
  while (!silnik_->pozycja().koniec) {
    sluchaj(480);
    const auto [sekunda, gra, koniec, tempo] = silnik_->pozycja();
    // The edit has a segment of 2 s and one of 10 s, from 2 to 12. The first and the edges of the
    // second keep the normal tempo and its middle nearly doubles it; in between, where the tempo
    // changes, anything is accepted.
    const bool spokojnie = sekunda < 2.1 || sekunda > 11.7,
               szybko = sekunda > 3.4 && sekunda < 10.2;
    EXPECT_TRUE(spokojnie ? tempo < 1.05 : !szybko || tempo > 1.95) << sekunda << " " << tempo;
  }
}

TEST_F(GrajacySilnik, PlayingWaitsForThePicture) {
  std::atomic<bool> gotowy = false;
  std::atomic<double> pytany = -1;
  otworz({{0, 20 * s}}, numerowany(20 * s), [&](double sekunda) {
    pytany = sekunda;
    return gotowy.load();
  });
  silnik_->graj(4);
  ASSERT_TRUE(doczekane([&] { return pytany == 4; }));
  // The device asks for sound, but while the picture isn't ready this must not start the playing.
  karta_.wez(0);
  EXPECT_FALSE(silnik_->pozycja().gra);
  gotowy = true;
  EXPECT_TRUE(doczekane([&] { return karta_.wez(0), silnik_->pozycja().gra; }));
  // The engine calls a function that uses the two local variables, so it has to go before they do;
  // the fixture would destroy it later.
  silnik_.reset();
}

}  // namespace
}  // namespace muravel
