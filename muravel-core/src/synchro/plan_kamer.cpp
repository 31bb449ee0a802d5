/*
 * Edits and filters lists of shots, each a start time and a camera, without shared state. Edits
 * change a copy and end in uporzadkuj_ujecia, which restores the order, the start at 0 and the
 * difference between neighbours. For showing and export, the camera lists of a Montaz become a
 * WidoczneKamery, by which plan_widoczny replaces hidden cameras. The last functions carry a plan
 * between Montaz, whose fields may be unset, and PlanKamer, whose lists may just be empty.
 */
#include "synchro/plan_kamer.h"

#include <algorithm>
#include <numeric>

#include "wspolne/liczby.h"

namespace muravel {
namespace {

// An empty list isn't stored.
template <class T>
std::optional<std::vector<T>> niepusta(std::vector<T> lista) {
  if (lista.empty()) return std::nullopt;
  return lista;
}

// Only equal neighbours are dropped, so the sort must come first: {3, 1, 3} becomes {1, 3}.
std::vector<std::int32_t> zbior(std::vector<std::int32_t> numery) {
  std::ranges::sort(numery);
  const auto powtorzone = std::ranges::unique(numery);
  numery.erase(powtorzone.begin(), powtorzone.end());
  return numery;
}

// Changes this close together are one.
constexpr double ten_sam_moment = 1e-6;

// The first shot lasts from the beginning on, whenever it is said to start.
template <class Plan>
auto ujecie_w(Plan& plan, double czas) {
  // Needs a sorted plan. With shots at 0 and 10, time 10 gives the second and 9.9 the first. An
  // empty plan gives its end, which callers must rule out before dereferencing.
  const auto nastepne = std::ranges::upper_bound(plan, czas, {}, &Ujecie::od);
  return nastepne == plan.begin() ? nastepne : nastepne - 1;
}

// Puts new shots in the place of those between the two moments.
std::vector<Ujecie> wstaw(const std::vector<Ujecie>& plan, double od, double ku,
                          std::initializer_list<Ujecie> nowe) {
  std::vector<Ujecie> wynik;
  std::ranges::copy_if(plan, std::back_inserter(wynik),
                       [&](const Ujecie& u) { return u.od < od - ten_sam_moment; });
  wynik.insert(wynik.end(), nowe);
  std::ranges::copy_if(plan, std::back_inserter(wynik),
                       [&](const Ujecie& u) { return u.od > ku + ten_sam_moment; });
  return uporzadkuj_ujecia(std::move(wynik));
}

}  // namespace

std::vector<Ujecie> uporzadkuj_ujecia(std::vector<Ujecie> ujecia) {
  std::ranges::stable_sort(ujecia, {}, &Ujecie::od);
  // Keeps the first of equal neighbours, so a merged shot has the earliest start. Camera 2 set
  // over 3 to 5 in an empty plan gives two equal shots, then one at 3, moved to 0.
  const auto powtorzone = std::ranges::unique(ujecia, {}, &Ujecie::kamera);
  ujecia.erase(powtorzone.begin(), powtorzone.end());
  if (!ujecia.empty()) ujecia.front().od = 0;
  return ujecia;
}

std::vector<Ujecie> plan_ustaw(const std::vector<Ujecie>& plan, Zasieg czas, std::int32_t kamera) {
  const double od = std::max(czas.start, 0.0);
  if (czas.end <= od) return plan;
  // A change at the end falls together with it, and its camera goes on.
  const std::int32_t potem =
      plan.empty() ? kamera : ujecie_w(plan, czas.end + ten_sam_moment)->kamera;
  // Camera 3 over 4 to 12 in {0, 1}, {10, 2} gives {0, 1}, {4, 3}, {12, 2}: the change at 10 is
  // cut out, but its camera returns at 12.
  return wstaw(plan, od, czas.end, {{od, kamera}, {czas.end, potem}});
}

std::vector<Ujecie> plan_podmien(std::vector<Ujecie> plan, double czas, std::int32_t kamera) {
  if (plan.empty()) return {{0, kamera}};
  ujecie_w(plan, czas)->kamera = kamera;
  // The new camera may equal a neighbour's: with cameras 1, 2, 1, changing the middle shot to 1
  // leaves a single shot.
  return uporzadkuj_ujecia(std::move(plan));
}

std::vector<Ujecie> plan_przelacz(const std::vector<Ujecie>& plan, double czas,
                                  std::int32_t kamera) {
  const double od = std::max(czas, 0.0);
  return wstaw(plan, od, od, {{od, kamera}});
}

bool widoczna(std::int32_t kamera, const WidoczneKamery& kamery) {
  const auto na = [&](const std::vector<std::int32_t>& lista) {
    return std::ranges::find(lista, kamera) != lista.end();
  };
  // A count of 0 is taken as 1, so camera 0 stays valid. The 64-bit type holds both the unsigned
  // count and negative numbers.
  if (kamera < 0 || kamera >= std::max<std::int64_t>(kamery.liczba_kamer, 1)) return false;
  return kamery.kameraSolo.empty() ? !na(kamery.kameryWylaczone) : na(kamery.kameraSolo);
}

std::vector<Ujecie> plan_widoczny(const std::vector<Ujecie>& plan, const WidoczneKamery& kamery) {
  const auto jest = [&](std::int32_t kamera) { return widoczna(kamera, kamery); };
  // Only these can be the lowest visible one: the cameras in solo, or one more than are off.
  std::vector<std::int32_t> numery = zbior(kamery.kameraSolo);
  if (numery.empty()) {
    // With cameras 0 and 1 off, 0 to 2 are tried. One of them isn't off, but it may still lie past
    // the camera count.
    numery.resize(kamery.kameryWylaczone.size() + 1);
    std::iota(numery.begin(), numery.end(), 0);
  }
  const auto pierwsza = std::ranges::find_if(numery, jest);
  if (pierwsza == numery.end()) return {{0, -1}};
  // Holds for an empty plan too, which thus stays empty while some camera is visible.
  if (std::ranges::all_of(plan, jest, &Ujecie::kamera)) return plan;

  // Until the first visible shot the next visible camera stands in, later the last one.
  const auto nastepna = std::ranges::find_if(plan, jest, &Ujecie::kamera);
  std::int32_t zastepcza = nastepna == plan.end() ? *pierwsza : nastepna->kamera;
  std::vector<Ujecie> wynik = plan;
  for (Ujecie& ujecie : wynik) {
    if (jest(ujecie.kamera))
      zastepcza = ujecie.kamera;
    else
      ujecie.kamera =
          kamery.kameraSzeroka && jest(*kamery.kameraSzeroka) ? *kamery.kameraSzeroka : zastepcza;
  }
  return uporzadkuj_ujecia(std::move(wynik));
}

WidoczneKamery widoczne_kamery(const Montaz& montaz, std::size_t liczba_kamer) {
  return {.liczba_kamer = static_cast<std::uint32_t>(liczba_kamer),
          .kameryWylaczone = montaz.kameryWylaczone.value_or(std::vector<std::int32_t>{}),
          .kameraSolo = montaz.kameraSolo.value_or(std::vector<std::int32_t>{}),
          .kameraSzeroka = montaz.kameraSzeroka};
}

std::optional<std::vector<Ujecie>> plan_do_eksportu(const Montaz& montaz,
                                                    std::size_t liczba_kamer) {
  // Tested before visibility, so an edit without shots gives nothing even when all cameras are
  // hidden.
  if (!montaz.kamery || montaz.kamery->empty()) return std::nullopt;
  return plan_widoczny(*montaz.kamery, widoczne_kamery(montaz, liczba_kamer));
}

PlanKamer plan_z_montazu(const Montaz& montaz) {
  PlanKamer plan{.kamery = montaz.kamery.value_or(std::vector<Ujecie>{}),
                 .kameraSzeroka = montaz.kameraSzeroka,
                 .kameryWylaczone = montaz.kameryWylaczone.value_or(std::vector<std::int32_t>{}),
                 .kameraSolo = montaz.kameraSolo.value_or(std::vector<std::int32_t>{}),
                 .zaMowca = montaz.zaMowca.value_or(true),
                 .planOdlozony = montaz.planOdlozony.value_or(std::vector<Ujecie>{})};
  if (montaz.kameraMikrofonu)
    for (const auto& [klucz, kamera] : *montaz.kameraMikrofonu)
      if (const auto mikrofon = liczba_z_tekstu<std::int32_t>(klucz))
        plan.kameraMikrofonu.emplace_back(*mikrofon, kamera);
  return plan;
}

void plan_do_montazu(const PlanKamer& plan, Montaz& montaz) {
  montaz.kamery = plan.kamery;
  // Starts from an empty map, so microphones that left the plan don't linger in the edit.
  montaz.kameraMikrofonu.emplace();
  for (const auto& [mikrofon, kamera] : plan.kameraMikrofonu)
    montaz.kameraMikrofonu->insert_or_assign(std::to_string(mikrofon), kamera);
  montaz.kameraSzeroka = plan.kameraSzeroka;
  montaz.kameryWylaczone = niepusta(zbior(plan.kameryWylaczone));
  montaz.kameraSolo = niepusta(zbior(plan.kameraSolo));
  montaz.zaMowca = plan.zaMowca;
  montaz.planOdlozony = niepusta(plan.planOdlozony);
}

// Copies unset fields as unset, where a detour through PlanKamer would fill in defaults.
void przenies_plan_kamer(const Montaz& skad, Montaz& dokad) {
  dokad.kamery = skad.kamery;
  dokad.kameraMikrofonu = skad.kameraMikrofonu;
  dokad.kameraSzeroka = skad.kameraSzeroka;
  dokad.kameryWylaczone = skad.kameryWylaczone;
  dokad.kameraSolo = skad.kameraSolo;
  dokad.zaMowca = skad.zaMowca;
  dokad.planOdlozony = skad.planOdlozony;
}

}  // namespace muravel
