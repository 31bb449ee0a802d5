/*
 * Tests three basics of the interface: what becomes of exceptions from started tasks and from
 * listeners, how a list of listeners bears changes during its own call, and how a moving value
 * turns back. Slyszane gathers the reports in the first two, and poczekaj runs the event loop
 * where time has to pass.
 */
#include <gmock/gmock.h>

#include "interface/poczekaj.h"
#include "interface/podstawy/czas.h"
#include "interface/podstawy/ruch.h"
#include "interface/podstawy/zmiany.h"

namespace muravel::interfejs {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::HasSubstr;

struct Slyszane {  // what is reported while it lives
  // The receivers hold this, so the destructor has to take them away again.
  Slyszane() {
    ustawOdbiorceBledow(
        {[this](const BladDoPokazania& b) { co.push_back("shown: " + b.tekst()); },
         [this](const char*, const std::string& opis) { co.push_back("recorded: " + opis); }});
  }
  ~Slyszane() { ustawOdbiorceBledow({}); }
  std::vector<std::string> co;
};

TEST(Bledy, WhatNobodyCatchesIsShownOrRecorded) {
  Slyszane slyszane;
  Zycie zycie;
  const auto klik = [](std::string co) -> QCoro::Task<> {
    co_await uplyw(Zycie::procesu(), 1ms);
    if (co == "user") throw BladDoPokazania("the disk is full");
    // Leaves no report at all, so three throws give two entries.
    if (co == "gone") throw WolajacyZniknal{};
    throw std::logic_error("ours");
  };
  for (const char* co : {"user", "gone", "fault"}) uruchom(klik(co));
  poczekaj(uplyw(zycie, 20ms));
  EXPECT_THAT(slyszane.co, ElementsAre("shown: the disk is full", "recorded: ours"));
}

TEST(Zmiany, ListenersComeAndGoWhileTheyAreCalled) {
  Slyszane slyszane;
  std::vector<std::string> co;
  auto zmiany = std::make_unique<Zmiany>();
  auto drugi = std::make_unique<Zycie>();
  Zycie zycie;
  // Ends the second listener's life before its turn, so "gone" stays out; "late" joins too late
  // for this round; the throw is recorded and the others still run.
  zmiany->sluchaj(zycie, [&] {
    co.push_back("first");
    drugi.reset();
    zmiany->sluchaj(zycie, [&] { co.push_back("late"); });
    throw std::runtime_error("a listener fails");
  });
  zmiany->sluchaj(*drugi, [&] { co.push_back("gone"); });
  // Destroys the list in the middle of powiadom; "last" is still called after it.
  zmiany->sluchaj(zycie, [&] { zmiany.reset(); });
  zmiany->sluchaj(zycie, [&] { co.push_back("last"); });
  zmiany->powiadom();
  EXPECT_THAT(co, ElementsAre("first", "last"));
  EXPECT_THAT(slyszane.co, ElementsAre("recorded: a listener fails"));
}

TEST(Ruch, GoesFromWhereItIsAndThenTheClockStands) {
  std::vector<double> wartosci;
  Zycie zycie;
  Ruch ruch(0, [&] { wartosci.push_back(ruch.wartosc()); });
  ruch.idz(1, 10s);
  while (ruch.wartosc() == 0) poczekaj(uplyw(zycie, 5ms));
  const double wpol = ruch.wartosc();
  // Turns back in mid-course, from wpol and not from 1, so no reported value may exceed wpol.
  ruch.idz(0, 50ms);
  while (ruch.trwa()) poczekaj(uplyw(zycie, 5ms));
  EXPECT_EQ(ruch.wartosc(), 0);
  EXPECT_LE(*std::ranges::max_element(wartosci), wpol);
  const std::size_t ile = wartosci.size();
  poczekaj(uplyw(zycie, 50ms));
  EXPECT_EQ(wartosci.size(), ile);
}

}  // namespace
}  // namespace muravel::interfejs
