/*
 * Pins down which environment entries mark a trial run: a name that begins with MURAVEL_ in either
 * case, with some exceptions, and an equals sign, even with no value after it.
 */
#include "platforma/srodowisko.h"

#include <gtest/gtest.h>

namespace muravel {
namespace {

TEST(PrzebiegProbny, IsToldByTheNamesOfVariables) {
  const auto probny = [](std::vector<const char*> srodowisko) {
    // The list ends with a null pointer, as environ does.
    srodowisko.push_back(nullptr);
    return przebieg_probny(srodowisko.data());
  };
  for (const char* wpis : {"MURAVEL_JEZYK=pl", "MURAVEL_JEZYK=", "muravel_jezyk=pl", "MURAVEL_=1",
                           "MURAVEL_ORT2=1", "MURAVEL_WYJSCIE=a.wav"})
    EXPECT_TRUE(probny({"HOME=/root", wpis})) << wpis;
  for (const char* wpis :
       {"MURAVEL_ORT=cpu", "Muravel_Modele=/a", "MURAVEL_WYSYLKA_ADRES=https://a", "MURAVEL=1",
        "X=MURAVEL_JEZYK=", "MURAVEL_JEZYK", "=MURAVEL_JEZYK=1"})
    EXPECT_FALSE(probny({wpis})) << wpis;
  EXPECT_FALSE(przebieg_probny(nullptr));
}

}  // namespace
}  // namespace muravel
