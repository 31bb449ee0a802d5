#include "support/json.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <concepts>
#include <limits>

#include <fmt/format.h>

#include "support/base64.h"
#include "support/unicode.h"
#include "wspolne/liczby.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

constexpr int najwiecej_poziomow = 128;

bool wymaga_ucieczki(char znak) {
  return znak == '"' || znak == '\\' || static_cast<unsigned char>(znak) < 0x20;
}

// How many characters at the front stand for themselves. Texts of megabytes go in blocks, which the
// compiler turns into vector code.
std::size_t zwyklych_znakow(std::string_view tekst) {
  constexpr std::size_t blok = 64;
  std::size_t i = 0;
  for (; i + blok <= tekst.size(); i += blok) {
    bool inny = false;
    for (std::size_t j = 0; j < blok; ++j) inny |= wymaga_ucieczki(tekst[i + j]);
    if (inny) break;
  }
  while (i < tekst.size() && !wymaga_ucieczki(tekst[i])) ++i;
  return i;
}

bool jest_cyfra(char znak) { return znak >= '0' && znak <= '9'; }
bool zaczyna_liczbe(char znak) { return znak == '-' || jest_cyfra(znak); }
bool jest_calkowita(std::string_view liczba) {
  return liczba.find_first_of(".eE") == std::string_view::npos;
}
// How a message speaks of a value; of arrays and objects only the bracket is needed.
std::string opis_wartosci(std::string_view zapis) {
  switch (zapis.front()) {
    case '{':
      return "map";
    case '[':
      return "sequence";
    case '"':
      return fmt::format("string {}", zapis);
    case 't':
    case 'f':
      return fmt::format("boolean `{}`", zapis);
    case 'n':
      return "null";
    default:
      return fmt::format("{} `{}`", jest_calkowita(zapis) ? "integer" : "floating point", zapis);
  }
}

// The shortest digits that read back as the same number, with a fraction or an exponent always:
// 3.0, 0.00001, 1e-7, 1.5e300.
template <std::floating_point F>
void dopisz_ulamek(std::string& json, F wartosc) {
  if (!std::isfinite(wartosc)) throw BladJson("a number that isn't finite");

  char zapis[32];  // d.ddde±dd
  const char* koniec =
      std::to_chars(zapis, zapis + sizeof zapis, wartosc, std::chars_format::scientific).ptr;
  std::string_view reszta(zapis, koniec);
  if (reszta.starts_with('-')) {
    json += '-';
    reszta.remove_prefix(1);
  }
  const std::size_t e = reszta.find('e');
  std::string cyfry(reszta.substr(0, e));
  std::erase(cyfry, '.');
  const int wykladnik = *liczba_z_tekstu<int>(reszta.substr(e + 1));

  const int calkowitych = wykladnik + 1;  // digits before the point
  const int cyfr = static_cast<int>(cyfry.size());
  if (calkowitych > 0 && calkowitych <= 16) {
    if (cyfr <= calkowitych) cyfry.append(static_cast<std::size_t>(calkowitych - cyfr) + 1, '0');
    cyfry.insert(static_cast<std::size_t>(calkowitych), ".");
    json += cyfry;
  } else if (calkowitych > -5 && calkowitych <= 0) {
    json += "0.";
    json.append(static_cast<std::size_t>(-calkowitych), '0');
    json += cyfry;
  } else {
    if (cyfr > 1) cyfry.insert(1, ".");
    fmt::format_to(std::back_inserter(json), "{}e{}", cyfry, wykladnik);
  }
}

void dopisz_napis(std::string& json, std::string_view tekst) {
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
  for (const float x : wartosc)
    if (!std::isfinite(x)) throw BladJson("a number that isn't finite");
  dopisz_liste_bajtow(json, wartosc);
}

void PisarzJson::przecinek() {
  if (json.back() != '[' && json.back() != '{') json += ',';
}

void PisarzJson::zapisz_klucz(std::string_view klucz) {
  przecinek();
  dopisz_napis(json, klucz);
  json += ':';
}

// --- Reading

CzytnikJson::CzytnikJson(std::string_view tekst) : tekst_(tekst) {
  const std::size_t poprawne = poprawny_przedrostek(tekst);
  if (poprawne < tekst.size()) {
    pozycja_ = poprawne;
    blad_na_znaku("invalid UTF-8");
  }
}

void CzytnikJson::zakoncz() {
  zajrzyj();
  if (pozycja_ < tekst_.size()) blad_na_znaku("trailing characters");
}

void CzytnikJson::wczytaj(bool& cel) {
  const char znak = zajrzyj();
  if (znak != 't' && znak != 'f') zly_typ("a boolean");
  cel = znak == 't';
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
  if (zajrzyj() == '[' || opis.krotka) return wczytaj_po_kolei(opis, cel);

  std::uint64_t wczytane = 0;  // a bit for each field
  wejdz('{', fmt::format("struct {}", opis.nazwa));
  while (nastepny('}')) {
    const auto pole = std::ranges::find(opis.pola, wczytaj_klucz(), &PoleJson::klucz);
    if (pole == opis.pola.end()) {
      pomin_wartosc();
      continue;
    }
    const std::uint64_t bit = std::uint64_t{1} << (pole - opis.pola.begin());
    if (wczytane & bit) powtorzony(pole->klucz);
    wczytane |= bit;
    pole->wczytaj(*this, cel);
  }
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
  if (std::ranges::any_of(opis.pola.subspan(ile), &PoleJson::wymagane))
    blad(opis.krotka ? fmt::format("invalid length {}, expected {}", ile, oczekiwane)
                     : fmt::format("invalid length {}, expected {} with {} elements", ile,
                                   oczekiwane, opis.pola.size()));
}

void CzytnikJson::pomin_wartosc() {
  switch (zajrzyj()) {
    case '{':
      wejdz('{', {});
      while (nastepny('}')) {
        wczytaj_klucz();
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
      if (!zaczyna_liczbe(zajrzyj())) blad_na_znaku("expected value");
      wczytaj_liczbe();
  }
}

// Arrays and objects

void CzytnikJson::wejdz(char nawias, std::string_view oczekiwane) {
  if (zajrzyj() != nawias) zly_typ(oczekiwane);
  if (++poziom_ > najwiecej_poziomow) blad_na_znaku("recursion limit exceeded");
  ++pozycja_;
  pierwszy_ = true;
}

bool CzytnikJson::nastepny(char nawias) {
  const bool pierwszy = std::exchange(pierwszy_, false);
  const char znak = zajrzyj();
  if (znak == nawias) {
    ++pozycja_;
    --poziom_;
    return false;
  }
  if (pierwszy) return true;
  if (znak != ',') blad_na_znaku(fmt::format("expected `,` or `{}`", nawias));
  ++pozycja_;
  if (zajrzyj() == nawias) blad_na_znaku("trailing comma");
  return true;
}

std::string_view CzytnikJson::wczytaj_klucz() {
  if (zajrzyj() != '"') blad_na_znaku("key must be a string");
  const std::string_view klucz = wczytaj_napis();
  if (zajrzyj() != ':') blad_na_znaku("expected `:`");
  ++pozycja_;
  return klucz;
}

// Words, texts, numbers

bool CzytnikJson::wczytaj_null() {
  if (zajrzyj() != 'n') return false;
  wczytaj_slowo("null");
  return true;
}

void CzytnikJson::wczytaj_slowo(std::string_view slowo) {
  for (const char znak : slowo) {
    if (pozycja_ == tekst_.size() || tekst_[pozycja_] != znak) blad_na_znaku("expected value");
    ++pozycja_;
  }
}

std::string_view CzytnikJson::wczytaj_napis() {
  if (zajrzyj() != '"') zly_typ("a string");
  ++pozycja_;
  const std::string_view poczatek = wczytaj_zwykle_znaki();
  if (tekst_[pozycja_] == '"') {
    ++pozycja_;
    return poczatek;
  }
  odkodowany_ = poczatek;
  for (;;) {
    const char znak = tekst_[pozycja_++];
    if (znak == '"') return odkodowany_;
    if (znak != '\\') blad("control character in a string");
    odkodowany_ += wczytaj_ucieczke();
    odkodowany_ += wczytaj_zwykle_znaki();
  }
}

// Up to the quote, the escape or the control character that ends them.
std::string_view CzytnikJson::wczytaj_zwykle_znaki() {
  const std::string_view znaki = tekst_.substr(pozycja_, zwyklych_znakow(tekst_.substr(pozycja_)));
  pozycja_ += znaki.size();
  if (pozycja_ == tekst_.size()) blad("EOF while parsing a string");
  return znaki;
}

// What follows a backslash, as UTF-8.
std::string CzytnikJson::wczytaj_ucieczke() {
  const char znak = pozycja_ < tekst_.size() ? tekst_[pozycja_++] : '\0';
  switch (znak) {
    case '"':
    case '\\':
    case '/':
      return {znak};
    case 'b':
      return "\b";
    case 'f':
      return "\f";
    case 'n':
      return "\n";
    case 'r':
      return "\r";
    case 't':
      return "\t";
    case 'u':
      break;
    default:
      blad("invalid escape");
  }
  char32_t znak_unikodu = wczytaj_jednostke();
  if (znak_unikodu >= 0xD800 && znak_unikodu < 0xDC00 && tekst_.substr(pozycja_, 2) == "\\u") {
    pozycja_ += 2;
    const char32_t druga = wczytaj_jednostke();
    if (druga < 0xDC00 || druga >= 0xE000) blad("lone surrogate in an escape");
    znak_unikodu = 0x10000 + ((znak_unikodu - 0xD800) << 10) + (druga - 0xDC00);
  }
  if (znak_unikodu >= 0xD800 && znak_unikodu < 0xE000) blad("lone surrogate in an escape");
  return utf8({&znak_unikodu, 1});
}

char32_t CzytnikJson::wczytaj_jednostke() {
  const std::string_view cyfry = tekst_.substr(pozycja_, 4);
  std::uint16_t jednostka = 0;
  const auto [koniec, kod] =
      std::from_chars(cyfry.data(), cyfry.data() + cyfry.size(), jednostka, 16);
  pozycja_ += cyfry.size();
  if (cyfry.size() < 4 || koniec != cyfry.data() + 4) blad("invalid escape");
  return jednostka;
}

std::string_view CzytnikJson::wczytaj_liczbe() {
  const std::size_t poczatek = pozycja_;
  const auto jest = [&](auto warunek) {
    return pozycja_ < tekst_.size() && warunek(tekst_[pozycja_]);
  };
  const auto pomin = [&](std::string_view znaki) {
    const bool pominiety = jest([&](char znak) { return znaki.find(znak) != znaki.npos; });
    pozycja_ += pominiety;
    return pominiety;
  };
  const auto cyfry = [&] {
    if (!jest(jest_cyfra)) blad_na_znaku("invalid number");
    while (jest(jest_cyfra)) ++pozycja_;
  };
  pomin("-");
  if (!pomin("0")) cyfry();  // no digit follows a leading zero
  if (pomin(".")) cyfry();
  if (pomin("eE")) {
    pomin("+-");
    cyfry();
  }
  if (jest(jest_cyfra)) blad_na_znaku("invalid number");
  return tekst_.substr(poczatek, pozycja_ - poczatek);
}

template <class T>
void CzytnikJson::wczytaj_calkowita(T& cel, std::string_view typ) {
  if (!zaczyna_liczbe(zajrzyj())) zly_typ(typ);
  const std::string_view zapis = wczytaj_liczbe();
  const std::optional<T> liczba = liczba_z_tekstu<T>(zapis);
  if (!liczba)
    blad(fmt::format("invalid {}: {}, expected {}", jest_calkowita(zapis) ? "value" : "type",
                     opis_wartosci(zapis), typ));
  cel = *liczba;
}

template <class T>
void CzytnikJson::wczytaj_ulamek(T& cel, std::string_view typ) {
  if (!zaczyna_liczbe(zajrzyj())) zly_typ(typ);
  const std::string_view zapis = wczytaj_liczbe();
  const auto jako = [&](auto liczba) -> std::optional<decltype(liczba)> {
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
  if (!szeroka || std::fabs(*szeroka) > 1) blad("number out of range");
  cel = 0;
}

template <class T>
void CzytnikJson::wczytaj_base64(std::vector<T>& cel) {
  const std::string_view zapis = wczytaj_napis();
  const std::size_t bajtow = bajtow_w_base64(zapis);
  cel.resize((bajtow + sizeof(T) - 1) / sizeof(T));
  if (!z_base64(zapis, std::as_writable_bytes(std::span(cel)).first(bajtow)))
    blad("invalid base64");
  cel.resize(bajtow / sizeof(T));  // bytes left over make no number
}

// Places and failures

char CzytnikJson::zajrzyj() {
  while (pozycja_ < tekst_.size() &&
         std::string_view(" \t\n\r").find(tekst_[pozycja_]) != std::string_view::npos)
    ++pozycja_;
  return pozycja_ < tekst_.size() ? tekst_[pozycja_] : '\0';
}

void CzytnikJson::blad(std::string_view opis) const {
  const std::string_view wczytane = tekst_.substr(0, pozycja_);
  const auto wiersz = 1 + std::ranges::count(wczytane, '\n');
  const std::size_t kolumna = wczytane.size() - (wczytane.rfind('\n') + 1);  // npos + 1 is 0
  throw BladJson(fmt::format("{} at line {} column {}", opis, wiersz, kolumna));
}

void CzytnikJson::blad_na_znaku(std::string_view opis) {
  if (pozycja_ == tekst_.size()) blad("EOF while parsing a value");
  ++pozycja_;
  blad(opis);
}

void CzytnikJson::zly_typ(std::string_view oczekiwane) {
  const char znak = zajrzyj();
  const std::size_t poczatek = pozycja_;
  znak == '{' || znak == '[' ? void(++pozycja_) : pomin_wartosc();
  const std::string_view zapis = tekst_.substr(poczatek, pozycja_ - poczatek);
  blad(fmt::format("invalid type: {}, expected {}", opis_wartosci(zapis), oczekiwane));
}

void CzytnikJson::powtorzony(std::string_view klucz) const {
  blad(fmt::format("duplicate field `{}`", klucz));
}

}  // namespace muravel
