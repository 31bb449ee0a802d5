#include "audio/sklejka.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "support/liczenie.h"
#include "wspolne/liczby.h"

namespace muravel {
namespace {

constexpr double cisza = 0.001;  // -60 dB of full scale: nothing below it can click

// From 0 to 1 over `dlugosc` frames, as half a wave of a cosine; then 1.
double narastajace(std::int64_t ramka, std::int64_t dlugosc) {
  if (ramka >= dlugosc) return 1;
  const double czesc = (static_cast<double>(ramka) + 0.5) / static_cast<double>(dlugosc);
  return 0.5 - 0.5 * std::cos(czesc * std::numbers::pi);
}

// The frames whose level counts at a joint.
std::int64_t okno_poziomu(const ZrodloDzwieku& zrodlo) {
  return std::int64_t{zrodlo.czestotliwosc()} * 25 / 1000;
}

// No fade is longer.
std::int64_t najdluzsze_przejscie(const ZrodloDzwieku& zrodlo) {
  return std::max<std::int64_t>(2, std::int64_t{zrodlo.czestotliwosc()} * 40 / 1000);
}

// The root mean square of the mean of all channels.
double poziom(ZrodloDzwieku& zrodlo, std::int64_t od, std::int64_t koniec) {
  od = std::max<std::int64_t>(od, 0);
  return std::sqrt(srednia_kwadratow(do_mono(zrodlo.czytaj(od, koniec - od))));
}

// Frames of a fade between two levels: a millisecond for every 0.8 dB, from 8 to 40.
std::int64_t dlugosc_przejscia(double poziom, double drugi, std::uint32_t czestotliwosc) {
  const double decybele = 20 * std::log10(std::max(poziom, 1e-9) / std::max(drugi, 1e-9));
  const double ms = std::min(std::max(8.0, std::floor(std::abs(decybele) / 0.8 + 0.5)), 40.0);
  return std::max<std::int64_t>(2, nasycona<std::int64_t>(ms * czestotliwosc / 1000));
}

}  // namespace

Sklejka::Sklejka(ZrodloDzwieku& zrodlo, const std::vector<Seg>& segmenty, SkokWstecz skok_wstecz)
    : zrodlo_(zrodlo), poczatki_{0}, skok_wstecz_(skok_wstecz) {
  for (Seg seg : segmenty) {
    if (!seg.cisza) {
      seg.r0 = std::clamp<std::int64_t>(seg.r0, 0, zrodlo.ramek());
      seg.r1 = std::min(seg.r1, zrodlo.ramek());
    }
    if (seg.r0 >= seg.r1) continue;
    kawalki_.push_back(seg);
    poczatki_.push_back(poczatki_.back() + seg.r1 - seg.r0);
  }
  przejscia_.resize(kawalki_.size());
}

Kanaly Sklejka::czytaj(std::int64_t od, std::int64_t ile) {
  const Odcinek odcinek = istniejacy(od, ile);
  const std::int64_t koniec = odcinek.od + odcinek.ile;
  Kanaly wynik(kanalow(), std::vector<float>(static_cast<std::size_t>(odcinek.ile)));
  const auto za_pierwszym = std::ranges::upper_bound(poczatki_, odcinek.od);
  for (std::size_t nr = za_pierwszym - poczatki_.begin() - 1;
       nr < kawalki_.size() && poczatki_[nr] < koniec; ++nr) {
    if (kawalki_[nr].cisza) continue;
    const std::int64_t poczatek = std::max(poczatki_[nr], odcinek.od);
    const Kanaly dzwiek =
        kawalek(nr, poczatek - poczatki_[nr], std::min(poczatki_[nr + 1], koniec) - poczatki_[nr]);
    for (std::size_t k = 0; k < wynik.size(); ++k)
      std::ranges::copy(dzwiek[k], wynik[k].begin() + (poczatek - odcinek.od));
  }
  return wynik;
}

// The frames [od, koniec) of a piece, faded where they have to be.
Kanaly Sklejka::kawalek(std::size_t nr, std::int64_t od, std::int64_t koniec) {
  const Seg& seg = kawalki_[nr];
  const std::int64_t dlugosc = seg.r1 - seg.r0, brzeg = najdluzsze_przejscie(zrodlo_);
  // Sources that are read straight from a film look for every place: first what lies behind the
  // cut, then what lies ahead.
  const std::int64_t przenikanie = od < brzeg ? this->przenikanie(nr) : 0;
  const std::int64_t narastanie = od < brzeg ? this->narastanie(nr) : 0;
  const std::int64_t opadanie = koniec > dlugosc - brzeg ? this->opadanie(nr) : 0;
  const Kanaly* const poprzedni = od < przenikanie ? &ciag_dalszy(nr) : nullptr;
  Kanaly dzwiek = zrodlo_.czytaj(seg.r0 + od, koniec - od);

  for (std::int64_t ramka = od; ramka < std::min(przenikanie, koniec); ++ramka) {
    const double kat =
        static_cast<double>(ramka) / static_cast<double>(przenikanie - 1) * (std::numbers::pi / 2);
    const double stary = std::cos(kat), nowy = std::sin(kat);
    for (std::size_t k = 0; k < dzwiek.size(); ++k) {
      float& probka = dzwiek[k][static_cast<std::size_t>(ramka - od)];
      probka = static_cast<float>(stary * (*poprzedni)[k][static_cast<std::size_t>(ramka)] +
                                  nowy * probka);
    }
  }
  if (narastanie > 0 || opadanie > 0) {
    for (std::int64_t ramka = od; ramka < koniec; ++ramka) {
      const double wzmocnienie =
          narastajace(ramka, narastanie) * narastajace(dlugosc - 1 - ramka, opadanie);
      for (auto& kanal : dzwiek) {
        float& probka = kanal[static_cast<std::size_t>(ramka - od)];
        probka = static_cast<float>(probka * wzmocnienie);
      }
    }
  }
  return dzwiek;
}

// What the source goes on with after the piece before, as far as any crossfade may need it.
const Kanaly& Sklejka::ciag_dalszy(std::size_t nr) {
  if (ciag_dalszy_.nr != nr)
    ciag_dalszy_ = {nr, zrodlo_.czytaj(kawalki_[nr - 1].r1, najdluzsze_przejscie(zrodlo_))};
  return ciag_dalszy_.dzwiek;
}

std::int64_t Sklejka::przenikanie(std::size_t nr) {
  auto& dlugosc = przejscia_[nr].przenikanie;
  if (!dlugosc) dlugosc = zmierz_przenikanie(nr);
  return *dlugosc;
}

// A piece fades where silence touches it, and where a jump can't be crossfaded.
std::int64_t Sklejka::narastanie(std::size_t nr) {
  auto& dlugosc = przejscia_[nr].narastanie;
  const std::int64_t okno = okno_poziomu(zrodlo_);
  if (!dlugosc) dlugosc = rozdzielone(nr) ? zmierz_brzeg(nr, 0, okno) : 0;
  return *dlugosc;
}

std::int64_t Sklejka::opadanie(std::size_t nr) {
  auto& dlugosc = przejscia_[nr].opadanie;
  const std::int64_t ramek = kawalki_[nr].r1 - kawalki_[nr].r0;
  const std::int64_t okno = std::min(okno_poziomu(zrodlo_), ramek);
  if (!dlugosc) dlugosc = rozdzielone(nr + 1) ? zmierz_brzeg(nr, ramek - okno, okno) : 0;
  return *dlugosc;
}

// 0 unless the source goes on after the piece before and this one lies further ahead in it.
std::int64_t Sklejka::zmierz_przenikanie(std::size_t nr) {
  if (nr == 0 || kawalki_[nr - 1].cisza) return 0;
  const std::int64_t wyjscie = kawalki_[nr - 1].r1, wejscie = kawalki_[nr].r0;
  if (wyjscie >= wejscie) return 0;
  const std::int64_t okno = okno_poziomu(zrodlo_);
  const double przed = poziom(zrodlo_, wyjscie - okno, wyjscie);
  ciag_dalszy(nr);
  const double po = poziom(zrodlo_, wejscie, wejscie + okno);
  const std::int64_t dlugosc = std::min({dlugosc_przejscia(przed, po, czestotliwosc()),
                                         wejscie - wyjscie, (kawalki_[nr].r1 - wejscie) / 2});
  return dlugosc > 1 ? dlugosc : 0;
}

// The fade between silence and the frames [od, od + ile) of a piece.
std::int64_t Sklejka::zmierz_brzeg(std::size_t nr, std::int64_t od, std::int64_t ile) {
  const auto& [r0, r1, pauza] = kawalki_[nr];
  const double glosnosc = poziom(zrodlo_, r0 + od, std::min(r0 + od + ile, r1));
  if (glosnosc <= cisza) return 0;
  return std::min(dlugosc_przejscia(glosnosc, cisza, czestotliwosc()), (r1 - r0) / 2);
}

// Whether the pieces on both sides of the joint before this one have to fade by themselves.
bool Sklejka::rozdzielone(std::size_t nr) {
  if (nr == 0 || nr == kawalki_.size()) return false;
  const Seg &poprzedni = kawalki_[nr - 1], &nastepny = kawalki_[nr];
  if (poprzedni.cisza || nastepny.cisza) return true;
  return skok_wstecz_ == SkokWstecz::wyciszony && poprzedni.r1 != nastepny.r0 &&
         przenikanie(nr) == 0;
}

std::optional<std::size_t> Sklejka::ktory_kawalek(std::int64_t ramka) const {
  if (ramka < 0 || ramka >= ramek()) return std::nullopt;
  return std::ranges::upper_bound(poczatki_, ramka) - poczatki_.begin() - 1;
}

std::optional<std::int64_t> Sklejka::w_zrodle(std::int64_t ramka) const {
  const auto nr = ktory_kawalek(ramka);
  if (!nr || kawalki_[*nr].cisza) return std::nullopt;
  return kawalki_[*nr].r0 + ramka - poczatki_[*nr];
}

std::optional<std::int64_t> Sklejka::ze_zrodla(std::int64_t ramka, std::int64_t blisko) const {
  std::optional<std::int64_t> najblizsza;
  for (std::size_t nr = 0; nr < kawalki_.size(); ++nr) {
    const Seg& seg = kawalki_[nr];
    if (seg.cisza || ramka < seg.r0 || ramka >= seg.r1) continue;
    const std::int64_t tutaj = poczatki_[nr] + ramka - seg.r0;
    if (!najblizsza || std::abs(tutaj - blisko) < std::abs(*najblizsza - blisko))
      najblizsza = tutaj;
  }
  return najblizsza;
}

std::vector<Seg> w_tempie(std::vector<Seg> segmenty, std::uint64_t z, std::uint64_t na) {
  if (z == na || z == 0) return segmenty;
  const double krok = double(na) / double(z);
  for (Seg& seg : segmenty)
    for (std::int64_t* const ramka : {&seg.r0, &seg.r1})
      *ramka = najblizsza_calkowita(double(*ramka) * krok);
  return segmenty;
}

}  // namespace muravel
