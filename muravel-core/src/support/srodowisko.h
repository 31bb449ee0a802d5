// What the environment can choose for the core. Every variable that the engine reads stands here,
// and is read once, at the first question. Any thread.
#pragma once
#include "platforma/zmienna.h"

namespace muravel {

struct Srodowisko {
  // Folders and files that are used instead of the usual ones
  Zmienna projekty{"MURAVEL_PROJEKTY"};
  Zmienna modele{"MURAVEL_MODELE"}, parakeet{"MURAVEL_PARAKEET"}, whisper{"MURAVEL_WHISPER"};
  Zmienna kolejka{"MURAVEL_KOLEJKA"};  // of uploads
  Zmienna wyjscie{"MURAVEL_WYJSCIE"};  // a WAV file: what would be heard goes there

  Zmienna adres_wysylki{"MURAVEL_WYSYLKA_ADRES"};

  // Folders that are copied to the cloud
  Zmienna onedrive[3]{Zmienna("OneDrive"), Zmienna("OneDriveConsumer"),
                      Zmienna("OneDriveCommercial")};

  // How models run
  Zmienna ort{"MURAVEL_ORT"};            // "cpu" or "directml"
  Zmienna ort_auto{"MURAVEL_ORT_AUTO"};  // "1": what fails on the card is tried without it
  Zmienna dobor_wszystkie{"MURAVEL_DOBOR_WSZYSTKIE"};  // weak graphics cards are measured, too
  Zmienna whisper_paczka{"MURAVEL_WHISPER_PACZKA"};    // windows that are encoded at once
  Zmienna whisper_arena{"MURAVEL_WHISPER_ARENA"};      // "1" takes memory and time less often
  Zmienna whisper_skladaj{"MURAVEL_WHISPER_SKLADAJ"};  // "0": the model isn't optimised
  Zmienna whisper_prepack{"MURAVEL_WHISPER_PREPACK"};  // "0": weights stay as they are stored

  // Diagnostic lines on standard error, whatever the value unless it is given
  Zmienna czas{"MURAVEL_CZAS"};  // "1": how long recognition took
  Zmienna pamiec{"MURAVEL_PAMIEC"};
  Zmienna slad_asr{"MURAVEL_ASR_TRACE"};
  Zmienna slad_silnika{"MURAVEL_DEBUG_SILNIK"};  // a file: what playback does goes there
};

const Srodowisko& srodowisko();

// For tests, while nobody asks: what was set since counts, too.
void odswiez_srodowisko();

}  // namespace muravel
