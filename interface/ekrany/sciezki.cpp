/*
 * Offers the audio tracks of one recording as rows with a tick and a short preview, and starts the
 * cut along the ticked ones. The constructor builds the widgets, with the preview and main buttons
 * still blank; odswiez() then fills them from the ticks and the state of podglad_, and runs again
 * when one of these changes. Rows and sciezki_ share their order, so an index fits both. Leaving
 * by the main or the back button stops the preview first.
 */
#include "interface/ekrany/sciezki.h"

#include "interface/ekrany/wiersz.h"
#include "interface/kontrolki/napisy.h"
#include "interface/kontrolki/przyciski.h"
#include "interface/kontrolki/uklad.h"
#include "interface/stan/l10n.h"
#include "interface/stan/stan_aplikacji.h"

namespace muravel::interfejs {
namespace {

// Polish has two plurals; the second one's key ends with a blank.
QString sciezkiAudio(std::size_t ile) {
  // The key without a blank is for numbers ending in 2 to 4, except 12 to 14: 3 and 22 take it, 5,
  // 12 and 112 don't.
  const auto cyfra = ile % 10, dwie = ile % 100;
  const bool kilka = cyfra >= 2 && cyfra <= 4 && (dwie < 12 || dwie > 14);
  return kilka ? T("audio tracks") : T("audio tracks ");
}

}  // namespace

EkranSciezek::EkranSciezek(const Sonda& sonda, StanAplikacji& stan)
    : sciezki_(sonda.sciezkiAudio), stan_(stan) {
  QVBoxLayout* const kolumna = kolumnaEkranu(*this, 620);
  zapytajODzwiek(*kolumna, T("This file has {0} {1}", {QString::number(sciezki_.size()),
                                                       sciezkiAudio(sciezki_.size()).trimmed()}));

  auto* lista = new QVBoxLayout;
  lista->setSpacing(8);
  for (const SciezkaAudio& sciezka : sciezki_) {
    Wiersz& w = wiersze_.emplace_back(
        new WierszDzwieku({.tytul = T("Track {0}", {QString::number(sciezka.numer)}),
                           .opis = opisSciezki(sciezka),
                           .wybrany = true,
                           .akcent = akcent(stan_.tryb()),
                           .zmiana = [this] { odswiez(); }}),
        new MurvButton({}));
    w.wiersz->dodaj(w.podglad);
    lista->addWidget(w.wiersz);
  }
  kolumna->addLayout(lista);

  blad_ = new Napis({.styl = Typo::small(Barwy::alarm), .wiersze = 0});
  kolumna->addSpacing(12);
  kolumna->addWidget(blad_);
  kolumna->addSpacing(12);
  glowny_ = new MurvButton({});
  kolumna->addWidget(glowny_, 0, Qt::AlignHCenter);
  kolumna->addSpacing(10);
  kolumna->addWidget(new MurvButton({.tresc = {T("back")},
                                     .klik =
                                         [this] {
                                           podglad_.stop();
                                           stan_.wrocNaPoczatek();
                                         },
                                     .rozmiar = 32}),
                     0, Qt::AlignHCenter);
  kolumna->addStretch();
  podglad_.zmiany.sluchaj(zycie_, [this] { odswiez(); });
  setFocusProxy(glowny_);
  // Last, since it writes to blad_ and glowny_ as well as to the rows.
  odswiez();
}

void EkranSciezek::odswiez() {
  const std::string plik = stan_.pliki().empty() ? "" : stan_.pliki().front();
  for (std::size_t i = 0; i < wiersze_.size(); ++i) {
    const auto numer = sciezki_[i].numer;
    const auto id = sciezki_[i].indeks;
    const bool przygotowywana = podglad_.przygotowywana() == id, gra = podglad_.gra() == id;
    MurvButton::Opis opis{.szerokosc = 72,
                          .wysokosc = 30,
                          .nazwa = wiersze_[i].wiersz->accessibleName() + ": " + T("preview")};
    // While a track is being prepared its button shows an hourglass and takes no click; without a
    // file it takes none either.
    if (przygotowywana)
      opis.tresc = {Czesc(Ikona::klepsydra).wielkosci(15)};
    else
      opis.tresc = {Czesc(gra ? Ikona::stop : Ikona::odtwarzaj).wielkosci(15), Odstep{5},
                    gra ? T("stop") : T("5 s")};
    if (!przygotowywana && !plik.empty())
      opis.klik = [this, numer, plik, id] { podglad_.przelacz(numer, plik, id); };
    wiersze_[i].podglad->ustaw(std::move(opis));
  }
  blad_->ustawTekst(podglad_.blad());

  // Collects the tracks' own indeks, not their places in the list: with indeks 1, 2, 3 and the
  // middle one unticked, wybrane is {1, 3}.
  std::vector<std::int32_t> wybrane;
  for (std::size_t i = 0; i < wiersze_.size(); ++i)
    if (wiersze_[i].wiersz->zaznaczona()) wybrane.push_back(sciezki_[i].indeks);
  const auto ile = wybrane.size();
  // The click keeps its own copy of wybrane, so it cuts along just the tracks its label counted.
  // With none ticked there is no click and the label asks for one.
  glowny_->ustaw(
      {.tresc = {ile == 0   ? T("select at least one track")
                 : ile == 1 ? T("cut using the selected track")
                            : T("cut using {0} selected tracks", {QString::number(ile)})},
       .klik = ile ? std::function([this, wybrane] {
         podglad_.stop();
         stan_.tnijPoSciezkach(wybrane);
       })
                   : nullptr,
       .akcent = akcent(stan_.tryb()),
       .pelny = true,
       .rozmiar = 32});
}

}  // namespace muravel::interfejs
