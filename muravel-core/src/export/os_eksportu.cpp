/*
 * Lays the kept ranges of a recording end to end on the output and cuts them into pieces of files.
 * segmenty_z_zakresow comes first and gives each segment its position. From that axis os_montazu
 * makes the pieces by clip, while tnij_na_ujeciach makes them by shown camera and falls back to
 * the main recording. Silences take up time on the axis but give no piece, so they remain as gaps
 * between positions, except where bez_przerw closes them.
 */
#include "export/os_eksportu.h"

#include <algorithm>
#include <tuple>

#include "wspolne/liczby.h"

namespace muravel {
namespace {

std::vector<ElementOsi> jedno_nagranie(const OsEksportu& os) {
  std::vector<ElementOsi> elementy;
  for (const OdcinekEksportu& odcinek : os.odcinki)
    if (!odcinek.cisza) elementy.push_back({{}, 0, odcinek.r0, odcinek.r1, odcinek.pozycja});
  return elementy;
}

// A segment gives a piece of every clip that it touches.
std::vector<ElementOsi> polaczone_klipy(const OsEksportu& os, std::span<const Klip> klipy) {
  std::vector<ElementOsi> elementy;
  for (const OdcinekEksportu& odcinek : os.odcinki) {
    if (odcinek.cisza) continue;
    for (std::size_t i = 0; i < klipy.size(); ++i) {
      // Clips lie one after another in the recording's samples, but a piece counts from its clip's
      // start. Segment [500, 2000) placed at 0 and clip [1000, 3000) share [1000, 2000), which
      // gives the clip's range [0, 1000) at position 500.
      const std::int64_t poczatek = klipy[i].r0;
      const std::int64_t od = std::max(odcinek.r0, poczatek);
      const std::int64_t koniec = std::min(odcinek.r1, klipy[i].r1);
      if (od < koniec)
        elementy.push_back(
            {{}, i, od - poczatek, koniec - poczatek, odcinek.pozycja + od - odcinek.r0});
    }
  }
  return elementy;
}

// One clip's pieces moved together.
std::vector<ElementOsi> bez_przerw(std::size_t indeks, std::span<const ElementOsi> wszystkie) {
  std::vector<ElementOsi> elementy;
  std::int64_t pozycja = 0;
  for (ElementOsi element : wszystkie) {
    if (element.indeks != indeks) continue;
    // Positions are counted anew from 0, which drops the other clips' pieces and the silences
    // alike.
    element.pozycja = pozycja;
    pozycja += element.dlugosc();
    elementy.push_back(element);
  }
  return elementy;
}

struct Zmiana {  // of the shown camera
  std::int64_t pozycja;
  std::int32_t kamera;
};

// The changes as samples, each at the start of its nearest frame.
std::vector<Zmiana> na_klatkach(std::span<const Ujecie> ujecia, double klatek_na_sekunde,
                                std::uint64_t czestotliwosc) {
  std::vector<Zmiana> zmiany;
  for (const Ujecie& ujecie : ujecia) {
    // Seconds go to the nearest frame and from there to samples: 1.03 s at 25 frames a second is
    // 25.75, so frame 26, which at 48000 Hz is sample 49920. Rounding keeps the order, so `ujecia`
    // has to be sorted by `od` for the search in tnij_na_ujeciach.
    const auto klatka = static_cast<double>(najblizsza_calkowita(ujecie.od * klatek_na_sekunde));
    zmiany.push_back(
        {najblizsza_calkowita(klatka / klatek_na_sekunde * static_cast<double>(czestotliwosc)),
         ujecie.kamera});
  }
  return zmiany;
}

// The main recording's samples [od, koniec) as a camera recorded them, if it recorded them all but
// for `klatka` seconds: changes lie on frames, a film may begin or end beside one.
std::optional<ElementOsi> z_kamery(std::span<const ZrodloEksportu> kamery, std::size_t nr,
                                   std::int64_t od, std::int64_t koniec, double klatka,
                                   std::uint64_t czestotliwosc) {
  // Camera 0 and numbers without a source give nothing here, and the caller's fallback then takes
  // the main recording.
  if (nr == 0 || nr >= kamery.size()) return std::nullopt;
  const ZrodloEksportu& kamera = kamery[nr];
  const auto hz = static_cast<double>(czestotliwosc);
  const auto& zgodne = kamera.mapa.zgodne;
  if (double(od) / hz < zgodne.start || double(koniec) / hz > zgodne.end) return std::nullopt;
  const double czas = kamera.czas(od, czestotliwosc);
  const double za = kamera.w_pliku(kamera.czas(koniec, czestotliwosc));
  // The film may miss less than one frame at either end: at 25 frames a second 0.03 s is accepted,
  // 0.05 s is not. Written as a negated condition, it also refuses values that are not numbers.
  if (!(kamera.w_pliku(czas) > -klatka && kamera.opis.trwanie > za - klatka)) return std::nullopt;
  const std::int64_t wejscie = najblizsza_calkowita(czas * hz);
  // The position is left at 0 for the caller to fill in.
  return ElementOsi{od, nr, wejscie, wejscie + (koniec - od), 0};
}

}  // namespace

OsEksportu segmenty_z_zakresow(std::span<const Seg> segmenty, std::uint64_t czestotliwosc) {
  OsEksportu os{{}, czestotliwosc, 0};
  for (const Seg& seg : segmenty) {
    // Empty and reversed ranges are left out, and so are those whose length or end on the output
    // would overflow. The length has to be computed first, since the second check adds it. Ranges
    // [0, 100), a silent [100, 150) and [200, 260) land at 0, 100 and 150, with a total of 210.
    std::int64_t dlugosc, koniec;
    if (seg.r0 >= seg.r1 || __builtin_sub_overflow(seg.r1, seg.r0, &dlugosc) ||
        __builtin_add_overflow(os.dlugosc, dlugosc, &koniec))
      continue;
    os.odcinki.push_back({seg.r0, seg.r1, os.dlugosc, seg.cisza});
    os.dlugosc = koniec;
  }
  return os;
}

std::vector<std::vector<ElementOsi>> os_montazu(const OsEksportu& os, std::span<const Klip> klipy,
                                                Pliki pliki) {
  const std::vector<ElementOsi> elementy =
      klipy.size() < 2 ? jedno_nagranie(os) : polaczone_klipy(os, klipy);
  std::vector<std::vector<ElementOsi>> osie;
  if (klipy.size() < 2 || pliki == Pliki::jeden)
    osie.push_back(elementy);
  else
    for (std::size_t i = 0; i < klipy.size(); ++i) osie.push_back(bez_przerw(i, elementy));
  // After this a timeline's place in the list no longer tells its clip; the `indeks` of its
  // elements does.
  std::erase_if(osie, [](const auto& elementy) { return elementy.empty(); });
  return osie;
}

std::vector<ElementOsi> tnij_na_ujeciach(const OsEksportu& os, std::span<const Ujecie> ujecia,
                                         std::span<const ZrodloEksportu> kamery,
                                         double klatek_na_sekunde) {
  // Zero, negative and not-a-number rates would spoil the divisions below.
  if (!(klatek_na_sekunde > 0)) klatek_na_sekunde = 25;
  const std::vector<Zmiana> zmiany = na_klatkach(ujecia, klatek_na_sekunde, os.czestotliwosc);
  std::vector<ElementOsi> elementy;
  for (const OdcinekEksportu& odcinek : os.odcinki) {
    if (odcinek.cisza) continue;
    for (std::int64_t od = odcinek.r0, koniec; od < odcinek.r1; od = koniec) {
      // The search finds the first change strictly after `od`, so `koniec` is always greater than
      // `od` and the loop moves on. With changes at 0 and 400, segment [0, 1000) gives [0, 400)
      // and [400, 1000).
      const auto nastepna = std::ranges::upper_bound(zmiany, od, {}, &Zmiana::pozycja);
      koniec = nastepna == zmiany.end() ? odcinek.r1 : std::min(nastepna->pozycja, odcinek.r1);
      std::int32_t kamera = 0;
      if (!zmiany.empty())  // the first one also shows what lies before it
        kamera = nastepna == zmiany.begin() ? nastepna->kamera : std::prev(nastepna)->kamera;
      // A negative camera shows nothing. Later pieces keep their place, because positions are
      // computed from the segment and not from the previous piece.
      if (kamera < 0) continue;
      ElementOsi element = z_kamery(kamery, static_cast<std::size_t>(kamera), od, koniec,
                                    1 / klatek_na_sekunde, os.czestotliwosc)
                               .value_or(ElementOsi{od, 0, od, koniec, 0});
      element.pozycja = odcinek.pozycja + (od - odcinek.r0);
      elementy.push_back(element);
    }
  }
  return elementy;
}

std::optional<std::size_t> najlepszy_obraz(std::span<const std::optional<StrumienWideo>> obrazy) {
  // Tuples compare from the left, so the frame rate matters only between equal pixel counts. The
  // product is widened to 64 bits before multiplying. On a full tie the earlier source stays.
  const auto jakosc = [](const StrumienWideo& obraz) {
    return std::tuple{std::uint64_t{obraz.szerokosc} * obraz.wysokosc, obraz.klatek_na_sekunde,
                      obraz.przeplywnosc.value_or(0)};
  };
  std::optional<std::size_t> najlepszy;
  for (std::size_t i = 0; i < obrazy.size(); ++i)
    if (obrazy[i] && (!najlepszy || jakosc(*obrazy[i]) > jakosc(*obrazy[*najlepszy])))
      najlepszy = i;
  return najlepszy;
}

}  // namespace muravel
