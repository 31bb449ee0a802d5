/*
 * Gives the client one page of a project's transcript, split into lines whose words are all kept
 * or all cut. The requested range is first fitted to the words there are, then koniecLinii cuts it
 * into lines, and the filter drops those not asked for. If words remain after the page, the last
 * line names the from_word to go on with.
 */
#include "interface/mcp/argumenty.h"
#include "interface/mcp/narzedzia.h"
#include "interface/mcp/opisy.h"

namespace muravel::interfejs {
namespace {

constexpr int najdluzszaLinia = 31;  // words
constexpr int dosycNaZdanie = 9;     // from so many on a sentence ends its line

// The last word of the line that begins with `od`.
int koniecLinii(const ModelEdytora& model, int od, int ostatnie) {
  const auto konczyZdanie = [&](int i) {
    const std::string& tekst = model.nagranie.slowo(i).w;
    return tekst.ends_with('.') || tekst.ends_with('?') || tekst.ends_with('!');
  };
  int i = od;
  // Stops at whichever comes first: the last word of the page, 31 words, a switch between kept and
  // cut, or a sentence end from the ninth word on. A sentence ending at the fifth word runs on,
  // one ending at the tenth closes the line. The first test also keeps i + 1 within the page.
  while (i < ostatnie && i - od + 1 < najdluzszaLinia &&
         model.tekst.slowoZostaje(i + 1) == model.tekst.slowoZostaje(od) &&
         !(i - od + 1 >= dosycNaZdanie && konczyZdanie(i)))
    ++i;
  return i;
}

}  // namespace

QCoro::Task<WynikNarzedzia> Narzedzia::transkrypt(Argumenty argumenty, Klient) {
  const Otwarty projekt = co_await projekty_.znajdz(argumenty.tekst("project"));
  const ModelEdytora& model = projekt->model;
  const int slow = model.nagranie.ileSlow();
  std::string tekst = podsumowanie(*projekt);
  if (slow == 0) co_return {tekst + "\nNo speech recognized."};

  // Clamped before it is narrowed to int. An empty transcript has returned above, so slow - 1 is
  // never negative.
  const auto numer = [&](std::int64_t n) {
    return static_cast<int>(std::clamp<std::int64_t>(n, 0, slow - 1));
  };
  const int pierwsze = numer(argumenty.calkowita("from_word").value_or(0));
  // The upper bound of slow + 50 is never below the lower one, as clamp requires, and keeps the
  // sum below from overflowing. A max_words of 10 becomes 50: from word 100 the page then ends at
  // 149, if there are that many.
  const std::int64_t strona =
      std::clamp<std::int64_t>(argumenty.calkowita("max_words").value_or(4000), 50, slow + 50);
  const int ostatnie = numer(pierwsze + strona - 1);
  const std::string tylko = argumenty.tekst("only").value_or("all");

  tekst += fmt::format(
      "\nWords #{}–#{} of {}. [KEEP] is in the edit, [CUT] is removed. Times are in the source "
      "recording.\n\n",
      pierwsze, ostatnie, slow);
  for (int od = pierwsze, to; od <= ostatnie; od = to + 1) {
    to = koniecLinii(model, od, ostatnie);
    const bool zostaje = model.tekst.slowoZostaje(od);
    // The page is measured before this filter, so a filtered page may show few lines or none while
    // more words follow.
    if (tylko != "all" && (tylko == "keep") != zostaje) continue;
    tekst += fmt::format("[{}] #{}–#{} {}–{} ", zostaje ? "KEEP" : "CUT ", od, to,
                         czas(model.nagranie.slowo(od).start), czas(model.nagranie.slowo(to).end));
    for (int i = od; i <= to; ++i) tekst += " " + model.nagranie.slowo(i).w;
    tekst += "\n";
  }
  if (ostatnie < slow - 1)
    tekst += fmt::format("\nMore: muravel_transcript with from_word {}.", ostatnie + 1);
  co_return {tekst};
}

}  // namespace muravel::interfejs
