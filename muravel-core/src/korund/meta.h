// The small JSON files that tell how a model of the package wants to be used.
#pragma once
#include <filesystem>
#include <nlohmann/json.hpp>

namespace muravel {

// The value of an object's key; null when it has none, or is no object.
const nlohmann::json& pod_kluczem(const nlohmann::json& wartosc, const char* klucz);

class PlikMeta {
 public:
  // Failures, here and below, begin with the file's path.
  explicit PlikMeta(std::filesystem::path plik);

  const nlohmann::json& pole(const char* klucz) const { return pod_kluczem(tresc_, klucz); }

  // Numbers that must be there.
  double liczba(const char* klucz) const;
  std::size_t ile(const char* klucz) const;

  // Texts of a list; anything else in it is skipped.
  std::vector<std::string> teksty(const char* klucz) const;

  [[noreturn]] void odrzuc(const std::string& powod) const;

 private:
  std::filesystem::path plik_;
  nlohmann::json tresc_;
};

}  // namespace muravel
