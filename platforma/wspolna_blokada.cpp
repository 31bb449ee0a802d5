/*
 * Locks in two layers, a mutex for threads and then a file for programs.
 */
#include "platforma/wspolna_blokada.h"

#include <fmt/format.h>

#include "platforma/foldery.h"
#include "platforma/pliki.h"
#include "wspolne/bledy.h"

namespace muravel {

WspolnaBlokada::WspolnaBlokada(std::string_view nazwa, std::chrono::milliseconds najdluzej)
    : plik_(folder_danych() / "Muravel" / fmt::format("{}.blokada", nazwa)),
      najdluzej_(najdluzej) {}

void WspolnaBlokada::lock() {
  std::unique_lock watki(watki_, najdluzej_);
  if (!watki) throw Blad(bledy::program_milczy);
  try {
    utworz_katalogi(plik_.parent_path());
    zajety_ = Blokada::zajmij(plik_, najdluzej_);
    if (!zajety_) throw Blad(bledy::program_milczy);
  } catch (const BladSystemu&) {
  }
  // Keeps the mutex locked until unlock(); a throw before this line lets it go.
  watki.release();
}

void WspolnaBlokada::unlock() {
  // The file goes first: once the mutex is free, another thread may write to zajety_.
  zajety_.reset();
  watki_.unlock();
}

}  // namespace muravel
