/*
 * Runs an export, writes the user's corrections after it, and tells which kinds of film a project
 * can't become. Progress and cancelling go through one object shared by the calls, so it serves
 * one export at a time.
 */
#include "muravel-ffi/src/api/eksport.h"

#include "export/eksport.h"
#include "export/eksport_wideo.h"
#include "media/blad_eksportu.h"
#include "media/robocze.h"
#include "project/otwarte.h"
#include "upload/korekty.h"
#include "wspolne/bledy.h"
#include "wspolne/formaty.h"
#include "wspolne/tekst.h"

namespace muravel::api {
namespace {

PrzebiegEksportu przebieg;

}  // namespace

WynikEksportu eksport(IdProjektu id, std::vector<Seg> segments, OpcjeEksportu opcje) {
  const UzywaneRobocze uzywane;
  przebieg.postep = 0;
  // Cleared here, so a cancel from an earlier export doesn't stop this one.
  przebieg.anulowany = false;
  const RaportEksportu raport = wykonaj_eksport({.projekt = id.tekst,
                                                 .segmenty = segments,
                                                 .rodzaj = opcje.rodzaj,
                                                 .plik = opcje.plik_docelowy,
                                                 .dzwieki = opcje.zrodla,
                                                 .osobno = opcje.osobno},
                                                przebieg);
  const auto obok = opcje.korekty_obok ? std::optional(opcje.plik_docelowy) : std::nullopt;
  // Comes after the export: one that throws leaves no new corrections behind.
  const PlikKorekt korekty =
      zapisz_korekty(*raport.analiza, raport.zrodla, segments, opcje.odsluch, obok);

  WynikEksportu wynik{.podsumowanie = raport.podsumowanie,
                      .argumenty = raport.argumenty,
                      .plikKorekt = tekst_sciezki(korekty.sciezka),
                      .wFolderzeKorekt = korekty.zastepczy};
  for (const std::filesystem::path& plik : raport.pliki) wynik.pliki.push_back(tekst_sciezki(plik));
  // The first file stands for the whole export, so the report must name at least one.
  wynik.plik = wynik.pliki.front();
  return wynik;
}

double postep_eksportu() { return przebieg.postep; }

void anuluj_eksport() { przebieg.anulowany = true; }

std::vector<NiedostepnyEksport> niedostepne_eksporty(IdProjektu id) {
  const ZrodlaProjektu zrodla = zrodla_projektu(znajdz_projekt(id.tekst));
  std::vector<std::optional<StrumienWideo>> obrazy;
  // Recordings without a picture keep an empty place, so places here match those in
  // `zrodla.opisy`.
  for (const OpisMediow& opis : zrodla.opisy) obrazy.push_back(opis.obraz);

  std::vector<NiedostepnyEksport> niedostepne;
  if (const auto najlepszy = najlepszy_obraz(obrazy)) {
    const StrumienWideo& obraz = *obrazy[*najlepszy];
    // With a picture, size can rule out just this one kind; the others stay available.
    if (za_duzy_na_mp4(obraz.szerokosc, obraz.wysokosc))
      niedostepne.push_back({"h264",
                             bledy::za_duzy_na_mp4.tekst,
                             {std::to_string(obraz.szerokosc), std::to_string(obraz.wysokosc)}});
    return niedostepne;
  }
  // Without any picture each format of the film group is refused.
  for (const FormatEksportu& format : formaty_eksportu)
    if (format.grupa == FormatEksportu::film)
      niedostepne.push_back({std::string(format.rodzaj), bledy::bez_obrazu.tekst, {}});
  return niedostepne;
}

}  // namespace muravel::api
