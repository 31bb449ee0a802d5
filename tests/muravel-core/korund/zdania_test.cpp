/*
 * Compares the description of sentences and words with stored reference results, then checks the
 * rules for splitting sentences and for rating words directly. In the reference test each case is
 * built from JSON and passes through the stages in order: the transcription gives sentences, the
 * sentences give rows of words, and the rows group the sketches that the later features need. A
 * wrong split would therefore spoil all that follows, which is why the sentences are asserted
 * first.
 */
#include "korund/zdania.h"

#include <gmock/gmock.h>

#include "korund/duble.h"
#include "korund/przejscia.h"
#include "korund/wiersze_slow.h"
#include "odniesienia/wzorzec.h"

namespace muravel {
namespace {

using nlohmann::json;

// Builds the transcription in the layout the code under test reads: logp_slow runs parallel to
// slowa, and the embeddings lie end to end in one flat vector, in the order of the case.
TranskrypcjaKorunda transkrypcja(const json& przypadek) {
  TranskrypcjaKorunda wynik{.ustawienia = {.slownik = SlownikKorunda::v4}};
  for (const json& s : przypadek["slowa"]) {
    wynik.slowa.push_back({.tekst = s["tekst"],
                           .start = s["start"],
                           .koniec = s["koniec"],
                           .pewnosc = s["pewnosc"],
                           .podejrzane = s["podejrzane"]});
    wynik.logp_slow.push_back(s["logp"]);
  }
  for (const json& przepis : przypadek["osadzenia"]) {
    const std::vector<float> osadzenie = sygnal(przepis);
    wynik.osadzenia.insert(wynik.osadzenia.end(), osadzenie.begin(), osadzenie.end());
  }
  return wynik;
}

ZespolDrzew zespol(const json& opis) {
  ZespolDrzew wynik{.baza = opis["baza"]};
  for (const json& drzewo : opis["drzewa"]) {
    auto& wezly = wynik.drzewa.emplace_back();
    // The fifth value comes as a number and becomes a bool here; the last member isn't in the JSON
    // and is set to false.
    for (const json& w : drzewo) wezly.push_back({w[0], w[1], w[2], w[3], w[4] != 0, w[5], false});
  }
  return wynik;
}

// Every `co_ktory` row of the matrix.
void porownaj(const Macierz<float>& macierz, const json& wiersze, std::size_t co_ktory = 1) {
  // Rounds up, because row 0 is always among those compared: of 15 rows with a step of 7 the
  // reference holds rows 0, 7 and 14, and (15 + 6) / 7 = 3. A failed ASSERT leaves only this
  // helper, so the calling test goes on with its next comparison.
  ASSERT_EQ((macierz.wierszy + co_ktory - 1) / co_ktory, wiersze.size());
  for (std::size_t i = 0; i < wiersze.size(); ++i) {
    const std::span<const float> wiersz = macierz.wiersz(i * co_ktory);
    ASSERT_EQ(wiersz.size(), wiersze[i].size());
    for (std::size_t k = 0; k < wiersz.size(); ++k) {
      const double x = wiersze[i][k];
      // The allowance is absolute near zero and grows with the value: 0.0001 at 0, about 0.01 at
      // 100.
      EXPECT_NEAR(wiersz[k], x, 1e-4 + 1e-4 * std::abs(x)) << "row " << i << ", column " << k;
    }
  }
}

TEST(ZdaniaKorunda, SentencesAndWordsAreDescribedAsTheReferenceDoes) {
  for (const json& przypadek : wzorzec("zdania")) {
    const json &wynik = przypadek["wynik"], &mozg = przypadek["mozg"];
    const TranskrypcjaKorunda t = transkrypcja(przypadek);
    const ZdaniaTarnika zdania = cechy_zdan(t,
                                            {.pca_mu = sygnal(mozg["mu"]),
                                             .pca_W = sygnal(mozg["w"]),
                                             .werdykt_w = sygnal(mozg["werdykt_w"]),
                                             .werdykt_b = mozg["werdykt_b"]},
                                            przypadek["ramek"]);
    json skraje;
    // Only the first and last word index of each sentence are compared, so a sentence must not be
    // empty.
    for (const Zdanie& z : zdania.zdania) skraje.push_back({z.slowa.front(), z.slowa.back()});
    ASSERT_EQ(skraje, wynik["zdania"]);
    porownaj(zdania.cechy, wynik["cechy"]);
    porownaj(zdania.sasiedztwo, wynik["sasiedztwo"]);

    const WierszeSlow wiersze = wiersze_slow_prelana(t, zdania, przypadek["dalekie"]);
    // The reference keeps every seventh row of this matrix.
    porownaj(wiersze.cechy, wynik["wiersze"], 7);

    std::vector<SlowoPrzejsc> slowa;
    std::vector<std::vector<Szkic>> szkice_zdan(zdania.zdania.size());
    for (std::size_t i = 0; i < wiersze.slowa.size(); ++i) {
      // Rows and words are numbered separately: i counts rows, wiersze.slowa[i] is the word's
      // index in the transcription. The sketches in the case follow the rows.
      const SlowoToru& slowo = t.slowa[wiersze.slowa[i]];
      slowa.push_back({slowo.tekst,
                       float(slowo.start),
                       {przypadek["szkice"][i][0], przypadek["szkice"][i][1]}});
      szkice_zdan[wiersze.zdanie[i]].push_back(slowa.back().szkic);
    }
    std::vector<Szkic> szkice;
    // One mean sketch per sentence, in sentence order, so that szkice[i] belongs to
    // zdania.zdania[i].
    for (const auto& zdania_i : szkice_zdan) szkice.push_back(srednia(zdania_i));
    porownaj(cechy_dopasowan_zdan(zdania, szkice), wynik["dopasowania"]);
    const ModelDubli duble{.duble = zespol(przypadek["zespoly"][0]),
                           .brzmienie = zespol(przypadek["zespoly"][1]),
                           .kandydatow = przypadek["kandydatow"]};
    porownaj(cechy_dubli(duble, zdania, szkice), wynik["duble"]);
    porownaj(cechy_przejsc({.okno = przypadek["okno"], .pomijane = przypadek["pomijane"]}, slowa),
             wynik["przejscia"]);
  }
}

TEST(ZdaniaKorunda, PausesAndFullStopsEndASentence) {
  const auto podzial = [](const std::vector<SlowoToru>& slowa) {
    std::vector<KlasaSlowa> klasy;
    for (const SlowoToru& slowo : slowa)
      klasy.push_back(klasa_slowa(SlownikKorunda::v4, slowo.tekst));
    return podziel_na_zdania(slowa, klasy);
  };
  using Zdania = std::vector<std::vector<std::size_t>>;
  // A pause of 0.7 s keeps the words together, one of 0.71 s parts them.
  EXPECT_EQ(podzial({{"a", 0, 1}, {"b", 1.7, 2}, {"c", 2.71, 3}}), (Zdania{{0, 1}, {2}}));
  // The ellipsis ends a sentence, the comma doesn't. The event is left out but the indices still
  // refer to the whole list, so 3 follows 1.
  EXPECT_EQ(podzial({{"a…", 0, 1}, {"b, ", 1, 2}, {"(laugh)", 2, 3}, {"c", 2.5, 4}}),
            (Zdania{{0}, {1, 3}}));
  // Events alone make no sentence.
  EXPECT_EQ(podzial({{"(laugh)", 0, 1}, {"(inhale)", 1, 2}}), Zdania());
}

// A word that is said very often tells nothing; neither does one that is said again at once.
TEST(PrzejsciaPrelana, OnlyRareWordsFarApartCount) {
  // Says the same word `ile` times, `odstep` seconds apart, and returns the first feature of its
  // first occurrence.
  const auto ocena_pierwszego = [](std::size_t ile, float odstep, const char* tekst) {
    std::vector<SlowoPrzejsc> slowa;
    for (std::size_t i = 0; i < ile; ++i) slowa.push_back({tekst, odstep * float(i), {}});
    return cechy_przejsc({.okno = 0, .pomijane = {"albo"}}, slowa).wiersz(0)[0];
  };
  // Sixty occurrences still count and sixty-one don't; two that are only one second apart don't
  // either.
  EXPECT_EQ(ocena_pierwszego(60, 2, "Dobrze,"), 1);
  EXPECT_EQ(ocena_pierwszego(61, 2, "Dobrze,"), 0);
  EXPECT_EQ(ocena_pierwszego(2, 1, "Dobrze,"), 0);
  // “Albo…” matches the skipped “albo” despite its capital and ellipsis. The others score 0
  // without being listed.
  for (const char* nic : {"to", "Albo…", "1000", "", "?!"})
    EXPECT_EQ(ocena_pierwszego(2, 2, nic), 0);
}

}  // namespace
}  // namespace muravel
