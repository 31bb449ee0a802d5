// Secrets that the operating system keeps for the user. Failures are a Blad with the system's text.
#pragma once
#include <optional>
#include <string>

namespace muravel {

struct Poswiadczenie {
  std::string usluga, uzytkownik;
};

// Nothing when there is none of that name. A locked store is a failure: it may hold one.
std::optional<std::string> odczytaj_poswiadczenie(const Poswiadczenie& nazwa);
// Whether the store answers without asking the user to unlock it first.
bool otwarty_magazyn_poswiadczen();
// In place of an earlier one. It stays on this computer.
void zapisz_poswiadczenie(const Poswiadczenie& nazwa, const std::string& sekret);

}  // namespace muravel
