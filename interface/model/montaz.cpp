/*
 * Builds the state of the edit that the model starts from, and writes a state back into a record
 * to save. The analysis's pieces are first cut at clip borders, then clips without speech are put
 * back whole. A saved edit, unless a fresh start is switched on, takes the place of those pieces,
 * but the list of speechless clips is still made. Sets of positions are kept sorted and without
 * repeats, because lookups in them are binary searches.
 */
#include "interface/model/montaz.h"

#include "interface/podstawy/srodowisko.h"
#include "wspolne/liczby.h"

namespace muravel::interfejs {
namespace {

// Saved pieces as far as they lie inside the recording.
std::vector<Seg> mozliwe(std::vector<Seg> fragmenty, std::int64_t koniecNagrania) {
  for (Seg& seg : fragmenty)
    if (!seg.cisza) seg.r1 = std::min(seg.r1, koniecNagrania);
  // Has to come after the trimming: a piece that began past the end now has r1 at or before r0 and
  // goes here. Silences aren't trimmed, but an empty one goes too.
  std::erase_if(fragmenty, [](const Seg& seg) { return seg.r0 >= seg.r1; });
  return fragmenty;
}

// No piece reaches from one clip into the next.
std::vector<Seg> rozetnij(std::vector<Seg> fragmenty, const std::vector<KlipInfo>& klipy) {
  if (klipy.size() < 2) return fragmenty;
  std::vector<std::int64_t> ciecia;
  for (std::size_t i = 1; i < klipy.size(); ++i) ciecia.push_back(klipy[i].r0);
  std::ranges::sort(ciecia);

  std::vector<Seg> wynik;
  for (Seg seg : fragmenty) {
    // Ascending cuts let a piece be split again and again from its left: 0–300 with cuts at 100
    // and 200 gives 0–100, 100–200 and 200–300.
    for (const std::int64_t ciecie : ciecia) {
      if (ciecie <= seg.r0 || ciecie >= seg.r1) continue;
      wynik.push_back({seg.r0, ciecie});
      seg.r0 = ciecie;
    }
    if (seg.r0 < seg.r1) wynik.push_back({seg.r0, seg.r1});
  }
  return wynik;
}

// A clip in which nobody speaks is kept whole, whatever the analysis made of it. Returns the
// indices of such clips.
std::vector<std::size_t> dopelnijNieme(std::vector<Seg>& fragmenty, const Nagranie& nagranie) {
  std::vector<std::int64_t> slowa;  // where words start
  for (const Slowo& slowo : nagranie.analiza().words)
    slowa.push_back(nasycona<std::int64_t>(slowo.start * nagranie.sampleRate()));

  std::vector<ParaProbek> zakresy;
  for (const KlipInfo& klip : nagranie.projekt().info.klipy) zakresy.push_back({klip.r0, klip.r1});
  // Without clips the whole recording counts as one range with index 0, which otworzMontaz then
  // names after the source.
  if (zakresy.empty())
    zakresy.push_back({0, std::max(fragmenty.empty() ? 0 : fragmenty.back().r1,
                                   slowa.empty() ? 0 : slowa.back())});

  std::vector<std::size_t> nieme;
  for (std::size_t i = 0; i < zakresy.size(); ++i) {
    const auto [od, to] = zakresy[i];
    if (od >= to) continue;
    if (std::ranges::any_of(slowa, [&](std::int64_t s) { return s >= od && s < to; })) continue;
    nieme.push_back(i);
    // Any overlap is enough to remove a piece, and the whole clip replaces it. The pieces must
    // have been through rozetnij before, or one that reaches into the next clip would take that
    // clip's material with it.
    std::erase_if(fragmenty, [&](const Seg& seg) { return seg.r0 < to && od < seg.r1; });
    fragmenty.push_back({od, to});
  }
  if (!nieme.empty()) std::ranges::stable_sort(fragmenty, {}, &Seg::r0);
  return nieme;
}

}  // namespace

ZbiorProbek::ZbiorProbek(std::vector<std::int64_t> probki) : probki_(std::move(probki)) {
  std::ranges::sort(probki_);
  probki_.erase(std::ranges::unique(probki_).begin(), probki_.end());
}

bool ZbiorProbek::dodaj(std::int64_t probka) {
  const auto miejsce = std::ranges::lower_bound(probki_, probka);
  if (miejsce != probki_.end() && *miejsce == probka) return false;
  probki_.insert(miejsce, probka);
  return true;
}

bool ZbiorProbek::usun(std::int64_t probka) {
  const auto miejsce = std::ranges::lower_bound(probki_, probka);
  if (miejsce == probki_.end() || *miejsce != probka) return false;
  probki_.erase(miejsce);
  return true;
}

OtwartyMontaz otworzMontaz(const Nagranie& nagranie) {
  const ProjektInfo& info = nagranie.projekt().info;
  const auto& analiza = nagranie.analiza().segments;
  std::vector<Seg> fragmenty = rozetnij({analiza.begin(), analiza.end()}, info.klipy);

  OtwartyMontaz wynik;
  for (const std::size_t i : dopelnijNieme(fragmenty, nagranie))
    wynik.klipyBezMowy.push_back(i < info.klipy.size() ? info.klipy[i].nazwa : info.zrodloNazwa);

  if (const auto& zapisany = nagranie.projekt().montaz;
      zapisany && !srodowisko::swiezy.wlaczona()) {
    wynik.playhead = zapisany->playhead;
    wynik.stan = stanZ(*zapisany, nagranie);
  } else {
    wynik.stan.segments = ListaFragmentow(std::move(fragmenty), nagranie.sampleRate());
  }
  return wynik;
}

StanMontazu stanZ(const MontazDto& zapisany, const Nagranie& nagranie) {
  // The latest of three ends, so that no piece is trimmed where the analysis or a clip reaches
  // past the rounded duration.
  std::int64_t koniec = nagranie.dlugosc();
  for (const Seg& seg : nagranie.analiza().segments) koniec = std::max(koniec, seg.r1);
  for (const KlipInfo& klip : nagranie.projekt().info.klipy) koniec = std::max(koniec, klip.r1);
  MapaLuzu luz{zapisany.luzKonce, zapisany.luzPoczatki};  // stored in the order of texts
  std::ranges::sort(luz.luzKonce);
  std::ranges::sort(luz.luzPoczatki);
  return {.segments = ListaFragmentow(mozliwe(zapisany.segments, koniec), nagranie.sampleRate()),
          .handMade = ZbiorProbek(zapisany.handMade),
          .przeniesione = ZbiorProbek(zapisany.przeniesione),
          .luzZastosowany = zapisany.luz,
          .mapaLuzu = std::move(luz)};
}

// Overwrites the fields that stanZ reads and leaves the rest of the record as it was, the playhead
// among it.
void wpisz(const StanMontazu& stan, MontazDto& zapisywany) {
  zapisywany.segments = stan.segments.lista();
  zapisywany.handMade = stan.handMade->lista();
  zapisywany.przeniesione = stan.przeniesione->lista();
  zapisywany.luz = stan.luzZastosowany;
  zapisywany.luzKonce = stan.mapaLuzu->luzKonce;
  zapisywany.luzPoczatki = stan.mapaLuzu->luzPoczatki;
}

}  // namespace muravel::interfejs
