// Uploads of training material.
#pragma once
#include <filesystem>
#include <string>

namespace muravel::api {

std::string podpis_korekt(std::filesystem::path korekty);

}  // namespace muravel::api
