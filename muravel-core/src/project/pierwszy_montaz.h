#pragma once
#include <vector>

#include "project/rekordy.h"

namespace muravel {

// What a new project opens with. A joined clip in which nobody speaks stays whole, whatever the
// analysis made of it: the editor says so.
std::vector<Seg> pierwszy_montaz(const AnalysisResult& analiza, const std::vector<Klip>& klipy);

}  // namespace muravel
