/*
 * Turns the English source texts, and some Polish ones from the core, into the user's language.
 * `T` looks the text up for the current language and then fills in the arguments; errors, stages
 * and track descriptions are first taken apart here and then go through it. The language is one
 * value shared by the whole process. A text already returned doesn't change with it, so whoever
 * shows it has to ask again.
 */
#include "interface/stan/l10n.h"

#include <fmt/format.h>

#include <QLocale>
#include <ranges>
#include <unordered_map>

#include "bridge/rekordy.h"
#include "wspolne/tekst.h"

namespace muravel::interfejs {
namespace {

Jezyk jezykSystemu() {
  // The locale's name begins with its language, as in "pl_PL". Whatever isn't Polish gets English.
  return QLocale::system().name().startsWith("pl", Qt::CaseInsensitive) ? Jezyk::polski
                                                                        : Jezyk::angielski;
}

Jezyk& wybrany() {
  // The system is asked at the first use, not while the program loads. `ustawJezyk` writes through
  // the returned reference.
  static Jezyk jezyk = jezykSystemu();
  return jezyk;
}

// Where English shows something else than the source text. What goes with a number lists its forms:
// "{0} {0:clip|clips}", in Polish "{0} {0:klip|klipy|klipów}".
const char* poAngielsku(std::string_view tekst) {
  // The left side must equal the text given to `T` to the last character, or the entry has no
  // effect. Beside plural forms there are messages put into plainer words, such as "Input/output
  // error".
  static constexpr std::pair<std::string_view, const char*> inne[] = {
      {"{0} clips joined · {1} cuts", "{0} {0:clip|clips} joined, {1} {1:cut|cuts}"},
      {"{0} files · one per clip", "{0} {0:file|files}, one per clip"},
      {"{0} clips, hard cuts", "{0} {0:clip|clips}, hard cuts"},
      {"{0} clips on the timeline", "{0} {0:clip|clips} on the timeline"},
      {"{0} of {1} files are in sync", "{0} of {1} files {0:is|are} in sync"},
      {"{0} projects, {1} free on this drive", "{0} {0:project|projects}, {1} free on this drive"},
      {"Move your {0} projects to the new location? They are copied, checked and only then removed "
       "from the old one",
       "Move your {0} {0:project|projects} to the new location? {0:It is|They are} copied, checked "
       "and only then removed from the old one"},
      {"{0} projects already in the new location stay as they are",
       "{0} {0:project|projects} already in the new location {0:stays as it is|stay as they are}"},
      {"Moved {0} projects", "Moved {0} {0:project|projects}"},
      {"{0} were already there", "{0} {0:was|were} already there"},
      {"saved {0} · {1}{2}", "saved {0}, {1}{2}"},
      {"{0} · suggested removal · Esc cancels", "{0}, suggested removal, Esc cancels"},
      {"{0}×{1} · {2} fps · preview decoding resolution; lower values reduce CPU usage",
       "{0}×{1}, {2} fps, preview decoding resolution; lower values reduce CPU usage"},
      {"⌫  {0} · delete · Esc", "⌫  {0}, delete, Esc"},
      {" · confidence {0}%", ", confidence {0}%"},
      {" · manual cut", ", manual cut"},
      {" · trimmed recording edge", ", trimmed recording edge"},
      {"removed {0}{1} · click and press ⌫ to restore",
       "removed {0}{1}, click and press ⌫ to restore"},
      {"inserted pause {0} · click and press ⌫ to remove",
       "inserted pause {0}, click and press ⌫ to remove"},
      {"{0} of material without speech remains · click and press ⌫ to remove",
       "{0} of material without speech remains, click and press ⌫ to remove"},
      {"uploading training material · {0} projects",
       "uploading training material, {0} {0:project|projects}"},
      {"opens this sheet · Esc closes", "opens this sheet, Esc closes"},
      {"Invalid data found when processing input", "damaged or unknown data"},
      {"Input/output error", "the drive does not respond as it should"},
  };
  const auto znaleziony =
      std::ranges::find(inne, tekst, [](const auto& para) { return para.first; });
  // Nothing found means that the source text is shown as it stands.
  return znaleziony == std::end(inne) ? nullptr : znaleziony->second;
}

}  // namespace

Jezyk jezyk() { return wybrany(); }

void ustawJezyk(std::string_view wartosc) {
  // Any other value asks the system anew, so it also takes back an earlier choice.
  wybrany() = wartosc == "pl" ? Jezyk::polski : wartosc == "en" ? Jezyk::angielski : jezykSystemu();
}

QString T(std::string_view tekst, const QStringList& argumenty) {
  // A text without a Polish version appears in English.
  const char* inny = jezyk() == Jezyk::polski ? poPolsku(tekst) : poAngielsku(tekst);
  const QString szablon = inny ? QString::fromUtf8(inny) : QString::fromUtf8(tekst);
  // Without arguments the template comes back unfilled, with any {0} or list of forms still in it.
  if (argumenty.isEmpty()) return szablon;
  std::vector<std::string> teksty;
  for (const QString& argument : argumenty) teksty.push_back(argument.toStdString());
  return QString::fromStdString(wypelniony(szablon.toStdString(), teksty));
}

QStringList tekstyQt(const std::vector<std::string>& teksty) {
  QStringList wynik;
  for (const std::string& tekst : teksty) wynik += QString::fromStdString(tekst);
  return wynik;
}

QString liczba(double ile, int dziesietne) {
  // Writes a dot whatever the system's locale, so the comma is put in by hand. The decimals are
  // fixed: 2 with one decimal gives "2.0", in Polish "2,0".
  const QString tekst = QString::number(ile, 'f', dziesietne);
  return jezyk() == Jezyk::polski ? QString(tekst).replace('.', ',') : tekst;
}

// From the innermost cause outwards: each stands inside what it caused, or below it.
QString tekstBleduRdzenia(const std::exception& blad) {
  const auto* const znany = dynamic_cast<const Blad*>(&blad);
  // Other exceptions have only their message. It still goes through `T`, because the tables may
  // know it.
  if (!znany) return T(blad.what());
  QString tekst;
  for (const OpisBledu& ogniwo : znany->opis() | std::views::reverse) {
    QStringList argumenty = tekstyQt(ogniwo.argumenty);
    // The place for the cause is the one after the last argument: with two arguments, {0} and {1},
    // it is {2}.
    const std::string miejsce = fmt::format("{{{}}}", argumenty.size());
    const bool wewnatrz = ogniwo.szablon.find(miejsce) != std::string::npos;
    // Without such a place the cause goes on a line below. In the first round there is no cause
    // yet, so no line break either.
    const QString ponizej = wewnatrz || tekst.isEmpty() ? "" : '\n' + tekst;
    // "Can't save: {0}" without arguments of its own takes in the cause "disk full" and becomes
    // "Can't save: disk full", which the next round uses as its cause.
    tekst = T(ogniwo.szablon, wewnatrz ? argumenty << tekst : argumenty) + ponizej;
  }
  return tekst;
}

QString powodBledu(const Blad& blad) {
  // The last link is the innermost cause; there must be at least one.
  const OpisBledu& ogniwo = blad.opis().back();
  return T(ogniwo.szablon, tekstyQt(ogniwo.argumenty));
}

QString etapPoLudzku(std::string_view etap) {
  const auto reszta = [&](std::string_view poczatek) {
    // The ellipsis is taken off what follows the prefix, so that it doesn't end up inside the
    // sentence.
    return QString::fromUtf8(etap.substr(poczatek.size())).remove(u'…');
  };
  // Stands before the shorter "extracting ", which would match as well: "extracting track 2…"
  // gives the argument "2".
  if (etap.starts_with("extracting track "))
    return T("extracting track {0}", {reszta("extracting track ")});
  if (etap.starts_with("extracting ")) return T("extracting {0}", {reszta("extracting ")});
  // The excepted stage is a full text of its own; here "tracks on the timeline" would be taken for
  // a name.
  if (etap.starts_with("placing ") && etap != "placing tracks on the timeline…")
    return T("placing {0}…", {reszta("placing ")});

  // Polish stages become English keys first, even for a Polish user, and `T` then gives the
  // wording to show. A stage that isn't listed goes to `T` unchanged.
  static const std::unordered_map<std::string_view, const char*> etapyRdzenia = {
      {"wczytywanie dźwięku", "loading audio"},
      {"przygotowanie modelu mowy", "preparing the speech model"},
      {"transkrypcja", "transcribing"},
      {"cechy akustyczne", "listening"},
      {"liczenie cięć", "finding cuts"},
      {"szczyty fali", "drawing the waveform"},
      {"gotowe", "done"},
  };
  const auto znany = etapyRdzenia.find(etap);
  return T(znany == etapyRdzenia.end() ? etap : znany->second);
}

QString opisSciezki(const SciezkaAudio& sciezka) {
  const QString ile = QString::number(sciezka.kanaly);
  // Only the count that matches the track's own is replaced: with 6 channels "6 kanałów" becomes
  // "6 channels" in English. The rest of the description stays.
  return QString::fromStdString(sciezka.opis).replace(ile + " kanałów", T("{0} channels", {ile}));
}

}  // namespace muravel::interfejs
