// ffmpeg and ffprobe make the recordings of these tests, and say what is in them.
#pragma once
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include <fmt/format.h>
#include <gtest/gtest.h>

namespace muravel {

// What the command prints. The test fails when the command does.
inline std::string wynik_polecenia(const std::string& polecenie) {
  std::string wynik;
  FILE* potok = ::popen(polecenie.c_str(), "r");
  char bufor[1 << 16];
  while (const std::size_t n = std::fread(bufor, 1, sizeof bufor, potok)) wynik.append(bufor, n);
  EXPECT_EQ(::pclose(potok), 0) << polecenie;
  return wynik;
}

inline void ffmpeg(const std::string& opcje, const std::filesystem::path& cel) {
  wynik_polecenia(fmt::format("ffmpeg -nostdin -v error -y {} '{}'", opcje, cel.string()));
}

// Several recordings of the same sources by one process, since starting it takes longest.
struct Nagranie {
  std::filesystem::path plik;
  std::string opcje;
};
inline void nagraj(const std::string& zrodla, std::span<const Nagranie> nagrania) {
  std::string polecenie = "ffmpeg -nostdin -v error -y " + zrodla;
  for (const auto& [plik, opcje] : nagrania)
    polecenie += fmt::format(" {} '{}'", opcje, plik.string());
  wynik_polecenia(polecenie);
}

inline std::vector<float> probki_z_bajtow(std::string_view bajty) {
  std::vector<float> probki(bajty.size() / sizeof(float));
  std::memcpy(probki.data(), bajty.data(), probki.size() * sizeof(float));
  return probki;
}

// The samples of a track as ffmpeg decodes them, channels interleaved.
inline std::vector<float> probki_ffmpeg(const std::filesystem::path& plik,
                                        const std::string& opcje = "") {
  return probki_z_bajtow(wynik_polecenia(fmt::format(
      "ffmpeg -nostdin -v fatal -i '{}' -map 0:a:0 {} -f f32le -", plik.string(), opcje)));
}

}  // namespace muravel
