#include "interface/stan/zamykanie.h"

#include <fmt/format.h>

#include "interface/podstawy/srodowisko.h"

namespace muravel::interfejs {

struct PrzedZamknieciem::Wpis : Wiez {
  Wpis(Zycie& czyj, Hak h) : Wiez(czyj), hak(std::move(h)) {}
  void urwij() override {}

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
  std::erase_if(wpisy_, [](const auto& wpis) { return !wpis->zywa(); });
  wpisy_.push_back(std::make_shared<Wpis>(czyj, std::move(hak)));
}

QCoro::Task<> PrzedZamknieciem::wykonaj(std::chrono::milliseconds najdluzej) {
  for (const std::shared_ptr<Wpis>& wpis : std::vector(wpisy_)) {
    if (!wpis->zywa()) continue;
    const Odbior<bool> koniec(Zycie::procesu());
    uruchom(wykonaj(wpis, koniec));
    QTimer::singleShot(najdluzej, [koniec] { koniec.daj(false); });
    if (!co_await koniec) powiedz("it takes too long");
  }
}

QCoro::Task<> PrzedZamknieciem::wykonaj(std::shared_ptr<Wpis> wpis, Odbior<bool> koniec) {
  ++trwa_;
  try {
    co_await wpis->hak();
  } catch (const std::exception& blad) {
    powiedz(blad.what());
  } catch (const WolajacyZniknal&) {
  }
  --trwa_;
  koniec.daj(true);
}

}  // namespace muravel::interfejs
