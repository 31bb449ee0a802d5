// The interface's side against the core's own machinery, with bodies that do what a test needs.
#include "interface/bridge/rdzen.h"

#include <gmock/gmock.h>

#include <latch>

#include "foldery.h"
#include "interface/bridge/wywolania.h"
#include "interface/poczekaj.h"
#include "interface/rdzen_probny.h"
#include "nowy_proces.h"
#include "wspolne/bledy.h"

namespace muravel::interfejs {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::ThrowsMessage;

// Reports the files of the analysis one by one; a mode of "zepsuta" fails after them, and somebody
// still holds its stream.
std::optional<Strumien<Postep>> zapomniany;
void analizuj(std::filesystem::path, NazwaProjektu, OpcjeAnalizy opcje, Strumien<Postep> postep) {
  for (const auto& klip : opcje.klipy) postep.dodaj({.etap = klip});
  if (opcje.tryb != "zepsuta") return;
  zapomniany = postep;
  throw Blad("no sound");
}

std::latch* brama = nullptr;  // koszt_skoku answers when it is open
// Answers with the length of the path, so that each caller can tell its own answer from the
// others.
double koszt_skoku(std::filesystem::path plik) {
  if (plik.empty()) throw Blad("no file");
  if (brama) brama->wait();
  return static_cast<double>(plik.native().size());
}

TEST(Rdzen, StartsOnceAndOnlyWithALibraryOfTheSameFunctions) {
  // A process can start the core once, so this needs one in which nobody has done it yet.
  w_nowym_procesie([] {
    EXPECT_THROW(rdzen::wersjaRdzenia(), std::logic_error);
    BibliotekaRdzenia obca = rdzenProbny();
    // A wrong hash is refused with its value in the message. The failed attempt leaves the way
    // open: the right library is accepted afterwards, and it is the start after that one which is
    // a logic_error.
    obca.content_hash = [] { return 17; };
    EXPECT_THAT([&] { poczekaj(Rdzen::init(obca)); },
                ThrowsMessage<std::runtime_error>(HasSubstr("17")));
    poczekaj(Rdzen::init(rdzenProbny()));
    EXPECT_EQ(rdzen::wersjaRdzenia(), "0.1.0");
    EXPECT_THROW(poczekaj(Rdzen::init(rdzenProbny())), std::logic_error);
  });
}

class Wywolania : public testing::Test {
 protected:
  static void SetUpTestSuite() { uruchomRdzenProbny(); }  // also before each --gtest_repeat
  // A gate left in place would hold up koszt_skoku in the tests that follow.
  void TearDown() override { brama = nullptr; }

  Podstawa<funkcje::analizuj> analiza_{analizuj};
  Podstawa<funkcje::koszt_skoku> koszt_{koszt_skoku};

  // Collects what a stream brings into a list, with the error of its call as the last entry, so
  // that one comparison covers both content and order.
  static QCoro::Task<std::vector<std::string>> etapy(OpcjeAnalizy opcje) {
    std::vector<std::string> wynik;
    auto postepy = rdzen::analizuj(Zycie::procesu(), "a.wav", {"a"}, opcje);
    try {
      while (const auto postep = co_await postepy.nastepny()) wynik.push_back(postep->etap);
    } catch (const BladRdzenia& blad) {
      wynik.push_back(blad.tekst());
    }
    // An item added after the error must not bring the stream back to life.
    if (zapomniany) zapomniany->dodaj({.etap = "too late"});
    zapomniany.reset();
    co_await rdzen::kosztSkoku(Zycie::procesu(), "a");  // until then that has come
    EXPECT_FALSE(co_await postepy.nastepny());          // it stays ended
    co_return wynik;
  }
};

TEST_F(Wywolania, AStreamDeliversItsItemsAndThenTheErrorOfItsCall) {
  EXPECT_THAT(poczekaj(etapy({.klipy = {"a", "b"}})), ElementsAre("a", "b"));
  EXPECT_THAT(poczekaj(etapy({.tryb = "zepsuta", .klipy = {"a"}})), ElementsAre("a", "no sound"));
  EXPECT_THAT(poczekaj(etapy({.tryb = "zepsuta"})), ElementsAre("no sound"));
}

TEST_F(Wywolania, AFailureIsThrownWhereItsAnswerIsAwaited) {
  EXPECT_THAT([] { poczekaj(rdzen::kosztSkoku(Zycie::procesu(), "")); },
              ThrowsMessage<BladRdzenia>("BladRdzenia(no file)"));
  // Nothing is awaited here: this function throws from the call itself.
  EXPECT_THAT([] { rdzen::kotwiceSzczeble({"zadny"}, {}); },
              ThrowsMessage<BladRdzenia>(HasSubstr("nie ma projektu zadny")));
  try {
    rdzen::kotwiceSzczeble({"zadny"}, {});
  } catch (const BladRdzenia& blad) {
    // The kind and the arguments come across with the error, so its description equals that of a
    // Blad made on the spot.
    EXPECT_TRUE(blad.jest(bledy::nie_ma_projektu));
    EXPECT_EQ(blad.opis(), Blad(bledy::nie_ma_projektu, {"zadny"}).opis());
  }
}

// The order of the members is what is tested. zycie_ stands last and is destroyed first, which
// ends the waiting coroutine while slad_ still exists; the guard appends "closed" to it, and only
// then does Slad's destructor copy the text out.
struct Okno {
  struct Slad {  // what the window showed when it ended
    std::string tekst;
    std::string& koncowy;
    ~Slad() { koncowy = tekst; }
  };

  QCoro::Task<> zmierz(std::string plik) {
    const auto sprzatanie = qScopeGuard([this] { slad_.tekst += "closed"; });
    co_await rdzen::kosztSkoku(zycie_, {plik});  // an aggregate's temporary lives on in the wait
    slad_.tekst += "answered, ";
  }

  Slad slad_;
  Zycie zycie_;
};

TEST_F(Wywolania, ACoroutineUnwindsWhileItsOwnerIsStillWhole) {
  static std::latch otwarta(1);  // the call that was dropped may still look at it
  brama = &otwarta;
  std::string slad;
  {
    // The block ends the window while koszt_skoku still waits at the gate, so "answered, " can't
    // have been added.
    Okno okno{{"", slad}};
    uruchom(okno.zmierz("a"));
    std::ignore = rdzen::kosztSkoku(Zycie::procesu(), "dropped at once");
  }
  EXPECT_EQ(slad, "closed");
  otwarta.count_down();
  poczekaj(rdzen::kosztSkoku(Zycie::procesu(), "a"));  // the late answers find nobody
}

TEST_F(Wywolania, AThousandCallsAtOnceEachGetTheirOwnAnswer) {
  const auto wszystkie = []() -> QCoro::Task<double> {
    std::vector<Odpowiedz<double>> odpowiedzi;
    for (std::size_t i = 0; i < 1000; ++i)
      odpowiedzi.push_back(rdzen::kosztSkoku(Zycie::procesu(), std::string(i + 1, 'a')));
    double suma = 0;
    // The path at i has i + 1 letters, so its answer must be i + 1; each match adds 1 to the sum.
    for (std::size_t i = 0; i < 1000; ++i) suma += (co_await odpowiedzi[i]) == i + 1;
    co_return suma;
  };
  EXPECT_EQ(poczekaj(wszystkie()), 1000);
}

TEST(BibliotekaRdzenia, IsLoadedByItsPath) {
  EXPECT_EQ(otworzBiblioteke(folder_programu / "libmuravel_ffi.so").content_hash(), skrot_tresci());
  EXPECT_THAT([&] { otworzBiblioteke(folder_programu / "brak.so"); },
              ThrowsMessage<std::runtime_error>(HasSubstr("brak.so")));
  // A library of another kind is refused too, with its name in the message.
  EXPECT_THAT([&] { otworzBiblioteke(folder_programu / "libonnxruntime.so.1"); },
              ThrowsMessage<std::runtime_error>(HasSubstr("libonnxruntime.so.1")));
}

}  // namespace
}  // namespace muravel::interfejs
