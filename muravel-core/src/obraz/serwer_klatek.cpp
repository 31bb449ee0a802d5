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

// No wider than asked, of even numbers: encoders and scalers like them. The screen's pixels are
// square, the film's may be wide or narrow.
FormatObrazu format_podgladu(const StrumienWideo& film, std::uint32_t najszerzej,
                             std::int32_t obrot) {
  constexpr double najdluzszy = 10;  // times its other side; what a damaged file says may be worse
  const double widziany = film.piksel.wartosc();
  const double piksel =
      std::clamp(film.obrot % 180 != 0 ? 1 / widziany : widziany, 1 / najdluzszy, najdluzszy);
  double szerokosc = film.szerokosc_zapisu * piksel, wysokosc = film.wysokosc_zapisu;
  if (obrot % 180 != 0) std::swap(szerokosc, wysokosc);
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

SerwerKlatek::SerwerKlatek(const std::filesystem::path& film, std::uint32_t najszerzej, Obrot obrot,
                           Zajetosc zajetosc, ZegarFilmu zegar)
    : zajetosc_(std::move(zajetosc)),
      zegar_(zegar),
      zapas_(std::min(1.0, std::pow(960.0 / std::max(najszerzej, 1U), 2))) {
  std::promise<Film> otwarty;
  auto opis = otwarty.get_future();
  watek_ = std::jthread([this, film, najszerzej, obrot, otwarty = std::move(otwarty)]() mutable {
    nazwij_watek("muravel-obraz");
    ustap_innym();  // first: FFmpeg's own threads do as the one that starts them
    if (auto zrodlo = otworz(film, najszerzej, obrot, otwarty)) pracuj(*zrodlo);
  });
  film_ = opis.get();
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
  ostatnia_.reset();
  zmieniono(std::move(blokada));
}

void SerwerKlatek::ustaw_kolory(std::vector<KolorObrazu> kolory) {
  std::ranges::stable_sort(kolory, {}, &KolorObrazu::od);
  std::vector<std::optional<StanPliku>> stany;
  for (const KolorObrazu& kolor : kolory) stany.push_back(stan_tablicy(kolor.lut));
  std::unique_lock blokada(blokada_);
  if (kolory == kolory_ && stany == stany_tablic_) return;
  kolory_ = std::move(kolory);
  stany_tablic_ = std::move(stany);
  odrzucone_tablice_.clear();
  klatki_.clear();
  ostatnia_.reset();
  zmieniono(std::move(blokada));
}

void SerwerKlatek::ustaw_glowice(double czas, bool gra, double tempo) {
  std::unique_lock blokada(blokada_);
  const double dotad = glowica_.teraz();
  const bool skok = std::abs(czas - dotad) > 0.3 || gra != glowica_.gra;
  // A playhead that is dragged on goes on showing the newest picture: it may have come just before
  // this, and nobody has seen it yet.
  if ((gra || glowica_.gra) && skok) ostatnia_.reset();
  const bool cofa = !gra && (czas == dotad ? glowica_.cofa : czas < dotad && czas > dotad - 0.5);
  glowica_ = {.czas = czas, .gra = gra, .tempo = std::max(tempo, 0.1), .cofa = cofa};
  if (skok) ++skokow_glowicy_;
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
  if (kolory && odrzucone_tablice_.contains(kolory->lut)) kolory = nullptr;
  return Miejsce{*kawalek, czas, kolory ? Tablica(kolory->lut) : std::nullopt};
}

const SerwerKlatek::Trzymana* SerwerKlatek::znajdz(const Miejsce& miejsce) const {
  const double czas = miejsce.w_filmie();
  const auto trzymana = std::ranges::find_if(klatki_, [&](const Trzymana& k) {
    return k.w_filmie.od <= czas && czas < k.w_filmie.do_ && k.kolory == miejsce.kolory;
  });
  return trzymana == klatki_.end() ? nullptr : &*trzymana;
}

KlatkaPodgladu SerwerKlatek::na_osi(const Trzymana& klatka, const KawalekObrazu& kawalek) {
  return {std::max(kawalek.od, kawalek.od + klatka.w_filmie.od - kawalek.zrodloOd), klatka.obraz};
}

std::optional<KlatkaPodgladu> SerwerKlatek::klatka(double czas) {
  const std::lock_guard blokada(blokada_);
  const auto miejsce = this->miejsce(czas);
  if (!miejsce) return std::nullopt;
  if (const Trzymana* trzymana = znajdz(*miejsce)) ostatnia_ = na_osi(*trzymana, miejsce->kawalek);
  return ostatnia_;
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
  return glowica_.teraz() + (glowica_.gra ? 2.5 * zapas_ * glowica_.tempo : 0.05);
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

// Pictures stay from a little before the playhead, for steps back, to a little past what is decoded
// ahead.
void SerwerKlatek::wyrzuc_niepotrzebne() {
  const double od = glowica_.teraz() - (glowica_.gra ? zapas_ : 1), do_ = koniec_okna() + 1;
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

// Tells what was opened, or why it wasn't, and gives nothing then.
std::optional<ZrodloObrazu> SerwerKlatek::otworz(const std::filesystem::path& film,
                                                 std::uint32_t najszerzej, Obrot obrot,
                                                 std::promise<Film>& otwarty) const try {
  auto zrodlo = ZrodloObrazu::do_ogladania(film, obrot, zegar_, [this] { return przerwano(); });
  const StrumienWideo opis = zrodlo.opis();
  const Film podglad{format_podgladu(opis, najszerzej, obrot.value_or(opis.obrot)),
                     opis.klatek_na_sekunde};
  zrodlo.ustaw_format(podglad.format);
  otwarty.set_value(podglad);
  return zrodlo;
} catch (...) {
  otwarty.set_exception(std::current_exception());
  return std::nullopt;
}

void SerwerKlatek::pracuj(ZrodloObrazu& zrodlo) {
  while (!koniec_) {
    const auto miejsce = nastepne();
    if (!miejsce) continue;
    try {
      poczekaj_na_dzwiek(miejsce->czas);
      dekoduj(zrodlo, *miejsce);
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
  if (miejsce) {
    miejsce->pod_glowica = miejsce->czas <= glowica_.teraz();
    miejsce->cofa = glowica_.cofa;
  }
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

void SerwerKlatek::dekoduj(ZrodloObrazu& zrodlo, const Miejsce& cel) {
  constexpr auto najdluzej_bez_obrazu = 100ms;
  const double sekunda = cel.w_filmie();
  const double zapas_wstecz = cel.cofa ? 0.5 : 0;  // whoever steps back once does so again
  const std::uint64_t skokow = zrodlo.skokow(), skokow_glowicy = skokow_glowicy_;
  const auto poczatek = Zegar::now();
  auto ostatni = poczatek;
  zrodlo.ustaw_kolory(cel.kolory);
  zrodlo.podejdz(sekunda);
  while (zrodlo.dalej(sekunda)) {
    const double koniec = zrodlo.widoczny().do_;
    if (koniec > sekunda || koniec <= cel.kawalek.zrodloOd) continue;  // there, or cut out
    const bool czekaja = cel.pod_glowica && Zegar::now() > ostatni + najdluzej_bez_obrazu;
    if (!czekaja && koniec <= sekunda - zapas_wstecz) continue;
    zachowaj(zrodlo, cel, czekaja);
    if (!czekaja) continue;
    ostatni = Zegar::now();
    if (skokow_glowicy_ != skokow_glowicy) return;  // the playhead is dragged on
  }
  zachowaj(zrodlo, cel, cel.pod_glowica);
  if (zrodlo.skokow() != skokow)
    zapisz_slad_silnika(fmt::format(
        "obraz: skok na {:.2f} s, klatka po {} ms (oś {:.2f})", sekunda,
        std::chrono::round<std::chrono::milliseconds>(Zegar::now() - poczatek).count(), cel.czas));
}

void SerwerKlatek::zachowaj(ZrodloObrazu& zrodlo, const Miejsce& cel, bool pokaz) {
  Obraz obraz;
  try {
    obraz = zrodlo.obraz();
  } catch (const Blad& blad) {
    if (!cel.kolory) throw;
    return odrzuc_tablice(*cel.kolory, blad);
  }
  const std::lock_guard blokada(blokada_);
  if (przerwano()) return;  // other colours, perhaps
  klatki_.push_back({zrodlo.widoczny(), cel.kolory, std::move(obraz)});
  if (pokaz) ostatnia_ = na_osi(klatki_.back(), cel.kawalek);
  ++liczniki_.zdekodowane;
  liczniki_.skoki = zrodlo.skokow();
}

// The film is shown without it: better as it was recorded than not at all.
void SerwerKlatek::odrzuc_tablice(const std::filesystem::path& tablica, const Blad& powod) {
  const std::lock_guard blokada(blokada_);
  if (przerwano()) return;
  odrzucone_tablice_.insert(tablica);
  zapisz_slad_silnika(
      fmt::format("obraz: bez tablicy kolorów {}: {}", tekst_sciezki(tablica), powod.tekst()));
}

}  // namespace muravel
