#include "interface/podstawy/zycie.h"

namespace muravel::interfejs {

Wiez::Wiez(Zycie& zycie) : zycie_(zycie.konczy_ ? nullptr : &zycie) {
  if (!zycie_) return;
  nastepna_ = std::exchange(zycie_->pierwsza_, this);
  if (nastepna_) nastepna_->poprzednia_ = this;
}

void Wiez::odepnij() {
  if (!zycie_) return;
  (poprzednia_ ? poprzednia_->nastepna_ : zycie_->pierwsza_) = nastepna_;
  if (nastepna_) nastepna_->poprzednia_ = poprzednia_;
  zycie_ = nullptr;
}

Zycie::~Zycie() {
  konczy_ = true;  // what unwinds can't begin to wait again
  while (pierwsza_) {
    Wiez& wiez = *pierwsza_;
    wiez.odepnij();
    wiez.urwij();
  }
}

Zycie& Zycie::procesu() {
  static Zycie& zycie = *new Zycie;  // never ends: nothing is left to unwind into
  return zycie;
}

}  // namespace muravel::interfejs
