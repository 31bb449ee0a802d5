/*
 * Hands rendered sound to the device's thread as numbered reels of linked blocks. The device's
 * side doesn't take `blokada_`: new reels and blocks reach it through atomics, and each call ends
 * with a report of what it has played. Other threads estimate what is heard now from the last
 * report and the clock, with the reels guarded by `blokada_`. A jump, stop or change is a new
 * reel, and an old one is freed once the device has left it. Request numbers tell sound for the
 * newest wish from sound for earlier ones.
 */
#include "odsluch/tasma.h"

#include <algorithm>
#include <utility>

#include "odsluch/slad.h"
#include "wspolne/liczby.h"

namespace muravel {

// --- Reels

void Tasma::Szpula::dodaj(Blok blok) {
  Ogniwo& ostatnie = ogniwa.back();
  if (ostatnie.blok.koniec) return;
  Ogniwo& nowe = ogniwa.emplace_back();
  nowe.za = ostatnie.za + blok.ramek;
  nowe.blok = std::move(blok);
  // Last, and with release: whoever reads the link with acquire also sees the finished block.
  ostatnie.nastepne.store(&nowe, std::memory_order_release);
}

// The device may stand at the end of a block that it has used up.
void Tasma::Szpula::zapomnij_przed(std::uint64_t ramka) {
  while (ogniwa.front().za < ramka) ogniwa.pop_front();
}

// Moves on over used-up and empty blocks. When there is no next one, the head stays at the end of
// the last, and so finds a block that is added later.
bool Tasma::Glowica::jest_ramka() {
  while (ramka == ogniwo->blok.ramek) {
    const Ogniwo* const nastepne = ogniwo->nastepne.load(std::memory_order_acquire);
    if (!nastepne) return false;
    *this = {nastepne};
  }
  return true;
}

std::size_t Tasma::Glowica::pomin(std::size_t ramek) {
  std::size_t pominiete = 0;
  while (pominiete < ramek && jest_ramka()) {
    const std::size_t ile = std::min(ramek - pominiete, ogniwo->blok.ramek - ramka);
    ramka += ile;
    pominiete += ile;
  }
  return pominiete;
}

// --- The device's thread

void Tasma::wez_szpule() {
  auto& u = urzadzenie_;
  if (const Szpula* const nowa = nowa_.exchange(nullptr, std::memory_order_acquire))
    u.czekajaca = nowa;
  // A reel that wants a fade waits until the running one is over; one without cuts in at once. A
  // newer reel takes the place of one that waits.
  if (!u.czekajaca || (u.czekajaca->przenikanie > 0 && u.przeniknelo < u.przenikanie)) return;
  const Szpula& nowa = *(u.szpula = std::exchange(u.czekajaca, nullptr));
  Slyszane& s = u.slyszane;
  u.poprzednia = std::exchange(u.glowica, {nowa.poczatek});
  // Skips what the old sound handed out while the new one was rendered: made for 10000 and picked
  // up at 10480, it starts 480 frames in, or at its end if it is shorter.
  s.ze_szpuli = nowa.od_wydanych ? u.glowica.pomin(s.wydane - *nowa.od_wydanych) : 0;
  const auto przed_nami = [&](Glowica glowica) { return glowica.pomin(nowa.przenikanie); };
  u.przenikanie =
      nowa.przenikanie > 0 ? std::min(przed_nami(u.poprzednia), przed_nami(u.glowica)) : 0;
  u.przeniknelo = 0;
  // Set before `s.szpula` changes: while the fade lasts, the previous reel is still read and
  // mustn't be freed.
  s.najstarsza = u.przenikanie > 0 ? s.szpula : nowa.nr;
  s.szpula = nowa.nr;
  s.slychac = s.koniec = false;
}

// The sound before fades out under the new one.
void Tasma::przenikaj(std::span<float> nowe, std::size_t kanalow) {
  auto& u = urzadzenie_;
  for (; u.przeniknelo < u.przenikanie && !nowe.empty(); nowe = nowe.subspan(kanalow)) {
    u.poprzednia.jest_ramka();
    const float* const stara = &u.poprzednia.ogniwo->blok.probki[u.poprzednia.ramka++ * kanalow];
    // The middle of each step: a fade of 4 frames gives 0.125, 0.375, 0.625 and 0.875 of the new
    // sound.
    const float udzial =
        (static_cast<float>(u.przeniknelo++) + 0.5F) / static_cast<float>(u.przenikanie);
    for (std::size_t k = 0; k < kanalow; ++k) nowe[k] = stara[k] + udzial * (nowe[k] - stara[k]);
    if (u.przeniknelo == u.przenikanie) u.slyszane.najstarsza = u.slyszane.szpula;
  }
}

void Tasma::podaj(std::span<float> probki, std::uint16_t kanalow,
                  std::chrono::nanoseconds opoznienie) noexcept {
  wez_szpule();
  Glowica& glowica = urzadzenie_.glowica;
  Slyszane& s = urzadzenie_.slyszane;
  s.wywolanie = Zegar::now();
  s.opoznienie = std::max(opoznienie, std::chrono::nanoseconds(0));
  const bool gra = urzadzenie_.szpula->gra && !s.koniec;
  // Reports the place of the first frame of this call and when it will be heard, after the
  // device's delay. Reaching the end block counts as well, even with no frame left to play.
  if (gra && (glowica.jest_ramka() || glowica.ogniwo->blok.koniec)) {
    s.slychac = true;
    s.koniec = glowica.ogniwo->blok.koniec;
    s.pozycja = glowica.pozycja();
    s.chwila = s.wywolanie + s.opoznienie;
    if (!s.koniec) s.tempo = glowica.ogniwo->blok.tempo;
  }
  const float glosnosc = glosnosc_.load(std::memory_order_relaxed);
  std::span<float> miejsce = probki;
  while (gra && !miejsce.empty() && glowica.jest_ramka()) {
    const Blok& blok = glowica.ogniwo->blok;
    const std::size_t ramek = std::min(miejsce.size() / kanalow, blok.ramek - glowica.ramka);
    const std::span<float> nowe = miejsce.first(ramek * kanalow);
    std::copy_n(&blok.probki[glowica.ramka * kanalow], nowe.size(), nowe.begin());
    przenikaj(nowe, kanalow);
    // Applied to what goes out, so a new volume is heard without rendering again.
    for (float& probka : nowe) probka *= glosnosc;
    miejsce = miejsce.subspan(nowe.size());
    glowica.ramka += ramek;
    s.ze_szpuli += ramek;
    s.wydane += ramek;
  }
  std::ranges::fill(miejsce, 0.0F);
  // With 480 frames asked for and 300 ready, 180 count as missing, but none once the end block is
  // reached.
  if (gra && !glowica.ogniwo->blok.koniec) s.niedobor += miejsce.size() / kanalow;
  slyszane_.zapisz(s);
}

void Tasma::utracone(const std::string& powod) noexcept {
  zapisz_slad_silnika("odsłuch: błąd wyjścia: " + powod);
  utracone_ = true;
}

// --- The others

Tasma::Tasma(std::uint32_t czestotliwosc) : czestotliwosc_(czestotliwosc) {
  szpule_.push_back(std::make_unique<Szpula>());
  urzadzenie_.szpula = szpule_.back().get();
  urzadzenie_.glowica = {szpula().poczatek};
}

void Tasma::zmien_szpule(std::unique_ptr<Szpula> nowa, const Slychac& slychac) {
  nowa->nr = szpula().nr + 1;
  zapowiedziane_ = slychac;
  szpule_.push_back(std::move(nowa));
  // What comes back was never picked up by the device, so it can go at once; others go when the
  // last report is past them. A report that lags only keeps them longer.
  const Szpula* const niewidziana = nowa_.exchange(&szpula(), std::memory_order_acq_rel);
  const std::uint64_t najstarsza = slyszane_.wczytaj().najstarsza;
  std::erase_if(szpule_, [&](const auto& szpula) {
    return szpula.get() == niewidziana || szpula->nr < najstarsza;
  });
}

void Tasma::ucisz(const Slychac& slychac) {
  auto cisza = std::make_unique<Szpula>();
  cisza->zadanie = szpula().zadanie;
  zmien_szpule(std::move(cisza), slychac);
}

Tasma::Slychac Tasma::slychac(const Slyszane& s) const {
  // Until the device reports sound from the newest reel, what was announced for it holds.
  if (s.szpula != szpula().nr || !s.slychac) return zapowiedziane_;
  return {s.pozycja, s.chwila, szpula().zadanie};
}

bool Tasma::gra(const Slyszane& s) const {
  return szpula().gra && !(s.szpula == szpula().nr && s.koniec);
}

// What was heard last, moved on by the clock. A device that asks for nothing more stops it.
double Tasma::przewidywana(const Slyszane& s) const {
  const Slychac ostatnio = slychac(s);
  if (!gra(s) || ostatnio.zadanie != szpula().zadanie) return ostatnio.pozycja;
  const std::chrono::duration<double> minelo = Zegar::now() - ostatnio.chwila;
  // At 48000 Hz and double tempo, 50 ms after the report is 4800 samples further. The moment may
  // still lie ahead and give a negative time; within the newest request the maximum below then
  // keeps the position from going back.
  const double teraz = ostatnio.pozycja + std::min(minelo.count(), 0.1) * s.tempo * czestotliwosc_;
  return ostatnio.zadanie == zadanie_ ? std::max(teraz, ostatnia_) : teraz;
}

// Frames of the newest reel that the device is past.
std::uint64_t Tasma::przeczytane(const Slyszane& s) const {
  if (s.szpula == szpula().nr) return s.ze_szpuli;
  return szpula().od_wydanych ? s.wydane - *szpula().od_wydanych : 0;
}

std::size_t Tasma::zapas(const Slyszane& s) const {
  const std::uint64_t razem = szpula().ogniwa.back().za;
  // The device may have to skip more than is rendered yet; the minimum keeps the difference from
  // wrapping round.
  return razem - std::min(razem, przeczytane(s));
}

std::uint64_t Tasma::zadaj_granie(double pozycja) {
  const std::lock_guard straz(blokada_);
  ucisz(slychac(slyszane_.wczytaj()));
  ostatnia_ = pozycja;
  return granie_ = ++zadanie_;
}

std::uint64_t Tasma::zadaj_montaz(double pozycja) {
  const std::lock_guard straz(blokada_);
  ostatnia_ = pozycja;
  return ++zadanie_;
}

void Tasma::zatrzymaj() {
  const std::lock_guard straz(blokada_);
  const Slyszane s = slyszane_.wczytaj();
  // Also outdates a play that is still being prepared, which no reel shows yet.
  granie_ = 0;
  if (gra(s)) ucisz({.pozycja = przewidywana(s), .zadanie = slychac(s).zadanie});
}

Tasma::Pozycja Tasma::pozycja() {
  const std::lock_guard straz(blokada_);
  const Slyszane s = slyszane_.wczytaj();
  const bool aktualna = slychac(s).zadanie == zadanie_;
  if (aktualna) ostatnia_ = przewidywana(s);
  return {ostatnia_ / czestotliwosc_, gra(s) && aktualna, szpula().gra && !gra(s), s.tempo};
}

bool Tasma::aktualne(std::uint64_t granie) const {
  const std::lock_guard straz(blokada_);
  return granie_ == granie;
}

bool Tasma::potrzebuje(std::size_t ramek) {
  const std::lock_guard straz(blokada_);
  const Slyszane s = slyszane_.wczytaj();
  cel_ = ramek;
  return gra(s) && !szpula().ogniwa.back().blok.koniec && zapas(s) < ramek;
}

double Tasma::zapas_ms() const {
  const std::lock_guard straz(blokada_);
  return static_cast<double>(zapas(slyszane_.wczytaj())) * 1000 / czestotliwosc_urzadzenia_;
}

void Tasma::dodaj(Blok blok) {
  const std::lock_guard straz(blokada_);
  const Slyszane s = slyszane_.wczytaj();
  if (!gra(s)) return;
  Szpula& szpula = *szpule_.back();
  // Only when the device is on this reel; otherwise `ze_szpuli` counts frames of another.
  if (s.szpula == szpula.nr) szpula.zapomnij_przed(s.ze_szpuli);
  szpula.dodaj(std::move(blok));
}

void Tasma::zacznij(std::uint64_t granie, std::vector<Blok> bloki) {
  const std::lock_guard straz(blokada_);
  if (granie_ != granie) return;
  const Slyszane s = slyszane_.wczytaj();
  auto nowa = std::make_unique<Szpula>();
  nowa->gra = true;
  nowa->zadanie = std::max(szpula().zadanie, granie);  // the edit may have changed since
  Slychac poczatek = slychac(s);
  poczatek.chwila = Zegar::now() + s.opoznienie;
  if (!bloki.empty()) poczatek.pozycja = bloki.front().poczatek;
  for (Blok& blok : bloki) nowa->dodaj(std::move(blok));
  zmien_szpule(std::move(nowa), poczatek);
}

Tasma::Miejsce Tasma::miejsce() const {
  const std::lock_guard straz(blokada_);
  const Slyszane s = slyszane_.wczytaj();
  Miejsce miejsce{.gra = gra(s), .slyszana = przewidywana(s), .wydane = s.wydane};
  const std::uint64_t ramka = przeczytane(s);
  const auto& ogniwa = szpula().ogniwa;
  // The first block that ends after the next frame. With ends at 480 and 960, frame 480 is frame 0
  // of the second block.
  const auto nastepne = std::ranges::upper_bound(ogniwa, ramka, {}, &Ogniwo::za);
  if (nastepne != ogniwa.end())
    miejsce.nastepna = nastepne->blok.pozycja(ramka - (nastepne->za - nastepne->blok.ramek));
  return miejsce;
}

void Tasma::podmien(Zmiana zmiana) {
  const std::lock_guard straz(blokada_);
  const Slyszane s = slyszane_.wczytaj();
  if (!gra(s)) return;
  auto nowa = std::make_unique<Szpula>();
  nowa->gra = true;
  nowa->zadanie = zmiana.zadanie.value_or(szpula().zadanie);
  nowa->od_wydanych = zmiana.od_wydanych;
  nowa->przenikanie = static_cast<std::size_t>(czestotliwosc_urzadzenia_ * 6 / 1000);

  Slychac odtad = slychac(s);
  std::uint64_t pominiete = zmiana.od_wydanych ? s.wydane - *zmiana.od_wydanych : 0;
  // Finds the block where the device will come in: with blocks of 480 frames, 700 handed out
  // meanwhile lead 220 frames into the second.
  const auto nastepny = std::ranges::find_if(zmiana.bloki, [&](const Blok& blok) {
    if (pominiete < blok.ramek) return true;
    pominiete -= blok.ramek;
    return false;
  });
  if (nastepny != zmiana.bloki.end())
    odtad = {nastepny->pozycja(pominiete), Zegar::now() + s.opoznienie};
  if (zmiana.przesuniecie) odtad = {przewidywana(s) + *zmiana.przesuniecie};
  odtad.zadanie = nowa->zadanie;

  for (Blok& blok : zmiana.bloki) nowa->dodaj(std::move(blok));
  zmien_szpule(std::move(nowa), odtad);
  // May go back here: after a cut before the heard place, `przewidywana` would otherwise hold on
  // to the old, later position.
  if (odtad.zadanie == zadanie_) ostatnia_ = odtad.pozycja;
}

bool Tasma::urzadzenie_padlo() const {
  const std::lock_guard straz(blokada_);
  // A resting device has `max` here, so the difference is negative and missing calls don't count.
  const auto ostatnie = std::max(slyszane_.wczytaj().wywolanie, czeka_na_urzadzenie_od_);
  return utracone_ || Zegar::now() - ostatnie > std::chrono::milliseconds(1500);
}

void Tasma::urzadzenie_odpoczywa(bool tak) {
  const std::lock_guard straz(blokada_);
  czeka_na_urzadzenie_od_ = tak ? Zegar::time_point::max() : Zegar::now();
}

std::optional<Tasma::Przerwane> Tasma::przerwij() {
  const std::lock_guard straz(blokada_);
  const Slyszane s = slyszane_.wczytaj();
  utracone_ = false;
  czeka_na_urzadzenie_od_ = Zegar::now();
  std::optional<Przerwane> wynik;
  if (gra(s)) {
    const Slychac przerwane{.pozycja = przewidywana(s), .zadanie = slychac(s).zadanie};
    ucisz(przerwane);
    wynik = {przerwane.pozycja, granie_};
  }
  // Does the device's work on this thread, so the device must be closed by now. Without samples to
  // fill, it takes over the waiting reel.
  podaj({}, 1, s.opoznienie);  // the next one may have other channels, and fades nothing out
  return wynik;
}

void Tasma::nowe_urzadzenie(const FormatWyjscia& format) {
  const std::lock_guard straz(blokada_);
  czestotliwosc_urzadzenia_ = format.czestotliwosc;
}

std::uint32_t Tasma::brak_ms() const {
  const std::lock_guard straz(blokada_);
  const Slyszane s = slyszane_.wczytaj();
  if (!gra(s) || szpula().ogniwa.back().blok.koniec) return 0;
  // In `double`, since more may be ready than wanted. With 4800 of 9600 frames ready at 48000 Hz,
  // 100 ms are missing.
  const double ramek = static_cast<double>(cel_) - static_cast<double>(zapas(s));
  return nasycona<std::uint32_t>(ramek * 1000 / czestotliwosc_urzadzenia_);
}

std::uint64_t Tasma::niedobor() const { return slyszane_.wczytaj().niedobor; }

}  // namespace muravel
