// Plays an edit while it is being edited. Sound is rendered ahead on a thread of its own; the
// device only takes it. When the device goes away, playing goes on by the clock, and is heard again
// as soon as there is one.
#pragma once
#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <future>
#include <memory>
#include <mutex>
#include <optional>
#include <thread>
#include <vector>

#include "odsluch/odtwarzacz.h"
#include "odsluch/tasma.h"
#include "platforma/wyjscie_dzwieku.h"

namespace muravel {

using OtworzWyjscie = std::function<std::unique_ptr<WyjscieDzwieku>(Grajacy&)>;

// The default device. When MURAVEL_WYJSCIE names a file, it stands in for one: what would be heard
// is written there as a WAV file.
std::unique_ptr<WyjscieDzwieku> otworz_wyjscie(Grajacy& grajacy);

// Times are seconds on the edit's own timeline. Commands return at once; one thread at a time may
// give them. The rest may be called from anywhere.
class Silnik {
 public:
  // Asked whether the picture of that second can be seen: playing waits a moment for it.
  using ObrazGotowy = std::function<bool(double sekunda)>;

  // Throws a Blad when there is no device. One that doesn't answer is waited for while it plays.
  // After `cisza` without sound or commands the device rests until the next one.
  Silnik(SluchanyDzwiek dzwiek, const std::vector<Seg>& segmenty, ObrazGotowy obraz_gotowy = {},
         OtworzWyjscie otworz = otworz_wyjscie,
         std::chrono::milliseconds cisza = std::chrono::seconds(10));
  Silnik(const Silnik&) = delete;
  Silnik& operator=(const Silnik&) = delete;
  ~Silnik();

  FormatWyjscia wyjscie() const { return pierwsze_wyjscie_; }  // as it was opened

  void graj(double sekunda);
  void stop() { tasma_.zatrzymaj(); }
  // Where the new edit still has what is heard, it goes on there; else at `sekunda`.
  void montaz(std::vector<Seg> segmenty, std::optional<double> sekunda);
  void tempo(std::optional<double> tempo);
  void fastcut(bool wlaczony);
  void glosnosc(float glosnosc) { tasma_.ustaw_glosnosc(glosnosc); }
  void glosnosci(std::vector<float> glosnosci);  // of the tracks, if there are any

  using Pozycja = Tasma::Pozycja;
  Pozycja pozycja() { return tasma_.pozycja(); }
  std::uint64_t niedobor() const { return tasma_.niedobor(); }

  // Milliseconds of sound that should be ready and aren't.
  std::uint32_t brak_ms() const { return tasma_.brak_ms(); }

 private:
  using Zegar = std::chrono::steady_clock;
  using Polecenie = std::function<void()>;

  std::unique_ptr<WyjscieDzwieku> otworz_pierwsze();
  void zlec(Polecenie polecenie);
  double na_probki(double sekunda) const;

  // --- On the engine's thread
  void pracuj();
  Polecenie nastepne(std::chrono::milliseconds najdluzej);
  void zagraj(double pozycja, std::uint64_t granie);
  void zmien(const std::function<void()>& zmiana, std::optional<double> pozycja = {},
             std::optional<std::uint64_t> zadanie = {});
  void czekaj_na_obraz(double sekunda, const std::function<bool()>& nadal);
  void dorzuc_blok();
  void odpocznij(bool tak);
  class Znalezione;
  void zmien_wyjscie(std::unique_ptr<Znalezione> znalezione);
  std::unique_ptr<Znalezione> poszukaj_urzadzenia();

  const double czestotliwosc_;
  Tasma tasma_;
  Odtwarzacz odtwarzacz_;
  const ObrazGotowy obraz_gotowy_;
  const OtworzWyjscie otworz_;
  bool bez_urzadzenia_ = false;  // what plays is a stand-in
  std::unique_ptr<WyjscieDzwieku> wyjscie_;
  const FormatWyjscia pierwsze_wyjscie_;
  const std::chrono::milliseconds cisza_;
  bool odpoczywa_ = false;
  std::future<std::unique_ptr<Znalezione>> szukane_;
  Zegar::time_point nastepna_proba_;

  std::mutex blokada_;  // guards the next two
  std::deque<Polecenie> polecenia_;
  bool zamkniety_ = false;
  std::condition_variable sa_polecenia_;

  std::thread watek_;
};

}  // namespace muravel
