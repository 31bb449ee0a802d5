// What self-tests and benches print, one line at a time, and the figures in it.
#pragma once
#include <fmt/format.h>

#include <string>
#include <vector>

namespace muravel::interfejs {

void linia(const std::string& tekst);  // to standard output, at once

class Raport {
 public:
  explicit Raport(std::string nazwa) : nazwa_(std::move(nazwa)) {}

  template <class... A>
  void info(fmt::format_string<A...> tekst, A&&... argumenty) const {
    wypisz(fmt::format(tekst, std::forward<A>(argumenty)...));
  }
  // A check: counts when it fails, and passes its outcome on.
  template <class... A>
  bool sprawdz(bool wynik, fmt::format_string<A...> tekst, A&&... argumenty) {
    padlo_ += !wynik;
    wypisz((wynik ? "OK   " : "PADŁO ") + fmt::format(tekst, std::forward<A>(argumenty)...));
    return wynik;
  }
  void koniec() const { info("KONIEC, padło {}", padlo_); }

 private:
  void wypisz(const std::string& tekst) const { linia("[bench " + nazwa_ + "] " + tekst); }

  std::string nazwa_;
  int padlo_ = 0;
};

// Of several values the one that so large a part of them stays below; NaN when there are none.
double kwantyl(std::vector<double> wartosci, double czesc);
inline double mediana(std::vector<double> wartosci) { return kwantyl(std::move(wartosci), 0.5); }

std::string prosta(double x);  // as short as it can be: "10.0", "0.25"
std::string ms(double x);      // "16.70"; "NaN" when nothing was measured

}  // namespace muravel::interfejs
