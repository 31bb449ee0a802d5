/*
 * Turns a recording into a new project and describes recordings for the interface. The sound is
 * prepared first, in one of three ways: clips joined into one WAV, chosen tracks decoded to WAVs
 * of their own, or the recording taken as it is. What was heard then goes both to the analysis and
 * into the project, so that the two agree. Progress flows through a callback into the stream,
 * whose last item holds the project.
 */
#include "muravel-ffi/src/api/analiza.h"

#include <fmt/format.h>

#include <algorithm>
#include <future>

#include "media/robocze.h"
#include "muravel-ffi/src/api/przeklad.h"
#include "pipeline/z_zapasem.h"
#include "project/material.h"
#include "project/miejsca.h"
#include "project/pierwszy_montaz.h"
#include "wspolne/liczby.h"

namespace muravel::api {
namespace {

namespace fs = std::filesystem;

// What an analysis hears, and what the new project must know about it.
struct Sluchane {
  std::vector<ZrodloMiksu> wavy;  // heard together; without any it is the recording itself
  // Set when one known track is heard; empty for joined clips and for a mix.
  std::optional<std::int32_t> sciezka;
  std::vector<Klip> klipy;
  std::vector<Sciezka> sciezki;
};

Sluchane polaczone_klipy(const std::vector<std::string>& klipy, const PostepAnalizy& postep) {
  PolaczoneNagranie nagranie = wypakuj_dzwiek({klipy.begin(), klipy.end()}, {.postep = postep});
  return {.wavy = {{tekst_sciezki(nagranie.wav)}}, .klipy = std::move(nagranie.klipy)};
}

// The settings of every track; those that the user chose are marked. There is at least one.
std::vector<Sciezka> wybierz_sciezki(const OpisMediow& opis, const OpcjeAnalizy& opcje) {
  std::vector<std::int32_t> wybrane = opcje.wybraneSciezki;
  // The single track counts just when the list of chosen ones is empty.
  if (wybrane.empty() && opcje.audioTrackID) wybrane = {*opcje.audioTrackID};
  std::vector<Sciezka> sciezki;
  for (const StrumienAudio& strumien : opis.dzwiek)
    sciezki.push_back({.trackID = strumien.indeks,
                       .doAnalizy = std::ranges::count(wybrane, strumien.indeks) > 0});
  // A choice that matches no track falls back to the first: with tracks 1, 2 and 3, a choice of 7
  // marks track 1.
  if (std::ranges::none_of(sciezki, &Sciezka::doAnalizy)) sciezki.front().doAnalizy = true;
  return sciezki;
}

// Decodes all tracks, also for the editor, which shows them side by side.
Sluchane wybrane_sciezki(const fs::path& nagranie, const OpisMediow& opis,
                         const OpcjeAnalizy& opcje, const PostepAnalizy& postep) {
  Sluchane sluchane{.sciezki = wybierz_sciezki(opis, opcje)};
  // If one get() throws, the futures still wait for their tasks when they are destroyed, so the
  // references that the tasks hold stay valid.
  std::vector<std::future<fs::path>> wavy;  // together: the drive reads a long film once
  for (const StrumienAudio& strumien : opis.dzwiek)
    wavy.push_back(std::async(std::launch::async, [&nagranie, &opis, indeks = strumien.indeks] {
      return wav_sciezki(nagranie, opis, indeks);
    }));
  for (std::size_t i = 0; i < opis.dzwiek.size(); ++i) {
    // Told before the wait for that track: three tracks give 0.02, 0.04 and 0.06.
    postep(fmt::format("extracting track {}", opis.dzwiek[i].numer),
           0.02 + 0.06 * static_cast<double>(i) / static_cast<double>(opis.dzwiek.size()));
    // Comes before the choice is looked at, so a track that isn't analysed must decode too, or the
    // analysis fails.
    const fs::path wav = wavy[i].get();
    if (!sluchane.sciezki[i].doAnalizy) continue;
    sluchane.wavy.push_back({tekst_sciezki(wav)});
    sluchane.sciezka = opis.dzwiek[i].indeks;
  }
  if (sluchane.wavy.size() > 1) {
    postep("mixing tracks", 0.09);
    // No single track stands for a mix.
    sluchane.sciezka.reset();
  }
  return sluchane;
}

Sluchane przygotuj_dzwiek(const fs::path& nagranie, const OpcjeAnalizy& opcje,
                          const PostepAnalizy& postep) {
  const OpisMediow opis = sonduj(nagranie);
  // Clips go first: with two or more of them the choice of tracks isn't used.
  if (opcje.klipy.size() >= 2) return polaczone_klipy(opcje.klipy, postep);
  if (opis.dzwiek.size() >= 2) return wybrane_sciezki(nagranie, opis, opcje, postep);
  return {.sciezka = opcje.audioTrackID};
}

}  // namespace

void analizuj(fs::path plik, NazwaProjektu nazwa, OpcjeAnalizy opcje, Strumien<Postep> postep) {
  const PostepAnalizy etap = [&](std::string_view etap, double ulamek) {
    postep.dodaj({std::string(etap), ulamek});
  };
  // Done before the long work, so a failure here costs no decoding or analysis.
  sprawdz_miejsce_na_projekt();
  const UzywaneRobocze uzywane;
  Sluchane sluchane = przygotuj_dzwiek(plik, opcje, etap);
  UstawieniaAnalizy ustawienia = ustawienia_analizy(opcje);
  // Replaces what the options asked for by what was really prepared.
  ustawienia.audioTrackID = sluchane.sciezka;
  const AnalysisResult analiza = analizuj_z_zapasem(plik, ustawienia, sluchane.wavy, etap);

  Projekt opis = projekt_z_analizy(nazwa, plik, opcje, analiza);
  opis.audioTrackID = sluchane.sciezka;
  opis.klipy = std::move(sluchane.klipy);
  // Reads the clips from `opis`, because they were moved there just above.
  const Montaz montaz{.segments = pierwszy_montaz(analiza, opis.klipy),
                      .sciezki = std::move(sluchane.sciezki)};
  postep.dodaj({"gotowe", 1,
                projekt_info(nowy_projekt(dostepny_katalog_projektow(), opis, analiza, montaz))});
}

// Without the namespace it would call itself.
bool karta_zawiodla() { return muravel::karta_zawiodla(); }

Sonda sonda(fs::path plik) {
  const OpisMediow opis = sonduj(plik);
  // Needs at least one sound stream in the recording.
  Sonda sonda{.trwanie = opis.trwanie, .domyslnaSciezka = opis.dzwiek.front().indeks};
  if (const auto& obraz = opis.obraz) {
    sonda.wideo = true;
    sonda.szerokosc = obraz->szerokosc;
    sonda.wysokosc = obraz->wysokosc;
    sonda.klatki = obraz->klatek_na_sekunde;
    sonda.kodekWideo = obraz->kodek;
    sonda.obrot = obraz->obrot;
  }
  for (const StrumienAudio& s : opis.dzwiek)
    sonda.sciezkiAudio.push_back({.indeks = s.indeks,
                                  .numer = s.numer,
                                  .opis = opis_strumienia_audio(s),
                                  .sampleRate = s.czestotliwosc,
                                  .kanaly = s.kanalow,
                                  .bity = s.bity,
                                  .jezyk = s.jezyk,
                                  .tytul = s.tytul});
  return sonda;
}

}  // namespace muravel::api
