// Which device recognises speech fastest: the processor or one of the graphics cards.
#pragma once
#include <functional>
#include <span>

#include "bridge/rekordy.h"
#include "model/wykonanie.h"

namespace muravel::api {

std::uint32_t kart_do_pomiaru();
// Changes whenever the computer's cards do: time to measure again.
std::string odcisk_kart();
std::string co_mierzy();
// Needs the computer for itself for a minute or more. While it runs, no other models may be loaded.
DoborWykonania dobierz_wykonanie();

// The same with the cards and the measure given: seconds for a minute of sound on the processor, or
// on the card that `karta_dml` names.
using MiaraUrzadzenia = std::function<double(Urzadzenie)>;
DoborWykonania pomiar_wykonania(std::string co, std::span<const KartaGraficzna> karty,
                                const MiaraUrzadzenia& zmierz);
// A card must be a quarter faster than the processor.
std::string wybierz_wykonanie(std::span<const WynikDoboru> wyniki);

}  // namespace muravel::api
