#include "project/zmiany.h"

#include <array>
#include <string>

#include "project/biblioteka.h"
#include "project/miejsca.h"

namespace muravel {

std::unique_lock<std::mutex> blokada_projektu(std::string_view id) {
  // Projects that share a lock only wait a little longer.
  static auto& blokady = *new std::array<std::mutex, 64>;
  return std::unique_lock(blokady[std::hash<std::string_view>()(id) % blokady.size()]);
}

void zmien_opis(std::string_view id, const std::function<void(Projekt&)>& zmiana) {
  const std::filesystem::path projekty = katalog_projektow();
  const auto blokada = blokada_projektu(id);
  Projekt projekt = znajdz_projekt(projekty, id);
  zmiana(projekt);
  zapisz_opis(projekty, projekt);
}

}  // namespace muravel
