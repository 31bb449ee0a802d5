#include "interface/odtwarzanie/styki.h"

#include <gmock/gmock.h>

#include <random>

#include "audio/pliki_odsluchu.h"
#include "audio/wav.h"
#include "katalog_probny.h"

namespace muravel::interfejs {
namespace {

constexpr std::int64_t s = 8000;

// What a player hears of a list of WAV files.
std::vector<float> dzwiek(const std::string& lista) {
  std::vector<float> wynik;
  std::istringstream linie(lista);
  for (std::string linia; std::getline(linie, linia);) {
    const std::size_t plik = linia.find('%', 1) + 1, dlugosc = std::stoul(linia.substr(1));
    double od = 0, ile = 0;
    EXPECT_EQ(std::sscanf(&linia[plik + dlugosc], ",%lf,%lf", &od, &ile), 2);
    const Kanaly kanaly =
        CzytnikWav(linia.substr(plik, dlugosc)).czytaj(std::llround(od * s), std::llround(ile * s));
    wynik.insert(wynik.end(), kanaly[0].begin(), kanaly[0].end());
  }
  return wynik;
}

// An edit while playing once wrote the sound of three hours anew.
TEST(Styki, OnlyTheJointsAreWrittenAndAllSoundsAsBefore) {
  const KatalogProbny katalog;
  const auto nagranie = katalog / "a.wav", calosc = katalog / "b.wav", styki = katalog / "c.wav";
  std::minstd_rand los(7);
  std::vector<float> probki(600 * s);
  for (std::size_t i = 0; i < probki.size(); ++i)  // now loud, now quiet
    probki[i] = (i / 3000 % 3 ? 0.5F : 0.01F) * float(los() % 2000) / 1000;
  DzwiekWPamieci zrodlo(Dzwiek{{std::move(probki)}, s});
  zapisz_wav(zrodlo, FormatProbek::zmiennoprzecinkowe32, nagranie);

  // Jumps ahead by much and by little, jumps back, pauses, pieces of any length, none at all.
  std::vector<Seg> montaz{
      {0, 60 * s}, {60 * s, 90 * s}, {90 * s + 1, 95 * s}, {95 * s + 300, 99 * s}};
  for (int i = 0; i < 120; ++i) {
    const std::int64_t od = std::int64_t(los()) % (580 * s), ile = los() % (i % 3 ? 9 * s : 900);
    montaz.push_back({od, od + ile});
    if (i % 7 == 0) montaz.push_back({0, s / 2, true});
  }
  montaz.push_back({590 * s, 601 * s});  // beyond its end

  const std::string wzor = edl_tekst(sklej_z_przenikaniem(nagranie, montaz, calosc));
  const Styki krotkie(montaz, s);
  const std::string lista = krotkie.lista(
      edl_tekst(sklej_z_przenikaniem(nagranie, krotkie.sklejane(), styki)), nagranie.string());
  EXPECT_TRUE(dzwiek(lista) == dzwiek(wzor));
  EXPECT_LT(std::filesystem::file_size(styki), std::filesystem::file_size(calosc) / 5);
  EXPECT_EQ(krotkie.lista("", nagranie.string()), "");
}

}  // namespace
}  // namespace muravel::interfejs
