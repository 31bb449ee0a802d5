/*
 * Turns 16 kHz sound into timed words or into encoder states. The samples pass through a feature
 * model and an encoder; a greedy loop over the encoder's rows then asks the decoder for tokens,
 * which are shifted to the time of the whole recording and joined into words. Long recordings are
 * cut into pieces that are heard with some context on both sides, and only results from the piece
 * itself are kept. Chunks may be decoded in parallel with one shared model, so the decoder's
 * memory is local to each call.
 */
#include "asr/parakeet.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <numeric>
#include <utility>

#include "model/foldery.h"
#include "platforma/pliki.h"
#include "support/rownolegle.h"
#include "support/srodowisko.h"
#include "wspolne/dziennik.h"
#include "wspolne/liczby.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

constexpr std::size_t hz = 16000;
// 1280 samples at 16000 Hz are 0.08 s, so this, hz and sekund_ramki must change together.
constexpr std::size_t ramka = 1280;  // samples of one encoder frame
constexpr double sekund_ramki = 0.08;
constexpr std::size_t pasm = 128, stanow = 1024;
constexpr std::size_t trwan = 5;  // a token may last 0 to 4 frames
// As many values as the shape {2, 1, 640} of each decoder state holds.
constexpr std::size_t pamiec_dekodera = 2 * 640;
constexpr std::string_view nic = "<blk>";

constexpr const char *plik_slownika = "vocab.txt", *plik_cech = "nemo128.onnx",
                     *plik_enkodera = "encoder-model.onnx",
                     *plik_dekodera = "decoder_joint-model.onnx";

// When the number can't be read, the rest only picks the message: digits alone, after an optional
// plus, mean that it was too large, anything else that it was no number.
std::uint64_t numer_tokenu(std::string_view tekst) {
  if (const auto numer = liczba_z_tekstu<std::uint64_t>(tekst)) return *numer;
  if (tekst.empty()) throw Blad("cannot parse integer from empty string");
  // The comparison serves as an offset: 1 skips the plus, 0 keeps the whole text.
  const std::string_view cyfry = tekst.substr(tekst.starts_with('+'));
  const bool sa_cyfry = !cyfry.empty() && cyfry.find_first_not_of("0123456789") == cyfry.npos;
  throw Blad(sa_cyfry ? "number too large to fit in target type" : "invalid digit found in string");
}

// The vocabulary marks the start of a word with U+2581. It becomes a plain space here, and
// slowa_parakeeta relies on that space to tell where a new word begins.
std::string ze_spacjami(std::string_view tekst) {
  constexpr std::string_view znak_spacji = "\u2581";
  std::string wynik;
  for (std::size_t i; (i = tekst.find(znak_spacji)) != tekst.npos;) {
    wynik.append(tekst.substr(0, i)).append(" ");
    tekst.remove_prefix(i + znak_spacji.size());
  }
  return wynik.append(tekst);
}

// A line is a piece, a space and its number; the numbers only order the pieces.
std::vector<std::string> slownik_z_tekstu(std::string_view tekst) {
  std::vector<std::pair<std::uint64_t, std::string>> czesci;
  while (!tekst.empty()) {
    const std::string_view linia = oderwij(tekst, "\n");
    if (linia.empty()) continue;
    // The last space separates the number, so a piece may contain spaces itself: "a b 7" is the
    // piece "a b" with number 7.
    const std::size_t spacja = linia.rfind(' ');
    if (spacja == linia.npos) throw Blad(fmt::format("vocab: zła linia {}", linia));
    czesci.emplace_back(numer_tokenu(linia.substr(spacja + 1)),
                        ze_spacjami(linia.substr(0, spacja)));
  }
  // From here on a piece's position is its token. Gaps in the numbers close up, so 0, 1, 5 become
  // 0, 1, 2, and pieces with equal numbers keep the order of their lines.
  std::ranges::stable_sort(czesci, {}, [](const auto& czesc) { return czesc.first; });
  std::vector<std::string> slownik;
  for (auto& [numer, czesc] : czesci) slownik.push_back(std::move(czesc));
  // wczytaj_parakeet looks the blank up without checking the result; without it, pusty would point
  // past the end of the vocabulary.
  if (!std::ranges::count(slownik, nic)) throw Blad("vocab bez <blk>");
  return slownik;
}

std::vector<std::string> wczytaj_slownik(const std::filesystem::path& plik) {
  return o_pliku(plik, [&] { return slownik_z_tekstu(caly_plik(plik)); });
}

// An output [1, rows, columns], of which another output says how many columns count.
struct Kolumny {
  std::span<const float> wartosci;
  std::size_t wszystkich, waznych;
};

// Checks the shape before anyone computes offsets from it, and clamps the model's own length to
// the columns that exist: a length of 130 for 120 columns counts as 120, a negative one as 0.
Kolumny kolumny(const WyjsciaModelu& wyjscia, std::string_view nazwa, std::string_view dlugosc,
                std::size_t wierszy) {
  const Tensor& tensor = wyjscia.wez(nazwa);
  const Ksztalt ksztalt = tensor.ksztalt();
  const std::span<const std::int64_t> waznych = wyjscia.wez(dlugosc).i64();
  if (ksztalt.size() != 3 || ksztalt[0] != 1 || ksztalt[1] != std::int64_t(wierszy) ||
      waznych.empty())
    throw Blad(fmt::format("{} nie ma {} wierszy", nazwa, wierszy));
  return {tensor.f32(), std::size_t(ksztalt[2]),
          std::size_t(std::clamp<std::int64_t>(waznych[0], 0, ksztalt[2]))};
}

std::size_t najwiekszy(std::span<const float> logity) {
  return std::size_t(std::ranges::max_element(logity) - logity.begin());
}

// The logarithm of the softmax. Subtracting the largest value first keeps every exponent at or
// below 0, so exp can't overflow: two logits of 1000 give a sum of 2 and a result of -0.693, a
// probability of one half.
double log_prawdopodobienstwo(std::span<const float> logity, std::size_t wybrany) {
  const double szczyt = std::ranges::max(logity);
  const double suma = std::accumulate(logity.begin(), logity.end(), 0.0, [&](double suma, float x) {
    return suma + std::exp(x - szczyt);
  });
  return logity[wybrany] - szczyt - std::log(suma);
}

// A large encoder keeps every processor busy with one chunk, and takes gigabytes for it.
std::size_t fragmentow_naraz(const std::filesystem::path& folder) {
  // 100 MiB, compared with the sizes of all regular files directly in the folder. Subfolders
  // aren't entered.
  constexpr std::uintmax_t duzy = 100 << 20;
  std::uintmax_t bajtow = 0;
  std::error_code bez_znaczenia;
  for (const auto& plik : std::filesystem::directory_iterator(folder, bez_znaczenia))
    if (plik.is_regular_file(bez_znaczenia)) bajtow += plik.file_size(bez_znaczenia);
  return bajtow < duzy ? 4 : 1;
}

// od_ramki counts from the start of the decoded span, not of the recording; dekoduj_transducer
// adds the offset.
struct Emisja {
  std::size_t token, od_ramki, ramek;
  double pewnosc;
};

// Greedy decoding. On every frame the decoder names a token, perhaps the blank, and how many
// frames to go on; its memory changes only with what is said.
std::vector<Emisja> dekoduj_ramki(const ModelParakeeta& model, const Macierz<float>& stany) {
  // Stops a decoder that keeps naming tokens of no duration and would otherwise never leave the
  // frame.
  constexpr std::size_t najwiecej_na_ramce = 10;
  const bool slad = srodowisko().slad_asr.ustawiona();
  const std::size_t tokenow = model.slownik.size();

  const std::int32_t jeden = 1;
  // Nothing has been said yet, so the blank stands in for the previous token and both memories
  // start at zero.
  std::int32_t poprzedni = std::int32_t(model.pusty);
  std::array<float, pamiec_dekodera> pamiec_1{}, pamiec_2{};
  // These tensors are made once, before the loop. The loop writes the next token and memory into
  // the variables behind them and counts on the next run reading those values.
  const Tensor targets(std::span(&poprzedni, 1), {1, 1});
  const Tensor target_length(std::span(&jeden, 1), {1});
  const Tensor input_states_1(pamiec_1, {2, 1, 640}), input_states_2(pamiec_2, {2, 1, 640});

  std::vector<Emisja> emisje;
  std::size_t na_ramce = 0;
  for (std::size_t t = 0; t < stany.wierszy;) {
    const WyjsciaModelu wyjscia =
        model.dekoder.uruchom({{"encoder_outputs", Tensor(stany.wiersz(t), {1, stanow, 1})},
                               {"targets", targets},
                               {"target_length", target_length},
                               {"input_states_1", input_states_1},
                               {"input_states_2", input_states_2}},
                              {"outputs", "output_states_1", "output_states_2"});
    const std::span<const float> wynik = wyjscia.pierwsze_f32("outputs", tokenow + trwan);
    // The decoder returns one row: a logit for each token, then five for the durations. With 1025
    // tokens that is 1030 values, of which the last five are durations, and the position of the
    // largest among these is the number of frames.
    const std::span<const float> logity = wynik.first(tokenow), trwania = wynik.last(trwan);
    const std::size_t token = najwiekszy(logity), ramek = najwiekszy(trwania);
    if (slad)
      dziennik("TRACE t={} last={} tok={} ({:.4f}) blank={:.4f} step={}", t,
               model.slownik[std::size_t(poprzedni)], model.slownik[token], logity[token],
               logity[model.pusty], ramek);
    // After a blank the previous token and the memory stay as they were, so the decoder meets the
    // next frame in the same state.
    if (token != model.pusty) {
      std::ranges::copy(wyjscia.pierwsze_f32("output_states_1", pamiec_dekodera), pamiec_1.begin());
      std::ranges::copy(wyjscia.pierwsze_f32("output_states_2", pamiec_dekodera), pamiec_2.begin());
      // The confidence is the probability of the token times that of its duration: 0.9 and 0.8
      // give 0.72. Logarithms are added and turned back once.
      emisje.push_back({token, t, ramek,
                        std::exp(log_prawdopodobienstwo(trwania, ramek) +
                                 log_prawdopodobienstwo(logity, token))});
      poprzedni = std::int32_t(token);
      ++na_ramce;
    }
    // A duration of 0 means that the same frame may say more, so the loop stays on it. Once the
    // decoder answers with a blank, or the frame has given ten tokens, it moves on by one frame
    // even so; without that the loop could run forever.
    const bool dosc = token == model.pusty || na_ramce == najwiecej_na_ramce;
    const std::size_t krok = ramek > 0 ? ramek : dosc ? 1 : 0;
    if (krok > 0) na_ramce = 0;
    t += krok;
  }
  return emisje;
}

}  // namespace

bool parakeet_dostepny(const std::filesystem::path& folder) {
  return std::ranges::all_of(std::array{plik_slownika, plik_cech, plik_enkodera, plik_dekodera},
                             [&](const char* plik) { return jest_plik(folder / plik); });
}

std::filesystem::path folder_parakeeta(const FolderyModeli& foldery) {
  const std::filesystem::path domyslny = domyslne_modele(foldery.modele) / "parakeet-onnx";
  // The small model replaces the user's only when it is complete itself. When both lack files, the
  // user's folder is returned, and loading then fails on that one.
  const bool zastepuje = !parakeet_dostepny(foldery.parakeet) && parakeet_dostepny(domyslny);
  return zastepuje ? domyslny : foldery.parakeet;
}

ModelParakeeta wczytaj_parakeet(const std::filesystem::path& folder, Urzadzenie urzadzenie) {
  std::vector<std::string> slownik = wczytaj_slownik(folder / plik_slownika);
  // Must be found before the vocabulary is moved into the result below.
  const auto pusty = std::size_t(std::ranges::find(slownik, nic) - slownik.begin());
  return {
      .slownik = std::move(slownik),
      .pusty = pusty,
      .dekoder = zbuduj_sesje(folder / plik_dekodera, Urzadzenie::procesor),
      .cechy = zbuduj_sesje(folder / plik_cech, urzadzenie),
      // Its spans differ in length, and an arena would keep the memory of each.
      .enkoder = zbuduj_sesje(folder / plik_enkodera, urzadzenie, {.arena = false}),
      .fragmentow_naraz = fragmentow_naraz(folder),
  };
}

Macierz<float> koduj_parakeet(const ModelParakeeta& model, std::span<const float> probki) {
  const std::int64_t ile = std::int64_t(probki.size());
  const WyjsciaModelu widmo =
      model.cechy.uruchom({{"waveforms", Tensor(probki, {1, ile})},
                           {"waveforms_lens", Tensor(std::span(&ile, 1), {1})}},
                          {"features", "features_lens"});
  const Kolumny cechy = kolumny(widmo, "features", "features_lens", pasm);
  // Sound too short for a single feature frame gives a matrix without rows, and the encoder isn't
  // run.
  if (cechy.waznych == 0) return {0, stanow};

  std::vector<float> sygnal;
  sygnal.reserve(pasm * cechy.waznych);
  // Each band's row may end in columns that don't count, and the encoder expects the rows packed
  // without them. With 98 valid columns of 100, the second band starts at 100 in the source and at
  // 98 in the copy.
  for (std::size_t pasmo = 0; pasmo < pasm; ++pasmo) {
    const auto wiersz = cechy.wartosci.subspan(pasmo * cechy.wszystkich, cechy.waznych);
    sygnal.insert(sygnal.end(), wiersz.begin(), wiersz.end());
  }
  const std::int64_t dlugosc = std::int64_t(cechy.waznych);
  const WyjsciaModelu wyjscia =
      model.enkoder.uruchom({{"audio_signal", Tensor(sygnal, {1, pasm, dlugosc})},
                             {"length", Tensor(std::span(&dlugosc, 1), {1})}},
                            {"outputs", "encoded_lengths"});
  const Kolumny stany = kolumny(wyjscia, "outputs", "encoded_lengths", stanow);

  // The encoder returns a row for each of its 1024 values and a column for each frame. This turns
  // it round, because the decoder needs all values of one frame next to each other.
  Macierz<float> wynik(stany.waznych, stanow);
  for (std::size_t t = 0; t < wynik.wierszy; ++t) {
    const std::span<float> wiersz = wynik.wiersz(t);
    for (std::size_t i = 0; i < stanow; ++i) wiersz[i] = stany.wartosci[i * stany.wszystkich + t];
  }
  return wynik;
}

std::vector<TokenParakeeta> dekoduj_transducer(const ModelParakeeta& model,
                                               std::span<const float> probki,
                                               const std::function<void(double)>& postep) {
  constexpr std::size_t fragment = 240 * hz;
  constexpr std::size_t kontekst = 16 * hz;  // heard on both sides of a chunk, but not written down
  // Rounded up, so 500 s make three chunks of 240, 240 and 20 s, and an empty recording makes
  // none. Every chunk writes only to its own list, so parallel chunks need no lock.
  std::vector<std::vector<TokenParakeeta>> fragmenty((probki.size() + fragment - 1) / fragment);
  const auto przepisz = [&](std::size_t i) {
    const std::size_t poczatek = i * fragment,
                      koniec = std::min(probki.size(), poczatek + fragment);
    // The context is cut at both ends of the recording. In a long one, the second chunk covers 240
    // to 480 s and hears 224 to 496 s.
    const std::size_t od = poczatek - std::min(poczatek, kontekst);
    const std::size_t ku = std::min(probki.size(), koniec + kontekst);
    for (const Emisja& e :
         dekoduj_ramki(model, koduj_parakeet(model, probki.subspan(od, ku - od)))) {
      const double start = double(e.od_ramki) * sekund_ramki + double(od) / hz;
      // Neighbouring chunks both hear the sound around their border, so a token counts only in the
      // chunk where it starts. In the second chunk frame 200 lies at 224 + 16 = 240 s and is kept,
      // while the first chunk leaves out whatever it places at 240 s or later.
      if (start < double(poczatek) / hz || start >= double(koniec) / hz) continue;
      fragmenty[i].push_back(
          {model.slownik[e.token], start, start + double(e.ramek) * sekund_ramki, e.pewnosc});
    }
  };
  rownolegle(fragmenty.size(), przepisz, postep, model.fragmentow_naraz);

  std::vector<TokenParakeeta> tokeny;
  // Joined by the number of the chunk, so the tokens stay in order of time whichever chunk was
  // finished first.
  for (auto& fragment : fragmenty) std::ranges::move(fragment, std::back_inserter(tokeny));
  return tokeny;
}

std::vector<Word> slowa_parakeeta(std::span<const TokenParakeeta> tokeny) {
  std::vector<Word> slowa;  // `conf` is a sum at first
  std::vector<std::size_t> tokenow;
  bool nowe = true;  // a space may be a token of its own, as before digits
  for (const TokenParakeeta& token : tokeny) {
    const std::string_view tekst = przyciety(token.tekst);
    // The mark stays set until a token with visible text arrives. So " ", "4", "2" become the word
    // "42", and " he", "llo" become "hello". The very first text opens a word even without a
    // space.
    nowe |= token.tekst.starts_with(' ');
    if (tekst.empty()) continue;
    if (std::exchange(nowe, false)) {
      slowa.push_back({.w = std::string(tekst), .start = token.start, .min_conf = token.pewnosc});
      tokenow.push_back(0);
    } else {
      slowa.back().w += token.tekst;
    }
    Word& slowo = slowa.back();
    slowo.end = token.koniec;
    slowo.conf += token.pewnosc;
    slowo.min_conf = std::min(slowo.min_conf, token.pewnosc);
    ++tokenow.back();
  }
  // Only now is the number of tokens in each word final, so the sum becomes a mean: confidences of
  // 0.9 and 0.6 give conf 0.75 and min_conf 0.6. Rounding comes last, so that its errors don't add
  // up.
  for (std::size_t i = 0; i < slowa.size(); ++i) {
    Word& slowo = slowa[i];
    slowo.start = zaokraglona(slowo.start, 3);
    slowo.end = zaokraglona(slowo.end, 3);
    slowo.conf = zaokraglona(slowo.conf / double(tokenow[i]), 4);
    slowo.min_conf = zaokraglona(slowo.min_conf, 4);
  }
  return slowa;
}

std::vector<Word> transkrybuj_parakeet(const ModelParakeeta& model, std::span<const float> probki,
                                       const std::function<void(double)>& postep) {
  return slowa_parakeeta(dekoduj_transducer(model, probki, postep));
}

Macierz<float> stany_enkodera_parakeet(const ModelParakeeta& model, std::span<const float> probki,
                                       const std::function<void(double)>& postep) {
  // All three are whole numbers of frames: 10.96 s of new sound with 2 s on either side. Otherwise
  // the rows of neighbouring windows wouldn't continue the same 80 ms grid.
  constexpr std::size_t okno = 137 * ramka, przed = 25 * ramka, za = 25 * ramka;
  Macierz<float> wynik(0, stanow);
  wynik.dane.reserve(probki.size() / ramka * stanow);
  for (std::size_t poczatek = 0; poczatek < probki.size(); poczatek += okno) {
    const std::size_t od = poczatek - std::min(poczatek, przed);
    const std::size_t ku = std::min(probki.size(), poczatek + okno + za);
    const Macierz<float> stany = koduj_parakeet(model, probki.subspan(od, ku - od));
    // Skips the rows of the context before the window: none in the first window, 25 in the later
    // ones. The limit keeps the slice inside the matrix when the encoder gives fewer rows than
    // expected.
    const std::size_t pierwsza = std::min((poczatek - od) / ramka, stany.wierszy);
    // At most 137 rows of a window are kept. In the last one an incomplete frame is dropped: 3000
    // remaining samples give 2 rows.
    const std::size_t ile =
        std::min(stany.wierszy - pierwsza, std::min(probki.size() - poczatek, okno) / ramka);
    const auto nowe = std::span(stany.dane).subspan(pierwsza * stanow, ile * stanow);
    wynik.dane.insert(wynik.dane.end(), nowe.begin(), nowe.end());
    // The values are appended directly to dane, so the row count has to be kept in step by hand.
    wynik.wierszy += ile;
    // Reported only between windows, so the share stays below 1 and the end itself isn't
    // announced.
    if (const std::size_t koniec = poczatek + okno; postep && koniec < probki.size())
      postep(double(koniec) / double(probki.size()));
  }
  return wynik;
}

}  // namespace muravel
