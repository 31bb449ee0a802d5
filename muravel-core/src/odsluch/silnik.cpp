/*
 * Runs playback on one thread, which renders blocks ahead into the tape and carries out commands
 * that callers leave in a queue as closures. Playing, and an edit that names a place, first take a
 * number from the tape on the caller's thread, so outdated work is recognised when its turn comes.
 * Changes of edit, tempo or track volumes share one routine, which renders anew from what is heard
 * and swaps the sound. The same thread rests the device, replaces a lost one and looks for
 * another.
 */
#include "odsluch/silnik.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <utility>

#include "odsluch/slad.h"
#include "platforma/watki.h"
#include "wspolne/blad.h"
#include "wspolne/liczby.h"

namespace muravel {
namespace {

using namespace std::chrono_literals;

// The first 3 ms grow out of silence.
void narastaj(std::vector<Blok>& bloki, const FormatWyjscia& format) {
  // 144 frames at 48000 Hz: frame 0 is multiplied by 0, frame 72 by 0.5. The count runs on across
  // blocks, so a short first block doesn't cut the ramp off.
  const std::size_t dlugosc = std::max<std::size_t>(1, format.czestotliwosc * 3 / 1000);
  std::size_t ramka = 0;
  for (Blok& blok : bloki)
    for (std::size_t i = 0; i < blok.probki.size() && ramka < dlugosc; ++ramka)
      for (std::size_t k = 0; k < format.kanalow; ++k)
        blok.probki[i++] *= static_cast<float>(ramka) / static_cast<float>(dlugosc);
}

// Keeps the time for as long as there is no device.
std::unique_ptr<WyjscieDzwieku> zastepcze_wyjscie(Grajacy& grajacy) {
  return wyjscie_bez_karty(grajacy, {48000, 2}, [](std::span<const float>) {});
}

}  // namespace

// A device that was found while another one plays: silent until its turn has come.
class Silnik::Znalezione : public WyjscieDzwieku, private Grajacy {
 public:
  explicit Znalezione(const OtworzWyjscie& otworz) : wyjscie_(otworz(*this)) {}

  FormatWyjscia format() const override { return wyjscie_->format(); }
  void odpocznij(bool tak) override { wyjscie_->odpocznij(tak); }
  void podlacz(Grajacy& grajacy) { grajacy_ = &grajacy; }

 private:
  void podaj(std::span<float> probki, std::uint16_t kanalow,
             std::chrono::nanoseconds opoznienie) noexcept override {
    if (Grajacy* const grajacy = grajacy_)
      grajacy->podaj(probki, kanalow, opoznienie);
    else
      std::ranges::fill(probki, 0.0F);
  }
  void utracone(const std::string& powod) noexcept override {
    if (Grajacy* const grajacy = grajacy_) grajacy->utracone(powod);
  }

  // Declared before the device, so it is null before `otworz` can start asking for sound, and
  // outlives the device that uses it. Atomic because the device may ask while `podlacz` runs on
  // the engine's thread.
  std::atomic<Grajacy*> grajacy_ = nullptr;
  std::unique_ptr<WyjscieDzwieku> wyjscie_;
};

// Members are initialised in the order of their declaration: the rate is read before `dzwiek` is
// moved away, and opening the device needs `tasma_` and `otworz_`. `bez_urzadzenia_` stands before
// `wyjscie_`, or its default would wipe out what `otworz_pierwsze` sets.
Silnik::Silnik(SluchanyDzwiek dzwiek, const std::vector<Seg>& segmenty, ObrazGotowy obraz_gotowy,
               OtworzWyjscie otworz, std::chrono::milliseconds cisza)
    : czestotliwosc_(dzwiek.zrodlo->czestotliwosc()),
      tasma_(dzwiek.zrodlo->czestotliwosc()),
      odtwarzacz_(std::move(dzwiek), segmenty),
      obraz_gotowy_(std::move(obraz_gotowy)),
      otworz_(std::move(otworz)),
      wyjscie_(otworz_pierwsze()),
      pierwsze_wyjscie_(wyjscie_->format()),
      cisza_(cisza) {
  odtwarzacz_.nowe_wyjscie(pierwsze_wyjscie_);
  tasma_.nowe_urzadzenie(pierwsze_wyjscie_);
  watek_ = std::thread([this] { pracuj(); });
}

std::unique_ptr<WyjscieDzwieku> Silnik::otworz_pierwsze() {
  try {
    return otworz_(tasma_);
  } catch (const WyjscieMilczy&) {
    bez_urzadzenia_ = true;
    return zastepcze_wyjscie(tasma_);
  }
}

Silnik::~Silnik() {
  {
    const std::lock_guard straz(blokada_);
    zamkniety_ = true;
  }
  stop();  // also ends waiting for a picture
  sa_polecenia_.notify_one();
  watek_.join();
}

// --- Commands

// Samples, rounded: what isn't a number is the beginning.
double Silnik::na_probki(double sekunda) const {
  return static_cast<double>(najblizsza_calkowita(sekunda * czestotliwosc_));
}

void Silnik::graj(double sekunda) {
  const double pozycja = na_probki(sekunda);
  // The number is taken while the closure is made, on the caller's thread: the old sound stops at
  // once, and an earlier play still in the queue becomes outdated.
  zlec([this, pozycja, granie = tasma_.zadaj_granie(pozycja)] { zagraj(pozycja, granie); });
}

void Silnik::montaz(std::vector<Seg> segmenty, std::optional<double> sekunda) {
  std::optional<double> pozycja;
  std::optional<std::uint64_t> zadanie;
  if (sekunda) zadanie = tasma_.zadaj_montaz(*(pozycja = na_probki(*sekunda)));
  zlec([this, segmenty = std::move(segmenty), pozycja, zadanie] {
    zmien([&] { odtwarzacz_.zmien_montaz(segmenty); }, pozycja, zadanie);
  });
}

void Silnik::tempo(std::optional<double> tempo) {
  zlec([this, tempo] { zmien([&] { odtwarzacz_.zmien_tempo(tempo); }); });
}

void Silnik::fastcut(bool wlaczony) {
  zlec([this, wlaczony] { zmien([&] { odtwarzacz_.zmien_fastcut(wlaczony); }); });
}

void Silnik::glosnosci(std::vector<float> glosnosci) {
  zlec([this, glosnosci = std::move(glosnosci)] {
    if (odtwarzacz_.ma_sciezki()) zmien([&] { odtwarzacz_.zmien_glosnosci(glosnosci); });
  });
}

void Silnik::zlec(Polecenie polecenie) {
  {
    const std::lock_guard straz(blokada_);
    polecenia_.push_back(std::move(polecenie));
  }
  sa_polecenia_.notify_one();
}

// --- The engine's thread

void Silnik::pracuj() {
  nazwij_watek("muravel-odsluch");
  przyspiesz_watek();
  for (auto uzywane = Zegar::now();;) {
    const bool brakuje = tasma_.potrzebuje(odtwarzacz_.zapas());
    // While sound is missing, the queue is only looked at; otherwise the thread sleeps until a
    // command comes or the tape is due for another check. A command goes before a block.
    const Polecenie polecenie = nastepne(brakuje ? 0ms : odpoczywa_ ? 1000ms : 20ms);
    try {
      if (polecenie || tasma_.miejsce().gra) uzywane = Zegar::now();
      odpocznij(Zegar::now() - uzywane > cisza_);
      auto znalezione = bez_urzadzenia_ ? poszukaj_urzadzenia() : nullptr;
      if (znalezione || tasma_.urzadzenie_padlo()) zmien_wyjscie(std::move(znalezione));
      if (polecenie)
        polecenie();
      else if (brakuje)
        dorzuc_blok();
    } catch (const std::exception& blad) {  // no memory, say: the next command may do better
      zapisz_slad_silnika(fmt::format("silnik: {}", blad.what()));
    }
    const std::lock_guard straz(blokada_);
    if (zamkniety_) return;
  }
}

Silnik::Polecenie Silnik::nastepne(std::chrono::milliseconds najdluzej) {
  std::unique_lock straz(blokada_);
  sa_polecenia_.wait_for(straz, najdluzej, [&] { return zamkniety_ || !polecenia_.empty(); });
  if (polecenia_.empty()) return {};
  Polecenie polecenie = std::move(polecenia_.front());
  polecenia_.pop_front();
  return polecenie;
}

void Silnik::odpocznij(bool tak) {
  if (tak == odpoczywa_) return;
  odpoczywa_ = tak;
  // The tape hears of it first: at rest it mustn't take missing calls for a lost device, and on
  // waking the device gets its full time to answer.
  tasma_.urzadzenie_odpoczywa(tak);
  wyjscie_->odpocznij(tak);
}

void Silnik::dorzuc_blok() {
  const auto poczatek = Zegar::now();
  Blok blok = odtwarzacz_.dalej();
  const auto trwalo = std::chrono::floor<std::chrono::milliseconds>(Zegar::now() - poczatek);
  if (trwalo > 30ms)
    zapisz_slad_silnika(fmt::format("silnik: blok {} ms (pozycja {:.2f} s, w kolejce {:.0f} ms)",
                                    trwalo.count(), odtwarzacz_.pozycja() / czestotliwosc_,
                                    tasma_.zapas_ms()));
  tasma_.dodaj(std::move(blok));
}

void Silnik::zagraj(double pozycja, std::uint64_t granie) {
  const auto nadal = [&] { return tasma_.aktualne(granie); };
  if (!nadal()) return;
  odtwarzacz_.zacznij(pozycja);
  const double sekunda = odtwarzacz_.pozycja() / czestotliwosc_;
  const FormatWyjscia& format = odtwarzacz_.wyjscie();
  // Up to 300 ms ahead, 14400 frames at 48000 Hz. A stop or a newer play makes the wanted count 0,
  // which ends rendering early.
  std::vector<Blok> bloki =
      odtwarzacz_.dalej([&] { return nadal() ? format.czestotliwosc * 3 / 10 : 0; });
  narastaj(bloki, format);
  czekaj_na_obraz(sekunda, nadal);
  // Checks the number once more under the tape's lock, so a stop that came just now still holds.
  tasma_.zacznij(granie, std::move(bloki));
}

void Silnik::czekaj_na_obraz(double sekunda, const std::function<bool()>& nadal) {
  if (!obraz_gotowy_) return;
  const auto najdalej = Zegar::now() + 800ms;
  while (nadal() && !obraz_gotowy_(sekunda) && Zegar::now() < najdalej)
    std::this_thread::sleep_for(4ms);
}

// Makes a change heard at once. What is heard goes on wherever the edit still has it.
void Silnik::zmien(const std::function<void()>& zmiana, std::optional<double> pozycja,
                   std::optional<std::uint64_t> zadanie) {
  const Tasma::Miejsce teraz = tasma_.miejsce();
  const double nastepna = teraz.nastepna.value_or(odtwarzacz_.pozycja());
  const auto w_zrodle = [&](double ramka) {
    return odtwarzacz_.montaz().w_zrodle(nasycona<std::int64_t>(std::floor(ramka)));
  };
  // Looked up before the change, since `zmiana` may replace the edit that these places are read
  // from.
  const auto zrodlo_nastepnej = w_zrodle(nastepna), zrodlo_slyszanej = w_zrodle(teraz.slyszana);

  zmiana();
  const double cel = pozycja.value_or(nastepna);
  // Finds the same source sample in the new edit and keeps the fraction: if frame 1000.25 lies at
  // source sample 5000, and that is now at 800, the result is 800.25. None when the new edit has
  // cut it out.
  const auto nowe_miejsce = [&](std::optional<std::int64_t> zrodlo,
                                double ramka) -> std::optional<double> {
    if (!zrodlo) return std::nullopt;
    const auto nowa =
        odtwarzacz_.montaz().ze_zrodla(*zrodlo, nasycona<std::int64_t>(std::floor(cel)));
    if (!nowa) return std::nullopt;
    return static_cast<double>(*nowa) + ramka - std::floor(ramka);
  };
  const auto ciag_dalszy = nowe_miejsce(zrodlo_nastepnej, nastepna);
  odtwarzacz_.przejdz(ciag_dalszy.value_or(cel));
  if (!teraz.gra) return;

  Tasma::Zmiana nowa{.zadanie = zadanie};
  const bool plynnie = ciag_dalszy || !pozycja;  // silences lie nowhere in the source
  // The new reel counts from what was handed out in the snapshot, and the device skips what it
  // took from the old one meanwhile. A jump to another place plays from its first frame instead.
  if (plynnie) nowa.od_wydanych = teraz.wydane;
  if (ciag_dalszy) {
    if (const auto slyszana = nowe_miejsce(zrodlo_slyszanej, teraz.slyszana))
      nowa.przesuniecie = *slyszana - teraz.slyszana;
  }
  // The old sound plays on meanwhile: the new one has to reach beyond it.
  nowa.bloki = odtwarzacz_.dalej([&] {
    // Asked again as rendering goes on, because the skipped part grows with what the old sound
    // hands out. Another 40 ms, 1920 frames at 48000 Hz, are left to play.
    const std::uint64_t pominie = plynnie ? tasma_.miejsce().wydane - teraz.wydane : 0;
    return pominie + odtwarzacz_.wyjscie().czestotliwosc / 25;
  });
  tasma_.podmien(std::move(nowa));
}

// Goes on with the device that was found, or is the default one now; without any by the clock.
void Silnik::zmien_wyjscie(std::unique_ptr<Znalezione> znalezione) {
  // Closed first: `przerwij` does the work of the device's thread, which mustn't run at the same
  // time.
  wyjscie_.reset();
  const auto przerwane = tasma_.przerwij();
  odpoczywa_ = false;
  bez_urzadzenia_ = false;
  try {
    if (znalezione) znalezione->podlacz(tasma_);
    wyjscie_ = znalezione ? std::move(znalezione) : otworz_(tasma_);
  } catch (const Blad& blad) {
    zapisz_slad_silnika("odsłuch: wyjście nie wróciło: " + blad.tekst());
    wyjscie_ = zastepcze_wyjscie(tasma_);
    bez_urzadzenia_ = true;
    nastepna_proba_ = Zegar::now() + 1s;
  }
  const FormatWyjscia format = wyjscie_->format();
  if (!bez_urzadzenia_)
    zapisz_slad_silnika(fmt::format("odsłuch: wyjście otwarte od nowa ({} Hz, {} kan.)",
                                    format.czestotliwosc, format.kanalow));
  // Read before the format changes: the player counts in the device's frames, and the same count
  // at another rate is another place.
  const double pozycja = odtwarzacz_.pozycja();
  odtwarzacz_.nowe_wyjscie(format);
  odtwarzacz_.przejdz(pozycja);
  tasma_.nowe_urzadzenie(format);
  // Resumes under the old number, so a stop or a newer play that came meanwhile wins.
  if (przerwane) zagraj(przerwane->pozycja, przerwane->granie);
}

// Once a second, on a thread of its own: an answer may take long.
std::unique_ptr<Silnik::Znalezione> Silnik::poszukaj_urzadzenia() {
  if (szukane_.valid())
    return szukane_.wait_for(0s) == std::future_status::ready ? szukane_.get() : nullptr;
  if (Zegar::now() < nastepna_proba_) return nullptr;
  nastepna_proba_ = Zegar::now() + 1s;
  // The future of `std::async` waits for its thread when destroyed, and `szukane_` is destroyed
  // before `otworz_`, so the search can't outlive what it uses.
  szukane_ = std::async(std::launch::async, [this]() -> std::unique_ptr<Znalezione> {
    try {
      return std::make_unique<Znalezione>(otworz_);
    } catch (const std::exception&) {  // still none
      return nullptr;
    }
  });
  return nullptr;
}

}  // namespace muravel
