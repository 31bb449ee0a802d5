#include "project/czas.h"

#include <algorithm>
#include <chrono>

namespace muravel {

double teraz_od_2001() {
  const std::chrono::duration<double> od_1970 = std::chrono::system_clock::now().time_since_epoch();
  return std::max(od_1970.count(), 0.0) - od_1970_do_2001;  // a clock before 1970 counts as 1970
}

}  // namespace muravel
