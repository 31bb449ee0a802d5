// What crossing the boundary costs, next to the copies that can't be avoided and to a binary JSON
// of the same content.
#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <nlohmann/json.hpp>

#include "foldery.h"
#include "interface/bridge/rdzen.h"
#include "interface/bridge/wywolania.h"
#include "katalog_probny.h"
#include "muravel-ffi/src/api/przeklad.h"
#include "muravel-ffi/src/bridge/wiadomosc.h"
#include "project/biblioteka.h"
#include "project/miejsca.h"
#include "project/trzy_godziny.h"

namespace muravel {
using namespace interfejs;

namespace {

// The id of a project of three hours, in a folder that this process takes for the user's.
const std::string& projekt() {
  // Both are static, so the project is written on the first call and later calls only hand back
  // its id.
  static const KatalogProbny katalog;
  static const std::string id = [] {
    // The final 1 replaces a value that the environment already holds, so the benchmark works in
    // its own folder.
    setenv("MURAVEL_PROJEKTY", katalog.sciezka().c_str(), 1);
    const std::string id = nowy_projekt(katalog.sciezka(), {.nazwa = "a"}, trzy_godziny(), {}).id;
    return id;
  }();
  return id;
}

// The real library, loaded as the interface does it.
void zacznij() {
  // QCoreApplication keeps references to argc and argv, so they have to live as long as the
  // application does.
  static int argc = 1;
  static char nazwa[] = "benche", *argv[] = {nazwa, nullptr};
  static QCoreApplication aplikacja(argc, argv);
  // Being static, this runs once however many benchmarks call zacznij(), and after the application
  // object has been made.
  static const auto start = Rdzen::init(otworzBiblioteke(folder_programu / "libmuravel_ffi.so"));
}

// Nothing here turns the event loop, unlike in the benchmarks below.
void male_wywolanie(benchmark::State& stan) {
  zacznij();
  for (auto _ : stan) benchmark::DoNotOptimize(rdzen::wersjaRdzenia());
}
BENCHMARK(male_wywolanie);

void wywolanie_na_watku(benchmark::State& stan) {
  zacznij();
  // processEvents() without a wait flag returns at once when nothing is pending, so this thread
  // spins until the answer is there and the time holds no sleep and wake-up of its own.
  for (auto _ : stan) {
    auto odpowiedz = rdzen::initApp(Zycie::procesu());
    while (!odpowiedz.await_ready()) QCoreApplication::processEvents();
  }
}
BENCHMARK(wywolanie_na_watku)->UseRealTime();

// From the call to the records in the interface's hands, next to the engine reading the file.
void otworz_projekt(benchmark::State& stan) {
  // The first call of projekt() writes the project, so it has to stand outside the timed loop.
  const IdProjektu id{projekt()};
  zacznij();
  // Here the waiting thread sleeps until an event comes, so that it adds little to the processor
  // time, which is counted over the whole process.
  for (auto _ : stan) {
    auto odpowiedz = rdzen::otworzProjekt(Zycie::procesu(), id);
    while (!odpowiedz.await_ready()) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    benchmark::DoNotOptimize(odpowiedz.await_resume());
  }
}
// MeasureProcessCPUTime counts the work of every thread and not just of the one that waits.
BENCHMARK(otworz_projekt)->MeasureProcessCPUTime()->UseRealTime()->Unit(benchmark::kMillisecond);

void otworz_projekt_sam_odczyt(benchmark::State& stan) {
  const std::string id = projekt();
  for (auto _ : stan) benchmark::DoNotOptimize(wczytaj_analize(katalog_projektow(), id));
}
BENCHMARK(otworz_projekt_sam_odczyt)->UseRealTime()->Unit(benchmark::kMillisecond);

// Encoded in the core, read by the interface.
template <class T>
void przenies(benchmark::State& stan, const T& wartosc) {
  for (auto _ : stan) {
    const Wiadomosc w = wiadomosc(RodzajWiadomosci::wynik, wartosc);
    // The record begins after the first byte of the message, so the start moves on by one and the
    // length shrinks by one.
    Czytelnik czytelnik({w.bajty() + 1, w.rozmiar() - 1});
    benchmark::DoNotOptimize(czytelnik.czytaj<T>());
  }
  stan.SetBytesProcessed(stan.iterations() * rozmiar(wartosc));
}

// 960 * 540 pixels of 4 bytes are 2,073,600 bytes in one frame.
const KlatkaDto klatka{
    .szerokosc = 960, .wysokosc = 540, .dane = std::vector<std::uint8_t>(960 * 540 * 4, 7)};

void klatka_przez_most(benchmark::State& stan) { przenies(stan, klatka); }
BENCHMARK(klatka_przez_most);

void klatka_dwie_kopie(benchmark::State& stan) {
  for (auto _ : stan) {
    // Both vectors are made anew in each pass, so allocation is timed along with the copying.
    const std::vector<std::uint8_t> pierwsza(klatka.dane.begin(), klatka.dane.end());
    const std::vector<std::uint8_t> druga(pierwsza);
    benchmark::DoNotOptimize(druga.data());
  }
  stan.SetBytesProcessed(stan.iterations() * klatka.dane.size());
}
BENCHMARK(klatka_dwie_kopie);

const Analiza& analiza() {
  // Converted once; przenies and analiza_cbor get it before their loops start, so the conversion
  // isn't timed.
  static const Analiza analiza =
      api::analiza_dto(std::make_shared<const AnalysisResult>(trzy_godziny()));
  return analiza;
}

void analiza_przez_most(benchmark::State& stan) { przenies(stan, analiza()); }
BENCHMARK(analiza_przez_most)->Unit(benchmark::kMillisecond);

void analiza_cbor(benchmark::State& stan) {
  using nlohmann::json;
  // The qualified name is needed: once the variable is declared, a bare analiza would mean the
  // variable itself and not the function.
  const Analiza& analiza = muravel::analiza();
  for (auto _ : stan) {
    json slowa = json::array();
    // Each word becomes an array of five values, so no field names are repeated from word to word.
    for (const Slowo& s : analiza.words) slowa.push_back({s.w, s.start, s.end, s.conf, s.min_conf});
    const auto bajty =
        json::to_cbor({{"lo", std::vector(analiza.lo.begin(), analiza.lo.end())},
                       {"hi", std::vector(analiza.hi.begin(), analiza.hi.end())},
                       {"prob", std::vector(analiza.prob.begin(), analiza.prob.end())},
                       {"words", std::move(slowa)}});
    // Parsing covers the words too, but they stay json values: only the three number arrays are
    // turned into typed vectors below.
    const json wynik = json::from_cbor(bajty);
    benchmark::DoNotOptimize(wynik["lo"].get<std::vector<std::int8_t>>());
    benchmark::DoNotOptimize(wynik["hi"].get<std::vector<std::int8_t>>());
    benchmark::DoNotOptimize(wynik["prob"].get<std::vector<float>>());
  }
}
BENCHMARK(analiza_cbor)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace muravel
