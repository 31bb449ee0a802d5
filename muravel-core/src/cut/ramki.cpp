/*
 * Turns probabilities into runs of kept frames and converts between seconds and frame numbers.
 * maska_progowa builds a mask of 0 and 1 and has it smoothed; biegi reads runs out of a mask, for
 * the smoothing as well as for callers. biegi_mowy chains these steps for one part of a recording
 * and answers in seconds. A run includes its first frame and excludes its end.
 */
#include "cut/ramki.h"

#include <cstring>
#include <numeric>

#include "wspolne/liczby.h"

namespace muravel {
namespace {

// Each frame takes the value of most of the `2 * pol + 1` frames around it; beyond the ends the
// outermost frames repeat.
Maska glos_wiekszosci(const Maska& surowa, std::int64_t pol) {
  if (surowa.empty()) return {};
  Maska z_brzegami(pol + 1, surowa.front());  // begins with the window of frame -1
  z_brzegami.reserve(surowa.size() + 2 * pol + 1);
  z_brzegami.insert(z_brzegami.end(), surowa.begin(), surowa.end());
  z_brzegami.insert(z_brzegami.end(), pol, surowa.back());

  Maska wynik(surowa.size());
  const std::int64_t okno = 2 * pol + 1;
  std::int64_t za = std::accumulate(z_brzegami.begin(), z_brzegami.begin() + okno, std::int64_t{0});
  for (std::size_t i = 0; i < surowa.size(); ++i) {
    // One frame enters the window and one leaves. The window is odd, so no vote ties: with pol 2,
    // three of five win.
    za += z_brzegami[i + okno] - z_brzegami[i];
    wynik[i] = za > pol;
  }
  return wynik;
}

void odwroc_krotsze(Maska& maska, std::uint8_t wartosc, std::int64_t najkrotszy) {
  // The list of runs is complete before the first fill, so flipping one run doesn't change how the
  // next is judged.
  for (const ZakresRamek& bieg : biegi(maska, wartosc))
    if (bieg.dlugosc() < najkrotszy)
      std::fill(maska.begin() + bieg.poczatek.nr, maska.begin() + bieg.koniec.nr, !wartosc);
}

}  // namespace

Ramka SiatkaRamek::ramka(double sekundy) const {
  return {std::max<std::int64_t>(nasycona<std::int64_t>(sekundy * ramek_na_sekunde()), 0)};
}

std::int64_t SiatkaRamek::ile_ramek(double sekundy) const {
  const double ile = polowa_od_zera(sekundy * ramek_na_sekunde());
  return std::max<std::int64_t>(nasycona<std::int64_t>(ile), 1);
}

ZakresRamek SiatkaRamek::zakres(double od_sekundy, double do_sekundy,
                                std::size_t wszystkich) const {
  // The end is limited first and the start by it, so a stretch beyond the recording gives an empty
  // range, not a reversed one.
  const Ramka koniec = std::min(ramka(do_sekundy), {static_cast<std::int64_t>(wszystkich)});
  return {std::min(ramka(od_sekundy), koniec), koniec};
}

ParametryCiec parametry_ciec(SiatkaRamek siatka) {
  return {.najkrotsza_przerwa = siatka.ile_ramek(0.2), .najkrotszy_bieg = siatka.ile_ramek(0.35)};
}

Maska maska_progowa(SiatkaRamek siatka, std::span<const float> prob,
                    const ParametryCiec& parametry) {
  Maska maska(prob.size());
  std::transform(prob.begin(), prob.end(), maska.begin(),
                 [prog = parametry.prog](float p) { return p >= prog; });
  maska = glos_wiekszosci(maska, siatka.ile_ramek(0.05) / 2);
  wygladz_maske(maska, parametry);
  return maska;
}

void wygladz_maske(Maska& maska, const ParametryCiec& parametry) {
  if (std::find(maska.begin(), maska.end(), 1) == maska.end()) return;  // silence, not a pause
  // Pauses go first, so that islands they separate count together. With limits of 20 and 35
  // frames, 20 kept, 10 removed and 20 kept become one run of 50; the other order would delete
  // both islands.
  odwroc_krotsze(maska, 0, parametry.najkrotsza_przerwa);
  odwroc_krotsze(maska, 1, parametry.najkrotszy_bieg);
}

std::vector<ZakresRamek> biegi(std::span<const std::uint8_t> maska, std::uint8_t wartosc) {
  std::vector<ZakresRamek> wynik;
  const auto ile = static_cast<std::int64_t>(maska.size());
  const auto pierwsza = [&](std::int64_t od, int szukana) {  // std::find goes byte by byte
    const void* const gdzie = od < ile ? std::memchr(&maska[od], szukana, ile - od) : nullptr;
    return gdzie ? static_cast<const std::uint8_t*>(gdzie) - maska.data() : ile;
  };
  for (std::int64_t koniec = 0; koniec < ile;) {
    const std::int64_t poczatek = pierwsza(koniec, wartosc);
    // Searching for the opposite value requires a mask of only 0 and 1. If no run is left, both
    // positions equal ile, which ends the loop.
    koniec = pierwsza(poczatek, !wartosc);
    if (poczatek != koniec) wynik.push_back({{poczatek}, {koniec}});
  }
  return wynik;
}

std::vector<Bieg> biegi_mowy(SiatkaRamek siatka, std::span<const float> prob,
                             const SzukanieMowy& szukanie) {
  if (prob.empty() || szukanie.gdzie.pusty()) return {};
  const auto ramek_do = [&](Probka probka) {
    return static_cast<double>(std::max<std::int64_t>(probka.nr, 0)) /
           static_cast<double>(szukanie.czestotliwosc) * siatka.ramek_na_sekunde();
  };
  const auto a = nasycona<std::int64_t>(ramek_do(szukanie.gdzie.poczatek));
  const auto b = std::min(nasycona<std::int64_t>(std::ceil(ramek_do(szukanie.gdzie.koniec))),
                          static_cast<std::int64_t>(prob.size()));
  // Also catches a part that begins after the last probability, where b - a is negative and
  // subspan would be invalid.
  if (b - a <= 2) return {};

  ParametryCiec parametry = parametry_ciec(siatka);
  parametry.prog = static_cast<float>(szukanie.prog);
  parametry.najkrotszy_bieg = siatka.ile_ramek(szukanie.najkrotszy_bieg);
  std::vector<Bieg> wynik;
  // Frames outside the part have no vote. Its runs count from 0, so adding a returns them to the
  // recording's time.
  for (const ZakresRamek& bieg : biegi(maska_progowa(siatka, prob.subspan(a, b - a), parametry), 1))
    wynik.push_back({siatka.czas(bieg.poczatek + a), siatka.czas(bieg.koniec + a)});
  return wynik;
}

}  // namespace muravel
