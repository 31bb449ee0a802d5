#include "interface/mcp/podlaczenie.h"

#include <fmt/format.h>

#include <QCoreApplication>
#include <QDateTime>
#include <QDir>
#include <cstring>

#include "interface/podstawy/srodowisko.h"
#include "interface/stan/l10n.h"
#include "platforma/foldery.h"
#include "platforma/pliki.h"
#include "wspolne/cudzy_json.h"
#include "wspolne/tekst.h"

namespace muravel::interfejs {
namespace {

namespace fs = std::filesystem;
using namespace std::string_literals;

constexpr const char* tabela = "[mcp_servers.muravel";
constexpr std::string_view bom = "\xEF\xBB\xBF";

const char* sekcja(KlientMcp klient) {
  return klient == KlientMcp::vscode ? "servers" : "mcpServers";
}

// The object in a configuration file; empty when there is none.
Json czytajJson(const fs::path& plik) {
  std::string tresc = istnieje(plik) ? caly_plik(plik) : "";
  if (tresc.starts_with(bom)) tresc.erase(0, bom.size());
  if (przyciety(tresc).empty()) return Json::object();
  Json wynik = cudzy_json<Json>(tresc);
  if (!jest_utf8(tresc) || !wynik.is_object())
    throw BladPodlaczenia(T("Muravel cannot read {0} safely, so it did not change it.",
                            {QString::fromStdString(nazwa_pliku(plik))})
                              .toStdString());
  return wynik;
}

std::vector<std::string> linie(const std::string& tekst) {
  std::vector<std::string> wynik;
  for (const auto& linia : std::views::split(tekst, '\n')) {
    wynik.emplace_back(linia.begin(), linia.end());
    if (wynik.back().ends_with('\r')) wynik.back().pop_back();
  }
  return wynik;
}

std::string zamienione(std::string tekst, std::string_view co, std::string_view naCo) {
  for (std::size_t i = 0; (i = tekst.find(co, i)) != std::string::npos; i += naCo.size())
    tekst.replace(i, co.size(), naCo);
  return tekst;
}

// Which table a line opens, however its writer spaced, quoted or explained it: "[a.b". Writing ours
// a second time would make the whole file unreadable.
std::string tabelaToml(std::string_view linia) {
  linia = przyciety(linia);
  if (!linia.starts_with('[')) return "";
  std::string wynik(linia.substr(0, linia.find(']')));
  std::erase_if(wynik, [](char znak) { return std::strchr(" \t\"'", znak); });
  return wynik;
}

std::string napisToml(const std::string& tekst) {
  if (tekst.find('\'') == std::string::npos) return "'" + tekst + "'";
  return '"' + zamienione(zamienione(tekst, "\\", "\\\\"), "\"", "\\\"") + '"';
}

std::string zNapisuToml(std::string_view napis) {
  if (napis.starts_with('\'')) return std::string(napis.substr(1, napis.find('\'', 1) - 1));
  if (!napis.starts_with('"')) return std::string(napis);
  const std::string srodek(napis.substr(1, std::max<std::size_t>(napis.rfind('"'), 1) - 1));
  return zamienione(zamienione(srodek, "\\\"", "\""), "\\\\", "\\");
}

QString doPorownania(const fs::path& sciezka) {
  return QString::fromStdString(tekst_sciezki(sciezka.lexically_normal())).toLower();
}

}  // namespace

const char* nazwa(KlientMcp klient) {
  constexpr const char* nazwy[] = {"Claude Code", "Claude Desktop", "Codex",
                                   "Cursor",      "Windsurf",       "VS Code"};
  return nazwy[static_cast<std::size_t>(klient)];
}

FolderyKlientow FolderyKlientow::uzytkownika() {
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
  if (istnieje(zwykly) || !pakiet) return zwykly;
  const fs::path wPakiecie = *pakiet / "LocalCache/Roaming" / wzgledna;
  return istnieje(wPakiecie) ? wPakiecie : zwykly;
}

// The folder of the desktop program that came from a store.
std::optional<fs::path> PodlaczenieAgentow::pakietClaude() const {
  std::error_code kod;
  for (const auto& wpis : fs::directory_iterator(foldery_.local / "Packages", kod))
    if (wpis.is_directory(kod) && nazwa_pliku(wpis.path()).starts_with("Claude_"))
      return wpis.path();
  return std::nullopt;
}

bool PodlaczenieAgentow::zainstalowany(KlientMcp klient) const {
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
  if (klient != KlientMcp::codex) {
    const Json obiekt = czytajJson(plik(klient));
    const Json::json_pointer wpis("/" + std::string(sekcja(klient)) + "/muravel");
    if (!obiekt.contains(wpis)) return std::nullopt;
    const Json polecenie = obiekt[wpis].value("/command"_json_pointer, Json());
    return polecenie.is_string() ? polecenie.get<std::string>() : "";
  }
  if (!istnieje(plik(klient))) return std::nullopt;
  const auto wszystkie = linie(caly_plik(plik(klient)));
  auto linia = std::ranges::find(wszystkie, tabela, tabelaToml);
  if (linia == wszystkie.end()) return std::nullopt;
  while (++linia != wszystkie.end()) {
    const std::string_view tekst = przyciety(*linia);
    if (tekst.starts_with('[')) break;
    if (const auto rowna = tekst.find('='); tekst.starts_with("command") && rowna != tekst.npos)
      return zNapisuToml(przyciety(tekst.substr(rowna + 1)));
  }
  return "";
}

// --- Changing it

void PodlaczenieAgentow::podlacz(KlientMcp klient) const {
  if (miejsceTymczasowe())
    throw BladPodlaczenia(
        T("Install Muravel first, then connect it from the installed copy.").toStdString());
  zmien(klient, Wpis::dodaj);
}

void PodlaczenieAgentow::odlacz(KlientMcp klient) const { zmien(klient, Wpis::usun); }

void PodlaczenieAgentow::zmien(KlientMcp klient, Wpis wpis) const {
  zapisz(plik(klient),
         klient == KlientMcp::codex ? zmienionyToml(wpis) : zmienionyJson(klient, wpis));
}

std::string PodlaczenieAgentow::zmienionyJson(KlientMcp klient, Wpis wpis) const {
  Json obiekt = czytajJson(plik(klient));
  Json& serwery = obiekt[sekcja(klient)];
  if (wpis == Wpis::dodaj) {
    Json nowy = Json::object();
    if (klient == KlientMcp::claudeCode || klient == KlientMcp::vscode) nowy["type"] = "stdio";
    nowy["command"] = tekst_sciezki(program_);
    nowy["args"] = {"--mcp"};
    if (klient == KlientMcp::claudeCode) nowy["env"] = Json::object();
    if (!serwery.is_object()) serwery = Json::object();
    serwery["muravel"] = std::move(nowy);
  } else if (serwery.is_object()) {
    serwery.erase("muravel");
  } else if (serwery.is_null()) {
    obiekt.erase(sekcja(klient));
  }
  return obiekt.dump(2) + "\n";
}

// Line by line: whatever else is in the file stays as somebody wrote it.
std::string PodlaczenieAgentow::zmienionyToml(Wpis wpis) const {
  const fs::path cel = plik(KlientMcp::codex);
  const std::string stary = istnieje(cel) ? caly_plik(cel) : "";
  const char* koniecLinii = stary.find("\r\n") == std::string::npos ? "\n" : "\r\n";

  std::vector<std::string> zostaja;
  bool nasza = false;  // inside our section, or a part of it
  for (std::string& linia : linie(stary)) {
    if (const std::string otwiera = tabelaToml(linia); !otwiera.empty())
      nasza = otwiera == tabela || otwiera.starts_with(tabela + "."s);
    if (!nasza) zostaja.push_back(std::move(linia));
  }
  while (!zostaja.empty() && przyciety(zostaja.back()).empty()) zostaja.pop_back();
  if (wpis == Wpis::dodaj) {
    if (!zostaja.empty()) zostaja.push_back("");
    zostaja.push_back(tabela + "]"s);
    zostaja.push_back("command = " + napisToml(tekst_sciezki(program_)));
    zostaja.push_back(R"(args = ["--mcp"])");
  }
  return fmt::format("{}{}", fmt::join(zostaja, koniecLinii), koniecLinii);
}

// The file may hold other services' keys: nobody may read the new one who couldn't read the old.
void PodlaczenieAgentow::zapisz(const fs::path& plik, const std::string& tresc) const {
  const fs::path cel = fs::weakly_canonical(plik);  // a link stays one
  const bool byl = istnieje(cel);
  if (byl) odlozKopie(cel);
  utworz_katalogi(cel.parent_path());
  NowaTresc nowa(cel);
  Plik nowy = Plik::nowy(nowa.sciezka());
  fs::permissions(nowa.sciezka(), byl ? fs::status(cel).permissions()
                                      : fs::perms::owner_read | fs::perms::owner_write);
  nowy.dopisz(std::as_bytes(std::span(tresc)));
  nowy.zamknij();
  nowa.podmien();
}

void PodlaczenieAgentow::odlozKopie(const fs::path& plik) const {
  constexpr std::size_t najwiecej = 5;  // of each name
  try {
    utworz_katalogi(foldery_.kopie);
    const std::string koncowka = "-" + nazwa_pliku(plik);
    const QString teraz = QDateTime::currentDateTime().toString("yyyyMMdd-HHmmss-zzz");
    fs::copy_file(plik, foldery_.kopie / (teraz.toStdString() + koncowka),
                  fs::copy_options::overwrite_existing);
    std::vector<fs::path> kopie;
    for (const auto& wpis : wpisy_katalogu(foldery_.kopie))
      if (nazwa_pliku(wpis.path()).ends_with(koncowka)) kopie.push_back(wpis.path());
    std::ranges::sort(kopie, std::greater());
    for (const fs::path& stara : std::views::drop(kopie, najwiecej)) fs::remove(stara);
  } catch (const std::exception&) {  // the entry matters more
  }
}

std::string PodlaczenieAgentow::konfiguracjaJSON() const {
  const Json wpis = {{"args", {"--mcp"}}, {"command", tekst_sciezki(program_)}};
  return Json{{"mcpServers", {{"muravel", wpis}}}}.dump(2);
}

bool PodlaczenieAgentow::miejsceTymczasowe() const {
  if (foldery_.probne) return false;
  const QString program = doPorownania(program_);
  const QString tymczasowy = doPorownania(fs::temp_directory_path() / "");
  return program.contains("/build/muravel/") || program.contains("/target/") ||
         program.startsWith(tymczasowy);
}

}  // namespace muravel::interfejs
