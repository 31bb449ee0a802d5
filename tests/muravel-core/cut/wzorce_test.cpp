// Cut planning against the independent references.
#include <gmock/gmock.h>

#include "cut/ciecia.h"
#include "cut/kotwice.h"
#include "cut/luz.h"
#include "cut/zasiegi.h"
#include "odniesienia/wzorzec.h"
#include "review/odsluch.h"
#include "takes/ujecia.h"

namespace muravel {
namespace {

using nlohmann::json;
using testing::DoubleNear;
using testing::Pointwise;

// The step of the grid is stored in samples, as in the constructor.
SiatkaRamek siatka(const json& przypadek) {
  return SiatkaRamek(przypadek["krok"].get<std::uint64_t>());
}

template <class T>
std::optional<T> opcja(const json& wartosc) {
  // The key has to be there, with null for no value: operator[] on a const json doesn't allow a
  // missing one.
  return wartosc.is_null() ? std::nullopt : std::optional(wartosc.get<T>());
}

// Nothing where the case has none.
template <class T>
std::vector<T> lista(const json& wartosc) {
  // Null and an empty list give the same result; a test that must tell them apart asks the JSON
  // itself.
  return wartosc.is_null() ? std::vector<T>() : wartosc.get<std::vector<T>>();
}

// Starts and ends in one row, for comparison with a tolerance.
template <class R>
std::vector<double> granice(const std::vector<R>& zakresy) {
  // Ranges {1, 2} and {3, 4} become 1, 2, 3, 4, so a differing count of ranges shows up as a
  // differing length.
  std::vector<double> wynik;
  for (const R& zakres : zakresy) wynik.insert(wynik.end(), {zakres.start, zakres.end});
  return wynik;
}
std::vector<double> granice(const json& zakresy) {
  std::vector<double> wynik;
  for (const json& zakres : zakresy) wynik.insert(wynik.end(), zakres.begin(), zakres.end());
  return wynik;
}

TEST(WzorceCiec, Mask) {
  for (const json& p : wzorzec("maska")) {
    ParametryCiec parametry = parametry_ciec(siatka(p));
    // A case without a threshold keeps the one that belongs to its grid.
    parametry.prog = opcja<float>(p["prog"]).value_or(parametry.prog);
    json wynik = json::array();
    for (const auto& bieg : biegi(maska_progowa(siatka(p), ramki(p["prob"]), parametry), 1))
      wynik.push_back({bieg.poczatek.nr, bieg.koniec.nr});
    EXPECT_EQ(wynik, p["wynik"]) << p["nazwa"];
  }
}

TEST(WzorceCiec, RunsOfSpeech) {
  for (const json& p : wzorzec("biegi_mowy")) {
    const auto wynik = biegi_mowy(siatka(p), ramki(p["prob"]),
                                  {.gdzie = {{p["od"]}, {p["do"]}},
                                   .czestotliwosc = p["czestotliwosc"],
                                   .prog = p["prog"],
                                   .najkrotszy_bieg = p["najkrotszy"]});
    // Seconds are computed in floating point, hence a tolerance instead of equality.
    EXPECT_THAT(granice(wynik), Pointwise(DoubleNear(1e-9), granice(p["wynik"]))) << p;
  }
}

TEST(WzorceCiec, Cut) {
  for (const json& p : wzorzec("policz_ciecia")) {
    const auto prob = ramki(p["prob"]);
    const auto poprawki = p["dokladne"].is_null() ? std::vector<float>() : ramki(p["dokladne"]);
    const auto wypowiedzi = lista<Utterance>(p["wypowiedzi"]);
    const auto grupy = lista<std::vector<std::uint64_t>>(p["grupy"]);
    const auto ranking = lista<double>(p["ranking"]);
    std::optional<double> budzet;
    // Only this model works with a budget, 0.2 unless the case gives one. For the others it stays
    // empty, which is not the same as a budget of 0.
    if (p["model"] == "freeroam") budzet = opcja<double>(p["budzet"]).value_or(0.2);
    const auto zakresy = policz_ciecia({.siatka = siatka(p),
                                        .prob = prob,
                                        .czestotliwosc = p["czestotliwosc"],
                                        .przesuniecie_ms = p["ms"],
                                        .wypowiedzi = wypowiedzi,
                                        .grupy_ujec = grupy,
                                        .poprawki = poprawki,
                                        .budzet = budzet,
                                        .ranking = ranking,
                                        .prog = opcja<float>(p["prog"])});
    json wynik = json::array();
    for (const Seg& zakres : zakresy) wynik.push_back({zakres.r0, zakres.r1});
    EXPECT_EQ(wynik, p["wynik"]) << p["nazwa"];

    // The list of cuts is made from the ranges just computed, not from the stored ones, so a
    // mistake above shows here too.
    const auto ciecia = lista_ciec(siatka(p), zakresy, prob, p["czestotliwosc"]);
    const auto oczekiwane = p["ciecia"].get<std::vector<Cut>>();
    // Must end the test on a difference, since the loop below indexes both lists.
    ASSERT_EQ(ciecia.size(), oczekiwane.size()) << p["nazwa"];
    for (std::size_t i = 0; i < ciecia.size(); ++i)
      dla_pol<Cut>([&](auto pole) {
        EXPECT_NEAR(ciecia[i].*pole.czlon, oczekiwane[i].*pole.czlon, 1e-6) << p["nazwa"];
      });
  }
}

TEST(WzorceCiec, BudgetAndScores) {
  for (const json& p : wzorzec("budzet")) {
    const auto prob = ramki(p["prob"]);
    const auto wypowiedzi = lista<Utterance>(p["wypowiedzi"]);
    std::vector<std::optional<double>> zostaje;
    // A null stays in the list as an empty value, so that the positions still match the
    // utterances.
    for (const json& szansa : p["glowica"]) zostaje.push_back(opcja<double>(szansa));
    EXPECT_NEAR(budzet_z_glowicy(siatka(p), prob, wypowiedzi, zostaje, p["przesuniecie"]),
                p["wynik"], 1e-6);
    // The stored scores are in the order of the utterances.
    for (std::size_t i = 0; i < wypowiedzi.size(); ++i)
      EXPECT_NEAR(ocena_wypowiedzi(siatka(p), prob, wypowiedzi[i]), p["oceny"][i], 1e-6);
  }
}

TEST(WzorceCiec, LongUtterances) {
  for (const json& p : wzorzec("ciecia_freeroam"))
    EXPECT_THAT(granice(ciecia_freeroam(siatka(p), ramki(p["prob"]),
                                        lista<Utterance>(p["wypowiedzi"]), p["limit"])),
                Pointwise(DoubleNear(1e-9), granice(p["wynik"])))
        << p["nazwa"];
}

TEST(WzorceCiec, Utterances) {
  // Three steps, each with cases of its own: words become utterances, texts are compared, and
  // similar utterances are grouped. A failure thus points at one step.
  for (const json& p : wzorzec("wypowiedzi"))
    EXPECT_EQ(wypowiedzi_ze_slow(lista<Word>(p["slowa"]), lista<Silence>(p["cisze"])),
              lista<Utterance>(p["wynik"]))
        << p["nazwa"];
  for (const json& p : wzorzec("podobienstwo"))
    EXPECT_NEAR(podobienstwo_sekwencji(p["a"].get<std::string>(), p["b"].get<std::string>()),
                p["wynik"], 1e-9)
        << p;
  for (const json& p : wzorzec("grupy_ujec"))
    EXPECT_EQ(json(grupy_ujec(lista<Utterance>(p["wypowiedzi"]))), p["wynik"]) << p["nazwa"];
}

// An anchor is stored as label, time and number of its kind, so renumbering RodzajKotwicy makes
// the stored cases wrong.
std::vector<ZnacznikKotwicy> kotwice(const json& wzorce) {
  std::vector<ZnacznikKotwicy> wynik;
  for (const json& k : wzorce)
    wynik.push_back({k[0], k[1], RodzajKotwicy{k[2].get<std::uint8_t>()}});
  return wynik;
}

void sprawdz_kotwice(const std::vector<ZnacznikKotwicy>& wynik, const json& wzorce,
                     const json& co) {
  const auto oczekiwane = kotwice(wzorce);
  // ASSERT needs a function that returns void, and it leaves only this one; the calling test goes
  // on with its next check.
  ASSERT_EQ(wynik.size(), oczekiwane.size()) << co;
  for (std::size_t i = 0; i < wynik.size(); ++i) {
    EXPECT_EQ(wynik[i].opis, oczekiwane[i].opis) << co;
    EXPECT_EQ(wynik[i].rodzaj, oczekiwane[i].rodzaj) << co;
    EXPECT_NEAR(wynik[i].czas, oczekiwane[i].czas, 1e-9) << co;
  }
}

TEST(WzorceCiec, Anchors) {
  // Kinds that don't exist never count, and neither do onsets.
  constexpr auto ostatni = static_cast<std::uint8_t>(RodzajKotwicy::atak);
  for (const json& p : wzorzec("kotwice")) {
    auto poziomy = ramki(p["szczyty"]);
    // Peaks are stored as whole numbers, and 127 becomes the level 1.
    for (float& poziom : poziomy) poziom /= 127;
    const auto zbior =
        szukaj_kotwic({.slowa = lista<Word>(p["slowa"]),
                       .cisze = lista<Silence>(p["cisze"]),
                       .siatka = SiatkaRamek(std::llround(p["sekund_ramki"].get<double>() * 16000)),
                       .prob = ramki(p["prob"]),
                       .poziomy = poziomy,
                       .poziomow_na_sekunde = p["poziomow_na_sekunde"]});
    sprawdz_kotwice(zbior.dzwiek, p["mowa"], p["nazwa"]);
    sprawdz_kotwice(zbior.model, p["model"], p["nazwa"]);
    for (const json& s : p["szczeble"]) {
      // The window is stored as distances before and after t, not as places.
      const double t = s["t"], przed = s["przed"], po = s["po"];
      sprawdz_kotwice(szczeble_kotwic(zbior, t, {t - przed, t + po}, s["n"]), s["wynik"], s);
    }
    for (const json& n : p["najblizsze"]) {
      const auto* wynik =
          najblizsza_kotwica(zbior, n["t"], n["odleglosc"],
                             pierwszenstwo(n["wg_rodzaju"], opcja<std::uint8_t>(n["strona"])));
      // No anchor is compared as an empty list, so the same helper checks both outcomes.
      sprawdz_kotwice(wynik ? std::vector{*wynik} : std::vector<ZnacznikKotwicy>(),
                      n["wynik"].is_null() ? json::array() : json::array({n["wynik"]}), n);
    }
  }
  for (const json& p : wzorzec("pierwszy_w_oknie")) {
    std::vector<ZnacznikKotwicy> kotwice;
    // A number above that of atak is lowered to it, which gives a kind that is never picked but
    // keeps its place in the list.
    for (const json& k : p["kotwice"])
      kotwice.push_back({{}, k[0], RodzajKotwicy{std::min(k[1].get<std::uint8_t>(), ostatni)}});
    const auto* wynik = pierwszy_w_oknie(kotwice, {p["od"], p["do"]}, p["t"]);
    // The result points into the vector passed in, so the difference is an index; null stands for
    // nothing found.
    EXPECT_EQ(wynik ? json(wynik - kotwice.data()) : json(), p["wynik"]) << p;
  }
}

TEST(WzorceCiec, Slack) {
  for (const json& p : wzorzec("luz")) {
    std::vector<Seg> segmenty;
    for (const json& s : p["segmenty"]) segmenty.push_back({s[0], s[1], s[2]});
    const auto stale = lista<std::int64_t>(p["stale"]);
    const auto kotwice = lista<std::int64_t>(p["kotwice"]);
    // Without a grid the step is 1, and aligning changes nothing: (nr + 0) / 1 * 1. With a step of
    // 160, 250 becomes 330 / 160 * 160 = 320.
    const auto krok = opcja<std::int64_t>(p["siatka"]).value_or(1);
    ZasadyLuzu zasady{
        .luz = p["luz"],
        .czestotliwosc = p["czestotliwosc"],
        .koniec_nagrania = {p["calosc"]},
        .wolno_przesunac =
            [&](Probka krawedz) { return std::ranges::find(stale, krawedz.nr) == stale.end(); },
        .wyrownaj = [&](Probka cel) { return Probka{(cel.nr + krok / 2) / krok * krok}; }};
    // An empty list still sets the function, which then finds nothing; null leaves it unset.
    if (!p["kotwice"].is_null())
      zasady.dobierz_kotwice = [&](Probka od, Probka ku, Probka cel) {
        std::optional<Probka> wynik;
        // Takes the anchor nearest to the target within the reach, both limits included. Of two
        // equally near ones the first in the list wins.
        for (const std::int64_t nr : kotwice)
          if (od.nr <= nr && nr <= ku.nr &&
              (!wynik || std::abs(nr - cel.nr) < std::abs(*wynik - cel)))
            wynik = Probka{nr};
        return wynik;
      };
    EXPECT_EQ(przesuniecia_luzu(segmenty, zasady),
              (MapaLuzu{lista<ParaProbek>(p["konce"]), lista<ParaProbek>(p["poczatki"])}))
        << p["nazwa"];
  }
}

TEST(WzorceCiec, WordRanges) {
  for (const json& p : wzorzec("zasiegi"))
    EXPECT_THAT(granice(zasiegi(lista<Word>(p["slowa"]), lista<Silence>(p["cisze"]))),
                Pointwise(DoubleNear(1e-9), granice(p["wynik"])))
        << p["nazwa"];
}

TEST(WzorceCiec, Statistics) {
  for (const json& p : wzorzec("statystyki")) {
    std::vector<Seg> segmenty;
    for (const json& s : p["segmenty"]) segmenty.push_back({s[0], s[1]});
    // The log, the ranges and the cuts are all given, so nothing here depends on the planning
    // tested above.
    const auto wynik = statystyki_odsluchu(p["dziennik"].get<ReviewLog>(), segmenty,
                                           lista<Cut>(p["ciecia"]), p["dobre"], p["czestotliwosc"]);
    const auto oczekiwane = p["wynik"].get<StatystykiOdsluchu>();
    // Goes through the fields by pointers to members, so a new field is compared as soon as
    // dla_pol lists it.
    dla_pol<StatystykiOdsluchu>([&](auto pole) {
      const auto &a = wynik.*pole.czlon, &b = oczekiwane.*pole.czlon;
      // decltype(a) is a reference, and no reference is an arithmetic type; decay takes it off.
      // Without that the numbers would be compared exactly.
      if constexpr (std::is_arithmetic_v<std::decay_t<decltype(a)>>)
        EXPECT_NEAR(a, b, 1e-9) << p["nazwa"] << pole.klucz;
      else
        EXPECT_EQ(a, b) << p["nazwa"] << pole.klucz;
    });
  }
}

}  // namespace
}  // namespace muravel
