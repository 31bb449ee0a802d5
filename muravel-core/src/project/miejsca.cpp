/*
 * Decides where projects and work files lie and judges folders that the user might choose. A
 * chosen place is kept in shared state set by ustaw_miejsca, and later questions about the current
 * folder are answered from it, unless the environment names the projects folder. Judging first
 * looks at what surrounds the folder and only then tries to write, so a refused folder isn't
 * created.
 */
#include "project/miejsca.h"

#include <span>

#include "media/robocze.h"
#include "platforma/dyski.h"
#include "platforma/foldery.h"
#include "platforma/pliki.h"
#include "project/biblioteka.h"
#include "support/srodowisko.h"
#include "support/unicode.h"
#include "support/wybrane_miejsce.h"
#include "wspolne/blad.h"
#include "wspolne/bledy.h"
#include "wspolne/tekst.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

constexpr const char* folder_projektow = "Muravel-projekty";

// Made on first use and never destroyed, so it stays usable while other static objects are torn
// down at exit.
WybraneMiejsce& miejsce_na_projekty() {
  static auto& miejsce =
      *new WybraneMiejsce(folder_projektow, folder_danych() / "Muravel" / "Projekty");
  return miejsce;
}

// The environment names the projects folder itself, whatever place is chosen.
fs::path ze_srodowiska_albo(fs::path katalog) {
  const auto& wybrany = srodowisko().projekty.tekst();
  return wybrany ? fs::path(*wybrany) : std::move(katalog);
}

std::vector<std::string> foldery_onedrive() {
  std::vector<std::string> foldery;
  for (const Zmienna& zmienna : srodowisko().onedrive)
    if (zmienna.ustawiona() && !zmienna.rowna("")) foldery.push_back(*zmienna.tekst());
  return foldery;
}

std::uint32_t liczba_projektow(const fs::path& projekty) {
  return static_cast<std::uint32_t>(projekty_w_katalogu(projekty).size());
}

// The sizes of the files directly in it.
std::uint64_t rozmiar_katalogu(const fs::path& katalog) {
  // A missing or unreadable folder gives 0, and an error on the way ends the sum early. Links
  // aren't followed, and a file whose size can't be read is left out.
  std::uint64_t razem = 0;
  std::error_code kod;
  for (fs::directory_iterator wpis(katalog, kod), koniec; !kod && wpis != koniec;
       wpis.increment(kod)) {
    std::error_code pominiety;
    if (!fs::is_regular_file(wpis->symlink_status(pominiety))) continue;
    const std::uintmax_t rozmiar = wpis->file_size(pominiety);
    if (!pominiety) razem += rozmiar;
  }
  return razem;
}

// Why nothing can be written into the folder.
std::optional<BladSystemu> proba_zapisu(const fs::path& folder) {
  const fs::path proba = folder / ".muravel-proba-zapisu";
  std::optional<BladSystemu> blad;
  try {
    utworz_katalogi(folder);
    NowaTresc(proba, proba).zapisz("muravel");
  } catch (const BladSystemu& przyczyna) {
    blad = przyczyna;
  }
  std::error_code kod;
  // Removing a file that isn't there returns false without an error code, so only a real failure
  // counts. An earlier error is kept, being the first cause.
  if (!fs::remove(proba, kod) && kod && !blad) blad = BladSystemu(kod.value());
  return blad;
}

}  // namespace

void ustaw_miejsca(const std::optional<std::string>& projekty,
                   const std::optional<std::string>& robocze) {
  miejsce_na_projekty().ustaw(projekty);
  ustaw_miejsce_robocze(robocze);
}

fs::path katalog_projektow() { return ze_srodowiska_albo(miejsce_na_projekty().katalog()); }

fs::path katalog_projektow_w(const std::optional<std::string>& miejsce) {
  return miejsce_na_projekty().katalog_w(miejsce);
}

fs::path dostepny_katalog_projektow() {
  const fs::path katalog = katalog_projektow(), miejsce = katalog.parent_path();
  // Only a place chosen by the user is examined; the default folder and one named by the
  // environment are returned as they are.
  const bool wybrany = !srodowisko().projekty.ustawiona() && katalog != katalog_projektow_w({});
  std::error_code kod;
  // If the projects folder is missing, the place around it decides. One that is empty or can't be
  // read is taken for a drive that isn't connected; one that holds something else passes, as a
  // place where the folder hasn't been made yet.
  if (wybrany && !fs::exists(katalog, kod) && (fs::is_empty(miejsce, kod) || kod))
    throw Blad(bledy::brak_dysku, {tekst_sciezki(miejsce)});
  return katalog;
}

// Gives null if nothing speaks against the folder. It climbs from the folder to the root, so
// D:/Muravel-projekty/a/b is refused when the climb reaches Muravel-projekty, even if that place
// isn't in use now.
const RodzajBledu* zla_okolica(const fs::path& folder) {
  std::error_code kod;
  const fs::path nazwy[] = {folder_projektow, katalog_roboczy_w("/").filename()};
  // Links and dots are resolved first, or a link into a project would hide where the folder really
  // lies. The folder needn't exist yet.
  fs::path wyzej = fs::weakly_canonical(fs::absolute(folder, kod), kod);
  for (; wyzej.has_relative_path(); wyzej = wyzej.parent_path()) {
    if (wczytaj_opis(wyzej.parent_path(), wyzej.filename().native())) return &bledy::w_projekcie;
    if (std::ranges::count(nazwy, wyzej.filename()) > 0) return &bledy::we_wlasnym;
  }
  // The climb knows fixed names only, while the environment can give the projects folder any name,
  // so the real paths are compared too.
  for (const fs::path& wlasny :
       {katalog_projektow(), katalog_projektow_w({}), katalog_roboczy_w({})})
    if (lezy_w(folder, wlasny)) return &bledy::we_wlasnym;
  return nullptr;
}

void sprawdz_miejsce_na_projekt() {
  if (const auto blad = proba_zapisu(dostepny_katalog_projektow()))
    throw BladBiblioteki(bledy::biblioteka, {}, *blad);
}

Miejsce miejsce_projektow(const std::optional<std::string>& miejsce) {
  // A folder named by the environment is described here whatever `miejsce` says, since projects go
  // there.
  const fs::path katalog = ze_srodowiska_albo(katalog_projektow_w(miejsce));
  return {.sciezka = tekst_sciezki(katalog),
          .wolne = wolne_miejsce(katalog),
          .projektow = liczba_projektow(katalog)};
}

Miejsce miejsce_roboczych(const std::optional<std::string>& miejsce) {
  const fs::path katalog = katalog_roboczy_w(miejsce);
  return {.sciezka = tekst_sciezki(katalog),
          .wolne = wolne_miejsce(katalog),
          .zajete = rozmiar_katalogu(katalog)};
}

OcenaFolderu ocen_folder(const std::string& folder) {
  OcenaFolderu ocena;
  const RodzajBledu* okolica = zla_okolica(folder);
  // The projects folder mustn't lie in the work folder, where wyczysc_robocze deletes files.
  if (!okolica && lezy_w(katalog_projektow(), katalog_roboczy_w(folder)))
    okolica = &bledy::projekty_w_roboczych;
  if (okolica)
    ocena.blad = okolica->tekst;
  else if (const auto blad = proba_zapisu(folder))  // creates the folder
    ocena.blad = blad->tekst();
  // What follows is filled in for a refused folder as well.
  const RodzajDysku dysk = rodzaj_dysku(folder);
  ocena.wolne = wolne_miejsce(folder);
  ocena.sieciowy = udzial_sieciowy(folder) || dysk == RodzajDysku::sieciowy;
  ocena.wymienny = !ocena.sieciowy && dysk == RodzajDysku::wymienny;
  ocena.onedrive = w_onedrive(folder, foldery_onedrive());
  ocena.projektow = liczba_projektow(fs::path(folder) / folder_projektow);
  return ocena;
}

std::uint64_t wyczysc_robocze(const std::optional<std::string>& miejsce) {
  return usun_pliki_pod(katalog_roboczy_w(miejsce));
}

bool udzial_sieciowy(std::string_view folder) {
  // \\serwer\dane counts, but \\?\C:\dane is the long form of a local path.
  return folder.starts_with(R"(\\)") && !folder.starts_with(R"(\\?\)");
}

// Letter case is ignored. First the known folders are tried, then any part of the path that begins
// with "onedrive".
bool w_onedrive(std::string_view folder, const std::vector<std::string>& foldery_onedrive) {
  constexpr std::string_view separatory = R"(\/)";
  const std::string sciezka = male_litery(folder);
  const auto granica = [&](std::size_t pozycja) {
    return separatory.find(sciezka[pozycja]) != separatory.npos;
  };
  for (const std::string& folder_onedrive : foldery_onedrive) {
    std::string korzen = male_litery(folder_onedrive);
    // Without trailing separators, the character after the root can be tested: C:\Chmura holds
    // C:\Chmura\a but not C:\Chmura2.
    korzen.resize(korzen.find_last_not_of(separatory) + 1);
    if (sciezka == korzen || (sciezka.starts_with(korzen) && granica(korzen.size()))) return true;
  }
  for (std::size_t i = 0; (i = sciezka.find("onedrive", i)) != sciezka.npos; ++i)
    if (i == 0 || granica(i - 1)) return true;
  return false;
}

}  // namespace muravel
