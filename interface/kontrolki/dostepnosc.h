#pragma once

namespace muravel::interfejs {

void zainstalujDostepnosc();  // screen readers see the kit's controls for what they are

}  // namespace muravel::interfejs
