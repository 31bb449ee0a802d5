/*
 * Saves the open project under a new name, reads the copy back and checks that the analysis, the
 * source and the edit survive the disk. testProjektu() makes and removes the copy, and naKopii()
 * does the checks in between: first on the copy as it was saved, then with a made-up edit written
 * into it. The projects are counted before the copy is made, because the list must later be longer
 * by exactly one.
 */
#include "interface/benche/przelaczniki.h"
#include "interface/benche/testy.h"
#include "interface/bridge/wywolania.h"

namespace muravel::interfejs {
namespace {

bool wCalosci(const Analiza& a, const Analiza& b) {
  return std::ranges::equal(a.lo, b.lo) && std::ranges::equal(a.hi, b.hi);
}

bool teSameSlowa(const Analiza& a, const Analiza& b) {
  // Times are compared exactly, so rounding on the way to the disk would count as a difference.
  return std::ranges::equal(a.words, b.words, [](const Slowo& x, const Slowo& y) {
    return x.w == y.w && x.start == y.start && x.end == y.end;
  });
}

// An edit with something in every place that is saved.
MontazDto montazNaProbe() {
  // 1.25 and 0.5 are exact in binary, so they compare equal even after passing through a float.
  // 0.05 is not, so its comparison also demands that the number is stored with full precision.
  return {.segments = {{10, 20}, {44, 90}},
          .handMade = {44},
          .playhead = 1.25,
          .sciezki = {{.trackID = 3, .gain = 0.5, .mute = true}},
          .kolory = {{"1", "test.cube"}},
          .przeniesione = {44},
          .luz = 0.05,
          .luzKonce = {{20, 22}}};
}

QCoro::Task<> naKopii(Stanowisko& s, Raport& r, const ProjektInfo& kopia, std::size_t projektow) {
  const ProjektOtwarty& pierwowzor = s.m.nagranie.projekt();
  // The copy is expected beside the original, in a folder named after its id.
  const std::filesystem::path folder =
      std::filesystem::path(pierwowzor.folder).parent_path() / kopia.id.tekst;
  // With an error code file_size() doesn't throw; a file that can't be read is reported as -1 kB
  // and the checks go on.
  std::error_code blad;
  const auto bajtow = std::filesystem::file_size(folder / "analiza.json", blad);
  r.info("analiza: {:.0f} kB", blad ? -1 : static_cast<double>(bajtow) / 1000);

  const Stoper odczyt;
  const ProjektOtwarty wrocil = co_await rdzen::otworzProjekt(s.zycie, kopia.id);
  r.info("odczyt projektu: {:.0f} ms", odczyt.ms());
  r.sprawdz(wCalosci(wrocil.analiza, pierwowzor.analiza), "szczyty wróciły co do bajtu");
  r.sprawdz(wrocil.analiza.cuts.size() == pierwowzor.analiza.cuts.size(),
            "cięcia wróciły w komplecie");
  r.sprawdz(teSameSlowa(wrocil.analiza, pierwowzor.analiza), "słowa wróciły w komplecie");
  r.sprawdz(wrocil.zrodlo == pierwowzor.zrodlo, "materiał odzyskany ze ścieżki");

  const MontazDto montaz = montazNaProbe();
  co_await rdzen::zapiszMontaz(s.zycie, kopia.id, montaz);
  const ProjektOtwarty zMontazem = co_await rdzen::otworzProjekt(s.zycie, kopia.id);
  // If no edit came back, an empty one takes its place, so the comparisons below fail in the
  // report instead of reading an empty optional.
  const MontazDto jest = zMontazem.montaz.value_or(MontazDto());
  r.sprawdz(jest.segments == montaz.segments && jest.handMade == montaz.handMade &&
                jest.playhead == montaz.playhead,
            "montaż wrócił");
  // The test for empty comes first, since [0] on an empty list would be undefined.
  r.sprawdz(!jest.sciezki.empty() && jest.sciezki[0].mute && jest.sciezki[0].gain == 0.5F,
            "ustawienia ścieżki wróciły");
  r.sprawdz(jest.przeniesione == montaz.przeniesione && jest.luz == montaz.luz &&
                jest.luzKonce == montaz.luzKonce && jest.kolory == montaz.kolory,
            "przeniesienia, luz i kolory wróciły");

  const std::vector<ProjektInfo> lista = rdzen::projekty();
  r.sprawdz(std::ranges::count(lista, kopia.id, &ProjektInfo::id) == 1, "projekt jest na liście");
  r.sprawdz(lista.size() == projektow + 1, "lista urosła o jeden");
  // The name is taken by the copy now, so asking for it again must yield another.
  r.sprawdz(rdzen::wolnaNazwa({kopia.nazwa}).tekst != kopia.nazwa,
            "nazwa nie zderza się sama ze sobą");
}

}  // namespace

QCoro::Task<> testProjektu(Stanowisko& s) {
  Raport r("projekt");
  const std::filesystem::path katalog =
      std::filesystem::path(s.m.nagranie.projekt().folder).parent_path();
  r.info("katalog: {}{}", katalog.string(),
         przelaczniki::projekty.ustawiona() ? " (MURAVEL_PROJEKTY)" : "");
  r.sprawdz(std::filesystem::is_directory(katalog), "katalog projektów istnieje");

  const std::size_t projektow = rdzen::projekty().size();
  const NazwaProjektu nazwa = rdzen::wolnaNazwa({"test magazynu"});
  const Stoper zapis;
  const ProjektInfo kopia = co_await rdzen::zapiszJako(s.zycie, s.m.nagranie.id(), nazwa);
  r.info("zapisz jako: {:.0f} ms", zapis.ms());
  r.sprawdz(kopia.nazwa == nazwa.tekst && kopia.id != s.m.nagranie.id(),
            "kopia ma nową nazwę i własny identyfikator");
  try {
    co_await naKopii(s, r, kopia, projektow);
  } catch (...) {  // also when the editor has closed
    // The copy is removed here as well, or a failed run would leave it among the user's projects.
    // The exception then goes on to the caller.
    rdzen::usunProjekt(kopia.id);
    throw;
  }
  rdzen::usunProjekt(kopia.id);
  r.sprawdz(std::ranges::count(rdzen::projekty(), kopia.id, &ProjektInfo::id) == 0,
            "po usunięciu znika z listy");
  r.koniec();
}

}  // namespace muravel::interfejs
