/*
 * Turns key events into shortcuts and shortcuts into edits of the model. An event becomes a Skrot,
 * which doesn't depend on the alphabet typed; Keymap looks up the action that has it now, and
 * wykonajKlawisz runs that action's function from the table. Keymap starts from the table's
 * defaults, lays the user's stored choices over them and moves actions away from keys already
 * taken. Recording a new shortcut goes through the same conversion, so what is recorded is what
 * will later match.
 */
#include "interface/edytor/klawisze.h"

#include "interface/stan/l10n.h"
#include "interface/stan/ustawienia.h"
#include "platforma/klawiatura.h"

namespace muravel::interfejs {
namespace {

// These numbers end up in the user's settings as part of a shortcut, so changing one would orphan
// the choices stored with it. Apart from the space they lie above every Unicode character and
// can't collide with a printable key.
enum Klawisze : std::int64_t {
  backspace = 0x100000008,
  tab = 0x100000009,
  enter = 0x10000000d,
  dol = 0x100000301,
  lewo = 0x100000302,
  prawo = 0x100000303,
  gora = 0x100000304,
  spacja = 0x20,
};

// Several Qt keys may share one k, as Delete and Backspace do, and are then the same shortcut.
// Looking up by k finds the first of them, so they should carry the same opis.
struct Klawisz {
  int qt;
  std::int64_t k;
  const char* opis;
};
constexpr Klawisz nazwane[] = {
    {Qt::Key_Space, spacja, nullptr},
    {Qt::Key_Backspace, backspace, "⌫"},
    {Qt::Key_Delete, backspace, "⌫"},
    {Qt::Key_Tab, tab, "Tab"},
    {Qt::Key_Backtab, tab, "Tab"},
    {Qt::Key_Return, enter, "Enter"},
    {Qt::Key_Enter, enter, "Enter"},
    {Qt::Key_Down, dol, "↓"},
    {Qt::Key_Left, lewo, "←"},
    {Qt::Key_Right, prawo, "→"},
    {Qt::Key_Up, gora, "↑"},
    {Qt::Key_End, 0x100000305, "End"},
    {Qt::Key_Home, 0x100000306, "Home"},
    {Qt::Key_PageDown, 0x100000307, "PgDn"},
    {Qt::Key_PageUp, 0x100000308, "PgUp"},
    {Qt::Key_Insert, 0x100000407, "Ins"},
};
// The others follow in order: F5 is f1 + 4.
constexpr std::int64_t f1 = 0x100000801;

// What Shift makes of keys that aren't letters, on the common layout: for when nobody knows the
// user's.
constexpr std::string_view zShiftem = "!@#$%^&*()_+{}|:\"<>?~",
                           bezShiftu = "1234567890-=[]\\;'<>/`";

// The Latin letter on a key that types one of another alphabet.
std::optional<std::int64_t> lacinska(const QKeyEvent& klawisz) {
  // Latin letters and everything that isn't a letter are left to numerKlawisza.
  const auto litera = static_cast<char32_t>(klawisz.key());
  if (!QChar::isLetter(litera) || QChar::script(litera) == QChar::Script_Latin) return std::nullopt;
  constexpr std::pair<quint32, std::string_view> rzedy[] = {
      {24, "qwertyuiop"}, {38, "asdfghjkl"}, {52, "zxcvbnm"}};
  // Each row is the scan code of its first key and the letters that follow. Code 40 is 16 past the
  // first row's start, too far for its 10 letters, but 2 past the second's, which gives 'd'. A
  // code below the start wraps round to a huge unsigned number and fails the same test.
  for (const auto& [pierwszy, litery] : rzedy)
    if (const quint32 nr = klawisz.nativeScanCode() - pierwszy; nr < litery.size())
      return litery[nr];
  return std::nullopt;
}

// The character of a key that was pressed with Shift.
char32_t bezShiftuZnak(const QKeyEvent& klawisz) {
  const auto znak = static_cast<char32_t>(klawisz.key());
  if (QChar::isLetter(znak)) return znak;
  // The user's real layout goes first; the fixed table is the fallback.
  if (const auto z = znak_bez_shiftu(klawisz.nativeScanCode(), klawisz.nativeVirtualKey()))
    return *z;
  // The two strings are paired by position: '?' is at 19 in the first, and 19 in the second is
  // '/'. A character outside ASCII is not looked up and comes back as it is.
  const auto gdzie = znak < 0x80 ? zShiftem.find(static_cast<char>(znak)) : zShiftem.npos;
  return gdzie == zShiftem.npos ? znak : static_cast<char32_t>(bezShiftu[gdzie]);
}

// Named and function keys have to be tried before the limit below, since nearly all of them lie
// above it in Qt's numbering. Letters arrive from Qt in upper case and are stored in lower case,
// so A with or without Shift is 'a'; the Shift is kept apart in Skrot.
std::optional<std::int64_t> numerKlawisza(const QKeyEvent& klawisz) {
  const int qt = klawisz.key();
  const auto nazwany = std::ranges::find(nazwane, qt, &Klawisz::qt);
  if (nazwany != std::end(nazwane)) return nazwany->k;
  if (qt >= Qt::Key_F1 && qt <= Qt::Key_F24) return f1 + (qt - Qt::Key_F1);
  if (qt >= 0x1000000) return std::nullopt;  // modifiers and the like
  return QChar::toLower(klawisz.modifiers() & Qt::ShiftModifier ? bezShiftuZnak(klawisz)
                                                                : static_cast<char32_t>(qt));
}

void przesunGlowice(ModelEdytora& m, double ile) {
  m.wybor.ustawPlayhead(m.glowica.playhead() + ile);
}

// The id is the key under which a user's choice is stored, so renaming one loses that choice.
// Default shortcuts have to differ from one another and from the editor's own keys below, which
// are not for actions. Where two actions do share a shortcut, akcjaDla finds the one that stands
// first here.
constexpr Akcja tablica[] = {
    {"graj",
     "play / pause",
     Grupa::odsluch,
     {spacja},
     [](ModelEdytora& m) { m.glowica.playing() ? m.odtwarzacz().stop() : m.odtwarzacz().graj(); }},
    {"glowicaWstecz",
     "playhead −0.1 s",
     Grupa::odsluch,
     {lewo},
     [](ModelEdytora& m) { przesunGlowice(m, -0.1); }},
    {"glowicaNaprzod",
     "playhead +0.1 s",
     Grupa::odsluch,
     {prawo},
     [](ModelEdytora& m) { przesunGlowice(m, 0.1); }},
    {"skokWstecz",
     "jump −1 s",
     Grupa::odsluch,
     {lewo, true},
     [](ModelEdytora& m) { przesunGlowice(m, -1); }},
    {"skokNaprzod",
     "jump +1 s",
     Grupa::odsluch,
     {prawo, true},
     [](ModelEdytora& m) { przesunGlowice(m, 1); }},
    {"nastepnyDoOka",
     "next cut to review",
     Grupa::odsluch,
     {'n'},
     [](ModelEdytora& m) { m.wybor.step(Wybor::Kierunek::dalej); }},
    {"poprzedniDoOka",
     "previous cut to review",
     Grupa::odsluch,
     {'n', true},
     [](ModelEdytora& m) { m.wybor.step(Wybor::Kierunek::wstecz); }},
    {"wskaznik",
     "pointer",
     Grupa::narzedzie,
     {'a'},
     [](ModelEdytora& m) { m.widok.ustawNarzedzie(Narzedzie::wskaznik); }},
    {"zyletka",
     "blade",
     Grupa::narzedzie,
     {'b'},
     [](ModelEdytora& m) { m.widok.ustawNarzedzie(Narzedzie::zyletka); }},
    {"cutPrzyGlowicy",
     "cut at playhead",
     Grupa::narzedzie,
     {'c'},
     [](ModelEdytora& m) { m.edycja.cutAtPlayhead(); },
     {{'x'}, {'c', true}, {'k', false, true}}},
    {"tekst", "edit through text", Grupa::narzedzie, {'t'}, przelaczTekst},
    {"oddajPoczatek",
     "give back the start",
     Grupa::fragment,
     {'q'},
     [](ModelEdytora& m) { m.granice.stepBoundary(Strona::poczatek, Granice::Kierunek::wstecz); }},
    {"utnijPoczatek",
     "trim the start",
     Grupa::fragment,
     {'w'},
     [](ModelEdytora& m) { m.granice.stepBoundary(Strona::poczatek, Granice::Kierunek::dalej); }},
    {"oddajKoniec",
     "give back the end",
     Grupa::fragment,
     {'e'},
     [](ModelEdytora& m) { m.granice.stepBoundary(Strona::koniec, Granice::Kierunek::dalej); }},
    {"utnijKoniec",
     "trim the end",
     Grupa::fragment,
     {'r'},
     [](ModelEdytora& m) { m.granice.stepBoundary(Strona::koniec, Granice::Kierunek::wstecz); }},
    {"cofnijCiecie",
     "undo this cut",
     Grupa::fragment,
     {'z'},
     [](ModelEdytora& m) { m.edycja.cofnij(); },
     {{'z', true}, {'v'}, {'g'}}},
    {"cofnij",
     "undo",
     Grupa::fragment,
     {'z', false, true},
     [](ModelEdytora& m) { m.historia.undo(); }},
    {"ponow",
     "redo",
     Grupa::fragment,
     {'z', true, true},
     [](ModelEdytora& m) { m.historia.redo(); }},
    {"usun",
     "delete segment",
     Grupa::fragment,
     {backspace},
     [](ModelEdytora& m) { m.usunKlawiszem(); }},
    {"cisza",
     "insert 2 s of silence",
     Grupa::fragment,
     {'s'},
     [](ModelEdytora& m) { m.edycja.wstawCisze(); }},
    {"zapisz",
     "save now",
     Grupa::fragment,
     {'s', false, true},
     [](ModelEdytora& m) { m.zapis.zapiszTeraz(); }},
    {"zapiszJako", "save as a new project", Grupa::fragment, {'s', true, true}, nullptr},
};

// The label is for the message shown when someone tries to give such a key to an action.
struct Wlasny {
  KlawiszEdytora co;
  Skrot skrot;
  const char* etykieta;
};
constexpr Wlasny wlasneEdytora[] = {
    {KlawiszEdytora::sciagawka, {'/', true}, "keyboard shortcuts"},  // "?", wherever that is
    {KlawiszEdytora::eksport, {'e', false, true}, "Export"},
    {KlawiszEdytora::ustawienia, {',', false, true}, "Settings"},
    {KlawiszEdytora::kamera, {'1'}, "Camera {0}"},  // to '9'
};

// The digits need their own test, as the table lists only '1' for the cameras. With Shift or Ctrl
// a digit is free for actions.
bool maEdytor(Skrot s) {
  return std::ranges::count(wlasneEdytora, s, &Wlasny::skrot) ||
         (s.k >= '1' && s.k <= '9' && !s.shift && !s.ctrl);
}

// Nothing if there is no whole number under "k"; the caller then keeps the default. A flag that is
// missing or isn't exactly true counts as false.
std::optional<Skrot> skrotZJson(const Json& j) {
  if (!j.is_object() || !j.contains("k") || !j["k"].is_number_integer()) return std::nullopt;
  const auto prawda = [&](const char* co) { return j.contains(co) && j[co] == true; };
  return Skrot{j["k"].get<std::int64_t>(), prawda("shift"), prawda("ctrl")};
}

}  // namespace

void przelaczTekst(ModelEdytora& m) {
  m.tekst.otworzTekst(!m.tekst.tekstOtwarty());
  // Asks the model again instead of assuming that the switch happened; the keyboard focus goes to
  // Ognisko::os only if the transcript is now closed.
  if (!m.tekst.tekstOtwarty()) m.tekst.ustawOgnisko(Ognisko::os);
}

std::optional<KlawiszEdytora> klawiszEdytora(const QKeyEvent& klawisz) {
  const int qt = klawisz.key();
  // Caught by the character, because on some layouts '?' doesn't sit on the key of '/', and the
  // table's shortcut wouldn't match there.
  if (qt == Qt::Key_Question) return KlawiszEdytora::sciagawka;
  // Shift is allowed here: some layouts need it to type a digit. Where Shift and 1 give '!', the
  // key isn't Key_1 and doesn't count as a camera.
  if (qt >= Qt::Key_1 && qt <= Qt::Key_9 &&
      !(klawisz.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier)))
    return KlawiszEdytora::kamera;
  const auto skrot = Skrot::zZdarzenia(klawisz);
  const auto wlasny =
      skrot ? std::ranges::find(wlasneEdytora, *skrot, &Wlasny::skrot) : std::end(wlasneEdytora);
  return wlasny == std::end(wlasneEdytora) ? std::nullopt : std::optional(wlasny->co);
}

// Escape never becomes a shortcut, so it stays free to cancel a recording. Alt is ignored: Alt+N
// equals N.
std::optional<Skrot> Skrot::zZdarzenia(const QKeyEvent& klawisz) {
  const int qt = klawisz.key();
  if (qt == Qt::Key_Escape) return std::nullopt;
  const auto obca = lacinska(klawisz);
  const auto k = obca ? obca : numerKlawisza(klawisz);
  if (!k) return std::nullopt;
  const Qt::KeyboardModifiers m = klawisz.modifiers();
  // Backtab is what Qt reports for Shift+Tab, so it counts as Tab with Shift even if the modifier
  // is absent.
  return Skrot{*k, static_cast<bool>(m & Qt::ShiftModifier) || qt == Qt::Key_Backtab,
               static_cast<bool>(m & (Qt::ControlModifier | Qt::MetaModifier))};
}

QString Skrot::opis() const {
  QString klawisz;
  const char32_t znak = QChar::toUpper(static_cast<char32_t>(k));
  const auto nazwany = std::ranges::find(nazwane, k, &Klawisz::k);
  // The space has to be tested first: it is in the table too, but without a text.
  if (k == spacja)
    klawisz = T("space");
  else if (nazwany != std::end(nazwane))
    klawisz = QString::fromUtf8(nazwany->opis);
  else if (k >= f1 && k < f1 + 24)
    klawisz = "F" + QString::number(k - f1 + 1);
  else
    klawisz = QString::fromUcs4(&znak, 1);
  return (ctrl ? "Ctrl+" : "") + QString(shift ? "⇧" : "") + klawisz;
}

std::span<const Akcja> akcje() { return tablica; }
// The id must be one from the table; the result of the search is used without a check.
const Akcja& akcja(std::string_view id) { return *std::ranges::find(tablica, id, &Akcja::id); }

Keymap& Keymap::wspolny() {
  static Keymap keymap;
  return keymap;
}

// All stored choices are read before any action is moved, so that the moves see every key the user
// has taken. A choice that can't be read is skipped. The map's keys are views of the ids in the
// constant table, which outlives it. Moves made here aren't saved at once; they go to the settings
// with the next change.
Keymap::Keymap() {
  const Json zapisane = Ustawienia::wspolne().wez(zapamietane::klawisze);
  for (const Akcja& a : tablica)
    if (const auto gdzie = zapisane.find(std::string(a.id)); gdzie != zapisane.end())
      if (const auto skrot = skrotZJson(*gdzie)) wlasne_[a.id] = *skrot;
  // An action that came after people had chosen their keys takes none of those.
  for (const Akcja& a : tablica)
    if (a.zapasowe[0].k || !wlasne_.contains(a.id)) odsunOdKolizji(a);
}

// Gives the action the first free candidate if another action has its present shortcut. If none is
// free, it keeps the one it has.
void Keymap::odsunOdKolizji(const Akcja& a) {
  const auto zajety = [&](Skrot s) {
    return std::ranges::any_of(tablica,
                               [&](const Akcja& b) { return b.id != a.id && skrot(b) == s; });
  };
  if (!zajety(skrot(a))) return;
  std::vector<Skrot> kandydaci(std::begin(a.zapasowe), std::end(a.zapasowe));
  // Without a list of its own, the action first tries its default key with other modifiers, then
  // plain letters. If B is taken, the blade tries Shift+B, Ctrl+B and Ctrl+Shift+B, then A, C and
  // so on.
  if (!a.zapasowe[0].k) {
    const std::int64_t k = a.domyslny.k;
    kandydaci = {{k, true}, {k, false, true}, {k, true, true}};
    for (char litera = 'a'; litera <= 'z'; ++litera) kandydaci.push_back({litera});
  }
  const auto wolny =
      std::ranges::find_if(kandydaci, [&](Skrot s) { return !zajety(s) && !maEdytor(s); });
  if (wolny != kandydaci.end()) wlasne_[a.id] = *wolny;
}

Skrot Keymap::skrot(const Akcja& a) const {
  const auto gdzie = wlasne_.find(a.id);
  return gdzie == wlasne_.end() ? a.domyslny : gdzie->second;
}

bool Keymap::zmienione() const {
  return !std::ranges::all_of(tablica, [&](const Akcja& a) { return czyDomyslny(a); });
}

const Akcja* Keymap::akcjaDla(Skrot s) const {
  const auto gdzie = std::ranges::find_if(tablica, [&](const Akcja& a) { return skrot(a) == s; });
  return gdzie == std::end(tablica) ? nullptr : gdzie;
}

// Swaps rather than overwrites, so no action is left without a key: if the blade (B) is given C,
// the cut at the playhead gets B. The old shortcut and its present owner must both be read before
// the map changes. The editor's own keys aren't checked here; obsluzNagrywanie does that first.
void Keymap::ustaw(const Akcja& a, Skrot nowy) {
  const Skrot stary = skrot(a);
  const Akcja* const inna = akcjaDla(nowy);
  wlasne_[a.id] = nowy;
  komunikat_.clear();
  if (inna && inna->id != a.id) {
    wlasne_[inna->id] = stary;
    komunikat_ = T("{0} was assigned to “{1}”, it now uses {2}",
                   {nowy.opis(), T(inna->etykieta), stary.opis()});
  }
  zapisz();
  zmiany.powiadom();
}

void Keymap::przywrocWszystkie() {
  wlasne_.clear();
  komunikat_.clear();
  zapisz();
  zmiany.powiadom();
}

void Keymap::nagrywaj(const Akcja* a) {
  nagrywana_ = a;
  zmiany.powiadom();
}

bool Keymap::obsluzNagrywanie(const QKeyEvent& klawisz) {
  if (!nagrywana_) return false;
  // Releases and repeats are swallowed as well, so that nothing else acts on a key meant for the
  // recording.
  if (klawisz.type() != QEvent::KeyPress || klawisz.isAutoRepeat()) return true;
  if (klawisz.key() == Qt::Key_Escape) {
    nagrywaj(nullptr);
  } else if (const auto skrot = Skrot::zZdarzenia(klawisz)) {
    // A reserved key is refused and the recording goes on, waiting for another. A modifier alone
    // gives no shortcut and doesn't get this far.
    if (const auto wlasny = klawiszEdytora(klawisz)) {
      const char* const czyj = std::ranges::find(wlasneEdytora, *wlasny, &Wlasny::co)->etykieta;
      komunikat_ = T("{0} always belongs to “{1}”, press another key",
                     {skrot->opis(), T(czyj, {QString::number(klawisz.key() - Qt::Key_0)})});
      zmiany.powiadom();
    } else {
      // The recording ends before ustaw tells the listeners, so they already find nagrywana()
      // empty.
      ustaw(*std::exchange(nagrywana_, nullptr), *skrot);
    }
  }
  return true;
}

// Only what differs from the defaults is written. An action without an entry follows the table,
// also if its default is changed later; after przywrocWszystkie the stored object is empty.
void Keymap::zapisz() const {
  Json zmienione = Json::object();
  for (const Akcja& a : tablica)
    if (const Skrot s = skrot(a); s != a.domyslny)
      zmienione[std::string(a.id)] = {{"k", s.k}, {"shift", s.shift}, {"ctrl", s.ctrl}};
  Ustawienia::wspolne().ustaw(zapamietane::klawisze, std::move(zmienione));
}

QString klawiszAkcji(std::string_view id) { return Keymap::wspolny().skrot(akcja(id)).opis(); }

// Replaces everything after the last '(': "blade (B)" becomes "blade (V)" once the blade has V.
// The hint therefore has to end with the key in brackets. With the default key it is returned
// untouched.
QString zKlawiszem(const QString& dymek, std::string_view id) {
  if (Keymap::wspolny().czyDomyslny(akcja(id))) return dymek;
  return dymek.left(dymek.lastIndexOf('(') + 1) + klawiszAkcji(id) + ")";
}

bool wykonajKlawisz(ModelEdytora& model, const QKeyEvent& klawisz,
                    const std::function<void()>& zapiszJako) {
  const auto skrot = Skrot::zZdarzenia(klawisz);
  const Akcja* const a = skrot ? Keymap::wspolny().akcjaDla(*skrot) : nullptr;
  if (!a) return false;
  // A held key repeats only for the listening actions, such as moving the playhead with an arrow.
  // For the rest the repeat is reported as handled, so that it doesn't go on to anyone else.
  if (klawisz.isAutoRepeat() && a->grupa != Grupa::odsluch) return true;  // once is meant
  if (!a->wykonaj) {
    zapiszJako();
    return true;
  }
  a->wykonaj(model);
  // The action may have moved the playhead, so the view follows it after each one that ran on the
  // model.
  model.widok.dociagnijWidokDoGlowicy();
  return true;
}

}  // namespace muravel::interfejs
