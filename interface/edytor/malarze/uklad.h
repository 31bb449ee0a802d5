// Where everything lies on the timeline: painters, pointer and lane column share these places.
// Logical pixels of the view; times in seconds of the edit.
#pragma once
#include <QRectF>
#include <cmath>
#include <span>
#include <vector>

namespace muravel::interfejs {

// The part of the edit that is in view. Its left edge lies on a whole pixel.
struct WidokOsi {
  double pps = 1;       // pixels per second
  double poczatek = 0;  // time at x = 0

  static WidokOsi z(double pps, double przewiniecie) {
    return {pps, pps > 0 ? std::round(przewiniecie * pps) / pps : 0};
  }
  double x(double czas) const { return (czas - poczatek) * pps; }
  double czas(double x) const { return x / pps + poczatek; }
  bool operator==(const WidokOsi&) const = default;
};

// A segment on screen.
struct Widoczny {
  int numer;
  double x0, x1;
};

constexpr double pasmo_linijki = 49;  // ruler and words
constexpr double pod_osia = 9;        // free below the lanes

// A clip's plate: a little smaller than the clip, on half pixels.
struct Kafel {
  QRectF obszar;
  double promien;

  Kafel mniejszy(double ile) const {
    return {obszar.adjusted(ile, ile, -ile, -ile), std::max(0.0, promien - ile)};
  }
};
Kafel kafelKlipu(double x0, double x1, double gora, double wysokosc);

// Clips too narrow to be told apart are drawn as one. First and last entry of each run.
struct Przebieg {
  std::size_t od, po;  // [od, po)
};
std::vector<Przebieg> biegiWaskich(std::span<const Widoczny> widoczne);

struct Pas {
  double gora, wysokosc;
};

// How the clip row and the lanes below it share the height.
struct UkladPasow {
  double wysokoscKlipow;
  double maxPrzewin;  // 0: all lanes fit
  double goraPasow;   // of the first lane before it is scrolled
  std::vector<Pas> pasy;
};
UkladPasow pasyOsi(int ile, double wysokosc, double gora = pasmo_linijki, double przewin = 0);

// The height of one camera's lane when `pasow` audio lanes are visible.
double pasKamery(int kamer, int pasow, double wysokoscWidoku);

}  // namespace muravel::interfejs
