/*
 * Works out which file shows the picture at each time of the edit. PlanObrazu goes through the
 * pieces of the edit, splits them by joined recording or by camera, merges what runs on and keeps
 * the result until the edit changes. kawalkiKamery() does it for a single camera, whether it is
 * chosen or not, and corrects for the drift of its clock.
 */
#include "interface/odtwarzanie/plan_obrazu.h"

#include <cmath>

namespace muravel::interfejs {
namespace {

// What follows on in the same film is one piece: nobody has to look for the next picture there.
void dodaj(std::vector<UrywekFilmu>& plan, UrywekFilmu nowy) {
  // Written as a negation so that a piece with a time that isn't a number is dropped too, like an
  // empty one.
  if (!(nowy.koniec > nowy.poczatek)) return;
  if (!plan.empty()) {
    UrywekFilmu& ostatni = plan.back();
    // Two pieces merge if they touch in the edit and in the file alike. 0–2 from second 5 and 2–4
    // from second 7 become 0–4 from second 5; the small tolerances absorb rounding.
    if (ostatni.plik == nowy.plik && ostatni.nagranie == nowy.nagranie &&
        std::abs(ostatni.koniec - nowy.poczatek) <= 1e-6 &&
        std::abs(ostatni.wPliku(ostatni.koniec) - nowy.zrodlo) <= 1e-4) {
      ostatni.koniec = nowy.koniec;
      return;
    }
  }
  plan.push_back(std::move(nowy));
}

}  // namespace

const std::vector<UrywekFilmu>& PlanObrazu::kawalki() const {
  // The pieces are counted anew when the edit has another version, but get a new number of their
  // own only if they differ. An edit that leaves the picture alone thus costs the users of
  // wersja() nothing. The vector is replaced here, so references and pointers from pod() last
  // until the next edit.
  if (std::exchange(montaz_, model_.montaz.wersja()) != model_.montaz.wersja()) {
    std::vector<UrywekFilmu> nowe = policz();
    if (nowe != kawalki_ || !wersja_) wersja_ = nowaWersja();
    kawalki_ = std::move(nowe);
  }
  return kawalki_;
}

std::vector<UrywekFilmu> PlanObrazu::policz() const {
  std::vector<UrywekFilmu> plan;
  const Nagranie& nagranie = model_.nagranie;
  const std::optional<std::string>& zrodlo = nagranie.projekt().zrodlo;
  if (!zrodlo || !nagranie.media().maObraz) return plan;
  const std::vector<KlipInfo>& klipy = nagranie.projekt().info.klipy;
  const ListaFragmentow& segments = model_.segments();
  for (int i = 0; i < segments.size(); ++i) {
    const Seg& seg = segments[i];
    if (seg.cisza) continue;
    double x = segments.startKlipu(i);
    const auto kolejny = [&](const std::string& plik, double od, double ile, int nagranie = 0) {
      dodaj(plan, {x, x + ile, od, plik, nagranie});
      x += ile;
    };
    if (klipy.size() > 1) {
      for (int k = 0; k < std::ssize(klipy); ++k) {
        const KlipInfo& klip = klipy[static_cast<std::size_t>(k)];
        const std::int64_t od = std::max(seg.r0, klip.r0), po = std::min(seg.r1, klip.r1);
        if (od < po && klip.sciezka)
          kolejny(*klip.sciezka, nagranie.czas(od - klip.r0), nagranie.czas(po - od), k);
      }
    } else if (!model_.kamery.maMulticam()) {
      kolejny(*zrodlo, nagranie.czas(seg.r0), nagranie.czas(seg.r1 - seg.r0));
    } else {
      for (const Kamery::Kawalek& k : model_.kamery.kawalkiKamer(seg, *zrodlo))
        kolejny(k.plik, k.od, k.dlugosc);
    }
  }
  return plan;
}

const UrywekFilmu* PlanObrazu::pod(double czas) const {
  const auto& plan = kawalki();
  // Finds the first piece that ends after this time; it counts only if it has also begun. With
  // pieces 0–2 and 3–5, second 2 falls into the gap and gives null.
  const auto gdzie = std::ranges::upper_bound(plan, czas, {}, &UrywekFilmu::koniec);
  return gdzie != plan.end() && gdzie->poczatek <= czas + 1e-6 ? &*gdzie : nullptr;
}

std::vector<KawalekObrazuDto> kawalkiKamery(const ModelEdytora& model, int ktora) {
  const KameraInfo kamera =
      ktora == 0 ? KameraInfo{} : model.kamery.listaKamer().at(static_cast<std::size_t>(ktora));
  // A piece runs at the edit's pace, the camera's clock a little faster or slower: after that many
  // seconds they would be 10 ms apart.
  const double najdluzej = std::max(0.01 / std::abs(1 / kamera.s - 1), 0.04);
  const auto [pierwsza, ostatnia] = model.kamery.pokrycie(ktora);
  std::vector<KawalekObrazuDto> wynik;
  const ListaFragmentow& segments = model.segments();
  for (int i = 0; i < segments.size(); ++i) {
    const Seg& seg = segments[i];
    if (seg.cisza) continue;
    const double od = model.nagranie.czas(seg.r0), x = segments.startKlipu(i);
    const double koniec = std::min(model.nagranie.czas(seg.r1), ostatnia);
    // Limited to what the camera covers. If the piece lies at x = 5 and starts at second 8 of the
    // recording, a camera that begins at 10 is seen from 7 on. With off = 2 and s = 1 its file is
    // read from second 8.
    for (double t = std::max(od, pierwsza); t < koniec; t += najdluzej)
      wynik.push_back(
          {x + t - od, x + std::min(t + najdluzej, koniec) - od, (t - kamera.off) / kamera.s});
  }
  return wynik;
}

}  // namespace muravel::interfejs
