#include "export/eksport_wideo.h"

#include <algorithm>
#include <map>

#include <fmt/format.h>

#include "media/blad_eksportu.h"
#include "wspolne/bledy.h"
#include "wspolne/liczby.h"

namespace muravel {
namespace {

// Of the recordings that the film shows, the one that decides what it looks like.
StrumienWideo wzor_obrazu(const ZlecenieWideo& zlecenie) {
  std::vector<std::optional<StrumienWideo>> obrazy(zlecenie.zrodla.size());
  for (const ElementOsi& element : zlecenie.elementy)
    obrazy.at(element.indeks) = zlecenie.zrodla[element.indeks].opis.obraz;
  const auto najlepszy = najlepszy_obraz(obrazy);
  if (!najlepszy) throw BladEksportu::bez_obrazu();
  return *obrazy[*najlepszy];
}

// Bits per second: more for more pixels and frames, and never less than the recording had.
std::int64_t przeplywnosc(const StrumienWideo& obraz) {
  const std::uint32_t bok = std::min(obraz.szerokosc, obraz.wysokosc);
  const double podstawa = bok < 1081 ? 10e6 : bok < 1441 ? 16e6 : 45e6;
  const double dla_tempa = std::clamp(obraz.klatek_na_sekunde / 30, 1.0, 2.0);
  return std::max(nasycona<std::int64_t>(podstawa * dla_tempa), obraz.przeplywnosc.value_or(0));
}

UstawieniaFilmu ustawienia_filmu(const ZlecenieWideo& zlecenie, const StrumienWideo& wzor) {
  Barwy barwy = wzor.barwy;
  if (barwy.macierz == 0) barwy.macierz = 1;  // RGB needs none, the film does: BT.709
  return {.kodek = zlecenie.kodek,
          .szerokosc = static_cast<int>(wzor.szerokosc / 2 * 2),
          .wysokosc = static_cast<int>(wzor.wysokosc / 2 * 2),
          .piksel = wzor.piksel,
          .klatek_na_sekunde = dokladne_klatki(wzor.klatek_na_sekunde),
          .przeplywnosc = przeplywnosc(wzor),
          .alfa = wzor.alfa,
          .barwy = barwy};
}

// The pictures of the edit, asked for in the order of time.
class ObrazOsi {
 public:
  ObrazOsi(const ZlecenieWideo& zlecenie, const FormatObrazu& format);

  Obraz w_probce(std::int64_t probka);

 private:
  Obraz z_elementu(const ElementOsi& element, std::int64_t probka);

  const ZlecenieWideo& zlecenie_;
  FormatObrazu format_;
  Obraz czarny_;
  std::vector<ElementOsi> elementy_;               // in the order of the output
  std::size_t nr_ = 0;                             // the first that hasn't ended
  std::map<std::uint64_t, std::size_t> ostatni_;   // element of each source
  std::map<std::uint64_t, ZrodloObrazu> otwarte_;  // sources that are still needed
};

ObrazOsi::ObrazOsi(const ZlecenieWideo& zlecenie, const FormatObrazu& format)
    : zlecenie_(zlecenie),
      format_(format),
      czarny_(klatka_czarna(format)),
      elementy_(zlecenie.elementy.begin(), zlecenie.elementy.end()) {
  std::ranges::stable_sort(elementy_, {}, &ElementOsi::pozycja);
  for (std::size_t i = 0; i < elementy_.size(); ++i) ostatni_[elementy_[i].indeks] = i;
}

Obraz ObrazOsi::w_probce(std::int64_t probka) {
  while (nr_ < elementy_.size() && elementy_[nr_].pozycja + elementy_[nr_].dlugosc() <= probka)
    ++nr_;
  // An open recording holds hundreds of megabytes, and an edit may have hundreds of clips.
  std::erase_if(otwarte_, [&](const auto& otwarte) { return ostatni_[otwarte.first] < nr_; });
  if (nr_ == elementy_.size() || elementy_[nr_].pozycja > probka) return czarny_;
  return z_elementu(elementy_[nr_], probka);
}

Obraz ObrazOsi::z_elementu(const ElementOsi& element, std::int64_t probka) {
  const ZrodloEksportu& zrodlo = zlecenie_.zrodla[element.indeks];
  if (!zrodlo.opis.obraz) return czarny_;  // a jingle among films
  auto otwarte = otwarte_.find(element.indeks);
  if (otwarte == otwarte_.end()) {
    const StrumienWideo& obraz = *zrodlo.opis.obraz;
    otwarte = otwarte_
                  .try_emplace(element.indeks, zrodlo.sciezka,
                               Obrobka{obraz.obrot, obraz.piksel, zrodlo.kolory, format_},
                               zlecenie_.przerwanie)
                  .first;
  }
  const std::int64_t w_zrodle = probka - element.pozycja + element.wejscie;
  return otwarte->second.klatka(static_cast<double>(w_zrodle) / zlecenie_.czestotliwosc);
}

// The film lasts as long as its sound; a silent one as its pictures.
std::int64_t dlugosc_filmu(const ZlecenieWideo& zlecenie, bool slychac) {
  if (slychac) {
    const auto ramek = static_cast<std::uint64_t>(zlecenie.dzwiek->ramek());
    return static_cast<std::int64_t>(ramek * zlecenie.czestotliwosc /
                                     zlecenie.dzwiek->czestotliwosc());
  }
  std::int64_t koniec = 0;
  for (const ElementOsi& element : zlecenie.elementy)
    koniec = std::max(koniec, element.pozycja + element.dlugosc());
  return koniec;
}

}  // namespace

bool za_duzy_na_mp4(std::uint32_t szerokosc, std::uint32_t wysokosc) {
  const auto [mniejszy, wiekszy] = std::minmax(szerokosc, wysokosc);
  return wiekszy > 4096 || mniejszy > 2160;
}

WynikWideo eksport_wideo(const ZlecenieWideo& zlecenie, const std::filesystem::path& cel) {
  if (zlecenie.elementy.empty()) throw BladEksportu(bledy::nic_do_eksportu);
  const StrumienWideo wzor = wzor_obrazu(zlecenie);
  if (zlecenie.kodek == KodekWideo::h264 && za_duzy_na_mp4(wzor.szerokosc, wzor.wysokosc))
    throw BladEksportu(bledy::za_duzy_na_mp4,
                       {std::to_string(wzor.szerokosc), std::to_string(wzor.wysokosc)});
  const auto siatka = czas_klatki(wzor.klatek_na_sekunde, zlecenie.czestotliwosc);
  if (!siatka) throw BladEksportu::bez_obrazu();

  const bool slychac = zlecenie.dzwiek && zlecenie.dzwiek->kanalow() > 0;
  const std::int64_t dlugosc = dlugosc_filmu(zlecenie, slychac);
  const std::int64_t klatek = indeks_klatki(*siatka, dlugosc - 1) + 1;

  const UstawieniaFilmu ustawienia = ustawienia_filmu(zlecenie, wzor);
  PisarzFilmu film(cel, ustawienia, slychac ? zlecenie.dzwiek : nullptr, zlecenie.przerwanie);
  ObrazOsi os(zlecenie, film.format());
  for (std::int64_t j = 0; j < klatek; ++j) {
    // A quarter into the frame: a cut that isn't quite on the grid falls on the right side. The
    // last frame may be shorter than that.
    const std::int64_t od = siatka->poczatek(j);
    const std::int64_t cwierc = od + (siatka->poczatek(j + 1) - od) / 4;
    film.dodaj(os.w_probce(std::min(cwierc, dlugosc - 1)));
  }
  film.zakoncz();
  return {film.koder(), ustawienia.przeplywnosc, klatek,
          static_cast<std::uint32_t>(ustawienia.szerokosc),
          static_cast<std::uint32_t>(ustawienia.wysokosc)};
}

}  // namespace muravel
