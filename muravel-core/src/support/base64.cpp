#include "support/base64.h"

#include <array>
#include <cstdint>
#include <cstring>

namespace muravel {
namespace {

constexpr std::string_view alfabet =
    "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

constexpr std::uint32_t obcy = 1u << 31;

// What a character adds to the three bytes of its group, by its place in the group. The bytes lie
// as they are stored: the first one lowest.
constexpr auto wklad = [] {
  std::array<std::array<std::uint32_t, 256>, 4> tablice{};
  for (auto& tablica : tablice) tablica.fill(obcy);
  for (std::uint32_t i = 0; i < 64; ++i) {
    const auto znak = static_cast<std::uint8_t>(alfabet[i]);
    tablice[0][znak] = i << 2;
    tablice[1][znak] = i >> 4 | (i & 15) << 12;
    tablice[2][znak] = (i >> 2) << 8 | (i & 3) << 22;
    tablice[3][znak] = i << 16;
  }
  return tablice;
}();

std::uint32_t grupa(const char* znaki) {
  std::uint32_t wynik = 0;
  for (std::size_t i = 0; i < 4; ++i) wynik |= wklad[i][static_cast<std::uint8_t>(znaki[i])];
  return wynik;
}

}  // namespace

void dopisz_base64(std::string& tekst, std::span<const std::byte> bajty) {
  const std::size_t poczatek = tekst.size();
  tekst.resize(poczatek + (bajty.size() + 2) / 3 * 4, '=');
  char* cel = tekst.data() + poczatek;
  const auto zapisz = [&](std::span<const std::byte> trojka) {
    std::uint32_t bity = 0;
    for (std::size_t i = 0; i < trojka.size(); ++i)
      bity |= std::to_integer<std::uint32_t>(trojka[i]) << (16 - 8 * i);
    for (std::size_t i = 0; i <= trojka.size(); ++i) cel[i] = alfabet[bity >> (18 - 6 * i) & 63];
    cel += 4;
  };
  for (; bajty.size() >= 3; bajty = bajty.subspan(3)) zapisz(bajty.first(3));
  if (!bajty.empty()) zapisz(bajty);
}

std::size_t bajtow_w_base64(std::string_view zapis) {
  const std::size_t dopelnienie = zapis.ends_with("==") ? 2 : zapis.ends_with('=') ? 1 : 0;
  return zapis.size() < 4 ? 0 : zapis.size() / 4 * 3 - dopelnienie;
}

bool z_base64(std::string_view zapis, std::span<std::byte> cel) {
  if (zapis.size() % 4 != 0) return false;
  if (zapis.empty()) return true;

  std::uint32_t wszystkie = 0;
  const char* znaki = zapis.data();
  std::byte* bajty = cel.data();
  // Four bytes are stored for three: the next group writes over the fourth.
  for (; cel.data() + cel.size() - bajty > 3; znaki += 4, bajty += 3) {
    const std::uint32_t bity = grupa(znaki);
    wszystkie |= bity;
    std::memcpy(bajty, &bity, sizeof bity);
  }

  char ostatnie[4];
  std::memcpy(ostatnie, znaki, 4);
  const auto zostalo = static_cast<std::size_t>(cel.data() + cel.size() - bajty);  // 1 to 3
  for (std::size_t i = zostalo + 1; i < 4; ++i) ostatnie[i] = 'A';                 // the padding
  const std::uint32_t bity = grupa(ostatnie);
  std::memcpy(bajty, &bity, zostalo);
  return !((wszystkie | bity) & obcy) && (zostalo == 3 || bity >> 8 * zostalo == 0);
}

}  // namespace muravel
