/*
 * Writes and reads base64, the reading in three stages by how much room is left in the target.
 * Blocks of 32 characters go through AVX2, then single groups through lookup tables, and the last
 * group alone, since only it may hold padding. Foreign characters are gathered as bits along the
 * way and tested after the loops, so a failed call may already have written to the target.
 */
#include "support/base64.h"

#include <immintrin.h>

#include <array>
#include <cstdint>
#include <cstring>

namespace muravel {
namespace {

constexpr std::string_view alfabet =
    "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

// The 24 data bits leave bit 31 free, so the mark survives when several groups are ORed together.
constexpr std::uint32_t obcy = 1u << 31;

// What a character adds to the three bytes of its group, by its place in the group. The bytes lie
// as they are stored: the first one lowest.
constexpr auto wklad = [] {
  std::array<std::array<std::uint32_t, 256>, 4> tablice{};
  for (auto& tablica : tablice) tablica.fill(obcy);
  // In "TWFu", T is 19 and W is 22: 19 << 2 | 22 >> 4 gives 77, the letter M, in the lowest byte.
  for (std::uint32_t i = 0; i < 64; ++i) {
    const auto znak = static_cast<std::uint8_t>(alfabet[i]);
    tablice[0][znak] = i << 2;
    tablice[1][znak] = i >> 4 | (i & 15) << 12;
    tablice[2][znak] = (i >> 2) << 8 | (i & 3) << 22;
    tablice[3][znak] = i << 16;
  }
  return tablice;
}();

// Eight groups at once: 32 characters become 24 bytes. `dobre` loses its bits where one is foreign.
void odkoduj_osiem_grup(const char* znaki, std::byte* bajty, __m256i& dobre) {
  const __m256i tekst = _mm256_loadu_si256(reinterpret_cast<const __m256i*>(znaki));
  __m256i znane = _mm256_setzero_si256(), przesuniecie = _mm256_setzero_si256();
  const auto zakres = [&](char pierwszy, char ostatni, int wartosc_pierwszego) {
    // The comparisons are strict, hence the bounds one outside. They are signed, too: bytes from
    // 128 up are negative and fit no range.
    const __m256i w_zakresie =
        _mm256_and_si256(_mm256_cmpgt_epi8(tekst, _mm256_set1_epi8(pierwszy - 1)),
                         _mm256_cmpgt_epi8(_mm256_set1_epi8(ostatni + 1), tekst));
    const __m256i roznica = _mm256_set1_epi8(static_cast<char>(wartosc_pierwszego - pierwszy));
    znane = _mm256_or_si256(znane, w_zakresie);
    przesuniecie = _mm256_or_si256(przesuniecie, _mm256_and_si256(w_zakresie, roznica));
  };
  zakres('A', 'Z', 0);
  zakres('a', 'z', 26);
  zakres('0', '9', 52);
  zakres('+', '+', 62);
  zakres('/', '/', 63);
  dobre = _mm256_and_si256(dobre, znane);

  // Six bits in each byte become twelve in each pair, then 24 in each four, highest first.
  const __m256i szostki = _mm256_add_epi8(tekst, przesuniecie);
  // First times 64 plus second, then first pair times 4096 plus second.
  const __m256i pary = _mm256_maddubs_epi16(szostki, _mm256_set1_epi16(0x0140));
  const __m256i grupy = _mm256_madd_epi16(pary, _mm256_set1_epi32(0x00011000));
  const __m128i kolejnosc = _mm_setr_epi8(2, 1, 0, 6, 5, 4, 10, 9, 8, 14, 13, 12, -1, -1, -1, -1);
  const auto zapisz = [&](std::byte* cel, __m128i cztery) {
    _mm_storeu_si128(reinterpret_cast<__m128i*>(cel), _mm_shuffle_epi8(cztery, kolejnosc));
  };
  zapisz(bajty, _mm256_castsi256_si128(grupy));
  zapisz(bajty + 12, _mm256_extracti128_si256(grupy, 1));
}

std::uint32_t grupa(const char* znaki) {
  std::uint32_t wynik = 0;
  for (std::size_t i = 0; i < 4; ++i) wynik |= wklad[i][static_cast<std::uint8_t>(znaki[i])];
  return wynik;
}

}  // namespace

void dopisz_base64(std::string& tekst, std::span<const std::byte> bajty) {
  const std::size_t poczatek = tekst.size();
  // Filled with '=' so that the padding is there already: 4 bytes get 8 characters, of which 6 are
  // overwritten.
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
  // Under four characters the padding could exceed the bytes and wrap below zero.
  return zapis.size() < 4 ? 0 : zapis.size() / 4 * 3 - dopelnienie;
}

bool z_base64(std::string_view zapis, std::span<std::byte> cel) {
  if (zapis.size() % 4 != 0) return false;
  if (zapis.empty()) return true;

  const char* znaki = zapis.data();
  std::byte* bajty = cel.data();
  const auto miejsca = [&] { return cel.data() + cel.size() - bajty; };
  // Both loops store more than they decode: the next step writes over it.
  __m256i dobre = _mm256_set1_epi8(-1);
  // A step stores 16 bytes at offset 12, so it needs 28 bytes of room though it decodes 24.
  for (; miejsca() >= 28; znaki += 32, bajty += 24) odkoduj_osiem_grup(znaki, bajty, dobre);
  if (_mm256_movemask_epi8(dobre) != -1) return false;

  std::uint32_t wszystkie = 0;
  for (; miejsca() > 3; znaki += 4, bajty += 3) {
    const std::uint32_t bity = grupa(znaki);
    wszystkie |= bity;
    std::memcpy(bajty, &bity, sizeof bity);
  }

  char ostatnie[4];
  std::memcpy(ostatnie, znaki, 4);
  const auto zostalo = static_cast<std::size_t>(miejsca());         // 1 to 3
  // 'A' stands for zero and adds no bits. A '=' anywhere else stays foreign.
  for (std::size_t i = zostalo + 1; i < 4; ++i) ostatnie[i] = 'A';  // the padding
  const std::uint32_t bity = grupa(ostatnie);
  std::memcpy(bajty, &bity, zostalo);
  // Bits beyond the last byte must be zero: "QQ==" is the one byte 0x41, while "QR==" leaves 0x10
  // above it and fails.
  return !((wszystkie | bity) & obcy) && (zostalo == 3 || bity >> 8 * zostalo == 0);
}

}  // namespace muravel
