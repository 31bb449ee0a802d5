// The failure of an operation: a message for the user and the chain of what caused it.
// Modules derive their own errors and keep their exact texts. "Nothing found" is no failure: it is
// an std::optional.
#pragma once
#include <exception>
#include <string>
#include <string_view>
#include <vector>

namespace muravel {

class Blad : public std::exception {
 public:
  explicit Blad(std::string tekst) : tekst_(std::move(tekst)) {}
  // Keeps what was caught as the cause, with the causes that it had itself.
  Blad(std::string tekst, const std::exception& przyczyna);

  const char* what() const noexcept override { return tekst_.c_str(); }
  const std::string& tekst() const { return tekst_; }
  const std::vector<std::string>& przyczyny() const { return przyczyny_; }  // innermost last

 private:
  std::string tekst_;
  std::vector<std::string> przyczyny_;
};

// A failed system call, with its errno.
class BladSystemu : public Blad {
 public:
  explicit BladSystemu(int kod);
  int kod() const { return kod_; }

 private:
  int kod_;
};

// Calls f; a failure then begins with where it comes from: "{zrodlo}: {why}".
template <class F>
decltype(auto) jako(std::string_view zrodlo, F&& f) {
  try {
    return f();
  } catch (const Blad& blad) {
    throw Blad(std::string(zrodlo) + ": " + blad.tekst());
  }
}

}  // namespace muravel
