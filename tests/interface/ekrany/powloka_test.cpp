/*
 * Checks what the shell widget says about the models and which of them its menu lets one pick. The
 * tests refill two fields of the fixture, which the Podstawa lambdas read when the core asks, then
 * have the state check the files and build a new widget over it. The order matters: fields first,
 * then the check, then the widget.
 */
#include "interface/ekrany/powloka.h"

#include "interface/kontrolki/menu.h"
#include "interface/okno_probne.h"
#include "interface/rdzen_probny.h"
#include "interface/stan/l10n.h"
#include "interface/stan/stan_aplikacji.h"

namespace muravel::interfejs {
namespace {

constexpr auto korund = "korund_wew12d", cutnet = "wolmar41test";

struct PowlokaTest : testing::Test {
  PowlokaTest() {
    uruchomRdzenProbny();
    ustawJezyk("en");
  }
  void pokaz(std::vector<std::string> kolejnosc, ZasobyInfo stanPlikow) {
    modele.clear();
    for (const std::string& id : kolejnosc) modele.push_back({id, id, "cuts"});
    pliki = std::move(stanPlikow);
    stan.sprawdzZasoby();
    okno.wypelnij(new Powloka(stan, nakladki));
  }

  std::vector<ModelInfo> modele;
  ZasobyInfo pliki;
  Podstawa<funkcje::modele> lista{[this] { return modele; }};
  Podstawa<funkcje::sciezki_zasobow> zasoby{[this] { return pliki; }};
  Nakladki nakladki;
  StanAplikacji stan;
  OknoProbne okno;
};

TEST_F(PowlokaTest, TellsWhatTheModelsThatAreHereCanDo) {
  // The order of the list decides the notice: with cutnet first the small-model texts appear, with
  // korund first the same files give "models 7 incomplete (1 files): ", made of wersjaModeli and
  // the one entry in problemy.
  const ZasobyInfo brak{.wersjaModeli = "7", .problemy = {"a.onnx"}};
  ZasobyInfo slowa = brak, calosc = brak;
  slowa.wagiParakeeta = true;
  calosc.kompletne = true;

  pokaz({cutnet, korund}, brak);
  EXPECT_TRUE(okno.widac("small models: pauses are cut, words stay unknown"));
  EXPECT_TRUE(okno.widac("better models"));
  EXPECT_TRUE(okno.znajdz(cutnet)->toolTip().startsWith("Muravel's own small model"));
  pokaz({cutnet, korund}, slowa);
  EXPECT_EQ(okno.znajdz(cutnet)->toolTip(), "cuts");
  EXPECT_TRUE(okno.widac("Korund's models are missing: false starts and filler stay"));
  pokaz({korund, cutnet}, brak);
  EXPECT_TRUE(okno.widac("models 7 incomplete (1 files): "));
  pokaz({korund, cutnet}, calosc);
  EXPECT_FALSE(okno.widac("models 7 incomplete (1 files): "));
}

TEST_F(PowlokaTest, OffersOnlyModelsWhoseFilesAreHere) {
  pokaz({cutnet, korund}, {});
  okno.kliknij(cutnet);
  ASSERT_TRUE(Menu::otwarte());
  okno.nacisnij(Qt::Key_Up);
  okno.nacisnij(Qt::Key_Return);
  EXPECT_EQ(stan.model()->id, cutnet);

  // Only the order of the list differs from the case above, where Up must not carry the choice
  // from cutnet to korund; here the same keys do reach korund.
  pokaz({korund, cutnet}, {});
  okno.kliknij(cutnet);
  okno.nacisnij(Qt::Key_Up);
  okno.nacisnij(Qt::Key_Return);
  EXPECT_EQ(stan.model()->id, korund);
}

}  // namespace
}  // namespace muravel::interfejs
