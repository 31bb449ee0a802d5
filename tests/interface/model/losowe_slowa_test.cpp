// Words that are cut are gone, words that come back leave the edit that was there, and nobody else
// notices: whichever words they are, and whatever was edited before and meanwhile.
#include <random>

#include "interface/bridge/wywolania.h"
#include "interface/model/dluga_rozmowa.h"
#include "interface/model/projekt_probny.h"
#include "interface/poczekaj.h"
#include "interface/rdzen_probny.h"

namespace muravel::interfejs {
namespace {

// What is saved of the pieces.
struct Zapisane {
  std::vector<Seg> segments;
  std::vector<std::int64_t> handMade, przeniesione;
  // Copies the lists by value, so that later edits of the model can't change what was noted.
  explicit Zapisane(const ModelEdytora& m)
      : segments(m.segments().lista()),
        handMade(m.montaz.stan().handMade->lista()),
        przeniesione(m.montaz.stan().przeniesione->lista()) {}
  bool operator==(const Zapisane&) const = default;
  friend void PrintTo(const Zapisane& z, std::ostream* gdzie) {
    *gdzie << testing::PrintToString(z.segments) << " by hand "
           << testing::PrintToString(z.handMade) << " moved "
           << testing::PrintToString(z.przeniesione);
  }
};

// The parameter is the film's frames a second; 0 leaves the model without a grid of frames.
struct LosoweSlowa : testing::TestWithParam<double> {
  LosoweSlowa() { uruchomRdzenProbny(); }

  std::unique_ptr<ModelEdytora> otworz() const {
    auto model =
        std::make_unique<ModelEdytora>(poczekaj(rdzen::otworzProjekt(Zycie::procesu(), projekt)));
    if (GetParam() > 0) model->luz.ustawSiatke(GetParam());
    return model;
  }
  int liczba(int ile) { return static_cast<int>(los() % static_cast<unsigned>(ile)); }

  const IdProjektu projekt = dluga_rozmowa(12);
  // A fixed seed, so a failing trial comes up again with the same number.
  std::mt19937 los{777};
};

TEST_P(LosoweSlowa, GoWithoutARestAndComeBackExactly) {
  auto model = otworz();
  const int slow = model->nagranie.ileSlow();
  int zmian = 0;
  for (int proba = 0; proba < 5000 && !HasFailure(); ++proba) {
    ModelEdytora& m = *model;
    // Both ends belong to the range. Every third trial takes up to 20 words, the others up to 3,
    // and the last word of the recording is the limit.
    const int od = liczba(slow), to = std::min(od + liczba(proba % 3 ? 3 : 20), slow - 1);
    SCOPED_TRACE(testing::Message() << proba << ": words " << od << " to " << to);
    std::vector<bool> zostaje;
    for (int i = 0; i < slow; ++i) zostaje.push_back(m.tekst.slowoZostaje(i));
    const auto [pierwsze, ostatnie] = std::pair(zostaje.begin() + od, zostaje.begin() + to + 1);
    // Only when each word of the range was still there does the call purely cut; the checks for
    // leftovers below hold just for that case.
    const bool wszystkie = std::count(pierwsze, ostatnie, true) == to - od + 1;
    const Zapisane przed(m);
    const Pokrycie pokryciePrzed = m.tekst.pokrycieMontazu();
    // False means that nothing was changed, so there is nothing to compare or to take back.
    if (!m.edycjaTekstem.odwrocSlowa(od, to)) continue;
    ++zmian;

    // By so much a cut may miss a word: half a frame, or the 20 ms before a word that follows at
    // once.
    const double malo = std::max(0.021, GetParam() > 0 ? 0.51 / GetParam() : 0);
    // For the three rates used here malo is 0.021 s, since even 0.51 / 25 is only 0.0204. Each
    // word in the range must have changed sides, and each word outside must have kept both its
    // state and its length in the edit.
    for (int i = 0; i < slow; ++i) {
      const bool odwrocone = i >= od && i <= to;
      ASSERT_EQ(m.tekst.slowoZostaje(i), zostaje[static_cast<std::size_t>(i)] != odwrocone) << i;
      const auto [start, end] = m.nagranie.zasiegSlowa(i);
      const ZakresProbek slowo{{m.nagranie.probka(start)}, {m.nagranie.probka(end)}};
      const double ile = m.nagranie.czas(m.tekst.pokrycieMontazu().ile(slowo));
      const double bylo = m.nagranie.czas(pokryciePrzed.ile(slowo));
      if (odwrocone && wszystkie)
        ASSERT_LE(ile, malo) << "is left of " << i;
      else if (!odwrocone)
        ASSERT_NEAR(ile, bylo, malo) << i << " is a neighbour";
    }
    // Reaches from the start of the first word to the end of the last, so it also counts the gaps,
    // which the loop over words doesn't see. Each of the two ends may miss by malo.
    const ZakresProbek calosc{{m.nagranie.probka(m.nagranie.zasiegSlowa(od).start)},
                              {m.nagranie.probka(m.nagranie.zasiegSlowa(to).end)}};
    if (wszystkie) {
      const double ile = m.nagranie.czas(m.tekst.pokrycieMontazu().ile(calosc));
      ASSERT_LE(ile, 2 * malo) << "is left between them";
    }

    // Of the six draws one keeps the change, one undoes it and four flip the words a second time,
    // one of those after a deletion that was undone. Flipping back has to restore hand-made joins
    // and moved pieces too, not just the edges.
    switch (liczba(6)) {
      case 0:  // it stays, and the next ones find it
        break;
      case 1: {  // something else in between
        const Zapisane po(m);
        m.edycja.killClip(m.segments().size() - 1);
        m.historia.undo();
        ASSERT_EQ(Zapisane(m), po);
        [[fallthrough]];
      }
      default:
        ASSERT_TRUE(m.edycjaTekstem.odwrocSlowa(od, to));
        ASSERT_EQ(Zapisane(m).segments, przed.segments);
        ASSERT_EQ(Zapisane(m), przed);
        break;
      case 2:
        m.historia.undo();
        ASSERT_EQ(Zapisane(m), przed);
        break;
    }
    // These leave the edit in a different state for the next trials, so the words are also flipped
    // across splits, moved pieces and pauses.
    if (proba % 50 == 49) m.historia.undo();
    if (liczba(40) == 0) m.edycja.split(m.segments().editedDuration() * liczba(1000) / 1000);
    if (liczba(60) == 0)
      m.edycja.przenies({liczba(m.segments().size())}, liczba(m.segments().size()));
    if (liczba(60) == 0) m.edycja.wstawCisze();
  }
  // Without this the test would also pass if odwrocSlowa refused nearly everything.
  EXPECT_GT(zmian, 1000);
}

// Who opens the project again has forgotten nothing.
TEST_P(LosoweSlowa, ComeBackToAProjectThatWasOpenedAgain) {
  auto model = otworz();
  const Zapisane calosc(*model);
  for (int proba = 0; proba < 40 && !HasFailure(); ++proba) {
    // The range ends at the last word but one at the latest: od is at most the count less 5, and
    // at most 3 is added.
    const int od = liczba(model->nagranie.ileSlow() - 4), to = od + liczba(4);
    SCOPED_TRACE(testing::Message() << proba << ": words " << od << " to " << to);
    bool wszystkie = true;
    for (int i = od; i <= to; ++i) wszystkie &= model->tekst.slowoZostaje(i);
    // The project is back at calosc after each round, so a word missing here was missing from the
    // start.
    if (!wszystkie) continue;
    ASSERT_TRUE(model->edycjaTekstem.odwrocSlowa(od, to));
    // Saving must have finished before the project is opened again, or the new model would read
    // the edit without the cut.
    ASSERT_TRUE(poczekaj(model->zapis.zapiszTeraz()));
    model = otworz();
    // The new model made no cut itself; what it needs to restore the words exactly has to come
    // from the saved project.
    ASSERT_TRUE(model->edycjaTekstem.odwrocSlowa(od, to));
    ASSERT_EQ(Zapisane(*model).segments, calosc.segments);
    ASSERT_EQ(Zapisane(*model), calosc);
  }
}

INSTANTIATE_TEST_SUITE_P(Klatki, LosoweSlowa, testing::Values(0, 25, 29.97));

}  // namespace
}  // namespace muravel::interfejs
