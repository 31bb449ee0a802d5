/*
 * Moves the edges of the whole edit onto video frames and changes its slack. A choice on the
 * slider waits in suwak_; when it is let go, przebuduj() applies it through zastosuj() and
 * zastosowany(), in a loop because the slider can move again meanwhile. Old slack is first taken
 * off by the stored map, then new slack is computed from the bare edges and limited to what the
 * analysis removed, and the result goes through doKlatek(). ustawSiatke() puts the undo and redo
 * states on frames as well as the edit.
 */
#include "interface/model/luz.h"

#include "interface/bridge/wywolania.h"
#include "interface/podstawy/czas.h"
#include "interface/stan/l10n.h"
#include "wspolne/pokrycie.h"

namespace muravel::interfejs {
namespace {

using namespace std::chrono_literals;

// The way back of one half of a map. Edges that the user put where slack had moved them stay; but
// slack can also have moved one until it met the user's own `druga` edge of another piece.
std::vector<ParaProbek> odwrotna(const std::vector<ParaProbek>& pary, const StanMontazu& stan,
                                 std::int64_t Seg::*druga) {
  // Turned round, (100, 130) becomes (130, 100), so luzZastosuj() can take slack off by the same
  // call that puts it on.
  std::vector<ParaProbek> wynik;
  for (const auto& [bez, z] : pary) {
    const auto spotyka = [&](const Seg& seg) { return !seg.cisza && seg.*druga == z; };
    if (!stan.handMade->ma(z) || std::ranges::any_of(stan.segments, spotyka))
      wynik.push_back({z, bez});
  }
  return wynik;
}

// Slack gives back what the analysis has removed, and nothing that somebody cut.
void bezCiecUzytkownika(MapaLuzu& mapa, const std::vector<Seg>& analiza) {
  const Pokrycie zostalo(analiza);
  // An end at 1000 that would move to 1300, with the next analysed piece from 1200, stops at 1200.
  // When no gap starts right at the edge, the pair moves nothing and is erased below.
  for (ParaProbek& p : mapa.luzKonce) {
    const auto wyrwy = zostalo.braki({{p.pierwsza}, {p.druga}});
    const bool tu = !wyrwy.empty() && wyrwy.front().poczatek.nr == p.pierwsza;
    p.druga = tu ? wyrwy.front().koniec.nr : p.pierwsza;
  }
  // The same backwards: a start at 1200 going to 900 stops at 1000 when a piece ends there.
  for (ParaProbek& p : mapa.luzPoczatki) {
    const auto wyrwy = zostalo.braki({{p.druga}, {p.pierwsza}});
    const bool tu = !wyrwy.empty() && wyrwy.back().koniec.nr == p.pierwsza;
    p.druga = tu ? wyrwy.back().poczatek.nr : p.pierwsza;
  }
  for (auto* const pary : {&mapa.luzKonce, &mapa.luzPoczatki})
    std::erase_if(*pary, [](const ParaProbek& p) { return p.pierwsza == p.druga; });
}

// Adds the pairs of edges that the edit hasn't got. One that it has and that didn't move meets
// other material, maybe behind a pause.
void dopelnij(std::vector<ParaProbek>& pary, const std::vector<ParaProbek>& inne,
              const std::vector<Seg>& fragmenty, std::int64_t Seg::*krawedz) {
  std::vector<std::int64_t> krawedzie;
  for (const Seg& seg : fragmenty)
    if (!seg.cisza) krawedzie.push_back(seg.*krawedz);
  const ZbiorProbek sa(std::move(krawedzie));
  std::ranges::copy_if(inne, std::back_inserter(pary),
                       [&](const ParaProbek& p) { return !sa.ma(p.pierwsza) && !sa.ma(p.druga); });
  std::ranges::sort(pary);
}

std::int64_t przesunieta(const std::vector<ParaProbek>& pary, std::int64_t probka) {
  const auto para = std::ranges::find(pary, probka, &ParaProbek::pierwsza);
  return para == pary.end() ? probka : para->druga;
}

}  // namespace

StanMontazu doKlatek(const Nagranie& nagranie, StanMontazu stan) {
  const auto& siatka = nagranie.siatka();
  if (!siatka) return stan;
  // At least one frame, so that a piece widened to one frame below can't begin before 0.
  const std::int64_t koniecNagrania = std::max(nagranie.dlugosc(), siatka->poczatek(1));

  std::vector<Seg> fragmenty = stan.segments.lista();
  ZbiorProbek reczne = *stan.handMade, przeniesione = *stan.przeniesione;
  // The marks are kept by sample, so they have to move along with an edge to still be found there.
  const auto przestaw = [](ZbiorProbek& zbior, std::int64_t skad, std::int64_t dokad) {
    if (zbior.usun(skad)) zbior.dodaj(dokad);
  };
  for (Seg& seg : fragmenty) {
    if (seg.cisza) {
      seg = {0, dosun_dlugosc(*siatka, seg.r1 - seg.r0), true};
      continue;
    }
    Seg nowy{nagranie.doKlatki(seg.r0), nagranie.doKlatki(seg.r1)};
    if (nowy == seg) continue;
    przestaw(reczne, seg.r0, nowy.r0);
    przestaw(reczne, seg.r1, nowy.r1);
    przestaw(przeniesione, seg.r0, nowy.r0);
    if (nowy.r0 >= nowy.r1) {  // shorter than a frame: one frame, inside the recording
      // With frames of 1920 samples, a piece with both edges on 1920 becomes 1920..3840. In a
      // recording that ends at 3840, one with both on 3840 is moved back to 1920..3840.
      nowy.r1 = std::min(nowy.r0 + siatka->poczatek(1), koniecNagrania);
      nowy.r0 = std::min(nowy.r0, nowy.r1 - siatka->poczatek(1));
    }
    seg = nowy;
  }
  // With nothing moved, the list keeps its version and the state its slady.
  if (fragmenty == stan.segments.lista()) return stan;

  stan.segments.zmien([&](std::vector<Seg>& lista) { lista = std::move(fragmenty); });
  stan.handMade = std::move(reczne);
  stan.przeniesione = std::move(przeniesione);
  stan.slady = {};  // they know the edges that were there
  return stan;
}

void Luz::ustawSiatke(double klatkiNaSekunde) {
  if (!nagranie_.ustawSiatke(klatkiNaSekunde)) return;
  const auto [licznik, mianownik] = nagranie_.siatka()->klatek_na_sekunde;
  otoczenie_.log("doKlatek: granice na siatce {}/{}", licznik, mianownik);
  montaz_.ustaw(doKlatek(nagranie_, montaz_.stan()));
  Historia::Stosy stosy = historia_.stosy();  // what was edited meanwhile comes back on frames too
  for (auto* stany : {&stosy.cofania, &stosy.ponowien})
    for (StanMontazu& stan : *stany) stan = doKlatek(nagranie_, std::move(stan));
  historia_.ustawStosy(std::move(stosy));
  otoczenie_.zmiany.powiadom();
}

double Luz::luz() const {
  const StanMontazu& stan = montaz_.stan();
  // The choice counts only while the edit's slack map has the version it had when the choice was
  // made; after that the value in the edit holds again.
  return suwak_ && suwak_->mapa == stan.mapaLuzu.wersja() ? suwak_->luz : stan.luzZastosowany;
}

void Luz::ustawLuz(double sekundy) {
  // Set before the comparison: the slider is held even if its value stays. puscLuz() has to
  // follow, since przebuduj() starts no new round while it is held.
  trzymany_ = true;
  const double nowy = std::min(std::max(sekundy, 0.0), najwiecej);
  if (nowy == luz()) return;
  suwak_ = {nowy, montaz_.stan().mapaLuzu.wersja()};
  otoczenie_.zmiany.powiadom();
}

void Luz::puscLuz() {
  trzymany_ = false;
  // While postep_ is set a rebuild is running, and its loop picks up the new value itself; a
  // second one would work on the same edit.
  if (!postep_ && luz() != montaz_.stan().luzZastosowany) uruchom(przebuduj());
}

QCoro::Task<> Luz::pokazEtap(std::string_view etap, double ulamek) {
  postep_ = {T(etap), ulamek};
  otoczenie_.zmiany.powiadom();
  co_await uplyw(zycie_, 70ms);  // the window can paint it
}

QCoro::Task<> Luz::przebuduj() {
  std::optional<double> nieudany;  // trying it again would fail again
  while (!trzymany_ && luz() != montaz_.stan().luzZastosowany && luz() != nieudany) {
    const double poczatek = teraz();
    if (glowica_.playing()) otoczenie_.odtwarzacz.stop();
    co_await pokazEtap("adding cut padding", 0.08);
    co_await pokazEtap("aligning to frames", 0.62);
    co_await pokazEtap("rebuilding timeline", 0.88);
    // Read again after the waits, in which the slider may have moved. The value that was tried is
    // the one to remember as failed.
    if (const double wybrany = luz(); !zastosuj(wybrany)) nieudany = wybrany;
    postep_ = {T("ready"), 1};
    otoczenie_.zmiany.powiadom();
    // A round lasts at least 0.45 s: when the work took 0.3 s, 150 ms are left to wait, and when
    // it took longer, none.
    const auto zostalo = std::chrono::milliseconds(
        std::max<std::int64_t>(std::llround((poczatek + 0.45 - teraz()) * 1000), 0));
    co_await uplyw(zycie_, zostalo);
  }
  postep_.reset();
  otoczenie_.zmiany.powiadom();
}

bool Luz::zastosuj(double luz) try {
  if (luz == montaz_.stan().luzZastosowany) return true;  // undone while it was waiting
  StanMontazu nowy = doKlatek(nagranie_, zastosowany(montaz_.stan(), luz));
  otoczenie_.log("luz {:.0f} ms: {} końców, {} początków", luz * 1000,
                 nowy.mapaLuzu->luzKonce.size(), nowy.mapaLuzu->luzPoczatki.size());
  // Only now that the new state is complete: if the core throws before this, the edit and the
  // chosen value both stay.
  suwak_.reset();
  historia_.zmien(std::move(nowy));
  return true;
} catch (const std::exception& blad) {
  otoczenie_.awaria("luz", blad);
  return false;
}

StanMontazu Luz::zastosowany(StanMontazu stan, double luz) const {
  const ZbiorProbek& reczne = *stan.handMade;
  const MapaLuzu zdejmij{odwrotna(stan.mapaLuzu->luzKonce, stan, &Seg::r0),
                         odwrotna(stan.mapaLuzu->luzPoczatki, stan, &Seg::r1)};
  // New slack is measured from the bare edges. Put on top of the old one, a change from 100 ms to
  // 50 ms would add up to 150 ms.
  const std::vector<Seg> bezLuzu = rdzen::luzZastosuj(zdejmij, stan.segments.lista());

  const auto& siatka = nagranie_.siatka();
  const auto przesuniecia = [&](const std::vector<Seg>& bez) {
    return rdzen::luzPrzesuniecia(nagranie_.id(), bez,
                                  {.luz = luz,
                                   .czestotliwosc = nagranie_.sampleRate(),
                                   .klatki = siatka ? siatka->klatek_na_sekunde.wartosc() : 0,
                                   .stale = reczne.lista(),
                                   .dlugosc = nagranie_.dlugosc()});
  };
  MapaLuzu mapa = przesuniecia(bezLuzu);
  // What was cut away through the transcript comes back with the slack that it would have.
  std::vector<Seg> analiza(nagranie_.analiza().segments.begin(),
                           nagranie_.analiza().segments.end());
  // The edit's edges are on frames, so the analysis's have to be there too before both are
  // compared by sample.
  for (Seg& seg : analiza) seg = {nagranie_.doKlatki(seg.r0), nagranie_.doKlatki(seg.r1)};
  const MapaLuzu analizy = przesuniecia(analiza);
  dopelnij(mapa.luzKonce, analizy.luzKonce, bezLuzu, &Seg::r1);
  dopelnij(mapa.luzPoczatki, analizy.luzPoczatki, bezLuzu, &Seg::r0);
  bezCiecUzytkownika(mapa, analiza);

  stan.segments.zmien([&](std::vector<Seg>& lista) { lista = rdzen::luzZastosuj(mapa, bezLuzu); });
  if (!stan.przeniesione->empty()) {
    std::vector<std::int64_t> przeniesione;
    // A moved piece is known by its start, which takes two steps: 900 with the old slack, 1000
    // without any, 950 with the new one.
    for (const std::int64_t poczatek : stan.przeniesione->lista())
      przeniesione.push_back(
          przesunieta(mapa.luzPoczatki, przesunieta(zdejmij.luzPoczatki, poczatek)));
    stan.przeniesione = ZbiorProbek(std::move(przeniesione));
  }
  stan.luzZastosowany = luz;
  stan.mapaLuzu = mapa;
  stan.slady = {};  // they know the edges that were there
  return stan;
}

}  // namespace muravel::interfejs
