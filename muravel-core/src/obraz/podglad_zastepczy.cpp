#include "obraz/podglad_zastepczy.h"

#include <fmt/format.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <future>
#include <limits>
#include <mutex>
#include <thread>

#include "media/film.h"
#include "media/robocze.h"
#include "media/sonda.h"
#include "platforma/pliki.h"
#include "platforma/watki.h"
#include "project/biblioteka.h"
#include "wspolne/liczby.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

std::atomic<std::uint64_t> zadan = 0;  // work for any but the newest ends
std::atomic<bool> wstrzymane = false;

std::optional<StrumienWideo> obraz(const fs::path& film) try {
  return sonduj(film).obraz;
} catch (const Blad&) {
  return std::nullopt;
}

// Estimates the pixels decoded for an average seek, half the keyframe gap. 1920x1080 at 25 frames
// with a 2 s gap gives 0.5 * 2073600 * 50 = 51.84 million. An unknown gap counts as 10 s.
double koszt_skoku(const fs::path& film, const StrumienWideo& obraz) {
  constexpr double najdluzej = 10;  // seconds between keyframes
  const double odstep = std::min(odstep_klatek_kluczowych(film).value_or(najdluzej), najdluzej);
  return 0.5 * obraz.szerokosc * obraz.wysokosc * obraz.klatek_na_sekunde * odstep;
}

bool potrzebny(const fs::path& film, const StrumienWideo& obraz) {
  const std::uint64_t pikseli = std::uint64_t{obraz.szerokosc} * obraz.wysokosc;
  // The size is tested first, which spares large films the search for keyframes. The 1080p example
  // above just passes 5e7; with a 1 s gap it would not.
  return pikseli > 1920 * 1088 || koszt_skoku(film, obraz) > 5e7;
}

fs::path plik_zastepczy(const fs::path& film) {
  return katalog_roboczy() /
         fmt::format("{}-{:016x}-podglad.mov", rdzen_pliku_roboczego(film), klucz_zrodla(film));
}

// At most 960 pixels on the longer side.
UstawieniaFilmu ustawienia(const StrumienWideo& obraz) {
  // 1920x1080 gives 0.5, so 960x540. Smaller pictures are not enlarged, and 1U prevents division
  // by zero.
  const double skala = std::min(960.0 / std::max({obraz.szerokosc, obraz.wysokosc, 1U}), 1.0);
  const auto parzysta = [&](std::uint32_t bok) {
    // Halving, rounding and doubling keeps the side even, and at least 2.
    return std::max(2 * najblizsza_calkowita<int>(bok * skala / 2), 2);
  };
  return {.szerokosc = parzysta(obraz.szerokosc),
          .wysokosc = parzysta(obraz.wysokosc),
          .klatek_na_sekunde = dokladne_klatki(obraz.klatek_na_sekunde),
          .przeplywnosc = 2'500'000,
          .kluczowych_na_sekunde = 4};
}

void zrob(const fs::path& film, const fs::path& cel, const std::function<void(double)>& postep,
          const Przerwanie& przerwanie) {
  const OpisMediow opis = sonduj(film);
  // Dereferenced unchecked: the caller has already found a picture in this film.
  const UstawieniaFilmu kopia = ustawienia(*opis.obraz);
  PisarzFilmu pisarz(cel, kopia, film, przerwanie);
  ZrodloObrazu zrodlo(
      film,
      {.obrot = opis.obraz->obrot, .format = pisarz.format(), .skalowanie = Skalowanie::szybkie},
      przerwanie);
  constexpr double nieznane = std::numeric_limits<double>::infinity();
  const double trwanie = opis.trwanie > 0 ? opis.trwanie : nieznane;
  const double klatka = double(kopia.klatek_na_sekunde.mianownik) / kopia.klatek_na_sekunde.licznik;
  double podany = -1;
  for (std::int64_t i = 0; double(i) * klatka < trwanie; ++i) {
    // A cancel ends the wait too, so a paused job can't hold the mutex for good.
    while (wstrzymane && !przerwanie.jest())
      std::this_thread::sleep_for(std::chrono::milliseconds(100));
    // Aims a quarter frame past the start, so rounding doesn't pick the frame before: at 25
    // frames, number 10 is taken at 0.41 s, not 0.40.
    pisarz.dodaj(zrodlo.klatka((double(i) + 0.25) * klatka));
    if (trwanie == nieznane && zrodlo.widoczny().do_ == nieznane) break;  // the last picture
    // With an unknown length this stays 0, so progress is reported just once.
    const double ulamek = std::min(double(i) * klatka / trwanie, 0.999);
    // Reports at steps of 0.002 or more; podany begins at -1 to let the first through.
    if (ulamek < podany + 0.002) continue;
    podany = ulamek;
    postep(ulamek);
  }
  pisarz.zakoncz();
}

}  // namespace

double koszt_skoku_pliku(const fs::path& film) {
  const auto opis = obraz(film);
  return opis ? koszt_skoku(film, *opis) : 0;
}

std::optional<fs::path> gotowy_podglad_zastepczy(const Projekt& projekt) {
  const fs::path plik = plik_zastepczy(sprawdz_zrodlo(projekt));
  return istnieje(plik) ? std::optional(plik) : std::nullopt;
}

std::optional<fs::path> zrob_podglad_zastepczy(const Projekt& projekt,
                                               const std::function<void(double)>& postep) {
  static std::mutex jeden_naraz;
  // Taken before the lock, so a job still running sees it is outdated and gives the lock up.
  const std::uint64_t zadanie = ++zadan;
  const Przerwanie przerwanie = [zadanie] { return zadan != zadanie; };
  const std::lock_guard blokada(jeden_naraz);
  // Asked again after the wait, as a newer request may have come meanwhile.
  if (przerwanie.jest() || projekt.klipy.size() >= 2) return std::nullopt;

  const fs::path film = sprawdz_zrodlo(projekt), cel = plik_zastepczy(film);
  if (istnieje(cel)) return cel;
  const auto opis = obraz(film);
  if (!opis || !potrzebny(film, *opis)) return std::nullopt;
  // get() waits for the thread, which keeps the captured references valid, and rethrows its
  // exception here.
  try {
    // On a thread of its own: one that gives way once does so for good.
    std::async(std::launch::async, [&] {
      ustap_innym();
      zrob(film, cel, postep, przerwanie);
    }).get();
  } catch (const Blad& blad) {
    throw blad.z("podgląd zastępczy");
  }
  return cel;
}

void przerwij_podglad_zastepczy() {
  ++zadan;
  // Otherwise the next job would begin paused.
  wstrzymane = false;
}

void wstrzymaj_podglad_zastepczy(bool wstrzymany) { wstrzymane = wstrzymany; }

}  // namespace muravel
