// What the environment can choose for the interface. Every variable that it reads stands here,
// those of its self-tests in interface/benche/przelaczniki.h; each is read once.
#pragma once
#include "platforma/zmienna.h"

namespace muravel::interfejs {

namespace srodowisko {
inline const Zmienna aktualizacjaTest{"MURAVEL_AKTUALIZACJA_TEST"};  // update as if from that build
inline const Zmienna analizuj{"MURAVEL_ANALIZUJ"};                   // "a.mp4;b.wav": analyse these
inline const Zmienna bez{"MURAVEL_BEZ"};                             // "os,cien": parts left out
inline const Zmienna bezKafelkow{"MURAVEL_BEZ_KAFELKOW"};            // "1": no camera tiles
inline const Zmienna cicho{"MURAVEL_CICHO"};                         // "1": playback makes no sound
inline const Zmienna debug{"MURAVEL_DEBUG"};                   // "1": diagnostic lines on stdout
inline const Zmienna dobor{"MURAVEL_DOBOR"};                   // "1": measure the graphics cards
inline const Zmienna galkaPodglad{"MURAVEL_GALKA_PODGLAD"};    // "1": sliders look held
inline const Zmienna jezyk{"MURAVEL_JEZYK"};                   // "pl" or "en"
inline const Zmienna libmpv{"MURAVEL_LIBMPV"};                 // the path of the library that plays
inline const Zmienna mcpDom{"MURAVEL_MCP_DOM"};                // the home folder of AI clients
inline const Zmienna model{"MURAVEL_MODEL"};                   // the one to analyse with
inline const Zmienna nakladka{"MURAVEL_NAKLADKA"};             // open this over the start screen
inline const Zmienna otworz{"MURAVEL_OTWORZ"};                 // the id of a project
inline const Zmienna otworzProjekt{"MURAVEL_OTWORZ_PROJEKT"};  // a part of its name
inline const Zmienna plynnosc{"MURAVEL_PLYNNOSC"};             // "1": measure the editor's frames
inline const Zmienna plynnoscOkno{"MURAVEL_PLYNNOSC_OKNO"};    // seconds between two reports
inline const Zmienna pokazAktualizacje{
    "MURAVEL_POKAZ_AKTUALIZACJE"};  // look as if there was an update: "1", "pobieram", "blad"…
inline const Zmienna powitanie{"MURAVEL_POWITANIE"};  // its first step: "program", "aktualizacje"
inline const Zmienna powitanieZawsze{"MURAVEL_POWITANIE_ZAWSZE"};  // "1": at every start
inline const Zmienna scenariusz{"MURAVEL_SCENARIUSZ"};  // a scripted run measures the editor
inline const Zmienna sciezki{"MURAVEL_SCIEZKI"};        // "1,3": tracks to cut by, unasked
inline const Zmienna startKrok{
    "MURAVEL_START_KROK"};                  // "nazwa": on to the name, after MURAVEL_WRZUC
inline const Zmienna stan{"MURAVEL_STAN"};  // where the status document lies
inline const Zmienna staryOdsluch{"MURAVEL_STARY_ODSLUCH"};  // "1": libmpv plays, not the engine
inline const Zmienna swiezy{"MURAVEL_SWIEZY"};  // "1": projects open as the analysis left them
inline const Zmienna synchroTnij{"MURAVEL_SYNCHRO_TNIJ"};  // "1": cut a synchronised set at once
inline const Zmienna tryb{"MURAVEL_TRYB"};                 // "scripted" or "freeroam"
inline const Zmienna ustawienia{"MURAVEL_USTAWIENIA"};     // open them
inline const Zmienna wolno{"MURAVEL_WOLNO"};               // movements take so many times as long
inline const Zmienna wrzuc{"MURAVEL_WRZUC"};               // drop these files
inline const Zmienna zrzut{"MURAVEL_ZRZUT"};  // "a.png@500": a picture of the window after 500 ms
}  // namespace srodowisko

}  // namespace muravel::interfejs
