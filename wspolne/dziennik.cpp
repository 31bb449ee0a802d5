/*
 * Prints with an explicit length, because a string_view needn't end in a null.
 */
#include "wspolne/dziennik.h"

#include <cstdio>
#include <string>

namespace muravel {

void zapisz_w_dzienniku(std::string_view linia) noexcept {
  std::fprintf(stderr, "%.*s\n", static_cast<int>(linia.size()), linia.data());
}

}  // namespace muravel
