/*
 * Gives each recording a WAV file with the timeline's rate and number of frames, so that equal
 * sample numbers mean equal moments. The project functions collect the source paths, and
 * uloz_sciezki_na_osi then builds one Ukladanie, whose constructor settles rate, length, order and
 * the filling of holes before any track is made. Each track gets a file name hashed from what its
 * content depends on, and is written only if no fitting file has that name. Sources, descriptions
 * and recordings share one numbering throughout.
 */
#include "synchro/na_osi.h"

#include <fmt/format.h>

#include <algorithm>
#include <bit>
#include <mutex>
#include <utility>

#include "audio/wav.h"
#include "media/robocze.h"
#include "project/biblioteka.h"
#include "project/material.h"
#include "project/otwarte.h"
#include "support/fnv1a.h"
#include "synchro/kamery.h"
#include "synchro/przelicznik_osi.h"
#include "wspolne/bledy.h"
#include "wspolne/dziennik.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

// One placement of all recordings.
class Ukladanie {
 public:
  explicit Ukladanie(const NagraniaDoOsi& nagrania);

  // Positions of the recordings that have a place in time: those used for cutting first.
  const std::vector<std::size_t>& kolejnosc() const { return kolejnosc_; }
  SciezkaNaOsi uloz(std::size_t nr) const;
  std::uint32_t czestotliwosc() const { return czestotliwosc_; }
  std::int64_t ramek() const { return ramek_; }

 private:
  ZakresProbek zasieg(std::size_t nr) const;
  fs::path plik_na_osi(std::size_t nr) const;
  bool gotowy(const fs::path& plik) const;
  std::unique_ptr<ZrodloDzwieku> dzwiek_odniesienia() const;
  void zapisz(std::size_t nr, const fs::path& plik) const;

  // Held by reference: the caller's recordings have to outlive this object.
  const NagraniaDoOsi& nagrania_;
  std::vector<OpisMediow> opisy_;
  std::size_t nr_odniesienia_;
  fs::path odniesienie_;  // its sound
  std::uint32_t czestotliwosc_;
  std::int64_t ramek_;
  std::vector<std::size_t> kolejnosc_;
  std::optional<std::size_t> z_dziurami_;  // whose holes the reference's sound fills
  std::vector<ZakresProbek> obok_;         // where others of the cut run, and that one doesn't
};

Ukladanie::Ukladanie(const NagraniaDoOsi& nagrania) : nagrania_(nagrania) {
  const std::vector<PlikSynchro>& pliki = nagrania.pliki;
  const auto obraz = std::ranges::find(pliki, true, &PlikSynchro::obraz);
  // Without a recording marked as the picture there is no timeline to place the others on.
  if (obraz == pliki.end()) throw Blad(bledy::za_malo_do_synchronizacji);
  nr_odniesienia_ = obraz - pliki.begin();
  // A recording without a source gets a blank description, which keeps the numbering. Such a one
  // has no sound track to ask about, so zasieg() and uloz() are called only for those with a
  // source.
  for (const fs::path& zrodlo : nagrania.zrodla)
    opisy_.push_back(zrodlo.empty() ? OpisMediow{} : sonduj_z_dlugoscia(zrodlo));
  odniesienie_ = wav_do_synchro(nagrania.zrodla[nr_odniesienia_], opisy_[nr_odniesienia_]);
  const CzytnikWav dzwiek(odniesienie_);
  czestotliwosc_ = nagrania.czestotliwosc.value_or(dzwiek.czestotliwosc());
  // The reference's length counted at the timeline's rate: 480000 frames at 48000 Hz are 441000 at
  // 44100 Hz.
  const std::int64_t dlugosc = dzwiek.ramek() * czestotliwosc_ / dzwiek.czestotliwosc();
  // The reference's own length when the project was made. A damaged description may claim any,
  // which would fill the disk.
  const std::int64_t zapas = std::int64_t{60} * czestotliwosc_,
                     probek = nagrania.probek.value_or(0);
  // The project's count holds if it is positive and at most a minute longer than the decoded
  // sound, which is 2880000 samples at 48000 Hz. Otherwise the decoded length does.
  ramek_ = probek > 0 && probek <= dlugosc + zapas ? probek : dlugosc;

  for (std::size_t i = 0; i < pliki.size(); ++i)
    if (mapa_czasu(pliki[i])) kolejnosc_.push_back(i);
  // Stable, so the project's order remains within both groups. The search for a recorder below
  // depends on it when several would do.
  std::ranges::stable_partition(kolejnosc_, [&](std::size_t i) { return pliki[i].doCiecia; });
  const auto slychac = [&](std::size_t i) {
    return pliki[i].doCiecia && !nagrania.zrodla[i].empty();
  };
  const auto rejestrator = std::ranges::find_if(
      kolejnosc_, [&](std::size_t i) { return slychac(i) && !pliki[i].obraz; });
  // Nothing is filled when that is switched off, when the reference's sound is itself used for
  // cutting, or when no separate recorder is.
  if (!nagrania.wypelnij_dziury || obraz->doCiecia || rejestrator == kolejnosc_.end()) return;
  z_dziurami_ = *rejestrator;
  // Ranges can be worked out only from here on, as zasieg() reads the descriptions, the rate and
  // the length set above.
  const ZakresProbek wlasny = zasieg(*rejestrator);
  for (const std::size_t i : kolejnosc_) {
    if (!slychac(i)) continue;
    const ZakresProbek inny = zasieg(i);
    // Keeps the whole range of a recording that starts earlier or ends later than the recorder.
    // One that lies within it adds nothing, and neither does the recorder itself.
    if (inny.poczatek < wlasny.poczatek || inny.koniec > wlasny.koniec) obok_.push_back(inny);
  }
}

ZakresProbek Ukladanie::zasieg(std::size_t nr) const {
  const OpisMediow& opis = opisy_[nr];
  // The sound may begin later than the file, and the map counts from the sound's first sample: a
  // file of 60 s whose sound starts at 0.5 s covers 59.5 s. The map exists, because only
  // recordings that have one get into kolejnosc_.
  return zakres_na_osi(opis.trwanie - opis.dzwiek.front().poczatek,
                       *mapa_czasu(nagrania_.pliki[nr]), czestotliwosc(), ramek_);
}

// The name follows from everything that the content depends on.
fs::path Ukladanie::plik_na_osi(std::size_t nr) const {
  const fs::path& zrodlo = nagrania_.zrodla[nr];
  Fnv1a klucz;
  klucz.dodaj(klucz_zrodla(zrodlo));
  // The exact bits are hashed, so even the smallest shift gives another name and a new file.
  klucz.dodaj(std::bit_cast<std::uint64_t>(*nagrania_.pliki[nr].off));
  klucz.dodaj(std::bit_cast<std::uint64_t>(*nagrania_.pliki[nr].s));
  klucz.dodaj(czestotliwosc(), 4);
  klucz.dodaj(ramek_);
  for (const auto& granica : {nagrania_.pliki[nr].zgodneOd, nagrania_.pliki[nr].zgodneDo})
    if (granica) klucz.dodaj(std::bit_cast<std::uint64_t>(*granica));
  // False for every recording when nothing is to be filled. Only the filled track depends on the
  // reference and on the other ranges, so the rest keep their files when those change.
  if (nr == z_dziurami_) {
    klucz.dodaj("dziury");
    klucz.dodaj(klucz_zrodla(nagrania_.zrodla[nr_odniesienia_]));
    for (const ZakresProbek& inny : obok_) {
      klucz.dodaj(inny.poczatek.nr);
      klucz.dodaj(inny.koniec.nr);
    }
  }
  return katalog_roboczy() /
         fmt::format("{}-{:016x}-os.wav", rdzen_pliku_roboczego(zrodlo), klucz.wynik());
}

bool Ukladanie::gotowy(const fs::path& plik) const {
  try {
    // Looks at the header alone; that the content fits is what the name stands for. An incomplete
    // file is refused and written again.
    const NaglowekWav naglowek = naglowek_wav(plik);
    return naglowek.kompletny() && naglowek.czestotliwosc == czestotliwosc() &&
           std::cmp_equal(naglowek.ramek(), ramek_);
  } catch (const Blad&) {  // there is none, or a damaged one
    return false;
  }
}

std::unique_ptr<ZrodloDzwieku> Ukladanie::dzwiek_odniesienia() const {
  auto dzwiek = std::make_unique<CzytnikWav>(odniesienie_);
  // At the timeline's rate the decoded file serves as it is. Otherwise it goes through a map with
  // off 0 and s 1, which moves nothing in time.
  if (dzwiek->czestotliwosc() == czestotliwosc_) return dzwiek;
  return std::make_unique<NaOsi>(std::move(dzwiek), MapaCzasu{}, czestotliwosc_, ramek_);
}

void Ukladanie::zapisz(std::size_t nr, const fs::path& plik) const {
  const MapaCzasu czas = *mapa_czasu(nagrania_.pliki[nr]);
  auto nagranie = std::make_unique<CzytnikWav>(wav_do_synchro(nagrania_.zrodla[nr], opisy_[nr]));
  // Measured on the decoded sound, and before the reader is handed over on the next line.
  const double trwanie = double(nagranie->ramek()) / nagranie->czestotliwosc();
  std::unique_ptr<ZrodloDzwieku> dzwiek =
      std::make_unique<NaOsi>(std::move(nagranie), czas, czestotliwosc(), ramek_);
  if (nr == z_dziurami_) {
    // Both sounds are on the timeline by now, so the reference can stand in at the same sample
    // numbers.
    auto wypelniony =
        std::make_unique<BezDziur>(std::move(dzwiek), dzwiek_odniesienia(),
                                   zakres_na_osi(trwanie, czas, czestotliwosc(), ramek_), obok_);
    if (wypelniony->sa_dziury())
      dziennik("synchro: dziury {} wypełnione dźwiękiem obrazu, wzmocnienie {:.2f}",
               nagrania_.pliki[nr].nazwa, wypelniony->wzmocnienie());
    dzwiek = std::move(wypelniony);
  }
  try {
    zapisz_wav(*dzwiek, FormatProbek::zmiennoprzecinkowe32, plik);
  } catch (const BladZapisuWav& blad) {
    // Callers get the error with the file's name in it, and the original one goes along.
    throw Blad(bledy::przy_pliku, {tekst_sciezki(plik)}, blad);
  }
}

SciezkaNaOsi Ukladanie::uloz(std::size_t nr) const {
  const fs::path plik = plik_na_osi(nr);
  if (!gotowy(plik)) zapisz(nr, plik);
  // The track's id comes from the recording's number, not from its turn: recording 2 is 1002
  // wherever it stands in the order. slychac_nagranie finds tracks by the same id.
  return {.nazwa = nagrania_.pliki[nr].nazwa,
          .plik = plik,
          .trackID = sciezka_dzwieku(nr),
          .doCiecia = nagrania_.pliki[nr].doCiecia,
          .wideo = opisy_[nr].obraz.has_value(),
          .zasieg = zasieg(nr)};
}

// A project that doesn't say whether to fill holes has them filled; one without a sample count
// takes the reference's length. The rate is that of the project's analysis.
UlozenieNaOsi uloz_z_plikow(const Projekt& projekt, std::vector<fs::path> zrodla) {
  return uloz_sciezki_na_osi(
      {.pliki = projekt.synchro.value_or(std::vector<PlikSynchro>{}),
       .zrodla = std::move(zrodla),
       .wypelnij_dziury = projekt.wypelnijDziury.value_or(true),
       .probek = projekt.probekOsi,
       .czestotliwosc = static_cast<std::uint32_t>(analiza_projektu(projekt.id)->sampleRate)});
}

}  // namespace

UlozenieNaOsi uloz_sciezki_na_osi(const NagraniaDoOsi& nagrania,
                                  const std::function<void(std::string_view, double)>& postep) {
  // One lock for all callers, held until the last track is done, so that two of them can't write
  // the same file at once.
  static std::mutex jedno_naraz;
  const std::lock_guard blokada(jedno_naraz);
  const Ukladanie ukladanie(nagrania);
  const std::vector<std::size_t>& kolejnosc = ukladanie.kolejnosc();
  UlozenieNaOsi wynik{{}, ukladanie.czestotliwosc(), ukladanie.ramek()};
  for (std::size_t k = 0; k < kolejnosc.size(); ++k) {
    if (nagrania.zrodla[kolejnosc[k]].empty()) continue;
    // This stage takes the share from 0.02 to 0.10: the third of four recordings reports 0.02 +
    // 0.08 · 2 / 4 = 0.06. Those skipped for want of a source count in it too.
    if (postep)
      postep(fmt::format("placing {}…", nagrania.pliki[kolejnosc[k]].nazwa),
             0.02 + 0.08 * double(k) / double(kolejnosc.size()));
    wynik.sciezki.push_back(ukladanie.uloz(kolejnosc[k]));
  }
  return wynik;
}

UlozenieNaOsi uloz_projekt_na_osi(const Projekt& projekt) {
  return uloz_z_plikow(projekt, pliki_synchro_projektu(projekt));
}

UlozenieNaOsi uloz_projekt_na_osi(const Projekt& projekt, const Montaz& montaz) {
  std::vector<fs::path> zrodla;
  for (std::size_t i = 0; i < projekt.synchro->size(); ++i) {
    const PlikSynchro& plik = (*projekt.synchro)[i];
    try {
      zrodla.push_back(otwieralne(plik.sciezka, plik.nazwa));
    } catch (const BladBiblioteki&) {
      // The reference is indispensable, and a heard recording would be missed; for these the error
      // goes on to the caller. Any other gets an empty path, which holds its position in the list.
      if (plik.obraz || slychac_nagranie(projekt, montaz, i)) throw;
      zrodla.emplace_back();
    }
  }
  return uloz_z_plikow(projekt, std::move(zrodla));
}

OpisMediow sonduj_z_dlugoscia(const fs::path& zrodlo) {
  OpisMediow opis = sonduj(zrodlo);
  // A positive length that wasn't guessed is taken as it is, which spares decoding the sound here.
  if (opis.trwanie > 0 && !opis.zgadniete) return opis;
  const NaglowekWav dzwiek = naglowek_wav(wav_do_synchro(zrodlo, opis));
  // The sound's start is added because a description's length counts from the start of the file;
  // zasieg() takes it off again. A start of 0.5 s and 480000 frames at 48000 Hz give 10.5 s.
  opis.trwanie =
      opis.dzwiek.front().poczatek + double(dzwiek.ramek()) / std::max(dzwiek.czestotliwosc, 1U);
  return opis;
}

// The first sound track listed is the one used, so the description has to have at least one.
fs::path wav_do_synchro(const fs::path& zrodlo, const OpisMediow& opis) {
  return wav_sciezki(zrodlo, opis, opis.dzwiek.front().indeks);
}

}  // namespace muravel
