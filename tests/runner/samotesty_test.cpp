// The editor tests itself. The program always ends well: what it says decides.
#include <gmock/gmock.h>

#include "foldery.h"
#include "runner/proces.h"
#include "runner/wywiad.h"

namespace muravel {
namespace {

using testing::HasSubstr;

// What a run has to say, in this order; other lines may come between. A line stands here up to its
// first figure.
struct Samotest {
  // Set to "1" in the program's environment before it starts, which switches this self-test on.
  const char* zmienna;
  // Stands in the prefix of the lines expected from this self-test, as in "[bench luz] ". It need
  // not resemble the variable: MURAVEL_BENCH goes with "render".
  const char* nazwa;
  // What follows "OK   " in each expected line. An empty list still demands the closing line with
  // no failures, which przejda adds.
  std::vector<const char*> sprawdzenia;
};

// All of these run in one process and przejda joins their texts into one sequence, so the entries
// must stand in the order in which the program runs them. Lines are compared by their start only,
// which is why "luz 100 ms: styki modelu rozpoznane (" can stop before its figure.
const std::vector<Samotest> edycja = {
    {"MURAVEL_COFNIJ_TEST",
     "cofnij",
     {"styk z wyrwą daje styk", "wyrwa faktycznie zeszła do zera", "styk bez wyrwy daje złączenie",
      "złączenie zabrało jeden fragment", "złączenie nie ruszyło materiału",
      "sklejony fragment sięga tam, gdzie sięgał prawy", "styk przed pauzą nic nie oferuje",
      "styk po pauzie nic nie oferuje", "montaż przy pauzie został nietknięty",
      "przeniesienie w ogóle zrobiło ujemne wyrwy", "na ujemnej wyrwie nic się nie oferuje",
      "na nietkniętym początku osi nie ma czego oddać", "początek osi dalej działa",
      "koniec osi dalej działa"}},
    {"MURAVEL_GLOWICA_TEST",
     "glowica",
     {"głowica została przy tym samym materiale", "głowica cofnęła się na osi",
      "głowica została przy tym samym materiale (wielo)", "głowica za nic nie drgnęła",
      "głowica stanęła na styku", "głowica została przy tym samym materiale (cofnięcie)",
      "głowica przesunęła się w przód", "Ctrl+Z wrócił głowicę do tego samego materiału",
      "głowica została w kadrze", "oś zmontowana → surowa → zmontowana wraca na miejsce"}},
    {"MURAVEL_PRZENOSZENIE_TEST",
     "przenoszenie",
     {"przeniesienie doszło do skutku",
      "klip stoi w nowym miejscu",
      "materiału nie ubyło ani nie przybyło",
      "liczba fragmentów bez zmian",
      "blok wylądował w komplecie i w kolejności",
      "blok zostaje zaznaczony po upuszczeniu",
      "cały blok jest oznaczony jako przeniesiony",
      "sąsiad, który tylko się rozsunął, NIE jest oznaczony",
      "głowica została przy tym samym materiale",
      "w montażu liniowym nic nie jest przestawione",
      "po przeniesieniu klip jest przestawiony",
      "w świeżym montażu każdy klip ma pewność",
      "przyniesiony klip nie udaje pewności modelu",
      "usunięcie jednego klipu nie gasi pewności całej osi",
      "granica zatrzymała się na sąsiedzie w materiale",
      "kolejność faktycznie się zmieniła",
      "Ctrl+Z przywrócił poprzednią kolejność",
      "powrót na własne miejsce nie liczy się jako zmiana",
      "montaż nietknięty",
      "przy blokadzie chwyt nie startuje",
      "bez blokady chwyt startuje",
      "szczelina poszła za środkiem bloku, nie za jego początkiem",
      "blok w drodze nie jest własną szczeliną",
      "po przeniesieniu jest fiolet",
      "po powrocie na swoje miejsce fiolet znika",
      "fiolet jest przed cofnięciem",
      "po Ctrl+Z nie zostaje ani jeden fioletowy klip",
      "bez ręki montaż nie jest pod ręką",
      "pod ręką montaż się zmienił",
      "…a minimapa czeka (montaż pod ręką)",
      "po puszczeniu minimapa dogania",
      "zmiana bez ręki wchodzi od razu"}},
    {"MURAVEL_KLATKI",
     "klatki",
     {"wszystkie granice na klatkach", "żyletka pokazuje klatkę na całej osi",
      "głowica ląduje na klatce, gdziekolwiek ją postawić",
      "autorstwo: ruszona jest ręczna, odstawiona i cofnięta wracają do modelu"}},
    {"MURAVEL_LUZ",
     "luz",
     {"luz 100 ms: nic nie ściśnięte", "luz 100 ms: nic się nie nakłada",
      "luz 100 ms: wszystko na klatkach", "luz 100 ms: styki modelu rozpoznane (",
      "luz 250 ms: nic nie ściśnięte", "luz 250 ms: nic się nie nakłada",
      "luz 250 ms: wszystko na klatkach", "luz 250 ms: styki modelu rozpoznane (",
      "luz 0 ms: nic nie ściśnięte", "luz 0 ms: nic się nie nakłada",
      "luz 0 ms: wszystko na klatkach", "luz 0 ms: styki modelu rozpoznane (",
      "powrót na zero: montaż co do próbki taki sam"}},
    {"MURAVEL_PROJEKT_TEST",
     "projekt",
     {"katalog projektów istnieje", "kopia ma nową nazwę i własny identyfikator",
      "szczyty wróciły co do bajtu", "cięcia wróciły w komplecie", "słowa wróciły w komplecie",
      "materiał odzyskany ze ścieżki", "montaż wrócił", "ustawienia ścieżki wróciły",
      "przeniesienia, luz i kolory wróciły", "projekt jest na liście", "lista urosła o jeden",
      "nazwa nie zderza się sama ze sobą", "po usunięciu znika z listy"}},
    {"MURAVEL_TEKSTPERF", "tekstperf", {}},
    {"MURAVEL_PODGLAD",
     "podglad",
     {"zrzut tekst.png", "zrzut tekst-zaznaczenie.png", "zrzut tekst-po-wycieciu.png",
      "zrzut tekst-pauza.png"}},
    {"MURAVEL_BENCH", "render", {}},
    {"MURAVEL_MIN", "min", {}},
};

// A text given several times, such as the four "klik w ", needs as many separate lines, because
// ocen goes on searching behind each line it has found.
const std::vector<Samotest> odsluch = {
    {"MURAVEL_ODSLUCH", "odsluch", {"odsłuch ruszył we wszystkich trzech próbach"}},
    {"MURAVEL_CISZA_ODSLUCH",
     "cisza odsłuchu",
     {"odsłuch wszedł w ciszę zamiast ją przeskoczyć", "głowica idzie przez ciszę (",
      "kadr jest czarny w czasie ciszy", "cisza skończyła się sama", "trwała około dwóch sekund (",
      "po ciszy materiał gra dalej", "nie wraca w tę samą ciszę (",
      "zatrzymana głowica w ciszy też daje czerń", "poza ciszą kadr wraca",
      "spacja w środku ciszy rusza głowicę (", "po niej materiał gra dalej"}},
    {"MURAVEL_KONIEC_ODSLUCHU",
     "koniec odsłuchu",
     {"odsłuch sam stanął na końcu", "głowica dokładnie na końcu osi (",
      "przycisk mówi „od początku\"", "spacja gra od początku (",
      "w trakcie grania przycisk znów jest pauzą"}},
    {"MURAVEL_KADR_TEST",
     "kadr za głowicą",
     {"klik w ", "klik w ", "klik w ", "klik w ", "po przeciąganiu kadr na ostatnim miejscu (",
      "skok do cięcia: kadr przy głowicy (", "odsłuch dalej stoi"}},
    {"MURAVEL_KAMERY_TEST",
     "kamery",
     {"klawisz ", "Ctrl+Z wraca plan (", "M na wszystkich kamerach = czerń",
      "po zdjęciu M obraz wraca", "S kamery ", "po zdjęciu S plan jak był", "klik w pas kamery ",
      "⌫ oddaje klip następnej kamerze (", "Ctrl+Z po ⌫ wraca kamerę "}},
};

// Gives each test a virtual screen, a freshly written interview project and folders below the
// test's own, all told to the program through srodowisko. A process gets its environment when it
// starts, so a test must add its variables before it calls uruchom or przejda.
struct Samotesty : ProcesyTest {
  Samotesty() {
    // The line read here is the number of the display that Xvfb chose. It is written once the
    // screen takes connections, so reading it is also the wait for that. A number 5 becomes ":5".
    srodowisko.insert("DISPLAY", QString::fromStdString(":" + ekran->linia()));
    srodowisko.insert("MURAVEL_MODELE", QString::fromStdString(modele_probne));
    srodowisko.insert("MURAVEL_PROJEKTY", QString::fromStdString(folder / "projekty"));
    srodowisko.insert("MURAVEL_WYJSCIE", QString::fromStdString(folder / "slychac.wav"));
    // zapisz gives back the id of the new project, which lies in the folder that MURAVEL_PROJEKTY
    // names.
    srodowisko.insert("MURAVEL_OTWORZ", QString::fromStdString(Wywiad::zapisz(
                                            folder / "nagrania", folder / "projekty")));
    // Written before any start, so that both flags are already true when the program comes up.
    zapisz(folder / ".local/share/Muravel/ustawienia.json",
           R"({"upload.zapytano": true, "wskazowki.pokazane": true})");
  }

  // All that the program says until it says this.
  std::vector<std::string> dopoki(Proces& program, const std::string& ostatnia) const {
    std::vector<std::string> linie;
    // Counts silences in a row, each of which linia() reports as "nothing".
    int cisz = 0;  // of 20 seconds; nothing takes so long as several
    do {
      linie.push_back(program.linia());
      // A real line sets the count back to 0: silence, silence, line, silence counts 1, 2, 0, 1.
      // Four in a row, about 80 seconds, end the loop, so a program that hangs can't hold the test
      // for good.
      cisz = linie.back() == "nothing" ? cisz + 1 : 0;
    } while (linie.back().find(ostatnia) == std::string::npos && cisz < 4);
    // Also returned after giving up, with the "nothing" entries in it; ocen then names the line
    // that never came.
    return linie;
  }

  // From there on, wherever it stands: diagnostic lines begin with when something happened.
  static std::vector<std::string> od(const std::string& poczatek, std::vector<std::string> linie) {
    // With "bench " as the start, "12.3 [bench start] x" becomes "bench start] x", so the bracket
    // goes too. A line without that text stays whole.
    for (std::string& linia : linie)
      if (const auto gdzie = linia.find(poczatek); gdzie != std::string::npos)
        linia.erase(0, gdzie);
    return linie;
  }

  // Makes two separate checks: no line may tell of a failure, and the expected texts must be found
  // in their order.
  static void ocen(const std::vector<std::string>& linie, const std::vector<std::string>& maByc) {
    for (const std::string& linia : linie) {
      // The capitals matter: the closing line "KONIEC, padło 0" must not count as a failure.
      EXPECT_THAT(linia, Not(HasSubstr("PADŁO")));
      EXPECT_THAT(linia, Not(HasSubstr("WYJĄTEK")));
    }
    auto dalej = linie.begin();
    for (const std::string& poczatek : maByc) {
      // The search begins behind the last hit, so a text that was said too early counts as never
      // said.
      const auto jest = std::find_if(dalej, linie.end(), [&](const std::string& linia) {
        return linia.starts_with(poczatek);
      });
      EXPECT_NE(jest, linie.end()) << "never said: " << poczatek;
      // Moves on only after a hit. One missing line is thus reported once, and the texts after it
      // are still looked for from the same place.
      if (jest != linie.end()) dalej = jest + 1;
    }
    // HasFailure speaks of the whole running test, so the lines are also printed when something
    // had failed before this call.
    if (testing::Test::HasFailure())
      for (const std::string& linia : linie) std::cout << linia << "\n";
  }

  // Switches on all the given self-tests for a single start of the program, builds the sequence of
  // lines they should say, and compares it with what was said.
  void przejda(const std::vector<Samotest>& testy) {
    std::vector<std::string> maByc;
    for (const auto& [zmienna, nazwa, sprawdzenia] : testy) {
      srodowisko.insert(zmienna, "1");
      // Together with the marker below this gives, for example, "[bench luz] OK   luz 100 ms: nic
      // nie ściśnięte". The three spaces after OK are part of the comparison.
      const std::string poczatek = "[bench " + std::string(nazwa) + "] ";
      for (const char* const sprawdzenie : sprawdzenia)
        maByc.push_back(poczatek + "OK   " + sprawdzenie);
      // For a self-test without listed checks this line is the only sign that it ran and came to
      // its end.
      maByc.push_back(poczatek + "KONIEC, padło 0");
    }
    const auto program = uruchom(folder_programu / "muravel", {});
    ocen(dopoki(*program, "[bench] wszystkie benche"), maByc);
    // An exit code of 0 after this request means that the program shut itself down and was not cut
    // off by the signal.
    program->terminate();
    EXPECT_EQ(program->koniec(), 0);
  }

  // With -displayfd Xvfb picks a free number itself and writes it to descriptor 1, its standard
  // output, so tests running side by side don't compete for one. As a member initialiser this runs
  // before the constructor body, which needs the number. The size leaves room for the 1400×880
  // window of a later test.
  std::unique_ptr<Proces> ekran =
      uruchom("Xvfb", {"-displayfd", "1", "-screen", "0", "1460x920x24"});
};

TEST_F(Samotesty, OfTheEdit) {
  // Both settings have to be in place before przejda, which starts the program.
  srodowisko.insert("MURAVEL_BENCH_FRAMES", "10");
  srodowisko.insert("MURAVEL_PODGLAD_KATALOG", QString::fromStdString(folder / "podglad"));
  przejda(edycja);
}

// A test of its own gets a new fixture, so playback begins with a freshly written project and not
// with what the edits left behind.
TEST_F(Samotesty, OfPlayback) { przejda(odsluch); }

TEST_F(Samotesty, OfTheTranscript) {
  srodowisko.insert("MURAVEL_TEKST", "1");
  srodowisko.insert("MURAVEL_DEBUG", "1");
  const auto program = uruchom(folder_programu / "muravel", {});
  // The figures follow from the interview: one piece of the 40 has no words, hence 1 / 1, and 40
  // pieces have 39 joins, each written with a confidence. The closing text is checked again here
  // in full, since dopoki stops at KONIEC whatever the number of failures.
  ocen(od("bench tekst: ", dopoki(*program, "bench tekst: KONIEC")),
       {"bench tekst: OK słowo obecne w całości nie jest skreślone",
        "bench tekst: OK każda wyrwa ma znacznik w tekście",
        "bench tekst: OK znacznik stoi między słowem przed cięciem a słowem po nim (0 źle)",
        "bench tekst: OK każdy fragment bez mowy ma znacznik (1 / 1)",
        "bench tekst: OK podświetlenie trafia w mówione słowo",
        "bench tekst: OK znakomita większość styków niesie pewność (39 z 39)",
        "bench tekst: OK odwrócenie zostającego słowa „tak\" je wycina",
        "bench tekst: OK cofnięcie oddaje montaż sprzed cięcia",
        "bench tekst: OK odwrócenie wyciętego słowa „",
        "bench tekst: OK cofnięcie oddaje montaż sprzed przywrócenia",
        "bench tekst: KONIEC, padło 0"});
}

TEST_F(Samotesty, WhatTheEditorDoesWhenItOpens) {
  const std::string wav = folder / "a.wav", tablica = folder / "warm.cube";
  // Two points per axis with red changing fastest, each corner mapped to itself: a valid table
  // that leaves colours as they are.
  zapisz(tablica, "LUT_3D_SIZE 2\n0 0 0\n1 0 0\n0 1 0\n1 1 0\n0 0 1\n1 0 1\n0 1 1\n1 1 1\n");
  // Some lists hold an entry that can't be used, such as "x" among the cuts; the usable 5 and 21.5
  // around it must still be carried out. Pieces are counted from 0 here but from 1 in the reply,
  // so "0" is answered with "fragment 1".
  const std::vector<std::pair<const char*, std::string>> akcje = {
      {"MURAVEL_DEBUG", "1"},
      {"MURAVEL_PRZENIES", "3-5:9"},
      {"MURAVEL_EKSPORT", "wav:" + wav + ";no colon;flac:" + wav},
      {"MURAVEL_TNIJ", "5; x;21.5"},
      {"MURAVEL_ZLACZ", "1"},
      {"MURAVEL_LUT", tablica},
      {"MURAVEL_ZAZNACZ", "0"},
      {"MURAVEL_OKNO", "1400X880"},
      {"MURAVEL_WIDOK", "10-20"},
      {"MURAVEL_GRAJ", "1"}};
  for (const auto& [zmienna, wartosc] : akcje)
    srodowisko.insert(zmienna, QString::fromStdString(wartosc));
  const auto program = uruchom(folder_programu / "muravel", {});
  std::vector<std::string> linie;
  // The two last lines can come in either order. If the export's error was already heard while
  // waiting for the first text, waiting for it again would only run into the silences.
  for (const char* const ostatnia : {"MURAVEL_GRAJ: ", "bench eksport: error: "})
    if (std::ranges::none_of(linie, [&](const std::string& linia) {
          return linia.find(ostatnia) != std::string::npos;
        }))
      std::ranges::copy(od("bench ", dopoki(*program, ostatnia)), std::back_inserter(linie));
  // Because the order varies from run to run, the lines are sorted, and the expected list must be
  // in sorted order as well: "tnij 21.5" stands before "tnij 5.0" because the character 2 comes
  // before 5.
  std::ranges::sort(linie);  // they don't wait for each other
  ocen(linie,
       {"bench eksport: error: ", "bench eksport: saved a.wav",
        "bench lut: OK kolory={0: ", "bench przenies: przed [", "bench przenies: undo [",
        "bench przenies: zmiana=true po [", "bench start] MURAVEL_OKNO: 1400×880",
        "bench start] MURAVEL_WIDOK: 10.0–20.0 s", "bench start] MURAVEL_ZAZNACZ: fragment 1",
        "bench tnij 21.5: true", "bench tnij 5.0: true", "bench złącz 1: segmenty=39"});
}

TEST_F(Samotesty, ScriptedRunsEndByThemselves) {
  // Runs the program with one more variable and reads up to the last expected text. Nothing asks
  // the program to close, so the exit code also shows that it ended by itself.
  const auto wykonaj = [&](const char* zmienna, const char* wartosc,
                           const std::vector<std::string>& maByc) {
    srodowisko.insert(zmienna, wartosc);
    const auto program = uruchom(folder_programu / "muravel", {});
    ocen(dopoki(*program, maByc.back()), maByc);
    EXPECT_EQ(program->koniec(), 0);
    // Otherwise the next run would get this variable too.
    srodowisko.remove(zmienna);
  };
  // Stays set for both runs; the scenario's "2/2" below depends on it.
  srodowisko.insert("MURAVEL_SCENARIUSZ_N", "2");
  wykonaj("MURAVEL_SKLADNIKI", "1", {"[skladniki] KONIEC"});
  wykonaj(
      "MURAVEL_SCENARIUSZ", "edycja",
      {"[scenariusz] OTWARTE po ", "[scenariusz] edycja: ⌫+⌘Z wróciło do identycznego montażu 2/2",
       "[scenariusz] edycja: mediana ⌫ "});
}

}  // namespace
}  // namespace muravel
