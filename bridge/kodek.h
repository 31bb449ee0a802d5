// The encoding of everything that crosses the bridge: values one after the other, little-endian, no
// tags, no padding. Texts and lists begin with their count (i32), optional values with a byte that
// says whether one follows; a record is its fields.
//
// A writer fills memory whose exact size `rozmiar` told before. A reader trusts nothing: it checks
// every count against the bytes that are left before it allocates, and every text for UTF-8.
#pragma once
#include <bit>
#include <cstring>
#include <filesystem>
#include <memory>
#include <span>
#include <stdexcept>

#include "bridge/wspolna_lista.h"
#include "wspolne/tekst.h"

namespace muravel {

static_assert(std::endian::native == std::endian::little);

// The first byte of every message from the core.
enum class RodzajWiadomosci : std::uint8_t {
  wynik = 0,   // the result follows, or one item of a stream
  blad = 1,    // the text of the error follows
  koniec = 2,  // of a stream
  panika = 3,  // a fault inside the core: its text follows
};

template <class T>
inline constexpr bool jest_para = false;
template <class A, class B>
inline constexpr bool jest_para<std::pair<A, B>> = true;

// What the bytes are for a value of this type at least.
template <class T>
consteval std::size_t najmniejszy_rozmiar() {
  if constexpr (std::is_arithmetic_v<T>) {
    return sizeof(T);
  } else if constexpr (jest_opcja<T>) {
    return 1;
  } else if constexpr (jest_para<T>) {
    return najmniejszy_rozmiar<typename T::first_type>() +
           najmniejszy_rozmiar<typename T::second_type>();
  } else if constexpr (Rekord<T>) {
    std::size_t suma = 0;
    dla_pol<T>([&]<class R, class F>(Pole<R, F>) { suma += najmniejszy_rozmiar<F>(); });
    return suma;
  } else {
    return sizeof(std::int32_t);  // the count of a text or a list
  }
}

// Whether every value of this type takes the same number of bytes.
template <class T>
consteval bool ma_staly_rozmiar() {
  if constexpr (jest_para<T>) {
    return ma_staly_rozmiar<typename T::first_type>() &&
           ma_staly_rozmiar<typename T::second_type>();
  } else if constexpr (Rekord<T>) {
    bool staly = true;
    dla_pol<T>([&]<class R, class F>(Pole<R, F>) { staly = staly && ma_staly_rozmiar<F>(); });
    return staly;
  } else {
    return std::is_arithmetic_v<T>;
  }
}

template <class T>
std::size_t rozmiar(const T& v) {
  constexpr std::size_t najmniej = najmniejszy_rozmiar<T>();
  if constexpr (ma_staly_rozmiar<T>()) {
    return najmniej;
  } else if constexpr (std::is_same_v<T, std::string>) {
    return najmniej + v.size();
  } else if constexpr (std::is_same_v<T, std::filesystem::path>) {
    return najmniej + tekst_sciezki(v).size();
  } else if constexpr (jest_opcja<T>) {
    return najmniej + (v ? rozmiar(*v) : 0);
  } else if constexpr (jest_para<T>) {
    return rozmiar(v.first) + rozmiar(v.second);
  } else if constexpr (jest_lista<T>) {
    using E = typename T::value_type;
    if constexpr (ma_staly_rozmiar<E>()) return najmniej + v.size() * najmniejszy_rozmiar<E>();
    std::size_t suma = najmniej;
    for (const E& x : v) suma += rozmiar(x);
    return suma;
  } else {
    std::size_t suma = 0;
    dla_pol<T>([&](auto pole) { suma += rozmiar(v.*pole.czlon); });
    return suma;
  }
}

class Pisarz {
 public:
  explicit Pisarz(std::uint8_t* cel) : cel_(cel) {}

  template <class T>
  void zapisz(const T& v) {
    if constexpr (std::is_arithmetic_v<T>) {
      dopisz(&v, sizeof v);
    } else if constexpr (std::is_same_v<T, std::string>) {
      zapisz_liczbe_elementow(v.size());
      dopisz(v.data(), v.size());
    } else if constexpr (std::is_same_v<T, std::filesystem::path>) {
      zapisz(tekst_sciezki(v));
    } else if constexpr (jest_opcja<T>) {
      zapisz(v.has_value());
      if (v) zapisz(*v);
    } else if constexpr (jest_para<T>) {
      zapisz(v.first);
      zapisz(v.second);
    } else if constexpr (jest_lista<T>) {
      using E = typename T::value_type;
      zapisz_liczbe_elementow(v.size());
      if constexpr (std::is_arithmetic_v<E>)
        dopisz(v.data(), v.size() * sizeof(E));
      else
        for (const E& x : v) zapisz(x);
    } else {
      dla_pol<T>([&](auto pole) { zapisz(v.*pole.czlon); });
    }
  }

 private:
  void zapisz_liczbe_elementow(std::size_t ile) {
    if (ile > INT32_MAX) throw std::length_error("too much for one message");
    zapisz(static_cast<std::int32_t>(ile));
  }
  void dopisz(const void* dane, std::size_t ile) {
    if (ile != 0) std::memcpy(cel_, dane, ile);
    cel_ += ile;
  }

  std::uint8_t* cel_;
};

// Bytes that aren't what they should be. A fault of the program that sent them, not of the user:
// in the core it makes the call panic.
class BladKodu : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

class Czytelnik {
 public:
  explicit Czytelnik(std::span<const std::uint8_t> dane) : dane_(dane) {}

  std::size_t pozycja() const { return pozycja_; }

  template <class T>
  T czytaj() {
    if constexpr (std::is_same_v<T, bool>) {
      return *wez(1) != 0;
    } else if constexpr (std::is_arithmetic_v<T>) {
      T v;
      std::memcpy(&v, wez(sizeof v), sizeof v);
      return v;
    } else if constexpr (std::is_same_v<T, std::string>) {
      const std::size_t ile = liczba_elementow(1);
      const std::string_view tekst(reinterpret_cast<const char*>(wez(ile)), ile);
      if (!jest_utf8(tekst)) throw BladKodu("a text isn't UTF-8");
      return std::string(tekst);
    } else if constexpr (std::is_same_v<T, std::filesystem::path>) {
      return czytaj<std::string>();
    } else if constexpr (jest_opcja<T>) {
      if (!czytaj<bool>()) return std::nullopt;
      return czytaj<typename T::value_type>();
    } else if constexpr (jest_para<T>) {
      auto pierwsza = czytaj<typename T::first_type>();
      return {std::move(pierwsza), czytaj<typename T::second_type>()};
    } else if constexpr (jest_lista<T>) {
      return czytaj_liste<T>();
    } else {
      T rekord;
      dla_pol<T>([&]<class R, class F>(Pole<R, F> pole) { rekord.*pole.czlon = czytaj<F>(); });
      return rekord;
    }
  }

 private:
  template <class T>
  T czytaj_liste() {
    using E = typename T::value_type;
    const std::size_t ile = liczba_elementow(najmniejszy_rozmiar<E>());
    if constexpr (std::is_same_v<T, WspolnaLista<E>> && std::is_arithmetic_v<E>) {
      const auto blok = std::make_shared_for_overwrite<E[]>(ile);
      kopiuj(blok.get(), ile);
      return {blok, {blok.get(), ile}};
    } else if constexpr (std::is_arithmetic_v<E>) {
      T lista(ile);
      kopiuj(lista.data(), ile);
      return lista;
    } else {
      std::vector<E> lista;
      lista.reserve(ile);
      for (std::size_t i = 0; i < ile; ++i) lista.push_back(czytaj<E>());
      return lista;
    }
  }

  template <class E>
  void kopiuj(E* cel, std::size_t ile) {
    const std::uint8_t* zrodlo = wez(ile * sizeof(E));
    if (ile != 0) std::memcpy(cel, zrodlo, ile * sizeof(E));
  }

  std::size_t liczba_elementow(std::size_t najmniejszy) {
    const auto ile = czytaj<std::int32_t>();
    if (ile < 0) throw BladKodu("capacity overflow");
    if (static_cast<std::size_t>(ile) > (dane_.size() - pozycja_) / najmniejszy)
      throw BladKodu("a count says more than the message holds");
    return static_cast<std::size_t>(ile);
  }

  const std::uint8_t* wez(std::size_t ile) {
    if (ile > dane_.size() - pozycja_) throw BladKodu("the message ends too early");
    const std::uint8_t* poczatek = dane_.data() + pozycja_;
    pozycja_ += ile;
    return poczatek;
  }

  std::span<const std::uint8_t> dane_;
  std::size_t pozycja_ = 0;
};

}  // namespace muravel
