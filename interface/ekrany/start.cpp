/*
 * Puts the projects on the right and, on the left, either the drop area or the form for the name.
 * odswiez() picks the left side from the state, at first and after each change.
 */
#include "interface/ekrany/start.h"

#include "interface/ekrany/nazwa.h"
#include "interface/ekrany/projekty.h"
#include "interface/ekrany/wrzucanie.h"
#include "interface/kontrolki/przenikanie.h"
#include "interface/kontrolki/uklad.h"
#include "interface/stan/stan_aplikacji.h"

namespace muravel::interfejs {

using namespace std::chrono_literals;

EkranStartowy::EkranStartowy(StanAplikacji& stan) : stan_(stan), lewa_(new Przenikanie(200ms)) {
  auto* rzad = uklad<QHBoxLayout>(this, 12);
  rzad->addWidget(lewa_, 1);
  odswiez();  // before the projects: Tab goes from left to right
  auto* projekty = new OstatnieProjekty(stan_);
  projekty->setFixedWidth(340);
  rzad->addWidget(projekty);
  stan_.zmiany.sluchaj(zycie_, [this] { odswiez(); });
}

void EkranStartowy::odswiez() {
  const bool nazwa = stan_.krokNazwy() && !stan_.pliki().empty();
  // The first call finds no view and must go on. Later an unchanged answer keeps the widget that
  // is there, with what the user has entered in it.
  if (lewa_->widok() && nazwa == nazwa_) return;
  nazwa_ = nazwa;
  if (nazwa)
    lewa_->pokaz(new TaflaNazwy(stan_));
  else
    lewa_->pokaz(new PoleWrzucania(stan_));
}

}  // namespace muravel::interfejs
