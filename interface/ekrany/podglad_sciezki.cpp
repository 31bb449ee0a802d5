/*
 * Fetches a sample of one audio track from the core and plays it, telling listeners what is being
 * prepared or played. prosby_ tells requests apart: stop raises it, and graj and its player's
 * callback give up once their copy no longer matches.
 */
#include "interface/ekrany/podglad_sciezki.h"

#include "interface/bridge/wywolania.h"
#include "interface/odtwarzanie/dzwiek.h"
#include "interface/podstawy/bledy.h"
#include "interface/stan/l10n.h"

namespace muravel::interfejs {

// Defined here, where OdtwarzaczDzwieku is complete: the unique_ptr must be able to destroy it.
PodgladSciezki::PodgladSciezki() = default;
PodgladSciezki::~PodgladSciezki() = default;

void PodgladSciezki::przelacz(std::uint32_t numer, std::string plik, std::int32_t sciezka) {
  // Read before stop(), which clears gra_.
  const bool grala = gra_ == sciezka;
  stop();
  if (!grala) uruchom(graj(numer, std::move(plik), sciezka));
}

void PodgladSciezki::stop() {
  // Raised even when nothing plays, so that a graj still waiting drops its sample.
  ++prosby_;
  if (gra_) odtwarzacz_->stop();
  const bool cosTrwalo = gra_ || przygotowywana_;
  gra_.reset();
  przygotowywana_.reset();
  if (cosTrwalo) zmiany.powiadom();
}

QCoro::Task<> PodgladSciezki::graj(std::uint32_t numer, std::string plik, std::int32_t sciezka) {
  // If this holds 1 and another request raises prosby_ to 2 during the wait, this one leaves
  // without touching fields that now belong to the other.
  const unsigned prosba = prosby_;
  const auto nieudany = [this, numer] {
    gra_.reset();
    blad_ = T("could not preview audio track {0}", {QString::number(numer)});
  };
  przygotowywana_ = sciezka;
  blad_.clear();
  zmiany.powiadom();
  try {
    const std::string probka =
        co_await rdzen::podgladSciezki(zycie_, plik, static_cast<std::uint32_t>(sciezka));
    if (prosba != prosby_) co_return;  // another track was asked for meanwhile
    // A player for each: its end can't be taken for another's.
    odtwarzacz_ = std::make_unique<OdtwarzaczDzwieku>([this, nieudany, prosba](auto koniec) {
      if (prosba != prosby_) return;  // it had ended before it was stopped
      if (koniec == OdtwarzaczDzwieku::Koniec::odtworzony) return stop();
      nieudany();
      zmiany.powiadom();
    });
    odtwarzacz_->graj(probka);
    gra_ = sciezka;
  } catch (const std::exception&) {
    if (prosba != prosby_) co_return;
    nieudany();
  }
  przygotowywana_.reset();
  zmiany.powiadom();
}

}  // namespace muravel::interfejs
