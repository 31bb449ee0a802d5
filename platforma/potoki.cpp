#include "platforma/potoki.h"

#include <csignal>

namespace muravel {

void przetrwaj_zerwane_potoki() { std::signal(SIGPIPE, SIG_IGN); }

}  // namespace muravel
