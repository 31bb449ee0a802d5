/*
 * Puts figures and projects into the text that the tools answer with. statystyka counts in the
 * model, and podsumowanie joins its numbers with the times from czas, the picture's data and the
 * notes on unknown words and other audible tracks. Models are only read, and no state is kept
 * between calls.
 */
#include "interface/mcp/opisy.h"

#include "interface/model/kropki.h"
#include "wspolne/formaty.h"
#include "wspolne/liczby.h"
#include "wspolne/tekst.h"

namespace muravel::interfejs {

std::string czas(double sekundy) {
  // Rounded to tenths once, before the split, so that a carry reaches the minutes: 59.96 becomes
  // 600 tenths and "1:00.0", not "0:60.0". Negative times count as 0.
  const auto dziesiate = najblizsza_calkowita(std::max(sekundy, 0.0) * 10);
  const auto godziny = dziesiate / 36000, minuty = dziesiate / 600 % 60;
  const double reszta = static_cast<double>(dziesiate % 600) / 10;
  if (godziny == 0) return fmt::format("{}:{:04.1f}", minuty, reszta);
  return fmt::format("{}:{:02}:{:04.1f}", godziny, minuty, reszta);
}

Statystyka statystyka(const ModelEdytora& model) {
  Statystyka wynik{.dlugosc = model.segments().editedDuration(),
                   .zrodla = model.nagranie.analiza().duration,
                   .slow = model.nagranie.ileSlow()};
  const auto mowione = std::ranges::count(model.segments(), false, &Seg::cisza);
  // Cuts lie between spoken segments: four of them make three cuts, and none make 0 rather than
  // -1.
  wynik.ciec = std::max(static_cast<int>(mowione) - 1, 0);
  for (int i = 0; i < wynik.slow; ++i) wynik.wycietych += !model.tekst.slowoZostaje(i);
  return wynik;
}

std::string nazwaBezMedialnego(const std::filesystem::path& plik) {
  // In lower case, so "Talk.MP4" gives "Talk" as well. In "Interview with Dr. Smith" the library
  // takes ". Smith" for the extension; as it is in no list, the whole name stays.
  const std::string rozszerzenie = male_ascii(tekst_sciezki(plik.extension()));
  const bool medialne = ma_rozszerzenie(plik, rozszerzenia_filmow) ||
                        ma_rozszerzenie(plik, rozszerzenia_dzwieku) ||
                        std::ranges::any_of(formaty_eksportu, [&](const FormatEksportu& format) {
                          return rozszerzenie == fmt::format(".{}", format.rozszerzenie);
                        });
  return tekst_sciezki(medialne ? plik.stem() : plik.filename());
}

std::string inneSlyszane(const ModelEdytora& model) {
  std::vector<std::string> inne;
  // Tracks used for the analysis are left out even when they are heard.
  for (const SciezkaPodgladu& sciezka : model.sciezki.wszystkie())
    if (!sciezka.doAnalizy && model.sciezki.slyszalna(sciezka))
      inne.push_back(fmt::format("track {} ({})", sciezka.trackID, sciezka.nazwa));
  if (inne.empty()) return "";
  return fmt::format(
      "\nAlso heard, though the cut was not made by it: {}. The user can mute it in Muravel's "
      "window.",
      fmt::join(inne, ", "));
}

std::string podsumowanie(const OtwartyMcp& projekt) {
  const Statystyka s = statystyka(projekt.model);
  const bool digest = projekt.model.nagranie.analiza().mode == "freeroam";
  // 90 seconds kept of 120 give 75. A recording without length gives 0 instead of a division by
  // zero.
  const double zostalo = s.zrodla > 0 ? polowa_od_zera(s.dlugosc * 100 / s.zrodla) : 0;
  std::string tekst = fmt::format(
      "Project \"{}\" · id {}\n"
      "Source {} → edit {} ({:.0f}% kept) · {} cuts · {} words, {} cut · mode {}",
      projekt.info().nazwa, projekt.id().tekst, czas(s.zrodla), czas(s.dlugosc), zostalo, s.ciec,
      s.slow, s.wycietych, digest ? "digest" : "cleanup");
  // A project without probe data is described as audio only, too.
  if (!projekt.sonda || !projekt.sonda->wideo)
    tekst += " · audio only";
  else
    tekst += fmt::format(" · video {}×{} {:.3g} fps", projekt.sonda->szerokosc,
                         projekt.sonda->wysokosc, projekt.sonda->klatki);
  if (saKropki(projekt.model.nagranie))
    tekst += fmt::format("\n{}{}", nieznaneSlowa,
                         digest ? " Digest has left the weaker passages in, too." : "");
  return tekst + inneSlyszane(projekt.model);
}

}  // namespace muravel::interfejs
