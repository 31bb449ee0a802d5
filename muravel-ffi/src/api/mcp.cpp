/*
 * Carries lines between standard input, a stream and an output handle. mcp_czytaj starts a
 * detached thread that puts each line that isn't blank into the stream and an empty item at the
 * end of input; mcp_wyslij writes a line to the handle, which mcp_kanal must have set before.
 */
#include "muravel-ffi/src/api/mcp.h"

#include <fmt/format.h>

#include <iostream>
#include <mutex>
#include <thread>
#include <utility>

#include "platforma/pliki.h"
#include "platforma/potoki.h"
#include "platforma/watki.h"
#include "wspolne/liczby.h"

namespace muravel::api {
namespace {

class KanalMcp {
 public:
  void ustaw(int uchwyt) {
    const std::lock_guard straz(blokada_);
    // The same number again changes nothing: with a second owner of one handle, the first would
    // close it for both.
    if (std::exchange(numer_, uchwyt) != uchwyt) uchwyt_ = Plik(uchwyt);  // closes another one
  }
  // Lines of several senders never mix.
  void wyslij(std::string linia) {
    const std::lock_guard straz(blokada_);
    if (!uchwyt_) throw Blad("kanał MCP nieustawiony");
    // A break inside would make two messages of one. It is dropped, not replaced: "a\nb" leaves as
    // "ab".
    std::erase_if(linia, [](char znak) { return znak == '\r' || znak == '\n'; });
    linia += '\n';
    uchwyt_->dopisz(std::as_bytes(std::span(linia)));
  }

 private:
  std::mutex blokada_;
  std::optional<Plik> uchwyt_;
  int numer_ = -1;  // its own
};

KanalMcp& kanal() {
  static auto& kanal = *new KanalMcp;
  return kanal;
}

void czytaj_wejscie(const Strumien<LiniaMcp>& linie) noexcept {
  nazwij_watek("mcp-stdin");
  static auto& jeden_czytelnik = *new std::mutex;
  // A second reader waits here until the first one ends, so two never share out the lines between
  // them.
  const std::lock_guard straz(jeden_czytelnik);
  try {
    for (std::string linia; std::getline(std::cin, linia);) {
      // For a line of nothing but breaks the search gives npos, and npos + 1 is 0, so the line
      // becomes empty.
      linia.resize(linia.find_last_not_of("\r\n") + 1);
      // When the stream refuses a line, the thread ends without the closing item.
      if (!przyciety(linia).empty() && !linie.dodaj({stratnie_utf8(linia)})) return;
    }
  } catch (const std::exception&) {  // a line that doesn't fit into memory ends the input
  }
  linie.dodaj({});
}

}  // namespace

void mcp_kanal(std::string uchwyt) {
  const auto numer = liczba_z_tekstu<std::uint64_t>(przyciety(uchwyt));
  if (!numer || !std::in_range<int>(*numer))
    throw Blad(fmt::format("zły uchwyt kanału MCP: {}", uchwyt));
  if (*numer == 0) throw Blad("brak kanału MCP");
  przetrwaj_zerwane_potoki();
  kanal().ustaw(static_cast<int>(*numer));
}

void mcp_wyslij(std::string linia) { kanal().wyslij(std::move(linia)); }

void mcp_czytaj(Strumien<LiniaMcp> linie) {
  try {
    std::thread([linie = std::move(linie)] { czytaj_wejscie(linie); }).detach();
  } catch (const std::system_error& blad) {
    throw BladSystemu(blad.code().value());
  }
}

}  // namespace muravel::api
