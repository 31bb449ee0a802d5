// For tests of the core: as if the process had been started with this variable.
#pragma once
#include <cstdlib>

#include "support/srodowisko.h"

namespace muravel {

class ZmiennaProbna {
 public:
  ZmiennaProbna(const char* nazwa, const std::string& wartosc) : nazwa_(nazwa), przedtem_(nazwa) {
    ustaw(wartosc);
  }
  ZmiennaProbna(const ZmiennaProbna&) = delete;
  ZmiennaProbna& operator=(const ZmiennaProbna&) = delete;
  ~ZmiennaProbna() { ustaw(przedtem_.tekst()); }

 private:
  void ustaw(const std::optional<std::string>& wartosc) const {
    wartosc ? setenv(nazwa_, wartosc->c_str(), 1) : unsetenv(nazwa_);
    odswiez_srodowisko();
  }

  const char* const nazwa_;
  const Zmienna przedtem_;
};

}  // namespace muravel
