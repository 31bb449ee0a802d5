// Edits on the window's thread: three hours with 1,500 cuts and 25,500 words. Each one includes
// what the timeline and the transcript work out anew after it.
#include <benchmark/benchmark.h>

#include "dlugi_projekt.h"

namespace muravel {
using namespace interfejs;

namespace {

// An edit and its undo by turns; the slowest of each is told too.
template <class Zmien>
void zmiana(benchmark::State& stan, Zmien zmien) {
  ModelEdytora model(dlugiProjekt());
  model.luz.ustawSiatke(25);
  // Declared after the model and so destroyed before it; the listener below holds the model by
  // reference.
  Zycie zycie;
  // Asks for what the views would ask for after a change. Without a reader, values worked out only
  // on demand would be missing from the time.
  model.zmiany().sluchaj(zycie, [&] {
    benchmark::DoNotOptimize(model.kolory.kolorKlipu(0));
    benchmark::DoNotOptimize(model.tekst.cieciaWTekscie().size());
    benchmark::DoNotOptimize(model.tekst.slowoPodGlowica());
  });
  double najdluzej = 0, najdluzejCofa = 0;
  int i = 0;
  for (auto _ : stan) {
    // 137 and 1400 have no common factor, so the steps 137, 274, 411 and on reach all 1400 clips
    // before one comes again. Staying below the 1,500 cuts leaves a neighbour for the edits that
    // use klip + 1.
    const int klip = (i += 137) % 1400;
    const double przed = praca();
    zmien(model, klip);
    const double po = praca();
    // Takes the edit back, so that each pass starts from the same state. The benchmark's own time
    // covers both halves; the counters tell them apart.
    model.historia.undo();
    najdluzej = std::max(najdluzej, po - przed);
    najdluzejCofa = std::max(najdluzejCofa, praca() - po);
  }
  stan.counters["najdluzej_ms"] = najdluzej * 1000;
  stan.counters["cofniecie_ms"] = najdluzejCofa * 1000;
}

// The edit is a plain function pointer, so the lambdas passed below can't capture anything.
void edycja(const char* nazwa, void (*zmien)(ModelEdytora&, int klip)) {
  benchmark::RegisterBenchmark((std::string("zmiana/") + nazwa).c_str(),
                               [=](benchmark::State& stan) { zmiana(stan, zmien); })
      ->Unit(benchmark::kMicrosecond);
}

// Runs while statics are initialised, so the benchmarks are registered before main looks for them.
const bool zarejestrowane = [] {
  edycja("podzial",
         [](ModelEdytora& m, int klip) { m.edycja.split(m.segments().startKlipu(klip) + 1); });
  edycja("usuniecie", [](ModelEdytora& m, int klip) { m.edycja.killClip(klip); });
  edycja("sklejenie", [](ModelEdytora& m, int klip) { m.edycja.removeCut(klip + 1); });
  // wstawCisze() takes no clip, so the selection made just before it has to say where; both are
  // timed.
  edycja("pauza", [](ModelEdytora& m, int klip) {
    m.wybor.selectClip(klip, Strona::koniec);
    m.edycja.wstawCisze();
  });
  edycja("krawedz", [](ModelEdytora& m, int klip) {
    m.wybor.selectClip(klip, Strona::koniec);
    m.granice.stepBoundary(Strona::koniec, Wybor::Kierunek::wstecz);
  });
  // 25,500 words over 1,500 cuts are 17 to a cut. The last index is included, so klip = 2 means
  // the five words 34 to 38.
  edycja("slowa",
         [](ModelEdytora& m, int klip) { m.edycjaTekstem.odwrocSlowa(klip * 17, klip * 17 + 4); });
  edycja("powrot_slow", [](ModelEdytora& m, int klip) {
    m.edycjaTekstem.odwrocSlowa(klip * 17 + 10, klip * 17 + 13);
  });
  edycja("wszystkie_slowa",
         [](ModelEdytora& m, int) { m.edycjaTekstem.odwrocSlowa(0, m.nagranie.ileSlow() - 1); });
  return true;
}();

void otwarcie_modelu(benchmark::State& stan) {
  for (auto _ : stan) ModelEdytora model(dlugiProjekt());
}
BENCHMARK(otwarcie_modelu)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace muravel
