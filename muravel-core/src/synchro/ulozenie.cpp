/*
 * Builds the common timeline greedily. uloz_nagrania keeps a list of unplaced recordings; a Grupa
 * takes a reference from it, and each successful uloz_nastepne moves one more recording onto the
 * group's timeline. Measured pairs are kept for the life of the group, so a new round measures
 * just the pairs with the recording placed last. When a group stops growing, another one starts if
 * enough recordings are left to beat it, and the largest wins.
 */
#include "synchro/ulozenie.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <list>
#include <optional>

#include "synchro/mapa_czasu.h"
#include "synchro/przesuniecie.h"

namespace muravel {
namespace {

using Nagrania = std::list<const NagranieDoUlozenia*>;

// Sound recorders run from start to end, cameras are switched on and off.
Nagrania::iterator wybierz_odniesienie(Nagrania& nagrania) {
  const auto trwanie = [](const NagranieDoUlozenia* n) { return n->koperta.trwanie(); };
  const auto najdluzsze = std::ranges::max_element(nagrania, {}, trwanie);
  // A recorder qualifies with at least half the longest duration; -1 marks the others. With a
  // camera of 60 minutes and recorders of 40 and 20, the one of 40 becomes the reference.
  const auto ocena = [&](const NagranieDoUlozenia* n) {
    return n->bez_obrazu && trwanie(n) >= 0.5 * trwanie(*najdluzsze) ? trwanie(n) : -1;
  };
  const auto rejestrator = std::ranges::max_element(nagrania, {}, ocena);
  return ocena(*rejestrator) < 0 ? najdluzsze : rejestrator;
}

Polozenie polozenie_przez(const std::string& klucz, const Polozenie& ulozone,
                          const Potwierdzenie& para) {
  // Solves the relation in Potwierdzenie for the time of A, which is (time of B - przesuniecie) /
  // (1 + drift), and puts that on the timeline. If A starts at 10 s with scale 1 and the shift is
  // -5 s without drift, B starts at 10 + 5 = 15 s.
  const double skala = ulozone.skala_czasu / (1 + para.dryf_ppm * 1e-6);
  return {.przesuniecie = ulozone.przesuniecie - para.przesuniecie * skala,
          .skala_czasu = skala,
          .zgodnych = para.zgodnych,
          .przez = klucz};
}

MapaCzasu mapa(const Polozenie& polozenie) {
  return {polozenie.przesuniecie, polozenie.skala_czasu};
}

// A reference, and whatever is found to have run along with it or with those found before. They
// leave the list that they come from.
class Grupa {
 public:
  Grupa(Nagrania& pozostale, double tolerancja) : pozostale_(pozostale), tolerancja_(tolerancja) {
    const auto odniesienie = wybierz_odniesienie(pozostale);
    ulozenie_.odniesienie = (*odniesienie)->klucz;
    dodaj(odniesienie, {});
  }

  bool uloz_nastepne();
  const Ulozenie& ulozenie() const { return ulozenie_; }

 private:
  struct Kandydat {
    Polozenie polozenie;
    double srodek;  // of the recording, on the common timeline
  };
  std::vector<Kandydat> kandydaci(const NagranieDoUlozenia& nagranie);
  const Potwierdzenie& para(const std::string& ulozone, const NagranieDoUlozenia& nagranie);
  std::optional<double> znane_przesuniecie(const std::string& ulozone,
                                           const NagranieDoUlozenia& nagranie) const;
  bool zgodne(const Kandydat& a, const Kandydat& b) const {
    return std::abs(a.srodek - b.srodek) < tolerancja_;
  }
  void dodaj(Nagrania::iterator nagranie, Polozenie polozenie) {
    ulozenie_.ulozone[(*nagranie)->klucz] = std::move(polozenie);
    wedlug_klucza_[(*nagranie)->klucz] = *nagranie;
    pozostale_.erase(nagranie);
  }

  Nagrania& pozostale_;
  double tolerancja_;
  std::map<std::string, const NagranieDoUlozenia*> wedlug_klucza_;     // those placed
  std::map<std::pair<std::string, std::string>, Potwierdzenie> pary_;  // each searched once
  Ulozenie ulozenie_;
};

// How far the two are shifted where they ran together, as a third recording says that surely heard
// both.
std::optional<double> Grupa::znane_przesuniecie(const std::string& ulozone,
                                                const NagranieDoUlozenia& nagranie) const {
  for (const auto& [klucz, polozenie] : ulozenie_.ulozone) {
    const auto przez = pary_.find({klucz, nagranie.klucz});
    if (przez == pary_.end() || !przez->second.pewne()) continue;
    const MapaCzasu jego = mapa(ulozenie_.ulozone.at(ulozone)),
                    nowa = mapa(polozenie_przez(klucz, polozenie, przez->second));
    const double koniec = std::min(jego.na_osi(wedlug_klucza_.at(ulozone)->koperta.trwanie()),
                                   nowa.na_osi(nagranie.koperta.trwanie()));
    // With drift the shift changes along the recordings, so it is taken at the middle of their
    // common stretch. If that is at 40 s and the two start at 0 and 15 s with scale 1, the result
    // is 25 - 40 = -15 s.
    const double srodek = (std::max(jego.off, nowa.off) + koniec) / 2;
    return nowa.wlasny(srodek) - jego.wlasny(srodek);
  }
  return std::nullopt;
}

const Potwierdzenie& Grupa::para(const std::string& ulozone, const NagranieDoUlozenia& nagranie) {
  // The entry exists before znane_przesuniecie looks through the pairs, but with zgodnych still 0
  // it isn't pewne and is skipped there. Failed searches stay stored too, and aren't repeated.
  const auto [wpis, nowa] = pary_.try_emplace({ulozone, nagranie.klucz});
  if (!nowa) return wpis->second;
  const KopertaAtakow &jego = wedlug_klucza_.at(ulozone)->koperta, &druga = nagranie.koperta;
  const auto znane = znane_przesuniecie(ulozone, nagranie);
  return wpis->second = znane ? potwierdz_kandydata(jego.dzwiek, druga.dzwiek, *znane)
                              : szukaj_przesuniecia(jego, druga);
}

std::vector<Grupa::Kandydat> Grupa::kandydaci(const NagranieDoUlozenia& nagranie) {
  std::vector<Kandydat> wynik;
  for (const auto& [klucz, polozenie] : ulozenie_.ulozone) {
    const Potwierdzenie& przez = para(klucz, nagranie);
    if (!przez.ok()) continue;
    const Polozenie nowe = polozenie_przez(klucz, polozenie, przez);
    wynik.push_back(
        {nowe, nowe.przesuniecie + nowe.skala_czasu * 0.5 * nagranie.koperta.trwanie()});
  }
  return wynik;
}

bool Grupa::uloz_nastepne() {
  std::uint64_t najwieksze_poparcie = 0;
  std::vector<Kandydat> wybrani;  // everything known of the winner
  std::size_t wybrany = 0;
  auto wybrane = pozostale_.end();
  for (auto nagranie = pozostale_.begin(); nagranie != pozostale_.end(); ++nagranie) {
    const std::vector<Kandydat> mozliwe = kandydaci(**nagranie);
    for (std::size_t i = 0; i < mozliwe.size(); ++i) {
      // Support is the sum of agreeing windows, the candidate's own included. With a tolerance of
      // 0.1 s, middles at 45.00 (4 windows), 45.05 (5) and 50 (7) get 9, 9 and 7. A tie keeps the
      // first, and zero support places nothing.
      std::uint64_t poparcie = 0;
      for (const Kandydat& inny : mozliwe)
        if (zgodne(inny, mozliwe[i])) poparcie += inny.polozenie.zgodnych;
      if (poparcie <= najwieksze_poparcie) continue;
      najwieksze_poparcie = poparcie;
      wybrani = mozliwe;
      wybrany = i;
      wybrane = nagranie;
    }
  }
  if (wybrane == pozostale_.end()) return false;

  // Of those who agree, the one with the clearest measurement has the last word.
  const Kandydat zwyciezca = wybrani[wybrany];
  const auto popierajacy = [&](const Kandydat& k) { return zgodne(k, zwyciezca); };
  // In that example 45.05 gives the position, as 5 windows beat 4, and 50 is noted as 4950 ms off.
  const Kandydat najpewniejszy = *std::ranges::max_element(
      wybrani, {}, [&](const Kandydat& k) { return popierajacy(k) ? k.polozenie.zgodnych : 0; });
  Polozenie polozenie = najpewniejszy.polozenie;
  for (const Kandydat& k : wybrani)
    if (!popierajacy(k))
      polozenie.niezgodne.emplace_back(k.polozenie.przez, (k.srodek - najpewniejszy.srodek) * 1000);
  dodaj(wybrane, std::move(polozenie));
  return true;
}

}  // namespace

Ulozenie uloz_nagrania(const std::vector<NagranieDoUlozenia>& nagrania, double tolerancja,
                       const std::function<void(double)>& postep) {
  Nagrania pozostale;
  // Keys identify the recordings from here on, so just the first of those with the same key takes
  // part.
  for (const NagranieDoUlozenia& nagranie : nagrania)
    if (std::ranges::find(pozostale, nagranie.klucz, &NagranieDoUlozenia::klucz) == pozostale.end())
      pozostale.push_back(&nagranie);
  // The reference counts as no progress: of 5 recordings, 4 remain after it, which is 0, and 3
  // after the next, which is 0.25.
  const double wszystkich = double(pozostale.size()) - 1;

  Ulozenie najwieksze;
  // After a group of 4 out of 7, the remaining 3 aren't tried. Each group takes at least its
  // reference off the list, so the loop ends.
  while (pozostale.size() > najwieksze.ulozone.size()) {
    Grupa grupa(pozostale, tolerancja);
    while (grupa.uloz_nastepne()) postep(1 - double(pozostale.size()) / wszystkich);
    if (grupa.ulozenie().ulozone.size() > najwieksze.ulozone.size()) najwieksze = grupa.ulozenie();
  }
  // Members of smaller groups land here too, as their positions refer to another timeline.
  for (const NagranieDoUlozenia& nagranie : nagrania)
    if (!najwieksze.ulozone.contains(nagranie.klucz))
      najwieksze.nieulozone.push_back(nagranie.klucz);
  return najwieksze;
}

}  // namespace muravel
