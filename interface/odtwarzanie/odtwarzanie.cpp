/*
 * Decides who makes the sound of the edit and moves the playhead after it. podlacz() tries to open
 * the core's engine; if that fails, an OdsluchMpv takes its place, and later attempts can give the
 * work back to the engine. Edits, jumps and volumes are passed to whichever of the two is there.
 * gra_ tells what the user wants, even before anything can sound, while klatka() reads once a
 * frame what is really heard and keeps it in bieg_.
 */
#include "interface/odtwarzanie/odtwarzanie.h"

#include <cmath>

#include "interface/bridge/wywolania.h"
#include "interface/stan/l10n.h"

namespace muravel::interfejs {
namespace {

// Joined recordings play only together.
bool jestCoGrac(const ModelEdytora& model) {
  const ProjektOtwarty& projekt = model.nagranie.projekt();
  return projekt.zrodlo && (projekt.info.klipy.size() < 2 || projekt.info.zrodloDostepne);
}

}  // namespace

QCoro::Task<> Odtwarzanie::podlacz(ModelEdytora& model) {
  model_ = &model;
  zycie_.emplace();
  mpv_.reset();  // of recordings that have been away since
  // The task runs at once up to its first wait, and the wish to play is carried out before the
  // result is awaited. If the engine isn't open yet, graj() sets gra_, and otworzSilnik() starts
  // the sound when it is done.
  const QCoro::Task<> otwieranie = otworzSilnik();
  if (std::exchange(zechce_, false)) graj();
  try {
    co_await otwieranie;
  } catch (const std::exception&) {
    zglosWyjatek();
  }
}

void Odtwarzanie::odlacz() {
  zechce_ = false;
  zycie_.reset();
  mpv_.reset();
  if (std::exchange(silnik_, Silnik::nieotwarty) != Silnik::nieotwarty)
    std::ignore = rdzen::silnikZamknij(Zycie::procesu());
  model_ = nullptr;
  gra_ = false;
}

QCoro::Task<> Odtwarzanie::otworzSilnik() {
  const std::vector<ZrodloMiksu> sciezki =
      model_->sciezki.maSynchro() ? model_->sciezki.miks() : std::vector<ZrodloMiksu>{};
  try {
    // Takes the same way as an engine that can't be opened, so libmpv steps in below.
    if (srodowisko::staryOdsluch.wlaczona()) throw std::runtime_error("engine switched off");
    co_await rdzen::silnikOtworz(*zycie_, model_->nagranie.id(), model_->segments().lista(),
                                 sciezki);
  } catch (const std::exception&) {
    silnik_ = Silnik::nieudany;
    // libmpv already plays and goes on undisturbed; only the state of the engine is noted.
    if (mpv_) co_return;
    if (!jestCoGrac(*model_) ||
        (model_->sciezki.maSynchro() && model_->sciezki.wszystkie().empty()))
      co_return stop();                            // the window says what is away
    // While libmpv is set up nothing counts as playing. If its constructor throws, gra_ stays
    // false and the interface doesn't show a playback that nobody makes.
    const bool gral = std::exchange(gra_, false);  // it may be missing too
    mpv_.emplace(*model_);
    mpv_->zmienFastCut(fastCut_);
    gra_ = gral;
    if (gra_) mpv_->graj(model_->glowica.playhead());
    co_return;
  }
  // Comes before the calls below: przeplanuj() and zmienMiks() address the engine only in this
  // state. They bring it what has changed since the pieces and tracks were handed over.
  silnik_ = Silnik::otwarty;
  mpv_.reset();
  if (srodowisko::cicho.wlaczona()) rdzen::silnikGlosnosc(0);
  if (fastCut_) rdzen::silnikFastcut(true);
  przeplanuj();  // what was edited meanwhile
  zmienMiks();
  if (gra_) rdzen::silnikGraj(model_->glowica.playhead());
}

void Odtwarzanie::otworzPonownie() {
  if (mpv_) return mpv_->przeplanuj();
  // gra_ is left alone, so a playback that was running starts again at the playhead once the
  // engine is open.
  silnik_ = Silnik::nieotwarty;
  uruchom(otworzSilnik());
}

void Odtwarzanie::graj() {
  zechce_ = !model_;
  if (!model_ || gra_ || model_->segments().empty() || !jestCoGrac(*model_)) return;
  // Each start tries a failed engine again. If libmpv is there it plays meanwhile, until the
  // engine takes over at the playhead.
  if (silnik_ == Silnik::nieudany) {  // what was missing may be back
    silnik_ = Silnik::nieotwarty;
    uruchom(otworzSilnik());
  }
  const double teraz = model_->glowica.playhead();
  // At the end of the edit playing starts over: of 10 s, 9.99 leads to 0, but 9.9 stays 9.9.
  const double od = teraz >= model_->segments().editedDuration() - 0.02 ? 0 : teraz;
  model_->glowica.ustaw(od);
  gra_ = true;
  bieg_ = {};
  grajOd(od);
  model_->dziennik.otworz(od);
  model_->zmiany().powiadom();
}

void Odtwarzanie::grajOd(double czas) {
  if (silnik())
    rdzen::silnikGraj(czas);
  else if (mpv_)
    mpv_->graj(czas);
}

void Odtwarzanie::stop() {
  zechce_ = false;
  // Cleared first, so a second call does nothing and the entry in dziennik is closed once.
  if (!std::exchange(gra_, false)) return;
  bieg_ = {};
  model_->dziennik.zamknij();
  rdzen::silnikStop();
  if (mpv_) mpv_->stop();
  model_->zmiany().powiadom();
}

void Odtwarzanie::skok(double skad, double dokad) {
  if (!gra_) return;
  przesunieto(skad, dokad);
  bieg_ = {};
  grajOd(dokad);
}

void Odtwarzanie::przesunieto(double skad, double dokad) {
  if (!gra_) return;
  // Ends one stretch where the playhead left and begins the next where it landed, so what was
  // skipped isn't counted as played. The sound isn't touched here; skok() moves it as well.
  model_->dziennik.zamknij(skad);
  model_->dziennik.otworz(dokad);
}

void Odtwarzanie::przeplanuj() {
  if (silnik())
    rdzen::silnikMontaz(model_->segments().lista(), model_->glowica.playhead());
  else if (mpv_)
    mpv_->przeplanuj();
}

void Odtwarzanie::zmienMiks() {
  if (mpv_) mpv_->zmienMiks();
  if (!silnik()) return;
  std::vector<float> glosnosci;
  for (const ZrodloMiksu& zrodlo : model_->sciezki.miks()) glosnosci.push_back(zrodlo.gain);
  if (!glosnosci.empty()) rdzen::silnikGlosnosci(glosnosci);
}

void Odtwarzanie::ustawFastCut(bool wlaczony) {
  if (std::exchange(fastCut_, wlaczony) == wlaczony) return;
  if (silnik()) rdzen::silnikFastcut(wlaczony);
  if (mpv_) mpv_->zmienFastCut(wlaczony);
  if (model_) model_->zmiany().powiadom();
}

bool Odtwarzanie::klatka() {
  if (!gra_ || (!silnik() && !mpv_)) return false;
  if (mpv_ && mpv_->nieudany()) return stop(), true;
  if (mpv_) mpv_->dobierzTempo();
  const PozycjaSilnika p = mpv_ ? mpv_->pozycja() : rdzen::silnikPozycja();
  if (p.zakonczone) {
    model_->glowica.ustaw(model_->segments().editedDuration());
    stop();
    return true;
  }
  // The exchange gives back the tempo of the frame before, which the last line compares with the
  // new one: with FastCut a change of tempo counts even if the playhead stands.
  const double tempo = std::exchange(bieg_, {p.gra, p.tempo}).tempo;
  const bool ruszyla = std::abs(p.pozycja - model_->glowica.playhead()) > 1e-5;
  if (ruszyla) {
    model_->glowica.ustaw(p.pozycja);
    model_->wybor.wybierz({});
  }
  model_->wybor.pusciZaGlowica();
  return ruszyla || (fastCut_ && std::abs(tempo - p.tempo) >= 0.005);
}

}  // namespace muravel::interfejs
