/*
 * Paints and sizes pill buttons from a description. Przycisk<O> does the common work: ustaw takes
 * a new description, and paintEvent asks it for a WygladPrzycisku that depends on the button's
 * present state. OpisMurvButton and OpisActionButton compute that look and the sizes from their
 * own fields with the helpers here, so measuring and painting share one style and one inset. The
 * fill alone goes through barwa_, which moves to its new colour over time; the rest of the look
 * changes with the next repaint.
 */
#include "interface/kontrolki/przyciski.h"

#include <QPainter>
#include <cmath>

#include "interface/malarze/szklo.h"
#include "interface/stan/l10n.h"

namespace muravel::interfejs {
namespace {

using namespace std::chrono_literals;

constexpr auto czasBarwy = 90ms;

QColor szkloPrzycisku(const Kontrolka& k) {
  if (!k.isEnabled()) return Barwy::szkloMocne;
  // Pressed goes before hovered, as a pressed button usually has the cursor over it too.
  return k.wcisnieta()     ? Barwy::szkloWcisniete
         : k.podKursorem() ? Barwy::szkloNad
                           : Barwy::szkloMocne;
}

QString nazwaDlaCzytnika(const QString& nazwa, const Tresc& tresc, const QString& dymek) {
  if (!nazwa.isEmpty()) return nazwa;
  const QString tekst = tekstTresci(tresc);
  return tekst.isEmpty() ? dymek : tekst;
}

}  // namespace

template <class O>
Przycisk<O>::Przycisk(Opis opis, QWidget* rodzic) : Kontrolka(rodzic) {
  setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
  ustaw(std::move(opis));
}

template <class O>
void Przycisk<O>::ustaw(Opis opis) {
  // Both sides are tuples of references, so they must be compared before the move empties one and
  // overwrites the other.
  const bool inny = opis.pokazywane() != opis_.pokazywane();
  opis_ = std::move(opis);
  aktywna(opis_.klik != nullptr);
  setToolTip(opis_.dymek);
  setAccessibleName(nazwaDlaCzytnika(opis_.nazwa, opis_.tresc, opis_.dymek));
  barwa_.idz(opis_.wyglad(*this).wypelnienie, czasZmiany(czasBarwy));
  // The colours of the fill aren't among the compared fields: barwa_ repaints for them by itself.
  if (!inny) return;
  updateGeometry();
  update();
}

template <class O>
void Przycisk<O>::kliknij() {
  zawolaj(opis_.klik);
}

template <class O>
void Przycisk<O>::stanSieZmienil() {
  barwa_.idz(opis_.wyglad(*this).wypelnienie, czasZmiany(czasBarwy));
  update();
}

template <class O>
void Przycisk<O>::paintEvent(QPaintEvent*) {
  const WygladPrzycisku wyglad = opis_.wyglad(*this);
  QPainter p(this);
  p.setOpacity(wyglad.krycie);
  // The fill comes from barwa_, not from wyglad, which holds only the colour it is heading for.
  malujPlyte(p, rect(), pastylka, barwa_.kolor());
  malujTresc(p, QRectF(rect()).adjusted(wyglad.wciecie, 0, -wyglad.wciecie, 0), opis_.tresc,
             wyglad.styl, wyglad.wyrownanie);
  malujRantLubFokus(p, rect(), pastylka, widacFokus(), wyglad.rant);
}

// These member functions are defined in this file, out of reach of other sources, so a new
// description type needs a line here and its extern twin in the header.
template class Przycisk<OpisMurvButton>;
template class Przycisk<OpisActionButton>;

namespace {

double wysokoscPrzycisku(const OpisMurvButton& opis) {
  // A given height wins; else rozmiar 22 gives 28, 28 gives 36 and 32 gives 44.
  return opis.wysokosc.value_or(opis.rozmiar >= 32 ? 44 : opis.rozmiar >= 26 ? 36 : 28);
}

StylTresci stylPrzycisku(const OpisMurvButton& opis) {
  const double wysokosc = wysokoscPrzycisku(opis);
  const QColor kolor = opis.pelny ? QColor(Qt::white) : opis.kolorTekstu;
  return {.tekst = {.rozmiar = opis.rozmiar >= 26 ? 13.0 : 12.0,
                    .waga = opis.pelny ? 600 : 500,
                    .kolor = kolor},
          .ikony = wysokosc >= 44   ? 18.0
                   : wysokosc >= 36 ? 16.0
                                    : 13.0,
          .kolorIkon = kolor};
}

double wcieciePrzycisku(const OpisMurvButton& opis) {
  // A height of 36 leaves 15.12 on each side. A fixed width takes no inset, so the content has all
  // of it.
  return opis.szerokosc ? 0 : 0.42 * wysokoscPrzycisku(opis) + opis.wciecie;
}

QColor wypelnieniePrzycisku(const OpisMurvButton& opis, const Kontrolka& przycisk) {
  if (!opis.pelny) return szkloPrzycisku(przycisk);
  if (przycisk.wcisnieta()) return nalozona(czern(0.18), opis.akcent);
  if (przycisk.podKursorem()) return nalozona(biel(0.10), opis.akcent);
  return opis.akcent;
}

}  // namespace

WygladPrzycisku OpisMurvButton::wyglad(const Kontrolka& przycisk) const {
  return {.wypelnienie = wypelnieniePrzycisku(*this, przycisk),
          .styl = stylPrzycisku(*this),
          .wciecie = wcieciePrzycisku(*this),
          .rant = pelny ? 0.8 : 1,
          .krycie = przycisk.isEnabled() ? 1 : 0.45};
}

QSize OpisMurvButton::wymiary() const {
  const double wys = wysokoscPrzycisku(*this);
  if (szerokosc) return {doGory(*szerokosc), doGory(wys)};
  const double szer = szerokoscTresci(tresc, stylPrzycisku(*this)) + 2 * wcieciePrzycisku(*this);
  // A short label doesn't take the width below the height, which gives a circle, or below 1.5
  // times it when filled: 54 for 36.
  return {doGory(std::max(szer, pelny ? 1.5 * wys : wys)), doGory(wys)};
}

QSize OpisMurvButton::najmniejsze() const {
  const QSize pelne = wymiary();
  // A layout may squeeze a button to twice its height, 72 for 36, but a narrower one or one of
  // fixed width keeps its size.
  return {szerokosc ? pelne.width() : std::min(pelne.width(), 2 * pelne.height()), pelne.height()};
}

MurvButton* przyciskNiebieski(const QString& tekst, std::function<void()> klik) {
  return new MurvButton({.tresc = {tekst}, .klik = std::move(klik), .pelny = true, .wciecie = 6});
}

MurvButton* przyciskZamknij(std::function<void()> klik) {
  return new MurvButton({.tresc = {Czesc(Ikona::zamknij).wielkosci(14)},
                         .klik = std::move(klik),
                         .rozmiar = 22,
                         .szerokosc = 28,
                         .wysokosc = 28,
                         .dymek = T("close")});
}

namespace {

constexpr double wciecieDzialania = 14;

StylTresci stylDzialania(bool mozna) {
  return {.tekst = Typo::control(mozna ? QColor(Qt::white) : Barwy::tekstCichy), .ikony = 15};
}

QColor wypelnienieDzialania(const OpisActionButton& opis, const Kontrolka& przycisk) {
  if (opis.kolor == QColor(Qt::white)) return szkloPrzycisku(przycisk);
  return przycisk.podKursorem() && przycisk.isEnabled() ? nalozona(biel(0.08), opis.kolor)
                                                        : opis.kolor;
}

}  // namespace

WygladPrzycisku OpisActionButton::wyglad(const Kontrolka& przycisk) const {
  return {.wypelnienie = wypelnienieDzialania(*this, przycisk),
          .styl = stylDzialania(przycisk.isEnabled()),
          .wciecie = wciecieDzialania,
          .rant = 0.9,
          .krycie = przycisk.isEnabled() ? 1 : 0.4,
          .wyrownanie = wyrownanie};
}

QSize OpisActionButton::wymiary() const {
  // The style's flag changes only the colour, so true measures right for both states.
  return {doGory(szerokoscTresci(tresc, stylDzialania(true)) + 2 * wciecieDzialania), 38};
}

QSize OpisActionButton::najmniejsze() const { return {std::min(wymiary().width(), 76), 38}; }

}  // namespace muravel::interfejs
