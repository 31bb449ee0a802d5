#include "odsluch/zmiana_tempa.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "support/liczenie.h"
#include "support/wektor.h"
#include "wspolne/liczby.h"

namespace muravel {
namespace {

constexpr std::int64_t krok = ZmianaTempa::krok_ramek, ramka = 2 * krok;
constexpr std::int64_t zasieg = 256;  // a frame moves by this much at most

// From silence and back; halves of neighbours add up to 1.
const std::vector<float> okno = okno_hanna(ramka, ramka);

// How alike two stretches are.
float zgodnosc(const float* a, const float* b) {
  constexpr std::int64_t naraz = 32;
  Wektor<float, naraz> sumy{};
  for (std::int64_t i = 0; i < krok; i += naraz)
    sumy += wektor<naraz>(a + i).liczby * wektor<naraz>(b + i).liczby;
  return suma_wektora<float>(sumy);
}

// Every second frame of a sound, its channels added up, from any frame on.
class CoDruga {
 public:
  CoDruga(const Kanaly& kanaly, std::int64_t od) : od_(od) {
    for (auto& polowa : polowy_) polowa.resize(kanaly.front().size() / 2 + 1);
    for (const std::vector<float>& kanal : kanaly)
      for (std::size_t i = 0; i < kanal.size(); ++i) polowy_[i % 2][i / 2] += kanal[i];
  }
  const float* od(std::int64_t miejsce) const {
    return &polowy_[(miejsce - od_) % 2][(miejsce - od_) / 2];
  }

 private:
  std::int64_t od_;
  std::array<std::vector<float>, 2> polowy_;
};

// The place around `srodek` that goes on most like the sound at `wzor`; of equal ones the first.
std::int64_t najlepsze(const CoDruga& dzwiek, std::int64_t wzor, std::int64_t srodek) {
  float najlepsza = std::numeric_limits<float>::lowest();
  std::int64_t miejsce = srodek;
  const auto sprawdz = [&](std::int64_t kandydat) {
    const float ocena = zgodnosc(dzwiek.od(wzor), dzwiek.od(kandydat));
    if (ocena <= najlepsza) return;
    najlepsza = ocena;
    miejsce = kandydat;
  };
  for (std::int64_t o = -zasieg; o <= zasieg; o += 4) sprawdz(srodek + o);
  const std::int64_t zgrubne = miejsce;
  for (std::int64_t kandydat = std::max(zgrubne - 3, srodek - zasieg);
       kandydat <= std::min(zgrubne + 3, srodek + zasieg); ++kandydat)
    sprawdz(kandydat);
  return miejsce;
}

}  // namespace

ZmianaTempa::ZmianaTempa(ZrodloDzwieku& dzwiek, std::int64_t pozycja, double tempo)
    : pozycja_(double(pozycja) - krok * tempo), ogony_(dzwiek.kanalow()) {
  dalej(dzwiek, tempo);  // the first half of a frame only fades in
}

std::int64_t ZmianaTempa::pozycja() const { return najblizsza_calkowita(pozycja_); }

Kanaly ZmianaTempa::dalej(ZrodloDzwieku& dzwiek, double tempo) {
  const std::int64_t srodek = pozycja();
  std::int64_t od = srodek - zasieg, koniec = srodek + zasieg + ramka;
  if (poprzednia_) {
    od = std::min(od, *poprzednia_ + krok);
    koniec = std::max(koniec, *poprzednia_ + krok + ramka);
  }
  const Kanaly probki = z_cisza_dokola(dzwiek, od, koniec - od);
  const std::int64_t miejsce =
      poprzednia_ ? najlepsze(CoDruga(probki, od), *poprzednia_ + krok, srodek) : srodek;

  Kanaly wynik(probki.size(), std::vector<float>(krok));
  for (std::size_t k = 0; k < wynik.size(); ++k) {
    const float* const nowe = &probki[k][miejsce - od];
    for (std::int64_t i = 0; i < krok; ++i) {
      wynik[k][i] = nowe[i] * okno[i] + ogony_[k][i];
      ogony_[k][i] = nowe[krok + i] * okno[krok + i];
    }
  }
  poprzednia_ = miejsce;
  pozycja_ += krok * tempo;
  return wynik;
}

}  // namespace muravel
