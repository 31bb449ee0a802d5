// Rendered sound on its way to the device, and the clock of what is heard of it. Three threads meet
// here: one that commands, the engine's, which renders, and the device's, which takes and waits for
// nobody. Positions are samples of the edit's own timeline.
#pragma once
#include <atomic>
#include <chrono>
#include <cstdint>
#include <deque>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <vector>

#include "platforma/wyjscie_dzwieku.h"
#include "support/migawka.h"

namespace muravel {

struct Blok {
  std::vector<float> probki;  // as the device takes them: channels interleaved
  std::size_t ramek = 0;
  double poczatek = 0;  // position of its first frame
  double krok = 1;      // from one frame to the next
  double tempo = 1;
  bool koniec = false;  // no sound any more: the edit ends here

  double pozycja(std::size_t ramka) const { return poczatek + static_cast<double>(ramka) * krok; }
};

class Tasma : public Grajacy {
 public:
  explicit Tasma(std::uint32_t czestotliwosc);

  // --- Commands. Those that set the position have a number; until their sound is heard, the
  // position stays where they put it.

  // What plays falls silent until `zacznij`.
  std::uint64_t zadaj_granie(double pozycja);
  // What plays goes on until `podmien`.
  std::uint64_t zadaj_montaz(double pozycja);
  void zatrzymaj();
  void ustaw_glosnosc(float glosnosc) { glosnosc_ = glosnosc; }

  struct Pozycja {
    double sekunda = 0;
    bool gra = false;     // what was asked for last is heard
    bool koniec = false;  // the edit has been played to its end
    double tempo = 1;
  };
  // Never goes back while the same sound plays on.
  Pozycja pozycja();

  // --- Rendering

  // Whether nothing newer than this request to play has come.
  bool aktualne(std::uint64_t granie) const;
  // More sound is wanted: less than that many frames are left.
  bool potrzebuje(std::size_t ramek);
  double zapas_ms() const;

  void dodaj(Blok blok);
  // Plays from here on. Does nothing when the request is no longer the newest.
  void zacznij(std::uint64_t granie, std::vector<Blok> bloki);

  struct Miejsce {
    bool gra = false;
    double slyszana = 0;             // what the listener hears now,
    std::optional<double> nastepna;  // what the device takes next; none when nothing is left
    std::uint64_t wydane = 0;        // frames taken before that
  };
  Miejsce miejsce() const;

  struct Zmiana {
    std::optional<std::uint64_t> zadanie;  // that it answers
    std::vector<Blok> bloki;
    // The sound goes on from a Miejsce: the device has taken more since then.
    std::optional<std::uint64_t> od_wydanych;
    std::optional<double> przesuniecie;  // of what is heard now, if the new edit has it too
  };
  // Other sound takes the place of what is left, without a click.
  void podmien(Zmiana zmiana);

  struct Przerwane {
    double pozycja;
    std::uint64_t granie;
  };
  // The device told that it's lost, or has asked for nothing for too long.
  bool urzadzenie_padlo() const;
  void urzadzenie_odpoczywa(bool tak);  // then that is no failure
  // Between two of them: stops, and says what to go on with.
  std::optional<Przerwane> przerwij();
  void nowe_urzadzenie(const FormatWyjscia& format);

  // --- The device

  void podaj(std::span<float> probki, std::uint16_t kanalow,
             std::chrono::nanoseconds opoznienie) noexcept override;
  void utracone(const std::string& powod) noexcept override;

  // Frames that weren't there in time.
  std::uint64_t niedobor() const;
  // How far the sound is behind with rendering, in milliseconds; whoever could wait should.
  std::uint32_t brak_ms() const;

 private:
  using Zegar = std::chrono::steady_clock;

  // A block and what follows it, once that is there.
  struct Ogniwo {
    Blok blok;
    std::size_t za = 0;  // frames of the reel up to the block's end
    std::atomic<const Ogniwo*> nastepne = nullptr;
  };

  // Sound without a jump, which grows at its end. Whatever changes begins another reel, also
  // silence. The device takes the newest one at its next call.
  struct Szpula {
    std::uint64_t nr = 0;       // newer ones have higher numbers
    std::uint64_t zadanie = 0;  // the newest that its sound answers
    bool gra = false;
    std::optional<std::uint64_t> od_wydanych;  // as in a Zmiana
    std::size_t przenikanie = 0;               // frames in which the sound before it fades out
    std::deque<Ogniwo> ogniwa =
        std::deque<Ogniwo>(1);  // those that the device may still need, never none
    const Ogniwo* const poczatek = &ogniwa.front();

    void dodaj(Blok blok);
    void zapomnij_przed(std::uint64_t ramka);
  };

  // --- The device's thread

  struct Glowica {  // where it reads
    const Ogniwo* ogniwo = nullptr;
    std::size_t ramka = 0;  // of that block

    bool jest_ramka();                     // goes on to the next block when one is used up
    std::size_t pomin(std::size_t ramek);  // returns how many there were
    double pozycja() const { return ogniwo->blok.pozycja(ramka); }
  };

  // What it tells the others after each call.
  struct Slyszane {
    std::uint64_t szpula = 0;              // that it plays,
    std::uint64_t najstarsza = 0;          // and the oldest one that it still needs
    bool slychac = false, koniec = false;  // any of that reel; all of it
    double pozycja = 0, tempo = 1;         // at the beginning of that call
    Zegar::time_point chwila, wywolanie;   // when that is heard; when it was asked for
    std::chrono::nanoseconds opoznienie = std::chrono::milliseconds(20);
    std::uint64_t ze_szpuli = 0, wydane = 0;  // frames taken of that reel, and of all
    std::uint64_t niedobor = 0;
  };

  void wez_szpule();
  void przenikaj(std::span<float> nowe, std::size_t kanalow);

  struct {
    const Szpula* szpula = nullptr;
    const Szpula* czekajaca = nullptr;  // until the sound before has faded out
    Glowica glowica, poprzednia;
    std::size_t przenikanie = 0, przeniknelo = 0;  // frames
    Slyszane slyszane;
  } urzadzenie_;

  // --- Between it and the others

  std::atomic<const Szpula*> nowa_ = nullptr;  // that it hasn't seen yet
  Migawka<Slyszane> slyszane_;
  std::atomic<float> glosnosc_ = 1;
  std::atomic<bool> utracone_ = false;

  // --- The others, under their lock

  struct Slychac {
    double pozycja = 0;
    Zegar::time_point chwila = Zegar::now();  // at which it is heard
    std::uint64_t zadanie = 0;
  };

  const Szpula& szpula() const { return *szpule_.back(); }
  void zmien_szpule(std::unique_ptr<Szpula> nowa, const Slychac& slychac);
  void ucisz(const Slychac& slychac);
  Slychac slychac(const Slyszane& s) const;
  double przewidywana(const Slyszane& s) const;
  bool gra(const Slyszane& s) const;
  std::uint64_t przeczytane(const Slyszane& s) const;
  std::size_t zapas(const Slyszane& s) const;

  mutable std::mutex blokada_;  // guards everything below

  const double czestotliwosc_;
  double czestotliwosc_urzadzenia_ = 48000;
  Zegar::time_point czeka_na_urzadzenie_od_ = Zegar::now();

  std::deque<std::unique_ptr<Szpula>> szpule_;  // the last one is the newest; never none
  Slychac zapowiedziane_;  // what is heard until the device has begun the newest reel
  std::size_t cel_ = 0;    // frames that should be ready

  std::uint64_t zadanie_ = 0;  // the newest
  std::uint64_t granie_ = 0;   // the newest to play; 0 once stopped
  double ostatnia_ = 0;        // position that was asked for, or told
};

}  // namespace muravel
