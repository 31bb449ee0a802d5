/*
 * Opens recordings as sources read by position and joins them, side by side or in sequence.
 * `wczytaj_zrodlo_miksu` puts them into a Miks, which reads and adds them only when a span is
 * asked for; `zmiksuj` copies them in turn through one PisarzWav. A Miks of a single source also
 * serves to change its number of channels. Sources are handed on by moving their pointers, so what
 * is needed of one is asked before the move.
 */
#include "audio/miks.h"

#include <algorithm>
#include <optional>

#include <fmt/format.h>

#include "audio/wav.h"
#include "media/blad_mediow.h"
#include "media/robocze.h"
#include "wspolne/bledy.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

// A recording to read by position. What isn't a WAV file at that rate is decoded into one first,
// which vanishes with its reader.
std::unique_ptr<ZrodloDzwieku> otworz(const fs::path& plik, const OpcjeDekodowania& opcje) {
  try {
    auto czytnik = std::make_unique<CzytnikWav>(plik);
    // Without a wanted rate, a WAV file at any rate will do. One at the wrong rate leaves the try
    // block and is decoded like another format.
    if (opcje.czestotliwosc.value_or(czytnik->czestotliwosc()) == czytnik->czestotliwosc())
      return czytnik;
  } catch (const Blad&) {  // another format
  }
  const fs::path wav = sciezka_tymczasowa(katalog_roboczy() / nazwa_pliku(plik));
  zapisz_dzwiek_jako_wav(plik, wav, opcje);
  auto czytnik = std::make_unique<CzytnikWav>(wav);
  // The reader already holds the file open, so on a Unix system its contents stay readable until
  // the reader is gone. The removal has to come after the opening.
  fs::remove(wav);
  return czytnik;
}

// The same sound with another number of channels.
std::unique_ptr<ZrodloDzwieku> z_kanalami(std::unique_ptr<ZrodloDzwieku> dzwiek,
                                          std::size_t kanalow) {
  const std::int64_t ramek = dzwiek->ramek();
  std::vector<Miks::Wejscie> wejscia;
  wejscia.push_back({std::move(dzwiek)});
  return std::make_unique<Miks>(std::move(wejscia), kanalow, ramek);
}

BladKlipow nie_ma_czego_zlozyc() { return BladKlipow(bledy::nic_do_zlozenia); }

}  // namespace

Kanaly Miks::czytaj(std::int64_t od, std::int64_t ile) {
  const Odcinek odcinek = istniejacy(od, ile);
  // Starts as silence, so where a source ends early and yields fewer frames, the rest of the span
  // needs no further work.
  Kanaly miks(kanalow_, std::vector<float>(static_cast<std::size_t>(odcinek.ile)));
  for (const auto& [zrodlo, gain] : wejscia_) {
    if (gain == 0) continue;
    domiksuj(miks, 0, widok(zrodlo->czytaj(odcinek.od, odcinek.ile)), gain);
  }
  return miks;
}

void Miks::ustaw_glosnosci(std::span<const float> gain) {
  for (std::size_t i = 0; i < wejscia_.size(); ++i)
    wejscia_[i].gain = i < gain.size() ? gain[i] : 0;
}

std::unique_ptr<ZrodloDzwieku> wczytaj_zrodlo_miksu(std::span<const ZrodloMiksu> zrodla,
                                                    const Przerwanie& przerwanie,
                                                    DlugoscMiksu dlugosc) {
  if (zrodla.empty()) return std::make_unique<DzwiekWPamieci>(Dzwiek{});
  std::vector<Miks::Wejscie> wejscia;
  OpcjeDekodowania opcje{.przerwanie = przerwanie};
  for (const ZrodloMiksu& zrodlo : zrodla) {
    wejscia.push_back({otworz(zrodlo.sciezka, opcje), zrodlo.gain});
    // The first recording opens at its own rate, which is then asked of those after it.
    opcje.czestotliwosc = wejscia.front().zrodlo->czestotliwosc();
  }
  if (wejscia.size() == 1 && wejscia.front().gain == 1) return std::move(wejscia.front().zrodlo);
  // On the right channel of another track somebody else may speak, as playback lets hear.
  std::size_t kanalow = wejscia.front().zrodlo->kanalow();
  // Others add at most a second channel: mono first with six channels beside it gives 2, while six
  // channels first stay 6. A source at gain 0 doesn't count.
  for (const auto& [zrodlo, gain] : wejscia)
    if (gain != 0) kanalow = std::max(kanalow, std::min<std::size_t>(zrodlo->kanalow(), 2));
  std::int64_t ramek = wejscia.front().zrodlo->ramek();
  if (dlugosc == DlugoscMiksu::najdluzszego)
    for (const auto& wejscie : wejscia) ramek = std::max(ramek, wejscie.zrodlo->ramek());
  return std::make_unique<Miks>(std::move(wejscia), kanalow, ramek);
}

void zapisz_zrodlo_wav(std::span<const ZrodloMiksu> zrodla, const fs::path& cel,
                       DlugoscMiksu dlugosc) {
  const auto miks = wczytaj_zrodlo_miksu(zrodla, {}, dlugosc);
  // The sound made from an empty list is caught here too: it has no frames and a rate of 0.
  if (miks->ramek() == 0 || miks->czestotliwosc() == 0) throw nie_ma_czego_zlozyc();
  zapisz_wav(*miks, FormatProbek::zmiennoprzecinkowe32, cel);
}

std::unique_ptr<ZrodloDzwieku> stereo_czy_mono(std::unique_ptr<ZrodloDzwieku> dzwiek,
                                               const Przerwanie& przerwanie) {
  if (dzwiek->kanalow() != 2) return dzwiek;
  double energia = 0, roznica = 0;
  for (std::int64_t od = 0; od < dzwiek->ramek(); od += ramek_na_raz) {
    przerwanie.sprawdz();
    const Kanaly kanaly = dzwiek->czytaj(od, ramek_na_raz);
    for (std::size_t i = 0; i < kanaly[0].size(); ++i) {
      const double lewy = kanaly[0][i], prawy = kanaly[1][i];
      energia += lewy * lewy;
      roznica += (lewy - prawy) * (lewy - prawy);
    }
  }
  // The difference may hold a millionth of the left channel's energy, 60 dB below it: 0.0001 for
  // an energy of 100. Pure silence stays stereo. The mono result is the left channel, not the
  // mean, as a Miks of one channel takes the first.
  const bool jednakowe = energia > 0 && roznica <= 1e-6 * energia;
  return jednakowe ? z_kanalami(std::move(dzwiek), 1) : std::move(dzwiek);
}

PolaczoneKlipy zmiksuj(std::span<const fs::path> klipy, const fs::path& cel,
                       const Przerwanie& przerwanie) {
  PolaczoneKlipy polaczone;
  std::vector<std::unique_ptr<ZrodloDzwieku>> dzwieki;
  std::uint64_t ramek = 0;
  for (const fs::path& klip : klipy) {
    auto dzwiek = otworz(klip, {});
    // Skipped before rates are compared, so an empty clip neither sets the rate nor fails by it.
    if (dzwiek->ramek() == 0) continue;
    if (dzwieki.empty()) polaczone.czestotliwosc = dzwiek->czestotliwosc();
    if (dzwiek->czestotliwosc() != polaczone.czestotliwosc)
      throw BladKlipow(bledy::inne_tempo,
                       {nazwa_pliku(klip), std::to_string(dzwiek->czestotliwosc()),
                        std::to_string(polaczone.czestotliwosc)});
    polaczone.kanalow = std::max(polaczone.kanalow, dzwiek->kanalow());
    const std::uint64_t poczatek = ramek;
    ramek += static_cast<std::uint64_t>(dzwiek->ramek());
    // Clips of 100 and 50 frames get 0 to 100 and 100 to 150: `koniec` is the frame after the
    // last.
    polaczone.klipy.push_back({nazwa_pliku(klip), poczatek, ramek});
    dzwieki.push_back(std::move(dzwiek));
  }
  if (dzwieki.empty()) throw nie_ma_czego_zlozyc();
  // Created only after the loop, since it needs the greatest channel count and the sum of all
  // frames.
  PisarzWav pisarz(cel, {polaczone.kanalow, polaczone.czestotliwosc}, ramek);
  for (auto& dzwiek : dzwieki)
    pisarz.dopisz(*z_kanalami(std::move(dzwiek), polaczone.kanalow), przerwanie);
  pisarz.zakoncz();
  return polaczone;
}

}  // namespace muravel
