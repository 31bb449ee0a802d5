// The anchors of the open projects: found once, then shared.
#pragma once
#include <memory>
#include <string_view>

#include "cut/kotwice.h"
#include "project/rekordy.h"

namespace muravel::api {

std::shared_ptr<const ZbiorKotwic> kotwice_projektu(std::string_view id);
// Finds them ahead of the first question, which comes on the interface's own thread.
std::shared_ptr<const ZbiorKotwic> przygotuj_kotwice(std::string_view id,
                                                     const AnalysisResult& analiza);
void zapomnij_kotwice(std::string_view id);

}  // namespace muravel::api
