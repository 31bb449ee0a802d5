// What the interface remembers between runs: one JSON object in one file, shared by every process
// of this user. Reading never fails: what is missing or of another kind gives the default.
#pragma once
#include <chrono>
#include <filesystem>
#include <nlohmann/json.hpp>
#include <optional>
#include <string>

#include "interface/podstawy/czas.h"
#include "interface/stan/zapamietane.h"

namespace muravel::interfejs {

using Json = nlohmann::ordered_json;

// What an object holds under a key; nothing: it isn't there, or of another kind.
std::optional<std::string> tekstPola(const Json& obiekt, std::string_view klucz);
std::optional<double> liczbaPola(const Json& obiekt, std::string_view klucz);

class Ustawienia {
 public:
  explicit Ustawienia(std::filesystem::path plik) : plik_(std::move(plik)) {}
  Ustawienia(const Ustawienia&) = delete;
  Ustawienia& operator=(const Ustawienia&) = delete;
  ~Ustawienia();
  static Ustawienia& wspolne();  // ustawienia.json in the user's data folder

  bool wez(const Klucz<bool>& k) { return czyBool(k.nazwa, k.domyslnie); }
  std::int64_t wez(const Klucz<std::int64_t>& k) { return liczba(k.nazwa); }
  std::string wez(const Klucz<std::string_view>& k) {
    return tekst(k.nazwa).value_or(std::string(k.domyslnie));
  }
  std::optional<std::string> wez(const Klucz<Nieobowiazkowy>& k) { return tekst(k.nazwa); }
  Json wez(const Klucz<Obiekt>& k) { return mapa(k.nazwa); }
  Json wez(const Klucz<Lista>& k) { return lista(k.nazwa); }

  std::optional<std::string> tekst(std::string_view klucz);
  std::int64_t liczba(std::string_view klucz);  // only whole numbers: 11.0 gives 0
  std::optional<double> ulamek(std::string_view klucz);
  bool czyBool(std::string_view klucz, bool domyslnie);
  Json mapa(std::string_view klucz);   // an object, perhaps empty
  Json lista(std::string_view klucz);  // an array, perhaps empty

  // Takes over what other processes have written since: for one that runs for days.
  void wczytajPonownie() { wczytane_ = false; }

  // On the disk when this returns. Where that fails the value holds for this run, and goes there as
  // soon as it can, or at the end; the user learns of it once. A yes that was taken back doesn't
  // stay there in any case.
  void ustaw(std::string_view klucz, Json wartosc);
  template <class T>
  void ustaw(const Klucz<T>& klucz, Json wartosc) {
    ustaw(klucz.nazwa, std::move(wartosc));
  }

  // Throws when something isn't on the disk yet: for what must be kept before anything else
  // happens.
  void utrwal();

 private:
  const Json& wartosc(std::string_view klucz);
  void wczytaj();
  void zapisz(std::chrono::milliseconds cierpliwosc);
  void sprobujZnow();
  void cofnijTak(std::string_view klucz) const;

  std::filesystem::path plik_;
  Json wartosci_ = Json::object();
  Json niezapisane_ = Json::object();  // of these, what isn't on the disk yet
  bool wczytane_ = false;
  bool powiedziane_ = false;  // that they can't be saved
  bool zawieszona_ = false;   // the lock: its holder doesn't let go
  Minutnik ponownie_{[this] { sprobujZnow(); }};
};

}  // namespace muravel::interfejs
