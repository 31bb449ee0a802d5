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
  return k.wcisnieta()     ? Barwy::szkloWcisniete
         : k.podKursorem() ? Barwy::szkloNad
                           : Barwy::szkloMocne;
}

QString nazwaDlaCzytnika(const QString& nazwa, const Tresc& tresc, const QString& dymek) {
  if (!nazwa.isEmpty()) return nazwa;
  const QString tekst = tekstTresci(tresc);
  return tekst.isEmpty() ? dymek : tekst;
}

int doGory(double ile) { return static_cast<int>(std::ceil(ile - 1e-6)); }

}  // namespace

MurvButton::MurvButton(Opis opis, QWidget* rodzic) : Kontrolka(rodzic) {
  setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
  ustaw(std::move(opis));
  barwa_.ustaw(wypelnienie());
}

void MurvButton::ustaw(Opis opis) {
  const auto miary = [](const Opis& o) {
    return std::tie(o.tresc, o.pelny, o.rozmiar, o.szerokosc, o.wysokosc, o.wciecie);
  };
  const bool inneMiary = miary(opis) != miary(opis_),
             innyTekst = opis.kolorTekstu != opis_.kolorTekstu;
  opis_ = std::move(opis);
  aktywna(opis_.klik != nullptr);
  setToolTip(opis_.dymek);
  setAccessibleName(nazwaDlaCzytnika(opis_.nazwa, opis_.tresc, opis_.dymek));
  barwa_.idz(wypelnienie(), czasBarwy);
  if (inneMiary) updateGeometry();
  if (inneMiary || innyTekst) update();
}

void MurvButton::kliknij() {
  if (const auto klik = opis_.klik) klik();  // a copy: the click may change the description
}

StylTresci MurvButton::styl() const {
  const double wysokosc = sizeHint().height();
  const QColor kolor = opis_.pelny ? QColor(Qt::white) : opis_.kolorTekstu;
  return {.tekst = {.rozmiar = opis_.rozmiar >= 26 ? 13.0 : 12.0,
                    .waga = opis_.pelny ? 600 : 500,
                    .kolor = kolor},
          .ikony = wysokosc >= 44   ? 18.0
                   : wysokosc >= 36 ? 16.0
                                    : 13.0,
          .kolorIkon = kolor};
}

QColor MurvButton::wypelnienie() const {
  if (!opis_.pelny) return szkloPrzycisku(*this);
  if (wcisnieta()) return nalozona(czern(0.18), opis_.akcent);
  if (podKursorem()) return nalozona(biel(0.10), opis_.akcent);
  return opis_.akcent;
}

QSize MurvButton::sizeHint() const {
  const double wysokosc = opis_.wysokosc.value_or(opis_.rozmiar >= 32   ? 44
                                                  : opis_.rozmiar >= 26 ? 36
                                                                        : 28);
  if (opis_.szerokosc) return {doGory(*opis_.szerokosc), doGory(wysokosc)};
  // The style asks for the height in turn: texts and icons are measured by hand here.
  StylTresci miara{
      .tekst = {.rozmiar = opis_.rozmiar >= 26 ? 13.0 : 12.0, .waga = opis_.pelny ? 600 : 500},
      .ikony = wysokosc >= 44   ? 18.0
               : wysokosc >= 36 ? 16.0
                                : 13.0};
  const double tresc = szerokoscTresci(opis_.tresc, miara) + 2 * (0.42 * wysokosc + opis_.wciecie);
  return {doGory(std::max(tresc, opis_.pelny ? 1.5 * wysokosc : wysokosc)), doGory(wysokosc)};
}

QSize MurvButton::minimumSizeHint() const {
  const QSize rozmiar = sizeHint();
  return {opis_.szerokosc ? rozmiar.width() : std::min(rozmiar.width(), 2 * rozmiar.height()),
          rozmiar.height()};
}

void MurvButton::stanSieZmienil() {
  barwa_.idz(wypelnienie(), czasBarwy);
  update();
}

void MurvButton::paintEvent(QPaintEvent*) {
  QPainter p(this);
  if (!isEnabled()) p.setOpacity(0.45);
  malujPlyte(p, rect(), pastylka, barwa_.kolor());
  const double wciecie = opis_.szerokosc ? 0 : 0.42 * height() + opis_.wciecie;
  malujTresc(p, QRectF(rect()).adjusted(wciecie, 0, -wciecie, 0), opis_.tresc, styl());
  if (widacFokus())
    malujFokus(p, rect(), pastylka);
  else
    malujRant(p, rect(), pastylka, opis_.pelny ? 0.8 : 1);
}

MurvButton* przyciskNiebieski(const QString& tekst, std::function<void()> klik, QWidget* rodzic) {
  return new MurvButton({.tresc = {tekst}, .klik = std::move(klik), .pelny = true, .wciecie = 6},
                        rodzic);
}

MurvButton* przyciskZamknij(std::function<void()> klik, QWidget* rodzic) {
  return new MurvButton({.tresc = {Czesc(Ikona::zamknij).wielkosci(14)},
                         .klik = std::move(klik),
                         .rozmiar = 22,
                         .szerokosc = 28,
                         .wysokosc = 28,
                         .dymek = T("close")},
                        rodzic);
}

ActionButton::ActionButton(Opis opis, QWidget* rodzic) : Kontrolka(rodzic) {
  setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
  ustaw(std::move(opis));
  barwa_.ustaw(wypelnienie());
}

void ActionButton::ustaw(Opis opis) {
  const bool innaTresc = opis.tresc != opis_.tresc || opis.wyrownanie != opis_.wyrownanie;
  opis_ = std::move(opis);
  aktywna(opis_.klik != nullptr);
  setToolTip(opis_.dymek);
  setAccessibleName(nazwaDlaCzytnika(opis_.nazwa, opis_.tresc, opis_.dymek));
  barwa_.idz(wypelnienie(), czasBarwy);
  if (!innaTresc) return;
  updateGeometry();
  update();
}

void ActionButton::kliknij() {
  if (const auto klik = opis_.klik) klik();
}

StylTresci ActionButton::styl() const {
  return {.tekst = Typo::control(isEnabled() ? QColor(Qt::white) : Barwy::tekstCichy), .ikony = 15};
}

QColor ActionButton::wypelnienie() const {
  if (opis_.kolor == QColor(Qt::white)) return szkloPrzycisku(*this);
  const QColor kolor = kryjaca(opis_.kolor, opis_.krycie + (wcisnieta() ? 0.1 : 0));
  return podKursorem() && isEnabled() ? nalozona(biel(0.08), kolor) : kolor;
}

QSize ActionButton::sizeHint() const {
  return {doGory(szerokoscTresci(opis_.tresc, styl())) + 2 * 14, 38};
}

QSize ActionButton::minimumSizeHint() const { return {std::min(sizeHint().width(), 76), 38}; }

void ActionButton::stanSieZmienil() {
  barwa_.idz(wypelnienie(), czasBarwy);
  update();
}

void ActionButton::paintEvent(QPaintEvent*) {
  QPainter p(this);
  if (!isEnabled()) p.setOpacity(0.4);
  malujPlyte(p, rect(), pastylka, barwa_.kolor());
  malujTresc(p, QRectF(rect()).adjusted(14, 0, -14, 0), opis_.tresc, styl(), opis_.wyrownanie);
  if (widacFokus())
    malujFokus(p, rect(), pastylka);
  else
    malujRant(p, rect(), pastylka, 0.9);
}

}  // namespace muravel::interfejs
