/*
 * Builds a centred column from the opened project: its name, its sound length and number of cuts,
 * a note that it is saved, and a button that leads back to the start. The texts are made once in
 * the constructor, so nothing here follows later changes of the project.
 */
#include "interface/ekrany/projekt.h"

#include "interface/ekrany/uklad.h"
#include "interface/kontrolki/napisy.h"
#include "interface/kontrolki/przyciski.h"
#include "interface/malarze/czasy.h"
#include "interface/stan/l10n.h"
#include "interface/stan/stan_aplikacji.h"

namespace muravel::interfejs {

EkranProjektu::EkranProjektu(const ProjektOtwarty& projekt, StanAplikacji& stan) {
  const auto napis = [](const QString& tekst, const StylTekstu& styl) {
    return new Napis({.tekst = tekst, .styl = styl, .wyrownanie = Qt::AlignCenter, .wiersze = 0});
  };
  QVBoxLayout* const kolumna = kolumnaEkranu(*this, 560);
  kolumna->addStretch();
  kolumna->addWidget(napis(QString::fromStdString(projekt.info.nazwa), Typo::naglowek()));
  kolumna->addSpacing(12);
  kolumna->addWidget(napis(
      T("sound: {0}, cuts: {1}",
        {czasDlugosci(projekt.analiza.duration), QString::number(projekt.analiza.cuts.size())}),
      Typo::murv(15)));
  kolumna->addSpacing(6);
  kolumna->addWidget(napis(T("The project is saved. The editor to change its cuts isn't part of "
                             "this version yet."),
                           Typo::body(Barwy::tekstCichy)));
  kolumna->addSpacing(28);
  // The click runs after the constructor has returned, so it may hold stan but not projekt, which
  // is only read here.
  auto* wstecz = new MurvButton(
      {.tresc = {T("back")}, .klik = [&stan] { stan.wrocNaPoczatek(); }, .rozmiar = 32});
  kolumna->addWidget(wstecz, 0, Qt::AlignHCenter);
  kolumna->addStretch();
  setFocusProxy(wstecz);
}

}  // namespace muravel::interfejs
