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
  std::vector<std::string> kopie() const {
    std::vector<std::string> wynik;
    for (const auto& wpis : fs::directory_iterator(katalog / "kopie"))
      wynik.push_back(caly_plik(wpis.path()));
    return wynik;
  }

  KatalogProbny katalog;
  const FolderyKlientow foldery{katalog / "dom", katalog / "roaming", katalog / "local",
                                katalog / "kopie", true};
  const PodlaczenieAgentow agenci{foldery, "/opt/Muravel/muravel"};
};

TEST_F(PodlaczenieTest, ConnectsEachInstalledClientAndNoOther) {
  for (const KlientMcp klient : klienciMcp)
    EXPECT_EQ(agenci.stan(klient).rodzaj, Stan::brakKlienta);
  for (const char* folder : {"dom/.claude", "dom/.codex", "dom/.cursor", "dom/.codeium/windsurf",
                             "roaming/Code/User", "local/Packages/Claude_x1"})
    fs::create_directories(katalog / folder);
  for (const KlientMcp klient : klienciMcp) {
    SCOPED_TRACE(nazwa(klient));
    EXPECT_EQ(agenci.stan(klient), Stan{Stan::niepodlaczony});
    agenci.podlacz(klient);
    EXPECT_EQ(agenci.stan(klient), Stan{Stan::podlaczony});
    const PodlaczenieAgentow inna(foldery, "/home/x/it's\\here/muravel");
    EXPECT_EQ(inna.stan(klient), (Stan{Stan::innaSciezka, "/opt/Muravel/muravel"}));
    inna.podlacz(klient);
    EXPECT_EQ(agenci.stan(klient), (Stan{Stan::innaSciezka, "/home/x/it's\\here/muravel"}));
    agenci.odlacz(klient);
    EXPECT_EQ(agenci.stan(klient), Stan{Stan::niepodlaczony});
  }
}

TEST_F(PodlaczenieTest, KeepsWhatOthersWroteAndWhoMayReadIt) {
  const fs::path plik = katalog / "dom/.claude.json";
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
  EXPECT_EQ(fs::status(plik).permissions(), fs::perms::owner_read | fs::perms::owner_write);
  EXPECT_THAT(kopie(), testing::ElementsAre(stary));
  for (int i = 0; i < 7; ++i) agenci.odlacz(KlientMcp::claudeCode);
  EXPECT_LE(kopie().size(), 5);
}

TEST_F(PodlaczenieTest, WhatCantBeReadStaysToTheByte) {
  for (const char* tresc : {"[1]", "{\"a\": ", "{} // mine", "{\"a\": \"\xFF\"}"}) {
    const fs::path plik = katalog / "dom/.cursor/mcp.json";
    zapisz(plik, tresc);
    EXPECT_EQ(agenci.stan(KlientMcp::cursor).rodzaj, Stan::nieczytelny) << tresc;
    EXPECT_THROW(agenci.podlacz(KlientMcp::cursor), BladPodlaczenia);
    EXPECT_THROW(agenci.odlacz(KlientMcp::cursor), BladPodlaczenia);
    EXPECT_EQ(caly_plik(plik), tresc);
  }
}

TEST_F(PodlaczenieTest, EditsTomlLineByLine) {
  const fs::path plik = katalog / "dom/.codex/config.toml";
  zapisz(plik,
         "# mine\r\nmodel = 'x'\r\n[mcp_servers.muravel]\r\ncommand = \"/a\\\\b\"\r\n"
         "[mcp_servers.muravel.env]\r\nA = 1\r\n[other]\r\nb = 2\r\n\r\n\r\n");
  EXPECT_EQ(agenci.stan(KlientMcp::codex), (Stan{Stan::innaSciezka, "/a\\b"}));
  for (int i = 0; i < 2; ++i) agenci.podlacz(KlientMcp::codex);
  EXPECT_EQ(caly_plik(plik),
            "# mine\r\nmodel = 'x'\r\n[other]\r\nb = 2\r\n\r\n[mcp_servers.muravel]\r\n"
            "command = '/opt/Muravel/muravel'\r\nargs = [\"--mcp\"]\r\n");

  zapisz(plik, "[ mcp_servers.\"muravel\" ] # by hand\ncommand = '/a'\n");
  EXPECT_EQ(agenci.stan(KlientMcp::codex), (Stan{Stan::innaSciezka, "/a"}));
  agenci.odlacz(KlientMcp::codex);
  EXPECT_EQ(caly_plik(plik), "\n");
}

TEST_F(PodlaczenieTest, ABuildIsntConnected) {
  FolderyKlientow prawdziwe = foldery;
  prawdziwe.probne = false;
  fs::create_directories(katalog / "dom/.cursor");
  const PodlaczenieAgentow budowany(prawdziwe, "/src/build/muravel/muravel");
  EXPECT_THROW(budowany.podlacz(KlientMcp::cursor), BladPodlaczenia);
  EXPECT_EQ(budowany.stan(KlientMcp::cursor).rodzaj, Stan::niepodlaczony);
  EXPECT_FALSE(PodlaczenieAgentow(prawdziwe, "/opt/muravel").miejsceTymczasowe());
  EXPECT_EQ(Json::parse(agenci.konfiguracjaJSON())["mcpServers"]["muravel"]["command"],
            "/opt/Muravel/muravel");
}

}  // namespace
}  // namespace muravel::interfejs
