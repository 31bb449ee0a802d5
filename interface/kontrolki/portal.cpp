/*
 * Asks the desktop's portal over D-Bus for files or a folder and hands the answer back through
 * coroutines. zapytajPortal checks the version of the FileChooser interface, then opens dialogs
 * through pokazDialog until one yields a final answer. The method call only starts a dialog; the
 * user's choice comes later as a Response signal on that dialog's own request path. A lost
 * connection, an error reply or a portal that leaves the bus ends in nullopt, a cancelled dialog
 * in an empty list.
 */
#include "interface/kontrolki/portal.h"

#include <QDBusArgument>
#include <QDBusError>
#include <QDBusMessage>
#include <QDBusMetaType>
#include <QDBusPendingCallWatcher>
#include <QDBusServiceWatcher>
#include <QDBusVariant>
#include <QFileInfo>
#include <QGuiApplication>
#include <QUrl>
#include <QWidget>

#include "interface/kontrolki/odpowiedz_portalu.h"
#include "interface/podstawy/czas.h"

namespace muravel::interfejs {
namespace {

using Co = PytanieOPliki::Co;
using Wybor = std::optional<QStringList>;

const QString usluga = "org.freedesktop.portal.Desktop", obiekt = "/org/freedesktop/portal/desktop",
              okienko = "org.freedesktop.portal.FileChooser",
              prosba = "org.freedesktop.portal.Request";

// Extensions as the portal takes them: a name, and patterns of kind 0.
using Wzor = std::pair<uint, QString>;
using Filtr = std::pair<QString, QList<Wzor>>;

// A reply and a failure, such as a timeout, come out the same way, as one message, so callers look
// at its type or let its arguments default.
Odbior<QDBusMessage> zawolaj(Zycie& zycie, const QDBusConnection& magistrala,
                             const QDBusMessage& co, std::chrono::milliseconds najdluzej) {
  Odbior<QDBusMessage> odpowiedz(zycie);
  if (!magistrala.isConnected()) {  // such a call would never end
    odpowiedz.daj(QDBusMessage::createError(QDBusError::Disconnected, {}));
    return odpowiedz;
  }
  auto* const czeka =
      new QDBusPendingCallWatcher(magistrala.asyncCall(co, static_cast<int>(najdluzej.count())));
  // The lambda keeps its own copy of odpowiedz, as this function has returned by the time the
  // reply comes.
  QObject::connect(czeka, &QDBusPendingCallWatcher::finished, czeka, [=] {
    czeka->deleteLater();
    odpowiedz.daj(czeka->reply());
  });
  return odpowiedz;
}

// 0: there is none.
QCoro::Task<uint> wersjaOkienka(Zycie& zycie, QDBusConnection magistrala) {
  QDBusMessage pytanie =
      QDBusMessage::createMethodCall(usluga, obiekt, "org.freedesktop.DBus.Properties", "Get");
  pytanie << okienko << "version";
  // Some portals never start, and nobody would wait for them before every dialog.
  const QDBusMessage wersja =
      co_await zawolaj(zycie, magistrala, pytanie, std::chrono::milliseconds(3000));
  // An error reply has no variant in front, so each conversion falls back to its default and the
  // result is 0.
  co_return wersja.arguments().value(0).value<QDBusVariant>().variant().toUInt();
}

QVariantMap opcje(const PytanieOPliki& pytanie, const QString& znak) {
  // D-Bus can marshal the nested filter types only once they are registered; the static does it on
  // the first call, inner types first.
  [[maybe_unused]] static const bool typy =
      (qDBusRegisterMetaType<Wzor>(), qDBusRegisterMetaType<QList<Wzor>>(),
       qDBusRegisterMetaType<Filtr>(), qDBusRegisterMetaType<QList<Filtr>>(), true);
  QVariantMap wynik{{"handle_token", znak},
                    {"multiple", pytanie.co == Co::wiele},
                    {"directory", pytanie.co == Co::folder}};
  // The portal takes the folder as bytes that end in a null, not as a string.
  if (!pytanie.skad.empty())
    wynik["current_folder"] = QByteArray::fromStdString(pytanie.skad.string()).append('\0');
  if (pytanie.co == Co::nowy) wynik["current_name"] = pytanie.nazwa;
  QList<Wzor> wzory;
  for (const QString& rozszerzenie : pytanie.rozszerzenia)
    wzory << Wzor(0, "*." + rozszerzenie) << Wzor(0, "*." + rozszerzenie.toUpper());
  if (!wzory.isEmpty())
    wynik["filters"] = QVariant::fromValue(QList<Filtr>{{pytanie.opisRozszerzen, wzory}});
  return wynik;
}

// One dialog, which goes when nobody waits for it any more.
class Dialog {
 public:
  // The path must be the one the portal derives from the caller's bus name and the token: :1.42
  // and muravel1 end in /request/1_42/muravel1. Listening starts here, before the dialog is asked
  // for, so that a quick Response isn't missed.
  Dialog(Zycie& zycie, const QDBusConnection& magistrala, const QString& znak)
      : magistrala_(magistrala),
        sciezka_(obiekt + "/request/" + magistrala.baseService().mid(1).replace('.', '_') + "/" +
                 znak),
        wybor_(zycie),
        portal_(usluga, magistrala, QDBusServiceWatcher::WatchForUnregistration) {
    odpowiedz_.odbierz = [this](uint koniec, const QVariantMap& wynik) {
      QStringList pliki;
      for (const QString& adres : wynik["uris"].toStringList())
        if (const QUrl plik(adres); plik.isLocalFile()) pliki << plik.toLocalFile();
      zakoncz(koniec == OdpowiedzPortalu::wybrano        ? Wybor(pliki)
              : koniec == OdpowiedzPortalu::zrezygnowano ? Wybor(QStringList())
                                                         : std::nullopt);
    };
    magistrala_.connect({}, sciezka_, prosba, "Response", &odpowiedz_,
                        SLOT(przyjmij(uint, QVariantMap)));
    // A portal that has left the bus will send no Response, and the wait would never end.
    QObject::connect(&portal_, &QDBusServiceWatcher::serviceUnregistered, &portal_,
                     [this] { zakoncz({}); });
  }
  ~Dialog() {
    if (trwa_) magistrala_.send(QDBusMessage::createMethodCall(usluga, sciezka_, prosba, "Close"));
  }

  // Clearing trwa_ keeps the destructor from closing a request that has already ended.
  void zakoncz(Wybor wybor) {
    trwa_ = false;
    wybor_.daj(std::move(wybor));
  }
  const Odbior<Wybor>& wybor() const { return wybor_; }

 private:
  QDBusConnection magistrala_;
  QString sciezka_;
  Odbior<Wybor> wybor_;
  OdpowiedzPortalu odpowiedz_;
  QDBusServiceWatcher portal_;
  bool trwa_ = true;
};

QCoro::Task<Wybor> pokazDialog(Zycie& zycie, QString rodzic, PytanieOPliki pytanie,
                               QDBusConnection magistrala) {
  // A fresh number for each dialog keeps a late Response to one from reaching another.
  static int numer = 0;
  const QString znak = "muravel" + QString::number(++numer);
  Dialog dialog(zycie, magistrala, znak);
  QDBusMessage otworz = QDBusMessage::createMethodCall(
      usluga, obiekt, okienko, pytanie.co == Co::nowy ? "SaveFile" : "OpenFile");
  otworz << rodzic << pytanie.tytul << opcje(pytanie, znak);
  // This reply only says that the request was taken; the 25 seconds don't limit the user. After an
  // error no Response will come, so the dialog ends here with nothing.
  const QDBusMessage przyjeta =
      co_await zawolaj(zycie, magistrala, otworz, std::chrono::seconds(25));
  if (przyjeta.type() == QDBusMessage::ErrorMessage) dialog.zakoncz({});
  co_return co_await dialog.wybor();
}

}  // namespace

QCoro::Task<std::optional<QStringList>> zapytajPortal(Zycie& zycie, const QWidget* okno,
                                                      PytanieOPliki pytanie,
                                                      QDBusConnection magistrala) {
  // Built before the first co_await, after which okno isn't used any more.
  const QString rodzic = QGuiApplication::platformName() == "xcb"
                             ? "x11:" + QString::number(okno->window()->winId(), 16)
                             : QString();
  constexpr uint znaFoldery = 3;
  if (co_await wersjaOkienka(zycie, magistrala) < (pytanie.co == Co::folder ? znaFoldery : 1))
    co_return std::nullopt;
  for (;;) {
    Wybor wybor = co_await pokazDialog(zycie, rodzic, pytanie, magistrala);
    if (!wybor || wybor->isEmpty() || pytanie.co != Co::nowy) co_return wybor;
    QString& plik = wybor->front();
    // A name without the extension gets it: with png, photo becomes photo.png, while photo.PNG
    // stays.
    const QString koncowka = "." + pytanie.rozszerzenia.value(0);
    if (plik.endsWith(koncowka, Qt::CaseInsensitive)) co_return wybor;
    plik += koncowka;
    const QFileInfo calyPlik(plik);
    if (!calyPlik.exists()) co_return wybor;
    // The dialog asks before it replaces a file, but of this one it didn't know.
    pytanie.nazwa = calyPlik.fileName();
    pytanie.skad = calyPlik.path().toStdString();
  }
}

}  // namespace muravel::interfejs
