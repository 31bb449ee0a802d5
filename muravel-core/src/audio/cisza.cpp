/*
 * Finds the silences of a recording from the levels of short frames. Samples arrive block by
 * block; frames are measured in parallel batches, and samples that no later frame needs are
 * dropped. At the end each frame is compared with a threshold below the loud parts of the
 * recording or, where steady noise would hide the pauses, with the noise floor in the speech band.
 * Long enough runs of quiet frames become silences. For sound that is in memory as a whole, the
 * levels alone can be had as well.
 */
#include "audio/cisza.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <optional>
#include <utility>

#include "support/liczenie.h"
#include "support/rownolegle.h"
#include "wspolne/liczby.h"

namespace muravel {
namespace {

constexpr double najcichszy = -100;  // dB: whatever lies below is no sound at all
constexpr double nad_szumem = 4;     // dB above steady noise where sound begins

// Where the frames lie whose levels are measured.
struct Siatka {
  // A frame is okno samples long, and the next one begins krok samples later.
  std::size_t okno, krok;  // samples

  Siatka(const MiaraCiszy& miara, double czestotliwosc)
      : okno(probek(miara.okno_ms, czestotliwosc)), krok(probek(miara.krok_ms, czestotliwosc)) {}

  // Counts only frames that lie wholly inside the sound, except that sound no longer than one
  // window still gives one frame. With okno 400, krok 160 and 1000 samples this is (600 + 159) /
  // 160 = 4 frames, the last of them over samples 480 to 879.
  std::size_t ile(std::size_t probek) const {
    return probek <= okno ? 1 : (probek - okno + krok - 1) / krok;
  }

 private:
  static std::size_t probek(double ms, double czestotliwosc) {
    // At least one sample, because both lengths are used as divisors.
    return std::max<std::size_t>(1, nasycona<std::size_t>(ms * czestotliwosc / 1000));
  }
};

// A second-order section, transposed direct form II.
struct Sekcja {
  // The coefficients are already divided by a0. s1 and s2 carry the past from one sample to the
  // next, so samples must come in order, and each stretch of sound needs its own copy.
  double b0, b1, b2, a1, a2, s1 = 0, s2 = 0;

  double operator()(double x) {
    const double y = b0 * x + s1;
    s1 = b1 * x - a1 * y + s2;
    s2 = b2 * x - a2 * y;
    return y;
  }
};

enum class Strona { dolnoprzepustowa, gornoprzepustowa };

// One half of a fourth-order Butterworth filter, by the angle of its poles.
Sekcja butterworth(Strona strona, double granica, double czestotliwosc, double kat) {
  const double w = 2 * std::numbers::pi * granica / czestotliwosc;
  // The angle sets the damping: Q is 1 / (2 cos(kat)), so pi/8 and 3 pi/8 give about 0.54 and
  // 1.31, the two sections of a fourth-order Butterworth filter.
  const double c = std::cos(w), alfa = std::sin(w) * std::cos(kat), a0 = 1 + alfa;
  // For both kinds the outer coefficients are half the size of the middle one and positive, so one
  // formula below serves both.
  const double b1 = strona == Strona::dolnoprzepustowa ? 1 - c : -1 - c;
  return {std::abs(b1) / 2 / a0, b1 / a0, std::abs(b1) / 2 / a0, -2 * c / a0, (1 - alfa) / a0};
}

// What speech is made of: 300 to 3400 Hz.
class PasmoMowy {
 public:
  // Only for the usual rates.
  static std::optional<PasmoMowy> dla(std::uint32_t czestotliwosc) {
    constexpr std::array<std::uint32_t, 8> znane = {16000, 22050, 24000, 32000,
                                                    44100, 48000, 88200, 96000};
    // For other rates there is no speech band: mowy stays empty, and ciche_ramki falls back to the
    // levels of the whole sound.
    if (std::ranges::find(znane, czestotliwosc) == znane.end()) return std::nullopt;
    return PasmoMowy(czestotliwosc);
  }

  // The samples before a span that decide how it sounds. A tenth of a second before, the past has
  // faded below rounding.
  std::size_t rozbieg() const { return rozbieg_; }

  // Samples od … do_ - 1 of the filtered sound.
  std::vector<float> operator()(std::span<const float> probki, std::size_t od,
                                std::size_t do_) const {
    // A fresh copy with empty memory for every call, so several threads can filter different spans
    // at once.
    auto sekcje = sekcje_;
    const auto przefiltruj = [&](float x) {
      double y = std::isfinite(x) ? x : 0;  // a damaged sample would stay in the filter
      for (Sekcja& sekcja : sekcje) y = sekcja(y);
      return static_cast<float>(y);
    };
    // These results are thrown away; the run only brings the filter's memory to where it would be
    // had it heard the sound before. At 48000 Hz it takes 4800 samples, or fewer near the
    // beginning.
    for (std::size_t i = od - std::min(od, rozbieg_); i < od; ++i) przefiltruj(probki[i]);
    std::vector<float> wynik(do_ - od);
    std::ranges::transform(probki.subspan(od, do_ - od), wynik.begin(), przefiltruj);
    return wynik;
  }

 private:
  explicit PasmoMowy(double czestotliwosc)
      : sekcje_{butterworth(Strona::gornoprzepustowa, 300, czestotliwosc, std::numbers::pi / 8),
                butterworth(Strona::gornoprzepustowa, 300, czestotliwosc, 3 * std::numbers::pi / 8),
                butterworth(Strona::dolnoprzepustowa, 3400, czestotliwosc, std::numbers::pi / 8),
                butterworth(Strona::dolnoprzepustowa, 3400, czestotliwosc,
                            3 * std::numbers::pi / 8)},
        rozbieg_(nasycona<std::size_t>(czestotliwosc / 10)) {}

  std::array<Sekcja, 4> sekcje_;
  std::size_t rozbieg_;
};

// The level of every frame in dB.
void zmierz(std::span<const float> dzwiek, const Siatka& siatka, std::span<double> poziomy) {
  for (std::size_t i = 0; i < poziomy.size(); ++i) {
    const auto ramka = dzwiek.subspan(i * siatka.krok);
    // The sum is divided by the full window even when the frame is shorter, as if silence filled
    // the rest. The tiny constant below keeps the logarithm away from 0: a frame of zeros gets
    // -240 dB.
    const double energia = suma_kwadratow(ramka.first(std::min(siatka.okno, ramka.size())));
    // A damaged sample (no number) makes its frames silent.
    poziomy[i] = 20 * std::log10(std::sqrt(std::max(0.0, energia) / siatka.okno) + 1e-12);
  }
}

// The levels of a recording that comes block by block.
class Poziomy {
 public:
  Poziomy(const Siatka& siatka, std::optional<PasmoMowy> pasmo) : siatka_(siatka), pasmo_(pasmo) {}

  void dodaj(std::span<const float> nowe) {
    // Measuring waits until 16 pieces of 1024 frames are ready, so that there is enough work to
    // share out.
    constexpr std::size_t naraz = 16 * kawalek;
    probki_.insert(probki_.end(), nowe.begin(), nowe.end());
    while (siatka_.ile(probek()) >= wszystkiego.size() + naraz) zmierz_nastepne(naraz);
  }
  void zakoncz() { zmierz_nastepne(siatka_.ile(probek()) - wszystkiego.size()); }

  // Includes the samples already dropped, so it is the length of the recording so far.
  std::size_t probek() const { return pierwsza_ + probki_.size(); }

  std::vector<double> wszystkiego, mowy;  // the latter in the speech band, when that is known

 private:
  static constexpr std::size_t kawalek = 1024;  // frames that one processor measures

  void zmierz_nastepne(std::size_t ramek) {
    // Both lists grow before the parallel part; after that each piece writes only to its own
    // range, and nothing moves in memory.
    const std::size_t gotowych = wszystkiego.size();
    wszystkiego.resize(gotowych + ramek);
    if (pasmo_) mowy.resize(gotowych + ramek);
    kawalkami(ramek, kawalek, [&](std::size_t nr, std::size_t ile) {
      // Frames are numbered from the start of the recording, but probki_ begins at sample
      // pierwsza_, which must be subtracted.
      const std::size_t ramka = gotowych + nr, od = ramka * siatka_.krok - pierwsza_;
      // From the start of the first frame to the end of the last: 1024 frames with krok 160 and
      // okno 400 need 1023 * 160 + 400 = 164080 samples.
      const std::size_t do_ =
          std::min(probki_.size(), od + (ile - 1) * siatka_.krok + siatka_.okno);
      zmierz(std::span(probki_).subspan(od, do_ - od), siatka_,
             std::span(wszystkiego).subspan(ramka, ile));
      if (pasmo_) zmierz((*pasmo_)(probki_, od, do_), siatka_, std::span(mowy).subspan(ramka, ile));
    });
    zapomnij_przed((gotowych + ramek) * siatka_.krok);
  }

  void zapomnij_przed(std::size_t probka) {
    const std::size_t rozbieg = pasmo_ ? pasmo_->rozbieg() : 0;
    // Keeps the run-in that the speech filter needs before the next frame. The limits matter at
    // the beginning, where less has come than the run-in, and when the next frame starts beyond
    // the samples received so far.
    const std::size_t od = std::clamp(probka - std::min(probka, rozbieg), pierwsza_, probek());
    probki_.erase(probki_.begin(), probki_.begin() + (od - pierwsza_));
    pierwsza_ = od;
  }

  Siatka siatka_;
  std::optional<PasmoMowy> pasmo_;
  std::vector<float> probki_;  // that are still needed
  std::size_t pierwsza_ = 0;   // the first of them
};

double poziom_odniesienia(std::vector<double> poziomy) {
  // Written as a negation so that a level that is no number is removed too. Without absolute
  // silence in the list, long empty stretches don't pull the reference down.
  std::erase_if(poziomy, [](double poziom) { return !(poziom > najcichszy); });
  return kwantyl(poziomy, 0.9);
}

// The level of steady noise under every frame: the quietest tenth of each five seconds, the lowest
// of those within a minute to either side, and a straight line in between.
std::vector<double> dno_szumu(std::span<const double> poziomy, double krok_ms) {
  constexpr double sekund = 5, zasieg = 120;
  // 24 blocks of five seconds, half of them to each side.
  constexpr auto naraz = static_cast<std::size_t>(zasieg / sekund);
  const std::size_t blok = std::max<std::size_t>(1, nasycona<std::size_t>(1000 * sekund / krok_ms));
  // A rest shorter than a block gets none of its own, unless it is all there is. With krok_ms 10 a
  // block has 500 frames, so 1200 frames make two blocks.
  std::vector<double> bloki(std::max<std::size_t>(1, poziomy.size() / blok));
  for (std::size_t i = 0; i < bloki.size(); ++i)
    bloki[i] =
        kwantyl(poziomy.subspan(i * blok).first(std::min(blok, poziomy.size() - i * blok)), 0.1);

  // Unbroken speech lifts even the quietest tenth of its block; a quieter block nearby then shows
  // the real noise.
  std::vector<double> najnizsze(bloki.size());
  for (std::size_t i = 0; i < bloki.size(); ++i)
    najnizsze[i] = *std::min_element(bloki.begin() + (i - std::min(i, naraz / 2)),
                                     bloki.begin() + std::min(bloki.size(), i + naraz / 2));

  std::vector<double> dno(poziomy.size());
  for (std::size_t j = 0; j < dno.size(); ++j) {
    // A block's value belongs to its middle. With 500 frames in a block, frame 250 gives 0, frame
    // 750 gives 1, and frame 500 lies halfway between the two. Before the first middle and after
    // the last the line stays level.
    const double miejsce = std::clamp(double(j) / blok - 0.5, 0.0, bloki.size() - 1.0);
    const auto i = static_cast<std::size_t>(miejsce);
    const double nastepne = najnizsze[std::min(i + 1, najnizsze.size() - 1)];
    dno[j] = najnizsze[i] + (nastepne - najnizsze[i]) * (miejsce - i);
  }
  return dno;
}

std::vector<bool> ciche_ramki(const Poziomy& zmierzone, const MiaraCiszy& miara) {
  const std::vector<double>& poziomy = zmierzone.wszystkiego;
  // With a reference of -20 dB and a margin of 30, frames up to -50 dB are quiet.
  const double prog = poziom_odniesienia(poziomy) - miara.margines;
  std::vector<bool> ciche(poziomy.size());
  for (std::size_t i = 0; i < ciche.size(); ++i) ciche[i] = poziomy[i] <= prog;
  if (!miara.mimo_szumu) return ciche;

  const std::vector<double> szum = dno_szumu(poziomy, miara.krok_ms);
  // Here the threshold lies too close to the noise, and pauses filled with it could count as
  // sound. With a threshold of -50 dB, a floor of -52 is too noisy, because -50 is below -48.
  const auto zaszumiona = [&](double dno) { return prog < dno + nad_szumem; };
  if (std::ranges::none_of(szum, zaszumiona)) return ciche;

  const auto& poziomy_mowy = zmierzone.mowy.empty() ? poziomy : zmierzone.mowy;
  const auto szum_mowy = dno_szumu(poziomy_mowy, miara.krok_ms);
  // Only frames over strong noise are judged anew; the others keep the result of the common
  // threshold.
  for (std::size_t i = 0; i < ciche.size(); ++i)
    if (zaszumiona(szum[i])) ciche[i] = poziomy_mowy[i] <= szum_mowy[i] + nad_szumem;
  return ciche;
}

}  // namespace

// The order of the members matters: siatka is built from miara and czestotliwosc, and poziomy from
// siatka.
struct PomiarCiszy::Stan {
  std::uint32_t czestotliwosc;
  MiaraCiszy miara;
  Siatka siatka{miara, double(czestotliwosc)};
  Poziomy poziomy{siatka, miara.mimo_szumu ? PasmoMowy::dla(czestotliwosc) : std::nullopt};
};

PomiarCiszy::PomiarCiszy(std::uint32_t czestotliwosc, const MiaraCiszy& miara)
    : stan_(new Stan{czestotliwosc, miara}) {}
PomiarCiszy::~PomiarCiszy() = default;

void PomiarCiszy::dodaj(std::span<const float> probki) { stan_->poziomy.dodaj(probki); }

std::vector<Silence> PomiarCiszy::cisze() {
  auto& [czestotliwosc, miara, siatka, poziomy] = *stan_;
  const std::size_t probek = poziomy.probek();
  // Without this an empty recording would count as one frame, since Siatka::ile never gives less.
  if (probek == 0) return {};
  poziomy.zakoncz();
  const std::vector<bool> ciche = ciche_ramki(poziomy, miara);
  // The shortest silence as a number of frames, possibly with a fraction: 0.5 s at 16000 Hz with
  // krok 160 is 50 frames.
  const double najkrotsza = miara.najkrotsza * czestotliwosc / siatka.krok;

  std::vector<Silence> cisze;
  // Each round takes one run of equal frames, quiet or not, and goes on where it ends.
  for (auto od = ciche.begin(); od != ciche.end();) {
    const auto do_ = std::find(od, ciche.end(), !*od);
    if (*od && najkrotsza <= do_ - od) {
      const std::size_t poczatek = siatka.krok * (od - ciche.begin());
      // The window added to the last run can reach beyond the recording, so the end is limited to
      // its length.
      const std::size_t koniec =
          std::min(siatka.krok * (do_ - ciche.begin()) + siatka.okno, probek);
      cisze.push_back({double(poczatek) / czestotliwosc, double(koniec) / czestotliwosc});
    }
    od = do_;
  }
  return cisze;
}

PoziomyRamek poziomy_ramek(std::span<const float> probki, std::uint32_t czestotliwosc,
                           const MiaraCiszy& miara) {
  const Siatka siatka(miara, czestotliwosc);
  PoziomyRamek wynik{std::vector<double>(siatka.ile(probki.size())), 0, siatka.krok};
  // Measures the whole sound in one go on the calling thread, without the speech band.
  zmierz(probki, siatka, wynik.poziomy);
  wynik.odniesienie = poziom_odniesienia(wynik.poziomy);
  return wynik;
}

}  // namespace muravel
