/*
 * Writes JSON by appending to one string, and reads it in a single pass over pieces of text that a
 * supply function delivers. The reader looks at the front of its window, takes characters from it
 * and asks for more once it is empty, so a token may be split between pieces anywhere. Records are
 * read from a table of their fields, each of which reads its own value through the same reader.
 * Texts and numbers share one buffer, napis_, so a returned reference lasts only until the next of
 * them is read. Failures are thrown as BladJson, those of the reader with line and column.
 */
#include "support/json.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <concepts>
#include <memory>

#include <fmt/format.h>

#include "platforma/pliki.h"
#include "support/base64.h"
#include "support/unicode.h"
#include "wspolne/liczby.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

// Reading nests by recursion, so this bounds the stack: 128 open brackets are accepted, the next
// one fails.
constexpr int najwiecej_poziomow = 128;

bool wymaga_ucieczki(char znak) {
  // Single bars evaluate all three tests without branching. The cast keeps the bytes of UTF-8
  // above 127 from counting as control characters.
  return (znak == '"') | (znak == '\\') | (static_cast<unsigned char>(znak) < 0x20);
}

// How many characters at the front stand for themselves. Texts of megabytes go in blocks, which the
// compiler turns into vector code.
std::size_t zwyklych_znakow(std::string_view tekst) {
  constexpr std::size_t blok = 64;
  std::size_t i = 0;
  // Finds only the block that holds a special character; the loop after it finds the exact place,
  // and also handles the last characters that fill no block.
  for (; i + blok <= tekst.size(); i += blok) {
    std::uint8_t inne = 0;  // a bool would keep the compiler from it
    for (std::size_t j = 0; j < blok; ++j)
      inne |= static_cast<std::uint8_t>(wymaga_ucieczki(tekst[i + j]));
    if (inne) break;
  }
  while (i < tekst.size() && !wymaga_ucieczki(tekst[i])) ++i;
  return i;
}

bool jest_cyfra(char znak) { return znak >= '0' && znak <= '9'; }
bool zaczyna_liczbe(char znak) { return znak == '-' || jest_cyfra(znak); }
bool jest_calkowita(std::string_view liczba) {
  return liczba.find_first_of(".eE") == std::string_view::npos;
}
std::string opis_liczby(std::string_view liczba) {
  return fmt::format("{} `{}`", jest_calkowita(liczba) ? "integer" : "floating point", liczba);
}

// The shortest digits that read back as the same number, with a fraction or an exponent always:
// 3.0, 0.00001, 1e-7, 1.5e300.
template <std::floating_point F>
void dopisz_ulamek(std::string& json, F wartosc) {
  // JSON has no notation for infinity or NaN.
  if (!std::isfinite(wartosc)) throw BladJson("a number that isn't finite");

  char zapis[32];  // d.ddde±dd
  // Works in the type itself, so a float of 0.1 yields "0.1" and not the longer digits of its
  // double.
  const char* koniec =
      std::to_chars(zapis, zapis + sizeof zapis, wartosc, std::chars_format::scientific).ptr;
  std::string_view reszta(zapis, koniec);
  if (reszta.starts_with('-')) {
    json += '-';
    reszta.remove_prefix(1);
  }
  const std::size_t e = reszta.find('e');
  // Digits and exponent part ways here: 125 arrives as 1.25e+02 and leaves the digits "125" and
  // the exponent 2.
  std::string cyfry(reszta.substr(0, e));
  std::erase(cyfry, '.');
  const int wykladnik = *liczba_z_tekstu<int>(reszta.substr(e + 1));

  const int calkowitych = wykladnik + 1;  // digits before the point
  const int cyfr = static_cast<int>(cyfry.size());
  // 125 has three digits before the point: one zero is added, then the point goes in at 3, for
  // "125.0". The limit of 16 makes 1e15 the last power of ten written out; the next is "1e16".
  if (calkowitych > 0 && calkowitych <= 16) {
    if (cyfr <= calkowitych) cyfry.append(static_cast<std::size_t>(calkowitych - cyfr) + 1, '0');
    cyfry.insert(static_cast<std::size_t>(calkowitych), ".");
    json += cyfry;
  } else if (calkowitych > -5 && calkowitych <= 0) {
    // 0.00001 has the exponent -5, so calkowitych is -4 and four zeros precede the digit. One
    // power lower goes to the branch with an exponent.
    json += "0.";
    json.append(static_cast<std::size_t>(-calkowitych), '0');
    json += cyfry;
  } else {
    if (cyfr > 1) cyfry.insert(1, ".");
    fmt::format_to(std::back_inserter(json), "{}e{}", cyfry, wykladnik);
  }
}

void dopisz_napis(std::string& json, std::string_view tekst) {
  // Checked before anything is appended, so a refused text leaves the output as it was.
  if (!jest_utf8(tekst)) throw BladJson("a text that isn't UTF-8");
  json += '"';
  for (;;) {
    const std::size_t zwykle = zwyklych_znakow(tekst);
    json += tekst.substr(0, zwykle);
    if (zwykle == tekst.size()) break;
    const char znak = tekst[zwykle];
    tekst.remove_prefix(zwykle + 1);
    switch (znak) {
      case '"':
        json += "\\\"";
        break;
      case '\\':
        json += "\\\\";
        break;
      case '\b':
        json += "\\b";
        break;
      case '\f':
        json += "\\f";
        break;
      case '\n':
        json += "\\n";
        break;
      case '\r':
        json += "\\r";
        break;
      case '\t':
        json += "\\t";
        break;
      default:
        fmt::format_to(std::back_inserter(json), "\\u{:04x}", static_cast<int>(znak));
    }
  }
  json += '"';
}

template <class T>
void dopisz_liste_bajtow(std::string& json, const std::vector<T>& lista) {
  json += '"';
  // The elements go out as their bytes lie in memory, without a separator; wczytaj_base64 copies
  // them back the same way.
  dopisz_base64(json, std::as_bytes(std::span(lista)));
  json += '"';
}

}  // namespace

// --- Writing

void PisarzJson::zapisz(bool wartosc) { json += wartosc ? "true" : "false"; }
void PisarzJson::zapisz(std::int32_t wartosc) { zapisz(std::int64_t{wartosc}); }
void PisarzJson::zapisz(std::int64_t wartosc) { json += fmt::format_int(wartosc).c_str(); }
void PisarzJson::zapisz(std::uint64_t wartosc) { json += fmt::format_int(wartosc).c_str(); }
void PisarzJson::zapisz(float wartosc) { dopisz_ulamek(json, wartosc); }
void PisarzJson::zapisz(double wartosc) { dopisz_ulamek(json, wartosc); }
void PisarzJson::zapisz(const std::string& wartosc) { dopisz_napis(json, wartosc); }
void PisarzJson::zapisz(const std::vector<std::int8_t>& wartosc) {
  dopisz_liste_bajtow(json, wartosc);
}
void PisarzJson::zapisz(const std::vector<float>& wartosc) {
  // Once encoded, a NaN would no longer be visible to anyone, so the whole list is checked first.
  for (const float x : wartosc)
    if (!std::isfinite(x)) throw BladJson("a number that isn't finite");
  dopisz_liste_bajtow(json, wartosc);
}

void PisarzJson::przecinek() {
  // The last character tells whether something stands before this element. A text that ends in a
  // bracket doesn't mislead it, for its closing quote comes last. The output must not be empty: a
  // bracket has to be open.
  if (json.back() != '[' && json.back() != '{') json += ',';
}

void PisarzJson::zapisz_klucz(std::string_view klucz) {
  przecinek();
  dopisz_napis(json, klucz);
  json += ':';
}

// --- Reading

CzytnikJson czytnik_pliku(const std::filesystem::path& sciezka) {
  struct Odczyt {
    Plik plik;
    std::vector<char> bufor = std::vector<char>(std::size_t{1} << 18);
    std::uint64_t wczytane = 0;
  };
  // Shared with the supply function, so the file and the buffer live as long as any copy of it.
  const auto odczyt = std::make_shared<Odczyt>(Odczyt{Plik::do_odczytu(sciezka)});
  // Each call overwrites the buffer and ends the life of the piece before. That is fine for the
  // reader, which asks only when its window is used up.
  const auto dalej = [odczyt] {
    const std::size_t ile =
        odczyt->plik.czytaj(std::as_writable_bytes(std::span(odczyt->bufor)), odczyt->wczytane);
    odczyt->wczytane += ile;
    return std::string_view(odczyt->bufor.data(), ile);
  };
  return {dalej, odczyt->plik.rozmiar()};
}

CzytnikJson::CzytnikJson(Doplyw doplyw, std::uint64_t rozmiar)
    : doplyw_(std::move(doplyw)), rozmiar_(rozmiar) {}

void CzytnikJson::zakoncz() {
  // To be called after the last value: without it, anything that follows the value would go
  // unnoticed.
  znak_po_odstepie();
  if (!okno_.empty()) blad_na_znaku("trailing characters");
}

void CzytnikJson::wczytaj(bool& cel) {
  const char pierwszy = znak_po_odstepie();
  if (pierwszy != 't' && pierwszy != 'f') zly_typ("a boolean");
  // The first letter only chooses the word; wczytaj_slowo then checks all of it, so "tru" fails.
  cel = pierwszy == 't';
  wczytaj_slowo(cel ? "true" : "false");
}
void CzytnikJson::wczytaj(std::int32_t& cel) { wczytaj_calkowita(cel, "i32"); }
void CzytnikJson::wczytaj(std::int64_t& cel) { wczytaj_calkowita(cel, "i64"); }
void CzytnikJson::wczytaj(std::uint64_t& cel) { wczytaj_calkowita(cel, "u64"); }
void CzytnikJson::wczytaj(float& cel) { wczytaj_ulamek(cel, "f32"); }
void CzytnikJson::wczytaj(double& cel) { wczytaj_ulamek(cel, "f64"); }
void CzytnikJson::wczytaj(std::string& cel) { cel = wczytaj_napis(); }
void CzytnikJson::wczytaj(std::vector<std::int8_t>& cel) { wczytaj_base64(cel); }
void CzytnikJson::wczytaj(std::vector<float>& cel) { wczytaj_base64(cel); }

// A record

void CzytnikJson::wczytaj_rekord(const OpisRekordu& opis, void* cel) {
  // A record may also come as a list of its values in field order. A tuple may come only so: given
  // an object, it fails there with the type error.
  if (znak_po_odstepie() == '[' || opis.krotka) return wczytaj_po_kolei(opis, cel);

  std::uint64_t wczytane = 0;  // a bit for each field
  wejdz('{', fmt::format("struct {}", opis.nazwa));
  while (nastepny('}')) {
    // The key lies in napis_, which the value will overwrite, so it is looked up first and later
    // messages take the name from the table.
    const auto pole = std::ranges::find(opis.pola, wczytaj_klucz(), &PoleJson::klucz);
    if (pole == opis.pola.end()) {
      wczytaj_dwukropek();
      // An unknown key is no error, but its value must still be well-formed JSON.
      pomin_wartosc();
      continue;
    }
    // The mask has 64 bits, so a record can't have more fields than that.
    const std::uint64_t bit = std::uint64_t{1} << (pole - opis.pola.begin());
    if (wczytane & bit) powtorzony(pole->klucz);
    wczytane |= bit;
    wczytaj_dwukropek();
    pole->wczytaj(*this, cel);
  }
  // An optional field that didn't appear keeps what the target already held.
  for (std::size_t i = 0; i < opis.pola.size(); ++i)
    if (opis.pola[i].wymagane && !(wczytane >> i & 1))
      blad(fmt::format("missing field `{}`", opis.pola[i].klucz));
}

void CzytnikJson::wczytaj_po_kolei(const OpisRekordu& opis, void* cel) {
  const std::string oczekiwane =
      opis.krotka ? std::string(opis.nazwa) : fmt::format("struct {}", opis.nazwa);
  std::size_t ile = 0;
  wejdz('[', oczekiwane);
  while (nastepny(']')) {
    if (ile == opis.pola.size()) blad_na_znaku("trailing characters");
    opis.pola[ile++].wczytaj(*this, cel);
  }
  // Only optional fields may be missing from the end: with three fields of which the last is
  // optional, two values are enough and one is not.
  if (std::ranges::any_of(opis.pola.subspan(ile), &PoleJson::wymagane))
    blad(opis.krotka ? fmt::format("invalid length {}, expected {}", ile, oczekiwane)
                     : fmt::format("invalid length {}, expected {} with {} elements", ile,
                                   oczekiwane, opis.pola.size()));
}

void CzytnikJson::pomin_wartosc() {
  switch (znak_po_odstepie()) {
    case '{':
      wejdz('{', {});
      while (nastepny('}')) {
        wczytaj_klucz();
        wczytaj_dwukropek();
        // Goes through wejdz for each nested bracket, so skipped values obey the same depth limit
        // as the others.
        pomin_wartosc();
      }
      break;
    case '[':
      wejdz('[', {});
      while (nastepny(']')) pomin_wartosc();
      break;
    case '"':
      wczytaj_napis();
      break;
    case 't':
      wczytaj_slowo("true");
      break;
    case 'f':
      wczytaj_slowo("false");
      break;
    case 'n':
      wczytaj_slowo("null");
      break;
    default:
      if (!zaczyna_liczbe(znak_po_odstepie())) blad_na_znaku("expected value");
      wczytaj_liczbe();
  }
}

// Arrays and objects

void CzytnikJson::wejdz(char nawias, std::string_view oczekiwane) {
  // Opens an array or object, after which the caller must call nastepny until it returns false:
  // that takes the closing bracket and gives the level back.
  if (znak_po_odstepie() != nawias) zly_typ(oczekiwane);
  if (++poziom_ > najwiecej_poziomow) blad_na_znaku("recursion limit exceeded");
  wez_znak();
  pierwszy_ = true;
}

bool CzytnikJson::nastepny(char nawias) {
  // Cleared before the element is read, so a nested bracket can set the flag for itself and the
  // outer one still expects a comma afterwards.
  const bool pierwszy = std::exchange(pierwszy_, false);
  const char znak = znak_po_odstepie();
  if (znak == nawias) {
    wez_znak();
    --poziom_;
    return false;
  }
  // The first element needs no comma. At the end of the text the test fails on purpose, and the
  // error below reports the EOF.
  if (pierwszy && !okno_.empty()) return true;
  if (znak != ',')
    blad_na_znaku(fmt::format("expected `,` or `{}`", nawias),
                  nawias == ']' ? "a list" : "an object");
  wez_znak();
  if (znak_po_odstepie() == nawias) blad_na_znaku("trailing comma");
  return true;
}

const std::string& CzytnikJson::wczytaj_klucz() {
  if (znak_po_odstepie() != '"') blad_na_znaku("key must be a string");
  return wczytaj_napis();
}

void CzytnikJson::wczytaj_dwukropek() {
  if (znak_po_odstepie() != ':') blad_na_znaku("expected `:`", "an object");
  wez_znak();
}

// Words, texts, numbers

bool CzytnikJson::wczytaj_null() {
  // Takes nothing unless a null begins here, so the caller can go on to read the value itself.
  if (znak_po_odstepie() != 'n') return false;
  wczytaj_slowo("null");
  return true;
}

void CzytnikJson::wczytaj_slowo(std::string_view slowo) {
  for (const char litera : slowo) {
    // Compared letter by letter, since the word may continue in the next piece.
    if (znak() != litera) blad_na_znaku("expected ident");
    wez_znak();
  }
}

const std::string& CzytnikJson::wczytaj_napis() {
  napis_.clear();
  wczytaj_kawalkami([&](std::string_view kawalek) { napis_ += kawalek; });
  // Checked on the whole text, because a character of several bytes may be split between two
  // pieces.
  if (!jest_utf8(napis_)) blad("invalid unicode code point");
  return napis_;
}

// A text without its quotes and escapes, however long it is.
template <class F>
void CzytnikJson::wczytaj_kawalkami(F&& kawalek) {
  if (znak_po_odstepie() != '"') zly_typ("a string");
  wez_znak();
  for (;;) {
    // Called for its side effect: it refills an empty window.
    znak();
    const std::size_t zwykle = zwyklych_znakow(okno_);
    kawalek(okno_.substr(0, zwykle));
    okno_.remove_prefix(zwykle);
    // The piece ended amid plain characters, so the next one is fetched first. Otherwise a quote,
    // a backslash, a control character or the end of the text comes next.
    if (zwykle > 0 && okno_.empty()) continue;
    switch (wez_znak("a string")) {
      case '"':
        return;
      case '\\':
        kawalek(wczytaj_ucieczke());
        break;
      default:
        blad("control character (\\u0000-\\u001F) found while parsing a string");
    }
  }
}

// What follows a backslash, as UTF-8.
std::string CzytnikJson::wczytaj_ucieczke() {
  const char litera = wez_znak("a string");
  constexpr std::string_view litery = "\"\\/bfnrt", znaczenia = "\"\\/\b\f\n\r\t";
  // The two strings run in parallel: 'n' is at place 5 in the first, the line break at place 5 in
  // the second.
  if (const std::size_t i = litery.find(litera); i != litery.npos) return {znaczenia[i]};
  if (litera != 'u') blad("invalid escape");

  char32_t kod = wczytaj_jednostke();
  if (kod >= 0xD800 && kod < 0xDC00) {  // the first half of a pair
    for (const char nastepny : {'\\', 'u'})
      if (wez_znak("a string") != nastepny) blad("unexpected end of hex escape");
    const char32_t druga = wczytaj_jednostke();
    if (druga < 0xDC00 || druga >= 0xE000) blad("lone leading surrogate in hex escape");
    // Each half carries ten bits: D83D and DE00 give 0x10000 + 0xF400 + 0x200, which is 0x1F600.
    return utf8(std::u32string{0x10000 + ((kod - 0xD800) << 10) + (druga - 0xDC00)});
  }
  if (kod >= 0xDC00 && kod < 0xE000) blad("lone leading surrogate in hex escape");
  return utf8({&kod, 1});
}

char32_t CzytnikJson::wczytaj_jednostke() {
  char cyfry[4];
  for (char& cyfra : cyfry) cyfra = wez_znak("a string");
  std::uint16_t jednostka = 0;
  // Parsing stops at the first character that is no hexadecimal digit, so "12G4" doesn't reach the
  // end and fails.
  if (std::from_chars(cyfry, cyfry + 4, jednostka, 16).ptr != cyfry + 4) blad("invalid escape");
  return jednostka;
}

const std::string& CzytnikJson::wczytaj_liczbe() {
  napis_.clear();
  // Takes one character if it is among those allowed. At the end of the text znak gives '\0',
  // which matches none, so a number may be the last thing in it.
  const auto przepisz = [&](auto... dozwolone) {
    const bool jest = ((znak() == dozwolone) || ...);
    if (jest) napis_ += wez_znak();
    return jest;
  };
  const auto cyfry = [&] {
    if (!jest_cyfra(znak())) blad_na_znaku("invalid number");
    while (jest_cyfra(znak())) napis_ += wez_znak();
  };
  przepisz('-');
  // A leading zero stands alone: in "01" the 1 is left over, and the last check refuses it.
  if (!przepisz('0')) cyfry();
  if (przepisz('.')) cyfry();
  if (przepisz('e', 'E')) {
    przepisz('+', '-');
    cyfry();
  }
  if (jest_cyfra(znak())) blad_na_znaku("invalid number");  // after a leading zero
  return napis_;
}

template <class T>
void CzytnikJson::wczytaj_calkowita(T& cel, std::string_view typ) {
  if (!zaczyna_liczbe(znak_po_odstepie())) zly_typ(typ);
  const std::optional<T> liczba = liczba_z_tekstu<T>(wczytaj_liczbe());
  // The message tells a wrong kind from a wrong size: for an i32, 3.0 is an invalid type and
  // 3000000000 an invalid value. napis_ still holds the digits.
  if (!liczba)
    blad(fmt::format("invalid {}: {}, expected {}", jest_calkowita(napis_) ? "value" : "type",
                     opis_liczby(napis_), typ));
  cel = *liczba;
}

template <class T>
void CzytnikJson::wczytaj_ulamek(T& cel, std::string_view typ) {
  if (!zaczyna_liczbe(znak_po_odstepie())) zly_typ(typ);
  const std::string& zapis = wczytaj_liczbe();
  const auto jako = [&](auto liczba) -> std::optional<decltype(liczba)> {
    // The same error code covers too large and too small, so the caller has to find out which it
    // was.
    if (std::from_chars(zapis.data(), zapis.data() + zapis.size(), liczba).ec != std::errc{})
      return std::nullopt;
    return liczba;
  };
  if (const std::optional<T> liczba = jako(T{})) {
    cel = *liczba;
    return;
  }
  // It is too large for the type, or so small that it counts as zero.
  const std::optional<long double> szeroka = jako(0.0L);
  // The wider type shows the side: read as a float, 1e50 is above 1 and fails, while 1e-50 becomes
  // 0.
  if (!szeroka || std::fabs(*szeroka) > 1) blad("number out of range");
  cel = 0;
}

template <class T>
void CzytnikJson::wczytaj_base64(std::vector<T>& cel) {
  // Growing would copy; memory that isn't used costs nothing until it is given back.
  const std::uint64_t zostalo = rozmiar_ - std::min(rozmiar_, pozycja());
  cel.reserve(zostalo / 4 * 3 / sizeof(T));
  std::size_t bajtow = 0;
  bool dobry = true;
  const auto odkoduj = [&](std::string_view grupy) {
    const std::size_t nowych = bajtow_w_base64(grupy);
    // Rounded up, so that a number begun in one piece has room: three bytes already need one
    // float, six need two.
    cel.resize((bajtow + nowych + sizeof(T) - 1) / sizeof(T));
    // Padding leaves a count that 3 doesn't divide, which condemns any later group. The verdict is
    // kept, and the error thrown once the text is read.
    dobry = dobry && bajtow % 3 == 0 &&  // nothing follows the padding
            z_base64(grupy, std::as_writable_bytes(std::span(cel)).subspan(bajtow, nowych));
    bajtow += nowych;
  };
  std::string grupa;  // begun in one piece, completed by the next
  wczytaj_kawalkami([&](std::string_view kawalek) {
    if (!grupa.empty()) {
      const std::string_view brakuje = kawalek.substr(0, 4 - grupa.size());
      grupa += brakuje;
      kawalek.remove_prefix(brakuje.size());
      if (grupa.size() < 4) return;
      odkoduj(grupa);
    }
    // Of ten characters, eight are decoded now and two wait in grupa. The assignment below also
    // drops a group that was just completed.
    const std::size_t pelne = kawalek.size() / 4 * 4;
    if (pelne > 0) odkoduj(kawalek.substr(0, pelne));
    grupa = kawalek.substr(pelne);
  });
  if (!dobry || !grupa.empty()) blad("invalid base64");
  cel.resize(bajtow / sizeof(T));  // bytes left over make no number
  // The estimate covered the rest of the input, so a short list in a long file would otherwise
  // hold on to far too much.
  if (cel.capacity() / 2 > cel.size()) cel.shrink_to_fit();
}

// Places and failures

char CzytnikJson::znak() {
  if (okno_.empty()) {
    okno_ = doplyw_();
    koniec_okna_ += okno_.size();
  }
  // A '\0' can mean the end or a real zero byte; where that matters, callers look at whether okno_
  // is empty.
  return okno_.empty() ? '\0' : okno_.front();
}

char CzytnikJson::znak_po_odstepie() {
  for (;;) {
    const char nastepny = znak();
    if (nastepny != ' ' && nastepny != '\t' && nastepny != '\n' && nastepny != '\r')
      return nastepny;
    okno_.remove_prefix(1);
    // Lines are counted only here: a raw line break inside a text is refused as a control
    // character.
    if (nastepny == '\n') {
      ++wiersz_;
      poczatek_wiersza_ = pozycja();
    }
  }
}

char CzytnikJson::wez_znak(std::string_view w_czym) {
  const char wziety = znak();
  // A window still empty after znak means that the supply has run out.
  if (okno_.empty()) blad(fmt::format("EOF while parsing {}", w_czym));
  okno_.remove_prefix(1);
  return wziety;
}

void CzytnikJson::blad(std::string_view opis) const {
  throw BladJson(
      fmt::format("{} at line {} column {}", opis, wiersz_, pozycja() - poczatek_wiersza_));
}

void CzytnikJson::blad_na_znaku(std::string_view opis, std::string_view w_czym) {
  // Takes the character first, so that the column counts it too. At the end of the text this
  // throws the EOF message instead of the given one.
  wez_znak(w_czym);
  blad(opis);
}

void CzytnikJson::zly_typ(std::string_view oczekiwane) {
  std::string jest;
  // Scalars are read in full to be quoted in the message, so a malformed one fails with its own
  // error first. Of a map or a sequence, only the bracket is looked at.
  switch (znak_po_odstepie()) {
    case '{':
      jest = "map";
      break;
    case '[':
      jest = "sequence";
      break;
    case '"':
      jest = fmt::format("string \"{}\"", wczytaj_napis());
      break;
    case 't':
      wczytaj_slowo("true");
      jest = "boolean `true`";
      break;
    case 'f':
      wczytaj_slowo("false");
      jest = "boolean `false`";
      break;
    case 'n':
      wczytaj_slowo("null");
      jest = "null";
      break;
    default:
      if (!zaczyna_liczbe(znak())) blad_na_znaku("expected value");
      jest = opis_liczby(wczytaj_liczbe());
  }
  blad(fmt::format("invalid type: {}, expected {}", jest, oczekiwane));
}

void CzytnikJson::powtorzony(std::string_view klucz) const {
  // wczytaj_rekord calls this before it reads the second value, so the target still holds the
  // first.
  blad(fmt::format("duplicate field `{}`", klucz));
}

}  // namespace muravel
