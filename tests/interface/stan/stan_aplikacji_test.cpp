/*
 * Drives the application's state from dropped files to an opened project or an error, then checks
 * how ages are worded and how the processor or a card is chosen. Core functions are replaced by
 * Podstawa objects, and one made inside a test takes over from the fixture's. Work runs on the
 * event loop: a test starts it, waits until FazaPraca is over and only then looks at the phase.
 * What the replacements were given is kept in the fixture's fields for comparison.
 */
#include "interface/stan/stan_aplikacji.h"

#include <gmock/gmock.h>

#include "interface/poczekaj.h"
#include "interface/podstawy/czas.h"
#include "interface/rdzen_probny.h"
#include "interface/stan/l10n.h"
#include "interface/stan/wykonanie.h"
#include "muravel-ffi/src/bridge/strumien.h"

namespace muravel::interfejs {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsSupersetOf;

// Tracks are chosen by indeks, not numer: a test that picks 5 means sciezka(5, 3).
SciezkaAudio sciezka(std::int32_t indeks, std::uint32_t numer) {
  return {.indeks = indeks, .numer = numer};
}

// A core that answers at once: every file is a minute long with one track, every analysis gives the
// project "p".
struct StanAplikacjiTest : testing::Test {
  StanAplikacjiTest() {
    uruchomRdzenProbny();
    ustawJezyk("en");
    // Notes the fraction at each change during work, so ulamki holds the whole course and not just
    // its end.
    stan.zmiany.sluchaj(zycie, [this] {
      if (const auto* praca = stan.wFazie<FazaPraca>()) ulamki.push_back(praca->ulamek);
    });
  }

  // Returns at once if work never began, so the caller still has to check which phase it ended in.
  // It has no time limit of its own.
  void czekajNaKoniecPracy() {
    while (stan.wFazie<FazaPraca>()) poczekaj(uplyw(zycie, 1ms));
  }
  // Also serves as the message of failed assertions, to show why a run ended elsewhere.
  std::string blad() const {
    const auto* b = stan.wFazie<FazaBlad>();
    return b ? b->tekst.toStdString() : "no error";
  }

  // Read when the probe is called, so a test can change it any time before zacznij().
  Sonda wynikSondy{.trwanie = 60, .sciezkiAudio = {sciezka(1, 1)}, .domyslnaSciezka = 1};
  // The fractions fall twice on purpose, from 0.2 to 0 and from 0.1 to 0.05. Only the last entry
  // carries a project; without it the analysis ends with nothing to open.
  std::vector<Postep> postepy{{"transkrypcja", 0.2},
                              {"retrying on the processor", 0},
                              {"transkrypcja", 0.1},
                              {"back again", 0.05},
                              {"gotowe", 1, ProjektInfo{.id = {"p"}}}};
  OpcjeAnalizy opcje;
  std::string plik, nazwa;

  Podstawa<funkcje::sonda> sonda{[this](auto) { return wynikSondy; }};
  // The added " 2" shows in a test whether a name went through this function.
  Podstawa<funkcje::wolna_nazwa> wolnaNazwa{
      [](NazwaProjektu zyczenie) { return NazwaProjektu{zyczenie.tekst + " 2"}; }};
  // No file has a known recording time, so by default nothing can be guessed from times.
  Podstawa<funkcje::okna_nagran> okna{[](std::vector<std::string> pliki) {
    return std::vector<std::optional<OknoNagrania>>(pliki.size());
  }};
  Podstawa<funkcje::analizuj> analiza{
      [this](std::filesystem::path p, NazwaProjektu n, OpcjeAnalizy o, Strumien<Postep> strumien) {
        plik = p, nazwa = n.tekst, opcje = o;
        for (const Postep& postep : postepy) strumien.dodaj(postep);
      }};
  Podstawa<funkcje::otworz_projekt> otwieranie{
      [](IdProjektu id) { return ProjektOtwarty{.info = {.id = id, .tryb = "freeroam"}}; }};

  Zycie zycie;
  // Declared after the replacements, so it is destroyed while they still stand.
  StanAplikacji stan;
  std::vector<double> ulamki;
};

TEST_F(StanAplikacjiTest, SortsWhatIsDropped) {
  stan.wrzuc({"/a/Clip10.mp4", "/a/clip2.MP4"});
  // One file comes a second time and must be listed once. The long number doesn't fit in 64 bits,
  // yet must still sort last.
  stan.wrzuc({"/a/clip2.MP4", "/b/clip99999999999999999999999.mov", "/a/clip02b.mp4"});
  // Digits compare as numbers and case doesn't count: plain text order would put Clip10 first.
  EXPECT_THAT(stan.pliki(), ElementsAre("/a/clip2.MP4", "/a/clip02b.mp4", "/a/Clip10.mp4",
                                        "/b/clip99999999999999999999999.mov"));
  // The name is that of the first file after sorting, though Clip10 was dropped first.
  EXPECT_EQ(stan.nazwa(), "clip2 2");
  EXPECT_FALSE(stan.krokNazwy());
  // One bad file refuses the whole drop: ok.wav isn't added either, so four files remain.
  stan.wrzuc({"/a/ok.wav", "/a/list.txt"});
  EXPECT_THAT(blad(), HasSubstr("“list.txt” is not a supported media file."));
  EXPECT_EQ(stan.pliki().size(), 4);
}

TEST_F(StanAplikacjiTest, GuessesWhetherFilesAreOneShoot) {
  // A film with a separate sound file is enough for the guess, without any times.
  stan.wrzuc({"/a.mp4", "/b.wav"});
  EXPECT_TRUE(stan.wspolneNagranie());
  stan.odrzuc();

  // The first and last windows share 100 - 69 = 31, which is enough. The file without a time
  // doesn't spoil the guess.
  std::vector<std::optional<OknoNagrania>> czasy = {{{0, 100}}, std::nullopt, {{69, 200}}};
  // Takes czasy by reference, so the change of the start further down reaches it.
  const Podstawa<funkcje::okna_nagran> razem([&](auto) { return czasy; });
  stan.wrzuc({"/a.mp4", "/b.mp4", "/c.mp4"});
  // The times are read in the background, so the guess can't be there straight after the drop.
  EXPECT_FALSE(stan.wspolneNagranie());
  EXPECT_TRUE(doczekaj([&] { return stan.wspolneNagranie(); }));

  // Not when the user has chosen, nor for files that are gone, nor when they hardly overlap.
  stan.odrzuc();
  stan.wrzuc({"/a.mp4", "/b.mp4", "/c.mp4"});
  // Set before the times arrive; the late answer must not overrule it.
  stan.ustawSynchro(false);
  // Gives the late answer time to come. Checked at once, the value would be false in any case.
  poczekaj(uplyw(zycie, 30ms));
  EXPECT_FALSE(stan.wspolneNagranie());
  stan.odrzuc();
  stan.wrzuc({"/a.mp4", "/b.mp4", "/c.mp4"});
  // Replaces the list while the times of the three old files are still being read.
  stan.ustawPliki({"/a.mp4"});
  poczekaj(uplyw(zycie, 30ms));
  EXPECT_FALSE(stan.wspolneNagranie());
  // Now only 100 - 70 = 30 is shared, one less than above, and that is too little.
  czasy.back()->poczatek = 70;
  stan.odrzuc();
  stan.wrzuc({"/a.mp4", "/b.mp4", "/c.mp4"});
  poczekaj(uplyw(zycie, 30ms));
  EXPECT_FALSE(stan.wspolneNagranie());
}

TEST_F(StanAplikacjiTest, CutsAFileAndOpensIt) {
  stan.wrzuc({"/a/talk.wav"});
  stan.zacznij();  // without a mode nothing starts
  EXPECT_TRUE(stan.wFazie<FazaPusta>());
  stan.ustawTryb(Tryb::scripted);
  stan.dalej();
  EXPECT_TRUE(stan.krokNazwy());
  stan.ustawNazwe("  My talk ");
  stan.zacznij();
  stan.ustawModel("another");  // too late
  czekajNaKoniecPracy();
  ASSERT_TRUE(stan.wFazie<FazaGotowe>()) << blad();
  EXPECT_EQ(stan.wFazie<FazaGotowe>()->otwartyProjekt.info.id.tekst, "p");
  EXPECT_EQ(plik, "/a/talk.wav");
  // The spaces around it are gone, and there is no " 2": a typed name doesn't go through
  // wolna_nazwa.
  EXPECT_EQ(nazwa, "My talk");
  // Compares all options at once, so the model set after the start would show up here.
  EXPECT_EQ(opcje, (OpcjeAnalizy{.tryb = "scripted", .audioTrackID = 1}));
  // 0.02 and 0.03 come before the analysis reports anything, and the last 0.1 after it has
  // finished. The 0 of the retry is shown although it is lower than 0.2, but 0.05 after 0.1 is
  // left out.
  EXPECT_THAT(ulamki, ElementsAre(0.02, 0.03, 0.2, 0, 0.1, 1, 0.1));
  EXPECT_EQ(stan.tryb(), Tryb::freeroam);  // the project's
  EXPECT_TRUE(stan.pliki().empty());
}

TEST_F(StanAplikacjiTest, OnlyModelsThatKnowWordsTranscribe) {
  ZasobyInfo pliki;
  const Podstawa<funkcje::sciezki_zasobow> zasoby{[&] { return pliki; }};
  const Podstawa<funkcje::modele> modele{[] { return std::vector<ModelInfo>{{"wolmar41test"}}; }};
  std::set<std::string> etapy;
  stan.zmiany.sluchaj(zycie, [&] {
    if (const auto* praca = stan.wFazie<FazaPraca>()) etapy.insert(praca->tekst);
  });
  for (const bool slowa : {false, true}) {
    // The round without the weights must come first: etapy is never emptied, so a stage seen in
    // the first round would still be there in the second.
    pliki.wagiParakeeta = slowa;
    stan.sprawdzZasoby();
    stan.wrzuc({"/a.wav"});
    stan.ustawTryb(Tryb::scripted);
    stan.zacznij();
    czekajNaKoniecPracy();
    EXPECT_EQ(etapy.contains("transkrypcja"), slowa);
  }
}

TEST_F(StanAplikacjiTest, AsksForTheTracks) {
  // The indexes have gaps, so that an index can't pass for a position in the list.
  wynikSondy.sciezkiAudio = {sciezka(1, 1), sciezka(4, 2), sciezka(5, 3)};
  stan.ustawTryb(Tryb::scripted);
  stan.wrzuc({"/a.mp4"});
  stan.zacznij();
  czekajNaKoniecPracy();
  ASSERT_TRUE(stan.wFazie<FazaSciezki>()) << blad();
  // Given out of order; the analysis gets them sorted, as 1 and 5, and no single audioTrackID
  // beside them.
  stan.tnijPoSciezkach({5, 1});
  czekajNaKoniecPracy();
  EXPECT_TRUE(stan.wFazie<FazaGotowe>()) << blad();
  EXPECT_THAT(opcje.wybraneSciezki, ElementsAre(1, 5));
  EXPECT_EQ(opcje.audioTrackID, std::nullopt);

  stan.wrocNaPoczatek();
  // With several files there is no question about tracks: the run ends in an error that names the
  // file.
  stan.wrzuc({"/a.mp4", "/b.mp4"});
  stan.zacznij();
  czekajNaKoniecPracy();
  EXPECT_THAT(blad(), HasSubstr("„a.mp4” has multiple audio tracks."));
}

TEST_F(StanAplikacjiTest, CutsASynchronisedShootByItsReference) {
  const std::vector<PlikSynchroDto> ulozone = {{.sciezka = "/cam.mp4"},
                                               {.sciezka = "/mic.wav", .wzorzec = true}};
  const Podstawa<funkcje::synchronizuj_pliki> synchro([&](auto, Strumien<PostepSynchro> strumien) {
    strumien.dodaj({"extracting mic.wav", 0.5});
    strumien.dodaj({"gotowe", 1, WynikSynchro{ulozone, {}}});
  });
  std::optional<std::vector<PlikSynchroDto>> ciete;
  const Podstawa<funkcje::analizuj_synchro> ciecie(
      [&](NazwaProjektu n, auto pliki, bool, auto, Strumien<Postep> strumien) {
        nazwa = n.tekst;
        ciete = pliki;
        // Only the last entry is needed, as it carries the project.
        strumien.dodaj(postepy.back());
      });
  stan.ustawTryb(Tryb::scripted);
  stan.wrzuc({"/cam.mp4", "/mic.wav"});
  // With the name emptied, the state makes one up from the file marked wzorzec. That gives "mic"
  // and then "mic 2", although cam.mp4 stands first.
  stan.ustawNazwe("");
  stan.zacznij();
  czekajNaKoniecPracy();
  ASSERT_TRUE(stan.wFazie<FazaSynchro>()) << blad();
  stan.tnijPoSynchro(stan.wFazie<FazaSynchro>()->wynik.pliki, true);
  czekajNaKoniecPracy();
  EXPECT_TRUE(stan.wFazie<FazaGotowe>()) << blad();
  EXPECT_EQ(ciete, ulozone);
  EXPECT_EQ(nazwa, "mic 2");
}

// Failures before the analysis itself once left the progress screen standing for ever.
TEST_F(StanAplikacjiTest, EveryFailureEndsOnTheErrorScreen) {
  // Takes any arguments, but the return type has to be spelled out, since a body that only throws
  // would give void.
  const auto zawodzi = [](auto&&...) -> NazwaProjektu { throw Blad("the disk is gone"); };
  stan.ustawTryb(Tryb::scripted);
  // One whole run, begun from wherever the last one ended. The name is emptied so that wolna_nazwa
  // is called, which the first case relies on.
  const auto sprobuj = [&] {
    stan.ustawPliki({"/a.wav"});
    stan.ustawNazwe("");
    stan.zacznij();
    czekajNaKoniecPracy();
    return blad();
  };
  {
    const Podstawa<funkcje::wolna_nazwa> nazwy(zawodzi);
    EXPECT_EQ(sprobuj(), "the disk is gone");
  }
  {
    const Podstawa<funkcje::wolna_nazwa> nazwy([](auto n) { return n; });
    // Not a Blad: exceptions of other types must reach the error screen too.
    const Podstawa<funkcje::sonda> sondy([](auto) -> Sonda { throw std::logic_error("a bug"); });
    EXPECT_THAT(sprobuj(), HasSubstr("a bug"));
    // Takes over from sondy, which is still alive. An empty Sonda has no audio tracks.
    const Podstawa<funkcje::sonda> bezDzwieku([](auto) { return Sonda(); });
    EXPECT_THAT(sprobuj(), HasSubstr("„a.wav” has no audio."));
  }
  // The steps before the opening have to succeed here, or their error would hide the one under
  // test.
  const Podstawa<funkcje::wolna_nazwa> nazwy([](auto n) { return n; });
  const Podstawa<funkcje::sonda> sondy([this](auto) { return wynikSondy; });
  const Podstawa<funkcje::otworz_projekt> otwieranie(
      [](auto) -> ProjektOtwarty { throw Blad("not a project"); });
  EXPECT_EQ(sprobuj(), "not a project");
  // Removes the entry with the project. The run then fails before the opening, so the replacement
  // that throws "not a project" plays no part.
  postepy.pop_back();
  EXPECT_EQ(sprobuj(), "analiza skończyła się bez projektu");
  stan.wrocNaPoczatek();
  EXPECT_TRUE(stan.wFazie<FazaPusta>());
}

TEST_F(StanAplikacjiTest, AClosedWindowLeavesNothingBehind) {
  // Held by pointer, so that it can be destroyed in the middle of its work while the test goes on.
  auto okno = std::make_unique<StanAplikacji>();
  okno->ustawTryb(Tryb::scripted);
  okno->ustawPliki({"/a.wav"});
  okno->zacznij();
  okno.reset();
  poczekaj(uplyw(zycie, 20ms));  // the sanitizer would tell
}

TEST_F(StanAplikacjiTest, DescribesItselfForAReport) {
  const Podstawa<funkcje::opis_komputera> komputer(
      [] { return OpisKomputera{.procesor = "CPU", .pamiecGb = 16}; });
  // The report keeps its Polish labels although the language is set to English.
  EXPECT_EQ(stan.kontekstZgloszenia(), "etap: start\ntryb: -\nprojekt: brak\nkomputer: CPU, 16 GB");
}

TEST(DataWzgledna, RoundsDown) {
  ustawJezyk("en");
  // Read once, while dataWzgledna looks at the clock later, so each age grows by the time the test
  // takes. The cases just under a limit leave five seconds for that.
  const double teraz =
      std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count() -
      978307200;
  constexpr double minuta = 60, godzina = 60 * minuta, dzien = 24 * godzina;
  // Whole units only: 7 days less 5 seconds is still 6 days, and 800 / 365 = 2.19 gives 2 years. A
  // date in the future counts as now.
  const std::pair<double, const char*> przypadki[] = {
      {-5 * dzien, "now"},           {59, "now"},
      {minuta + 1, "1 min ago"},     {2 * godzina - 5, "1 hr ago"},
      {dzien + 1, "1 day ago"},      {7 * dzien - 5, "6 days ago"},
      {7 * dzien + 1, "1 wk ago"},   {30 * dzien + 1, "1 mo ago"},
      {365 * dzien + 1, "1 yr ago"}, {800 * dzien, "2 yr ago"},
  };
  for (const auto& [wiek, tekst] : przypadki)
    EXPECT_EQ(dataWzgledna(teraz - wiek).toStdString(), tekst);
}

// --- Processor or graphics card

struct WykonanieTest : testing::Test {
  // The settings are shared by the whole process, so a measurement stored by one test would
  // otherwise be found by the next.
  WykonanieTest() {
    uruchomRdzenProbny();
    for (const char* klucz : {"ort", "ort.dobor"}) Ustawienia::wspolne().ustaw(klucz, nullptr);
  }

  // Stands both for the cards present now and for those measured. Changing it after a measurement
  // makes the stored result out of date.
  std::string odcisk = "one card";
  bool zawiodla = false;
  std::string argument;
  Podstawa<funkcje::kart_do_pomiaru> kart{[] { return 1u; }};
  Podstawa<funkcje::odcisk_kart> odciski{[this] { return odcisk; }};
  Podstawa<funkcje::co_mierzy> co{[] { return std::string("whisper"); }};
  Podstawa<funkcje::karta_zawiodla> awaria{[this] { return zawiodla; }};
  Podstawa<funkcje::dobierz_wykonanie> pomiar{[this] {
    return DoborWykonania{.wybor = "dml:0",
                          .wyniki = {{"cpu", "CPU", 9.5, {}}, {"dml:0", "Card", 2.0, {}}},
                          .odcisk = odcisk,
                          .co = "whisper"};
  }};
  // Answers as if the choice had been applied: "auto" and "auto:cpu" give "cpu", "auto:dml:0"
  // gives "dml".
  Podstawa<funkcje::ustaw_ort> ort{[this](std::string wybor) {
    argument = wybor;
    return std::string(wybor.ends_with("cpu") || wybor == "auto" ? "cpu" : "dml");
  }};
  Zycie zycie;
};

TEST_F(WykonanieTest, MeasuresOnceAndRemembers) {
  zastosujOrt();
  EXPECT_EQ(argument, "auto");
  EXPECT_TRUE(potrzebnyPomiar());
  poczekaj(zmierzWykonanie(zycie));
  EXPECT_FALSE(potrzebnyPomiar());
  zastosujOrt();
  EXPECT_EQ(argument, "auto:dml:0");
  EXPECT_EQ(kartaWykonania(), "Card");
  // Pins the stored form, with its key names, their order and a null where there was no error.
  EXPECT_EQ(Ustawienia::wspolne().mapa("ort.dobor")["wyniki"][0].dump(),
            R"({"urzadzenie":"cpu","nazwa":"CPU","sekundy":9.5,"blad":null})");

  odcisk = "another card";
  EXPECT_TRUE(potrzebnyPomiar());
  // The cards still differ from the measured ones, but with a fixed choice there is nothing to
  // measure.
  Ustawienia::wspolne().ustaw("ort", "cpu");
  EXPECT_FALSE(potrzebnyPomiar());
}

TEST_F(WykonanieTest, ACardThatFailedStaysOut) {
  poczekaj(zmierzWykonanie(zycie));
  // Without a failure nothing is written, and the measured choice stays.
  EXPECT_FALSE(zapiszPorazkeKarty());
  zawiodla = true;
  EXPECT_TRUE(zapiszPorazkeKarty());
  zastosujOrt();
  EXPECT_EQ(argument, "auto:cpu");
  EXPECT_EQ(Ustawienia::wspolne().mapa("ort.dobor")["zawiodla"], "dml:0");
  // The stored failure counts as a result. Measuring again would only pick dml:0, the fastest
  // here.
  EXPECT_FALSE(potrzebnyPomiar());
}

}  // namespace
}  // namespace muravel::interfejs
