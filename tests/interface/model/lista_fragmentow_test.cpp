/*
 * Checks the mapping between time in the edit and samples of the recording, in both directions,
 * and the sharing of the list between copies. Times in the edit are seconds, edges of pieces are
 * samples, and the rate given to the constructor converts between them.
 */
#include "interface/model/lista_fragmentow.h"

#include <gmock/gmock.h>

namespace muravel::interfejs {
namespace {

// In the edit the pieces take 0 to 10 s, 10 to 15 s (a pause, without a source time) and 15 to 25
// s.
const ListaFragmentow trzy({{10000, 20000}, {0, 5000, true}, {50000, 60000}}, 1000);

TEST(ListaFragmentow, LeadsFromTheEditToTheRecording) {
  struct Przypadek {
    double x;
    int fragment;
    std::optional<double> zrodlo;
  };
  // Before the start the first piece is extended backwards, so -1 gives 10 - 1 = 9 s. Past the
  // end, and for NAN, fragmentDo gives the number of pieces while klipPod stays on the last one.
  for (const auto& [x, fragment, zrodlo] : {Przypadek{-1, 0, 9},
                                            {0, 0, 10},
                                            {9.999, 0, 19.999},
                                            {10, 1, std::nullopt},  // a border: the later piece
                                            {15, 2, 50},
                                            {25, 3, std::nullopt},
                                            {NAN, 3, std::nullopt}}) {
    SCOPED_TRACE(x);
    EXPECT_EQ(trzy.fragmentDo(x), fragment);
    EXPECT_EQ(trzy.klipPod(x), std::min(fragment, 2));
    ASSERT_EQ(trzy.rawTime(x).has_value(), zrodlo.has_value());
    if (zrodlo) EXPECT_DOUBLE_EQ(*trzy.rawTime(x), *zrodlo);
  }
}

TEST(ListaFragmentow, FindsMaterialInTheEdit) {
  EXPECT_DOUBLE_EQ(trzy.editedTime(12000, 0), 2);
  EXPECT_DOUBLE_EQ(trzy.editedTime(20000, 0), 10);  // the end of a piece is its own
  EXPECT_DOUBLE_EQ(trzy.editedTime(34999, 0), 10);  // cut: the nearest edge
  EXPECT_DOUBLE_EQ(trzy.editedTime(35001, 0), 15);
  EXPECT_DOUBLE_EQ(trzy.editedTime(35000, 0), 10);  // as near: the earlier piece
  EXPECT_DOUBLE_EQ(trzy.editedTime(99000, 0), 25);

  // Sample 5000 plays at 5 s and at 25 s. From 14 the distances are 9 and 11, from 16 they are 11
  // and 9, and from 15 both are 10, where the earlier one wins.
  const ListaFragmentow dwaRazy({{0, 10000}, {20000, 30000}, {0, 10000}}, 1000);
  EXPECT_DOUBLE_EQ(dwaRazy.editedTime(5000, 14), 5);  // nearest to the playhead
  EXPECT_DOUBLE_EQ(dwaRazy.editedTime(5000, 16), 25);
  EXPECT_DOUBLE_EQ(dwaRazy.editedTime(5000, 15), 5);
}

TEST(ListaFragmentow, WithoutPiecesItStillAnswers) {
  const ListaFragmentow pusta({}, 1000);
  EXPECT_EQ(pusta.editedDuration(), 0);
  EXPECT_EQ(pusta.klipPod(0), std::nullopt);
  EXPECT_EQ(pusta.rawTime(0), std::nullopt);
  EXPECT_EQ(pusta.editedTime(500, 0), 0);
  EXPECT_EQ(pusta.startKlipu(7), 0);
}

TEST(ListaFragmentow, AChangeMakesANewVersionAndCopiesShareTheOldOne) {
  ListaFragmentow kopia = trzy;
  EXPECT_EQ(kopia.wersja(), trzy.wersja());
  EXPECT_EQ(&kopia.lista(), &trzy.lista());
  // zmien must give the copy a list of its own before changing it, or trzy would lose its last 10
  // s as well.
  kopia.zmien([](auto& lista) { lista.pop_back(); });
  EXPECT_NE(kopia.wersja(), trzy.wersja());
  EXPECT_EQ(kopia.editedDuration(), 15);
  EXPECT_EQ(trzy.editedDuration(), 25);
}

}  // namespace
}  // namespace muravel::interfejs
