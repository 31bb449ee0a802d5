/*
 * Judges each word of a transcript with a network and spreads the verdicts over frames of 10 ms.
 * Frame signals are averaged into a sketch of two values for each word, and the sketches into
 * those of sentences; from these and the texts come the columns of the network's input. The
 * network sees the words in overlapping windows and gives two scores for each. They stay raw in
 * `WynikPrelana`; the threshold is applied only when they are turned into decisions for frames.
 */
#include "korund/prelan.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "korund/meta.h"
#include "korund/oceny_oknami.h"
#include "korund/prozodia.h"
#include "korund/ramki.h"
#include "korund/wiersze_slow.h"
#include "support/unicode.h"
#include "wspolne/dziennik.h"

namespace muravel {
namespace {

float srednia_ramek(std::span<const float> ramki) {
  // A word too short to cover a frame, or outside the signal, gets 0 instead of a division by
  // zero.
  if (ramki.empty()) return 0;
  double suma = 0;
  for (const float ramka : ramki) suma += ramka;
  return float(suma / double(ramki.size()));
}

// Takes the sketches off the front, as many as each sentence has words: sentences of 3 and 2 words
// use sketches 0 to 2, then 3 and 4. The sketches must therefore lie in the order of the sentences
// and be enough for all of them.
std::vector<Szkic> srednie_szkicow_zdan(const ZdaniaTarnika& zdania,
                                        std::span<const Szkic> szkice_slow) {
  std::vector<Szkic> wynik;
  for (const Zdanie& zdanie : zdania.zdania) {
    wynik.push_back(srednia(szkice_slow.first(zdanie.slowa.size())));
    szkice_slow = szkice_slow.subspan(zdanie.slowa.size());
  }
  return wynik;
}

float liter(std::string_view tekst) {
  // Decoded first, so that a letter of several bytes in UTF-8, such as "ż", counts once.
  const std::u32string litery = znaki(tekst);
  return float(std::ranges::count(litery, RodzajZnaku::litera, rodzaj_znaku));
}

// Limits for moving cuts to where the sound is quiet. Nothing does that yet, but a package without
// them is broken.
void sprawdz_granice(const PlikMeta& meta) {
  for (const char* klucz : {"maks_s", "nad_tlem_db", "pod_mowa_db"})
    if (!pod_kluczem(meta.pole("granice"), klucz).is_number())
      meta.odrzuc(fmt::format("brak `granice.{}`", klucz));
  if (meta.pole("drugi_granice") == true)
    dziennik(
        "Prelan: drugi_granice = true, dociąganie granic poziomem nie jest przeniesione — "
        "granice z modelu");
}

std::optional<DrugiPrzebieg> drugi_przebieg(const PlikMeta& meta) {
  // Without files for a second pass there is none, whatever the other keys say.
  if (meta.teksty("korund_drugi").empty()) return std::nullopt;
  const auto tekst = [&](const char* klucz, const char* domyslny) {
    return meta.pole(klucz).is_string() ? meta.pole(klucz).get<std::string>() : domyslny;
  };
  const std::string tryby = tekst("drugi_tryby", "SP");
  // The order of letters in the mode doesn't matter, and each turns on one kind of cut: "P" sets
  // `ciecia_p` alone. Any gap rule other than "min" means `blizszego`.
  return DrugiPrzebieg{
      .ciecia_p = tryby.find('P') != tryby.npos,
      .ciecia_s = tryby.find('S') != tryby.npos,
      .luka = tekst("drugi_luka", "min") == "min" ? Luka::mniejsza : Luka::blizszego};
}

// The scores as decisions.
std::vector<float> binarne_oceny(const ModelPrelana& model, std::span<const float> oceny) {
  std::vector<float> wynik;
  // A score equal to the threshold counts as 1.
  for (const float ocena : oceny) wynik.push_back(ocena >= model.prog_slowa);
  return wynik;
}

// The network's two scores of every word, by its columns, its sketch and its start.
Macierz<float> ocen_slowa(const ModelPrelana& model, std::span<const float> x,
                          std::span<const float> sz, std::span<const float> t) {
  // The width is worked out from the data, and without words there is nothing to divide by. The
  // expected width is taken then, the check below passes, and `ocen_oknami` returns an empty
  // matrix without running the network. `nx` is at least 2 by `wczytaj_prelana`, so the
  // subtraction doesn't wrap.
  const std::size_t kolumn = t.empty() ? model.nx - 2 : x.size() / t.size();
  if (kolumn + 2 != model.nx)
    throw Blad(fmt::format("Prelan: graf chce {} cech, jest {} + 2 szkice", model.nx, kolumn));
  return ocen_oknami(t.size(), model.crop, 2, [&](std::size_t od, std::size_t ku) {
    const auto w = std::int64_t(ku - od);
    const auto wycinek = [&](std::span<const float> dane, std::size_t na_slowo) {
      // Rows lie one after another, so a window of words is one unbroken piece: with 2 values to a
      // word, words 3 to 5 are values 6 to 11.
      return dane.subspan(od * na_slowo, w * na_slowo);
    };
    // The leading 1 is a batch of one window.
    return model.sesja.uruchom({{"x", Tensor(wycinek(x, kolumn), {1, w, std::int64_t(kolumn)})},
                                {"sz", Tensor(wycinek(sz, 2), {1, w, 2})},
                                {"t", Tensor(wycinek(t, 1), {1, w})}},
                               {"p"});
  });
}

}  // namespace

ModelPrelana wczytaj_prelana(const std::filesystem::path& pakiet,
                             const std::filesystem::path& onnx) {
  const PlikMeta meta(pakiet / "prelan_meta.json");
  const std::vector<std::string> duble = meta.teksty("dubel");
  if (duble.size() < 2) meta.odrzuc("`dubel` ma mieć dwa pliki");
  const std::size_t crop = meta.ile("crop"), nx = meta.ile("nx");
  // `nx` includes the two sketch columns, so less than 2 can't describe an input.
  if (crop == 0 || nx < 2) meta.odrzuc("zły crop albo nx");
  // Done before the session and the trees are loaded, so a package without its limits is refused
  // early.
  sprawdz_granice(meta);
  const std::vector<std::string> pomijane = meta.teksty("przejscia_stop");
  return {
      .sesja = zbuduj_sesje(onnx / "prelan.onnx", Urzadzenie::procesor),
      .nx = nx,
      .crop = crop,
      .prozodia = meta.pole("prozodia") == true,
      .prog_slowa = float(meta.liczba("prog_slowa")),
      .prog_ciecia = float(meta.liczba("prog_ciecia")),
      .tarniks_dalekie_blisko_s = float(meta.liczba("tarniks_dalekie_blisko_s")),
      .duble = {.duble = wczytaj_zespol_drzew(pakiet / duble[0]),
                .brzmienie = wczytaj_zespol_drzew(pakiet / duble[1]),
                .kandydatow = meta.ile("dubel_kandydaci")},
      .przejscia = {.okno = meta.ile("przejscia_okno"),
                    .pomijane = {pomijane.begin(), pomijane.end()}},
      .drugi = drugi_przebieg(meta),
  };
}

WynikPrelana uruchom_prelana(const ModelPrelana& model, const TranskrypcjaKorunda& transkrypcja,
                             const ZdaniaTarnika& zdania, std::span<const float> s,
                             std::span<const float> p, std::span<const float> probki) {
  // From here on everything goes by row: `wiersze.slowa` leads from a row to its word in the
  // transcript, `wiersze.zdanie` to its sentence.
  const WierszeSlow wiersze =
      wiersze_slow_prelana(transkrypcja, zdania, model.tarniks_dalekie_blisko_s);
  const std::size_t ile = wiersze.slowa.size();

  WynikPrelana wynik;
  std::vector<Szkic> szkice;
  std::vector<SlowoPrzejsc> do_przejsc;
  std::vector<SlowoProzodii> do_prozodii;
  for (std::size_t i = 0; i < ile; ++i) {
    const SlowoToru& slowo = transkrypcja.slowa[wiersze.slowa[i]];
    // Rounded to float before the frames are found. `decyzje_slow_prelana` starts from these
    // stored floats, so it finds the same frames for a signal of the same length.
    const auto start = float(slowo.start), koniec = float(slowo.koniec);
    wynik.start.push_back(start);
    wynik.koniec.push_back(koniec);
    // The range is fitted to the length of `s` and then used on `p` as well, so both must have the
    // same number of frames.
    const RamkiSlowa ramki = ramki_10_ms(start, koniec, s.size());
    szkice.push_back({srednia_ramek(ramki.wycinek(s)), srednia_ramek(ramki.wycinek(p))});
    do_przejsc.push_back({slowo.tekst, start, szkice.back()});
    do_prozodii.push_back({start, koniec, wiersze.zdanie[i], liter(slowo.tekst)});
  }
  const std::vector<Szkic> szkice_zdan = srednie_szkicow_zdan(zdania, szkice);
  const Macierz<float> dopasowania = cechy_dopasowan_zdan(zdania, szkice_zdan);
  const Macierz<float> duble = cechy_dubli(model.duble, zdania, szkice_zdan);
  const Macierz<float> przejscia = cechy_przejsc(model.przejscia, do_przejsc);
  std::vector<WierszProzodii> prozodia;
  // Left empty when the model doesn't use it; the same condition guards its columns below.
  if (model.prozodia) prozodia = cechy_prozodii(probki, do_prozodii);

  std::vector<float> x, sz;
  for (std::size_t i = 0; i < ile; ++i) {
    const auto kolumny = [&](std::span<const float> wartosci) {
      x.insert(x.end(), wartosci.begin(), wartosci.end());
    };
    // The order of these columns is part of the network's input. `ocen_slowa` checks only how many
    // there are, so two groups swapped would pass unnoticed and spoil the scores. The columns of a
    // sentence are repeated for each of its words.
    kolumny(wiersze.cechy.wiersz(i));
    kolumny(dopasowania.wiersz(wiersze.zdanie[i]));
    kolumny(duble.wiersz(wiersze.zdanie[i]));
    kolumny(przejscia.wiersz(i));
    if (model.prozodia) kolumny(prozodia[i]);
    sz.insert(sz.end(), {szkice[i].s, szkice[i].p});
  }
  const Macierz<float> oceny = ocen_slowa(model, x, sz, wynik.start);
  for (std::size_t i = 0; i < ile; ++i) {
    wynik.ocena_a.push_back(oceny.wiersz(i)[0]);
    wynik.ocena_b.push_back(oceny.wiersz(i)[1]);
  }
  return wynik;
}

std::vector<float> decyzje_slow_prelana(const ModelPrelana& model, std::span<const float> ramki,
                                        const WynikPrelana& wynik) {
  // Frames outside the words keep the values passed in. Where words overlap, the one written last
  // decides.
  std::vector<float> decyzje(ramki.begin(), ramki.end());
  for (std::size_t i = 0; i < wynik.start.size(); ++i) {
    const RamkiSlowa slowo = ramki_10_ms(wynik.start[i], wynik.koniec[i], ramki.size());
    std::ranges::fill(slowo.wycinek(std::span(decyzje)),
                      float(wynik.ocena_b[i] >= model.prog_slowa));
  }
  return decyzje;
}

Macierz<float> slowa_na_ramki(const ModelPrelana& model, const WynikPrelana& wynik, Luka luka,
                              std::size_t ramek) {
  const std::vector<float> a = binarne_oceny(model, wynik.ocena_a);
  const std::vector<float> b = binarne_oceny(model, wynik.ocena_b);
  Macierz<float> sciezka(ramek, 2);
  if (a.empty()) {
    // No word to go by: 0.5 is neither of the two decisions.
    std::ranges::fill(sciezka.dane, 0.5f);
    return sciezka;
  }
  // Only ever moves forward, so the whole walk is linear, but the starts must not decrease.
  std::size_t ostatnie = 0;  // word that has begun
  for (std::size_t k = 0; k < ramek; ++k) {
    // The middle of the frame: frame 100 stands for 1.005 s.
    const double czas = (double(k) + 0.5) * 0.01;
    while (ostatnie + 1 < a.size() && wynik.start[ostatnie + 1] <= czas) ++ostatnie;
    // After the last word this is that word again, so both gap rules extend its decision to the
    // end.
    const std::size_t nastepne = std::min(ostatnie + 1, a.size() - 1);
    const double koniec = wynik.koniec[ostatnie];
    const std::span<float> ramka = sciezka.wiersz(k);
    // The second condition holds only before the first word, whose decision then reaches back to
    // the beginning.
    if (czas <= koniec || czas < wynik.start[ostatnie]) {
      ramka[0] = a[ostatnie];
      ramka[1] = b[ostatnie];
    } else if (luka == Luka::mniejsza) {
      // Decisions are 0 or 1, so the smaller one is 1 only if both neighbours have 1.
      ramka[0] = std::min(a[ostatnie], a[nastepne]);
      ramka[1] = std::min(b[ostatnie], b[nastepne]);
    } else {
      // For a gap from 1.0 to 1.2 s, the frame at 1.095 s goes with the word before it and the one
      // at 1.105 s with the next. On a tie the earlier word wins.
      const bool do_nastepnego = std::abs(wynik.start[nastepne] - czas) < czas - koniec;
      ramka[0] = a[do_nastepnego ? nastepne : ostatnie];
      ramka[1] = b[do_nastepnego ? nastepne : ostatnie];
    }
  }
  return sciezka;
}

}  // namespace muravel
