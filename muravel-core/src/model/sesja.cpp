/*
 * Wraps the C interface of ONNX Runtime in owning types and exceptions. zbuduj_sesje prepares
 * options, opens the file and yields a Sesja; uruchom passes tensors to the runtime and collects
 * what it returns in WyjsciaModelu. Status codes go through sprawdz, which turns a failure into
 * BladOnnx. The API table and the environment are shared by the whole process and made on first
 * use. Views of output values point into the runtime's own buffers, so they last only as long as
 * their tensors.
 */
#include "model/sesja.h"

#include <fmt/format.h>
#include <onnxruntime_c_api.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "platforma/pamiec.h"
#include "platforma/srodowisko.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

const OrtApi& ort() {
  static const OrtApi* const api = OrtGetApiBase()->GetApi(ORT_API_VERSION);
  return *api;
}

// A null status means success. Otherwise this takes the status over, and the message, which
// belongs to it, is copied into the exception before the status is released.
void sprawdz(OrtStatus* stan) {
  if (!stan) return;
  const std::unique_ptr<OrtStatus, decltype(ort().ReleaseStatus)> wlasciciel(stan,
                                                                             ort().ReleaseStatus);
  throw BladOnnx(std::string(przyciety(ort().GetErrorMessage(stan))));
}

// The runtime wants one for the whole process; it lives until the end.
const OrtEnv* srodowisko() {
  // The variable has to be set before CreateEnv to count. If creation throws, the static stays
  // uninitialised and the next call tries again.
  static const OrtEnv* const srodowisko = [] {
    // Else it tells its maker of every model that runs, and where the program lies.
    dodaj_do_srodowiska("ORT_DISABLE_TELEMETRY=1");
    OrtEnv* nowe = nullptr;
    // Its failures reach the caller; it needn't log them too.
    sprawdz(ort().CreateEnv(ORT_LOGGING_LEVEL_FATAL, "muravel", &nowe));
    return nowe;
  }();
  return srodowisko;
}

// A type without a specialisation gives UNDEFINED, so a new element type needs its own line here
// before nad_pamiecia or wartosci can handle it.
template <class T>
constexpr ONNXTensorElementDataType typ = ONNX_TENSOR_ELEMENT_DATA_TYPE_UNDEFINED;
template <>
constexpr auto typ<float> = ONNX_TENSOR_ELEMENT_DATA_TYPE_FLOAT;
template <>
constexpr auto typ<std::int32_t> = ONNX_TENSOR_ELEMENT_DATA_TYPE_INT32;
template <>
constexpr auto typ<std::int64_t> = ONNX_TENSOR_ELEMENT_DATA_TYPE_INT64;

// The shape may not ask for more than the span holds: {2, 3} over floats needs 24 bytes, and with
// fewer the runtime refuses and sprawdz throws.
template <class T>
OrtValue* nad_pamiecia(std::span<const T> dane, const Ksztalt& ksztalt) {
  // Only describes where the memory is, so one serves all tensors of this T.
  static const OrtMemoryInfo* const procesor = [] {
    OrtMemoryInfo* pamiec = nullptr;
    sprawdz(ort().CreateCpuMemoryInfo(OrtArenaAllocator, OrtMemTypeDefault, &pamiec));
    return pamiec;
  }();
  OrtValue* wartosc = nullptr;
  // Inputs are only read, whatever the parameter's type says.
  sprawdz(ort().CreateTensorWithDataAsOrtValue(procesor, const_cast<T*>(dane.data()),
                                               dane.size_bytes(), ksztalt.data(), ksztalt.size(),
                                               typ<T>, &wartosc));
  return wartosc;
}

using OpisTensora =
    std::unique_ptr<OrtTensorTypeAndShapeInfo, decltype(ort().ReleaseTensorTypeAndShapeInfo)>;

// The result owns the description, so it is released even when a later check throws.
OpisTensora opis(const OrtValue* wartosc) {
  OrtTensorTypeAndShapeInfo* opis = nullptr;
  sprawdz(ort().GetTensorTypeAndShape(wartosc, &opis));
  return {opis, ort().ReleaseTensorTypeAndShapeInfo};
}

// Gives a view into the tensor's buffer, valid while the OrtValue lives. The element type is
// compared first, because the cast from an untyped pointer could not notice a mismatch.
template <class T>
std::span<const T> wartosci(const OrtValue* wartosc) {
  const OpisTensora info = opis(wartosc);
  ONNXTensorElementDataType jest;
  sprawdz(ort().GetTensorElementType(info.get(), &jest));
  if (jest != typ<T>)
    throw BladOnnx(
        fmt::format("the tensor's elements are of type {}, not {}", int{jest}, int{typ<T>}));
  // The count is the product of all dimensions, so the span is flat: {2, 3} gives 6.
  std::size_t ile = 0;
  sprawdz(ort().GetTensorShapeElementCount(info.get(), &ile));
  void* dane = nullptr;
  sprawdz(ort().GetTensorMutableData(const_cast<OrtValue*>(wartosc), &dane));
  return {static_cast<const T*>(dane), ile};
}

std::vector<std::string> nazwy_wyjsc(const OrtSession* sesja) {
  OrtAllocator* pamiec = nullptr;  // the runtime's own, never released
  sprawdz(ort().GetAllocatorWithDefaultOptions(&pamiec));
  std::size_t ile = 0;
  sprawdz(ort().SessionGetOutputCount(sesja, &ile));
  std::vector<std::string> nazwy;
  for (std::size_t i = 0; i < ile; ++i) {
    char* nazwa = nullptr;
    // The runtime allocates the name, so it goes back to the same allocator once the string has
    // its copy.
    sprawdz(ort().SessionGetOutputName(sesja, i, pamiec, &nazwa));
    nazwy.emplace_back(nazwa);
    sprawdz(ort().AllocatorFree(pamiec, nazwa));
  }
  return nazwy;
}

bool zna_directml() {
  char** dostawcy = nullptr;
  int ile = 0;
  sprawdz(ort().GetAvailableProviders(&dostawcy, &ile));
  // The string_view makes this compare text; two plain char pointers would compare addresses.
  const bool zna = std::ranges::find(dostawcy, dostawcy + ile,
                                     std::string_view("DmlExecutionProvider")) != dostawcy + ile;
  sprawdz(ort().ReleaseAvailableProviders(dostawcy, ile));
  return zna;
}

void dolacz_karte(OrtSessionOptions* opcje) {
  // DirectML allows neither.
  sprawdz(ort().DisableMemPattern(opcje));
  sprawdz(ort().SetSessionExecutionMode(opcje, ORT_SEQUENTIAL));
  if (!zna_directml()) throw BladOnnx("DirectML is not supported in this build of ONNX Runtime");

  const auto dolacz = [&]<std::size_t ile>(const std::array<const char*, ile>& klucze,
                                           const std::array<const char*, ile>& wartosci) {
    sprawdz(ort().SessionOptionsAppendExecutionProvider(opcje, "DML", klucze.data(),
                                                        wartosci.data(), ile));
  };
  // The temporary string behind c_str() lives until the full expression ends, so the pointer holds
  // through the call. Keeping the array in a variable first would leave it dangling.
  if (const auto karta = karta_dml())
    dolacz(std::array{"device_id"}, std::array{fmt::to_string(*karta).c_str()});
  else
    dolacz(std::array{"performance_preference", "device_filter"},
           std::array{"high_performance", "gpu"});
}

using OpcjeOrt = std::unique_ptr<OrtSessionOptions, decltype(ort().ReleaseSessionOptions)>;

OpcjeOrt opcje_ort(Urzadzenie urzadzenie, const OpcjeSesji& opcje) {
  OrtSessionOptions* nowe = nullptr;
  sprawdz(ort().CreateSessionOptions(&nowe));
  // Owned from here on, so a throw from a later setting still releases the options.
  OpcjeOrt wynik(nowe, ort().ReleaseSessionOptions);
  sprawdz(ort().SetSessionGraphOptimizationLevel(
      nowe, static_cast<GraphOptimizationLevel>(opcje.optymalizacja)));
  if (!opcje.przepakowanie)
    sprawdz(ort().AddSessionConfigEntry(nowe, "session.disable_prepacking", "1"));
  if (urzadzenie == Urzadzenie::karta) {
    try {
      dolacz_karte(nowe);
    } catch (const BladOnnx& blad) {
      // Leaves as a plain Blad, so a handler for BladOnnx alone won't catch a card that can't be
      // had.
      throw Blad(fmt::format("DirectML: {}", blad.what()));
    }
  } else if (!opcje.arena) {
    // Reached for the processor only: with a card the arena option is ignored.
    sprawdz(ort().DisableCpuMemArena(nowe));
  }
  return wynik;
}

Blad zly_rozmiar(std::string_view nazwa, std::size_t jest, std::size_t oczekiwano) {
  return Blad(fmt::format("{} ma {} ramek, oczekiwano {}", nazwa, jest, oczekiwano));
}

}  // namespace

void ZwalnianieOnnx::operator()(OrtSession* sesja) const {
  // The session must go first, else its weights would not yet be free to hand back. A moved-from
  // Sesja holds null, so unique_ptr doesn't call this for it.
  ort().ReleaseSession(sesja);
  oddaj_wolna_pamiec();  // the weights take gigabytes
}
void ZwalnianieOnnx::operator()(OrtValue* wartosc) const { ort().ReleaseValue(wartosc); }

Tensor::Tensor(std::span<const float> dane, const Ksztalt& ksztalt)
    : wartosc_(nad_pamiecia(dane, ksztalt)) {}
Tensor::Tensor(std::span<const std::int32_t> dane, const Ksztalt& ksztalt)
    : wartosc_(nad_pamiecia(dane, ksztalt)) {}
Tensor::Tensor(std::span<const std::int64_t> dane, const Ksztalt& ksztalt)
    : wartosc_(nad_pamiecia(dane, ksztalt)) {}

// Asks for the number of dimensions first, as the vector must have room before the runtime fills
// it. A scalar gives an empty shape.
Ksztalt Tensor::ksztalt() const {
  const OpisTensora info = opis(wartosc_.get());
  std::size_t wymiarow = 0;
  sprawdz(ort().GetDimensionsCount(info.get(), &wymiarow));
  Ksztalt ksztalt(wymiarow);
  sprawdz(ort().GetDimensions(info.get(), ksztalt.data(), wymiarow));
  return ksztalt;
}

std::span<const float> Tensor::f32() const { return wartosci<float>(wartosc_.get()); }
std::span<const std::int64_t> Tensor::i64() const { return wartosci<std::int64_t>(wartosc_.get()); }

void WyjsciaModelu::dodaj(std::string_view nazwa, Tensor tensor) {
  wyjscia_.push_back({nazwa, std::move(tensor)});
}

// The pointer leads into wyjscia_, so a later dodaj may invalidate it when the vector grows. Of
// equal names the first is found.
const Tensor* WyjsciaModelu::znajdz(std::string_view nazwa) const {
  const auto wyjscie = std::ranges::find(wyjscia_, nazwa, &Wyjscie::nazwa);
  return wyjscie == wyjscia_.end() ? nullptr : &wyjscie->tensor;
}

const Tensor& WyjsciaModelu::wez(std::string_view nazwa) const {
  if (const Tensor* tensor = znajdz(nazwa)) return *tensor;
  throw Blad(fmt::format("brak wyjścia {}", nazwa));
}

// Counts values over all dimensions: for ile = 100, an output of 128 gives its first 100 and one
// of 90 throws.
std::span<const float> WyjsciaModelu::pierwsze_f32(std::string_view nazwa, std::size_t ile) const {
  const std::span<const float> wartosci = wez(nazwa).f32();
  if (wartosci.size() < ile) throw zly_rozmiar(nazwa, wartosci.size(), ile);
  return wartosci.first(ile);
}

std::optional<std::span<const float>> wyjscie_modelu_f32(const WyjsciaModelu& wyjscia,
                                                         std::string_view nazwa,
                                                         std::size_t oczekiwano) {
  const Tensor* const tensor = wyjscia.znajdz(nazwa);
  // A missing output is no error here, unlike in wez; a wrong count is.
  if (!tensor) return std::nullopt;
  const std::span<const float> wartosci = tensor->f32();
  if (wartosci.size() != oczekiwano) throw zly_rozmiar(nazwa, wartosci.size(), oczekiwano);
  return wartosci;
}

void sprawdz_skonczone(std::string_view nazwa, std::span<const float> wartosci) {
  // An empty span passes.
  if (!std::ranges::all_of(wartosci, [](float x) { return std::isfinite(x); }))
    throw Blad(fmt::format("{} ma wartości, które nie są liczbami", nazwa));
}

// sesja_ is declared before nazwy_wyjsc_, so it already owns the session if reading the names
// throws.
Sesja::Sesja(OrtSession* sesja) : sesja_(sesja), nazwy_wyjsc_(nazwy_wyjsc(sesja)) {}

WyjsciaModelu Sesja::uruchom(std::initializer_list<Wejscie> wejscia,
                             std::initializer_list<const char*> wyjscia) const {
  // Input names are not filtered as outputs are: one the model doesn't know makes Run fail. Both
  // vectors only borrow pointers, which the caller's list keeps alive during the call.
  std::vector<const char*> nazwy_wejsc;
  std::vector<const OrtValue*> wartosci_wejsc;
  for (const auto& [nazwa, tensor] : wejscia) {
    nazwy_wejsc.push_back(nazwa);
    wartosci_wejsc.push_back(tensor.wartosc());
  }
  // Asking Run for an unknown output would fail the whole run, so such names are dropped and later
  // show up as null from znajdz.
  std::vector<const char*> nazwy;
  std::ranges::copy_if(wyjscia, std::back_inserter(nazwy), [&](const char* nazwa) {
    return std::ranges::find(nazwy_wyjsc_, nazwa) != nazwy_wyjsc_.end();
  });

  // With no output left the model isn't run at all.
  if (nazwy.empty()) return {};

  // Null entries tell the runtime to allocate the outputs itself.
  std::vector<OrtValue*> wartosci(nazwy.size());
  sprawdz(ort().Run(sesja_.get(), nullptr, nazwy_wejsc.data(), wartosci_wejsc.data(),
                    nazwy_wejsc.size(), nazwy.data(), nazwy.size(), wartosci.data()));
  WyjsciaModelu wynik;
  // Each tensor takes its value over. The name is kept as a view of the caller's string, which
  // must outlive the result, as a literal does.
  for (std::size_t i = 0; i < nazwy.size(); ++i) wynik.dodaj(nazwy[i], Tensor(wartosci[i]));
  return wynik;
}

Sesja zbuduj_sesje(const std::filesystem::path& plik, Urzadzenie urzadzenie, OpcjeSesji opcje) {
  // Stands outside the try, so a failure in the options carries no file path.
  const OpcjeOrt ustawienia = opcje_ort(urzadzenie, opcje);
  const std::string sciezka = tekst_sciezki(plik);
  try {
    // Checked beforehand for a plain message. A path that can't be examined counts as missing.
    std::error_code bez_znaczenia;
    if (!std::filesystem::exists(plik, bez_znaczenia))
      throw BladOnnx(fmt::format("File at `{}` does not exist", sciezka));
    OrtSession* sesja = nullptr;
    sprawdz(ort().CreateSession(srodowisko(), plik.c_str(), ustawienia.get(), &sesja));
    return Sesja(sesja);
  } catch (const BladOnnx& blad) {
    // Adds the file and the device, so a missing a.onnx on the processor begins "a.onnx (CPU): ".
    throw Blad(fmt::format("{} ({}): {}", sciezka,
                           urzadzenie == Urzadzenie::karta ? "DirectML" : "CPU", blad.what()));
  }
}

}  // namespace muravel
