/*
 * Runs the cut model over the features of a recording and returns its answers frame by frame. The
 * recording is split into adjoining windows, and each is shown to every session with context on
 * both sides. Only the answers for the window itself are summed, and the sums are divided by the
 * number of sessions at the end. Window and context are counted in frames, so their defaults
 * depend on the model's SiatkaRamek.
 */
#include "model/ciecia.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <cmath>

namespace muravel {
namespace {

// In samples, at 16000 a second. A grid with a step of 20 has 160 / 20 = 8 frames in 10 ms.
constexpr std::uint64_t krok_10_ms = 160;

// How many of its frames a model has in 10 ms, the frame of the coarsest ones.
std::size_t ramek_na_10_ms(SiatkaRamek siatka) { return krok_10_ms / siatka.krok(); }

}  // namespace

// The model keeps a pointer to opis, which has to outlive it.
ModelCiec wczytaj_model_ciec(const OpisModelu& opis, const std::filesystem::path& modele,
                             Urzadzenie urzadzenie) {
  ModelCiec model{&opis, {}};
  for (const std::filesystem::path& plik : sciezki_modelu(opis, modele))
    model.sesje.push_back(zbuduj_sesje(plik, urzadzenie));
  return model;
}

OknoModeluCiec domyslne_okno(SiatkaRamek siatka) {
  const double sekund = siatka.krok() == krok_10_ms ? 160 : 60;
  return {.okno = std::size_t(siatka.ile_ramek(sekund)), .kontekst = 5140 * ramek_na_10_ms(siatka)};
}

WyjscieModeluCiec uruchom_model_ciec(const ModelCiec& model, const Wiersze& cechy,
                                     OknoModeluCiec okno, const PostepPracy& postep) {
  const SiatkaRamek siatka = model.opis->siatka;
  const std::size_t ramek = cechy.wierszy;
  if (ramek == 0) return {};
  if (cechy.kolumn != model.opis->cechy_na_ramke)
    throw Blad(fmt::format("{} kolumn, model chce {}", cechy.kolumn, model.opis->cechy_na_ramke));

  // Windows and context are whole tenths of a second. With fine frames a model answers only for
  // the window and a margin; with coarse ones for all that it sees.
  const std::size_t na_10_ms = ramek_na_10_ms(siatka), czesc = 10 * na_10_ms;
  // The window is rounded down, but to no less than one tenth, and the context up: with coarse
  // frames 1234 becomes 1230 and 5145 becomes 5150.
  const std::size_t dlugosc = std::max(czesc, okno.okno - okno.okno % czesc);
  const std::size_t kontekst = (okno.kontekst + czesc - 1) / czesc * czesc;
  // With 8 frames in 10 ms the margin is 512 * 8 + 3 = 4099.
  const std::size_t margines =
      na_10_ms == 1 ? kontekst : (std::size_t{512} << std::lround(std::log2(na_10_ms))) + 3;

  WyjscieModeluCiec wynik;
  const struct {
    const char* nazwa;
    std::vector<float>& wartosci;
  } listy[] = {
      {"prob", wynik.prob}, {"offset", wynik.offset}, {"probB", wynik.probB}, {"offB", wynik.offB}};
  for (std::size_t s = 0, e; s < ramek; s = e) {
    e = std::min(ramek, s + dlugosc);
    // min keeps the unsigned difference from going below 0. Of 40000 frames, with windows of 16000
    // and a context of 5140, the second window is 16000 to 32000 and sees 10860 to 37140.
    const std::size_t widziane_od = s - std::min(s, kontekst);
    const std::size_t widziane_do = std::min(ramek, e + kontekst);
    const std::size_t od = std::max(widziane_od, s - std::min(s, margines));
    const std::size_t ku = std::min(widziane_do, e + margines);

    const std::size_t widzianych = widziane_do - widziane_od;
    const Tensor x(cechy.czytaj(widziane_od, widziane_do),
                   {1, std::int64_t(widzianych), std::int64_t(cechy.kolumn)});
    const std::array zakres = {std::int64_t(od - widziane_od), std::int64_t(ku - widziane_od)};
    const Tensor fine_range(zakres, {2});
    for (const Sesja& sesja : model.sesje) {
      const WyjsciaModelu wyjscia = sesja.uruchom({{"x", x}, {"fine_range", fine_range}},
                                                  {"prob", "offset", "probB", "offB"});
      wyjscia.wez("prob");  // the only one that must be there
      for (const auto& [nazwa, wartosci] : listy) {
        const auto odpowiedz = wyjscie_modelu_f32(wyjscia, nazwa, ku - od);
        if (!odpowiedz) continue;
        // Only the first answer fills in zeroes; later windows and sessions find the full length
        // and add to it. An output that the model doesn't give stays empty.
        wartosci.resize(ramek);
        for (std::size_t t = s; t < e; ++t) wartosci[t] += (*odpowiedz)[t - od];
      }
    }
    if (postep && e < ramek) postep(double(e) / double(ramek));
  }

  for (const auto& [nazwa, wartosci] : listy) {
    for (float& wartosc : wartosci) wartosc /= float(model.sesje.size());
    sprawdz_skonczone(nazwa, wartosci);
  }
  return wynik;
}

}  // namespace muravel
