// The whole editor around a project whose folder can't be written any more.
#include "interface/edytor/edytor.h"

#include "interface/model/projekt_probny.h"
#include "interface/okno_probne.h"
#include "interface/poczekaj.h"
#include "interface/rdzen_probny.h"
#include "interface/stan/l10n.h"

namespace muravel::interfejs {
namespace {

struct EdytorTest : testing::Test {
  EdytorTest() {
    Ustawienia::wspolne().ustaw("edytor.powrotBezPytania", false);
    okno.wypelnij(edytor);
  }
  // Tells whether the editor was left.
  bool wroc() {
    okno.kliknij("back to the main menu");
    const int dotad = prob;
    okno.kliknij("back");
    EXPECT_TRUE(QTest::qWaitFor([&] { return prob > dotad; }));
    return QTest::qWaitFor([&] { return wyszedl; }, 200);
  }

  // What follows asks for both.
  const bool rdzen = (uruchomRdzenProbny(), ustawJezyk("en"), true);
  std::atomic<int> prob = 0;
  Podstawa<funkcje::zapisz_montaz> zapis{[this](IdProjektu, MontazDto) {
    ++prob;
    throw Blad("No space left on device");
  }};
  Podstawa<funkcje::sciezki_projektu> sciezki{
      [](IdProjektu) { return std::vector<SciezkaInfo>(); }};
  Podstawa<funkcje::silnik_otworz> silnik{
      [](IdProjektu, std::vector<Seg>, std::vector<SciezkaSilnika>) { return SilnikDto(); }};

  OknoProbne okno;
  StanAplikacji stan;
  bool wyszedl = false;
  Zycie zycie;
  Edytor* edytor = new Edytor(stan, projektProbny({.fragmenty = {{0, 20000}, {30000, 50000}}}), {});
};

// Its last autosave had failed already, and the editor was left at once, under a question that said
// that nothing is lost.
TEST_F(EdytorTest, IsLeftWithoutSavingOnlyWhenAskedTwice) {
  stan.zmiany.sluchaj(zycie, [this] { wyszedl = true; });
  edytor->model().edycja.split(5);
  EXPECT_FALSE(poczekaj(edytor->model().zapis.zapiszTeraz()));
  okno.kliknij("back to the main menu");
  EXPECT_FALSE(okno.widac("the project saves automatically, nothing is lost"));
  okno.kliknij("stay");
  EXPECT_FALSE(wroc());
  edytor->model().edycja.split(7);  // there is more to lose now
  EXPECT_FALSE(wroc());
  EXPECT_TRUE(wroc());
}

TEST_F(EdytorTest, TheExportOpensOverTheQuestionAboutLeaving) {
  okno.kliknij("back to the main menu");
  QTest::keyClick(okno.windowHandle(), Qt::Key_E, Qt::ControlModifier);
  EXPECT_FALSE(okno.widac("stay"));
  EXPECT_TRUE(okno.widac("Export"));
}

}  // namespace
}  // namespace muravel::interfejs
