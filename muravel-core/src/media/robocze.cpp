/*
 * Names the working files made from recordings and deletes those that are no longer needed. A name
 * holds the source's stem and a key hashed from its path, size and time of change, so a changed
 * source gets a new file and the old one can be recognised as superfluous. Cleaning gathers the
 * needed keys and prefixes first, then walks the working folder. A lock file shared with
 * UzywaneRobocze decides whether that cleaning may run.
 */
#include "media/robocze.h"

#include <algorithm>
#include <chrono>
#include <concepts>
#include <regex>
#include <set>

#include <fmt/format.h>

#include "platforma/foldery.h"
#include "platforma/pliki.h"
#include "support/fnv1a.h"
#include "support/wybrane_miejsce.h"
#include "wspolne/blad.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

// The object is never destroyed, so it can still be used while other static objects are torn down.
WybraneMiejsce& miejsce_robocze() {
  static auto& miejsce =
      *new WybraneMiejsce("Muravel-robocze", folder_podreczny() / "Muravel" / "tracks");
  return miejsce;
}

// Deletes the files below a folder that meet the condition.
template <std::predicate<const fs::directory_entry&> F>
std::uint64_t usun_pliki(const fs::path& folder, F&& warunek) {
  std::uint64_t bajtow = 0;
  std::error_code kod;
  fs::recursive_directory_iterator wpis(folder, fs::directory_options::skip_permission_denied, kod);
  for (const fs::recursive_directory_iterator koniec; !kod && wpis != koniec; wpis.increment(kod)) {
    std::error_code pominiety;
    // The folder of this name is not entered, so nothing in it is deleted, whatever the condition
    // says.
    if (wpis->path().filename() == "Muravel-projekty") wpis.disable_recursion_pending();
    // symlink_status doesn't follow links, so a link never counts as a regular file and stays.
    if (!fs::is_regular_file(wpis->symlink_status(pominiety)) || !warunek(*wpis)) continue;
    // The size must be read before the file is gone. It counts only if the removal succeeded, and
    // a file that can't be read or removed is passed over.
    const std::uintmax_t rozmiar = wpis->file_size(pominiety);
    if (!pominiety && fs::remove(*wpis, pominiety)) bajtow += rozmiar;
  }
  return bajtow;
}

// A younger .tmp file may still be being written, hence the 15 minutes.
bool porzucony(const fs::directory_entry& wpis) {
  return wpis.path().extension() == ".tmp" && starszy(wpis, std::chrono::seconds(900));
}

fs::path plik_blokady() { return folder_danych() / "Muravel" / "robocze.blokada"; }

// Padded to 16 digits, as z_kluczem expects: 171 becomes 00000000000000ab.
std::string cyfry(std::uint64_t klucz) { return fmt::format("{:016x}", klucz); }

// The names of files that are needed.
class Potrzebne {
 public:
  explicit Potrzebne(const PotrzebneRobocze& potrzebne) {
    for (const fs::path& zrodlo : potrzebne.zrodla) dodaj(zrodlo, rdzen_pliku_roboczego(zrodlo));
    for (const fs::path& zrodlo : potrzebne.na_osi)  // their keys follow from the timeline, too
      poczatki_.insert(rdzen_pliku_roboczego(zrodlo) + "-");
    for (const std::vector<fs::path>& klipy : potrzebne.klipy) {
      // The joined key is made from the keys of all clips, so one missing clip changes it as well.
      // The prefix "klip-" then protects such files.
      for (const fs::path& klip : klipy) dodaj(klip, "klip");
      klucze_.insert(cyfry(klucz_klipow(klipy)));
    }
  }

  // Files of other names aren't ours to delete. Those to listen to are named by their project, or
  // by the track that somebody tries: a player may still need them.
  bool zbedny(const fs::directory_entry& wpis) const {
    static const std::regex do_sluchania("([0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}|podglad)-.*");
    static const std::regex z_kluczem(".*-([0-9a-f]{16})[-.].*");
    const std::string nazwa = wpis.path().filename();
    std::smatch trafienie;
    // Unfinished files are left to usun_niedokonczone, which looks at their age.
    if (nazwa.ends_with(".tmp")) return false;
    if (std::regex_match(nazwa, do_sluchania)) return starszy(wpis, std::chrono::hours(24));
    // Superfluous means that the name has a key, the key isn't needed and no prefix protects it.
    // From "wywiad-00000000000000ab-0.wav" the key is 00000000000000ab.
    return std::regex_match(nazwa, trafienie, z_kluczem) && !klucze_.contains(trafienie[1]) &&
           std::ranges::none_of(poczatki_, [&](const auto& p) { return nazwa.starts_with(p); });
  }

 private:
  void dodaj(const fs::path& zrodlo, const std::string& rdzen) {
    std::error_code kod;
    klucze_.insert(cyfry(klucz_zrodla(zrodlo)));
    // The key of a missing source lacks size and time, so it differs from the one in its files'
    // names. Until the source is back, everything with its stem is kept.
    if (!fs::exists(zrodlo, kod)) poczatki_.insert(rdzen + "-");
  }

  std::set<std::string> klucze_, poczatki_;
};

}  // namespace

void ustaw_miejsce_robocze(const std::optional<std::string>& miejsce) {
  miejsce_robocze().ustaw(miejsce);
}

fs::path katalog_roboczy() {
  const fs::path wybrany = miejsce_robocze().katalog();
  // The chosen folder is tried first at each call, so it is used again once it can be reached. If
  // the default one fails too, the exception goes to the caller.
  try {
    utworz_katalogi(wybrany);
    return wybrany;
  } catch (const BladSystemu&) {  // a drive that isn't connected
    const fs::path& domyslny = miejsce_robocze().domyslny();
    utworz_katalogi(domyslny);
    return domyslny;
  }
}

fs::path katalog_roboczy_w(const std::optional<std::string>& miejsce) {
  return miejsce_robocze().katalog_w(miejsce);
}

std::uint64_t klucz_zrodla(const fs::path& zrodlo) {
  Fnv1a klucz;
  klucz.dodaj(tekst_sciezki(zrodlo));
  try {
    const StanPliku stan = stan_pliku(zrodlo);
    klucz.dodaj(stan.rozmiar);
    if (stan.zmieniony >= 0) {  // as 128 bits
      klucz.dodaj(static_cast<std::uint64_t>(stan.zmieniony));
      klucz.dodaj(std::uint64_t{0});
    }
  } catch (const BladSystemu&) {  // a missing source goes by its path
  }
  return klucz.wynik();
}

std::string rdzen_pliku_roboczego(const fs::path& zrodlo) {
  const std::string rdzen = tekst_sciezki(zrodlo.stem());
  return rdzen.empty() ? "material" : std::string(poczatek_nazwy(rdzen));
}

// zbedny finds the key by the dashes around it, so a change to this pattern has to be made there
// as well.
fs::path nazwa_pliku_roboczego(const fs::path& folder, const fs::path& zrodlo, int sciezka) {
  return folder / fmt::format("{}-{:016x}-{}.wav", rdzen_pliku_roboczego(zrodlo),
                              klucz_zrodla(zrodlo), sciezka);
}

std::uint64_t klucz_klipow(const std::vector<fs::path>& klipy) {
  Fnv1a klucz;
  for (const fs::path& klip : klipy) klucz.dodaj(klucz_zrodla(klip));
  return klucz.wynik();
}

// An error of the system is swallowed, and the object then exists without a lock.
UzywaneRobocze::UzywaneRobocze() {
  try {
    utworz_katalogi(plik_blokady().parent_path());
    blokada_ = Blokada::zajmij(plik_blokady(), std::chrono::seconds(10), Blokada::Dla::wielu);
  } catch (const BladSystemu&) {
  }
}

std::uint64_t usun_zbedne_robocze(const PotrzebneRobocze& potrzebne) {
  // Has to be held before the names are gathered and until the last file is deleted. Without it
  // nothing is deleted.
  const auto blokada = Blokada::zajmij(plik_blokady());
  if (!blokada) return 0;
  const Potrzebne nazwy(potrzebne);
  return usun_pliki(katalog_roboczy(),
                    [&](const fs::directory_entry& wpis) { return nazwy.zbedny(wpis); });
}

std::uint64_t usun_pliki_pod(const fs::path& folder) {
  return usun_pliki(folder, [](const fs::directory_entry&) { return true; });
}

void usun_robocze(std::string_view poczatek, std::string_view koniec) {
  usun_pliki(katalog_roboczy(), [&](const fs::directory_entry& wpis) {
    const std::string nazwa = wpis.path().filename().native();
    return nazwa.starts_with(poczatek) && nazwa.ends_with(koniec);
  });
}

// The try covers the whole body, so a working folder that can't be created counts as 0 bytes
// freed.
std::uint64_t wyczysc_katalog_roboczy() try {
  return usun_pliki_pod(katalog_roboczy());
} catch (const BladSystemu&) {
  return 0;
}

std::uint64_t usun_niedokonczone() try {
  return usun_pliki(katalog_roboczy(), porzucony);
} catch (const BladSystemu&) {
  return 0;
}

}  // namespace muravel
