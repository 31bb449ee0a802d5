/*
 * Turns an edit counted in samples into what a timeline of whole frames needs: the sources in use,
 * the stretches without a cut, what each camera or recorder has of them, and how many frames each
 * file must hold. Sekwencja picks its reference source first, because that picture's frame rate
 * governs the rounding that follows, and then walks the pieces to see how far each file is used.
 * Cameras and recorders both go through pokrycie, which compares ranges in the main recording's
 * samples.
 */
#include "export/montaz_eksportu.h"

#include <algorithm>
#include <cmath>

#include "wspolne/liczby.h"

namespace muravel {
namespace {

constexpr double prawie_nic = 1e-6;  // of a frame: what arithmetic adds by itself

OdcinekCiagly odcinek_klipu(const ElementOsi& klip) {
  return {klip.w_nagraniu(), klip.dlugosc(), klip.pozycja};
}

// What a synchronised file recorded of a stretch.
std::optional<ElementOsi> pokrycie(const ZrodloEksportu& plik, const OdcinekCiagly& odcinek,
                                   std::uint64_t czestotliwosc) {
  const std::int64_t poczatek = odcinek.w_nagraniu, koniec = poczatek + odcinek.dlugosc;
  const ZakresProbek nagrane =
      zakres_na_osi(plik.opis.trwanie, plik.mapa.pliku(plik.poczatek()), czestotliwosc, koniec);
  const std::int64_t od = std::max(nagrane.poczatek.nr, poczatek);
  if (nagrane.koniec.nr <= od) return std::nullopt;
  // Only the start goes through the file's own clock. The length stays the main recording's, so
  // the piece fills the same number of samples on the output.
  const auto wejscie =
      najblizsza_calkowita(plik.czas(od, czestotliwosc) * static_cast<double>(czestotliwosc));
  return ElementOsi{od, 0, wejscie, wejscie + (nagrane.koniec.nr - od),
                    odcinek.pozycja + (od - poczatek)};
}

}  // namespace

std::vector<std::size_t> kolejnosc_zrodel(const MontazEksportu& montaz) {
  std::vector<std::size_t> kolejnosc;
  std::vector<bool> dodane(montaz.zrodla.size());
  const auto dodaj = [&](std::size_t nr) {
    if (!dodane[nr]) kolejnosc.push_back(nr);
    dodane[nr] = true;
  };
  // Sources stand in the order of their first use: pieces from 2, 0, 2 give 2, 0. With camera
  // tracks the unshown source 1 then follows.
  for (const ElementOsi& klip : montaz.klipy) dodaj(klip.indeks);
  if (montaz.wiele_kamer())
    for (std::size_t nr = 0; nr < montaz.zrodla.size(); ++nr) dodaj(nr);
  return kolejnosc;
}

std::vector<OdcinekCiagly> odcinki_ciagle(const MontazEksportu& montaz) {
  std::vector<OdcinekCiagly> odcinki;
  for (const ElementOsi& klip : montaz.klipy) {
    const OdcinekCiagly nowy = odcinek_klipu(klip);
    // A camera change breaks neither sum: pieces [0, 100) and [100, 250) placed at 0 and 100
    // become one stretch of 250. A jump in the recording or a gap on the output starts a new
    // stretch.
    const auto przedluza = [&](const OdcinekCiagly& o) {
      return o.w_nagraniu + o.dlugosc == nowy.w_nagraniu && o.pozycja + o.dlugosc == nowy.pozycja;
    };
    if (!odcinki.empty() && przedluza(odcinki.back()))
      odcinki.back().dlugosc += nowy.dlugosc;
    else
      odcinki.push_back(nowy);
  }
  return odcinki;
}

std::optional<ElementOsi> pokrycie_kamery(const MontazEksportu& montaz, std::size_t kamera,
                                          const OdcinekCiagly& odcinek) {
  const std::int64_t poczatek = odcinek.w_nagraniu;
  // Source 0 is the main recording itself, so it needs no map and its naOsi stays empty.
  if (kamera == 0) return ElementOsi{{}, 0, poczatek, poczatek + odcinek.dlugosc, odcinek.pozycja};
  auto element = pokrycie(montaz.zrodla[kamera], odcinek, montaz.czestotliwosc);
  if (element) element->indeks = kamera;
  return element;
}

std::int64_t najblizsza_klatka(double sekundy, const Ulamek& klatek_na_sekunde) {
  return najblizsza_calkowita(sekundy * static_cast<double>(klatek_na_sekunde.licznik) /
                              static_cast<double>(klatek_na_sekunde.mianownik));
}

std::size_t zrodlo_odniesienia(const MontazEksportu& montaz) {
  const std::vector<std::size_t> uzyte = kolejnosc_zrodel(montaz);
  std::vector<std::optional<StrumienWideo>> obrazy;
  // najlepszy_obraz answers with a place in obrazy, which runs parallel to uzyte, so the answer
  // has to go back through uzyte. That list must not be empty.
  for (const std::size_t nr : uzyte) obrazy.push_back(montaz.zrodla[nr].opis.obraz);
  return uzyte[najlepszy_obraz(obrazy).value_or(0)];
}

Sekwencja::Sekwencja(const MontazEksportu& montaz)
    : odniesienie(zrodlo_odniesienia(montaz)), czestotliwosc_(montaz.czestotliwosc) {
  if (const auto& obraz = montaz.zrodla[odniesienie].opis.obraz) {
    ma_obraz = true;
    klatek_na_sekunde = dokladne_klatki(obraz->klatek_na_sekunde);
    szerokosc = obraz->szerokosc;
    wysokosc = obraz->wysokosc;
  }
  // Rounded once, after adding: three pieces of 0.4 frames would each round to nothing, but
  // together they make 1.
  std::int64_t probek = 0;
  for (const ElementOsi& klip : montaz.klipy) probek += klip.dlugosc();
  klatek = klatki(sekundy(probek));
  zbierz_uzycie(montaz);
}

void Sekwencja::zbierz_uzycie(const MontazEksportu& montaz) {
  for (const ZrodloEksportu& plik : montaz.zrodla) zrodla.push_back({plik.opis.trwanie});
  for (const ZrodloEksportu& plik : montaz.zewnetrzne) zewnetrzne.push_back({plik.opis.trwanie});
  // A piece can't begin before the frame that lies at `od` seconds of its file.
  const auto zmiesc = [&](Uzycie& plik, const ElementOsi& element, double od = 0) {
    const double przed =
        od * static_cast<double>(klatek_na_sekunde.licznik) / klatek_na_sekunde.mianownik;
    // At 25 frames a second a start at 0.05 s is frame 1.25 and counts as 2, while prawie_nic
    // keeps 25.0000001 from becoming 26. The zeros passed to klatki affect only wejscie, which the
    // length ignores.
    plik.klatek = std::max(plik.klatek, nasycona<std::int64_t>(std::ceil(przed - prawie_nic)) +
                                            klatki(element, 0, 0, 0).dlugosc());
  };
  for (const ElementOsi& klip : montaz.klipy) {
    const std::int64_t koniec = klip.w_nagraniu() + klip.dlugosc();
    // The picture's source is used up to wyjscie, the sound's up to the same moment in the main
    // recording. Both pairs are equal unless the piece is a camera's.
    for (const auto& [nr, ostatnia] :
         {std::pair{klip.indeks, klip.wyjscie}, {klip.zrodlo_dzwieku(), koniec}}) {
      zrodla[nr].trwanie =
          std::max(zrodla[nr].trwanie, montaz.zrodla[nr].w_pliku(sekundy(ostatnia)));
      zmiesc(zrodla[nr], klip);
    }
    for (std::size_t i = 0; i < zewnetrzne.size(); ++i) {
      const ZrodloEksportu& plik = montaz.zewnetrzne[i];
      if (const auto kawalek = nagrane(plik, klip))
        zmiesc(zewnetrzne[i], kawalek->element, plik.w_pliku(kawalek->czas));
    }
  }
  if (!montaz.wiele_kamer()) return;
  // Camera tracks hold whole stretches, which can be longer than any piece of the cut, and also
  // cameras that the cut doesn't show.
  for (const OdcinekCiagly& odcinek : odcinki_ciagle(montaz))
    for (std::size_t nr = 0; nr < zrodla.size(); ++nr)
      if (const auto element = pokrycie_kamery(montaz, nr, odcinek)) zmiesc(zrodla[nr], *element);
}

double Sekwencja::sekundy(std::int64_t probki) const {
  return static_cast<double>(probki) / static_cast<double>(czestotliwosc_);
}

// Both ends are rounded from their positions, not the length: with 1920 samples to a frame, a
// piece ending at 2900 and the next one starting there both get frame 2. The in point is held
// below koniec first and above `od` last, so `od` wins when the piece is longer than the file.
KlatkiElementu Sekwencja::klatki(const ElementOsi& element, double czas, std::int64_t od,
                                 std::int64_t koniec) const {
  KlatkiElementu k{.start = klatki(sekundy(element.pozycja)),
                   .koniec = klatki(sekundy(element.pozycja + element.dlugosc()))};
  // Rounded on its own, the in point could put the piece's end behind the file's.
  k.wejscie = std::max(std::min(klatki(czas), koniec - k.dlugosc()), od);
  return k;
}

std::optional<Sekwencja::Nagrane> Sekwencja::nagrane(const ZrodloEksportu& rejestrator,
                                                     const ElementOsi& klip) const {
  auto element = pokrycie(rejestrator, odcinek_klipu(klip), czestotliwosc_);
  if (!element) return std::nullopt;
  const double klatka = SiatkaKlatek{klatek_na_sekunde, czestotliwosc_}.probek_na_klatke();
  const auto spoznienie = static_cast<double>(*element->naOsi - klip.w_nagraniu());
  // With 1920 samples to a frame, a recorder 2000 samples late is 1.04 frames behind, so it starts
  // 2 frames, or 3840 samples, after the clip and loses its first 1840.
  const std::int64_t od =
      klip.w_nagraniu() +
      najblizsza_calkowita(std::ceil(spoznienie / klatka - prawie_nic) * klatka);
  const std::int64_t dalej = od - *element->naOsi;
  if (dalej >= element->dlugosc()) return std::nullopt;
  // The three starts move together and wyjscie stays, so the piece gets shorter but still ends
  // where it did.
  element->naOsi = od;
  element->wejscie += dalej;
  element->pozycja += dalej;
  return Nagrane{*element, rejestrator.czas(od, czestotliwosc_)};
}

}  // namespace muravel
