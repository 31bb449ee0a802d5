/*
 * Reads, adds and removes this program's entry in the configuration of AI clients. stan only
 * looks, while podlacz and odlacz go through zmien, which makes the complete new text from the
 * present file and hands it to zapisz. Codex has a TOML file, which is edited as text by positions
 * so that the rest keeps its form; the others have JSON, which is parsed and written anew. Content
 * that cannot be parsed throws before anything is written.
 */
#include "interface/mcp/podlaczenie.h"

#include <fmt/format.h>

#include <QCoreApplication>
#include <QDateTime>
#include <QDir>

#include "interface/mcp/toml.h"
#include "interface/podstawy/srodowisko.h"
#include "interface/stan/l10n.h"
#include "platforma/foldery.h"
#include "platforma/pliki.h"
#include "wspolne/cudzy_json.h"
#include "wspolne/tekst.h"

namespace muravel::interfejs {
namespace {

namespace fs = std::filesystem;

// The UTF-8 byte order mark. czytajJson drops it, while the TOML functions keep it and have to
// count the first line from behind it.
constexpr std::string_view bom = "\xEF\xBB\xBF";

// Reading and writing both take the name from here, so an entry is found again where it was put.
const char* sekcja(KlientMcp klient) {
  return klient == KlientMcp::vscode ? "servers" : "mcpServers";
}

// `dlaczego` names the file as {0}.
BladDoPokazania niezmieniony(std::string_view dlaczego, const fs::path& plik) {
  return BladDoPokazania(T(dlaczego, {QString::fromStdString(nazwa_pliku(plik))}));
}

BladDoPokazania nieczytelny(const fs::path& plik) {
  return niezmieniony("Muravel cannot read {0} safely, so it did not change it.", plik);
}

// A missing file reads like an empty one, so the first connection needs no path of its own.
std::string trescPliku(const fs::path& plik) { return istnieje(plik) ? caly_plik(plik) : ""; }

// The object in a configuration file; empty when there is none.
Json czytajJson(const fs::path& plik) {
  std::string tresc = trescPliku(plik);
  if (tresc.starts_with(bom)) tresc.erase(0, bom.size());
  if (przyciety(tresc).empty()) return Json::object();
  Json wynik = cudzy_json<Json>(tresc);
  // A list or a bare value is refused as well: zmienionyJson writes the whole file from this
  // object, and what isn't in it would be lost.
  if (!jest_utf8(tresc) || !wynik.is_object()) throw nieczytelny(plik);
  return wynik;
}

std::string zamienione(std::string tekst, std::string_view co, std::string_view naCo) {
  // The search goes on behind the inserted text. Otherwise doubling a backslash would find its own
  // result and never end. `co` must not be empty for the same reason.
  for (std::size_t i = 0; (i = tekst.find(co, i)) != std::string::npos; i += naCo.size())
    tekst.replace(i, co.size(), naCo);
  return tekst;
}

std::string napisToml(const std::string& tekst) {
  // In TOML a string in single quotes knows no escapes, so a Windows path can stand there as it
  // is, but no apostrophe can.
  if (tekst.find('\'') == std::string::npos) return "'" + tekst + "'";
  // Backslashes come first: in the other order those added before the quotes would be doubled too.
  return '"' + zamienione(zamienione(tekst, "\\", "\\\\"), "\"", "\\\"") + '"';
}

// --- Our entry in a TOML file, which may have any form there: a section, dotted keys, a table in a
// line

const std::vector<std::string> serweryToml{"mcp_servers"}, naszToml{"mcp_servers", "muravel"};

std::optional<std::string> polecenieToml(const std::string& plik) {
  // No value means that there is no entry; an empty one means an entry without a readable command.
  // stan tells them apart as niepodlaczony and innaSciezka, and polecenie keeps the same rule for
  // JSON.
  std::optional<std::string> polecenie;
  for (const WpisToml& wpis : wpisyToml(plik)) {
    if (!wpis.pod(naszToml)) continue;
    if (!polecenie) polecenie = "";
    // Exactly three parts: a "command" deeper down, say in a table of variables, isn't the one
    // that starts the program.
    if (wpis.klucz.size() == 3 && wpis.klucz.back() == "command")
      polecenie = napisZToml(wpis.tresc).value_or("");
  }
  return polecenie;
}

std::size_t poczatekLinii(std::string_view tekst, std::size_t i) {
  // The search starts before i, as a line break at i itself ends the line that is looked for. At 0
  // there is nothing before, and i - 1 would wrap around.
  const std::size_t przed = i == 0 ? tekst.npos : tekst.rfind('\n', i - 1);
  return przed == tekst.npos ? (tekst.starts_with(bom) ? bom.size() : 0) : przed + 1;
}

// A member of an inline table goes with one of the commas beside it.
void wytnijZTabeli(std::string& plik, std::size_t od, std::size_t do_) {
  // "{ a = 1, muravel = {}, b = 2 }" loses the comma behind the entry and becomes "{ a = 1, b = 2
  // }". If ours is the last, the comma before it goes. Both searches find something because an
  // inline table has its braces around the entry.
  const std::size_t dalej = plik.find_first_not_of(" \t\r\n", do_);
  const std::size_t wczesniej = plik.find_last_not_of(" \t\r\n", od - 1);
  if (plik[dalej] == ',')
    do_ = plik.find_first_not_of(" \t", dalej + 1);
  else if (plik[wczesniej] == ',')
    od = wczesniej;
  plik.erase(od, do_ - od);
}

// Without our entry. Comments between its lines go with it, those before the next one stay.
std::string bezNaszego(std::string plik) {
  const auto nasz = [](const WpisToml& wpis) { return wpis.pod(naszToml); };
  while (true) {
    // Parsed anew in each round, since every cut shifts the positions behind it. Our entries may
    // also lie in several places.
    const std::vector<WpisToml> wpisy = wpisyToml(plik);
    const auto pierwszy = std::ranges::find_if(wpisy, nasz);
    if (pierwszy == wpisy.end()) return plik;
    if (pierwszy->wewnatrz) {
      wytnijZTabeli(plik, pierwszy->od, pierwszy->do_);
      continue;
    }
    std::size_t koniec = 0;
    // Takes the whole run of neighbouring entries that are ours, up to the end of the last one's
    // line, so a comment behind the value goes too.
    for (auto wpis = pierwszy; wpis != wpisy.end() && nasz(*wpis); ++wpis)
      koniec = std::max(koniec, wpis->do_);
    koniec = std::min(plik.find('\n', koniec), plik.size());
    // The next text may be a comment or a section. The cut ends where its line begins, which also
    // removes the blank lines between; with no text left it reaches to the end.
    const std::size_t dalej = plik.find_first_not_of(" \t\r\n", koniec);
    const std::size_t od = poczatekLinii(plik, pierwszy->od);
    plik.erase(od, dalej == plik.npos ? dalej : poczatekLinii(plik, dalej) - od);
  }
}

// Only for comparing: the form is normalized and in lower case, and is never written to a
// configuration.
QString doPorownania(const fs::path& sciezka) {
  return QString::fromStdString(tekst_sciezki(sciezka.lexically_normal())).toLower();
}

}  // namespace

const char* nazwa(KlientMcp klient) {
  // In the order of the enum, whose value is the index: a client added there needs its name at the
  // same place here.
  constexpr const char* nazwy[] = {"Claude Code", "Claude Desktop", "Codex",
                                   "Cursor",      "Windsurf",       "VS Code"};
  return nazwy[static_cast<std::size_t>(klient)];
}

FolderyKlientow FolderyKlientow::uzytkownika() {
  // With the variable set, all folders lie below it in the Windows layout, whatever the system,
  // and `probne` lifts the check for temporary places. An empty variable counts as not set.
  if (const auto& dom = srodowisko::mcpDom.tekst(); dom && !dom->empty()) {
    const fs::path roaming = fs::path(*dom) / "AppData/Roaming";
    return {*dom, roaming, fs::path(*dom) / "AppData/Local", roaming / "Muravel/MCP", true};
  }
  const fs::path dom = QDir::homePath().toStdString();
  return {dom, dom / ".config", dom / ".local/share", folder_danych() / "Muravel/MCP"};
}

PodlaczenieAgentow::PodlaczenieAgentow()
    : PodlaczenieAgentow(FolderyKlientow::uzytkownika(),
                         QCoreApplication::applicationFilePath().toStdString()) {}

// --- Where each keeps its configuration

fs::path PodlaczenieAgentow::plik(KlientMcp klient) const {
  switch (klient) {
    case KlientMcp::claudeCode:
      return foldery_.dom / ".claude.json";
    case KlientMcp::codex:
      return foldery_.dom / ".codex/config.toml";
    case KlientMcp::cursor:
      return foldery_.dom / ".cursor/mcp.json";
    case KlientMcp::windsurf:
      return foldery_.dom / ".codeium/windsurf/mcp_config.json";
    case KlientMcp::vscode:
      return foldery_.roaming / "Code/User/mcp.json";
    case KlientMcp::claudeDesktop:
      break;
  }
  constexpr const char* wzgledna = "Claude/claude_desktop_config.json";
  const fs::path zwykly = foldery_.roaming / wzgledna;
  const auto pakiet = pakietClaude();
  // The packaged program's file is taken only if it exists and the ordinary one doesn't. If
  // neither is there, a new one will be made at the ordinary path.
  if (istnieje(zwykly) || !pakiet) return zwykly;
  const fs::path wPakiecie = *pakiet / "LocalCache/Roaming" / wzgledna;
  return istnieje(wPakiecie) ? wPakiecie : zwykly;
}

// The folder of the desktop program that came from a store.
std::optional<fs::path> PodlaczenieAgentow::pakietClaude() const {
  std::error_code kod;
  // Through the error code a missing Packages folder gives a loop without turns instead of an
  // exception.
  for (const auto& wpis : fs::directory_iterator(foldery_.local / "Packages", kod))
    if (wpis.is_directory(kod) && nazwa_pliku(wpis.path()).starts_with("Claude_"))
      return wpis.path();
  return std::nullopt;
}

bool PodlaczenieAgentow::zainstalowany(KlientMcp klient) const {
  // Claude Code's file lies right in the home folder, whose existence proves nothing. For the
  // others the folder is enough, as a program may be installed before it has written a
  // configuration.
  if (klient == KlientMcp::claudeCode)
    return istnieje(plik(klient)) || istnieje(foldery_.dom / ".claude");
  return istnieje(plik(klient).parent_path()) ||
         (klient == KlientMcp::claudeDesktop && pakietClaude());
}

// --- What is there

StanKlienta PodlaczenieAgentow::stan(KlientMcp klient) const {
  try {
    if (!zainstalowany(klient)) return {StanKlienta::brakKlienta};
    const auto wpisane = polecenie(klient);
    if (!wpisane) return {StanKlienta::niepodlaczony};
    if (doPorownania(*wpisane) == doPorownania(program_)) return {StanKlienta::podlaczony};
    return {StanKlienta::innaSciezka, *wpisane};
  } catch (const std::exception& blad) {
    return {StanKlienta::nieczytelny, blad.what()};
  }
}

std::optional<std::string> PodlaczenieAgentow::polecenie(KlientMcp klient) const {
  if (klient == KlientMcp::codex) return polecenieToml(czytajToml());
  const Json obiekt = czytajJson(plik(klient));
  const Json::json_pointer wpis("/" + std::string(sekcja(klient)) + "/muravel");
  // Asked first because obiekt is const: a lookup can't add here what is missing.
  if (!obiekt.contains(wpis)) return std::nullopt;
  return tekstPola(obiekt[wpis], "command").value_or("");
}

// One that can be read as TOML.
std::string PodlaczenieAgentow::czytajToml() const {
  const fs::path cel = plik(KlientMcp::codex);
  std::string tresc = trescPliku(cel);
  try {
    // Called only to see whether it throws; the entries are thrown away. Callers can then parse
    // the returned text without handling that error again.
    wpisyToml(tresc);
  } catch (const Blad&) {
    throw nieczytelny(cel);
  }
  if (!jest_utf8(tresc)) throw nieczytelny(cel);
  return tresc;
}

// --- Changing it

void PodlaczenieAgentow::podlacz(KlientMcp klient) const {
  if (miejsceTymczasowe())
    throw BladDoPokazania(
        T("This copy of Muravel lies among temporary files. Move it where it can stay, then "
          "connect it."));
  zmien(klient, Wpis::dodaj);
}

// Works from a temporary place as well, and removes an entry that starts another copy of the
// program.
void PodlaczenieAgentow::odlacz(KlientMcp klient) const { zmien(klient, Wpis::usun); }

void PodlaczenieAgentow::zmien(KlientMcp klient, Wpis wpis) const {
  // The new text is complete before zapisz begins, so an unreadable configuration throws while
  // file and copies are still untouched.
  zapisz(plik(klient),
         klient == KlientMcp::codex ? zmienionyToml(wpis) : zmienionyJson(klient, wpis));
}

std::string PodlaczenieAgentow::zmienionyJson(KlientMcp klient, Wpis wpis) const {
  Json obiekt = czytajJson(plik(klient));
  // A missing section appears here as null. Adding turns it into an object, removing takes it out
  // again below.
  Json& serwery = obiekt[sekcja(klient)];
  if (wpis == Wpis::dodaj) {
    Json nowy = Json::object();
    if (klient == KlientMcp::claudeCode || klient == KlientMcp::vscode) nowy["type"] = "stdio";
    nowy["command"] = tekst_sciezki(program_);
    nowy["args"] = {"--mcp"};
    if (klient == KlientMcp::claudeCode) nowy["env"] = Json::object();
    // A list with content is somebody's data in a form that can't hold our key, so it isn't
    // overwritten. Null and an empty list give way to an object.
    if (serwery.is_array() && !serwery.empty()) throw nieczytelny(plik(klient));
    if (!serwery.is_object()) serwery = Json::object();
    serwery["muravel"] = std::move(nowy);
  } else if (serwery.is_object()) {
    serwery.erase("muravel");
  } else if (serwery.is_null()) {
    obiekt.erase(sekcja(klient));
  }
  return obiekt.dump(2) + "\n";
}

// Whatever else is in the file stays as somebody wrote it.
std::string PodlaczenieAgentow::zmienionyToml(Wpis wpis) const {
  const std::string stary = czytajToml();
  const char* koniecLinii = stary.find("\r\n") == std::string::npos ? "\n" : "\r\n";
  // The old entry goes first when adding, too, so connecting twice leaves one entry with the
  // present path.
  std::string nowy = bezNaszego(stary);
  const std::size_t ostatni = nowy.find_last_not_of(" \t\r\n");
  nowy.erase(ostatni == nowy.npos ? 0 : ostatni + 1);

  if (wpis == Wpis::dodaj) {
    const std::string polecenie = "command = " + napisToml(tekst_sciezki(program_));
    const std::string argumenty = R"(args = ["--mcp"])";
    const std::vector<WpisToml> wpisy = wpisyToml(nowy);
    // Sections can stand anywhere, so a new one usually goes to the end. An inline table is closed
    // at its brace and has to take the entry inside; another kind of value can't hold it and is
    // refused.
    const auto serwery = std::ranges::find_if(wpisy, [](const WpisToml& w) {
      return w.klucz == serweryToml && w.rodzaj != WpisToml::tabela;
    });
    if (serwery == wpisy.end()) {
      if (!nowy.empty() && nowy != bom) nowy += std::string(koniecLinii) + koniecLinii;
      nowy += fmt::format("[mcp_servers.muravel]{0}{1}{0}{2}", koniecLinii, polecenie, argumenty);
    } else if (serwery->tresc.starts_with('{')) {  // it can't be continued elsewhere
      // The comma depends on what follows: "{}" becomes "{ muravel = {...} }", and "{ a = {} }"
      // becomes "{ muravel = {...}, a = {} }". TOML 1.0 allows no comma after the last member.
      const bool pusta = std::next(serwery) == wpisy.end() || !std::next(serwery)->wewnatrz;
      nowy.insert(
          std::size_t(serwery->tresc.data() - nowy.data()) + 1,
          fmt::format(" muravel = {{ {}, {} }}{}", polecenie, argumenty, pusta ? " " : ","));
    } else {
      throw nieczytelny(plik(KlientMcp::codex));
    }
  }
  return nowy + koniecLinii;
}

// The file may hold other services' keys: nobody may read the new one who couldn't read the old.
void PodlaczenieAgentow::zapisz(const fs::path& plik, const std::string& tresc) const {
  const fs::path cel = fs::weakly_canonical(plik);  // a link stays one
  const bool byl = istnieje(cel);
  // A new file takes the old one's place, which the old one's missing write permission need not
  // prevent. So it is checked here.
  if (byl && (fs::status(cel).permissions() & fs::perms::owner_write) == fs::perms::none)
    throw niezmieniony("{0} is read-only, so Muravel did not change it.", plik);
  if (byl) odlozKopie(cel);
  utworz_katalogi(cel.parent_path());
  NowaTresc nowa(cel);
  Plik nowy = Plik::nowy(nowa.sciezka());
  // Set while the new file is still empty, so its content never stands there under wider
  // permissions. A configuration that didn't exist becomes the owner's alone.
  fs::permissions(nowa.sciezka(), byl ? fs::status(cel).permissions()
                                      : fs::perms::owner_read | fs::perms::owner_write);
  nowy.dopisz(std::as_bytes(std::span(tresc)));
  nowy.zamknij();
  // Comes last: if writing or closing throws, the old file is still in its place.
  nowa.podmien();
}

void PodlaczenieAgentow::odlozKopie(const fs::path& plik) const {
  constexpr std::size_t najwiecej = 5;  // of each name
  try {
    utworz_katalogi(foldery_.kopie);
    // The ending tells which copies count together. Cursor and VS Code both have an "mcp.json", so
    // they share one set of five.
    const std::string koncowka = "-" + nazwa_pliku(plik);
    const QString teraz = QDateTime::currentDateTime().toString("yyyyMMdd-HHmmss-zzz");
    fs::copy_file(plik, foldery_.kopie / (teraz.toStdString() + koncowka),
                  fs::copy_options::overwrite_existing);
    std::vector<fs::path> kopie;
    for (const auto& wpis : wpisy_katalogu(foldery_.kopie))
      if (nazwa_pliku(wpis.path()).ends_with(koncowka)) kopie.push_back(wpis.path());
    // The names begin with the time in digits of fixed width, so descending order puts the newest
    // first. With six copies the oldest is removed.
    std::ranges::sort(kopie, std::greater());
    for (const fs::path& stara : std::views::drop(kopie, najwiecej)) fs::remove(stara);
  } catch (const std::exception&) {  // the entry matters more
  }
}

std::string PodlaczenieAgentow::konfiguracjaJSON() const {
  // The JSON library makes an object of a list whose elements are all pairs beginning with a
  // string; {"--mcp"} has a single element and stays a list.
  const Json wpis = {{"args", {"--mcp"}}, {"command", tekst_sciezki(program_)}};
  return Json{{"mcpServers", {{"muravel", wpis}}}}.dump(2);
}

bool PodlaczenieAgentow::miejsceTymczasowe() const {
  if (foldery_.probne) return false;
  const QString program = doPorownania(program_);
  // The empty last part gives the folder a closing slash. Without it "/tmp" would also match a
  // program in "/tmpfiles".
  return program.startsWith(doPorownania(fs::temp_directory_path() / ""));
}

}  // namespace muravel::interfejs
