/*
 * A transcript counts as dots when it has words but no letter or number in them; without the count
 * an empty one would pass.
 */
#include "interface/model/kropki.h"

#include "interface/model/nagranie.h"

namespace muravel::interfejs {

bool saKropki(const Nagranie& nagranie) {
  return nagranie.ileSlow() > 0 &&
         std::ranges::all_of(nagranie.analiza().words, [](const Slowo& slowo) {
           return std::ranges::none_of(QString::fromStdString(slowo.w),
                                       [](QChar znak) { return znak.isLetterOrNumber(); });
         });
}

}  // namespace muravel::interfejs
