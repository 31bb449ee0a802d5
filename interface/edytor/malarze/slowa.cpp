/*
 * Writes the words of the visible clips and, above them, a ruler with frame marks and labelled
 * time marks. Words are placed by their start in the recording, moved to where their clip lies in
 * the edit; the ruler counts edited seconds. Both run from left to right, and a word that would
 * touch the label before it is left out.
 */
#include "interface/edytor/malarze/slowa.h"

#include <QPainter>
#include <QPainterPath>
#include <cmath>

#include "interface/malarze/czasy.h"
#include "interface/malarze/szklo.h"

namespace muravel::interfejs {

// Takes the first step that leaves 62 px between marks: at 10 px per second, 5 s gives 50 and is
// too tight, so the step is 10 s.
double krokLinijki(double pps) {
  for (const double krok :
       {0.1,   0.25,  0.5,   1.0,   2.0,    5.0,    10.0,   15.0,    30.0,    60.0,
        120.0, 300.0, 600.0, 900.0, 1800.0, 3600.0, 7200.0, 10800.0, 21600.0, 43200.0})
    if (krok * pps >= 62) return krok;
  return 86400;
}

QString opisKreski(double czas, double krok, double pps) {
  // Steps add up to a little less than the time they stand for.
  czas += krok * 1e-6;
  // A step of 0.25 s needs two decimals to tell neighbours apart, other steps below 1 s need one.
  const int dziesietne = krok == 0.25 ? 2 : krok < 1 ? 1 : 0;
  if (czas < 3600) return czasMSS(czas, std::max(dziesietne, pps > 90 ? 1 : 0));
  const double calkowite = std::floor(czas);
  // Dropping the leading zero turns 0.25 into .25, which follows the whole seconds.
  return czasGodzinny(calkowite) +
         (dziesietne > 0 ? QString::number(czas - calkowite, 'f', dziesietne).mid(1) : QString());
}

void SlowaILinijka::maluj(QPainter& p, std::span<const Widoczny> widoczne, const WidokOsi& widok,
                          double szerokosc, double zajete) {
  constexpr double napisLinijki = 50;  // stands to the right of its mark
  slowa(p, widoczne, widok, szerokosc - zajete);
  linijka(p, widok, szerokosc - (zajete > 0 ? zajete + napisLinijki : 0));
}

void SlowaILinijka::slowa(QPainter& p, std::span<const Widoczny> widoczne, const WidokOsi& widok,
                          double szerokosc) {
  constexpr double odstep = 12, wygasanie = 56;
  const Nagranie& nagranie = model_.nagranie;
  std::optional<double> kolumna;  // where the last word began
  double koniec = -1e9;           // of the last label
  for (const auto& [numer, x0, x1] : widoczne) {
    const Seg& seg = model_.segments()[numer];
    // The last column and label carry over from clip to clip. A clip that ends before both leaves
    // no room for a word, so its words aren't even looked up.
    if (seg.cisza || (kolumna && x1 < *kolumna && x1 + 3 < koniec + odstep)) continue;
    const double od = nagranie.czas(seg.r0), po = nagranie.czas(seg.r1);
    const auto x = [&](int slowo) { return x0 + (nagranie.slowo(slowo).start - od) * widok.pps; };
    for (int i = nagranie.firstWordAtOrAfter(od);
         i < nagranie.ileSlow() && nagranie.slowo(i).start < po;) {
      const double gdzie = x(i), lewa = gdzie + 3;
      // A word that began up to 320 px left of the view may still reach into it.
      if (gdzie >= -320 && gdzie <= szerokosc + 20) {
        if (lewa >= koniec + odstep) {
          Tekst& tekst = slowa_[i];
          if (tekst.rozmiar().isEmpty())
            tekst = Tekst(QString::fromStdString(nagranie.slowo(i).w), Typo::murv(12));
          const double prawa = lewa + tekst.szerokosc();
          // Fades over 56 px at either end: with its right edge at 28 px a label has half its
          // strength.
          const double jasnosc =
              std::clamp(std::min(prawa, szerokosc - prawa) / wygasanie, 0.0, 1.0);
          // A label too faint to draw doesn't move koniec, so it takes no room from the next word.
          if (jasnosc >= 0.02) {
            tekst.kolor = kryjaca(Barwy::tekst, 0.82 * jasnosc);
            tekst.maluj(p, {lewa, 33 - 10, tekst.szerokosc(), 20});
            koniec = prawa;
          }
        }
        kolumna = std::round(gdzie) + 0.5;
      }
      ++i;
      // Words that share a column of pixels with the last one are passed over in one step.
      if (kolumna && i < nagranie.ileSlow() && x(i) < *kolumna)
        i = std::max(i, nagranie.firstWordAtOrAfter(od + (*kolumna - x0) / widok.pps));
    }
  }
}

void SlowaILinijka::linijka(QPainter& p, const WidokOsi& widok, double szerokosc) {
  if (const auto& siatka = model_.nagranie.siatka()) {
    const double klatka = 1 / siatka->klatek_na_sekunde.wartosc();
    // At 25 frames per second this needs 200 px per second.
    if (widok.pps * klatka >= 8) {
      // Counting whole frames and multiplying keeps rounding errors from adding up. The loop ends
      // at the break.
      for (double k = std::max(0.0, std::floor(widok.poczatek / klatka));; ++k) {
        const double x = std::round(widok.x(k * klatka));
        if (x > szerokosc + 1) break;
        if (x >= -1) p.fillRect(QRectF(x - 0.5, 17, 1.5, 3), biel(0.22));
      }
    }
  }
  const double krok = krokLinijki(widok.pps);
  for (double t = std::floor(widok.poczatek / krok) * krok;
       t <= szerokosc / widok.pps + widok.poczatek + krok; t += krok) {
    const double x = std::round(widok.x(t));
    if (x >= -1 && x <= szerokosc + 1) malujPlyte(p, {x - 1, 7, 2, 10}, 1, biel(0.38));
    // A label stays until its mark is 60 px out of view, so it slides off instead of vanishing.
    // Marks before zero get no label.
    if (t < 0 || x < -60 || x > szerokosc) continue;
    Tekst(opisKreski(t, krok, widok.pps), Typo::numDokladnie()).maluj(p, {x + 6, 2, 100, 20});
  }
}

}  // namespace muravel::interfejs
