// A value that one thread writes and others read whole. The writer never waits: a reader that it
// came across reads again.
#pragma once
#include <array>
#include <atomic>
#include <cstdint>
#include <cstring>
#include <type_traits>

namespace muravel {

template <class T>
class Migawka {
  static_assert(std::is_trivially_copyable_v<T>);

 public:
  explicit Migawka(const T& wartosc = {}) { zapisz(wartosc); }

  void zapisz(const T& wartosc) {
    Slowa slowa{};
    std::memcpy(slowa.data(), &wartosc, sizeof(T));
    const std::uint64_t zapis = zapis_.load(std::memory_order_relaxed) + 1;  // odd: under way
    zapis_.store(zapis, std::memory_order_relaxed);
    for (std::size_t i = 0; i < slowa.size(); ++i)
      slowa_[i].store(slowa[i], std::memory_order_release);
    zapis_.store(zapis + 1, std::memory_order_release);
  }

  T wczytaj() const {
    for (;;) {
      const std::uint64_t zapis = zapis_.load(std::memory_order_acquire);
      Slowa slowa;
      for (std::size_t i = 0; i < slowa.size(); ++i)
        slowa[i] = slowa_[i].load(std::memory_order_acquire);
      if (zapis % 2 != 0 || zapis_.load(std::memory_order_relaxed) != zapis) continue;
      T wartosc;
      std::memcpy(&wartosc, slowa.data(), sizeof(T));
      return wartosc;
    }
  }

 private:
  static constexpr std::size_t slow = (sizeof(T) + 7) / 8;
  using Slowa = std::array<std::uint64_t, slow>;

  std::atomic<std::uint64_t> zapis_ = 0;
  std::array<std::atomic<std::uint64_t>, slow> slowa_{};
};

}  // namespace muravel
