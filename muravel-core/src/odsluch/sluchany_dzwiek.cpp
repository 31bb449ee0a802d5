/*
 * Builds the sound source that an edit is cut from, and the function that sets track volumes where
 * there are tracks to mix. Tracks that the caller gives come first; otherwise several clips are
 * spliced, and a single recording is read as it is, through ffmpeg, or from sound extracted to WAV
 * files. The result has to have the sample rate of the project's analysis.
 */
#include "odsluch/sluchany_dzwiek.h"

#include <fmt/format.h>

#include <algorithm>

#include "audio/miks.h"
#include "audio/wav.h"
#include "media/sciezki_nagrania.h"
#include "project/material.h"
#include "project/otwarte.h"
#include "wspolne/liczby.h"
#include "wspolne/slyszalne.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

// A file that can't be read any more is silent: listening to the rest goes on.
class BezAwarii : public ZrodloDzwieku {
 public:
  explicit BezAwarii(std::unique_ptr<ZrodloDzwieku> dzwiek) : dzwiek_(std::move(dzwiek)) {}

  std::size_t kanalow() const override { return dzwiek_->kanalow(); }
  std::uint32_t czestotliwosc() const override { return dzwiek_->czestotliwosc(); }
  std::int64_t ramek() const override { return dzwiek_->ramek(); }

  Kanaly czytaj(std::int64_t od, std::int64_t ile) override {
    try {
      return dzwiek_->czytaj(od, ile);
    } catch (const Blad&) {
      // Silence with the source's channel count, for as many frames as `istniejacy` gives for the
      // range. Exceptions other than a `Blad` pass through.
      const auto ramek = static_cast<std::size_t>(istniejacy(od, ile).ile);
      return Kanaly(kanalow(), std::vector<float>(ramek));
    }
  }

 private:
  std::unique_ptr<ZrodloDzwieku> dzwiek_;
};

std::unique_ptr<ZrodloDzwieku> z_wavu(const fs::path& wav) {
  // The reader is built before it is wrapped, so a failure to open the file still throws here;
  // only later reads turn silent.
  return std::make_unique<BezAwarii>(std::make_unique<CzytnikWav>(wav));
}

template <class Z>
SluchanyDzwiek ze_sciezkami(std::string opis, std::unique_ptr<Z> zrodlo) {
  // Taken before the pointer is moved: the object itself stays where it is, so the reference holds
  // for as long as `zrodlo` lives. `ustaw_glosnosci` mustn't be called after that.
  Z& sciezki = *zrodlo;
  return {.opis = std::move(opis),
          .zrodlo = std::move(zrodlo),
          .ustaw_glosnosci = [&sciezki](auto gain) { sciezki.ustaw_glosnosci(gain); }};
}

SluchanyDzwiek mikser(std::string opis, const std::vector<ZrodloMiksu>& sciezki,
                      std::int64_t ramek) {
  std::vector<Miks::Wejscie> wejscia;
  std::size_t kanalow = 1;
  for (const ZrodloMiksu& sciezka : sciezki) {
    auto zrodlo = z_wavu(sciezka.sciezka);
    // The first track sets the rate for the others.
    const std::uint32_t tempo =
        wejscia.empty() ? zrodlo->czestotliwosc() : wejscia.front().zrodlo->czestotliwosc();
    // Silent, but in its place: later gains come in the order of all tracks.
    if (zrodlo->czestotliwosc() != tempo)
      zrodlo = std::make_unique<DzwiekWPamieci>(Dzwiek{Kanaly(1), tempo});
    // One channel at least and two at most: a mono track and one with six channels give a stereo
    // mix.
    kanalow = std::max(kanalow, std::min<std::size_t>(zrodlo->kanalow(), 2));
    wejscia.push_back({std::move(zrodlo), sciezka.gain});
  }
  return ze_sciezkami(std::move(opis), std::make_unique<Miks>(std::move(wejscia), kanalow, ramek));
}

// How loud the edit has every track of the recording.
std::vector<float> glosnosci_sciezek(const ZnalezionyProjekt& projekt, const OpisMediow& opis) {
  std::vector<float> glosnosci(opis.dzwiek.size(), 1.0F);
  const auto montaz = wczytaj_montaz(projekt);
  if (!montaz) return glosnosci;
  std::vector<Sciezka> sciezki = montaz->sciezki;
  // Removed before `Slyszalne` is built, so it is given only tracks that this recording has.
  std::erase_if(sciezki, [&](const Sciezka& sciezka) {  // of a recording that this one replaced
    return std::ranges::find(opis.dzwiek, sciezka.trackID, &StrumienAudio::indeks) ==
           opis.dzwiek.end();
  });
  const Slyszalne slychac(sciezki);
  // Keeps the order of the recording's streams, so `glosnosci[i]` belongs to `opis.dzwiek[i]`. A
  // stream that the edit doesn't list plays at 1, one that isn't to be heard at 0.
  std::ranges::transform(opis.dzwiek, glosnosci.begin(), [&](const StrumienAudio& strumien) {
    const auto sciezka = std::ranges::find(sciezki, strumien.indeks, &Sciezka::trackID);
    if (sciezka == sciezki.end()) return 1.0F;
    return slychac(*sciezka) ? sciezka->gain : 0.0F;
  });
  return glosnosci;
}

SluchanyDzwiek wprost_z_nagrania(const fs::path& nagranie, const OpisMediow& opis,
                                 const std::vector<float>& glosnosci, std::int64_t ramek) {
  std::vector<std::int32_t> strumienie;
  for (const StrumienAudio& strumien : opis.dzwiek) strumienie.push_back(strumien.indeks);
  auto sciezki = std::make_unique<SciezkiNagrania>(nagranie, strumienie, ramek);
  // One stream gets no `ustaw_glosnosci`, so `ma_sciezki` is false and commands for track volumes
  // do nothing.
  if (strumienie.size() == 1) return {.opis = "ffmpeg ze źródła", .zrodlo = std::move(sciezki)};
  sciezki->ustaw_glosnosci(glosnosci);
  return ze_sciezkami(fmt::format("ffmpeg, {} ścieżek z jednego otwarcia", strumienie.size()),
                      std::move(sciezki));
}

SluchanyDzwiek z_nagrania(const ZnalezionyProjekt& projekt, std::int64_t ramek) {
  const fs::path nagranie = sprawdz_zrodlo(projekt);
  const OpisMediow opis = sonduj_dzwiek(nagranie);
  const std::size_t ile = opis.dzwiek.size();
  const OpcjeDekodowania opcje{.bez_przerw = bez_przerw(projekt, opis)};
  // Reading straight from the recording is ruled out when `bez_przerw` is needed; the sound then
  // comes from an extracted WAV, unless a single-track recording is one already.
  const bool wprost = !opcje.bez_przerw && czytelny_wprost(nagranie);
  if (ile < 2) {
    if (jest_wav(nagranie)) return {.opis = "PCM źródła", .zrodlo = z_wavu(nagranie)};
    if (wprost) return wprost_z_nagrania(nagranie, opis, {}, ramek);
    return {.opis = "wypakowany PCM", .zrodlo = z_wavu(wav_nagrania(projekt))};
  }
  const std::vector<float> glosnosci = glosnosci_sciezek(projekt, opis);
  if (wprost) return wprost_z_nagrania(nagranie, opis, glosnosci, ramek);
  std::vector<ZrodloMiksu> sciezki;
  for (std::size_t i = 0; i < ile; ++i)
    sciezki.push_back(
        {wav_sciezki(nagranie, opis, opis.dzwiek[i].indeks, opcje).string(), glosnosci[i]});
  return mikser(fmt::format("mikser {} wypakowanych ścieżek", ile), sciezki, ramek);
}

}  // namespace

SluchanyDzwiek dzwiek_do_sluchania(const ZnalezionyProjekt& projekt,
                                   const std::vector<ZrodloMiksu>& sciezki) {
  const auto analiza = analiza_projektu(projekt);
  const auto ramek = najblizsza_calkowita(analiza->duration * double(analiza->sampleRate));
  SluchanyDzwiek dzwiek = [&]() -> SluchanyDzwiek {
    if (!sciezki.empty())
      return mikser(fmt::format("mikser {} ścieżek", sciezki.size()), sciezki, ramek);
    if (projekt.klipy.size() < 2) return z_nagrania(projekt, ramek);
    return {.opis = fmt::format("sklejka {} klipów", projekt.klipy.size()),
            .zrodlo = std::make_unique<BezAwarii>(dzwiek_projektu(projekt, {}))};
  }();
  // `ramek` was counted at the analysis's rate: 480000 frames are 10 s at 48000 Hz, but 10.9 s at
  // 44100 Hz.
  if (dzwiek.zrodlo->czestotliwosc() != analiza->sampleRate)
    throw Blad(fmt::format("tempo dźwięku {} Hz, analiza {} Hz", dzwiek.zrodlo->czestotliwosc(),
                           analiza->sampleRate));
  return dzwiek;
}

}  // namespace muravel
