#include "platforma/watki.h"

#include <pthread.h>

namespace muravel {

void nazwij_watek(const char* nazwa) { ::pthread_setname_np(::pthread_self(), nazwa); }

}  // namespace muravel
