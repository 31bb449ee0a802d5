/*
 * Brings the texts of words to one spelling, a class and a comparable form. Texts are normalized
 * first and classed afterwards: the sets of fillers and breaths hold only final spellings, so "yy"
 * isn't a filler until it has become "yyy". The forms and numbers for comparing texts don't use
 * these tables.
 */
#include "korund/slowa.h"

#include <algorithm>
#include <set>

#include "support/unicode.h"

namespace muravel {
namespace {

using Pisownia = std::map<std::string_view, std::string_view>;

// Keys must be in small letters, because texts are made small before each lookup.
struct Slownik {
  Pisownia znaczniki;  // whole texts
  Pisownia pisownia;   // of fillers
  std::set<std::string_view> wypelniacze, oddechy;
};

// "mmm" turns into "mhm" here, while the other table keeps it as a filler of its own.
const Slownik v3 = {
    .znaczniki = {{"(laugh)", "(śmiech)"}, {"(smiech)", "(śmiech)"}},
    .pisownia = {{"yy", "yyy"},
                 {"y", "yyy"},
                 {"ee", "eee"},
                 {"e", "eee"},
                 {"um", "umm"},
                 {"uhm", "umm"},
                 {"ehh", "eee"},
                 {"mmm", "mhm"},
                 {"hm", "hmm"}},
    .wypelniacze = {"yyy", "eee", "umm", "mhm", "hmm", "aha"},
    .oddechy = {"(wdech)", "(wydech)"},
};

// Tags that are right already map to themselves, so that "(LAUGH)" also comes out as "(laugh)".
const Slownik v4 = {
    .znaczniki = {{"(wdech)", "(inhale)"},
                  {"(wydech)", "(exhale)"},
                  {"(śmiech)", "(laugh)"},
                  {"(smiech)", "(laugh)"},
                  {"(cmok)", "(smack)"},
                  {"(stuk)", "(tap)"},
                  {"(szmer)", "(rustle)"},
                  {"(kaszel)", "(cough)"},
                  {"(tap)", "(tap)"},
                  {"(laugh)", "(laugh)"},
                  {"(smack)", "(smack)"},
                  {"(cough)", "(cough)"},
                  {"(inhale)", "(inhale)"},
                  {"(exhale)", "(exhale)"},
                  {"(rustle)", "(rustle)"}},
    .pisownia = {{"yy", "yyy"},
                 {"y", "yyy"},
                 {"ee", "eee"},
                 {"e", "eee"},
                 {"eh", "eee"},
                 {"ehh", "eee"},
                 {"uh", "eee"},
                 {"uhh", "eee"},
                 {"er", "eee"},
                 {"um", "umm"},
                 {"uhm", "umm"},
                 {"uum", "umm"},
                 {"em", "emm"},
                 {"ehm", "emm"},
                 {"erm", "emm"},
                 {"hm", "hmm"}},
    .wypelniacze = {"yyy", "eee", "umm", "emm", "mmm", "mhm", "hmm", "aha"},
    .oddechy = {"(inhale)", "(exhale)"},
};

const Slownik& reguly(SlownikKorunda slownik) { return slownik == SlownikKorunda::v3 ? v3 : v4; }

bool interpunkcja(char32_t znak) {
  return std::u32string_view(U"!,.?…").find(znak) != std::u32string_view::npos;
}

}  // namespace

std::string normalizuj_wypelniacze(SlownikKorunda slownik, std::string_view tekst) {
  const Slownik& r = reguly(slownik);
  const auto znacznik = r.znaczniki.find(male_litery(tekst));
  if (znacznik != r.znaczniki.end()) return std::string(znacznik->second);

  // What stands around a filler stays.
  const std::u32string calosc = znaki(tekst);
  // With v4, "„Um," has the core "um" and comes out as "„umm,". A text without such a character
  // has an empty core, which no table knows, and returns as it came.
  const auto poczatek = std::ranges::find_if(
      calosc, [](char32_t znak) { return alfanumeryczny(znak) || znak == U'(' || znak == U'_'; });
  // Only these five marks are cut off, so "um-" is looked up with its hyphen and stays.
  auto koniec = calosc.end();
  while (koniec != poczatek && interpunkcja(koniec[-1])) --koniec;
  const auto wypelniacz = r.pisownia.find(male_litery(utf8({poczatek, koniec})));
  if (wypelniacz == r.pisownia.end()) return std::string(tekst);
  return utf8({calosc.begin(), poczatek}) + std::string(wypelniacz->second) +
         utf8({koniec, calosc.end()});
}

KlasaSlowa klasa_slowa(SlownikKorunda slownik, std::string_view tekst) {
  const Slownik& r = reguly(slownik);
  std::u32string calosc = znaki(male_litery(tekst));
  const auto pierwszy = std::ranges::find_if_not(calosc, interpunkcja);
  calosc.erase(calosc.begin(), pierwszy);
  while (!calosc.empty() && interpunkcja(calosc.back())) calosc.pop_back();
  if (calosc.empty()) return KlasaSlowa::slowo;

  const std::string slowo = utf8(calosc);
  // The bracket decides before the hyphen does. With v3 "(inhale)" is an event, for its breaths
  // are the Polish ones.
  if (slowo.starts_with('('))
    return r.oddechy.contains(slowo) ? KlasaSlowa::oddech : KlasaSlowa::zdarzenie;
  // Punctuation is gone by now, so "przy-," counts as cut off too.
  if (slowo.starts_with('-') || slowo.ends_with('-')) return KlasaSlowa::urwane;
  return r.wypelniacze.contains(slowo) ? KlasaSlowa::wypelniacz : KlasaSlowa::slowo;
}

std::string forma_alfanumeryczna(std::string_view tekst) {
  std::u32string calosc = znaki(tekst);
  // "e-mail" and "email" get the same form, and "..." gets an empty one.
  std::erase_if(calosc, [](char32_t znak) { return !alfanumeryczny(znak) && znak != U'_'; });
  return utf8(calosc);
}

std::optional<std::string> znajdz_slowo_znormalizowane(std::span<const SlowoToru>& slowa) {
  while (!slowa.empty()) {
    std::string forma = forma_alfanumeryczna(male_litery(slowa.front().tekst));
    // The list moves on before the form is judged, so words without one are used up too, and
    // nullopt leaves the list empty.
    slowa = slowa.subspan(1);
    if (!forma.empty()) return forma;
  }
  return std::nullopt;
}

std::vector<std::size_t> indeksuj_slowa(std::span<const std::string> teksty,
                                        std::map<std::string, std::size_t>& indeks) {
  // The map's size is read before a text goes in, so a new text takes the next number and a known
  // one keeps its own: "a", "b", "a" with an empty map give 0, 1, 0.
  std::vector<std::size_t> numery;
  for (const std::string& tekst : teksty)
    numery.push_back(indeks.try_emplace(tekst, indeks.size()).first->second);
  return numery;
}

}  // namespace muravel
