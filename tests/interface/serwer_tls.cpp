/*
 * Runs an https server on this computer for tests and points the addresses the program uses at it
 * while a SerwerTls lives. The constructor listens first, because the port it gets goes into each
 * address, and then overwrites adresy(), with the server's own certificate in the trusted list. A
 * connection goes to obsluz, which waits for the whole request, records it and writes the bytes a
 * test stored for its path. The destructor puts back the addresses that prawdziwe() kept.
 */
#include "interface/serwer_tls.h"

#include <gtest/gtest.h>
#include <openssl/pem.h>
#include <openssl/x509.h>

#include <QRegularExpression>
#include <QSslConfiguration>
#include <QSslKey>
#include <memory>

#include "interface/stan/uslugi/adresy.h"

namespace muravel::interfejs {
namespace {

template <class T, auto zwolnij>
struct Zwalniacz {
  void operator()(T* co) const { zwolnij(co); }
};
template <class T, auto zwolnij>
using Wlasny = std::unique_ptr<T, Zwalniacz<T, zwolnij>>;

template <class F>
QByteArray pem(F&& zapisz) {
  const Wlasny<BIO, BIO_free> pamiec(BIO_new(BIO_s_mem()));
  zapisz(pamiec.get());
  char* tekst = nullptr;
  // The pointer leads into memory that pamiec owns, so the bytes are copied into the QByteArray
  // before pamiec frees it.
  const long dlugosc = BIO_get_mem_data(pamiec.get(), &tekst);
  return {tekst, dlugosc};
}

struct Tozsamosc {
  QSslKey klucz;
  QSslCertificate certyfikat;
};

// For "localhost", signed by itself, good for today.
Tozsamosc nowaTozsamosc() {
  const Wlasny<EVP_PKEY, EVP_PKEY_free> klucz(EVP_EC_gen("P-256"));
  const Wlasny<X509, X509_free> c(X509_new());
  // Versions count from zero in a certificate: 2 means X.509 v3.
  X509_set_version(c.get(), 2);
  ASN1_INTEGER_set(X509_get_serialNumber(c.get()), 1);
  X509_gmtime_adj(X509_getm_notBefore(c.get()), -86'400);
  X509_gmtime_adj(X509_getm_notAfter(c.get()), 86'400);
  X509_set_pubkey(c.get(), klucz.get());
  X509_NAME* const nazwa = X509_get_subject_name(c.get());
  X509_NAME_add_entry_by_txt(nazwa, "CN", MBSTRING_ASC,
                             reinterpret_cast<const unsigned char*>("localhost"), -1, -1, 0);
  X509_set_issuer_name(c.get(), nazwa);
  X509_sign(c.get(), klucz.get(), EVP_sha256());
  return {QSslKey(pem([&](BIO* b) {
                    PEM_write_bio_PrivateKey(b, klucz.get(), nullptr, nullptr, 0, nullptr, nullptr);
                  }),
                  QSsl::Ec),
          QSslCertificate(pem([&](BIO* b) { PEM_write_bio_X509(b, c.get()); }))};
}

// Keeps the addresses of the first call, so that call has to come before adresy() is overwritten;
// later calls return the same copy.
const Adresy& prawdziwe() {
  static const Adresy przedtem = adresy();
  return przedtem;
}

}  // namespace

SerwerTls::SerwerTls() {
  static const Tozsamosc tozsamosc = nowaTozsamosc();
  QSslConfiguration tls = QSslConfiguration::defaultConfiguration();
  tls.setPrivateKey(tozsamosc.klucz);
  tls.setLocalCertificate(tozsamosc.certyfikat);
  serwer_.setSslConfiguration(tls);
  EXPECT_TRUE(serwer_.listen(QHostAddress::LocalHost));
  QObject::connect(&serwer_, &QTcpServer::pendingConnectionAvailable, &serwer_, [this] {
    while (auto* const klient = static_cast<QSslSocket*>(serwer_.nextPendingConnection())) {
      QObject::connect(klient, &QSslSocket::readyRead, klient, [this, klient] { obsluz(*klient); });
      // The request may have come before readyRead was connected, and no signal would follow for
      // it.
      obsluz(*klient);
    }
  });
  prawdziwe();
  adresy() = {.aktualizacje = adres("/appcast-windows.xml"),
              .kluczAktualizacji = adresy().kluczAktualizacji,
              .stan = adres("/stan.json"),
              .konto = adres(""),
              .prywatnosc = adres("/prywatnosc"),
              .zaufane = {tozsamosc.certyfikat}};
}

SerwerTls::~SerwerTls() { adresy() = prawdziwe(); }

QUrl SerwerTls::adres(const QString& sciezka) const {
  return QUrl(QString("https://localhost:%1%2").arg(serwer_.serverPort()).arg(sciezka));
}

void SerwerTls::obsluz(QSslSocket& klient) {
  // Peeking leaves a partial request in the socket, so the next readyRead sees it from its
  // beginning.
  const QByteArray zapytanie = klient.peek(1 << 20);
  const qsizetype koniecNaglowkow = zapytanie.indexOf("\r\n\r\n");
  static const QRegularExpression dlugosc("content-length: (\\d+)",
                                          QRegularExpression::CaseInsensitiveOption);
  const qsizetype tresci = dlugosc.match(zapytanie).captured(1).toLongLong();
  // With the blank line at 100 and a body of 20 bytes, 124 are needed; without a content-length
  // the body counts as 0.
  if (koniecNaglowkow < 0 || zapytanie.size() < koniecNaglowkow + 4 + tresci) return;
  klient.readAll();
  zapytania.push_back(zapytanie);
  const QString sciezka = zapytanie.split(' ').value(1).split('?').value(0);
  const auto odpowiedz = odpowiedzi.find(sciezka);
  if (odpowiedz == odpowiedzi.end()) return;
  klient.write(odpowiedz->second);
  klient.disconnectFromHost();
}

// Each of naglowki must end with its own \r\n, as the blank line follows them directly.
QByteArray odpowiedzHttp(const QByteArray& tresc, const char* status, const QByteArray& naglowki) {
  return QByteArray("HTTP/1.1 ") + status +
         "\r\nConnection: close\r\nContent-Length: " + QByteArray::number(tresc.size()) + "\r\n" +
         naglowki + "\r\n" + tresc;
}

}  // namespace muravel::interfejs
