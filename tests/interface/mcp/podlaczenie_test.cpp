/*
 * Checks how the program's entry gets into the configuration files of MCP clients and out of them
 * again. Each test puts files or folders into a test folder, lets stan tell what is there, changes
 * it with podlacz or odlacz, and compares the state or the very bytes afterwards. The files are
 * JSON for some clients and TOML for Codex, and they belong to others: what isn't the program's
 * own entry has to survive. Where a file can't be understood or written, the calls throw
 * BladDoPokazania and the file stays as it was.
 */
#include "interface/mcp/podlaczenie.h"

#include <gmock/gmock.h>

#include "katalog_probny.h"

namespace muravel::interfejs {
namespace {

namespace fs = std::filesystem;
using testing::AllOf;
using testing::HasSubstr;
using Stan = StanKlienta;

struct PodlaczenieTest : testing::Test {
  // The contents of the backups, in no certain order, since directory_iterator promises none. It
  // throws if the folder doesn't exist, so something has to have been backed up before.
  std::vector<std::string> kopie() const {
    std::vector<std::string> wynik;
    for (const auto& wpis : fs::directory_iterator(katalog / "kopie"))
      wynik.push_back(caly_plik(wpis.path()));
    return wynik;
  }

  // Has to stand first: the folders, and through them agenci, are built from its path, and it is
  // destroyed after both.
  KatalogProbny katalog;
  const FolderyKlientow foldery{katalog / "dom", katalog / "roaming", katalog / "local",
                                katalog / "kopie", true};
  const PodlaczenieAgentow agenci{foldery, "/opt/Muravel/muravel"};
};

TEST_F(PodlaczenieTest, ConnectsEachInstalledClientAndNoOther) {
  for (const KlientMcp klient : klienciMcp)
    EXPECT_EQ(agenci.stan(klient).rodzaj, Stan::brakKlienta);
  // The folder alone makes a client count as installed. No configuration file exists yet, so
  // podlacz has to create it.
  for (const char* folder : {"dom/.claude", "dom/.codex", "dom/.cursor", "dom/.codeium/windsurf",
                             "roaming/Code/User", "local/Packages/Claude_x1"})
    fs::create_directories(katalog / folder);
  for (const KlientMcp klient : klienciMcp) {
    SCOPED_TRACE(nazwa(klient));
    EXPECT_EQ(agenci.stan(klient), Stan{Stan::niepodlaczony});
    agenci.podlacz(klient);
    EXPECT_EQ(agenci.stan(klient), Stan{Stan::podlaczony});
    // The apostrophe can't stand in a TOML literal string, and the backslash needs escaping in
    // JSON. The path has to come back unchanged from every client's file.
    const PodlaczenieAgentow inna(foldery, "/home/x/it's\\here/muravel");
    EXPECT_EQ(inna.stan(klient), (Stan{Stan::innaSciezka, "/opt/Muravel/muravel"}));
    inna.podlacz(klient);
    EXPECT_EQ(agenci.stan(klient), (Stan{Stan::innaSciezka, "/home/x/it's\\here/muravel"}));
    // The entry is now that of the other path, and is removed all the same: it goes by its name,
    // not by its command.
    agenci.odlacz(klient);
    EXPECT_EQ(agenci.stan(klient), Stan{Stan::niepodlaczony});
  }
}

TEST_F(PodlaczenieTest, KeepsWhatOthersWroteAndWhoMayReadIt) {
  const fs::path plik = katalog / "dom/.claude.json";
  // Holds what a careless rewrite would lose: a byte order mark, keys out of alphabetical order,
  // 1.0 that could become 1, and a letter outside ASCII. All but the mark have to be in the new
  // file, and the backup has the old bytes with the mark.
  const std::string stary = "\xEF\xBB\xBF{\"z\": 1.0, \"mcpServers\": {\"a\": {}}, \"b\": \"ż\"}";
  zapisz(plik, stary);
  fs::permissions(plik, fs::perms::owner_read | fs::perms::owner_write);
  agenci.podlacz(KlientMcp::claudeCode);
  EXPECT_EQ(caly_plik(plik), R"({
  "z": 1.0,
  "mcpServers": {
    "a": {},
    "muravel": {
      "type": "stdio",
      "command": "/opt/Muravel/muravel",
      "args": [
        "--mcp"
      ],
      "env": {}
    }
  },
  "b": "ż"
}
)");
  // A file that only its owner may read must not become readable for others by being written anew.
  EXPECT_EQ(fs::status(plik).permissions(), fs::perms::owner_read | fs::perms::owner_write);
  EXPECT_THAT(kopie(), testing::ElementsAre(stary));
  for (int i = 0; i < 7; ++i) agenci.odlacz(KlientMcp::claudeCode);
  EXPECT_LE(kopie().size(), 5);
}

TEST_F(PodlaczenieTest, WhatCantBeReadStaysToTheByte) {
  // A list instead of an object, a file that breaks off, a comment that JSON doesn't know, and a
  // byte that isn't UTF-8. To write any of them anew would lose what the user had there.
  for (const char* tresc : {"[1]", "{\"a\": ", "{} // mine", "{\"a\": \"\xFF\"}"}) {
    const fs::path plik = katalog / "dom/.cursor/mcp.json";
    zapisz(plik, tresc);
    EXPECT_EQ(agenci.stan(KlientMcp::cursor).rodzaj, Stan::nieczytelny) << tresc;
    EXPECT_THROW(agenci.podlacz(KlientMcp::cursor), BladDoPokazania);
    EXPECT_THROW(agenci.odlacz(KlientMcp::cursor), BladDoPokazania);
    EXPECT_EQ(caly_plik(plik), tresc);
  }
}

TEST_F(PodlaczenieTest, LinksStayAndWhatIsReadOnlyIsntReplaced) {
  const fs::path plik = katalog / "dom/.codex/config.toml", cel = katalog / "dotfiles.toml";
  fs::create_directories(plik.parent_path());
  // The target is relative to the link's own folder, dom/.codex, so two steps up lead to the test
  // folder. The link may be made before its target exists.
  fs::create_symlink("../../dotfiles.toml", plik);
  zapisz(cel, "a = 1\n");
  agenci.podlacz(KlientMcp::codex);
  // A new file moved to this place would have replaced the link, and the user's dotfiles would no
  // longer be in use.
  EXPECT_TRUE(fs::is_symlink(plik));
  const std::string tresc = caly_plik(cel);
  EXPECT_THAT(tresc, HasSubstr("[mcp_servers.muravel]"));
  // Replacing a file needs rights to its folder only, so a read-only file could be swapped without
  // an error. It has to be refused instead.
  fs::permissions(cel, fs::perms::owner_read);
  EXPECT_THROW(agenci.odlacz(KlientMcp::codex), BladDoPokazania);
  EXPECT_EQ(caly_plik(cel), tresc);
}

TEST_F(PodlaczenieTest, EditsTomlLineByLine) {
  const fs::path plik = katalog / "dom/.codex/config.toml";
  zapisz(plik,
         "# mine\r\nmodel = 'x'\r\n[mcp_servers.muravel]\r\ncommand = \"/a\\\\b\"\r\n"
         "[mcp_servers.muravel.env]\r\nA = 1\r\n[other]\r\nb = 2\r\n\r\n\r\n");
  EXPECT_EQ(agenci.stan(KlientMcp::codex), (Stan{Stan::innaSciezka, "/a\\b"}));
  // Done twice, because the second time must change nothing. The old section goes together with
  // its env table, the new one stands at the end after a single blank line, and the line ends stay
  // CRLF.
  for (int i = 0; i < 2; ++i) agenci.podlacz(KlientMcp::codex);
  EXPECT_EQ(caly_plik(plik),
            "# mine\r\nmodel = 'x'\r\n[other]\r\nb = 2\r\n\r\n[mcp_servers.muravel]\r\n"
            "command = '/opt/Muravel/muravel'\r\nargs = [\"--mcp\"]\r\n");

  // Comments before the next section are about that one.
  zapisz(plik,
         "a = 1\n\n[mcp_servers.muravel] # ours\ncommand = '/a'\n# ours\nargs = [\n[\"x\"],\n]\n\n"
         "# about b\n[b]\n");
  // The line ["x"], looks like a section header but is inside a list, so the section doesn't end
  // there.
  agenci.odlacz(KlientMcp::codex);
  EXPECT_EQ(caly_plik(plik), "a = 1\n\n# about b\n[b]\n");

  // Spaces, quotes and a comment in the header don't make it another key.
  zapisz(plik, "[ mcp_servers.\"muravel\" ] # by hand\ncommand = '/a'\n");
  EXPECT_EQ(agenci.stan(KlientMcp::codex), (Stan{Stan::innaSciezka, "/a"}));
  agenci.odlacz(KlientMcp::codex);
  EXPECT_EQ(caly_plik(plik), "\n");
}

// The whole file became unreadable for its program where our entry, or the table above it, stood
// there in another form than the one that we write.
TEST_F(PodlaczenieTest, KnowsEveryFormThatTomlHasForAnEntry) {
  const fs::path plik = katalog / "dom/.codex/config.toml";
  const std::string sekcja =
                        "[mcp_servers.muravel]\ncommand = '/opt/Muravel/muravel'\n"
                        "args = [\"--mcp\"]\n",
                    tabela = "muravel = { command = '/opt/Muravel/muravel', args = [\"--mcp\"] }";
  // What stan finds in stary, then the file after podlacz and after odlacz. In polecenie, "-"
  // means that there is no entry, and an empty text that there is one without a command.
  struct Przypadek {
    std::string stary, polecenie, polaczony, rozlaczony;
  };
  // An inline table can't be extended by a section further down, so there the entry has to go
  // inside the braces. Elsewhere it becomes a section at the end. What looks like a section within
  // a multi-line string is text and isn't touched.
  const Przypadek przypadki[] = {
      {"mcp_servers = {}\na = 1\n", "-", "mcp_servers = { " + tabela + " }\na = 1\n",
       "mcp_servers = {}\na = 1\n"},
      {"mcp_servers = { b = { command = 'b' }, muravel = { command = \"\\u002Fa\" } }\n", "/a",
       "mcp_servers = { " + tabela + ", b = { command = 'b' } }\n",
       "mcp_servers = { b = { command = 'b' } }\n"},
      {"[mcp_servers]\nmuravel = { args = [], command = '/a' } # x\nb.command = 'b'\n", "/a",
       "[mcp_servers]\nb.command = 'b'\n\n" + sekcja, "[mcp_servers]\nb.command = 'b'\n"},
      {"mcp_servers.muravel.command = '/a'\nmcp_servers.b.command = 'b'\n", "/a",
       "mcp_servers.b.command = 'b'\n\n" + sekcja, "mcp_servers.b.command = 'b'\n"},
      {"\xEF\xBB\xBF[mcp_servers.muravel]\ncommand = '/a'\n", "/a", "\xEF\xBB\xBF" + sekcja,
       "\xEF\xBB\xBF\n"},
      {"a = \"\"\"\n[mcp_servers.muravel]\ncommand = 'no'\"\"\"\n", "-",
       "a = \"\"\"\n[mcp_servers.muravel]\ncommand = 'no'\"\"\"\n\n" + sekcja,
       "a = \"\"\"\n[mcp_servers.muravel]\ncommand = 'no'\"\"\"\n"},
      {"mcp_servers.muravel = 'a text'\n", "", sekcja, "\n"},
  };
  for (const auto& [stary, polecenie, polaczony, rozlaczony] : przypadki) {
    SCOPED_TRACE(stary);
    zapisz(plik, stary);
    EXPECT_EQ(agenci.stan(KlientMcp::codex),
              polecenie == "-" ? Stan{Stan::niepodlaczony} : (Stan{Stan::innaSciezka, polecenie}));
    agenci.podlacz(KlientMcp::codex);
    EXPECT_EQ(caly_plik(plik), polaczony);
    EXPECT_EQ(agenci.stan(KlientMcp::codex), Stan{Stan::podlaczony});
    // The old text again, so that odlacz meets the form under test and not the one that podlacz
    // has just written.
    zapisz(plik, stary);
    agenci.odlacz(KlientMcp::codex);
    EXPECT_EQ(caly_plik(plik), rozlaczony);
  }
  // No place for an entry, or no TOML.
  for (const std::string& tresc :
       {std::string("[[mcp_servers]]\na = 1\n"), std::string("mcp_servers = 1\n"),
        std::string("a = \"x\n"), std::string("a = \n[b]\n"), std::string("a = [1\n"),
        std::string("a = \"\xFF\"\n"), "a = " + std::string(1'000'000, '[')}) {
    // The last text, a million open brackets, would exhaust the stack of a parser that goes one
    // call deeper for each.
    zapisz(plik, tresc);
    EXPECT_THROW(agenci.podlacz(KlientMcp::codex), BladDoPokazania) << tresc.substr(0, 99);
    EXPECT_EQ(caly_plik(plik), tresc);
  }
}

TEST_F(PodlaczenieTest, AnEntryThatIsNoObjectIsReplacedAndAListOfOthersIsnt) {
  const fs::path plik = katalog / "dom/.cursor/mcp.json";
  zapisz(plik, R"({"mcpServers": {"muravel": "a text", "b": {}}})");
  // An entry is there, but no command can be read from it, so the path is empty. podlacz may
  // replace it, and has to leave its neighbour "b".
  EXPECT_EQ(agenci.stan(KlientMcp::cursor), (Stan{Stan::innaSciezka, ""}));
  agenci.podlacz(KlientMcp::cursor);
  EXPECT_EQ(agenci.stan(KlientMcp::cursor), Stan{Stan::podlaczony});
  EXPECT_TRUE(Json::parse(caly_plik(plik))["mcpServers"].contains("b"));
  // A list has no place for an entry with a name, and turning it into an object would lose what it
  // holds.
  const std::string lista = R"({"mcpServers": [{"name": "b"}]})";
  zapisz(plik, lista);
  EXPECT_THROW(agenci.podlacz(KlientMcp::cursor), BladDoPokazania);
  EXPECT_EQ(caly_plik(plik), lista);
}

TEST_F(PodlaczenieTest, OnlyWhatWontStayIsntConnected) {
  FolderyKlientow prawdziwe = foldery;
  // With this off, the program's own place counts: from the folder for temporary files it may be
  // gone soon, and the entry would point to nothing. The refusal comes before anything is written.
  prawdziwe.probne = false;
  fs::create_directories(katalog / "dom/.cursor");
  const PodlaczenieAgentow rozpakowany(prawdziwe, fs::temp_directory_path() / "x/muravel");
  EXPECT_THROW(rozpakowany.podlacz(KlientMcp::cursor), BladDoPokazania);
  EXPECT_EQ(rozpakowany.stan(KlientMcp::cursor).rodzaj, Stan::niepodlaczony);
  // Who builds it has it there.
  PodlaczenieAgentow(prawdziwe, "/src/build/muravel/muravel").podlacz(KlientMcp::cursor);
  // The text for connecting by hand has to name the same program path as the entries do.
  EXPECT_EQ(Json::parse(agenci.konfiguracjaJSON())["mcpServers"]["muravel"]["command"],
            "/opt/Muravel/muravel");
}

}  // namespace
}  // namespace muravel::interfejs
