// Files of model weights: a JSON list of named tensors, then their numbers.
#pragma once
#include <filesystem>
#include <map>
#include <string>
#include <vector>

namespace muravel {

using Tensory = std::map<std::string, std::vector<float>>;

// Numbers of half precision are widened. Failures name the file.
Tensory wczytaj_safetensors(const std::filesystem::path& plik);

// Takes one tensor out. `plik` is where they came from, for the failure that it isn't there or has
// fewer values than needed.
std::vector<float> wez_tensor(Tensory& tensory, const std::filesystem::path& plik,
                              const std::string& nazwa, std::size_t najmniej);

}  // namespace muravel
