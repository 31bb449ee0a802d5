/*
 * Holds a fixed table of analysis models, finds an entry by id and turns it into file paths and
 * thresholds. Both kinds of file go through plik_modelu, so a user's file wins over the bundled
 * one. Paths come back unchecked, so a missing model shows only when it is opened, while missing
 * thresholds are replaced at once.
 */
#include "model/opis.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>

#include "model/foldery.h"
#include "platforma/pliki.h"
#include "support/json.h"
#include "wspolne/dziennik.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

// Built on first use: other files' constants may refer to it.
const auto& tabela() {
  // opis_modelu returns references into this array, so it must stay static.
  static const std::array modele = {
      OpisModelu{.id = "korund_wew12d",
                 .nazwa = "Korund",
                 .sesje = {"korund_wew12d_s1", "korund_wew12d_s2", "korund_wew12d_s3"},
                 .kalibracja = "korund8_pakiet/korund_wew12d_s1.json",
                 .siatka = SiatkaRamek(160),
                 .stala_ciec = 7.5,
                 .cechy_na_ramke = 178,
                 .korund = true},
      OpisModelu{.id = "korund_drugi",
                 .nazwa = "Korund (drugi przebieg)",
                 .sesje = {"korund_wew13h_s1", "korund_wew13h_s2", "korund_wew13h_s3"},
                 .kalibracja = "korund8_pakiet/korund_wew12d_s1.json",
                 .siatka = SiatkaRamek(160),
                 .stala_ciec = 7.5,
                 .cechy_na_ramke = 180,
                 .korund = true},
      OpisModelu{.id = "wolmar41test",
                 .nazwa = "Wolmar CutNet 4.1",
                 .sesje = {"wolmar41test"},
                 .kalibracja = "wolmar41test.json",
                 .siatka = SiatkaRamek(16),
                 .stala_ciec = 12.5,
                 .cechy_na_ramke = 101,
                 .korund = false},
      OpisModelu{.id = "kelpa37f",
                 .nazwa = "Kelpa (fixtury, 10 ms)",
                 .sesje = {"kelpa37f"},
                 .kalibracja = "kelpa37f.json",
                 .siatka = SiatkaRamek(160),
                 .stala_ciec = 0,
                 .cechy_na_ramke = 101,
                 .korund = false},
  };
  return modele;
}

}  // namespace

const OpisModelu& opis_modelu(std::string_view id) {
  const auto opis = std::ranges::find(tabela(), id, &OpisModelu::id);
  if (opis != tabela().end()) return *opis;
  // Recurses once at most, because both fallback ids are in the table; removing either entry would
  // make this endless. "korund_x" gives korund_wew12d, an empty id gives wolmar41test.
  return opis_modelu(id.starts_with("korund") ? "korund_wew12d" : "wolmar41test");
}

std::vector<std::filesystem::path> sciezki_modelu(const OpisModelu& opis,
                                                  const std::filesystem::path& modele) {
  std::vector<std::filesystem::path> sciezki;
  // One path per session, in the table's order: "kelpa37f" becomes "onnx/kelpa37f.onnx".
  for (const std::string_view sesja : opis.sesje)
    sciezki.push_back(plik_modelu(modele, fmt::format("onnx/{}.onnx", sesja)));
  return sciezki;
}

Thresholds wczytaj_kalibracje(const OpisModelu& opis, const std::filesystem::path& modele) {
  const std::filesystem::path plik = plik_modelu(modele, opis.kalibracja);
  try {
    return z_json<Thresholds>(caly_plik(plik));
  } catch (const Blad&) {
    // Only Blad ends here; other exceptions, such as a failed allocation, still reach the caller.
    dziennik("brak kalibracji {} — progi zapasowe", tekst_sciezki(plik));
    return {.pewne = 0.65, .dobre = 0.45, .wahanie = 0.2};
  }
}

}  // namespace muravel
