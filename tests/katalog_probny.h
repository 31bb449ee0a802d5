// A folder of its own for one test, gone with it.
#pragma once
#include <cstdlib>
#include <filesystem>
#include <string>
#include <string_view>

#include "platforma/pliki.h"

namespace muravel {

// Where nothing waits for a disk; a file system of its own on most machines.
inline std::filesystem::path w_pamieci() {
  return std::filesystem::exists("/dev/shm") ? "/dev/shm" : std::filesystem::temp_directory_path();
}

class KatalogProbny {
 public:
  explicit KatalogProbny(
      const std::filesystem::path& gdzie = std::filesystem::temp_directory_path()) {
    std::string wzor = (gdzie / "muravel-XXXXXX").string();
    sciezka_ = ::mkdtemp(wzor.data());
  }
  KatalogProbny(const KatalogProbny&) = delete;
  KatalogProbny& operator=(const KatalogProbny&) = delete;
  ~KatalogProbny() {
    std::error_code pominiety;
    std::filesystem::remove_all(sciezka_, pominiety);
  }

  const std::filesystem::path& sciezka() const { return sciezka_; }
  std::filesystem::path operator/(const std::filesystem::path& nazwa) const {
    return sciezka_ / nazwa;
  }

 private:
  std::filesystem::path sciezka_;
};

// A file with this content, in folders that are made for it.
inline void zapisz(const std::filesystem::path& plik, std::string_view tresc) {
  std::filesystem::create_directories(plik.parent_path());
  Plik::nowy(plik).dopisz(std::as_bytes(std::span(tresc)));
}

}  // namespace muravel
