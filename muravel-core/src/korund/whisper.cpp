#include "korund/whisper.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <cstdlib>

namespace muravel {
namespace {

constexpr std::int64_t ramek_mel = 3000, pasm = 128;  // of one window
constexpr std::int64_t stanow = 1500, szerokosc = 1280;
constexpr std::int64_t warstw = 4;

struct PlikiWhispera {
  std::filesystem::path enkoder, dekoder, krzyzowe, ctc;

  explicit PlikiWhispera(const FolderyWhispera& foldery)
      : enkoder(foldery.rdzen / "whisper_fenka4a_encoder.onnx"),
        dekoder(foldery.rdzen / "whisper_fenka4a_decoder.onnx"),
        krzyzowe(foldery.reszta / "whisper_fenka4a_cross_kv.onnx"),
        ctc(foldery.reszta / "whisper_fenka4a_ctc.onnx") {}
};

OpcjeSesji opcje_ze_srodowiska() {
  const auto wylaczone = [](const char* zmienna, bool domyslnie) {
    const char* const wartosc = std::getenv(zmienna);
    return wartosc ? std::string_view(wartosc) == "0" : domyslnie;
  };
  return {.arena = !wylaczone("MURAVEL_WHISPER_ARENA", true),
          .optymalizacja = wylaczone("MURAVEL_WHISPER_SKLADAJ", false) ? Optymalizacja::bez
                                                                       : Optymalizacja::ukladu,
          .przepakowanie = !wylaczone("MURAVEL_WHISPER_PREPACK", false)};
}

const Tensor& wez(const WyjsciaModelu& wyjscia, std::string_view nazwa) {
  if (const Tensor* tensor = wyjscia.znajdz(nazwa)) return *tensor;
  throw Blad(fmt::format("brak {}", nazwa));
}

WyjsciaModelu koduj(const ModelWhispera& model, std::span<const float> mel) {
  const WyjsciaModelu stany =
      model.enkoder.uruchom({{"mel", Tensor(mel, {1, ramek_mel, pasm})}}, {"enc"});
  const Tensor enc(stany.pierwsze_f32("enc", stanow * szerokosc), {1, stanow, szerokosc});
  return model.krzyzowe.uruchom({{"enc", enc}}, {"cross_k", "cross_v"});
}

// The decoder's memory of earlier tokens is what its last run gave.
WyjsciaModelu pusta_pamiec() {
  WyjsciaModelu pamiec;
  for (const char* nazwa : {"self_k_out", "self_v_out"})
    pamiec.dodaj(nazwa, Tensor(std::span<const float>(), {warstw, 1, 0, szerokosc}));
  return pamiec;
}

WyjsciaModelu dekoduj(const ModelWhispera& model, std::span<const std::int64_t> tokeny,
                      const WyjsciaModelu& krzyzowe, const WyjsciaModelu& pamiec) {
  return model.dekoder.uruchom({{"tokens", Tensor(tokeny, {1, std::int64_t(tokeny.size())})},
                                {"self_k", wez(pamiec, "self_k_out")},
                                {"self_v", wez(pamiec, "self_v_out")},
                                {"cross_k", wez(krzyzowe, "cross_k")},
                                {"cross_v", wez(krzyzowe, "cross_v")}},
                               {"logits", "self_k_out", "self_v_out"});
}

}  // namespace

bool whisper_dostepny(const FolderyWhispera& foldery) {
  const PlikiWhispera pliki(foldery);
  return std::ranges::all_of(std::array{pliki.enkoder, pliki.dekoder, pliki.krzyzowe, pliki.ctc},
                             [](const std::filesystem::path& plik) {
                               std::error_code bez_znaczenia;
                               return std::filesystem::exists(plik, bez_znaczenia);
                             });
}

ModelWhispera wczytaj_whisper(const FolderyWhispera& foldery, Urzadzenie urzadzenie) {
  const PlikiWhispera pliki(foldery);
  const OpcjeSesji opcje = opcje_ze_srodowiska();
  return {.enkoder = zbuduj_sesje(pliki.enkoder, urzadzenie, opcje),
          .krzyzowe = zbuduj_sesje(pliki.krzyzowe, urzadzenie),
          .dekoder = zbuduj_sesje(pliki.dekoder, urzadzenie, opcje),
          .ctc = zbuduj_sesje(pliki.ctc, urzadzenie)};
}

void przebieg_probny(const ModelWhispera& model) {
  std::vector<float> mel(ramek_mel * pasm);
  for (std::size_t i = 0; i < mel.size(); ++i) mel[i] = (float(i % 97) / 97 - 0.5f) * 0.8f;
  const std::array<std::int64_t, 4> tokeny = {220, 220, 220, 220};
  try {
    const WyjsciaModelu krzyzowe = koduj(model, mel);
    WyjsciaModelu pamiec = dekoduj(model, tokeny, krzyzowe, pusta_pamiec());
    for (int krok = 1; krok < 24; ++krok)
      pamiec = dekoduj(model, std::span(tokeny).first(1), krzyzowe, pamiec);
  } catch (const Blad& blad) {
    throw Blad(fmt::format("whisper: {}", blad.what()));
  }
}

}  // namespace muravel
