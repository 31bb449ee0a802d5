/*
 * Estimates the whole length of a run from the time passed and the share of it that this progress
 * usually stands for, mixed with the length of earlier runs. `zacznij` opens a run, `aktualizuj`
 * adds samples and renews the estimate, and `stan` takes the time passed off it. `zakoncz` closes
 * the run and, when it went well, stores its length and its curve for the next ones.
 */
#include "interface/stan/eta.h"

#include <fmt/format.h>

#include "interface/stan/ustawienia.h"
#include "wspolne/liczby.h"

namespace muravel::interfejs {
namespace {

struct Punkt {
  double ulamek, udzial;  // at this fraction of the progress this share of the time has passed
};
constexpr Punkt krzywaAnalizy[] = {{0.05, 0.03}, {0.1, 0.08},  {0.15, 0.1}, {0.55, 0.45},
                                   {0.75, 0.7},  {0.92, 0.96}, {1.0, 1.0}};
constexpr Punkt krzywaKorunda[] = {{0.05, 0.005}, {0.1, 0.008},  {0.15, 0.01}, {0.55, 0.98},
                                   {0.75, 0.99},  {0.92, 0.998}, {1.0, 1.0}};

constexpr double prawieKoniec = 0.9;

// Fractions equal to three decimals share one entry: 0.12345 becomes "0.123". Storing and looking
// up must both go through here.
std::string klucz(double ulamek) { return fmt::format("{:.3f}", ulamek); }

// What the old value becomes once another run has taken this long.
double nauczone(std::optional<double> stare, double nowe) {
  // Each new run counts for half: 100 s learned and 60 s now give 80 s. The first is taken as it
  // is.
  return stare ? *stare * 0.5 + nowe * 0.5 : nowe;
}

// Goes in a straight line between neighbours: in `krzywaAnalizy` 0.35 lies halfway from 0.15 to
// 0.55, which gives 0.275. Outside the points there is no answer.
std::optional<double> interpoluj(std::span<const Punkt> punkty, double x) {
  for (std::size_t i = 1; i < punkty.size(); ++i) {
    const Punkt &p0 = punkty[i - 1], &p1 = punkty[i];
    if (!(p0.ulamek <= x && x <= p1.ulamek)) continue;
    const double szerokosc = p1.ulamek - p0.ulamek;
    if (szerokosc < 1e-9) return p1.udzial;
    return p0.udzial + (p1.udzial - p0.udzial) * (x - p0.ulamek) / szerokosc;
  }
  return std::nullopt;
}

std::vector<Punkt> punkty(const Json& krzywa) {
  std::vector<Punkt> wynik;
  for (const auto& [ulamek, udzial] : krzywa.items())
    if (const auto x = liczba_z_tekstu<double>(ulamek); x && udzial.is_number())
      wynik.push_back({*x, udzial.get<double>()});
  // `interpoluj` compares neighbours, so the fractions have to rise.
  std::ranges::sort(wynik, {}, &Punkt::ulamek);
  return wynik;
}

}  // namespace

void Eta::zacznij(std::string profil, std::optional<double> minutAudio) {
  start_ = zegar_();
  profil_ = std::move(profil);
  // Zero minutes count as unknown, since `zakoncz` divides by them.
  minutAudio_ = minutAudio && *minutAudio > 0 ? minutAudio : std::nullopt;
  probki_.clear();
  szacunek_.reset();
}

void Eta::aktualizuj(double ulamek) {
  // Progress that stands still or goes back is ignored, which keeps the samples in rising order.
  if (!start_ || (!probki_.empty() && !(ulamek > probki_.back().ulamek))) return;
  ulamek = std::min(ulamek, 1.0);
  const double minelo = this->minelo();
  probki_.push_back({ulamek, minelo});
  if (minelo < 0.5) return;
  if (const auto nowy = przelicz(ulamek, minelo)) szacunek_ = nowy;
}

void Eta::zakoncz(Zakonczenie jak) {
  // Read before the start is cleared, because `minelo` needs it.
  const double calosc = start_ ? minelo() : 0;
  start_.reset();
  szacunek_.reset();
  const auto probki = std::exchange(probki_, {});
  // The limit of one second also keeps the division by `calosc` below away from zero.
  if (jak == Zakonczenie::nieudane || profil_.empty() || !(calosc > 1)) return;

  // With known audio the seconds per minute are learned: 120 s for 60 minutes give 2.
  ustawienia_.ustaw(kluczCalosci(), nauczone(ustawienia_.ulamek(kluczCalosci()),
                                             minutAudio_ ? calosc / *minutAudio_ : calosc));

  Json krzywa = ustawienia_.mapa(kluczProfilu());
  double ostatni = -1;
  for (const Probka& probka : probki) {
    // Keeps samples at least 0.03 apart: of 0.10, 0.11 and 0.14 the second is left out. The end
    // itself teaches nothing.
    if (probka.ulamek >= 1 || probka.ulamek < ostatni + 0.03) continue;
    const std::string gdzie = klucz(probka.ulamek);
    krzywa[gdzie] = nauczone(liczbaPola(krzywa, gdzie), std::min(probka.minelo / calosc, 1.0));
    ostatni = probka.ulamek;
  }
  ustawienia_.ustaw(kluczProfilu(), std::move(krzywa));
}

std::pair<StanEty, double> Eta::stan() const {
  if (!start_ || !szacunek_ || minelo() < 2) return {StanEty::brak, 0};
  const double zostalo = *szacunek_ - minelo();
  if (zostalo > 0.5) return {StanEty::zostalo, zostalo};
  // Far from its end a run that outlasts its estimate has none.
  return {probki_.back().ulamek < prawieKoniec ? StanEty::brak : StanEty::koncze, 0};
}

QString Eta::tekst(double sekundy) {
  const auto s = najblizsza_calkowita(sekundy);
  return QString::fromStdString(fmt::format("{:02}:{:02}", s / 60, std::abs(s % 60)));
}

double Eta::minelo() const { return zegar_() - *start_; }

// Gives the whole length, not what is left: 30 s at a share of 0.25 make 120 s. The learned length
// weighs less as the run goes on, 0.4 at a fraction of 0.2 and nothing at the end.
std::optional<double> Eta::przelicz(double ulamek, double minelo) const {
  const auto udzial = udzialCzasu(ulamek);
  if (!udzial) return std::nullopt;
  const double z_krzywej = minelo / *udzial;
  const auto nauczona = ustawienia_.ulamek(kluczCalosci());
  if (!nauczona) return z_krzywej;
  const double waga = (1 - ulamek) * 0.5;
  return waga * *nauczona * minutAudio_.value_or(1) + (1 - waga) * z_krzywej;
}

// Tries the learned share for this very fraction, then a line between learned ones, then the
// built-in curve. Profiles that don't begin with "analysis" have only the first. The lower limits
// keep a tiny share from blowing up the estimate.
std::optional<double> Eta::udzialCzasu(double ulamek) const {
  const Json nauczona = ustawienia_.mapa(kluczProfilu());
  if (const auto udzial = liczbaPola(nauczona, klucz(ulamek))) return std::max(*udzial, 0.01);
  if (!profil_.starts_with("analysis")) return std::nullopt;
  const bool korund = profil_ == "analysis.korund";
  auto udzial = interpoluj(punkty(nauczona), ulamek);
  if (!udzial)
    udzial = interpoluj(korund ? std::span(krzywaKorunda) : std::span(krzywaAnalizy), ulamek);
  if (udzial) return std::max(*udzial, 0.005);
  return std::nullopt;
}

std::string Eta::kluczCalosci() const {
  // Seconds per minute and plain seconds are different units, so they are never averaged under one
  // key.
  return std::string(zapamietane::eta) + profil_ + (minutAudio_ ? ".sPerMin" : ".s");
}

std::string Eta::kluczProfilu() const {
  return std::string(zapamietane::eta) + profil_ + ".profil";
}

}  // namespace muravel::interfejs
