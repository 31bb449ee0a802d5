// Programs as the user starts them.
#pragma once
#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QProcess>
#include <QThread>

#include "katalog_probny.h"

namespace muravel {

// One that ends with its object, if not before.
struct Proces : QProcess {
  std::string linia() {
    while (!canReadLine())
      if (!waitForReadyRead(20'000)) return "nothing";
    return readLine().trimmed().toStdString();
  }
  std::string bledy() { return readAllStandardError().toStdString(); }
  int koniec() {
    waitForFinished(20'000);  // says no when it ended before
    return state() == NotRunning ? exitCode() : -1;
  }
  ~Proces() override {
    kill();
    waitForFinished();
  }
};

struct ProcesyTest : testing::Test {
  ProcesyTest() {
    for (const char* nazwa : {"PATH", "LSAN_OPTIONS"})  // the second: leaks that aren't ours
      if (qEnvironmentVariableIsSet(nazwa)) srodowisko.insert(nazwa, qEnvironmentVariable(nazwa));
    for (const char* nazwa : {"HOME", "XDG_RUNTIME_DIR"})
      srodowisko.insert(nazwa, QString::fromStdString(folder.sciezka()));
  }

  std::unique_ptr<Proces> uruchom(const std::string& program, const QStringList& argumenty,
                                  std::function<void()> przed = {}) const {
    auto nowy = std::make_unique<Proces>();
    nowy->setProcessEnvironment(srodowisko);
    if (przed) nowy->setChildProcessModifier(przed);
    nowy->start(QString::fromStdString(program), argumenty);
    return nowy;
  }

  // Five different words, in tones that the tests' models hear.
  QString nagranie() const {
    const QString plik = QString::fromStdString(folder / "talk.wav");
    const QString tony =
        "aevalsrc=sin(2*PI*(500+300*floor((t-1)/0.3))*t)*lt(mod(t-1\\,0.3)\\,0.24)"
        "*between(t\\,1\\,2.49)/2:s=16000:d=5";
    EXPECT_EQ(uruchom("ffmpeg", {"-f", "lavfi", "-i", tony, plik})->koniec(), 0);
    return plik;
  }

  KatalogProbny folder;
  QProcessEnvironment srodowisko;  // all that they get

 private:
  int argc_ = 1;
  char nazwa_[5] = "test";
  char* argv_[2] = {nazwa_, nullptr};
  QCoreApplication aplikacja_{argc_, argv_};
};

}  // namespace muravel
