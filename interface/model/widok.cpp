/*
 * Keeps a present and a wanted value for both scale and scroll offset, and moves the present ones
 * along frame by frame. Zooming, panning and following the playhead change mainly the wanted
 * values; klatka then takes a part of the remaining way and reports whether anything moved. While
 * the whole edit is fitted to the width, scale and offset are derived and the stored ones are not
 * used. A smooth zoom also holds an anchor, which lasts only as long as nothing else changes the
 * wanted offset.
 */
#include "interface/model/widok.h"

#include "interface/stan/ustawienia.h"

namespace muravel::interfejs {
namespace {

constexpr double najblizej = 1200;  // pixels per second
constexpr double zapas = 1.0005;    // this near to the fitted scale is the fitted scale

}  // namespace

Widok::Widok(const Montaz& montaz, const Glowica& glowica, Otoczenie& otoczenie)
    : montaz_(montaz),
      glowica_(glowica),
      otoczenie_(otoczenie),
      przenoszenieZablokowane_(Ustawienia::wspolne().wez(zapamietane::przenoszenieZablokowane)) {}

void Widok::zablokujPrzenoszenie(bool zablokowane) {
  if (zablokowane == przenoszenieZablokowane_) return;
  przenoszenieZablokowane_ = zablokowane;
  otoczenie_.log("blokada przenoszenia: {}", zablokowane);
  Ustawienia::wspolne().ustaw(zapamietane::przenoszenieZablokowane, zablokowane);
  otoczenie_.zmiany.powiadom();
}

void Widok::ustaw(Polozenie polozenie) {
  p_ = polozenie;
  kotwicaZoomu_.reset();
  clampScroll();
  otoczenie_.zmiany.powiadom();
}

void Widok::ustawSzerokosc(double piksele) {
  if (std::abs(piksele - szerokosc_) <= 0.5) return;
  szerokosc_ = piksele;
  // A fitted view takes its scale from the width, so the stored scales are kept in step with it.
  if (p_.dopasowany) p_.ppsTeraz = p_.ppsCel = minPPS();
  clampScroll();
}

double Widok::minPPS() const {
  // An edit of 50 s in 1000 pixels gives 20 pixels per second. The lower bound avoids dividing by
  // zero when the edit is empty.
  return szerokosc_ / std::max(montaz_.segments().editedDuration(), 0.001);
}

void Widok::zoom(double razy, double x, Jak jak) {
  if (!(montaz_.segments().editedDuration() > 0)) return;
  const double teraz = pps(), lewa = this->lewa();
  // Steps multiply the wanted scale, not the one reached so far: two quick steps of 1.5 from 40
  // lead to 90. The fitted scale is applied last and wins over the closest one, as for an edit of
  // 0.5 s in 1000 pixels, which needs 2000.
  const double cel =
      std::max(std::min((p_.dopasowany ? teraz : p_.ppsCel) * razy, najblizej), minPPS());
  if (p_.dopasowany) {
    if (cel <= minPPS() * zapas) return;
    // The movement has to start from what is on the screen, which is the fitted scale with the
    // edit's start at the left.
    p_.ppsTeraz = teraz;
    p_.przewiniecie = 0;
  }
  p_.dopasowany = false;
  p_.ppsCel = cel;
  // With 20 pixels per second, the left edge at 10 s and x at 200, the time under the pointer is
  // 20 s. At 40 per second the left edge must go to 15 s to keep it there.
  const double czas = lewa + x / teraz;
  p_.przewiniecieCel = czas - x / cel;
  clampScroll();
  if (jak == Jak::od_razu) {
    p_.ppsTeraz = cel;
    p_.przewiniecie = p_.przewiniecieCel;
    kotwicaZoomu_.reset();
  } else {
    // Taken after clamping, since klatka compares this offset with the wanted one to notice other
    // movements.
    kotwicaZoomu_ = {czas, x, p_.przewiniecieCel};
  }
  otoczenie_.log("zoom ×{:.3f} @{:.0f}: pps {:.2f} → cel {:.2f} (min {:.2f}), scroll cel {:.3f}",
                 razy, x, teraz, cel, minPPS(), p_.przewiniecieCel);
  otoczenie_.zmiany.powiadom();
}

void Widok::pan(double sekundy, Jak jak) {
  if (p_.dopasowany) return;
  p_.przewiniecieCel += sekundy;
  if (jak == Jak::od_razu) p_.przewiniecie = p_.przewiniecieCel;
  clampScroll();
  otoczenie_.zmiany.powiadom();
}

void Widok::clampScroll() {
  const double koniec = montaz_.segments().editedDuration();
  const auto wGranicach = [&](double lewa, double pps) {
    return std::min(std::max(lewa, 0.0), std::max(koniec - szerokosc_ / pps, 0.0));
  };
  // Each offset is limited by its own scale, as the two differ during a zoom. At 40 pixels per
  // second 1000 pixels show 25 s, so in an edit of 50 s the left edge goes no farther than 25 s.
  p_.przewiniecieCel = wGranicach(p_.przewiniecieCel, p_.dopasowany ? minPPS() : p_.ppsCel);
  p_.przewiniecie = wGranicach(p_.przewiniecie, pps());
}

void Widok::dociagnijWidokDoGlowicy() {
  if (p_.dopasowany) return;
  const double wWidoku = glowica_.playhead() - p_.przewiniecie, brzeg = span() * 0.12;
  // A playhead at least 12% of the width away from both edges leaves the view alone.
  if (wWidoku >= brzeg && wWidoku <= span() - brzeg) return;
  p_.przewiniecieCel = std::max(glowica_.playhead() - span() / 2, 0.0);
  clampScroll();
}

bool Widok::widacGlowice() const {
  return glowica_.playhead() >= lewa() && glowica_.playhead() <= lewa() + span();
}

void Widok::pokazStyk() {
  if (p_.dopasowany) return;
  // Keeps klatka from following the playhead, which would change the target while the view is
  // still on its way.
  skokDoStyku_ = true;
  p_.przewiniecieCel = glowica_.playhead() - span() * 0.35;
  clampScroll();
}

void Widok::zachowaj(const std::function<void()>& zmiana) {
  // The middle of the view is tied to a source sample here, before the change, and looked up again
  // afterwards. If it stood at 12 s and is now at 9 s, both offsets move by -3 s.
  const ListaFragmentow przed = montaz_.segments();
  const double srodek = std::min(lewa() + span() / 2, przed.editedDuration());
  int i = przed.klipPod(srodek).value_or(0);
  while (i > 0 && przed[i].cisza) --i;  // pauses are all alike
  const Polozenie stare = p_;
  zmiana();
  if (p_.dopasowany || !przed.ma(i) || przed[i].cisza) return;

  // After stepping back from a pause the middle lies behind the clip; the limit of 1 then takes
  // the clip's end.
  const double wKlipie = std::min((srodek - przed.startKlipu(i)) / przed.dlugoscKlipu(i), 1.0);
  const auto [r0, r1, cisza] = przed[i];
  const auto probka = r0 + std::llround(wKlipie * static_cast<double>(r1 - r0));
  const double bylo = przed.startKlipu(i) + wKlipie * przed.dlugoscKlipu(i);
  const double ile = montaz_.segments().editedTime(probka, bylo) - bylo;
  p_.przewiniecie = stare.przewiniecie + ile;
  p_.przewiniecieCel = stare.przewiniecieCel + ile;
  // The anchor moves along, otherwise klatka would take the shift for a foreign movement and end
  // the zoom.
  if (kotwicaZoomu_) kotwicaZoomu_->czas += ile, kotwicaZoomu_->przewiniecieCel += ile;
  // The playhead's shift through the change must not count as distance played in the next frame.
  poprzedniaGlowica_ = glowica_.playhead();
  clampScroll();
}

bool Widok::klatka(double sekundy) {
  // Updated in a fitted view too, so that no old distance is left over when it is zoomed.
  const double przebyte =
      glowica_.playhead() - std::exchange(poprzedniaGlowica_, glowica_.playhead());
  if (p_.dopasowany) return false;
  if (glowica_.playing() && !skokDoStyku_) podazaj(przebyte);
  if (std::abs(p_.przewiniecie - p_.przewiniecieCel) < 0.01) skokDoStyku_ = false;
  // Something else has moved the view: what was under the pointer needn't stay there.
  if (kotwicaZoomu_ && std::abs(p_.przewiniecieCel - kotwicaZoomu_->przewiniecieCel) > 1e-9)
    kotwicaZoomu_.reset();
  if (kotwicaZoomu_) return przyblizaj(sekundy);

  // At 60 frames per second about 22% of the way is covered in each. The limit of 1 keeps a long
  // frame from overshooting.
  const double ile = std::min(13 * sekundy, 1.0);
  const double krok = (p_.przewiniecieCel - p_.przewiniecie) * ile;
  const bool przewinieto = std::abs(krok) > 0.0008;
  if (przewinieto) p_.przewiniecie += krok;
  if (p_.ppsTeraz == p_.ppsCel) return przewinieto;
  const double zblizenie = (p_.ppsCel - p_.ppsTeraz) * ile;
  // The last small step lands exactly on the target; the equality above then ends the repainting.
  p_.ppsTeraz = std::abs(zblizenie) > 0.05 ? p_.ppsTeraz + zblizenie : p_.ppsCel;
  return true;
}

void Widok::podazaj(double przebyte) {
  const double szerokosc = span(), gdzie = glowica_.playhead() - p_.przewiniecieCel;
  const double od = 0.44 * szerokosc, to = 0.68 * szerokosc;
  if (gdzie < 0 || gdzie > szerokosc) {
    p_.przewiniecieCel = std::max(glowica_.playhead() - to, 0.0);
  } else if (!plynnePodazanie) {
    if (gdzie > 0.88 * szerokosc) p_.przewiniecieCel = glowica_.playhead() - 0.25 * szerokosc;
  } else if (gdzie > od && przebyte > 0 && przebyte < 1) {  // more is a jump
    // The farther right the playhead is, the faster the view goes along.
    const double u = std::min((gdzie - od) / (to - od), 1.0);
    // The view's share of the playhead's speed rises smoothly from 0 at 44% of the width to 1.12
    // at 68%. At u = 0.8 it is about 1, so during steady play the playhead settles near 63%.
    const double ile = przebyte * 1.12 * u * u * (3 - 2 * u);
    p_.przewiniecieCel += ile;
    if (kotwicaZoomu_) {  // a zoom goes on in the moving view
      kotwicaZoomu_->czas += ile;
      kotwicaZoomu_->przewiniecieCel += ile;
    }
  }
  clampScroll();
}

// Towards ppsCel, each frame by the same part of what is left.
bool Widok::przyblizaj(double sekundy) {
  const double ile = std::min(22 * sekundy, 1.0);
  // Scales by equal ratios, so that zooming looks even: with ile at 0.5, going from 40 to 160
  // passes 80 and then about 113.
  p_.ppsTeraz *= std::pow(p_.ppsCel / p_.ppsTeraz, ile);
  if (std::abs(p_.ppsTeraz - p_.ppsCel) > 0.002 * p_.ppsCel) {
    p_.przewiniecie = kotwicaZoomu_->czas - kotwicaZoomu_->x / p_.ppsTeraz;
    const double cel = p_.przewiniecieCel;
    clampScroll();
    // Only the present offset is to be limited here. A changed target would make klatka drop the
    // anchor.
    p_.przewiniecieCel = cel;
    return true;
  }
  p_.ppsTeraz = p_.ppsCel;
  p_.przewiniecie = p_.przewiniecieCel;
  kotwicaZoomu_.reset();
  // A zoom that ends at the smallest scale turns into a fitted view, which from then on follows
  // the width and the length of the edit.
  if (p_.ppsCel <= minPPS() * zapas) p_ = {true, minPPS(), minPPS(), 0, 0};
  return true;
}

void Widok::przewinPasy(double piksele, double najwiecej) {
  // The old offset is limited first, because the lanes may have become fewer. With 300 stored, a
  // limit of 100 and a step of -30 the result is 70, so the scroll is felt at once.
  const double nowe =
      std::max(std::min(std::min(przewinieciePasow_, najwiecej) + piksele, najwiecej), 0.0);
  if (nowe == przewinieciePasow_) return;
  przewinieciePasow_ = nowe;
  otoczenie_.zmiany.powiadom();
}

void Widok::ustawNarzedzie(Narzedzie narzedzie) {
  if (narzedzie == narzedzie_) return;
  narzedzie_ = narzedzie;
  otoczenie_.zmiany.powiadom();
}

}  // namespace muravel::interfejs
