/*
 * Runs the registered hooks one after another and tells whether all of them succeeded. Each hook
 * runs in a coroutine of its own that reports its result to a receiver; with a time limit, a timer
 * reports to the same receiver, so the loop can move on while a slow hook continues.
 */
#include "interface/stan/zamykanie.h"

#include <fmt/format.h>

#include "interface/podstawy/srodowisko.h"

namespace muravel::interfejs {

struct PrzedZamknieciem::Wpis : Wiez {
  Wpis(Zycie& czyj, Hak h) : Wiez(czyj), hak(std::move(h)) {}

  Hak hak;
};

namespace {

void powiedz(const char* co) {
  if (srodowisko::debug.wlaczona()) fmt::print("[zamykanie] hak: {}\n", co);
}

}  // namespace

PrzedZamknieciem& PrzedZamknieciem::wspolne() {
  static PrzedZamknieciem& wspolne = *new PrzedZamknieciem;
  return wspolne;
}

void PrzedZamknieciem::dodaj(Zycie& czyj, Hak hak) {
  // Entries whose owner has ended are dropped on each addition, so the list doesn't grow with
  // them.
  std::erase_if(wpisy_, [](const auto& wpis) { return !wpis->zywa(); });
  wpisy_.push_back(std::make_shared<Wpis>(czyj, std::move(hak)));
}

QCoro::Task<bool> PrzedZamknieciem::wykonaj(std::optional<std::chrono::milliseconds> najdluzej) {
  bool wszystko = true;
  // Loops over a copy, because a hook may add entries while it is awaited, and that would
  // invalidate the iterators.
  for (const std::shared_ptr<Wpis>& wpis : std::vector(wpisy_)) {
    if (!wpis->zywa()) continue;
    const Odbior<Wynik> koniec(Zycie::procesu());
    uruchom(wykonaj(wpis, koniec));
    if (najdluzej) QTimer::singleShot(*najdluzej, [koniec] { koniec.daj(Wynik::trwa); });
    const Wynik wynik = co_await koniec;
    if (wynik == Wynik::trwa) powiedz("it takes too long");
    wszystko &= wynik == Wynik::zrobione;
  }
  co_return wszystko;
}

QCoro::Task<> PrzedZamknieciem::wykonaj(std::shared_ptr<Wpis> wpis, Odbior<Wynik> koniec) {
  // Counts until the hook itself ends, so trwa() includes hooks that the loop no longer waits for.
  ++trwa_;
  Wynik wynik = Wynik::nieudane;
  try {
    co_await wpis->hak();
    wynik = Wynik::zrobione;
  } catch (const std::exception& blad) {
    powiedz(blad.what());
  } catch (const WolajacyZniknal&) {
    wynik = Wynik::zrobione;  // who went has saved by himself
  }
  --trwa_;
  koniec.daj(wynik);
}

}  // namespace muravel::interfejs
