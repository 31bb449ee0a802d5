/*
 * Rewrites a project's description under one lock for find, change and save.
 */
#include "project/zmiany.h"

#include "project/biblioteka.h"

namespace muravel {

std::unique_lock<WspolnaBlokada> blokada_zmian() {
  // Never deleted, so threads still running at exit find it intact.
  static auto& blokada = *new WspolnaBlokada("zmiany");
  return std::unique_lock(blokada);
}

void zmien_opis(const std::filesystem::path& projekty, std::string_view id,
                const std::function<void(Projekt&)>& zmiana) {
  const auto blokada = blokada_zmian();
  Projekt projekt = znajdz_projekt(projekty, id);
  zmiana(projekt);
  zapisz_opis(projekty, projekt);
}

}  // namespace muravel
