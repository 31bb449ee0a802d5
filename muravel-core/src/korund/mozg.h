// The Korund "brain": it squeezes what the decoder makes of a word and judges it.
#pragma once
#include <array>
#include <filesystem>
#include <span>
#include <vector>

namespace muravel {

struct MozgKorunda {
  static constexpr std::size_t wejsc = 1280, rzutow = 64;

  std::vector<float> pca_mu;     // 1280
  std::vector<float> pca_W;      // 64 for each input
  std::vector<float> werdykt_w;  // 64
  float werdykt_b;
};

MozgKorunda wczytaj_mozg(const std::filesystem::path& plik);

struct WynikPca {
  std::array<float, MozgKorunda::rzutow> rzuty{};
  double logit = 0;
  bool puste = false;  // the word has no embedding: there is nothing to judge
};

// An embedding of a word, 1280 values.
WynikPca klasyfikator_pca(const MozgKorunda& mozg, std::span<const float> osadzenie);

}  // namespace muravel
