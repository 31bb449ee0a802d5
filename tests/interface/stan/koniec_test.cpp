// What the program does when it ends, well or badly.
#include <gmock/gmock.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <thread>

#include "interface/poczekaj.h"
#include "interface/podstawy/czas.h"
#include "interface/stan/diagnostyka.h"
#include "interface/stan/zamykanie.h"
#include "platforma/foldery.h"
#include "platforma/pliki.h"

namespace muravel::interfejs {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::MatchesRegex;

TEST(PrzedZamknieciem, NothingKeepsTheProgramForLongAndNothingIsBrokenOff) {
  PrzedZamknieciem haki;
  std::vector<std::string> co;
  Zycie zycie;
  haki.dodaj(zycie, [&]() -> QCoro::Task<> {
    co_await uplyw(zycie, 1ms);
    co.push_back("saved");
  });
  haki.dodaj(zycie, []() -> QCoro::Task<> {
    throw std::runtime_error("the disk is full");
    co_return;
  });
  {
    Zycie zamkniete;
    haki.dodaj(zamkniete, [&]() -> QCoro::Task<> { co_return co.push_back("closed before"); });
  }
  haki.dodaj(zycie, [&]() -> QCoro::Task<> {
    co_await uplyw(zycie, 300ms);
    co.push_back("slow");
  });
  haki.dodaj(zycie, [&]() -> QCoro::Task<> { co_return co.push_back("last"); });

  poczekaj(haki.wykonaj(50ms));
  EXPECT_THAT(co, ElementsAre("saved", "last"));
  EXPECT_EQ(haki.trwa(), 1);
  while (haki.trwa()) poczekaj(uplyw(zycie, 10ms));
  EXPECT_THAT(co, ElementsAre("saved", "last", "slow"));
}

// How a process that does this ends: as the shell tells it, a signal counts 128 more.
int koniecProcesu(void (*co)()) {
  const pid_t proces = fork();
  if (proces == 0) {
    zalozHaki();
    alarm(20);
    co();
    std::_Exit(0);
  }
  int stan = 0;
  waitpid(proces, &stan, 0);
  return WIFSIGNALED(stan) ? 128 + WTERMSIG(stan) : WEXITSTATUS(stan);
}

// What the C library does about it, where sanitizers would see to it themselves.
#if __has_feature(address_sanitizer) || __has_feature(thread_sanitizer)
void zwolnijZnowu(void*) { std::abort(); }
#else
void zwolnijZnowu(void* pamiec) { std::free(pamiec); }
#endif

TEST(Diagnostyka, TheLastFailureIsRecorded) {
  struct {
    void (*co)();
    int koniec;
    std::string opis;
  } const przypadki[] = {
      {[] {
         zapiszWyjatek("widok", "the first");
         try {
           throw std::runtime_error("the\nsecond");
         } catch (const std::exception& blad) {
           zapiszWyjatek("asynchroniczny", blad.what());
         }
       },
       0, "rodzaj: asynchroniczny\npowód: the\nsecond\n"},
      {[] { std::raise(SIGSEGV); }, 128 + SIGSEGV, "rodzaj: awaria\npowód: Segmentation fault\n"},
      // The handler once asked for memory, and waited for ever for the lock that it held itself.
      {[] {
         std::thread([] { std::this_thread::sleep_for(1h); }).detach();  // else there is no lock
         void* volatile pamiec = std::malloc(100'000);
         std::free(pamiec);
         zwolnijZnowu(pamiec);
       },
       128 + SIGABRT, "rodzaj: awaria\npowód: Aborted\n"},
      // Whoever follows the calls back from there is struck as well.
      {[] {
         void (*volatile donikad)() = reinterpret_cast<void (*)()>(0x10);
         donikad();
       },
       128 + SIGSEGV, "rodzaj: awaria\npowód: Segmentation fault\n"},
      {[] { std::thread([] { throw std::runtime_error("nobody catches it"); }).join(); },
       128 + SIGABRT, "rodzaj: awaria\npowód: nobody catches it\n"},
  };
  for (const auto& p : przypadki) {
    EXPECT_EQ(koniecProcesu(p.co), p.koniec);
    EXPECT_THAT(caly_plik(folder_danych() / "Muravel/ostatni-wyjatek.txt"),
                MatchesRegex("[0-9-]{10}T[0-9:]{8}\\.[0-9]{6}\n"
                             "wersja: 1\\.3\\.2w-beta \\(24\\)\n" +
                             p.opis + "ślad:\n(.+\n)+"));
  }
}

}  // namespace
}  // namespace muravel::interfejs
