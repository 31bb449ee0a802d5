// The three files of a project folder, as records: `opis.json`, `montaz.json`, `analiza.json`.
// The order of the fields is the order of the keys in the file.
#pragma once
#include <map>

#include "wspolne/rekordy.h"

namespace muravel {

// One clip of a project joined from several files; r0 and r1 are samples of the joined recording.
struct Klip {
  std::string nazwa;
  std::optional<std::string> zakladka, sciezka;
  std::int64_t r0 = 0, r1 = 0;

  static constexpr std::string_view nazwa_rekordu = "Klip";
  static constexpr auto pola() {
    return lista_pol(Pole{"nazwa", &Klip::nazwa}, Pole{"zakladka", &Klip::zakladka},
                     Pole{"sciezka", &Klip::sciezka}, Pole{"r0", &Klip::r0}, Pole{"r1", &Klip::r1});
  }
  friend bool operator==(const Klip&, const Klip&) = default;
};

// One recording of a synchronised project: reference time = off + s * its own time.
struct PlikSynchro {
  std::string nazwa;
  std::optional<std::string> zakladka, sciezka;
  std::optional<double> off, s;
  bool obraz = false;     // it carries a picture
  bool doCiecia = false;  // its sound takes part in the cut
  // When it was paused: the stretch of reference time in which it is in sync.
  std::optional<double> zgodneOd, zgodneDo;

  static constexpr std::string_view nazwa_rekordu = "PlikSynchro";
  static constexpr auto pola() {
    return lista_pol(Pole{"nazwa", &PlikSynchro::nazwa}, Pole{"zakladka", &PlikSynchro::zakladka},
                     Pole{"sciezka", &PlikSynchro::sciezka}, Pole{"off", &PlikSynchro::off},
                     Pole{"s", &PlikSynchro::s}, Pole{"obraz", &PlikSynchro::obraz},
                     Pole{"doCiecia", &PlikSynchro::doCiecia},
                     Pole{"zgodneOd", &PlikSynchro::zgodneOd},
                     Pole{"zgodneDo", &PlikSynchro::zgodneDo});
  }
  friend bool operator==(const PlikSynchro&, const PlikSynchro&) = default;
};

struct Projekt {
  std::string id;  // also the name of the project's folder
  std::string nazwa;
  double utworzony = 0, zmieniony = 0;  // seconds since 2001-01-01 UTC
  std::string zrodloNazwa;
  std::optional<std::string> zakladka, sciezka;
  std::string tryb;
  std::optional<double> budzet, sila;
  std::string modelID;
  double trwanie = 0;  // seconds
  std::optional<std::int32_t> audioTrackID;
  std::vector<Klip> klipy;
  std::optional<std::vector<PlikSynchro>> synchro;
  std::optional<bool> wypelnijDziury;
  std::optional<std::int64_t> probekOsi;

  static constexpr std::string_view nazwa_rekordu = "Projekt";
  static constexpr auto pola() {
    return lista_pol(
        Pole{"id", &Projekt::id}, Pole{"nazwa", &Projekt::nazwa},
        Pole{"utworzony", &Projekt::utworzony}, Pole{"zmieniony", &Projekt::zmieniony},
        Pole{"zrodloNazwa", &Projekt::zrodloNazwa}, Pole{"zakladka", &Projekt::zakladka},
        Pole{"sciezka", &Projekt::sciezka}, Pole{"tryb", &Projekt::tryb},
        Pole{"budzet", &Projekt::budzet}, Pole{"sila", &Projekt::sila},
        Pole{"modelID", &Projekt::modelID}, Pole{"trwanie", &Projekt::trwanie},
        Pole{"audioTrackID", &Projekt::audioTrackID},
        Pole{"klipy", &Projekt::klipy, Obecnosc::domyslne}, Pole{"synchro", &Projekt::synchro},
        Pole{"wypelnijDziury", &Projekt::wypelnijDziury}, Pole{"probekOsi", &Projekt::probekOsi});
  }
  friend bool operator==(const Projekt&, const Projekt&) = default;
};

// The user's edit. Positions are samples at the analysis's rate; the keys of the slack maps are
// positions as decimal text.
struct Montaz {
  std::vector<Seg> segments;
  std::vector<std::int64_t> handMade;
  double playhead = 0;
  std::optional<ReviewLog> review;
  std::vector<Sciezka> sciezki;
  std::map<std::string, std::string> kolory;
  std::vector<std::int64_t> przeniesione;
  double luz = 0;
  std::map<std::string, std::int64_t> luzKonce, luzPoczatki;
  // The camera plan: all absent when the project has none.
  std::optional<std::vector<Ujecie>> kamery;
  std::optional<std::map<std::string, std::int32_t>> kameraMikrofonu;
  std::optional<std::int32_t> kameraSzeroka;
  std::optional<std::vector<std::int32_t>> kameryWylaczone, kameraSolo;
  std::optional<bool> zaMowca;
  std::optional<std::vector<Ujecie>> planOdlozony;

  static constexpr std::string_view nazwa_rekordu = "Montaz";
  static constexpr auto pola() {
    using enum Obecnosc;
    return lista_pol(
        Pole{"segments", &Montaz::segments}, Pole{"handMade", &Montaz::handMade},
        Pole{"playhead", &Montaz::playhead}, Pole{"review", &Montaz::review},
        Pole{"sciezki", &Montaz::sciezki, domyslne}, Pole{"kolory", &Montaz::kolory, domyslne},
        Pole{"przeniesione", &Montaz::przeniesione, domyslne}, Pole{"luz", &Montaz::luz, domyslne},
        Pole{"luzKonce", &Montaz::luzKonce, domyslne},
        Pole{"luzPoczatki", &Montaz::luzPoczatki, domyslne}, Pole{"kamery", &Montaz::kamery},
        Pole{"kameraMikrofonu", &Montaz::kameraMikrofonu},
        Pole{"kameraSzeroka", &Montaz::kameraSzeroka},
        Pole{"kameryWylaczone", &Montaz::kameryWylaczone}, Pole{"kameraSolo", &Montaz::kameraSolo},
        Pole{"zaMowca", &Montaz::zaMowca}, Pole{"planOdlozony", &Montaz::planOdlozony});
  }
  friend bool operator==(const Montaz&, const Montaz&) = default;
};

// Three values that the analysis keeps with an utterance.
struct Skrypt {
  std::uint64_t pierwsza = 0, druga = 0;
  double trzecia = 0;

  static constexpr bool krotka = true;
  static constexpr std::string_view nazwa_rekordu = "a tuple of size 3";
  static constexpr auto pola() {
    return lista_pol(Pole{"pierwsza", &Skrypt::pierwsza}, Pole{"druga", &Skrypt::druga},
                     Pole{"trzecia", &Skrypt::trzecia});
  }
  friend bool operator==(const Skrypt&, const Skrypt&) = default;
};

// A run of words between pauses; times in seconds.
struct Utterance {
  double start = 0, end = 0;
  std::string text;
  std::vector<std::string> tokens;
  std::uint64_t nWords = 0;
  double meanConf = 0, minConf = 0;
  std::optional<Skrypt> script;

  static constexpr std::string_view nazwa_rekordu = "Utterance";
  static constexpr auto pola() {
    return lista_pol(Pole{"start", &Utterance::start}, Pole{"end", &Utterance::end},
                     Pole{"text", &Utterance::text}, Pole{"tokens", &Utterance::tokens},
                     Pole{"nWords", &Utterance::nWords}, Pole{"meanConf", &Utterance::meanConf},
                     Pole{"minConf", &Utterance::minConf}, Pole{"script", &Utterance::script});
  }
  friend bool operator==(const Utterance&, const Utterance&) = default;
};

// What an analysis found. `lo`, `hi` and `prob` are stored as base64.
struct AnalysisResult {
  std::string name;
  std::uint64_t sampleRate = 0;
  double duration = 0;  // seconds
  std::uint64_t peakStep = 0;
  std::vector<std::int8_t> lo, hi;  // a minimum and a maximum for every peakStep samples
  std::vector<float> prob;          // the cut model's answer per frame
  std::vector<Seg> segments;
  std::vector<Cut> cuts;
  std::vector<Word> words;
  std::vector<Silence> silences;
  std::vector<std::uint64_t> noSpeech;
  Thresholds thresholds;
  double fileConfidence = 0;
  std::string mode, modelID;
  std::optional<double> budzet;
  std::vector<Utterance> utterances;
  std::vector<std::vector<std::uint64_t>> takeGroups;  // indices into `utterances`
  std::optional<std::int32_t> audioTrackID;
  bool ostrzezenieSkrotu = false;

  static constexpr std::string_view nazwa_rekordu = "AnalysisResult";
  static constexpr auto pola() {
    return lista_pol(
        Pole{"name", &AnalysisResult::name}, Pole{"sampleRate", &AnalysisResult::sampleRate},
        Pole{"duration", &AnalysisResult::duration}, Pole{"peakStep", &AnalysisResult::peakStep},
        Pole{"lo", &AnalysisResult::lo}, Pole{"hi", &AnalysisResult::hi},
        Pole{"prob", &AnalysisResult::prob}, Pole{"segments", &AnalysisResult::segments},
        Pole{"cuts", &AnalysisResult::cuts}, Pole{"words", &AnalysisResult::words},
        Pole{"silences", &AnalysisResult::silences}, Pole{"noSpeech", &AnalysisResult::noSpeech},
        Pole{"thresholds", &AnalysisResult::thresholds},
        Pole{"fileConfidence", &AnalysisResult::fileConfidence},
        Pole{"mode", &AnalysisResult::mode}, Pole{"modelID", &AnalysisResult::modelID},
        Pole{"budzet", &AnalysisResult::budzet}, Pole{"utterances", &AnalysisResult::utterances},
        Pole{"takeGroups", &AnalysisResult::takeGroups},
        Pole{"audioTrackID", &AnalysisResult::audioTrackID},
        Pole{"ostrzezenieSkrotu", &AnalysisResult::ostrzezenieSkrotu, Obecnosc::tylko_prawda});
  }
  friend bool operator==(const AnalysisResult&, const AnalysisResult&) = default;
};

}  // namespace muravel
