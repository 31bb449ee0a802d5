/*
 * Decides which files an export writes and prepares their places on disk. pliki_eksportu pairs
 * each timeline from os_montazu with a target path and the matching sound segments. sprawdz_cele
 * then tests those targets against the disk and the recordings, and usun_porzucone clears
 * leftovers from their folder. The last one needs at least one file and expects all of them to
 * share a folder.
 */
#include "export/pliki_eksportu.h"

#include <fmt/format.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <utility>

#include "platforma/pliki.h"
#include "wspolne/bledy.h"
#include "wspolne/formaty.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;
using namespace std::chrono_literals;

fs::path plik_klipu(const fs::path& cel, const Projekt& projekt, const Klip& klip,
                    const std::vector<PlikEksportu>& zajete) {
  const std::string nazwa =
      fmt::format("{}_{}", cel.has_stem() ? cel.stem().native() : nazwa_pliku(projekt.nazwa),
                  fs::path(klip.nazwa).stem().native());
  const std::string rozszerzenie = cel.has_extension() ? cel.extension().native() : ".";
  fs::path plik = cel.parent_path() / (nazwa + rozszerzenie);
  // Compares only with the files of this export, not with the disk: two clips called a.wav beside
  // film.mp4 become film_a.mp4 and film_a_2.mp4.
  for (int nr = 2; std::ranges::count(zajete, plik, &PlikEksportu::cel) > 0; ++nr)
    plik = cel.parent_path() / fmt::format("{}_{}{}", nazwa, nr, rozszerzenie);
  return plik;
}

// What the edit keeps of one clip.
std::vector<Seg> segmenty_klipu(std::span<const Seg> segmenty, const Klip& klip) {
  std::vector<Seg> wynik;
  for (const Seg& seg : segmenty) {
    // The ranges stay in the whole recording's samples, unlike the clip's pieces, which count from
    // its start. Silences are dropped, as bez_przerw does for the pieces.
    const Seg wspolny{std::max(seg.r0, klip.r0), std::min(seg.r1, klip.r1)};
    if (!seg.cisza && wspolny.r0 < wspolny.r1) wynik.push_back(wspolny);
  }
  return wynik;
}

// A recording that is away may come back to where it was.
bool to_samo_miejsce(const fs::path& a, const fs::path& b) {
  std::error_code kod;
  // equivalent sees through links and other names but needs files that exist; for missing ones the
  // resolved paths are compared.
  return fs::equivalent(a, b, kod) || fs::weakly_canonical(a, kod) == fs::weakly_canonical(b, kod);
}

}  // namespace

std::vector<PlikEksportu> pliki_eksportu(const OsEksportu& os, std::span<const Seg> segmenty,
                                         const Projekt& projekt, const fs::path& cel, Pliki pliki) {
  std::vector<PlikEksportu> wynik;
  for (std::vector<ElementOsi>& elementy : os_montazu(os, projekt.klipy, pliki)) {
    if (pliki == Pliki::osobno_na_klip && projekt.klipy.size() > 1) {
      // front() is valid because os_montazu gives no empty timelines.
      const Klip& klip = projekt.klipy[elementy.front().indeks];
      wynik.push_back({plik_klipu(cel, projekt, klip, wynik), std::move(elementy),
                       segmenty_klipu(segmenty, klip)});
    } else {
      wynik.push_back({cel, std::move(elementy), {segmenty.begin(), segmenty.end()}});
    }
  }
  return wynik;
}

void sprawdz_cele(std::span<const PlikEksportu> pliki, std::span<const fs::path> nagrania) {
  for (const PlikEksportu& plik : pliki) {
    std::error_code kod;
    const fs::file_status stan = fs::status(plik.cel, kod);
    // A target that doesn't exist yet is the normal case, not a failure.
    if (kod && stan.type() != fs::file_type::not_found) throw BladSystemu(kod.value());
    if (fs::is_directory(stan)) throw BladSystemu(EISDIR);
    for (const fs::path& nagranie : nagrania)
      if (!nagranie.empty() && to_samo_miejsce(plik.cel, nagranie))
        throw Blad(bledy::nadpisze_nagranie, {nazwa_pliku(plik.cel)});
  }
}

void usun_porzucone(std::span<const PlikEksportu> pliki) {
  const fs::path folder = pliki.front().cel.parent_path();  // of all
  // Errors only land in `kod`: a folder that can't be opened gives no entries, and a leftover that
  // can't be deleted stays without stopping the export.
  std::error_code kod;
  for (const fs::directory_entry& wpis :
       fs::directory_iterator(folder.empty() ? "." : folder, kod)) {
    const auto cel = cel_porzuconej(wpis);
    if (!cel) continue;
    const bool ten_sam = std::ranges::any_of(pliki, [&](const PlikEksportu& plik) {
      return *cel == poczatek_nazwy(nazwa_pliku(plik.cel));
    });
    // Its process may run on another computer that uses the same drive.
    const bool dawno = starszy(wpis, 24h);
    const bool eksport = std::ranges::any_of(formaty_eksportu, [&](const FormatEksportu& format) {
      return fs::path(*cel).extension() == fmt::format(".{}", format.rozszerzenie);
    });
    // A leftover of one of these targets goes at once, whatever its age. Others must be over 24
    // hours old and have the extension of an export format.
    if (ten_sam || (dawno && eksport)) fs::remove(wpis, kod);
  }
}

}  // namespace muravel
