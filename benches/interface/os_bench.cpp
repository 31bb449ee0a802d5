// Painting the timeline of three hours with 1,500 cuts and 25,500 words at 1920 px: standing still,
// scrolling, zooming, and the strip below it.
#include <benchmark/benchmark.h>

#include <sys/resource.h>

#include <QImage>
#include <QPainter>
#include <cmath>

#include "dlugi_projekt.h"
#include "interface/edytor/malarze/malarz_osi.h"
#include "interface/edytor/malarze/minimapa.h"

namespace muravel {
using namespace interfejs;

namespace {

constexpr QSize rozmiar(1892, 780);

// How often this thread has waited for another one.
double czekan() {
  rusage zuzycie;
  getrusage(RUSAGE_THREAD, &zuzycie);
  return static_cast<double>(zuzycie.ru_nvcsw);
}

// `rusz` does what happens between two frames. Tells the slowest frame too, and the one that waited
// the most: what Qt shares out among threads isn't this one's work.
template <class Malarz, class Rusz>
void maluj(benchmark::State& stan, QSize ile, Malarz maluj, Rusz rusz) {
  ModelEdytora model(dlugiProjekt());
  model.widok.ustawSzerokosc(ile.width());
  QImage ekran(ile, QImage::Format_RGB32);
  auto malarz = maluj(model);
  double najdluzej = 0, najwiecej = 0;
  int klatka = 0;
  for (auto _ : stan) {
    rusz(model, klatka++);
    const double przed = praca(), czekanDotad = czekan();
    QPainter p(&ekran);
    malarz(p);
    p.end();
    if (klatka > 1) najdluzej = std::max(najdluzej, praca() - przed);
    if (klatka > 1) najwiecej = std::max(najwiecej, czekan() - czekanDotad);
  }
  stan.counters["najdluzej_ms"] = najdluzej * 1000;
  stan.counters["czekan"] = najwiecej;
}

auto os(const ModelEdytora& model) {
  return [malarz = std::make_shared<MalarzOsi>(model, Tryb::scripted)](QPainter& p) {
    malarz->maluj(p, rozmiar, {});
  };
}
auto minimapa(const ModelEdytora& model) {
  return [malarz = std::make_shared<MalarzMinimapy>(model, Tryb::scripted)](QPainter& p) {
    malarz->maluj(p, {1892, 36});
  };
}

void ustaw(ModelEdytora& model, double pps, double lewa) {
  model.widok.ustaw({false, pps, pps, lewa, lewa});
}

void stoi(benchmark::State& stan) {
  maluj(stan, rozmiar, os, [](ModelEdytora& m, int klatka) {
    if (klatka == 0) ustaw(m, 40, 1800);
    m.wybor.ustawPlayhead(1810 + 0.002 * (klatka % 1000));
  });
}
BENCHMARK(stoi)->Name("os/stoi")->Unit(benchmark::kMicrosecond);

// Everything in view moves by a few pixels each frame.
void przewija(benchmark::State& stan) {
  const auto pps = static_cast<double>(stan.range(0));
  maluj(stan, rozmiar, os, [pps](ModelEdytora& m, int klatka) {
    ustaw(m, pps, std::fmod(600 + 7 * klatka / pps, 3600));
  });
}
BENCHMARK(przewija)
    ->Name("os/przewija")
    ->Arg(1)
    ->Arg(5)
    ->Arg(40)
    ->Arg(400)
    ->Unit(benchmark::kMicrosecond);

void przybliza(benchmark::State& stan) {
  maluj(stan, rozmiar, os, [](ModelEdytora& m, int klatka) {
    const double pps = 0.4 * std::pow(1.1, 40 + 40 * std::sin(klatka / 30.0));
    ustaw(m, pps, std::max(0.0, 2000 - 900 / pps));
  });
}
BENCHMARK(przybliza)->Name("os/przybliza")->Unit(benchmark::kMicrosecond);

// Out of the whole edit and back, each time as if for the first time.
void wchodzi(benchmark::State& stan) {
  std::shared_ptr<MalarzOsi> malarz;
  const auto os = [&malarz](const ModelEdytora&) {
    return [&malarz](QPainter& p) { malarz->maluj(p, rozmiar, {}); };
  };
  maluj(stan, rozmiar, os, [&malarz](ModelEdytora& m, int klatka) {
    if (klatka % 60 == 0) malarz = std::make_shared<MalarzOsi>(m, Tryb::scripted);
    const double pps = 0.33 * std::pow(1.1, 30 - std::abs(klatka % 60 - 30));
    ustaw(m, pps, std::max(0.0, 2000 - 900 / pps));
  });
}
BENCHMARK(wchodzi)->Name("os/wchodzi")->Iterations(240)->Unit(benchmark::kMicrosecond);

// The playhead passes from piece to piece.
void podOsia(benchmark::State& stan) {
  maluj(stan, {1892, 36}, minimapa, [](ModelEdytora& m, int klatka) {
    m.wybor.ustawPlayhead(m.segments().startKlipu(klatka % 1400) + 0.1);
  });
}
BENCHMARK(podOsia)->Name("os/minimapa")->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace muravel
