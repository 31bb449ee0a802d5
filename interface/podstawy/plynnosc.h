// How smoothly the editor runs, measured inside it: MURAVEL_PLYNNOSC=1 prints a report every few
// seconds. Switched off, every call costs one test.
#pragma once
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace muravel::interfejs {

class Plynnosc {
 public:
  static bool wlaczona();
  static Plynnosc& wspolna();
  // Parts of the editor that MURAVEL_BEZ leaves out, to find which one costs the time: "os,cien".
  static bool bez(std::string_view czesc);
  static std::string znacznik();  // "t=12.345": seconds since the start

  // Once a frame: seconds since the last one, 0 when the clock has just begun to run.
  void tyk(double sekundy, double okresEkranu);
  // What the interface's thread worked for a frame: on everything up to its painting, and on that.
  void klatka(double budowa, double raster);
  static double praca();  // seconds that this thread has worked, whatever else the machine does

  static inline double otwierany = 0;  // when the project that is open was asked for
  static inline int malowan = 0;       // of the timeline, since the start

  // How often something happens.
  static void licz(std::string_view co) {
    if (wlaczona()) ++wspolna().zmierzone_.liczniki[std::string(co)];
  }
  // How long a step takes: as long as this lives.
  class Krok {
   public:
    explicit Krok(std::string_view co) : co_(co), od_(wlaczona() ? praca() : 0) {}
    ~Krok() {
      if (wlaczona()) wspolna().zmierzone_.czasy[std::string(co_)] += 1000 * (praca() - od_);
    }
    Krok(const Krok&) = delete;
    Krok& operator=(const Krok&) = delete;

   private:
    std::string_view co_;
    double od_;
  };

  // A measured stage has a report of its own.
  void otworzEtap();
  void zamknijEtap(std::string_view nazwa);

 private:
  struct Zmierzone {
    std::vector<double> odstepy, budowa, raster;  // ms
    std::map<std::string, int> liczniki;
    std::map<std::string, double> czasy;  // ms
  };
  void raport(double okno);

  Zmierzone zmierzone_;  // since the last report
  double okno_ = 0;      // how many seconds that is
  double okres_ = 1000.0 / 60;
  double etapOd_ = 0;  // 0: none is open
};

}  // namespace muravel::interfejs
