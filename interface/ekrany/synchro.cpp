/*
 * Shows how the recordings were matched in time and starts the cut along the ticked ones.
 * opisPliku() turns a file's offset and clock rate into a sentence and a grade; the constructor
 * counts the grades for the heading, makes a row per file and offers the camera sound where it
 * could fill gaps. odswiez() keeps the main button in step with the ticks, and tnij() writes them
 * into a copy of the files for the state. Rows, texts and files share one order, so an index fits
 * them all.
 */
#include "interface/ekrany/synchro.h"

#include "interface/ekrany/wiersz.h"
#include "interface/kontrolki/napisy.h"
#include "interface/kontrolki/przyciski.h"
#include "interface/kontrolki/uklad.h"
#include "interface/kontrolki/wybor.h"
#include "interface/malarze/czasy.h"
#include "interface/stan/l10n.h"
#include "interface/stan/stan_aplikacji.h"

namespace muravel::interfejs {
namespace {

double koniecPliku(const PlikSynchroDto& plik) {  // in the reference's time
  // A file of 100 s at off 2 and rate 1.0001 ends at 102.01. Missing values count as start 0 and
  // rate 1.
  return plik.off.value_or(0) + plik.s.value_or(1) * plik.trwanie;
}

// Seconds of a recording that the edit can't have.
double pozaMontazem(const PlikSynchroDto& plik, const PlikSynchroDto& wzorzec) {
  // The part shared with the reference, from 0 to its end. A file of 600 s at −30 with a reference
  // of 500 s ends at 570, shares 500 and leaves 100 outside; without any overlap the difference is
  // negative and the clamp makes the whole file count.
  const double wspolne =
      std::min(koniecPliku(plik), wzorzec.trwanie) - std::max(plik.off.value_or(0), 0.0);
  return plik.trwanie - std::clamp(wspolne, 0.0, plik.trwanie);
}

}  // namespace

// The first fitting case wins, so the order matters: plik.off is read further down without a
// check, and an interruption is told rather than the part left out.
OpisPliku opisPliku(const PlikSynchroDto& plik, const PlikSynchroDto& wzorzec,
                    const std::optional<Zasieg>& przerwany) {
  using enum OpisPliku::Zgodnosc;
  if (!plik.off) return {T("No sync found, so it stays out of the edit."), brak};
  if (plik.wzorzec) return {plik.obraz ? T("Picture of the edit") : T("Reference for the others")};
  if (przerwany)
    return {T("It was paused: in sync only from {0} to {1}",
              {czasDlugosci(przerwany->start), czasDlugosci(przerwany->end)}),
            brak};
  // More than a minute outside is told, or more than half of a file shorter than two minutes: for
  // 40 s the limit is 20.
  if (const double poza = pozaMontazem(plik, wzorzec); poza > std::min(60.0, plik.trwanie / 2))
    return {
        T("{0} of {1} stay out of the edit: “{2}” wasn't running",
          {czasDlugosci(poza), czasDlugosci(plik.trwanie), QString::fromStdString(wzorzec.nazwa)}),
        ucieta};
  // −0.0004 rounds to −0.0, which passes off >= 0 and so reads "+0.000".
  const double off = std::round(*plik.off * 1000) / 1000;  // "−0.000" would be no place
  QString opis =
      T("Starts at {0} s of the picture", {(off >= 0 ? "+" : "−") + liczba(std::abs(off), 3)});
  if (koniecPliku(plik) < wzorzec.trwanie - 1)
    opis += T(", ends at {0}", {czasDlugosci(koniecPliku(plik))});
  // A rate of 1.000025 reads as 25 ppm; less than 1 either way isn't mentioned.
  const double odchylka = (plik.s.value_or(1) - 1) * 1e6;
  if (std::abs(odchylka) >= 1) opis += T(", clock drift {0} ppm corrected", {liczba(odchylka, 1)});
  return {opis};
}

// A gap is a placed file that starts more than luz after the reference or ends more than luz
// before it does. With a reference of 600 s an end at 599.97 passes, one at 599.9 is a gap. With
// no reference the answer is false.
bool maDziury(const std::vector<PlikSynchroDto>& pliki) {
  constexpr double luz = 0.05;
  const auto wzorzec = std::ranges::find(pliki, true, &PlikSynchroDto::wzorzec);
  return wzorzec != pliki.end() && std::ranges::any_of(pliki, [&](const PlikSynchroDto& p) {
           return &p != &*wzorzec && p.off && p.s &&
                  (*p.off > luz || koniecPliku(p) < wzorzec->trwanie - luz);
         });
}

EkranSynchro::EkranSynchro(FazaSynchro faza, StanAplikacji& stan)
    : wynik_(std::move(faza.wynik)), stan_(stan) {
  using enum OpisPliku::Zgodnosc;
  const auto& pliki = wynik_.pliki;
  // One entry per file from here on; those added are empty and mean no interruption.
  faza.przerwane.resize(pliki.size());
  std::vector<OpisPliku> opisy;
  // The texts take the first file as the reference, so it must come first in the list.
  for (std::size_t i = 0; i < pliki.size(); ++i)
    opisy.push_back(opisPliku(pliki[i], pliki.front(), faza.przerwane[i]));
  const auto ile = [&](OpisPliku::Zgodnosc z) {
    return std::ranges::count(opisy, z, &OpisPliku::zgodnosc);
  };
  // Files without sound count in the total: three in sync and one without sound read as 3 of 4,
  // not as all.
  const auto razem = std::ssize(pliki) + std::ssize(wynik_.bezDzwieku);
  const QString ileRazem = QString::number(razem), zgodnych = QString::number(ile(pelna));

  QVBoxLayout* const kolumna = kolumnaEkranu(*this, 620);
  zapytajODzwiek(*kolumna, ile(ucieta) ? T("Not everything fits into the edit")
                           : ile(pelna) == razem
                               ? T("All {0} files are in sync", {ileRazem})
                               : T("{0} of {1} files are in sync", {zgodnych, ileRazem}));

  auto* lista = new QVBoxLayout;
  lista->setSpacing(8);
  for (std::size_t i = 0; i < pliki.size(); ++i) {
    const bool polozony = pliki[i].off.has_value();
    wiersze_.push_back(
        new WierszDzwieku({.ikona = !polozony        ? Ikona::zerwane
                                    : pliki[i].obraz ? Ikona::kamera
                                                     : Ikona::korektor,
                           .tytul = QString::fromStdString(pliki[i].nazwa),
                           .opis = opisy[i].tekst,
                           .ostrzega = opisy[i].zgodnosc != pelna,
                           .wybrany = pliki[i].doCiecia,
                           .akcent = akcent(stan_.tryb()),
                           .zmiana = polozony ? std::function([this] { odswiez(); }) : nullptr}));
    lista->addWidget(wiersze_.back());
  }
  kolumna->addLayout(lista);

  if (!wynik_.bezDzwieku.empty()) {
    kolumna->addSpacing(14);
    kolumna->addWidget(new Napis({.tekst = T("No sound, so they cannot be synchronized: {0}",
                                             {tekstyQt(wynik_.bezDzwieku).join(", ")}),
                                  .styl = Typo::small(Barwy::ostrzezenie),
                                  .wiersze = 0}));
  }
  const auto przerwany = [](const auto& zgodne) { return zgodne.has_value(); };
  if (maDziury(pliki) || std::ranges::any_of(faza.przerwane, przerwany)) {
    kolumna->addSpacing(16);
    wypelnianie_ = new PoleWyboru(
        {.wartosc = true, .etykieta = T("Where the microphone is silent, use the camera sound")});
    kolumna->addWidget(wypelnianie_);
  }
  kolumna->addSpacing(24);
  glowny_ = new MurvButton({});
  kolumna->addWidget(glowny_, 0, Qt::AlignHCenter);
  kolumna->addSpacing(10);
  kolumna->addWidget(
      new MurvButton(
          {.tresc = {T("back")}, .klik = [this] { stan_.wrocNaPoczatek(); }, .rozmiar = 32}),
      0, Qt::AlignHCenter);
  kolumna->addStretch();
  setFocusProxy(glowny_);
  odswiez();
}

void EkranSynchro::odswiez() {
  const auto ile = std::ranges::count_if(wiersze_, &WierszDzwieku::zaznaczona);
  glowny_->ustaw(
      {.tresc = {ile == 0   ? T("Select at least one track")
                 : ile == 1 ? T("Cut using the selected track")
                            : T("Cut using {0} selected tracks", {QString::number(ile)})},
       .klik = ile ? std::function([this] { tnij(); }) : nullptr,
       .akcent = akcent(stan_.tryb()),
       .pelny = true,
       .rozmiar = 32});
}

void EkranSynchro::tnij() {
  // Works on a copy, so wynik_ keeps its own ticks. Without the box for the camera sound, no
  // filling is asked for.
  std::vector<PlikSynchroDto> pliki = wynik_.pliki;
  for (std::size_t i = 0; i < pliki.size(); ++i) pliki[i].doCiecia = wiersze_[i]->zaznaczona();
  stan_.tnijPoSynchro(std::move(pliki), wypelnianie_ && wypelnianie_->wartosc());
}

}  // namespace muravel::interfejs
