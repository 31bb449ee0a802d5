/*
 * Opens a film in the core from a coroutine and then asks for its frames by the number received.
 * `Film` and the coroutine share one `Otwarty`, so either may end first. A plan set before the
 * film is open is kept there and sent once the number is known.
 */
#include "interface/odtwarzanie/film.h"

#include "interface/bridge/wywolania.h"
#include "interface/podstawy/bledy.h"
#include "platforma/pliki.h"

namespace muravel::interfejs {

// Shared with the coroutine that opens it: whoever is last closes the film in the core.
struct Film::Otwarty {
  std::optional<std::uint32_t> numer;
  bool bezObrazu = false;
  std::vector<KawalekObrazuDto> kawalki;
  std::vector<KolorObrazuDto> kolory;

  Otwarty() = default;
  Otwarty(const Otwarty&) = delete;
  Otwarty& operator=(const Otwarty&) = delete;
  ~Otwarty() {
    strzez([&] {
      if (numer) std::ignore = rdzen::filmZamknij(Zycie::procesu(), *numer);
    });
  }
  void wyslij() const {
    if (numer) rdzen::filmPlan(*numer, kawalki, kolory);
  }
};

Film::Film(std::string plik, Opcje opcje) : otwarty_(std::make_shared<Otwarty>()) {
  uruchom(otworz(otwarty_, std::move(plik), opcje));
}

QCoro::Task<> Film::otworz(std::shared_ptr<Otwarty> film, std::string plik, Opcje opcje) {
  // Picture is assumed, so that a failed probe still leads to an attempt to open.
  Sonda sonda{.wideo = true};
  try {
    sonda = co_await rdzen::sonda(Zycie::procesu(), plik);
  } catch (const std::exception&) {
    // It has no sound, perhaps; opening it tells.
  }
  film->bezObrazu = !sonda.wideo;
  // A count of 1 means that the `Film` is gone and only this coroutine is left, so nothing needs
  // opening.
  if (film->bezObrazu || film.use_count() == 1) co_return;
  try {
    film->numer = co_await rdzen::filmOtworz(
        Zycie::procesu(), plik,
        OpcjeFilmu{static_cast<std::uint32_t>(opcje.najszerzej), opcje.odPoczatku});
    // Sends what `ustaw` stored while there was no number yet.
    film->wyslij();
  } catch (const std::exception&) {
    film->bezObrazu = true;
    // One that is away is missing in the whole editor, which says so.
    if (film.use_count() > 1 && istnieje(plik)) throw;
  }
}

void Film::ustaw(std::vector<KawalekObrazuDto> kawalki, std::vector<KolorObrazuDto> kolory) {
  otwarty_->kawalki = std::move(kawalki);
  otwarty_->kolory = std::move(kolory);
  otwarty_->wyslij();
}

std::optional<KlatkaDto> Film::klatka(double czas) const {
  return otwarty_->numer ? rdzen::filmKlatka(*otwarty_->numer, czas) : std::nullopt;
}

bool Film::gotowy(double czas) const {
  return otwarty_->numer && rdzen::filmGotowy(*otwarty_->numer, czas);
}

bool Film::bezObrazu() const { return otwarty_->bezObrazu; }

std::uint32_t Film::numer() const { return otwarty_->numer.value_or(0); }

QImage naObraz(KlatkaDto klatka) {
  using Dane = decltype(klatka.dane);
  const auto szerokosc = static_cast<int>(klatka.szerokosc),
             wysokosc = static_cast<int>(klatka.wysokosc);
  // QImage doesn't copy the pixels, so they move to the heap, and the function below deletes them
  // when the last image sharing them goes. A row takes 4 bytes a pixel: 7680 for a width of 1920.
  auto* const dane = new Dane(std::move(klatka.dane));
  return {dane->data(),
          szerokosc,
          wysokosc,
          4 * szerokosc,
          QImage::Format_RGB32,
          [](void* d) { delete static_cast<Dane*>(d); },
          dane};
}

}  // namespace muravel::interfejs
