// The core as tests of the interface want it: the real one, except for the functions that a test
// answers itself.
//
//   const Podstawa<funkcje::koszt_skoku> koszt([&](std::filesystem::path) { return 0.5; });
//
// The answer is given on a worker's thread, as the core's own would be; it may wait and throw.
#pragma once
#include <chrono>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>

#include "interface/bridge/rdzen.h"
#include "muravel-ffi/src/bridge/pula.h"
#include "muravel-ffi/src/bridge/wywolanie.h"

namespace muravel {

// The core with whatever stands in for its functions at the moment.
interfejs::BibliotekaRdzenia rdzenProbny();

// Starts it for this process, once. Needs the application object.
void uruchomRdzenProbny();

void podstawWejscie(std::int32_t numer, const Wejscie* wejscie);  // null: the core's own again

// Answers a function of the core until it ends.
template <class F>
class Podstawa {
  template <class Sygnatura>
  struct Cialo;
  template <class W, class... A>
  struct Cialo<W (*)(A...)> {
    using Odpowiedz = std::shared_ptr<const std::function<W(A...)>>;
    static inline Odpowiedz odpowiedz;
    static inline std::mutex blokada;  // of the answer, which another one may follow while it works
    static void ustaw(Odpowiedz nowa) {
      const std::lock_guard straz(blokada);
      odpowiedz = std::move(nowa);
    }
    static Odpowiedz wez() {
      const std::lock_guard straz(blokada);
      return odpowiedz;
    }
    static W wolaj(A... argumenty) { return (*wez())(std::move(argumenty)...); }
  };
  using C = Cialo<typename F::Cialo>;

 public:
  template <class Odpowiedz>
  explicit Podstawa(Odpowiedz odpowiedz) {
    static constexpr Wejscie probne = wejscie<F, C::wolaj>;
    C::ustaw(std::make_shared<typename C::Odpowiedz::element_type>(std::move(odpowiedz)));
    podstawWejscie(F::numer, &probne);
  }
  Podstawa(const Podstawa&) = delete;
  Podstawa& operator=(const Podstawa&) = delete;
  // What still runs keeps its answer, which may look at the test's own objects.
  ~Podstawa() {
    podstawWejscie(F::numer, nullptr);
    const auto najdluzej = std::chrono::steady_clock::now() + std::chrono::seconds(5);
    while (trwa_praca() && std::chrono::steady_clock::now() < najdluzej)
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
};

}  // namespace muravel
