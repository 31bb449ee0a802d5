/*
 * Turns the edit into blocks of samples for the output. Sound is pulled through a chain: Sklejka
 * joins the pieces, PoKolei keeps what was just read, NaOsi converts to the output's rate and,
 * when a tempo is set, ZmianaTempa changes the speed. Positions given from outside are in frames
 * of the edit, while ramka_ counts frames of the output; krok_ converts between them. nowe_wyjscie
 * has to come first, then zacznij or przejdz, and then dalej for block after block.
 */
#include "odsluch/odtwarzacz.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "synchro/przelicznik_osi.h"
#include "wspolne/fastcut.h"
#include "wspolne/liczby.h"

namespace muravel {
namespace {

constexpr std::int64_t ramek_bloku = 1024;

}  // namespace

// The current edit, read mostly forward. It keeps what it read last: stretches overlap, and behind
// a cut a film would have to be searched again for what lies before it.
class Odtwarzacz::PoKolei : public ZrodloDzwieku {
 public:
  // Refers to the owner's pointer, not to the Sklejka, so that it reads the new edit once
  // zmien_montaz has replaced the old one.
  explicit PoKolei(const std::unique_ptr<Sklejka>& montaz) : montaz_(montaz) {}

  std::size_t kanalow() const override { return montaz_->kanalow(); }
  std::uint32_t czestotliwosc() const override { return montaz_->czestotliwosc(); }
  std::int64_t ramek() const override { return montaz_->ramek(); }

  Kanaly czytaj(std::int64_t od_ramki, std::int64_t ramek) override {
    const auto [od, ile] = istniejacy(od_ramki, ramek);
    // Reading may go on from anywhere in the kept stretch or right at its end. With frames 1000 to
    // 3000 kept, a request for 1000 frames from 2500 drops 1500, keeps 500 and reads only 500
    // more, from 3000.
    const bool dalej = !ostatnie_.empty() && od >= od_ &&
                       od <= od_ + static_cast<std::int64_t>(ostatnie_[0].size());
    if (!dalej) ostatnie_.assign(kanalow(), {});
    for (auto& kanal : ostatnie_)
      kanal.erase(kanal.begin(), kanal.begin() + (dalej ? od - od_ : 0));
    // Only now, as the erasing above counts from the old start.
    od_ = od;
    const auto znane = static_cast<std::int64_t>(ostatnie_[0].size());
    if (znane < ile) {
      const Kanaly nowe = montaz_->czytaj(od + znane, ile - znane);
      for (std::size_t k = 0; k < nowe.size(); ++k)
        ostatnie_[k].insert(ostatnie_[k].end(), nowe[k].begin(), nowe[k].end());
    }
    Kanaly wynik;
    for (const auto& kanal : ostatnie_) wynik.emplace_back(kanal.begin(), kanal.begin() + ile);
    return wynik;
  }
  void zapomnij() { ostatnie_.clear(); }

 private:
  const std::unique_ptr<Sklejka>& montaz_;
  std::int64_t od_ = 0;
  Kanaly ostatnie_;
};

// The Sklejka is built from dzwiek_, since the parameter has been moved from by then.
Odtwarzacz::Odtwarzacz(SluchanyDzwiek dzwiek, const std::vector<Seg>& segmenty)
    : dzwiek_(std::move(dzwiek)), montaz_(std::make_unique<Sklejka>(*dzwiek_.zrodlo, segmenty)) {}

Odtwarzacz::~Odtwarzacz() = default;

void Odtwarzacz::nowe_wyjscie(const FormatWyjscia& format) {
  wyjscie_ = format;
  // Frames of the edit for each frame of the output: 0.91875 for 44100 Hz played at 48000 Hz.
  krok_ = static_cast<double>(montaz_->czestotliwosc()) / format.czestotliwosc;
  auto po_kolei = std::make_unique<PoKolei>(montaz_);
  po_kolei_ = po_kolei.get();
  // The length lies far beyond any edit, so zmien_montaz needn't build this anew; dlugosc() sets
  // the real end.
  na_wyjscie_ = std::make_unique<NaOsi>(std::move(po_kolei), MapaCzasu{}, format.czestotliwosc,
                                        std::numeric_limits<std::int64_t>::max() / 2);
}

void Odtwarzacz::zmien_montaz(const std::vector<Seg>& segmenty) {
  montaz_ = std::make_unique<Sklejka>(*dzwiek_.zrodlo, segmenty);
  // What is kept still comes from the old edit.
  po_kolei_->zapomnij();
}

void Odtwarzacz::zmien_glosnosci(std::span<const float> glosnosci) {
  dzwiek_.ustaw_glosnosci(glosnosci);
  zmien_montaz(std::vector(montaz_->kawalki()));  // its joints were measured at the old levels
}

// Switching between a tempo and none needs przejdz before the next block, because that makes or
// removes zmiana_tempa_. A new value alone is heard from the next block on.
void Odtwarzacz::zmien_tempo(std::optional<double> tempo) {
  tempo_ = tempo;
  // In this order of arguments a NaN becomes 0.5, too.
  if (tempo) tempo_ = std::min(std::max(0.5, *tempo), 4.0);
}

void Odtwarzacz::zmien_fastcut(bool wlaczony) {
  fastcut_ = wlaczony;
  tempo_ = wlaczony ? std::optional(1.0) : std::nullopt;
  spokojnie_do_.reset();
}

void Odtwarzacz::zacznij(double pozycja) {
  if (fastcut_ && tempo_) tempo_ = 1;
  // Makes przejdz decide afresh; a bare przejdz keeps the earlier decision.
  spokojnie_do_.reset();
  przejdz(pozycja);
}

void Odtwarzacz::przejdz(double pozycja) {
  ramka_ = std::clamp<std::int64_t>(najblizsza_calkowita(pozycja / krok_), 0, dlugosc());
  // Started too near the end of a piece, the rest of it is played at tempo 1. Otherwise the limit
  // is 0, which no position lies below.
  if (!spokojnie_do_) {
    const auto koniec = static_cast<double>(koniec_kawalka(this->pozycja()));
    const bool krotko = koniec - this->pozycja() < fastcut_za_pozno * montaz_->czestotliwosc();
    spokojnie_do_ = krotko ? koniec : 0;
  }
  zmiana_tempa_.reset();
  if (tempo_) zmiana_tempa_.emplace(*na_wyjscie_, ramka_, *tempo_);
}

std::int64_t Odtwarzacz::dlugosc() const {
  // Rounded up so that the end isn't cut off: 1000 frames at a step of 0.91875 give 1089.
  return static_cast<std::int64_t>(std::ceil(static_cast<double>(montaz_->ramek()) / krok_));
}

std::int64_t Odtwarzacz::koniec_kawalka(double pozycja) const {
  const auto nr = montaz_->ktory_kawalek(static_cast<std::int64_t>(pozycja));
  return nr ? montaz_->poczatki()[*nr + 1] : 0;
}

double Odtwarzacz::cel_fastcut() const {
  const auto nr = montaz_->ktory_kawalek(static_cast<std::int64_t>(pozycja()));
  // The limit is set by przejdz, which must have run since zmien_fastcut cleared it.
  if (!nr || montaz_->kawalki()[*nr].cisza || pozycja() < *spokojnie_do_) return 1;
  const double sekunda = montaz_->czestotliwosc();
  const auto poczatek = static_cast<double>(montaz_->poczatki()[*nr]);
  const auto koniec = static_cast<double>(montaz_->poczatki()[*nr + 1]);
  return tempo_fastcut((pozycja() - poczatek) / sekunda, (koniec - poczatek) / sekunda);
}

Blok Odtwarzacz::dalej() {
  if (koniec()) return {.poczatek = static_cast<double>(montaz_->ramek()), .koniec = true};
  Blok blok{.poczatek = pozycja(), .krok = krok_};
  Kanaly dzwiek;
  if (zmiana_tempa_) {
    // A reference, so that the next block goes on from the tempo reached here.
    double& tempo = *tempo_;
    if (fastcut_) {
      const double cel = cel_fastcut();
      // The distance to the target shrinks to about 37% in 0.1 s: from 1 towards 2, the tempo is
      // then near 1.63. It would never quite arrive, hence the jump below.
      const double zostaje =
          std::exp(-double(ZmianaTempa::krok_ramek) / wyjscie_.czestotliwosc / 0.1);
      tempo = cel + (tempo - cel) * zostaje;
      if (std::abs(tempo - cel) < 0.002) tempo = cel;
    }
    dzwiek = zmiana_tempa_->dalej(*na_wyjscie_, tempo);
    ramka_ = std::min(dlugosc(), zmiana_tempa_->pozycja());
    blok.tempo = tempo;
    blok.krok *= tempo;
  } else {
    dzwiek = na_wyjscie_->czytaj(ramka_, std::min(ramek_bloku, dlugosc() - ramka_));
    ramka_ += static_cast<std::int64_t>(dzwiek.front().size());
  }
  blok.ramek = dzwiek.front().size();
  blok.probki = na_kanaly(dzwiek);
  return blok;
}

std::vector<Blok> Odtwarzacz::dalej(const std::function<std::uint64_t()>& ramek) {
  std::vector<Blok> bloki;
  // The demand is asked for again before each block and met in whole blocks: 1500 frames at no set
  // tempo take two of 1024. The block that marks the end is handed on and stops the loop.
  for (std::uint64_t jest = 0; jest < ramek() && (bloki.empty() || !bloki.back().koniec);) {
    bloki.push_back(dalej());
    jest += bloki.back().ramek;
  }
  return bloki;
}

// One channel is heard from everywhere; of several, the first two from the first two loudspeakers,
// and the middle from both.
std::vector<float> Odtwarzacz::na_kanaly(const Kanaly& dzwiek) const {
  const std::size_t kanalow = wyjscie_.kanalow, ramek = dzwiek.front().size();
  // Starts as silence, which is what loudspeakers from the third on keep when the sound has
  // several channels.
  std::vector<float> probki(ramek * kanalow);
  for (std::size_t k = 0; k < kanalow; ++k) {
    if (dzwiek.size() > 1 && k >= 2) break;
    const std::vector<float>& kanal = dzwiek[dzwiek.size() == 1 ? 0 : k];
    for (std::size_t i = 0; i < ramek; ++i) probki[i * kanalow + k] = kanal[i];
    if (dzwiek.size() <= kanal_srodka) continue;
    for (std::size_t i = 0; i < ramek; ++i)
      probki[i * kanalow + k] += srodek_w_stereo * dzwiek[kanal_srodka][i];
  }
  return probki;
}

std::size_t Odtwarzacz::zapas() const {
  // In frames of the output: at 48000 Hz, 57600 with a changed tempo and 96000 without.
  return static_cast<std::size_t>(wyjscie_.czestotliwosc * (zmiana_tempa_ ? 1.2 : 2.0));
}

}  // namespace muravel
