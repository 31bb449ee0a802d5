/*
 * Turns a project into a sound that can be read at the edit's own positions. Recordings and clips
 * are probed, decoded to WAV in the work folder and, where there are several clips, joined into
 * one file. Names of work files are derived from their source and format, which lets later calls
 * find them. Since the edit counts in frames of the analysed sound, the rate must match the
 * analysis, and differences in length are evened out while reading, by a wrapper that shifts clips
 * and leaves silence at their ends.
 */
#include "project/material.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

#include "audio/miks.h"
#include "audio/wav.h"
#include "media/blad_mediow.h"
#include "media/robocze.h"
#include "project/otwarte.h"
#include "wspolne/bledy.h"
#include "wspolne/liczby.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

// A project with fewer than two clips has one source, the recording itself. Otherwise every clip
// needs a path, and the first one without it or that can't be opened ends the call.
std::vector<fs::path> sciezki_zrodel(const Projekt& projekt) {
  if (projekt.klipy.size() < 2) return {sprawdz_zrodlo(projekt)};
  std::vector<fs::path> sciezki;
  for (const Klip& klip : projekt.klipy) {
    if (!klip.sciezka) throw Blad(bledy::klip_bez_sciezki, {klip.nazwa});
    sciezki.push_back(otwieralne(klip.sciezka, klip.nazwa));
  }
  return sciezki;
}

// Every clip where the edit counts it: a copy of one may be a little longer or shorter than the
// file that was analysed, and the others stay in their places.
class NaSwoichMiejscach : public ZrodloDzwieku {
 public:
  // `w_dzwieku` tells where the clips lie in the sound.
  NaSwoichMiejscach(std::unique_ptr<ZrodloDzwieku> dzwiek, std::vector<Klip> klipy,
                    std::vector<Klip> w_dzwieku)
      : dzwiek_(std::move(dzwiek)), klipy_(std::move(klipy)), w_dzwieku_(std::move(w_dzwieku)) {}

  std::size_t kanalow() const override { return dzwiek_->kanalow(); }
  std::uint32_t czestotliwosc() const override { return dzwiek_->czestotliwosc(); }
  // The length comes from the edit, not from the sound, so there must be at least one clip and the
  // last must end last.
  std::int64_t ramek() const override { return klipy_.back().r1; }
  Kanaly czytaj(std::int64_t od, std::int64_t ile) override;

 private:
  std::unique_ptr<ZrodloDzwieku> dzwiek_;
  std::vector<Klip> klipy_, w_dzwieku_;
};

// Starts from silence and copies in the part of each clip that overlaps the request. Say the edit
// has clips at 0-100 and 100-200, and the sound has them at 0-90 and 90-195. Reading 0-200 takes
// 90 frames for the first and leaves 10 silent; the second is read from 90, 100 frames long, and
// its last 5 are ignored.
Kanaly NaSwoichMiejscach::czytaj(std::int64_t od, std::int64_t ile) {
  const Odcinek odcinek = istniejacy(od, ile);
  Kanaly wynik(kanalow(), std::vector<float>(static_cast<std::size_t>(odcinek.ile)));
  for (std::size_t i = 0; i < klipy_.size(); ++i) {
    const std::int64_t poczatek = std::max(odcinek.od, klipy_[i].r0);
    const std::int64_t koniec = std::min(odcinek.od + odcinek.ile, klipy_[i].r1);
    if (poczatek >= koniec) continue;
    // Added to a position in the edit, this gives the position in the sound.
    const std::int64_t przesuniecie = w_dzwieku_[i].r0 - klipy_[i].r0;
    // Where the clip's recorded sound ends, in the edit's positions.
    const std::int64_t nagrany = w_dzwieku_[i].r1 - przesuniecie;
    // The rate is the number of frames in one second: up to a second may be missing and stays
    // silent. The test looks only at the part asked for, so a shortened clip fails when its lost
    // end is read, not before.
    if (koniec > nagrany + czestotliwosc()) throw Blad(bledy::urwany_odczyt, {klipy_[i].nazwa});
    const Kanaly klip =
        dzwiek_->czytaj(poczatek + przesuniecie, std::min(koniec, nagrany) - poczatek);
    for (std::size_t k = 0; k < klip.size(); ++k)
      std::ranges::copy(klip[k], wynik[k].begin() + (poczatek - odcinek.od));
  }
  return wynik;
}

// The edit's positions reach to the end of the recording, also where the mix of its tracks is
// shorter, but not beyond what is left of the analysed one.
std::unique_ptr<ZrodloDzwieku> do_konca_nagrania(std::unique_ptr<ZrodloDzwieku> dzwiek,
                                                 const Projekt& projekt,
                                                 const std::optional<fs::path>& analizowana) {
  // The length that the edit counts: 10.5 s at 48000 Hz are 504000 frames. A sound at least that
  // long needs no wrapper.
  const auto ramek = najblizsza_calkowita(projekt.trwanie * double(dzwiek->czestotliwosc()));
  if (ramek <= dzwiek->ramek()) return dzwiek;
  // With an analysed file, its real length sets how far reads may go. Without one the edit's
  // length is used for both lists, so the check in czytaj can't fail and whatever the mix lacks
  // stays silent.
  const auto jest = analizowana ? std::int64_t(naglowek_wav(*analizowana).ramek()) : ramek;
  return std::make_unique<NaSwoichMiejscach>(
      std::move(dzwiek), std::vector<Klip>{{.nazwa = projekt.zrodloNazwa, .r1 = ramek}},
      std::vector<Klip>{{.r1 = jest}});
}

std::unique_ptr<ZrodloDzwieku> polaczone_klipy(const Projekt& projekt,
                                               const Przerwanie& przerwanie) {
  const std::vector<fs::path> sciezki = sciezki_zrodel(projekt);
  // Clip positions are counted at the rate of the analysis; at another one they would point
  // elsewhere in the joined sound.
  const auto czestotliwosc = static_cast<std::uint32_t>(analiza_projektu(projekt.id)->sampleRate);
  const PolaczoneNagranie razem = wypakuj_dzwiek(
      sciezki,
      {.przerwanie = przerwanie, .czestotliwosc = czestotliwosc, .w_montazu = projekt.klipy});
  auto dzwiek = std::make_unique<CzytnikWav>(razem.wav);
  // Only positions matter here. If all of them agree, the joined file can be read directly.
  const auto miejsce = [](const Klip& klip) { return std::pair(klip.r0, klip.r1); };
  if (std::ranges::equal(projekt.klipy, razem.klipy, {}, miejsce, miejsce)) return dzwiek;
  return std::make_unique<NaSwoichMiejscach>(std::move(dzwiek), projekt.klipy, razem.klipy);
}

// What clips have in common once they are joined: the first one's rate, and stereo unless all of
// them have as many channels.
StrumienAudio wspolny_dzwiek(const std::vector<OpisMediow>& opisy) {
  // Clips with 1, 1 and 2 channels give 2, those with 6 and 6 keep 6, and 6 with 1 gives 2.
  StrumienAudio wspolny = opisy.front().dzwiek.front();
  for (const OpisMediow& opis : opisy)
    if (opis.dzwiek.front().kanalow != wspolny.kanalow) wspolny.kanalow = 2;
  return wspolny;
}

constexpr double prawie_rowne = 0.1;  // seconds

double trwanie_sciezki(const OpisMediow& opis, std::int32_t sciezka) {
  const auto ta = std::ranges::find(opis.dzwiek, sciezka, &StrumienAudio::indeks);
  return ta == opis.dzwiek.end() ? 0 : ta->trwanie;
}

// An edit of 58 s from a 60 s track is shorter; one of 59.95 s is within the tolerance. Zero means
// that the edit's length isn't known, and the answer is then false.
bool krocej_w_montazu(double w_montazu, double trwanie) {
  return w_montazu > 0 && trwanie > w_montazu + prawie_rowne;
}

fs::path wypakuj(const fs::path& nagranie, const OpisMediow& opis, fs::path wav,
                 const OpcjeDekodowania& opcje) {
  if (opcje.bez_przerw) {
    // The other extension keeps the two decodings of one recording apart: a.wav becomes
    // a.bez-przerw.wav.
    wav.replace_extension("bez-przerw.wav");
    przygotuj_wav_roboczy(nagranie, wav, opcje, 0);
  } else {  // the file that is there may be from a version that left out silence
    // The caller must have set opcje.strumien; wav_klipu and wav_sciezki both do.
    const double trwanie = trwanie_sciezki(opis, *opcje.strumien);
    przygotuj_wav_roboczy(nagranie, wav, opcje, trwanie,
                          opis.zgadniete ? 0 : trwanie - prawie_rowne);
  }
  return wav;
}

// Surplus channels are mixed into the others: on those that were left out somebody may speak.
fs::path wav_klipu(const fs::path& klip, const OpisMediow& opis, const StrumienAudio& wspolny,
                   OpcjeDekodowania opcje) {
  const StrumienAudio& strumien = opis.dzwiek.front();
  opcje.strumien = strumien.indeks;
  opcje.czestotliwosc = wspolny.czestotliwosc;
  // Rate and reduced channel count are part of the name because the same clip may be joined with
  // others in another format. A clip with 6 channels in a stereo join at 48000 Hz ends in
  // -48000-2.wav.
  std::string nazwa = fmt::format("klip-{:016x}-{}", klucz_zrodla(klip), wspolny.czestotliwosc);
  // Channels are only ever reduced here. A mono clip in a stereo join keeps its single channel in
  // its own WAV file.
  if (strumien.kanalow > wspolny.kanalow) {
    opcje.kanalow = wspolny.kanalow;
    nazwa += fmt::format("-{}", wspolny.kanalow);
  }
  return wypakuj(klip, opis, katalog_roboczy() / (nazwa + ".wav"), opcje);
}

// Joins them, unless an earlier call has done it.
fs::path polacz(const std::vector<fs::path>& klipy, const std::vector<fs::path>& wavy,
                std::uint64_t ramek, std::size_t kanalow, const Przerwanie& przerwanie) {
  const fs::path razem =
      katalog_roboczy() / fmt::format("klip-{:016x}.narracja.wav", klucz_klipow(klipy));
  try {
    const NaglowekWav naglowek = naglowek_wav(razem);
    // The name depends on the clips alone, so the content has to be compared: the same 10 s have
    // 480000 frames at 48000 Hz but 441000 at 44100 Hz. An incomplete file is joined again as
    // well.
    if (naglowek.kompletny() && naglowek.ramek() == ramek && naglowek.kanalow == kanalow)
      return razem;
  } catch (const Blad&) {  // not there yet
  }
  zmiksuj(wavy, razem, przerwanie);
  return razem;
}

}  // namespace

// All paths are checked before the first file is probed.
ZrodlaProjektu zrodla_projektu(const Projekt& projekt) {
  ZrodlaProjektu zrodla{.sciezki = sciezki_zrodel(projekt)};
  for (const fs::path& sciezka : zrodla.sciezki) zrodla.opisy.push_back(sonduj(sciezka));
  return zrodla;
}

std::unique_ptr<ZrodloDzwieku> dzwiek_projektu(const Projekt& projekt,
                                               const std::vector<ZrodloMiksu>& zrodla,
                                               const Przerwanie& przerwanie) {
  // Several clips come first: `zrodla` is ignored for them.
  if (projekt.klipy.size() >= 2) return polaczone_klipy(projekt, przerwanie);
  if (zrodla.empty()) {
    const fs::path wav = wav_nagrania(projekt, przerwanie);
    return do_konca_nagrania(std::make_unique<CzytnikWav>(wav), projekt, wav);
  }
  auto miks = wczytaj_zrodlo_miksu(zrodla, przerwanie, DlugoscMiksu::najdluzszego);
  if (zrodla.size() == 1) miks = stereo_czy_mono(std::move(miks), przerwanie);
  // The name that the analysed track's work file has. Its length is used as a limit only if that
  // file is among the mixed sources; otherwise it says nothing about this mix.
  const fs::path analizowana = nazwa_pliku_roboczego(
      katalog_roboczy(), projekt.sciezka.value_or(""), projekt.audioTrackID.value_or(-1));
  const bool jest = std::ranges::count(zrodla, analizowana.string(), &ZrodloMiksu::sciezka) > 0;
  return do_konca_nagrania(std::move(miks), projekt,
                           jest ? std::optional(analizowana) : std::nullopt);
}

fs::path wav_nagrania(const Projekt& projekt, const Przerwanie& przerwanie) {
  const fs::path nagranie = sprawdz_zrodlo(projekt);
  // A WAV file is used where it lies, without decoding or a copy.
  if (jest_wav(nagranie)) return nagranie;
  const OpisMediow opis = sonduj_dzwiek(nagranie);
  return wav_sciezki(nagranie, opis, projekt.audioTrackID.value_or(opis.dzwiek.front().indeks),
                     {.bez_przerw = bez_przerw(projekt, opis), .przerwanie = przerwanie});
}

bool bez_przerw(const Projekt& projekt, const OpisMediow& opis) {
  // The track that the project uses, or the first one if it names none. opis.dzwiek mustn't be
  // empty.
  const std::int32_t sluchana = projekt.audioTrackID.value_or(opis.dzwiek.front().indeks);
  return krocej_w_montazu(projekt.trwanie, trwanie_sciezki(opis, sluchana));
}

fs::path wav_sciezki(const fs::path& nagranie, const OpisMediow& opis, std::int32_t sciezka,
                     OpcjeDekodowania opcje) {
  const StrumienAudio& pierwsza = opis.dzwiek.front();
  opcje.strumien = sciezka;
  // With a first track at 48000 Hz and a second at 44100 Hz, the second is decoded at 48000 Hz.
  if (sciezka != pierwsza.indeks) opcje.czestotliwosc = pierwsza.czestotliwosc;
  const fs::path wav =
      wypakuj(nagranie, opis, nazwa_pliku_roboczego(katalog_roboczy(), nagranie, sciezka), opcje);
  if (naglowek_wav(wav).ramek() == 0) throw BladMediow::bez_dzwieku(nagranie);
  return wav;
}

// Probes every clip before decoding any, because the common format depends on them all and a clip
// with several tracks should fail before the long work. Then each is decoded and its frames are
// counted from the WAV header, not from the probed duration, so that the positions returned match
// the joined file exactly.
PolaczoneNagranie wypakuj_dzwiek(const std::vector<fs::path>& klipy, const OpcjeLaczenia& opcje) {
  const auto postep = [&](std::string_view etap, double ulamek) {
    if (opcje.postep) opcje.postep(etap, ulamek);
  };
  std::vector<OpisMediow> opisy;
  for (const fs::path& klip : klipy) {
    opisy.push_back(sonduj_dzwiek(klip));
    if (opisy.back().dzwiek.size() > 1) throw Blad(bledy::kilka_sciezek, {nazwa_pliku(klip)});
  }
  StrumienAudio wspolny = wspolny_dzwiek(opisy);
  if (opcje.czestotliwosc > 0) wspolny.czestotliwosc = opcje.czestotliwosc;

  PolaczoneNagranie nagranie;
  std::vector<fs::path> wavy;
  std::int64_t ramek = 0;
  std::size_t kanalow = 0;
  for (std::size_t i = 0; i < klipy.size(); ++i) {
    opcje.przerwanie.sprawdz();
    // Extraction takes progress from 0.02 up to 0.15: four clips report 0.02, 0.0525, 0.085 and
    // 0.1175.
    postep(fmt::format("extracting {}", nazwa_pliku(klipy[i])),
           0.02 + 0.13 * double(i) / double(klipy.size()));
    // opcje.w_montazu must be empty or have an entry for every clip, in the same order.
    const Klip w_montazu = opcje.w_montazu.empty() ? Klip{} : opcje.w_montazu[i];
    // Right only if the rate is the edit's, which is why opcje.czestotliwosc goes with w_montazu.
    // Without an edit this is 0, and silence is kept.
    const double sekund = double(w_montazu.r1 - w_montazu.r0) / wspolny.czestotliwosc;
    const bool bez_przerw = krocej_w_montazu(sekund, opisy[i].dzwiek.front().trwanie);
    wavy.push_back(wav_klipu(klipy[i], opisy[i], wspolny,
                             {.bez_przerw = bez_przerw, .przerwanie = opcje.przerwanie}));

    const NaglowekWav wav = naglowek_wav(wavy.back());
    if (wav.ramek() == 0) throw Blad(bledy::klip_bez_dzwieku);
    kanalow = std::max<std::size_t>(kanalow, wav.kanalow);
    // Takes the old end as the start and moves the end on: clips of 480000 and 240000 frames lie
    // at 0-480000 and 480000-720000.
    const std::int64_t poczatek = std::exchange(ramek, ramek + std::int64_t(wav.ramek()));
    nagranie.klipy.push_back({.nazwa = nazwa_pliku(klipy[i]),
                              .sciezka = tekst_sciezki(klipy[i]),
                              .r0 = poczatek,
                              .r1 = ramek});
  }
  postep("joining clips", 0.21);
  nagranie.wav = polacz(klipy, wavy, ramek, kanalow, opcje.przerwanie);
  return nagranie;
}

}  // namespace muravel
