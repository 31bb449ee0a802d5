// Every function with arguments that can be read but make no sense: the ends of each range, what is
// no number, ids and paths that lead elsewhere. It may refuse them; it must not break down.
#include <gmock/gmock.h>

#include <random>

#include "audio/wav.h"
#include "katalog_probny.h"
#include "muravel-ffi/klient.h"
#include "muravel-ffi/probny_projekt.h"
#include "nowy_proces.h"

namespace muravel {
namespace {

// Draws random values that a type can hold but a function can hardly use, and sends them through
// every row of the function table. Records, pairs, lists and optionals are built by recursion down
// to numbers and strings, then written as bytes in the order of the function's parameters.
// Synchronous replies are checked at once. The others are checked after the last round, each
// matched to its function by port, and the whole run has a process of its own.
class Bezsensowne {
 public:
  std::string projekt;  // one that there is

  template <class T>
  T wartosc() {
    using Granice = std::numeric_limits<T>;
    // bool has to come before is_arithmetic, which it meets too: there -1 and 100 would both
    // become true.
    if constexpr (std::is_same_v<T, bool>) {
      return los_() % 2;
    } else if constexpr (std::is_floating_point_v<T>) {
      return jedna_z<T>({0, -1, 0.5, 10, Granice::min(), Granice::max(), Granice::lowest(),
                         Granice::infinity(), -Granice::infinity(), Granice::quiet_NaN()});
    } else if constexpr (std::is_arithmetic_v<T>) {
      // For an unsigned type the cast of -1 gives the maximum again, for a signed one a plain -1.
      return jedna_z<T>({0, 1, static_cast<T>(-1), 100, Granice::min(), Granice::max()});
    } else if constexpr (std::is_same_v<T, IdProjektu>) {
      // Three ids in four are the real one, the rest any string from the list below.
      return {los_() % 4 ? projekt : wartosc<std::string>()};
    } else if constexpr (std::is_same_v<T, std::string> ||
                         std::is_same_v<T, std::filesystem::path>) {
      // The length 3 keeps the zero byte and the "b" after it; without it the string would end at
      // "a".
      return jedna_z<std::string>({projekt, "", ".", "..", "a.wav", "../a.wav", "brak/a.wav", "ż",
                                   "scripted", "wav", "fcpxml", std::string(300, 'a'),
                                   std::string("a\0b", 3), "{} %s"});
    } else if constexpr (jest_opcja<T>) {
      if (los_() % 3 == 0) return std::nullopt;
      return wartosc<typename T::value_type>();
    } else if constexpr (jest_para<T>) {
      return {wartosc<typename T::first_type>(), wartosc<typename T::second_type>()};
    } else if constexpr (jest_lista<T>) {
      std::vector<typename T::value_type> lista(los_() % 4);
      for (auto& x : lista) x = wartosc<typename T::value_type>();
      return lista;
    } else {
      T rekord;
      // Each listed field is filled through its member pointer by the branch for its own type, so
      // records within records work too.
      dla_pol<T>([&]<class R, class F>(Pole<R, F> pole) { rekord.*pole.czlon = wartosc<F>(); });
      return rekord;
    }
  }

 private:
  template <class T>
  T jedna_z(std::initializer_list<T> lista) {
    return lista.begin()[los_() % lista.size()];
  }

  // --gtest_random_seed tries others.
  std::mt19937 los_{static_cast<unsigned>(GTEST_FLAG_GET(random_seed))};
};

template <class T>
Bajty argument(Bezsensowne& los, std::type_identity<T>) {
  return bajty(los.wartosc<T>());
}
// More specialised than the template above, so it wins for streams. Their items go to port 2,
// below the ports of the replies.
template <class T>
Bajty argument(Bezsensowne&, std::type_identity<Strumien<T>>) {
  return bajty(std::string("2"));
}

template <class F>
Bajty bezsensowne_argumenty(Bezsensowne& los) {
  Bajty argumenty;
  // The fold over the comma runs from left to right, which keeps the bytes in parameter order.
  [&]<class... A>(std::type_identity<std::tuple<A...>>) {
    (std::ranges::copy(argument(los, std::type_identity<A>{}), std::back_inserter(argumenty)), ...);
  }(std::type_identity<typename F::Argumenty>{});
  return argumenty;
}

// A result or an error, but no panic.
void sprawdz(std::string_view funkcja, const Bajty& odpowiedz) {
  // at() throws on an empty reply, so that doesn't pass either.
  EXPECT_LE(odpowiedz.at(0), 1) << funkcja << ": "
                                << std::string(odpowiedz.begin(), odpowiedz.end());
}

// All at once, as they come from a user in a hurry.
void zawolaj_wszystko() {
  const KatalogProbny katalog;
  std::filesystem::create_directory(katalog / "tu");
  // One level down, so that the relative paths ".." and "../a.wav" stay within the trial
  // directory.
  std::filesystem::current_path(katalog / "tu");
  zapisz_wav(Dzwiek{{std::vector<float>(1600, 0.5F)}, 16000}, FormatProbek::calkowite16, "a.wav");
  std::vector<std::string> projekty(5);
  for (auto& projekt : projekty) projekt = probny_projekt(std::filesystem::absolute("a.wav"));

  Skrzynka skrzynka;
  Bezsensowne los;
  std::vector<std::string_view> zaczete;  // by port, from 1000
  for (const auto& projekt : projekty) {
    los.projekt = projekt;
    const auto zawolaj = [&]<class F>(std::type_identity<F>) {
      const Bajty argumenty = bezsensowne_argumenty<F>(los);
      if constexpr (F::tryb == TrybWywolania::synchroniczna) {
        const auto ile = static_cast<std::int32_t>(argumenty.size());
        sprawdz(F::nazwa, odbierz(bridge_dispatch_sync(F::numer, bufor(argumenty), ile, ile)));
      } else {
        // The size is read before the name is added: the first call gets port 1000 and index 0,
        // the next 1001 and 1.
        zacznij<F>(static_cast<std::int64_t>(1000 + zaczete.size()), argumenty);
        zaczete.push_back(F::nazwa);
      }
    };
#define FUNKCJA(numer, nazwa, ...) zawolaj(std::type_identity<funkcje::nazwa>{});
#include "bridge/funkcje.def"
#undef FUNKCJA
  }
  // Only replies count. Stream messages on port 2 are passed over, and a call that never replied
  // would keep this loop going.
  for (std::size_t odpowiedzi = 0; odpowiedzi < zaczete.size();) {
    for (const auto& [port, bajty] : skrzynka.listy(1)) {
      if (port < 1000) continue;
      sprawdz(zaczete.at(static_cast<std::size_t>(port) - 1000), bajty);
      ++odpowiedzi;
    }
  }
}

// They choose places, devices and more for the whole process.
TEST(Most, SurvivesArgumentsWithoutSense) { w_nowym_procesie(zawolaj_wszystko); }

}  // namespace
}  // namespace muravel
