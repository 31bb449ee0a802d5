/*
 * Shows the stage of the shared Aktualizator as one button. Each change that it reports leads to
 * odswiez, which hides the chip while no release is known and otherwise has wyglad choose label,
 * tooltip and whether a click does anything.
 */
#include "interface/ekrany/chip_aktualizacji.h"

#include <cmath>

#include "interface/kontrolki/uklad.h"
#include "interface/stan/l10n.h"
#include "interface/stan/uslugi/aktualizator.h"

namespace muravel::interfejs {
namespace {

// The defaults suit a release that waits to be installed: it can be clicked and warns of nothing.
struct Wyglad {
  QString etykieta, dymek;
  bool mozna = true, ostrzega = false;
};

// Needs a known release: `gotowa` reads it before the stage is looked at. odswiez returns early
// without one.
Wyglad wyglad(const Aktualizator& a) {
  const QString gotowa =
      T("Muravel {0} ({1}) is ready, Muravel restarts after installing and saves your edit first",
        {a.wydanie()->wersja, QString::number(a.wydanie()->build)});
  switch (a.etap()) {
    case EtapAktualizacji::pobieram: {
      // A progress of 0.426 shows as 43%.
      const QStringList procent{QString::number(std::lround(100 * a.postep()))};
      return {T("Downloading {0}%", procent), T("Downloading update {0}%", procent), false};
    }
    case EtapAktualizacji::weryfikuje:
      return {T("Checking"), T("Checking the update"), false};
    case EtapAktualizacji::instaluje:
      return {T("Installing"), gotowa, false};
    case EtapAktualizacji::blad:
      // A failed check takes nothing from the release already found, so it is offered as usual.
      if (a.blad() == "check") break;
      if (a.blad() == "busy")
        return {T("Later"), T("Muravel is still working, install the update when it finishes"),
                true, true};
      return {T("Retry"),
              a.blad() == "save"
                  ? T("Your edit could not be saved, so the update was not installed")
                  : T("Update failed, try again"),
              true, true};
    default:
      break;
  }
  return {T("New version"), gotowa};
}

}  // namespace

ChipAktualizacji::ChipAktualizacji() : przycisk_(new MurvButton({.wysokosc = 28})) {
  auto* const rzad = uklad<QHBoxLayout>(this);
  // The gap on the right belongs to the chip, so it goes away when the chip is hidden.
  rzad->setContentsMargins(0, 0, 8, 0);
  rzad->addWidget(przycisk_);
  Aktualizator::wspolny().zmiany.sluchaj(zycie_, [this] { odswiez(); });
  odswiez();
}

void ChipAktualizacji::odswiez() {
  Aktualizator& a = Aktualizator::wspolny();
  setVisible(a.wydanie().has_value());
  if (!a.wydanie()) return;
  const Wyglad w = wyglad(a);
  const QColor kolor = w.ostrzega ? Barwy::ostrzezenie : Barwy::tekst;
  przycisk_->zmien([&](auto& o) {
    o.tresc = {Czesc(w.ostrzega ? Ikona::ostrzezenie : Ikona::pobierz).wielkosci(15).barwy(kolor),
               Odstep{7}, Czesc(w.etykieta).stylu(Typo::num(13, kolor, 600))};
    // No click while it downloads, checks or installs, so a second installation can't be started
    // from here. After an error the same click tries again.
    o.klik = w.mozna ? std::function([&a] { uruchom(a.zainstaluj()); }) : nullptr;
    o.dymek = w.dymek;
  });
}

}  // namespace muravel::interfejs
