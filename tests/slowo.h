#pragma once
#include <gmock/gmock.h>

#include <string>

#include "korund/transkrypcja.h"
#include "tony.h"
#include "wspolne/rekordy.h"

namespace muravel {

// A word heard where its tone was played.
inline testing::Matcher<const Word&> slowo(const std::string& tekst, double kiedy) {
  return AllOf(testing::Field("w", &Word::w, tekst),
               testing::Field("start", &Word::start, testing::DoubleNear(kiedy, 0.08)),
               testing::Field("end", &Word::end, testing::DoubleNear(kiedy + trwanie_nuty, 0.08)));
}

// The same from the Korund recogniser, whose words begin a little before their letters are heard.
inline testing::Matcher<const SlowoToru&> slowo_toru(const std::string& tekst, double kiedy) {
  constexpr double z_ramka = 0.02 + 0.001;
  using testing::DoubleNear, testing::Field;
  return AllOf(
      Field("tekst", &SlowoToru::tekst, tekst),
      Field("start", &SlowoToru::start, DoubleNear(kiedy - 0.043, z_ramka)),
      Field("koniec", &SlowoToru::koniec, DoubleNear(kiedy + trwanie_nuty + 0.05, z_ramka)),
      Field("podejrzane", &SlowoToru::podejrzane, false));
}

inline void PrintTo(const SlowoToru& slowo, std::ostream* wyjscie) {
  *wyjscie << slowo.tekst << " " << slowo.start << "-" << slowo.koniec;
}

}  // namespace muravel
