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
std::optional<std::vector<std::int64_t>> zmienione(const std::vector<std::int64_t>& znane,
                                                   const std::vector<std::int64_t>& moje,
                                                   const std::vector<std::int64_t>& cudze) {
  const std::set znany(znane.begin(), znane.end()), moj(moje.begin(), moje.end()),
      cudzy(cudze.begin(), cudze.end());
  std::set<std::int64_t> wynik;
  for (const auto* skad : {&moj, &cudzy})
    for (const std::int64_t x : *skad)
      if (*zmienione(znany.contains(x), moj.contains(x), cudzy.contains(x))) wynik.insert(x);
  return std::vector(wynik.begin(), wynik.end());
}

// The pieces of all three edits, cut up at each other's edges: each part is there as a whole or not
// at all.
struct Czesci {
  std::vector<Seg> lista;
  std::vector<std::int64_t> styki;  // where two pieces meet without anything between them

  Czesci(const std::vector<Seg>& fragmenty, const std::set<std::int64_t>& granice) {
    for (std::size_t i = 0; i < fragmenty.size(); ++i) {
      Seg reszta = fragmenty[i];
      if (i > 0 && !reszta.cisza && !fragmenty[i - 1].cisza && fragmenty[i - 1].r1 == reszta.r0)
        styki.push_back(reszta.r0);
      for (auto g = granice.upper_bound(reszta.r0);
           !reszta.cisza && g != granice.end() && *g < reszta.r1; ++g) {
        lista.push_back({reszta.r0, *g});
        reszta.r0 = *g;
      }
      lista.push_back(reszta);
    }
  }

  std::ptrdiff_t razy(const Seg& czesc) const { return std::ranges::count(lista, czesc); }
};

// What one has made of the parts that both began with.
struct Zmiany {
  std::vector<bool> zostaje;            // each of them, in its order
  std::vector<std::vector<Seg>> nowe;   // before each of them and at the end
  std::set<std::int64_t> przestawione;  // starts of those that are somewhere else now

  Zmiany(const std::vector<Seg>& baza, const std::vector<Seg>& po)
      : zostaje(baza.size()), nowe(baza.size() + 1) {
    std::size_t b = 0;  // behind the last one that stays
    std::size_t i = 0;
    for (const auto& [bylo, jest] : wspolne(baza, po)) {
      nowe[b].assign(po.begin() + i, po.begin() + jest);
      zostaje[bylo] = true;
      b = bylo + 1;
      i = jest + 1;
    }
    nowe[b].assign(po.begin() + i, po.end());

    std::set<std::int64_t> wyciete;
    for (i = 0; i < baza.size(); ++i)
      if (!zostaje[i] && !baza[i].cisza) wyciete.insert(baza[i].r0);
    for (const std::vector<Seg>& tu : nowe)
      for (const Seg& czesc : tu)
        if (!czesc.cisza && wyciete.contains(czesc.r0)) przestawione.insert(czesc.r0);
  }

 private:
  struct Para {
    std::size_t bylo, jest;
  };

  // As many parts as possible that still follow each other as they did.
  static std::vector<Para> wspolne(const std::vector<Seg>& baza, const std::vector<Seg>& po) {
    const auto klucz = [](const Seg& s) { return std::tuple(s.cisza, s.r0, s.r1); };
    std::map<std::tuple<bool, std::int64_t, std::int64_t>, std::vector<std::size_t>> gdzie;
    for (std::size_t i = baza.size(); i-- > 0;) gdzie[klucz(baza[i])].push_back(i);

    struct Ogniwo {
      Para para;
      std::ptrdiff_t poprzednie;
    };
    std::vector<Ogniwo> ogniwa;
    std::vector<std::ptrdiff_t> konce;  // of the chains of each length the one that ends earliest
    for (std::size_t jest = 0; jest < po.size(); ++jest) {
      const auto miejsca = gdzie.find(klucz(po[jest]));
      if (miejsca == gdzie.end()) continue;
      for (const std::size_t bylo : miejsca->second) {
        const auto koniec = std::ranges::lower_bound(
            konce, bylo, {}, [&](std::ptrdiff_t o) { return ogniwa[o].para.bylo; });
        ogniwa.push_back({{bylo, jest}, koniec == konce.begin() ? -1 : koniec[-1]});
        const std::ptrdiff_t nowe = std::ssize(ogniwa) - 1;
        koniec == konce.end() ? konce.push_back(nowe) : void(*koniec = nowe);
      }
    }
    std::vector<Para> wynik;
    for (std::ptrdiff_t o = konce.empty() ? -1 : konce.back(); o >= 0; o = ogniwa[o].poprzednie)
      wynik.push_back(ogniwa[o].para);
    std::ranges::reverse(wynik);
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
std::optional<std::vector<Seg>> zmienione(const std::vector<Seg>& znane,
                                          const std::vector<Seg>& moje,
                                          const std::vector<Seg>& cudze) {
  if (auto jedne = zmienione<std::vector<Seg>>(znane, moje, cudze)) return jedne;
  std::set<std::int64_t> granice;
  for (const auto* lista : {&znane, &moje, &cudze})
    for (const Seg& seg : *lista)
      if (!seg.cisza) granice.insert({seg.r0, seg.r1});
  const Czesci baza(znane, granice), ja(moje, granice), ktos(cudze, granice);
  const Zmiany a(baza.lista, ja.lista), b(baza.lista, ktos.lista);
  if (gryzaSie(baza.lista, a, b) || gryzaSie(baza.lista, b, a)) return std::nullopt;

  std::vector<Seg> czesci;
  for (std::size_t i = 0; i <= baza.lista.size(); ++i) {
    const auto nowe = zmienione<std::vector<Seg>>({}, a.nowe[i], b.nowe[i]);
    if (!nowe) return std::nullopt;
    czesci.insert(czesci.end(), nowe->begin(), nowe->end());
    if (i < baza.lista.size() && a.zostaje[i] && b.zostaje[i]) czesci.push_back(baza.lista[i]);
  }
  if (czesci.empty()) return std::nullopt;  // each left what the other cut

  const std::vector<std::int64_t> styki = *zmienione(baza.styki, ja.styki, ktos.styki);
  std::map<std::int64_t, std::ptrdiff_t> razy;
  std::vector<Seg> wynik;
  for (const Seg& czesc : czesci) {
    // Moved by both, to different places.
    if (const auto ile = czesc.cisza ? 0 : ++razy[czesc.r0];
        ile > 1 && ile > std::max(ja.razy(czesc), ktos.razy(czesc)))
      return std::nullopt;
    if (!wynik.empty() && !czesc.cisza && !wynik.back().cisza && wynik.back().r1 == czesc.r0 &&
        !std::ranges::binary_search(styki, czesc.r0))
      wynik.back().r1 = czesc.r1;
    else
      wynik.push_back(czesc);
  }
  return wynik;
}

}  // namespace

Uzgodniony uzgodnij(MontazDto znany, MontazDto moj, const MontazDto& cudzy) {
  using M = MontazDto;
  Uzgodniony wynik{cudzy};
  const auto razem = [&](auto p) { return zmienione(znany.*p, moj.*p, cudzy.*p); };
  const auto bezMoich = [&](auto... p) { ((moj.*p = znany.*p), ...); };

  if (!moj.plan) bezMoich(&M::plan);  // who has none leaves the stored one
  // Where somebody is, and what he has heard, is no matter for a quarrel.
  if (moj.playhead != znany.playhead) znany.playhead = cudzy.playhead;
  if (moj.review != znany.review) znany.review = cudzy.review;
  // With the pieces goes all that is known of their edges.
  if (!razem(&M::segments) || !razem(&M::luz) || !razem(&M::luzKonce) || !razem(&M::luzPoczatki)) {
    wynik.spor = true;
    bezMoich(&M::segments, &M::luz, &M::luzKonce, &M::luzPoczatki, &M::handMade, &M::przeniesione);
  }
  dla_pol<M>([&](auto pole) {
    if (auto wartosc = razem(pole.czlon))
      wynik.montaz.*pole.czlon = *std::move(wartosc);
    else
      wynik.spor = true;
  });
  return wynik;
}

}  // namespace muravel::interfejs
