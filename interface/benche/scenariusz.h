// What scripted runs measure with.
#pragma once
#include <random>

#include "interface/benche/stanowisko.h"

namespace muravel::interfejs {

class Scenariusz {
 public:
  explicit Scenariusz(Stanowisko& s) : s(s), m(s.m) {}

  QCoro::Task<> otwarcie();
  QCoro::Task<> edycja();
  QCoro::Task<> graj();
  QCoro::Task<> krotki();
  QCoro::Task<> pelny();

 private:
  template <class... A>
  static void powiedz(fmt::format_string<A...> tekst, A&&... argumenty) {
    linia("[scenariusz] " + fmt::format(tekst, std::forward<A>(argumenty)...));
  }

  // --- Places and deeds
  double glowica() const { return m.glowica.playhead(); }
  bool gra() const { return m.glowica.playing(); }
  std::optional<int> pod() const { return m.glowica.klipPod(); }
  double srodek(int i) const {
    return s.segments().startKlipu(i) + s.segments().dlugoscKlipu(i) / 2;
  }
  void skala(double pps);
  void naSrodek() { s.glowicaNa(s.trwanie() / 2); }
  void usun(int i);
  static double czas(const std::function<void()>& co);  // ms
  void etap(const char* nazwa);  // with MURAVEL_ETAPY: its report, and the next one begins

  // --- Measurements
  // How far the picture was from the playhead, for so many ms.
  QCoro::Task<std::string> rozjazd(int ms);
  std::string rozjazdTeraz() const;  // in ms; 9999 for another film's picture, "-" for none
  // Does something on every frame; gets the seconds since the last one.
  QCoro::Task<> ruch(double sekundy, std::function<void(double)> krok);
  QCoro::Task<> przewijanie(double pps, bool zKadrem);
  // What an edit does to the sound that plays.
  QCoro::Task<> edycjaWTrakcie(std::string nazwa, std::function<void()> co);
  QCoro::Task<std::string> zmianaMiksu(std::string nazwa, std::function<void()> co);
  // The largest step back of the playhead, in ms, until the time is up or `koniec`.
  struct Sledzenie {
    double cofniecie = 0;
    bool stal = false;
  };
  QCoro::Task<Sledzenie> sledz(int ms, int co, std::function<bool()> koniec = {});
  QCoro::Task<> odsluchPrzez(int ms, std::string nazwa);

  // --- Parts of "graj"
  QCoro::Task<> przewijanieWTrakcie();
  QCoro::Task<> mikser();
  QCoro::Task<> fastCut();
  QCoro::Task<> fastCutPrzezFragment();
  QCoro::Task<> edycjeWTrakcie();
  QCoro::Task<> usuniecieStojac();
  std::string stanFilmow() const;

  Stanowisko& s;
  ModelEdytora& m;
};

}  // namespace muravel::interfejs
