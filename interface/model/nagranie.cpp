/*
 * Answers questions about one recording: where a time or a sample lies among its clips, frames,
 * words and silences. The constructor prepares the silences for searching; the frame grid and the
 * facts about the file come later, through ustawSiatke and ustawMedia, and without a grid
 * positions stay where they are. Word searches are binary, so they count on words in order of
 * time.
 */
#include "interface/model/nagranie.h"

#include <algorithm>
#include <limits>
#include <ranges>

#include "wspolne/liczby.h"

namespace muravel::interfejs {

Nagranie::Nagranie(ProjektOtwarty projekt)
    : projekt_(std::move(projekt)), cisze_(analiza().silences.begin(), analiza().silences.end()) {
  std::ranges::stable_sort(cisze_, {}, &Cisza::start);
  double koniec = -std::numeric_limits<double>::infinity();
  // Silences 1–5, 2–3 and 6–7 give 5, 5, 7: ascending even where the ends themselves aren't, which
  // the binary search in ciszeW needs.
  for (const Cisza& cisza : cisze_) ciszeMaxKonca_.push_back(koniec = std::max(koniec, cisza.end));
}

void Nagranie::przejdzNaKopie(ProjektInfo kopia, std::string folder) {
  projekt_.info = std::move(kopia);
  projekt_.folder = std::move(folder);
}

std::int64_t Nagranie::probka(double czas) const {
  return najblizsza_calkowita(czas * sampleRate());
}

std::int64_t Nagranie::dlugosc() const { return probka(analiza().duration); }

int Nagranie::klip(std::int64_t probka) const {
  const auto& klipy = projekt_.info.klipy;
  if (klipy.size() < 2) return 0;
  const auto ten = std::ranges::find_if(
      klipy, [&](const KlipInfo& k) { return probka >= k.r0 && probka < k.r1; });
  // A sample that lies in no clip, past the end for instance, counts as the last clip's.
  return static_cast<int>(std::min(ten, klipy.end() - 1) - klipy.begin());
}

bool Nagranie::ustawSiatke(double klatkiNaSekunde) {
  if (siatka_) return false;
  siatka_ = czas_klatki(klatkiNaSekunde, sampleRate());
  return siatka_.has_value();
}

// In a recording of 100 000 samples, a position of 99 900 whose frame boundary is 100 100 stops at
// 100 000. One that is already past the end is never moved further out.
std::int64_t Nagranie::doKlatki(std::int64_t probka) const {
  if (!siatka_) return probka;
  // The last frame may reach past the sound.
  return std::min(na_klatke(*siatka_, probka), std::max(dlugosc(), probka));
}

void Nagranie::ustawMedia(const Sonda& sonda) {
  media_.maObraz = sonda.wideo;
  media_.sciezekAudio = static_cast<int>(sonda.sciezkiAudio.size());
  if (sonda.sciezkiAudio.empty()) return;
  const auto& wybrana = projekt_.info.audioTrackID;
  auto sciezka = std::ranges::find_if(sonda.sciezkiAudio,
                                      [&](const SciezkaAudio& s) { return s.indeks == wybrana; });
  // When the chosen track isn't in the file, the first one is described instead.
  if (sciezka == sonda.sciezkiAudio.end()) sciezka = sonda.sciezkiAudio.begin();
  media_.kanaly = sciezka->kanaly;
  media_.bityProbki = sciezka->bity;
}

const PiramidaSzczytow& Nagranie::piramida() const {
  if (!piramida_) piramida_.emplace(analiza().lo, analiza().hi);
  return *piramida_;
}

Zasieg Nagranie::zasiegSlowa(int i) const {
  const auto indeks = static_cast<std::size_t>(i);
  if (indeks < analiza().zasiegiSlow.size()) return analiza().zasiegiSlow[indeks];
  if (indeks >= analiza().words.size()) return {};
  return {analiza().words[indeks].start, analiza().words[indeks].end};
}

ZakresProbek Nagranie::probkiSlowa(int i) const {
  // At 48 000 Hz a word at 2 s without a length covers 96 000 to 96 480.
  const auto [start, end] = zasiegSlowa(i);
  return {{nasycona<std::int64_t>(start * sampleRate())},
          {probka(std::max(end, start + najkrotszeSlowo))}};
}

Zasieg Nagranie::miedzySasiadami(int pierwsze, int ostatnie) const {
  return {pierwsze > 0 ? zasiegSlowa(pierwsze - 1).end : 0,
          ostatnie + 1 < ileSlow() ? zasiegSlowa(ostatnie + 1).start : analiza().duration};
}

int Nagranie::firstWordAtOrAfter(double x) const {
  const auto& slowa = analiza().words;
  return static_cast<int>(
      std::ranges::partition_point(slowa, [&](const Slowo& s) { return s.start < x; }) -
      slowa.begin());
}

int Nagranie::firstWordOverlappingOrAfter(double x) const {
  const int i = firstWordAtOrAfter(x);
  return i > 0 && analiza().words[static_cast<std::size_t>(i - 1)].end > x ? i - 1 : i;
}

int Nagranie::slowoKonczaceSiePo(double x) const {
  const auto slowa = std::views::iota(0, ileSlow());
  return *std::ranges::partition_point(slowa, [&](int i) { return zasiegSlowa(i).end <= x; });
}

int Nagranie::slowoPrzed(double x) const {
  const auto slowa = std::views::iota(0, ileSlow());
  return *std::ranges::partition_point(slowa, [&](int i) { return zasiegSlowa(i).start < x; }) - 1;
}

bool Nagranie::czyMaSlyszalneSlowo(ZakresProbek zakres) const {
  if (zakres.pusty()) return false;
  const double od = czas(zakres.poczatek.nr), to = czas(zakres.koniec.nr);
  for (int i = slowoKonczaceSiePo(od); i < ileSlow(); ++i) {
    const auto [start, end] = zasiegSlowa(i);
    if (start >= to) return false;
    // The share is of the word, not of the range: of a word from 1.0 to 1.4, a range from 1.2 on
    // holds half. Words without a length are passed over, which also keeps the division from
    // having a zero below.
    if (end > start && (std::min(to, end) - std::max(od, start)) / (end - start) > 0.25)
      return true;
  }
  return false;
}

std::vector<Cisza> Nagranie::ciszeW(double od, double to) const {
  std::vector<Cisza> wynik;
  // Skips the silences up to the first that reaches past od. Later ones may still end too early,
  // hence the test in the loop: of 1–5, 2–3 and 6–7, the range 4 to 6.5 gets the first and the
  // last.
  const auto pierwsza = std::ranges::upper_bound(ciszeMaxKonca_, od) - ciszeMaxKonca_.begin();
  for (auto cisza = cisze_.begin() + pierwsza; cisza != cisze_.end() && cisza->start < to; ++cisza)
    if (cisza->end > od) wynik.push_back(*cisza);
  return wynik;
}

}  // namespace muravel::interfejs
