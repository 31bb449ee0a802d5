#include "wspolne/blad.h"

#include <system_error>

namespace muravel {

Blad::Blad(std::string tekst, const std::exception& przyczyna) : tekst_(std::move(tekst)) {
  przyczyny_.emplace_back(przyczyna.what());
  if (const auto* blad = dynamic_cast<const Blad*>(&przyczyna))
    przyczyny_.insert(przyczyny_.end(), blad->przyczyny_.begin(), blad->przyczyny_.end());
}

// std::strerror isn't safe beside other threads; the category's message is.
BladSystemu::BladSystemu(int kod) : Blad(std::generic_category().message(kod)), kod_(kod) {}

}  // namespace muravel
