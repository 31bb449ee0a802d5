// What the environment has the editor do to itself. A switch is on when it is "1".
#pragma once
#include "interface/podstawy/srodowisko.h"

namespace muravel::interfejs::przelaczniki {

// --- Self-tests, by table in benche.cpp
inline const Zmienna cofnij{"MURAVEL_COFNIJ_TEST"};
inline const Zmienna glowica{"MURAVEL_GLOWICA_TEST"};
inline const Zmienna przenoszenie{"MURAVEL_PRZENOSZENIE_TEST"};
inline const Zmienna klatki{"MURAVEL_KLATKI"};
inline const Zmienna luz{"MURAVEL_LUZ"};
inline const Zmienna projekt{"MURAVEL_PROJEKT_TEST"};
inline const Zmienna tekstPerf{"MURAVEL_TEKSTPERF"};
inline const Zmienna podglad{"MURAVEL_PODGLAD"};
inline const Zmienna render{"MURAVEL_BENCH"};
inline const Zmienna odsluch{"MURAVEL_ODSLUCH"};
inline const Zmienna min{"MURAVEL_MIN"};
inline const Zmienna ciszaOdsluchu{"MURAVEL_CISZA_ODSLUCH"};
inline const Zmienna koniecOdsluchu{"MURAVEL_KONIEC_ODSLUCHU"};
inline const Zmienna kadr{"MURAVEL_KADR_TEST"};
inline const Zmienna kamery{"MURAVEL_KAMERY_TEST"};

// --- What changes them
inline const Zmienna przenoszeniePng{"MURAVEL_PRZENOSZENIE_PNG"};  // a folder for pictures
inline const Zmienna renderKlatek{"MURAVEL_BENCH_FRAMES"};
inline const Zmienna renderPng{"MURAVEL_BENCH_PNG"};
inline const Zmienna renderPrzesun{"MURAVEL_BENCH_PRZESUN"};  // px
inline const Zmienna podgladKatalog{"MURAVEL_PODGLAD_KATALOG"};
inline const Zmienna odsluchCisze{"MURAVEL_ODSLUCH_CISZE"};  // how many pauses are inserted

inline const Zmienna projekty{"MURAVEL_PROJEKTY"};  // where the core keeps them; only told

// --- Measurements that end the program; MURAVEL_SCENARIUSZ names the script
inline const Zmienna skladniki{"MURAVEL_SKLADNIKI"};
inline const Zmienna scenariuszN{"MURAVEL_SCENARIUSZ_N"};  // passes of "edycja"
inline const Zmienna stanPuli{"MURAVEL_STAN_PULI"};        // "1": tell what the films do
inline const Zmienna etapy{"MURAVEL_ETAPY"};               // "1": a smoothness report for each step

// --- What happens when the editor opens
inline const Zmienna zaznacz{"MURAVEL_ZAZNACZ"};                   // a piece, from 0
inline const Zmienna okno{"MURAVEL_OKNO"};                         // "1340x837"
inline const Zmienna graj{"MURAVEL_GRAJ"};                         // "1": from the start
inline const Zmienna widok{"MURAVEL_WIDOK"};                       // "10-20": seconds in view
inline const Zmienna przenies{"MURAVEL_PRZENIES"};                 // "3-5:9": pieces, before which
inline const Zmienna tekst{"MURAVEL_TEKST"};                       // "1": check the transcript
inline const Zmienna eksport{"MURAVEL_EKSPORT"};                   // "wav:/a.wav;h264:/a.mp4"
inline const Zmienna eksportOsobno{"MURAVEL_EKSPORT_OSOBNO"};      // "1": a file for every clip
inline const Zmienna eksportPrzerwij{"MURAVEL_EKSPORT_PRZERWIJ"};  // after so many ms
inline const Zmienna przewinPasy{"MURAVEL_PRZEWIN_PASY"};          // px
inline const Zmienna lut{"MURAVEL_LUT"};                           // a .cube file
inline const Zmienna tnij{"MURAVEL_TNIJ"};                         // "1.5;20": edited seconds
inline const Zmienna zlacz{"MURAVEL_ZLACZ"};                       // a join, before MURAVEL_TNIJ
inline const Zmienna jakosc{"MURAVEL_JAKOSC"};                     // "pelna", "polowa", "cwiartka"
inline const Zmienna fastCut{"MURAVEL_FASTCUT"};                   // "1": play with it
inline const Zmienna luzOkno{"MURAVEL_LUZ_OKNO"};                  // "1": open the slack slider
inline const Zmienna ukryjSciezki{"MURAVEL_UKRYJ_SCIEZKI"};        // "2,3": tracks by their number
inline const Zmienna oknoEksportu{"MURAVEL_OKNO_EKSPORTU"};        // "1": open it

}  // namespace muravel::interfejs::przelaczniki
