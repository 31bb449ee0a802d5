// The interface's side against the core's own machinery, with bodies that do what a test needs.
#include "interface/bridge/rdzen.h"

#include <gmock/gmock.h>

#include <latch>

#include "foldery.h"
#include "interface/bridge/wywolania.h"
#include "interface/poczekaj.h"
#include "muravel-ffi/src/bridge/wywolanie.h"
#include "nowy_proces.h"

namespace muravel {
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
double koszt_skoku(std::filesystem::path plik) {
  if (plik.empty()) throw Blad("no file");
  if (brama) brama->wait();
  return static_cast<double>(plik.native().size());
}

BibliotekaRdzenia rdzenProbny() {
  return {.opis = "test",
          .dispatch_async =
              [](std::int32_t numer, std::int64_t port, std::uint8_t* bufor, std::int32_t rozmiar,
                 std::int32_t zapisane) {
                const auto wolaj = [&](const Wejscie& funkcja) {
                  wywolaj_asynchronicznie(funkcja, port, bufor, rozmiar, zapisane);
                };
                if (numer == funkcje::analizuj::numer)
                  wolaj(wejscie<funkcje::analizuj, analizuj>);
                else if (numer == funkcje::koszt_skoku::numer)
                  wolaj(wejscie<funkcje::koszt_skoku, koszt_skoku>);
                else
                  bridge_dispatch_async(numer, port, bufor, rozmiar, zapisane);
              },
          .dispatch_sync = bridge_dispatch_sync,
          .content_hash = bridge_content_hash,
          .buffer_new = bridge_buffer_new,
          .free_sync_result = bridge_free_sync_result,
          .store_post_message = bridge_store_post_message,
          .init_host_api = bridge_init_host_api,
          .shutdown_callback = bridge_shutdown_callback};
}

TEST(Rdzen, StartsOnceAndOnlyWithALibraryOfTheSameFunctions) {
  w_nowym_procesie([] {
    EXPECT_THROW(rdzen::wersjaRdzenia(), std::logic_error);
    BibliotekaRdzenia obca = rdzenProbny();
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
  static void SetUpTestSuite() {  // also before each --gtest_repeat
    [[maybe_unused]] static const bool gotowy = (poczekaj(Rdzen::init(rdzenProbny())), true);
  }
  void TearDown() override { brama = nullptr; }

  static QCoro::Task<std::vector<std::string>> etapy(OpcjeAnalizy opcje) {
    std::vector<std::string> wynik;
    auto postepy = rdzen::analizuj(qApp, "a.wav", {"a"}, opcje);
    try {
      while (const auto postep = co_await postepy.nastepny()) wynik.push_back(postep->etap);
    } catch (const BladRdzenia& blad) {
      wynik.push_back(blad.tekst());
    }
    if (zapomniany) zapomniany->dodaj({.etap = "too late"});
    zapomniany.reset();
    co_await rdzen::kosztSkoku(qApp, "a");      // until then that has come
    EXPECT_FALSE(co_await postepy.nastepny());  // it stays ended
    co_return wynik;
  }
};

TEST_F(Wywolania, AStreamDeliversItsItemsAndThenTheErrorOfItsCall) {
  EXPECT_THAT(poczekaj(etapy({.klipy = {"a", "b"}})), ElementsAre("a", "b"));
  EXPECT_THAT(poczekaj(etapy({.tryb = "zepsuta", .klipy = {"a"}})), ElementsAre("a", "no sound"));
  EXPECT_THAT(poczekaj(etapy({.tryb = "zepsuta"})), ElementsAre("no sound"));
}

TEST_F(Wywolania, AFailureIsThrownWhereItsAnswerIsAwaited) {
  EXPECT_THAT([] { poczekaj(rdzen::kosztSkoku(qApp, "")); },
              ThrowsMessage<BladRdzenia>("BladRdzenia(no file)"));
  EXPECT_THAT([] { rdzen::kotwiceSzczeble({"zadny"}, {}); },
              ThrowsMessage<BladRdzenia>(HasSubstr("nie ma projektu zadny")));
}

struct Okno : QObject {
  QCoro::Task<> zmierz(std::shared_ptr<int> krok) {
    co_await rdzen::kosztSkoku(this, "a");
    *krok = 1;
  }
};

TEST_F(Wywolania, ACoroutineWhoseCallerHasGoneUnwinds) {
  std::latch otwarta(1);
  brama = &otwarta;
  const auto krok = std::make_shared<int>(0);
  auto okno = std::make_unique<Okno>();
  okno->zmierz(krok);
  std::ignore = rdzen::kosztSkoku(qApp, "dropped at once");
  okno.reset();
  EXPECT_EQ(krok.use_count(), 2);  // the coroutine still waits
  otwarta.count_down();
  while (krok.use_count() > 1) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
  EXPECT_EQ(*krok, 0);
}

TEST_F(Wywolania, AThousandCallsAtOnceEachGetTheirOwnAnswer) {
  const auto wszystkie = []() -> QCoro::Task<double> {
    std::vector<Odpowiedz<double>> odpowiedzi;
    for (std::size_t i = 0; i < 1000; ++i)
      odpowiedzi.push_back(rdzen::kosztSkoku(qApp, std::string(i + 1, 'a')));
    double suma = 0;
    for (std::size_t i = 0; i < 1000; ++i) suma += (co_await odpowiedzi[i]) == i + 1;
    co_return suma;
  };
  EXPECT_EQ(poczekaj(wszystkie()), 1000);
}

TEST(BibliotekaRdzenia, IsLoadedByItsPath) {
  EXPECT_EQ(otworzBiblioteke(folder_programu / "libmuravel_ffi.so").content_hash(), skrot_tresci());
  EXPECT_THAT([&] { otworzBiblioteke(folder_programu / "brak.so"); },
              ThrowsMessage<std::runtime_error>(HasSubstr("brak.so")));
  EXPECT_THAT([&] { otworzBiblioteke(folder_programu / "libonnxruntime.so.1"); },
              ThrowsMessage<std::runtime_error>(HasSubstr("libonnxruntime.so.1")));
}

}  // namespace
}  // namespace muravel
