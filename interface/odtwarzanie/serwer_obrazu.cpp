#include "interface/odtwarzanie/serwer_obrazu.h"

#include "interface/bridge/wywolania.h"

namespace muravel::interfejs {

// At the end of the edit its last picture stays.
double SerwerObrazu::naOsi(double czas) const {
  return std::min(czas, std::max(model_.segments().editedDuration() - 0.04, 0.0));
}

bool SerwerObrazu::pusto(double czas) const {
  const KawalekObrazu* const kawalek = plan_.pod(naOsi(czas));
  if (!kawalek || model_.kamery.czernKamer()) return true;
  const auto film = filmy_.find(kawalek->plik);
  return film != filmy_.end() && film->second.bezObrazu();
}

void SerwerObrazu::ustawJakosc(JakoscPodgladu jakosc) {
  if (std::exchange(jakosc_, jakosc) == jakosc) return;
  filmy_.clear();
  pokazana_ = {};
  wyslanyPlan_ = 0;
}

void SerwerObrazu::przygotujFilmy() {
  const std::uint64_t plan = plan_.wersja(), kolory = model_.tablice.wersja();
  const int kamer = model_.kamery.ile();
  if (plan == wyslanyPlan_ && kolory == wyslaneKolory_ && kamer == kamer_) return;
  wyslanyPlan_ = plan;
  wyslaneKolory_ = kolory;
  kamer_ = kamer;
  pokazana_ = {};

  const auto dalszaKamera = [&](const std::string& plik) {  // what `KameraInfo::off` speaks of
    const auto& kamery = model_.kamery.listaKamer();
    const auto kamera = std::ranges::find(kamery, plik, &KameraInfo::sciezka);
    return kamera != kamery.end() && kamera != kamery.begin();
  };
  const auto otworz = [&](const std::string& plik) {
    filmy_.try_emplace(plik, plik,
                       Film::Opcje{.dzielnik = static_cast<int>(jakosc_),
                                   .najmniej = 640,
                                   .odPoczatku = dalszaKamera(plik)});
  };
  for (const std::string& plik : plan_.pliki()) otworz(plik);
  if (model_.kamery.maMulticam())  // a key shows any of them at once
    for (const KameraInfo& kamera : model_.kamery.listaKamer())
      if (!kamera.sciezka.empty()) otworz(kamera.sciezka);

  const std::vector<KolorObrazuDto> barwy = model_.tablice.zakresy();
  for (auto& [plik, film] : filmy_) {
    std::vector<KawalekObrazuDto> kawalki;
    for (const KawalekObrazu& k : plan_.kawalki())
      if (k.plik == plik) kawalki.push_back({k.poczatek, k.koniec, k.zrodlo});
    film.ustaw(std::move(kawalki), barwy);
  }
}

bool SerwerObrazu::pokaz(double czas, Odtwarzanie::Bieg bieg) {
  przygotujFilmy();
  czas = naOsi(czas);
  rdzen::filmyGlowica({czas, bieg.gra, bieg.tempo});
  const KawalekObrazu* const kawalek = plan_.pod(czas);
  const Film* const film = kawalek ? &filmy_.at(kawalek->plik) : nullptr;
  czeka_ = film && !film->gotowy(czas) && !film->bezObrazu();
  // The newest picture of another film is an old one.
  if (!film || (czeka_ && film != pokazana_.film)) return false;
  std::optional<KlatkaDto> klatka = film->klatka(czas);
  if (!klatka || pokazana_ == Pokazana{film, klatka->czas}) return false;
  pokazana_ = {film, klatka->czas};
  obraz_ = naObraz(std::move(*klatka));
  return true;
}

}  // namespace muravel::interfejs
