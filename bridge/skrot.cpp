/*
 * Computes one 32-bit fingerprint of the bridge's function table. Each entry of funkcje.def, in
 * the order listed there, is fed as name, number, call mode, result type and argument types into
 * one running hash state. Types are taken apart recursively, down to numbers, text and the fields
 * of records, so a change deep inside a record reaches the result too.
 */
#include "bridge/funkcje.h"
#include "bridge/kodek.h"

namespace muravel {
namespace {

// FNV-1a over a description of types: the names of functions and fields, the kinds of values.
class Skrot {
 public:
  std::uint32_t wartosc = 2166136261u;

  void dodaj(std::string_view tekst) {
    for (const char znak : tekst) bajt(static_cast<std::uint8_t>(znak));
    // The zero ends each text. Without it "ab" then "c" would feed the same bytes as "a" then
    // "bc".
    bajt(0);
  }

  template <class T>
  void dodaj_typ() {
    if constexpr (std::is_void_v<T>) {
      dodaj("void");
    } else if constexpr (std::is_same_v<T, bool>) {
      dodaj("bool");
    } else if constexpr (std::is_arithmetic_v<T>) {
      dodaj(std::is_floating_point_v<T> ? "f" : std::is_signed_v<T> ? "i" : "u");
      bajt(sizeof(T));
    } else if constexpr (std::is_same_v<T, std::string> ||
                         std::is_same_v<T, std::filesystem::path>) {
      dodaj("text");
    } else if constexpr (jest_opcja<T>) {
      dodaj("optional");
      dodaj_typ<typename T::value_type>();
    } else if constexpr (jest_para<T>) {
      dodaj("pair");
      dodaj_typ<typename T::first_type>();
      dodaj_typ<typename T::second_type>();
    } else if constexpr (jest_lista<T>) {
      dodaj("list");
      dodaj_typ<typename T::value_type>();
    } else {
      dodaj("record");
      dla_pol<T>([&]<class R, class F>(Pole<R, F> pole) {
        dodaj(pole.klucz);
        dodaj_typ<F>();
      });
      // Marks where the record stops. Otherwise a field that follows a nested record would hash
      // like one more field inside it.
      dodaj("end");
    }
  }

  template <class F>
  void dodaj_funkcje() {
    dodaj(F::nazwa);
    bajt(F::numer);
    bajt(F::tryb == TrybWywolania::synchroniczna);
    dodaj_typ<typename F::Wynik>();
    [&]<class... A>(std::type_identity<std::tuple<A...>>) {
      (dodaj_argument(std::type_identity<A>{}), ...);
    }(std::type_identity<typename F::Argumenty>{});
  }

 private:
  void bajt(std::uint8_t b) { wartosc = (wartosc ^ b) * 16777619u; }

  template <class T>
  void dodaj_argument(std::type_identity<T>) {
    dodaj_typ<T>();
  }
  template <class T>
  void dodaj_argument(std::type_identity<Strumien<T>>) {
    dodaj("stream");
    dodaj_typ<T>();
  }
};

}  // namespace

std::int32_t skrot_tresci() {
  static const std::uint32_t wartosc = [] {
    Skrot skrot;
#define FUNKCJA(numer, nazwa, ...) skrot.dodaj_funkcje<funkcje::nazwa>();
#include "bridge/funkcje.def"
#undef FUNKCJA
    return skrot.wartosc;
  }();
  // The bits stay as they are, so 4294967295 comes out as -1.
  return static_cast<std::int32_t>(wartosc);
}

}  // namespace muravel
