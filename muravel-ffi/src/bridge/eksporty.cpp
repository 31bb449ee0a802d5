// What programs see of the core library: the functions of most.h and nothing else.
#pragma GCC visibility push(default)
#include "bridge/most.h"
#pragma GCC visibility pop

#include <atomic>
#include <cstdlib>
#include <cstring>

#include "muravel-ffi/src/bridge/pula.h"
#include "muravel-ffi/src/bridge/tablica.h"
#include "platforma/watki.h"
#include "wspolne/dziennik.h"

namespace muravel {
namespace {

[[noreturn]] void przerwij(const char* powod) {
  dziennik("most: {}", powod);
  std::abort();
}

// Where empty blocks point: an address that is no null and owns nothing.
std::uint8_t pusty_blok;

// Only a program built from another table asks for a number that isn't there: it can't be helped.
const Wejscie& funkcja(std::int32_t numer, TrybWywolania tryb) {
  if (const Wejscie* znalezione = znajdz_wejscie(numer, tryb)) return *znalezione;
  przerwij("internal error: entered unreachable code");
}

std::atomic<int> zywe_interfejsy = 0;

}  // namespace
}  // namespace muravel

using namespace muravel;

void bridge_dispatch_async(int32_t numer, int64_t port, uint8_t* bufor, int32_t rozmiar,
                           int32_t zapisane) {
  wywolaj_asynchronicznie(funkcja(numer, TrybWywolania::asynchroniczna), port, bufor, rozmiar,
                          zapisane);
}

WynikSynchroniczny bridge_dispatch_sync(int32_t numer, uint8_t* bufor, int32_t rozmiar,
                                        int32_t zapisane) {
  return wywolaj_synchronicznie(funkcja(numer, TrybWywolania::synchroniczna), bufor, rozmiar,
                                zapisane);
}

void bridge_free_sync_result(WynikSynchroniczny wynik) {
  if (wynik.dlugosc != 0) Wiadomosc::zwolnij(wynik.bajty);
}

int32_t bridge_content_hash(void) { return skrot_tresci(); }

uint8_t* bridge_buffer_new(int32_t rozmiar) { return bridge_buffer_resize(nullptr, 0, rozmiar); }

uint8_t* bridge_buffer_resize(uint8_t* bufor, int32_t stary, int32_t nowy) {
  if (nowy < 0) przerwij("a buffer of a negative length");
  if (nowy == 0) {
    bridge_buffer_free(bufor, stary);
    return &pusty_blok;
  }
  void* blok = stary == 0 ? std::calloc(nowy, 1) : std::realloc(bufor, nowy);
  if (!blok) przerwij("out of memory");
  auto* bajty = static_cast<std::uint8_t*>(blok);
  if (stary != 0 && nowy > stary) std::memset(bajty + stary, 0, nowy - stary);
  return bajty;
}

void bridge_buffer_free(uint8_t* bufor, int32_t rozmiar) {
  if (rozmiar != 0) std::free(bufor);
}

void bridge_store_post_message(PocztaMostu poczta) { ustaw_poczte(poczta); }

// The interface needs no table of native functions: all it takes is messages.
intptr_t bridge_init_host_api(void*) { return 0; }

ZamkniecieMostu bridge_shutdown_callback(void) {
  ++zywe_interfejsy;
  return [] {
    if (--zywe_interfejsy > 0) return;
    zamknij_poczte();
    nie_sprzataj_przy_wyjsciu(trwa_praca);
  };
}
