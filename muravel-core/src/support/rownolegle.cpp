/*
 * Spreads numbered steps over the calling thread and its helpers, which all draw the next number
 * from one counter until it reaches `ile`. The first exception is kept and thrown on to the
 * caller. Work in pieces goes the same way, one piece a step.
 */
#include "support/rownolegle.h"

#include <algorithm>
#include <atomic>
#include <exception>
#include <mutex>
#include <thread>
#include <vector>

namespace muravel {

PostepPracy czesc_postepu(PostepPracy calosc, double od, double ku) {
  if (!calosc) return {};
  return [=](double ulamek) { calosc(od + (ku - od) * ulamek); };
}

void rownolegle(std::size_t ile, const std::function<void(std::size_t)>& krok,
                const PostepPracy& postep, std::size_t naraz) {
  std::atomic<std::size_t> nastepny = 0;
  std::exception_ptr blad;
  std::once_flag pierwszy_blad;

  const auto pracuj = [&](const PostepPracy& postep = {}) {
    try {
      for (std::size_t i; (i = nastepny++) < ile;) {
        krok(i);
        if (const std::size_t zaczete = nastepny; postep && zaczete < ile)
          postep(double(zaczete) / double(ile));
      }
    } catch (...) {
      std::call_once(pierwszy_blad, [&] { blad = std::current_exception(); });
      // With the counter at the end, the other threads stop after the step they are in.
      nastepny = ile;
    }
  };
  {
    // Leaving this block joins the helpers, so `blad` is read when nobody can write it any more.
    std::vector<std::jthread> pomocnicy;
    for (std::size_t i = 1; i < std::min({ile, naraz, std::size_t(dostepne_procesory())}); ++i)
      pomocnicy.emplace_back([&] { pracuj(); });
    pracuj(postep);
  }
  if (blad) std::rethrow_exception(blad);
}

void kawalkami(std::size_t ile, std::size_t kawalek,
               const std::function<void(std::size_t, std::size_t)>& krok,
               const PostepPracy& postep) {
  // Rounded up: 10 in pieces of 4 makes three steps, of 4, 4 and 2.
  rownolegle((ile + kawalek - 1) / kawalek,
             [&](std::size_t i) { krok(i * kawalek, std::min(kawalek, ile - i * kawalek)); },
             postep);
}

}  // namespace muravel
