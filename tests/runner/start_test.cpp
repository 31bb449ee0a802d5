// The real program with a module that tells what it is given.
#include <gmock/gmock.h>
#include <unistd.h>

#include <QCoreApplication>
#include <QProcess>

#include "foldery.h"
#include "katalog_probny.h"

namespace muravel {
namespace {

namespace fs = std::filesystem;
using testing::AllOf;
using testing::HasSubstr;
using testing::MatchesRegex;

class Program : public testing::Test {
 protected:
  Program() {
    fs::create_directories(folder_ / "data");
    fs::copy(folder_programu / "muravel", folder_ / "muravel");
    fs::copy(modul_probny, folder_ / "data/app.so");
    for (const char* nazwa : {"PATH", "HOME"})
      srodowisko_.insert(nazwa, qEnvironmentVariable(nazwa));
    srodowisko_.insert("QT_QPA_PLATFORM", "offscreen");
    srodowisko_.insert("XDG_RUNTIME_DIR", QString::fromStdString(folder_.sciezka()));
  }

  struct Start : QProcess {
    std::string linia() {
      while (!canReadLine())
        if (!waitForReadyRead(20'000)) return "nothing";
      return readLine().trimmed().toStdString();
    }
    std::string bledy() { return readAllStandardError().toStdString(); }
    int koniec() { return waitForFinished(20'000) ? exitCode() : -1; }
    ~Start() override {
      kill();
      waitForFinished();
    }
  };

  std::unique_ptr<Start> start(const QStringList& argumenty, const QByteArrayList& zmienne = {},
                               std::function<void()> przed = {}) {
    auto nowy = std::make_unique<Start>();
    QProcessEnvironment srodowisko = srodowisko_;
    for (const QByteArray& zmienna : zmienne) srodowisko.insert(zmienna, "");
    nowy->setProcessEnvironment(srodowisko);
    if (przed) nowy->setChildProcessModifier(przed);
    nowy->start(QString::fromStdString((folder_ / "muravel").string()), argumenty);
    return nowy;
  }

  KatalogProbny folder_;
  QProcessEnvironment srodowisko_;

 private:
  int argc_ = 1;
  char nazwa_[5] = "test";
  char* argv_[2] = {nazwa_, nullptr};
  QCoreApplication aplikacja_{argc_, argv_};
};

TEST_F(Program, ALaterStartHandsItsArgumentsToTheWindowThatIsThere) {
  const auto pierwszy = start({"a", "", "b c"});
  EXPECT_EQ(pierwszy->linia(), "window [a] [] [b c]");
  EXPECT_EQ(start({})->koniec(), 0);
  EXPECT_EQ(pierwszy->linia(), "later");
  const QString dlugi(100'000, 'x');
  EXPECT_EQ(start(QStringList(10, dlugi))->koniec(), 0);  // more than a socket holds
  EXPECT_GT(pierwszy->linia().size(), 1'000'000);
  EXPECT_EQ(start({"--otworz-projekt", "", "ż"}, {"MURAVEL_ORT"})->koniec(), 0);
  EXPECT_EQ(pierwszy->linia(), "later [--otworz-projekt] [] [ż]");
}

TEST_F(Program, ATestRunHasAWindowOfItsOwn) {
  const auto pierwszy = start({});
  EXPECT_EQ(pierwszy->linia(), "window");
  EXPECT_EQ(start({}, {"MURAVEL_JEZYK"})->linia(), "window");
}

TEST_F(Program, AStartDuringTheClosingOpensTheNextWindow) {
  const auto pierwszy = start({});
  EXPECT_EQ(pierwszy->linia(), "window");
  EXPECT_EQ(start({"close"})->koniec(), 0);
  EXPECT_EQ(pierwszy->linia(), "later [close]");
  EXPECT_EQ(pierwszy->linia(), "closing");
  const auto drugi = start({"b"});
  EXPECT_EQ(drugi->linia(), "window [b]");
  EXPECT_TRUE(pierwszy->waitForFinished(0));
  EXPECT_EQ(pierwszy->exitCode(), 0);
}

TEST_F(Program, AnEndThatTheSystemAsksForIsTheUsersOwn) {
  const auto program = start({});
  EXPECT_EQ(program->linia(), "window");
  program->terminate();
  EXPECT_EQ(program->linia(), "closing");
  EXPECT_EQ(program->koniec(), 0);
}

TEST_F(Program, AKilledWindowIsNotWaitedFor) {
  const auto pierwszy = start({});
  EXPECT_EQ(pierwszy->linia(), "window");
  pierwszy->kill();
  pierwszy->waitForFinished();
  const auto drugi = start({});
  EXPECT_EQ(drugi->linia(), "window");
  EXPECT_EQ(start({"c"})->koniec(), 0);
  EXPECT_EQ(drugi->linia(), "later [c]");
}

TEST_F(Program, TheServerHasTheStandardOutputForItselfAndNeedsNoDisplay) {
  srodowisko_.remove("QT_QPA_PLATFORM");
  const auto serwer = start({"x", "--mcp"});
  EXPECT_EQ(serwer->koniec(), 0);
  EXPECT_EQ(serwer->readAllStandardOutput(), "the protocol\n");
  EXPECT_THAT(serwer->bledy(),
              MatchesRegex("server \\[x\\] \\[--mcp\\] \\[--mcp-kanal=[0-9]+\\]\n"));

  const auto niemy = start({"--mcp"}, {}, [] { ::close(STDOUT_FILENO); });
  EXPECT_EQ(niemy->koniec(), 0);
  EXPECT_EQ(niemy->bledy(), "server [--mcp] [--mcp-kanal=]\n");

  const auto bez_bledow = start({"--mcp"}, {}, [] { ::close(STDERR_FILENO); });
  EXPECT_EQ(bez_bledow->koniec(), 0);
  EXPECT_EQ(bez_bledow->readAllStandardOutput(), "the protocol\n");
}

TEST_F(Program, WhatKeepsItFromStartingIsSaidInOneLine) {
  fs::remove(folder_ / "data/app.so");
  for (const char* tryb : {"--mcp", "--MCP"}) {  // the second one is no server
    const auto proba = start({tryb});
    EXPECT_EQ(proba->koniec(), 1);
    EXPECT_THAT(proba->bledy(), AllOf(HasSubstr("data/app.so"), MatchesRegex("[^\n]+\n")));
  }
  srodowisko_.remove("QT_QPA_PLATFORM");
  const auto bez_ekranu = start({});
  EXPECT_EQ(bez_ekranu->koniec(), 1);
  EXPECT_THAT(bez_ekranu->bledy(), AllOf(HasSubstr("display"), MatchesRegex("[^\n]+\n")));
}

}  // namespace
}  // namespace muravel
