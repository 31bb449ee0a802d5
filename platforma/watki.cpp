#include "platforma/watki.h"

#include <pthread.h>
#include <sys/resource.h>
#include <unistd.h>

namespace muravel {

void nazwij_watek(const char* nazwa) { ::pthread_setname_np(::pthread_self(), nazwa); }

void ustap_innym() { ::setpriority(PRIO_PROCESS, ::gettid(), 10); }

void przyspiesz_watek() { ::setpriority(PRIO_PROCESS, ::gettid(), -10); }

}  // namespace muravel
