/*
 * Describes analyses, the computer and the measured choice of device as JSON, and starts a usage
 * event for each without making the caller wait. Konto::zglosZdarzenie gets a function instead of
 * finished data, so the description is put together only when that call asks for it. Only the
 * event about the computer looks at whether it arrived.
 */
#include "interface/stan/uslugi/zdarzenia.h"

#include <thread>

#include "interface/bridge/wywolania.h"
#include "interface/stan/uslugi/identyfikatory.h"
#include "interface/stan/uslugi/konto.h"
#include "interface/stan/wykonanie.h"
#include "wspolne/liczby.h"

namespace muravel::interfejs {
namespace {

// The coroutine keeps only the pointer to rodzaj, so callers pass literals.
QCoro::Task<> zglos(const char* rodzaj, std::function<Json()> dane) {
  co_await Konto::zglosZdarzenie(rodzaj, std::move(dane));
}

// One decimal place: 12.34 becomes 123.4, then 123, then 12.3.
double doDziesiatych(double liczba) { return polowa_od_zera(liczba * 10) / 10; }

Json alboNull(const std::string& tekst) { return tekst.empty() ? Json() : Json(tekst); }

// A measurement as it is remembered, without what only this computer makes sense of.
Json opisDoboru(const Json& dobor) {
  Json wyniki = Json::array();
  for (const Json& wynik : dobor.value("wyniki", Json::array())) {
    if (!wynik.is_object()) continue;
    Json opis = Json::object();
    // These keys are there in any case, null when the measurement lacks them, whereas "blad"
    // appears only when it is a text.
    for (const char* klucz : {"urzadzenie", "nazwa", "sekundy"})
      opis[klucz] = wynik.value(klucz, Json());
    if (const Json blad = wynik.value("blad", Json()); blad.is_string()) opis["blad"] = blad;
    wyniki.push_back(std::move(opis));
  }
  Json opis = {{"wybor", dobor.value("wybor", Json())}};
  if (dobor.contains("zawiodla")) opis["zawiodla"] = dobor["zawiodla"];
  opis["wyniki"] = std::move(wyniki);
  return opis;
}

Json opisSprzetu() {
  const OpisKomputera komputer = rdzen::opisKomputera();
  // The thread count may be 0: the standard library gives that when it can't tell.
  Json opis = {{"system", komputer.system},   {"uklad", komputer.procesor},
               {"pamiec", komputer.pamiecGb}, {"watki", std::thread::hardware_concurrency()},
               {"karty", opisKartTeraz()},    {"wykonanie", opisWykonania()}};
  if (const auto dobor = aktualnyDobor()) opis["dobor"] = opisDoboru(*dobor);
  return opis;
}

}  // namespace

Json opisWykonania() {
  const ZastosowanyOrt& ort = zastosowanyOrt();
  Json opis = {{"ustawienie", Ustawienia::wspolne().wez(zapamietane::wykonanie)},
               {"argument", alboNull(ort.argument)},
               {"teraz", alboNull(ort.wybor)}};
  if (const auto karta = kartaWykonania()) opis["karta"] = *karta;
  return opis;
}

void zglosAnalize(ZdarzenieAnalizy analiza) {
  // The lambda takes the analysis over, as it may run after the caller has returned.
  uruchom(zglos("analiza", [analiza = std::move(analiza)] {
    Json dane = {{"id_analizy", losowyNumer(16)},
                 {"model", analiza.model ? Json(*analiza.model) : Json()},
                 {"tryb", analiza.tryb},
                 {"sekund", doDziesiatych(analiza.sekund)},
                 {"trwalo", doDziesiatych(analiza.trwalo)},
                 {"wykonanie", analiza.wykonanie}};
    if (analiza.kartaZawiodla) dane["karta_zawiodla"] = true;
    return dane;
  }));
}

void zglosSprzet() {
  static bool zgloszony = false;  // or on its way
  // Set before sending, so that a second call meanwhile sends nothing. The result then replaces
  // it: false lets a later call try again.
  if (std::exchange(zgloszony, true)) return;
  uruchom([]() -> QCoro::Task<> {
    zgloszony = co_await Konto::zglosZdarzenie("sprzet", opisSprzetu);
  }());
}

void zglosDobor(std::string powod) {
  uruchom(zglos("dobor", [powod = std::move(powod)] {
    Json dane = {{"powod", powod}};
    // The description's keys go beside "powod", not under a key of their own. With no measurement
    // remembered, "wybor" is null and "wyniki" an empty array.
    dane.update(opisDoboru(Ustawienia::wspolne().wez(zapamietane::dobor)));
    dane["karty"] = opisKartTeraz();
    return dane;
  }));
}

}  // namespace muravel::interfejs
