/*
 * Works out from the edit's segments which words are still kept, and builds the list of markers
 * that stand between them. Coverage and markers are made on demand and kept in wyliczone_ with the
 * versions they were made for, so even const methods write there. The markers depend on the
 * coverage, which must therefore be brought up to date first. The selection is kept apart from
 * this: its setters tell the listeners, while reading the selected words can itself drop them
 * after an edit.
 */
#include "interface/model/tekst.h"

#include "wspolne/liczby.h"

namespace muravel::interfejs {

using namespace std::chrono_literals;

const Pokrycie& Transkrypcja::pokrycieMontazu() const {
  if (wyliczone_.segments != montaz_.segments().wersja()) {
    wyliczone_.segments = montaz_.segments().wersja();
    wyliczone_.pokrycie = Pokrycie(montaz_.segments().lista());
    // A new coverage also outdates the markers. Zero makes cieciaWTekscie count them again even if
    // the analysis has kept its version.
    wyliczone_.ciecia = 0;
  }
  return wyliczone_.pokrycie;
}

bool Transkrypcja::slowoZostaje(int i, const Pokrycie& pokrycie) const {
  if (i < 0 || i >= nagranie_.ileSlow()) return false;
  const auto [start, end] = nagranie_.zasiegSlowa(i);
  const auto probka = [&](double czas) {
    return Probka{nasycona<std::int64_t>(czas * nagranie_.sampleRate())};
  };
  // Only the first half second counts, so a long word with its end cut off still stays. At 48000
  // samples per second a word from 1.0 to 2.0 s is judged by samples 48000 to 72000, of which more
  // than 6000 must be kept.
  const ZakresProbek poczatek{probka(start), probka(std::min(end, start + 0.5))};
  // A word too short to span a sample would lead to a division by zero below, so its one starting
  // sample decides.
  if (poczatek.pusty()) return pokrycie.ile({poczatek.poczatek, poczatek.poczatek + 1}) > 0;
  return static_cast<double>(pokrycie.ile(poczatek)) / static_cast<double>(poczatek.dlugosc()) >
         0.25;
}

bool Transkrypcja::slychacSlowo(int i, const Pokrycie& pokrycie) const {
  if (!slowoZostaje(i, pokrycie)) return false;
  const ZakresProbek slowo = nagranie_.probkiSlowa(i);
  const std::int64_t ile = pokrycie.ile(slowo);
  // More than a tenth of a second is enough for a long word; a short one needs more than half of
  // itself. At 48000 per second that is over 4800 samples, or over 3600 for a word of 7200.
  return ile > nagranie_.sampleRate() / 10 || 2 * ile > slowo.dlugosc();
}

std::optional<int> Transkrypcja::slowoPodGlowica() const {
  const auto czas = glowica_.rawTime();
  if (!czas) return std::nullopt;
  const int i = nagranie_.slowoKonczaceSiePo(*czas);
  // The word found by its end may not have begun yet: then the playhead is in the gap before it,
  // and there is no word under it.
  if (i >= nagranie_.ileSlow() || nagranie_.zasiegSlowa(i).start > *czas || !slowoZostaje(i))
    return std::nullopt;
  return i;
}

std::optional<int> Transkrypcja::slowoPrzedGlowica() const {
  const auto czas = glowica_.rawTime();
  if (!czas || nagranie_.ileSlow() == 0) return std::nullopt;
  // In front of the first word the index would be negative; the first word is taken instead.
  return std::max(nagranie_.slowoPrzed(*czas + 0.000001), 0);
}

const std::vector<CiecieWTekscie>& Transkrypcja::cieciaWTekscie() const {
  // Has to come before the comparison, because it resets the marker version when the segments have
  // changed.
  pokrycieMontazu();
  if (wyliczone_.ciecia != ciecia_.wersja()) {
    wyliczone_.ciecia = ciecia_.wersja();
    std::vector<CiecieWTekscie> nowe = policzCiecia();
    // The same ones may have other confidences, which can be seen too.
    const auto teSame = [](const CiecieWTekscie& a, const CiecieWTekscie& b) {
      return a == b && a.pewnosc == b.pewnosc;
    };
    if (!std::ranges::equal(nowe, wyliczone_.znaczniki, teSame))
      wyliczone_.wersjaZnacznikow = nowaWersja();
    wyliczone_.znaczniki = std::move(nowe);
  }
  return wyliczone_.znaczniki;
}

std::uint64_t Transkrypcja::wersjaCiec() const {
  cieciaWTekscie();
  return wyliczone_.wersjaZnacznikow;
}

std::vector<CiecieWTekscie> Transkrypcja::policzCiecia() const {
  std::vector<CiecieWTekscie> wynik;
  if (nagranie_.ileSlow() == 0) return wynik;
  // The word is looked up from the marker's start in the source. Pauses pass the same sample
  // twice, which gives length 0, and set their real length afterwards.
  const auto znacznik = [&](RodzajZnacznika rodzaj, std::int64_t od, std::int64_t to) {
    return CiecieWTekscie{.rodzaj = rodzaj,
                          .slowoPrzed = nagranie_.slowoPrzed(nagranie_.czas(od)),
                          .od = od,
                          .do_ = to,
                          .dlugosc = nagranie_.czas(to - od)};
  };

  // What was removed: before the first, between and after the last kept range.
  const auto& zakresy = pokrycieMontazu().zakresy();
  if (!zakresy.empty()) {
    // Walks along the kept ranges, with od at the end of the previous one. Kept 100–200 and
    // 300–400 give the cuts 0–100, 200–300 and 400 to the end. The first and the last are edges
    // and get no confidence.
    std::int64_t od = 0;
    for (const ZakresProbek& zakres : zakresy) {
      if (od < zakres.poczatek.nr) {
        CiecieWTekscie ciecie = znacznik(RodzajZnacznika::ciecie, od, zakres.poczatek.nr);
        ciecie.krawedz = od == 0;
        if (!ciecie.krawedz) ciecie.pewnosc = ciecia_.pewnoscWyrwy(ciecie.od, ciecie.do_);
        wynik.push_back(ciecie);
      }
      od = zakres.koniec.nr;
    }
    // What is left behind a film's last frame nobody has cut.
    if (const std::int64_t koniec = nagranie_.doKlatki(nagranie_.dlugosc()); od < koniec) {
      wynik.push_back(znacznik(RodzajZnacznika::ciecie, od, koniec));
      wynik.back().krawedz = true;
    }
  }

  const ListaFragmentow& segments = montaz_.segments();
  std::optional<std::int64_t> koniecPoprzedniego;  // of the material before a pause
  for (int i = 0; i < segments.size(); ++i) {
    const auto& [r0, r1, cisza] = segments[i];
    if (cisza) {
      // A pause in front of all material has no place in the source to stand at, so it gets no
      // marker.
      if (!koniecPoprzedniego) continue;
      wynik.push_back(znacznik(RodzajZnacznika::pauza, *koniecPoprzedniego, *koniecPoprzedniego));
      wynik.back().dlugosc = nagranie_.czas(r1 - r0);
      wynik.back().indeksSegmentu = i;
      continue;
    }
    // Set before the check for words, so that a pause after an island is placed at the island's
    // end too.
    koniecPoprzedniego = r1;
    if (nagranie_.czyMaSlyszalneSlowo({{r0}, {r1}})) continue;
    wynik.push_back(znacznik(RodzajZnacznika::wysepka, r0, r1));
    wynik.back().indeksSegmentu = i;
  }

  // Markers follow the source, not the order of the segments. Where a cut and a pause both start
  // at sample 200, the cut comes first; several pauses at one place keep their order in the edit.
  std::ranges::stable_sort(wynik, {}, [](const CiecieWTekscie& c) {
    const int kolejnosc = c.rodzaj == RodzajZnacznika::ciecie    ? 0
                          : c.rodzaj == RodzajZnacznika::wysepka ? 1
                                                                 : 2;
    return std::tuple(c.slowoPrzed, c.od, kolejnosc);
  });
  return wynik;
}

std::optional<double> Transkrypcja::pewnoscWyciecia(int slowo) const {
  if (slowo < 0 || slowo >= nagranie_.ileSlow()) return std::nullopt;
  const auto [start, end] = nagranie_.zasiegSlowa(slowo);
  const Probka srodek{nasycona<std::int64_t>((start + end) / 2 * nagranie_.sampleRate())};
  const auto& zakresy = pokrycieMontazu().zakresy();
  // Finds the first kept range that ends after the middle of the word. With 100–200 and 300–400
  // kept and the middle at 250 that is the second, and the gap asked about is 200–300. Before the
  // first range or behind the last there is no gap between two ranges, hence no answer.
  const auto nastepny = std::ranges::upper_bound(zakresy, srodek, {}, &ZakresProbek::koniec);
  if (nastepny == zakresy.begin() || nastepny == zakresy.end()) return std::nullopt;
  return ciecia_.pewnoscWyrwy(nastepny[-1].koniec.nr, nastepny->poczatek.nr);
}

const std::optional<Transkrypcja::Slowa>& Transkrypcja::zaznaczoneSlowa() const {
  if (!slowa_ || przySlowach_.wersja() == montaz_.segments().wersja()) return slowa_;
  // The present edit is stored while the former one is taken out, so this comparison runs once for
  // each new version. One word whose state differs is enough to drop the whole selection.
  const Pokrycie przedtem(std::exchange(przySlowach_, montaz_.segments()).lista());
  for (int i = slowa_->pierwsze; i <= slowa_->ostatnie; ++i)
    if (slowoZostaje(i) != slowoZostaje(i, przedtem)) return slowa_ = std::nullopt;
  return slowa_;
}

void Transkrypcja::zaznaczSlowa(std::optional<Slowa> slowa) {
  slowa_ = slowa;
  // Remembers the edit along with the words; zaznaczoneSlowa compares against it later.
  przySlowach_ = montaz_.segments();
  // Passing nothing clears only the words. The selected marker and the timeline give way only to a
  // real selection.
  if (slowa) {
    ciecie_.reset();
    wybor_.ustapTekstowi();
  }
  otoczenie_.zmiany.powiadom();
}

void Transkrypcja::zaznaczCiecie(std::optional<CiecieWTekscie> ciecie) {
  if (ciecie) {
    slowa_.reset();
    wybor_.ustapTekstowi();
  }
  ciecie_ = std::move(ciecie);
  otoczenie_.zmiany.powiadom();
}

void Transkrypcja::ustawOgnisko(Ognisko ognisko) {
  if (ognisko == ognisko_) return;
  ognisko_ = ognisko;
  // Cleared before the listeners are told, so they already find nothing selected.
  if (ognisko == Ognisko::os) odznacz();
  otoczenie_.zmiany.powiadom();
}

void Transkrypcja::otworzTekst(bool otwarty) {
  if (otwarty == otwarty_) return;
  otwarty_ = otwarty;
  if (!otwarty) zamkniecie_.za(320ms);  // when the panel has folded
  otoczenie_.zmiany.powiadom();
}

}  // namespace muravel::interfejs
