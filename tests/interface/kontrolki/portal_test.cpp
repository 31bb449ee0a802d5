// The desktop's file dialog, played by a portal on a bus of its own.
#include "interface/kontrolki/portal.h"

#include <gmock/gmock.h>

#include <QProcess>
#include <QtDBus/QDBusArgument>
#include <QtDBus/QDBusMessage>
#include <QtDBus/QDBusObjectPath>
#include <QtDBus/QDBusVariant>
#include <QtDBus/QDBusVirtualObject>
#include <fstream>

#include "interface/okno_probne.h"
#include "interface/poczekaj.h"
#include "katalog_probny.h"

namespace muravel::interfejs {
namespace {

using testing::ElementsAre;
using testing::Optional;
using Co = PytanieOPliki::Co;

// One prepared answer: koniec is the result code, where 0 brings files, 1 means cancelled and 2
// means failed, and adresy holds the file URIs.
struct Odpowiedz {
  uint koniec = 0;
  QStringList adresy = {};
};

// Plays the portal's side of the conversation. A Get is answered at once; any other call is taken
// for a question about files, noted in pytania and answered with the next entry of odpowiedzi. A
// test must therefore queue one entry for each dialog it expects.
class PortalProbny : public QDBusVirtualObject {
 public:
  QString introspect(const QString&) const override { return {}; }
  bool handleMessage(const QDBusMessage& m, const QDBusConnection& magistrala) override {
    if (m.member() == "Get")
      return magistrala.send(m.createReply(QVariant::fromValue(QDBusVariant(3u))));
    const auto opcje = qdbus_cast<QVariantMap>(m.arguments().at(2));
    pytania.push_back((m.member() + " " + opcje["current_name"].toString()).toStdString());
    // The request's path follows from the caller's bus name and token: ":1.42" with token "t" ends
    // in "1_42/t". The caller can work it out beforehand and listen there in time.
    const QString prosba = "/org/freedesktop/portal/desktop/request/" +
                           m.service().mid(1).replace('.', '_') + "/" +
                           opcje["handle_token"].toString();
    // The reply comes first, and the Response signal right behind it. Whoever subscribed only
    // after reading the reply could miss the signal.
    magistrala.send(m.createReply(QVariant::fromValue(QDBusObjectPath(prosba))));
    QDBusMessage koniec =
        QDBusMessage::createSignal(prosba, "org.freedesktop.portal.Request", "Response");
    const Odpowiedz odpowiedz = odpowiedzi.takeFirst();
    koniec << odpowiedz.koniec << QVariantMap{{"uris", odpowiedz.adresy}};
    return magistrala.send(koniec);
  }

  QList<Odpowiedz> odpowiedzi;
  std::vector<std::string> pytania;
};

struct Portal : testing::Test {
  Portal() {
    // A private bus for each test, whose address is the first line the daemon prints.
    demon.start("dbus-daemon", {"--session", "--nofork", "--print-address"});
    EXPECT_TRUE(demon.waitForReadyRead());
    adres = QString::fromUtf8(demon.readLine()).trimmed();
  }
  ~Portal() override {
    // QtDBus keeps connections by name for the whole process. Without this the next test would get
    // the old connection, to a bus that is gone.
    for (const char* kto : {"program", "portal"}) QDBusConnection::disconnectFromBus(kto);
    demon.kill();
    demon.waitForFinished();
  }
  // Kept apart from the constructor so that a test can first ask while no portal is running. The
  // object is registered before the service name, so it is there once the name appears.
  void otworz() {
    QDBusConnection magistrala = QDBusConnection::connectToBus(adres, "portal");
    EXPECT_TRUE(magistrala.registerVirtualObject("/org/freedesktop/portal/desktop", &portal));
    EXPECT_TRUE(magistrala.registerService("org.freedesktop.portal.Desktop"));
  }
  std::optional<QStringList> zapytaj(PytanieOPliki pytanie) {
    return poczekaj(zapytajPortal(zycie, &okno, std::move(pytanie),
                                  QDBusConnection::connectToBus(adres, "program")));
  }

  QProcess demon;
  QString adres;
  PortalProbny portal;
  Zycie zycie;
  OknoProbne okno;
};

TEST_F(Portal, AnswersWithWhatWasChosen) {
  // No answer at all differs from an empty list, which means that the user cancelled.
  EXPECT_EQ(zapytaj({}), std::nullopt);  // there is none
  otworz();
  portal.odpowiedzi = {{0, {"file:///a%20b/%C5%82.mov", "file:///c.wav"}}, {1}, {2}};
  const PytanieOPliki pytanie{
      .co = Co::wiele, .opisRozszerzen = "Recordings", .rozszerzenia = {"mov", "wav"}};
  // URIs come back as plain paths: %20 is a space and %C5%82 the two UTF-8 bytes of ł.
  EXPECT_THAT(zapytaj(pytanie), Optional(ElementsAre(QString("/a b/ł.mov"), QString("/c.wav"))));
  EXPECT_THAT(zapytaj(pytanie), Optional(QStringList()));
  EXPECT_EQ(zapytaj(pytanie), std::nullopt);
}

// Somebody types "talk", and there is a talk.mp4.
TEST_F(Portal, AsksAboutTheFileThatWillReallyBeWritten) {
  const KatalogProbny folder;
  const auto adres = [&](const char* nazwa) {
    return QUrl::fromLocalFile(QString::fromStdString(folder / nazwa)).toString();
  };
  std::ofstream(folder / "talk.mp4") << "x";
  otworz();
  // "new" becomes new.mp4, which doesn't exist, so one question is enough. "talk" becomes
  // talk.mp4, which does, so the dialog is opened again with that name and the third entry
  // confirms it.
  portal.odpowiedzi = {{0, {adres("new")}}, {0, {adres("talk")}}, {0, {adres("talk.mp4")}}};
  const PytanieOPliki pytanie{.co = Co::nowy, .rozszerzenia = {"mp4"}, .nazwa = "a.mp4"};
  EXPECT_THAT(zapytaj(pytanie), Optional(ElementsAre(QString::fromStdString(folder / "new.mp4"))));
  EXPECT_THAT(zapytaj(pytanie), Optional(ElementsAre(QString::fromStdString(folder / "talk.mp4"))));
  EXPECT_THAT(portal.pytania, ElementsAre("SaveFile a.mp4", "SaveFile a.mp4", "SaveFile talk.mp4"));
}

}  // namespace
}  // namespace muravel::interfejs
