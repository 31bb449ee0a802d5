/*
 * Turns a recording into timed words, batch by batch. Windows with hardly any speech are dropped
 * and the rest decoded together; then each window's words are aligned to what the CTC heard in it,
 * judged, and completed by decoding the gaps again. Loops and empty answers lead to a slower path
 * that takes one stretch at a time. At the end the words of all windows are sorted and rounded.
 */
#include "korund/tor.h"

#include <algorithm>
#include <cmath>
#include <functional>

#include "korund/zapis.h"
#include "wspolne/liczby.h"

namespace muravel {
namespace {

// Calls paczka(od, ku) for the windows before `ilu`, a batch at a time; the last one may go beyond.
template <class F>
void paczkami(const NagranieKorunda& nagranie, std::size_t ilu, F&& paczka) {
  // Batches are cut from all windows, not from the first `ilu`: with 20 windows, batches of 6 and
  // `ilu` 8, the calls are (0, 6) and (6, 12). `ilu` mustn't exceed the number of windows, or the
  // step would become 0 and the loop wouldn't end.
  const std::size_t okien = nagranie.okna().size(), rozmiar = rozmiar_paczki();
  for (std::size_t od = 0, ku; od < ilu; od = ku) {
    ku = od + std::min(rozmiar, okien - od);
    paczka(od, ku);
  }
}

std::size_t ile_mowy(const NagranieKorunda& nagranie, std::size_t okno) {
  return std::size_t(
      std::ranges::count(ramki_mowy(nagranie.model().pakiet.alfabet, nagranie.ctc()[okno]), true));
}

class Dekoder {
 public:
  // Keeps references into the recording and its model, so it mustn't outlive them. The order of
  // the fields matters: poczatek_ is made from pakiet_.
  Dekoder(NagranieKorunda& nagranie, const std::string& jezyk)
      : nagranie_(nagranie),
        pakiet_(nagranie.model().pakiet),
        poczatek_(pakiet_.tokeny.poczatek(jezyk)),
        prog_(prog_glosnosci(nagranie.probki())) {}

  // The words of windows od … ku - 1.
  std::vector<SlowoToru> operator()(std::size_t od, std::size_t ku) const {
    constexpr std::size_t bez_mowy = 2;  // frames
    std::vector<float> stany = nagranie_.stany_enkodera(od, ku);
    std::vector<std::size_t> wybrane;  // their states move to the front
    for (std::size_t i = od; i < ku; ++i) {
      if (ile_mowy(nagranie_, i) <= bez_mowy) continue;
      // States close up over skipped windows: if window 1 of 0 … 3 is silent, 2 moves to place 1
      // and 3 to place 2. A target lies before its source, so no states are overwritten before
      // they are read.
      if (i - od != wybrane.size())
        std::ranges::copy(stany_nr(stany, i - od), stany_nr(stany, wybrane.size()).begin());
      wybrane.push_back(i);
    }
    if (wybrane.empty()) return {};
    stany.resize(wybrane.size() * stanow_okna);

    const std::vector<ZapisOkna> zapisy = dekoduj_partie(stany, Poczatek::dowolny);
    std::vector<SlowoToru> slowa;
    for (std::size_t i = 0; i < wybrane.size(); ++i) {
      const auto nowe = slowa_okna(wybrane[i], stany_nr(stany, i), zapisy[i]);
      slowa.insert(slowa.end(), nowe.begin(), nowe.end());
    }
    return slowa;
  }

 private:
  enum class Poczatek { dowolny, slowo };

  static std::span<float> stany_nr(std::vector<float>& stany, std::size_t nr) {
    return std::span(stany).subspan(nr * stanow_okna, stanow_okna);
  }

  // Takes whole windows in `stany` and gives a text for each. With `slowo` the first token can't
  // be a space or the end, so the decoder has to write something.
  std::vector<ZapisOkna> dekoduj_partie(std::span<const float> stany, Poczatek poczatek) const {
    const ModelWhispera& whisper = nagranie_.model().whisper;
    return dekoduj_zachlannie(whisper, krzyzowe_kv(whisper, stany),
                              {.poczatek = poczatek_,
                               .tlumienie = pakiet_.tokeny.tlumienie,
                               .koniec = pakiet_.tokenizer.koniec(),
                               .spacja = pakiet_.tokeny.spacja,
                               .cos_napisz = poczatek == Poczatek::slowo});
  }

  std::vector<SlowoToru> slowa_okna(std::size_t nr, std::span<const float> stany,
                                    const ZapisOkna& zapis) const {
    const SluchCtc& ctc = nagranie_.ctc()[nr];
    std::vector<SlowoToru> slowa = scal_myslniki(slowa_z_tokenow(pakiet_.tokenizer, zapis));
    // Speech was heard, but nothing sensible written: a second try, of which only what was surely
    // heard counts.
    const bool od_nowa = slowa.empty() || wykryj_petle(slowa);
    if (od_nowa) slowa = scal_myslniki(dekoduj_odcinek(nagranie_.okna()[nr], stany));

    wyrownaj_slowa(pakiet_, slowa, ctc);
    oznacz_podejrzane(pakiet_, slowa, ctc, nagranie_.probki(), prog_);
    if (od_nowa) std::erase_if(slowa, [](const SlowoToru& slowo) { return slowo.podejrzane; });
    // Puts heard words before suspicious ones, so that the stable sort keeps a heard word first
    // when two start together.
    std::ranges::stable_partition(slowa, std::logical_not(), &SlowoToru::podejrzane);
    std::ranges::stable_sort(slowa, {}, &SlowoToru::start);

    // Gaps are found once, before any is filled, so words added for one don't change the next.
    for (const Odcinek& luka : znajdz_luki(pakiet_.alfabet, slowa, ctc)) {
      const std::vector<SlowoToru> nowe = dekoduj_luke(luka, ctc);
      slowa.insert(slowa.end(), nowe.begin(), nowe.end());
    }
    std::ranges::stable_sort(slowa, {}, &SlowoToru::start);
    return slowa;
  }

  // Decodes a stretch on its own, and in halves when the decoder gets caught in a loop. `stany` are
  // those of the whole stretch, if they are known.
  std::vector<SlowoToru> dekoduj_odcinek(const Odcinek& odcinek, std::span<const float> stany = {},
                                         int glebokosc = 0) const {
    constexpr std::int64_t najmniej = 4800;  // samples: 0.3 s
    constexpr double niepodzielny = 6;       // seconds
    const auto probek = std::int64_t(nagranie_.probki().size());
    const auto probka = [](double sekunda) { return nasycona<std::int64_t>(sekunda * 16000); };
    // The end is cut to the recording first, so a stretch of 5 s that starts 0.2 s before the
    // recording ends gives nothing.
    if (std::min(probka(odcinek.koniec), probek) - probka(odcinek.start) < najmniej) return {};

    std::vector<float> nowe;
    // `nowe` owns the new states and `stany` only looks at them, so `nowe` must stay outside of
    // the condition.
    if (stany.empty()) stany = nowe = nagranie_.zakoduj(std::span(&odcinek, 1));
    std::vector<SlowoToru> slowa =
        slowa_z_tokenow(pakiet_.tokenizer, dekoduj_partie(stany, Poczatek::slowo).front());
    if (!wykryj_petle(slowa)) return slowa;
    // 28 s can be halved to 14 and 7 s, and then the depth ends it; 10 s stops at 5 s, too short
    // to halve. A stretch that still loops gives no words.
    if (glebokosc > 1 || odcinek.koniec - odcinek.start <= niepodzielny) return {};

    const double srodek = (odcinek.start + odcinek.koniec) / 2;
    // The halves get no states, since the known ones cover the whole stretch; each is encoded
    // anew. If one half fails, the other's words stay.
    slowa = dekoduj_odcinek({odcinek.start, srodek}, {}, glebokosc + 1);
    const auto druga = dekoduj_odcinek({srodek, odcinek.koniec}, {}, glebokosc + 1);
    slowa.insert(slowa.end(), druga.begin(), druga.end());
    return slowa;
  }

  // What was said where speech was heard, but nothing written down.
  std::vector<SlowoToru> dekoduj_luke(const Odcinek& luka, const SluchCtc& ctc) const {
    constexpr double margines = 0.1;
    const double kontekst = pakiet_.ustawienia.kontekst;
    const Odcinek odcinek = {std::max(ctc.start, luka.start - kontekst),
                             std::min(ctc.koniec(), luka.koniec + kontekst)};
    std::vector<SlowoToru> slowa = scal_myslniki(dekoduj_odcinek(odcinek));
    if (slowa.empty()) return slowa;

    const auto ramka = [&](double x) {
      return std::min(nasycona<std::size_t>(x), ctc.logp.wierszy);
    };
    const std::size_t od = ramka(std::floor((odcinek.start - ctc.start) / SluchCtc::krok));
    const std::size_t ku = ramka(std::ceil((odcinek.koniec - ctc.start) / SluchCtc::krok));
    wyrownaj_slowa(pakiet_, slowa, wycinek(ctc, od, std::max(od, ku), odcinek.start));
    // The context only helps the decoder, and its words would come twice. For a gap from 5 to 6 s,
    // a word stays if its middle lies between 4.9 and 6.1 s.
    std::erase_if(slowa, [&](const SlowoToru& slowo) {
      const double srodek = (slowo.start + slowo.koniec) / 2;
      return srodek < luka.start - margines || srodek > luka.koniec + margines;
    });
    return slowa;
  }

  // Needs od <= ku: the count of rows is unsigned and would wrap around.
  static SluchCtc wycinek(const SluchCtc& ctc, std::size_t od, std::size_t ku, double start) {
    SluchCtc wynik{start, {ku - od, ctc.logp.kolumn}};
    for (std::size_t i = od; i < ku; ++i)
      std::ranges::copy(ctc.logp.wiersz(i), wynik.logp.wiersz(i - od).begin());
    return wynik;
  }

  NagranieKorunda& nagranie_;
  const PakietKorunda& pakiet_;
  const std::vector<TokenKorunda>& poczatek_;
  double prog_;  // how loud speech is
};

// As it is stored: times to a millisecond, and no word without length.
void zaokraglij(SlowoToru& slowo) {
  const auto do_czesci = [](double x, double czesci) {
    return polowa_do_parzystej(x * czesci) / czesci;
  };
  // The end goes first because it needs the unrounded start: a word with both at 1.2344 ends at
  // 1.254 and starts at 1.234.
  slowo.koniec = do_czesci(std::max(slowo.koniec, slowo.start + 0.02), 1000);
  slowo.start = do_czesci(slowo.start, 1000);
  slowo.pewnosc = do_czesci(slowo.pewnosc, 10000);
}

}  // namespace

// Asks the decoder what follows the first token of the Polish beginning, and compares the logits
// of the two languages' second tokens. Equal logits mean Polish.
std::string wykryj_jezyk(NagranieKorunda& nagranie) {
  constexpr std::size_t najdalej = 8;  // windows
  const ModelKorunda& model = nagranie.model();
  const auto& pocz = model.pakiet.tokeny.pocz;
  const auto pl = pocz.find("pl"), en = pocz.find("en");
  if (en == pocz.end() || pl->second.size() < 2 || en->second.size() < 2) return "pl";

  std::vector<float> najlepsze;
  std::size_t najwiecej = 0;
  const std::size_t okien = std::min(najdalej, nagranie.okna().size());
  paczkami(nagranie, okien, [&](std::size_t od, std::size_t ku) {
    const std::vector<float> stany = nagranie.stany_enkodera(od, ku);
    for (std::size_t i = od; i < std::min(ku, okien); ++i) {
      const std::size_t mowy = ile_mowy(nagranie, i);
      // The first window is taken even if silent; later ones must have more speech, so the
      // earliest wins a tie.
      if (!najlepsze.empty() && mowy <= najwiecej) continue;
      const auto okno = std::span(stany).subspan((i - od) * stanow_okna, stanow_okna);
      najlepsze.assign(okno.begin(), okno.end());
      najwiecej = mowy;
    }
  });
  const std::vector<float> logity = logity_prefiksu(
      model.whisper, krzyzowe_kv(model.whisper, najlepsze), std::span(pl->second).first(1));
  return logity[en->second[1]] > logity[pl->second[1]] ? "en" : "pl";
}

std::vector<SlowoToru> dekoduj_tor(NagranieKorunda& nagranie, const std::string& jezyk,
                                   const PostepPracy& postep) {
  const Dekoder dekoder(nagranie, jezyk);
  const std::size_t okien = nagranie.okna().size();
  std::vector<SlowoToru> slowa;
  paczkami(nagranie, okien, [&](std::size_t od, std::size_t ku) {
    const std::vector<SlowoToru> nowe = dekoder(od, ku);
    slowa.insert(slowa.end(), nowe.begin(), nowe.end());
    postep(double(ku) / double(okien));
  });
  std::ranges::stable_sort(slowa, {}, &SlowoToru::start);
  if (nagranie.model().pakiet.ustawienia.dubel) slowa = scal_dublowane_zdarzenia(std::move(slowa));
  // Rounding comes last, so that sorting and merging see the exact times. It can't reverse the
  // order of starts.
  std::ranges::for_each(slowa, zaokraglij);
  return slowa;
}

}  // namespace muravel
