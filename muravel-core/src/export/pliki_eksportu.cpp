#include "export/pliki_eksportu.h"

#include <fmt/format.h>

#include <algorithm>
#include <cerrno>
#include <utility>

#include "platforma/pliki.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;

fs::path plik_klipu(const fs::path& cel, const Projekt& projekt, const Klip& klip,
                    const std::vector<PlikEksportu>& zajete) {
  const std::string nazwa =
      fmt::format("{}_{}", cel.has_stem() ? cel.stem().native() : nazwa_pliku(projekt.nazwa),
                  fs::path(klip.nazwa).stem().native());
  const std::string rozszerzenie = cel.has_extension() ? cel.extension().native() : ".";
  fs::path plik = cel.parent_path() / (nazwa + rozszerzenie);
  for (int nr = 2; std::ranges::count(zajete, plik, &PlikEksportu::cel) > 0; ++nr)
    plik = cel.parent_path() / fmt::format("{}_{}{}", nazwa, nr, rozszerzenie);
  return plik;
}

// What the edit keeps of one clip.
std::vector<Seg> segmenty_klipu(std::span<const Seg> segmenty, const Klip& klip) {
  std::vector<Seg> wynik;
  for (const Seg& seg : segmenty) {
    const Seg wspolny{std::max(seg.r0, klip.r0), std::min(seg.r1, klip.r1)};
    if (!seg.cisza && wspolny.r0 < wspolny.r1) wynik.push_back(wspolny);
  }
  return wynik;
}

}  // namespace

std::vector<PlikEksportu> pliki_eksportu(const OsEksportu& os, std::span<const Seg> segmenty,
                                         const Projekt& projekt, const fs::path& cel, Pliki pliki) {
  std::vector<PlikEksportu> wynik;
  for (OsKlipu& os_pliku : os_montazu(os, projekt.klipy, pliki)) {
    if (pliki == Pliki::osobno_na_klip && projekt.klipy.size() > 1) {
      const Klip& klip = projekt.klipy[os_pliku.elementy.front().indeks];
      wynik.push_back({plik_klipu(cel, projekt, klip, wynik), std::move(os_pliku.elementy),
                       segmenty_klipu(segmenty, klip)});
    } else {
      wynik.push_back({cel, std::move(os_pliku.elementy), {segmenty.begin(), segmenty.end()}});
    }
  }
  return wynik;
}

void sprawdz_cele(std::span<const PlikEksportu> pliki, std::span<const fs::path> nagrania) {
  for (const PlikEksportu& plik : pliki) {
    std::error_code kod;
    if (!fs::exists(plik.cel, kod) && !kod) continue;
    if (kod) throw BladSystemu(kod.value());
    if (fs::is_directory(plik.cel)) throw BladSystemu(EISDIR);
    for (const fs::path& nagranie : nagrania)
      if (fs::equivalent(plik.cel, nagranie, kod))
        throw Blad(fmt::format("“{}” is a recording of this project. Choose another name.",
                               nazwa_pliku(plik.cel)));
  }
}

}  // namespace muravel
