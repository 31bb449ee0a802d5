// The door to ONNX Runtime: a model opened from its file, tensors over memory that others own,
// runs by name. No other folder includes the runtime's header.
#pragma once
#include <cstdint>
#include <filesystem>
#include <initializer_list>
#include <memory>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "model/wykonanie.h"
#include "wspolne/blad.h"

struct OrtSession;
struct OrtValue;

namespace muravel {

// A failure of the runtime, in its own words.
class BladOnnx : public Blad {
 public:
  using Blad::Blad;
};

struct ZwalnianieOnnx {
  void operator()(OrtSession* sesja) const;
  void operator()(OrtValue* wartosc) const;
};

using Ksztalt = std::vector<std::int64_t>;

class Tensor {
 public:
  // Over the caller's memory, which must outlive the tensor: nothing is copied.
  Tensor(std::span<const float> dane, const Ksztalt& ksztalt);
  Tensor(std::span<const std::int32_t> dane, const Ksztalt& ksztalt);
  Tensor(std::span<const std::int64_t> dane, const Ksztalt& ksztalt);
  explicit Tensor(OrtValue* wartosc) : wartosc_(wartosc) {}  // takes it over

  Ksztalt ksztalt() const;
  // The values in place; a BladOnnx when they are of another type.
  std::span<const float> f32() const;
  std::span<const std::int64_t> i64() const;

  const OrtValue* wartosc() const { return wartosc_.get(); }

 private:
  std::unique_ptr<OrtValue, ZwalnianieOnnx> wartosc_;
};

// What one run gave.
class WyjsciaModelu {
 public:
  void dodaj(std::string_view nazwa, Tensor tensor);

  const Tensor* znajdz(std::string_view nazwa) const;  // null: the model has no such output
  const Tensor& wez(std::string_view nazwa) const;     // "brak wyjścia {}" when it has none
  // The first values of an output that must have at least so many.
  std::span<const float> pierwsze_f32(std::string_view nazwa, std::size_t ile) const;

 private:
  struct Wyjscie {
    std::string_view nazwa;
    Tensor tensor;
  };
  std::vector<Wyjscie> wyjscia_;
};

// An output that must have exactly so many values; nothing when the model has no such output.
std::optional<std::span<const float>> wyjscie_modelu_f32(const WyjsciaModelu& wyjscia,
                                                         std::string_view nazwa,
                                                         std::size_t oczekiwano);

// Fails when one of an output's values is infinite or no number at all.
void sprawdz_skonczone(std::string_view nazwa, std::span<const float> wartosci);

class Sesja {
 public:
  struct Wejscie {
    const char* nazwa;
    const Tensor& tensor;
  };

  Sesja(OrtSession* sesja);  // takes it over

  // Asks for those of the named outputs that the model has.
  WyjsciaModelu uruchom(std::initializer_list<Wejscie> wejscia,
                        std::initializer_list<const char*> wyjscia) const;

 private:
  std::unique_ptr<OrtSession, ZwalnianieOnnx> sesja_;
  std::vector<std::string> nazwy_wyjsc_;
};

// How much the runtime may rewrite a model's graph; its own numbers.
enum class Optymalizacja { bez = 0, podstawowa = 1, rozszerzona = 2, ukladu = 3, pelna = 99 };

struct OpcjeSesji {
  bool arena = true;  // the processor's memory arena: faster, but never gives memory back
  Optymalizacja optymalizacja = Optymalizacja::ukladu;
  bool przepakowanie = true;  // of the weights: faster, but they take twice the memory
};

// Opens a model file. A card that can't be had is a failure: nothing falls back to the processor.
Sesja zbuduj_sesje(const std::filesystem::path& plik, Urzadzenie urzadzenie, OpcjeSesji opcje = {});

}  // namespace muravel
