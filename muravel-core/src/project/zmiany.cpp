#include "project/zmiany.h"

#include "project/biblioteka.h"
#include "support/blokady.h"

namespace muravel {

std::unique_lock<std::mutex> blokada_projektu(std::string_view id) {
  static auto& blokady = *new Blokady;
  return blokady.zajmij(id);
}

void zmien_opis(const std::filesystem::path& projekty, std::string_view id,
                const std::function<void(Projekt&)>& zmiana) {
  const auto blokada = blokada_projektu(id);
  Projekt projekt = znajdz_projekt(projekty, id);
  zmiana(projekt);
  zapisz_opis(projekty, projekt);
}

}  // namespace muravel
