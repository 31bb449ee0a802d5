/*
 * Runs an action in a traced child process and disturbs it at one chosen change of the disk, then
 * lets the caller look at what is left. The parent follows the child from one system call to the
 * next, tells from the x86-64 registers which calls change the disk, and either kills the child or
 * makes the call fail. Each run strikes one change later than the run before, until a run ends
 * before its strike would have come.
 */
#include "awarie.h"

#include <fcntl.h>
#include <sys/ptrace.h>
#include <sys/syscall.h>
#include <sys/user.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <exception>
#include <filesystem>

#include <fmt/format.h>
#include <gtest/gtest.h>

namespace muravel {
namespace {

// Pipes and the console have no disk that could be full. Sanitizers write to pipes to learn which
// memory they may read.
bool do_pliku(pid_t pid, std::uint64_t deskryptor) {
  return std::filesystem::is_regular_file(fmt::format("/proc/{}/fd/{}", pid, deskryptor));
}

bool zajmuje_miejsce(pid_t pid, const user_regs_struct& rejestry) {
  switch (rejestry.orig_rax) {
    // An open counts by its flag alone, even when the file exists already.
    case SYS_open:
      return rejestry.rsi & O_CREAT;
    case SYS_openat:
      return rejestry.rdx & O_CREAT;
    case SYS_write:
    case SYS_pwrite64:
      return do_pliku(pid, rejestry.rdi);
    case SYS_fsync:  // where a delayed write learns that there is no space
    case SYS_mkdir:
    case SYS_mkdirat:
    case SYS_link:
    case SYS_linkat:
      return true;
    default:
      return false;
  }
}

bool zmienia_dysk(pid_t pid, const user_regs_struct& rejestry) {
  switch (rejestry.orig_rax) {
    case SYS_rename:
    case SYS_renameat:
    case SYS_renameat2:
    case SYS_unlink:
    case SYS_unlinkat:
    case SYS_rmdir:
      return true;
    default:
      return zajmuje_miejsce(pid, rejestry);
  }
}

// A child that stops before and after each of its system calls.
class Proces {
 public:
  // The child stops itself before the action, so that the parent can set its options before the
  // first call that matters. It leaves by _exit, or it would go on running the parent's tests.
  explicit Proces(const std::function<void()>& dzialanie) : pid_(::fork()) {
    if (pid_ == 0) {
      ::ptrace(PTRACE_TRACEME, 0, nullptr, nullptr);
      ::raise(SIGSTOP);
      try {
        dzialanie();
        ::_exit(0);
      } catch (const std::exception&) {
        ::_exit(1);
      }
    }
    czekaj();
    ::ptrace(PTRACE_SETOPTIONS, pid_, nullptr, PTRACE_O_TRACESYSGOOD | PTRACE_O_EXITKILL);
  }

  // False when it has ended.
  bool do_nastepnego_wywolania() {
    ::ptrace(PTRACE_SYSCALL, pid_, nullptr, nullptr);
    czekaj();
    return WIFSTOPPED(stan_);
  }
  void zabij() {
    ::kill(pid_, SIGKILL);
    czekaj();
  }
  user_regs_struct rejestry() const {
    user_regs_struct rejestry;
    ::ptrace(PTRACE_GETREGS, pid_, nullptr, &rejestry);
    return rejestry;
  }
  void ustaw(const user_regs_struct& rejestry) const {
    ::ptrace(PTRACE_SETREGS, pid_, nullptr, &rejestry);
  }
  pid_t pid() const { return pid_; }
  bool udane() const { return WIFEXITED(stan_) && WEXITSTATUS(stan_) == 0; }

 private:
  void czekaj() { ::waitpid(pid_, &stan_, 0); }

  pid_t pid_;
  int stan_ = 0;
};

// Expects the child at the entry of a call. The kernel finds no valid number and does nothing; the
// result is written at the exit, where -ENOSPC turns into errno for the caller.
void odmow_miejsca(Proces& proces, user_regs_struct rejestry) {
  rejestry.orig_rax = static_cast<decltype(rejestry.orig_rax)>(-1);  // no call at all
  proces.ustaw(rejestry);
  proces.do_nastepnego_wywolania();
  rejestry = proces.rejestry();
  rejestry.rax = static_cast<decltype(rejestry.rax)>(-ENOSPC);
  proces.ustaw(rejestry);
}

// Whether the action got as far as the change with this number.
bool uderz(Awaria awaria, int numer, Proces& proces) {
  int zmian = 0;
  while (proces.do_nastepnego_wywolania()) {
    const user_regs_struct rejestry = proces.rejestry();
    // With numer 2 the first two changes pass, and the third makes zmian 3, which is the one
    // struck.
    zmian += zmienia_dysk(proces.pid(), rejestry);
    if (zmian > numer && awaria == Awaria::smierc) {
      proces.zabij();
      break;
    }
    // A rename or an unlink passes even on a full disk. The wait in the other branch is for the
    // exit of the call, so that the loop meets the next one at its entry.
    if (zmian > numer && zajmuje_miejsce(proces.pid(), rejestry))
      odmow_miejsca(proces, rejestry);
    else if (!proces.do_nastepnego_wywolania())
      break;
  }
  return zmian > numer;
}

}  // namespace

void uderzaj_przy_kazdej_zmianie(Awaria awaria, const Proba& proba) {
  for (int numer = 0;; ++numer) {
    SCOPED_TRACE(::testing::Message() << "struck before change " << numer);
    proba.przygotuj();
    Proces proces(proba.dzialanie);
    const bool uderzone = uderz(awaria, numer, proces);
    proba.sprawdz(proces.udane());
    if (::testing::Test::HasFailure()) return;
    // Without a strike the action ran undisturbed, so it must have succeeded. If that happens at
    // numer 0, no change of the disk was seen at all and nothing was tested.
    if (!uderzone) {
      EXPECT_TRUE(proces.udane());
      EXPECT_GT(numer, 0);
      return;
    }
  }
}

}  // namespace muravel
