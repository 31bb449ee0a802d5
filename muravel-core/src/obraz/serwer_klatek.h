// The picture of the edit as the editor shows it: one film, decoded a little ahead of the playhead
// by a thread of its own. Any thread may call anything here; nothing waits for the decoder.
#pragma once
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <mutex>
#include <optional>
#include <thread>
#include <vector>

#include "media/film.h"
#include "wspolne/rekordy.h"

namespace muravel {

struct KlatkaPodgladu {
  double czas = 0;  // on the edit's timeline, of its first moment
  Obraz obraz;
};

struct LicznikiKlatek {
  std::uint64_t zdekodowane = 0, skoki = 0, trzymane = 0;
};

class SerwerKlatek {
 public:
  // How busy the sound is; pictures wait above 500, and those needed at once above 1000.
  using Zajetosc = std::function<std::uint32_t()>;

  // Opens the film; a Blad that names it when there is no picture. Degrees of rotation are
  // clockwise.
  SerwerKlatek(const std::filesystem::path& film, std::uint32_t najszerzej, std::int32_t obrot,
               Zajetosc zajetosc = {});
  ~SerwerKlatek();

  int szerokosc() const { return format_.szerokosc; }
  int wysokosc() const { return format_.wysokosc; }
  double klatek_na_sekunde() const { return klatek_na_sekunde_; }

  // Where the pieces of the edit lie in the film, in the edit's order, and through which tables
  // they are seen. What is known already changes nothing.
  void ustaw_plan(std::vector<KawalekObrazu> plan);
  void ustaw_kolory(std::vector<KolorObrazu> kolory);
  void ustaw_glowice(double czas, bool gra, double tempo);

  // What is seen at that time of the edit, once it is decoded.
  std::optional<KlatkaPodgladu> klatka(double czas) const;
  // Whether `klatka` has what there is to see then, be it nothing.
  bool gotowa(double czas) const;
  LicznikiKlatek liczniki() const;

 private:
  using Zegar = std::chrono::steady_clock;
  using Tablica = std::optional<std::filesystem::path>;

  struct Glowica {
    double czas = 0;
    bool gra = false;
    double tempo = 1;
    Zegar::time_point od_kiedy = Zegar::now();

    double teraz() const;
  };
  // A moment of the edit that has a picture.
  struct Miejsce {
    KawalekObrazu kawalek;
    double czas = 0;  // of the edit
    Tablica kolory;

    // In seconds of the film, and a little inside: cuts are rounded to samples, and the times of
    // pictures to as little as milliseconds.
    double w_filmie() const;
  };
  struct Trzymana {
    CzasObrazu w_filmie;
    Tablica kolory;
    Obraz obraz;
  };

  void zmieniono(std::unique_lock<std::mutex> blokada);

  void pracuj(const std::filesystem::path& film, std::int32_t obrot);
  bool przerwano() const { return koniec_ || zmian_ != znane_; }
  std::optional<Miejsce> nastepne();
  void poczekaj_na_dzwiek(double czas) const;
  void dekoduj(ZrodloObrazu& zrodlo, const Miejsce& miejsce);

  // With the lock held.
  std::optional<Miejsce> miejsce(double czas) const;
  const Trzymana* znajdz(const Miejsce& miejsce) const;
  std::optional<Miejsce> brakujace() const;
  double koniec_okna() const;
  void wyrzuc_niepotrzebne();

  Zajetosc zajetosc_;
  FormatObrazu format_;
  double klatek_na_sekunde_ = 30;

  mutable std::mutex blokada_;  // guards everything up to the counters
  std::condition_variable zmiana_;
  std::vector<KawalekObrazu> plan_;
  std::vector<KolorObrazu> kolory_;  // by their start
  Glowica glowica_;
  std::vector<Trzymana> klatki_;
  LicznikiKlatek liczniki_;

  // The decoder drops what it is at when there are more changes than it knows.
  std::atomic<std::uint64_t> zmian_ = 0;
  std::uint64_t znane_ = 0;  // only its thread uses this
  std::atomic<bool> koniec_ = false;
  std::jthread watek_;
};

}  // namespace muravel
