#pragma once
#include <string>

#include "wspolne/blad.h"

namespace muravel {

// What a failing call tells the user.
template <class F>
std::string tekst_bledu(F&& wywolanie) {
  try {
    wywolanie();
  } catch (const Blad& blad) {
    return blad.tekst();
  }
  return "no failure";
}

}  // namespace muravel
