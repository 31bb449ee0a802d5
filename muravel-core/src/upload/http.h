// Requests to a service over HTTP.
#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <utility>
#include <vector>

namespace muravel {

struct ZapytanieHttp {
  std::string adres;
  std::vector<std::pair<std::string, std::string>> pola;  // behind the address, in this order
  std::vector<std::string> naglowki;                      // "Name: value"
  std::optional<std::span<const std::byte>> tresc;        // sent by POST; without it a GET
};

struct OdpowiedzHttp {
  long kod = 0;
  std::string tresc;
};

// Keeps its connection from one request to the next. One thread at a time.
class KlientHttp {
 public:
  // `dalej` is asked all the time while a request runs, once a second at least: false ends it.
  explicit KlientHttp(std::function<bool()> dalej);
  ~KlientHttp();

  // Nothing when no answer came; one whose text can't be read has none. Redirects aren't followed:
  // they would carry secrets elsewhere.
  std::optional<OdpowiedzHttp> wyslij(const ZapytanieHttp& zapytanie);

 private:
  struct Polaczenie;
  std::unique_ptr<Polaczenie> polaczenie_;
  std::function<bool()> dalej_;
};

}  // namespace muravel
