/*
 * Gives the editor its pictures in two ways: from the one film on screen and from additional films
 * known by number. Both rest on SerwerKlatek objects, which take a plan, colours and the playhead
 * and are then asked for the picture at a time. For the film on screen, choosing and fetching are
 * separate: obraz_klatka_os picks a picture and obraz_klatka_dane hands out the one picked last.
 * Each of the two holders has its own lock, and films are shared by pointer, so closing one
 * doesn't destroy it under a call that is using it.
 */
#include "muravel-ffi/src/api/obraz.h"

#include <algorithm>
#include <map>
#include <mutex>

#include "muravel-ffi/src/api/silnik.h"
#include "obraz/podglad_zastepczy.h"
#include "obraz/serwer_klatek.h"
#include "obraz/tablica_kolorow.h"
#include "project/otwarte.h"
#include "wspolne/tekst.h"

namespace muravel::api {
namespace {

// The open film and the picture that was chosen last.
class Ekran {
 public:
  void pokaz(std::shared_ptr<SerwerKlatek> film) {
    std::unique_lock blokada(blokada_);
    // From here on the parameter holds the film before, perhaps as its last owner. The picture
    // chosen from that film is dropped with it, or it would show over the new one.
    std::swap(film_, film);
    wybrana_.reset();
    blokada.unlock();  // the one before ends its work outside
  }

  std::shared_ptr<SerwerKlatek> film() const {
    const std::lock_guard blokada(blokada_);
    return film_;
  }

  bool gotowy(double czas) const {
    const std::lock_guard blokada(blokada_);
    // No film counts as ready: there is no picture to wait for.
    return !film_ || film_->gotowa(czas);
  }

  std::optional<double> wybierz(double czas) {
    // Held from asking the film to storing its picture. Otherwise pokaz could come in between, and
    // a picture of the closed film would be kept for the next one.
    const std::lock_guard blokada(blokada_);
    auto klatka = film_ ? film_->klatka(czas) : std::nullopt;
    if (!klatka) return std::nullopt;
    wybrana_ = std::move(klatka);
    // The picture's own time, which may differ from the time asked for.
    return wybrana_->czas;
  }

  std::optional<KlatkaPodgladu> wybrana() const {
    const std::lock_guard blokada(blokada_);
    return wybrana_;
  }

 private:
  mutable std::mutex blokada_;
  std::shared_ptr<SerwerKlatek> film_;
  std::optional<KlatkaPodgladu> wybrana_;
};

Ekran& ekran() {
  static auto& ekran = *new Ekran;
  return ekran;
}

// Films that are open at the same time, by their numbers.
class Filmy {
 public:
  using Film = std::shared_ptr<SerwerKlatek>;

  std::uint32_t dodaj(Film film) {
    const std::lock_guard blokada(blokada_);
    // The first film gets 1, so 0, the starting value of na_ekranie_, stands for no film. Closing
    // doesn't free a number for the next film.
    filmy_.emplace(++ostatni_, std::move(film));
    return ostatni_;
  }

  void usun(std::uint32_t numer) {
    std::unique_lock blokada(blokada_);
    // Taken out rather than erased: erasing could destroy the film with the lock held, and other
    // calls would wait for that. An unknown number gives an empty node.
    const auto usuniety = filmy_.extract(numer);
    blokada.unlock();  // it ends its work outside
  }

  Film znajdz(std::uint32_t numer) const {
    const std::lock_guard blokada(blokada_);
    const auto film = filmy_.find(numer);
    return film == filmy_.end() ? nullptr : film->second;
  }

  void ustaw_glowice(const GlowicaObrazu& glowica, std::uint32_t na_ekranie) {
    const std::lock_guard blokada(blokada_);
    // All films get the playhead, but gotowe asks only this one. A number that isn't open is kept
    // too and makes gotowe answer true.
    na_ekranie_ = na_ekranie;
    for (const auto& [numer, film] : filmy_)
      film->ustaw_glowice(glowica.czas, glowica.gra, glowica.tempo);
  }

  bool gotowe(double czas) const {
    const std::lock_guard blokada(blokada_);
    const auto film = filmy_.find(na_ekranie_);
    return film == filmy_.end() || film->second->gotowa(czas);
  }

 private:
  mutable std::mutex blokada_;
  std::map<std::uint32_t, Film> filmy_;
  std::uint32_t ostatni_ = 0, na_ekranie_ = 0;
};

Filmy& filmy() {
  static auto& filmy = *new Filmy;
  return filmy;
}

KlatkaDto dla_ekranu(const KlatkaPodgladu& klatka) {
  const PikseleObrazu dane = piksele(klatka.obraz);
  // The owner of the pixels goes along with the bytes, so whoever gets the record holds both.
  return {.czas = klatka.czas,
          .szerokosc = static_cast<std::uint32_t>(dane.szerokosc),
          .wysokosc = static_cast<std::uint32_t>(dane.wysokosc),
          .dane = {dane.wlasciciel, dane.bajty}};
}

}  // namespace

ObrazDto obraz_otworz(std::filesystem::path plik, OpcjeObrazu opcje) {
  // Comes before the new film is made: the old one is let go first, and if opening throws, nothing
  // stays on screen.
  obraz_zamknij();
  const auto film =
      std::make_shared<SerwerKlatek>(plik, opcje.szerokosc, opcje.obrot, brak_dzwieku);
  // The new film knows nothing of the plan, colours and playhead given to the one before, so they
  // have to be sent again.
  ekran().pokaz(film);
  return {.szerokosc = static_cast<std::uint32_t>(film->szerokosc()),
          .wysokosc = static_cast<std::uint32_t>(film->wysokosc()),
          .klatkiNaSekunde = film->klatek_na_sekunde()};
}

void obraz_zamknij() { ekran().pokaz(nullptr); }

void obraz_plan(std::vector<KawalekObrazuDto> kawalki) {
  if (const auto film = ekran().film()) film->ustaw_plan(std::move(kawalki));
}

void obraz_kolory(std::vector<KolorObrazuDto> kolory) {
  if (const auto film = ekran().film()) film->ustaw_kolory(std::move(kolory));
}

void obraz_glowica(GlowicaObrazu glowica) {
  if (const auto film = ekran().film())
    film->ustaw_glowice(glowica.czas, glowica.gra, glowica.tempo);
}

std::optional<double> obraz_klatka_os(double czas) { return ekran().wybierz(czas); }

std::optional<KlatkaDto> obraz_klatka_dane() {
  // Only reads the choice. It is empty until obraz_klatka_os has found a picture in the film now
  // open.
  const auto klatka = ekran().wybrana();
  return klatka ? std::optional(dla_ekranu(*klatka)) : std::nullopt;
}

std::vector<std::uint64_t> obraz_liczniki() {
  const auto film = ekran().film();
  if (!film) return {};
  const LicznikiKlatek liczniki = film->liczniki();
  return {liczniki.zdekodowane, liczniki.skoki, liczniki.trzymane};
}

std::uint32_t film_otworz(std::filesystem::path plik, OpcjeFilmu opcje) {
  const auto zegar = opcje.od_poczatku ? ZegarFilmu::plik : ZegarFilmu::dzwiek;
  // The caller must keep the number, the only way to reach this film later, and pass it to
  // film_zamknij; until then the film stays open.
  return filmy().dodaj(
      std::make_shared<SerwerKlatek>(plik, opcje.szerokosc, std::nullopt, brak_dzwieku, zegar));
}

void film_zamknij(std::uint32_t film) { filmy().usun(film); }

void film_plan(std::uint32_t film, std::vector<KawalekObrazuDto> kawalki,
               std::vector<KolorObrazuDto> kolory) {
  const auto otwarty = filmy().znajdz(film);
  if (!otwarty) return;
  otwarty->ustaw_plan(std::move(kawalki));
  otwarty->ustaw_kolory(std::move(kolory));
}

std::optional<KlatkaDto> film_klatka(std::uint32_t film, double czas) {
  const auto otwarty = filmy().znajdz(film);
  const auto klatka = otwarty ? otwarty->klatka(czas) : std::nullopt;
  return klatka ? std::optional(dla_ekranu(*klatka)) : std::nullopt;
}

bool film_gotowy(std::uint32_t film, double czas) {
  const auto otwarty = filmy().znajdz(film);
  return !otwarty || otwarty->gotowa(czas);
}

void filmy_glowica(GlowicaObrazu glowica, std::uint32_t na_ekranie) {
  filmy().ustaw_glowice(glowica, na_ekranie);
}

// Both sides take a missing film as ready, so with nothing open playing can begin at once. The
// additional film is asked only when the one on screen is ready.
bool obraz_gotowy(double czas) { return ekran().gotowy(czas) && filmy().gotowe(czas); }

WynikTablicy wchlon_lut(IdProjektu id, std::filesystem::path tablica) {
  return wchlon_tablice(id.tekst, tablica);
}

double koszt_skoku(std::filesystem::path plik) { return koszt_skoku_pliku(plik); }

void zrob_podglad_zastepczy(IdProjektu id, std::string, Strumien<PostepZastepczego> postep) {
  const auto plik = muravel::zrob_podglad_zastepczy(znajdz_projekt(id.tekst),
                                                    [&](double ulamek) { postep.dodaj({ulamek}); });
  // The path marks success, not the fraction: progress may go 0.4, 0.9 and then {1, path}, but
  // without a copy no item has a path.
  if (plik) postep.dodaj({1, tekst_sciezki(*plik)});
}

std::optional<std::string> podglad_zastepczy_gotowy(IdProjektu id) try {
  const auto plik = gotowy_podglad_zastepczy(znajdz_projekt(id.tekst));
  return plik ? std::optional(tekst_sciezki(*plik)) : std::nullopt;
} catch (const Blad&) {  // the film itself isn't there
  // Only Blad becomes "no copy"; other exceptions go on to the caller.
  return std::nullopt;
}

void przerwij_podglad_zastepczy() { muravel::przerwij_podglad_zastepczy(); }

void wstrzymaj_podglad_zastepczy(bool wstrzymany) {
  muravel::wstrzymaj_podglad_zastepczy(wstrzymany);
}

}  // namespace muravel::api
