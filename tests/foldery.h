// Folders that tests and benches read from. They are variables so that no other source is compiled
// with the path of its build.
#pragma once
#include <filesystem>

namespace muravel {

extern const std::filesystem::path modele_probne;    // filled by tests/modele.py
extern const std::filesystem::path folder_programu;  // the runnable folder
extern const std::filesystem::path modul_probny;     // tests/modul_probny.cpp
extern const std::filesystem::path odniesienia;      // tests/odniesienia

}  // namespace muravel
