/*
 * Records failures from three sides: a handler of deadly signals, a terminate handler, and a call
 * for failures that the process survives. They all write through `zapiszPlik`, which empties the
 * file first, so a later record replaces an earlier one. A wrapper around throwing keeps the stack
 * of the thread's latest throw, because those frames are gone once a catch block runs. `zalozHaki`
 * has to run first: it prepares the path and the time offset, which a signal handler may read but
 * not work out.
 */
#include "interface/stan/diagnostyka.h"

#include <dlfcn.h>
#include <execinfo.h>
#include <fcntl.h>
#include <fmt/format.h>
#include <link.h>
#include <unistd.h>

#include <array>
#include <chrono>
#include <csignal>
#include <ctime>
#include <exception>
#include <filesystem>
#include <span>

#include "interface/podstawy/srodowisko.h"
#include "platforma/foldery.h"
#include "wspolne/wersja.h"

namespace muravel::interfejs {
namespace {

constexpr std::array smiertelne = {SIGSEGV, SIGBUS, SIGILL, SIGFPE, SIGABRT};

struct StosWywolan {
  std::array<void*, 64> adresy;
  int ile = 0;

  // Holds at most 64 addresses, innermost first; a deeper stack loses its outermost callers.
  void zapamietaj() { ile = backtrace(adresy.data(), static_cast<int>(adresy.size())); }
};
thread_local StosWywolan ostatniRzut;  // where this thread threw its last exception

std::string plikZapisu;
std::chrono::seconds strefa;  // from UTC to the user's time

// --- What the handler of a signal runs: no memory, no lock. The heap may be damaged, or locked by
// the very thread that was struck.

void pisz(int plik, std::string_view tekst) {
  // One write may take only a part of the text, so the rest is offered again.
  while (!tekst.empty()) {
    const ssize_t ile = ::write(plik, tekst.data(), tekst.size());
    if (ile <= 0) return;
    tekst.remove_prefix(static_cast<std::size_t>(ile));
  }
}

template <class... A>
void pisz(int plik, fmt::format_string<A...> wzor, const A&... co) {
  std::array<char, 200> linia;
  const auto wynik =
      fmt::vformat_to_n(linia.data(), linia.size(), wzor, fmt::make_format_args(co...));
  // `wynik.size` is the length of the whole text, even when it didn't fit: of 250 characters 200
  // are in the buffer, and only those may be written.
  pisz(plik, {linia.data(), std::min(wynik.size, linia.size())});
}

void piszCzas(int plik) {
  using namespace std::chrono;
  // The offset is added before the day is split off, so 23:30 UTC with 3600 s becomes 00:30 of the
  // next day.
  const auto teraz = time_point_cast<microseconds>(system_clock::now()) + strefa;
  const auto dzien = floor<days>(teraz);
  const year_month_day data(dzien);
  const hh_mm_ss godzina(teraz - dzien);
  pisz(plik, "{:04}-{:02}-{:02}T{:02}:{:02}:{:02}.{:06}\n", int(data.year()),
       unsigned(data.month()), unsigned(data.day()), godzina.hours().count(),
       godzina.minutes().count(), godzina.seconds().count(), godzina.subseconds().count());
}

// As addr2line takes it: the library, and the place in it.
void piszStos(int plik, const StosWywolan& stos) {
  for (void* const adres : std::span(stos.adresy).first(static_cast<std::size_t>(stos.ile))) {
    dl_find_object obiekt;
    // This lookup takes no lock, so it can run in a signal handler.
    if (_dl_find_object(adres, &obiekt) == 0) {
      const char* const nazwa = obiekt.dlfo_link_map->l_name;
      // The main program has an empty name in the list of loaded objects.
      pisz(plik, *nazwa ? nazwa : "muravel");
      // Taking off the load address gives a place that is the same in every run: 0x7f0000001234 in
      // a library loaded at 0x7f0000000000 becomes +0x1234.
      pisz(plik, "(+{:#x})",
           reinterpret_cast<std::uintptr_t>(adres) - obiekt.dlfo_link_map->l_addr);
    }
    pisz(plik, "[{}]\n", adres);
  }
}

void zapiszPlik(const char* rodzaj, const char* powod, const StosWywolan& stos) {
  const int plik = ::open(plikZapisu.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
  if (plik < 0) return;
  piszCzas(plik);
  pisz(plik, "wersja: {} ({})\n", wersja_programu, numer_wydania);
  for (const std::string_view kawalek : {"rodzaj: ", rodzaj, "\npowód: ", powod, "\nślad:\n"})
    pisz(plik, kawalek);
  piszStos(plik, stos);
  ::close(plik);
}

void zapisz(const char* rodzaj, const char* powod, const StosWywolan& stos) noexcept {
  zapiszPlik(rodzaj, powod, stos);
  for (const std::string_view kawalek :
       {"MURAVEL — nieprzechwycony wyjątek (", rodzaj, "): ", powod, "\n"})
    pisz(STDOUT_FILENO, kawalek);
}

void przySygnale(int numer, siginfo_t* co, void*) {
  // Comes first, so that a second fault while recording ends the process instead of entering this
  // handler again.
  for (const int smiertelny : smiertelne) std::signal(smiertelny, SIG_DFL);
  // Following the calls back may end the program: first what is known without them.
  StosWywolan stos{.adresy = {co->si_addr}, .ile = 1};
  // If `zapamietaj` survives, the record with the full stack replaces this one, which has a single
  // address.
  zapiszPlik("awaria", sigdescr_np(numer), stos);
  stos.zapamietaj();
  zapisz("awaria", sigdescr_np(numer), stos);
  // The signal is blocked while its handler runs, so this one strikes on return, now with the
  // default action.
  std::raise(numer);
}

[[noreturn]] void przyKoncu() {
  // Otherwise `abort` below would enter `przySygnale`, and its record would replace the one
  // written here.
  std::signal(SIGABRT, SIG_DFL);
  StosWywolan stos;  // nothing is unwound yet
  stos.zapamietaj();
  try {
    // Throwing again is how the catch blocks learn the type. With no current exception a bare
    // throw would call terminate.
    if (std::current_exception()) throw;
    zapisz("awaria", "terminate", stos);
  } catch (const std::exception& wyjatek) {
    zapisz("awaria", wyjatek.what(), stos);
  } catch (...) {
    zapisz("awaria", "unknown exception", stos);
  }
  std::abort();
}

}  // namespace

void zalozHaki() {
  const std::filesystem::path folder = folder_danych() / "Muravel";
  std::error_code pominiety;
  // A failure here is passed over: the file then can't be opened, but `zapisz` still prints.
  std::filesystem::create_directories(folder, pominiety);
  plikZapisu = folder / "ostatni-wyjatek.txt";
  ostatniRzut.zapamietaj();  // the first one loads a library
  const std::time_t teraz = std::time(nullptr);
  tm czas{};
  localtime_r(&teraz, &czas);
  strefa = std::chrono::seconds(czas.tm_gmtoff);

  static std::array<char, 1 << 16> stos;  // the thread's own may be what ran out
  const stack_t inny{.ss_sp = stos.data(), .ss_flags = 0, .ss_size = stos.size()};
  sigaltstack(&inny, nullptr);
  struct sigaction obsluga {};
  obsluga.sa_sigaction = przySygnale;
  // The first flag moves the handler to the stack above, the second gives it the `siginfo_t` whose
  // address it records.
  obsluga.sa_flags = SA_ONSTACK | SA_SIGINFO;
  for (const int numer : smiertelne) sigaction(numer, &obsluga, nullptr);
  std::set_terminate(przyKoncu);
}

void zapiszWyjatek(const char* rodzaj, const std::string& powod) {
  // The stack belongs to the calling thread, so call this where the exception was caught, before
  // anything else is thrown there.
  zapisz(rodzaj, powod.c_str(), ostatniRzut);
  if (srodowisko::debug.wlaczona()) piszStos(STDOUT_FILENO, ostatniRzut);
}

}  // namespace muravel::interfejs

// The linker sends every throw of the interface through here.
extern "C" [[noreturn]] void __real___cxa_throw(void* wyjatek, void* typ, void (*zniszcz)(void*));
extern "C" [[noreturn]] void __wrap___cxa_throw(void* wyjatek, void* typ, void (*zniszcz)(void*)) {
  muravel::interfejs::ostatniRzut.zapamietaj();
  __real___cxa_throw(wyjatek, typ, zniszcz);
}
