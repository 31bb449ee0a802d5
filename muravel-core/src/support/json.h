// Stored records as compact JSON, by their field lists (wspolne/pola.h).
//
//   const std::string tekst = do_json(montaz);
//   const auto montaz = z_json<Montaz>(tekst);  // or z_pliku_json<Montaz>(sciezka)
//
// Writing keeps the order of the fields and fails on what couldn't be read back: a number that
// isn't finite, a text that isn't UTF-8.
//
// Reading takes the keys in any order, or a record as an array of its values in order. It skips
// keys that the record doesn't have. It refuses a key that comes twice, a required one that is
// missing, a number that doesn't fit its field, more than 128 levels, and anything but white space
// after the value.
//
// A list of int8_t or float is a base64 text of its bytes.
#pragma once
#include <array>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <tuple>
#include <utility>
#include <vector>

#include "wspolne/blad.h"
#include "wspolne/pola.h"

namespace muravel {

// The texts of reading end in "at line {} column {}".
class BladJson : public Blad {
  using Blad::Blad;
};

class PisarzJson {
 public:
  std::string json;

  void zapisz(bool wartosc);
  void zapisz(std::int32_t wartosc);
  void zapisz(std::int64_t wartosc);
  void zapisz(std::uint64_t wartosc);
  void zapisz(float wartosc);
  void zapisz(double wartosc);
  void zapisz(const std::string& wartosc);
  void zapisz(const std::vector<std::int8_t>& wartosc);
  void zapisz(const std::vector<float>& wartosc);

  template <class T>
  void zapisz(const std::optional<T>& wartosc) {
    zapisz(*wartosc);  // a record leaves an empty one out
  }
  template <class T>
  void zapisz(const std::vector<T>& wartosc) {
    json += '[';
    for (const T& element : wartosc) {
      przecinek();
      zapisz(element);
    }
    json += ']';
  }
  template <class T>
  void zapisz(const std::map<std::string, T>& wartosc) {
    json += '{';
    for (const auto& [klucz, element] : wartosc) {
      zapisz_klucz(klucz);
      zapisz(element);
    }
    json += '}';
  }
  template <Rekord R>
  void zapisz(const R& wartosc) {
    json += Krotka<R> ? '[' : '{';
    dla_pol<R>([&](const auto& pole) {
      const auto& wartosc_pola = wartosc.*pole.czlon;
      if (pomijane(pole.obecnosc, wartosc_pola)) return;
      Krotka<R> ? przecinek() : zapisz_klucz(pole.klucz);
      zapisz(wartosc_pola);
    });
    json += Krotka<R> ? ']' : '}';
  }

 private:
  template <class T>
  static bool pomijane(Obecnosc obecnosc, const T& wartosc) {
    if constexpr (jest_opcja<T>) return !wartosc;
    if constexpr (std::is_same_v<T, bool>) return obecnosc == Obecnosc::tylko_prawda && !wartosc;
    return false;
  }
  void przecinek();
  void zapisz_klucz(std::string_view klucz);
};

class CzytnikJson;

// A field as the reader meets it: without its type.
struct PoleJson {
  std::string_view klucz;
  bool wymagane;
  void (*wczytaj)(CzytnikJson& czytnik, void* rekord);
};

class CzytnikJson {
 public:
  using Doplyw = std::function<std::string_view()>;   // the next piece of the text; "": it ends
  CzytnikJson(Doplyw doplyw, std::uint64_t rozmiar);  // of the whole text
  void zakoncz();                                     // nothing but white space may be left

  void wczytaj(bool& cel);
  void wczytaj(std::int32_t& cel);
  void wczytaj(std::int64_t& cel);
  void wczytaj(std::uint64_t& cel);
  void wczytaj(float& cel);
  void wczytaj(double& cel);
  void wczytaj(std::string& cel);
  void wczytaj(std::vector<std::int8_t>& cel);
  void wczytaj(std::vector<float>& cel);

  template <class T>
  void wczytaj(std::optional<T>& cel) {
    if (!wczytaj_null()) wczytaj(cel.emplace());
  }
  template <class T>
  void wczytaj(std::vector<T>& cel) {
    wejdz('[', "a sequence");
    while (nastepny(']')) wczytaj(cel.emplace_back());
  }
  template <class T>
  void wczytaj(std::map<std::string, T>& cel) {
    wejdz('{', "a map");
    while (nastepny('}')) {
      const auto [wpis, nowy] = cel.try_emplace(wczytaj_klucz());
      if (!nowy) powtorzony(wpis->first);
      wczytaj_dwukropek();
      wczytaj(wpis->second);
    }
  }
  template <Rekord R>
  void wczytaj(R& cel);

 private:
  struct OpisRekordu {
    std::string_view nazwa;
    bool krotka;
    std::span<const PoleJson> pola;
  };
  void wczytaj_rekord(const OpisRekordu& opis, void* cel);
  void wczytaj_po_kolei(const OpisRekordu& opis, void* cel);
  void pomin_wartosc();

  // Arrays and objects: wejdz, then an element after each `true` of nastepny.
  void wejdz(char nawias, std::string_view oczekiwane);
  bool nastepny(char nawias);
  const std::string& wczytaj_klucz();  // valid until the next text or number is read
  void wczytaj_dwukropek();

  bool wczytaj_null();
  void wczytaj_slowo(std::string_view slowo);
  const std::string& wczytaj_napis();
  template <class F>
  void wczytaj_kawalkami(F&& kawalek);
  std::string wczytaj_ucieczke();
  char32_t wczytaj_jednostke();
  const std::string& wczytaj_liczbe();
  template <class T>
  void wczytaj_calkowita(T& cel, std::string_view typ);
  template <class T>
  void wczytaj_ulamek(T& cel, std::string_view typ);
  template <class T>
  void wczytaj_base64(std::vector<T>& cel);

  // The next character; '\0' where the text ends.
  char znak();
  char znak_po_odstepie();
  char wez_znak(std::string_view w_czym = "a value");
  std::uint64_t pozycja() const { return koniec_okna_ - okno_.size(); }

  [[noreturn]] void blad(std::string_view opis) const;
  // Where the next character is the wrong one; or the text ends.
  [[noreturn]] void blad_na_znaku(std::string_view opis, std::string_view w_czym = "a value");
  [[noreturn]] void zly_typ(std::string_view oczekiwane);
  [[noreturn]] void powtorzony(std::string_view klucz) const;

  Doplyw doplyw_;
  std::uint64_t rozmiar_;
  std::string_view okno_;          // what has come and hasn't been read
  std::uint64_t koniec_okna_ = 0;  // in the whole text, as the next one
  std::uint64_t poczatek_wiersza_ = 0;
  int wiersz_ = 1;
  int poziom_ = 0;
  bool pierwszy_ = false;  // the innermost array or object has just begun
  std::string napis_;      // the last text or number
};

template <Rekord R, std::size_t I>
inline constexpr auto pole_nr = R::pola()([](auto... pole) {
  return std::get<I>(std::tuple{pole...});
});

template <Rekord R, std::size_t I>
constexpr PoleJson pole_json() {
  constexpr auto pole = pole_nr<R, I>;
  using Typ = std::remove_cvref_t<decltype(std::declval<R>().*pole.czlon)>;
  return {pole.klucz, pole.obecnosc == Obecnosc::wymagane && !jest_opcja<Typ>,
          [](CzytnikJson& czytnik, void* rekord) {
            czytnik.wczytaj(static_cast<R*>(rekord)->*pole_nr<R, I>.czlon);
          }};
}

template <Rekord R>
void CzytnikJson::wczytaj(R& cel) {
  static_assert(liczba_pol<R> <= 64);  // wczytaj_rekord has a bit for each
  static constexpr auto pola = []<std::size_t... I>(std::index_sequence<I...>) {
    return std::array{pole_json<R, I>()...};
  }
  (std::make_index_sequence<liczba_pol<R>>());
  wczytaj_rekord({R::nazwa_rekordu, Krotka<R>, pola}, &cel);
}

template <class T>
std::string do_json(const T& wartosc) {
  PisarzJson pisarz;
  pisarz.zapisz(wartosc);
  return std::move(pisarz.json);
}

template <class T>
T z_json(CzytnikJson&& czytnik) {
  T wartosc{};
  czytnik.wczytaj(wartosc);
  czytnik.zakoncz();
  return wartosc;
}

template <class T>
T z_json(std::string_view tekst) {
  return z_json<T>(CzytnikJson([=]() mutable { return std::exchange(tekst, {}); }, tekst.size()));
}

// Piece by piece: the file never stands in memory. A BladSystemu when it can't be read.
CzytnikJson czytnik_pliku(const std::filesystem::path& sciezka);

template <class T>
T z_pliku_json(const std::filesystem::path& sciezka) {
  return z_json<T>(czytnik_pliku(sciezka));
}

}  // namespace muravel
