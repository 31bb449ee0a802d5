/*
 * Arranges an edit as tracks of frame-counted pieces, over one list of files that the pieces refer
 * to by index. Ukladanie fills that list first, then adds the picture tracks when the edit has a
 * picture, then the main sound and the synchronised recorders. Each piece passes through dodaj,
 * which turns its place into frames with the Sekwencja. The montage and the Sekwencja have to
 * belong together, since their sources are matched by index.
 */
#include "export/uklad_fcp7.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

#include "wspolne/tekst.h"

namespace muravel {
namespace {

class Ukladanie {
 public:
  Ukladanie(const MontazEksportu& montaz, const Sekwencja& sekwencja)
      : montaz_(montaz), sekwencja_(sekwencja) {}

  // The result is moved out, so an object can do this only once. The cut is added after the
  // cameras and is therefore the last picture track.
  UkladFcp7 uloz() {
    zbierz_pliki();
    if (sekwencja_.ma_obraz) {
      if (montaz_.wiele_kamer()) uloz_kamery();
      uloz_ciecie();
    }
    uloz_dzwiek();
    uloz_dzwiek_zewnetrzny();
    return std::move(uklad_);
  }

 private:
  // `plik` is an index into uklad_.pliki, and `czas` counts from where the file's sound begins;
  // dodaj turns it into time in the file.
  struct Miejsce {
    std::size_t plik;
    double czas;  // its own
    ElementOsi element;
  };

  void zbierz_pliki() {
    const auto klatek = [&](const Uzycie& plik) {
      // The probed length may be too short for what the edit uses. dodaj limits in points by this
      // number, so too small a value would shift pieces.
      return std::max(sekwencja_.klatki(plik.trwanie), plik.klatek);
    };
    // Sources go first, so their indices are the same as in the montage. Recorder i follows at
    // zrodla.size() + i, which uloz_dzwiek_zewnetrzny relies on.
    for (std::size_t i = 0; i < montaz_.zrodla.size(); ++i)
      uklad_.pliki.push_back({fmt::format("muravel-source-{}", i + 1), montaz_.zrodla[i],
                              klatek(sekwencja_.zrodla[i]),
                              sekwencja_.klatki(montaz_.zrodla[i].opis.przesuniecie)});
    for (std::size_t i = 0; i < montaz_.zewnetrzne.size(); ++i)
      uklad_.pliki.push_back({fmt::format("muravel-ext-{}", i + 1), montaz_.zewnetrzne[i],
                              klatek(sekwencja_.zewnetrzne[i]), 0, true});
  }

  // Every camera as it ran, whatever the cut shows.
  void uloz_kamery() {
    const std::vector<OdcinekCiagly> odcinki = odcinki_ciagle(montaz_);
    for (std::size_t kamera = 0; kamera < montaz_.zrodla.size(); ++kamera) {
      const ZrodloEksportu& zrodlo = montaz_.zrodla[kamera];
      SciezkaFcp7& sciezka = uklad_.obraz.emplace_back();
      // Numbers follow the stretches, not the pieces: a camera that missed the second stretch has
      // ids ending in 1 and 3. One that missed all of them still keeps its empty track.
      for (std::size_t i = 0; i < odcinki.size(); ++i)
        if (const auto element = pokrycie_kamery(montaz_, kamera, odcinki[i]))
          dodaj(sciezka, {kamera, sekwencja_.sekundy(element->wejscie), *element},
                {.id = fmt::format("kamera{}-{}", kamera + 1, i + 1),
                 .nazwa = fmt::format("{} {}", tekst_sciezki(zrodlo.sciezka.stem()), i + 1),
                 .wlaczona = !zrodlo.wylaczone});
    }
  }

  void uloz_ciecie() {
    SciezkaFcp7& sciezka = uklad_.obraz.emplace_back();
    for (std::size_t i = 0; i < montaz_.klipy.size(); ++i) {
      const ElementOsi& klip = montaz_.klipy[i];
      const Miejsce miejsce{klip.indeks, sekwencja_.sekundy(klip.wejscie), klip};
      PozycjaFcp7 pozycja{.id = fmt::format("video-{}", i + 1), .nazwa = nazwa(miejsce, i)};
      // Only a picture from the same file as its sound carries the clip's number, which the sound
      // pieces use too. A camera's picture goes with sound from source 0 and stays without it.
      if (klip.indeks == klip.zrodlo_dzwieku()) pozycja.klip = i;
      dodaj(sciezka, miejsce, std::move(pozycja));
    }
  }

  void uloz_dzwiek() {
    std::size_t strumieni = 1;
    for (const std::size_t nr : kolejnosc_zrodel(montaz_))
      strumieni = std::max(strumieni, montaz_.zrodla[nr].opis.dzwiek.size());
    for (std::size_t strumien = 0; strumien < strumieni; ++strumien) {
      // One clip with two channels is enough to give the stream a second track. Mono clips then
      // leave a gap there, and channels beyond the second get no track.
      const bool stereo = std::ranges::any_of(montaz_.klipy, [&](const ElementOsi& klip) {
        return uklad_.pliki[klip.indeks].kanalow(strumien) > 1 ||
               uklad_.pliki[klip.zrodlo_dzwieku()].kanalow(strumien) > 1;
      });
      const std::string id = strumien == 0 ? "audio" : fmt::format("audio{}", strumien + 1);
      uloz_strumien(
          id, strumien, stereo ? 2 : 1, !montaz_.dzwiekWylaczony,
          [&](const ElementOsi& klip) -> std::optional<Miejsce> {
            // A camera's piece takes its sound from the main recording at naOsi: 96000 at 48000 Hz
            // means source 0 at 2 s, whatever the camera's own in point is.
            return Miejsce{klip.zrodlo_dzwieku(), sekwencja_.sekundy(klip.w_nagraniu()), klip};
          });
    }
  }

  void uloz_dzwiek_zewnetrzny() {
    for (std::size_t i = 0; i < montaz_.zewnetrzne.size(); ++i) {
      const ZrodloEksportu& zrodlo = montaz_.zewnetrzne[i];
      const std::size_t plik = montaz_.zrodla.size() + i;
      for (std::size_t strumien = 0; strumien < zrodlo.opis.dzwiek.size(); ++strumien) {
        std::string id = fmt::format("ext{}", i + 1);
        if (strumien > 0) id += fmt::format("-{}", strumien + 1);
        uloz_strumien(id, strumien, std::min<std::size_t>(uklad_.pliki[plik].kanalow(strumien), 2),
                      !zrodlo.wylaczone, [&](const ElementOsi& klip) -> std::optional<Miejsce> {
                        // The element may start later than the clip or be missing; the track then
                        // has a gap there.
                        const auto nagrane = sekwencja_.nagrane(zrodlo, klip);
                        if (!nagrane) return std::nullopt;
                        return Miejsce{plik, nagrane->czas, nagrane->element};
                      });
      }
    }
  }

  // One stream of every clip, a track for each of its channels.
  template <class F>
  void uloz_strumien(const std::string& id, std::size_t strumien, std::size_t kanalow,
                     bool wlaczony, F&& gdzie) {
    for (std::size_t kanal = 0; kanal < kanalow; ++kanal) {
      SciezkaFcp7& sciezka = uklad_.dzwiek.emplace_back();
      sciezka.strumien = strumien, sciezka.kanal = kanal, sciezka.kanalow = kanalow;
      for (std::size_t i = 0; i < montaz_.klipy.size(); ++i) {
        const std::optional<Miejsce> miejsce = gdzie(montaz_.klipy[i]);
        // kanalow gives 0 for a stream that the file lacks, so this skips missing streams as well
        // as missing channels.
        if (!miejsce || uklad_.pliki[miejsce->plik].kanalow(strumien) <= kanal) continue;
        // The first channel of clip 3 gets the id audio-3 and the second audior-3, so ids differ
        // between the tracks of one stream.
        dodaj(sciezka, *miejsce,
              {.id = fmt::format("{}{}-{}", id, kanal == 0 ? "" : "r", i + 1),
               .nazwa = nazwa(*miejsce, i),
               .wlaczona = wlaczony,
               .klip = i});
      }
    }
  }

  std::string nazwa(const Miejsce& miejsce, std::size_t klip) const {
    return fmt::format("{} {}", nazwa_pliku(uklad_.pliki[miejsce.plik].zrodlo.sciezka), klip + 1);
  }

  // Other programs refuse pieces without a frame.
  void dodaj(SciezkaFcp7& sciezka, const Miejsce& miejsce, PozycjaFcp7 pozycja) const {
    pozycja.plik = miejsce.plik;
    const PlikFcp7& plik = uklad_.pliki[miejsce.plik];
    // The in point is kept between 0 and the file's length in frames. A piece from 0.11 s to 0.13
    // s at 25 frames a second has both ends at frame 3, so it is left out.
    pozycja.klatki =
        sekwencja_.klatki(miejsce.element, plik.zrodlo.w_pliku(miejsce.czas), 0, plik.klatek);
    if (pozycja.klatki.dlugosc() > 0) sciezka.pozycje.push_back(std::move(pozycja));
  }

  // Only references are kept, so both objects must outlive this one.
  const MontazEksportu& montaz_;
  const Sekwencja& sekwencja_;
  UkladFcp7 uklad_;
};

}  // namespace

std::size_t PlikFcp7::kanalow(std::size_t strumien) const {
  const auto& dzwiek = zrodlo.opis.dzwiek;
  // A stream that exists counts as at least one channel, even when its description says 0, so that
  // 0 can mean no such stream.
  return strumien < dzwiek.size() ? std::max<std::size_t>(dzwiek[strumien].kanalow, 1) : 0;
}

UkladFcp7 uklad_fcp7(const MontazEksportu& montaz, const Sekwencja& sekwencja) {
  return Ukladanie(montaz, sekwencja).uloz();
}

}  // namespace muravel
