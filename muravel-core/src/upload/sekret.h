// The secret of this installation: the maker's service tells installations apart by it. The
// system's credential store keeps it; nobody reads anything into it.
#pragma once
#include <optional>
#include <string>

namespace muravel {

// Both fail with a Blad when the store can't be asked: one may lie in it.
std::optional<std::string> odczytaj_sekret_urzadzenia();  // nothing: none was made yet
std::string zapewnij_sekret_urzadzenia();                 // makes one when there is none

}  // namespace muravel
