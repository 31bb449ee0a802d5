// Where the models run: on the processor or on a graphics card. The graphics cards themselves, the
// rules that choose among them, and the choice that holds for the whole process.
#pragma once
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platforma/karty.h"

namespace muravel {

// The card for a user who asks for one: Direct3D 12.0 and the most memory.
std::optional<KartaGraficzna> karta_najlepsza(std::span<const KartaGraficzna> karty);
// The card that may be taken without measuring it: Direct3D 12.2, 4 GiB or more.
std::optional<KartaGraficzna> karta_mocna(std::span<const KartaGraficzna> karty);
// The cards worth measuring: Direct3D 12.0, 4 GiB or more.
std::vector<KartaGraficzna> karty_mocne(std::span<const KartaGraficzna> karty);
std::vector<KartaGraficzna> karty_d3d12(std::span<const KartaGraficzna> karty);

std::string poziom_d3d12_tekst(const KartaGraficzna& karta);  // "12_1", "bez D3D12"
std::string opis_karty(const KartaGraficzna& karta);          // "Radeon, 8 GB, DirectX 12_1"
// Changes whenever the machine's cards do.
std::string zlacz_odciski_kart(std::span<const KartaGraficzna> karty);

enum class Urzadzenie { procesor, karta };

// "directml", "dml", "gpu" or "cpu", in any case; nothing for any other text.
std::optional<Urzadzenie> tryb_ort_z_tekstu(std::string_view tekst);

struct WyborWykonania {
  Urzadzenie urzadzenie = Urzadzenie::procesor;
  bool automatyczny = false;  // nobody named the device, so a card that fails may be given up

  friend bool operator==(const WyborWykonania&, const WyborWykonania&) = default;
};

// Begins as MURAVEL_ORT and MURAVEL_ORT_AUTO say. Any thread may read and change it; models that
// are loaded already stay where they are.
WyborWykonania wybor_wykonania();
void ustaw_wybor_wykonania(WyborWykonania wybor);

// What the user's setting means on this machine: "cpu", "dml", "dml:1" (the card of that `indeks`),
// or anything else for whatever suits its cards. With "auto" in front of it the choice is an
// automatic one.
struct UstawienieWykonania {
  WyborWykonania wybor;
  std::optional<std::uint32_t> karta;
  friend bool operator==(const UstawienieWykonania&, const UstawienieWykonania&) = default;
};
UstawienieWykonania wykonanie_z_ustawienia(std::string_view ustawienie,
                                           std::span<const KartaGraficzna> karty);

// The `indeks` of the card for models loaded from now on; without one DirectML picks the fastest.
// Returns what held before.
std::optional<std::uint32_t> ustaw_karte_dml(std::optional<std::uint32_t> indeks);
std::optional<std::uint32_t> karta_dml();

}  // namespace muravel
