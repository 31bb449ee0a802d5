// The maker's servers on this computer: one that speaks https with a certificate of its own, and
// answers to the letter what a test says. Runs in the event loop of the test.
#pragma once
#include <QSslServer>
#include <QUrl>
#include <map>

namespace muravel::interfejs {

// As long as it lives, all the program's addresses lead here.
class SerwerTls {
 public:
  SerwerTls();
  SerwerTls(const SerwerTls&) = delete;
  SerwerTls& operator=(const SerwerTls&) = delete;
  ~SerwerTls();

  QUrl adres(const QString& sciezka) const;

  // By path. What has none is never answered; an empty one hangs up.
  std::map<QString, QByteArray> odpowiedzi;
  std::vector<QByteArray> zapytania;  // the heads of all that came

 private:
  void obsluz(QSslSocket& klient);

  QSslServer serwer_;
};

QByteArray odpowiedzHttp(const QByteArray& tresc, const char* status = "200 OK",
                         const QByteArray& naglowki = {});

}  // namespace muravel::interfejs
