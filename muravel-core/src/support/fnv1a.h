#pragma once
#include <cstdint>
#include <string_view>

namespace muravel {

// A short key for what a file was made from. It tells honest files apart, not forged ones.
class Fnv1a {
 public:
  void dodaj(std::string_view bajty) {
    for (const char bajt : bajty) dodaj_bajt(static_cast<std::uint8_t>(bajt));
  }
  void dodaj(std::uint64_t liczba, int bajtow = 8) {  // little-endian
    for (int i = 0; i < bajtow; ++i) dodaj_bajt(static_cast<std::uint8_t>(liczba >> 8 * i));
  }
  std::uint64_t wynik() const { return stan_; }

 private:
  void dodaj_bajt(std::uint8_t bajt) { stan_ = (stan_ ^ bajt) * 0x100000001b3; }

  std::uint64_t stan_ = 0xcbf29ce484222325;
};

}  // namespace muravel
