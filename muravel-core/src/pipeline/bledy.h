// Where a failure of the analysis comes from, as its text says.
#pragma once
#include <fmt/format.h>

#include <string_view>

#include "model/sesja.h"

namespace muravel {

template <class F>
decltype(auto) jako(std::string_view zrodlo, F&& krok) {
  try {
    return krok();
  } catch (const Blad& blad) {
    throw Blad(fmt::format("{}: {}", zrodlo, blad.what()));
  }
}

// For steps that load or run a cut model.
template <class F>
decltype(auto) jako_model(F&& krok) {
  try {
    return krok();
  } catch (const BladOnnx& blad) {
    throw Blad(fmt::format("onnxruntime: {}", blad.what()));
  } catch (const Blad& blad) {
    throw Blad(fmt::format("model: {}", blad.what()));
  }
}

}  // namespace muravel
