// Waits until something has come about; false when it never does. Tests wait for what happens, not
// for a time: on a busy machine everything takes longer.
#pragma once
#include <chrono>
#include <concepts>
#include <thread>

namespace muravel {

template <std::predicate Warunek>
bool doczekaj(Warunek warunek) {
  using namespace std::chrono_literals;
  for (const auto koniec = std::chrono::steady_clock::now() + 2min; !warunek();) {
    if (std::chrono::steady_clock::now() >= koniec) return false;
    std::this_thread::sleep_for(1ms);
  }
  return true;
}

}  // namespace muravel
