#include "pipeline/z_zapasem.h"

#include <fmt/format.h>

#include <atomic>
#include <cstdio>
#include <mutex>

#include "model/foldery.h"
#include "model/wykonanie.h"

namespace muravel {
namespace {

// A card that nobody asked for by name may be given up.
constexpr WyborWykonania automatyczna_karta{.urzadzenie = Urzadzenie::karta, .automatyczny = true};

std::atomic<bool> zawiodla = false;

class Analizy {
 public:
  AnalysisResult wykonaj(const std::filesystem::path& nagranie, const UstawieniaAnalizy& ustawienia,
                         const PostepAnalizy& postep) {
    const std::lock_guard straz(blokada_);
    try {
      return sprobuj(nagranie, ustawienia, postep);
    } catch (const Blad& blad) {
      if (wybor_wykonania() != automatyczna_karta) throw;
      fmt::print(stderr, "karta zawiodła, analiza od nowa na CPU: {}\n", blad.what());
    }
    zawiodla = true;
    postep("retrying on the processor", 0);
    ustaw_wybor_wykonania({.urzadzenie = Urzadzenie::procesor, .automatyczny = true});
    return sprobuj(nagranie, ustawienia, postep);
  }

 private:
  AnalysisResult sprobuj(const std::filesystem::path& nagranie, const UstawieniaAnalizy& ustawienia,
                         const PostepAnalizy& postep) {
    if (!potok_) potok_.emplace(foldery_modeli().modele, *foldery_modeli().parakeet);
    try {
      return uruchom_analize(*potok_, nagranie, ustawienia, postep);
    } catch (...) {
      potok_.reset();  // whatever broke the run doesn't reach the next one
      throw;
    }
  }

  std::mutex blokada_;
  std::optional<PotokAnalizy> potok_;
};

}  // namespace

AnalysisResult analizuj_z_zapasem(const std::filesystem::path& nagranie,
                                  const UstawieniaAnalizy& ustawienia,
                                  const PostepAnalizy& postep) {
  static auto& analizy = *new Analizy;
  return analizy.wykonaj(nagranie, ustawienia, postep);
}

bool karta_zawiodla() { return zawiodla.exchange(false); }

}  // namespace muravel
