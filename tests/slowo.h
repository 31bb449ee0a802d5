#pragma once
#include <gmock/gmock.h>

#include <string>

#include "tony.h"
#include "wspolne/rekordy.h"

namespace muravel {

// A word heard where its tone was played.
inline testing::Matcher<const Word&> slowo(const std::string& tekst, double kiedy) {
  return AllOf(testing::Field("w", &Word::w, tekst),
               testing::Field("start", &Word::start, testing::DoubleNear(kiedy, 0.08)),
               testing::Field("end", &Word::end, testing::DoubleNear(kiedy + trwanie_nuty, 0.08)));
}

}  // namespace muravel
