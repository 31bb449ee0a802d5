/*
 * Finds when words were said by laying their letters over the CTC scores, then uses those times to
 * judge the words. The labels of all the words are joined into one sequence and aligned in a
 * single pass, and the frames found are handed back to each word; words without frames are placed
 * from their aligned neighbours. Marking suspicious words and finding gaps both read the words'
 * times, so they have to come after the alignment. Frames count from `ctc.start`, while words and
 * samples count from the start of the recording.
 */
#include "korund/wyrownanie.h"

#include <algorithm>
#include <cstdint>

#include "korund/slowa.h"
#include "support/unicode.h"
#include "wspolne/liczby.h"

namespace muravel {
namespace {

constexpr double krok = SluchCtc::krok;

// The frames of a word and of so many more before and after it.
struct OtoczenieSlowa {
  std::size_t od, ku;

  // The range is half-open. A word from 1.0 to 1.5 s, with `ctc.start` 0 and margins 2 and 3,
  // covers frames 50 - 2 = 48 up to, but without, 75 + 3 = 78. The margins are 64-bit, so adding
  // them to a 32-bit frame number can't overflow.
  OtoczenieSlowa(const SlowoToru& slowo, const SluchCtc& ctc, std::int64_t przed, std::int64_t za) {
    const auto ramka = [&](double czas) {
      return nasycona<std::int32_t>((czas - ctc.start) / krok);
    };
    const std::size_t ramek = ctc.logp.wierszy;
    od = granica_wycinka(std::max<std::int64_t>(ramka(slowo.start) - przed, 0), ramek);
    ku = granica_wycinka(ramka(slowo.koniec) + za, ramek);
  }
};

// The largest run of letters that no pause splits.
std::span<const RamkiEtykiety> najwiekszy_ciag(std::span<const RamkiEtykiety> litery) {
  constexpr std::size_t przerwa = 16;  // frames
  std::span<const RamkiEtykiety> najwiekszy;
  // Letters at frames 10, 14, 40, 43 and 47 split between 14 and 40, as 26 is not below 16, and
  // the later run of three wins. Of equally long runs the first is kept, and no letters give an
  // empty run.
  for (std::size_t od = 0, ku; od < litery.size(); od = ku) {
    ku = od + 1;
    while (ku < litery.size() && litery[ku].pierwsza - litery[ku - 1].ostatnia < przerwa) ++ku;
    if (ku - od > najwiekszy.size()) najwiekszy = litery.subspan(od, ku - od);
  }
  return najwiekszy;
}

// Words without times share the room between the words around them.
void rozmiesc_reszte(std::span<SlowoToru> slowa, const SluchCtc& ctc) {
  double od = ctc.start;
  for (std::size_t i = 0; i < slowa.size(); ++i) {
    if (slowa[i].wyrownane) {
      od = slowa[i].koniec;
      continue;
    }
    const auto reszta = slowa.subspan(i);
    const auto nastepne = std::ranges::find(reszta, true, &SlowoToru::wyrownane);
    // The search starts at the word itself, which has no times, so the divisor below is at least
    // 1. The floor of 0.04 s keeps the length positive when the aligned neighbours touch or
    // overlap.
    const double ku = nastepne == reszta.end() ? ctc.koniec() : nastepne->start;
    slowa[i].start = od;
    slowa[i].koniec = od + std::max(ku - od, 0.04) / double(nastepne - reszta.begin());
  }
}

}  // namespace

std::vector<bool> ramki_mowy(const AlfabetKorunda& alfabet, const SluchCtc& ctc) {
  std::vector<bool> mowa(ctc.logp.wierszy);
  for (std::size_t i = 0; i < mowa.size(); ++i) {
    const auto ramka = ctc.logp.wiersz(i);
    const auto slyszana = std::size_t(std::ranges::max_element(ramka) - ramka.begin());
    mowa[i] = slyszana != 0 && slyszana != alfabet.spacja() &&
              !alfabet.etykiety_zdarzen.contains(slyszana);
  }
  return mowa;
}

std::vector<std::size_t> etykiety_slowa(const PakietKorunda& pakiet, std::string_view tekst) {
  constexpr std::u32string_view litery = U"abcdefghijklmnopqrstuvwxyząćęłńóśźż'-";
  const AlfabetKorunda& alfabet = pakiet.alfabet;
  std::vector<std::size_t> etykiety;
  const auto dopisz = [&](char32_t znak) {
    const auto znany = alfabet.etykiety.find(znak);
    if (znany != alfabet.etykiety.end()) etykiety.push_back(znany->second);
  };
  const std::string slowo = male_litery(normalizuj_wypelniacze(pakiet.ustawienia.slownik, tekst));
  // A word that names an event gets at most one label. Others are spelt out, and characters
  // outside `litery` or the alphabet are dropped, so digits leave nothing.
  if (const auto zdarzenie = alfabet.zdarzenia.find(slowo); zdarzenie != alfabet.zdarzenia.end()) {
    dopisz(zdarzenie->second);
  } else {
    for (const char32_t znak : znaki(slowo))
      if (litery.find(znak) != litery.npos) dopisz(znak);
  }
  return etykiety;
}

std::optional<std::vector<RamkiEtykiety>> wyrownanie_ctc(const Macierz<float>& logp,
                                                         std::span<const std::size_t> etykiety) {
  if (etykiety.empty() || etykiety.size() > logp.wierszy) return std::nullopt;
  // Before, between and after the labels lies the blank. State 2k + 1 is label k.
  constexpr double nigdy = -1e30;
  const std::size_t stanow = 2 * etykiety.size() + 1;
  std::vector<std::size_t> klasy(stanow);
  for (std::size_t k = 0; k < etykiety.size(); ++k) klasy[2 * k + 1] = etykiety[k];

  // The best way to be in each state, and from how many states before it came in each frame.
  std::vector<double> oceny(stanow, nigdy), poprzednie(stanow);
  Macierz<std::uint8_t> kroki(logp.wierszy, stanow);
  // A path may begin only in the leading blank or in the first label; every other state starts as
  // unreachable.
  oceny[0] = logp.wiersz(0)[0];
  oceny[1] = logp.wiersz(0)[klasy[1]];
  for (std::size_t t = 1; t < logp.wierszy; ++t) {
    std::swap(oceny, poprzednie);
    const auto ramka = logp.wiersz(t);
    const auto krok_ramki = kroki.wiersz(t);
    for (std::size_t s = 0; s < stanow; ++s) {
      // Staying in the state is the default and needs no entry in `kroki`. A move must be strictly
      // better to replace it, so ties favour the smaller step.
      double najlepsza = poprzednie[s];
      const auto rozwaz = [&](std::size_t o_ile) {
        if (poprzednie[s - o_ile] <= najlepsza) return;
        najlepsza = poprzednie[s - o_ile];
        krok_ramki[s] = std::uint8_t(o_ile);
      };
      if (s >= 1) rozwaz(1);
      // Equal neighbours need the blank between them, or they would be one.
      if (s >= 3 && s % 2 == 1 && klasy[s] != klasy[s - 2]) rozwaz(2);
      oceny[s] = double{ramka[klasy[s]]} + std::max(najlepsza, nigdy);
    }
  }

  // The last label may run to the final frame, or be followed by the closing blank.
  std::size_t s = oceny[stanow - 1] >= oceny[stanow - 2] ? stanow - 1 : stanow - 2;
  // An end that can't be reached keeps a score near -1e30. Two equal labels in 2 frames stop here,
  // because the blank between them needs a third. The negated comparison also turns away NaN.
  if (!(oceny[s] >= nigdy / 2)) return std::nullopt;
  std::vector<RamkiEtykiety> wynik(etykiety.size());
  // Going back in time, the first visit to a label fixes its last frame and each further one moves
  // its first frame earlier. States never rise on the way back, so remembering the latest label is
  // enough.
  for (std::size_t t = logp.wierszy, ostatni = stanow; t-- > 0; s -= kroki.wiersz(t)[s]) {
    if (s % 2 == 0) continue;
    RamkiEtykiety& ramki = wynik[s / 2];
    if (s != ostatni) ramki.ostatnia = t;
    ramki.pierwsza = t;
    ostatni = s;
  }
  return wynik;
}

void wyrownaj_slowa(const PakietKorunda& pakiet, std::span<SlowoToru> slowa, const SluchCtc& ctc) {
  constexpr double przed = 0.043, za = 0.05;  // letters are heard a little inside their word
  struct Zakres {
    std::size_t od, ile;
  };
  std::vector<std::size_t> etykiety;
  std::vector<Zakres> zakresy;
  for (const SlowoToru& slowo : slowa) {
    const std::vector<std::size_t> nowe = etykiety_slowa(pakiet, slowo.tekst);
    // The space goes in only between words that have labels. For "ab", "12" and "c" the labels are
    // a, b, space, c and the ranges {0, 2}, {2, 0} and {3, 1}, so the space belongs to no word.
    if (!nowe.empty() && !etykiety.empty()) etykiety.push_back(pakiet.alfabet.spacja());
    zakresy.push_back({etykiety.size(), nowe.size()});
    etykiety.insert(etykiety.end(), nowe.begin(), nowe.end());
  }

  const auto ramki = wyrownanie_ctc(ctc.logp, etykiety);
  for (std::size_t i = 0; i < slowa.size(); ++i) {
    slowa[i].wyrownane = ramki && zakresy[i].ile > 0;
    if (!slowa[i].wyrownane) continue;
    auto litery = std::span(*ramki).subspan(zakresy[i].od, zakresy[i].ile);
    if (pakiet.ustawienia.znaki) litery = najwiekszy_ciag(litery);
    // Letters in frames 100 to 109 with `ctc.start` 0 give 2.0 - 0.043 = 1.957 s here and, as the
    // last frame counts whole, 2.2 + 0.05 = 2.25 s below.
    slowa[i].start = double(litery.front().pierwsza) * krok + ctc.start - przed;
    slowa[i].koniec = double(litery.back().ostatnia + 1) * krok + ctc.start + za;
  }
  rozmiesc_reszte(slowa, ctc);
}

void oznacz_podejrzane(const PakietKorunda& pakiet, std::span<SlowoToru> slowa, const SluchCtc& ctc,
                       std::span<const float> probki, double prog) {
  const SlownikKorunda slownik = pakiet.ustawienia.slownik;
  const std::vector<bool> mowa = ramki_mowy(pakiet.alfabet, ctc);
  const auto slychac_litery = [&](const SlowoToru& slowo) {
    const OtoczenieSlowa ramki(slowo, ctc, 2, 3);
    std::size_t ile = 0;
    for (std::size_t i = ramki.od; i < ramki.ku; ++i) ile += mowa[i];
    return ile >= 2;
  };
  const auto ciche = [&](const SlowoToru& slowo) {
    // Samples are indexed from the recording's start at 16000 a second, so `probki` has to begin
    // there too, not at `ctc.start`. At least 160 samples are asked for, however short the word
    // is.
    const auto probka = nasycona<std::int64_t>(slowo.start * 16000);
    const std::size_t od = granica_wycinka(probka, probki.size());
    const std::size_t ku = granica_wycinka(
        std::max(probka + 160, nasycona<std::int64_t>(slowo.koniec * 16000)), probki.size());
    const std::vector<double> poziomy = poziomy_blokow(probki.subspan(od, std::max(od, ku) - od));
    const auto glosnych = std::ranges::count_if(poziomy, [&](double x) { return x > prog; });
    // One loud block in ten is still quiet, two in ten are not. A word with no blocks at all
    // counts as quiet.
    return poziomy.empty() || double(glosnych) / double(poziomy.size()) < 0.2;
  };
  for (SlowoToru& slowo : slowa) {
    const KlasaSlowa klasa = klasa_slowa(slownik, normalizuj_wypelniacze(slownik, slowo.tekst));
    // Events and breaths are exempt, and the samples are looked at only when too few letter frames
    // were found.
    slowo.podejrzane = klasa != KlasaSlowa::zdarzenie && klasa != KlasaSlowa::oddech &&
                       !slychac_litery(slowo) && ciche(slowo);
  }
}

std::vector<Odcinek> znajdz_luki(const AlfabetKorunda& alfabet, std::span<const SlowoToru> slowa,
                                 const SluchCtc& ctc) {
  constexpr std::size_t najdalej = 15, najmniej = 3;  // frames
  std::vector<bool> niepokryte = ramki_mowy(alfabet, ctc);
  for (const SlowoToru& slowo : slowa) {
    const OtoczenieSlowa ramki(slowo, ctc, 5, 5);
    for (std::size_t i = ramki.od; i < ramki.ku; ++i) niepokryte[i] = false;
  }

  struct Ciag {
    std::size_t pierwsza, ostatnia, ile;
  };
  std::vector<Ciag> ciagi;
  for (std::size_t i = 0; i < niepokryte.size(); ++i) {
    if (!niepokryte[i]) continue;
    // Frames 100, 104, 119 and 140 make two runs, since 119 is 15 after 104 but 140 is 21 after
    // 119. The first has the 3 frames needed and becomes 2.0 to 2.4 s when `ctc.start` is 0; the
    // second is dropped.
    if (ciagi.empty() || i - ciagi.back().ostatnia > najdalej) ciagi.push_back({i, i, 0});
    ciagi.back().ostatnia = i;
    ++ciagi.back().ile;
  }
  std::vector<Odcinek> luki;
  for (const auto& [pierwsza, ostatnia, ile] : ciagi)
    if (ile >= najmniej)
      luki.push_back(
          {double(pierwsza) * krok + ctc.start, double(ostatnia + 1) * krok + ctc.start});
  return luki;
}

}  // namespace muravel
