/*
 * Gathers frame intervals, thread work, counters and step times in one shared object and sums them
 * up as lines on stdout. tyk drives it: it adds the interval to the window and, once that is full
 * and no stage is open, calls raport, which takes the data if there are more than four intervals.
 * otworzEtap throws away what has gathered and holds those reports back until zamknijEtap prints
 * one for the stage. Nothing is locked.
 */
#include "interface/podstawy/plynnosc.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <ctime>
#include <numeric>

#include "interface/podstawy/czas.h"
#include "interface/podstawy/srodowisko.h"

namespace muravel::interfejs {
namespace {

constexpr double zaciecie = 300;  // ms

// Wants ascending values and rounds the rank down: of 10 values, p = 0.9 gives 8.1, so index 8.
double centyl(const std::vector<double>& rosnace, double p) {
  if (rosnace.empty()) return 0;
  return rosnace[static_cast<std::size_t>(static_cast<double>(rosnace.size() - 1) * p)];
}

std::vector<double> posortowane(std::vector<double> wartosci) {
  std::ranges::sort(wartosci);
  return wartosci;
}

// The largest first.
template <class T, class F>
std::string wykaz(const std::map<std::string, T>& mapa, F opis) {
  std::vector<std::pair<std::string, T>> pozycje(mapa.begin(), mapa.end());
  // Equal values stay in the map's order, by name.
  std::ranges::stable_sort(pozycje, std::greater(), &std::pair<std::string, T>::second);
  std::string wynik;
  for (const auto& [co, ile] : pozycje)
    wynik += (wynik.empty() ? "" : " · ") + co + " " + opis(static_cast<double>(ile));
  return wynik;
}

double oknoRaportu() { return srodowisko::plynnoscOkno.liczba().value_or(5); }

void linia(const std::string& tekst) {
  fmt::print("{}\n", tekst);
  std::fflush(stdout);
}

}  // namespace

bool Plynnosc::wlaczona() {
  static const bool tak = srodowisko::plynnosc.wlaczona();
  return tak;
}

Plynnosc& Plynnosc::wspolna() {
  static Plynnosc wspolna;
  return wspolna;
}

bool Plynnosc::bez(std::string_view czesc) {
  // The commas at both ends make only whole names match: "os" is in ",os,cien," but not in
  // ",osie,".
  static const std::string pominiete = "," + srodowisko::bez.tekst().value_or("") + ",";
  return pominiete.find("," + std::string(czesc) + ",") != std::string::npos;
}

std::string Plynnosc::znacznik() {
  // The count begins at the first call of this method.
  static const double start = teraz();
  return fmt::format("t={:.3f}", teraz() - start);
}

// Only differences between two calls on one thread mean anything.
double Plynnosc::praca() {
  timespec czas;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &czas);
  return static_cast<double>(czas.tv_sec) + static_cast<double>(czas.tv_nsec) * 1e-9;
}

void Plynnosc::tyk(double sekundy, double okresEkranu) {
  static const bool zapowiedziane = [] {
    const double okno = oknoRaportu();
    linia(fmt::format(
        "MURAVEL_PLYNNOSC: mierzę, okno raportu {} s",
        okno == std::floor(okno) ? fmt::format("{:.1f}", okno) : fmt::format("{}", okno)));
    return true;
  }();
  static_cast<void>(zapowiedziane);
  // This one is in milliseconds already, unlike `sekundy`.
  okres_ = okresEkranu;
  if (sekundy <= 0) return;
  zmierzone_.odstepy.push_back(1000 * sekundy);
  if (1000 * sekundy > zaciecie)
    linia(fmt::format("[plynnosc] {} zacięcie {:.0f} ms", znacznik(), 1000 * sekundy));
  okno_ += sekundy;
  // A stage may outlast the window; its data must stay together until zamknijEtap.
  if (etapOd_ == 0 && okno_ >= oknoRaportu()) raport(std::exchange(okno_, 0));
}

void Plynnosc::klatka(double budowa, double raster) {
  zmierzone_.budowa.push_back(1000 * budowa);
  zmierzone_.raster.push_back(1000 * raster);
}

void Plynnosc::raport(double okno) {
  // From here on there are at least five intervals, so `s.back()` and the mean exist.
  if (zmierzone_.odstepy.size() <= 4) return zmierzone_.odstepy.clear();
  const Zmierzone m = std::exchange(zmierzone_, {});
  const std::vector<double> s = posortowane(m.odstepy);
  const auto n = static_cast<double>(s.size());
  const double suma = std::accumulate(s.begin(), s.end(), 0.0);
  double zgubione = 0;
  // With a 16.7 ms screen, 50 ms is two lost frames (2.99 - 1, rounded), 20 ms none.
  for (const double odstep : s) zgubione += std::max(0.0, std::round(odstep / okres_ - 1));
  linia(
      fmt::format("klatki: {:.1f}/s · p50 {:.1f} · p90 {:.1f} · p99 {:.1f} · max {:.1f} ms · "
                  "zgubione {:.0f} z {:.0f} ({:.1f}%) · ekran {:.1f} ms",
                  1000 / (suma / n), centyl(s, 0.5), centyl(s, 0.9), centyl(s, 0.99), s.back(),
                  zgubione, n + zgubione, zgubione * 100 / std::max(n + zgubione, 1.0), okres_));
  // klatka fills both lists together, so this covers `budowa` too.
  if (!m.raster.empty()) {
    const std::vector<double> b = posortowane(m.budowa), r = posortowane(m.raster);
    linia(fmt::format(
        "  wątki: budowa p50 {:.1f} · p99 {:.1f} ms · raster p50 {:.1f} · p99 {:.1f} "
        "· max {:.1f} ms · {} klatek",
        centyl(b, 0.5), centyl(b, 0.99), centyl(r, 0.5), centyl(r, 0.99), r.back(), r.size()));
  }
  if (!m.liczniki.empty())
    linia("  przeliczenia: " + wykaz(m.liczniki, [&](double ile) {
            return fmt::format("{:.0f}/s", ile / std::max(okno, 0.001));
          }));
  if (!m.czasy.empty())
    linia("  czasy na klatkę [ms]: " +
          wykaz(m.czasy, [&](double ile) { return fmt::format("{:.2f}", ile / n); }));
}

void Plynnosc::otworzEtap() {
  zmierzone_ = {};
  okno_ = 0;
  etapOd_ = teraz();
}

void Plynnosc::zamknijEtap(std::string_view nazwa) {
  linia("== " + std::string(nazwa));
  if (const auto ile = zmierzone_.odstepy.size(); ile < 5)
    linia(fmt::format("klatki: za mało klatek ({}), oś stała", ile));
  // Reads etapOd_, so it must come before the reset; with no stage open the rates count for one
  // second.
  raport(etapOd_ > 0 ? teraz() - etapOd_ : 1);
  etapOd_ = 0;
  okno_ = 0;
}

}  // namespace muravel::interfejs
