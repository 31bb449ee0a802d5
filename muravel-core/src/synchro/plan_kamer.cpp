#include "synchro/plan_kamer.h"

#include <algorithm>

#include "wspolne/liczby.h"

namespace muravel {
namespace {

// An empty list isn't stored.
template <class T>
std::optional<std::vector<T>> niepusta(std::vector<T> lista) {
  if (lista.empty()) return std::nullopt;
  return lista;
}

std::vector<std::int32_t> zbior(std::vector<std::int32_t> numery) {
  std::ranges::sort(numery);
  const auto powtorzone = std::ranges::unique(numery);
  numery.erase(powtorzone.begin(), powtorzone.end());
  return numery;
}

}  // namespace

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
  montaz.kameraMikrofonu.emplace();
  for (const auto& [mikrofon, kamera] : plan.kameraMikrofonu)
    montaz.kameraMikrofonu->insert_or_assign(std::to_string(mikrofon), kamera);
  montaz.kameraSzeroka = plan.kameraSzeroka;
  montaz.kameryWylaczone = niepusta(zbior(plan.kameryWylaczone));
  montaz.kameraSolo = niepusta(zbior(plan.kameraSolo));
  montaz.zaMowca = plan.zaMowca;
  montaz.planOdlozony = niepusta(plan.planOdlozony);
}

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
