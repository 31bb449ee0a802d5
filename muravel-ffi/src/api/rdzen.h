// The start of the core and what it says about itself.
#pragma once
#include <string>

namespace muravel::api {

void init_app();
std::string wersja_rdzenia();

}  // namespace muravel::api
