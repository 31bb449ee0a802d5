/*
 * Breaks a transcript into lines of tiles, finds the tile or word under a point, and paints one
 * line. `Skladacz` shapes words and lengths once and keeps them; the constructor of `UkladTekstu`
 * takes the tile widths from it, and the painters later draw the same shaped texts. A layout is a
 * snapshot: it copies the markers from the model and has to be built again when they, the words or
 * the width change. Painting reads selection and playhead from the model, so those need no new
 * layout.
 */
#include "interface/edytor/malarze/uklad_tekstu.h"

#include <QLinearGradient>
#include <QPainter>
#include <cmath>

#include "interface/malarze/ikony.h"
#include "interface/malarze/szklo.h"
#include "interface/stan/l10n.h"

namespace muravel::interfejs {
namespace {

constexpr double odstep = 5, ikona = 18;

std::optional<Ikona> ikonaZnacznika(const CiecieWTekscie& z) {
  if (z.rodzaj == RodzajZnacznika::wysepka) return Ikona::ostrzezenie;
  if (z.rodzaj == RodzajZnacznika::pauza) return Ikona::pauza;
  return z.krawedz ? std::optional(Ikona::rozwin) : std::nullopt;
}

// The certainty colours a marker only if neither its kind nor a missing certainty has decided
// before.
QColor barwaZnacznika(const CiecieWTekscie& z, const Kolory& kolory) {
  if (z.rodzaj == RodzajZnacznika::wysepka) return argb(0xFF4DA6FF);
  if (z.rodzaj == RodzajZnacznika::pauza) return Barwy::tekstCichy;
  if (!z.pewnosc) return z.krawedz ? Barwy::tekstCichy : Barwy::fiolet;
  return argb(kolory.barwa(*z.pewnosc));
}

}  // namespace

QString opisDlugosci(double sekundy) {
  return sekundy < 1 ? QString::number(std::lround(sekundy * 1000)) + " ms"
                     : liczba(sekundy, 1) + " s";
}

// The reference outlives later calls, since an unordered_map doesn't move its elements when it
// grows. Its colour is shared, so painters that need another one change a copy.
const Tekst& Skladacz::slowo(const std::string& tekst) {
  const auto [gdzie, nowe] = slowa_.try_emplace(tekst);
  if (nowe) gdzie->second = Tekst(QString::fromStdString(tekst), Typo::murv(16, Barwy::tekst, 500));
  return gdzie->second;
}

const Tekst& Skladacz::dlugosc(const QString& tekst) {
  const auto [gdzie, nowa] = dlugosci_.try_emplace(tekst);
  if (nowa) gdzie->second = Tekst(tekst, Typo::num(13, Qt::white, 700));
  return gdzie->second;
}

double Skladacz::szerokosc(const Nagranie& nagranie, int slowo) {
  // Growing fills up with 0, which means unknown, and keeps what is there. Widths go by word
  // number alone, so one `Skladacz` serves one recording.
  szerokosci_.resize(static_cast<std::size_t>(nagranie.ileSlow()));
  float& ile = szerokosci_[static_cast<std::size_t>(slowo)];
  if (ile == 0)
    ile = std::ceil(static_cast<float>(this->slowo(nagranie.slowo(slowo).w).szerokosc())) + 4;
  return ile;
}

UkladTekstu::UkladTekstu(const ModelEdytora& model, Skladacz& skladacz, double szerokosc)
    : znaczniki_(model.tekst.cieciaWTekscie()),
      wierszSlowa_(static_cast<std::size_t>(model.nagranie.ileSlow())) {
  double x = 0;
  const auto poloz = [&](KafelTekstu kafel) {
    // A tile that is wider than a whole line still gets placed, because x > 0 keeps an empty line
    // from breaking again. With a width of 300 there are 272 px to fill: 80 px at x = 200 would
    // end at 280 and go to the next line.
    if (wiersze_.empty() || (x > 0 && x + kafel.szerokosc > szerokosc - 2 * margines)) {
      wiersze_.emplace_back();
      x = 0;
    }
    kafel.lewa = x;
    x += kafel.szerokosc + odstep;
    wiersze_.back().push_back(kafel);
  };
  auto znacznik = znaczniki_.cbegin();
  const auto znacznikiPo = [&](int slowo) {
    // The iterator only moves forward, so the markers have to be in ascending order of
    // `slowoPrzed`. The tile keeps a pointer into `znaczniki_`, which must not change after this.
    for (; znacznik != znaczniki_.cend() && znacznik->slowoPrzed <= slowo; ++znacznik)
      poloz(
          {.znacznik = &*znacznik,
           .szerokosc = 18 + (ikonaZnacznika(*znacznik) ? ikona : 0) +
                        std::ceil(skladacz.dlugosc(opisDlugosci(znacznik->dlugosc)).szerokosc())});
  };
  // Markers that stand before the first word.
  znacznikiPo(-1);
  for (int i = 0; i < model.nagranie.ileSlow(); ++i) {
    poloz({.slowo = i, .szerokosc = skladacz.szerokosc(model.nagranie, i)});
    // Noted before the markers are placed, since they may already open the next line.
    wierszSlowa_[static_cast<std::size_t>(i)] = static_cast<int>(wiersze_.size()) - 1;
    znacznikiPo(i);
  }
}

std::optional<int> UkladTekstu::wierszSlowa(int slowo) const {
  if (slowo < 0 || slowo >= std::ssize(wierszSlowa_)) return std::nullopt;
  return wierszSlowa_[static_cast<std::size_t>(slowo)];
}

const KafelTekstu* UkladTekstu::pod(QPointF gdzie) const {
  // The row stays a double until its range is checked, so that a point far outside can't overflow
  // an int. y = 40 gives floor(34 / 30) = 1, the second line.
  const double numer = std::floor((gdzie.y() - nadTekstem) / wiersz), x = gdzie.x() - margines;
  if (numer < 0 || numer >= static_cast<double>(wiersze_.size())) return nullptr;
  for (const KafelTekstu& kafel : wiersze_[static_cast<std::size_t>(numer)])
    if (x >= kafel.lewa && x < kafel.lewa + kafel.szerokosc) return &kafel;
  return nullptr;
}

std::optional<UkladTekstu::Trafienie> UkladTekstu::trafienie(QPointF gdzie) const {
  if (wiersze_.empty()) return std::nullopt;
  const double numer = std::floor((gdzie.y() - nadTekstem) / wiersz), x = gdzie.x() - margines;
  // Unlike in `pod`, a point above or below the text counts for the first or last line, so a drag
  // may leave the text.
  const Wiersz& w = wiersze_[static_cast<std::size_t>(
      std::clamp(numer, 0.0, static_cast<double>(wiersze_.size()) - 1))];
  // The last tile that begins before the pointer, and whether the pointer is past its middle.
  auto kafel = std::ranges::upper_bound(w, x, {}, &KafelTekstu::lewa);
  if (kafel != w.begin()) --kafel;
  // Taken from the tile under the pointer, even if that is a marker and the word comes from
  // another tile.
  const bool za = x >= kafel->lewa + kafel->szerokosc / 2;
  for (auto k = kafel;; --k) {  // a marker stands for the word before it, else for the one after it
    if (k->slowo >= 0) return Trafienie{k->slowo, za};
    if (k == w.begin()) break;
  }
  for (; kafel != w.end(); ++kafel)
    if (kafel->slowo >= 0) return Trafienie{kafel->slowo, za};
  return std::nullopt;
}

namespace {

void malujSlowo(QPainter& p, const KafelTekstu& kafel, const QRectF& pole,
                const ModelEdytora& model, Skladacz& skladacz, QColor akcent) {
  const auto& zaznaczone = model.tekst.zaznaczoneSlowa();
  const QRectF plyta = pole.adjusted(0, 2, 0, -2);
  if (zaznaczone && kafel.slowo >= zaznaczone->pierwsze && kafel.slowo <= zaznaczone->ostatnie)
    malujPlyte(p, plyta, 7, kryjaca(akcent, 0.42));
  if (kafel.slowo == model.tekst.slowoPodGlowica()) {
    p.setPen(QPen(akcent, 2));
    p.setBrush(Qt::NoBrush);
    p.drawRoundedRect(plyta, 7, 7);
  }
  const bool zostaje = model.tekst.slowoZostaje(kafel.slowo);
  // A copy, because the colour depends on whether the word stays, while the shaped text is shared.
  Tekst tekst = skladacz.slowo(model.nagranie.slowo(kafel.slowo).w);
  tekst.kolor = zostaje ? Barwy::tekst : biel(0.36);
  tekst.maluj(p, pole.adjusted(2, 0, 0, 0));
  if (!zostaje)
    p.fillRect(QRectF(pole.x() + 2, pole.center().y() + 0.8, tekst.szerokosc(), 1.4), biel(0.3));
}

void malujZnacznik(QPainter& p, const CiecieWTekscie& znacznik, const QRectF& pole,
                   const ModelEdytora& model, Skladacz& skladacz) {
  const QColor barwa = barwaZnacznika(znacznik, model.kolory);
  // The quiet colour is too weak for a plate: such markers get a pale one with white writing, the
  // others their own colour with dark writing.
  const bool szary = barwa == Barwy::tekstCichy;
  const QColor napis = szary ? QColor(Qt::white) : czern(0.84);
  const QRectF pastylka = pole.adjusted(0, 5, -2, -5);
  malujPlyte(p, pastylka, 10, szary ? biel(0.22) : barwa);
  QLinearGradient rant(0, pastylka.top(), 0, pastylka.bottom());
  rant.setColorAt(0, biel(0.65));
  rant.setColorAt(1, biel(0));
  p.setBrush(Qt::NoBrush);
  p.setPen(QPen(QBrush(rant), 1));
  p.drawRoundedRect(pastylka.adjusted(0.5, 0.5, -0.5, -0.5), 9.5, 9.5);

  // A marker belongs to a selection of words when it lies between two of them: with words 3 to 5
  // selected, those after 3 and 4 are framed, but not the one after 5.
  const auto& slowa = model.tekst.zaznaczoneSlowa();
  if (model.tekst.zaznaczoneCiecie() == znacznik ||
      (slowa && slowa->pierwsze <= znacznik.slowoPrzed && znacznik.slowoPrzed < slowa->ostatnie)) {
    p.setPen(QPen(Qt::white, 2));
    p.drawRoundedRect(pastylka.adjusted(-2.5, -2.5, 2.5, 2.5), 12.5, 12.5);
  }
  // These 8 px, and 10 behind the text, are the 18 that the constructor adds to a marker's width.
  // Both places must change together.
  double x = pole.x() + 8;
  if (const auto znak = ikonaZnacznika(znacznik)) {
    malujIkone(p, {x, pole.y(), 13, pole.height()}, *znak, 13, napis);
    x += ikona;
  }
  Tekst dlugosc = skladacz.dlugosc(opisDlugosci(znacznik.dlugosc));
  dlugosc.kolor = napis;
  dlugosc.maluj(p, {x, pole.y(), dlugosc.szerokosc(), pole.height()});
}

}  // namespace

void malujWiersz(QPainter& p, const UkladTekstu::Wiersz& wiersz, double gora,
                 const ModelEdytora& model, Skladacz& skladacz, QColor akcent) {
  for (const KafelTekstu& kafel : wiersz) {
    const QRectF pole(kafel.lewa + UkladTekstu::margines, gora, kafel.szerokosc,
                      UkladTekstu::wiersz);
    if (kafel.znacznik)
      malujZnacznik(p, *kafel.znacznik, pole, model, skladacz);
    else
      malujSlowo(p, kafel, pole, model, skladacz, akcent);
  }
}

}  // namespace muravel::interfejs
