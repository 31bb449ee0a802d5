/*
 * Scores sentences with two models and spreads the scores over 10 ms frames. Both models read the
 * same rows, in windows set by `crop`, and their answers stand side by side. The sentences given
 * to the last step must be those that were scored, since row i of the scores belongs to sentence
 * i.
 */
#include "korund/tarnik.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>

#include "korund/meta.h"
#include "korund/oceny_oknami.h"
#include "korund/ramki.h"

namespace muravel {
namespace {

Macierz<float> ocen_zdania(const Sesja& sesja, std::size_t okno, const Macierz<float>& wiersze,
                           std::span<const float> starty) {
  return ocen_oknami(wiersze.wierszy, okno, 1, [&](std::size_t od, std::size_t ku) {
    const auto ile = std::int64_t(ku - od), kolumn = std::int64_t(wiersze.kolumn);
    // Rows lie one after another, so a window is one stretch of the data: with 5 columns, rows 2
    // and 3 are values 10 to 19.
    const Tensor x(std::span(wiersze.dane).subspan(od * kolumn, ile * kolumn), {1, ile, kolumn});
    const Tensor t(starty.subspan(od, ile), {1, ile});
    return sesja.uruchom({{"x", x}, {"t", t}}, {"p"});
  });
}

}  // namespace

ModelTarnika wczytaj_tarnika(const std::filesystem::path& pakiet,
                             const std::filesystem::path& onnx) {
  const PlikMeta meta(pakiet / "tarnik_meta.json");
  const std::size_t nx = meta.ile("nx"), crop = meta.ile("crop");
  const std::size_t zero = meta.ile("kolumna_pozycji_zero");
  if (crop == 0 || zero >= nx) meta.odrzuc("zła kolumna pozycji albo crop");
  return {.pierwszy = zbuduj_sesje(onnx / "tarnik_v7.onnx", Urzadzenie::procesor),
          .drugi = zbuduj_sesje(onnx / "tarnik_v9.onnx", Urzadzenie::procesor),
          .nx = nx,
          .crop = crop,
          .kolumna_pozycji_zero = zero};
}

Macierz<float> uruchom_tarnika(const ModelTarnika& model, const ZdaniaTarnika& zdania) {
  if (zdania.zdania.empty()) return Macierz<float>(0, 2);
  Macierz<float> wiersze = obok_siebie(zdania.cechy, zdania.sasiedztwo);
  // Must come before the loop: the zeroed column is known to be less than nx, not less than the
  // width of these rows.
  if (wiersze.kolumn != model.nx)
    throw Blad(fmt::format("Tarnik: graf chce {} cech, zdania mają {}", model.nx, wiersze.kolumn));
  std::vector<float> starty;
  for (std::size_t i = 0; i < wiersze.wierszy; ++i) {
    wiersze.wiersz(i)[model.kolumna_pozycji_zero] = 0;
    starty.push_back(zdania.zdania[i].start);
  }
  return obok_siebie(ocen_zdania(model.pierwszy, model.crop, wiersze, starty),
                     ocen_zdania(model.drugi, model.crop, wiersze, starty));
}

Macierz<float> sciezka_ramek_tarnika(const ZdaniaTarnika& zdania, const Macierz<float>& oceny,
                                     std::size_t ramek) {
  Macierz<float> sciezka(ramek, 3);
  for (std::size_t i = 0; i < oceny.wierszy; ++i) {
    // The 1 tells a sentence scored 0 from a frame with no sentence. Where two sentences share a
    // frame, the later row overwrites the earlier.
    const std::array wartosci = {oceny.wiersz(i)[0], oceny.wiersz(i)[1], 1.0f};
    const RamkiSlowa ramki = ramki_10_ms(zdania.zdania[i].start, zdania.zdania[i].koniec, ramek);
    for (std::size_t k = ramki.od; k < ramki.ku; ++k)
      std::ranges::copy(wartosci, sciezka.wiersz(k).begin());
  }
  return sciezka;
}

}  // namespace muravel
