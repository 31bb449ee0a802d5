/*
 * Carries out a client's list of cuts, restores and undos on a project and saves the result. The
 * whole list is checked first, then done in order while a report is written, then saved. If
 * somebody else has saved in the meantime, the edit and its undo history are put back as they were
 * and the whole round is repeated on the project as it is now. So the checking must change
 * nothing, and whatever the operations change must be covered by the two snapshots taken before
 * them.
 */
#include "interface/mcp/argumenty.h"
#include "interface/mcp/narzedzia.h"
#include "interface/mcp/opisy.h"

namespace muravel::interfejs {
namespace {

struct Operacja {
  enum { cut, restore, undo } co;
  int odSlowa = -1, doSlowa = -1;  // -1: the times count
  double od = 0, to = 0;           // source seconds
  int kroki = 1;

  // Only for cuts and restores; an undo would read as "restore" here, and cofnij() writes its own
  // text.
  const char* nazwa() const { return co == cut ? "cut" : "restore"; }
};

// Refuses what can't be done, before anything is changed.
Operacja sprawdzona(const Argumenty& zadana, const Nagranie& nagranie) {
  // Always throws, so the code after each call may rely on the condition having held, as with
  // `*od` below.
  const auto odmow = [](const std::string& powod) { throw BladDoPokazania(powod); };
  const std::string akcja = zadana.wybor("action", "");
  if (akcja == "undo") {
    // Clamped before the cast, so it fits an int: 0 and -3 become 1, and a huge number 1048576.
    const auto kroki = std::clamp<std::int64_t>(zadana.calkowita("steps").value_or(1), 1, 1 << 20);
    return {.co = Operacja::undo, .kroki = static_cast<int>(kroki)};
  }
  if (akcja != "cut" && akcja != "restore") odmow("action must be cut, restore or undo.");
  Operacja operacja{.co = akcja == "cut" ? Operacja::cut : Operacja::restore};

  // Words take precedence: with from_word given, start and end aren't read. Without to_word it is
  // that one word, so 5 means 5–5.
  if (const auto od = zadana.calkowita("from_word")) {
    const std::int64_t to = zadana.calkowita("to_word").value_or(*od);
    // Compared in 64 bits, before the casts below could cut a large number down to a valid one.
    if (*od < 0 || to < *od || to >= nagranie.ileSlow())
      odmow(fmt::format("word numbers must be within 0–{} and from_word ≤ to_word.",
                        nagranie.ileSlow() - 1));
    operacja.odSlowa = static_cast<int>(*od);
    operacja.doSlowa = static_cast<int>(to);
    return operacja;
  }
  const auto od = zadana.chwila("start"), to = zadana.chwila("end");
  // With both texts there the trouble is how they are written; otherwise something is missing.
  if (!od || !to)
    odmow(zadana.tekst("start") && zadana.tekst("end")
              ? "start and end are seconds (75.2) or times as the transcript shows them (1:15.2)."
              : "give from_word/to_word or start/end.");
  const double dlugosc = nagranie.analiza().duration;
  // The end may lie past the recording, the start may not: of 60 seconds, 50–90 is accepted and
  // 60–90 refused.
  if (!(0 <= *od && *od < *to && *od < dlugosc))
    odmow(fmt::format("need 0 ≤ start < end, start within the recording ({}).", czas(dlugosc)));
  operacja.od = *od;
  operacja.to = *to;
  return operacja;
}

// Checks all before the caller does any, which is what makes "Nothing was changed" true. Elements
// that aren't objects are passed over and don't count in the numbering, which is therefore the
// same as in the report.
std::vector<Operacja> sprawdzone(const Argumenty& argumenty, const Nagranie& nagranie) {
  std::vector<Operacja> operacje;
  const Json zadane = argumenty.lista("operations");
  for (const Json& zadana : zadane) {
    if (!zadana.is_object()) continue;
    try {
      operacje.push_back(sprawdzona(Argumenty(zadana), nagranie));
    } catch (const BladDoPokazania& blad) {
      throw BladDoPokazania(
          fmt::format("Operation {}: {} Nothing was changed.", operacje.size() + 1, blad.tekst()));
    }
  }
  if (operacje.empty())
    throw BladDoPokazania(
        zadane.empty() ? "Give operations."
                       : R"(Give operations, for example [{"action": "cut", "from_word": 3}].)");
  return operacje;
}

// Those of the words that are so, run by run.
template <class F>
std::vector<Transkrypcja::Slowa> biegi(int pierwsze, int ostatnie, F jest) {
  // Both ends belong to a run: words 3, 4 and 7 give {3, 4} and {7, 7}. A first number above the
  // last, as in a recording without words, gives nothing.
  std::vector<Transkrypcja::Slowa> wynik;
  for (int i = pierwsze; i <= ostatnie; ++i) {
    if (!jest(i)) continue;
    if (wynik.empty() || wynik.back().ostatnie != i - 1) wynik.push_back({i, i});
    wynik.back().ostatnie = i;
  }
  return wynik;
}

// The pauses that the user has inserted between these words.
bool usunPauzy(ModelEdytora& model, Zasieg miedzy) {
  // A pause goes only if the pieces on both sides of it are heard between the words. With pieces A
  // and B inside and C outside, the pause between A and B goes, the one between B and C stays.
  std::vector<int> pauzy, zbedne;  // since the last piece of the recording; in all
  bool tam = false;                // that piece is heard between the words
  for (int i = 0; i < model.segments().size(); ++i) {
    const Seg& seg = model.segments()[i];
    if (seg.cisza) {
      if (tam) pauzy.push_back(i);
      continue;
    }
    tam = model.nagranie.czas(seg.r0) < miedzy.end && model.nagranie.czas(seg.r1) > miedzy.start;
    if (tam) zbedne.insert(zbedne.end(), pauzy.begin(), pauzy.end());
    // Whether taken over or not, these are settled: the next piece starts a new count.
    pauzy.clear();
  }
  // From the last, as each removal shifts the numbers of the clips behind it.
  for (const int i : std::views::reverse(zbedne)) model.edycja.killClip(i);
  return !zbedne.empty();
}

// Toggles the words that aren't yet as they should be, run by run from the last: a change moves
// nothing before it. With a passage goes all that is in it and isn't a word: laughter, or what
// wasn't recognised.
std::string zmienSlowa(ModelEdytora& model, const Operacja& operacja) {
  const bool tnie = operacja.co == Operacja::cut;
  // For a cut, the words still kept; for a restore, those that are cut. The others must stay out,
  // because the toggle would turn them the wrong way.
  const auto inne = biegi(operacja.odSlowa, operacja.doSlowa,
                          [&](int i) { return model.tekst.slowoZostaje(i) == tnie; });
  // From the end of the first word to the start of the last, so that nothing outside the passage
  // is touched.
  const Zasieg miedzy{model.nagranie.zasiegSlowa(operacja.odSlowa).end,
                      model.nagranie.zasiegSlowa(operacja.doSlowa).start};
  // Before the words go: the pauses are found by the pieces around them, which the cut would take
  // away.
  bool zmienione = tnie && usunPauzy(model, miedzy);
  for (const auto& [od, to] : std::views::reverse(inne))
    zmienione |= model.edycjaTekstem.odwrocSlowa(od, to);
  if (tnie)
    zmienione |=
        model.edycjaTekstem.zmienCzas(EdycjaTekstem::Zmiana::wytnij, miedzy.start, miedzy.end);
  // An empty text tells wykonana() that something changed; any other is a note that ends its
  // report. "Already" means that no word needed toggling, "no change" that some did but nothing
  // came of it.
  if (zmienione) return "";
  return !inne.empty() ? " (no change)" : tnie ? " (already cut)" : " (already kept)";
}

std::string cofnij(OtwartyMcp& projekt, int kroki) {
  Historia& historia = projekt.model.historia;
  int cofniete = 0;
  // Stops early when the history runs out. Of 5 steps with 2 to take back, the text says "undo ×5"
  // and then "2 undone" with the reason.
  for (; cofniete < kroki && historia.mozeCofnac(); ++cofniete) historia.undo();
  const std::string opis = fmt::format("undo ×{}", kroki);
  if (cofniete == kroki) return opis;
  return opis +
         fmt::format(" ({}: {})",
                     cofniete == 0 ? "nothing was undone" : fmt::format("{} undone", cofniete),
                     projekt.zmienionyObok
                         ? "somebody else has changed the edit since, and what was done before "
                           "that can't be undone from here any more. restore brings back words, "
                           "but the flubs among them too: name only those that should be heard"
                         : "there is nothing else that can be undone from here");
}

// A snapshot indexed by the number of the word, for coWrocilo() to compare with afterwards.
std::vector<bool> zostajace(const ModelEdytora& model) {
  std::vector<bool> wynik;
  for (int i = 0; i < model.nagranie.ileSlow(); ++i) wynik.push_back(model.tekst.slowoZostaje(i));
  return wynik;
}

// Whole phrases come back, so it can be more than was asked for.
std::string coWrocilo(const ModelEdytora& model, const std::vector<bool>& przed, double bylo) {
  constexpr std::size_t najwiecej = 10;
  const auto wrocilo = [&](int i) {
    return model.tekst.slowoZostaje(i) && !przed[static_cast<std::size_t>(i)];
  };
  std::vector<std::string> slowa;
  for (const auto& [od, to] : biegi(0, model.nagranie.ileSlow() - 1, wrocilo))
    slowa.push_back(fmt::format("#{}–#{}", od, to));
  // `bylo` is the length before the restore, so this is how much longer the edit has become.
  const std::string dlugosc = czas(model.segments().editedDuration() - bylo);
  if (slowa.empty()) return fmt::format(" (brought back {} without words)", dlugosc);
  // Counted before the list is shortened: 13 passages are shown as ten "and 3 more passages".
  const std::size_t wszystkich = slowa.size();
  slowa.resize(std::min(wszystkich, najwiecej));
  return fmt::format(
      " (brought back words {}{}, {})", fmt::join(slowa, ", "),
      wszystkich > najwiecej ? fmt::format(" and {} more passages", wszystkich - najwiecej) : "",
      dlugosc);
}

// Does one checked operation and returns its line of the report. What a restore is compared with
// has to be taken first, since the model is changed in place.
std::string wykonana(OtwartyMcp& projekt, const Operacja& operacja) {
  ModelEdytora& model = projekt.model;
  if (operacja.co == Operacja::undo) return cofnij(projekt, operacja.kroki);
  const bool przywraca = operacja.co == Operacja::restore;
  const std::vector<bool> przed = przywraca ? zostajace(model) : std::vector<bool>();
  const double bylo = model.segments().editedDuration();
  std::string opis;
  if (operacja.odSlowa >= 0) {
    std::string wynik;
    // Pauses, runs of words and the time between them are separate changes; together they are to
    // be one step for undo.
    model.historia.jednymKrokiem([&] { wynik = zmienSlowa(model, operacja); });
    opis = fmt::format("{} words #{}–#{}{}", operacja.nazwa(), operacja.odSlowa, operacja.doSlowa,
                       wynik);
    // A note means that nothing changed, so there is nothing brought back to describe.
    if (!wynik.empty()) return opis;
  } else {
    const bool zmieniony = model.edycjaTekstem.zmienCzas(
        przywraca ? EdycjaTekstem::Zmiana::przywroc : EdycjaTekstem::Zmiana::wytnij, operacja.od,
        operacja.to);
    opis = fmt::format("{} {}–{}", operacja.nazwa(), czas(operacja.od), czas(operacja.to));
    if (!zmieniony) return opis + " (no change)";
  }
  return przywraca ? opis + coWrocilo(model, przed, bylo) : opis;
}

struct Raport {
  std::string tekst;
  std::string kroki;  // when undo has fewer to take back than there were changes to make
};

// Does the operations in order, each on what the earlier ones have left. The numbers in the report
// are those of the list, from 1.
Raport wykonaj(OtwartyMcp& projekt, const std::vector<Operacja>& operacje) {
  const ModelEdytora& model = projekt.model;
  const Statystyka przed = statystyka(model);
  Raport raport;
  int zmian = 0, krokow = 0;
  for (std::size_t i = 0; i < operacje.size(); ++i) {
    const StanMontazu dotad = model.montaz.stan();
    raport.tekst += fmt::format("{}. {}\n", i + 1, wykonana(projekt, operacje[i]));
    if (operacje[i].co == Operacja::undo) continue;
    ++zmian;
    // Counts a step only if the edit really differs afterwards. Three cuts, one of them of words
    // already cut, give 3 changes but 2 steps, and the client is told 2, so that it won't undo too
    // much. Undos are in neither count.
    krokow += model.montaz.stan() != dotad;
  }
  const Statystyka po = statystyka(model);
  raport.tekst += fmt::format("Edit: {} → {} · {} cuts · {} of {} words cut. ", czas(przed.dlugosc),
                              czas(po.dlugosc), po.ciec, po.wycietych, po.slow);
  if (krokow < zmian) raport.kroki = fmt::format(" Undo steps made by this call: {}.", krokow);
  return raport;
}

}  // namespace

QCoro::Task<WynikNarzedzia> Narzedzia::edytuj(Argumenty argumenty, Klient) {
  // Only the id is kept from this lookup; each try below fetches the project again.
  const IdProjektu id = (co_await projekty_.znajdz(argumenty.tekst("project")))->id();
  // Held until the coroutine ends, through all the tries and the waits for saving.
  const auto wejscie = co_await edytowane_[id].wejdz(zycie_);
  // Whoever is overtaken by somebody else's change does his own again, on the new edit.
  constexpr int najwiecejProb = 50;
  for (int proba = 0; proba < najwiecejProb; ++proba) {
    const Otwarty projekt = co_await projekty_.znajdz(id.tekst);
    ModelEdytora& model = projekt->model;
    // Checked anew in each try, against the recording of the project just fetched.
    const std::vector<Operacja> operacje = sprawdzone(argumenty, model.nagranie);

    // Both snapshots must come before wykonaj(), which changes the model at once, long before it
    // is known whether the save succeeds.
    const StanMontazu stan = model.montaz.stan();
    const Historia::Stosy stosy = model.historia.stosy();
    const auto [raport, kroki] = wykonaj(*projekt, operacje);
    switch (co_await model.zapis.sprobuj()) {
      case Zapis::Proba::zapisany:
        co_return {raport + "Saved." + kroki};
      // The report still goes out, with the reason from the save after it. The edit isn't put back
      // here; only being overtaken does that.
      case Zapis::Proba::nieudany:
        co_return {raport + model.zapis.stan().tekst.toStdString(), true};
      case Zapis::Proba::wyprzedzony:
        // The edit and the undo stacks go back together. Otherwise the next try would do the
        // operations on top of its own earlier ones, and undo would hold steps that no longer fit.
        model.montaz.ustaw(stan);
        model.historia.ustawStosy(stosy);
        model.zapis.porzuc();
    }
  }
  // Reached only after a try that has been put back, so it's true that nothing was changed.
  co_return {"Somebody else keeps changing this edit. Nothing was changed; try again.", true};
}

}  // namespace muravel::interfejs
