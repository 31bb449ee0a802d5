#include "odsluch/tasma.h"

#include <algorithm>
#include <utility>

#include "odsluch/slad.h"
#include "wspolne/liczby.h"

namespace muravel {

std::uint64_t Tasma::zadaj_granie(double pozycja) {
  const std::lock_guard straz(blokada_);
  gra_ = koniec_ = false;
  zadana_ = ostatnia_ = pozycja;
  return granie_ = ++zadanie_;
}

std::uint64_t Tasma::zadaj_montaz(double pozycja) {
  const std::lock_guard straz(blokada_);
  zadana_ = ostatnia_ = pozycja;
  return ++zadanie_;
}

void Tasma::zatrzymaj() {
  std::vector<Blok> stare;
  const std::lock_guard straz(blokada_);
  slyszane_.pozycja = przewidywana();
  gra_ = false;
  granie_ = 0;
  ustaw_bloki(stare, {});
}

void Tasma::ustaw_glosnosc(float glosnosc) {
  const std::lock_guard straz(blokada_);
  glosnosc_ = glosnosc;
}

// What was heard last, moved on by the clock. A device that asks for nothing more stops it.
double Tasma::przewidywana() const {
  const bool slychac = slyszane_.zadanie == zadanie_blokow_;
  if (!gra_ || !slychac) return slyszane_.pozycja;
  const std::chrono::duration<double> minelo = Zegar::now() - slyszane_.chwila;
  const double teraz =
      slyszane_.pozycja + std::min(minelo.count(), 0.1) * slyszane_.tempo * czestotliwosc_;
  return aktualna() ? std::max(teraz, ostatnia_) : teraz;
}

Tasma::Pozycja Tasma::pozycja() {
  const std::lock_guard straz(blokada_);
  ostatnia_ = aktualna() ? przewidywana() : zadana_;
  return {ostatnia_, gra_ && aktualna(), koniec_, slyszane_.tempo};
}

bool Tasma::aktualne(std::uint64_t granie) const {
  const std::lock_guard straz(blokada_);
  return granie_ == granie;
}

bool Tasma::potrzebuje(std::size_t ramek) {
  const std::lock_guard straz(blokada_);
  cel_ = ramek;
  return gra_ && !koniec_montazu_ && zapas_ < ramek;
}

double Tasma::zapas_ms() const {
  const std::lock_guard straz(blokada_);
  return static_cast<double>(zapas_) * 1000 / czestotliwosc_urzadzenia_;
}

void Tasma::dodaj(Blok blok, std::optional<double> koniec) {
  std::vector<Blok> zuzyte;
  const std::lock_guard straz(blokada_);
  if (!gra_) return;
  zuzyte.assign(std::move_iterator(bloki_.begin()), std::move_iterator(bloki_.begin() + pierwszy_));
  bloki_.erase(bloki_.begin(), bloki_.begin() + std::exchange(pierwszy_, 0));
  zapas_ += blok.ramek;
  if (blok.ramek > 0) bloki_.push_back(std::move(blok));
  koniec_montazu_ = koniec;
}

// Gives the old ones back, to be freed once the lock is.
void Tasma::ustaw_bloki(std::vector<Blok>& bloki, std::optional<double> koniec) {
  bloki_.swap(bloki);
  pierwszy_ = zuzyte_ = zapas_ = 0;
  for (const Blok& blok : bloki_) zapas_ += blok.ramek;
  koniec_montazu_ = koniec;
}

void Tasma::zacznij(std::uint64_t granie, std::vector<Blok> bloki, std::optional<double> koniec) {
  const std::lock_guard straz(blokada_);
  if (granie_ != granie) return;
  ustaw_bloki(bloki, koniec);
  zadanie_blokow_ = std::max(zadanie_blokow_, granie);  // the edit may have changed since
  gra_ = true;
  if (!bloki_.empty()) slyszane_.pozycja = bloki_.front().poczatek;
  slyszane_.chwila = Zegar::now() + opoznienie_;
}

Tasma::Miejsce Tasma::miejsce() const {
  const std::lock_guard straz(blokada_);
  Miejsce miejsce{.gra = gra_, .slyszana = przewidywana(), .wydane = wydane_};
  if (pierwszy_ < bloki_.size()) miejsce.nastepna = bloki_[pierwszy_].pozycja(zuzyte_);
  return miejsce;
}

void Tasma::podmien(Zmiana zmiana) {
  const std::lock_guard straz(blokada_);
  if (!gra_) return;
  const double slyszana = przewidywana();
  std::uint64_t pominiete = zmiana.od_wydanych ? wydane_ - *zmiana.od_wydanych : 0;
  const auto nastepny = std::ranges::find_if(zmiana.bloki, [&](const Blok& blok) {
    if (pominiete < blok.ramek) return true;
    pominiete -= blok.ramek;
    return false;
  });
  const std::size_t pierwszy = nastepny - zmiana.bloki.begin();
  if (nastepny != zmiana.bloki.end()) {
    przenikaj({nastepny, zmiana.bloki.end()}, pominiete);
    slyszane_.pozycja = nastepny->pozycja(pominiete);
    slyszane_.chwila = Zegar::now() + opoznienie_;
  }
  if (zmiana.przesuniecie) {
    slyszane_.pozycja = slyszana + *zmiana.przesuniecie;
    slyszane_.chwila = Zegar::now();
  }
  ustaw_bloki(zmiana.bloki, zmiana.koniec);
  for (; pierwszy_ < pierwszy; ++pierwszy_) zapas_ -= bloki_[pierwszy_].ramek;
  if (pierwszy < bloki_.size()) zapas_ -= zuzyte_ = pominiete;

  if (zmiana.zadanie) zadanie_blokow_ = *zmiana.zadanie;
  slyszane_.zadanie = zadanie_blokow_;
  if (aktualna()) ostatnia_ = slyszane_.pozycja;
}

// The old sound fades out under the new one, for 6 ms.
void Tasma::przenikaj(std::span<Blok> nowe, std::size_t od) const {
  const std::size_t kanalow = nowe[0].probki.size() / nowe[0].ramek;
  const auto najwyzej = static_cast<std::size_t>(czestotliwosc_urzadzenia_ * 6 / 1000);
  std::size_t nowych = 0;
  for (const Blok& blok : nowe) nowych += blok.ramek;
  const std::size_t ramek = std::min({nowych - od, najwyzej, zapas_});

  const auto nastepna = [&](auto& bloki, std::size_t& blok, std::size_t& ramka) {
    auto* const probki = &bloki[blok].probki[ramka * kanalow];
    if (++ramka == bloki[blok].ramek) ++blok, ramka = 0;
    return probki;
  };
  std::size_t stary_blok = pierwszy_, stara_ramka = zuzyte_, nowy_blok = 0;
  for (std::size_t i = 0; i < ramek; ++i) {
    const float udzial = (static_cast<float>(i) + 0.5F) / static_cast<float>(ramek);
    const float* const stara = nastepna(bloki_, stary_blok, stara_ramka);
    float* const nowa = nastepna(nowe, nowy_blok, od);
    for (std::size_t k = 0; k < kanalow; ++k) nowa[k] = stara[k] + udzial * (nowa[k] - stara[k]);
  }
}

bool Tasma::urzadzenie_padlo() const {
  const std::lock_guard straz(blokada_);
  return utracone_ || Zegar::now() - ostatnie_wywolanie_ > std::chrono::milliseconds(1500);
}

std::optional<Tasma::Przerwane> Tasma::przerwij() {
  std::vector<Blok> stare;
  const std::lock_guard straz(blokada_);
  utracone_ = false;
  ostatnie_wywolanie_ = Zegar::now();
  if (!gra_) return std::nullopt;
  slyszane_.pozycja = przewidywana();
  gra_ = false;
  ustaw_bloki(stare, {});
  return Przerwane{slyszane_.pozycja, granie_};
}

void Tasma::nowe_urzadzenie(const FormatWyjscia& format) {
  const std::lock_guard straz(blokada_);
  czestotliwosc_urzadzenia_ = format.czestotliwosc;
}

void Tasma::utracone(const std::string& powod) noexcept {
  zapisz_slad_silnika("odsłuch: błąd wyjścia: " + powod);
  const std::lock_guard straz(blokada_);
  utracone_ = true;
}

void Tasma::podaj(std::span<float> probki, std::uint16_t kanalow,
                  std::chrono::nanoseconds opoznienie) noexcept {
  const std::lock_guard straz(blokada_);
  ostatnie_wywolanie_ = Zegar::now();
  opoznienie_ = std::max(opoznienie, std::chrono::nanoseconds(0));
  const auto chwila = ostatnie_wywolanie_ + opoznienie_;
  if (gra_ && zapas_ == 0 && koniec_montazu_) {
    slyszane_ = {*koniec_montazu_, chwila, slyszane_.tempo, zadanie_blokow_};
    gra_ = false;
    koniec_ = true;
  }
  if (gra_ && zapas_ > 0) {
    const Blok& blok = bloki_[pierwszy_];
    slyszane_ = {blok.pozycja(zuzyte_), chwila, blok.tempo, zadanie_blokow_};
  }
  std::span<float> miejsce = probki;
  while (gra_ && !miejsce.empty() && zapas_ > 0) {
    const Blok& blok = bloki_[pierwszy_];
    const std::size_t ramek = std::min(miejsce.size() / kanalow, blok.ramek - zuzyte_);
    const float* const skad = &blok.probki[zuzyte_ * kanalow];
    std::transform(skad, skad + ramek * kanalow, miejsce.begin(),
                   [&](float x) { return x * glosnosc_; });
    miejsce = miejsce.subspan(ramek * kanalow);
    wydane_ += ramek;
    zapas_ -= ramek;
    zuzyte_ += ramek;
    if (zuzyte_ == blok.ramek) ++pierwszy_, zuzyte_ = 0;
  }
  std::ranges::fill(miejsce, 0.0F);
  if (gra_ && !koniec_montazu_) niedobor_ += miejsce.size() / kanalow;
}

std::uint32_t Tasma::brak_ms() const {
  const std::lock_guard straz(blokada_);
  if (!gra_ || koniec_montazu_) return 0;
  const double ramek = static_cast<double>(cel_) - static_cast<double>(zapas_);
  return nasycona<std::uint32_t>(ramek * 1000 / czestotliwosc_urzadzenia_);
}

std::uint64_t Tasma::niedobor() const {
  const std::lock_guard straz(blokada_);
  return niedobor_;
}

}  // namespace muravel
