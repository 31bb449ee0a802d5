/*
 * Reads the processor's name, the memory's size and the installation's number from the kernel and
 * /etc; what can't be read stays empty.
 */
#include "platforma/komputer.h"

#include <sys/sysinfo.h>

#include <fstream>

namespace muravel {

FaktySystemu fakty_systemu() {
  FaktySystemu fakty;
  std::ifstream procesory("/proc/cpuinfo");
  // The line is repeated for each logical processor, so the first one ends the reading.
  for (std::string linia; !fakty.procesor && std::getline(procesory, linia);)
    if (linia.starts_with("model name")) fakty.procesor = linia.substr(linia.find(':') + 1);
  struct sysinfo stan;
  if (::sysinfo(&stan) == 0) fakty.pamiec = std::uint64_t{stan.totalram} * stan.mem_unit;
  return fakty;
}

std::string numer_instalacji_systemu() {
  std::ifstream plik("/etc/machine-id");
  std::string numer;
  std::getline(plik, numer);
  return numer;
}

}  // namespace muravel
