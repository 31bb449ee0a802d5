// One window for each user: a later start hands its arguments to the program that runs already.
#pragma once
#include <QLocalServer>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platforma/instancja.h"

namespace muravel {

using Argumenty = std::vector<std::string>;

// On the way each argument is followed by a zero byte.
std::string zapakuj(const Argumenty& argumenty);
Argumenty rozpakuj(std::string_view bajty);

// Unless it is `nikogo`, this start is over: another one runs. While that one has no window yet,
// waits for it, ten seconds at most.
Przekazanie zostan_albo_przekaz(const std::filesystem::path& folder, const Argumenty& argumenty);

// Receives the arguments of later starts, until it is closed.
std::unique_ptr<QLocalServer> sluchaj(const std::filesystem::path& folder,
                                      std::function<void(Argumenty)> odbierz);

}  // namespace muravel
