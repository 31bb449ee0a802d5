/*
 * Keeps at most one overlay open over a widget, following the name held in StanAplikacji. A name
 * missing from the table counts as none.
 */
#include "interface/ekrany/nakladki.h"

#include "interface/stan/stan_aplikacji.h"

namespace muravel::interfejs {

NakladkaProgramu::NakladkaProgramu(const Nakladki& nakladki, StanAplikacji& stan, QWidget& gdzie)
    : nakladki_(nakladki), stan_(stan), gdzie_(gdzie) {
  stan_.zmiany.sluchaj(zycie_, [this] { odswiez(); });
}

bool NakladkaProgramu::jest(std::string_view nazwa) const {
  return std::ranges::count(nakladki_, nazwa, &Nakladka::nazwa) > 0;
}

void NakladkaProgramu::odswiez() {
  const std::string nazwa = stan_.nakladka().value_or("");
  const auto nowa = std::ranges::find(nakladki_, nazwa, &Nakladka::nazwa);
  const std::string otwarta = nowa == nakladki_.end() ? "" : nazwa;
  // Each change of state lands here, so an unchanged name must not rebuild the open widget.
  if (otwarta == otwarta_) return;
  otwarta_ = otwarta;
  if (widok_) {
    widok_->hide();
    // deleteLater, since the widget itself may have asked to be closed.
    std::exchange(widok_, nullptr)->deleteLater();
  }
  if (otwarta.empty()) return;
  widok_ = nowa->zbuduj(
      stan_, [this] { stan_.pokaz({}); }, gdzie_);
  widok_->show();
}

}  // namespace muravel::interfejs
