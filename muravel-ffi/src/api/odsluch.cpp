/*
 * Prepares what a player needs to listen to a project: its tracks with their waveforms, a mix, an
 * edit list with crossfades, and a file of several tracks together. A synchronized project takes
 * its tracks from the layout on the common axis, any other from the sound streams of its
 * recording. Most results are files in the work folder whose names begin with the project's id and
 * the kind, which is how a later call finds and removes the earlier ones.
 */
#include "muravel-ffi/src/api/odsluch.h"

#include <fmt/format.h>

#include <algorithm>
#include <chrono>

#include "audio/miks.h"
#include "audio/pliki_odsluchu.h"
#include "audio/sklejka.h"
#include "audio/szczyty.h"
#include "audio/wav.h"
#include "media/robocze.h"
#include "muravel-ffi/src/api/przeklad.h"
#include "platforma/pliki.h"
#include "project/material.h"
#include "project/otwarte.h"
#include "support/fnv1a.h"
#include "support/rownolegle.h"
#include "synchro/na_osi.h"

namespace muravel::api {
namespace {

namespace fs = std::filesystem;

// Takes the place of the project's earlier files of this kind. Its name is a new one: a player may
// still have the old one open.
fs::path nowy_plik(const IdProjektu& id, std::string_view rodzaj) {
  znajdz_projekt(id.tekst);  // only then is the id a name for files
  // The id "ab12" with the kind "odsluch" gives "ab12-odsluch-", followed by the time in
  // milliseconds. What begins the same way is removed before the new file is written.
  const std::string poczatek = fmt::format("{}-{}-", id.tekst, rodzaj);
  usun_robocze(poczatek, ".wav");
  const auto teraz =
      std::chrono::floor<std::chrono::milliseconds>(std::chrono::system_clock::now());
  return katalog_roboczy() / fmt::format("{}{}.wav", poczatek, teraz.time_since_epoch().count());
}

// Whether a file made of these tracks still holds what they do.
bool aktualny(const fs::path& razem, const std::vector<fs::path>& sciezki) try {
  // Tracks changed at 100 and 90 suit a file written at 100; one changed at 101 makes it out of
  // date. A file that isn't there throws and so counts as out of date too. The list must not be
  // empty, as its first track is compared with the file.
  const std::int64_t zapisany = stan_pliku(razem).zmieniony;
  return std::ranges::all_of(
             sciezki, [&](const fs::path& s) { return stan_pliku(s).zmieniony <= zapisany; }) &&
         wav_zgodne(sciezki.front(), sciezki.size(), razem);
} catch (const BladSystemu&) {
  return false;
}

// A track's decoded file with its waveform, as the edit has set it.
SciezkaInfo sciezka_info(const fs::path& wav, const Montaz& montaz, const Sciezka& domyslna) {
  constexpr std::uint64_t szczytow_na_sekunde = 200;
  SzczytyFali szczyty = szczyty_pliku(wav, szczytow_na_sekunde);
  // The saved edit decides only the switches and the gain; the file, the waveform and the id come
  // from the track itself. A track that the edit doesn't know gets the defaults passed in.
  const auto zapisana = std::ranges::find(montaz.sciezki, domyslna.trackID, &Sciezka::trackID);
  const Sciezka& sciezka = zapisana != montaz.sciezki.end() ? *zapisana : domyslna;
  return {.trackID = domyslna.trackID,
          .sciezka = tekst_sciezki(wav),
          .lo = std::move(szczyty.lo),
          .hi = std::move(szczyty.hi),
          .peakStep = static_cast<std::uint32_t>(szczyty.probek_na_szczyt),
          .sampleRate = szczyty.czestotliwosc,
          .doAnalizy = sciezka.doAnalizy,
          .gain = sciezka.gain,
          .mute = sciezka.mute,
          .solo = sciezka.solo,
          .ukryta = sciezka.ukryta};
}

std::vector<SciezkaInfo> sciezki_na_osi(const Projekt& projekt, const Montaz& montaz) {
  std::vector<SciezkaInfo> wynik;
  for (const SciezkaNaOsi& sciezka : uloz_projekt_na_osi(projekt, montaz).sciezki) {
    wynik.push_back(sciezka_info(sciezka.plik, montaz, nowa_sciezka(sciezka)));
    // Taken after the track was added, so lanes count from 1.
    wynik.back().kanaly = static_cast<std::uint32_t>(wynik.size());  // here: the lane's number
    wynik.back().opis = sciezka.nazwa;
  }
  return wynik;
}

std::vector<SciezkaInfo> sciezki_nagrania(const Projekt& projekt, const Montaz& montaz) {
  const fs::path nagranie = sprawdz_zrodlo(projekt);
  const OpisMediow opis = sonduj_dzwiek(nagranie);
  // With a single sound stream or none the list is empty, not a list of one.
  if (opis.dzwiek.size() < 2) return {};
  const OpcjeDekodowania opcje{.bez_przerw = bez_przerw(projekt, opis)};
  // Full size from the start: each task writes only to its own place, so no lock is needed and the
  // order is that of the streams, whichever is done first.
  std::vector<SciezkaInfo> wynik(opis.dzwiek.size());
  // Together: the drive reads a long film once.
  rownolegle(wynik.size(), [&](std::size_t i) {
    const StrumienAudio& strumien = opis.dzwiek[i];
    // Unless the edit says otherwise, only the stream that the project names in audioTrackID is
    // marked for analysis.
    wynik[i] = sciezka_info(
        wav_sciezki(nagranie, opis, strumien.indeks, opcje), montaz,
        {.trackID = strumien.indeks, .doAnalizy = projekt.audioTrackID == strumien.indeks});
    wynik[i].kanaly = strumien.kanalow;
    wynik[i].opis = opis_strumienia_audio(strumien);
  });
  return wynik;
}

}  // namespace

std::vector<SciezkaInfo> sciezki_projektu(IdProjektu id) {
  const UzywaneRobocze uzywane;
  const ZnalezionyProjekt projekt = znajdz_projekt(id.tekst);
  // A project without a saved edit gets an empty one, so its tracks show their defaults.
  const Montaz montaz = wczytaj_montaz(projekt).value_or(Montaz{});
  return zsynchronizowany(projekt) ? sciezki_na_osi(projekt, montaz)
                                   : sciezki_nagrania(projekt, montaz);
}

std::string miks_odsluchu(IdProjektu id, std::vector<ZrodloMiksu> zrodla) {
  const fs::path plik = nowy_plik(id, "odsluch");
  if (zrodla.empty()) throw Blad("nic do zmiksowania");
  zapisz_zrodlo_wav(zrodla, plik);
  return tekst_sciezki(plik);
}

std::string edl_odsluchu(IdProjektu id, fs::path dzwiek, std::vector<Seg> segments) {
  // The segments count samples at the analysis rate, while the file may have another: position
  // 16000 at 16000 a second is 48000 at 48000. Unconverted, the cuts would fall in the wrong
  // places.
  segments = w_tempie(std::move(segments), analiza_projektu(id.tekst)->sampleRate,
                      naglowek_wav(dzwiek).czestotliwosc);
  // Gives the text of the edit list, not a path; the crossfades go to a new file of their own.
  return edl_tekst(sklej_z_przenikaniem(dzwiek, segments, nowy_plik(id, "przenikania")));
}

std::optional<std::string> plik_audio_odsluchu(IdProjektu id) {
  const Projekt projekt = znajdz_projekt(id.tekst);
  if (zsynchronizowany(projekt)) {
    // Those used for cutting come first.
    const UlozenieNaOsi ulozenie = uloz_projekt_na_osi(projekt);
    // Looking at the first is enough: if it isn't used for cutting, none is.
    if (ulozenie.sciezki.empty() || !ulozenie.sciezki.front().doCiecia) return std::nullopt;
    return tekst_sciezki(ulozenie.sciezki.front().plik);
  }
  // Two clips or more have no single file to play, so the caller gets nothing.
  if (projekt.klipy.size() >= 2) return std::nullopt;
  return tekst_sciezki(wav_nagrania(projekt));
}

std::string plik_sciezek_odsluchu(IdProjektu id, std::vector<std::string> sciezki) {
  znajdz_projekt(id.tekst);
  Fnv1a ktore;
  // The same tracks in the same order give the same name, which is how a file made earlier is
  // found again.
  for (const std::string& sciezka : sciezki) ktore.dodaj(sciezka);
  const std::string poczatek = fmt::format("{}-sciezki-{}-", id.tekst, sciezki.size());
  const fs::path razem = katalog_roboczy() / fmt::format("{}{:016x}.wav", poczatek, ktore.wynik());
  const std::vector<fs::path> pliki(sciezki.begin(), sciezki.end());
  // The empty list has to be tested first, since aktualny reads its first element.
  if (pliki.empty() || !aktualny(razem, pliki)) {
    // The beginning holds the number of tracks but not the hash, so other files of, say, 3 tracks
    // go, and those of 2 stay.
    usun_robocze(poczatek, ".wav");
    zapisz_sciezki_razem(pliki, razem);
  }
  return tekst_sciezki(razem);
}

std::string podglad_sciezki(fs::path plik, std::uint32_t sciezka) {
  // Named by the track number alone: the next preview of that number, even from another film,
  // takes this file's place.
  const fs::path podglad = katalog_roboczy() / fmt::format("podglad-{}.wav", sciezka);
  // Only the beginning is written, up to 5.0, so a long film needn't be decoded whole for a
  // preview.
  zapisz_dzwiek_jako_wav(plik, podglad,
                         {.strumien = static_cast<std::int32_t>(sciezka), .koniec = 5.0});
  return tekst_sciezki(podglad);
}

}  // namespace muravel::api
