// The secret of this installation: the maker's service tells installations apart by it. The
// system's credential store keeps it; nobody reads anything into it.
#pragma once
#include <optional>
#include <string>

namespace muravel {

// Nothing when none was made yet, or when the store can't be asked.
std::optional<std::string> odczytaj_sekret_urzadzenia();
// Makes one when there is none. A Blad when the store refuses it.
std::string zapewnij_sekret_urzadzenia();

}  // namespace muravel
