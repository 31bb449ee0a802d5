// What the editor asks of the engine, and where the playhead goes.
#include "interface/odtwarzanie/odtwarzanie.h"

#include <QTest>
#include <mutex>

#include "interface/model/projekt_probny.h"
#include "interface/poczekaj.h"
#include "interface/rdzen_probny.h"

namespace muravel::interfejs {
namespace {

using testing::ElementsAre;
using testing::Pair;

struct OdtwarzanieTest : testing::Test {
  // Runs while every member still exists; afterwards they go in reverse order, the model before
  // odtwarzanie.
  ~OdtwarzanieTest() override { odtwarzanie.odlacz(); }

  void podlacz() { poczekaj(odtwarzanie.podlacz(model)); }
  // One frame while this is heard.
  void slychac(double pozycja, double tempo = 1) {
    slyszane = {.pozycja = pozycja, .gra = true, .tempo = tempo};
    odtwarzanie.klatka();
  }
  // Three pieces of ten seconds, in milliseconds of the recording with gaps between them, so the
  // edit lasts 30 s and its second 15 is 25000 in the recording.
  static ProjektOtwarty projekt(std::optional<MontazDto> montaz = {}) {
    ProjektOtwarty projekt = projektProbny(
        {.fragmenty = {{0, 10000}, {20000, 30000}, {40000, 50000}}, .montaz = std::move(montaz)});
    projekt.zrodlo = "/rozmowa.wav";
    return projekt;
  }

  const bool rdzen = (uruchomRdzenProbny(), true);
  PozycjaSilnika slyszane;
  std::vector<double> grane;
  std::vector<std::pair<std::vector<Seg>, std::optional<double>>> montaze;
  std::vector<bool> fastcut;
  std::vector<std::vector<float>> glosnosci;

  Podstawa<funkcje::ma_synchro> synchro{[](IdProjektu) { return false; }};
  Podstawa<funkcje::silnik_otworz> otworz{
      [](IdProjektu, std::vector<Seg>, std::vector<SciezkaSilnika>) { return SilnikDto(); }};
  Podstawa<funkcje::silnik_pozycja> pozycja{[this] { return slyszane; }};
  Podstawa<funkcje::silnik_graj> graj{[this](double czas) { grane.push_back(czas); }};
  Podstawa<funkcje::silnik_montaz> montaz{
      [this](std::vector<Seg> nowy, std::optional<double> gdzie) {
        montaze.emplace_back(std::move(nowy), gdzie);
      }};
  Podstawa<funkcje::silnik_fastcut> fastCut{[this](bool tak) { fastcut.push_back(tak); }};
  Podstawa<funkcje::silnik_glosnosci> glosnosc{
      [this](std::vector<float> nowe) { glosnosci.push_back(std::move(nowe)); }};

  Odtwarzanie odtwarzanie;
  ModelEdytora model{projekt(), odtwarzanie};
};

// The engine began anew at the new place, in the edit as it was before: something else sounded
// there.
TEST_F(OdtwarzanieTest, AfterAnEditWhilePlayingTheSoundGoesOnWhereItWas) {
  podlacz();
  model.glowica.ustaw(12);
  odtwarzanie.graj();
  EXPECT_THAT(grane, ElementsAre(12));
  slychac(15);
  EXPECT_EQ(model.glowica.playhead(), 15);

  montaze.clear();
  // The piece from 0 to 10 s goes while 15 is heard, so the same sound now lies at 15 - 10 = 5,
  // the place expected with the new edit.
  model.edycja.killClip(0);
  const std::vector<Seg> nowy{{20000, 30000}, {40000, 50000}};
  EXPECT_EQ(model.segments().lista(), nowy);
  ASSERT_FALSE(montaze.empty());
  EXPECT_THAT(montaze.back(), Pair(nowy, std::optional(5.0)));
  EXPECT_THAT(grane, ElementsAre(12));  // nothing begins anew
  slychac(5.5);
  EXPECT_EQ(model.glowica.playhead(), 5.5);
}

TEST_F(OdtwarzanieTest, FastCutHurriesTheEngineHoweverEarlyItIsSwitchedOn) {
  odtwarzanie.ustawFastCut(true);
  EXPECT_TRUE(fastcut.empty());
  podlacz();
  EXPECT_THAT(fastcut, ElementsAre(true));
  odtwarzanie.graj();
  slychac(1, 1.75);
  EXPECT_EQ(odtwarzanie.tempo(), 1.75);

  odtwarzanie.otworzPonownie();
  // Reopening goes on in the event loop, so the second true is waited for.
  EXPECT_TRUE(doczekaj([&] { return fastcut.size() == 2; }));
  odtwarzanie.ustawFastCut(false);
  EXPECT_THAT(fastcut, ElementsAre(true, true, false));
  // The last reported tempo is still 1.75; switching off brings back 1 without another frame.
  EXPECT_EQ(odtwarzanie.tempo(), 1);
}

TEST_F(OdtwarzanieTest, TheEngineKnowsTheVolumes) {
  const Podstawa<funkcje::sciezki_projektu> sciezki{[](IdProjektu) {
    return std::vector<SciezkaInfo>{{.trackID = 1, .peakStep = 1, .sampleRate = 1, .gain = 0.5f},
                                    {.trackID = 2, .peakStep = 1, .sampleRate = 1, .mute = true}};
  }};
  poczekaj(model.sciezki.wczytajSciezki());
  podlacz();
  // One number per track in their order: the gain, or 0 for a muted one. The second has no gain
  // set here, and unmuting it gives 1.
  EXPECT_THAT(glosnosci, ElementsAre(ElementsAre(0.5f, 0)));
  model.sciezki.przelaczMute(2);
  EXPECT_THAT(glosnosci.back(), ElementsAre(0.5f, 1));
}

TEST_F(OdtwarzanieTest, AProjectOpensWhereItsPlayheadWas) {
  MontazDto zapisany;
  const Podstawa<funkcje::podmien_montaz> zapis{
      [&](IdProjektu, MontazDto nowy, std::optional<MontazDto>) {
        zapisany = nowy;
        return PodmienionyMontaz{true, nowy};
      }};
  podlacz();
  odtwarzanie.graj();
  slychac(13.5);
  odtwarzanie.stop();
  // Removes the last piece, 20 to 30 s of the edit, so the playhead at 13.5 need not move.
  model.edycja.killClip(2);
  EXPECT_TRUE(poczekaj(model.zapis.zapiszTeraz()));
  // Only zapisany links the two models, so the playhead must have been stored in the edit itself.
  const ModelEdytora ponownie(projekt(zapisany));
  EXPECT_EQ(ponownie.glowica.playhead(), 13.5);
}

}  // namespace
}  // namespace muravel::interfejs
