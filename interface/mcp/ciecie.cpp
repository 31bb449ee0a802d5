/*
 * Makes a new project from recordings at a client's request, as a job that reports its progress.
 * The arguments are checked in full before the job exists; the job then takes a StanAplikacji of
 * its own through its phases: files in, analysis, perhaps a question about the audio tracks, and a
 * finished project or an error. The job waits by looking at the phase again and again, and each
 * way out is a Koniec with a text for the client. At the end the project is handed to `projekty_`,
 * and its summary is the answer.
 */
#include "interface/mcp/argumenty.h"
#include "interface/mcp/narzedzia.h"
#include "interface/mcp/opisy.h"
#include "interface/stan/l10n.h"
#include "interface/stan/miejsca.h"
#include "interface/stan/stan_aplikacji.h"
#include "platforma/pliki.h"
#include "wspolne/liczby.h"
#include "wspolne/tekst.h"

namespace muravel::interfejs {
namespace {

using namespace std::chrono_literals;

// What is left of the arguments once they are checked. `sciezki` without a value means that the
// client hasn't chosen, which is what turns a question about tracks into needs_input.
struct Zlecenie {
  std::vector<std::string> pliki;
  Tryb tryb;
  std::optional<std::string> nazwa;
  std::optional<std::vector<std::int32_t>> sciezki;
};

// Any "paths" that isn't null is used instead of "path". Blank texts and elements that aren't
// texts are dropped; the order stays, as the cut follows it.
std::vector<std::string> podanePliki(const Argumenty& argumenty) {
  std::vector<std::string> pliki;
  const auto dodaj = [&](std::string_view tekst) {
    if (!przyciety(tekst).empty()) pliki.push_back(tekst_sciezki(sciezkaKlienta(tekst)));
  };
  if (const Json lista = argumenty.lista("paths"); !lista.is_null()) {
    for (const Json& plik : lista)
      if (plik.is_string()) dodaj(plik.get_ref<const std::string&>());
  } else if (const auto plik = argumenty.tekst("path")) {
    dodaj(*plik);
  }
  return pliki;
}

// Help for an error message, so a folder that can't be read only makes the list shorter. An entry
// counts as a recording if nazwaBezMedialnego changes its name.
std::string nagraniaW(const std::string& folder) {
  constexpr std::size_t najwiecej = 20;
  std::vector<std::string> pliki;
  try {
    for (const auto& wpis : wpisy_katalogu(folder))
      if (nazwaBezMedialnego(wpis.path()) != wpis.path().filename())
        pliki.push_back(tekst_sciezki(wpis.path()));
  } catch (const BladSystemu&) {
  }
  if (pliki.empty()) return " There is no recording directly in it.";
  // A folder is listed in no particular order. Sorted before the cut, the same first twenty are
  // shown each time.
  std::ranges::sort(pliki);
  const bool wiecej = pliki.size() > najwiecej;
  pliki.resize(std::min(pliki.size(), najwiecej));
  return fmt::format(" It holds:\n{}{}", fmt::join(pliki, "\n"), wiecej ? "\n…" : "");
}

// Returns only if the file could be opened; every other way ends in a BladDoPokazania. The folder
// is tested before the opening, since it deserves an answer that says what to give instead.
void sprawdzPlik(const std::string& plik) {
  std::error_code kod;
  // With an error code exists() doesn't throw: a path that can't be looked up is reported as not
  // found too.
  if (!std::filesystem::exists(plik, kod)) throw BladDoPokazania("File not found: " + plik);
  if (std::filesystem::is_directory(plik, kod))
    throw BladDoPokazania(
        fmt::format("{} is a folder. Give the path of a recording, or several as "
                    "paths.{}",
                    plik, nagraniaW(plik)));
  try {
    if (std::filesystem::is_regular_file(plik)) {  // opening a pipe would wait for its other end
      // Opened only to see that it can be. The reason for a failure is dropped below, and the
      // client gets the general message, as for anything that isn't a regular file.
      Plik::do_odczytu(plik);
      return;
    }
  } catch (const std::exception&) {
  }
  throw BladDoPokazania("Cannot read " + plik +
                        ". The file may be open in another program or only in OneDrive and not "
                        "downloaded.");
}

// Throws at the first thing that is wrong, so a returned Zlecenie has at least one file, each of
// which could be opened a moment ago.
Zlecenie zlecenie(const Argumenty& argumenty) {
  Zlecenie z{.pliki = podanePliki(argumenty)};
  if (z.pliki.empty()) throw BladDoPokazania("Give path (or paths).");
  std::ranges::for_each(z.pliki, sprawdzPlik);

  const std::string tryb = argumenty.wybor("mode", "cleanup");
  if (tryb == "cleanup" || tryb == "scripted")
    z.tryb = Tryb::scripted;
  else if (tryb == "digest" || tryb == "freeroam")
    z.tryb = Tryb::freeroam;
  else
    throw BladDoPokazania("mode must be cleanup or digest.");

  if (const auto nazwa = argumenty.tekst("project_name"); nazwa && !nazwa->empty()) z.nazwa = nazwa;
  // Thanks to lista() and liczba(), [1, 2], "1, 2" and a lone 1 all work. One element that isn't a
  // number refuses the whole list.
  if (const Json sciezki = argumenty.lista("audio_tracks"); !sciezki.is_null()) {
    z.sciezki.emplace();
    for (const Json& sciezka : sciezki) {
      const auto id = liczba(sciezka);
      if (!id)
        throw BladDoPokazania(
            "audio_tracks must be the numbers of the tracks, for example [1, 2].");
      z.sciezki->push_back(nasycona<std::int32_t>(*id));
    }
  }
  return z;
}

// Goes with the question and with the refusal of unknown numbers alike, so that the client can
// choose from what there is.
std::string opisSciezek(const std::vector<SciezkaAudio>& sciezki) {
  std::string opis = fmt::format(
      "This file has {} audio tracks. Ask the user which one(s) to cut by (usually the main "
      "microphone, not the camera mic), then call muravel_cut again with audio_tracks.\n",
      sciezki.size());
  for (const SciezkaAudio& sciezka : sciezki)
    opis += fmt::format("  track {}: {}\n", sciezka.indeks, opisSciezki(sciezka).toStdString());
  return opis;
}

// Why these tracks can't be cut by; nothing: they can.
std::optional<Zadania::Koniec> zleSciezki(const Zlecenie& zlecenie, const Sonda& sonda) {
  // No choice yet is a question, not a failure: the client is to ask and call again.
  if (!zlecenie.sciezki)
    return Zadania::Koniec{Zadanie::needs_input, opisSciezek(sonda.sciezkiAudio)};
  // All the unknown ones are gathered for one answer: with tracks 1 and 2, a choice of [1, 5, 7]
  // names 5 and 7.
  std::vector<std::int32_t> nieznane;
  for (const std::int32_t id : *zlecenie.sciezki)
    if (!std::ranges::count(sonda.sciezkiAudio, id, &SciezkaAudio::indeks)) nieznane.push_back(id);
  if (nieznane.empty()) return std::nullopt;
  return Zadania::Koniec{
      Zadanie::failed, fmt::format("Unknown audio track id(s): {}.\n{}", fmt::join(nieznane, ", "),
                                   opisSciezek(sonda.sciezkiAudio))};
}

}  // namespace

QCoro::Task<WynikNarzedzia> Narzedzia::tnij(Argumenty argumenty, Klient klient) {
  // zlecenie() runs here, while the lambda is being made, so bad arguments throw out of the tool
  // before any job is queued.
  const auto potnij =
      [this, zlecenie = zlecenie(argumenty)](Zadanie& zadanie) -> QCoro::Task<Zadania::Koniec> {
    StanAplikacji stan;  // the road to a project, as the window goes it
    // Used twice, before and after the question about tracks. The phase is fetched anew on each
    // turn, because it may have been replaced during the wait and an old pointer would dangle.
    // Returns at once if no work is going on.
    const auto koniecPracy = [&]() -> QCoro::Task<> {
      while (const auto* praca = stan.wFazie<FazaPraca>()) {
        zadanie.tekst = etapPoLudzku(praca->tekst).toStdString();
        zadanie.postep = praca->ulamek;
        zastosujMiejsca();  // where the new project belongs when it is ready
        co_await uplyw(zycie_, 50ms);
      }
    };
    stan.sprawdzZasoby();
    stan.ustawTryb(zlecenie.tryb);
    stan.wrzuc(zlecenie.pliki);
    // The files may have been refused already. Then all the settings are skipped and the error is
    // reported below.
    if (!stan.wFazie<FazaBlad>()) {
      stan.ustawPliki(zlecenie.pliki);  // in the client's order
      stan.ustawSynchro(false);
      if (zlecenie.nazwa) stan.ustawNazwe(*zlecenie.nazwa);
      stan.zacznij();
      co_await koniecPracy();
    }
    // Only a recording that stops at this phase uses audio_tracks; for others the choice has no
    // effect. Past zleSciezki the choice surely has a value, so it can be dereferenced.
    if (const auto* pytanie = stan.wFazie<FazaSciezki>()) {
      if (auto zle = zleSciezki(zlecenie, pytanie->wynikSondy)) co_return *zle;
      stan.tnijPoSciezkach(*zlecenie.sciezki);
      co_await koniecPracy();
    }
    if (const auto* blad = stan.wFazie<FazaBlad>())
      co_return {Zadanie::failed, "Analysis failed: " + blad->tekst.toStdString()};

    const auto* gotowe = stan.wFazie<FazaGotowe>();
    // Neither an error nor a result: the work has ended in some other phase.
    if (!gotowe) co_return {Zadanie::failed, "Analysis stopped."};
    zadanie.tekst = "opening the project";
    Otwarty projekt;
    try {
      // Caught here and not left to the job, because the message must say that the analysis itself
      // went well.
      projekt = co_await projekty_.przejmij(gotowe->otwartyProjekt);
    } catch (const std::exception& blad) {
      co_return {
          Zadanie::failed,
          std::string("The analysis finished but the project could not be opened: ") + blad.what()};
    }
    // Full only when the project is open, not when the analysis ends.
    zadanie.postep = 1;
    co_return {
        Zadanie::done,
        fmt::format(
            "Cut ready in {}.\n{}{}\n\nNext: muravel_transcript to review it, muravel_edit for the "
            "user's changes, muravel_export to render, muravel_open_in_app to let the user listen.",
            zadanie.minelo(), podsumowanie(*projekt),
            projekt->model.nagranie.analiza().ostrzezenieSkrotu
                ? "\nWarning: digest came out much shorter than cleanup, so Muravel used the "
                  "cleanup cut. Use mode cleanup or cut more with muravel_edit."
                : "")};
  };
  co_return co_await zadania_.czekaj(zadania_.zlec(Zadanie::ciecie, "Analysis failed: ", potnij),
                                     klient, argumenty.liczba("wait_seconds"));
}

}  // namespace muravel::interfejs
