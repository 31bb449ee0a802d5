// The records that cross between the core and the interface, field by field in the order of their
// bytes. Records that are stored too, or that the engine makes in the same form, stand in
// wspolne/rekordy.h; some have a second name here, under which the interface knows them.
//
// Sample positions count at the analysis's sampleRate from the start of the (joined) recording,
// times are seconds, unless said otherwise.
#pragma once
#include <filesystem>

#include "bridge/wspolna_lista.h"
#include "wspolne/rekordy.h"
#include "wspolne/wersja.h"

namespace muravel {

using Slowo = Word;
using Cisza = Silence;
using Ciecie = Cut;
using Progi = Thresholds;
using SciezkaMontazu = Sciezka;
using Odsluch = ReviewLog;
using UjecieDto = Ujecie;
using PlanKamerDto = PlanKamer;
using SciezkaSilnika = ZrodloMiksu;
using KawalekObrazuDto = KawalekObrazu;
using KolorObrazuDto = KolorObrazu;

// --- Arguments that could pass for their neighbours

// The id of a project: the name of its folder.
struct IdProjektu {
  std::string tekst;

  static constexpr auto pola() { return lista_pol(Pole{"tekst", &IdProjektu::tekst}); }
  friend auto operator<=>(const IdProjektu&, const IdProjektu&) = default;
};

// The name that the user gave a project.
struct NazwaProjektu {
  std::string tekst;

  static constexpr auto pola() { return lista_pol(Pole{"tekst", &NazwaProjektu::tekst}); }
  friend auto operator<=>(const NazwaProjektu&, const NazwaProjektu&) = default;
};

// --- Projects and analyses

// One clip of a project joined from several files: samples [r0, r1) of the joined recording.
struct KlipInfo {
  std::string nazwa;
  std::optional<std::string> sciezka;
  std::int64_t r0 = 0, r1 = 0;

  static constexpr auto pola() {
    return lista_pol(Pole{"nazwa", &KlipInfo::nazwa}, Pole{"sciezka", &KlipInfo::sciezka},
                     Pole{"r0", &KlipInfo::r0}, Pole{"r1", &KlipInfo::r1});
  }
  friend bool operator==(const KlipInfo&, const KlipInfo&) = default;
};

struct ProjektInfo {
  IdProjektu id;
  std::string nazwa;
  double utworzony = 0, zmieniony = 0;  // seconds since 2001-01-01 UTC
  std::string zrodloNazwa;
  std::optional<std::string> sciezka;  // of the recording
  std::string tryb;                    // "scripted" or "freeroam"
  std::optional<double> budzet, sila;
  std::string modelID;
  double trwanie = 0;
  std::optional<std::int32_t> audioTrackID;
  std::vector<KlipInfo> klipy;  // empty for a project of one file
  bool zrodloDostepne = false;  // the recording and every clip are where the project expects them

  static constexpr auto pola() {
    using P = ProjektInfo;
    return lista_pol(Pole{"id", &P::id}, Pole{"nazwa", &P::nazwa}, Pole{"utworzony", &P::utworzony},
                     Pole{"zmieniony", &P::zmieniony}, Pole{"zrodloNazwa", &P::zrodloNazwa},
                     Pole{"sciezka", &P::sciezka}, Pole{"tryb", &P::tryb},
                     Pole{"budzet", &P::budzet}, Pole{"sila", &P::sila},
                     Pole{"modelID", &P::modelID}, Pole{"trwanie", &P::trwanie},
                     Pole{"audioTrackID", &P::audioTrackID}, Pole{"klipy", &P::klipy},
                     Pole{"zrodloDostepne", &P::zrodloDostepne});
  }
  friend bool operator==(const ProjektInfo&, const ProjektInfo&) = default;
};

struct Wypowiedz {
  double start = 0, end = 0;
  std::string text;
  std::uint32_t nWords = 0;
  double meanConf = 0, minConf = 0;

  static constexpr auto pola() {
    return lista_pol(Pole{"start", &Wypowiedz::start}, Pole{"end", &Wypowiedz::end},
                     Pole{"text", &Wypowiedz::text}, Pole{"nWords", &Wypowiedz::nWords},
                     Pole{"meanConf", &Wypowiedz::meanConf}, Pole{"minConf", &Wypowiedz::minConf});
  }
  friend bool operator==(const Wypowiedz&, const Wypowiedz&) = default;
};

struct Analiza {
  std::string name;
  std::uint32_t sampleRate = 0;
  double duration = 0;
  std::uint32_t peakStep = 0;  // samples per entry of `lo` and `hi`
  WspolnaLista<std::int8_t> lo, hi;
  WspolnaLista<float> prob;
  std::uint32_t probHop = 0;   // samples at 16 kHz per entry of `prob`
  WspolnaLista<Seg> segments;  // the edit that the analysis proposes
  WspolnaLista<Ciecie> cuts;
  WspolnaLista<Slowo> words;
  WspolnaLista<Cisza> silences;
  WspolnaLista<Zasieg> zasiegiSlow;  // one per word
  WspolnaLista<std::uint32_t> noSpeech;
  Progi thresholds;
  double fileConfidence = 0;
  std::string mode, modelID;
  std::optional<double> budzet;
  WspolnaLista<Wypowiedz> utterances;
  WspolnaLista<std::vector<std::uint32_t>> takeGroups;  // indices into `utterances`
  std::optional<std::int32_t> audioTrackID;
  bool ostrzezenieSkrotu = false;  // a warning that the interface still has to show

  static constexpr auto pola() {
    using A = Analiza;
    return lista_pol(
        Pole{"name", &A::name}, Pole{"sampleRate", &A::sampleRate}, Pole{"duration", &A::duration},
        Pole{"peakStep", &A::peakStep}, Pole{"lo", &A::lo}, Pole{"hi", &A::hi},
        Pole{"prob", &A::prob}, Pole{"probHop", &A::probHop}, Pole{"segments", &A::segments},
        Pole{"cuts", &A::cuts}, Pole{"words", &A::words}, Pole{"silences", &A::silences},
        Pole{"zasiegiSlow", &A::zasiegiSlow}, Pole{"noSpeech", &A::noSpeech},
        Pole{"thresholds", &A::thresholds}, Pole{"fileConfidence", &A::fileConfidence},
        Pole{"mode", &A::mode}, Pole{"modelID", &A::modelID}, Pole{"budzet", &A::budzet},
        Pole{"utterances", &A::utterances}, Pole{"takeGroups", &A::takeGroups},
        Pole{"audioTrackID", &A::audioTrackID}, Pole{"ostrzezenieSkrotu", &A::ostrzezenieSkrotu});
  }
  friend bool operator==(const Analiza&, const Analiza&) = default;
};

// The user's edit, as the interface keeps and saves it.
struct MontazDto {
  std::vector<Seg> segments;
  std::vector<std::int64_t> handMade;  // cuts made by hand, ascending
  double playhead = 0;                 // on the edit's own timeline
  std::optional<Odsluch> review;
  std::vector<SciezkaMontazu> sciezki;
  std::vector<std::pair<std::string, std::string>>
      kolory;  // number of a clip, name of a colour table
  std::vector<std::int64_t> przeniesione;
  double luz = 0;  // per side of a cut
  std::vector<ParaProbek> luzKonce, luzPoczatki;
  std::optional<PlanKamerDto> plan;  // absent: the saved plan stays

  static constexpr auto pola() {
    using M = MontazDto;
    return lista_pol(Pole{"segments", &M::segments}, Pole{"handMade", &M::handMade},
                     Pole{"playhead", &M::playhead}, Pole{"review", &M::review},
                     Pole{"sciezki", &M::sciezki}, Pole{"kolory", &M::kolory},
                     Pole{"przeniesione", &M::przeniesione}, Pole{"luz", &M::luz},
                     Pole{"luzKonce", &M::luzKonce}, Pole{"luzPoczatki", &M::luzPoczatki},
                     Pole{"plan", &M::plan});
  }
  friend bool operator==(const MontazDto&, const MontazDto&) = default;
};

// What became of an edit that was to take the place of a known one.
struct PodmienionyMontaz {
  bool zapisany = false;  // false: somebody else has written meanwhile, and nothing was changed
  MontazDto montaz;       // as it is stored now

  static constexpr auto pola() {
    using P = PodmienionyMontaz;
    return lista_pol(Pole{"zapisany", &P::zapisany}, Pole{"montaz", &P::montaz});
  }
  friend bool operator==(const PodmienionyMontaz&, const PodmienionyMontaz&) = default;
};

// What is stored of a project now, for whoever has it open.
struct ZapisanyProjekt {
  std::string stan;                 // of its files: whoever gives it back hears of changes only
  std::optional<ProjektInfo> info;  // absent: nothing has changed
  std::optional<MontazDto> montaz;  // absent also when there is no readable one

  static constexpr auto pola() {
    using P = ZapisanyProjekt;
    return lista_pol(Pole{"stan", &P::stan}, Pole{"info", &P::info}, Pole{"montaz", &P::montaz});
  }
  friend bool operator==(const ZapisanyProjekt&, const ZapisanyProjekt&) = default;
};

struct ProjektOtwarty {
  ProjektInfo info;
  Analiza analiza;
  std::optional<MontazDto> montaz;    // absent when there is no readable one
  std::optional<std::string> zrodlo;  // path of the recording, when it opens
  std::optional<std::string> powod;   // why it doesn't; also absent when it is missing
  std::string folder;

  static constexpr auto pola() {
    using P = ProjektOtwarty;
    return lista_pol(Pole{"info", &P::info}, Pole{"analiza", &P::analiza},
                     Pole{"montaz", &P::montaz}, Pole{"zrodlo", &P::zrodlo},
                     Pole{"powod", &P::powod}, Pole{"folder", &P::folder});
  }
  friend bool operator==(const ProjektOtwarty&, const ProjektOtwarty&) = default;
};

struct SciezkaInfo {
  std::int32_t trackID = 0;
  std::uint32_t kanaly = 0;
  std::string opis;
  std::string sciezka;  // of the track's decoded work file, which all of the following describes
  WspolnaLista<std::int8_t> lo, hi;
  std::uint32_t peakStep = 0, sampleRate = 0;
  bool doAnalizy = false;
  float gain = 1;
  bool mute = false, solo = false, ukryta = false;

  static constexpr auto pola() {
    using S = SciezkaInfo;
    return lista_pol(Pole{"trackID", &S::trackID}, Pole{"kanaly", &S::kanaly},
                     Pole{"opis", &S::opis}, Pole{"sciezka", &S::sciezka}, Pole{"lo", &S::lo},
                     Pole{"hi", &S::hi}, Pole{"peakStep", &S::peakStep},
                     Pole{"sampleRate", &S::sampleRate}, Pole{"doAnalizy", &S::doAnalizy},
                     Pole{"gain", &S::gain}, Pole{"mute", &S::mute}, Pole{"solo", &S::solo},
                     Pole{"ukryta", &S::ukryta});
  }
  friend bool operator==(const SciezkaInfo&, const SciezkaInfo&) = default;
};

struct Postep {
  std::string etap;
  double ulamek = 0;
  std::optional<ProjektInfo> projekt;  // the new project, only on the last item

  static constexpr auto pola() {
    return lista_pol(Pole{"etap", &Postep::etap}, Pole{"ulamek", &Postep::ulamek},
                     Pole{"projekt", &Postep::projekt});
  }
  friend bool operator==(const Postep&, const Postep&) = default;
};

struct OpcjeAnalizy {
  std::string tryb;
  std::optional<double> budzet;
  double sila = 0;
  std::optional<std::string> modelID;
  std::optional<std::int32_t> audioTrackID;
  std::vector<std::int32_t> wybraneSciezki;
  std::vector<std::string> klipy;  // files to join into one recording

  static constexpr auto pola() {
    using O = OpcjeAnalizy;
    return lista_pol(Pole{"tryb", &O::tryb}, Pole{"budzet", &O::budzet}, Pole{"sila", &O::sila},
                     Pole{"modelID", &O::modelID}, Pole{"audioTrackID", &O::audioTrackID},
                     Pole{"wybraneSciezki", &O::wybraneSciezki}, Pole{"klipy", &O::klipy});
  }
  friend bool operator==(const OpcjeAnalizy&, const OpcjeAnalizy&) = default;
};

// --- Editing tools

// A point where a cut may safely fall.
struct Kotwica {
  double czas = 0;
  std::string rodzaj, opis;
  std::optional<std::string> cytat;  // what `opis` quotes

  static constexpr auto pola() {
    return lista_pol(Pole{"czas", &Kotwica::czas}, Pole{"rodzaj", &Kotwica::rodzaj},
                     Pole{"opis", &Kotwica::opis}, Pole{"cytat", &Kotwica::cytat});
  }
  friend bool operator==(const Kotwica&, const Kotwica&) = default;
};

struct SzukaneBiegi {
  std::int64_t poczatek = 0, koniec = 0;  // samples
  double prog = 0;                        // probability from which a frame counts as speech
  double najkrotszy = 0;

  static constexpr auto pola() {
    using S = SzukaneBiegi;
    return lista_pol(Pole{"poczatek", &S::poczatek}, Pole{"koniec", &S::koniec},
                     Pole{"prog", &S::prog}, Pole{"najkrotszy", &S::najkrotszy});
  }
};

struct SzukanaKotwica {
  double czas = 0;
  double okno = 0;  // no anchor farther than this from `czas`
  bool wg_rodzaju = false;
  std::optional<std::uint8_t> strona;

  static constexpr auto pola() {
    using S = SzukanaKotwica;
    return lista_pol(Pole{"czas", &S::czas}, Pole{"okno", &S::okno},
                     Pole{"wg_rodzaju", &S::wg_rodzaju}, Pole{"strona", &S::strona});
  }
};

struct SzukanaCisza {
  double od_czasu = 0, do_czasu = 0;
  double cel = 0;  // the nearest to it wins among equals

  static constexpr auto pola() {
    using S = SzukanaCisza;
    return lista_pol(Pole{"od_czasu", &S::od_czasu}, Pole{"do_czasu", &S::do_czasu},
                     Pole{"cel", &S::cel});
  }
};

struct SzukaneSzczeble {
  double czas = 0, przed = 0, po = 0;  // from czas - przed to czas + po
  std::uint32_t szczebel = 0;

  static constexpr auto pola() {
    using S = SzukaneSzczeble;
    return lista_pol(Pole{"czas", &S::czas}, Pole{"przed", &S::przed}, Pole{"po", &S::po},
                     Pole{"szczebel", &S::szczebel});
  }
};

struct OpcjeLuzu {
  double luz = 0;
  std::uint32_t czestotliwosc = 0;
  double klatki = 0;                // frames per second of the video; 0 without one
  std::vector<std::int64_t> stale;  // positions that stay
  std::int64_t dlugosc = 0;         // of the recording, in samples

  static constexpr auto pola() {
    using O = OpcjeLuzu;
    return lista_pol(Pole{"luz", &O::luz}, Pole{"czestotliwosc", &O::czestotliwosc},
                     Pole{"klatki", &O::klatki}, Pole{"stale", &O::stale},
                     Pole{"dlugosc", &O::dlugosc});
  }
};

// --- Media, exports, models

struct SciezkaAudio {
  std::int32_t indeks = 0;  // of the stream in its file: the track's id everywhere
  std::uint32_t numer = 0;  // among the file's sound streams, from 1
  std::string opis;
  std::uint32_t sampleRate = 0;
  std::uint16_t kanaly = 0;
  std::optional<std::uint16_t> bity;
  std::optional<std::string> jezyk, tytul;

  static constexpr auto pola() {
    using S = SciezkaAudio;
    return lista_pol(Pole{"indeks", &S::indeks}, Pole{"numer", &S::numer}, Pole{"opis", &S::opis},
                     Pole{"sampleRate", &S::sampleRate}, Pole{"kanaly", &S::kanaly},
                     Pole{"bity", &S::bity}, Pole{"jezyk", &S::jezyk}, Pole{"tytul", &S::tytul});
  }
  friend bool operator==(const SciezkaAudio&, const SciezkaAudio&) = default;
};

struct Sonda {
  double trwanie = 0;
  bool wideo = false;  // without it the next five say nothing
  std::uint32_t szerokosc = 0, wysokosc = 0;
  double klatki = 0;  // per second
  std::string kodekWideo;
  std::int32_t obrot = 0;  // degrees
  std::vector<SciezkaAudio> sciezkiAudio;
  std::optional<std::int32_t> domyslnaSciezka;

  static constexpr auto pola() {
    return lista_pol(Pole{"trwanie", &Sonda::trwanie}, Pole{"wideo", &Sonda::wideo},
                     Pole{"szerokosc", &Sonda::szerokosc}, Pole{"wysokosc", &Sonda::wysokosc},
                     Pole{"klatki", &Sonda::klatki}, Pole{"kodekWideo", &Sonda::kodekWideo},
                     Pole{"obrot", &Sonda::obrot}, Pole{"sciezkiAudio", &Sonda::sciezkiAudio},
                     Pole{"domyslnaSciezka", &Sonda::domyslnaSciezka});
  }
  friend bool operator==(const Sonda&, const Sonda&) = default;
};

struct OpcjeEksportu {
  std::filesystem::path plik_docelowy;
  std::string rodzaj;  // "wav", "m4a", "fcp7", "fcpxml", "h264", "prores-…"
  std::vector<ZrodloMiksu> zrodla;
  bool osobno = false;        // a file for every clip
  bool korekty_obok = false;  // the corrections file lies beside the export, not in its store
  std::optional<Odsluch> odsluch;

  static constexpr auto pola() {
    using O = OpcjeEksportu;
    return lista_pol(Pole{"plik_docelowy", &O::plik_docelowy}, Pole{"rodzaj", &O::rodzaj},
                     Pole{"zrodla", &O::zrodla}, Pole{"osobno", &O::osobno},
                     Pole{"korekty_obok", &O::korekty_obok}, Pole{"odsluch", &O::odsluch});
  }
};

struct WynikEksportu {
  std::string plik;  // the first of `pliki`
  std::vector<std::string> pliki;
  std::string podsumowanie;  // an English template with {0}, {1}
  std::vector<std::string> argumenty;
  std::string plikKorekt;
  bool wFolderzeKorekt = false;  // the corrections went to their store after all

  static constexpr auto pola() {
    using W = WynikEksportu;
    return lista_pol(Pole{"plik", &W::plik}, Pole{"pliki", &W::pliki},
                     Pole{"podsumowanie", &W::podsumowanie}, Pole{"argumenty", &W::argumenty},
                     Pole{"plikKorekt", &W::plikKorekt},
                     Pole{"wFolderzeKorekt", &W::wFolderzeKorekt});
  }
  friend bool operator==(const WynikEksportu&, const WynikEksportu&) = default;
};

struct NiedostepnyEksport {
  std::string rodzaj;
  std::string szablon;  // the reason, an English template with {0}, {1}
  std::vector<std::string> argumenty;

  static constexpr auto pola() {
    using N = NiedostepnyEksport;
    return lista_pol(Pole{"rodzaj", &N::rodzaj}, Pole{"szablon", &N::szablon},
                     Pole{"argumenty", &N::argumenty});
  }
  friend bool operator==(const NiedostepnyEksport&, const NiedostepnyEksport&) = default;
};

struct ModelInfo {
  std::string id, nazwa, opis;

  static constexpr auto pola() {
    return lista_pol(Pole{"id", &ModelInfo::id}, Pole{"nazwa", &ModelInfo::nazwa},
                     Pole{"opis", &ModelInfo::opis});
  }
  friend bool operator==(const ModelInfo&, const ModelInfo&) = default;
};

struct ZasobyInfo {
  std::string folderModeli, folderParakeeta;
  bool modelTestowy = false, wagiParakeeta = false;
  std::string folderProjektow;
  std::string wersjaModeli;
  bool kompletne = false;
  std::vector<std::string> problemy;  // files that are missing, then those of a wrong size

  static constexpr auto pola() {
    using Z = ZasobyInfo;
    return lista_pol(
        Pole{"folderModeli", &Z::folderModeli}, Pole{"folderParakeeta", &Z::folderParakeeta},
        Pole{"modelTestowy", &Z::modelTestowy}, Pole{"wagiParakeeta", &Z::wagiParakeeta},
        Pole{"folderProjektow", &Z::folderProjektow}, Pole{"wersjaModeli", &Z::wersjaModeli},
        Pole{"kompletne", &Z::kompletne}, Pole{"problemy", &Z::problemy});
  }
  friend bool operator==(const ZasobyInfo&, const ZasobyInfo&) = default;
};

struct PodpisPliku {
  std::string podpis, klucz;  // base64

  static constexpr auto pola() {
    return lista_pol(Pole{"podpis", &PodpisPliku::podpis}, Pole{"klucz", &PodpisPliku::klucz});
  }
};

// --- Synchronisation and cameras

// One file of a synchronisation: reference time = off + s * its own time.
struct PlikSynchroDto {
  std::string sciezka, nazwa;
  bool obraz = false;
  double trwanie = 0;
  std::optional<double> off, s;  // absent when its sound wasn't found in the others
  bool wzorzec = false;          // the reference itself
  bool doCiecia = false;         // its sound takes part in the cut

  static constexpr auto pola() {
    using P = PlikSynchroDto;
    return lista_pol(Pole{"sciezka", &P::sciezka}, Pole{"nazwa", &P::nazwa},
                     Pole{"obraz", &P::obraz}, Pole{"trwanie", &P::trwanie}, Pole{"off", &P::off},
                     Pole{"s", &P::s}, Pole{"wzorzec", &P::wzorzec},
                     Pole{"doCiecia", &P::doCiecia});
  }
  friend bool operator==(const PlikSynchroDto&, const PlikSynchroDto&) = default;
};

struct WynikSynchro {
  std::vector<PlikSynchroDto> pliki;    // the reference first
  std::vector<std::string> bezDzwieku;  // names of files without sound

  static constexpr auto pola() {
    return lista_pol(Pole{"pliki", &WynikSynchro::pliki},
                     Pole{"bezDzwieku", &WynikSynchro::bezDzwieku});
  }
  friend bool operator==(const WynikSynchro&, const WynikSynchro&) = default;
};

struct PostepSynchro {
  std::string etap;
  double ulamek = 0;
  std::optional<WynikSynchro> wynik;  // only on the last item

  static constexpr auto pola() {
    using P = PostepSynchro;
    return lista_pol(Pole{"etap", &P::etap}, Pole{"ulamek", &P::ulamek}, Pole{"wynik", &P::wynik});
  }
  friend bool operator==(const PostepSynchro&, const PostepSynchro&) = default;
};

// When a recording was made: seconds since 1970-01-01 UTC.
struct OknoNagrania {
  double poczatek = 0, koniec = 0;

  static constexpr auto pola() {
    return lista_pol(Pole{"poczatek", &OknoNagrania::poczatek},
                     Pole{"koniec", &OknoNagrania::koniec});
  }
  friend bool operator==(const OknoNagrania&, const OknoNagrania&) = default;
};

struct KameraInfo {
  std::uint32_t numer = 0;  // by which shots name it
  std::string nazwa, sciezka;
  double off = 0, s = 1;  // as in PlikSynchroDto
  std::optional<std::int32_t> sciezkaDzwieku;
  double trwanie = 0;  // 0: unknown

  static constexpr auto pola() {
    using K = KameraInfo;
    return lista_pol(Pole{"numer", &K::numer}, Pole{"nazwa", &K::nazwa},
                     Pole{"sciezka", &K::sciezka}, Pole{"off", &K::off}, Pole{"s", &K::s},
                     Pole{"sciezkaDzwieku", &K::sciezkaDzwieku}, Pole{"trwanie", &K::trwanie});
  }
  friend bool operator==(const KameraInfo&, const KameraInfo&) = default;
};

// A camera plan that follows whoever speaks.
struct ZaMowcaDto {
  PlanKamerDto plan;
  std::vector<WspolnaLista<float>> aktywnosc;  // how much is spoken at each camera
  double krok = 0;                             // seconds per value

  static constexpr auto pola() {
    return lista_pol(Pole{"plan", &ZaMowcaDto::plan}, Pole{"aktywnosc", &ZaMowcaDto::aktywnosc},
                     Pole{"krok", &ZaMowcaDto::krok});
  }
  friend bool operator==(const ZaMowcaDto&, const ZaMowcaDto&) = default;
};

// --- Playback and pictures

struct SilnikDto {
  std::string opis;  // of the sound source that the engine chose
  std::uint32_t czestotliwosc = 0;
  std::uint16_t kanaly = 0;

  static constexpr auto pola() {
    return lista_pol(Pole{"opis", &SilnikDto::opis},
                     Pole{"czestotliwosc", &SilnikDto::czestotliwosc},
                     Pole{"kanaly", &SilnikDto::kanaly});
  }
  friend bool operator==(const SilnikDto&, const SilnikDto&) = default;
};

struct PozycjaSilnika {
  double pozycja = 0;
  bool gra = false, zakonczone = false;
  double tempo = 1;

  static constexpr auto pola() {
    using P = PozycjaSilnika;
    return lista_pol(Pole{"pozycja", &P::pozycja}, Pole{"gra", &P::gra},
                     Pole{"zakonczone", &P::zakonczone}, Pole{"tempo", &P::tempo});
  }
  friend bool operator==(const PozycjaSilnika&, const PozycjaSilnika&) = default;
};

struct OpcjeObrazu {
  std::uint32_t szerokosc = 0;  // the largest wanted
  std::int32_t obrot = 0;       // degrees

  static constexpr auto pola() {
    return lista_pol(Pole{"szerokosc", &OpcjeObrazu::szerokosc},
                     Pole{"obrot", &OpcjeObrazu::obrot});
  }
};

struct OpcjeFilmu {
  std::uint32_t szerokosc = 0;  // the largest wanted
  bool od_poczatku = false;     // its times count from where the file begins, not its sound

  static constexpr auto pola() {
    return lista_pol(Pole{"szerokosc", &OpcjeFilmu::szerokosc},
                     Pole{"od_poczatku", &OpcjeFilmu::od_poczatku});
  }
};

struct ObrazDto {
  std::uint32_t szerokosc = 0, wysokosc = 0;
  double klatkiNaSekunde = 0;

  static constexpr auto pola() {
    return lista_pol(Pole{"szerokosc", &ObrazDto::szerokosc}, Pole{"wysokosc", &ObrazDto::wysokosc},
                     Pole{"klatkiNaSekunde", &ObrazDto::klatkiNaSekunde});
  }
  friend bool operator==(const ObrazDto&, const ObrazDto&) = default;
};

struct KlatkaDto {
  double czas = 0;
  std::uint32_t szerokosc = 0, wysokosc = 0;
  WspolnaLista<std::uint8_t> dane;  // BGRA, rows from the top

  static constexpr auto pola() {
    return lista_pol(Pole{"czas", &KlatkaDto::czas}, Pole{"szerokosc", &KlatkaDto::szerokosc},
                     Pole{"wysokosc", &KlatkaDto::wysokosc}, Pole{"dane", &KlatkaDto::dane});
  }
  friend bool operator==(const KlatkaDto&, const KlatkaDto&) = default;
};

struct GlowicaObrazu {
  double czas = 0;  // on the edit's timeline
  bool gra = false;
  double tempo = 1;

  static constexpr auto pola() {
    return lista_pol(Pole{"czas", &GlowicaObrazu::czas}, Pole{"gra", &GlowicaObrazu::gra},
                     Pole{"tempo", &GlowicaObrazu::tempo});
  }
};

struct PostepZastepczego {
  double ulamek = 0;
  std::optional<std::string> plik;  // only on the last item

  static constexpr auto pola() {
    return lista_pol(Pole{"ulamek", &PostepZastepczego::ulamek},
                     Pole{"plik", &PostepZastepczego::plik});
  }
  friend bool operator==(const PostepZastepczego&, const PostepZastepczego&) = default;
};

// --- Places, uploads, devices, MCP

// Folders that the user chose; absent: the default ones.
struct WybraneMiejsca {
  std::optional<std::string> projekty, robocze;

  static constexpr auto pola() {
    return lista_pol(Pole{"projekty", &WybraneMiejsca::projekty},
                     Pole{"robocze", &WybraneMiejsca::robocze});
  }
};

struct PrzeprowadzkaProjektow {
  std::optional<std::string> stare, nowe;  // absent: the default place

  static constexpr auto pola() {
    return lista_pol(Pole{"stare", &PrzeprowadzkaProjektow::stare},
                     Pole{"nowe", &PrzeprowadzkaProjektow::nowe});
  }
};

struct Instalacja {
  std::string id;
  std::string wersja_aplikacji{wersja_programu};

  static constexpr auto pola() {
    return lista_pol(Pole{"id", &Instalacja::id},
                     Pole{"wersja_aplikacji", &Instalacja::wersja_aplikacji});
  }
};

struct WynikWysylki {
  std::uint32_t wyslane = 0, czekajace = 0;  // packages
  std::optional<std::string> komunikat;      // why some still wait: an English template
  std::vector<std::string> argumenty;

  static constexpr auto pola() {
    using W = WynikWysylki;
    return lista_pol(Pole{"wyslane", &W::wyslane}, Pole{"czekajace", &W::czekajace},
                     Pole{"komunikat", &W::komunikat}, Pole{"argumenty", &W::argumenty});
  }
  friend bool operator==(const WynikWysylki&, const WynikWysylki&) = default;
};

struct PostepWysylki {
  double ulamek = 0;
  std::uint32_t paczki = 0;
  std::optional<WynikWysylki> wynik;  // only on the last item

  static constexpr auto pola() {
    using P = PostepWysylki;
    return lista_pol(Pole{"ulamek", &P::ulamek}, Pole{"paczki", &P::paczki},
                     Pole{"wynik", &P::wynik});
  }
  friend bool operator==(const PostepWysylki&, const PostepWysylki&) = default;
};

// Whether enough of an edit's junctions were listened to.
struct WerdyktWysylki {
  bool kwalifikuje = false;
  bool pusty = false;  // no junctions at all
  std::int64_t styki = 0, slyszane = 0;

  static constexpr auto pola() {
    using W = WerdyktWysylki;
    return lista_pol(Pole{"kwalifikuje", &W::kwalifikuje}, Pole{"pusty", &W::pusty},
                     Pole{"styki", &W::styki}, Pole{"slyszane", &W::slyszane});
  }
  friend bool operator==(const WerdyktWysylki&, const WerdyktWysylki&) = default;
};

struct WynikDoboru {
  std::string urzadzenie;  // "cpu", "dml:0"
  std::string nazwa;
  std::optional<double> sekundy;
  std::optional<std::string> blad;

  static constexpr auto pola() {
    using W = WynikDoboru;
    return lista_pol(Pole{"urzadzenie", &W::urzadzenie}, Pole{"nazwa", &W::nazwa},
                     Pole{"sekundy", &W::sekundy}, Pole{"blad", &W::blad});
  }
  friend bool operator==(const WynikDoboru&, const WynikDoboru&) = default;
};

// The device that recognises speech fastest, with every one that was measured.
struct DoborWykonania {
  std::string wybor;
  std::vector<WynikDoboru> wyniki;
  std::string odcisk;  // of the graphics cards present
  std::string co;      // the recogniser measured: "whisper" or "parakeet"

  static constexpr auto pola() {
    using D = DoborWykonania;
    return lista_pol(Pole{"wybor", &D::wybor}, Pole{"wyniki", &D::wyniki},
                     Pole{"odcisk", &D::odcisk}, Pole{"co", &D::co});
  }
  friend bool operator==(const DoborWykonania&, const DoborWykonania&) = default;
};

struct LiniaMcp {
  std::optional<std::string> linia;  // absent: the input has ended

  static constexpr auto pola() { return lista_pol(Pole{"linia", &LiniaMcp::linia}); }
  friend bool operator==(const LiniaMcp&, const LiniaMcp&) = default;
};

}  // namespace muravel
