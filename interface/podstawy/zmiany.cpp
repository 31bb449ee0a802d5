/*
 * Keeps a tie to the owner's life for each listener and calls those whose owner still lives.
 */
#include "interface/podstawy/zmiany.h"

#include "interface/podstawy/bledy.h"

namespace muravel::interfejs {

struct Zmiany::Sluchacz : Wiez {
  Sluchacz(Zycie& zycie, std::function<void()> f) : Wiez(zycie), co(std::move(f)) {}

  std::function<void()> co;
};

void Zmiany::sluchaj(Zycie& sluchacz, std::function<void()> co) {
  sluchacze_.push_back(std::make_shared<Sluchacz>(sluchacz, std::move(co)));
}

void Zmiany::powiadom() {
  // Listeners whose owner has ended are dropped only here, so their functions stay stored until
  // the next notification.
  std::erase_if(sluchacze_, [](const auto& s) { return !s->zywa(); });
  for (const auto& sluchacz : std::vector(sluchacze_))  // a copy: this object may end meanwhile
    if (sluchacz->zywa()) strzez(sluchacz->co);
}

}  // namespace muravel::interfejs
