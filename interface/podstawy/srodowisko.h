// What the environment can choose for the interface. Every variable that it reads stands here, and
// is read once.
#pragma once
#include "platforma/zmienna.h"

namespace muravel::interfejs {

namespace srodowisko {
inline const Zmienna debug{"MURAVEL_DEBUG"};                 // "1": diagnostic lines on stdout
inline const Zmienna galkaPodglad{"MURAVEL_GALKA_PODGLAD"};  // "1": sliders look held
inline const Zmienna jezyk{"MURAVEL_JEZYK"};                 // "pl" or "en"
inline const Zmienna scenariusz{"MURAVEL_SCENARIUSZ"};       // a scripted run measures the editor
inline const Zmienna sciezki{"MURAVEL_SCIEZKI"};             // "1,3": tracks to cut by, unasked
inline const Zmienna swiezy{"MURAVEL_SWIEZY"};  // "1": projects open as the analysis left them
inline const Zmienna synchroTnij{"MURAVEL_SYNCHRO_TNIJ"};  // "1": cut a synchronised set at once
inline const Zmienna wolno{"MURAVEL_WOLNO"};               // movements take so many times as long
}  // namespace srodowisko

}  // namespace muravel::interfejs
