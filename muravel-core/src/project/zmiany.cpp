#include "project/zmiany.h"

#include "project/biblioteka.h"

namespace muravel {

// One for all projects: each takes a moment, and nobody has to keep a file for every project.
std::unique_lock<WspolnaBlokada> blokada_projektu(std::string_view) {
  static auto& blokada = *new WspolnaBlokada("zmiany");
  return std::unique_lock(blokada);
}

void zmien_opis(const std::filesystem::path& projekty, std::string_view id,
                const std::function<void(Projekt&)>& zmiana) {
  const auto blokada = blokada_projektu(id);
  Projekt projekt = znajdz_projekt(projekty, id);
  zmiana(projekt);
  zapisz_opis(projekty, projekt);
}

}  // namespace muravel
