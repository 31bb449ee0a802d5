/*
 * Times speech recognition on the processor and on the graphics cards worth measuring, then names
 * the device to use. `dobierz_wykonanie` supplies the real cards and models, `pomiar_wykonania`
 * runs the given measure once per device, and `wybierz_wykonanie` decides from the collected
 * results. Which card a measure uses is not an argument: it is set through `ustaw_karte_dml`
 * beforehand, so the devices must be measured one after another.
 */
#include "muravel-ffi/src/api/wykonanie.h"

#include <fmt/format.h>

#include <algorithm>
#include <chrono>

#include "asr/pomiar.h"
#include "model/foldery.h"
#include "support/srodowisko.h"
#include "wspolne/dziennik.h"

namespace muravel::api {
namespace {

constexpr const char *whisper = "whisper", *parakeet = "parakeet", *procesor = "cpu";

std::vector<KartaGraficzna> mierzone(std::span<const KartaGraficzna> karty) {
  return srodowisko().dobor_wszystkie.ustawiona() ? karty_d3d12(karty) : karty_mocne(karty);
}

// Puts the card back that models ran on before.
class PoprzedniaKarta {
 public:
  PoprzedniaKarta() = default;
  PoprzedniaKarta(const PoprzedniaKarta&) = delete;
  ~PoprzedniaKarta() { ustaw_karte_dml(karta_); }

 private:
  // Read when the object is made, so it must exist before the first `ustaw_karte_dml` of a
  // measurement.
  std::optional<std::uint32_t> karta_ = karta_dml();
};

}  // namespace

std::uint32_t kart_do_pomiaru() { return std::uint32_t(mierzone(wylicz_karty()).size()); }
std::string odcisk_kart() { return zlacz_odciski_kart(wylicz_karty()); }
std::string co_mierzy() { return whisper_dostepny(foldery_whispera()) ? whisper : parakeet; }

DoborWykonania dobierz_wykonanie() {
  // Asked once, so that every device is timed with the same model and the results can be compared.
  const std::string co = co_mierzy();
  return pomiar_wykonania(co, wylicz_karty(), [&](Urzadzenie urzadzenie) {
    return co == whisper ? zmierz(wczytaj_whisper(foldery_whispera(), urzadzenie))
                         : zmierz(wczytaj_parakeet(folder_parakeeta(foldery_modeli()), urzadzenie));
  });
}

DoborWykonania pomiar_wykonania(std::string co, std::span<const KartaGraficzna> karty,
                                const MiaraUrzadzenia& zmierz) {
  const PoprzedniaKarta poprzednia;
  std::vector<WynikDoboru> wyniki;
  const auto dodaj = [&](std::string_view opis, Urzadzenie urzadzenie, WynikDoboru wynik) {
    const auto poczatek = std::chrono::steady_clock::now();
    try {
      wynik.sekundy = zmierz(urzadzenie);
    } catch (const std::exception& blad) {
      // A device that fails stays in the results with its error and no time, and the remaining
      // ones are still measured.
      wynik.blad = blad.what();
    }
    const std::chrono::duration<double> razem = std::chrono::steady_clock::now() - poczatek;
    dziennik("dobór ({}): {} {} s/min (z wczytaniem {:.1f} s)", co, opis,
             wynik.sekundy ? fmt::format("Ok({})", *wynik.sekundy)
                           : fmt::format("Err({:?})", *wynik.blad),
             razem.count());
    wyniki.push_back(std::move(wynik));
  };

  dodaj("CPU", Urzadzenie::procesor, {.urzadzenie = procesor, .nazwa = "CPU"});
  for (const KartaGraficzna& karta : mierzone(karty)) {
    ustaw_karte_dml(karta.indeks);
    dodaj(fmt::format("{} (DXGI {})", karta.opis, karta.indeks), Urzadzenie::karta,
          {.urzadzenie = fmt::format("dml:{}", karta.indeks), .nazwa = karta.opis});
  }
  std::string wybor = wybierz_wykonanie(wyniki);
  // The fingerprint covers all cards given, also those that `mierzone` left out.
  return {.wybor = std::move(wybor),
          .wyniki = std::move(wyniki),
          .odcisk = zlacz_odciski_kart(karty),
          .co = std::move(co)};
}

std::string wybierz_wykonanie(std::span<const WynikDoboru> wyniki) {
  const auto cpu = std::ranges::find(wyniki, procesor, &WynikDoboru::urzadzenie);
  // Without a time for the processor there is nothing to compare with, so no card can win.
  if (cpu == wyniki.end() || !cpu->sekundy) return procesor;
  const WynikDoboru* najlepszy = &*cpu;
  // With 10 s on the processor a card at 8 s qualifies (8 * 1.25 = 10), one at 8.1 s doesn't
  // (10.125). Of equally fast cards the first stays.
  for (const WynikDoboru& wynik : wyniki)
    if (wynik.sekundy && *wynik.sekundy * 1.25 <= *cpu->sekundy &&
        *wynik.sekundy < *najlepszy->sekundy)
      najlepszy = &wynik;
  return najlepszy->urzadzenie;
}

}  // namespace muravel::api
