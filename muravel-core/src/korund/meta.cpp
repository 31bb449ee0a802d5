/*
 * Parses a small JSON file whole, once, in the constructor, then answers lookups by top-level key.
 * They all go through `pod_kluczem`, which turns a missing key into JSON null, so each getter
 * decides what absence means: a number that isn't there throws, a list that isn't there is empty.
 */
#include "korund/meta.h"

#include <fmt/format.h>

#include "platforma/pliki.h"
#include "wspolne/blad.h"
#include "wspolne/liczby.h"
#include "wspolne/tekst.h"

namespace muravel {

const nlohmann::json& pod_kluczem(const nlohmann::json& wartosc, const char* klucz) {
  // Static, because the function returns a reference: a null made anew for each call would be gone
  // before the caller read it.
  static const nlohmann::json nic;
  if (!wartosc.is_object()) return nic;
  const auto pole = wartosc.find(klucz);
  return pole == wartosc.end() ? nic : *pole;
}

PlikMeta::PlikMeta(std::filesystem::path plik) : plik_(std::move(plik)) {
  try {
    tresc_ = nlohmann::json::parse(caly_plik(plik_));
  } catch (const std::exception& blad) {
    // `odrzuc` can name the file already, as `plik_` is initialised before this body runs.
    odrzuc(blad.what());
  }
}

double PlikMeta::liczba(const char* klucz) const {
  if (!pole(klucz).is_number()) odrzuc(fmt::format("brak liczby `{}`", klucz));
  return pole(klucz).get<double>();
}

std::size_t PlikMeta::ile(const char* klucz) const { return nasycona<std::size_t>(liczba(klucz)); }

std::vector<std::string> PlikMeta::teksty(const char* klucz) const {
  std::vector<std::string> wynik;
  if (pole(klucz).is_array())
    for (const nlohmann::json& element : pole(klucz))
      if (element.is_string()) wynik.push_back(element);
  return wynik;
}

void PlikMeta::odrzuc(const std::string& powod) const {
  throw Blad(fmt::format("{}: {}", tekst_sciezki(plik_), powod));
}

}  // namespace muravel
