/*
 * Reads tensors from a safetensors file into flat lists of floats, by name. The file is checked
 * and converted as a whole, and wez_tensor then hands out one list at a time. Shapes aren't looked
 * at, so callers must know the layout and ask for enough values.
 */
#include "korund/safetensors.h"

#include <fmt/format.h>

#include <cstdint>
#include <cstring>
#include <nlohmann/json.hpp>
#include <string_view>

#include "platforma/pliki.h"
#include "support/f16.h"
#include "wspolne/blad.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

using nlohmann::json;

// Little-endian, as this machine; a last part that is too short doesn't count.
template <class T>
std::vector<T> liczby(std::string_view bajty) {
  // Ten bytes of F32 give two numbers. They are copied because the bytes needn't be aligned for T.
  std::vector<T> wynik(bajty.size() / sizeof(T));
  std::memcpy(wynik.data(), bajty.data(), wynik.size() * sizeof(T));
  return wynik;
}

// Takes whatever isn't F32 as F16, so the caller must have ruled out other types.
std::vector<float> wartosci(const std::string& typ, std::string_view bajty) {
  if (typ == "F32") return liczby<float>(bajty);
  std::vector<float> wynik;
  for (const std::uint16_t bity : liczby<std::uint16_t>(bajty)) wynik.push_back(z_f16(bity));
  return wynik;
}

Tensory z_bajtow(std::string_view bajty) {
  std::uint64_t dlugosc_naglowka;
  if (bajty.size() < sizeof dlugosc_naglowka) throw Blad("za krótki");
  std::memcpy(&dlugosc_naglowka, bajty.data(), sizeof dlugosc_naglowka);
  bajty.remove_prefix(sizeof dlugosc_naglowka);
  // Compared with what is left after the length field, so no sum can overflow.
  if (dlugosc_naglowka > bajty.size()) throw Blad("urwany nagłówek");
  const json naglowek = json::parse(bajty.substr(0, dlugosc_naglowka));
  const std::string_view dane = bajty.substr(dlugosc_naglowka);
  if (!naglowek.is_object()) throw Blad("nagłówek safetensors");

  Tensory tensory;
  for (const auto& [nazwa, opis] : naglowek.items()) {
    if (nazwa == "__metadata__") continue;
    const std::string typ = opis.value("dtype", "");
    if (typ != "F32" && typ != "F16") throw Blad(fmt::format("{} ma typ {}", nazwa, typ));
    const json granice = opis.value("data_offsets", json());
    if (!granice.is_array()) throw Blad("data_offsets");
    // Counted from the end of the header, not from the start of the file.
    const auto [od, ku] = granice.get<std::pair<std::uint64_t, std::uint64_t>>();
    // The first test also keeps ku - od from wrapping.
    if (od > ku || ku > dane.size()) throw Blad(fmt::format("{} leży poza plikiem", nazwa));
    tensory.emplace(nazwa, wartosci(typ, dane.substr(od, ku - od)));
  }
  return tensory;
}

}  // namespace

Tensory wczytaj_safetensors(const std::filesystem::path& plik) {
  try {
    // The tensors own their values, so the file's bytes may go after this line.
    return z_bajtow(caly_plik(plik));
  } catch (const std::exception& blad) {
    throw Blad(fmt::format("{}: {}", tekst_sciezki(plik), blad.what()));
  }
}

std::vector<float> wez_tensor(Tensory& tensory, const std::filesystem::path& plik,
                              const std::string& nazwa, std::size_t najmniej) {
  // Takes the entry out of the map, so each name can be fetched once.
  const auto wezel = tensory.extract(nazwa);
  if (!wezel) throw Blad(fmt::format("{}: brak {}", tekst_sciezki(plik), nazwa));
  if (wezel.mapped().size() < najmniej)
    throw Blad(fmt::format("{}: {} ma {} wartości, potrzeba {}", tekst_sciezki(plik), nazwa,
                           wezel.mapped().size(), najmniej));
  // mapped() is mutable even on a const node, so the list is moved rather than copied.
  return std::move(wezel.mapped());
}

}  // namespace muravel
