/*
 * Sets the name and priority of the calling thread, and installs an exit handler that can cut the
 * process's cleanup short.
 */
#include "platforma/watki.h"

#include <pthread.h>
#include <sys/resource.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>

namespace muravel {

void nazwij_watek(const char* nazwa) { ::pthread_setname_np(::pthread_self(), nazwa); }

// Linux keeps a nice value for each thread, so a thread's number works here in place of a
// process's.
void ustap_innym() { ::setpriority(PRIO_PROCESS, ::gettid(), 10); }

void nie_sprzataj_przy_wyjsciu(bool (*gdy_pracuja)()) {
  const auto wyjscie = [](int kod, void* gdy_pracuja) {
    if (!reinterpret_cast<bool (*)()>(gdy_pracuja)()) return;
    std::fflush(stdout);  // not every file: a thread that reads one holds its lock
    ::_exit(kod);
  };
  ::on_exit(wyjscie, reinterpret_cast<void*>(gdy_pracuja));
}

void przyspiesz_watek() { ::setpriority(PRIO_PROCESS, ::gettid(), -10); }

}  // namespace muravel
