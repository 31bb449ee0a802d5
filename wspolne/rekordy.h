// Records that the engine shares with the interface: they cross the bridge as they are, and most
// are stored in a project in the same form.
#pragma once
#include "wspolne/pola.h"

namespace muravel {

// Two sample positions: a range, or an edge before and after something moved it.
struct ParaProbek {
  std::int64_t pierwsza = 0, druga = 0;

  static constexpr bool krotka = true;
  static constexpr std::string_view nazwa_rekordu = "a tuple of size 2";
  static constexpr auto pola() {
    return lista_pol(Pole{"pierwsza", &ParaProbek::pierwsza}, Pole{"druga", &ParaProbek::druga});
  }
  friend auto operator<=>(const ParaProbek&, const ParaProbek&) = default;
};

// A piece of an edit: source samples [r0, r1), or that many samples of inserted silence.
struct Seg {
  std::int64_t r0 = 0, r1 = 0;
  bool cisza = false;

  static constexpr std::string_view nazwa_rekordu = "Seg";
  static constexpr auto pola() {
    return lista_pol(Pole{"r0", &Seg::r0}, Pole{"r1", &Seg::r1},
                     Pole{"cisza", &Seg::cisza, Obecnosc::tylko_prawda});
  }
  friend bool operator==(const Seg&, const Seg&) = default;
};

// A recognised word; times in seconds.
struct Word {
  std::string w;
  double start = 0, end = 0, conf = 0, min_conf = 0;

  static constexpr std::string_view nazwa_rekordu = "Word";
  static constexpr auto pola() {
    return lista_pol(Pole{"w", &Word::w}, Pole{"start", &Word::start}, Pole{"end", &Word::end},
                     Pole{"conf", &Word::conf}, Pole{"min_conf", &Word::min_conf});
  }
  friend bool operator==(const Word&, const Word&) = default;
};

struct Silence {
  double start = 0, end = 0;  // seconds

  static constexpr std::string_view nazwa_rekordu = "Silence";
  static constexpr auto pola() {
    return lista_pol(Pole{"start", &Silence::start}, Pole{"end", &Silence::end});
  }
  friend bool operator==(const Silence&, const Silence&) = default;
};

// A proposed cut: playback leaves the source at `out` and goes on at `into` (seconds).
struct Cut {
  double out = 0, into = 0, removed = 0, conf = 0;

  static constexpr std::string_view nazwa_rekordu = "Cut";
  static constexpr auto pola() {
    return lista_pol(Pole{"out", &Cut::out}, Pole{"into", &Cut::into},
                     Pole{"removed", &Cut::removed}, Pole{"conf", &Cut::conf});
  }
  friend bool operator==(const Cut&, const Cut&) = default;
};

// From which confidence a decision counts as certain, good or hesitant.
struct Thresholds {
  double pewne = 0, dobre = 0, wahanie = 0;

  static constexpr std::string_view nazwa_rekordu = "Thresholds";
  static constexpr auto pola() {
    return lista_pol(Pole{"pewne", &Thresholds::pewne}, Pole{"dobre", &Thresholds::dobre},
                     Pole{"wahanie", &Thresholds::wahanie});
  }
  friend bool operator==(const Thresholds&, const Thresholds&) = default;
};

// How the edit treats one audio track.
struct Sciezka {
  std::int32_t trackID = 0;
  float gain = 1;
  bool mute = false, solo = false, ukryta = false, doAnalizy = false;

  static constexpr std::string_view nazwa_rekordu = "Sciezka";
  static constexpr auto pola() {
    return lista_pol(Pole{"trackID", &Sciezka::trackID}, Pole{"gain", &Sciezka::gain},
                     Pole{"mute", &Sciezka::mute}, Pole{"solo", &Sciezka::solo},
                     Pole{"ukryta", &Sciezka::ukryta},
                     Pole{"doAnalizy", &Sciezka::doAnalizy, Obecnosc::domyslne});
  }
  friend bool operator==(const Sciezka&, const Sciezka&) = default;
};

// A recording that takes part in a mix.
struct ZrodloMiksu {
  std::string sciezka;
  float gain = 1;

  static constexpr auto pola() {
    return lista_pol(Pole{"sciezka", &ZrodloMiksu::sciezka}, Pole{"gain", &ZrodloMiksu::gain});
  }
  friend bool operator==(const ZrodloMiksu&, const ZrodloMiksu&) = default;
};

// How the user reviewed the edit.
struct ReviewLog {
  std::vector<ParaProbek> heard;  // ranges of source samples
  double playSeconds = 0, openSeconds = 0;
  std::int64_t boundaryMoves = 0, clipsKilled = 0, splits = 0, cutsRemoved = 0, undos = 0,
               variantsOpened = 0;

  static constexpr std::string_view nazwa_rekordu = "ReviewLog";
  static constexpr auto pola() {
    using enum Obecnosc;
    return lista_pol(Pole{"heard", &ReviewLog::heard, domyslne},
                     Pole{"playSeconds", &ReviewLog::playSeconds, domyslne},
                     Pole{"openSeconds", &ReviewLog::openSeconds, domyslne},
                     Pole{"boundaryMoves", &ReviewLog::boundaryMoves, domyslne},
                     Pole{"clipsKilled", &ReviewLog::clipsKilled, domyslne},
                     Pole{"splits", &ReviewLog::splits, domyslne},
                     Pole{"cutsRemoved", &ReviewLog::cutsRemoved, domyslne},
                     Pole{"undos", &ReviewLog::undos, domyslne},
                     Pole{"variantsOpened", &ReviewLog::variantsOpened, domyslne});
  }
  friend bool operator==(const ReviewLog&, const ReviewLog&) = default;
};

// One shot of a camera plan; it lasts until the next one's `od` (seconds).
struct Ujecie {
  double od = 0;
  std::int32_t kamera = 0;  // negative: no picture

  static constexpr std::string_view nazwa_rekordu = "Ujecie";
  static constexpr auto pola() {
    return lista_pol(Pole{"od", &Ujecie::od}, Pole{"kamera", &Ujecie::kamera});
  }
  friend bool operator==(const Ujecie&, const Ujecie&) = default;
};

// The camera plan of an edit, under the names of the edit file's keys.
struct PlanKamer {
  std::vector<Ujecie> kamery;
  std::vector<std::pair<std::int32_t, std::int32_t>> kameraMikrofonu;  // sound track, camera
  std::optional<std::int32_t> kameraSzeroka;
  std::vector<std::int32_t> kameryWylaczone, kameraSolo;
  bool zaMowca = false;
  std::vector<Ujecie> planOdlozony;  // takes turns with `kamery` when `zaMowca` changes

  static constexpr auto pola() {
    using P = PlanKamer;
    return lista_pol(Pole{"kamery", &P::kamery}, Pole{"kameraMikrofonu", &P::kameraMikrofonu},
                     Pole{"kameraSzeroka", &P::kameraSzeroka},
                     Pole{"kameryWylaczone", &P::kameryWylaczone},
                     Pole{"kameraSolo", &P::kameraSolo}, Pole{"zaMowca", &P::zaMowca},
                     Pole{"planOdlozony", &P::planOdlozony});
  }
  friend bool operator==(const PlanKamer&, const PlanKamer&) = default;
};

// Which of a project's cameras may be shown.
struct WidoczneKamery {
  std::uint32_t liczba_kamer = 0;
  std::vector<std::int32_t> kameryWylaczone, kameraSolo;  // with any in solo, only those
  std::optional<std::int32_t> kameraSzeroka;              // stands in for hidden ones

  static constexpr auto pola() {
    using W = WidoczneKamery;
    return lista_pol(Pole{"liczba_kamer", &W::liczba_kamer},
                     Pole{"kameryWylaczone", &W::kameryWylaczone},
                     Pole{"kameraSolo", &W::kameraSolo}, Pole{"kameraSzeroka", &W::kameraSzeroka});
  }
};

// A run of speech.
struct Bieg {
  double start = 0, end = 0;  // seconds

  static constexpr auto pola() {
    return lista_pol(Pole{"start", &Bieg::start}, Pole{"end", &Bieg::end});
  }
  friend bool operator==(const Bieg&, const Bieg&) = default;
};

// Where in the recording a word is heard.
struct Zasieg {
  double start = 0, end = 0;  // seconds

  static constexpr auto pola() {
    return lista_pol(Pole{"start", &Zasieg::start}, Pole{"end", &Zasieg::end});
  }
  friend bool operator==(const Zasieg&, const Zasieg&) = default;
};

// Which edges of an edit the slack moves, and where to: pairs of the old and the new position,
// ascending by the old one. Ends only move later, starts only earlier.
struct MapaLuzu {
  std::vector<ParaProbek> luzKonce, luzPoczatki;

  static constexpr auto pola() {
    return lista_pol(Pole{"luzKonce", &MapaLuzu::luzKonce},
                     Pole{"luzPoczatki", &MapaLuzu::luzPoczatki});
  }
  friend bool operator==(const MapaLuzu&, const MapaLuzu&) = default;
};

// A folder for projects or work files, as it is now.
struct Miejsce {
  std::string sciezka;
  std::uint64_t wolne = 0;      // bytes free on its drive
  std::uint32_t projektow = 0;  // 0 for work files
  std::uint64_t zajete = 0;     // bytes that the work files take; 0 for projects

  static constexpr auto pola() {
    return lista_pol(Pole{"sciezka", &Miejsce::sciezka}, Pole{"wolne", &Miejsce::wolne},
                     Pole{"projektow", &Miejsce::projektow}, Pole{"zajete", &Miejsce::zajete});
  }
  friend bool operator==(const Miejsce&, const Miejsce&) = default;
};

// Whether a folder can become a place for projects or work files.
struct OcenaFolderu {
  std::optional<std::string> blad;  // why it can't be written
  std::uint64_t wolne = 0;          // bytes free on its drive
  bool sieciowy = false, wymienny = false;
  bool onedrive = false;        // copied to the cloud all the time
  std::uint32_t projektow = 0;  // already in it

  static constexpr auto pola() {
    return lista_pol(
        Pole{"blad", &OcenaFolderu::blad}, Pole{"wolne", &OcenaFolderu::wolne},
        Pole{"sieciowy", &OcenaFolderu::sieciowy}, Pole{"wymienny", &OcenaFolderu::wymienny},
        Pole{"onedrive", &OcenaFolderu::onedrive}, Pole{"projektow", &OcenaFolderu::projektow});
  }
  friend bool operator==(const OcenaFolderu&, const OcenaFolderu&) = default;
};

struct PrzeniesioneProjekty {
  std::uint32_t przeniesione = 0;
  std::uint32_t pominiete = 0;  // the new place has a folder of that name already

  static constexpr auto pola() {
    return lista_pol(Pole{"przeniesione", &PrzeniesioneProjekty::przeniesione},
                     Pole{"pominiete", &PrzeniesioneProjekty::pominiete});
  }
  friend bool operator==(const PrzeniesioneProjekty&, const PrzeniesioneProjekty&) = default;
};

struct OpisKomputera {
  std::string system, procesor;
  std::int64_t pamiecGb = 0;  // installed, in whole GiB; 0 when unknown

  static constexpr auto pola() {
    return lista_pol(Pole{"system", &OpisKomputera::system},
                     Pole{"procesor", &OpisKomputera::procesor},
                     Pole{"pamiecGb", &OpisKomputera::pamiecGb});
  }
  friend bool operator==(const OpisKomputera&, const OpisKomputera&) = default;
};

// Why a file is no colour table.
struct BladTablicy {
  std::string komunikat;  // an English template with {0}, {1}
  std::vector<std::string> argumenty;

  static constexpr auto pola() {
    return lista_pol(Pole{"komunikat", &BladTablicy::komunikat},
                     Pole{"argumenty", &BladTablicy::argumenty});
  }
  friend bool operator==(const BladTablicy&, const BladTablicy&) = default;
};

// A colour table that a project took in, or the reason why it is none.
struct WynikTablicy {
  std::optional<std::string> nazwa, sciezka;
  std::optional<BladTablicy> blad;

  static constexpr auto pola() {
    return lista_pol(Pole{"nazwa", &WynikTablicy::nazwa}, Pole{"sciezka", &WynikTablicy::sciezka},
                     Pole{"blad", &WynikTablicy::blad});
  }
  friend bool operator==(const WynikTablicy&, const WynikTablicy&) = default;
};

// From `od` to `do_` on the edit's timeline the source is shown, beginning with `zrodloOd`.
struct KawalekObrazu {
  double od = 0, do_ = 0, zrodloOd = 0;

  static constexpr auto pola() {
    return lista_pol(Pole{"od", &KawalekObrazu::od}, Pole{"do", &KawalekObrazu::do_},
                     Pole{"zrodloOd", &KawalekObrazu::zrodloOd});
  }
  friend bool operator==(const KawalekObrazu&, const KawalekObrazu&) = default;
};

// A range of the edit's timeline that is shown through a colour table.
struct KolorObrazu {
  double od = 0, do_ = 0;
  std::string lut;  // path of the table

  static constexpr auto pola() {
    return lista_pol(Pole{"od", &KolorObrazu::od}, Pole{"do", &KolorObrazu::do_},
                     Pole{"lut", &KolorObrazu::lut});
  }
  friend bool operator==(const KolorObrazu&, const KolorObrazu&) = default;
};

}  // namespace muravel
