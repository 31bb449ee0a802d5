// Rendered sound on its way to the device, and the clock of what is heard of it. Three threads meet
// here: one that commands, the engine's, which renders, and the device's, which takes. Positions
// are samples of the edit's own timeline.
#pragma once
#include <chrono>
#include <cstdint>
#include <mutex>
#include <optional>
#include <span>
#include <vector>

#include "platforma/wyjscie_dzwieku.h"

namespace muravel {

struct Blok {
  std::vector<float> probki;  // as the device takes them: channels interleaved
  std::size_t ramek = 0;
  double poczatek = 0;  // position of its first frame
  double krok = 1;      // from one frame to the next
  double tempo = 1;

  double pozycja(std::size_t ramka) const { return poczatek + static_cast<double>(ramka) * krok; }
};

class Tasma : public Grajacy {
 public:
  explicit Tasma(std::uint32_t czestotliwosc) : czestotliwosc_(czestotliwosc) {}

  // --- Commands. Those that set the position have a number; until their sound is heard, the
  // position stays where they put it.

  // What plays falls silent until `zacznij`.
  std::uint64_t zadaj_granie(double pozycja);
  // What plays goes on until `podmien`.
  std::uint64_t zadaj_montaz(double pozycja);
  void zatrzymaj();
  void ustaw_glosnosc(float glosnosc);

  struct Pozycja {
    double pozycja = 0;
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

  // What `koniec` says of the blocks: nothing follows them, the edit ends at that position.
  void dodaj(Blok blok, std::optional<double> koniec);
  // Plays from here on. Does nothing when the request is no longer the newest.
  void zacznij(std::uint64_t granie, std::vector<Blok> bloki, std::optional<double> koniec);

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
    std::optional<double> koniec;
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
  // Before another one: stops, and says what to go on with.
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

  void ustaw_bloki(std::vector<Blok>& bloki, std::optional<double> koniec);
  double przewidywana() const;
  bool aktualna() const { return slyszane_.zadanie == zadanie_; }
  void przenikaj(std::span<Blok> nowe, std::size_t od) const;

  mutable std::mutex blokada_;  // guards everything below

  const double czestotliwosc_;
  double czestotliwosc_urzadzenia_ = 48000;
  bool utracone_ = false;
  Zegar::time_point ostatnie_wywolanie_ = Zegar::now();
  float glosnosc_ = 1;

  // Blocks before `pierwszy_` are used up. The device only counts them: memory is freed by those
  // who have time for it.
  std::vector<Blok> bloki_;
  std::size_t pierwszy_ = 0, zuzyte_ = 0;  // and how many frames of it
  std::size_t zapas_ = 0, cel_ = 0;        // frames
  std::optional<double> koniec_montazu_;   // nothing will follow the blocks
  std::uint64_t zadanie_blokow_ = 0;
  std::uint64_t wydane_ = 0, niedobor_ = 0;

  bool gra_ = false, koniec_ = false;
  std::uint64_t zadanie_ = 0;  // the newest
  std::uint64_t granie_ = 0;   // the newest to play; 0 once stopped
  double zadana_ = 0, ostatnia_ = 0;

  struct {
    double pozycja = 0;
    Zegar::time_point chwila = Zegar::now();  // at which it is heard
    double tempo = 1;
    std::uint64_t zadanie = 0;
  } slyszane_;
  std::chrono::nanoseconds opoznienie_ = std::chrono::milliseconds(20);
};

}  // namespace muravel
