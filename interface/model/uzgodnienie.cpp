#include "interface/model/uzgodnienie.h"

#include <algorithm>
#include <map>
#include <set>

namespace muravel::interfejs {
namespace {

// What only one has changed is taken from there; nothing: both have, and differently.
template <class T>
std::optional<T> zmienione(const T& znane, const T& moje, const T& cudze) {
  if (moje == cudze || moje == znane) return cudze;
  if (cudze == znane) return moje;
  return std::nullopt;
}

// Members come and go one by one, so that there is nothing to quarrel about.
template <class T>
std::set<T> zbior(const std::set<T>& znany, const std::set<T>& moj, const std::set<T>& cudzy) {
  std::set<T> wynik;
  for (const std::set<T>* skad : {&moj, &cudzy})
    for (const T& element : *skad)
      if (*zmienione(znany.contains(element), moj.contains(element), cudzy.contains(element)))
        wynik.insert(element);
  return wynik;
}

std::vector<std::int64_t> zbior(const std::vector<std::int64_t>& znany,
                                const std::vector<std::int64_t>& moj,
                                const std::vector<std::int64_t>& cudzy) {
  const auto jako = [](const auto& lista) {
    return std::set<std::int64_t>(lista.begin(), lista.end());
  };
  const auto wynik = zbior(jako(znany), jako(moj), jako(cudzy));
  return {wynik.begin(), wynik.end()};
}

// The pieces of all three edits, cut up at each other's edges: each part is there as a whole or not
// at all.
struct Czesci {
  std::vector<Seg> lista;
  std::set<std::int64_t> styki;  // where two pieces meet without anything between them

  Czesci(const std::vector<Seg>& fragmenty, const std::set<std::int64_t>& granice) {
    for (std::size_t i = 0; i < fragmenty.size(); ++i) {
      Seg reszta = fragmenty[i];
      if (i > 0 && !reszta.cisza && !fragmenty[i - 1].cisza && fragmenty[i - 1].r1 == reszta.r0)
        styki.insert(reszta.r0);
      for (auto g = granice.upper_bound(reszta.r0);
           !reszta.cisza && g != granice.end() && *g < reszta.r1; ++g) {
        lista.push_back({reszta.r0, *g});
        reszta.r0 = *g;
      }
      lista.push_back(reszta);
    }
  }
};

// What one has made of the parts that both began with.
struct Zmiany {
  std::vector<bool> zostaje;            // each of them, in its order
  std::vector<std::vector<Seg>> nowe;   // before each of them and at the end
  std::set<std::int64_t> przestawione;  // starts of those that are somewhere else now

  Zmiany(const std::vector<Seg>& baza, const std::vector<Seg>& po)
      : zostaje(baza.size()), nowe(baza.size() + 1) {
    const std::vector<std::size_t> miejsca = wKolejnosci(baza, po);
    std::size_t b = 0;
    for (std::size_t i = 0; i < po.size(); ++i) {
      if (miejsca[i] != brak)
        b = miejsca[i];
      else if (!po[i].cisza || b == baza.size() || baza[b] != po[i]) {
        nowe[b].push_back(po[i]);
        continue;
      }
      zostaje[b++] = true;
    }
    std::set<std::int64_t> wyciete;
    for (std::size_t i = 0; i < baza.size(); ++i)
      if (!zostaje[i] && !baza[i].cisza) wyciete.insert(baza[i].r0);
    for (const std::vector<Seg>& tu : nowe)
      for (const Seg& czesc : tu)
        if (!czesc.cisza && wyciete.contains(czesc.r0)) przestawione.insert(czesc.r0);
  }

 private:
  static constexpr std::size_t brak = -1;

  // Where each part was, for as many as possible that still follow each other as they did.
  static std::vector<std::size_t> wKolejnosci(const std::vector<Seg>& baza,
                                              const std::vector<Seg>& po) {
    std::map<std::int64_t, std::size_t> gdzie;
    for (std::size_t i = 0; i < baza.size(); ++i)
      if (!baza[i].cisza) gdzie[baza[i].r0] = i;
    std::vector<std::size_t> miejsca(po.size(), brak), poprzedni(po.size(), brak), konce;
    for (std::size_t i = 0; i < po.size(); ++i) {
      const auto bylo = po[i].cisza ? gdzie.end() : gdzie.find(po[i].r0);
      if (bylo == gdzie.end()) continue;
      miejsca[i] = bylo->second;
      const auto dlugosc = std::ranges::lower_bound(konce, miejsca[i], {},
                                                    [&](std::size_t k) { return miejsca[k]; });
      if (dlugosc != konce.begin()) poprzedni[i] = *std::prev(dlugosc);
      if (dlugosc == konce.end())
        konce.push_back(i);
      else
        *dlugosc = i;
    }
    std::vector<std::size_t> wynik(po.size(), brak);
    for (std::size_t i = konce.empty() ? brak : konce.back(); i != brak; i = poprzedni[i])
      wynik[i] = miejsca[i];
    return wynik;
  }
};

// One has brought material back, or put it there, right beside what the other has cut.
bool gryzaSie(const std::vector<Seg>& baza, const Zmiany& a, const Zmiany& b) {
  for (std::size_t i = 0; i < baza.size(); ++i) {
    if (b.zostaje[i] || baza[i].cisza) continue;
    if (a.przestawione.contains(baza[i].r0)) return true;
    if (!a.zostaje[i]) continue;
    const auto &przed = a.nowe[i], &po = a.nowe[i + 1];
    if (!przed.empty() && !przed.back().cisza && przed.back().r1 == baza[i].r0) return true;
    if (!po.empty() && !po.front().cisza && po.front().r0 == baza[i].r1) return true;
  }
  return false;
}

// Nothing when the changes don't go together.
std::optional<std::vector<Seg>> fragmenty(const std::vector<Seg>& znane,
                                          const std::vector<Seg>& moje,
                                          const std::vector<Seg>& cudze) {
  if (auto jedne = zmienione(znane, moje, cudze)) return jedne;
  std::set<std::int64_t> granice;
  for (const auto* lista : {&znane, &moje, &cudze})
    for (const Seg& seg : *lista)
      if (!seg.cisza) granice.insert({seg.r0, seg.r1});
  const Czesci baza(znane, granice), ja(moje, granice), ktos(cudze, granice);
  const std::set<std::int64_t> styki = zbior(baza.styki, ja.styki, ktos.styki);
  const Zmiany a(baza.lista, ja.lista), b(baza.lista, ktos.lista);
  if (gryzaSie(baza.lista, a, b) || gryzaSie(baza.lista, b, a)) return std::nullopt;

  std::vector<Seg> wynik;
  std::set<std::int64_t> uzyte;
  bool dwaRazy = false;
  const auto dodaj = [&](const Seg& czesc) {
    if (!czesc.cisza) dwaRazy |= !uzyte.insert(czesc.r0).second;
    if (!wynik.empty() && !czesc.cisza && !wynik.back().cisza && wynik.back().r1 == czesc.r0 &&
        !styki.contains(czesc.r0))
      wynik.back().r1 = czesc.r1;
    else
      wynik.push_back(czesc);
  };
  for (std::size_t i = 0; i <= baza.lista.size(); ++i) {
    const auto nowe = zmienione({}, a.nowe[i], b.nowe[i]);
    if (!nowe) return std::nullopt;
    std::ranges::for_each(*nowe, dodaj);
    if (i < baza.lista.size() && a.zostaje[i] && b.zostaje[i]) dodaj(baza.lista[i]);
  }
  if (dwaRazy || wynik.empty())
    return std::nullopt;  // moved by both; or each left what the other cut
  return wynik;
}

}  // namespace

Uzgodniony uzgodnij(const MontazDto& znany, const MontazDto& moj, const MontazDto& cudzy) {
  Uzgodniony wynik{cudzy};
  MontazDto& montaz = wynik.montaz;
  montaz.playhead = moj.playhead;
  montaz.review = moj.review;

  const auto luz = [](MontazDto m) {  // in the order of numbers, or of their texts
    std::ranges::sort(m.luzKonce);
    std::ranges::sort(m.luzPoczatki);
    return std::tuple(m.luz, m.luzKonce, m.luzPoczatki);
  };
  const auto segments = fragmenty(znany.segments, moj.segments, cudzy.segments);
  const auto wspolnyLuz = zmienione(luz(znany), luz(moj), luz(cudzy));
  if (segments && wspolnyLuz) {
    montaz.segments = *segments;
    std::tie(montaz.luz, montaz.luzKonce, montaz.luzPoczatki) = *wspolnyLuz;
    montaz.handMade = zbior(znany.handMade, moj.handMade, cudzy.handMade);
    montaz.przeniesione = zbior(znany.przeniesione, moj.przeniesione, cudzy.przeniesione);
  } else {
    wynik.spor = true;
  }

  const auto pole = [&](auto MontazDto::*p) {
    if (auto wartosc = zmienione(znany.*p, moj.*p, cudzy.*p))
      montaz.*p = *std::move(wartosc);
    else
      wynik.spor = true;
  };
  pole(&MontazDto::sciezki);
  pole(&MontazDto::kolory);
  if (moj.plan) pole(&MontazDto::plan);  // who has none leaves the stored one
  return wynik;
}

}  // namespace muravel::interfejs
