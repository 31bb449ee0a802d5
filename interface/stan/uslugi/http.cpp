/*
 * Turns one request of Qt's network classes into something a coroutine can wait for. `zapytaj`
 * creates a `Wymiana`, which checks the address, sends the request and listens to the reply's
 * signals until `koniec_` gets its result: null for a whole answer, otherwise the exception to
 * throw. A single timer, `limit_`, is set anew as the exchange moves from connecting to waiting to
 * receiving. When the coroutine ends, the `Wymiana` goes with it and the reply is aborted.
 */
#include "interface/stan/uslugi/http.h"

#include <fmt/format.h>

#include <QCoreApplication>
#include <QHostAddress>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QSslConfiguration>

#include "interface/podstawy/czas.h"
#include "interface/stan/uslugi/adresy.h"
#include "wspolne/wersja.h"

namespace muravel::interfejs {
namespace {

// Ends just before the application, which its thread needs.
QNetworkAccessManager& siec() {
  static QNetworkAccessManager* siec = nullptr;
  // Made at the first question, when the application already exists.
  if (!siec) {
    siec = new QNetworkAccessManager;
    qAddPostRoutine([] { delete std::exchange(siec, nullptr); });
  }
  return *siec;
}

bool naTymKomputerze(const QString& host) {
  return host == "localhost" || QHostAddress(host).isLoopback();
}

// Holds for the first address and, through `przekieruj`, for each one that a GET is sent on to.
bool wolno(const QUrl& adres) {
  return adres.isValid() && !adres.host().isEmpty() &&
         (adres.scheme() == "https" || (adres.scheme() == "http" && naTymKomputerze(adres.host())));
}

QNetworkRequest zapytanie(const PytanieHttp& pytanie) {
  if (!wolno(pytanie.adres))
    throw BladHttp("not an address to ask: " + pytanie.adres.toDisplayString().toStdString());

  QNetworkRequest wynik(pytanie.adres);
  // A POST doesn't follow redirects: the 3xx comes back as the answer, and the content goes
  // nowhere else. A GET waits at each redirect until `przekieruj` allows it.
  wynik.setAttribute(QNetworkRequest::RedirectPolicyAttribute,
                     pytanie.json ? QNetworkRequest::ManualRedirectPolicy
                                  : QNetworkRequest::UserVerifiedRedirectPolicy);
  wynik.setMaximumRedirectsAllowed(5);
  wynik.setAttribute(QNetworkRequest::Http2AllowedAttribute, false);  // it hides when it connects
  wynik.setAttribute(QNetworkRequest::CookieLoadControlAttribute, QNetworkRequest::Manual);
  wynik.setAttribute(QNetworkRequest::CookieSaveControlAttribute, QNetworkRequest::Manual);
  wynik.setRawHeader("accept-encoding", "identity");  // what is counted is what arrives
  wynik.setRawHeader("accept-language", "*");         // else the user's
  wynik.setRawHeader(
      "user-agent",
      fmt::format("Muravel/{} ({}; Windows)", wersja_programu, numer_wydania).c_str());
  if (pytanie.json) {
    wynik.setHeader(QNetworkRequest::ContentTypeHeader, "application/json; charset=utf-8");
    // The device that is posted is sequential and can't tell its size, so the length must be given
    // here.
    wynik.setHeader(QNetworkRequest::ContentLengthHeader, pytanie.json->size());
    // Otherwise Qt would copy the sequential device into a buffer of its own, which it could send
    // again, and `Jednorazowa` would be of no use.
    wynik.setAttribute(QNetworkRequest::DoNotBufferUploadDataAttribute, true);
  }
  // Set after the fixed headers, so a caller's header of the same name replaces them.
  for (const auto& [nazwa, wartosc] : pytanie.naglowki) wynik.setRawHeader(nazwa, wartosc);
  if (!adresy().zaufane.isEmpty()) {
    // Starts from the default configuration, so these authorities are added to the usual ones and
    // don't replace them.
    QSslConfiguration tls = QSslConfiguration::defaultConfiguration();
    tls.addCaCertificates(adresy().zaufane);
    wynik.setSslConfiguration(tls);
  }
  return wynik;
}

// What is posted goes out once. Whatever can be read twice Qt sends up to four times when the
// connection breaks, and the service may have taken the first one.
class Jednorazowa : public QIODevice {
 public:
  explicit Jednorazowa(QByteArray tresc) : tresc_(std::move(tresc)) {
    open(QIODevice::ReadOnly | QIODevice::Unbuffered);
  }
  bool isSequential() const override { return true; }
  // Refusing to rewind is what keeps Qt from sending the content a second time.
  bool reset() override { return false; }
  bool atEnd() const override { return zostalo() == 0; }
  qint64 bytesAvailable() const override { return zostalo(); }

 protected:
  qint64 readData(char* dokad, qint64 najwiecej) override {
    // For QIODevice, -1 means that nothing more will come, while 0 would only mean nothing yet.
    if (atEnd()) return -1;
    const qint64 ile = std::min(najwiecej, zostalo());
    std::copy_n(tresc_.constData() + gdzie_, ile, dokad);
    gdzie_ += ile;
    return ile;
  }
  qint64 writeData(const char*, qint64) override { return -1; }

 private:
  qint64 zostalo() const { return tresc_.size() - gdzie_; }

  const QByteArray tresc_;
  qint64 gdzie_ = 0;
};

struct Zwolnij {
  void operator()(QNetworkReply* odpowiedz) const {
    odpowiedz->abort();
    // Not deleted at once, because the end may come from within a signal of this same reply.
    odpowiedz->deleteLater();
  }
};

// One exchange while it lasts. Its end may come from within any signal.
class Wymiana {
 public:
  Wymiana(PytanieHttp pytanie, Zycie& wolajacy) : pytanie_(std::move(pytanie)), koniec_(wolajacy) {
    // Throws for an address that isn't allowed, before anything is sent.
    const QNetworkRequest z = zapytanie(pytanie_);
    if (pytanie_.json) {
      auto* const tresc = new Jednorazowa(*pytanie_.json);
      odpowiedz_.reset(siec().post(z, tresc));
      // Qt reads the device while it sends, so it must live as long as the reply, which now owns
      // it.
      tresc->setParent(odpowiedz_.get());
    } else {
      odpowiedz_.reset(siec().get(z));
    }
    QObject::connect(odpowiedz_.get(), &QNetworkReply::redirected, &sluchacz_,
                     [this](const QUrl& dokad) { strzez([&] { przekieruj(dokad); }); });
    // Each step replaces the limit of the one before: connecting, then waiting for the answer to
    // begin, then its content.
    sluchaj(&QNetworkReply::requestSent, [this] { limit_.za(pytanie_.limity.odpowiedz); });
    sluchaj(&QNetworkReply::metaDataChanged, [this] { limit_.za(pytanie_.limity.tresc); });
    sluchaj(&QNetworkReply::readyRead, [this] { odbierz(); });
    sluchaj(&QNetworkReply::finished, [this] { zakoncz(); });
    limit_.za(pytanie_.limity.polaczenie);
  }

  const Odbior<std::exception_ptr>& koniec() const { return koniec_; }  // null: all went well
  OdpowiedzHttp wynik() { return {status(), std::move(tresc_)}; }

 private:
  template <class Sygnal, class F>
  void sluchaj(Sygnal sygnal, F co) {
    QObject::connect(odpowiedz_.get(), sygnal, &sluchacz_, [co] { strzez(co); });
  }

  int status() const {
    // 0 while no answer has come.
    return odpowiedz_->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
  }

  void przerwij(const std::string& powod) { koniec_.daj(std::make_exception_ptr(BladHttp(powod))); }

  void przekieruj(const QUrl& dokad) {
    const bool szyfrowane = pytanie_.adres.scheme() == "https";
    if (!wolno(dokad) || (szyfrowane && dokad.scheme() != "https"))
      return przerwij("sent on to an address that isn't safe");
    // The next address means a new connection, so its limit starts again. Without the signal below
    // the reply would go on waiting.
    limit_.za(pytanie_.limity.polaczenie);
    emit odpowiedz_->redirectAllowed();
  }

  void odbierz() {
    const QByteArray kawalek = odpowiedz_->readAll();
    odebrano_ += kawalek.size();
    // Counts all content, whatever the status. Exactly `bajtow` bytes still pass, and the piece
    // that goes beyond is handed to nobody.
    if (odebrano_ > pytanie_.limity.bajtow) return przerwij("the answer is too long");
    if (!pytanie_.kawalki) {
      // The timer isn't set anew here, so without `kawalki` the limit `tresc` covers the whole
      // content.
      tresc_ += kawalek;
      return;
    }
    limit_.za(pytanie_.limity.tresc);
    // The text of an error page must not end up in what the caller is storing.
    if (status() != 200) return;
    try {
      pytanie_.kawalki(kawalek,
                       odpowiedz_->header(QNetworkRequest::ContentLengthHeader).toLongLong());
    } catch (...) {
      // A failure of the receiver, such as a full disk, is kept here and thrown again in
      // `zapytaj`.
      koniec_.daj(std::current_exception());
    }
  }

  void zakoncz() {
    // Qt calls a 404 an error too, number 203, above ContentAccessDenied (201), so it counts as an
    // answer. A connection that breaks after a 200 gives RemoteHostClosedError (2), below that
    // bound, and fails although there is a status.
    const QNetworkReply::NetworkError blad = odpowiedz_->error();
    // Most of the higher ones only give names to what the service answered.
    const bool odpowiedziala = status() >= 200 && (blad == QNetworkReply::NoError ||
                                                   (blad >= QNetworkReply::ContentAccessDenied &&
                                                    blad != QNetworkReply::ProtocolUnknownError &&
                                                    blad != QNetworkReply::ProtocolFailure));
    if (!odpowiedziala) return przerwij(odpowiedz_->errorString().toStdString());
    koniec_.daj(nullptr);
  }

  PytanieHttp pytanie_;
  Odbior<std::exception_ptr> koniec_;
  QByteArray tresc_;
  qint64 odebrano_ = 0;
  std::unique_ptr<QNetworkReply, Zwolnij> odpowiedz_;
  Minutnik limit_{[this] { przerwij("no answer in time"); }};
  QObject sluchacz_;  // last: what comes after the end isn't heard
};

}  // namespace

QCoro::Task<OdpowiedzHttp> zapytaj(Zycie& wolajacy, PytanieHttp pytanie) {
  // Lives in the coroutine's frame, so the exchange lasts exactly as long as the wait for it.
  Wymiana wymiana(std::move(pytanie), wolajacy);
  if (const std::exception_ptr blad = co_await wymiana.koniec()) std::rethrow_exception(blad);
  co_return wymiana.wynik();
}

}  // namespace muravel::interfejs
