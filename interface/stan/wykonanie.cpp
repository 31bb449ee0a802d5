/*
 * Decides whether models run on the processor or on a graphics card, and tells the core. A
 * measurement is stored together with marks of the cards and of what was measured; when it is read
 * back, both are compared with what the core reports now, so an outdated one counts as none. From
 * the user's setting and this measurement an argument is built and handed to the core. The
 * argument and the core's answer stay in one shared record, from which the name of the card in use
 * is looked up later.
 */
#include "interface/stan/wykonanie.h"

#include <QDateTime>

#include "interface/bridge/wywolania.h"
#include "wspolne/dziennik.h"

namespace muravel::interfejs {
namespace {

ZastosowanyOrt zastosowany;

// What the core answers, or this when it fails.
template <class W, class F>
W albo(W inaczej, F&& pytanie) {
  try {
    return pytanie();
  } catch (const std::exception& blad) {
    dziennik("graphics cards: {}", blad.what());
    return inaczej;
  }
}

std::string wybrane() { return Ustawienia::wspolne().wez(zapamietane::wykonanie); }

template <class T>
Json albo_null(const std::optional<T>& wartosc) {
  return wartosc ? Json(*wartosc) : Json();
}

// Without a current measurement, or with an empty choice in it, the core gets plain "auto". After
// zapiszPorazkeKarty has stored "cpu", it gets "auto:cpu".
std::string argumentAuto() {
  const auto wybor = tekstPola(aktualnyDobor().value_or(Json::object()), "wybor").value_or("");
  return wybor.empty() ? "auto" : "auto:" + wybor;
}

}  // namespace

bool jestKarta() {
  return !albo(std::vector<std::string>(), [] { return rdzen::opisKart(); }).empty();
}

// A core that fails here counts as having no cards to measure, so no measurement is asked for.
bool potrzebnyPomiar() {
  return wybrane() == "auto" && albo(false, [] { return rdzen::kartDoPomiaru() > 0; }) &&
         !aktualnyDobor();
}

// An exception from the measurement passes to the caller before anything is stored, so the earlier
// result stays.
QCoro::Task<Json> zmierzWykonanie(Zycie& wolajacy) {
  const DoborWykonania wynik = co_await rdzen::dobierzWykonanie(wolajacy);
  Json wyniki = Json::array();
  for (const WynikDoboru& w : wynik.wyniki)
    wyniki.push_back({{"urzadzenie", w.urzadzenie},
                      {"nazwa", w.nazwa},
                      {"sekundy", albo_null(w.sekundy)},
                      {"blad", albo_null(w.blad)}});
  const Json zapamietany{
      {"odcisk", wynik.odcisk},
      {"co", wynik.co},
      {"wybor", wynik.wybor},
      {"kiedy", QDateTime::currentDateTime().toString(Qt::ISODateWithMs).toStdString()},
      {"wyniki", std::move(wyniki)}};
  Ustawienia::wspolne().ustaw(zapamietane::dobor, zapamietany);
  co_return zapamietany;
}

std::optional<Json> aktualnyDobor() {
  Json zapamietany = Ustawienia::wspolne().wez(zapamietane::dobor);
  if (zapamietany.empty()) return std::nullopt;
  // Both marks must match. If the core fails while it is asked, the measurement counts as
  // outdated, but it stays in the settings.
  const bool aktualny = albo(false, [&] {
    return tekstPola(zapamietany, "odcisk") == rdzen::odciskKart() &&
           tekstPola(zapamietany, "co") == rdzen::coMierzy();
  });
  return aktualny ? std::optional(std::move(zapamietany)) : std::nullopt;
}

void zastosujOrt() {
  albo(false, [] {
    const std::string wybor = wybrane();
    const std::string argument = wybor == "auto" ? argumentAuto() : wybor;
    // The core is called before the assignment: when it throws, the record still holds what was
    // applied before.
    zastosowany = {argument, rdzen::ustawOrt(argument)};
    return true;
  });
}

bool zapiszPorazkeKarty() {
  if (!albo(false, [] { return rdzen::kartaZawiodla(); })) return false;
  Json zapamietany = Ustawienia::wspolne().wez(zapamietane::dobor);
  const std::string zawiodla = tekstPola(zapamietany, "wybor").value_or("");
  zapamietany["zawiodla"] = zawiodla.empty() ? "dml" : zawiodla;
  zapamietany["wybor"] = "cpu";
  // aktualnyDobor drops a record without these marks, and the choice of "cpu" would be lost with
  // it. They are missing when a card failed before anything was measured.
  albo(false, [&] {
    if (!zapamietany.contains("odcisk")) zapamietany["odcisk"] = rdzen::odciskKart();
    if (!zapamietany.contains("co")) zapamietany["co"] = rdzen::coMierzy();
    return true;
  });
  Ustawienia::wspolne().ustaw(zapamietane::dobor, std::move(zapamietany));
  return true;
}

const ZastosowanyOrt& zastosowanyOrt() { return zastosowany; }

std::optional<std::string> kartaWykonania() {
  if (zastosowany.wybor != "dml") return std::nullopt;
  std::string_view urzadzenie = zastosowany.argument;
  // The measured devices are stored without the prefix "auto:", which is five characters long.
  if (urzadzenie.starts_with("auto:")) urzadzenie.remove_prefix(5);
  const auto aktualny = aktualnyDobor();
  if (!aktualny || !aktualny->contains("wyniki")) return std::nullopt;
  for (const Json& wynik : aktualny->at("wyniki"))
    if (tekstPola(wynik, "urzadzenie") == urzadzenie) return tekstPola(wynik, "nazwa");
  return std::nullopt;
}

const std::vector<std::string>& opisKartTeraz() {
  static const auto opisy = albo(std::vector<std::string>(), [] { return rdzen::opisKart(); });
  return opisy;
}

}  // namespace muravel::interfejs
