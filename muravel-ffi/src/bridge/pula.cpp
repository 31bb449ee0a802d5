#include "muravel-ffi/src/bridge/pula.h"

#include <algorithm>
#include <atomic>
#include <system_error>
#include <thread>

#include "platforma/procesory.h"

namespace muravel {
namespace {

// Some jobs keep their thread for minutes: an analysis and the next one that waits for it, an
// export, a package being built and one being sent, listening files, a camera plan. On a computer
// with few processors they would fill the pool, and the save of a window that closes would come too
// late.
constexpr unsigned najmniej_watkow = 12;

std::atomic<unsigned> niedokonczone = 0;  // jobs

}  // namespace

PulaWatkow::PulaWatkow(unsigned watkow) {
  for (unsigned i = 0; i < watkow; ++i) {
    try {
      std::thread(&PulaWatkow::pracuj, this).detach();
    } catch (const std::system_error&) {
      if (i == 0) throw;
      return;  // the system gives no more: the others already work here
    }
  }
}

void PulaWatkow::dodaj(std::function<void()> praca, std::string kolejka) {
  Zadanie zadanie{std::move(praca), std::move(kolejka)};
  const std::lock_guard straz(blokada_);
  ++niedokonczone;
  if (!zadanie.kolejka.empty()) {
    const auto [nastepne, nowa] = nastepne_.try_emplace(zadanie.kolejka);
    if (!nowa) return nastepne->second.push_back(std::move(zadanie));
  }
  gotowe_.push_back(std::move(zadanie));
  niepusta_.notify_one();
}

void PulaWatkow::zwolnij_kolejke(const std::string& kolejka) {
  const std::lock_guard straz(blokada_);
  const auto nastepne = nastepne_.find(kolejka);
  if (nastepne->second.empty()) {
    nastepne_.erase(nastepne);
    return;
  }
  gotowe_.push_back(std::move(nastepne->second.front()));
  nastepne->second.pop_front();
  niepusta_.notify_one();
}

void PulaWatkow::pracuj() {
  for (;;) {
    std::unique_lock straz(blokada_);
    niepusta_.wait(straz, [&] { return !gotowe_.empty(); });
    const Zadanie zadanie = std::move(gotowe_.front());
    gotowe_.pop_front();
    straz.unlock();
    zadanie.praca();
    --niedokonczone;
    if (!zadanie.kolejka.empty()) zwolnij_kolejke(zadanie.kolejka);
  }
}

PulaWatkow& pula_mostu() {
  static PulaWatkow& pula = *new PulaWatkow(std::max(dostepne_procesory(), najmniej_watkow));
  return pula;
}

bool trwa_praca() { return niedokonczone > 0; }

}  // namespace muravel
