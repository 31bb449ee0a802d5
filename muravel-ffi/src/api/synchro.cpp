/*
 * Lines up several recordings by their sound and makes a project of them. synchronizuj_pliki
 * extracts a WAV from each file, places them against one another and returns them with an offset
 * and a time scale relative to one reference file. That list comes back to analizuj_synchro, which
 * limits interrupted recordings to the part in sync, lays the tracks on a common timeline,
 * analyses those chosen for cutting and stores the project. Lists that describe the same files are
 * matched by index, so their order must be kept. A camera plan can later be worked out anew for a
 * stored project.
 */
#include "muravel-ffi/src/api/synchro.h"

#include <fmt/format.h>

#include <algorithm>
#include <mutex>

#include "audio/wav.h"
#include "features/probkowanie.h"
#include "media/blad_mediow.h"
#include "media/robocze.h"
#include "muravel-ffi/src/api/przeklad.h"
#include "pipeline/z_zapasem.h"
#include "platforma/pliki.h"
#include "project/miejsca.h"
#include "project/otwarte.h"
#include "support/rownolegle.h"
#include "synchro/kamery.h"
#include "synchro/na_osi.h"
#include "synchro/plan_kamer.h"
#include "synchro/przelicznik_osi.h"
#include "synchro/przerwa.h"
#include "synchro/ulozenie.h"
#include "synchro/za_mowca.h"
#include "wspolne/bledy.h"
#include "wspolne/dziennik.h"
#include "wspolne/liczby.h"
#include "wspolne/tekst.h"

namespace muravel::api {
namespace {

namespace fs = std::filesystem;

// --- Lining up

struct ZDzwiekiem {
  PlikSynchroDto plik;  // without its place in time
  fs::path wav;
};

// Nothing for a file without sound.
std::optional<ZDzwiekiem> wypakuj(const fs::path& sciezka) {
  try {
    const OpisMediow opis = sonduj_z_dlugoscia(sciezka);
    return ZDzwiekiem{{.sciezka = tekst_sciezki(sciezka),
                       .nazwa = nazwa_pliku(sciezka),
                       .obraz = opis.obraz.has_value(),
                       .trwanie = opis.trwanie},
                      wav_do_synchro(sciezka, opis)};
  } catch (const BladMediow& blad) {
    // Only missing sound is an answer here; any other media error goes on to the caller.
    if (!blad.jest(bledy::bez_dzwieku)) throw;
    return std::nullopt;
  }
}

// Several at a time: one alone leaves most processors idle.
std::vector<std::optional<ZDzwiekiem>> wypakuj_wszystkie(const std::vector<std::string>& pliki,
                                                         const Strumien<PostepSynchro>& postep) {
  // One slot for each file: the workers write to different elements and need no lock for it, and
  // the result keeps the order of the files.
  std::vector<std::optional<ZDzwiekiem>> wynik(pliki.size());
  std::mutex kolejka;
  std::size_t nastepny = 0;
  const auto zacznij = [&] {  // in their order, so that the progress never goes back
    const std::lock_guard straz(kolejka);
    // The message is sent under the same lock that gives out the number. With four files the third
    // one reports 0.02 + 0.3 * 2 / 4 = 0.17.
    postep.dodaj({fmt::format("extracting {}", nazwa_pliku(pliki[nastepny])),
                  0.02 + 0.3 * double(nastepny) / double(pliki.size())});
    return nastepny++;
  };
  rownolegle(pliki.size(), [&](std::size_t) {
    // The index that rownolegle passes is ignored, as it may not come in order. The number taken
    // instead stays in range because there is one call for each file.
    const std::size_t i = zacznij();
    wynik[i] = wypakuj(pliki[i]);
  });
  return wynik;
}

KopertaAtakow koperta_pliku(const fs::path& wav) {
  CzytnikWav dzwiek(wav);
  // Brought to one sampling rate first, so that the envelopes of different files can be compared.
  return koperta_atakow(do_16k(dzwiek));
}

// The longest picture that has a place; without one, what everything was placed by.
std::size_t wybierz_wzorzec(const std::vector<ZDzwiekiem>& pliki, const Ulozenie& ulozenie) {
  std::optional<std::size_t> wzorzec;
  for (std::size_t i = 0; i < pliki.size(); ++i) {
    // Files are known to the placement by their index as text. A picture without a place is passed
    // over however long it is, and of two equally long ones the earlier stays.
    if (!pliki[i].plik.obraz || !ulozenie.ulozone.contains(std::to_string(i))) continue;
    if (!wzorzec || pliki[i].plik.trwanie > pliki[*wzorzec].plik.trwanie) wzorzec = i;
  }
  return wzorzec ? *wzorzec : *liczba_z_tekstu<std::size_t>(ulozenie.odniesienie);
}

std::vector<PlikSynchroDto> ulozone_pliki(const std::vector<ZDzwiekiem>& pliki,
                                          const Ulozenie& ulozenie) {
  const std::size_t wzorzec = wybierz_wzorzec(pliki, ulozenie);
  // The reference must have a place, or at() throws. A chosen picture has been checked for one;
  // odniesienie is relied on to have it.
  const Polozenie& os = ulozenie.ulozone.at(std::to_string(wzorzec));
  std::vector<PlikSynchroDto> wynik;
  for (std::size_t i = 0; i < pliki.size(); ++i) {
    PlikSynchroDto& plik = wynik.emplace_back(pliki[i].plik);
    plik.wzorzec = i == wzorzec;
    const auto polozenie = ulozenie.ulozone.find(std::to_string(i));
    // A file that found no place stays in the list without an offset.
    if (polozenie == ulozenie.ulozone.end()) continue;
    // Moves the place onto the reference's own time. With the reference at 10 and scale 2, a file
    // at 16 and scale 1 gets the offset (16 - 10) / 2 = 3 and the scale 0.5; the reference itself
    // gets 0 and 1.
    plik.off = (polozenie->second.przesuniecie - os.przesuniecie) / os.skala_czasu;
    plik.s = polozenie->second.skala_czasu / os.skala_czasu;
  }
  // Puts the reference first and keeps the order of the others. From here on an index in this list
  // no longer matches one in pliki.
  std::ranges::stable_partition(wynik, &PlikSynchroDto::wzorzec);

  // Sound recorders are cut by; the cameras' own sound only when there are none.
  const auto rejestrator = [](const PlikSynchroDto& plik) { return plik.off && !plik.obraz; };
  // Only a recorder with a place counts. One placed recorder with two cameras means that the
  // recorder alone is cut by; if it found no place, the placed cameras are used.
  const bool sa_rejestratory = std::ranges::any_of(wynik, rejestrator);
  for (PlikSynchroDto& plik : wynik)
    plik.doCiecia = sa_rejestratory ? rejestrator(plik) : plik.off.has_value();
  return wynik;
}

// --- Pauses

fs::path wav_pliku(const PlikSynchroDto& plik) {
  return wav_do_synchro(plik.sciezka, sonduj_z_dlugoscia(plik.sciezka));
}

std::optional<Zasieg> zgodne_z_wzorcem(const fs::path& wzorzec, const PlikSynchroDto& plik,
                                       const MapaCzasu& mapa) {
  constexpr std::uint32_t hz = 16000;
  auto dzwiek = std::make_unique<CzytnikWav>(wzorzec);
  // The length of the reference at 16 kHz: 480000 frames at 48000 Hz make 160000. Multiplying
  // before dividing keeps the precision. Both recordings are then read over this same length, so
  // equal positions mean equal moments.
  const std::int64_t ramek = dzwiek->ramek() * hz / dzwiek->czestotliwosc();
  NaOsi wzor(std::move(dzwiek), {}, hz, ramek);
  NaOsi nagranie(std::make_unique<CzytnikWav>(wav_pliku(plik)), mapa, hz, ramek);
  return zgodne_do_przerwy(wzor, nagranie, zakres_na_osi(plik.trwanie, mapa, hz, ramek));
}

// --- Making a project

std::vector<PlikSynchro> nagrania_projektu(const std::vector<PlikSynchroDto>& pliki) {
  // Keeps the order of the files, which the callers rely on. Here obraz marks the reference, not
  // every file with a picture, and a file without a place is never cut by, even if it was chosen.
  std::vector<PlikSynchro> wynik;
  for (const PlikSynchroDto& plik : pliki)
    wynik.push_back({.nazwa = plik.nazwa,
                     .sciezka = plik.sciezka,
                     .off = plik.off,
                     .s = plik.s,
                     .obraz = plik.wzorzec,
                     .doCiecia = plik.doCiecia && plik.off});
  return wynik;
}

}  // namespace

void synchronizuj_pliki(std::vector<std::string> pliki, Strumien<PostepSynchro> postep) {
  constexpr const char* po_dzwieku = "synchronizing by sound…";
  katalog_roboczy();
  const UzywaneRobocze uzywane;
  postep.dodaj({"opening files…", 0.02});
  WynikSynchro wynik;
  std::vector<ZDzwiekiem> z_dzwiekiem;
  auto wypakowane = wypakuj_wszystkie(pliki, postep);
  for (std::size_t i = 0; i < pliki.size(); ++i) {
    if (auto& plik = wypakowane[i])
      z_dzwiekiem.push_back(*std::move(plik));
    else
      wynik.bezDzwieku.push_back(nazwa_pliku(pliki[i]));
  }
  if (z_dzwiekiem.size() < 2) throw Blad(bledy::za_malo_do_synchronizacji);

  postep.dodaj({po_dzwieku, 0.35});
  // The id is the index in z_dzwiekiem, not in pliki: files without sound have dropped out.
  // ulozone_pliki looks the places up by the same ids.
  std::vector<NagranieDoUlozenia> nagrania;
  for (const ZDzwiekiem& plik : z_dzwiekiem) {
    nagrania.push_back(
        {std::to_string(nagrania.size()), koperta_pliku(plik.wav), !plik.plik.obraz});
    postep.dodaj({po_dzwieku, 0.35 + 0.15 * double(nagrania.size()) / double(z_dzwiekiem.size())});
  }
  const Ulozenie ulozenie = uloz_nagrania(nagrania, 0.002, [&](double ulamek) {
    // Carries on from the 0.5 at which the loop above ends: 0 gives 0.25 * 0.6 + 0.35 = 0.5, and 1
    // gives 0.95.
    postep.dodaj({po_dzwieku, (ulamek * 0.75 + 0.25) * 0.6 + 0.35});
  });
  wynik.pliki = ulozone_pliki(z_dzwiekiem, ulozenie);
  postep.dodaj({"gotowe", 1, std::move(wynik)});
}

std::vector<std::optional<Zasieg>> przerwane_nagrania(std::vector<PlikSynchroDto> pliki) {
  const UzywaneRobocze uzywane;
  std::vector<std::optional<Zasieg>> wynik(pliki.size());
  const auto wzorzec = std::ranges::find(pliki, true, &PlikSynchroDto::wzorzec);
  // Without a reference there is nothing to compare with, and each slot stays empty.
  if (wzorzec == pliki.end()) return wynik;
  const std::vector<PlikSynchro> nagrania = nagrania_projektu(pliki);
  try {
    const fs::path wzor = wav_pliku(*wzorzec);
    for (std::size_t i = 0; i < pliki.size(); ++i) {
      const auto mapa = mapa_czasu(nagrania[i]);
      if (mapa && !pliki[i].wzorzec) wynik[i] = zgodne_z_wzorcem(wzor, pliki[i], *mapa);
    }
  } catch (const Blad& blad) {
    // An error ends the search but keeps what was found before it. The slots left empty set no
    // limits, so a project can still be made.
    dziennik("przerwy nagrań: {}", blad.what());
  }
  return wynik;
}

void analizuj_synchro(NazwaProjektu nazwa, std::vector<PlikSynchroDto> pliki, bool wypelnij,
                      OpcjeAnalizy opcje, Strumien<Postep> postep) {
  const PostepAnalizy etap = [&](std::string_view etap, double ulamek) {
    postep.dodaj({std::string(etap), ulamek});
  };
  sprawdz_miejsce_na_projekt();
  const UzywaneRobocze uzywane;
  etap("placing tracks on the timeline…", 0.02);
  NagraniaDoOsi nagrania{.pliki = nagrania_projektu(pliki), .wypelnij_dziury = wypelnij};
  // Checked after nagrania_projektu, which has already dropped the choice from files without a
  // place. An empty list of files ends here too, so pliki.front() below has something to return.
  if (std::ranges::none_of(nagrania.pliki, &PlikSynchro::doCiecia))
    throw Blad(bledy::nic_nie_wybrano);
  for (const PlikSynchroDto& plik : pliki) nagrania.zrodla.push_back(plik.sciezka);
  // What was paused is heard and seen only where it is in sync, as if it had ended there.
  const auto przerwane = przerwane_nagrania(pliki);
  for (std::size_t i = 0; i < pliki.size(); ++i)
    if (przerwane[i]) {
      nagrania.pliki[i].zgodneOd = przerwane[i]->start;
      nagrania.pliki[i].zgodneDo = przerwane[i]->end;
    }
  const UlozenieNaOsi ulozenie = uloz_sciezki_na_osi(nagrania, etap);
  const auto wzorzec = std::ranges::find(pliki, true, &PlikSynchroDto::wzorzec);
  const fs::path obraz = (wzorzec == pliki.end() ? pliki.front() : *wzorzec).sciezka;

  std::vector<ZrodloMiksu> slychac;
  for (const SciezkaNaOsi& sciezka : ulozenie.sciezki)
    if (sciezka.doCiecia) slychac.push_back({tekst_sciezki(sciezka.plik)});
  // The tracks are asked again after the layout, since the analysis needs at least one source to
  // hear.
  if (slychac.empty()) throw Blad(bledy::nic_nie_wybrano);
  if (slychac.size() > 1) etap("mixing tracks", 0.1);
  const AnalysisResult analiza =
      analizuj_z_zapasem(obraz, ustawienia_analizy(opcje), slychac, etap);

  Projekt opis = projekt_z_analizy(nazwa, obraz, opcje, analiza);
  opis.synchro = std::move(nagrania.pliki);
  opis.wypelnijDziury = wypelnij;
  opis.probekOsi = ulozenie.probek;
  Montaz montaz{.segments = analiza.segments};
  // The tracks, like the recordings in opis, must be set before the camera plan is built, which is
  // given both.
  std::ranges::transform(ulozenie.sciezki, std::back_inserter(montaz.sciezki), nowa_sciezka);
  if (lista_kamer(opis).size() >= 2) {
    etap("Camera follows the speaker", 0.99);
    try {
      // The flag is set only once the plan is there; if building it throws, the edit has neither.
      montaz.kamery = zbuduj_plan_kamer(ulozenie, opis, montaz).plan;
      montaz.zaMowca = true;
    } catch (const Blad&) {  // the edit is worth having without it
    }
  }
  // The project is stored only at this point, so an error in the analysis leaves no half-made one
  // behind.
  postep.dodaj({"gotowe", 1,
                projekt_info(nowy_projekt(dostepny_katalog_projektow(), opis, analiza, montaz))});
}

bool ma_synchro(IdProjektu id) {
  const auto projekt = wczytaj_opis(katalog_projektow(), id.tekst);
  return projekt && zsynchronizowany(*projekt);
}

std::vector<std::optional<OknoNagrania>> okna_nagran(std::vector<std::string> pliki) {
  const auto okno = [](const fs::path& plik) -> std::optional<OknoNagrania> {
    try {
      const double trwanie = sonduj_dzwiek(plik).trwanie;
      // A recording of one second or less gets no window.
      if (trwanie <= 1) return std::nullopt;
      if (const auto poczatek = czas_utworzenia(plik))
        return OknoNagrania{*poczatek, *poczatek + trwanie};
      // Without a time of creation the last write is taken as the end. A file written at second
      // 1000 that lasts 60 gets the window from 940 to 1000.
      const double koniec = double(stan_pliku(plik).zmieniony) / 1e9;
      return OknoNagrania{koniec - trwanie, koniec};
    } catch (const Blad&) {
      return std::nullopt;
    }
  };
  std::vector<std::optional<OknoNagrania>> okna;
  for (const std::string& plik : pliki) okna.push_back(okno(plik));
  return okna;
}

ZaMowcaDto policz_za_mowca(IdProjektu id, PlanKamerDto plan) {
  const ZnalezionyProjekt projekt = znajdz_projekt(id.tekst);
  if (!zsynchronizowany(projekt)) throw Blad("projekt bez synchronizacji");
  std::optional<Montaz> montaz = wczytaj_montaz(projekt);
  if (!montaz) throw Blad("brak montażu");
  // The plan from the interface replaces the stored one in memory only. Nothing is written here:
  // the new plan is returned, and saving it is up to the caller.
  plan_do_montazu(plan, *montaz);
  PlanZaMowca wynik = zbuduj_plan_kamer(uloz_projekt_na_osi(projekt), projekt, *montaz);
  montaz->kamery = std::move(wynik.plan);
  ZaMowcaDto dto{.plan = plan_z_montazu(*montaz), .krok = krok_aktywnosci};
  for (std::vector<float>& krzywa : wynik.aktywnosc) dto.aktywnosc.push_back(std::move(krzywa));
  return dto;
}

}  // namespace muravel::api
