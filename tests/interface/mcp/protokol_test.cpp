/*
 * Feeds lines of JSON-RPC to the protocol and compares the lines it sends back, as whole text
 * where the exact form matters. The fixture plays both neighbours: it is the tool set that the
 * protocol calls, and the callback that takes the protocol's output appends to wyslane. A tool
 * call stays suspended until a test hands a result to its entry in trwajace, so the tests choose
 * when and in what order calls finish. What is sent after odpowiedzi has returned is read from
 * wyslane directly.
 */
#include "interface/mcp/protokol.h"

#include <gmock/gmock.h>

#include "interface/poczekaj.h"
#include "interface/podstawy/czas.h"

namespace muravel::interfejs {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

// Tools that answer when the test says so.
struct ProtokolTest : testing::Test, ZestawNarzedzi {
  struct Trwajace {
    std::string nazwa;
    Json argumenty;
    std::shared_ptr<Wywolanie> wywolanie;
    Odbior<WynikNarzedzia> wynik;
  };

  // The arguments come by value because the coroutine can outlive the statement that called it. As
  // the body is a coroutine, the exception for "broken" travels inside the task and comes out
  // where that is awaited. The copy of wynik in trwajace is the one a test calls daj on to let the
  // call go on.
  QCoro::Task<WynikNarzedzia> wywolaj(std::string nazwa, Json argumenty,
                                      std::shared_ptr<Wywolanie> wywolanie) override {
    if (nazwa == "broken") throw std::runtime_error("a bug");
    const Odbior<WynikNarzedzia> wynik(zycie);
    trwajace.push_back({nazwa, argumenty, wywolanie, wynik});
    co_return co_await wynik;
  }

  // Clears what was sent before, so that a test sees just the answers to this line. The return
  // value is a copy: the answer of a call that finishes later lands in wyslane alone.
  std::vector<std::string> odpowiedzi(const std::string& linia) {
    wyslane.clear();
    protokol.przyjmij(linia);
    return wyslane;
  }

  std::vector<Trwajace> trwajace;
  std::vector<std::string> wyslane;
  Zycie zycie;
  // Declared last and so destroyed first: its callback writes to wyslane, which has to exist until
  // then.
  Protokol protokol{[this](const std::string& linia) { wyslane.push_back(linia); }, *this};
};

TEST_F(ProtokolTest, AnswersEachMessageOnALineOfItsOwn) {
  const std::string pusty = R"("result":{}})";
  // Ids come back as they were sent, be it 0, 7.5 or "7". The batch with a 3 between two pings
  // gives two lines, not an array, and nothing for the 3. A tool that throws still yields a
  // result, with isError set, while an unknown method or a missing tool name is a JSON-RPC error.
  const std::pair<const char*, std::vector<std::string>> przypadki[] = {
      {R"({"jsonrpc":"2.0","id":0,"method":"ping"})", {R"({"jsonrpc":"2.0","id":0,)" + pusty}},
      {R"({"id":7.5,"method":"ping"})", {R"({"jsonrpc":"2.0","id":7.5,)" + pusty}},
      {R"([{"id":"7","method":"ping"},3,{"id":8,"method":"ping"}])",
       {R"({"jsonrpc":"2.0","id":"7",)" + pusty, R"({"jsonrpc":"2.0","id":8,)" + pusty}},
      {R"({"id":1,"method":"resources/list"})",
       {R"({"jsonrpc":"2.0","id":1,"result":{"resources":[]}})"}},
      {R"({"id":1,"method":"do/it"})",
       {R"({"jsonrpc":"2.0","id":1,"error":{"code":-32601,"message":"Method not found: do/it"}})"}},
      {R"({"id":3,"method":"tools/call","params":{"name":5}})",
       {R"({"jsonrpc":"2.0","id":3,"error":{"code":-32602,"message":"Missing tool name"}})"}},
      {R"({"id":3,"method":"tools/call","params":{"name":"broken"}})",
       {R"({"jsonrpc":"2.0","id":3,"result":{"content":[{"type":"text","text":)"
        R"("Internal error: a bug"}],"isError":true}})"}},
      {"{\"id\":",
       {R"({"jsonrpc":"2.0","id":null,"error":{"code":-32700,"message":"Parse error"}})"}},
      // Nobody asked for an answer.
      {R"({"method":"notifications/initialized"})", {}},
      {R"({"method":"ping"})", {}},
      {R"({"id":1,"result":{}})", {}},
      {"42", {}},
      {"[]", {}},
  };
  for (const auto& [linia, oczekiwane] : przypadki) EXPECT_EQ(odpowiedzi(linia), oczekiwane);

  // It once ended the server: there wasn't enough stack to copy it.
  constexpr std::size_t ile = 200'000;
  // The brackets are balanced, so it is the depth alone that has to bring the parse error.
  EXPECT_THAT(odpowiedzi("{\"method\":\"ping\",\"id\":" + std::string(ile, '[') +
                         std::string(ile, ']') + "}"),
              ElementsAre(HasSubstr("Parse error")));
}

TEST_F(ProtokolTest, SpeaksTheClientsVersion) {
  // zadana is raw JSON and goes into the line as it is, so a number can stand where a version
  // string belongs.
  const auto wersja = [&](const std::string& zadana) {
    const auto linie =
        odpowiedzi(R"({"id":1,"method":"initialize","params":{"protocolVersion":)" + zadana + "}}");
    return Json::parse(linie.at(0))["result"]["protocolVersion"].get<std::string>();
  };
  EXPECT_EQ(wersja(R"("2025-03-26")"), "2025-03-26");
  EXPECT_EQ(wersja(R"("1999-01-01")"), "2025-11-25");
  EXPECT_EQ(wersja("5"), "2025-11-25");
  const Json wynik = Json::parse(odpowiedzi(R"({"id":1,"method":"initialize"})").at(0))["result"];
  EXPECT_THAT(wynik["instructions"].get<std::string>(),
              testing::AllOf(StartsWith("Muravel is a local AI video editor"),
                             HasSubstr("\n\nWorkflow:\n1. muravel_status.\n"),
                             testing::EndsWith("and what changed.")));
}

TEST_F(ProtokolTest, ToolsRunSideBySide) {
  EXPECT_THAT(odpowiedzi(R"({"id":1,"method":"tools/call","params":{"name":"a"}})"), ElementsAre());
  // The string "1" is another id than the number 1 of the call that is still running.
  EXPECT_THAT(odpowiedzi(R"({"id":"1","method":"tools/call",
                             "params":{"name":"b","arguments":{"x":[1]}}})"),
              ElementsAre());
  EXPECT_EQ(trwajace.at(1).argumenty, Json({{"x", {1}}}));
  // Finished in reverse: answers follow completion, not arrival, and each has to carry its own
  // call's id. The true in the next line becomes isError.
  trwajace[1].wynik.daj({"second"});
  trwajace[0].wynik.daj({"first", true});
  EXPECT_THAT(wyslane,
              ElementsAre(R"({"jsonrpc":"2.0","id":"1","result":)"
                          R"({"content":[{"type":"text","text":"second"}],"isError":false}})",
                          R"({"jsonrpc":"2.0","id":1,"result":)"
                          R"({"content":[{"type":"text","text":"first"}],"isError":true}})"));
}

TEST_F(ProtokolTest, ACancelledCallIsNeverAnswered) {
  odpowiedzi(R"({"id":1,"method":"tools/call",
                 "params":{"name":"a","_meta":{"progressToken":0}}})");
  odpowiedzi(R"({"id":"1","method":"tools/call","params":{"name":"b"}})");
  // No call has the id 9, so this changes nothing. The next line names the number 1 and must leave
  // the call "1" running.
  odpowiedzi(R"({"method":"notifications/cancelled","params":{"requestId":9}})");
  odpowiedzi(R"({"method":"notifications/cancelled","params":{"requestId":1}})");
  EXPECT_TRUE(trwajace[0].wywolanie->anulowane());
  EXPECT_FALSE(trwajace[1].wywolanie->anulowane());
  // The tool goes on after its cancellation. Its progress, although the call brought a token, and
  // its result must both be dropped.
  trwajace[0].wywolanie->zglos("late", 1);
  trwajace[0].wynik.daj({"late"});
  EXPECT_THAT(wyslane, ElementsAre());
  trwajace[1].wynik.daj({"fine"});
  EXPECT_THAT(wyslane, ElementsAre(HasSubstr("fine")));
}

TEST_F(ProtokolTest, ProgressOnlyGrows) {
  odpowiedzi(R"({"id":1,"method":"tools/call",
                 "params":{"name":"a","_meta":{"progressToken":"t"}}})");
  std::vector<double> postepy;
  // A share is sent as a percentage with one decimal: 0.4267 gives 42.7. The repeated value and
  // the smaller 0.1 still have to give larger numbers, and 1.5 ends at 100.
  for (const double ulamek : {0.4267, 0.4267, 0.1, 1.5}) {
    trwajace[0].wywolanie->zglos("cutting", ulamek);
    postepy.push_back(Json::parse(wyslane.back())["params"]["progress"]);
  }
  EXPECT_THAT(wyslane.back(), StartsWith(R"({"jsonrpc":"2.0","method":"notifications/progress",)"
                                         R"("params":{"progressToken":"t","progress":100.0,)"));
  EXPECT_EQ(postepy.front(), 42.7);
  // With less_equal, equal neighbours count as unsorted, so the numbers must grow strictly. A
  // report that sent nothing would show here too, as the line before it would be read twice.
  EXPECT_TRUE(std::ranges::is_sorted(postepy, std::less_equal()));

  odpowiedzi(R"({"id":2,"method":"tools/call","params":{"name":"b"}})");
  trwajace[1].wywolanie->zglos("nobody asked", 0.5);
  EXPECT_THAT(wyslane, ElementsAre());
}

}  // namespace
}  // namespace muravel::interfejs
