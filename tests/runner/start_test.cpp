// The real program with a module that tells what it is given.
#include <gmock/gmock.h>
#include <unistd.h>

#include <csignal>

#include "foldery.h"
#include "runner/proces.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;
using testing::AllOf;
using testing::HasSubstr;
using testing::MatchesRegex;

// Every test works on a copy of the program with the module beside it in data, so a test can take
// the module away without touching the built one.
struct Program : ProcesyTest {
  Program() {
    fs::create_directories(folder / "data");
    fs::copy(folder_programu / "muravel", folder / "muravel");
    fs::copy(modul_probny, folder / "data/app.so");
    // Lets Qt run without a screen; the tests that are about a missing display remove it again.
    srodowisko.insert("QT_QPA_PLATFORM", "offscreen");
  }

  auto start(const QStringList& argumenty, std::function<void()> przed = {}) const {
    return uruchom(folder / "muravel", argumenty, std::move(przed));
  }
};

TEST_F(Program, ALaterStartHandsItsArgumentsToTheWindowThatIsThere) {
  const auto pierwszy = start({"a", "", "b c"});
  EXPECT_EQ(pierwszy->linia(), "window [a] [] [b c]");
  // A start without arguments is still announced to the window, as a bare "later".
  EXPECT_EQ(start({})->koniec(), 0);
  EXPECT_EQ(pierwszy->linia(), "later");
  // Ten arguments of 100,000 letters, each with a space and two brackets, make 1,000,030
  // characters after "later", so the line passes a million only if nothing was lost.
  const QString dlugi(100'000, 'x');
  EXPECT_EQ(start(QStringList(10, dlugi))->koniec(), 0);  // more than a socket holds
  EXPECT_GT(pierwszy->linia().size(), 1'000'000);
  // This variable doesn't make the start a test run: the arguments still go to the first window.
  srodowisko.insert("MURAVEL_ORT", "cpu");
  EXPECT_EQ(start({"--otworz-projekt", "", "ż"})->koniec(), 0);
  EXPECT_EQ(pierwszy->linia(), "later [--otworz-projekt] [] [ż]");
}

TEST_F(Program, ATestRunHasAWindowOfItsOwn) {
  const auto pierwszy = start({});
  EXPECT_EQ(pierwszy->linia(), "window");
  // Being set is enough, even to an empty text.
  srodowisko.insert("MURAVEL_JEZYK", "");
  EXPECT_EQ(start({})->linia(), "window");
}

TEST_F(Program, AStartDuringTheClosingOpensTheNextWindow) {
  const auto pierwszy = start({});
  EXPECT_EQ(pierwszy->linia(), "window");
  EXPECT_EQ(start({"close"})->koniec(), 0);
  EXPECT_EQ(pierwszy->linia(), "later [close]");
  EXPECT_EQ(pierwszy->linia(), "closing");
  // Started while the first window is closing: its argument must not be lost with that window but
  // open a new one.
  const auto drugi = start({"b"});
  EXPECT_EQ(drugi->linia(), "window [b]");
  // With no time to wait, this holds only if the first process had ended before the second one
  // showed its window.
  EXPECT_TRUE(pierwszy->waitForFinished(0));
  EXPECT_EQ(pierwszy->exitCode(), 0);
}

TEST_F(Program, AnEndThatTheSystemAsksForIsTheUsersOwn) {
  const auto program = start({});
  EXPECT_EQ(program->linia(), "window");
  program->terminate();
  EXPECT_EQ(program->linia(), "closing");
  EXPECT_EQ(program->linia(), "closed");
  EXPECT_EQ(program->koniec(), 0);
}

// Later starts ended in silence, as if the frozen window had taken their arguments.
TEST_F(Program, AWindowThatDoesNotAnswerIsSpokenOf) {
  const auto pierwszy = start({});
  EXPECT_EQ(pierwszy->linia(), "window");
  ::kill(static_cast<pid_t>(pierwszy->processId()), SIGSTOP);
  // The stopped process still exists but can't react, so this start can neither hand over its
  // argument nor take the other's place.
  const auto drugi = start({"b"});
  drugi->setReadChannel(QProcess::StandardError);
  EXPECT_EQ(drugi->linia(), "muravel runs already, but its window doesn't answer");
}

TEST_F(Program, AKilledWindowIsNotWaitedFor) {
  const auto pierwszy = start({});
  EXPECT_EQ(pierwszy->linia(), "window");
  pierwszy->kill();
  // The old process must be gone before the next start, or the test would depend on timing.
  pierwszy->waitForFinished();
  const auto drugi = start({});
  EXPECT_EQ(drugi->linia(), "window");
  // The new window must also be reachable for later starts, whatever the killed one left behind.
  EXPECT_EQ(start({"c"})->koniec(), 0);
  EXPECT_EQ(drugi->linia(), "later [c]");
}

TEST_F(Program, TheServerHasTheStandardOutputForItselfAndNeedsNoDisplay) {
  srodowisko.remove("QT_QPA_PLATFORM");
  const auto serwer = start({"x", "--mcp"});
  EXPECT_EQ(serwer->koniec(), 0);
  EXPECT_EQ(serwer->readAllStandardOutput(), "the protocol\n");
  // The last argument is added by the program itself. With standard output closed, as in the next
  // case, it is still there but has no number.
  EXPECT_THAT(serwer->bledy(),
              MatchesRegex("server \\[x\\] \\[--mcp\\] \\[--mcp-kanal=[0-9]+\\]\n"));

  const auto niemy = start({"--mcp"}, [] { ::close(STDOUT_FILENO); });
  EXPECT_EQ(niemy->koniec(), 0);
  EXPECT_EQ(niemy->bledy(), "server [--mcp] [--mcp-kanal=]\n");

  const auto bez_bledow = start({"--mcp"}, [] { ::close(STDERR_FILENO); });
  EXPECT_EQ(bez_bledow->koniec(), 0);
  EXPECT_EQ(bez_bledow->readAllStandardOutput(), "the protocol\n");
}

TEST_F(Program, WhatKeepsItFromStartingIsSaidInOneLine) {
  fs::remove(folder / "data/app.so");
  for (const char* tryb : {"--mcp", "--MCP"}) {  // the second one is no server
    const auto proba = start({tryb});
    EXPECT_EQ(proba->koniec(), 1);
    // MatchesRegex has to match the whole text, so this demands exactly one line with its line
    // break.
    EXPECT_THAT(proba->bledy(), AllOf(HasSubstr("data/app.so"), MatchesRegex("[^\n]+\n")));
  }
  srodowisko.remove("QT_QPA_PLATFORM");
  // The module is still missing here, yet the display is what is named, so that is checked first.
  const auto bez_ekranu = start({});
  EXPECT_EQ(bez_ekranu->koniec(), 1);
  EXPECT_THAT(bez_ekranu->bledy(), AllOf(HasSubstr("display"), MatchesRegex("[^\n]+\n")));
}

}  // namespace
}  // namespace muravel
