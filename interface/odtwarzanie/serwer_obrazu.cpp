/*
 * Keeps a Film open for each file that the edit shows and picks the picture for the playhead.
 * pokaz() is the way through it: it hands changed pieces and colours to the films, tells the core
 * where the playhead is, takes over new pictures and then decides whether the large picture may
 * change to another film. The other methods answer from what it left behind. A late decoder leaves
 * the older picture standing rather than an empty one.
 */
#include "interface/odtwarzanie/serwer_obrazu.h"

#include <cmath>
#include <limits>

#include "interface/bridge/wywolania.h"

namespace muravel::interfejs {

// At the end of the edit its last picture stays.
double SerwerObrazu::naOsi(double czas) const {
  // Of an edit of 10 s the last time asked for is 9.96; of an empty one it is 0.
  return std::min(czas, std::max(model_.segments().editedDuration() - 0.04, 0.0));
}

bool SerwerObrazu::pusto(double czas) const {
  const UrywekFilmu* const kawalek = plan_.pod(naOsi(czas));
  if (!kawalek || model_.kamery.czernKamer()) return true;
  const auto film = filmy_.find(kawalek->plik);
  // A film that isn't open yet doesn't count as empty: its picture may still come.
  return film != filmy_.end() && film->second.film.bezObrazu();
}

std::string SerwerObrazu::plikKamery(int ktora) const {
  return ktora == 0 ? model_.nagranie.projekt().zrodlo.value_or("")
                    : model_.kamery.listaKamer().at(static_cast<std::size_t>(ktora)).sciezka;
}

QImage SerwerObrazu::kamera(int ktora) const {
  const auto film = filmy_.find(plikKamery(ktora));
  return film == filmy_.end() ? QImage() : film->second.obraz;
}

std::optional<double> SerwerObrazu::rozjazd(double czas) const {
  const UrywekFilmu* const kawalek = plan_.pod(naOsi(czas));
  if (!kawalek) return std::nullopt;
  const auto film = filmy_.find(kawalek->plik);
  // Infinity means that another film is on the screen, or no picture yet. Otherwise the result has
  // a sign: negative if the picture is from before the asked time.
  if (film == filmy_.end() || &film->second != pokazany_ || !pokazany_->czas)
    return std::numeric_limits<double>::infinity();
  return *pokazany_->czas - naOsi(czas);
}

void SerwerObrazu::ustawJakosc(JakoscPodgladu jakosc) {
  if (std::exchange(jakosc_, jakosc) != jakosc) otworzPonownie();
}

void SerwerObrazu::otworzPonownie() {
  for (auto& [plik, ogladany] : filmy_) {
    const QImage dotad = ogladany.obraz;  // until there is a new one
    ogladany = otwarty(plik, ogladany.odPoczatku);
    ogladany.obraz = dotad;
  }
  pokazany_ = nullptr;
  // The new films know no pieces yet. This makes przygotujFilmy() hand them over again at the next
  // picture, though the plan is the same.
  wyslanyPlan_ = 0;
}

SerwerObrazu::Ogladany SerwerObrazu::otwarty(const std::string& plik, bool odPoczatku) const {
  return {odPoczatku, Film(plik, {static_cast<int>(jakosc_), odPoczatku})};
}

void SerwerObrazu::otworz(const std::string& plik, bool odPoczatku) {
  if (!plik.empty() && !filmy_.contains(plik)) filmy_.emplace(plik, otwarty(plik, odPoczatku));
}

void SerwerObrazu::odpocznij() {
  // The core is told once that nothing runs; pokaz() ends the rest.
  if (std::exchange(odpoczywa_, true)) return;
  rdzen::filmyGlowica({naOsi(model_.glowica.playhead()), false, 1}, 0);
}

// All cameras run along with the edit: their small pictures are seen beside the large one, and a
// key brings any of them there at once.
void SerwerObrazu::przygotujFilmy() {
  const std::uint64_t plan = plan_.wersja(), kolory = model_.tablice.wersja();
  const int kamer = model_.kamery.maMulticam() ? model_.kamery.ile() : 0;
  if (plan == wyslanyPlan_ && kolory == wyslaneKolory_ && kamer == kamer_) return;
  wyslanyPlan_ = plan;
  wyslaneKolory_ = kolory;
  kamer_ = kamer;

  std::map<std::string, std::vector<KawalekObrazuDto>> kawalki;
  std::map<std::string, std::vector<KolorObrazuDto>> barwy;
  const auto pokoloruj = [&](const std::string& plik, int nagranie, double od, double koniec) {
    if (const auto tablica = model_.tablice.plik(nagranie))
      barwy[plik].push_back({od, koniec, *tablica});
  };
  for (int i = 0; i < kamer; ++i) {
    otworz(plikKamery(i), i > 0);
    kawalki[plikKamery(i)] = kawalkiKamery(model_, i);
    pokoloruj(plikKamery(i), i, 0, std::numeric_limits<double>::infinity());
  }
  if (kamer == 0) {
    for (const UrywekFilmu& k : plan_.kawalki()) {
      otworz(k.plik, false);
      kawalki[k.plik].push_back({k.poczatek, k.koniec, k.zrodlo});
      pokoloruj(k.plik, k.nagranie, k.poczatek, k.koniec);
    }
  }
  for (auto& [plik, ogladany] : filmy_) {
    // A file that the edit no longer shows has no entry in the maps, and the lookup makes an empty
    // one. The film stays open but is left without pieces.
    ogladany.film.ustaw(std::move(kawalki[plik]), std::move(barwy[plik]));
    // Forgotten so that odswiez() takes the picture even at an unchanged time: its colours may be
    // others.
    ogladany.czas.reset();
  }
  pokazany_ = nullptr;  // its newest picture may be from before the change
  czasObrazu_.reset();
}

bool SerwerObrazu::Ogladany::odswiez(double teraz) {
  czeka = !film.gotowy(teraz) && !film.bezObrazu();  // asked first: it may come at any moment
  std::optional<KlatkaDto> klatka = film.klatka(teraz);
  if (!klatka) {
    // While the decoder is behind, the old picture stays. It is removed only when the film has
    // none for this time and none is awaited.
    if (obraz.isNull() || czeka) return false;
    obraz = {};
    czas.reset();
    return true;
  }
  if (czas == klatka->czas) return false;
  czas = klatka->czas;
  obraz = naObraz(std::move(*klatka));
  return true;
}

bool SerwerObrazu::pokaz(double czas, Odtwarzanie::Bieg bieg) {
  odpoczywa_ = false;
  // Opens films that are missing, so it must come before the search for the one under the
  // playhead.
  przygotujFilmy();
  czas = naOsi(czas);
  const UrywekFilmu* const kawalek = plan_.pod(czas);
  const auto naEkranie = kawalek ? filmy_.find(kawalek->plik) : filmy_.end();
  const Ogladany* const film = naEkranie == filmy_.end() ? nullptr : &naEkranie->second;
  rdzen::filmyGlowica({czas, bieg.gra, bieg.tempo}, film ? film->film.numer() : 0);
  bool inny = czeka_ = false;
  for (auto& [plik, ogladany] : filmy_) {
    // All films are asked, not just the large one, so the result is also true when a small camera
    // picture has changed.
    inny |= ogladany.odswiez(czas);
    czeka_ |= ogladany.czeka;
  }
  // The newest picture of another film may be an old one. While the playhead is dragged it is never
  // the right one, but better than one from further away.
  const auto daleko = [&](std::optional<double> obrazu) {
    return obrazu ? std::abs(*obrazu - czas) : std::numeric_limits<double>::infinity();
  };
  // Keeps the picture on the screen while the other film is behind, if the edit plays or the
  // other's picture is no nearer. With the playhead at 10 and a shown picture from 4, one from 9
  // is taken and one from 2 is not. A film without a picture is infinitely far, so it doesn't win
  // either.
  if (!film ||
      (film != pokazany_ && film->czeka && (bieg.gra || daleko(film->czas) >= daleko(czasObrazu_))))
    return inny;
  inny |= std::exchange(pokazany_, film) != film;
  obraz_ = film->obraz;
  czasObrazu_ = film->czas;
  return inny;
}

}  // namespace muravel::interfejs
