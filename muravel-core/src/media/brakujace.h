// Which recordings are missing, for whoever can't wait until a drive has woken up.
#pragma once
#include <functional>
#include <set>
#include <string>

namespace muravel {

bool dostepny(const std::string& plik);  // waits for its drive

// Those of the files that were seen to be missing within a fifth of a second. A drive that takes
// longer goes on waking: who asks again learns more.
std::set<std::string> brakujace(std::set<std::string> pliki,
                                std::function<bool(const std::string&)> jest = dostepny);

}  // namespace muravel
