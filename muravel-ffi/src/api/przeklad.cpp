/*
 * Turns the engine's records into those of the interface and builds engine records from what comes
 * back. Maps keyed by decimal text become lists of pairs, 64-bit indexes become 32-bit ones, and
 * the long lists of an analysis are shared instead of copied. The camera plan goes out with
 * montaz_dto but is left out on the way back, so that the code that saves decides between the new
 * plan and the stored one. The last functions prepare the settings, project and tracks of a new
 * analysis.
 */
#include "muravel-ffi/src/api/przeklad.h"

#include "cut/zasiegi.h"
#include "model/opis.h"
#include "muravel-ffi/src/api/modele.h"
#include "synchro/plan_kamer.h"
#include "wspolne/liczby.h"

namespace muravel::api {
namespace {

using MapaPozycji = std::map<std::string, std::int64_t>;  // by position, as decimal text

// The numbers must fit in 32 bits; a larger one would lose its upper half.
std::vector<std::uint32_t> na_32_bity(const std::vector<std::uint64_t>& liczby) {
  return {liczby.begin(), liczby.end()};
}

// The pairs come in the order of the text keys, not of the numbers: "1000" stands before "200". A
// key that isn't a number is left out.
std::vector<ParaProbek> pary(const MapaPozycji& mapa) {
  std::vector<ParaProbek> pary;
  for (const auto& [klucz, wartosc] : mapa)
    if (const auto pozycja = liczba_z_tekstu<std::int64_t>(klucz))
      pary.push_back({*pozycja, wartosc});
  return pary;
}

// When a position comes twice the last value stays: {200, 7} and then {200, 9} give "200" with 9.
MapaPozycji mapa(const std::vector<ParaProbek>& pary) {
  MapaPozycji mapa;
  for (const auto& [pozycja, wartosc] : pary)
    mapa.insert_or_assign(std::to_string(pozycja), wartosc);
  return mapa;
}

}  // namespace

ProjektInfo projekt_info(const Projekt& projekt,
                         const std::function<bool(const std::string&)>& jest) {
  ProjektInfo info{.id = {projekt.id},
                   .nazwa = projekt.nazwa,
                   .utworzony = projekt.utworzony,
                   .zmieniony = projekt.zmieniony,
                   .zrodloNazwa = projekt.zrodloNazwa,
                   .sciezka = projekt.sciezka,
                   .tryb = projekt.tryb,
                   .budzet = projekt.budzet,
                   .sila = projekt.sila,
                   .modelID = projekt.modelID,
                   .trwanie = projekt.trwanie,
                   .audioTrackID = projekt.audioTrackID,
                   .zrodloDostepne = projekt.sciezka && jest(*projekt.sciezka)};
  // The source counts as available only when the project's own path and the path of each clip are
  // there. A project without a path of its own stays unavailable whatever its clips say, and after
  // the first missing one `jest` isn't asked again.
  for (const Klip& klip : projekt.klipy) {
    info.klipy.push_back({klip.nazwa, klip.sciezka, klip.r0, klip.r1});
    info.zrodloDostepne = info.zrodloDostepne && klip.sciezka && jest(*klip.sciezka);
  }
  return info;
}

Analiza analiza_dto(const std::shared_ptr<const AnalysisResult>& analiza) {
  const AnalysisResult& a = *analiza;
  // Each list is handed over together with the shared pointer to its record, since it refers to
  // memory that the record owns.
  const auto wspolna = [&]<class T>(const std::vector<T>& lista) {
    return WspolnaLista<T>(analiza, lista);
  };
  std::vector<Wypowiedz> wypowiedzi;
  for (const Utterance& u : a.utterances)
    wypowiedzi.push_back({.start = u.start,
                          .end = u.end,
                          .text = u.text,
                          .nWords = static_cast<std::uint32_t>(u.nWords),
                          .meanConf = u.meanConf,
                          .minConf = u.minConf});
  std::vector<std::vector<std::uint32_t>> grupy;
  for (const auto& grupa : a.takeGroups) grupy.push_back(na_32_bity(grupa));
  // Two values aren't stored in the analysis but worked out on each call: probHop from the grid of
  // the model that modelID names, and zasiegiSlow from the words, the silences and the duration.
  return {.name = a.name,
          .sampleRate = static_cast<std::uint32_t>(a.sampleRate),
          .duration = a.duration,
          .peakStep = static_cast<std::uint32_t>(a.peakStep),
          .lo = wspolna(a.lo),
          .hi = wspolna(a.hi),
          .prob = wspolna(a.prob),
          .probHop = static_cast<std::uint32_t>(opis_modelu(a.modelID).siatka.krok()),
          .segments = wspolna(a.segments),
          .cuts = wspolna(a.cuts),
          .words = wspolna(a.words),
          .silences = wspolna(a.silences),
          .zasiegiSlow = zasiegi(a.words, a.silences, a.duration),
          .noSpeech = na_32_bity(a.noSpeech),
          .thresholds = a.thresholds,
          .fileConfidence = a.fileConfidence,
          .mode = a.mode,
          .modelID = a.modelID,
          .budzet = a.budzet,
          .utterances = std::move(wypowiedzi),
          .takeGroups = std::move(grupy),
          .audioTrackID = a.audioTrackID,
          .ostrzezenieSkrotu = a.ostrzezenieSkrotu};
}

MontazDto montaz_dto(const Montaz& montaz) {
  MontazDto dto{.segments = montaz.segments,
                .handMade = montaz.handMade,
                .playhead = montaz.playhead,
                .review = montaz.review,
                .sciezki = montaz.sciezki,
                .kolory = {montaz.kolory.begin(), montaz.kolory.end()},
                .przeniesione = montaz.przeniesione,
                .luz = montaz.luz,
                .luzKonce = pary(montaz.luzKonce),
                .luzPoczatki = pary(montaz.luzPoczatki)};
  // An edit without cameras leaves the plan unset. When such an edit is sent back to be saved, the
  // unset plan means that the stored one is kept.
  if (montaz.kamery) dto.plan = plan_z_montazu(montaz);
  return dto;
}

Montaz montaz_bez_planu(const MontazDto& dto) {
  Montaz montaz{.segments = dto.segments,
                .handMade = dto.handMade,
                .playhead = dto.playhead,
                .review = dto.review,
                .sciezki = dto.sciezki,
                .przeniesione = dto.przeniesione,
                .luz = dto.luz,
                .luzKonce = mapa(dto.luzKonce),
                .luzPoczatki = mapa(dto.luzPoczatki)};
  // A clip listed twice gets the table that comes last.
  for (const auto& [klip, tablica] : dto.kolory) montaz.kolory.insert_or_assign(klip, tablica);
  return montaz;
}

UstawieniaAnalizy ustawienia_analizy(const OpcjeAnalizy& opcje) {
  UstawieniaAnalizy ustawienia{.tryb = opcje.tryb, .budzet = opcje.budzet, .sila = opcje.sila};
  // Without a choice the first model of the list is taken, so the list must not be empty.
  ustawienia.model = opcje.modelID ? *opcje.modelID : modele().front().id;
  return ustawienia;
}

Projekt projekt_z_analizy(NazwaProjektu nazwa, const std::filesystem::path& nagranie,
                          const OpcjeAnalizy& opcje, const AnalysisResult& analiza) {
  // The model and the duration come from the analysis, because the options may name no model. The
  // budget is kept only in tryb_freeroam, also as the analysis gives it. A strength of 0 is stored
  // as none, while 0.5 is stored as 0.5.
  Projekt projekt{.nazwa = std::move(nazwa.tekst),
                  .tryb = opcje.tryb,
                  .budzet = opcje.tryb == tryb_freeroam ? analiza.budzet : std::nullopt,
                  .sila = opcje.sila != 0 ? std::optional(opcje.sila) : std::nullopt,
                  .modelID = analiza.modelID,
                  .trwanie = analiza.duration};
  ustaw_zrodlo(projekt, nagranie);
  return projekt;
}

// One flag decides both: a track is either heard and analysed, or muted and left out of the
// analysis.
Sciezka nowa_sciezka(const SciezkaNaOsi& nagranie) {
  return {.trackID = nagranie.trackID, .mute = !nagranie.doCiecia, .doAnalizy = nagranie.doCiecia};
}

}  // namespace muravel::api
