#include "obraz/serwer_klatek.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "media/sonda.h"
#include "odsluch/slad.h"
#include "platforma/watki.h"
#include "wspolne/blad.h"
#include "wspolne/liczby.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

using namespace std::chrono_literals;

// No wider than asked, of even numbers: encoders and scalers like them.
FormatObrazu format_podgladu(const StrumienWideo& film, std::uint32_t najszerzej,
                             std::int32_t obrot) {
  const bool lezy = obrot % 180 != 0;
  const double szerokosc = lezy ? film.wysokosc_zapisu : film.szerokosc_zapisu;
  const double wysokosc = lezy ? film.szerokosc_zapisu : film.wysokosc_zapisu;
  const auto parzysta = [](double x) { return std::max(nasycona<int>(x) & ~1, 2); };
  const int mniejsza = parzysta(std::min<double>(szerokosc, najszerzej));
  return format_ekranu(mniejsza,
                       parzysta(polowa_od_zera(mniejsza * wysokosc / std::max(szerokosc, 1.0))));
}

// The last range that has begun, if it still lasts.
template <class Zakres>
const Zakres* w_trakcie(const std::vector<Zakres>& zakresy, double czas) {
  const auto po = std::ranges::upper_bound(zakresy, czas, {}, &Zakres::od);
  return po != zakresy.begin() && czas < (po - 1)->do_ ? &*(po - 1) : nullptr;
}

}  // namespace

// --- What others tell

SerwerKlatek::SerwerKlatek(const std::filesystem::path& film, std::uint32_t najszerzej,
                           std::int32_t obrot, Zajetosc zajetosc)
    : zajetosc_(std::move(zajetosc)) {
  const auto opis = [&] {
    try {
      return sonduj(film);
    } catch (const Blad& blad) {
      throw Blad(fmt::format("{}: {}", tekst_sciezki(film), blad.tekst()), blad);
    }
  }();
  if (!opis.obraz) throw Blad(fmt::format("{}: brak obrazu", tekst_sciezki(film)));
  format_ = format_podgladu(*opis.obraz, najszerzej, obrot);
  if (opis.obraz->klatek_na_sekunde > 0) klatek_na_sekunde_ = opis.obraz->klatek_na_sekunde;
  watek_ = std::jthread([this, film, obrot] { pracuj(film, obrot); });
}

SerwerKlatek::~SerwerKlatek() {
  koniec_ = true;
  zmieniono(std::unique_lock(blokada_));
}

void SerwerKlatek::zmieniono(std::unique_lock<std::mutex> blokada) {
  ++zmian_;
  blokada.unlock();
  zmiana_.notify_one();
}

void SerwerKlatek::ustaw_plan(std::vector<KawalekObrazu> plan) {
  std::unique_lock blokada(blokada_);
  if (plan == plan_) return;
  plan_ = std::move(plan);
  zmieniono(std::move(blokada));
}

void SerwerKlatek::ustaw_kolory(std::vector<KolorObrazu> kolory) {
  std::ranges::stable_sort(kolory, {}, &KolorObrazu::od);
  std::unique_lock blokada(blokada_);
  if (kolory == kolory_) return;
  kolory_ = std::move(kolory);
  klatki_.clear();
  zmieniono(std::move(blokada));
}

void SerwerKlatek::ustaw_glowice(double czas, bool gra, double tempo) {
  std::unique_lock blokada(blokada_);
  const bool skok = std::abs(czas - glowica_.teraz()) > 0.3 || gra != glowica_.gra;
  glowica_ = {.czas = czas, .gra = gra, .tempo = std::max(tempo, 0.1)};
  if (skok) return zmieniono(std::move(blokada));
  blokada.unlock();
  zmiana_.notify_one();
}

double SerwerKlatek::Glowica::teraz() const {
  return gra ? czas + std::chrono::duration<double>(Zegar::now() - od_kiedy).count() * tempo : czas;
}

// --- What they ask

double SerwerKlatek::Miejsce::w_filmie() const {
  const double dlugosc = kawalek.do_ - kawalek.od, zapas = std::min(dlugosc / 2, 1e-3);
  return kawalek.zrodloOd + std::min(czas - kawalek.od, dlugosc - 2 * zapas) + zapas;
}

std::optional<SerwerKlatek::Miejsce> SerwerKlatek::miejsce(double czas) const {
  const KawalekObrazu* kawalek = w_trakcie(plan_, czas);
  if (!kawalek) return std::nullopt;
  const KolorObrazu* kolory = w_trakcie(kolory_, czas);
  return Miejsce{*kawalek, czas, kolory ? Tablica(kolory->lut) : std::nullopt};
}

const SerwerKlatek::Trzymana* SerwerKlatek::znajdz(const Miejsce& miejsce) const {
  const double czas = miejsce.w_filmie();
  const auto trzymana = std::ranges::find_if(klatki_, [&](const Trzymana& k) {
    return k.w_filmie.od <= czas && czas < k.w_filmie.do_ && k.kolory == miejsce.kolory;
  });
  return trzymana == klatki_.end() ? nullptr : &*trzymana;
}

std::optional<KlatkaPodgladu> SerwerKlatek::klatka(double czas) const {
  const std::lock_guard blokada(blokada_);
  const auto miejsce = this->miejsce(czas);
  const Trzymana* trzymana = miejsce ? znajdz(*miejsce) : nullptr;
  if (!trzymana) return std::nullopt;
  const KawalekObrazu& kawalek = miejsce->kawalek;
  return KlatkaPodgladu{std::max(kawalek.od, kawalek.od + trzymana->w_filmie.od - kawalek.zrodloOd),
                        trzymana->obraz};
}

bool SerwerKlatek::gotowa(double czas) const {
  const std::lock_guard blokada(blokada_);
  const auto miejsce = this->miejsce(czas);
  return !miejsce || znajdz(*miejsce);
}

LicznikiKlatek SerwerKlatek::liczniki() const {
  const std::lock_guard blokada(blokada_);
  LicznikiKlatek liczniki = liczniki_;
  liczniki.trzymane = klatki_.size();
  return liczniki;
}

// --- The decoder's thread

double SerwerKlatek::koniec_okna() const {
  return glowica_.teraz() + (glowica_.gra ? 2.5 * glowica_.tempo : 0.05);
}

// The first moment from the playhead on that has no picture yet.
std::optional<SerwerKlatek::Miejsce> SerwerKlatek::brakujace() const {
  const double koniec = koniec_okna();
  for (double czas = glowica_.teraz(); czas < koniec;) {
    const auto miejsce = this->miejsce(czas);
    if (!miejsce) {  // a gap, or before the first piece
      const auto nastepny = std::ranges::upper_bound(plan_, czas, {}, &KawalekObrazu::od);
      if (nastepny == plan_.end()) return std::nullopt;
      czas = nastepny->od;
      continue;
    }
    const Trzymana* trzymana = znajdz(*miejsce);
    if (!trzymana) return miejsce;
    // Where this picture, its piece or its colours end; never back to the same moment.
    double dalej =
        std::min(miejsce->kawalek.do_, czas + trzymana->w_filmie.do_ - miejsce->w_filmie());
    const auto inne_kolory = std::ranges::upper_bound(kolory_, czas, {}, &KolorObrazu::od);
    if (inne_kolory != kolory_.end()) dalej = std::min(dalej, inne_kolory->od);
    if (const KolorObrazu* kolory = w_trakcie(kolory_, czas)) dalej = std::min(dalej, kolory->do_);
    czas = std::max(dalej, czas + 1e-6);
  }
  return std::nullopt;
}

// Pictures stay from a little before the playhead to a little past what is decoded ahead.
void SerwerKlatek::wyrzuc_niepotrzebne() {
  const double od = glowica_.teraz() - 0.3, do_ = koniec_okna() + 1;
  std::vector<CzasObrazu> potrzebne;  // in the film
  for (const KawalekObrazu& kawalek : plan_) {
    const double poczatek = std::max(od, kawalek.od), koniec = std::min(do_, kawalek.do_);
    if (poczatek < koniec)
      potrzebne.push_back(
          {kawalek.zrodloOd + (poczatek - kawalek.od), kawalek.zrodloOd + (koniec - kawalek.od)});
  }
  std::erase_if(klatki_, [&](const Trzymana& klatka) {
    return std::ranges::none_of(potrzebne, [&](const CzasObrazu& czas) {
      return klatka.w_filmie.od <= czas.do_ && czas.od <= klatka.w_filmie.do_;
    });
  });
}

void SerwerKlatek::pracuj(const std::filesystem::path& film, std::int32_t obrot) {
  nazwij_watek("muravel-obraz");
  ustap_innym();
  std::optional<ZrodloObrazu> zrodlo;
  while (!koniec_) {
    const auto miejsce = nastepne();
    if (!miejsce) continue;
    try {
      if (!zrodlo)
        zrodlo.emplace(
            film, Obrobka{.obrot = obrot, .format = format_, .skalowanie = Skalowanie::szybkie},
            [this] { return przerwano(); });
      poczekaj_na_dzwiek(miejsce->czas);
      dekoduj(*zrodlo, *miejsce);
    } catch (const std::exception&) {
      // Interrupted; or the film can't be read here, and perhaps it can later.
      std::unique_lock blokada(blokada_);
      zmiana_.wait_for(blokada, 500ms, [this] { return przerwano(); });
    }
  }
}

// Waits a little when there is nothing to do.
std::optional<SerwerKlatek::Miejsce> SerwerKlatek::nastepne() {
  std::unique_lock blokada(blokada_);
  znane_ = zmian_;
  wyrzuc_niepotrzebne();
  auto miejsce = brakujace();
  if (!miejsce && !koniec_) zmiana_.wait_for(blokada, glowica_.gra ? 5ms : 1min);
  return miejsce;
}

void SerwerKlatek::poczekaj_na_dzwiek(double czas) const {
  const auto granica = [&] {
    const std::lock_guard blokada(blokada_);
    return czas < glowica_.teraz() + 0.3 ? 1000U : 500U;
  };
  while (zajetosc_ && !przerwano() && zajetosc_() > granica()) std::this_thread::sleep_for(2ms);
}

void SerwerKlatek::dekoduj(ZrodloObrazu& zrodlo, const Miejsce& miejsce) {
  zrodlo.ustaw_kolory(miejsce.kolory);
  const auto poczatek = Zegar::now();
  const std::uint64_t skokow = zrodlo.skokow();
  Obraz obraz = zrodlo.klatka(miejsce.w_filmie());
  if (zrodlo.skokow() != skokow)
    zapisz_slad_silnika(fmt::format(
        "obraz: skok na {:.2f} s, pierwsza klatka po {} ms (oś {:.2f})", miejsce.w_filmie(),
        std::chrono::round<std::chrono::milliseconds>(Zegar::now() - poczatek).count(),
        miejsce.czas));
  const std::lock_guard blokada(blokada_);
  if (przerwano()) return;  // other colours, perhaps
  klatki_.push_back({zrodlo.widoczny(), miejsce.kolory, std::move(obraz)});
  ++liczniki_.zdekodowane;
  liczniki_.skoki = zrodlo.skokow();
}

}  // namespace muravel
