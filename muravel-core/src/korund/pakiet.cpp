/*
 * Gathers the parts of the recogniser from a package folder: weights, tokenizer, mel filters, and
 * three JSON files turned into tables for decoding. The token and alphabet files are checked
 * strictly, and what they lack stops the loading with an error that names the file. The track
 * settings are lenient and fall back to defaults. Later code can thus rely on a Polish beginning
 * and on a space in the alphabet.
 */
#include "korund/pakiet.h"

#include <fmt/format.h>

#include <limits>
#include <optional>

#include "korund/meta.h"
#include "platforma/pliki.h"
#include "support/unicode.h"
#include "wspolne/blad.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

using nlohmann::json;

// Reads one JSON file of the package; failures begin with the file's name.
template <class F>
auto z_pliku(const std::filesystem::path& plik, F&& czytaj) {
  // Reading, parsing and interpreting share one `try`, so a complaint thrown by `tokeny` or
  // `alfabet` gets the file's name as well.
  try {
    return czytaj(json::parse(caly_plik(plik)));
  } catch (const std::exception& blad) {
    throw Blad(fmt::format("{}: {}", nazwa_pliku(plik), blad.what()));
  }
}

TokenKorunda token(const json& wartosc) {
  // Compared at 64 bits, before the conversion to `TokenKorunda`: a number too big for that type
  // could otherwise be cut down to one that looks valid. Callers make sure first that the value is
  // an unsigned number.
  if (wartosc.get<std::uint64_t>() >= tokenow_korunda)
    throw Blad(fmt::format("nie ma tokenu {}", wartosc.dump()));
  return wartosc.get<TokenKorunda>();
}

TokenyKorunda tokeny(const json& meta) {
  TokenyKorunda wynik;
  for (const char* jezyk : {"pl", "en"}) {
    const json& pocz = pod_kluczem(pod_kluczem(meta, jezyk), "pocz");
    // A language without a list is passed over, but a list without a single usable token is an
    // error. Only Polish must be there.
    if (!pocz.is_array()) continue;
    std::vector<TokenKorunda>& poczatek = wynik.pocz[jezyk];
    for (const json& element : pocz)
      if (element.is_number_unsigned()) poczatek.push_back(token(element));
    if (poczatek.empty()) throw Blad(fmt::format("brak {}.pocz", jezyk));
  }
  if (!wynik.pocz.contains("pl")) throw Blad("brak pl.pocz");

  const json& spacja = pod_kluczem(meta, "spacja");
  if (!spacja.is_number_unsigned()) throw Blad("brak spacja");
  wynik.spacja = token(spacja);

  const json& tlumione = pod_kluczem(meta, "tlumione");
  if (!tlumione.is_array()) throw Blad("brak tlumione");
  // Starts as zeros, which leave a logit as it is when added. Minus infinity rules a token out, as
  // no finite logit can lift it. Entries that aren't unsigned numbers, or are beyond the last
  // token, are skipped here, while `token` would throw for the latter.
  wynik.tlumienie.resize(tokenow_korunda);
  for (const json& element : tlumione)
    if (element.is_number_unsigned() && element.get<std::uint64_t>() < wynik.tlumienie.size())
      wynik.tlumienie[element.get<std::size_t>()] = -std::numeric_limits<float>::infinity();
  return wynik;
}

// The first character of a text that isn't empty.
std::optional<char32_t> znak(const json& wartosc) {
  // The check for an empty text has to come first, as `front` needs at least one character.
  if (!wartosc.is_string() || wartosc.get_ref<const std::string&>().empty()) return std::nullopt;
  return znaki(wartosc.get_ref<const std::string&>()).front();
}

AlfabetKorunda alfabet(const json& meta) {
  AlfabetKorunda wynik;
  const json& litery = pod_kluczem(meta, "alfabet");
  if (!litery.is_array()) throw Blad("alfabet");
  // Labels are given in the order of the list, after the blank's 0: "a", "b" and a space get 1, 2
  // and 3, and `klas` ends as 4. An element without a character takes no label, so those after it
  // move down by one. The order in the file must match the classes of the CTC head.
  wynik.klas = 1;
  for (const json& element : litery)
    if (const auto litera = znak(element)) wynik.etykiety[*litera] = wynik.klas++;

  const json& zdarzenia = pod_kluczem(meta, "zdarzenia");
  if (!zdarzenia.is_object()) throw Blad("zdarzenia");
  for (const auto& [znacznik, element] : zdarzenia.items())
    if (const auto litera = znak(element)) wynik.zdarzenia[znacznik] = *litera;
  // `spacja()` looks the space up with `at`, which would throw in the midst of the work if it were
  // missing.
  if (!wynik.etykiety.contains(U' ')) throw Blad("brak spacji w alfabecie");

  for (const auto& [znacznik, litera] : wynik.zdarzenia) {
    // An event whose letter isn't in the alphabet stays in `zdarzenia`, but has no label to add.
    const auto etykieta = wynik.etykiety.find(litera);
    if (etykieta != wynik.etykiety.end()) wynik.etykiety_zdarzen.insert(etykieta->second);
  }
  return wynik;
}

}  // namespace

const std::vector<TokenKorunda>& TokenyKorunda::poczatek(const std::string& jezyk) const {
  // Tries the language itself, then English, then Polish, which `tokeny` has made sure of. In a
  // package with only "pl", asking for "de" gives the Polish beginning.
  for (const auto& znany : {jezyk, std::string("en")})
    if (const auto poczatek = pocz.find(znany); poczatek != pocz.end()) return poczatek->second;
  return pocz.at("pl");
}

PakietKorunda wczytaj_pakiet_korunda(const std::filesystem::path& folder) {
  return {.mozg = wczytaj_mozg(folder / "korund_mozg.safetensors"),
          .tokenizer = wczytaj_tiktoken(folder / "multilingual.tiktoken"),
          .filtry = wczytaj_filtry_melowe(folder / "mel_filters_128.f32"),
          .tokeny = z_pliku(folder / "tokenizer_meta.json", tokeny),
          .alfabet = z_pliku(folder / "ctc_meta.json", alfabet),
          .ustawienia = wczytaj_tor(folder / "tor.json")};
}

ModelKorunda wczytaj_korunda(const std::filesystem::path& folder_pakietu,
                             const FolderyWhispera& foldery, Urzadzenie urzadzenie) {
  return {.whisper = wczytaj_whisper(foldery, urzadzenie),
          .pakiet = wczytaj_pakiet_korunda(folder_pakietu)};
}

UstawieniaToru wczytaj_tor(const std::filesystem::path& plik) {
  // Holds the defaults from the start, so a file that can't be read or parsed leaves them all in
  // place.
  UstawieniaToru u;
  try {
    const json tor = json::parse(caly_plik(plik));
    const auto liczba = [&](const char* klucz, double domyslna) {
      const json& wartosc = pod_kluczem(tor, klucz);
      return wartosc.is_number() ? wartosc.get<double>() : domyslna;
    };
    // Only a JSON `true` counts; 1 or the text "true" leaves the setting off.
    const auto prawda = [&](const char* klucz) { return pod_kluczem(tor, klucz) == true; };
    if (pod_kluczem(tor, "slownik") == "v4") u.slownik = SlownikKorunda::v4;
    u.znaki = prawda("znaki");
    u.dubel = prawda("dubel");
    u.kontekst = liczba("kontekst", u.kontekst);
    // The encoder hears 30 s.
    const double okno = liczba("okno", u.okno);
    // A value out of range is dropped, not cut to the limit: 45 gives the default window, not 30.
    if (okno > 0 && okno <= 30) u.okno = okno;
  } catch (const std::exception&) {
  }
  return u;
}

}  // namespace muravel
