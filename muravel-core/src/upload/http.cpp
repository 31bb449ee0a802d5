/*
 * Sends one request at a time through a libcurl handle that lives as long as its client. `wyslij`
 * builds the address and headers, points the callbacks at `dalej_` and at the local answer, and
 * blocks until the transfer ends. The callbacks steer it by what they return: a refusal from
 * either `dopisz` or `czy_przerwac` makes libcurl give up.
 */
#include "upload/http.h"

#include <curl/curl.h>

#include <mutex>

#include "wspolne/blad.h"

namespace muravel {
namespace {

struct Zwalniacz {
  void operator()(CURL* polaczenie) const { curl_easy_cleanup(polaczenie); }
  void operator()(curl_slist* lista) const { curl_slist_free_all(lista); }
  void operator()(char* tekst) const { curl_free(tekst); }
};
template <class T>
using Wlasny = std::unique_ptr<T, Zwalniacz>;

std::string zakodowany(CURL* polaczenie, const std::string& tekst) {
  const Wlasny<char> kod(
      curl_easy_escape(polaczenie, tekst.data(), static_cast<int>(tekst.size())));
  if (!kod) throw Blad("curl_easy_escape");
  return kod.get();
}

// A return other than the bytes offered makes libcurl fail the transfer. With 1,048,000 bytes
// held, another 1,000 would pass the limit of 1,048,576 and are refused.
std::size_t dopisz(const char* dane, std::size_t rozmiar, std::size_t ile, std::string* tresc) {
  constexpr std::size_t najwiecej = 1 << 20;  // no answer that means anything is longer
  if (tresc->size() + rozmiar * ile > najwiecej) return 0;
  tresc->append(dane, rozmiar * ile);
  return rozmiar * ile;
}

int czy_przerwac(const std::function<bool()>* dalej, curl_off_t, curl_off_t, curl_off_t,
                 curl_off_t) {
  return (*dalej)() ? 0 : 1;
}

// Whatever the system still holds of a request that is broken off would go out all the same:
// megabytes.
int bez_reszty(void*, curl_socket_t gniazdo, curlsocktype) {
  // Lingering for zero seconds makes closing drop unsent data and reset the connection.
  const linger od_razu{.l_onoff = 1, .l_linger = 0};
  setsockopt(gniazdo, SOL_SOCKET, SO_LINGER, reinterpret_cast<const char*>(&od_razu),
             sizeof od_razu);
  return CURL_SOCKOPT_OK;
}

}  // namespace

struct KlientHttp::Polaczenie {
  Wlasny<CURL> curl;
};

KlientHttp::KlientHttp(std::function<bool()> dalej) : dalej_(std::move(dalej)) {
  static std::once_flag raz;
  std::call_once(raz, [] { curl_global_init(CURL_GLOBAL_DEFAULT); });
  polaczenie_ = std::make_unique<Polaczenie>(Wlasny<CURL>(curl_easy_init()));
  if (!polaczenie_->curl) throw Blad("curl_easy_init");
}

// Stands here because `Polaczenie` is incomplete in the header, and its `unique_ptr` needs the
// full type to delete it.
KlientHttp::~KlientHttp() = default;

std::optional<OdpowiedzHttp> KlientHttp::wyslij(const ZapytanieHttp& zapytanie) {
  CURL* const curl = polaczenie_->curl.get();
  // Clears the options of the previous request, whose body and header pointers may be dangling by
  // now.
  curl_easy_reset(curl);  // the connection stays
  std::string adres = zapytanie.adres;
  // Fields x=1 and y=2 become "?x=1&y=2", or "&x=1&y=2" where the address already has a question
  // mark.
  char przed = adres.find('?') == adres.npos ? '?' : '&';
  for (const auto& [nazwa, wartosc] : zapytanie.pola)
    adres += std::exchange(przed, '&') + zakodowany(curl, nazwa) + "=" + zakodowany(curl, wartosc);

  // An empty "Expect:" stops libcurl from announcing a large body and waiting for the server's
  // consent. The list isn't copied, so it must outlive the transfer.
  Wlasny<curl_slist> naglowki(curl_slist_append(nullptr, "Expect:"));
  if (zapytanie.tresc) curl_slist_append(naglowki.get(), "Content-Type: application/octet-stream");
  for (const std::string& naglowek : zapytanie.naglowki)
    curl_slist_append(naglowki.get(), naglowek.c_str());

  OdpowiedzHttp odpowiedz;
  curl_easy_setopt(curl, CURLOPT_URL, adres.c_str());
  curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
  curl_easy_setopt(curl, CURLOPT_HTTP_VERSION, CURL_HTTP_VERSION_1_1);
  curl_easy_setopt(curl, CURLOPT_HTTPHEADER, naglowki.get());
  curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
  curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT, 20L);
  curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, 1L);  // three minutes without a byte
  curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, 180L);
  // Without this libcurl never calls the progress function, and `dalej_` couldn't end a request.
  curl_easy_setopt(curl, CURLOPT_NOPROGRESS, 0L);
  curl_easy_setopt(curl, CURLOPT_XFERINFOFUNCTION, czy_przerwac);
  curl_easy_setopt(curl, CURLOPT_XFERINFODATA, &dalej_);
  curl_easy_setopt(curl, CURLOPT_SOCKOPTFUNCTION, bez_reszty);
  curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, dopisz);
  curl_easy_setopt(curl, CURLOPT_WRITEDATA, &odpowiedz.tresc);
  if (zapytanie.tresc) {
    curl_easy_setopt(curl, CURLOPT_POST, 1L);
    // The body isn't copied either: the caller's bytes must stay until the transfer ends. The
    // explicit size lets them contain zeros.
    curl_easy_setopt(curl, CURLOPT_POSTFIELDS, zapytanie.tresc->data());
    curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE,
                     static_cast<curl_off_t>(zapytanie.tresc->size()));
  }
  const bool cala = curl_easy_perform(curl) == CURLE_OK;
  curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &odpowiedz.kod);
  if (odpowiedz.kod == 0) return std::nullopt;
  // A status may arrive before the transfer breaks. An oversized answer with status 200 thus
  // returns 200 and no text, never a truncated one.
  if (!cala) odpowiedz.tresc.clear();
  return odpowiedz;
}

}  // namespace muravel
