// A warning that the maker can put over every screen without a release: a line in a small document
// on the network.
#pragma once
#include <QCoroTask>
#include <QString>

#include "interface/podstawy/zmiany.h"

namespace muravel::interfejs {

class KanalAwaryjny {
 public:
  static KanalAwaryjny& wspolny();

  Zmiany zmiany;
  const QString& komunikat() const { return komunikat_; }  // empty: there is none

  void sprawdzRaz();  // in this process
  QCoro::Task<> sprawdz();

  // What a status document says, if anything.
  static QString tresc(const std::string& dokument);

 private:
  QString komunikat_;
  bool sprawdzony_ = false;
  Zycie zycie_;
};

}  // namespace muravel::interfejs
