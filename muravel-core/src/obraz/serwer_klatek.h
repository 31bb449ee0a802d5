// The picture of the edit as the editor shows it: one film, decoded a little ahead of the playhead
// by a thread of its own. Any thread may call anything here; nothing waits for the decoder.
#pragma once
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <future>
#include <mutex>
#include <optional>
#include <set>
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

  // Degrees clockwise; without any the film says itself how it stands upright.
  using Obrot = std::optional<std::int32_t>;

  // Opens the film; a Blad that names it when there is no picture.
  SerwerKlatek(const std::filesystem::path& film, std::uint32_t najszerzej, Obrot obrot,
               Zajetosc zajetosc = {}, ZegarFilmu zegar = ZegarFilmu::dzwiek);
  ~SerwerKlatek();

  int szerokosc() const { return film_.format.szerokosc; }
  int wysokosc() const { return film_.format.wysokosc; }
  double klatek_na_sekunde() const { return film_.klatek_na_sekunde; }

  // Where the pieces of the edit lie in the film, in the edit's order, and through which tables
  // they are seen. What is known already changes nothing. A table that can't be used is left out.
  void ustaw_plan(std::vector<KawalekObrazu> plan);
  void ustaw_kolory(std::vector<KolorObrazu> kolory);
  void ustaw_glowice(double czas, bool gra, double tempo);

  // What is seen at that time of the edit. Until that is decoded, the newest picture there is: the
  // last one shown while playing, and one on the way after a jump that takes long.
  std::optional<KlatkaPodgladu> klatka(double czas);
  // Whether what there is to see then is decoded, be it nothing.
  bool gotowa(double czas) const;
  LicznikiKlatek liczniki() const;

 private:
  using Zegar = std::chrono::steady_clock;
  using Tablica = std::optional<std::filesystem::path>;

  struct Glowica {
    double czas = 0;
    bool gra = false;
    double tempo = 1;
    bool cofa = false;  // step by step
    Zegar::time_point od_kiedy = Zegar::now();

    double teraz() const;
  };
  // A moment of the edit that has a picture.
  struct Miejsce {
    KawalekObrazu kawalek;
    double czas = 0;  // of the edit
    Tablica kolory;
    bool pod_glowica = false;  // somebody waits for it
    bool cofa = false;

    // In seconds of the film, and a little inside: cuts are rounded to samples, and the times of
    // pictures to as little as milliseconds.
    double w_filmie() const;
  };
  struct Trzymana {
    CzasObrazu w_filmie;
    Tablica kolory;
    Obraz obraz;
  };

  struct Film {
    FormatObrazu format;
    double klatek_na_sekunde = 30;
  };

  void zmieniono(std::unique_lock<std::mutex> blokada);

  std::optional<ZrodloObrazu> otworz(const std::filesystem::path& film, std::uint32_t najszerzej,
                                     Obrot obrot, std::promise<Film>& otwarty) const;
  void pracuj(ZrodloObrazu& zrodlo);
  bool przerwano() const { return koniec_ || zmian_ != znane_; }
  std::optional<Miejsce> nastepne();
  void poczekaj_na_dzwiek(double czas) const;
  void dekoduj(ZrodloObrazu& zrodlo, const Miejsce& cel);
  void zachowaj(ZrodloObrazu& zrodlo, const Miejsce& cel, bool pokaz);
  void odrzuc_tablice(const std::filesystem::path& tablica, const Blad& powod);

  // With the lock held.
  std::optional<Miejsce> miejsce(double czas) const;
  const Trzymana* znajdz(const Miejsce& miejsce) const;
  static KlatkaPodgladu na_osi(const Trzymana& klatka, const KawalekObrazu& kawalek);
  std::optional<Miejsce> brakujace() const;
  double koniec_okna() const;
  void wyrzuc_niepotrzebne();

  Zajetosc zajetosc_;
  ZegarFilmu zegar_;
  const double zapas_;          // seconds to keep: fewer of large pictures, which take as much room
  mutable std::mutex blokada_;  // guards everything up to the counters
  std::condition_variable zmiana_;
  std::vector<KawalekObrazu> plan_;
  std::vector<KolorObrazu> kolory_;                     // by their start,
  std::vector<std::optional<StanPliku>> stany_tablic_;  // with their files as they were then
  std::set<std::filesystem::path> odrzucone_tablice_;
  Glowica glowica_;
  std::vector<Trzymana> klatki_;
  std::optional<KlatkaPodgladu> ostatnia_;  // for as long as a better one isn't there
  LicznikiKlatek liczniki_;

  // The decoder drops what it is at when there are more changes than it knows.
  std::atomic<std::uint64_t> zmian_ = 0;
  std::uint64_t znane_ = 0;  // only its thread uses this
  std::atomic<std::uint64_t> skokow_glowicy_ = 0;
  std::atomic<bool> koniec_ = false;
  std::jthread watek_;
  Film film_;
};

}  // namespace muravel
