/*
 * Records an edit as a JSON document: what the analysis proposed, what the segments of the edit
 * keep, and the review statistics if there is a log. `zapisz_korekty` writes it beside the export
 * or into the store, under a name made from the recording's. `usun_korekty` derives that name
 * again to find the stored file. The signature functions reduce a document to its content, so that
 * repeated exports of the same edit can be recognised.
 */
#include "upload/korekty.h"

#include <fmt/chrono.h>

#include <ctime>

#include "platforma/foldery.h"
#include "platforma/pliki.h"
#include "review/odsluch.h"
#include "support/skrot.h"
#include "upload/dokument.h"
#include "wspolne/siatka_klatek.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;
using nlohmann::json;

// The first medium with a picture sets the frame grid; sound alone has none.
std::optional<SiatkaKlatek> siatka_obrazu(const std::vector<OpisMediow>& opisy,
                                          std::uint64_t czestotliwosc) {
  const auto z_obrazem = std::ranges::find_if(opisy, [](const OpisMediow& o) { return !!o.obraz; });
  if (z_obrazem == opisy.end()) return std::nullopt;
  return czas_klatki(z_obrazem->obraz->klatek_na_sekunde, czestotliwosc);
}

void dodaj_propozycje(json& korekty, const AnalysisResult& analiza,
                      const std::optional<SiatkaKlatek>& siatka) {
  std::vector<ParaProbek> zakresy;
  for (const Seg& segment : analiza.segments) zakresy.push_back({segment.r0, segment.r1});
  // This reference stays valid while more keys are added, since nlohmann's `json` keeps objects in
  // a `std::map`. `dodaj_montaz` relies on the same with three references at once; an object type
  // that moves its elements would break both.
  json& segmenty = korekty["model_segments"] = json::array();
  for (const auto& [r0, r1] : zakresy_na_klatki(siatka, zakresy)) segmenty.push_back({r0, r1});

  json& slowa = korekty["words"] = json::array();
  for (const Word& slowo : analiza.words) slowa.push_back(obiekt(slowo));
  if (siatka) {
    korekty["frame_rate"] = siatka->klatek_na_sekunde.wartosc();
    korekty["frame_samples"] = siatka->probek_na_klatke();
  }
}

// Speech goes into two lists with the same indices, in samples and in seconds. Silence is kept
// apart, and its "at" counts all segments: for speech, silence, speech it is 1. At 48000 Hz a
// silence of 24000 samples gets "len" 0.5, and one whose end lies before its start gets 0.
void dodaj_montaz(json& korekty, std::span<const Seg> segmenty, double czestotliwosc) {
  json& mowa = korekty["segments"] = json::array();
  json& w_sekundach = korekty["user_segments"] = json::array();
  json& cisza = korekty["silence"] = json::array();
  for (std::size_t i = 0; i < segmenty.size(); ++i) {
    const Seg& s = segmenty[i];
    if (s.cisza) {
      const auto probek = std::max<std::int64_t>(s.r1 - s.r0, 0);
      cisza.push_back({{"at", i}, {"len", double(probek) / czestotliwosc}});
    } else {
      mowa.push_back({s.r0, s.r1});
      w_sekundach.push_back(
          {{"a", double(s.r0) / czestotliwosc}, {"b", double(s.r1) / czestotliwosc}});
    }
  }
}

fs::path magazyn_korekt() { return folder_danych() / "Muravel" / "corrections"; }

// Writing and deleting both take the name from here, so they must keep passing it the same stem of
// the recording.
std::string nazwa_korekt(const std::string& nagranie) {
  return fmt::format("{}.corr.json", poczatek_nazwy(nazwa_pliku(nagranie)));
}

json rekord_korekt(const AnalysisResult& analiza, const ZrodlaProjektu& zrodla,
                   std::span<const Seg> segmenty, const std::optional<ReviewLog>& odsluch) {
  // The first source stands for the whole project, so `sciezki` mustn't be empty.
  const fs::path& zrodlo = zrodla.sciezki.front();
  const std::string nazwa = tekst_sciezki(zrodlo.stem());
  json korekty = {{"name", nazwa.empty() ? analiza.name : nazwa},
                  {"path", tekst_sciezki(zrodlo)},
                  {"sample_rate", analiza.sampleRate},
                  {"duration", analiza.duration},
                  {"model", analiza.modelID},
                  {"mode", analiza.mode},
                  {"when", fmt::format("{:%Y-%m-%d %H:%M}", fmt::localtime(std::time(nullptr)))},
                  {"edits", json::array()},
                  {"decisions", json::array()}};
  dodaj_propozycje(korekty, analiza, siatka_obrazu(zrodla.opisy, analiza.sampleRate));
  dodaj_montaz(korekty, segmenty, double(analiza.sampleRate));
  if (odsluch)
    korekty["review"] = obiekt(statystyki_odsluchu(*odsluch, segmenty, analiza.cuts,
                                                   analiza.thresholds.dobre, analiza.sampleRate));
  return korekty;
}

}  // namespace

PlikKorekt zapisz_korekty(const AnalysisResult& analiza, const ZrodlaProjektu& zrodla,
                          std::span<const Seg> segmenty, const std::optional<ReviewLog>& odsluch,
                          const std::optional<fs::path>& obok) {
  const json korekty = rekord_korekt(analiza, zrodla, segmenty, odsluch);
  const std::string tekst = tekst_kanoniczny(korekty, Uklad::w_wierszach);
  // Taken from the record, so the analysis's name already stands in where the path has no stem.
  const std::string nazwa = nazwa_korekt(korekty["name"]);
  if (obok) {
    // Only a `BladSystemu` leads on to the store; any other exception leaves the function.
    try {
      const fs::path plik = obok->parent_path() / nazwa;
      zapisz_calosc(plik, tekst);
      return {plik};
    } catch (const BladSystemu&) {  // a folder that only the export could write
    }
  }
  const fs::path magazyn = magazyn_korekt();
  utworz_katalogi(magazyn);
  zapisz_calosc(magazyn / nazwa, tekst);
  // The flag is set only if a place beside the export was asked for and failed. Without `obok` the
  // store is the regular place.
  return {magazyn / nazwa, obok.has_value()};
}

// A project of several clips goes by its first, one with fewer than two by its own path. Where no
// path is known, the bare name has to do.
void usun_korekty(const Projekt& projekt) {
  const fs::path nagranie =
      projekt.klipy.size() < 2
          ? projekt.sciezka.value_or(projekt.zrodloNazwa)
          : projekt.klipy.front().sciezka.value_or(projekt.klipy.front().nazwa);
  const fs::path plik = magazyn_korekt() / nazwa_korekt(tekst_sciezki(nagranie.stem()));
  if (!istnieje(plik)) return;
  // Recordings of the same name share the file. Ours may have been moved since.
  const auto korekty = wczytaj_obiekt(caly_plik(plik));
  const fs::path czyje = korekty ? korekty->value("path", "") : "";
  // With two recordings called a.wav in different folders, the file belongs to the one whose path
  // it holds. Deleting the other project leaves it alone as long as that recording exists.
  if (czyje == nagranie || !istnieje(czyje)) fs::remove(plik);
}

std::string podpis_korekt(const fs::path& plik) { return podpis_tresci_korekt(caly_plik(plik)); }

// Parsing and writing anew without white space evens out layout and key order, and "when" is
// dropped because it changes with every export. Text that isn't a readable object is hashed as it
// stands.
std::string podpis_tresci_korekt(std::string tekst) {
  if (std::optional<json> korekty = wczytaj_obiekt(tekst)) {
    korekty->erase("when");
    tekst = tekst_kanoniczny(*korekty, Uklad::zwarty);
  }
  return hex_male(sha256(tekst));
}

}  // namespace muravel
