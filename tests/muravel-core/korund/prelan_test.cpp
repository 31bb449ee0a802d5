/*
 * Checks two models, Tarnik for sentences and Prelan for words, with the helpers they share. A
 * long input is judged in overlapping windows, tree ensembles turn features into a probability,
 * and the scores of sentences or words are spread over frames of 10 ms. Packages are loaded from a
 * copy of the test package, so that a test can break one file, read the error and put the file
 * back.
 */
#include "korund/prelan.h"

#include <fmt/format.h>
#include <gmock/gmock.h>

#include <cmath>
#include <fstream>
#include <limits>
#include <nlohmann/json.hpp>

#include "foldery.h"
#include "katalog_probny.h"
#include "korund/oceny_oknami.h"
#include "korund/tarnik.h"
#include "tekst_bledu.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;
using nlohmann::json;
using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::StartsWith;

fs::path pakiet() { return modele_probne / "korund8_pakiet"; }
fs::path onnx() { return modele_probne / "onnx"; }

TEST(OcenyOknami, EachEntryIsJudgedWhereItIsNearestToTheMiddle) {
  // Windows of 4 start at 0, 2, 4 and 6. Entry 3 lies in the first two and is nearer to the middle
  // of the second, so the answer 2 stays. With windows of 5 it is equally near to both middles,
  // and the earlier one keeps it. The last window is moved back to 5 so that it ends with the
  // input.
  const struct {
    std::size_t okno;
    std::vector<float> poczatki;  // of the windows whose answers stay
  } przypadki[] = {
      {4, {0, 0, 0, 2, 2, 4, 4, 6, 6, 6}},
      {5, {0, 0, 0, 0, 2, 2, 4, 5, 5, 5}},
      {1, {0, 1, 2, 3, 4, 5, 6, 7, 8, 9}},
      {11, {0, 0, 0, 0, 0, 0, 0, 0, 0, 0}},
  };
  std::vector<float> odpowiedz;
  // Answers each entry with the start of its window, which shows whose answer was kept. The buffer
  // lives outside the lambda, so it is still there when the outputs are read.
  const auto przebieg = [&](std::size_t od, std::size_t ku) {
    odpowiedz.assign(ku - od, float(od));
    WyjsciaModelu wyjscia;
    wyjscia.dodaj("p", Tensor(odpowiedz, {std::int64_t(odpowiedz.size())}));
    return wyjscia;
  };
  for (const auto& [okno, poczatki] : przypadki)
    EXPECT_EQ(ocen_oknami(10, okno, 1, przebieg).dane, poczatki) << okno;
  EXPECT_EQ(ocen_oknami(0, 4, 1, przebieg).wierszy, 0u);
  // The third argument is the count of numbers in a row: four numbers at two to a row make two
  // rows where the window has four.
  EXPECT_EQ(tekst_bledu([&] { ocen_oknami(10, 4, 2, przebieg); }),
            "okno [0, 4): sieć oddała 2 wierszy");
  EXPECT_EQ(tekst_bledu([&] {
              ocen_oknami(1, 1, 1, [](auto...) -> WyjsciaModelu { throw BladOnnx("no"); });
            }),
            "ONNX Runtime: no");
}

class PakietPrelana : public testing::Test {
 protected:
  PakietPrelana() { fs::copy(pakiet(), katalog_.sciezka()); }

  // Returns the whole path, as error messages begin with it.
  std::string zapisz(const char* nazwa, const json& tresc) {
    std::ofstream(katalog_ / nazwa) << tresc;
    return (katalog_ / nazwa).string();
  }

  KatalogProbny katalog_;
};

TEST_F(PakietPrelana, TreesAnswerByTheirThresholds) {
  // Returns the sum inside the sigmoid, so that a test can count in leaf values: the base of 0.5
  // plus one leaf from each tree. Feature 23 is the last one.
  const auto ocena = [&](const json& drzewa, float cecha) {
    std::array<float, ZespolDrzew::cech> cechy{};
    cechy[23] = cecha;
    const float p = ocen_zespol_drzew(
        wczytaj_zespol_drzew(zapisz("drzewa", {{"baza", 0.5}, {"drzewa", drzewa}})), cechy);
    return std::log(p / (1 - p));
  };
  // A node holds the feature, the threshold, the left and right child, a leaf mark and a value.
  // The children 9 and the feature 99 are out of range on purpose: in a leaf they don't matter.
  const json lewy = {0, 0, 9, 9, 1, -1}, prawy = {99, 0, 0, 0, 1, 2};
  const json drzewo = {{23, 1.5, 1, 2, 0, 0}, lewy, prawy};
  // A seventh field of 1 sends a missing value to the left. Without it NaN goes to the right.
  const json z_brakiem = {{23, 1.5, 1, 2, 0, 0, 1}, lewy, prawy};
  const float brak = std::numeric_limits<float>::quiet_NaN();
  EXPECT_NEAR(ocena(json::array(), 0), 0.5, 1e-5);
  // A value equal to the threshold goes left: 0.5 - 1 = -0.5. json::array keeps a single tree
  // inside a list, which plain braces might not.
  EXPECT_NEAR(ocena(json::array({drzewo}), 1.5), -0.5, 1e-5);
  // Two trees, both to the right: 0.5 + 2 + 2 = 4.5.
  EXPECT_NEAR(ocena({drzewo, drzewo}, 1.6), 4.5, 1e-5);
  EXPECT_NEAR(ocena(json::array({drzewo}), brak), 2.5, 1e-5);
  EXPECT_NEAR(ocena(json::array({z_brakiem}), brak), -0.5, 1e-5);
  // The only node is its own child and no leaf. The walk must still end, and it adds the value of
  // the node it stopped at: 0.5 + 3.
  EXPECT_NEAR(ocena(json::parse("[[[0,1,0,0,0,3]]]"), 0), 3.5, 1e-5);  // leads in circles
}

TEST_F(PakietPrelana, NamesWhatIsBroken) {
  const struct {
    const char *plik, *klucz;
    json wartosc;
    const char* blad;
  } przypadki[] = {
      {"tarnik_meta.json", "nx", "93", "brak liczby `nx`"},
      {"tarnik_meta.json", "crop", -4, "zła kolumna pozycji albo crop"},
      {"tarnik_meta.json", "kolumna_pozycji_zero", 93, "zła kolumna pozycji albo crop"},
      {"prelan_meta.json", "dubel", {"dubel_gbm.json", 5}, "`dubel` ma mieć dwa pliki"},
      {"prelan_meta.json", "crop", nullptr, "brak liczby `crop`"},
      {"prelan_meta.json", "nx", 1.9, "zły crop albo nx"},
      {"prelan_meta.json", "granice", {{"maks_s", 1}}, "brak `granice.nad_tlem_db`"},
      {"prelan_meta.json", "przejscia_okno", nullptr, "brak liczby `przejscia_okno`"},
      {"dubel_gbm.json", "baza", nullptr, "brak `baza`"},
      {"dubel_gbm.json", "drzewa", nullptr, "brak `drzewa`"},
      {"dubel_w_gbm.json", "drzewa", {5}, "drzewo nie jest listą"},
      {"dubel_w_gbm.json", "drzewa", json::parse("[[]]"), "drzewo z węzłem poza zakresem"},
      {"dubel_gbm.json", "drzewa", json::parse("[[[0,0,0,0,1]]]"), "węzeł krótszy niż 6 pól"},
      {"dubel_gbm.json", "drzewa", json::parse("[[[0,0,0,0,true,1]]]"),
       "pole węzła nie jest liczbą"},
      {"dubel_gbm.json", "drzewa", json::parse("[[[24,0,0,0,0,1]]]"),
       "drzewo z węzłem poza zakresem"},
      {"dubel_gbm.json", "drzewa", json::parse("[[[0,0,0,1,0,1]]]"),
       "drzewo z węzłem poza zakresem"},
  };
  const auto blad = [&] {
    return tekst_bledu([&] {
      // Tarnik is loaded first, so an error in his files would hide one in Prelan's. Only one file
      // may be broken at a time.
      wczytaj_tarnika(katalog_.sciezka(), onnx());
      wczytaj_prelana(katalog_.sciezka(), onnx());
    });
  };
  for (const auto& [plik, klucz, wartosc, tekst] : przypadki) {
    // The good text comes from the original package, not from the copy that is being broken.
    const json dobre = json::parse(std::ifstream(pakiet() / plik));
    json zle = dobre;
    zle[klucz] = wartosc;
    const std::string sciezka = zapisz(plik, zle);
    EXPECT_EQ(blad(), fmt::format("{}: {}", sciezka, tekst));
    // A file that is missing must be named as well as one that is wrong.
    fs::remove(sciezka);
    EXPECT_THAT(blad(), StartsWith(sciezka + ": "));
    zapisz(plik, dobre);
  }
  // With each file put back the package loads again; this is the text for a call that throws
  // nothing.
  EXPECT_EQ(blad(), "no failure");
}

ZdaniaTarnika dwa_zdania() {
  // The sentences overlap from 0.12 to 0.13 s, and the second ends long after the 14 frames asked
  // for below. A row has 79 + 14 = 93 features in all.
  ZdaniaTarnika zdania{.zdania = {{.start = 0.1, .koniec = 0.13}, {.start = 0.12, .koniec = 9}},
                       .cechy = Macierz<float>(2, 79),
                       .sasiedztwo = Macierz<float>(2, 14)};
  for (std::size_t i = 0; i < 2; ++i) {
    zdania.cechy.wiersz(i)[4] = float(i + 1);
    zdania.cechy.wiersz(i)[14] = 0.5;
  }
  return zdania;
}

TEST(Tarnik, ScoresSentencesAndTheirFrames) {
  ModelTarnika model = wczytaj_tarnika(pakiet(), onnx());
  // Column 14 holds 0.5 in both sentences. Named as the position column, it must reach the model
  // as zero, hence the second score of 0.
  model.kolumna_pozycji_zero = 14;
  const ZdaniaTarnika zdania = dwa_zdania();
  const Macierz<float> oceny = uruchom_tarnika(model, zdania);
  EXPECT_THAT(oceny.dane, ElementsAre(1, 0, 2, 0));
  // Frames of two sentences belong to the later one.
  EXPECT_THAT(sciezka_ramek_tarnika(zdania, oceny, 14).dane, ElementsAreArray([] {
                // Three numbers to a frame: the two scores and a 1 where a sentence lies. The
                // first sentence has frames 10 and 11, the second 12 and 13, where the path is cut
                // off.
                std::vector<float> sciezka(14 * 3);
                for (const int k : {10, 11, 12, 13}) {
                  sciezka[k * 3] = k < 12 ? 1 : 2;
                  sciezka[k * 3 + 2] = 1;
                }
                return sciezka;
              }()));

  model.nx = 90;
  EXPECT_EQ(tekst_bledu([&] { uruchom_tarnika(model, zdania); }),
            "Tarnik: graf chce 90 cech, zdania mają 93");
  // Without sentences the wrong feature count doesn't matter.
  EXPECT_EQ(uruchom_tarnika(model, {}).wierszy, 0u);
}

TEST(Prelan, HisVerdictOnWordsReachesTheFrames) {
  const ModelPrelana model = wczytaj_prelana(pakiet(), onnx());  // with a threshold of 0.5
  // The third word begins and ends at 0.08 s, yet it must still get frame 8. Its scores of 0.4 and
  // 0.5 also show that reaching the threshold exactly is enough.
  const WynikPrelana wynik{.start = {0.02, 0.06, 0.08},
                           .koniec = {0.03, 0.09, 0.08},
                           .ocena_a = {0.5, 0.4, 0.4},
                           .ocena_b = {0.9, 0.1, 0.5}};
  // The last word lies within the one before it.
  EXPECT_THAT(decyzje_slow_prelana(model, std::vector<float>(12, 0.3f), wynik),
              ElementsAre(0.3f, 0.3f, 1, 1, 0.3f, 0.3f, 0, 0, 1, 0, 0.3f, 0.3f));

  // Writes the second column as text, one character to a frame, with 1 for a frame whose value is
  // exactly 1.
  const auto druga_kolumna = [&](Luka luka) {
    const Macierz<float> sciezka = slowa_na_ramki(model, wynik, luka, 12);
    std::string kolumna;
    for (std::size_t k = 0; k < sciezka.wierszy; ++k)
      kolumna += sciezka.wiersz(k)[1] == 1 ? '1' : '0';
    return kolumna;
  };
  // Frames 3 to 5 lie between the first word, judged 1, and the second, judged 0. Here they all
  // get 0, while below frame 3 follows the first word. Frames before the first word and after the
  // last take the verdict of that word.
  EXPECT_EQ(druga_kolumna(Luka::mniejsza), "111000001111");
  EXPECT_EQ(druga_kolumna(Luka::blizszego), "111100001111");
  // Without words there is no verdict to spread, so a frame gets 0.5 in both columns.
  EXPECT_THAT(slowa_na_ramki(model, {}, Luka::mniejsza, 1).dane, ElementsAre(0.5, 0.5));
}

}  // namespace
}  // namespace muravel
