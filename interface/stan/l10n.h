// The interface is written in English; here it gets the user's language. Every visible text passes
// through T, and its Polish stands in polski.cpp.
#pragma once
#include <QString>
#include <QStringList>
#include <string>
#include <string_view>
#include <vector>

#include "wspolne/blad.h"

namespace muravel {
struct SciezkaAudio;
}

namespace muravel::interfejs {

enum class Jezyk { angielski, polski };

Jezyk jezyk();                              // at first the system's
void ustawJezyk(std::string_view wartosc);  // "pl", "en", anything else: the system's

// The text in the user's language, with the arguments in place of {0}, {1}, …
//   T("{0} left", {Eta::tekst(sekundy)})
//   T(wynik.podsumowanie, tekstyQt(wynik.argumenty))
QString T(std::string_view tekst, const QStringList& argumenty = {});
QStringList tekstyQt(const std::vector<std::string>& teksty);
QString liczba(double ile, int dziesietne);  // "1.5", in Polish "1,5"

// What a failure says to the user, with its causes.
QString tekstBleduRdzenia(const std::exception& blad);
QString powodBledu(const Blad& blad);  // its innermost cause alone

// A stage of a long work as people read it; some come from the core in Polish.
QString etapPoLudzku(std::string_view etap);
// What the core says of an audio track: it counts more than two channels in Polish.
QString opisSciezki(const SciezkaAudio& sciezka);

// The Polish of an English text; nothing when it has none.
const char* poPolsku(std::string_view tekst);

}  // namespace muravel::interfejs
