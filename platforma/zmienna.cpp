/*
 * Keeps a copy of an environment variable's text, in which an unset variable stays distinct from
 * an empty one.
 */
#include "platforma/zmienna.h"

#include <cstdlib>

#include "wspolne/liczby.h"

namespace muravel {

Zmienna::Zmienna(const char* nazwa) {
  if (const char* wartosc = std::getenv(nazwa)) wartosc_ = wartosc;
}

std::optional<double> Zmienna::liczba() const {
  return wartosc_ ? liczba_z_tekstu<double>(*wartosc_) : std::nullopt;
}

}  // namespace muravel
