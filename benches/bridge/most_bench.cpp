// What crossing the boundary costs, next to the copies that can't be avoided and to a binary JSON
// of the same content.
#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <nlohmann/json.hpp>

#include "foldery.h"
#include "interface/bridge/rdzen.h"
#include "interface/bridge/wywolania.h"
#include "muravel-ffi/src/bridge/wiadomosc.h"

namespace muravel {
namespace {

// The real library, loaded as the interface does it.
void zacznij() {
  static int argc = 1;
  static char nazwa[] = "benche", *argv[] = {nazwa, nullptr};
  static QCoreApplication aplikacja(argc, argv);
  static const auto start = Rdzen::init(otworzBiblioteke(folder_programu / "libmuravel_ffi.so"));
}

void male_wywolanie(benchmark::State& stan) {
  zacznij();
  for (auto _ : stan) benchmark::DoNotOptimize(rdzen::wersjaRdzenia());
}
BENCHMARK(male_wywolanie);

void wywolanie_na_watku(benchmark::State& stan) {
  zacznij();
  for (auto _ : stan) {
    auto odpowiedz = rdzen::initApp(qApp);
    while (!odpowiedz.await_ready()) QCoreApplication::processEvents();
  }
}
BENCHMARK(wywolanie_na_watku)->UseRealTime();

// Encoded in the core, read by the interface.
template <class T>
void przenies(benchmark::State& stan, const T& wartosc) {
  for (auto _ : stan) {
    const Wiadomosc w = wiadomosc(RodzajWiadomosci::wynik, wartosc);
    Czytelnik czytelnik({w.bajty() + 1, w.rozmiar() - 1});
    benchmark::DoNotOptimize(czytelnik.czytaj<T>());
  }
  stan.SetBytesProcessed(stan.iterations() * rozmiar(wartosc));
}

const KlatkaDto klatka{
    .szerokosc = 960, .wysokosc = 540, .dane = std::vector<std::uint8_t>(960 * 540 * 4, 7)};

void klatka_przez_most(benchmark::State& stan) { przenies(stan, klatka); }
BENCHMARK(klatka_przez_most);

void klatka_dwie_kopie(benchmark::State& stan) {
  for (auto _ : stan) {
    const std::vector<std::uint8_t> pierwsza(klatka.dane.begin(), klatka.dane.end());
    const std::vector<std::uint8_t> druga(pierwsza);
    benchmark::DoNotOptimize(druga.data());
  }
  stan.SetBytesProcessed(stan.iterations() * klatka.dane.size());
}
BENCHMARK(klatka_dwie_kopie);

// Three hours of talk.
const Analiza analiza = [] {
  constexpr std::size_t sekundy = 3 * 3600;
  const std::vector<std::int8_t> szczyty(sekundy * 200, 40);
  std::vector<Slowo> slowa;
  for (std::size_t i = 0; i < sekundy * 5 / 2; ++i)
    slowa.push_back({.w = "nagranie", .start = i * 0.4, .end = i * 0.4 + 0.3, .conf = 0.9});
  return Analiza{.lo = szczyty,
                 .hi = szczyty,
                 .prob = std::vector<float>(sekundy * 100, 0.25f),
                 .words = std::move(slowa)};
}();

void analiza_przez_most(benchmark::State& stan) { przenies(stan, analiza); }
BENCHMARK(analiza_przez_most)->Unit(benchmark::kMillisecond);

void analiza_cbor(benchmark::State& stan) {
  using nlohmann::json;
  for (auto _ : stan) {
    json slowa = json::array();
    for (const Slowo& s : analiza.words) slowa.push_back({s.w, s.start, s.end, s.conf, s.min_conf});
    const auto bajty =
        json::to_cbor({{"lo", std::vector(analiza.lo.begin(), analiza.lo.end())},
                       {"hi", std::vector(analiza.hi.begin(), analiza.hi.end())},
                       {"prob", std::vector(analiza.prob.begin(), analiza.prob.end())},
                       {"words", std::move(slowa)}});
    const json wynik = json::from_cbor(bajty);
    benchmark::DoNotOptimize(wynik["lo"].get<std::vector<std::int8_t>>());
    benchmark::DoNotOptimize(wynik["hi"].get<std::vector<std::int8_t>>());
    benchmark::DoNotOptimize(wynik["prob"].get<std::vector<float>>());
  }
}
BENCHMARK(analiza_cbor)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace muravel
