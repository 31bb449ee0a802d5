// How fast a device recognises speech: seconds for a minute of sound. Loading the models and the
// first run, in which devices prepare themselves, don't count.
#pragma once
#include "asr/parakeet.h"
#include "korund/whisper.h"

namespace muravel {

double zmierz(const ModelWhispera& model);
double zmierz(const ModelParakeeta& model);

}  // namespace muravel
