// The failure of an operation: what it is, what its text says, and what caused it. Modules derive
// their own errors and keep their exact texts. "Nothing found" is no failure: it is an
// std::optional.
#pragma once
#include <exception>
#include <string>
#include <string_view>
#include <vector>

#include "wspolne/pola.h"

namespace muravel {

// A failure that is known by its kind, never by its text. They are declared in wspolne/bledy.def.
struct RodzajBledu {
  const char *nazwa, *tekst;
  const char* dla_ludzi = nullptr;  // where the text isn't for them
};

// What a failure tells people, as it crosses the bridge: a text to translate, and what stands in
// place of {0}, {1}, …
struct OpisBledu {
  std::string rodzaj;  // empty: nobody tells it from others
  std::string szablon;
  std::vector<std::string> argumenty;

  static constexpr auto pola() {
    return lista_pol(Pole{"rodzaj", &OpisBledu::rodzaj}, Pole{"szablon", &OpisBledu::szablon},
                     Pole{"argumenty", &OpisBledu::argumenty});
  }
  friend bool operator==(const OpisBledu&, const OpisBledu&) = default;
};

class Blad : public std::exception {
 public:
  using Argumenty = std::vector<std::string>;

  explicit Blad(const RodzajBledu& rodzaj, Argumenty argumenty = {});
  // What was caught is said in place of the argument after the last one.
  Blad(const RodzajBledu& rodzaj, Argumenty argumenty, const std::exception& przyczyna);

  // One that nobody tells from others. What was caught is listed below its text.
  explicit Blad(std::string tekst);
  Blad(std::string tekst, const std::exception& przyczyna);

  // The same failure with a text that begins "{zrodlo}: ". People don't read that.
  Blad z(std::string_view zrodlo) const;

  const char* what() const noexcept override { return tekst_.c_str(); }
  const std::string& tekst() const { return tekst_; }
  const std::vector<std::string>& przyczyny() const { return przyczyny_; }  // innermost last

  // Whether it is one of these, or was caused by one.
  bool jest(const RodzajBledu& rodzaj) const;
  // The failure, then its cause, then the cause of that, …
  const std::vector<OpisBledu>& opis() const { return opis_; }

 protected:
  Blad(std::string tekst, std::vector<OpisBledu> opis)
      : tekst_(std::move(tekst)), opis_(std::move(opis)) {}

 private:
  std::string tekst_;
  std::vector<std::string> przyczyny_;
  std::vector<OpisBledu> opis_;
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
    throw blad.z(zrodlo);
  }
}

}  // namespace muravel
