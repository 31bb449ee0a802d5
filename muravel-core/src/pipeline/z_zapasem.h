// The process's analyses, one at a time, with the models that earlier ones loaded. When the
// graphics card fails and nobody had asked for it by name, the processor takes over for good.
#pragma once
#include "pipeline/analiza.h"
#include "wspolne/rekordy.h"

namespace muravel {

// As uruchom_analize, of tracks that are heard together, each a WAV file; without any of the
// recording itself. Waits for the analysis that is running. Any thread.
AnalysisResult analizuj_z_zapasem(const std::filesystem::path& nagranie,
                                  UstawieniaAnalizy ustawienia,
                                  const std::vector<ZrodloMiksu>& sciezki,
                                  const PostepAnalizy& postep);

// Whether that has happened since the last call.
bool karta_zawiodla();

}  // namespace muravel
