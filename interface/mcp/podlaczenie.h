// Makes this program known to the AI assistants on the computer: an entry in the configuration file
// of each, which other services' entries share. A file is replaced as a whole after a copy was put
// aside; one that can't be read stays as it is, to the byte.
#pragma once
#include <filesystem>

#include "interface/podstawy/bledy.h"
#include "interface/stan/ustawienia.h"

namespace muravel::interfejs {

enum class KlientMcp { claudeCode, claudeDesktop, codex, cursor, windsurf, vscode };
inline constexpr KlientMcp klienciMcp[] = {KlientMcp::claudeCode, KlientMcp::claudeDesktop,
                                           KlientMcp::codex,      KlientMcp::cursor,
                                           KlientMcp::windsurf,   KlientMcp::vscode};
const char* nazwa(KlientMcp klient);  // "Claude Code"

struct StanKlienta {
  enum Rodzaj {
    brakKlienta,  // not installed
    niepodlaczony,
    podlaczony,
    innaSciezka,  // connected with another copy of the program: `tekst`
    nieczytelny,  // its configuration can't be read: `tekst` says why
  } rodzaj;
  std::string tekst = {};
  friend bool operator==(const StanKlienta&, const StanKlienta&) = default;
};

// Where other programs keep their settings.
struct FolderyKlientow {
  std::filesystem::path dom, roaming, local;
  std::filesystem::path kopie;           // ours
  bool probne = false;                   // a test's: any program may be connected
  static FolderyKlientow uzytkownika();  // or those below MURAVEL_MCP_DOM
};

class PodlaczenieAgentow {
 public:
  PodlaczenieAgentow();
  PodlaczenieAgentow(FolderyKlientow foldery, std::filesystem::path program)
      : foldery_(std::move(foldery)), program_(std::move(program)) {}

  StanKlienta stan(KlientMcp klient) const;
  void podlacz(KlientMcp klient) const;  // throws a BladDoPokazania or BladSystemu
  void odlacz(KlientMcp klient) const;   // the same

  std::string konfiguracjaJSON() const;  // for assistants that the user connects by hand
  // The program lies in a temporary folder: it won't stay.
  bool miejsceTymczasowe() const;

 private:
  enum class Wpis { dodaj, usun };

  std::filesystem::path plik(KlientMcp klient) const;
  std::optional<std::filesystem::path> pakietClaude() const;
  bool zainstalowany(KlientMcp klient) const;
  std::optional<std::string> polecenie(KlientMcp klient) const;  // that its entry starts
  void zmien(KlientMcp klient, Wpis wpis) const;
  std::string czytajToml() const;
  std::string zmienionyJson(KlientMcp klient, Wpis wpis) const;
  std::string zmienionyToml(Wpis wpis) const;
  void zapisz(const std::filesystem::path& plik, const std::string& tresc) const;
  void odlozKopie(const std::filesystem::path& plik) const;

  FolderyKlientow foldery_;
  std::filesystem::path program_;
};

}  // namespace muravel::interfejs
