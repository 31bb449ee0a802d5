/*
 * Makes a random UUID by drawing 16 bytes, overwriting the bits that the format fixes and writing
 * them out as hexadecimal digits.
 */
#include "support/uuid.h"

#include <array>
#include <cstddef>
#include <string_view>

#include <fmt/format.h>

#include "platforma/losowe.h"
#include "support/skrot.h"

namespace muravel {

std::string nowy_uuid() {
  std::array<std::byte, 16> bajty;
  losowe_bajty(bajty);
  bajty[6] = (bajty[6] & std::byte{0x0F}) | std::byte{0x40};  // version 4
  bajty[8] = (bajty[8] & std::byte{0x3F}) | std::byte{0x80};  // the variant that has versions
  const std::string cyfry = hex_male(bajty);
  const std::string_view c = cyfry;
  // The 32 digits are cut into 8, 4, 4, 4 and 12, which with four hyphens makes 36 characters.
  return fmt::format("{}-{}-{}-{}-{}", c.substr(0, 8), c.substr(8, 4), c.substr(12, 4),
                     c.substr(16, 4), c.substr(20));
}

}  // namespace muravel
