/*
 * Turns an assistant's export request into a job and waits for it. Format, folder and file name
 * are settled before the job is made, so a request that cannot work is refused at once, by a
 * thrown BladDoPokazania or a result marked as an error. The job looks the project up again when
 * it runs, picks a free path and reports progress through its Zadanie.
 */
#include "interface/bridge/wywolania.h"
#include "interface/mcp/argumenty.h"
#include "interface/mcp/narzedzia.h"
#include "interface/mcp/opisy.h"
#include "platforma/pliki.h"
#include "wspolne/formaty.h"
#include "wspolne/tekst.h"

namespace muravel::interfejs {
namespace {

namespace fs = std::filesystem;

// Of a format's flavours the first one, unless another is asked for.
FormatEksportu format(const Argumenty& argumenty) {
  std::string nazwa = argumenty.wybor("format", "");
  if (nazwa == "premiere" || nazwa == "fcp7") nazwa = "xml";
  const std::string odmiana = argumenty.wybor("prores", "");
  const FormatEksportu* wybrany = nullptr;
  // A later entry replaces the first match only when prores was given and equals its odmiana. One
  // that no entry has leaves the first match chosen.
  for (const FormatEksportu& format : formaty_eksportu)
    if (format.dla_asystenta == nazwa &&
        (!wybrany || (!odmiana.empty() && format.odmiana == odmiana)))
      wybrany = &format;
  if (!wybrany) throw BladDoPokazania("format must be mp4, mov, wav, m4a, fcpxml or xml.");
  return *wybrany;
}

fs::path folderZrodla(const ProjektOtwarty& projekt) {
  // The first clip with a path decides; after the clips the project's own path goes before its
  // source.
  for (const KlipInfo& klip : projekt.info.klipy)
    if (klip.sciezka) return fs::path(*klip.sciezka).parent_path();
  const auto& plik = projekt.info.sciezka ? projekt.info.sciezka : projekt.zrodlo;
  if (!plik) throw BladDoPokazania("The source folder is unknown. Give output_dir.");
  return fs::path(*plik).parent_path();
}

void sprawdzFolder(const fs::path& folder) {
  std::error_code kod;  // a folder that can't be looked at can't be written to either
  if (fs::is_regular_file(folder, kod))
    throw BladDoPokazania("output_dir is a file: " + tekst_sciezki(folder));
  // Tried out rather than read from permissions: the folder is made if it is absent, and a new
  // file is created in it.
  try {
    utworz_katalogi(folder);
    const NowaTresc proba(folder / ".muravel");
    Plik::nowy(proba.sciezka());
  } catch (const std::exception&) {
    throw BladDoPokazania(
        fmt::format("Cannot write to {}. Give output_dir.", tekst_sciezki(folder)));
  }
}

fs::path wolnaSciezka(const fs::path& folder, const std::string& nazwa, std::string_view rozsz) {
  fs::path plik = folder / fmt::format("{}.{}", nazwa, rozsz);
  // With "film.mp4" taken it tries "film 2.mp4", then "film 3.mp4", so an existing file is not
  // chosen.
  for (int i = 2; istnieje(plik); ++i) plik = folder / fmt::format("{} {}.{}", nazwa, i, rozsz);
  return plik;
}

}  // namespace

QCoro::Task<WynikNarzedzia> Narzedzia::eksportuj(Argumenty argumenty, Klient klient) {
  const Otwarty projekt = co_await projekty_.znajdz(argumenty.tekst("project"));
  const std::string id = projekt->id().tekst;
  // Nothing from here to the line that sets zadanie->projekt suspends this coroutine, so no second
  // call can slip in between. Finished jobs don't block.
  for (const auto& zadanie : zadania_.wszystkie())
    if (zadanie->projekt == id && !zadanie->skonczone())
      co_return {
          fmt::format("This project is already exporting: job {}. Use muravel_wait.", zadanie->id),
          true};

  const FormatEksportu wybrany = format(argumenty);
  const auto& niedostepne = projekt->model.eksport.niedostepne();
  if (const auto powod = niedostepne.find(std::string(wybrany.rodzaj)); powod != niedostepne.end())
    co_return {fmt::format("Cannot export {}: {}", argumenty.wybor("format", ""),
                           powod->second.toStdString()),
               true};

  const std::string podany = argumenty.tekst("output_dir").value_or("");
  const fs::path folder =
      podany.empty() ? folderZrodla(projekt->model.nagranie.projekt()) : sciezkaKlienta(podany);
  sprawdzFolder(folder);
  // "film.mp4" becomes "film", since wolnaSciezka adds the ending of the format.
  std::string nazwa = nazwaBezMedialnego(argumenty.tekst("file_name").value_or(""));
  if (nazwa.empty()) nazwa = projekt->model.eksport.domyslnaNazwa();

  // Holds copies, not references to this call's locals: the job can still run when the call has
  // returned.
  const auto eksport = [this, id, wybrany, folder,
                        nazwa](Zadanie& zadanie) -> QCoro::Task<Zadania::Koniec> {
    zadanie.tekst = "exporting";
    // It may have waited: what was changed meanwhile, here or in a window, is exported too.
    const Otwarty projekt = co_await projekty_.znajdz(id);
    Eksport& eksport = projekt->model.eksport;
    Zycie sluchacz;
    projekt->model.zmiany().sluchaj(sluchacz, [&] { zadanie.postep = eksport.postep(); });
    // The path is chosen only now, so files that appeared while the job waited are avoided too.
    const std::vector<std::string> pliki = co_await eksport.eksportuj(
        std::string(wybrany.rodzaj), wolnaSciezka(folder, nazwa, wybrany.rozszerzenie));
    if (pliki.empty())
      co_return {Zadanie::failed, "Export failed: " + eksport.komunikat()->tekst.toStdString()};
    zadanie.postep = 1;
    co_return {Zadanie::done, fmt::format("Exported in {}:\n{}{}", zadanie.minelo(),
                                          fmt::join(pliki, "\n"), inneSlyszane(projekt->model))};
  };
  const auto zadanie = zadania_.zlec(Zadanie::eksport, "Export failed: ", eksport);
  // By this the check above finds the job when the next export is asked for.
  zadanie->projekt = id;
  co_return co_await zadania_.czekaj(zadanie, klient, argumenty.liczba("wait_seconds"));
}

}  // namespace muravel::interfejs
