// What lies over the screens: settings, what's new, a problem report, the sheet of shortcuts.
// StanAplikacji::pokaz names which one is open.
#pragma once
#include <QWidget>
#include <functional>
#include <string>
#include <vector>

#include "interface/malarze/ikony.h"
#include "interface/podstawy/zycie.h"

namespace muravel::interfejs {

class StanAplikacji;

struct Nakladka {
  std::string nazwa;
  // Makes a child of `gdzie` that covers it.
  std::function<QWidget*(StanAplikacji&, std::function<void()> zamknij, QWidget& gdzie)> zbuduj;

  struct Przycisk {  // in the title row
    Ikona ikona;
    QString dymek;
    std::function<bool()> kropka;  // there is something new to see
  };
  std::optional<Przycisk> przycisk = {};
};
using Nakladki = std::vector<Nakladka>;  // what isn't here can't be opened

// Keeps the open one over a widget.
class NakladkaProgramu {
 public:
  NakladkaProgramu(const Nakladki& nakladki, StanAplikacji& stan, QWidget& gdzie);

  bool jest(std::string_view nazwa) const;
  // The name of the open one; empty: there is none.
  const std::string& otwarta() const { return otwarta_; }

 private:
  void odswiez();

  const Nakladki& nakladki_;
  StanAplikacji& stan_;
  QWidget& gdzie_;
  std::string otwarta_;
  QWidget* widok_ = nullptr;
  Zycie zycie_;
};

}  // namespace muravel::interfejs
