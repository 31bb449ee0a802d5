/*
 * Keeps the single playback engine behind a mutex and passes the interface's calls to it. Opening
 * first swaps the old engine out, builds the new one without the lock, and then swaps it in;
 * closing swaps in an empty record. Commands go through polec and are dropped when no engine is
 * open, questions go through zapytaj and get a default answer.
 */
#include "muravel-ffi/src/api/silnik.h"

#include <mutex>
#include <utility>

#include "media/robocze.h"
#include "muravel-ffi/src/api/obraz.h"
#include "odsluch/silnik.h"
#include "odsluch/sluchany_dzwiek.h"
#include "project/otwarte.h"

namespace muravel::api {
namespace {

// Either empty, or with robocze alone while an engine is being opened or has failed to, or with
// all three set.
struct OtwartySilnik {
  std::string projekt = {};
  std::unique_ptr<Silnik> silnik = {};  // none: no engine is open
  std::optional<UzywaneRobocze> robocze = {};
};

// The functions passed in run under the lock, which isn't recursive: one that called jedyny()
// again would wait for itself.
class JedynySilnik {
 public:
  // The one before is closed once the lock is free: that takes a while.
  void podmien(OtwartySilnik nowy) {
    const std::lock_guard straz(blokada_);
    // The swap leaves the old engine in the parameter, which outlives the guard.
    std::swap(otwarty_, nowy);
  }

  // What f says of the open engine, or else this.
  template <class T, class F>
  T zapytaj(T bez_silnika, F f) {
    const std::lock_guard straz(blokada_);
    // T(...) makes the answer a value of its own before the lock is released.
    return otwarty_.silnik ? T(f(otwarty_)) : bez_silnika;
  }

  template <class F>
  void polec(F f) {
    const std::lock_guard straz(blokada_);
    if (otwarty_.silnik) f(*otwarty_.silnik);
  }

 private:
  std::mutex blokada_;
  OtwartySilnik otwarty_;
};

JedynySilnik& jedyny() {
  static auto& silnik = *new JedynySilnik;  // calls may still come while the program ends
  return silnik;
}

}  // namespace

SilnikDto silnik_otworz(IdProjektu id, std::vector<Seg> segments,
                        std::vector<SciezkaSilnika> sciezki) {
  // Held until it is closed, also when it can't be opened: then the same files are heard without
  // it.
  jedyny().podmien({.robocze = UzywaneRobocze()});
  SluchanyDzwiek dzwiek = dzwiek_do_sluchania(znajdz_projekt(id.tekst), sciezki);
  // The description is copied first, as the sound is moved into the engine next.
  SilnikDto dto{.opis = dzwiek.opis};
  auto silnik = std::make_unique<Silnik>(std::move(dzwiek), segments, obraz_gotowy);
  dto.czestotliwosc = silnik->wyjscie().czestotliwosc;
  dto.kanaly = silnik->wyjscie().kanalow;
  // The new hold on the working files is made before the old one is given up, so there is no gap
  // between them.
  jedyny().podmien({std::move(id.tekst), std::move(silnik), UzywaneRobocze()});
  return dto;
}

void silnik_zamknij() { jedyny().podmien({}); }

bool silnik_otwarty(IdProjektu id) {
  return jedyny().zapytaj(false, [&](const OtwartySilnik& o) { return o.projekt == id.tekst; });
}

void silnik_graj(double czas) {
  jedyny().polec([&](Silnik& s) { s.graj(czas); });
}

void silnik_stop() {
  jedyny().polec([](Silnik& s) { s.stop(); });
}

void silnik_montaz(std::vector<Seg> segments, std::optional<double> pozycja) {
  // The segments can be moved because polec calls the function at most once.
  jedyny().polec([&](Silnik& s) { s.montaz(std::move(segments), pozycja); });
}

void silnik_fastcut(bool wlaczony) {
  jedyny().polec([&](Silnik& s) { s.fastcut(wlaczony); });
}

void silnik_glosnosc(float glosnosc) {
  jedyny().polec([&](Silnik& s) { s.glosnosc(glosnosc); });
}

void silnik_glosnosci(std::vector<float> glosnosci) {
  jedyny().polec([&](Silnik& s) { s.glosnosci(std::move(glosnosci)); });
}

void silnik_tempo(std::optional<double> tempo) {
  jedyny().polec([&](Silnik& s) { s.tempo(tempo); });
}

PozycjaSilnika silnik_pozycja() {
  return jedyny().zapytaj(PozycjaSilnika{}, [](const OtwartySilnik& o) {
    const auto [sekunda, gra, koniec, tempo] = o.silnik->pozycja();
    return PozycjaSilnika{sekunda, gra, koniec, tempo};
  });
}

std::uint64_t silnik_niedobor() {
  return jedyny().zapytaj(std::uint64_t{0},
                          [](const OtwartySilnik& o) { return o.silnik->niedobor(); });
}

std::uint32_t brak_dzwieku() {
  // Zero without an engine, so nothing waits for sound that isn't playing.
  return jedyny().zapytaj(std::uint32_t{0},
                          [](const OtwartySilnik& o) { return o.silnik->brak_ms(); });
}

}  // namespace muravel::api
