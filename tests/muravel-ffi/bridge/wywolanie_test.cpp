/*
 * Follows a call through the bridge, from argument bytes to the bytes of its reply. Small
 * functions with known bodies are called through wejscie; later tests use the exports and numbers
 * of the real table. A synchronous call returns its reply, while an asynchronous one posts it to a
 * port, where a Skrzynka made before the call collects it. The first byte of a reply tells its
 * kind and the content follows, so most checks compare whole replies. The last tests deal with
 * load and with closing down.
 */
#include "muravel-ffi/src/bridge/wywolanie.h"

#include <gmock/gmock.h>

#include <unistd.h>

#include <cstdlib>
#include <latch>
#include <numeric>
#include <random>
#include <thread>

#include "muravel-ffi/skrzynka.h"
#include "muravel-ffi/src/bridge/pula.h"
#include "muravel-ffi/src/bridge/tablica.h"

namespace muravel {
namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::EndsWith;
using testing::Field;
using testing::HasSubstr;
using testing::StartsWith;
using enum RodzajWiadomosci;
using List = Skrzynka::List;

// Functions like those of the table, with bodies that do what a test needs.
struct dziel : Sygnatura<double(double, double)> {
  static constexpr std::string_view nazwa = "dziel";
  static constexpr TrybWywolania tryb = TrybWywolania::synchroniczna;
};
double cialo_dziel(double a, double b) {
  // b is checked first, so 0/0 is an error too. The second Blad is the cause, with a line break to
  // show how causes are indented.
  if (b == 0) throw Blad("division by zero", Blad("b is 0\nsecond line"));
  // Not a Blad, so the bridge replies with a panic, kind 3.
  if (a == 0) throw std::logic_error("nothing to divide");
  return a / b;
}

struct licz : Sygnatura<void(std::int32_t, Strumien<LiniaMcp>)> {
  static constexpr std::string_view nazwa = "licz";
  static constexpr TrybWywolania tryb = TrybWywolania::asynchroniczna;
};
void cialo_licz(std::int32_t ile, Strumien<LiniaMcp> linie) {
  for (std::int32_t i = 0; i < ile; ++i) linie.dodaj({std::to_string(i)});
  // With -1 the loop adds nothing, so the stream ends without items before the error is sent.
  if (ile < 0) throw Blad("less than nothing");
}

// The first call about "a" lasts until one about "b" was made.
struct notuj : Sygnatura<void(IdProjektu, std::int32_t)> {
  static constexpr std::string_view nazwa = "notuj";
  static constexpr TrybWywolania tryb = TrybWywolania::kolejna;
};
// A latch can't be set again; emplace() makes a new one for each run of the test.
std::optional<std::latch> drugi_projekt;
std::vector<std::int32_t> notatki;  // no lock: only calls about "a" touch them, one at a time
void cialo_notuj(IdProjektu projekt, std::int32_t i) {
  // Must run while the first call about "a" still waits, so the two need different threads.
  if (projekt.tekst == "b") return drugi_projekt->count_down();
  drugi_projekt->wait();
  notatki.push_back(i);
}

// The callee is told the size of the buffer and how much of it is written: two doubles with zapas
// 40 give 56 and 16. The spare bytes are zeros.
Bajty wolaj_dziel(const Bajty& argumenty, std::size_t zapas = 0) {
  Bajty wszystkie = argumenty;
  wszystkie.resize(argumenty.size() + zapas);
  return odbierz(wywolaj_synchronicznie(wejscie<dziel, cialo_dziel>, bufor(wszystkie),
                                        static_cast<std::int32_t>(wszystkie.size()),
                                        static_cast<std::int32_t>(argumenty.size())));
}

void wolaj_licz(std::int64_t port, const Bajty& argumenty) {
  const auto ile = static_cast<std::int32_t>(argumenty.size());
  wywolaj_asynchronicznie(wejscie<licz, cialo_licz>, port, bufor(argumenty), ile, ile);
}

// Skips the kind and reads the text alone; descriptions of the error that may follow it are left
// unread.
std::string tekst(const Bajty& odpowiedz) {
  return Czytelnik(std::span(odpowiedz).subspan(1)).czytaj<std::string>();
}

TEST(Wywolanie, RepliesWithTheResultAnErrorOrAPanic) {
  EXPECT_EQ(wolaj_dziel(bajty(3.0, 2.0)), odpowiedz(wynik, bajty(1.5)));
  EXPECT_EQ(wolaj_dziel(bajty(3.0, 2.0), 40), odpowiedz(wynik, bajty(1.5)));  // a half-used buffer
  // A single cause gets no number, and its further lines are indented like its first.
  EXPECT_EQ(wolaj_dziel(bajty(1.0, 0.0)),
            odpowiedz(blad, bajty(std::string("division by zero\n\nCaused by:\n    b is 0\n"
                                              "    second line"))));
  const Bajty o = wolaj_dziel(bajty(0.0, 1.0));
  EXPECT_EQ(o.at(0), 3);
  EXPECT_THAT(tekst(o), StartsWith("nothing to divide"));
}

TEST(Wywolanie, AnErrorGoesOnWithItsKindsWhereTheyAreWanted) {
  const Bajty sam_tekst = wolaj_dziel(bajty(1.0, 0.0));
  // The switch outlasts the call. Left on, it would lengthen the error replies that other tests
  // compare byte by byte.
  opisuj_bledy(true);
  const Bajty opisany = wolaj_dziel(bajty(1.0, 0.0));
  opisuj_bledy(false);
  Bajty oczekiwany = sam_tekst;
  const Bajty opis =
      bajty(std::vector<OpisBledu>{{"", "division by zero", {}}, {"", "b is 0\nsecond line", {}}});
  // The descriptions come after the unchanged text, outermost error first, so a reader that wants
  // only the text can stop there.
  oczekiwany.insert(oczekiwany.end(), opis.begin(), opis.end());
  EXPECT_EQ(opisany, oczekiwany);
  EXPECT_EQ(wolaj_dziel(bajty(1.0, 0.0)), sam_tekst);
}

TEST(Wywolanie, ABodyNeverRunsOnArgumentsThatDontFit) {
  const auto wolaj = [](const Bajty& a, std::size_t zapas) {
    const Bajty o = wolaj_dziel(a, zapas);
    EXPECT_EQ(o.at(0), 3);
    return tekst(o);
  };
  // One double is 8 bytes, and the second has nothing left to read.
  EXPECT_THAT(wolaj(bajty(1.0), 0), HasSubstr("ends too early"));
  // The buffer has room for both doubles, but only 8 bytes are written; the zeros behind them must
  // not pass for b.
  EXPECT_THAT(wolaj(bajty(1.0), 8), AllOf(HasSubstr("8 "), HasSubstr("16 ")));
  // The bool is a 17th byte that no parameter reads. Leftovers are refused as well.
  EXPECT_THAT(wolaj(bajty(1.0, 1.0, true), 0), AllOf(HasSubstr("17 "), HasSubstr("16 ")));
  // No buffer and negative lengths still bring a reply, not a crash.
  EXPECT_EQ(odbierz(wywolaj_synchronicznie(wejscie<dziel, cialo_dziel>, nullptr, -1, -1)).at(0), 3);
}

TEST(Wywolanie, SeveralCausesAreNumbered) {
  const Blad blad("a", Blad("b", Blad("c\nd")));
  // From two causes on they are numbered, and further lines align with the text after the number:
  // seven spaces before "d".
  EXPECT_EQ(tekst_bledu(blad), "a\n\nCaused by:\n    0: b\n    1: c\n       d");
  // A byte that isn't UTF-8 is replaced, so the text can always be read as such.
  EXPECT_EQ(tekst_bledu(Blad("a\xFF")), "a\uFFFD");
}

TEST(Wywolanie, AStreamClosesBeforeItsCallReplies) {
  Skrzynka skrzynka;
  wolaj_licz(1, bajty(std::int32_t{2}, std::string("-7")));
  // The order is the point: items, then the end on the stream's port, then the reply on the call's
  // own. Whoever has the reply knows that no item is still to come.
  EXPECT_THAT(skrzynka.listy(4),
              ElementsAre(List{-7, odpowiedz(wynik, bajty(LiniaMcp{"0"}))},
                          List{-7, odpowiedz(wynik, bajty(LiniaMcp{"1"}))},
                          List{-7, odpowiedz(koniec)}, List{1, odpowiedz(wynik)}));
  // A plus sign is accepted in a port. The stream is closed before an error reply too.
  wolaj_licz(2, bajty(std::int32_t{-1}, std::string("+7")));
  EXPECT_THAT(skrzynka.listy(2),
              ElementsAre(List{7, odpowiedz(koniec)},
                          List{2, odpowiedz(blad, bajty(std::string("less than nothing")))}));
  // "7a" is no port, so the body doesn't run: the first message is already the reply on 3, not an
  // item.
  wolaj_licz(3, bajty(std::int32_t{1}, std::string("7a")));
  EXPECT_THAT(skrzynka.listy(1), ElementsAre(Field(&List::port, 3)));
}

TEST(Wywolanie, CallsAboutOneProjectWaitTheirTurn) {
  drugi_projekt.emplace(1);
  notatki.clear();
  Skrzynka skrzynka;
  const auto wolaj = [](const char* projekt, std::int32_t i) {
    const Bajty argumenty = bajty(IdProjektu{projekt}, i);
    const auto ile = static_cast<std::int32_t>(argumenty.size());
    wywolaj_asynchronicznie(wejscie<notuj, cialo_notuj>, i, bufor(argumenty), ile, ile);
  };
  std::vector<std::int32_t> kolejno(1000);
  std::iota(kolejno.begin(), kolejno.end(), 0);
  for (const std::int32_t i : kolejno) wolaj("a", i);
  // The first call about "a" waits for this one. If the others about "a" each held a thread
  // meanwhile instead of queueing, none might be left for "b" and the test would hang.
  wolaj("b", 0);
  // Waiting for all 1001 replies also makes it right to read notatki without a lock: no body is
  // writing any more.
  skrzynka.listy(1001);
  EXPECT_EQ(notatki, kolejno);
}

TEST(Most, AnswersByNumber) {
  // Function 93 takes no arguments: with 0 bytes written it answers, with 1 that byte is left over
  // and gives a panic.
  const auto wersja = [](std::int32_t zapisane) {
    return odbierz(bridge_dispatch_sync(93, bridge_buffer_new(8), 8, zapisane));
  };
  EXPECT_EQ(wersja(0), odpowiedz(wynik, bajty(std::string("0.1.0"))));
  EXPECT_EQ(wersja(1).at(0), 3);

  Skrzynka skrzynka;
  bridge_dispatch_async(11, 5, bridge_buffer_new(0), 0, 0);
  EXPECT_THAT(skrzynka.listy(1), ElementsAre(List{5, odpowiedz(wynik)}));
  EXPECT_THAT(tekst(wersja(1)), EndsWith("<disabled>"));  // after init_app

  EXPECT_DEATH(bridge_dispatch_sync(8, bridge_buffer_new(0), 0, 0), "unreachable code");
  // 11 has just replied as an asynchronous call. Asked for in the wrong way, it ends the process
  // instead of replying.
  EXPECT_DEATH(bridge_dispatch_sync(11, bridge_buffer_new(0), 0, 0), "unreachable code");
}

TEST(Most, AGrownBufferKeepsItsBytesAndAddsZeros) {
  std::uint8_t* bufor = bridge_buffer_new(0);
  ASSERT_NE(bufor, nullptr);
  bufor = bridge_buffer_resize(bufor, 0, 2);
  bufor[0] = 1, bufor[1] = 2;
  bufor = bridge_buffer_resize(bufor, 2, 4);
  // The caller passes the old length, here 2: that many bytes are kept and the two new ones are
  // zero.
  EXPECT_THAT(std::vector(bufor, bufor + 4), ElementsAre(1, 2, 0, 0));
  EXPECT_NE(bridge_buffer_resize(bufor, 4, 0), nullptr);
}

TEST(Most, RandomBytesAsArgumentsDoNoHarm) {
  Skrzynka skrzynka;
  // A fixed seed, so a failure comes back with the same bytes.
  std::mt19937 los(1);
  for (int numer = 0; numer <= 112; ++numer) {
    for (int proba = 0; proba < 300; ++proba) {
      // Mostly small values: counts that seem right get far into the arguments.
      Bajty argumenty(1 + los() % 200);
      // In turn any byte, 0 to 3, and 0 or 1.
      const int gorna = proba % 3 == 0 ? 256 : proba % 3 == 1 ? 4 : 2;
      for (auto& bajt : argumenty) bajt = los() % gorna;
      const auto ile = static_cast<std::int32_t>(argumenty.size());
      // Looked up first, because a dispatch by a number without a row of that kind ends the
      // process.
      if (znajdz_wejscie(numer, TrybWywolania::synchroniczna)) {
        EXPECT_FALSE(odbierz(bridge_dispatch_sync(numer, bufor(argumenty), ile, ile)).empty());
      } else if (znajdz_wejscie(numer, TrybWywolania::asynchroniczna)) {
        bridge_dispatch_async(numer, numer, bufor(argumenty), ile, ile);
        skrzynka.listy(1);
      }
    }
  }
}

TEST(Most, AThousandCallsAtOnceEachGetTheirReply) {
  Skrzynka skrzynka;
  {
    // The threads are joined at the end of this block, so every call has been made before the
    // counting starts.
    std::vector<std::jthread> watki;
    for (int watek = 0; watek < 10; ++watek)
      watki.emplace_back([watek] {
        for (int i = 0; i < 100; ++i) {
          // Reply ports run from 1000 to 1999, one per call. Stream ports are only 0 to 99, each
          // shared by ten threads.
          wolaj_licz(1000 + watek * 100 + i, bajty(std::int32_t{1}, std::to_string(i)));
          wolaj_dziel(bajty(1.0, 0.0));
        }
      });
  }
  std::map<std::int64_t, int> naPort;
  // Each of the 1000 calls sends three messages: an item, the end and the reply.
  for (const List& list : skrzynka.listy(3000)) ++naPort[list.port];
  for (int i = 0; i < 1000; ++i) EXPECT_EQ(naPort[1000 + i], 1);
  for (int i = 0; i < 100; ++i) EXPECT_EQ(naPort[i], 20);  // an item and the end, ten times
}

TEST(Most, WhatComesAfterTheInterfaceIsDropped) {
  // Static because the lambda has to become a plain function pointer and so can't capture; set to
  // 0 apart for repeated runs.
  static int przyszlo;
  przyszlo = 0;
  // Two users of the bridge: the message after the first shutdown still arrives, the one after the
  // second doesn't, which leaves the count at 1.
  const ZamkniecieMostu pierwsze = bridge_shutdown_callback(), drugie = bridge_shutdown_callback();
  bridge_store_post_message([](std::int64_t, const WiadomoscMostu*) {
    ++przyszlo;
    return false;
  });
  pierwsze();
  wyslij(1, wiadomosc(wynik));
  drugie();
  wyslij(1, wiadomosc(wynik));
  EXPECT_EQ(przyszlo, 1);
}

// Closing the program during an analysis crashed it: the destructors of ONNX Runtime ran while its
// threads were at work.
TEST(Most, AnExitDuringWorkRunsNoDestructors) {
  const auto wyjdz = [] {
    // If this handler ran, the process would end with 1; the expected 3 shows that it didn't.
    std::atexit([] { std::_Exit(1); });  // a library's
    // Keeps a thread of the pool busy during the exit: pause() doesn't return by itself.
    pula_mostu().dodaj([] { ::pause(); });
    bridge_shutdown_callback()();
    std::exit(3);
  };
  GTEST_FLAG_SET(death_test_style, "threadsafe");  // a forked pool has no threads and hangs
  EXPECT_EXIT(wyjdz(), testing::ExitedWithCode(3), "");
}

}  // namespace
}  // namespace muravel
