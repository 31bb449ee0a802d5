#include "interface/bridge/porty.h"

#include <gmock/gmock.h>

#include <QCoreApplication>

namespace muravel::interfejs {
namespace {

using testing::ElementsAre;

// Messages of one byte each that count how many were given back.
struct Poczta {
  Porty porty;
  int zwolnione = 0;

  bool wyslij(std::int64_t port, const std::uint8_t& bajt) {
    return porty.przyjmij(port, {.bajty = &bajt,
                                 .dlugosc = 1,
                                 .zwolnij = [](void* ile) { ++*static_cast<int*>(ile); },
                                 .uchwyt = &zwolnione});
  }
};

constexpr std::uint8_t a = 1, b = 2, c = 3;

TEST(Porty, HandOutMessagesInOrderAndGiveThemBack) {
  Poczta poczta;
  std::vector<int> przyszly;
  const auto zapisz = [&](const WiadomoscRdzenia& w) { przyszly.push_back(w.bajty()[0]); };
  const auto pierwszy = poczta.porty.otworz(zapisz), drugi = poczta.porty.otworz(zapisz);
  EXPECT_TRUE(poczta.wyslij(drugi, a));
  EXPECT_TRUE(poczta.wyslij(pierwszy, b));
  EXPECT_TRUE(poczta.wyslij(drugi, c));
  EXPECT_THAT(przyszly, ElementsAre());
  QCoreApplication::processEvents();
  EXPECT_THAT(przyszly, ElementsAre(1, 2, 3));
  EXPECT_EQ(poczta.zwolnione, 3);
}

TEST(Porty, AClosedPortTakesNothingAndWhatWasUnderWayIsGivenBack) {
  Poczta poczta;
  const auto port = poczta.porty.otworz([](const auto&) { FAIL(); });
  EXPECT_TRUE(poczta.wyslij(port, a));
  poczta.porty.zamknij(port);
  EXPECT_FALSE(poczta.wyslij(port, b));  // stays the sender's
  QCoreApplication::processEvents();
  EXPECT_EQ(poczta.zwolnione, 1);
}

// A dialog that runs its own event loop, opened on an answer, once waited for ever for the next
// one: it had come in the same batch.
TEST(Porty, AReceiverMayWaitForTheNextMessageInAnEventLoopOfItsOwn) {
  Poczta poczta;
  int ostatni = 0;
  const auto port = poczta.porty.otworz([&](const WiadomoscRdzenia& w) {
    ostatni = w.bajty()[0];
    if (ostatni == a)
      while (ostatni != c) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
  });
  for (const auto* bajt : {&a, &b, &c}) poczta.wyslij(port, *bajt);
  QCoreApplication::processEvents();
  EXPECT_EQ(ostatni, c);
}

}  // namespace
}  // namespace muravel::interfejs
