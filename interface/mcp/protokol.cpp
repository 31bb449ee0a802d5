/*
 * Reads JSON-RPC messages, answers the simple requests at once and runs tool calls as coroutines
 * that answer later. obsluz picks the handler by method; wywolaj enters a call in wToku_ under the
 * text of its id, and wykonaj takes it out when the tool is done. Cancelling only sets a flag in
 * the shared Wywolanie, which then silences both progress and the final reply. What goes out
 * passes through linia, so a message never spans two lines.
 */
#include "interface/mcp/protokol.h"

#include "interface/podstawy/bledy.h"
#include "wspolne/cudzy_json.h"
#include "wspolne/liczby.h"
#include "wspolne/wersja.h"

namespace muravel::interfejs {
namespace {

// The first one is offered to a client that asks for a version not listed here, so the preferred
// one must stay in front.
constexpr const char* wersjeProtokolu[] = {"2025-11-25", "2025-06-18", "2025-03-26", "2024-11-05"};

// Without indentation dump writes no line breaks, and those within texts are escaped. Broken UTF-8
// is replaced instead of throwing. The text also serves as the key in wToku_, where the number 1
// and the string "1" stay apart because the quotes are kept.
std::string linia(const Json& wiadomosc) {
  return wiadomosc.dump(-1, ' ', false, Json::error_handler_t::replace);
}

// A missing key gives null, the same as a key that holds null; so does anything that isn't an
// object.
Json pole(const Json& obiekt, const char* klucz) {
  const auto znalezione = obiekt.find(klucz);
  return znalezione == obiekt.end() ? Json() : *znalezione;
}

Json obiekt(Json wartosc) { return wartosc.is_object() ? std::move(wartosc) : Json::object(); }

const std::string& instrukcje() {
  static const std::string tekst = [] {
    std::string t =
#include "instrukcje.txt.inc"
        ;
    t.pop_back();  // the file's last line break
    return t;
  }();
  return tekst;
}

const Json& listaNarzedzi() {
  static const Json lista = Json::parse(
#include "narzedzia.json.inc"
  );
  return lista;
}

Json powitanie(const Json& zadana) {
  const bool znana = zadana.is_string() && std::ranges::count(wersjeProtokolu, zadana);
  return {
      {"protocolVersion", znana ? zadana : Json(wersjeProtokolu[0])},
      {"capabilities", {{"tools", {{"listChanged", false}}}}},
      {"serverInfo", {{"name", "muravel"}, {"title", "Muravel"}, {"version", pelna_wersja()}}},
      {"instructions", instrukcje()}};
}

}  // namespace

// The protocol wants every number to be higher than the one before, also while nothing moves.
void Wywolanie::zglos(std::string_view tekst, double ulamek) {
  if (token_.is_null() || anulowane_) return;
  const double postep = polowa_od_zera(std::clamp(ulamek, 0.0, 1.0) * 1000) / 10;
  // Reporting 0.5 twice sends 50 and then 50.001, and a fall back to 0.4 also sends only a little
  // more than the last. The start at -1 lets a first 0 through as 0.
  ostatnio_ = postep > ostatnio_ ? postep : ostatnio_ + 0.001;
  wyslij_(linia({{"jsonrpc", "2.0"},
                 {"method", "notifications/progress"},
                 {"params",
                  {{"progressToken", token_},
                   {"progress", ostatnio_},
                   {"total", 100},
                   {"message", tekst}}}}));
}

void Protokol::przyjmij(std::string_view linia) {
  const Json wiadomosc = cudzy_json<Json>(linia);
  // The parser marks bad input instead of throwing. Its id can't be known, so the error carries
  // null.
  if (wiadomosc.is_discarded())
    return wyslij({{"jsonrpc", "2.0"},
                   {"id", nullptr},
                   {"error", {{"code", -32700}, {"message", "Parse error"}}}});
  if (!wiadomosc.is_array()) return obsluz(wiadomosc);
  for (const Json& jedna : wiadomosc) obsluz(jedna);
}

void Protokol::obsluz(const Json& wiadomosc) {
  if (!wiadomosc.is_object()) return;
  const Json metoda = pole(wiadomosc, "method");
  if (!metoda.is_string()) return;  // an answer of the client's
  const Json id = pole(wiadomosc, "id");
  const Json parametry = obiekt(pole(wiadomosc, "params"));

  if (metoda == "initialize") return odpowiedz(id, powitanie(pole(parametry, "protocolVersion")));
  if (metoda == "ping") return odpowiedz(id, Json::object());
  if (metoda == "tools/list") return odpowiedz(id, {{"tools", listaNarzedzi()}});
  if (metoda == "tools/call") return wywolaj(id, parametry);
  if (metoda == "notifications/cancelled") return anuluj(parametry);
  if (metoda == "resources/list") return odpowiedz(id, {{"resources", Json::array()}});
  if (metoda == "prompts/list") return odpowiedz(id, {{"prompts", Json::array()}});
  // A notification without a case above also ends here, but blad stays silent when there is no id.
  blad(id, -32601, "Method not found: " + metoda.get<std::string>());
}

void Protokol::wywolaj(const Json& id, const Json& parametry) {
  const Json nazwa = pole(parametry, "name");
  if (!nazwa.is_string()) return blad(id, -32602, "Missing tool name");
  const Json meta = obiekt(pole(parametry, "_meta"));
  auto wywolanie = std::make_shared<Wywolanie>(pole(meta, "progressToken"), wyslij_);
  // Entered before the coroutine starts: a tool that finishes without waiting takes its entry out
  // at once.
  wToku_[linia(id)] = wywolanie;
  uruchom(wykonaj(id, nazwa, obiekt(pole(parametry, "arguments")), std::move(wywolanie)));
}

// The parameters are taken by value, since the coroutine outlives the message they came from.
QCoro::Task<> Protokol::wykonaj(Json id, std::string nazwa, Json argumenty,
                                std::shared_ptr<Wywolanie> wywolanie) {
  WynikNarzedzia wynik;
  try {
    wynik = co_await narzedzia_.wywolaj(nazwa, std::move(argumenty), wywolanie);
  } catch (const std::exception& blad) {
    logMcp("{}: {}", nazwa, blad.what());
    // A failure of the tool is still a result, marked by isError, so the client isn't left
    // waiting.
    wynik = {std::string("Internal error: ") + blad.what(), true};
  }
  const auto wpis = wToku_.find(linia(id));
  // If a later call came with the same id, the entry is that call's and must stay; hence the
  // comparison of pointers.
  if (wpis != wToku_.end() && wpis->second == wywolanie) wToku_.erase(wpis);
  if (wywolanie->anulowane()) co_return;
  odpowiedz(id, {{"content", Json::array({{{"type", "text"}, {"text", wynik.tekst}}})},
                 {"isError", wynik.blad}});
}

// The entry stays until the tool returns. An id that is unknown or already finished is passed
// over.
void Protokol::anuluj(const Json& parametry) {
  const auto wpis = wToku_.find(linia(pole(parametry, "requestId")));
  if (wpis != wToku_.end()) wpis->second->anuluj();
}

void Protokol::odpowiedz(const Json& id, Json wynik) {
  // Without an id the message was a notification, and JSON-RPC allows no reply to those.
  if (!id.is_null()) wyslij({{"jsonrpc", "2.0"}, {"id", id}, {"result", std::move(wynik)}});
}

void Protokol::blad(const Json& id, int kod, std::string tekst) {
  if (!id.is_null())
    wyslij({{"jsonrpc", "2.0"}, {"id", id}, {"error", {{"code", kod}, {"message", tekst}}}});
}

void Protokol::wyslij(const Json& wiadomosc) { wyslij_(linia(wiadomosc)); }

}  // namespace muravel::interfejs
