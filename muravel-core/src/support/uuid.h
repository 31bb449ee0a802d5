#pragma once
#include <string>

namespace muravel {

// A random (version 4) UUID: 36 characters, lowercase.
std::string nowy_uuid();

}  // namespace muravel
