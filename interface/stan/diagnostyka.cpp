#include "interface/stan/diagnostyka.h"

#include <execinfo.h>
#include <fcntl.h>
#include <unistd.h>

#include <array>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <ctime>
#include <exception>
#include <filesystem>

#include "interface/podstawy/srodowisko.h"
#include "platforma/foldery.h"
#include "wspolne/wersja.h"

namespace muravel::interfejs {
namespace {

constexpr std::array smiertelne = {SIGSEGV, SIGBUS, SIGILL, SIGFPE, SIGABRT};

struct Slad {
  std::array<void*, 64> adresy;
  int ile = 0;

  void zapamietaj() { ile = backtrace(adresy.data(), static_cast<int>(adresy.size())); }
};
thread_local Slad ostatniRzut;  // where this thread threw its last exception

std::string plikZapisu;

// Also runs in the handler of a signal: takes no memory and no lock.
void zapisz(const char* rodzaj, const char* powod, const Slad& slad) noexcept {
  dprintf(STDOUT_FILENO, "MURAVEL — nieprzechwycony wyjątek (%s): %s\n", rodzaj, powod);
  const int plik = ::open(plikZapisu.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
  if (plik < 0) return;
  timespec teraz{};
  clock_gettime(CLOCK_REALTIME, &teraz);
  tm czas{};
  localtime_r(&teraz.tv_sec, &czas);
  dprintf(plik, "%04d-%02d-%02dT%02d:%02d:%02d.%06ld\n", czas.tm_year + 1900, czas.tm_mon + 1,
          czas.tm_mday, czas.tm_hour, czas.tm_min, czas.tm_sec, teraz.tv_nsec / 1000);
  dprintf(plik, "wersja: %s (%d)\nrodzaj: %s\npowód: %s\nślad:\n", wersja_programu.data(),
          numer_wydania, rodzaj, powod);
  backtrace_symbols_fd(slad.adresy.data(), slad.ile, plik);
  ::close(plik);
}

void przySygnale(int numer) {
  for (const int smiertelny : smiertelne) std::signal(smiertelny, SIG_DFL);
  Slad slad;
  slad.zapamietaj();
  zapisz("awaria", sigdescr_np(numer), slad);
  std::raise(numer);
}

[[noreturn]] void przyKoncu() {
  std::signal(SIGABRT, SIG_DFL);
  Slad slad;  // nothing is unwound yet
  slad.zapamietaj();
  try {
    if (std::current_exception()) throw;
    zapisz("awaria", "terminate", slad);
  } catch (const std::exception& wyjatek) {
    zapisz("awaria", wyjatek.what(), slad);
  } catch (...) {
    zapisz("awaria", "unknown exception", slad);
  }
  std::abort();
}

}  // namespace

void zalozHaki() {
  const std::filesystem::path folder = folder_danych() / "Muravel";
  std::error_code pominiety;
  std::filesystem::create_directories(folder, pominiety);
  plikZapisu = folder / "ostatni-wyjatek.txt";
  ostatniRzut.zapamietaj();  // the first one loads a library

  static std::array<char, 1 << 16> stos;  // the thread's own may be what ran out
  const stack_t inny{.ss_sp = stos.data(), .ss_flags = 0, .ss_size = stos.size()};
  sigaltstack(&inny, nullptr);
  struct sigaction obsluga {};
  obsluga.sa_handler = przySygnale;
  obsluga.sa_flags = SA_ONSTACK;
  for (const int numer : smiertelne) sigaction(numer, &obsluga, nullptr);
  std::set_terminate(przyKoncu);
}

void zapiszWyjatek(const char* rodzaj, const std::string& powod) {
  zapisz(rodzaj, powod.c_str(), ostatniRzut);
  if (srodowisko::debug.wlaczona())
    backtrace_symbols_fd(ostatniRzut.adresy.data(), ostatniRzut.ile, STDOUT_FILENO);
}

}  // namespace muravel::interfejs

// The linker sends every throw of the interface through here.
extern "C" [[noreturn]] void __real___cxa_throw(void* wyjatek, void* typ, void (*zniszcz)(void*));
extern "C" [[noreturn]] void __wrap___cxa_throw(void* wyjatek, void* typ, void (*zniszcz)(void*)) {
  muravel::interfejs::ostatniRzut.zapamietaj();
  __real___cxa_throw(wyjatek, typ, zniszcz);
}
