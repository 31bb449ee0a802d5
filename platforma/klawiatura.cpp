#include "platforma/klawiatura.h"

#include <xcb/xcb.h>
#include <xkbcommon/xkbcommon.h>

#include <cstdlib>
#include <memory>

namespace muravel {

// A Wayland desktop answers too: its X server has the same keys.
std::optional<char32_t> znak_bez_shiftu(std::uint32_t klawisz, std::uint32_t symbol) {
  if (klawisz < 8 || klawisz > 255) return std::nullopt;
  const std::unique_ptr<xcb_connection_t, decltype(&xcb_disconnect)> serwer(
      xcb_connect(nullptr, nullptr), xcb_disconnect);
  if (xcb_connection_has_error(serwer.get())) return std::nullopt;
  const auto pytanie =
      xcb_get_keyboard_mapping(serwer.get(), static_cast<xcb_keycode_t>(klawisz), 1);
  const std::unique_ptr<xcb_get_keyboard_mapping_reply_t, decltype(&std::free)> odpowiedz(
      xcb_get_keyboard_mapping_reply(serwer.get(), pytanie, nullptr), std::free);
  if (!odpowiedz) return std::nullopt;
  // Pairs, without Shift and with it, for each of the user's layouts.
  const xcb_keysym_t* const symbole = xcb_get_keyboard_mapping_keysyms(odpowiedz.get());
  for (int i = 0; i + 1 < odpowiedz->keysyms_per_keycode; i += 2)
    if (symbole[i + 1] == symbol)
      if (const std::uint32_t znak = xkb_keysym_to_utf32(symbole[i])) return znak;
  return std::nullopt;
}

}  // namespace muravel
