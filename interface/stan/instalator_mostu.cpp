/*
 * Finds which editing programs are there and puts the bridge into the user's folders for them.
 * Files are compared by content first, so an up-to-date copy isn't touched. Each program is
 * handled on its own, and a failure with one is logged without stopping the other. Whether
 * `programy` is set decides between the Windows and the Linux paths throughout.
 */
#include "interface/stan/instalator_mostu.h"

#include <algorithm>
#include <map>

#include "interface/podstawy/czas.h"
#include "platforma/foldery.h"
#include "platforma/pliki.h"
#include "platforma/zmienna.h"
#include "wspolne/dziennik.h"
#include "wspolne/tekst.h"

namespace muravel::interfejs {
namespace {

namespace fs = std::filesystem;

constexpr const char* skrypt = "Muravel.lua";
constexpr const char* rozszerzenie = "pl.muravel.most";

// Every file below a folder with its content.
std::map<fs::path, std::string> tresc(const fs::path& folder) {
  std::map<fs::path, std::string> pliki;
  if (!fs::is_directory(folder)) return pliki;
  // Paths are kept relative to the folder, so that the maps of two trees can be compared.
  // Directories themselves don't count.
  for (const auto& wpis : fs::recursive_directory_iterator(folder))
    if (!wpis.is_directory()) pliki[wpis.path().lexically_relative(folder)] = caly_plik(wpis);
  return pliki;
}

}  // namespace

InstalatorMostu InstalatorMostu::tegoKomputera() {
  auto programy = Zmienna("ProgramW6432").tekst();
  // In a 32-bit process on 64-bit Windows this variable names the folder for 32-bit programs, so
  // the other is asked first. With neither set, the Linux paths apply.
  if (!programy) programy = Zmienna("ProgramFiles").tekst();
  return InstalatorMostu(
      {.zrodla = folder_programu() / "most", .dane = folder_danych(), .programy = programy});
}

bool InstalatorMostu::zainstalowany(ProgramMostu program) {
  // Both answers are renewed together, so one time serves for both, and an answer may be up to 10
  // s old. The far negative start value makes the first call look.
  if (teraz() - sprawdzone_ >= 10) {
    sprawdzone_ = teraz();
    resolve_ = jestResolve();
    premiere_ = jestPremiere();
  }
  return program == ProgramMostu::resolve ? resolve_ : premiere_;
}

bool InstalatorMostu::jestResolve() const {
  return istnieje(miejsca_.programy
                      ? *miejsca_.programy / "Blackmagic Design" / "DaVinci Resolve" / "Resolve.exe"
                      : fs::path("/opt/resolve/bin/resolve"));
}

bool InstalatorMostu::jestPremiere() const {
  if (!miejsca_.programy) return false;
  try {
    return std::ranges::any_of(wpisy_katalogu(*miejsca_.programy / "Adobe"),
                               [](const fs::directory_entry& wersja) {
                                 // The name goes on with a version, so only its beginning is
                                 // compared. The program file must be there too: a folder alone
                                 // isn't enough.
                                 return nazwa_pliku(wersja).starts_with("Adobe Premiere Pro") &&
                                        istnieje(wersja.path() / "Adobe Premiere Pro.exe");
                               });
  } catch (const BladSystemu&) {
    return false;
  }
}

fs::path InstalatorMostu::katalogSkryptowResolve() const {
  const fs::path resolve = miejsca_.programy
                               ? fs::path("Blackmagic Design") / "DaVinci Resolve" / "Support"
                               : fs::path("DaVinciResolve");
  return miejsca_.dane / resolve / "Fusion" / "Scripts" / "Utility";
}

fs::path InstalatorMostu::katalogRozszerzeniaPremiere() const {
  return miejsca_.dane / "Adobe" / "CEP" / "extensions" / rozszerzenie;
}

bool InstalatorMostu::zainstaluj() {
  bool podmieniony = false;
  try {
    // If this throws, `podmieniony` stays false and Premiere still gets its turn.
    if (zainstalowany(ProgramMostu::resolve)) podmieniony = zainstalujResolve();
  } catch (const std::exception& blad) {
    dziennik("Muravel: most do Resolve’a nie zainstalował się: {}", blad.what());
  }
  try {
    if (zainstalowany(ProgramMostu::premiere)) zainstalujPremiere();
  } catch (const std::exception& blad) {
    dziennik("Muravel: most do Premiere’a nie zainstalował się: {}", blad.what());
  }
  return podmieniony;
}

bool InstalatorMostu::zainstalujResolve() const {
  const fs::path zrodlo = miejsca_.zrodla / skrypt, cel = katalogSkryptowResolve() / skrypt;
  if (!istnieje(zrodlo)) return false;
  const std::string nowy = caly_plik(zrodlo);
  // Asked before writing, since afterwards the file is there in any case. A first installation
  // returns false, a replaced script true.
  const bool byl = istnieje(cel);
  if (byl && caly_plik(cel) == nowy) return false;
  utworz_katalogi(cel.parent_path());
  zapisz_calosc(cel, nowy);
  return byl;
}

// The extension is signed as a whole: nothing of an older one may stay.
void InstalatorMostu::zainstalujPremiere() const {
  const fs::path zrodlo = miejsca_.zrodla / "premiere" / rozszerzenie;
  const fs::path cel = katalogRozszerzeniaPremiere();
  if (!istnieje(zrodlo)) return;
  const auto pliki = tresc(zrodlo);
  // One extra old file in the target makes the maps differ, and the whole folder is then replaced.
  if (!pliki.empty() && pliki == tresc(cel)) return;
  // If copying fails after this, the next call finds a difference and installs again.
  usun_katalog(cel);
  utworz_katalogi(cel.parent_path());
  kopiuj_katalog(zrodlo, cel);
}

}  // namespace muravel::interfejs
