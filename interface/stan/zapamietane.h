// Everything that the interface remembers between runs: the key of each setting, and what holds
// until somebody chooses. Whoever reads or writes one names it from here:
//
//   if (Ustawienia::wspolne().wez(zapamietane::zgoda)) …
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace muravel::interfejs {

template <class T>
struct Klucz {
  std::string_view nazwa;
  T domyslnie = {};
};
struct Obiekt {};  // of JSON; empty until then
struct Lista {};   // the same
using Nieobowiazkowy = std::optional<std::string_view>;

namespace zapamietane {
// What the user chose
inline constexpr Klucz<std::string_view> jezyk{"jezyk", "system"};  // or "pl", "en"
inline constexpr Klucz<bool> powrotBezPytania{"edytor.powrotBezPytania"};
inline constexpr Klucz<bool> przenoszenieZablokowane{"timeline.przenoszenieLock", true};
inline constexpr Klucz<Obiekt> klawisze{"muravel.keymap.v1"};       // by action
inline constexpr Klucz<std::string_view> wykonanie{"ort", "auto"};  // or "cpu", "dml"
inline constexpr Klucz<bool> aktualizacjeAutomatyczne{"aktualizacje.automatyczne", true};
inline constexpr Klucz<bool> zgoda{"upload.consent"};  // to sending training material
inline constexpr Klucz<bool> zapytanoOZgode{"upload.zapytano"};

// Folders; nothing: the usual place
inline constexpr Klucz<Nieobowiazkowy> projekty{"miejsca.projekty"};
inline constexpr Klucz<Nieobowiazkowy> robocze{"miejsca.robocze"};
inline constexpr Klucz<Nieobowiazkowy> przenosiny{"miejsca.przenosiny"};  // where projects go now

// What the program has done or shown
inline constexpr Klucz<std::int64_t> porzadek{"robocze.porzadek"};  // the last clean-up
inline constexpr Klucz<bool> sciagawkaPokazana{"wskazowki.pokazane"};
inline constexpr Klucz<std::int64_t> widzianyBuild{"zmiany.widzianyBuild"};  // of "what's new"
inline constexpr Klucz<Obiekt> dobor{"ort.dobor"};  // the measured graphics cards
inline constexpr Klucz<std::string_view> instalacja{"muravel.install.id"};  // made when needed
inline constexpr Klucz<Lista> wyslane{"muravel.sent.v1"};  // training material, by project

// How long analyses take: "eta.<profile>.s", ".sPerMin" and ".profil"
inline constexpr std::string_view eta = "eta.";
}  // namespace zapamietane

}  // namespace muravel::interfejs
