/*
 * Settles which process of a program keeps its window: a start either takes the lock in the folder
 * or sends its arguments as one string of bytes through the socket beside it. Both are tried in
 * turn until one gives a result. The process that stays listens on that socket, unpacks what a
 * connection brought once the sender has hung up, and hands it to the callback.
 */
#include "runner/przekazanie.h"

#include <QLocalSocket>
#include <chrono>
#include <thread>

namespace muravel {

std::string zapakuj(const Argumenty& argumenty) {
  std::string bajty;
  for (const std::string& argument : argumenty) bajty.append(argument).push_back('\0');
  return bajty;
}

Argumenty rozpakuj(std::string_view bajty) {
  Argumenty wynik;
  // Bytes after the last zero are dropped, so an argument that was cut off isn't taken for a whole
  // one. The bytes "a", 0, 0 give "a" and an empty argument.
  for (std::size_t koniec; (koniec = bajty.find('\0')) != std::string_view::npos;
       bajty.remove_prefix(koniec + 1))
    wynik.emplace_back(bajty.substr(0, koniec));
  return wynik;
}

Przekazanie zostan_albo_przekaz(const std::filesystem::path& folder, const Argumenty& argumenty) {
  using namespace std::chrono_literals;
  const std::string bajty = zapakuj(argumenty);
  // The lock is tried anew in each round, as its holder may end while this start waits.
  for (int proba = 0; proba < 100; ++proba) {
    if (zajmij_do_konca_procesu(folder / "blokada")) return Przekazanie::nikogo;
    const Przekazanie wynik = przekaz(folder / gniazdo_okna, bajty);
    if (wynik != Przekazanie::nikogo) return wynik;
    std::this_thread::sleep_for(100ms);
  }
  return Przekazanie::nikogo;  // better a second window than none
}

std::unique_ptr<QLocalServer> sluchaj(const std::filesystem::path& folder,
                                      std::function<void(Argumenty)> odbierz) {
  const QString sciezka = QString::fromStdString((folder / gniazdo_okna).string());
  QLocalServer::removeServer(sciezka);  // left by a program that was killed
  auto serwer = std::make_unique<QLocalServer>();
  serwer->setSocketOptions(QLocalServer::UserAccessOption);
  QObject::connect(serwer.get(), &QLocalServer::newConnection, [zrodlo = serwer.get(), odbierz] {
    while (QLocalSocket* const polaczenie = zrodlo->nextPendingConnection()) {
      if (!ten_sam_uzytkownik(static_cast<int>(polaczenie->socketDescriptor()))) {
        polaczenie->abort();
        continue;
      }
      QObject::connect(polaczenie, &QLocalSocket::disconnected, [polaczenie, odbierz] {
        polaczenie->deleteLater();
        odbierz(rozpakuj(polaczenie->readAll().toStdString()));
      });
    }
  });
  serwer->listen(sciezka);
  return serwer;
}

}  // namespace muravel
