// What mute and solo mean together: with any track in solo only such tracks are heard, even muted
// ones; otherwise all that aren't muted.
#pragma once
#include <algorithm>
#include <ranges>

namespace muravel {

template <class S>
concept Wyciszalna = requires(const S& sciezka) {
  { sciezka.mute } -> std::convertible_to<bool>;
  { sciezka.solo } -> std::convertible_to<bool>;
};

class Slyszalne {
 public:
  // Takes all tracks that play together.
  template <std::ranges::input_range R>
  requires Wyciszalna<std::ranges::range_value_t<R>>
  explicit Slyszalne(const R& sciezki)
      : solo_(std::ranges::any_of(sciezki, [](const auto& sciezka) { return sciezka.solo; })) {}

  bool operator()(const Wyciszalna auto& sciezka) const {
    return solo_ ? sciezka.solo : !sciezka.mute;
  }

 private:
  bool solo_;
};

}  // namespace muravel
