/*
 * Measures pitch and level in 40 ms windows every 10 ms and boils them down to 17 numbers for each
 * word. Przebieg measures just the frames in and beside the words, then finds the usual pitch and
 * level, so that later steps see differences from these rather than Hz and dB. A word's own
 * columns are filled first; the jumps to the next word and the columns on sentences read those
 * finished rows, so they come after. Scaling and bounding the numbers is the last step.
 */
#include "korund/prozodia.h"

#include <Eigen/Core>
#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <numeric>

#include "korund/ramki.h"
#include "support/liczenie.h"
#include "support/rownolegle.h"
#include "wspolne/liczby.h"

namespace muravel {
namespace {

constexpr std::size_t krok = 160;  // samples from frame to frame
constexpr std::size_t dlugosc_ramki_tonu = 640;
constexpr std::size_t najkrotszy_okres = 40, najdluzszy_okres = 247;

struct Pomiar {
  double ton;     // logarithm of the pitch
  double poziom;  // dB
};

// How a frame agrees with itself, shifted by each number of samples.
class Autokorelacja {
 public:
  explicit Autokorelacja(std::span<const float, dlugosc_ramki_tonu> probki) {
    std::ranges::copy(probki, x_.begin());
    // Column k of this matrix is the sound from sample k on: nothing is copied.
    using Przesuniecia = Eigen::Map<const Eigen::MatrixXd, 0, Eigen::OuterStride<1>>;
    // r_[i] becomes the sum of x_[k] * x_[k + i] over the frame's 640 samples. The furthest sample
    // read is 639 + 255 = 894, still inside x_, which has 896.
    const Przesuniecia przesuniecia(x_.data(), r_.size(), probki.size());
    Eigen::Map<Eigen::VectorXd>(r_.data(), r_.size()).noalias() =
        przesuniecia * Eigen::Map<const Eigen::VectorXd>(x_.data(), probki.size());
  }

  double energia() const { return r_[0]; }

  // The pitch in Hz, between 64.8 and 400; 400 for silence.
  double ton() const {
    // The difference from itself at each shift, beside the mean of those at smaller ones.
    std::array<double, najdluzszy_okres + 1> c{};
    double poczatek = 0, suma = 0;
    for (std::size_t okres = 1; okres < c.size(); ++okres) {
      // The energy of the first `okres` samples, which drop out of the shifted copy. With it taken
      // off, roznica equals the sum of the squares of x_[j] - x_[j + okres] over the frame,
      // without another loop over the samples.
      poczatek += x_[okres - 1] * x_[okres - 1];
      const double roznica = 2 * (r_[0] - r_[okres]) - poczatek;
      suma += roznica;
      // The tiny addend keeps silence from dividing zero by zero: c is then 0 at every shift, no
      // dip is found, and the shortest period gives the 400 Hz.
      c[okres] = roznica / (suma / double(okres) + std::numeric_limits<double>::min());
    }

    const auto dolek = [&](std::size_t i) {
      return (i == najkrotszy_okres || c[i] < c[i - 1]) &&
             (i == najdluzszy_okres ||
              (i == najkrotszy_okres ? c[i] < c[i + 1] : c[i] <= c[i + 1]));
    };
    // The first dip below 0.1 wins even if a deeper one follows, since a steady tone also agrees
    // with itself at twice and three times its period. Without such a dip the lowest value in the
    // range decides.
    std::size_t okres = najkrotszy_okres;
    while (okres < c.size() && !(c[okres] < 0.1 && dolek(okres))) ++okres;
    if (okres == c.size())
      okres = std::min_element(c.begin() + najkrotszy_okres, c.end()) - c.begin();
    if (okres == najkrotszy_okres || okres == najdluzszy_okres) return 16000 / double(okres);

    // The lowest point of the parabola through the dip.
    const double przed = c[okres - 1], za = c[okres + 1];
    // With 0.09, 0.05 and 0.07 around a period of 100, m is -0.01 and h is 0.06, so the period
    // becomes 100.17 and the pitch about 159.7 Hz. The move stays below one sample, which keeps
    // the result within the limits.
    const double m = (za - przed) / 2, h = za + przed - 2 * c[okres];
    return 16000 / (double(okres) + (std::abs(m) < std::abs(h) ? -m / h : 0));
  }

 private:
  std::array<double, dlugosc_ramki_tonu + 256> x_{};  // silence after the frame
  std::array<double, 256> r_;
};

Pomiar zmierz_ramke(std::span<const float> probki, std::size_t nr) {
  std::array<float, dlugosc_ramki_tonu> ramka{};  // around sample nr * krok
  const std::size_t pol = ramka.size() / 2, srodek = nr * krok;
  // Near the edges of the recording the missing samples stay zero. For frame 0, `od` is 0 and the
  // sound is copied from ramka[320] on, so the frame's centre stays in place.
  const std::size_t od = srodek - std::min(srodek, pol);
  const std::size_t ku = std::min(srodek + pol, probki.size());
  if (od < ku) std::copy(&probki[od], &probki[od] + (ku - od), &ramka[od + pol - srodek]);

  const Autokorelacja autokorelacja(ramka);
  return {.ton = std::log(autokorelacja.ton()),
          .poziom = 20 * std::log10(std::sqrt(autokorelacja.energia() / ramka.size()) + 0.00001)};
}

RamkiSlowa ramki_slowa(const SlowoProzodii& slowo, std::size_t wszystkich) {
  // Multiplied in double, unlike ramki_10_ms, which divides in the type of its arguments. A word
  // from 0.5 to 0.75 s has frames 50 to 75, so `ku` is 76.
  const auto ramka = [](float czas) { return nasycona<std::int64_t>(100 * double{czas}); };
  return ramki_od_do(ramka(slowo.start), ramka(slowo.koniec), wszystkich);
}

// The recording as far as its words reach, frame by frame.
class Przebieg {
 public:
  Przebieg(std::span<const float> probki, std::span<const RamkiSlowa> slowa)
      : pomiary_(probki.size() / krok + 1), w_slowie_(pomiary_.size()) {
    std::vector<std::uint8_t> potrzebne(pomiary_.size());
    for (const RamkiSlowa& r : slowa) {
      if (r.puste()) continue;
      // One frame more on each side, because slychac_ton compares a frame's pitch with both
      // neighbours. These extra frames are measured but don't count as part of a word.
      const RamkiSlowa szerzej{r.od - std::min<std::size_t>(r.od, 1),
                               std::min(r.ku + 1, potrzebne.size())};
      std::ranges::fill(r.wycinek(std::span(w_slowie_)), 1);
      std::ranges::fill(szerzej.wycinek(std::span(potrzebne)), 1);
    }
    std::vector<std::size_t> mierzone;
    for (std::size_t i = 0; i < potrzebne.size(); ++i)
      if (potrzebne[i]) mierzone.push_back(i);
    // The numbers in `mierzone` are all different, so no two of them write to the same entry of
    // pomiary_.
    kawalkami(mierzone.size(), 128, [&](std::size_t pierwsza, std::size_t ile) {
      for (std::size_t i = pierwsza; i < pierwsza + ile; ++i)
        pomiary_[mierzone[i]] = zmierz_ramke(probki, mierzone[i]);
    });
    odnies();
  }

  bool dzwieczna(std::size_t i) const { return dzwieczne_[i]; }
  // In standard deviations from the speaker's mean. Meaningful just for measured frames: the
  // others hold zeros.
  double ton(std::size_t i) const { return (pomiary_[i].ton - sredni_ton_) / odchylenie_; }
  double poziom(std::size_t i) const { return (pomiary_[i].poziom - zwykly_poziom_) / 6; }

 private:
  // Finds what is usual for this speaker and this recording.
  void odnies() {
    std::vector<double> poziomy;
    for (std::size_t i = 0; i < pomiary_.size(); ++i)
      if (w_slowie_[i]) poziomy.push_back(pomiary_[i].poziom);
    // Must be known before the loop below, as slychac_ton measures loudness against it. A median
    // is hardly moved by a few shouts or pauses inside words.
    zwykly_poziom_ = kwantyl(poziomy, 0.5);

    std::vector<double> tony;
    for (std::size_t i = 0; i < pomiary_.size(); ++i) {
      dzwieczne_.push_back(w_slowie_[i] && slychac_ton(i));
      if (dzwieczne_[i]) tony.push_back(pomiary_[i].ton);
    }
    // Up to 20 voiced frames tell too little about a speaker, so the mean of 150 Hz and the spread
    // of 0.2 set below stay in force.
    if (tony.size() <= 20) return;
    const double ile = double(tony.size());
    sredni_ton_ = std::accumulate(tony.begin(), tony.end(), 0.0) / ile;
    double kwadraty = 0;
    for (const double ton : tony) kwadraty += (ton - sredni_ton_) * (ton - sredni_ton_);
    // The addend keeps ton() from dividing by zero when the pitch never changes.
    odchylenie_ = std::sqrt(kwadraty / ile) + 0.001;
  }

  // A voice is loud enough and holds its pitch on one side at least.
  bool slychac_ton(std::size_t i) const {
    // Narrower than the range that Autokorelacja searches, so a result stuck at one of its limits,
    // such as the 400 Hz of silence, doesn't count as a voice.
    static const double najnizszy = std::log(70), najwyzszy = std::log(390);
    const auto [ton, poziom] = pomiary_[i];
    // At either end of the recording the missing neighbour counts as equal, so steadiness is no
    // obstacle there. The limit of 0.08 is a ratio of about 1.083: from 150 Hz to some 162 Hz.
    const double przed = i == 0 ? 0 : std::abs(ton - pomiary_[i - 1].ton);
    const double za = i + 1 == pomiary_.size() ? 0 : std::abs(pomiary_[i + 1].ton - ton);
    return std::min(przed, za) < 0.08 && poziom > zwykly_poziom_ - 20 && ton > najnizszy &&
           ton < najwyzszy;
  }

  // Has to stand before w_slowie_, which takes its length from it in the constructor.
  std::vector<Pomiar> pomiary_;  // zeros away from the words
  std::vector<std::uint8_t> w_slowie_, dzwieczne_;
  double zwykly_poziom_ = 0;
  double sredni_ton_ = std::log(150), odchylenie_ = 0.2;
};

// The numbers are places in a row, so their order is that of the output. The last name is column
// 12, and opisz_zdania fills 12 to 16 from there.
enum Kolumna {
  ton,
  dzwieczny_udzial,
  nachylenie_tonu,
  ton_na_koncu,
  ton_na_poczatku,
  rozpietosc_tonu,
  poziom,
  nachylenie_poziomu,
  poziom_na_koncu,
  tempo,
  skok_tonu,  // to the next word
  skok_poziomu,
  koniec_zdania,  // four columns of its last word, and the jump of pitch from the sentence before
};

using Wiersz = std::array<double, 17>;

double srednia(std::span<const double> wartosci) {
  // Zero is what an ordinary value looks like after Przebieg's scaling, so a word without a voiced
  // frame gets the speaker's usual pitch.
  if (wartosci.empty()) return 0;
  return std::accumulate(wartosci.begin(), wartosci.end(), 0.0) / double(wartosci.size());
}

// The slope of a straight line through the values, per second.
double nachylenie(std::span<const std::size_t> ramki, std::span<const double> wartosci) {
  if (ramki.size() < 3) return 0;
  const std::vector<double> numery(ramki.begin(), ramki.end());
  const double srednia_ramka = srednia(numery), srednia_wartosc = srednia(wartosci);
  double iloczyny = 0, kwadraty = 0;
  for (std::size_t i = 0; i < numery.size(); ++i) {
    // Taken from the frame numbers, so gaps between voiced frames count with their true length.
    // Frames 10, 11 and 12 with values 0, 0.1 and 0.2 give a slope of 10.
    const double czas = (numery[i] - srednia_ramka) * krok / 16000;
    iloczyny += czas * (wartosci[i] - srednia_wartosc);
    kwadraty += czas * czas;
  }
  return iloczyny / kwadraty;
}

void opisz_slowo(const Przebieg& przebieg, RamkiSlowa slowo, Wiersz& wiersz) {
  // The last quarter and tenth of a second, and the first tenth.
  const auto ostatnie = [&](std::size_t ile) {
    // A word shorter than `ile` frames is taken whole, and the inner minimum keeps the unsigned
    // difference from wrapping near the start of the recording.
    return RamkiSlowa{std::max(slowo.od, slowo.ku - std::min(slowo.ku, ile)), slowo.ku};
  };
  const RamkiSlowa pierwsze{slowo.od, std::min(slowo.od + 10, slowo.ku)};

  const auto dzwieczne = [&](RamkiSlowa r) {
    std::vector<std::size_t> wynik;
    for (std::size_t i = r.od; i < r.ku; ++i)
      if (przebieg.dzwieczna(i)) wynik.push_back(i);
    return wynik;
  };
  const auto tony = [&](RamkiSlowa r) {
    std::vector<double> wynik;
    for (const std::size_t i : dzwieczne(r)) wynik.push_back(przebieg.ton(i));
    return wynik;
  };
  const auto poziomy = [&](RamkiSlowa r) {
    std::vector<double> wynik;
    for (std::size_t i = r.od; i < r.ku; ++i) wynik.push_back(przebieg.poziom(i));
    return wynik;
  };

  const std::vector<double> tony_slowa = tony(slowo);
  wiersz[ton] = srednia(tony_slowa);
  // Divides by the word's length, so the word must have at least one frame; cechy_prozodii skips
  // the others.
  wiersz[dzwieczny_udzial] = double(tony_slowa.size()) / double(slowo.ku - slowo.od);
  // Both lists walk the same frames in the same order, so each pitch meets its own frame number.
  wiersz[nachylenie_tonu] = nachylenie(dzwieczne(ostatnie(25)), tony(ostatnie(25)));
  const auto mediana_tonu = [&](RamkiSlowa r) {
    const std::vector<double> wartosci = tony(r);
    return wartosci.empty() ? wiersz[ton] : kwantyl(wartosci, 0.5);
  };
  // Without a voiced frame in the stretch this falls back on the word's mean, which therefore has
  // to be set before.
  wiersz[ton_na_koncu] = mediana_tonu(ostatnie(10));
  wiersz[ton_na_poczatku] = mediana_tonu(pierwsze);
  // From the tenth to the ninetieth percentile, so that single wrong pitches don't widen the
  // range. With three voiced frames or fewer it stays 0.
  if (tony_slowa.size() > 3)
    wiersz[rozpietosc_tonu] = kwantyl(tony_slowa, 0.9) - kwantyl(tony_slowa, 0.1);

  const RamkiSlowa koniec = ostatnie(25);
  std::vector<std::size_t> ramki_konca(koniec.ku - koniec.od);
  std::iota(ramki_konca.begin(), ramki_konca.end(), koniec.od);
  wiersz[poziom] = srednia(poziomy(slowo));
  wiersz[nachylenie_poziomu] = nachylenie(ramki_konca, poziomy(koniec));
  wiersz[poziom_na_koncu] = srednia(poziomy(ostatnie(10)));
}

// How long the letters of each word take, beside the recording's usual.
std::vector<double> tempa(std::span<const SlowoProzodii> slowa) {
  std::vector<double> czasy, dodatnie;
  for (const SlowoProzodii& slowo : slowa)
    czasy.push_back((double{slowo.koniec} - slowo.start) / (double{slowo.liter} + 1));
  std::ranges::copy_if(czasy, std::back_inserter(dodatnie), [](double x) { return x > 0; });
  // Words without a positive length don't shift the median, and it stays above zero for the
  // division below.
  const double zwykly = dodatnie.empty() ? 0.05 : kwantyl(dodatnie, 0.5);
  // A word whose letters take twice the usual time gets log 2, about 0.69. The floor of 0.001 s
  // keeps the logarithm finite for lengths of zero or less.
  for (double& czas : czasy) czas = std::log(std::max(czas, 0.001) / zwykly);
  return czasy;
}

void opisz_zdania(std::span<const SlowoProzodii> slowa, std::span<Wiersz> wiersze) {
  struct Zdanie {
    std::size_t pierwsze, ostatnie;  // words
    double skok = 0;
  };
  std::map<std::size_t, Zdanie> zdania;
  for (std::size_t i = 0; i < slowa.size(); ++i)
    zdania.try_emplace(slowa[i].zdanie, Zdanie{i, i}).first->second.ostatnie = i;

  const Zdanie* poprzednie = nullptr;
  // Goes by sentence number, not by place in the list. The first sentence has none before it and
  // keeps a jump of 0.
  for (auto& [nr, zdanie] : zdania) {
    if (poprzednie)
      zdanie.skok =
          wiersze[zdanie.pierwsze][ton_na_poczatku] - wiersze[poprzednie->ostatnie][ton_na_koncu];
    poprzednie = &zdanie;
  }
  for (std::size_t i = 0; i < slowa.size(); ++i) {
    const Zdanie& zdanie = zdania.at(slowa[i].zdanie);
    // The columns read here lie before koniec_zdania, so writing to a sentence's last word doesn't
    // disturb what is copied from it.
    auto kolumna = wiersze[i].begin() + koniec_zdania;
    for (const Kolumna k : {nachylenie_tonu, ton_na_koncu, poziom_na_koncu, tempo})
      *kolumna++ = wiersze[zdanie.ostatnie][k];
    *kolumna = zdanie.skok;
  }
}

WierszProzodii wiersz_na_wyjscie(Wiersz wiersz) {
  wiersz[nachylenie_tonu] /= 10;
  // This column is a copy of a last word's nachylenie_tonu made before scaling, so it needs the
  // same divisor.
  wiersz[koniec_zdania] /= 10;
  wiersz[nachylenie_poziomu] /= 8;
  WierszProzodii wynik;
  // NaN is caught apart, because clamp would let it through.
  std::ranges::transform(wiersz, wynik.begin(), [](double x) {
    return std::isnan(x) ? 0 : float(std::clamp(x, -6.0, 6.0));
  });
  return wynik;
}

}  // namespace

std::vector<WierszProzodii> cechy_prozodii(std::span<const float> probki,
                                           std::span<const SlowoProzodii> slowa) {
  std::vector<RamkiSlowa> ramki;
  for (const SlowoProzodii& slowo : slowa)
    ramki.push_back(ramki_slowa(slowo, probki.size() / krok + 1));
  const Przebieg przebieg(probki, ramki);
  const std::vector<double> tempa_slow = tempa(slowa);

  std::vector<Wiersz> wiersze(slowa.size());
  for (std::size_t i = 0; i < slowa.size(); ++i) {
    // The row of a word without frames stays zero, though the steps below still give it jumps and
    // sentence columns.
    if (ramki[i].puste()) continue;
    opisz_slowo(przebieg, ramki[i], wiersze[i]);
    wiersze[i][tempo] = tempa_slow[i];
  }
  // A pass of its own, since each jump needs the next word's finished row. The last word keeps 0
  // in both columns.
  for (std::size_t i = 0; i + 1 < slowa.size(); ++i) {
    wiersze[i][skok_tonu] = wiersze[i + 1][ton_na_poczatku] - wiersze[i][ton_na_koncu];
    wiersze[i][skok_poziomu] = wiersze[i + 1][poziom] - wiersze[i][poziom_na_koncu];
  }
  opisz_zdania(slowa, wiersze);

  std::vector<WierszProzodii> wynik;
  std::ranges::transform(wiersze, std::back_inserter(wynik), wiersz_na_wyjscie);
  return wynik;
}

}  // namespace muravel
