// How times are written. What isn't a finite number counts as 0.
#pragma once
#include <QString>

namespace muravel::interfejs {

QString czasMSS(double sekundy, int dziesietne = 0);  // 1:05, or 1:05.3; cut, not rounded
QString czasGodzinny(double sekundy);                 // 0:01:05, cut
QString czasDlugosci(double sekundy);                 // 1:05, from an hour 1:00:00; rounded

}  // namespace muravel::interfejs
