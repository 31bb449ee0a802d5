/*
 * Turns a recording into words, and those into a matrix of features with a row per 10 ms.
 * transkrybuj_korundem settles the language, decodes the words, sums label probabilities into
 * frame classes, and then has the decoder read the finished words for an embedding and a mean log
 * probability of each. The words must be complete before that last step, which sizes its results
 * by them. mozg_korundu needs no recording any more: it spreads word classes, frame classes and
 * projected embeddings from the transcript over the frames.
 */
#include "korund/asr.h"

#include <algorithm>
#include <cmath>

#include "korund/ramki.h"
#include "korund/slowa.h"
#include "korund/tor.h"
#include "support/f16.h"
#include "support/liczenie.h"
#include "support/pamiec.h"
#include "support/srodowisko.h"
#include "wspolne/dziennik.h"
#include "wspolne/liczby.h"

namespace muravel {
namespace {

constexpr std::size_t szerokosc = TranskrypcjaKorunda::szerokosc_osadzenia;

std::size_t kolumn_klas(SlownikKorunda slownik) { return slownik == SlownikKorunda::v4 ? 4 : 3; }

// Whose probabilities each column of the frame classes adds up; the last one is the blank's.
std::vector<std::vector<std::size_t>> etykiety_klas(const PakietKorunda& pakiet) {
  const AlfabetKorunda& alfabet = pakiet.alfabet;
  const SlownikKorunda slownik = pakiet.ustawienia.slownik;
  std::vector<std::vector<std::size_t>> kolumny(kolumn_klas(slownik));
  // Label 0 is the blank. The space and the events are left out as well, so column 0 holds what is
  // left of the alphabet.
  for (std::size_t i = 1; i < alfabet.klas; ++i)
    if (i != alfabet.spacja() && !alfabet.etykiety_zdarzen.contains(i)) kolumny[0].push_back(i);
  for (const auto& [znacznik, litera] : alfabet.zdarzenia) {
    const auto etykieta = alfabet.etykiety.find(litera);
    if (etykieta == alfabet.etykiety.end()) continue;
    // With v4 breaths stay in column 1 and the other events get column 2; otherwise column 1 takes
    // all events.
    const bool osobno = slownik == SlownikKorunda::v4 &&
                        klasa_slowa(SlownikKorunda::v4, znacznik) != KlasaSlowa::oddech;
    kolumny[osobno ? 2 : 1].push_back(etykieta->second);
  }
  kolumny.back() = {0};
  // A sum of floats depends on its order, so a fixed one gives the same result however the events
  // are listed.
  for (auto& kolumna : kolumny) std::ranges::sort(kolumna);
  return kolumny;
}

// A row for every 20 ms of the recording; silence where nothing was heard.
Macierz<float> klasy_ramek(const NagranieKorunda& nagranie) {
  const auto kolumny = etykiety_klas(nagranie.model().pakiet);
  const double trwanie = double(nagranie.probki().size()) / 16000;
  Macierz<float> klasy(nasycona<std::size_t>(std::ceil(trwanie / SluchCtc::krok)), kolumny.size());
  for (std::size_t i = 0; i < klasy.wierszy; ++i) klasy.wiersz(i).back() = 1;

  for (const SluchCtc& ctc : nagranie.ctc()) {
    const auto od = nasycona<std::size_t>(polowa_do_parzystej(ctc.start / SluchCtc::krok));
    // A window that starts past the last row gets 0 rows, as the inner minimum keeps the unsigned
    // difference from wrapping around. One that reaches past the end is cut.
    const std::size_t ile = std::min(klasy.wierszy - std::min(od, klasy.wierszy), ctc.logp.wierszy);
    for (std::size_t i = 0; i < ile; ++i)
      for (std::size_t k = 0; k < kolumny.size(); ++k) {
        float suma = 0;
        for (const std::size_t etykieta : kolumny[k])
          suma += std::exp(ctc.logp.wiersz(i)[etykieta]);
        // Assigned, not added: where windows overlap, the later one stands.
        klasy.wiersz(od + i)[k] = do_f16(suma);
      }
  }
  return klasy;
}

// Has the decoder read the finished words of a window, many at a time, and keeps what it makes of
// them.
class Osadzanie {
 public:
  Osadzanie(const ModelKorunda& model, TranskrypcjaKorunda& transkrypcja)
      : model_(model),
        transkrypcja_(transkrypcja),
        poczatek_(model.pakiet.tokeny.poczatek(transkrypcja.jezyk)) {
    // Sized once for all words, so their number may not change afterwards. A word that is not read
    // in any window keeps zeros.
    transkrypcja.osadzenia.resize(transkrypcja.slowa.size() * szerokosc);
    transkrypcja.logp_slow.resize(transkrypcja.slowa.size());
  }

  // Words od … ku - 1 lie in the window of these states.
  void operator()(std::size_t od, std::size_t ku, std::span<const float> stany) const {
    constexpr std::size_t najwiecej = 440;  // tokens that the decoder can read at once
    // Made once per window and shared by all its batches.
    const KrzyzoweKV kv = krzyzowe_kv(model_.whisper, stany);
    std::vector<std::size_t> dlugosci;
    std::vector<TokenKorunda> tokeny = poczatek_;
    const auto czytaj = [&] {
      // The batch holds the words right before `od`, so its length gives the number of its first
      // word.
      if (!dlugosci.empty()) wpisz(od - dlugosci.size(), dlugosci, kv, tokeny);
      dlugosci.clear();
      tokeny = poczatek_;
    };
    for (; od < ku; ++od) {
      const std::vector<TokenKorunda> slowo = zakoduj(transkrypcja_.slowa[od].tekst);
      // With 4 opening tokens and 430 collected, a word of 8 would make 442: the batch is read
      // first and the word starts the next one.
      if (tokeny.size() + slowo.size() > najwiecej) czytaj();
      if (tokeny.size() + slowo.size() > najwiecej) continue;  // no room for it even alone
      tokeny.insert(tokeny.end(), slowo.begin(), slowo.end());
      dlugosci.push_back(slowo.size());
    }
    czytaj();
  }

 private:
  std::vector<TokenKorunda> zakoduj(const std::string& tekst) const {
    std::vector<TokenKorunda> tokeny = koduj_tekst(model_.pakiet.tokenizer, " " + tekst);
    // Each word needs at least one token, because its sums are divided by their number.
    if (tokeny.empty()) tokeny = {model_.pakiet.tokeny.spacja};
    return tokeny;
  }

  // Walks through the tokens word by word and averages: two tokens with log probabilities -0.2 and
  // -0.6 give the word -0.4. `mozg` has rows for the opening tokens too, while `logp` begins after
  // them, hence the two ways of indexing.
  void wpisz(std::size_t slowo, std::span<const std::size_t> dlugosci, const KrzyzoweKV& kv,
             std::span<const TokenKorunda> tokeny) const {
    const std::size_t poczatek = poczatek_.size();
    const PrzebiegMozgu przebieg = przebieg_mozgu(model_.whisper, kv, tokeny, poczatek);
    std::size_t token = poczatek;
    for (const std::size_t dlugosc : dlugosci) {
      const auto osadzenie =
          std::span(transkrypcja_.osadzenia).subspan(slowo * szerokosc, szerokosc);
      float& logp = transkrypcja_.logp_slow[slowo++];
      std::ranges::fill(osadzenie, 0);  // a word on the border of two windows was read before
      logp = 0;
      for (const std::size_t koniec = token + dlugosc; token < koniec; ++token) {
        for (std::size_t i = 0; i < szerokosc; ++i)
          osadzenie[i] += przebieg.mozg[token * szerokosc + i];
        logp += przebieg.logp[token - poczatek];
      }
      for (float& x : osadzenie) x /= float(dlugosc);
      logp /= float(dlugosc);
    }
  }

  const ModelKorunda& model_;
  TranskrypcjaKorunda& transkrypcja_;
  const std::vector<TokenKorunda>& poczatek_;
};

void osadz_slowa(const NagranieKorunda& nagranie, TranskrypcjaKorunda& transkrypcja,
                 const PostepPracy& postep) {
  const Osadzanie osadz(nagranie.model(), transkrypcja);
  const std::vector<SlowoToru>& slowa = transkrypcja.slowa;
  const std::vector<Odcinek>& okna = nagranie.okna();
  // Needs the words sorted by start. A word belongs to the window in which it starts, the window's
  // end excluded; if windows overlap there, it is read in both and the later reading stays.
  const auto pierwsze_od = [&](double sekunda) {
    return std::size_t(std::ranges::lower_bound(slowa, sekunda, {}, &SlowoToru::start) -
                       slowa.begin());
  };
  for (std::size_t i = 0; i < okna.size(); ++i) {
    const std::size_t od = pierwsze_od(okna[i].start), ku = pierwsze_od(okna[i].koniec);
    if (od < ku) osadz(od, ku, nagranie.stan_okna(i));
    postep(double(i + 1) / double(okna.size()));
  }
}

// The frames that a word marks. One that seems to begin before the recording marks none: its frames
// were cut out from the end on when the cut model learned.
template <std::floating_point F>
RamkiSlowa ramki_mozgu(F start, F koniec, std::size_t wszystkich) {
  // The type of the division matters: 0.29 / 0.01 is just below 29 in double and exactly 29 in
  // float. mozg_korundu uses double for the word classes and float for the embeddings, so the two
  // need not mark the same frames.
  const auto ramka = [&](F czas) {
    return std::min(nasycona<std::int64_t>(czas / F(0.01)), std::int64_t(wszystkich));
  };
  const std::size_t od = granica_wycinka(ramka(start), wszystkich);
  // The frame in which the word ends belongs to it, hence the + 1; an end before the start gives
  // an empty range.
  return {od, std::max(od, granica_wycinka(ramka(koniec) + 1, wszystkich))};
}

// A logistic regression over the projections: a logit of 0 gives 0.5. An empty evaluation skips it
// and gives exactly 0, the same as a frame without a word.
float werdykt(const MozgKorunda& mozg, const WynikPca& ocena) {
  if (ocena.puste) return 0;
  float logit = mozg.werdykt_b;
  for (std::size_t i = 0; i < ocena.rzuty.size(); ++i) logit += ocena.rzuty[i] * mozg.werdykt_w[i];
  return 1 / (std::exp(-logit) + 1);
}

}  // namespace

TranskrypcjaKorunda transkrybuj_korundem(const ModelKorunda& model, std::span<const float> probki,
                                         const std::optional<std::string>& jezyk,
                                         const PostepPracy& postep) {
  constexpr double slowa = 0.8;  // share of the work
  NagranieKorunda nagranie(model, probki);
  TranskrypcjaKorunda wynik{.jezyk = jezyk ? *jezyk : wykryj_jezyk(nagranie),
                            .ustawienia = model.pakiet.ustawienia};
  wynik.slowa = dekoduj_tor(nagranie, wynik.jezyk, czesc_postepu(postep, 0, slowa));
  raport_pamieci("Korund: transkrypcja");
  wynik.klasy = klasy_ramek(nagranie).dane;
  osadz_slowa(nagranie, wynik, czesc_postepu(postep, slowa, 1));
  raport_pamieci("Korund: mózg");
  if (srodowisko().czas.wlaczona()) dziennik("[czas] {}", raport_czasu());
  return wynik;
}

Macierz<float> mozg_korundu(const TranskrypcjaKorunda& transkrypcja, const MozgKorunda& mozg,
                            std::size_t ramek) {
  constexpr std::size_t podejrzane = 4, od_klas = 5;
  const SlownikKorunda slownik = transkrypcja.ustawienia.slownik;
  const std::size_t klas = kolumn_klas(slownik), od_rzutow = od_klas + klas;
  Macierz<float> wynik(ramek, od_rzutow + MozgKorunda::rzutow + 1);

  for (const SlowoToru& slowo : transkrypcja.slowa) {
    const KlasaSlowa klasa = klasa_slowa(slownik, normalizuj_wypelniacze(slownik, slowo.tekst));
    // Events leave the first five columns alone, but the last loop still gives them projections
    // and a verdict.
    if (klasa == KlasaSlowa::zdarzenie) continue;
    const RamkiSlowa ramki = ramki_mozgu(slowo.start, slowo.koniec, ramek);
    for (std::size_t i = ramki.od; i < ramki.ku; ++i) {
      const auto ramka = wynik.wiersz(i);
      // A breath does not count as a word, while cut-off words and fillers do and get a second
      // mark.
      if (klasa != KlasaSlowa::oddech) ramka[0] = 1;
      if (klasa == KlasaSlowa::urwane) ramka[1] = 1;
      if (klasa == KlasaSlowa::wypelniacz) ramka[2] = 1;
      if (klasa == KlasaSlowa::oddech) ramka[3] = 1;
      if (slowo.podejrzane) ramka[podejrzane] = 1;
    }
  }

  if (const std::size_t wierszy = transkrypcja.klasy.size() / klas; wierszy > 0)
    for (std::size_t i = 0; i < ramek; ++i) {
      // The classes come every 20 ms, so frame 6 takes row 3. Frames past the last row repeat it.
      const auto wiersz = std::min(nasycona<std::size_t>(double(i) * 0.01 / 0.02), wierszy - 1);
      std::ranges::copy(std::span(transkrypcja.klasy).subspan(wiersz * klas, klas),
                        wynik.wiersz(i).begin() + od_klas);
    }

  for (std::size_t nr = 0; nr < transkrypcja.slowa.size(); ++nr) {
    const SlowoToru& slowo = transkrypcja.slowa[nr];
    const RamkiSlowa ramki = ramki_mozgu(float(slowo.start), float(slowo.koniec), ramek);
    if (ramki.puste()) continue;
    const WynikPca ocena = klasyfikator_pca(
        mozg, std::span(transkrypcja.osadzenia).subspan(nr * szerokosc, szerokosc));
    const float werdykt_slowa = werdykt(mozg, ocena);
    for (std::size_t i = ramki.od; i < ramki.ku; ++i) {
      const auto ramka = wynik.wiersz(i).subspan(od_rzutow);
      // Where words share a frame, the later one in the list replaces the numbers of the earlier
      // one.
      std::ranges::copy(ocena.rzuty, ramka.begin());
      ramka.back() = werdykt_slowa;
    }
  }
  return wynik;
}

}  // namespace muravel
