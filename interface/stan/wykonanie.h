// Whether speech is recognised on the processor or on a graphics card. The core measures once per
// computer which is faster; the setting "ort.dobor" remembers it until the cards or the measured
// model change. A card that failed in an analysis isn't used again until then.
#pragma once
#include <QCoroTask>
#include <string>
#include <vector>

#include "interface/stan/ustawienia.h"

namespace muravel::interfejs {

class Zycie;

bool jestKarta();                                    // that models could run on
bool potrzebnyPomiar();                              // before the next analysis
QCoro::Task<Json> zmierzWykonanie(Zycie& wolajacy);  // the measurement, as it is remembered
std::optional<Json> aktualnyDobor();  // the same later; nothing: there is none, or it is outdated

// Tells the core what the user set or, for "auto", what was measured: at start, after a measurement
// and whenever the setting "ort" changes.
void zastosujOrt();

// True when a card failed in the last analysis, and the core went on without it.
bool zapiszPorazkeKarty();

// What the core was told last, and what it made of it ("cpu" or "dml"); both empty before.
struct ZastosowanyOrt {
  std::string argument, wybor;
};
const ZastosowanyOrt& zastosowanyOrt();

std::optional<std::string> kartaWykonania();      // the name of the card in use
const std::vector<std::string>& opisKartTeraz();  // all cards; asked for once

}  // namespace muravel::interfejs
