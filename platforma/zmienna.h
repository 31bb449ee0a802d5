// A variable of the process's environment, read when this object is made: another thread may change
// the environment later.
#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace muravel {

class Zmienna {
 public:
  explicit Zmienna(const char* nazwa);

  const std::optional<std::string>& tekst() const { return wartosc_; }  // nothing: it isn't set
  bool ustawiona() const { return wartosc_.has_value(); }
  bool rowna(std::string_view czemu) const { return wartosc_ == czemu; }
  bool wlaczona() const { return rowna("1"); }
  std::optional<double> liczba() const;

 private:
  std::optional<std::string> wartosc_;
};

}  // namespace muravel
