#include "pipeline/z_zapasem.h"

#include <atomic>
#include <mutex>

#include "audio/miks.h"
#include "media/robocze.h"
#include "model/foldery.h"
#include "model/wykonanie.h"
#include "platforma/pliki.h"
#include "wspolne/dziennik.h"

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
      dziennik("karta zawiodła, analiza od nowa na CPU: {}", blad.what());
    }
    zawiodla = true;
    postep("retrying on the processor", 0);
    ustaw_wybor_wykonania({.urzadzenie = Urzadzenie::procesor, .automatyczny = true});
    potok_.reset();
    return sprobuj(nagranie, ustawienia, postep);
  }

 private:
  AnalysisResult sprobuj(const std::filesystem::path& nagranie, const UstawieniaAnalizy& ustawienia,
                         const PostepAnalizy& postep) {
    const std::filesystem::path parakeet = folder_parakeeta(foldery_modeli());
    if (!potok_ || potok_->folder_parakeeta() != parakeet)  // the user may have added a better one
      potok_.emplace(foldery_modeli().modele, parakeet);
    try {
      return uruchom_analize(*potok_, nagranie, ustawienia, postep);
    } catch (const Blad&) {
      throw;
    } catch (...) {
      potok_.reset();  // what was never meant to happen doesn't reach the next run
      throw;
    }
  }

  std::mutex blokada_;
  std::optional<PotokAnalizy> potok_;  // its models stay on the device that they were loaded for
};

}  // namespace

AnalysisResult analizuj_z_zapasem(const std::filesystem::path& nagranie,
                                  UstawieniaAnalizy ustawienia,
                                  const std::vector<ZrodloMiksu>& sciezki,
                                  const PostepAnalizy& postep) {
  static auto& analizy = *new Analizy;
  if (sciezki.size() == 1) ustawienia.plik_dzwieku = sciezki.front().sciezka;
  if (sciezki.size() < 2) return analizy.wykonaj(nagranie, ustawienia, postep);
  const NowaTresc miks(katalog_roboczy() / "analiza.wav");  // of no file: it is gone at the end
  zapisz_zrodlo_wav(sciezki, miks.sciezka(), DlugoscMiksu::najdluzszego);
  ustawienia.plik_dzwieku = miks.sciezka();
  return analizy.wykonaj(nagranie, ustawienia, postep);
}

bool karta_zawiodla() { return zawiodla.exchange(false); }

}  // namespace muravel
